// Follows a pointer from its press to the end of the drag.

/** Pixels that the pointer goes before a press becomes a drag: no hand keeps quite still in a click. */
const FOLGA_DO_CLIQUE = 3;

export type Arrasto = {
  /** With the way from the press, in pixels. */
  aoMover: (e: PointerEvent, dx: number, dy: number) => void;
  /** Once. `solta` is the release, or null when the system took the pointer or the window lost the focus. */
  aoTerminar?: (solta: PointerEvent | null, moveu: boolean) => void;
  /** The press itself has set the value already, and each pixel from there counts. */
  desdeOAperto?: boolean;
};

/**
 * Listens on the window, since the pressed element may be rebuilt under the pointer. What it returns drops
 * the drag without a word to `aoTerminar`.
 */
export function arrastar(
  alvo: Element,
  aperto: PointerEvent,
  { aoMover, aoTerminar, desdeOAperto = false }: Arrasto,
): () => void {
  capturarPonteiro(alvo, aperto);
  const escuta = new AbortController();
  let moveu = desdeOAperto;
  const terminar = (solta: PointerEvent | null): void => {
    escuta.abort();
    aoTerminar?.(solta, moveu);
  };
  const ouvir = (
    tipo: 'pointermove' | 'pointerup' | 'pointercancel',
    acao: (e: PointerEvent) => void,
  ): void => window.addEventListener(tipo, (e) => e.pointerId === aperto.pointerId && acao(e), escuta);
  ouvir('pointermove', (e) => {
    const [dx, dy] = [e.clientX - aperto.clientX, e.clientY - aperto.clientY];
    moveu ||= Math.hypot(dx, dy) >= FOLGA_DO_CLIQUE;
    if (moveu) aoMover(e, dx, dy);
  });
  ouvir('pointerup', terminar);
  ouvir('pointercancel', () => terminar(null));
  window.addEventListener('blur', () => terminar(null), escuta);
  return () => escuta.abort();
}

/** False when the platform refuses, as it does for a pointer that is already up. The drag works without. */
export function capturarPonteiro(alvo: Element, aperto: PointerEvent): boolean {
  try {
    alvo.setPointerCapture(aperto.pointerId);
    return true;
  } catch {
    return false;
  }
}
