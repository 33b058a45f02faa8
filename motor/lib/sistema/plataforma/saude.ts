// Turns the death of an outside program into a sentence that a person can act on.

import { FalhaDePrograma, PalavrasDePrograma } from '../processo.ts';

export type SaudeDosFilhos = {
  /** The last program that the system killed; it stays set until the engine is started anew. */
  filhoMortoPorSinal: { nome: string; sinal: string; quando: string } | null;
};

const saude: SaudeDosFilhos = { filhoMortoPorSinal: null };

export function saudeFilhos(): SaudeDosFilhos {
  return saude;
}

/**
 * The error to throw for a failed run. An engine left over from an ended login has lost the GPU
 * services of macOS: each program that needs them dies of a signal without writing a line.
 */
export function erroDeFilho(erro: unknown, nome: string): Error {
  if (!(erro instanceof FalhaDePrograma)) return erro instanceof Error ? erro : new Error(String(erro));
  // With a code the run was ended by us (time-out, cancelled) or never began: nothing is wrong with the engine.
  if (erro.code) return erro;
  const texto = erro.stderr.trim();
  if (erro.signal) {
    saude.filhoMortoPorSinal = { nome, sinal: erro.signal, quando: new Date().toISOString() };
    const detalhe = texto ? ` · stderr: ${texto.slice(-160)}` : ' sem nenhuma mensagem';
    return new Error(
      `o ${nome} foi morto pelo sistema (${erro.signal})${detalhe} — quase sempre o motor no ar sobrou de uma sessão encerrada e perdeu a GPU; feche e abra o Quobrin`,
      { cause: erro },
    );
  }
  return texto ? new PalavrasDePrograma(`o ${nome} falhou: ${texto.slice(-300)}`, { cause: erro }) : erro;
}
