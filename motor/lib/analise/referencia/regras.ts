// The rules that another film can take over. Each keeps the function of an editing decision, with the numbers
// measured on the reference, and exists only when those were measured.

import type { MedidasDaRegra, RegraDaReceita, ResumoDaReferencia } from '../../../../comum/api.ts';
import { idDe, idsDosAchados } from './contrato.ts';
import { medida, porCento, ritmoDaFala, segundos } from './escrita.ts';
import { frase } from './frases.ts';

/**
 * `loudness` is part of these numbers, although it is measured apart from the rhythm.
 */
type Numeros = Omit<ResumoDaReferencia, 'regras'>;
/**
 * A rule without its id, which can be given only once it is known which rules exist. `kind` and
 * `params` come from MedidasDaRegra instead.
 */
type Regra = MedidasDaRegra & Omit<RegraDaReceita, 'id' | 'kind' | 'params'>;

/** So many shots or phrases make a habit of what would otherwise be a single case. */
const RECORRENTE = 4;

/** Fewer cuts than this tell nothing about where a film cuts. */
const MINIMO_DE_CORTES = 3;
/**
 * The share is inclusive: 3 of 5 cuts reach it, 2 of 5 don't.
 */
const MAIORIA_NA_FRONTEIRA = 0.6;

/**
 * The order of this list decides the ids and the order in the recipe. A function moved or put in
 * between shifts the ids of those after it, and also which two rules `habilidadesPara` picks for
 * its second skill.
 */
export function regrasDe(numeros: Numeros): RegraDaReceita[] {
  // A rule that returns null vanishes before the numbering, so the ids have no gaps. A film with
  // cuts and loudness but no speech gets G01 for the shots, G02 for the opening and G03 for the
  // loudness.
  return [ritmoDosPlanos, respiro, abertura, corteNaFronteira, volume, enquadramentoDoRosto]
    .flatMap((regraDe) => regraDe(numeros) ?? [])
    .map((regra, i) => ({ id: idDe('regra', i), ...regra }));
}

/**
 * The one rule that every film gets, even one with a single shot. The scope counts shots, not
 * cuts: three cuts make four shots and are enough for "recorrente". `params` keeps the bare
 * numbers for programs, while the sentences carry them written out with their units.
 */
function ritmoDosPlanos({ planos: { n, mediana, p10, p90, cortesPor10s } }: Numeros): Regra {
  return {
    kind: 'ritmo_planos',
    params: { n, mediana, p10, p90, cortesPor10s },
    finding_ids: idsDosAchados('ritmo_pausas'),
    scope: n >= RECORRENTE ? 'recorrente' : 'pontual',
    trigger: frase('planosQuando'),
    action: frase('planosFazer', { mediana: segundos(mediana), p10: medida(p10), p90: segundos(p90) }),
    hold: 'o plano dura o tempo da ideia, não menos que o p10',
    exit: 'corte seco na fronteira da ideia',
    preserve: 'sentido, negações, números e condições da fala própria',
    avoid: 'forçar a mesma duração sobre uma explicação que precisa de mais tempo',
    required_materials: ['vídeo próprio com fala'],
    validation: frase('planosConferir', { mediana: segundos(mediana) }),
    adaptation_notes: 'valores medidos da referência são dados de comparação, não metas universais',
  };
}

/**
 * The scope counts phrases, so four of them are enough although they have only three pauses
 * between them. With a single phrase both pauses are null: they stay null in `params`, and the
 * sentences say "não medida".
 */
function respiro({ fala }: Numeros): Regra | null {
  if (!fala) return null;
  const { pausaMediana, pausaMaxima, palavrasPorMinuto, frases } = fala;
  return {
    kind: 'respiro',
    params: { pausaMediana, pausaMaxima, palavrasPorMinuto, frases },
    finding_ids: idsDosAchados('ritmo_pausas'),
    scope: frases >= RECORRENTE ? 'recorrente' : 'pontual',
    trigger: frase('respiroQuando'),
    action: frase('respiroFazer', { pausa: segundos(pausaMediana), maxima: segundos(pausaMaxima) }),
    hold: 'o respiro existe, não é cortado a zero',
    exit: 'a próxima frase entra sem atraso extra',
    preserve: 'hesitações úteis e pausas dramáticas',
    avoid: 'acelerar a voz para encaixar o ritmo',
    required_materials: ['gravação própria'],
    validation: frase('respiroConferir', { pausa: segundos(pausaMediana) }),
    adaptation_notes: `o ritmo de fala da referência é ${ritmoDaFala(palavrasPorMinuto)} — o seu é o seu; não ajustar a voz`,
  };
}

/**
 * Either a cut or speech is enough for this rule; a film with neither has no opening to describe.
 * The scope is fixed, since a film shows its opening only once and no count could make a habit of
 * it.
 */
function abertura({ planos: { primeiroCorte, cortesNosPrimeiros3s }, fala }: Numeros): Regra | null {
  if (primeiroCorte === null && !fala) return null;
  const n = cortesNosPrimeiros3s;
  // Without speech the start of speech is null, and the action uses the sentence that doesn't
  // mention it.
  return {
    kind: 'abertura',
    params: { primeiroCorte, cortesNosPrimeiros3s, inicioDaFala: fala?.inicioDaFala ?? null },
    finding_ids: idsDosAchados('ritmo_pausas', 'transicoes'),
    scope: 'proposta_condicional',
    trigger: frase('aberturaQuando'),
    action: fala ? frase('aberturaFazerComFala', { n, t: fala.inicioDaFala }) : frase('aberturaFazer', { n }),
    hold: 'a abertura promete algo da fala real',
    exit: 'segue para o contexto',
    preserve: 'mensagem e oferta do próprio vídeo',
    avoid: 'abertura com vinheta ou apresentação longa sem função',
    required_materials: ['fala própria'],
    validation: frase('aberturaConferir'),
    adaptation_notes: 'inferência da abertura: não prova retenção',
  };
}

/**
 * Needs both cuts and speech, because the alignment compares one with the other. The minimum
 * number of cuts also keeps the division below away from zero.
 */
function corteNaFronteira({ alinhamento }: Numeros): Regra | null {
  if (!alinhamento || alinhamento.cortes < MINIMO_DE_CORTES) return null;
  const { naFronteira, cortes } = alinhamento;
  return {
    kind: 'corte_na_fronteira',
    params: { naFronteira, cortes },
    finding_ids: idsDosAchados('fala_movimento'),
    scope: naFronteira / cortes >= MAIORIA_NA_FRONTEIRA ? 'recorrente' : 'proposta_condicional',
    trigger: frase('fronteiraQuando'),
    action: frase('fronteiraFazer', { n: naFronteira, cortes }),
    hold: 'o corte acompanha a ideia, não corta no meio da palavra',
    exit: 'a nova ideia já está no plano seguinte',
    preserve: 'palavras inteiras',
    avoid: 'cortes que partem uma palavra',
    required_materials: ['transcrição com tempo por palavra do vídeo destino'],
    validation: frase('fronteiraConferir'),
    adaptation_notes: 'a taxa observada vale para este vídeo',
  };
}

/**
 * The measurement is null for a film without sound, for a silent track and after a failure, and in
 * each case the rule is left out. There is one value for the whole film, so the scope is never
 * more than "pontual".
 */
function volume({ loudness }: Numeros): Regra | null {
  if (!loudness) return null;
  return {
    kind: 'loudness',
    params: { lufs: loudness.integrado, lra: loudness.lra },
    finding_ids: idsDosAchados('audio_musica_sfx'),
    scope: 'pontual',
    trigger: frase('volumeQuando'),
    action: frase('volumeFazer', { lufs: loudness.integrado }),
    hold: 'constante',
    exit: 'sem compressão extra',
    preserve: 'dinâmica da voz',
    avoid: 'estourar o pico',
    required_materials: ['áudio próprio'],
    validation: frase('volumeConferir'),
    adaptation_notes: 'as plataformas normalizam e a meta muda; confira a vigente',
  };
}

/**
 * `params` is the measured object itself, with places and sizes as fractions of the frame. Only
 * the sentence turns them into percentages: a width of 0.25 reads 25%.
 */
function enquadramentoDoRosto({ rosto }: Numeros): Regra | null {
  if (!rosto) return null;
  return {
    kind: 'enquadramento_rosto',
    params: rosto,
    finding_ids: idsDosAchados('enquadramento'),
    scope: 'proposta_condicional',
    trigger: frase('rostoQuando'),
    action: frase('rostoFazer', { largura: porCento(rosto.larguraRelativa), x: porCento(rosto.cxRelativo) }),
    hold: 'enquadramento estável',
    exit: 'sem saltos ao mudar de plano',
    preserve: 'cabeça inteira e gestos que carregam informação',
    avoid: 'comprimir a largura da pessoa para caber',
    required_materials: ['gravação própria'],
    validation: frase('rostoConferir'),
    adaptation_notes: 'regra inferida de amostras de 2/s; teste com o trecho de maior gesto',
  };
}
