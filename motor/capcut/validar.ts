// Whether a draft is consistent with itself and with its project, before anybody writes it. It doesn't
// prove that CapCut opens it.

import { existsSync } from 'node:fs';
import { numero } from '../../comum/numeros.ts';
import { ehRegistro, escrito, type Registro, registro, registros } from '../../comum/registro.ts';
import { normalizar } from '../lib/filme/projeto.ts';
import { cartelasDe, clipesDe } from './pecas.ts';

/**
 * Typed as unknown so that includes takes whatever the draft holds as a type, without a cast.
 */
const TIPOS: readonly unknown[] = ['video', 'audio', 'text'];

/** Microseconds by which a cut may run past its file, and a piece differ from its cut. */
const FOLGA_DO_ARQUIVO = 1000;
/**
 * Cut and piece are each rounded to whole microseconds, and the speed between them is a fraction,
 * so they seldom match exactly.
 */
const FOLGA_DA_VELOCIDADE = 2000;

/** One text for each problem. What isn't given isn't compared. */
export function validar(draft: unknown, meta?: unknown, projeto?: unknown): string[] {
  // Without an object there is nothing to look into, so this is the one problem that ends the
  // check at once.
  if (!ehRegistro(draft)) return ['draft_info não é um objeto'];
  const problemas: string[] = [];
  // Notes the problem and goes on, so that one run lists them all. Code after a failed check must
  // therefore still cope with the bad value.
  const exigir: Exigir = (certo, problema) => {
    if (!certo) problemas.push(problema);
  };
  const trilhas = registros(draft.tracks);
  exigir(trilhas.length > 0, 'sem trilhas');
  exigir(ehRegistro(draft.materials), 'sem materiais');

  // One map for all the lists, because a segment names its material by id alone and doesn't say in
  // which list it is.
  const materiais: Materiais = new Map();
  for (const [nome, lista] of Object.entries(registro(draft.materials))) {
    exigir(Array.isArray(lista), `materials.${nome} não é lista`);
    for (const material of registros(lista)) materiais.set(material.id, material);
  }

  // Shared by all tracks: an id that comes back on another track is a repeat too.
  const ids = new Set<unknown>();
  const fins = trilhas.map((trilha) => conferirTrilha(trilha, materiais, ids, exigir));
  // The 0 stands in for a draft without tracks, where Math.max would give -Infinity.
  const fim = Math.max(0, ...fins);
  // Compared without any allowance: both sides are sums of whole microseconds, and gerar takes the
  // duration from the same ends.
  exigir(
    draft.duration === fim,
    `duration do rascunho (${draft.duration}) ≠ fim do último segmento (${fim})`,
  );
  const { width, height } = registro(draft.canvas_config);
  exigir(numero(width) > 0 && numero(height) > 0, 'canvas_config inválido');
  if (ehRegistro(meta)) {
    exigir(meta.tm_duration === draft.duration, 'meta.tm_duration ≠ draft.duration');
    exigir(meta.draft_id === draft.id, 'meta.draft_id ≠ draft.id');
  }
  if (projeto) conferirContagem(trilhas, projeto, exigir);
  return problemas;
}

type Exigir = (certo: boolean, problema: string) => void;
type Materiais = Map<unknown, Registro>;

/** Gives the end of its last piece. */
function conferirTrilha(trilha: Registro, materiais: Materiais, ids: Set<unknown>, exigir: Exigir): number {
  exigir(TIPOS.includes(trilha.type), `trilha com tipo inválido "${trilha.type}"`);
  // In order of start, each piece need only be compared with the one before. The map has already
  // made a new array, so the sort leaves the draft's own order alone.
  const segmentos = registros(trilha.segments)
    .map((segmento) => ({ segmento, ...tempos(segmento.target_timerange) }))
    .sort((a, b) => a.inicio - b.inicio);
  let anterior = -1;
  let fim = 0;
  for (const { segmento, inicio, dura, inteiros } of segmentos) {
    const nome = `segmento ${segmento.id}`;
    exigir(inteiros, `${nome}: tempos não são inteiros em microssegundos`);
    exigir(dura > 0 && inicio >= 0, `${nome}: duração ${dura} / início ${inicio} inválidos`);
    // Pieces may touch but not overlap by even one microsecond: after a piece that ends at
    // 2_000_000, a start at 2_000_000 passes and 1_999_999 doesn't. This is why lugar takes off
    // what rounding adds.
    exigir(inicio >= anterior, `${nome}: sobrepõe o anterior na trilha ${trilha.type}`);
    anterior = inicio + dura;
    // The piece that starts last needn't end last when two overlap, hence the maximum.
    fim = Math.max(fim, anterior);
    exigir(!ids.has(segmento.id), `id de segmento repetido ${segmento.id}`);
    ids.add(segmento.id);
    const material = materiais.get(segmento.material_id);
    exigir(material !== undefined, `${nome}: material ${segmento.material_id} não existe`);
    // A text has no file behind it: its source_timerange is null and its material has no duration
    // or path.
    if (material && trilha.type !== 'text') conferirCorte(segmento, dura, material, exigir);
  }
  return fim;
}

function conferirCorte(segmento: Registro, dura: number, material: Registro, exigir: Exigir): void {
  const nome = `segmento ${segmento.id}`;
  const corte = ehRegistro(segmento.source_timerange) ? tempos(segmento.source_timerange) : null;
  // With a file of 5_000_000, a cut that ends at 5_001_000 still passes and one at 5_001_001
  // doesn't. A missing cut fails here too, and shows as null in the message.
  exigir(
    corte !== null &&
      corte.inicio >= 0 &&
      corte.inicio + corte.dura <= numero(material.duration) + FOLGA_DO_ARQUIVO,
    `${nome}: corte fora do arquivo (${corte?.inicio ?? null}+${corte?.dura ?? null} > ${material.duration})`,
  );
  exigir(existsSync(escrito(material.path)), `caminho não existe: ${material.path}`);
  if (!corte) return;
  const velocidade = numero(segmento.speed);
  // A speed of 0 or none is replaced by 1 to avoid dividing by zero; the test on cortado then
  // keeps such a piece from passing as merely shortened.
  const esperada = corte.dura / (velocidade || 1);
  // Shorter is a clip that the next one cut off.
  const cortado = velocidade !== 0 && dura < esperada;
  // A cut of 3_000_000 at speed 1.5 should last 2_000_000. A piece of 2_001_500 passes, one of
  // 2_003_000 doesn't, and one of 1_200_000 passes as cut off.
  exigir(
    cortado || Math.abs(esperada - dura) <= FOLGA_DA_VELOCIDADE,
    `${nome}: duração ${dura} não bate com corte ÷ velocidade (${Math.round(esperada)})`,
  );
}

/**
 * inteiros looks at the raw values, not at what numero made of them, so a missing or fractional
 * time is still noticed.
 */
function tempos(trecho: unknown): { inicio: number; dura: number; inteiros: boolean } {
  const { start, duration } = registro(trecho);
  return {
    inicio: numero(start),
    dura: numero(duration),
    inteiros: Number.isInteger(start) && Number.isInteger(duration),
  };
}

function conferirContagem(trilhas: readonly Registro[], bruto: unknown, exigir: Exigir): void {
  // Normalized and counted with the same functions that gerar uses, so cards without text, which
  // never reach the draft, aren't missed here.
  const projeto = normalizar(bruto);
  // Whatever isn't text counts as clips, video and audio together.
  const contar = (texto: boolean): number =>
    trilhas
      .filter(({ type }) => (type === 'text') === texto)
      .reduce((soma, { segments }) => soma + registros(segments).length, 0);
  const clipes = clipesDe(projeto).length;
  // Counts cards and not tracks: camadasDe may spread one text track over several, but each card
  // stays a single segment.
  const textos = projeto.trilhas.flatMap(cartelasDe).length;
  exigir(clipes === contar(false), `o projeto tem ${clipes} clipe(s), o rascunho ${contar(false)}`);
  exigir(textos === contar(true), `o projeto tem ${textos} texto(s), o rascunho ${contar(true)}`);
}
