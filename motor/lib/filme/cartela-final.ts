// The end card that a render may carry: one second of black with the logotype, "Feito com" above it and
// the address below. It enters the film as a frozen clip, and so takes the same road as every other one.

import { stat } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { cartelasAVista, ehLegenda } from '../../../comum/cartelas.ts';
import { FRESTA } from '../../../comum/limites.ts';
import { padroes } from '../letras/fontes.ts';
import { arquivoTexto } from '../letras/texto-ff.ts';
import { sondar, temFiltro } from '../programas/capacidades.ts';
import { exec } from '../programas/ff.ts';
import type { Lixo } from '../sistema/lixo.ts';
import { caminhoParaFiltro, recursos } from '../sistema/plataforma.ts';
import {
  type Clipe,
  duracaoDoArquivo,
  fimDoClipe,
  normalizarClipe,
  novaTrilha,
  type Projeto,
  type Trilha,
} from './projeto.ts';

/** Seconds. */
export const DURACAO = 1;

/** Seconds before the last picture ends in which credits begin. A title that was there before may be a watermark. */
const ANTES_DO_FIM = 5;

/** White on transparent, cropped to what is visible. */
export const LOGO = (): string => recursos('marca', 'quobrin-logotipo-branco-2100.png');
const LOGO_L = 2071;
const LOGO_A = 501;

const ENDERECO = 'quobrin.app';

export type PedidoDeCartela = {
  /** The film's frame. */
  L: number;
  A: number;
  signal?: AbortSignal | undefined;
};

export type PedidoDeAnexo = PedidoDeCartela & {
  /** Seconds of a file; may fail. */
  duracaoDe: (caminho: string) => Promise<number>;
  /** Of the render, which deletes the image in the end. */
  lixo?: Pick<Lixo, 'registrar'>;
};

/**
 * Puts the card after the last picture of `projeto`, the render's own copy, and after what somebody has written over the black
 * behind it. Sounds and captions end with the card: a song may go on for minutes, and so do the captions of film that was trimmed
 * off. Null where there is no film to end, and where a black card would spoil the transparent background that was asked for.
 */
export async function anexar(
  projeto: Projeto,
  { duracaoDe, lixo, ...quadro }: PedidoDeAnexo,
): Promise<{ inicio: number; duracao: number } | null> {
  const comFilme = projeto.trilhas.filter(({ tipo, clipes }) => tipo === 'video' && clipes.length > 0);
  if (!comFilme.length || projeto.fundoTransparente) return null;

  const clipes = comFilme.flatMap((trilha) => trilha.clipes);
  const fins = await Promise.all(clipes.map((clipe) => fimMedido(clipe, duracaoDe)));
  // On a whole frame: otherwise the picture before it would reach into the card's second.
  const acaba = Math.max(...fins);
  const sobrePreto = cartelasAVista(projeto).filter(
    (cartela) =>
      !ehLegenda(cartela) &&
      (cartela.inicio > acaba - FRESTA ||
        (cartela.inicio > Math.max(0, acaba - ANTES_DO_FIM) && cartela.fim > acaba + DURACAO)),
  );
  const inicio = Math.round(Math.max(acaba, ...sobrePreto.map(({ fim }) => fim)) * projeto.fps) / projeto.fps;
  const arquivo = join(tmpdir(), `qb-cartela-final-${process.pid}-${Date.now().toString(36)}.png`);
  await lixo?.registrar(arquivo);
  await gerar({ ...quadro, destino: arquivo });

  // No transition leads from the last picture into the card.
  for (const [i, clipe] of clipes.entries()) if (inicio - fins[i]! < 0.05) clipe.transicao = 'corte';

  const trilha = comFilme.find(mostraInteiro) ?? trilhaPropria(projeto);
  trilha.clipes.push(
    normalizarClipe({ caminho: arquivo, inicio, saida: DURACAO, congelar: DURACAO, cartelaFinal: true }),
  );
  acabarTextos(projeto, inicio + DURACAO);
  return { inicio, duracao: DURACAO };
}

function acabarTextos({ trilhas }: Projeto, acaba: number): void {
  for (const trilha of trilhas)
    trilha.textos = trilha.textos.flatMap((cartela) =>
      cartela.inicio < acaba ? { ...cartela, fim: Math.min(cartela.fim, acaba) } : [],
    );
}

async function fimMedido(clipe: Clipe, duracaoDe: PedidoDeAnexo['duracaoDe']): Promise<number> {
  // What can't be measured lasts as long as its record says.
  const medidos = await duracaoDe(clipe.caminho).catch(() => 0);
  return fimDoClipe({ ...clipe, _duracaoArquivo: duracaoDoArquivo(clipe, medidos) });
}

const mostraInteiro = ({ oculta, opacidade }: Trilha): boolean => !oculta && opacidade === 1;

function trilhaPropria(projeto: Projeto): Trilha {
  const trilha = novaTrilha(projeto);
  projeto.trilhas.push(trilha);
  return trilha;
}

/** Draws the card; fails rather than leave it out. */
export async function gerar({
  L,
  A,
  destino,
  signal,
}: PedidoDeCartela & { destino: string }): Promise<string> {
  const logo = LOGO();
  if (!(await stat(logo).catch(() => null)))
    throw new Error(`o logotipo da cartela final não está neste computador: ${logo}`);
  const { largura, altura, linhas } = medidas(L, A);
  const filtros = [`overlay=x=(W-w)/2:y=(H-h)/2:format=auto`, ...(await textos(linhas))];
  const grafo = `[1:v]scale=${largura}:${altura}:flags=lanczos[logo];[0:v][logo]${filtros.join(',')}`;
  await exec(
    [
      ...['-y', '-v', 'error', '-f', 'lavfi', '-i', `color=c=black:s=${L}x${A}:r=1:d=1`, '-i', logo],
      ...['-filter_complex', grafo, '-frames:v', '1', '-pix_fmt', 'rgb24', destino],
    ],
    { timeout: 30_000, ...(signal && { signal }) },
  );
  const imagem = await stat(destino).catch(() => null);
  if (!imagem || imagem.size < 1000) throw new Error('a cartela final não foi desenhada');
  return destino;
}

type Linha = { texto: string; tamanho: number; topo: number; opacidade: string };

/** The logotype takes 46 % of the width, but never more than half of the height. */
export function medidas(L: number, A: number): { largura: number; altura: number; linhas: Linha[] } {
  const largura = Math.round(Math.min(0.46 * L, (0.5 * A * LOGO_L) / LOGO_A));
  const altura = Math.round((largura * LOGO_A) / LOGO_L);
  const tamanho = Math.round(Math.max(14, 0.034 * Math.min(L, A)));
  const acima = Math.round(A / 2 - altura / 2 - 1.8 * tamanho);
  const abaixo = Math.round(A / 2 + altura / 2 + tamanho);
  return {
    largura,
    altura,
    linhas: [
      { texto: 'Feito com', tamanho, topo: acima, opacidade: '0.80' },
      { texto: ENDERECO, tamanho: Math.round(0.8 * tamanho), topo: abaixo, opacidade: '0.50' },
    ],
  };
}

/** Empty where this computer can't draw text: the logotype alone will do. */
async function textos(linhas: readonly Linha[]): Promise<string[]> {
  await sondar();
  const [fonte] = padroes();
  if (!fonte || !temFiltro('drawtext')) return [];
  return Promise.all(
    linhas.map(async ({ texto, tamanho, topo, opacidade }) => {
      const arquivo = caminhoParaFiltro(await arquivoTexto(texto, fonte));
      return (
        `drawtext=fontfile=${caminhoParaFiltro(fonte)}:textfile=${arquivo}:fontsize=${tamanho}` +
        `:fontcolor=white@${opacidade}:x=(w-tw)/2:y=${topo}`
      );
    }),
  );
}
