// Measures what one pass of a plan delivered: its film, its cards and its cut. A measure that fails is a result
// that approves nothing, never the end of the call.

import { resolve } from 'node:path';
import type { FalhaDeLegibilidade, MedidaDoLaco } from '../../../comum/api.ts';
import { mensagemDe } from '../../../comum/erros.ts';
import { faladosJuntos } from '../../../comum/ouvidos.ts';
import { type Cartela, duracaoDoFilme, type Projeto } from '../../../comum/projeto.ts';
import { escrito, registro, registros } from '../../../comum/registro.ts';
import type { Metas } from '../../../motor/lib/agente/metas.ts';
import { type Plano, passosDe } from '../../../motor/lib/agente/plano.ts';
import { modeloInstalado } from '../../../motor/lib/agente/receitas.ts';
import * as oraculos from '../../../motor/lib/analise/oraculos.ts';
import { LIMITES } from '../../../motor/lib/fala/legibilidade.ts';
import { transcrever } from '../../../motor/lib/fala/transcricao.ts';
import * as cartelaFinal from '../../../motor/lib/filme/cartela-final.ts';
import { cartelaFinalPadrao } from '../../../motor/lib/sistema/config.ts';
import { existe } from '../../../motor/lib/sistema/existe.ts';
import { abs } from '../../caminhos.ts';
import { carregar, dur, trilhasDeTexto } from '../../projeto.ts';

/**
 * A measure before its verdict. `bloqueia` is left out because `medir` alone derives it, from the
 * other fields.
 */
type Lido = Omit<MedidaDoLaco, 'bloqueia' | 'indeterminado'> & { indeterminado?: true | undefined };

/** `lufs` is the run's own target, which stays while the plan's lever moves. */
type Alvos = Metas & { lufs: number };

/** How `legendar` tells the cards that no timing can make readable. */
const DECLARADAS = /(\d+) cartela\(s\) seguem fora da régua/;
/** What fast speech makes of a card, as a cut does that leaves a short sentence between two others. */
const DA_FALA: readonly FalhaDeLegibilidade['motivo'][] = ['cps', 'curta'];

/**
 * Film measures come first, then reading, then the cut, and callers may read the list by position.
 * Reading is measured if the plan makes captions or the project holds text from elsewhere; the cut
 * only if the plan cuts pauses. Loading the project stands outside `tentar`, so a failure there
 * rejects the whole call.
 */
export async function medir(
  plano: Plano,
  arquivo: string,
  filme: string | undefined,
  alvos: Alvos,
): Promise<MedidaDoLaco[]> {
  const { projeto } = await carregar(arquivo);
  const lidos = await medirFilme(plano, projeto, filme, alvos);
  if (passosDe(plano, 'legendar').length || trilhasDeTexto(projeto).some(({ textos }) => textos.length))
    lidos.push(await tentar('legibilidade', () => medirLeitura(projeto)));
  if (passosDe(plano, 'cortar_pausas').length)
    lidos.push(await tentar('palavraCortada', () => medirCorte(plano, projeto)));
  // Three outcomes are kept apart here. A fault of the edit blocks; a measure that failed and a
  // limit of the material do not block, yet their `ok` stays false, so neither passes for a
  // success.
  return lidos.map(({ oraculo, ok, indeterminado, limiteDoMaterial, medida, alvo, mensagem }) => ({
    oraculo,
    ok,
    ...(indeterminado && { indeterminado }),
    ...(limiteDoMaterial && { limiteDoMaterial }),
    bloqueia: !ok && !indeterminado && !limiteDoMaterial,
    medida,
    alvo,
    mensagem,
  }));
}

/** The first file that the plan imports. */
export function materialDe(plano: Plano): string | undefined {
  // `flat` lets `arquivos` be one path or a list. A plan without an import step, or with an empty
  // list, gives undefined.
  const [primeiro] = [passosDe(plano, 'importar')[0]?.args.arquivos].flat();
  return primeiro ? abs(escrito(primeiro)) : undefined;
}

async function medirFilme(
  plano: Plano,
  projeto: Projeto,
  filme: string | undefined,
  { lufs, tolerancia, picoTeto }: Alvos,
): Promise<Lido[]> {
  // Without a file on disk there is one indeterminate result in place of four, so positions after
  // it shift.
  if (!filme || !(await existe(filme)))
    return [
      semMedida(
        'duracao',
        `o plano não gerou o arquivo de saída (${filme ?? 'sem passo renderizar'}): nada a medir`,
      ),
    ];
  // A function, so that an error in working out the length is thrown inside `tentar` and spoils
  // only the measures that need it.
  const fim = () => duracaoDoFilme(projeto, dur);
  // With `??` a plan that says false keeps the card off even where the default is on.
  const comCartela = passosDe(plano, 'renderizar')[0]?.args.cartelaFinal ?? cartelaFinalPadrao();
  const cartela = comCartela ? cartelaFinal.DURACAO : 0;
  // The length counts the end card, but sync is compared only up to the end of the project's own
  // film. A project of 1 s with a card of 1 s should last 2 s, with sync checked up to 1 s.
  return [
    await tentar('loudness', () =>
      oraculos.loudness(filme, { alvo: lufs, ...(tolerancia && { tolerancia }) }),
    ),
    await tentar('picoReal', () => oraculos.picoReal(filme, picoTeto ? { teto: picoTeto } : {})),
    await tentar('duracao', () => oraculos.duracao(filme, fim() + cartela, { fps: projeto.fps })),
    await tentar('sincronia', () => oraculos.sincronia(filme, { ate: fim() })),
  ];
}

/**
 * Failures stay blocking unless `legendar` declared at least as many cards and fast speech
 * explains all of them. Then the result keeps `ok` false but is marked as the material's limit,
 * which lifts the block in `medir`.
 */
async function medirLeitura(projeto: Projeto): Promise<Lido> {
  // A title may stand over the whole film.
  const demora = ({ inicio, fim }: Cartela): boolean => fim - inicio > LIMITES.durMax;
  const cartelas = trilhasDeTexto(projeto).flatMap(({ textos }) => textos);
  // Only titles longer than the limit are left out; a short title is judged like any other card.
  const medidas = cartelas.filter((cartela) => cartela.origem !== 'titulo' || !demora(cartela));
  const lido = await oraculos.legibilidade(medidas);
  if (lido.ok || !lido.medida) return lido;
  const { falhas } = lido.medida;
  // Adds up what all `legendar` entries in the history declared. From "3 estendidas; 1 cartela(s)
  // seguem fora da régua" the pattern takes 1, since the number must stand right before
  // "cartela(s)". An entry without that sentence counts 0.
  const declaradas = registros(projeto.historico)
    .filter(({ ferramenta }) => ferramenta === 'legendar')
    .map(({ resultado }) => Number(DECLARADAS.exec(escrito(registro(resultado).aviso))?.[1] ?? 0))
    .reduce((soma, quantas) => soma + quantas, 0);
  // One card may fail for more than one reason, so cards are counted, not failures.
  const queFalham = new Set(falhas.map(({ cartela }) => cartela)).size;
  if (queFalham > declaradas || falhas.some(({ motivo }) => !DA_FALA.includes(motivo))) return lido;
  const curtas = falhas.some(({ motivo }) => motivo === 'curta') ? ' ou curtas' : '';
  const mensagem = `${queFalham} cartela(s) acima de ${LIMITES.cps} cps${curtas} porque a FALA é rápida ali (o legendar declarou ${declaradas}) — limite do material, não da edição`;
  return { ...lido, limiteDoMaterial: true, mensagem };
}

/**
 * Whatever is needed and absent is thrown as an error, which `tentar` turns into an indeterminate
 * result, so a machine without a model does not block the plan.
 */
async function medirCorte(plano: Plano, { trilhas }: Projeto): Promise<Lido> {
  const material = materialDe(plano);
  if (!material || !(await existe(material))) throw new Error('o plano não diz qual material foi importado');
  const legenda = passosDe(plano, 'legendar')[0]?.args ?? {};
  const modelo = escrito(legenda.modelo) || modeloInstalado();
  if (!modelo)
    throw new Error('sem modelo de transcrição instalado: o corte não pode ser conferido palavra a palavra');
  // Takes the first track that holds clips of the material. Its pieces alone are judged, even if
  // another track plays the same file.
  const pedacos = trilhas
    .map(({ clipes }) => clipes.filter(({ caminho }) => resolve(caminho) === material))
    .find(({ length }) => length > 0);
  if (!pedacos) throw new Error('nenhum clipe do material no projeto para conferir o corte');
  const idioma = escrito(legenda.idioma) || 'auto';
  const filme = faladosJuntos(trilhas, material);
  const { palavras } = await transcrever(material, { modelo, idioma, filme, semAprendizado: true });
  // A clip without `saida` runs to the end of its file, so its piece has no upper bound.
  const trechos = pedacos.map(({ entrada, saida }) => ({
    inicio: entrada,
    fim: saida ?? Number.POSITIVE_INFINITY,
  }));
  // A short plays some seconds of an hour.
  const de = Math.min(...trechos.map(({ inicio }) => inicio));
  const ate = Math.max(...trechos.map(({ fim }) => fim));
  // A word that straddles the outer edge must stay, as it is the one to be found. With pieces from
  // 0 to 1.4, a word from 1.0 to 1.8 passes the filter, and one from 1.5 is dropped.
  return oraculos.palavraCortadaPorTrechos(
    palavras.filter((dita) => dita.ate > de && dita.de < ate),
    trechos,
  );
}

async function tentar(oraculo: string, medicao: () => Promise<Lido>): Promise<Lido> {
  try {
    // The `await` is needed: a promise returned bare would reject outside this `try`.
    return await medicao();
  } catch (erro) {
    return semMedida(oraculo, `não mensurável: ${mensagemDe(erro).slice(0, 160)}`);
  }
}

/**
 * `ok` false together with `indeterminado` approves nothing and blocks nothing.
 */
function semMedida(oraculo: string, mensagem: string): Lido {
  return { oraculo, ok: false, indeterminado: true, medida: null, mensagem };
}
