/*
 * Checks which track leads a film's ducking after clips move, tracks go or a person chooses one.
 * The tests build their films with normalizar and change the same object step by step, so a later
 * check rests on what the earlier calls left. The outcome is read from duckingTrilha or through
 * cedem, which asks quemManda about the clips and names the files that are lowered.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { manterTrilhas, passarDucking, porQuemManda, quemManda } from './ducking.ts';
import { criarNormalizador, type Projeto } from './projeto.ts';

const { normalizar } = criarNormalizador((prefixo) => prefixo);

test('the track on which more of the voice is heard lowers the others', () => {
  // These clips share one path because passarDucking adds up seconds by file: in 'two of three', v
  // is heard for 4 seconds and w for 8, so w takes over.
  const clipe = (saida: number, campos: object = {}) => ({ caminho: 'fala.mp4', saida, ...campos });
  const calado = { mudo: true };
  const musica = { id: 'm', tipo: 'audio', clipes: [{ caminho: 'musica.mp3', saida: 60 }] };
  // At 4 seconds against 4 the lead stays, as passarDucking lists the track that was left first
  // and the sort keeps that order. Muted tracks count only when no track with the file can be
  // heard, so a muted 9 loses to an audible 4.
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

/** The files that give way, and what leads them. */
function cedem(projeto: Projeto): string {
  const manda = quemManda(projeto);
  const baixos = projeto.trilhas.flatMap((trilha) => trilha.clipes.filter((clipe) => !manda(clipe, trilha)));
  // Without ducking, quemManda answers false for every clip, so the list would name them all. An
  // empty text means that ducking is on and nothing is lowered.
  return projeto.audio.ducking ? baixos.map(({ caminho }) => caminho).join(' ') : 'no ducking';
}

const filme = (audio: object) =>
  normalizar({
    trilhas: [
      { id: 'v', clipes: [{ caminho: 'fala', saida: 9 }] },
      { id: 'a', tipo: 'audio', clipes: [{ caminho: 'gravada', saida: 3 }] },
      {
        id: 'm',
        tipo: 'audio',
        clipes: [{ caminho: 'musica', saida: 60, _simplesMusica: true, _posta: { volume: 0.25, voz: 'v' } }],
      },
    ],
    audio: { ducking: true, duckingTrilha: 'v', ...audio },
  });

test('after "Música" its song alone gives way, whatever becomes of the tracks', () => {
  // Films of earlier versions don't say whose ducking it is.
  for (const audio of [{}, { soAMusica: true }]) {
    const projeto = filme(audio);
    assert.equal(cedem(projeto), 'musica');
    // With v gone, a takes the lead as the first track with an audible clip that is no song. The
    // song's _posta.voz moves from v to a, and soAMusica becomes true even where the film had
    // none.
    manterTrilhas(projeto, projeto.trilhas.slice(1));
    assert.equal(cedem(projeto), 'musica', 'without the track of the talk');
    projeto.trilhas[1]!.clipes = [];
    assert.equal(cedem(projeto), '', 'without the song');
    manterTrilhas(projeto, projeto.trilhas.slice(1));
    assert.equal(cedem(projeto), 'no ducking', 'without any voice');
  }
  const projeto = filme({ soAMusica: true });
  // Leaving out the third argument deletes soAMusica. The song still names v while a leads, so the
  // fallback for older films doesn't match either.
  porQuemManda(projeto.audio, 'a');
  assert.equal(cedem(projeto), 'fala musica', 'once the person has chosen a track');
});

test('a voice that leaves the track that was chosen to lead stays a voice, and a song does not', () => {
  const projeto = normalizar({
    trilhas: [
      {
        id: 'a',
        tipo: 'audio',
        clipes: [
          { caminho: 'longa', saida: 20, _feito: 'gravado' },
          { caminho: 'curta', inicio: 20, saida: 3 },
          { caminho: 'musica', saida: 60, _duracaoArquivo: 60 },
        ],
      },
      { id: 'b', tipo: 'audio' },
      { id: 'c', tipo: 'audio', clipes: [{ caminho: 'outra', saida: 3 }] },
    ],
  });
  const [a, b, c] = projeto.trilhas;
  porQuemManda(projeto.audio, 'a');
  assert.equal(cedem(projeto), 'outra');
  // The song goes first and changes nothing. Then curta leaves, but a keeps the lead with the 20
  // seconds of longa against 3; when longa follows, b leads and the _falaCom of curta changes from
  // a to b.
  for (const [caminho, para] of [
    ['musica', c],
    ['curta', b],
    ['longa', b],
  ] as const) {
    const clipe = a!.clipes.find((um) => um.caminho === caminho)!;
    a!.clipes = a!.clipes.filter((um) => um !== clipe);
    para!.clipes.push(clipe);
    passarDucking(projeto, a!, clipe);
    assert.equal(cedem(projeto), 'outra musica', `after ${caminho}`);
  }
});
