// Draws one cover from one frame.

import { access, constants, mkdir } from 'node:fs/promises';
import { dirname, join, resolve } from 'node:path';
import type { Capa } from '../../../../comum/api.ts';
import { FORMATOS } from '../../../../comum/capa.ts';
import { codigoDoErro, mensagemDe } from '../../../../comum/erros.ts';
import { escrever, medir } from '../../letras/desenhador.ts';
import * as fontes from '../../letras/fontes.ts';
import * as texto from '../../letras/texto-ff.ts';
import { exec, semSequencia } from '../../programas/ff.ts';
import { porInteiro } from '../../sistema/uma-vez.ts';
import { cadeiaDaImagem, comporTitulo, dispor, TAMANHO_DA_MEDIDA } from './cadeia.ts';
import { pastaNova } from './candidatos.ts';
import { type Desenho, type OpcoesDeCapa, recusa, validar } from './opcoes.ts';

/** All of a cover that doesn't depend on its frame. */
export type Molde = { desenho: Desenho; filtros: string[]; avisos: string[] };

/** `quadro` is the image to draw on, `destino` the one to write. */
export async function montar(opcoes: OpcoesDeCapa & { quadro: string; destino?: string }): Promise<Capa> {
  // Bad options reject the promise here, before the title's font is looked up or a folder is made.
  // Without `destino`, the picture goes to capa.png in the folder that pastaNova gives.
  const molde = await prepararMolde(validar(opcoes));
  return desenhar(molde, opcoes.quadro, opcoes.destino ?? join(pastaNova(), 'capa.png'));
}

/** Refuses a title that this machine can't write. */
export async function prepararMolde(desenho: Desenho): Promise<Molde> {
  const filtros = cadeiaDaImagem(desenho);
  const avisos = desenho.emojis.length ? [avisoDeEmoji(desenho.emojis)] : [];
  // No lines means the "limpo" style or a title with nothing left to draw. Returning here lets
  // such a cover be made even where drawtext or a usable font is missing.
  if (!desenho.linhas.length) return { desenho, filtros, avisos };
  if (!(await texto.disponivel()))
    throw recusa(
      'este ffmpeg não tem o filtro drawtext, que escreve o título da capa — use o estilo "limpo" ou um ffmpeg completo',
    );
  const titulo = desenho.linhas.join(' ');
  // The first one found wins: the font asked for, then Arial Black, then whichever is listed
  // first.
  const preferida = desenho.fonte ?? fontes.resolver('sistema:Arial Black') ?? fontes.listar()[0]?.caminho;
  const fonte = await fontes.fonteParaTexto(titulo, preferida);
  if (!fonte) throw new Error('nenhuma fonte disponível para escrever na capa');
  // Letters that the chosen font lacks lead to a notice, not a refusal.
  const semLetras = fontes.avisoDeLetras(titulo, fonte.faltam);
  return {
    desenho,
    filtros: [...filtros, ...(await escreverTitulo(desenho, fonte.arquivo))],
    avisos: semLetras ? [...avisos, semLetras] : avisos,
  };
}

/** A run that fails leaves the cover that was there before. */
export async function desenhar(
  { desenho, filtros, avisos }: Molde,
  quadro: string,
  destino: string,
): Promise<Capa> {
  await garantirPasta(dirname(destino));
  // These options must stand before "-i", since FFmpeg applies options to the file that follows
  // them. The path is made absolute because the run has another working folder.
  const entrada = [...semSequencia(quadro), '-i', resolve(quadro)];
  // Without "-update", a "%" in the folder's name would be read as the place for a frame number.
  const saida = ['-vf', filtros.join(','), '-frames:v', '1', '-update', '1'];
  const limites = { cwd: await texto.pastaDosTextos(), timeout: 60_000 };
  await porInteiro(resolve(destino), (provisorio) =>
    exec(['-y', '-v', 'error', ...entrada, ...saida, provisorio], limites),
  );
  // The size is the one the format declares; the finished picture isn't measured.
  const { largura, altura, nome } = FORMATOS[desenho.formato];
  const capa = { arquivo: destino, largura, altura, formato: nome, estilo: desenho.estilo };
  return avisos.length ? { ...capa, avisos } : capa;
}

export async function garantirPasta(pasta: string): Promise<void> {
  try {
    await mkdir(pasta, { recursive: true });
    // A recursive mkdir also succeeds on a folder that already exists, even one that can't be
    // written to, so the right to write is checked apart.
    await access(pasta, constants.W_OK);
  } catch (erro) {
    throw recusa(
      `não consegui usar a pasta de saída "${pasta}" (${codigoDoErro(erro) ?? mensagemDe(erro)}) — escolha uma ` +
        'pasta que exista e na qual você possa gravar, por exemplo a pasta Filmes ou a do próprio vídeo',
    );
  }
}

function avisoDeEmoji(emojis: readonly string[]): string {
  return (
    `o título tinha emoji (${emojis.join(' ')}) e as fontes de capa não desenham emoji (sairia um quadrado): ` +
    'foi retirado. Para ter emoji na capa, escreva-o depois em outro programa, ou use o estilo "limpo".'
  );
}

async function escreverTitulo(desenho: Desenho, fonte: string): Promise<string[]> {
  const { linhas } = desenho;
  // Widths are measured twice. The widest line at a trial size lets `dispor` choose the real size,
  // and the widths at that size then place the lines. `linhas` must not be empty, or Math.max
  // would give -Infinity; prepararMolde returns before that.
  const disposicao = dispor(desenho, Math.max(...(await medir(fonte, TAMANHO_DA_MEDIDA, linhas))));
  const larguras = await medir(fonte, disposicao.tamanho, linhas);
  const titulo = comporTitulo(desenho, { ...disposicao, fonte, larguras });
  // Filters run in order, so the background has to come before the letters or it would cover them.
  return [...titulo.fundo, ...(await texto.filtrosDe(await escrever(texto.FFMPEG, titulo.linhas)))];
}
