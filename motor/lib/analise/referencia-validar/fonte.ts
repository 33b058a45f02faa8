// Checks what a recipe says of its film, and that its coverage promises no more than its intervals deliver.

import { isAbsolute } from 'node:path';
import { ehRegistro, escrito, type Registro, registro, registros } from '../../../../comum/registro.ts';
import { MODALIDADES } from '../referencia/contrato.ts';
import {
  type Erros,
  foraDaDuracao,
  STATUS_COB,
  TIPOS_DE_FONTE,
  TOLERANCIA,
  tempo,
  textos,
} from './valores.ts';

const CAMPOS_DA_FONTE = [
  'id',
  'source_type',
  'media_path',
  'source_url',
  'sha256',
  'duration_s',
  'width_px',
  'height_px',
  'fps',
  'variable_fps',
  'audio_present',
  'time_origin',
  'source_offset_s',
];

/**
 * Presence is tested with the in operator, so a null width_px passes while an absent fps is
 * reported.
 */
export function* errosDaFonte(fonte: Registro): Erros {
  for (const campo of CAMPOS_DA_FONTE)
    if (!(campo in fonte)) yield `reference sem o campo ${campo} (use null quando desconhecido)`;
  if (!TIPOS_DE_FONTE.has(fonte.source_type)) yield 'reference.source_type inválido';
  const caminho = escrito(fonte.media_path);
  // isAbsolute follows the system that runs the check; the pattern adds Windows drive paths, which
  // are not absolute on macOS or Linux.
  if (isAbsolute(caminho) || /^[A-Za-z]:\\/.test(caminho))
    yield 'reference.media_path deve ser relativo (nenhum caminho pode apontar à instalação pessoal do autor)';
  if (fonte.sha256 !== null && !/^[0-9a-f]{64}$/.test(escrito(fonte.sha256)))
    yield 'reference.sha256 inválido';
  // The negated comparison also catches NaN: the text '10' is no number to tempo, and NaN <= 0
  // would have been false.
  if (!(tempo(fonte.duration_s) > 0)) yield 'reference.duration_s deve ser > 0';
}

export function* errosDaCobertura(coberturas: Registro, fonte: Registro): Erros {
  for (const modalidade of MODALIDADES) {
    const cobertura = coberturas[modalidade];
    if (!ehRegistro(cobertura)) {
      yield `coverage.${modalidade} ausente`;
      continue;
    }
    // A duration that is NaN makes the comparisons with it false, so a bad duration_s is reported
    // once by errosDaFonte and not again for each interval.
    yield* errosDaModalidade(`coverage.${modalidade}`, cobertura, tempo(fonte.duration_s));
    // Only a definite false permits it: null, for not known, still brings the message.
    if (cobertura.status === 'nao_aplicavel' && modalidade !== 'visual' && fonte.audio_present !== false)
      yield `coverage.${modalidade} "nao_aplicavel" só vale para arquivo SEM áudio (ferramenta ausente é "indisponivel")`;
  }
  const doSom = [coberturas.audio, coberturas.transcription].map(registro);
  if (fonte.audio_present === false && doSom.some(({ status }) => status !== 'nao_aplicavel'))
    yield 'audio_present=false exige cobertura de áudio e transcrição "nao_aplicavel"';
  const visual = registro(coberturas.visual);
  if (fonte.audio_present === true && visual.status === 'completa' && !registros(visual.intervals).length)
    yield 'cobertura visual completa sem intervalos';
}

export function avisosDaCobertura(coberturas: Registro): string[] {
  return MODALIDADES.filter((modalidade) => {
    const { status, limitations } = registro(coberturas[modalidade]);
    return status === 'completa' && !textos(limitations).length;
  }).map((modalidade) => `coverage.${modalidade} completa sem nenhum limite declarado`);
}

function* errosDaModalidade(
  nome: string,
  { status, intervals, gaps, limitations }: Registro,
  duracao: number,
): Erros {
  if (!STATUS_COB.has(status)) yield `${nome}.status inválido`;
  const intervalos = registros(intervals).map(({ start_s, end_s, method }) => ({
    inicio: tempo(start_s),
    fim: tempo(end_s),
    metodo: escrito(method),
  }));
  for (const { inicio, fim, metodo } of intervalos) {
    // Written as a negation so that a missing time, which is NaN, is reported too.
    if (!(fim > inicio)) yield `${nome}: intervalo com fim ≤ início`;
    if (foraDaDuracao(inicio, fim, duracao)) yield `${nome}: intervalo fora da duração`;
    if (!metodo) yield `${nome}: intervalo sem método`;
  }
  // A declared gap contradicts 'completa' even if the intervals join up.
  if (status === 'completa' && (deixaLacuna(intervalos, duracao) || registros(gaps).length))
    yield `${nome} é "completa" mas os intervalos não cobrem a duração inteira sem lacunas`;
  if (status === 'indisponivel' && !textos(limitations).length)
    yield `${nome} indisponível exige o motivo em limitations`;
}

/**
 * Walks the intervals by start time while coberto holds how far the film is covered from 0 without
 * a break. For 0–4 and 4.1–10, coberto is 4 when 4.1 comes, which is more than 4.000001, so there
 * is a gap. An empty list leaves coberto at 0, which falls short of a film of 10 s.
 */
function deixaLacuna(intervalos: readonly { inicio: number; fim: number }[], duracao: number): boolean {
  let coberto = 0;
  for (const { inicio, fim } of intervalos.toSorted((a, b) => a.inicio - b.inicio)) {
    if (inicio > coberto + TOLERANCIA) return true;
    // An interval that lies inside an earlier one must not move coberto back: after 0–8, the
    // interval 2–3 leaves it at 8.
    if (fim > coberto) coberto = fim;
  }
  return coberto < duracao - TOLERANCIA;
}
