// Some programs read their arguments and open their files in the code page of Windows, which holds few
// letters and none in the form that the program expects. To them a home folder called "João" isn't there.

import { createHash } from 'node:crypto';
import { copyFile, link, stat } from 'node:fs/promises';
import { join, relative, resolve } from 'node:path';
import { respostasDeProgramas } from './lembrar.ts';
import { EH_WIN } from './plataforma.ts';
import { rodarPrograma } from './processo.ts';
import { feitoUmaVez } from './uma-vez.ts';

// biome-ignore lint/suspicious/noControlCharactersInRegex: these are the letters that all code pages share.
const SIMPLES = /^[\x00-\x7f]*$/;

/**
 * The path by which such a program finds the file when it runs in the folder `pasta`. It leaves out the
 * folders that both have in common; a file with accents in the rest gets a second name in `pasta`.
 */
export async function caminhoSimples(caminho: string, pasta: string, windows = EH_WIN): Promise<string> {
  if (!windows || SIMPLES.test(caminho)) return resolve(caminho);
  const relativo = relative(pasta, caminho);
  const dados = SIMPLES.test(relativo) ? null : await stat(caminho).catch(() => null);
  if (!dados) return relativo;
  const identidade = `${caminho}|${dados.size}|${dados.mtimeMs}`;
  const nome = `${createHash('sha1').update(identidade).digest('hex').slice(0, 24)}.copia`;
  await feitoUmaVez(join(pasta, nome), (provisorio) =>
    // A model may have gigabytes; another disk takes no second name for it.
    link(caminho, provisorio).catch(() => copyFile(caminho, provisorio)),
  );
  return nome;
}

/** The argument by which such a program gets `texto` in UTF-8: the letters that its code page has for those bytes. */
export async function argumentoSimples(texto: string, windows = EH_WIN): Promise<string> {
  return !windows || SIMPLES.test(texto) ? texto : comoNaPagina(texto, await paginaDoWindows());
}

const perguntar = respostasDeProgramas('1252');

function paginaDoWindows(): Promise<string> {
  const lugar = 'HKLM\\SYSTEM\\CurrentControlSet\\Control\\Nls\\CodePage';
  return perguntar(lugar, async () => {
    const { stdout } = await rodarPrograma('reg', ['query', lugar, '/v', 'ACP'], { timeout: 8000 });
    return /ACP\s+REG_SZ\s+(\d+)/.exec(stdout)?.[1];
  });
}

/** The pages that aren't called "windows-" and their number. The first is UTF-8 itself. */
const NOMES: Readonly<Record<string, string>> = {
  65001: 'utf-8',
  932: 'shift_jis',
  936: 'gbk',
  949: 'euc-kr',
  950: 'big5',
};

/** Bytes 0x80 to 0x9f of page 1252, which Node 20 takes for those of ISO 8859-1. */
const SO_DA_1252 = '€\x81‚ƒ„…†‡ˆ‰Š‹Œ\x8dŽ\x8f\x90‘’“”•–—˜™š›œ\x9džŸ';

/** Without the words for whose bytes the page has no letters: Chinese and Korean pages have some gaps. */
export function comoNaPagina(texto: string, pagina: string): string {
  const nome = NOMES[pagina] ?? `windows-${pagina}`;
  const palavras = texto.split(' ').flatMap((palavra) => {
    const bytes = Buffer.from(palavra);
    if (pagina === '1252')
      return bytes
        .toString('latin1')
        .replace(/[\x80-\x9f]/g, (byte) => SO_DA_1252[byte.charCodeAt(0) - 0x80]!);
    try {
      return new TextDecoder(nome, { fatal: true }).decode(bytes);
    } catch {
      return [];
    }
  });
  return palavras.join(' ');
}
