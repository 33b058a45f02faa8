// The framing of the protocol: JSON-RPC 2.0, one object a line. Nothing else may write to standard output.

import { ehRegistro, type Registro } from '../../comum/registro.ts';

/** Sends a message, given without its `jsonrpc` member. */
export type Escrever = (mensagem: Registro) => void;

export const CODIGOS = {
  jsonInvalido: -32700,
  pedidoInvalido: -32600,
  metodoDesconhecido: -32601,
  parametroInvalido: -32602,
  interno: -32603,
} as const;

export const escrever: Escrever = (mensagem) => {
  process.stdout.write(`${JSON.stringify({ jsonrpc: '2.0', ...mensagem })}\n`);
};

/** Takes the input in pieces that end anywhere, and hands on each message. A line that is none is answered here. */
export function criarLeitor(
  responder: Escrever,
  aoLer: (mensagem: Registro) => void,
): (pedaco: string) => void {
  const recusar = (code: number, message: string): void => responder({ id: null, error: { code, message } });
  let sobra = '';
  return (pedaco) => {
    // Not readline: that also ends a line at U+2028, which JSON allows inside a text.
    const linhas = (sobra + pedaco).split('\n');
    sobra = linhas.pop()!;
    for (const linha of linhas.map((crua) => crua.trim()).filter(Boolean)) {
      const mensagem = interpretar(linha);
      if (ehRegistro(mensagem)) aoLer(mensagem);
      else if (mensagem === undefined) recusar(CODIGOS.jsonInvalido, 'JSON inválido');
      else recusar(CODIGOS.pedidoInvalido, 'pedido inválido: esperava um objeto JSON-RPC');
    }
  };
}

function interpretar(linha: string): unknown {
  try {
    return JSON.parse(linha);
  } catch {
    return undefined;
  }
}
