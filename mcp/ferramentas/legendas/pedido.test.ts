/*
 * Builds small projects from track sketches, hands each to `lerPedido` and compares the file names
 * it picks. A row of the table gives the tracks, the arguments laid over `idioma: 'auto'` and
 * `refazer: false`, and the expected names joined by spaces. No media is opened: what a clip says
 * comes from its fields, or from the function passed as the third argument. A last case outside
 * the table swaps that function for one that has heard a voice.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { vozOuCancao } from '../../../comum/voz-ou-cancao.ts';
import { clipeDe, type Esboco, projetoCom } from '../../../testes/agente.ts';
import { lerPedido } from './pedido.ts';

test('who names neither track nor clip means the sound in which the film is heard to speak', () => {
  const clipe = (caminho: string, campos: object = {}) => [clipeDe(0, 60, { caminho, ...campos })];
  const som = (caminho: string, campos: object = {}): Esboco => ({
    tipo: 'audio',
    clipes: clipe(caminho, campos),
  });
  // The shared `grupo` is what ties the muted camera to `microfone`. The music track in between
  // has none, so a choice by track order alone would fail.
  const camera = { clipes: clipe('camera', { mudo: true, grupo: 'g' }) };
  const microfone = som('microfone', { grupo: 'g' });
  // Shots without sound still fill the video track, so `trilhaDaFala` doesn't take its branch for
  // an empty film.
  const fotos = { clipes: clipe('foto', { _canais: 0 }) };
  // The 0.8 s effect can't make a track count as speech by itself. Left alone beside a song, its
  // track is passed over for `frase`; next to a narration it stays in the list.
  const [frase, efeito] = [clipeDe(2, 5, { caminho: 'frase' }), clipeDe(1, 0.8, { caminho: 'efeito' })];
  // By default the song runs 180 s under a film of 60 s. Rows that cut or trim it change only its
  // times, never the path by which it is recognised.
  const cancao = (inicio = 0, segundos = 180) => clipeDe(inicio, segundos, { caminho: 'canção' });
  const naTrilha = (...clipes: NonNullable<Esboco['clipes']>): Esboco => ({ tipo: 'audio', clipes });
  const casos: [qual: string, trilhas: Esboco[], args: object, ouvido: string][] = [
    ['a muted camera beside its microphone', [camera, som('musica'), microfone], {}, 'microfone'],
    [
      'a camera on a muted track',
      [{ mudo: true, clipes: clipe('camera', { grupo: 'g' }) }, som('musica'), microfone],
      {},
      'microfone',
    ],
    ['a camera that is heard', [{ clipes: clipe('camera', { grupo: 'g' }) }, microfone], {}, 'camera'],
    ['separated sound', [camera, som('camera', { grupo: 'g' }), microfone], {}, 'camera'],
    [
      'a muted camera whose captions somebody may have corrected',
      [camera, microfone, { textos: [{ texto: 'oi', inicio: 1, fim: 2, _ouvidaEm: 'camera' }] }],
      {},
      'camera',
    ],
    ['a camera that is asked for', [camera, microfone], { trilha: 't0' }, 'camera'],
    ['a clip that is asked for', [camera, microfone], { clipe: 0 }, 'camera'],
    [
      'sentences over silent shots',
      [{ clipes: clipe('foto', { _canais: 0 }) }, som('musica', { _simplesMusica: true }), som('frase')],
      {},
      'frase',
    ],
    ['a sentence that was dropped over a song', [fotos, naTrilha(cancao(), frase)], {}, 'frase'],
    [
      'the same after a cut through both',
      [fotos, naTrilha(cancao(0, 9), frase, cancao(9, 170))],
      {},
      'frase',
    ],
    [
      'one over a song that was trimmed to the film',
      [fotos, naTrilha({ ...cancao(), saida: 60 }, frase)],
      {},
      'frase',
    ],
    ['a sentence below the track of a song', [fotos, naTrilha(cancao(), efeito), som('frase')], {}, 'frase'],
    ...[fotos, {}].map((filme): (typeof casos)[number] => [
      'a narration that was made after a song as long as the film',
      [filme, som('música', { _feito: 'composto' }), som('frase', { _feito: 'narrado' })],
      {},
      'frase',
    ]),
    [
      'a talk on which a shot was dropped',
      [{ clipes: [{ ...cancao(0, 60), caminho: 'fala', _duracaoArquivo: 180 }, frase] }],
      {},
      'fala frase',
    ],
    ['a song that is asked for', [fotos, naTrilha(cancao(), frase)], { trilha: 't1', clipe: 0 }, 'canção'],
    [
      'a narration that is longer than its photos as yet',
      [{ clipes: [clipeDe(0, 4, { _canais: 0 })] }, naTrilha(...clipe('narração'), efeito)],
      {},
      'narração efeito',
    ],
  ];
  for (const [qual, trilhas, args, ouvido] of casos) {
    const { caminhos } = lerPedido(
      projetoCom(trilhas),
      { idioma: 'auto', refazer: false, ...args },
      (clipe) => (clipe.caminho === 'canção' ? 'canção' : vozOuCancao(clipe)),
    );
    assert.equal(caminhos.join(' '), ouvido, qual);
  }
  // Of two that are as long as the film, what was heard tells which is the narration.
  const trilhas = [fotos, som('canção'), som('narração')];
  // `comVoz` stops at a long sound only if the answer is 'voz', so undefined for the song lets the
  // search go on to the later track.
  const pedido = lerPedido(projetoCom(trilhas), { idioma: 'auto', refazer: false }, ({ caminho }) =>
    caminho === 'narração' ? 'voz' : undefined,
  );
  assert.deepEqual(pedido.caminhos, ['narração']);
});
