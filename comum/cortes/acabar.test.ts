/*
 * Checks that what lies over a film ends with it after the film's length changes, by building
 * small projects, editing them in place and comparing where the clips lie. Each edit has a fixed
 * order: filmeAntes copies the clips, the edit changes the originals, and acabarComOFilme works
 * out the difference. Edits of one project build on each other, so the results also show whether a
 * shortened clip gets back what it lost.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { escrever, filme } from '../../testes/filme-escrito.ts';
import { type Clipe, criarNormalizador, fimDoClipe, normalizarClipe } from '../projeto.ts';
import { acabarComOFilme, filmeAntes } from './acabar.ts';
import { mudarDuracoes } from './seguintes.ts';

const { normalizar } = criarNormalizador((prefixo) => prefixo);

test('what ended with the film does so whatever its length, and gets no longer than it was', () => {
  // By the lengths that the film's last clip gets, one after the other: "2-6" is what lies over the film then.
  const casos: [era: string, depois: Record<number, string>][] = [
    ['0-15', { 2: '0-12', 1: '0-11', 4: '0-14', 9: '0-15' }],
    ['12-15', { 4: '12-14', 5: '12-15' }],
    // It ended before the film did, or reaches beyond it.
    ['2-14', { 3: '2-13', 9: '2-14' }],
    ['2-13', { 4: '2-13', 2: '2-12' }],
    ['2-18', { 2: '2-18' }],
    // Nothing of it would be left.
    ['13-15', { 1: '9-11', 5: '13-15' }],
  ];
  for (const [era, depois] of casos) {
    const [inicio = 0, fim = 0] = era.split('-').map(Number);
    const clipe = { _duracaoArquivo: 60 };
    // Made anew for each case but shared by its lengths, so a longer one starts from clips that
    // were already shortened.
    const projeto = normalizar({
      trilhas: [
        {
          clipes: [
            { ...clipe, caminho: 'a.mp4', saida: 10 },
            { ...clipe, caminho: 'b.mp4', inicio: 10, saida: 5 },
          ],
        },
        { clipes: [{ caminho: 'moldura.png', inicio, congelar: fim - inicio }] },
        { clipes: [{ ...clipe, caminho: 'mar.mp4', inicio, saida: fim - inicio, grupo: 'g' }] },
        {
          tipo: 'audio',
          clipes: [{ ...clipe, caminho: 'mar.mp4', inicio, saida: fim - inicio, grupo: 'g' }],
        },
      ],
    });
    const [trilha, ...outras] = projeto.trilhas;
    // Integer-like keys come out in ascending order, whatever order they are written in: the first
    // case runs 1, 2, 4, 9.
    for (const [dura, esperado] of Object.entries(depois)) {
      const antes = filmeAntes(projeto);
      mudarDuracoes(projeto, { trilha: trilha!, clipes: [trilha!.clipes[1]!] }, (um) => {
        um.saida = Number(dura);
      });
      // With a length of 1, the film ends at 10 + 1 = 11. A clip at 13-15 would have nothing left,
      // so it keeps its 2 seconds and begins at 11 - 2 = 9.
      acabarComOFilme(projeto, antes);
      const agora = outras.map(({ clipes: [um] }) => um && `${um.inicio}-${fimDoClipe(um)}`);
      // The still, the linked picture and its sound have to agree, so a sound left behind by its
      // picture fails here.
      assert.deepEqual(agora, [esperado, esperado, esperado], `${era}, ${dura} s`);
    }
  }
});

test('an old picture that had ended with the film stays off a new shot, and a frame goes on over it', () => {
  const clipe = { _duracaoArquivo: 60 };
  const projeto = normalizar({
    trilhas: [
      { clipes: [{ ...clipe, caminho: 'a.mp4', saida: 10 }] },
      { clipes: [{ ...clipe, caminho: 'mar.mp4', inicio: 6, saida: 4 }] },
      { clipes: [{ caminho: 'moldura.png', congelar: 10 }] },
    ],
  });
  const trilha = projeto.trilhas[0]!;
  const editar = (edicao: () => void): string => {
    const antes = filmeAntes(projeto);
    edicao();
    acabarComOFilme(projeto, antes);
    // Only the first clip of each track is written, so a new shot behind it doesn't show in the
    // string.
    return projeto.trilhas.map(({ clipes: [um] }) => `${um!.inicio}-${fimDoClipe(um!)}`).join(' ');
  };
  const aparar = (saida: number) => () =>
    mudarDuracoes(projeto, { trilha, clipes: [trilha.clipes[0]!] }, (um) => {
      um.saida = saida;
    });
  const entrar = () => {
    trilha.clipes.push(normalizarClipe({ caminho: 'nova.jpg', inicio: 8, congelar: 5 }));
  };
  assert.equal(editar(aparar(8)), '0-8 6-8 0-8');
  // The film now lasts until 8 + 5 = 13. The frame, which began with the film, gets back its 10
  // seconds and no more; the picture from 6 stops where the new shot begins.
  assert.equal(editar(entrar), '0-8 6-8 0-10');
  assert.equal(editar(aparar(7)), '0-7 6-8 0-10');
  assert.equal(editar(aparar(5)), '0-5 5-7 0-10');
});

test('what lies over the film stays there while a shot is drawn behind its end and back', () => {
  const projeto = filme({ v: ['a 0-10', 'b 10-20', 'c 20-29'], v2: ['mar 12-15'], v3: ['foto 0-29'] });
  const trilha = projeto.trilhas[0]!;
  const [a, b, c] = trilha.clipes;
  const editar = (edicao: () => void): void => {
    const antes = filmeAntes(projeto);
    edicao();
    acabarComOFilme(projeto, antes);
  };
  const ir = (clipe: Clipe, inicio: number) => (): void => {
    clipe.inicio = inicio;
  };
  // From now on, it is known which shots they belong to.
  editar(() => mudarDuracoes(projeto, { trilha, clipes: [c!] }, (um) => Object.assign(um, { saida: 8 })));
  for (const [clipe, inicio] of [
    [a!, 0],
    [b!, 10],
  ] as const) {
    // Moved to 31, the shot ends the film at 41; moved back, it leaves the end at 28 again.
    editar(ir(clipe, 31));
    editar(ir(clipe, inicio));
    assert.deepEqual(
      escrever(projeto),
      ['a 0-10, b 10-20, c 20-28', 'mar 12-15', 'foto 0-28'],
      clipe.caminho,
    );
  }
  // None is seen behind the film alone.
  editar(() => {
    // Only 0.01 seconds of the picture would lie over the film, so it begins its own 3 seconds
    // before the end: 28.01 - 3 = 25.01.
    c!.saida = 8.01;
    projeto.trilhas[1]!.clipes[0]!.inicio = 28;
  });
  assert.equal(escrever(projeto)[1], 'mar 25.01-28.01');
});
