// The languages that Whisper hears.

export const IDIOMAS: readonly string[] =
  'en zh de es ru ko fr ja pt tr pl ca nl ar sv it id hi fi vi he uk el ms cs ro da hu ta no th ur hr bg lt la mi ml cy sk te fa lv bn sr az sl kn et mk br eu is hy ne mn bs kk sq sw gl mr pa si km sn yo so af oc ka be tg sd gu am yi lo uz fo ht ps tk nn mt sa lb my bo tl mg as tt haw ln ha ba jw su'.split(
    ' ',
  );

/** "auto", which lets Whisper find out, or a code of the list. Refuses anything else before work begins. */
export function normalizarIdioma(valor?: unknown): string {
  const recebido = typeof valor === 'string' ? valor : JSON.stringify(valor ?? '');
  const codigo = typeof valor === 'string' ? valor.trim().toLowerCase() : '';
  if ((valor ?? '') === '' || codigo === 'auto') return 'auto';
  if (IDIOMAS.includes(codigo)) return codigo;
  throw new Error(
    `idioma "${recebido}" não existe para o Whisper — use "auto" (detecta sozinho) ou um código como pt, en, es, fr, de, it. Todos os códigos: ${IDIOMAS.join(' ')}. Nada foi alterado.`,
  );
}
