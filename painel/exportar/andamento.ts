// What the desk shows of exports under way. Several may run at once: bar and "Cancelar" belong to the one
// that was started last.

import { aviso, estado } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { pedir, recusou, seResponder } from '../app/motor.ts';
import { elemento } from '../elementos.ts';
import { chave, T } from '../i18n.ts';
import { el } from '../kit/el.ts';

const TEMPO_DA_BARRA_CHEIA = 2500;

/** Percent by task id, oldest first. */
const emCurso = new Map<string, number>();

/** The export that has not begun, as an edit is still on its way. */
let espera: { porque: string; desistir: () => void } | null = null;

let cancelar: HTMLButtonElement | undefined;
let sumico: number | undefined;

/** Tells `porque` an export waits until `fim` settles; undefined once it was given up. Only one waits at a time. */
export async function esperar<T>(porque: string, fim: Promise<T>): Promise<T | undefined> {
  aviso(porque);
  if (espera) return undefined;
  elemento('topo-exportar').disabled = true;
  try {
    return await new Promise<T | undefined>((seguir, falhar) => {
      espera = { porque, desistir: () => seguir(undefined) };
      pintar();
      fim.then(seguir, falhar);
    });
  } finally {
    espera = null;
    naoComecou();
  }
}

export function desistirDaEspera(): void {
  espera?.desistir();
}

/** While the engine is asked. It may refuse, so an export under way keeps its bar and its words. */
export function preparar(etapa: string): void {
  elemento('topo-exportar').disabled = true;
  if (emCurso.size) return;
  estado(etapa);
  pintarBarra(0);
}

export function naoComecou(): void {
  elemento('topo-exportar').disabled = false;
  pintar();
}

export function comecou(id: string, etapa: string): void {
  emCurso.set(id, 0);
  elemento('topo-exportar').disabled = true;
  estado(etapa);
  pintar();
}

export function andou(id: string, porcento: number): void {
  emCurso.set(id, porcento);
  pintar();
}

export function terminou(id: string, pronto: boolean): void {
  emCurso.delete(id);
  pintar();
  if (emCurso.size) return;
  elemento('topo-exportar').disabled = false;
  if (!pronto) return;
  pintarBarra(100);
  sumico = window.setTimeout(pintar, TEMPO_DA_BARRA_CHEIA);
}

function pintar(): void {
  const [id = null, porcento = null] = [...emCurso].at(-1) ?? [];
  APP.renderEmAndamento = id;
  elemento('pe-exportacao').textContent = espera?.porque ?? T('exportação');
  pintarBarra(espera ? 0 : porcento);
  mostrarBotaoCancelar(id !== null || espera !== null);
}

/** Null hides it. */
function pintarBarra(porcento: number | null): void {
  window.clearTimeout(sumico);
  const barra = elemento('pe-barra');
  barra.hidden = porcento === null;
  barra.setAttribute('aria-valuenow', String(porcento ?? 0));
  barra.querySelector('i')?.style.setProperty('width', `${porcento ?? 0}%`);
}

function mostrarBotaoCancelar(mostrar: boolean): void {
  if (mostrar && !cancelar) {
    const rotulo = chave('Cancelar');
    cancelar = el('button', { id: 'pe-cancelar', class: 'botao', 'data-t': rotulo }, T(rotulo));
    cancelar.addEventListener('click', cancelarExportacao);
    elemento('pe-barra').after(cancelar);
  }
  if (cancelar) cancelar.hidden = !mostrar;
}

async function cancelarExportacao(): Promise<void> {
  if (espera) {
    espera.desistir();
    return estado(T('render cancelado'));
  }
  const id = APP.renderEmAndamento;
  if (!id) return;
  aviso(T('cancelando…'));
  const resposta = await pedir('POST /api/cancelar', { id }).catch(() => null);
  if (!recusou(resposta)) return;
  // An export that has ended meanwhile tells its end itself.
  const tarefa = await seResponder(pedir('GET /api/tarefa', { id }));
  if (tarefa?.estado === 'rodando') aviso(resposta.erro, 'erro');
}
