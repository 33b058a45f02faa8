// A button that works for as long as it is held, by the keyboard too.

/** The handler of its `keydown` and its `keyup`. */
export function aoSegurarTecla(apertar: () => unknown, soltar: () => unknown): (e: KeyboardEvent) => void {
  return (e) => {
    if (e.key !== ' ' && e.key !== 'Enter') return;
    e.preventDefault();
    e.stopPropagation();
    if (!e.repeat) void (e.type === 'keydown' ? apertar() : soltar());
  };
}
