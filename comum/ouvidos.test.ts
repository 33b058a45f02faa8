/*
 * These tests run small projects through the normalizer and check which tracks count as audible,
 * in what order files are listed by sound, and which files tell the language of another.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { arquivosPorSom, faladosJuntos, trilhaSoa } from './ouvidos.ts';
import { criarNormalizador } from './projeto.ts';

const { normalizar } = criarNormalizador((prefixo) => prefixo);

test('a muted film is captioned from the sound that is linked to it, and speaks through that', () => {
  // The normalizer must fill in whatever a case leaves out, since the code under test reads fields
  // such as `volume` directly.
  const clipe = (caminho: string, campos: object = {}) => ({ caminho, saida: 9, ...campos });
  const { trilhas } = normalizar({
    trilhas: [
      { tipo: 'video', clipes: [clipe('mudo.mp4', { mudo: true }), clipe('foto.jpg', { _canais: 0 })] },
      { tipo: 'video', clipes: [clipe('fala.mp4', { mudo: true, grupo: 'a' }), clipe('outra.mp4')] },
      { tipo: 'audio', clipes: [clipe('fala.wav', { grupo: 'a' }), clipe('música.mp3')] },
    ],
  });
  // The first row is heard itself, in track order; the second is muted or has no channels.
  assert.deepEqual(arquivosPorSom(trilhas), [
    ...['outra.mp4', 'fala.wav', 'música.mp3'],
    ...['mudo.mp4', 'foto.jpg', 'fala.mp4'],
  ]);
  // `fala.mp4` counts although muted, because its group "a" holds the audible `fala.wav`;
  // `mudo.mp4` has no such link.
  assert.deepEqual(faladosJuntos(trilhas, 'outra.mp4'), ['fala.mp4', 'outra.mp4']);
  // The other recorder of an interview tells its language, and a song doesn't.
  const oQueE = ({ caminho }: { caminho: string }) => (caminho === 'fala.wav' ? 'voz' : undefined);
  assert.deepEqual(faladosJuntos(trilhas, 'outra.mp4', oQueE), ['fala.mp4', 'outra.mp4', 'fala.wav']);
});

test('a track is silent where its fader or its whole volume line stands at 0', () => {
  // One point above 0 is enough: "0:0,4:0.1" sounds, "0:0,4:0" doesn't.
  const casos: [campos: object, soa: boolean][] = [
    [{}, true],
    [{ volume: 0 }, false],
    [{ envelope: '0:0,4:0' }, false],
    [{ envelope: '0:0,4:0.1' }, true],
  ];
  for (const [campos, soa] of casos) {
    const { trilhas } = normalizar({ trilhas: [{ tipo: 'video', ...campos }] });
    assert.equal(trilhaSoa(trilhas[0]!, trilhas), soa, JSON.stringify(campos));
  }
});
