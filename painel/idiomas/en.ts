// English, by the Portuguese text. Its keys also decide which texts of the markup are translated.

export const EN: Record<string, string> = {};
