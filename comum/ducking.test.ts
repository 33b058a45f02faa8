import assert from 'node:assert/strict';
import { test } from 'node:test';
import { passarDucking } from './ducking.ts';
import { criarNormalizador } from './projeto.ts';

const { normalizar } = criarNormalizador((prefixo) => prefixo);

test('the track on which more of the voice is heard lowers the others', () => {
  const clipe = (saida: number, campos: object = {}) => ({ caminho: 'fala.mp4', saida, ...campos });
  const calado = { mudo: true };
  const musica = { id: 'm', tipo: 'audio', clipes: [{ caminho: 'musica.mp3', saida: 60 }] };
  const casos: [nome: string, v: object, w: object, manda: string][] = [
    [
      'one clip of three was separated',
      { clipes: [clipe(4, calado), clipe(4), clipe(4)] },
      { clipes: [clipe(4)] },
      'v',
    ],
    [
      'two of three',
      { clipes: [clipe(4, calado), clipe(4, calado), clipe(4)] },
      { clipes: [clipe(4), clipe(4)] },
      'w',
    ],
    ['the long one of two', { clipes: [clipe(9, calado), clipe(4)] }, { clipes: [clipe(9)] }, 'w'],
    ['the whole talk was moved', { clipes: [] }, { clipes: [clipe(4)] }, 'w'],
    ['half of it', { clipes: [clipe(4)] }, { clipes: [clipe(4)] }, 'v'],
    ['to a track that is muted for a moment', { clipes: [] }, { mudo: true, clipes: [clipe(4)] }, 'w'],
    ['a muted track holds a copy', { clipes: [clipe(4)] }, { mudo: true, clipes: [clipe(9)] }, 'v'],
  ];
  for (const [nome, v, w, manda] of casos) {
    const projeto = normalizar({
      trilhas: [{ id: 'v', ...v }, { id: 'w', ...w }, musica],
      audio: { ducking: true, duckingTrilha: 'v' },
    });
    const [origem, outra] = projeto.trilhas;
    passarDucking(projeto, outra!, outra!.clipes[0]!);
    assert.equal(projeto.audio.duckingTrilha, 'v', 'a clip that leaves another track changes nothing');
    passarDucking(projeto, origem!, outra!.clipes[0]!);
    assert.equal(projeto.audio.duckingTrilha, manda, nome);
  }
});
