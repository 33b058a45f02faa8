// Finds the models that are on this machine. Nothing is remembered: one that is installed while the engine
// runs is found at the next question.

import { closeSync, fstatSync, openSync, readSync } from 'node:fs';
import { join } from 'node:path';
import { emBranco } from '../../../comum/registro.ts';
import { caminhosDe, MAQUINA, type Maquina, pastaDados } from '../sistema/plataforma.ts';
import { exigirId, IDS, type IdDeModelo, MODELOS, type ModeloDeFala } from './tabela.ts';

/** Where downloads go. */
export function pastaDeModelos(maquina: Maquina = MAQUINA): string {
  return caminhosDe(maquina).join(pastaDados(maquina), 'modelos');
}

/** The file that a download of this model becomes. */
export function destinoDe(id: string): string {
  return join(pastaDeModelos(), MODELOS[exigirId(id)].arquivo);
}

/** Holds what has arrived of a download, until all of it is here. */
export function parcialDe(id: string): string {
  return `${destinoDe(id)}.parcial`;
}

/** The others are only read, so that nobody downloads again what is already there. */
export function pastasDeBusca(maquina: Maquina = MAQUINA): string[] {
  const { join } = caminhosDe(maquina);
  return [
    pastaDeModelos(maquina),
    join(maquina.raiz, 'ferramentas', 'whisper'),
    ...(maquina.pacote ? [join(maquina.pacote, 'ferramentas', 'whisper')] : []),
    // Where Homebrew puts them.
    ...(maquina.sistema === 'darwin'
      ? ['/opt/homebrew/share/whisper.cpp', '/usr/local/share/whisper.cpp']
      : []),
  ];
}

/** The path of the model's file, or null. */
export function procurar(id: string = 'base', maquina: Maquina = MAQUINA): string | null {
  const { arquivo } = MODELOS[exigirId(id)];
  const { join } = caminhosDe(maquina);
  const candidatos = pastasDeBusca(maquina).map((pasta) => join(pasta, arquivo));
  return candidatos.find(pareceModelo) ?? null;
}

export function instalados(): Record<IdDeModelo, ModeloDeFala & { caminho: string | null }> {
  const linhas = IDS.map((id) => [id, { ...MODELOS[id], caminho: procurar(id) }]);
  return Object.fromEntries(linhas);
}

/** The most precise one that is here. */
export function padrao(): IdDeModelo {
  return IDS.toReversed().find((id) => procurar(id)) ?? 'small';
}

/** Asked for in place of a model's id, these leave the choice to us. */
const ESCOLHAS = {
  auto: padrao,
  /** The fastest one that is here, where waiting costs more than a wrong word. */
  rapido: (): IdDeModelo => IDS.find((id) => procurar(id)) ?? 'base',
};

/** Is any model welcome? Nothing at all means "auto". */
export function ehLivre(pedido: unknown): pedido is undefined | null | '' | keyof typeof ESCOLHAS {
  return emBranco(pedido) || (typeof pedido === 'string' && Object.hasOwn(ESCOLHAS, pedido));
}

/** The id of a model for what was asked. */
export function resolver(pedido?: unknown): IdDeModelo {
  return ehLivre(pedido) ? ESCOLHAS[pedido || 'auto']() : exigirId(pedido);
}

const MENOR_MODELO = 10_000_000;

/** An error page that was saved under a model's name doesn't, nor does the beginning of a download. */
export function pareceModelo(arquivo: string): boolean {
  let aberto: number | undefined;
  try {
    aberto = openSync(arquivo, 'r');
    if (fstatSync(aberto).size < MENOR_MODELO) return false;
    const marca = Buffer.alloc(4);
    readSync(aberto, marca, 0, 4, 0);
    // The number 0x67676d6c, in the order of nearly every machine and in the readable one.
    return ['lmgg', 'ggml'].includes(marca.toString('latin1'));
  } catch {
    return false;
  } finally {
    if (aberto !== undefined) closeSync(aberto);
  }
}
