/*
 * Checks how a film is shortened to its first seconds: plain normalized projects go through
 * `soOComeco`, which changes and returns the same object, and the clips, texts and fades left in
 * it are compared with numbers worked out by hand.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { trechoDoFade } from '../../comum/clipes.ts';
import { sumirComOFilme } from '../../comum/cortes.ts';
import { criarNormalizador } from '../../comum/projeto.ts';
import { soOComeco } from './comeco.ts';

const { normalizar } = criarNormalizador((prefixo) => prefixo);

test('the beginning of a film is cut as a split would cut it', () => {
  // With the cut at 12, the second clip plays 4 s of file at double speed from 8 to 10, then 2 s
  // at normal speed, so it ends at 6 in the file. The reversed one starts from its end, so its
  // first two seconds are 4 to 6 of the file. The last starts too close to the cut to leave a
  // piece.
  const clipes = [
    { inicio: 0, saida: 10 },
    { inicio: 8, saida: 9, envelopeVelocidade: '0:2,4:2,4:1,9:1' },
    { inicio: 10, saida: 10, velocidade: 2 },
    { inicio: 10, saida: 6, reverso: true },
    { inicio: 11, caminho: 'foto.png', congelar: 4, fadeSaida: 1 },
    { inicio: 11.96, saida: 1 },
  ];
  const textos = [
    { texto: 'fica', inicio: 11.99, fim: 14 },
    { texto: 'sai', inicio: 12, fim: 14 },
  ];
  const projeto = soOComeco(normalizar({ fechaEmPreto: 1, trilhas: [{ clipes, textos }] }), 12);
  const [trilha] = projeto.trilhas;
  assert.deepEqual(
    trilha?.clipes.map((c) => [c.inicio, c.entrada, c.saida, c.congelar, c.envelopeVelocidade, c.fadeSaida]),
    [
      [0, 0, 10, 0, '', 0],
      [8, 0, 6, 0, '0.00:2.000,4.00:2.000,4.00:1.000,6.00:1.000', 0],
      [10, 0, 4, 0, '', 0],
      [10, 4, 6, 0, '', 0],
      [11, 0, null, 1, '', 0],
    ],
  );
  assert.deepEqual(
    trilha.textos.map(({ texto, fim }) => [texto, fim]),
    [['fica', 12]],
  );
  assert.equal(projeto.fechaEmPreto, 0);
  // At 7 s nothing reaches past the cut, so the film's own end is still in it and the closing fade
  // stays.
  assert.equal(
    soOComeco(normalizar({ fechaEmPreto: 1, trilhas: [{ clipes: [{ saida: 7 }] }] }), 12).fechaEmPreto,
    1,
  );
});

test('a fade in whose middle the beginning ends goes on to fade as in the film', () => {
  const clipes = [{ caminho: 'a.mp3', saida: 14, fadeAudioSaida: 4 }];
  const projeto = soOComeco(normalizar({ trilhas: [{ tipo: 'audio', clipes }] }), 12);
  // As the render does, which can't know that the film goes on.
  const lido = normalizar(JSON.parse(JSON.stringify(projeto)));
  sumirComOFilme(lido);
  // The clip now stops at 12, yet its fade still spans 10 to 14, so the sound is only half faded
  // at the cut.
  assert.deepEqual(trechoDoFade(lido.trilhas[0]!.clipes[0]!, 'fadeAudioSaida', 12), { inicio: 10, fim: 14 });
});

test('a song that is longer than a short film fades out with that', () => {
  const cancao = { tipo: 'audio', clipes: [{ caminho: 'a.mp3', saida: 60, fadeAudioSaida: 3 }] };
  // The cut at 12 can't yield 10: the song has to be shortened to the film first, with its fade
  // kept whole.
  const { trilhas } = soOComeco(normalizar({ trilhas: [{ clipes: [{ saida: 10 }] }, cancao] }), 12);
  const [{ saida, fadeAudioSaida } = {}] = trilhas[1]!.clipes;
  assert.deepEqual([saida, fadeAudioSaida], [10, 3]);
});
