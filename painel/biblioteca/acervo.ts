// Has the engine listen to the files that the speech search doesn't know yet. That may take hours, and goes on
// while the person works elsewhere.

import type { IdDeTarefa, ResumoDoAcervo } from '../../comum/api.ts';
import type { BuscaNaFala } from '../app/estado.ts';
import { pedir, seResponder } from '../app/motor.ts';
import { avisarDaFalha, iniciarTarefa, seguirTarefa } from '../app/tarefas.ts';
import { T, Tf } from '../i18n.ts';
import { botao, dica } from '../kit/formulario.ts';

/** `andamento` shows the file that is being heard. */
type Escuta = { id: IdDeTarefa<{ resultado: ResumoDoAcervo }>; andamento: HTMLElement };

const INTERVALO = 1500;

let emCurso: Escuta | null = null;

export function indexando(): boolean {
  return emCurso !== null;
}

/** How many files of the usual media folders were never listened to. */
export async function arquivosPorOuvir(): Promise<number> {
  return (await seResponder(pedir('GET /api/acervo')))?.pendentes ?? 0;
}

/**
 * What a search offers that found nothing, or a phrase of which only the text is known. `aoMudar` runs when the
 * listening has begun, and when it has ended.
 */
export function ofertaDeIndexar(
  { porOuvir = 0, achados }: BuscaNaFala,
  aoMudar: () => unknown,
): HTMLElement[] {
  if (emCurso) return [emCurso.andamento, botao(T('Parar'), parar)];
  if (!porOuvir && !achados.some(({ tempo }) => tempo === null)) return [];
  const comecar = botao(T('Indexar o acervo'), async () => {
    comecar.disabled = true;
    await indexar(aoMudar);
    comecar.disabled = false;
  });
  if (!porOuvir) return [comecar];
  return [dica(Tf('{n} arquivo(s) das suas pastas ainda fora do acervo', { n: porOuvir })), comecar];
}

async function indexar(aoMudar: () => unknown): Promise<void> {
  const id = await iniciarTarefa('/api/acervo/indexar', {});
  if (!id) return;
  const andamento = dica(T('Ouvindo a fala…'));
  emCurso = { id, andamento };
  aoMudar();
  const desfecho = await seguirTarefa(id, {
    intervalo: INTERVALO,
    aoAndar({ log }) {
      andamento.textContent = `${T('Ouvindo a fala…')} ${log.trim().split('\n').at(-1)}`;
    },
  });
  emCurso = null;
  if (desfecho.fim !== 'pronto' && desfecho.fim !== 'cancelado') avisarDaFalha(desfecho);
  aoMudar();
}

/** What was heard until then stays in the archive. */
function parar(): void {
  if (emCurso) void seResponder(pedir('POST /api/cancelar', { id: emCurso.id }));
}
