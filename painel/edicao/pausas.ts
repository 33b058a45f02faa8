// The pauses that were measured in a clip: hatched on the timeline first, and cut when the person says so.
// The marks are a measurement and no decision, so setting or removing them makes no undo step.

import type { PausasDoArquivo } from '../../comum/api.ts';
import { trechosNoAparo, vaosEntre } from '../../comum/clipes.ts';
import { arredondar } from '../../comum/numeros.ts';
import { type Clipe, fimNoArquivo, type Trecho, type Trilha } from '../../comum/projeto.ts';
import { aviso, estadoOcioso } from '../app/aviso.ts';
import { foraDoHistorico } from '../app/historico.ts';
import { clipePorId } from '../app/projeto.ts';
import { selecionarChegados } from '../app/selecao.ts';
import { comDecimais, T, Tf } from '../i18n.ts';
import { recusarTrancada } from './comandos.ts';
import { medirAoLado } from './sons-ao-lado.ts';
import { aplicarTrechosAoClipe } from './trechos.ts';

/** `aparo` is the trim that was measured, which the person may have changed since. Answers the pauses. */
export function marcarSilencios(
  { trilha, clipe }: { trilha: Trilha; clipe: Clipe },
  { trechos, duracao }: PausasDoArquivo,
  aparo: Pick<Clipe, 'entrada' | 'saida'>,
): Trecho[] {
  const pausas = vaosEntre(trechos, aparo.entrada, Math.min(aparo.saida ?? duracao, duracao));
  selecionarChegados({ trilha, clipe });
  foraDoHistorico(() => Object.assign(clipe, { _silencios: pausas, _trechosComSom: trechos }));
  return pausas;
}

export function temPausasMarcadas(clipe: Clipe): boolean {
  return Boolean(clipe._silencios?.length);
}

export function desmarcarPausas(clipe: Clipe): void {
  foraDoHistorico(() => {
    delete clipe._silencios;
    delete clipe._trechosComSom;
  });
}

/** Exactly what is hatched goes: material that a trim has brought in since was never measured, and stays. */
export async function cortarPausasMarcadas(lugar: { trilha: Trilha; clipe: Clipe }): Promise<void> {
  const comSom = await medirAoLado([lugar]);
  const { trilha, clipe } = clipePorId(lugar.clipe._id) ?? lugar;
  if (recusarTrancada(trilha)) return;
  const pausas = trechosNoAparo(clipe, clipe._silencios ?? []);
  if (!pausas.length) {
    aviso(T('este clipe não tem pausas marcadas — use Corte auto'));
    return;
  }
  const cortou = aplicarTrechosAoClipe(clipe, vaosEntre(pausas, clipe.entrada, fimDoAparo(clipe)), comSom);
  const fora = pausas.reduce((soma, { inicio, fim }) => soma + fim - inicio, 0);
  estadoOcioso();
  aviso(
    cortou ? Tf('{n}s de silêncio fora', { n: comDecimais(arredondar(fora, 2)) }) : T('Nada foi cortado'),
  );
  if (document.activeElement === document.body) focarCorteAuto();
}

/** The tool is only there while a clip is selected. */
export function focarCorteAuto(): void {
  document.getElementById('f-corte')?.focus();
}

/** For a file of unknown length, the measurement tells where its sound ends. */
function fimDoAparo(clipe: Clipe): number {
  if (clipe.saida !== null || clipe._duracaoArquivo) return fimNoArquivo(clipe);
  return clipe._trechosComSom?.at(-1)?.fim ?? clipe.entrada;
}
