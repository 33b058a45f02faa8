/*
 * Runs the two cover tools on small generated videos, with the speech model and its output faked
 * where titles are wanted. The tests follow the degraded paths: speech that fails, a video with no
 * good frame, and arguments that must be refused early. They check the answers, and for created
 * covers also the files in the output and temporary folders.
 */
import assert from 'node:assert/strict';
import { readdir } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { chamar, pastaNova, recusa } from '../../testes/agente.ts';
import { som, video } from '../../testes/midia.ts';
import { type Dito, fingirModelo, fingirWhisper } from '../../testes/whisper.ts';
import type { Ferramenta } from '../ferramenta.ts';
import { criarCapa, sugerirCapa } from './capas.ts';

const PEQUENO = { largura: 160, altura: 90, fps: 10 };

test('a suggestion has titles from the speech, and still its frames when the speech fails', async () => {
  const frase = 'Você sabe quanto custa editar errado?'.split(' ');
  // Each word starts where the one before it ends: 0 to 300, 300 to 600, and so on up to 1800 for
  // the sixth.
  const ditos = frase.map((palavra, i): Dito => [` ${palavra}`, 300 * i, 300 * (i + 1)]);
  fingirModelo();
  fingirWhisper({ segmentos: [ditos] });
  const pedido = { video: await video({ ...PEQUENO, segundos: 2 }), quantos: 1 };

  const { titulos, aviso, quadros } = await chamar(sugerirCapa, pedido);
  assert.deepEqual([titulos[0]?.tipo, aviso, quadros.length], ['pergunta', null, 1]);
  // The unknown language makes only the speech part fail. The call still succeeds with its one
  // frame, and the next step changes to writing a title by hand.
  const semFala = await chamar(sugerirCapa, { ...pedido, idioma: 'klingon' });
  assert.match(semFala.aviso!, /^sem título sugerido: .*klingon/);
  assert.deepEqual(
    [semFala.quadros.length, semFala.proximoPasso],
    [1, 'escreva um título e chame criar_capa'],
  );
});

test('a dark video gives covers with a warning, and its frames are not left behind', async () => {
  // The test does not make this subfolder; criar_capa has to do it.
  const pasta = join(pastaNova(), 'capas');
  const escuro = await video({ ...PEQUENO, imagem: 'color=c=black', tom: 0 });
  const { capas, descartados, aviso } = await chamar(criarCapa, {
    video: escuro,
    titulo: 'oi',
    quantas: 1,
    pasta,
    nome: 'Meu vídeo!',
  });
  // The space, the accented letter and the exclamation mark each become a dash, and the suffix
  // brings its own, hence the two in a row.
  assert.deepEqual(await readdir(pasta), ['Meu-v-deo--capa-1.png']);
  // The size is that of the default cover format, not of the 160×90 source.
  assert.deepEqual([capas[0]?.tamanho, descartados[0]?.motivo], ['1280×720', 'escuro demais']);
  assert.match(aviso!, /^nenhum quadro passou/);
  const sugeridos = await chamar(sugerirCapa, { video: escuro });
  assert.deepEqual(sugeridos.quadros, []);
  assert.match(sugeridos.aviso!, /nenhum quadro passou .* criar_capa usa os menos ruins$/);
  // The name looked for is the prefix criar_capa gives its working folder.
  assert.doesNotMatch(String(await readdir(tmpdir())), /quobrin-capa/);
});

test('bad arguments are refused before the video is read', async () => {
  // Unless a row brings its own video, the path is one that does not exist. A refusal about
  // quantos, quantas or fonte therefore proves that this check ran before the file was looked at.
  // The second row has no bad number, so it gets as far as the missing file.
  const casos: [Ferramenta, args: object, frase: RegExp][] = [
    [sugerirCapa, { quantos: 2.5 }, /^quantos deve ser um inteiro de 1 a 10$/],
    [sugerirCapa, {}, /^o vídeo não existe/],
    [criarCapa, { quantas: 2.5 }, /um número inteiro de 1 a 6/],
    [criarCapa, { fonte: 'nenhuma' }, /^fonte "nenhuma" não está instalada/],
    [criarCapa, { video: await som() }, /não tem imagem — a capa sai de um vídeo\. Nada foi gerado\.$/],
  ];
  for (const [ferramenta, args, frase] of casos)
    assert.match(await recusa(ferramenta, { video: '/nada.mp4', ...args }), frase);
});
