// What it costs to save a long project only over the version that was read.

import { join } from 'node:path';
import { carregarComVersao, salvar, salvarSobre } from '../../motor/lib/filme/projeto.ts';
import { pastaDeTeste } from '../midia.ts';
import { type Medida, mediana } from './medida.ts';

const VEZES = 10;

export const SALVAR: readonly Medida[] = [
  {
    nome: 'salvar 500 clipes: com versão sobre sem versão',
    unidade: 'vezes',
    meta: 1.5,
    medir: () => mediana(razao),
  },
];

/** The two kinds take turns, so that a busy disk slows both alike. */
async function razao(): Promise<number> {
  const arquivo = join(pastaDeTeste(), 'longo.qbrn.json');
  const clipes = Array.from({ length: 500 }, (_, inicio) => ({ caminho: '/v/filme.mp4', inicio, saida: 1 }));
  const { projeto, versao } = await carregarComVersao(await salvar({ trilhas: [{ clipes }] }, arquivo));
  let semVersao = 0;
  let comVersao = 0;
  for (let vez = 0; vez < VEZES; vez++) {
    const inicio = performance.now();
    await salvar(projeto, arquivo);
    const meio = performance.now();
    await salvarSobre(projeto, arquivo, versao);
    semVersao += meio - inicio;
    comVersao += performance.now() - meio;
  }
  return comVersao / semVersao;
}
