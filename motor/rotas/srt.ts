// Captions as text files that other programs read.

import { join } from 'node:path';
import { arredondar } from '../../comum/numeros.ts';
import { escrito } from '../../comum/registro.ts';
import { gerar, lerArquivo } from '../lib/fala/srt.ts';
import { Recusa } from '../lib/mesa/http.ts';
import { caminhoPermitido, LEGENDA_TXT, NEGADO, porQueNegado } from '../lib/mesa/permitidos.ts';
import { gravarAtomico } from '../lib/sistema/gravar.ts';
import { nomeDeEntrada, nomeDeProjeto } from '../lib/sistema/nomes.ts';
import { pastaRenders } from '../lib/sistema/pastas.ts';
import { recusarCom } from './recusar.ts';
import type { Familia } from './rota.ts';

export const SRT = {
  'POST /api/srt': {
    async atender({ lerCorpo }) {
      const { textos, nome } = await lerCorpo();
      const arquivo = join(pastaRenders(), nomeDeSrt(escrito(nome)));
      const { texto, ...contagens } = gerar(textos);
      await gravarAtomico(arquivo, texto);
      return { ok: true, arquivo, ...contagens };
    },
  },
  'GET /api/srt': {
    async atender({ query }) {
      const arquivo = query.get('arquivo') ?? '';
      if (!(await caminhoPermitido(arquivo, LEGENDA_TXT)))
        throw new Recusa(403, await porQueNegado(arquivo, NEGADO.replace('arquivo', 'arquivo de legenda')));
      const { textos, ignorados } = await lerArquivo(arquivo).catch(recusarCom(400));
      return {
        textos: textos.map((lida) => ({
          ...lida,
          inicio: arredondar(lida.inicio, 2),
          fim: arredondar(lida.fim, 2),
        })),
        ignorados,
      };
    },
  },
} satisfies Familia;

/**
 * Plain letters only: these files travel to players and sites that know no others. A name that would lose all its
 * letters keeps its own script, or "日本語 1" and "한국어 1" would be one file.
 */
function nomeDeSrt(nome: string): string {
  const simples = (nome || 'legendas').replace(/[^\w.-]+/g, '-').slice(0, 150);
  const distintivo = /\p{L}/u.test(nome) ? /[a-z]/i : /[a-z\d]/i;
  const limpo = distintivo.test(simples) ? simples : nomeDeProjeto(nome);
  return nomeDeEntrada(`${limpo}.srt`) ?? 'legendas.srt';
}
