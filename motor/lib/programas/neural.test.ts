/*
 * Checks where the upscaler and its models are looked for, which models are offered or refused,
 * and how long a run is said to take. The machines are plain objects made by `com`, whose `existe`
 * only looks into a list of paths, so each case decides what is installed without touching the
 * disk. Times are estimated from model, frame count and frame size alone.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { MAQUINA, type Maquina } from '../sistema/plataforma.ts';
import {
  binario,
  disponivel,
  estimar,
  modelosDisponiveis,
  modelosEmOrdem,
  nomeDoModelo,
  pastaModelos,
  validarModelo,
} from './neural.ts';

/** A machine on which exactly these files exist. */
function com(...caminhos: string[]): Maquina {
  // Paths are compared as whole strings. A file doesn't imply its folder, so a case has to list
  // both.
  const existe = (caminho: string): boolean => caminhos.includes(caminho);
  // System, architecture and root are fixed, so that the expected paths are the same on every
  // computer that runs the tests.
  return { ...MAQUINA, sistema: 'linux', arco: 'x64', raiz: '/q', pacote: null, existe };
}

test('the upscaler is used from the tools folders, with the models shared or beside it', () => {
  const programa = '/q/ferramentas/bin/linux-x64/realesrgan-ncnn-vulkan';
  const ao_lado = '/q/ferramentas/bin/linux-x64/models';
  const antigo = '/q/ferramentas/realesrgan-ncnn-vulkan';
  const comuns = '/q/ferramentas/models';
  // Each row holds the machine, the program, the models folder and whether both can be used. The
  // shared folder wins over the one beside the program, and is also the answer when neither
  // exists.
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

test('models whose files are here are offered, by id or by name, and come first', () => {
  const pasta = '/q/ferramentas/models';
  const maquina = com(pasta, `${pasta}/realesr-animevideov3-x2.param`);
  assert.deepEqual(modelosDisponiveis(maquina), { video: 'realesr-animevideov3-x2' });
  // The installed `video` moves to the front, and the other two follow in the order in which the
  // refusal below lists them.
  assert.deepEqual(modelosEmOrdem(maquina), ['video', 'foto', 'anime']);
  assert.equal(nomeDoModelo('foto'), 'realesrgan-x4plus');
  assert.equal(nomeDoModelo('realesrgan-x4plus'), 'realesrgan-x4plus');
  // Every plain object inherits a `constructor`. An unknown name has to come back as it is, not as
  // that inherited function.
  assert.equal(nomeDoModelo('constructor'), 'constructor');
});

test('a model is refused with the list of those there are', () => {
  const pasta = '/q/ferramentas/models';
  // `x.param` lies one level above the models, so "../x" would lead to a file that exists. It must
  // be refused all the same.
  const maquina = com(pasta, `${pasta}/realesr-animevideov3-x2.param`, '/q/ferramentas/x.param');
  const opcoes =
    'opções: foto (realesrgan-x4plus) · video (realesr-animevideov3-x2) · anime (realesrgan-x4plus-anime)';
  // Null means accepted. "foto" is a known id but is refused, because its file isn't on this
  // machine.
  const casos: [unknown, string | null][] = [
    ['video', null],
    ['realesr-animevideov3-x2', null],
    ['foto', `modelo neural "foto" não existe — ${opcoes}`],
    ['../x', `modelo neural "../x" não existe — ${opcoes}`],
    ['', `modelo neural vazio — ${opcoes}`],
    [null, `modelo neural vazio — ${opcoes}`],
  ];
  for (const [modelo, frase] of casos) assert.equal(validarModelo(modelo, maquina), frase);
});

test('the time of a run is told from the size of its frames', () => {
  // The second row gives 29,497 / 60 ≈ 491.6, shown as 492 minutes. In the third, 64×64 is about
  // 0.004 megapixels and is raised to 0.05, so 100 frames count as 5 megapixels. The unknown name
  // in the last row costs the same as the anime model.
  const casos: [Parameters<typeof estimar>, number, string][] = [
    [['video', 100, 640, 360], 18, '~18 s'],
    [['foto', 1000, 1920, 1080], 29_497, '~492 min'],
    // A tiny frame costs as much as one of 0.05 megapixels.
    [['realesrgan-x4plus-anime', 100, 64, 64], 29, '~29 s'],
    [['constructor', 100, 64, 64], 29, '~29 s'],
  ];
  for (const [pedido, segundos, texto] of casos) assert.deepEqual(estimar(...pedido), { segundos, texto });
});
