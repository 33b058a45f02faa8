// The export to CapCut as a program: a project file, or a few clips in a row, becomes a draft.

import { existsSync } from 'node:fs';
import { mensagemDe } from '../../comum/erros.ts';
import { tempoParado } from '../lib/filme/projeto.ts';
import { caminhoDe, comandoDesteProcesso, usoDesteSistema, valorDe } from '../lib/sistema/argumentos.ts';
import { textoDoProjeto } from '../quobrin/linha-de-comando/de-arquivo.ts';
import { separarClipes, sondar } from '../quobrin.ts';
import { exportar } from './exportar.ts';
import type { Rascunho } from './gerar.ts';

/** Does what the arguments ask for and gives the exit code. */
export async function principal(
  args: readonly string[],
  dizer: (linha: string) => void = console.log,
): Promise<number> {
  // executar gathers its whole answer before the first line is said, so a failed export prints its
  // error alone, with no half of a summary above it.
  try {
    for (const linha of await executar(args)) dizer(linha);
    return 0;
  } catch (erro) {
    dizer(`\n❌ ${mensagemDe(erro)}\n`);
    return 1;
  }
}

async function executar(args: readonly string[]): Promise<string[]> {
  const arquivo = caminhoDe(args, 'projeto');
  const clipes = separarClipes(valorDe(args, 'clipes') ?? '');
  // Neither a project nor clips is no error: the usage text comes back like a normal answer, and
  // the exit code is 0.
  if (!arquivo && !clipes.length) return uso();
  // A project file wins over clips given beside it; the hook and the music are then not read
  // either.
  const projeto = arquivo ? await ler(arquivo) : await projetoDeClipes(clipes, args);
  const nome = valorDe(args, 'nome') ?? `quobrin-${Date.now().toString(36)}`;
  return resumo(await exportar(projeto, { nome, raiz: caminhoDe(args, 'destino') }));
}

async function ler(arquivo: string): Promise<unknown> {
  const texto = await textoDoProjeto(arquivo);
  try {
    // Only the syntax is checked here. The reading stands outside the try, so a file that can't be
    // read keeps its own message.
    return JSON.parse(texto);
  } catch (erro) {
    throw new Error(`o projeto não é um JSON válido: ${mensagemDe(erro)}`);
  }
}

/** The clips in a row, with the hook and the music that the arguments name. */
async function projetoDeClipes(caminhos: readonly string[], args: readonly string[]): Promise<unknown> {
  const gancho = valorDe(args, 'gancho');
  const musica = caminhoDe(args, 'musica');
  // Looks for every file before sondar measures the first one. With several missing, the first is
  // named, clips before music.
  const ausente = [...caminhos, ...(musica ? [musica] : [])].find((caminho) => !existsSync(caminho));
  if (ausente) throw new Error(`não achei: ${ausente}`);

  let total = 0;
  const clipes = [];
  for (const caminho of caminhos) {
    // A photo has no length to measure, so tempoParado says how long it stands; an answer of 0 or
    // nothing leads on to sondar.
    const saida = tempoParado({ caminho }) || (await sondar(caminho)).duracao;
    // Each clip begins where those before it end: clips of 4 s and 6 s start at 0 and 4, and total
    // ends at 10.
    clipes.push({ caminho, inicio: total, entrada: 0, saida });
    total += saida;
  }
  const trilhas: object[] = [{ id: 'v1', tipo: 'video', clipes }];
  if (gancho)
    trilhas.push({
      id: 't1',
      tipo: 'texto',
      textos: [{ texto: gancho, inicio: 0, fim: 2.5, posicao: 'topo' }],
    });
  if (musica) {
    // The music stops with the film but isn't repeated to fill it: over a film of 10 s, a song of
    // 180 s is cut at 10, and one of 7 s leaves the last 3 without music.
    const saida = Math.min(total, (await sondar(musica)).duracao);
    trilhas.push({ id: 'a1', tipo: 'audio', clipes: [{ caminho: musica, inicio: 0, entrada: 0, saida }] });
  }
  return { trilhas };
}

function resumo({ draft, meta, pasta, simplificado }: Rascunho): string[] {
  const { width, height } = draft.canvas_config;
  // The draft counts in microseconds: a duration of 12_340_000 reads as "12.3s".
  return [
    '',
    `✅ projeto criado · ${(draft.duration / 1_000_000).toFixed(1)}s · ${width}×${height}`,
    `   ${pasta}`,
    ...(simplificado.length ? [`   simplificado no CapCut: ${simplificado.join('; ')}`] : []),
    '',
    `👉 abra o CapCut — "${meta.draft_name}" está na lista de projetos. Nada foi enviado para servidor nenhum.`,
    '',
  ];
}

function uso(): string[] {
  const comando = comandoDesteProcesso();
  return usoDesteSistema([
    '',
    `Uso: ${comando} --projeto=meu.qbrn.json [--nome=x] [--destino=pasta]`,
    `     ${comando} --nome="teste" --clipes="/a.mp4,/b.mp4" --gancho="texto" [--musica=/m.mp3]`,
    '',
  ]);
}
