// From a spoken file to a film with captions, with the real speech recognition: each word is lit while it
// is said.

import assert from 'node:assert/strict';
import { copyFile, mkdir, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { fileURLToPath } from 'node:url';
import type { LegendasDeFala, RespostaNovaTarefa, RespostaTarefa } from '../comum/api.ts';
import { pastaDeModelos } from '../motor/lib/modelos.ts';
import { exec } from '../motor/lib/programas/ff.ts';
import { funciona, raiz } from '../motor/lib/sistema/plataforma.ts';
import { exigirPrograma } from '../motor/lib/sistema/processo.ts';
import { esperar, PRAZO_LONGO } from './esperar.ts';
import { midia } from './midia.ts';
import { subirMotor } from './motor.ts';
import { somDeFala } from './whisper.ts';

const LADO = 108;

/**
 * Starts an engine of its own, files the captions task and then asks for its state until it is
 * done; the `finally` stops the engine even when the task fails.
 */
async function legendar(caminho: string): Promise<LegendasDeFala> {
  const motor = await subirMotor();
  try {
    const pedir = async (rota: string, corpo?: object) => (await motor.pedir(rota, corpo)).json();
    const { id } = (await pedir('/api/legenda', {
      caminho,
      modo: 'dinamica',
      palavras: 3,
    })) as RespostaNovaTarefa;
    return await esperar(
      'the captions',
      async () => {
        const tarefa = (await pedir(`/api/tarefa?id=${id}`)) as RespostaTarefa<LegendasDeFala>;
        if (tarefa.estado === 'pronto') return tarefa;
        // Any state but `rodando` raises an error that carries the task's log, so a failed task
        // tells its cause.
        assert.equal(tarefa.estado, 'rodando', tarefa.log);
        return false;
      },
      PRAZO_LONGO,
    );
  } finally {
    await motor.parar();
  }
}

test('a spoken file becomes captions whose words light up as they are said', async (t) => {
  if (!(await funciona('whisper-cli', '--help'))) return t.skip('no whisper-cli on this machine');
  await mkdir(pastaDeModelos(), { recursive: true });
  const modelo = join(pastaDeModelos(), 'ggml-base.bin');
  const falante = join(raiz(), 'testes', 'modelo-falante.mjs');
  await exigirPrograma(process.execPath, [falante, modelo, '3', 'Um dois três']);
  const pasta = join(homedir(), 'Downloads');
  await mkdir(pasta, { recursive: true });
  const caminho = join(pasta, 'fala.mp4');
  // The picture is black so that nothing but the lit word can count as red later on.
  const preto = ['-f', 'lavfi', '-i', 'color=black:s=64x64:r=24:d=3', '-i', await somDeFala(3, [0, 3])];
  await copyFile(await midia('fala.mp4', [...preto, '-pix_fmt', 'yuv420p', '-c:a', 'aac']), caminho);

  const { textos, idioma } = await legendar(caminho);
  const [cartela] = textos;
  assert.deepEqual([textos.length, cartela?.texto, idioma], [1, 'UM DOIS TRÊS', 'pt']);

  const arquivo = join(pasta, 'projeto.json');
  const saida = join(pasta, 'filme.mp4');
  // The card goes into the project with the times the recognition gave it; the animation and the
  // colour of the lit word are added. `aceso` counts on the 24 frames a second set here.
  const projeto = {
    formato: '1:1',
    resolucao: '1080p',
    codec: 'h264',
    fps: 24,
    trilhas: [
      { tipo: 'video', clipes: [{ caminho }] },
      { tipo: 'texto', textos: [{ ...cartela, animacao: 'karaoke', corAtiva: '#FF0000' }] },
    ],
  };
  await writeFile(arquivo, JSON.stringify(projeto));
  const quobrin = fileURLToPath(new URL('../motor/quobrin.js', import.meta.url));
  await exigirPrograma(process.execPath, [quobrin, `--projeto=${arquivo}`, `--saida=${saida}`]);

  const formato = ['-vf', `scale=${LADO}:${LADO}`, '-pix_fmt', 'rgb24', '-f', 'rawvideo', '-'];
  const pontos = await exec(['-v', 'error', '-i', saida, ...formato], { encoding: 'buffer' });
  /** Where the red letters are in the picture of a moment, from 0 at the left to 1. */
  const aceso = (segundo: number): number => {
    // A frame takes 108 × 108 × 3 = 34,992 bytes. Second 1.5 is frame 36, so the first cut skips
    // 36 frames and the second keeps one.
    const quadro = pontos.subarray(Math.round(segundo * 24) * LADO * LADO * 3).subarray(0, LADO * LADO * 3);
    // Red is high and green low in a lit letter; a white one would fail the test on green.
    const colunas = Array.from({ length: LADO * LADO }, (_, i) => i)
      .filter((i) => quadro[i * 3]! > 128 && quadro[i * 3 + 1]! < 100)
      .map((i) => (i % LADO) / LADO);
    // Without a red point this is 0 / 0, and the NaN finds no place name below, so an unlit word
    // fails the test.
    return colunas.reduce((soma, x) => soma + x, 0) / colunas.length;
  };
  // Word times count from the start of the card, hence the added `inicio`; the middle of a word
  // keeps clear of the moments when the light moves on.
  const lugares = cartela!.palavras!.map(({ de, ate }) => aceso(cartela!.inicio + (de + ate) / 2));
  // From 0.1 to 0.35 is left, up to 0.6 the middle and up to 0.85 right. A mean of 0.5 gives
  // floor(1.6) = 1, the middle.
  assert.deepEqual(
    lugares.map((lugar) => ['esquerda', 'meio', 'direita'][Math.floor((lugar - 0.1) / 0.25)]),
    ['esquerda', 'meio', 'direita'],
    `${lugares}`,
  );
});
