// The engine gives out the files of a folder once it was browsed, and forgets that when it ends. A draft or
// an open project outlives it, so the folders that they need are looked into again, and no others.

import type { RespostaErro, RespostaListar } from '../../comum/api.ts';
import type { Projeto } from '../../comum/projeto.ts';
import { pastaDe } from '../kit/formatar.ts';
import { endereco, pedir } from './motor.ts';

const NEGADO = 403;

/** Null when the engine is lost, which the page says by itself. */
export function listar(dir: string): Promise<RespostaListar | RespostaErro | null> {
  return pedir('GET /api/listar', { dir, parcial: 1 }).catch(() => null);
}

type Arquivos = Pick<Projeto, 'trilhas'> & { marca: Pick<Projeto['marca'], 'arquivo'> };

/** Never fails: a file that stays out of reach shows as such on its clip. */
export async function reabrirPastas({ trilhas, marca }: Arquivos, arquivo = ''): Promise<void> {
  const midias = new Set(trilhas.flatMap(({ clipes }) => clipes.map(({ caminho }) => caminho)));
  const perguntas = [...midias.add(marca.arquivo)].map((f) => seNegado(f, endereco('/api/existe', { f })));
  perguntas.push(seNegado(arquivo, endereco('/api/projeto/versao', { arquivo })));
  const pastas = new Set((await Promise.all(perguntas)).map(pastaDe));
  await Promise.all([...pastas].filter(Boolean).map(listar));
}

/** The path, or nothing when the engine has nothing against it. */
async function seNegado(caminho: string, pergunta: string): Promise<string> {
  const resposta = caminho ? await fetch(pergunta).catch(() => null) : null;
  return resposta?.status === NEGADO ? caminho : '';
}
