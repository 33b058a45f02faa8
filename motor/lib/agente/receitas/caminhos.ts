// Where a recipe's plan writes its project, its film and its captions.

import { dirname, join, parse, resolve } from 'node:path';

export type Caminhos = { projeto: string; saida: string; srt: string };

/** `pasta` is the folder of those that are not given. Without it they lie beside the project, when that is given. */
export type CaminhosPedidos = { [Nome in keyof Caminhos | 'pasta']?: string | undefined };

export function caminhosDe(receita: string, arquivo: string, pedidos: CaminhosPedidos): Caminhos {
  const nome = `${parse(arquivo).name.replace(/[^\w.-]+/g, '-')}-${receita}`;
  const aoLadoDe = (caminho: string | undefined) =>
    caminho && !ehMarcador(caminho) ? dirname(caminho) : undefined;
  // Not beside the material where another place is known: its folder may be read-only.
  const doProjeto = aoLadoDe(pedidos.projeto);
  const pasta = pedidos.pasta || doProjeto || join(dirname(arquivo), `quobrin-${receita}`);
  return {
    projeto: absoluto(pedidos.projeto || join(pasta, `${nome}.qbrn.json`)),
    saida: absoluto(pedidos.saida || join(pasta, `${nome}.mp4`)),
    srt: absoluto(pedidos.srt || join(aoLadoDe(pedidos.saida) ?? doProjeto ?? pasta, `${nome}.srt`)),
  };
}

function absoluto(caminho: string): string {
  return ehMarcador(caminho) ? caminho : resolve(caminho);
}

/** Such as "<projeto>", which stands for a path in the listing of the recipes. */
function ehMarcador(caminho: string): boolean {
  return caminho.startsWith('<') && caminho.endsWith('>');
}
