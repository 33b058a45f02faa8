import assert from 'node:assert/strict';
import { test } from 'node:test';
import { exigirPrograma } from '../sistema/processo.ts';
import { chavesDoTrecho, expressoesDeCrop } from './rosto.ts';

test("the crop expressions are centred without keys and follow the clip's place in its file", () => {
  assert.deepEqual(expressoesDeCrop([], 1080, 1920), { x: '(iw-1080)/2', y: '(ih-1920)/2' });
  assert.deepEqual(expressoesDeCrop([{ t: 0, x: 0.3, y: 0.5 }], 1080, 1920, 2), {
    x: 'clip((0.3)*iw-1080/2,0,iw-1080)',
    y: 'clip((0.5)*ih-1920/2,0,ih-1920)',
  });
  const chaves = [
    { t: 2, x: 0.2, y: 0.5 },
    { t: 4, x: 0.3, y: 0.5 },
  ];
  const fracao = 'clip(((t+2.500)-2.0000)/2.0000,0,1)';
  assert.equal(
    expressoesDeCrop(chaves, 1080, 1920, 2.5).x,
    `clip((if(lt((t+2.500),4.0000),(0.200000+(0.100000)*(${fracao}*${fracao}*(3-2*${fracao}))),0.300000))*iw-1080/2,0,iw-1080)`,
  );
});

test('keys that are no numbers are refused by name', () => {
  const chaves = JSON.parse('[{"t": 0, "x": "0)*iw,metadata=print", "y": 0.5}]');
  assert.throws(() => expressoesDeCrop(chaves, 1080, 1920), /^Error: rosto\.chaves\[0\]\.x=/);
});

test('a reversed clip with hundreds of keys is cropped where the face was in the file', async () => {
  // The face walks from a quarter of the frame to three quarters in 4 s; the rest of the file is noise.
  const chaves = [
    { t: 0, x: 0.25, y: 0.5 },
    { t: 4, x: 0.75, y: 0.5 },
    ...Array.from({ length: 300 }, (_, i) => ({ t: 5 + i, x: (i % 10) / 10, y: 0.5 })),
  ];
  const cantos = async (de: number, ate: number, reverso: boolean) => {
    const { x, y } = expressoesDeCrop(chavesDoTrecho(chaves, de, ate, reverso), 2, 2, de);
    // Each pixel's grey is its column, so the corner of the crop can be read.
    const rampa = 'color=s=256x2:r=1:d=3,format=gray,geq=lum=X';
    const { stdout } = await exigirPrograma(
      'ffmpeg',
      ['-v', 'error', '-f', 'lavfi', '-i', rampa, '-vf', `crop=2:2:x='${x}':y='${y}'`, '-f', 'rawvideo', '-'],
      { encoding: 'buffer' },
    );
    return [0, 4, 8].map((pixel) => stdout[pixel]);
  };
  assert.deepEqual(await cantos(0, 305, false), [63, 83, 127]);
  assert.deepEqual(await cantos(0, 3, true), [171, 127, 83]);
});
