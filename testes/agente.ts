// The bench for the agent's tools. `chamar` runs one in the test's own process, with every check of a real
// call; only what needs the protocol, a child or the program's end starts the real thing (agente/programa.ts).

import { mkdtempSync, realpathSync } from 'node:fs';
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { mensagemDe } from '../comum/erros.ts';
import type { Cartela, Clipe, Projeto, Trilha } from '../comum/projeto.ts';
import type { Registro } from '../comum/registro.ts';
import { type Chamada, naChamada } from '../mcp/chamada.ts';
import type { Ferramenta } from '../mcp/ferramenta.ts';
import type { Resumo } from '../mcp/projeto.ts';
import { normalizar } from '../motor/lib/filme/projeto.ts';
import { esperar, PRAZO_LONGO } from './esperar.ts';
import { pastaDeTeste } from './midia.ts';

/** A track as a test writes it; it is a video track unless it has `textos` or says otherwise. */
export type Esboco = Partial<
  Pick<Trilha, 'id' | 'tipo' | 'nome' | 'mudo' | 'oculta' | 'volume' | 'trancada' | 'envelope'>
> & {
  clipes?: Partial<Clipe>[];
  textos?: Partial<Cartela>[];
};

/** The tool's answer as an agent gets it: through JSON, so without its undefined fields. */
export async function chamar<R>(
  ferramenta: Ferramenta<R>,
  args: Registro = {},
  chamada: Partial<Chamada> = {},
): Promise<R> {
  const resposta = naChamada(chamada, () => ferramenta.executar(args));
  return JSON.parse(JSON.stringify((await esperar(ferramenta.nome, resposta, PRAZO_LONGO)) ?? null));
}

/** The sentence with which the tool refuses. Fails when it doesn't. */
export function recusa(
  ferramenta: Ferramenta,
  args: Registro,
  chamada: Partial<Chamada> = {},
): Promise<string> {
  return chamar(ferramenta, args, chamada).then((resposta) => {
    throw new Error(`${ferramenta.nome} did not refuse: ${JSON.stringify(resposta)}`);
  }, mensagemDe);
}

export function pastaNova(): string {
  return realpathSync(mkdtempSync(join(pastaDeTeste(), 'agente-')));
}

/** A clip that counts as measured: its file needn't exist, and no probe runs. */
export function clipeDe(inicio: number, segundos: number, campos: Partial<Clipe> = {}): Partial<Clipe> {
  return { caminho: '/midia/a.mp4', inicio, saida: segundos, _duracaoArquivo: segundos, ...campos };
}

/** The tracks get the ids t0, t1 and so on. */
export function projetoCom(trilhas: readonly Esboco[], campos: Partial<Projeto> = {}): Projeto {
  const completas = trilhas.map((trilha, i) => ({
    id: `t${i}`,
    tipo: trilha.textos ? 'texto' : 'video',
    ...trilha,
  }));
  return normalizar({ ...campos, trilhas: completas });
}

/** Writes `projetoCom` into a folder of its own, and gives the path. */
export async function arquivoCom(trilhas: readonly Esboco[], campos: Partial<Projeto> = {}): Promise<string> {
  const arquivo = join(pastaNova(), 'filme.qbrn.json');
  await writeFile(arquivo, JSON.stringify(projetoCom(trilhas, campos)));
  return arquivo;
}

/** What the project file holds now. */
export async function salvo(arquivo: string): Promise<Projeto> {
  return JSON.parse(await readFile(arquivo, 'utf8'));
}

/** Where the clips or cards of each track start. */
export function inicios({ trilhas }: Resumo): number[][] {
  return trilhas.map(({ clipes, textos }) => [
    ...clipes.map(({ inicio }) => inicio),
    ...textos.map(({ de }) => de),
  ]);
}

/** The clips of a track, as the project file holds them now. */
export async function clipesSalvos(arquivo: string, trilha = 0): Promise<Clipe[]> {
  return (await salvo(arquivo)).trilhas[trilha]!.clipes;
}
