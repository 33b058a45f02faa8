import assert from 'node:assert/strict';
import { test } from 'node:test';
import { clipeDe, type Esboco, projetoCom } from '../../../testes/agente.ts';
import { lerPedido } from './pedido.ts';

test('who names neither track nor clip means the sound in which the film is heard to speak', () => {
  const clipe = (caminho: string, campos: object = {}) => [clipeDe(0, 60, { caminho, ...campos })];
  const som = (caminho: string, campos: object = {}): Esboco => ({
    tipo: 'audio',
    clipes: clipe(caminho, campos),
  });
  const camera = { clipes: clipe('camera', { mudo: true, grupo: 'g' }) };
  const microfone = som('microfone', { grupo: 'g' });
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
  ];
  for (const [qual, trilhas, args, ouvido] of casos)
    assert.deepEqual(
      lerPedido(projetoCom(trilhas), { idioma: 'auto', refazer: false, ...args }).caminhos,
      [ouvido],
      qual,
    );
});
