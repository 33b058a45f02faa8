// The name that a project gets on disk: the engine saves under it, and the page knows it beforehand.

/** How the name of a project's file ends. */
export const ARQUIVO_DE_PROJETO = /\.qbrn\.json$/i;

const SEM_NOME = 'sem-nome';
const UNIDADES = 120;
/** Linux takes names of 255 bytes; the endings of the file and of its unfinished copy need 36 of them. */
const BYTES = 219;

/** Letters and digits of any script stay, and ".", "_" and "-" within the name. */
export function nomeDeProjeto(nome: string): string {
  const limpo = nome
    .normalize('NFC')
    // Marks stay with their letter: Hindi and Thai write vowels as marks, and two names would become one.
    .replace(/(?:[^\p{L}\p{M}\p{N}._-]\p{M}*)+/gu, '-')
    .replace(/^[.-]+/, '');
  return semDispositivo(cortar(limpo)) || SEM_NOME;
}

/** Windows keeps a few names for devices, whatever their extension: "con.mp4" would be no file. */
export function semDispositivo(nome: string): string {
  return nome.replace(/^(?=(?:con|prn|aux|nul|conin\$|conout\$|(?:com|lpt)[\d¹²³]) *(?:\.|$))/i, '_');
}

function cortar(nome: string): string {
  let inicio = '';
  let bytes = 0;
  for (const letra of nome) {
    bytes += bytesDe(letra);
    if (inicio.length + letra.length > UNIDADES || bytes > BYTES) break;
    inicio += letra;
  }
  return inicio;
}

/** In UTF-8. */
function bytesDe(letra: string): number {
  const codigo = letra.codePointAt(0) ?? 0;
  return 1 + [0x7f, 0x7ff, 0xffff].filter((maior) => codigo > maior).length;
}
