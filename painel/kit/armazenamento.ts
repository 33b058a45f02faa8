// The browser's storage, which may be switched off or full: nothing here throws.

/** Null for a key that isn't there; `recusado` when the storage can't be read. */
export function lerGuardado(chave: string, recusado: string | null = null): string | null {
  return tentar(() => localStorage.getItem(chave), recusado);
}

/** Undefined for what is absent or no JSON. */
export function lerJsonGuardado(chave: string): unknown {
  return lerJson(lerGuardado(chave));
}

export function lerJson(texto: string | null): unknown {
  return tentar(() => JSON.parse(texto ?? ''), undefined);
}

/** False when it was refused. */
export function guardar(chave: string, texto: string): boolean {
  return tentar(() => {
    localStorage.setItem(chave, texto);
    return true;
  }, false);
}

export function apagarGuardado(chave: string): void {
  tentar(() => localStorage.removeItem(chave), undefined);
}

export function chavesGuardadas(): string[] {
  return tentar(() => Object.keys(localStorage), []);
}

function tentar<T>(acesso: () => T, recusado: T): T {
  try {
    return acesso();
  } catch {
    return recusado;
  }
}
