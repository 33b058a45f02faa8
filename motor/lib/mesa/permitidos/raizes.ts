// The folders whose files may be used, gathered anew for every question: a setting counts at once.

import { readFile, stat } from 'node:fs/promises';
import { dirname, isAbsolute, join } from 'node:path';
import { registro } from '../../../../comum/registro.ts';
import { lerConfig } from '../../sistema/config.ts';
import { pastaRenders, pastasPadrao } from '../../sistema/pastas.ts';
import { pastaDados, raiz, recursos } from '../../sistema/plataforma.ts';
import { dirsNavegados } from './navegadas.ts';

/** As configured: neither resolved nor rid of those that are too wide to allow anything. */
export async function raizesPermitidas(): Promise<string[]> {
  return [
    pastaDados(),
    pastaRenders(),
    ...(await pastasPadrao()),
    ...dirsNavegados(),
    join(raiz(), 'testes', 'material'),
    join(raiz(), 'recursos'),
    recursos(),
    ...pastasEscolhidas(),
    ...(await pastasDoAcervo()),
  ];
}

/** What the settings name. The file may have been edited by hand. */
function pastasEscolhidas(): string[] {
  const { pastaSaida, pastasMidia } = lerConfig();
  const escolhidas: unknown[] = [pastaSaida, ...(Array.isArray(pastasMidia) ? pastasMidia : [])];
  return escolhidas.filter((pasta) => typeof pasta === 'string').filter((pasta) => isAbsolute(pasta));
}

let acervo: { versao: string; pastas: readonly string[] } = { versao: '', pastas: [] };

/**
 * Where the files lie whose speech was indexed. The index holds every word heard and grows to megabytes:
 * it is parsed only when it changed.
 */
async function pastasDoAcervo(): Promise<readonly string[]> {
  const arquivo = join(pastaDados(), 'acervo.json');
  try {
    const { mtimeMs, size, ino } = await stat(arquivo);
    const versao = `${mtimeMs} ${size} ${ino}`;
    if (versao !== acervo.versao) {
      const indice = registro(JSON.parse(await readFile(arquivo, 'utf8')));
      acervo = { versao, pastas: [...new Set(Object.keys(registro(indice.itens)).map(dirname))] };
    }
    return acervo.pastas;
  } catch {
    return [];
  }
}
