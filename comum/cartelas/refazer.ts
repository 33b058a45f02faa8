// Captions of a talk that has some already: which of those the new ones replace, and what they take over from them.

import { clipesDoArquivo, segundoDoArquivo } from '../clipes.ts';
import { quemSoa } from '../ouvidos.ts';
import { palavrasDe, semPontuacao } from '../palavras.ts';
import { porSegundo } from '../por-segundo.ts';
import { normalizarClipe } from '../projeto/itens.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { contem, emComum, fimDaImagem, meioDe, type Trecho, trechoDoClipe } from '../projeto/tempo.ts';
import type { Cartela, Clipe, Escrita, PalavraCronometrada, Projeto } from '../projeto/tipos.ts';
import { type OQueE, podeSerVoz, vozOuCancao } from '../voz-ou-cancao.ts';
import { comAsSuas, comDitas, type DitaNoTempo, ditasDe, ditasNoTempo } from './ditas.ts';
import { comLidas, type Escritas, lembradas } from './escritas.ts';
import {
  type CartelaDita,
  cartelasDaFala,
  type FalaNosClipes,
  type PalavrasNosClipes,
} from './fala-nos-clipes.ts';
import { criarLeitura } from './lidas.ts';
import { linhasTraduzidas, NOMES_E_NUMEROS, noutraLingua, traducoesDe } from './lingua.ts';
import { lidasCom } from './na-trilha.ts';
import { criarOndeSeFala } from './onde-se-fala.ts';
import { emPartes } from './partes.ts';
import { corrigirPalavras } from './texto.ts';

/** The second of the timeline behind which no film goes on. */
const LONGE = 1e5;

/** Seconds by which two readings of one file may place a word apart. */
export const DE_NOVO = 0.15;

/** Seconds by which the captions of a file may miss their words. */
const AO_LADO = 0.5;

/** Old captions that make room for new ones, each with what stays of it: an SRT's may also write what the next clip says. */
export type Saem = ReadonlyMap<Cartela, readonly Cartela[]>;

/** The captions of the kept words, those in whose place they go, and the project's list of what is written, with theirs. */
export function refazerLegendas(
  projeto: Pick<Projeto, 'trilhas' | '_escritas'>,
  fala: FalaNosClipes,
  oQueE?: OQueE,
): { novas: CartelaDita[]; saem: Saem; escritas: Escritas } {
  const { valem, saem, escritas } = quaisSaem({ ...projeto, _escritas: lembradas(projeto) }, fala);
  const semGravacao = legendasSemGravacao(projeto, fala.clipes, oQueE).map((velha) => [velha, []] as const);
  return { novas: cartelasDaFala(fala, valem), saem: new Map([...semGravacao, ...saem]), escritas };
}

/**
 * The captions in whose place new ones of these words go, and the project's list with what these write. They may stand elsewhere than
 * their film, which the studio moves under them. `valem` are the entries for these words: none where the file has captions in
 * another language alone, since somebody has written them there.
 */
export function quaisSaem(
  { trilhas, _escritas = {} }: Pick<Projeto, 'trilhas' | '_escritas'>,
  { clipes, palavras }: PalavrasNosClipes,
): { saem: Saem; escritas: Escritas; valem: readonly Escrita[] } {
  const { caminho, velocidade } = clipes[0]!;
  // What the talk plays no more is known by its words, too: as if another clip said all of the file far behind the film.
  const saida = (palavras.at(-1)?.ate ?? 0) + 1;
  const inteiro = normalizarClipe({ caminho, velocidade, inicio: LONGE, saida });
  const tocam = [...clipes, inteiro];
  const ditas = cartelasDaFala({ clipes, palavras }).flatMap(ditasNoTempo);
  const todas = [...ditas, ...cartelasDaFala({ palavras, clipes: [inteiro] }).flatMap(ditasNoTempo)];
  const outros = clipesDoArquivo({ trilhas }, caminho).filter((clipe) => !clipes.includes(clipe));
  const faladas = porSegundo(ditas);
  const onde = ondeEDita({ clipes: tocam, outros, palavras });
  const velhas = new Map<Cartela, [Cartela, Cartela[]]>();
  const traduzidas = linhasTraduzidas(trilhas, caminho, palavras);
  const porTrilha = trilhas.map(({ textos }) =>
    textos
      .filter((velha) => !traduzidas.has(velha))
      .filter(({ _ouvidaEm, origem, clipe }) =>
        _ouvidaEm ? _ouvidaEm === caminho : origem === 'srt' || clipes.some(({ id }) => id && id === clipe),
      )
      .flatMap((velha) => {
        const { sua, restos } = soOQueDizem(clipes, comoOuvida(velha, faladas));
        const dita = sua && onde(sua);
        if (dita) velhas.set(dita, [velha, restos]);
        return dita ?? [];
      }),
  );
  const refeitas = legendasRefeitas(porTrilha, todas);
  const lidas = refeitas.flatMap(criarLeitura(tocam, palavras));
  const escritas = comLidas(_escritas, { arquivo: caminho, palavras, lidas });
  const saem = new Map(refeitas.map((agora) => velhas.get(agora)!));
  const traducoes = traducoesDe(trilhas, caminho);
  const originais = trilhas.filter((trilha) => !traducoes.has(trilha));
  const valem = noutraLingua(originais, caminho, palavras) ? [] : (escritas[caminho] ?? []);
  return { saem, escritas, valem };
}

/**
 * The captions of recordings that the film no longer plays, as far as they make room for new ones of these clips: all but those over
 * another sound in which somebody may speak. A better file of the same take may say there what they write.
 */
export function legendasSemGravacao(
  { trilhas }: Pick<Projeto, 'trilhas'>,
  clipes: readonly Clipe[],
  oQueE: OQueE = (clipe) => vozOuCancao(clipe),
): Cartela[] {
  const todos = trilhas.flatMap((trilha) => trilha.clipes);
  const tocados = new Set(todos.map(({ caminho }) => caminho));
  const [novos, soa, acaba] = [new Set(clipes), quemSoa(trilhas), fimDaImagem({ trilhas })];
  const outros = todos
    .filter((clipe) => !novos.has(clipe) && soa(clipe) && podeSerVoz(oQueE(clipe)))
    .map(trechoDoClipe);
  const sobre = (trechos: readonly Trecho[], t: number): boolean =>
    trechos.some((trecho) => contem(trecho, t));
  const [seus, dosOutros] = [porSegundo(clipes.map(trechoDoClipe)), porSegundo(outros)];
  return trilhas
    .flatMap(({ textos, trancada }) => (trancada ? [] : textos))
    .filter(({ _ouvidaEm }) => _ouvidaEm && !tocados.has(_ouvidaEm))
    .filter((cartela) => {
      const t = meioDe(cartela);
      return t >= acaba || sobre(seus(t), t) || !sobre(dosOutros(t), t);
    });
}

/** What an SRT's caption writes before or behind the words that these clips say may be said by the clips beside them. */
function soOQueDizem(
  clipes: readonly Clipe[],
  ouvida: Cartela,
): { sua: Cartela | undefined; restos: Cartela[] } {
  const ditas = ditasNoTempo(ouvida);
  const [primeira, ultima] = [
    ditas.findIndex(({ posta }) => !posta),
    ditas.findLastIndex(({ posta }) => !posta),
  ];
  if (ouvida._ouvidaEm || primeira < 0) return { sua: ouvida, restos: [] };
  const fora = (suas: readonly DitaNoTempo[]): boolean =>
    suas.some((dita) => !clipes.some((clipe) => contem(trechoDoClipe(clipe), meioDe(dita))));
  const [antes, depois] = [fora(ditas.slice(0, primeira)), fora(ditas.slice(ultima + 1))];
  const partes = emPartes(
    ouvida,
    ditas.map((_, i) => (i < primeira && antes) || (i > ultima && depois)),
  );
  const restos = partes.flatMap(({ de, cartela }) => (de ? { ...cartela, _ditas: undefined } : []));
  return { sua: partes.find(({ de }) => !de)?.cartela, restos };
}

/** Captions of a file have no timed words. Those of what is said at that moment tell when it is. */
function comoOuvida(velha: Cartela, faladas: (de: number, ate: number) => readonly DitaNoTempo[]): Cartela {
  if (ditasDe(velha).length) return velha;
  const { inicio, fim, texto } = velha;
  const escritas = palavrasDe(texto);
  // It may have been misheard.
  const sua = (dita: DitaNoTempo): boolean =>
    contem(velha, meioDe(dita)) || escritas.some((uma) => mesma(uma, dita));
  const perto = { inicio: inicio - AO_LADO, fim: fim + AO_LADO };
  const ali = faladas(perto.inicio, perto.fim)
    .filter((dita) => contem(perto, meioDe(dita)))
    .sort(porInicio);
  const suas = ali.slice(ali.findIndex(sua), ali.findLastIndex(sua) + 1);
  const palavras = suas.map((dita) => ({
    texto: dita.texto,
    de: dita.inicio - inicio,
    ate: dita.fim - inicio,
  }));
  return { ...velha, _ditas: corrigirPalavras({ ...velha, palavras }, texto) ?? undefined };
}

/** A copy that stands where these clips say it, with the words that are said there; none where `outros` are nearer. */
function ondeEDita({
  clipes,
  outros,
  palavras,
}: PalavrasNosClipes & { outros: readonly Clipe[] }): (velha: Cartela) => Cartela | undefined {
  const [nestes, nosOutros] = [criarOndeSeFala(clipes), criarOndeSeFala(outros)];
  const em = porSegundo(clipes.map((clipe) => ({ ...trechoDoClipe(clipe), clipe })));
  return (velha) => {
    const [aqui, ali] = [nestes(velha), nosOutros(velha)];
    if (!aqui || (ali && Math.abs(ali.atraso) < Math.abs(aqui.atraso))) return undefined;
    const { clipe, atraso } = aqui;
    const inicio = velha.inicio - atraso;
    // Over the next clip, a word is either said there, or the trim hides it here. The other half of a split clip goes on with it.
    const escondida = (dita: PalavraCronometrada): boolean => {
      const t = inicio + (dita.de + dita.ate) / 2;
      const aos = segundoDoArquivo(clipe, t);
      const toca = (um: Trecho & { clipe: Clipe }): boolean =>
        contem(um, t) && Math.abs(segundoDoArquivo(um.clipe, t) - aos) < DE_NOVO;
      return (
        !em(t).some(toca) &&
        palavras.some(({ texto, de, ate }) => de <= aos && aos < ate && mesma(texto, dita))
      );
    };
    const ditas = ditasDe(velha).filter((dita) => !escondida(dita));
    return { ...velha, inicio, fim: velha.fim - atraso, ...comDitas(velha, ditas) };
  };
}

/**
 * Of the captions that stand over the talk, those that write the same words. What stands between these belongs to them, as
 * do words that somebody has corrected or struck. Captions in another language are read along with them, and stay.
 */
function legendasRefeitas(
  porTrilha: readonly (readonly Cartela[])[],
  palavras: readonly DitaNoTempo[],
): Cartela[] {
  /** Part of the talk may never have had any. */
  const legendadas = (velhas: readonly Cartela[]): DitaNoTempo[] => {
    const sobre = porSegundo(velhas);
    return palavras.filter((palavra) =>
      sobre(palavra.inicio, palavra.fim).some((velha) => emComum(velha, palavra) > 0),
    );
  };
  const escreve = (suas: readonly Cartela[]): boolean => {
    const [faladas, perto] = [legendadas(suas), criarPertoDe(suas.flatMap(faladasNa))];
    const escritas = faladas.filter((falada) => perto(falada).some((dita) => diz(dita, falada)));
    return escritas.length > faladas.length * NOMES_E_NUMEROS;
  };
  const velhas = porTrilha.filter(escreve).flat();
  const perto = criarPertoDe(palavras);
  const iguais = velhas.filter((velha) => {
    const ditas = faladasNa(velha);
    const escritas = ditas.filter((dita) => perto(dita).some((falada) => diz(dita, falada)));
    // Of two words, one may have been corrected.
    return escritas.length > 0 && escritas.length >= ditas.length / 2;
  });
  const [sao, lidaComIguais] = [new Set(iguais), lidasCom(iguais)];
  // In a language much like this one, some captions write the same words.
  return lidaComIguais(legendadas(velhas))
    ? velhas.filter((velha) => sao.has(velha) || !lidaComIguais([velha]))
    : [];
}

/** Answers the words that are said then, as another reading of the file may time them. */
function criarPertoDe(ditas: readonly DitaNoTempo[]): (trecho: Trecho) => DitaNoTempo[] {
  const em = porSegundo(ditas);
  return ({ inicio, fim }) => em(inicio - DE_NOVO, fim + DE_NOVO);
}

/** The same word, heard or written. Somebody may have put one in the place of several. */
function mesma(texto: string, { texto: escrita, ouvida = '' }: Partial<PalavraCronometrada>): boolean {
  const forma = semPontuacao(texto);
  return [escrita, ouvida, ...palavrasDe(ouvida)].some((outra) => outra && semPontuacao(outra) === forma);
}

/** One that stands for several has the time of all. */
function faladasNa(cartela: Cartela): DitaNoTempo[] {
  return comAsSuas(ditasNoTempo(cartela)).map(({ dita, fim }) => ({ ...dita, fim }));
}

/** Whether a caption's word is the one that is heard there. */
function diz(dita: DitaNoTempo, falada: DitaNoTempo): boolean {
  const juntas =
    contem(falada, meioDe(dita)) || contem(dita, meioDe(falada)) || distancia(falada, dita) < DE_NOVO;
  return juntas && mesma(falada.texto, dita);
}

function distancia(a: Trecho, b: Trecho): number {
  return Math.abs(meioDe(a) - meioDe(b));
}
