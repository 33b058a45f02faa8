// Sound at a clip's speed, in step with its picture to the millisecond.

import type { Clipe } from '../../../../../comum/projeto/tipos.ts';
import { decimais, linha } from '../../../programas/grafo.ts';
import {
  avancoAtempo,
  cadeiaAtempo,
  type Fatia,
  fatiasDeAudio,
  passosAtempo,
  pontos,
  ativa as rampaAtiva,
  tempoDeFonte,
} from '../../velocidade.ts';
import { campo } from '../campo.ts';
import { amostras, atraso, type Comeco, emendar, FADE_MINIMO, FUSAO } from './emendar.ts';

/**
 * After a cut the first packet may be shorter than a delay, which then emits silence without a
 * timestamp: the fade-in would take the whole clip for its start. Valid timestamps stay, gaps included.
 */
const PTS_DE_AMOSTRAS = "asetpts='if(isnan(PTS),0,PTS)'";
/** Seconds that a slice reads past its end, since atempo swallows the tail of every stream. */
const FOLGA = 0.1;
/** A length that no file has. */
const SEM_FIM = 1e9;

/** Plays the label `fonte`, after the filters `entrada`, for so many seconds of the timeline. */
export function noRitmo(
  clipe: Pick<Clipe, 'velocidade' | 'envelopeVelocidade'>,
  { fonte, entrada, rotulo, duracao }: { fonte: string; entrada: string[]; rotulo: string; duracao: number },
): Comeco {
  const { envelopeVelocidade: rampa } = clipe;
  if (!rampaAtiva(rampa))
    return { partes: [], fonte, filtros: [...entrada, ...constante(campo(clipe, 'velocidade') || 1)] };
  // What the clip uses of its file follows from its time on the timeline; not every file tells its length.
  const fatias = fatiasDeAudio(rampa, tempoDeFonte(pontos(rampa, SEM_FIM), duracao));
  const comeco = entrar(tempoDeFonte(pontos(rampa), FADE_MINIMO));
  return emFatias(fatias, fonte, [...entrada, comeco], rotulo);
}

/**
 * Fades in the file's first sound. On the timeline there is silence before it, which makes up for atempo, and a fade there
 * is over before anything is heard.
 */
const entrar = (segundos: number): string => `afade=t=in:ss=0:ns=${amostras(segundos)}`;

/**
 * atempo delivers its sound early. Silence in front of it, stretched with the sound, puts everything
 * back where the picture has it.
 */
function constante(v: number): string[] {
  const passos = passosAtempo(v);
  return [
    ...(passos.length ? [entrar(FADE_MINIMO * v)] : []),
    ...compensar(avancoAtempo(v)),
    ...passos.map((passo, i) => `atempo=${decimais(passo, i < passos.length - 1 ? 1 : 4)}`),
  ];
}

/** A ramp as slices of one speed each, every one faded into the next. */
function emFatias(fatias: readonly Fatia[], fonte: string, entrada: string[], rotulo: string): Comeco {
  const copias = fatias.map((_, k) => `${rotulo}s${k}`);
  const partes = [linha([fonte], [...entrada, `asplit=${fatias.length}`], copias)];
  let segundos = 0;
  const pedacos = fatias.map((fatia, k) => {
    const inicio = amostras(segundos);
    segundos += (fatia.ate - fatia.de) / fatia.v;
    // Counted from the ramp's start: dozens of rounded lengths would add up.
    const pedaco = { rotulo: `${rotulo}t${k}`, dura: amostras(segundos) - inicio };
    partes.push(linha([copias[k]!], tocar(fatia, pedaco.dura), [pedaco.rotulo]));
    return pedaco;
  });
  if (pedacos.length === 1)
    return { partes, fonte: pedacos[0]!.rotulo, filtros: [`atrim=end_sample=${pedacos[0]!.dura}`] };
  const emendado = emendar(pedacos, `${rotulo}r`);
  return { ...emendado, partes: [...partes, ...emendado.partes] };
}

/** Seconds, at its own speed, in which one atempo stage still clicks: it has nothing yet to fade from. */
const ARRANQUE = 0.03;

/**
 * One slice at its speed, of so many samples and what is faded into the next. It is read as much earlier as atempo runs
 * ahead and needs to get going.
 */
function tocar({ de, ate, v }: Fatia, dura: number): string[] {
  const ritmo = cadeiaAtempo(v);
  const arranque = ritmo ? ARRANQUE * Math.max(1, 0.5 / v) : 0;
  const antes = avancoAtempo(v) + arranque * v;
  const inicio = amostras(arranque);
  return [
    `atrim=start=${decimais(Math.max(0, de - antes), 4)}:end=${decimais(ate + FUSAO * v + FOLGA, 4)}`,
    'asetpts=PTS-STARTPTS',
    ...compensar(antes - de),
    ritmo || 'anull',
    'apad',
    `atrim=start_sample=${inicio}:end_sample=${inicio + dura + amostras(FUSAO)}`,
    // Where the file's sound ends before its picture, all is padding, which has no timestamps of its own.
    'asetpts=N/SR/TB',
  ];
}

function compensar(segundos: number): string[] {
  const silencio = atraso(segundos);
  return silencio.length ? [...silencio, PTS_DE_AMOSTRAS] : [];
}
