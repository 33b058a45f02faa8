// Where the local audio engine and its data are, and what they can do. Nothing is remembered: the data may
// lie on a drive that is plugged in later.

import { readFile } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { chave } from '../../../../comum/a-traduzir.ts';
import type { EstadoDoAudioLocal } from '../../../../comum/api.ts';
import { existe } from '../../sistema/existe.ts';
import { MAQUINA } from '../../sistema/plataforma.ts';
import { RecusaDeAudio } from '../som-gerado.ts';

const MULTILINGUE = 'en/t3_mtl23ls_v3.safetensors';

/** The languages with one voice each, and the file in the voices folder that each needs. */
export const LOCUCAO = [
  { idioma: 'en', nome: 'English', locale: 'en_US', modelo: MULTILINGUE },
  { idioma: 'es', nome: 'Español', locale: 'es_MX', modelo: 'es/t3_es_mx_latam.safetensors' },
  { idioma: 'fr', nome: 'Français', locale: 'fr_FR', modelo: MULTILINGUE },
  { idioma: 'de', nome: 'Deutsch', locale: 'de_DE', modelo: MULTILINGUE },
  { idioma: 'it', nome: 'Italiano', locale: 'it_IT', modelo: MULTILINGUE },
  { idioma: 'ja', nome: '日本語', locale: 'ja_JP', modelo: MULTILINGUE },
  { idioma: 'ko', nome: '한국어', locale: 'ko_KR', modelo: MULTILINGUE },
  { idioma: 'zh', nome: '中文', locale: 'zh_CN', modelo: MULTILINGUE },
];

export const pastaDasVozes = (dados: string): string => join(dados, 'vozes');
export const pastaDaBiblioteca = (dados: string): string => join(pastaDasVozes(dados), 'biblioteca');

export async function estado(): Promise<EstadoDoAudioLocal> {
  const raiz = resolve(process.env.QUOBRIN_MOTOR_AUDIO || join(MAQUINA.casa, 'quobrin-audio'));
  const dados = resolve(raiz, process.env.QUOBRIN_AUDIO_LOCAL || (await dadosDeclarados(raiz)));
  const motivo = await oQueFalta(raiz, dados);
  const pronto = motivo === null;
  const voz = pronto && (await existe(pastaDaBiblioteca(dados)));
  const locucao = pronto ? await idiomasDeLocucao(raiz, dados) : [];
  return { pronto, voz, musica: pronto, locucao, motivo, raiz, dados };
}

export function indisponivel(motivo: string): RecusaDeAudio {
  return new RecusaDeAudio(motivo, { codigo: 'INDISPONIVEL' });
}

/** `_env.sh` is read, never run. Without its line the folder is one that doesn't exist. */
async function dadosDeclarados(raiz: string): Promise<string> {
  const texto = await readFile(join(raiz, '_env.sh'), 'utf8').catch(() => '');
  return /^A=(["']?)(.+?)\1[ \t]*$/m.exec(texto)?.[2]?.trim() || 'dados-nao-declarados';
}

async function oQueFalta(raiz: string, dados: string): Promise<string | null> {
  if (!(await existe(join(raiz, 'estudio-voz'))) || !(await existe(join(raiz, 'trilha'))))
    return chave('o motor de áudio local não está instalado em {pasta}').replace('{pasta}', () => raiz);
  if (!(await existe(dados)))
    return chave(
      'os modelos de áudio ficam em {pasta} — conecte o disco onde eles estão (SSD) e tente de novo',
    ).replace('{pasta}', () => dados);
  return null;
}

async function idiomasDeLocucao(raiz: string, dados: string): Promise<string[]> {
  if (!(await existe(join(raiz, 'voz')))) return [];
  const presentes = await Promise.all(
    LOCUCAO.map(({ modelo }) => existe(join(pastaDasVozes(dados), modelo))),
  );
  return LOCUCAO.filter((_, i) => presentes[i]).map(({ idioma }) => idioma);
}
