/*
 * Builds small HEIC photos and follows them through the probes, the thumbnail and a rendered film,
 * comparing sizes and corner colours with what a viewer should see. A second test alters the bytes
 * of a good photo, to keep apart one that ffmpeg can't decode and one that is cut short.
 */
import assert from 'node:assert/strict';
import { createReadStream } from 'node:fs';
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { test } from 'node:test';
import { filmar } from '../../../testes/filme.ts';
import { type FotoHeic, heic } from '../../../testes/heic.ts';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { FORMULA, P3, perfil } from '../../../testes/perfil-de-cor.ts';
import { receberArquivo } from '../mesa/entrada.ts';
import { miniatura } from '../mesa/miniaturas.ts';
import * as capacidades from './capacidades.ts';
import { sondarMidia } from './midias.ts';
import { sondar } from './sonda.ts';

const CORES = { vermelho: [255, 0, 0], verde: [0, 255, 0], azul: [0, 0, 255], cinza: [128, 128, 128] };
/** The same colours by the numbers of Display P3. */
const EM_P3 = ['0xEA3323', '0x75FB4C', '0x0000F5', '0x808080'];
const quatro = { azulejos: EM_P3, colunas: 2, tamanho: [100, 90] } as const;

/** As it is shown, with the colours of its corners row by row. */
type Vista = { lados: [L: number, A: number]; cantos: (keyof typeof CORES)[] };

test("a phone's photo is seen whole, upright and in its own colours", async (t) => {
  const { versao } = await capacidades.sondar();
  // A version that doesn't begin with a number parses to NaN, which is not below 7, so the test
  // runs. The `return` matters: `t.skip` alone doesn't stop the function.
  if (Number.parseInt(versao ?? '', 10) < 7) return t.skip('FFmpeg reads HEIC photos from version 7 on');
  // The corners follow from red, green / blue, grey as stored. One quarter to the left gives
  // green, grey / red, blue. Three give blue, red / grey, green, and the mirror after them red,
  // blue / green, grey; mirroring first would end otherwise.
  const casos: [nome: string, foto: FotoHeic, vista: Vista][] = [
    [
      'virada.heic',
      { ...quatro, giros: 1, cores: perfil(P3, FORMULA) },
      { lados: [90, 100], cantos: ['verde', 'cinza', 'vermelho', 'azul'] },
    ],
    [
      'espelhada.HEIC',
      { ...quatro, giros: 3, espelho: 1, cores: 12 },
      { lados: [90, 100], cantos: ['vermelho', 'azul', 'verde', 'cinza'] },
    ],
    [
      'de-um-so.heif',
      { azulejos: ['red'], tamanho: [64, 40], giros: 1 },
      { lados: [40, 64], cantos: ['vermelho', 'vermelho', 'vermelho', 'vermelho'] },
    ],
  ];
  for (const [nome, foto, { lados, cantos }] of casos) {
    const arquivo = await heic(nome, foto);
    for (const info of [await sondar(arquivo), await sondarMidia(arquivo)])
      assert.deepEqual([info?.largura, info?.altura, info?.duracao], [...lados, 0], nome);
    const pequena = await miniatura(arquivo);
    for (const caminho of [arquivo, pequena]) {
      const projeto = { encaixe: 'cortar', trilhas: [{ clipes: [{ caminho, congelar: 0.1 }] }] };
      const filme = await filmar(projeto, { L: lados[0], A: lados[1] });
      for (const [i, cor] of cantos.entries()) {
        // Corner 2 is read at 0.1 across and 0.9 down: the lower left.
        const pixel = filme.pixel(0, i % 2 ? 0.9 : 0.1, i > 1 ? 0.9 : 0.1);
        const longe = CORES[cor].map((canal, j) => Math.abs(canal - pixel[j]!));
        // Unconverted, the red of P3 (234, 51, 35) would be 51 off in green and fail.
        assert.ok(Math.max(...longe) <= 20, `${caminho}, ${i}: ${pixel} is not ${cor}`);
      }
    }
  }
});

test('a photo that ffmpeg does not know is not called damaged, and half of one is', async () => {
  const inteira = await readFile(await heic('foto.heic', quatro));
  const nova = join(pastaDeTeste(), 'nova.heic');
  // latin1 keeps each byte as one character, and both names have four letters, so every box length
  // still holds and `lerHeif` finds a whole photo.
  await writeFile(nova, inteira.toString('latin1').replaceAll('hvc1', 'qbr1'), 'latin1');
  const message = 'o FFmpeg deste computador não lê a foto "nova.heic" — abra-a e salve como JPEG.';
  await assert.rejects(sondar(nova), { message });
  const envio = { nome: 'nova.heic', tamanho: inteira.length, corpo: createReadStream(nova) };
  await assert.rejects(receberArquivo(envio), {
    corpo: { erro: message, codigo: 'foto-nova', nome: 'nova.heic' },
  });
  const metade = join(pastaDeTeste(), 'metade.heic');
  // Even 20 bytes keep the 'ftyp' by which `ehHeif` knows the format.
  for (const bytes of [inteira.length - 10, 200, 20]) {
    await writeFile(metade, inteira.subarray(0, bytes));
    await assert.rejects(sondar(metade), {
      message: /^não consegui ler "metade\.heic" — o arquivo está corromp/,
    });
    assert.equal(await sondarMidia(metade), null);
  }
});
