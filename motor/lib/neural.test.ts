/*
 * Checks where the upscaler and its models are looked for, without touching the disk. Each test
 * builds a machine from a list of paths that exist, passes it to the lookups and compares the
 * paths they give.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { binario, disponivel, modelosDisponiveis, nomeDoModelo, pastaModelos } from './neural.ts';
import { MAQUINA, type Maquina } from './plataforma.ts';

/** A machine on which exactly these files exist. */
function com(...caminhos: string[]): Maquina {
  // Matches whole paths only: a listed file doesn't make its folder exist, so folders are listed
  // too.
  const existe = (caminho: string): boolean => caminhos.includes(caminho);
  // System and root are fixed so that the expected paths hold on any host. `bin` remembers finds
  // by machine object, so a new one for each case keeps them apart.
  return { ...MAQUINA, sistema: 'linux', arco: 'x64', raiz: '/q', pacote: null, existe };
}

test('the upscaler is used from the tools folders, with the models shared or beside it', () => {
  const programa = '/q/ferramentas/bin/linux-x64/realesrgan-ncnn-vulkan';
  const ao_lado = '/q/ferramentas/bin/linux-x64/models';
  const antigo = '/q/ferramentas/realesrgan-ncnn-vulkan';
  const comuns = '/q/ferramentas/models';
  // Machine, program, models folder, availability. Where no candidate folder exists, the first
  // one, under the root, is still named.
  const casos: [Maquina, string, string, boolean][] = [
    [com(programa, ao_lado), programa, ao_lado, true],
    [com(programa, ao_lado, comuns), programa, comuns, true],
    [com(antigo, comuns), antigo, comuns, true],
    [com(programa), programa, comuns, false],
    // Only the search path may know it, and "models" in whatever folder we run from is not ours.
    [com(comuns, 'models'), 'realesrgan-ncnn-vulkan', comuns, false],
    [com('models'), 'realesrgan-ncnn-vulkan', comuns, false],
  ];
  for (const [maquina, esperado, modelos, tem] of casos) {
    assert.equal(binario(maquina), esperado);
    assert.equal(pastaModelos(maquina), modelos);
    assert.equal(disponivel(maquina), tem);
  }
});

test('only models whose files are here are offered, by id or by name', () => {
  const pasta = '/q/ferramentas/models';
  const maquina = com(pasta, `${pasta}/realesr-animevideov3-x2.param`);
  assert.deepEqual(modelosDisponiveis(maquina), { video: 'realesr-animevideov3-x2' });
  assert.equal(nomeDoModelo('foto'), 'realesrgan-x4plus');
  assert.equal(nomeDoModelo('realesrgan-x4plus'), 'realesrgan-x4plus');
  // Every object inherits `constructor`; a plain lookup in the table would give a function instead
  // of the name.
  assert.equal(nomeDoModelo('constructor'), 'constructor');
});
