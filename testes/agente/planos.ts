// Plans for tests, and a render that costs nothing.

import { rm, writeFile } from 'node:fs/promises';
import type { TestContext } from 'node:test';
import type { Registro } from '../../comum/registro.ts';
import { renderizar } from '../../mcp/ferramentas/entrega.ts';
import type { Planavel, Plano } from '../../motor/lib/agente/plano.ts';
import { carregarComVersao, novaTrilha, salvarSobre } from '../../motor/lib/filme/projeto.ts';

export type Linha = [ferramenta: Planavel, args: Registro];

export function planoDe(...linhas: Linha[]): Plano {
  return {
    objetivo: 'teste',
    passos: linhas.map(([ferramenta, args]) => ({ ferramenta, args, razao: 'porque' })),
  };
}

/** Writes the call's number in place of each film, after `durante`, which may throw. Gives the calls' arguments. */
export function fingirRender(t: TestContext, durante?: (args: Registro) => unknown): Registro[] {
  const pedidos: Registro[] = [];
  t.mock.method(renderizar, 'executar', async (args: Registro) => {
    pedidos.push(args);
    await durante?.(args);
    const arquivo = String(args.saida).replace(/\.\w+$/, '.mp4');
    // Like a render, which never writes into the film that is there.
    await rm(arquivo, { force: true });
    await writeFile(arquivo, String(pedidos.length));
    return { arquivo };
  });
  return pedidos;
}

/** Saves a title as the editor does: over the version that it read. */
export async function salvarTitulo(arquivo: string): Promise<void> {
  const { projeto, versao } = await carregarComVersao(arquivo);
  const titulos = {
    ...novaTrilha(projeto),
    tipo: 'texto',
    textos: [{ texto: 'Meu título', inicio: 0, fim: 1 }],
  };
  await salvarSobre({ ...projeto, trilhas: [...projeto.trilhas, titulos] }, arquivo, versao);
}
