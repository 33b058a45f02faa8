// The mark of the texts that the page shows in the person's language. Engine and page write them alike, in
// Portuguese, and `ferramentas/textos.mjs` lists them for the translation tables.

/**
 * Marks a text that passes through `T` later, on its way to the screen. It must stand there as a literal. Where
 * Portuguese has one word for two things, `chave('Fonte‖da gravação')` says which one: the tables then have an
 * entry for each, and the screen shows what stands before the bars.
 */
export function chave<Texto extends string>(texto: Texto): Texto {
  return texto;
}

export function semSentido(texto: string): string {
  return texto.split('‖', 1)[0]!;
}
