// The scene map: one record for each shot, with what was measured inside it.

import { arredondar, mediana } from '../../../../comum/numeros.ts';
import { idDe, type RegistroDeCena } from './contrato.ts';
import { porCento, segundos } from './escrita.ts';
import type { AmostraComRosto, Medicoes } from './medir.ts';
import type { Plano } from './planos.ts';

/** Fills a cell that no tool observed. */
const NAO_VERIFICADO = 'nao_verificado';

/**
 * Turns each shot into one row of the scene map, numbered by its position. The face samples and
 * the sentences are matched to the shot by time, while the loudness is the whole film's figure
 * repeated in each row. Cells that no tool fills carry a fixed marker, which differs from the
 * texts saying that a tool ran and found nothing in that stretch.
 */
export function registrosDe({ planos, rosto, loudness, fala }: Medicoes): RegistroDeCena[] {
  return planos.map((plano, i) => ({
    record_id: idDe('registro', i),
    unit_id: idDe('unidade', i),
    record_type: 'segmento',
    start_s: plano.inicio,
    end_s: plano.fim,
    time_precision: 'aproximado',
    visual_focus: NAO_VERIFICADO,
    framing_crop_zoom: rostoNoPlano(plano, rosto),
    text_hierarchy: NAO_VERIFICADO,
    captions: NAO_VERIFICADO,
    elements_insertions: NAO_VERIFICADO,
    transition: i === 0 ? 'inicio_do_arquivo' : 'mudanca_de_plano_detectada',
    layers_depth: NAO_VERIFICADO,
    color_light: plano.cor
      ? `${plano.cor.hex}; luma ${plano.cor.luma}; ${plano.cor.temperatura}`
      : NAO_VERIFICADO,
    audio_event: loudness
      ? `loudness integrado do arquivo ${loudness.integrado} LUFS (medido no arquivo inteiro, não por plano)`
      : NAO_VERIFICADO,
    speech_cue: falaNoPlano(plano, fala),
    speech_motion_relation: NAO_VERIFICADO,
    pace_pause: `plano de ${segundos(plano.fim - plano.inicio)}`,
    // The evidence begins with one item for each shot, in their order.
    evidence_ids: idDe('evidencia', i),
    notes:
      'limites de plano aproximados (detecção automática); nada dentro do plano foi inspecionado por observador visual',
  }));
}

function rostoNoPlano({ inicio, fim }: Plano, rosto: Medicoes['rosto']): string {
  // Without any samples nothing can be said about the shot, so this isn't reported as a face that
  // wasn't found.
  if (!rosto?.total) return NAO_VERIFICADO;
  // Only samples with a width hold a face. The start is included and the end isn't: with a cut at
  // 4 s, a sample at exactly 4 s counts for the later shot alone.
  const vistos = rosto.serie.filter(
    (amostra): amostra is AmostraComRosto => 'w' in amostra && amostra.t >= inicio && amostra.t < fim,
  );
  if (!vistos.length) return 'rosto_nao_detectado_no_intervalo';
  const tipico = (campo: 'w' | 'cx') => porCento(mediana(vistos.map((amostra) => amostra[campo])));
  return `rosto: largura ${tipico('w')} do quadro, centro x ${tipico('cx')}`;
}

/**
 * A sentence belongs to each shot it overlaps, so one from 3.5 to 4.5 s appears on both sides of a
 * cut at 4 s, with its full times and word count. One that ends exactly at 4 s stays out of the
 * later shot. Adding up the words of the rows can therefore exceed the film's total.
 */
function falaNoPlano(plano: Plano, fala: Medicoes['fala']): string {
  if (!fala) return NAO_VERIFICADO;
  const ditas = fala.frases
    .filter(({ inicio, fim }) => inicio < plano.fim && fim > plano.inicio)
    .map(({ inicio, fim, palavras }) => `${arredondar(inicio, 3)}–${segundos(fim)} (${palavras} palavras)`);
  // No overlapping sentence joins to an empty string, which gives way to the text for silence in
  // the stretch.
  return ditas.join(' | ') || 'ausente_no_intervalo_observado';
}
