// A simple film from flags alone: clips one after the other, one look for all, a hook and music.

import { existsSync } from 'node:fs';
import type { Registro } from '../../../comum/registro.ts';
import { normalizar, type Projeto, validarBruto } from '../../lib/filme/projeto.ts';
import { sondar } from '../../lib/programas/sonda.ts';
import { aosPoucos } from '../../lib/sistema/aos-poucos.ts';
import { daCasa } from '../../lib/sistema/argumentos.ts';
import { type Corte, conferirCortes, lerCortes } from './cortes.ts';
import { caminho, numero, semNumero, texto } from './flags.ts';
import { recusar } from './recusa.ts';

/** Refuses whatever would make another film than the one asked for. */
export async function projetoDeFlags(args: readonly string[] = process.argv.slice(2)): Promise<Projeto> {
  const clipes = separarClipes(texto(args, 'clipes'));
  const ausentes = clipes.filter((clipe) => !existsSync(clipe));
  if (ausentes.length)
    recusar([
      ...ausentes.map((clipe) => `o clipe não existe: ${clipe}`),
      'confira o caminho completo (se o nome tem vírgula, escreva-o inteiro: o Quobrin o reconhece quando o arquivo existe)',
    ]);
  recusar(semNumero(args));
  const cortes = lerCortes(texto(args, 'cortes'));
  const transicao = numero(args, 'transicao') ?? 0;
  if (transicao < 0 || transicao > 2)
    recusar([`--transicao=${transicao} fora da faixa — use de 0 a 2 segundos (0 = corte seco)`]);
  if (cortes.length > clipes.length)
    recusar([
      `--cortes tem ${cortes.length} intervalo(s) para ${clipes.length} clipe(s) — um intervalo por clipe, na mesma ordem`,
    ]);
  // Anything else would play the music at full volume.
  const envelope = validarBruto({ audio: { envelope: texto(args, 'volume') } });
  recusar(envelope.map((problema) => problema.replace('audio.envelope', '--volume')));
  const duracoes = await medir(clipes);
  conferirCortes(cortes, clipes, duracoes);
  return normalizar(versao1(args, clipes, cortes), { duracaoDe: (clipe) => duracoes.get(clipe) ?? null });
}

/**
 * The paths of a list between commas. File names may hold commas themselves: the longest run of pieces
 * that names a file is one path.
 */
export function separarClipes(lista: string): string[] {
  const pedacos = lista.split(',');
  const clipes: string[] = [];
  for (let i = 0; i < pedacos.length; ) {
    let fim = pedacos.length;
    const juntos = (): string => daCasa(pedacos.slice(i, fim).join(',').trim());
    while (fim > i + 1 && !existsSync(juntos())) fim--;
    if (juntos()) clipes.push(juntos());
    i = fim;
  }
  return clipes;
}

/** Seconds by path. The migration, which needs them, can't wait for a program. */
async function medir(clipes: readonly string[]): Promise<Map<string, number>> {
  const caminhos = [...new Set(clipes)];
  const infos = await aosPoucos(caminhos, 4, sondar);
  return new Map(caminhos.map((caminho, i) => [caminho, infos[i]?.duracao ?? 0]));
}

/**
 * The record of version 1: its migration lays the clips in a row, and gives the hook and the music
 * tracks of their own.
 */
function versao1(args: readonly string[], clipes: readonly string[], cortes: readonly Corte[]): Registro {
  const lut = caminho(args, 'lut');
  const gancho = texto(args, 'gancho');
  const marca = caminho(args, 'marca');
  const transicao = numero(args, 'transicao') ?? 0;
  const todos = {
    brilho: numero(args, 'brilho'),
    contraste: numero(args, 'contraste'),
    saturacao: numero(args, 'saturacao'),
    filtro: texto(args, 'filtro'),
    log: texto(args, 'log'),
    movimento: texto(args, 'movimento'),
    ...(lut ? { cor: { lut, lutForca: numero(args, 'lutforca') } } : {}),
    ...(transicao > 0 ? { transicao: 'fade', transicaoDuracao: transicao } : {}),
  };
  return {
    formato: texto(args, 'formato'),
    resolucao: texto(args, 'resolucao').toLowerCase(),
    codec: texto(args, 'codec'),
    fps: texto(args, 'fps'),
    encaixe: texto(args, 'encaixe'),
    neural: texto(args, 'neural') || null,
    nitidez: numero(args, 'nitidez'),
    denoise: numero(args, 'denoise'),
    grao: numero(args, 'grao'),
    clipes: clipes.map((caminho, i) => ({
      ...todos,
      caminho,
      entrada: cortes[i]?.entrada ?? 0,
      saida: cortes[i]?.saida ?? null,
    })),
    textos: gancho ? [{ texto: gancho, inicio: 0, fim: 2.5, posicao: 'centro', animacao: 'surgir' }] : [],
    audio: {
      musica: caminho(args, 'musica'),
      envelope: texto(args, 'volume'),
      normalizar: numero(args, 'normalizar'),
    },
    marca: marca ? { arquivo: marca } : {},
    saida: caminho(args, 'saida'),
  };
}
