// Long work that the person waits for, noted in the browser's storage until its end has been told: after a reload, or
// once its window is gone, another page takes up the waiting.

import type { IdDeTarefa, VideoDoTema, VideoGerado } from '../../comum/api.ts';
import { chave } from '../i18n.ts';
import { apagarGuardado, chavesGuardadas, guardar, lerGuardado } from '../kit/armazenamento.ts';

/** What the next page must know. `projeto` is the file of the project that was open at the request, or empty. */
export type Esperas = {
  veo: { id: IdDeTarefa<VideoGerado>; projeto: string };
  tema: { id: IdDeTarefa<{ resultado: VideoDoTema; erro?: string }> };
  /** `arquivo` is empty where only the engine knows it. */
  take: { id: string; familia: 'gravacao' | 'gravacao-video' | 'celular'; arquivo: string };
};

/** When the engine no longer knows the work: it forgets what has ended for half an hour. */
export const PODE_ESTAR_PRONTO = chave(
  'o vídeo que você pediu antes pode ter ficado pronto — procure em Entregas do Quobrin',
);

const PREFIXO = 'quobrin.espera:';

/** Call what it returns once the person knows how the work has ended. */
export function lembrarEspera<Tipo extends keyof Esperas>(tipo: Tipo, espera: Esperas[Tipo]): () => void {
  const nome = PREFIXO + espera.id;
  guardar(nome, JSON.stringify({ tipo, ...espera }));
  let soltar = (): void => {};
  const contado = new Promise<void>((resolver) => {
    soltar = resolver;
  });
  // A lock goes with its page, however that ends.
  void navigator.locks.request(nome, () => contado);
  return () => {
    apagarGuardado(nome);
    soltar();
  };
}

/** Whether some page has noted it, and will collect it. */
export function esperado(id: string): boolean {
  return lerGuardado(PREFIXO + id) !== null;
}

/** At the page's start. What another window waits for comes here only if that one goes first. */
export function retomarEsperas(
  retomar: {
    [Tipo in keyof Esperas]: (espera: Esperas[Tipo]) => Promise<unknown>;
  },
): void {
  for (const nome of chavesGuardadas().filter((uma) => uma.startsWith(PREFIXO)))
    void navigator.locks.request(nome, async () => {
      const texto = lerGuardado(nome);
      if (!texto) return;
      const { tipo, ...espera } = JSON.parse(texto);
      await retomar[tipo as keyof Esperas](espera);
      apagarGuardado(nome);
    });
}
