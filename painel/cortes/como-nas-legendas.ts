// How the captions of the open film write what is said in a file: the person may have corrected them.

import type { PalavraDoCorte } from '../../comum/api.ts';
import {
  criarDonoDeCartela,
  ditasDe,
  ditasNoTempo,
  fecharVaos,
  lembradas,
  marcasDe,
  trocasPor,
} from '../../comum/cartelas.ts';
import { clipesDoArquivo, trechoNaTimeline, trechoNoArquivo } from '../../comum/clipes.ts';
import { arquivosOuvidos, type Falas, falasDoFilme } from '../../comum/falas.ts';
import { ENCOSTADO } from '../../comum/numeros.ts';
import { semPontuacao, textoDe } from '../../comum/palavras.ts';
import {
  type Cartela,
  type Clipe,
  contem,
  emAmbos,
  emComum,
  meioDe,
  type PalavraCronometrada,
  type Projeto,
  type Trecho,
  trechoDoClipe,
} from '../../comum/projeto.ts';

/** A stretch of the file over which a caption stands, and what it writes there. All in seconds of the file. */
type Legendado = Trecho & { palavras: PalavraCronometrada[] };

/** A file, and the microphones that were recorded with it: the film may be heard, and captioned, through them. */
type Gravacao = { caminho: string; microfones: readonly string[] };

/**
 * Answers with the words in the captions' writing, and without those that were deleted there. Where no captions stand, they are
 * as the project remembers them, or those of `peloSom` if the file isn't what is heard. What was taught since goes before a
 * caption that still has it as it was heard.
 */
export function comoNasLegendas(
  projeto: Pick<Projeto, 'trilhas' | '_escritas'>,
  legendas: readonly Cartela[],
  { caminho, microfones }: Gravacao,
): (ditas: readonly PalavraDoCorte[], peloSom?: readonly PalavraCronometrada[]) => PalavraCronometrada[] {
  const donoDe = criarDonoDeCartela(projeto);
  const doArquivo = clipesDoArquivo(projeto, caminho);
  const legendados: Legendado[] = [];
  const jaLegendado = (t: number): boolean => legendados.some((um) => contem(um, t));
  const inteiras = legendas.map((cartela) => ({ ...cartela }));
  // Where the next word's caption is gone, somebody has deleted it.
  fecharVaos(inteiras);
  for (const cartela of inteiras) {
    const dono = donoDe(cartela);
    if (!dono || !ditasDe(cartela).length) continue;
    const ouvidaEm = cartela._ouvidaEm ?? dono.clipe?.caminho;
    // Other files say something else at the same seconds.
    const arquivo = [caminho, ...microfones].find((um) => um === ouvidaEm);
    if (!arquivo || dono.clipe?.caminho !== arquivo) continue;
    const tocam = arquivo === caminho ? clipesDoArquivo({ trilhas: [dono.trilha] }, arquivo) : doArquivo;
    // Whoever has captioned the film twice wants one set here.
    for (const legendado of noArquivo(cartela, cartela.inicio - (dono.atraso ?? 0), tocam))
      if (!jaLegendado(meioDe(legendado))) legendados.push(legendado);
  }

  return (ditas, peloSom) => {
    const semLegenda = (dita: Tempos): boolean => !jaLegendado(meio(dita));
    const escritas = legendados
      .flatMap(({ palavras }) => palavras)
      .filter((escrita) => cabeEm(escrita, { de: ditas[0]?.de ?? 0, ate: ditas.at(-1)?.ate ?? 0 }));
    const ensinadas = ditas.filter(({ ouvida, ...dita }) => {
      const escrito = textoDe(escritas.filter((escrita) => cabeEm(escrita, dita)));
      return ouvida !== undefined && semPontuacao(escrito) === semPontuacao(ouvida);
    });
    const ouvidas = ditas
      .filter((dita) => ensinadas.includes(dita) || (!peloSom && semLegenda(dita)))
      .map(({ ouvida, ...dita }) => dita);
    const trocadas = trocasPor(lembradas(projeto)[caminho] ?? [], ouvidas);
    return [
      ...ouvidas.flatMap((ouvida) => trocadas.get(ouvida) ?? ouvida),
      ...(peloSom ?? []).filter(semLegenda),
      ...escritas.filter((escrita) => !ensinadas.some((ensinada) => cabeEm(escrita, ensinada))),
    ].sort((a, b) => a.de - b.de);
  };
}

/** A short, its clips that say what is said in a file, and that file with its microphones. */
type Curto = { filme: Pick<Projeto, 'trilhas'>; tocam: readonly Clipe[]; arquivos: readonly string[] };

/**
 * What the microphones of a short say, in seconds of the file that it shows, as the project remembers it. Undefined where the
 * short plays none, or one that nobody has heard yet.
 */
export function ditasPelosMicrofones(
  projeto: Pick<Projeto, 'trilhas' | '_escritas'>,
  { filme, tocam, arquivos }: Curto,
  falas: Falas,
): PalavraCronometrada[] | undefined {
  const trilhas = filme.trilhas.map((trilha) => ({
    ...trilha,
    clipes: trilha.clipes.filter(({ caminho }) => arquivos.includes(caminho)),
  }));
  const ouvidos = arquivosOuvidos({ trilhas });
  const temMicrofone = ouvidos.some((arquivo) => arquivo !== arquivos[0]);
  if (!temMicrofone || !ouvidos.every((arquivo) => falas.get(arquivo))) return undefined;
  return falasDoFilme({ trilhas }, falas).flatMap(({ caminho, ditas }) => {
    const palavras = ditas.map(({ palavra }) => palavra);
    const trocadas = trocasPor(lembradas(projeto)[caminho] ?? [], palavras);
    return ditas.flatMap(({ clipe, palavra }) =>
      (trocadas.get(palavra) ?? [palavra]).flatMap((dita) => {
        const noCurto = trechoNaTimeline(clipe, { inicio: dita.de, fim: dita.ate });
        const toca = tocam.find((um) => contem(trechoDoClipe(um), meioDe(noCurto)));
        if (!toca) return [];
        const { inicio: de, fim: ate } = trechoNoArquivo(toca, noCurto);
        return { ...marcasDe(dita), texto: dita.texto, de, ate };
      }),
    );
  });
}

/** One part for each clip that plays some of what the card says from this moment on. */
function noArquivo(cartela: Cartela, inicio: number, tocam: readonly Clipe[]): Legendado[] {
  const inteira = { inicio, fim: inicio + cartela.fim - cartela.inicio };
  return tocam.flatMap((clipe) => {
    const lugar = trechoDoClipe(clipe);
    const noClipe = (trecho: Trecho): Trecho => trechoNoArquivo(clipe, emAmbos(trecho, lugar));
    if (emComum(inteira, lugar) <= ENCOSTADO) return [];
    const palavras = ditasNoTempo({ ...cartela, inicio }).flatMap(({ texto, ouvida = '', ...dita }) => {
      if (meioDe(dita) < lugar.inicio || meioDe(dita) >= lugar.fim) return [];
      const { inicio: comeca, fim } = noClipe(dita);
      return { ...marcasDe(dita), texto, ouvida, de: comeca, ate: fim };
    });
    return { ...noClipe(inteira), palavras };
  });
}

type Tempos = Pick<PalavraCronometrada, 'de' | 'ate'>;

const meio = ({ de, ate }: Tempos): number => (de + ate) / 2;

function cabeEm(palavra: Tempos, { de, ate }: Tempos): boolean {
  return de <= meio(palavra) && meio(palavra) < ate;
}
