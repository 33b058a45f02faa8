// What each tool measured and how: one item for each shot, then those that speak of the whole film.

import type { EvidenciaDaReceita, RitmoDaReferencia } from '../../../../comum/api.ts';
import { arredondar } from '../../../../comum/numeros.ts';
import { idDe } from './contrato.ts';
import { medida, porCento, segundos } from './escrita.ts';
import { FPS_ROSTO, LIMIAR_DE_CORTE, type Medicoes, type OpcoesDeMedicao } from './medir.ts';

/** The ids of the evidence about each subject; none where nothing was measured. */
export type IdsDeEvidencia = Record<'planos' | 'ritmo' | 'fala' | 'audio' | 'rosto', string[]>;

/**
 * Collects what the tools measured into one numbered list and, beside it, the ids grouped by
 * subject, so that findings can cite them. Each subject has a function that returns its items
 * without an id, or an empty list when nothing was measured. A shared step then numbers them and
 * fills in whatever they leave out. The shots have to go in first, because the scene map works out
 * their evidence ids from their position.
 */
type Evidencia = Pick<EvidenciaDaReceita, 'time_precision' | 'method' | 'description'> &
  Partial<Pick<EvidenciaDaReceita, 'record_ids' | 'start_s' | 'end_s'>>;

/**
 * The threshold and the sampling rate are written into the methods, so the options must be those
 * the measuring ran with; an omitted one falls back to the constant that the measuring module
 * exports.
 */
export function evidenciasDe(
  duracao: number,
  m: Medicoes,
  d: RitmoDaReferencia,
  { limiarDeCorte = LIMIAR_DE_CORTE, fpsRosto = FPS_ROSTO }: OpcoesDeMedicao,
): { evidencias: EvidenciaDaReceita[]; ids: IdsDeEvidencia } {
  const evidencias: EvidenciaDaReceita[] = [];
  // What an item says unless it states its own: it concerns all the records and the whole
  // duration.
  const filmeInteiro = {
    record_ids: m.planos.map((_, i) => idDe('registro', i)),
    start_s: 0,
    end_s: duracao,
  };
  // Spreading the item after the defaults lets it narrow them: a shot replaces the records and
  // both times, speech only the times.
  const incluir = (novas: Evidencia[]): string[] =>
    novas.map((nova) => {
      // Read before the push, so the length is the new item's index: after three shots, the rhythm
      // gets E004.
      const id = idDe('evidencia', evidencias.length);
      evidencias.push({ id, ...filmeInteiro, ...nova, artifact_path: null });
      return id;
    });
  // The properties are evaluated in the order written, and that order sets the numbering. Moving
  // anything above the shots would make the map's rows cite the wrong evidence.
  const ids = {
    planos: incluir(dosPlanos(m, limiarDeCorte)),
    ritmo: incluir([doRitmo(d)]),
    fala: incluir(daFala(m, d)),
    audio: incluir(doAudio(m)),
    rosto: incluir(doRosto(d, fpsRosto)),
  };
  return { evidencias, ids };
}

/**
 * Evidence i points at record i, both numbered from the same list of shots: the second shot is
 * E002 and cites R002.
 */
function dosPlanos({ planos }: Medicoes, limiar: number): Evidencia[] {
  return planos.map(({ inicio, fim, cor }, i) => ({
    record_ids: [idDe('registro', i)],
    start_s: inicio,
    end_s: fim,
    time_precision: 'aproximado',
    method: `scdet(limiar ${limiar}) sobre a duração inteira + quadro do meio do plano`,
    description:
      `plano ${i + 1} de ${planos.length}: ${segundos(fim - inicio)}` +
      (cor ? `; cor média da amostra ${cor.hex} (luma ${cor.luma}, ${cor.temperatura})` : ''),
  }));
}

function doRitmo({ planos: { n, mediana, p10, p90, cortesPor10s } }: RitmoDaReferencia): Evidencia {
  return {
    time_precision: 'aproximado',
    method: 'duração dos planos a partir da detecção de cortes',
    description:
      `${n} planos; mediana ${segundos(mediana)}; p10 ${segundos(p10)}; p90 ${segundos(p90)}; ` +
      `${medida(cortesPor10s)} cortes por 10 s`,
  };
}

function daFala({ fala: ouvida }: Medicoes, { fala }: RitmoDaReferencia): Evidencia[] {
  // The last sentence gives the end of the stretch; it is undefined when the list of sentences is
  // empty, and then there is no speech evidence.
  const ultima = ouvida?.frases.at(-1);
  if (!ouvida || !ultima || !fala) return [];
  return [
    {
      start_s: fala.inicioDaFala,
      end_s: arredondar(ultima.fim, 3),
      time_precision: 'verificado',
      method: `whisper local (${ouvida.modelo}) com tempo por palavra`,
      description: `${fala.frases} frases, ${fala.palavras} palavras, pausa mediana ${segundos(fala.pausaMediana)}`,
    },
  ];
}

function doAudio({ loudness }: Medicoes): Evidencia[] {
  if (!loudness) return [];
  return [
    {
      time_precision: 'verificado',
      method: 'ebur128 (ITU-R BS.1770) no arquivo inteiro',
      description: `loudness integrado ${loudness.integrado} LUFS; faixa de loudness ${medida(loudness.lra, ' LU')}`,
    },
  ];
}

function doRosto({ rosto }: RitmoDaReferencia, fps: number): Evidencia[] {
  if (!rosto) return [];
  return [
    {
      time_precision: 'aproximado',
      method: `detecção de rosto a ${fps} amostras/s (Vision do macOS)`,
      description:
        `rosto em ${porCento(rosto.cobertura)} das amostras; largura mediana ${porCento(rosto.larguraRelativa)} ` +
        `do quadro; centro x ${porCento(rosto.cxRelativo)}`,
    },
  ];
}
