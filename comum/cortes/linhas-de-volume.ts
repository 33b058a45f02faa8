// Where the volume lines of the tracks go when clips move or are cut.

import { segundoDoArquivo, tempoNaTimeline, trechoNaTimeline } from '../clipes.ts';
import { CHEGADA_DA_MUSICA, envelopeMudado, type Mudanca, pontosDeVolume } from '../envelope.ts';
import { arredondar } from '../numeros.ts';
import { clipeSoa, trilhaSoa } from '../ouvidos.ts';
import { tempoParado } from '../projeto/duracao.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { duracaoNaTimeline, fimDoClipe, fimNoArquivo, trechoDoClipe } from '../projeto/tempo.ts';
import type { Clipe, Projeto } from '../projeto/tipos.ts';
import type { Posto } from './ceder.ts';
import { QUASE } from './folgas.ts';
import { sonsLongosDe } from './lacos.ts';

type Filme = Pick<Projeto, 'trilhas'>;
/** Where clips stood before an edit. The others haven't moved. */
type Lugares = ReadonlyMap<Clipe, Posto>;

/**
 * Call it before an edit that moves clips by itself, and the function that it returns after each change of that edit: the
 * lines are then taken from where they were at first.
 */
export function acompanharLinhas(projeto: Filme): () => void {
  const linhas = projeto.trilhas.flatMap((trilha) =>
    trilha.envelope ? { trilha, envelope: trilha.envelope } : [],
  );
  const antes = new Map(
    projeto.trilhas.flatMap(({ clipes }) => clipes.map((clipe) => [clipe, { ...clipe }])),
  );
  return () => {
    for (const { trilha, envelope } of linhas) trilha.envelope = envelope;
    const lugares = [...antes].map(([clipe, era]): [Clipe, Posto] => {
      const mudou = duracaoNaTimeline(clipe) !== duracaoNaTimeline(era);
      return [clipe, { ...postoDe(clipe, era), ...(mudou && { cortado: era }) }];
    });
    levarLinhas(projeto, new Map(lugares));
  };
}

/** Where the material stood that a clip plays by now, which was as `era`. */
export function postoDe(clipe: Clipe, era: Clipe): Posto {
  const { inicio, fim } = trechoDoClipe(era);
  const comeco = clipe.reverso ? fimNoArquivo(clipe) : clipe.entrada;
  return { inicio: Math.max(inicio, tempoNaTimeline(era, comeco)), fim };
}

/**
 * A line goes along with the sounds of its track. Music that hasn't moved makes room for whoever speaks, and its line follows
 * them:
 *
 *     speech   | a  | b  | c  |          | a  | c  |
 *     music    ‾‾‾‾‾‾‾‾‾‾‾\___/    ->    ‾‾‾‾‾‾\___/
 */
export function levarLinhas(projeto: Filme, lugares: Lugares): void {
  const comLinha = projeto.trilhas.flatMap((trilha) =>
    trilha.envelope && !trilha.trancada && !ehPlana(trilha.envelope)
      ? { trilha, envelope: trilha.envelope }
      : [],
  );
  if (!comLinha.length) return;
  const longos = sonsLongosDe(projeto);
  const falam = projeto.trilhas
    .filter((trilha) => trilhaSoa(trilha, projeto.trilhas))
    .flatMap(({ clipes }) => clipes.filter((clipe) => clipeSoa(clipe) && !longos.has(clipe)));
  for (const { trilha, envelope } of comLinha) {
    const { clipes } = trilha;
    const soLongos = clipes.every((clipe) => longos.has(clipe) && !andou(clipe, lugares));
    trilha.envelope = soLongos
      ? envelopeMudado(envelope, mudancasDe(falam, lugares), CHEGADA_DA_MUSICA)
      : envelopeMudado(envelope, mudancasDe(clipes, lugares));
  }
}

/** Nearly every line is, and then nothing has to be found out. */
function ehPlana(envelope: string): boolean {
  const [primeiro, ...outros] = pontosDeVolume(envelope);
  return outros.every(({ v }) => v === primeiro!.v);
}

function andou(clipe: Clipe, lugares: Lugares): boolean {
  const posto = lugares.get(clipe);
  return posto !== undefined && posto.inicio !== clipe.inicio;
}

/** One that stands inside of a longer one is heard at that one's level. */
function mudancasDe(clipes: readonly Clipe[], lugares: Lugares): Mudanca[] {
  const postos = clipes
    .map((clipe): Posto & { clipe: Clipe } => ({ clipe, ...(lugares.get(clipe) ?? trechoDoClipe(clipe)) }))
    .sort(porInicio);
  let acaba = { de: 0, para: 0 };
  const mudancas = postos.flatMap(({ clipe, inicio, fim, cortado }) => {
    if (!cortado && fim <= acaba.de) return [];
    if (fim >= acaba.de) acaba = { de: fim, para: fimDoClipe(clipe) };
    return { de: inicio, para: clipe.inicio, ritmo: cortado && ritmoDe(clipe, cortado) };
  });
  return postos.length ? [...mudancas, acaba] : [];
}

/** None for a cut alone, which leaves each moment as long as it was. */
function ritmoDe(clipe: Clipe, era: Clipe): Mudanca['ritmo'] {
  const igual = clipe.velocidade === era.velocidade && clipe.envelopeVelocidade === era.envelopeVelocidade;
  if (igual || tempoParado(clipe) || tempoParado(era)) return undefined;
  const { inicio, fim } = trechoNaTimeline(era, { inicio: clipe.entrada, fim: fimNoArquivo(clipe) });
  if (Math.abs(duracaoNaTimeline(clipe) - fim + inicio) < QUASE) return undefined;
  const levar = (de: Clipe, para: Clipe, t: number): number =>
    arredondar(tempoNaTimeline(para, segundoDoArquivo(de, t)), 3);
  return { agora: (t) => levar(era, clipe, t), antes: (t) => levar(clipe, era, t) };
}
