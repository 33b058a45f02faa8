// Which text cards there are after two edits. A card is known by what it says and where in its file that was heard; one
// that only one side has goes along with the film under it.

import { agrupar } from '../../../comum/agrupar.ts';
import { acompanharFilme, ehLegenda, traducoesDe } from '../../../comum/cartelas.ts';
import type { Cartela, Clipe, Projeto, Trilha } from '../../../comum/projeto.ts';
import { copiar } from '../../../comum/registro.ts';
import { iguais, juntarCampos, SemOrdem, type Versoes } from './campos.ts';
import { type Peca, pecasDe, tocamOMesmo } from './clipes.ts';
import { escreverPorCima, foraDe } from './escritas.ts';

/** `levada` is the card over the joined film: none where its speech is gone, several where its clips have parted. */
type Posta = { trilha: string; cartela: Cartela; levada: () => Cartela[] };
/** `refeita` is a caption that was made anew in the file, and doesn't know what the person has corrected since. */
type Juntada = Omit<Posta, 'levada'> & { refeita?: boolean };

/** What the film changes in a card that it takes along, and a correction of its words doesn't. */
const DO_TEMPO = ['inicio', 'fim', 'fimOriginal', 'ritmo'] as const;
/** What changes in a card when the film under it does. */
const DO_FILME = [...DO_TEMPO, 'texto', 'palavras', '_ditas', '_ouvidaAos', '_cedeu'] as const;
/** Seconds by which a card may be elsewhere because its film was changed in several steps. */
const QUASE = 0.05;

/** By what a card is known on the other side, the surest first. */
const SINAIS: readonly ((posta: Posta) => unknown[])[] = [
  ({ trilha, cartela: { texto, inicio, fim } }) => [trilha, texto, inicio, fim],
  ({ cartela: { texto, _ouvidaEm, _ouvidaAos } }) => [texto, _ouvidaEm, _ouvidaAos],
  ({ cartela: { texto } }) => [texto],
  ({ trilha, cartela: { inicio, fim } }) => [trilha, inicio, fim],
];

/** `_escritas` are those of both sides. */
export function juntarCartelas(
  { base, minha, alheia }: Versoes<Projeto>,
  filme: readonly Peca[],
  { _escritas = {} }: Pick<Projeto, '_escritas'>,
): Juntada[] {
  const antigas = postasDe(base, base, filme);
  const [minhas, alheias] = [postasDe(minha, base, filme), postasDe(alheia, base, filme)];
  const [naMinha, naAlheia] = [parear(antigas, minhas), parear(antigas, alheias)];
  const juntadas = antigas.flatMap((antiga) => {
    const [uma, outra] = [naMinha.get(antiga), naAlheia.get(antiga)];
    if (uma && outra) return juntarCartela({ base: antiga, minha: uma, alheia: outra }, base);
    // The person has deleted what stood here. Which of the new words go with it is in `_escritas`.
    if (outra?.cartela._ouvidaEm && mudou(antiga, outra) && !seguiu(antiga, outra)) return refeitasDe(outra);
    const some = uma && mudou(antiga, uma) && antiga.levada().length && !seguiu(antiga, uma);
    if (some && !soCorrigiu(antiga, uma, base)) throw new SemOrdem();
    return [];
  });
  const novas = novasDe(minhas, naMinha).flatMap(comOFilme);
  const refeitas = novasDe(alheias, naAlheia).flatMap(refeitasDe);
  if (novas.some((uma) => refeitas.some((outra) => dizemJuntas(uma, outra)))) throw new SemOrdem();
  return comCorrecoes([...juntadas, ...novas, ...refeitas], filme, { alheia, _escritas });
}

function postasDe(projeto: Projeto, base: Projeto, filme: readonly Peca[]): Posta[] {
  let levadas: Map<unknown, Cartela[]> | undefined;
  const levada = (numero: number): Cartela[] => {
    levadas ??= levarAoFilme(projeto, base, filme);
    return levadas.get(numero) ?? [];
  };
  return projeto.trilhas
    .flatMap(({ id, textos }) => textos.map((cartela) => ({ trilha: id, cartela })))
    .map((posta, numero) => ({ ...posta, levada: () => levada(numero) }));
}

/** Changes the film under the cards into the joined one, as one edit. The cards come by their number. */
function levarAoFilme(projeto: Projeto, base: Projeto, filme: readonly Peca[]): Map<unknown, Cartela[]> {
  const copia = copiar(projeto);
  for (const [numero, cartela] of copia.trilhas.flatMap(({ textos }) => textos).entries())
    cartela._numero = numero;
  const porOrigem = agrupar(filme, ({ origem, clipe }) => origem ?? clipe._id);
  const restos = ({ clipe, origem }: Peca): Clipe[] =>
    (porOrigem.get(origem ?? clipe._id) ?? [])
      .map((peca) => peca.clipe)
      .filter((pedaco) => pedaco._id === clipe._id || tocamOMesmo(pedaco, clipe));
  const levar = acompanharFilme(copia);
  const partes = new Map<Clipe, Clipe[]>();
  for (const peca of pecasDe(copia, base)) {
    const pedacos = restos(peca);
    if (pedacos.length === 1) Object.assign(peca.clipe, pedacos[0]);
    else partes.set(peca.clipe, pedacos);
  }
  // What somebody typed into a pause stays when that is cut.
  levar(partes, () => false);
  return agrupar(
    copia.trilhas.flatMap(({ textos }) => textos),
    ({ _numero }) => _numero,
  );
}

function parear(antigas: readonly Posta[], daqui: readonly Posta[]): Map<Posta, Posta> {
  const pares = new Map<Posta, Posta>();
  const livres = new Set(daqui);
  for (const sinalDe of SINAIS) {
    const porSinal = agrupar(livres, (posta) => JSON.stringify(sinalDe(posta)));
    for (const antiga of antigas) {
      const par = pares.has(antiga) ? undefined : porSinal.get(JSON.stringify(sinalDe(antiga)))?.shift();
      if (!par) continue;
      pares.set(antiga, par);
      livres.delete(par);
    }
  }
  return pares;
}

function juntarCartela({ base, minha, alheia }: Versoes<Posta>, projeto: Projeto): Juntada[] {
  const cartela = juntarCampos({ base: base.cartela, minha: minha.cartela, alheia: alheia.cartela });
  const trilha = minha.trilha === base.trilha ? alheia.trilha : minha.trilha;
  const refeita = mudou(base, alheia);
  if (!mudou(base, minha) || !refeita) return [{ trilha, cartela, refeita }];
  const editada = seguiu(base, alheia) ? minha : alheia;
  const corrigiu = minha.cartela.texto !== base.cartela.texto;
  if (editada === alheia && (corrigiu || !seguiu(base, minha)) && !soCorrigiu(base, minha, projeto))
    throw new SemOrdem();
  return editada
    .levada()
    .map((levada) => ({ trilha, refeita: editada === alheia, cartela: { ...cartela, ...doFilme(levada) } }));
}

function mudou(antiga: Posta, posta: Posta): boolean {
  return !iguais(doFilme(posta.cartela), doFilme(antiga.cartela));
}

/** Whether a side has changed no more of the card than its film makes it change. */
function seguiu(antiga: Posta, posta: Posta): boolean {
  return iguais(posta.levada().map(doFilme), antiga.levada().map(doFilme), QUASE);
}

/** Whether nothing but words was changed, which `_escritas` keeps for any other captions of the same speech. */
function soCorrigiu(antiga: Posta, posta: Posta, { trilhas }: Projeto): boolean {
  const { _ouvidaEm: arquivo } = antiga.cartela;
  const lugarDe = ({ trilha, cartela }: Posta): unknown => [trilha, soCom(DO_TEMPO, cartela)];
  if (!arquivo || !iguais(lugarDe(posta), lugarDe(antiga))) return false;
  return !traduz(trilhas, arquivo, antiga.trilha);
}

function traduz(trilhas: readonly Trilha[], arquivo: string, trilha: string): boolean {
  return [...traducoesDe(trilhas, arquivo)].some(({ id }) => id === trilha);
}

function doFilme(cartela: Cartela): Partial<Cartela> {
  return soCom(DO_FILME, cartela);
}

function soCom(campos: readonly (keyof Cartela)[], cartela: Cartela): Partial<Cartela> {
  return Object.fromEntries(campos.map((campo) => [campo, cartela[campo]]));
}

function novasDe(daqui: readonly Posta[], pares: ReadonlyMap<Posta, Posta>): Posta[] {
  const conhecidas = new Set(pares.values());
  return daqui.filter((posta) => !conhecidas.has(posta));
}

function comOFilme({ trilha, levada }: Posta): Juntada[] {
  return levada().map(({ _numero, ...cartela }) => ({ trilha, cartela: cartela as Cartela }));
}

function refeitasDe(posta: Posta): Juntada[] {
  return comOFilme(posta).map((juntada) => ({ ...juntada, refeita: true }));
}

/** Two captions for the same words. */
function dizemJuntas({ cartela: a }: Juntada, { cartela: b }: Juntada): boolean {
  return ehLegenda(a) && ehLegenda(b) && a.inicio < b.fim - QUASE && b.inicio < a.fim - QUASE;
}

/** Writes over the captions that the other side has made what it didn't know then. */
function comCorrecoes(
  juntadas: readonly Juntada[],
  filme: readonly Peca[],
  { alheia, _escritas = {} }: Pick<Projeto, '_escritas'> & { alheia: Projeto },
): Juntada[] {
  const porFala = agrupar(juntadas, ({ trilha, cartela, refeita }) =>
    refeita ? JSON.stringify([trilha, cartela._ouvidaEm]) : '',
  );
  return [...porFala.values()].flatMap((suas) => {
    const { trilha, refeita, cartela } = suas[0]!;
    const { _ouvidaEm: arquivo } = cartela;
    if (!refeita || !arquivo || traduz(alheia.trilhas, arquivo, trilha)) return suas;
    const novas = (_escritas[arquivo] ?? []).filter(foraDe(alheia._escritas?.[arquivo] ?? []));
    const clipes = filme.flatMap(({ clipe }) => (clipe.caminho === arquivo ? clipe : []));
    const cartelas = suas.map((uma) => uma.cartela);
    return escreverPorCima(cartelas, novas, clipes).map((escrita) => ({ trilha, cartela: escrita }));
  });
}
