// Puts a text on the system's clipboard.

/** False when the clipboard refused it. */
export async function copiarTexto(texto: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(texto);
    return true;
  } catch {
    // The desktop shell denies the page every permission, but the copy command needs none.
    return peloComando(texto);
  }
}

function peloComando(texto: string): boolean {
  const escrever = (e: ClipboardEvent): void => {
    e.clipboardData?.setData('text/plain', texto);
    e.preventDefault();
  };
  document.addEventListener('copy', escrever);
  const copiou = document.execCommand('copy');
  document.removeEventListener('copy', escrever);
  return copiou;
}
