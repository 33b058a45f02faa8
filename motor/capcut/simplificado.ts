// What a draft leaves out of the project, in the sentences that the person reads after the export.

import { numero } from '../../comum/numeros.ts';
import { ehRegistro } from '../../comum/registro.ts';
import { ativa } from '../lib/clipe/velocidade.ts';
import type { Cartela, Clipe, Projeto, Trilha } from '../lib/filme/projeto.ts';

/**
 * The part of a clip's take that the sentences need. encurtado can't be read off the clip alone:
 * temposDe finds it by comparing the clip with the next one.
 */
export type NaTrilha = { clipe: Clipe; trilha: Trilha; encurtado: boolean };

/** Each sentence once, where it first applies. */
export function simplificacoes(
  projeto: Projeto,
  clipes: readonly NaTrilha[],
  cartelas: readonly Cartela[],
): string[] {
  // A Set keeps the order of insertion, so the clips decide before the tables do: if the first
  // clip is muted and the second has a transition, the sentence on muting comes first, although
  // its row stands lower.
  return [
    ...new Set([
      ...clipes.flatMap((clipe) => frases(DOS_CLIPES, clipe)),
      ...cartelas.flatMap((cartela) => frases(DAS_CARTELAS, cartela)),
      ...frases(DO_PROJETO, projeto),
    ]),
  ];
}

/**
 * The sentence is also what the Set compares. It must stay a fixed text: with a clip's name in it,
 * it would come once for each clip.
 */
type Tabela<T> = readonly (readonly [frase: string, quando: (de: T) => boolean])[];

/**
 * These rows must keep step with the export. Those on ramps, freezes and overlaps describe what
 * temposDe does, those on muted and hidden tracks what trilhaDeMidia does; the others name fields
 * that neither of them reads. Once one of those is exported, its row has to go.
 */
const DOS_CLIPES: Tabela<NaTrilha> = [
  ['rampa de velocidade → velocidade média constante', ({ clipe }) => ativa(clipe.envelopeVelocidade)],
  ['quadro congelado → o clipe entra normal (use "Congelar" no CapCut)', ({ clipe }) => clipe.congelar > 0],
  ['transições → corte seco', ({ clipe }) => outro(clipe.transicao, 'corte')],
  [
    'movimento e chaves → não exportados',
    ({ clipe }) => outro(clipe.movimento, 'nenhum') || Boolean(clipe.chaves),
  ],
  [
    'cor, LUT e filtros → não exportados',
    ({ clipe }) => temCampos(clipe.cor) || outro(clipe.filtro, 'nenhum'),
  ],
  [
    'fades de imagem e de áudio → não exportados',
    ({ clipe }) =>
      [clipe.fadeEntrada, clipe.fadeSaida, clipe.fadeAudioEntrada, clipe.fadeAudioSaida].some(positivo),
  ],
  ['tratamento de áudio do clipe (EQ, compressor…) → não exportado', ({ clipe }) => temCampos(clipe.audio)],
  [
    'vinheta, limpeza de IA, câmera lenta suave e esticar → não exportados',
    ({ clipe }) =>
      [clipe.vinheta, clipe.limparIA].some(positivo) ||
      Boolean(clipe.suave) ||
      clipe.esticarX !== 1 ||
      clipe.esticarY !== 1,
  ],
  ['seguir rosto → não exportado', ({ clipe }) => ehRegistro(clipe.rosto)],
  [
    'clipe/trilha silenciada → exportado com volume 0 (reative o som no CapCut se quiser)',
    ({ clipe, trilha }) => Boolean(clipe.mudo || trilha.mudo),
  ],
  [
    'trilha oculta → exportada com os clipes invisíveis (reative o olho no CapCut se quiser)',
    ({ trilha }) => Boolean(trilha.oculta),
  ],
  ['sobreposição na trilha → o clipe anterior é encurtado até o seguinte', ({ encurtado }) => encurtado],
];

/**
 * "surgir" isn't reported, just like no animation at all.
 */
const DAS_CARTELAS: Tabela<Cartela> = [
  [
    'animação de legenda → não exportada',
    ({ animacao }) => outro(animacao, 'nenhuma') && animacao !== 'surgir',
  ],
];

/**
 * Normalization is off only at null, so a target of 0 would still be reported; the other rows go
 * by whether the value is truthy.
 */
const DO_PROJETO: Tabela<Projeto> = [
  ['normalização de volume (LUFS) → não exportada', ({ audio }) => audio.normalizar !== null],
  ['ducking da música → não exportado', ({ audio }) => Boolean(audio.ducking)],
  ['solo de trilha → não exportado', ({ trilhas }) => trilhas.some(({ solo }) => solo)],
  ["marca d'água → não exportada", ({ marca }) => Boolean(marca.arquivo)],
  ['upscale neural → não exportado', ({ neural }) => Boolean(neural)],
];

function frases<T>(tabela: Tabela<T>, de: T): string[] {
  return tabela.filter(([, quando]) => quando(de)).map(([frase]) => frase);
}

/**
 * An empty choice counts as none: with "corte" as the neutral value, both "" and "corte" give
 * false, and any other name gives true.
 */
function outro(escolhido: string, nenhum: string): boolean {
  return Boolean(escolhido) && escolhido !== nenhum;
}

/**
 * An empty record changes nothing in the clip, so it isn't reported as a loss.
 */
function temCampos(valor: unknown): boolean {
  return ehRegistro(valor) && Object.keys(valor).length > 0;
}

/**
 * Zero means that the effect is off, and a negative value counts the same.
 */
function positivo(valor: unknown): boolean {
  return numero(valor) > 0;
}
