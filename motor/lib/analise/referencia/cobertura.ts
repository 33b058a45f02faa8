// How much of a film's picture, sound and speech the tools covered, and what they left out.

import type { CoberturaDaReceita, Receita } from '../../../../comum/api.ts';
import { frase } from './frases.ts';
import type { InventarioDeFilme } from './inventario.ts';
import { limitesDe, type Medicoes } from './medir.ts';

/**
 * Declares, for picture, sound and speech, a status, the stretch covered and the limits. One
 * helper builds the entries: passing a method yields a single interval from 0 to the film's
 * duration, and leaving it out yields none. The picture is partial whether or not a face was
 * measured.
 */
export function coberturaDe({ duracao, temAudio }: InventarioDeFilme, m: Medicoes): Receita['coverage'] {
  /** A method covers the whole film; without one, nothing is covered. */
  const cobrir = (
    status: CoberturaDaReceita['status'],
    limitations: string[],
    method?: string,
  ): CoberturaDaReceita => ({
    status,
    intervals: method ? [{ start_s: 0, end_s: duracao, method }] : [],
    point_record_ids: [],
    gaps: [],
    limitations,
  });
  // Both values change together, so the limit and the method name the same samples.
  const [medidos, amostras] = m.rosto ? [frase('comRosto'), 'cor/rosto'] : [frase('semRosto'), 'cor'];
  const visual = cobrir(
    'parcial',
    [frase('imagemMedida', { medidos }), ...limitesDe(m, 'rosto')],
    `detecção de cortes e amostra de ${amostras} por plano em toda a duração (ferramentas); nenhum observador visual`,
  );
  // Without a sound track there was nothing to cover, which differs from a tool that failed:
  // neither loudness nor speech is looked at.
  if (!temAudio)
    return {
      visual,
      audio: cobrir('nao_aplicavel', [frase('semFaixaConfirmado')]),
      transcription: cobrir('nao_aplicavel', [frase('semFaixa')]),
    };
  // These limits go with the sound entry whether the loudness was measured or not.
  const doAudio = [frase('audioSemEscuta'), ...limitesDe(m, 'loudness')];
  return {
    visual,
    audio: m.loudness
      ? cobrir('completa', doAudio, 'ebur128 sobre o arquivo inteiro (ferramenta; sem escuta humana)')
      : cobrir('parcial', doAudio),
    transcription: m.fala
      ? cobrir(
          'completa',
          [frase('falaIncerta')],
          `whisper local (${m.fala.modelo}); não conferida contra escuta humana`,
        )
      : cobrir('indisponivel', [...limitesDe(m, 'transcrição'), frase('semTranscricao')]),
  };
}
