// The two programs that use the Vision framework of macOS: the face meter and the matte maker. They are
// optional, and lie with the other shipped programs.

import { bin, caminhosDe, type Maquina, pastasDeBinario } from '../sistema/plataforma.ts';

export type Nativo = {
  programa: string;
  /** The environment variable that switches it off when it is "1". */
  desligadoPor: string;
  /** What the person loses without it, as the subject of a sentence. */
  funcao: string;
  /** The refusal on every system but macOS. */
  foraDoMac: string;
};

export function nativoDisponivel({ programa, desligadoPor }: Nativo, maquina: Maquina): boolean {
  if (maquina.env[desligadoPor] === '1' || maquina.sistema !== 'darwin') return false;
  // `bin` gives the bare name for a program that it didn't find.
  const caminho = bin(programa, maquina);
  return caminhosDe(maquina).isAbsolute(caminho) && maquina.existe(caminho);
}

/** The sentence for a machine on which `nativoDisponivel` is false. */
export function motivoDaFalta(nativo: Nativo, maquina: Maquina): string {
  const { programa, desligadoPor, funcao, foraDoMac } = nativo;
  if (maquina.sistema !== 'darwin') return foraDoMac;
  if (maquina.env[desligadoPor] === '1')
    return `${funcao} não roda com ${desligadoPor}=1 — tire essa variável do ambiente e abra o Quobrin de novo.`;
  return `${funcao} precisa do programa "${programa}", que não está neste Mac — ponha-o em ${pastasDeBinario(maquina)[0]}.`;
}
