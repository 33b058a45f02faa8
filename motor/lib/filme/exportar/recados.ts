// What the engine and the render's process tell each other about the films of an export: which files may be
// replaced, where each film ended up, what it lacks, and why one was refused. A render started by hand is told
// nothing and reports to nobody.

import type { ChildProcess } from 'node:child_process';
import type { Ressalva } from '../../../../comum/api.ts';
import { codigoDoErro, mensagemDe } from '../../../../comum/erros.ts';
import { LeituraInterrompida } from '../../programas/leitura.ts';
import { FalhaDePrograma, PalavrasDePrograma } from '../../sistema/processo.ts';

/** For the render's environment. Null allows any file to be replaced. */
export function ambienteDeSubstituir(substituir: readonly string[] | null): NodeJS.ProcessEnv {
  return { QB_SUBSTITUIR: JSON.stringify(substituir) };
}

/** In the render: whether a file that has this name by the end must stay. */
export function devePreservar(arquivo: string): boolean {
  const substituir: unknown = JSON.parse(process.env.QB_SUBSTITUIR || 'null');
  return Array.isArray(substituir) && !substituir.includes(arquivo);
}

export type Anuncio = { filme: string; ressalvas: Ressalva[] };
type Recado = Anuncio | { recusa: string };

/** In the render: resolved once the message is out, so that the process doesn't end before it. */
export function anunciarFilme(anuncio: Anuncio): Promise<void> {
  return enviar(anuncio);
}

/** In the render: tells of a failure that has a sentence for the person, with what is wrong and the way out. */
export async function anunciarRecusa(erro: unknown): Promise<void> {
  const recusa = recusaDe(erro);
  if (recusa) await enviar({ recusa });
}

function enviar(recado: Recado): Promise<void> {
  return new Promise((enviado) => {
    if (process.send) process.send(recado, () => enviado());
    else enviado();
  });
}

/** Of several problems the first, without the field's address. Null for the words of the system or a program. */
export function recusaDe(erro: unknown): string | null {
  const nossa = erro instanceof LeituraInterrompida || (ehFrase(erro) && codigoDoErro(erro) === undefined);
  if (!nossa) return null;
  const linhas = mensagemDe(erro)
    .split('\n')
    .map((linha) => linha.replace(/^\s*· /, ''));
  // The heading over a list of problems says only that there are some.
  const frase = linhas.find((linha) => !linha.endsWith(':')) ?? '';
  return frase.replace(/^projeto(?:\.\w+)+: /, '') || null;
}

/** What the language itself throws, such as a TypeError, is a fault of this program. */
function ehFrase(erro: unknown): boolean {
  if (erro instanceof FalhaDePrograma || erro instanceof PalavrasDePrograma) return false;
  return erro instanceof Error && !/^(?:Type|Range|Reference|Syntax)Error$/.test(erro.name);
}

/** In the engine: what the render has told so far. */
export function ouvirRender(processo: ChildProcess): {
  filmes: readonly Anuncio[];
  recusas: readonly string[];
} {
  const filmes: Anuncio[] = [];
  const recusas: string[] = [];
  processo.on('message', (recado: Recado) => {
    if ('recusa' in recado) recusas.push(recado.recusa);
    else filmes.push(recado);
  });
  return { filmes, recusas };
}
