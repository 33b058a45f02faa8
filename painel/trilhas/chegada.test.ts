/*
 * These tests fix what a file becomes when it enters the edit: sound or picture, the clip made
 * from its measurements, and the track and second at which it lands. Most run a table of cases
 * whose expected result stands in the row. The later tests share two builders, one for clips and
 * one for tracks, and compare tracks by identity, so a result must be the very object that was
 * passed in and not an equal copy.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { formatoMaisProximo } from '../../comum/formatos.ts';
import { type Clipe, TRILHA_PADRAO, type Trilha } from '../../comum/projeto.ts';
import {
  ehSoAudio,
  type Info,
  lugarNoFim,
  lugarPara,
  novoClipe,
  soHaImagensSemSom,
  trilhaDasNotas,
} from './chegada.ts';

test('sound is told by the probe, then by the width, then by the ending', () => {
  // The last row has to win over `soAudio: false`: an audio ending with a cover codec is decided
  // before the probe's answer is looked at. A bare `wav` has no ending, so it is no sound.
  const casos: [string, Info, boolean][] = [
    ['a.mp4', { soAudio: true }, true],
    ['a.ogg', { soAudio: false, codecVideo: 'theora' }, false],
    ['a.ogg', { largura: 640 }, false],
    ['a.WAV', {}, true],
    ['wav', {}, false],
    ['com-capa.mp3', { soAudio: false, largura: 500, codecVideo: 'mjpeg' }, true],
  ];
  for (const [caminho, info, esperado] of casos) assert.equal(ehSoAudio(caminho, info), esperado, caminho);
});

test('a picture suggests the nearest shape', () => {
  // 4032 × 3024 is 4:3, which as a ratio lies exactly between 1:1 and 16:9, since 4/3 × 4/3 =
  // 16/9. The row fixes which side it falls on. A size of zero suggests nothing.
  const casos = [
    [3840, 2160, '16:9'],
    [1080, 1350, '4:5'],
    [2560, 1080, '2.39:1'],
    [1250, 1000, '1:1'],
    [4032, 3024, '16:9'],
    [2000, 1000, '16:9'],
    [0, 0, null],
  ] as const;
  for (const [largura, altura, formato] of casos)
    assert.equal(formatoMaisProximo({ largura, altura }), formato);
});

test('colour tags choose the camera profile', () => {
  // Wide primaries decide only where the transfer is empty or unknown; a plain `bt709` transfer
  // overrules them.
  const casos = [
    ['arib-std-b67', 'bt2020', 'hlg'],
    ['smpte2084', '', 'pq'],
    ['unknown', 'bt2020', 'celular'],
    ['', 'bt2020', 'celular'],
    ['bt709', 'bt2020', 'nenhum'],
  ] as const;
  for (const [transfer, primaries, log] of casos)
    assert.equal(novoClipe('a.mov', { transfer, primaries }, 0).log, log);
});

test('a length that nobody measured stays open, and a photo stands for 4 s', () => {
  const medidas = (caminho: string, info: Info) => {
    const { saida, _duracaoArquivo, congelar } = novoClipe(caminho, info, 0);
    return [saida, _duracaoArquivo, congelar];
  };
  assert.deepEqual(medidas('a.webm', { duracao: 0 }), [null, null, 0]);
  assert.deepEqual(medidas('a.jpg', { duracao: 0.04 }), [null, null, 4]);
  assert.deepEqual(medidas('a.gif', { duracao: 0.1, largura: 640 }), [null, null, 4]);
  // As short as the GIF above, but a sound is exempt from the single-frame rule and keeps its
  // length.
  assert.deepEqual(medidas('a.wav', { duracao: 0.1 }), [0.1, 0.1, 0]);
});

test('a track that refuses a file passes it to the first that takes it, or to a new one beside it', () => {
  const trilha = (tipo: Trilha['tipo'], trancada = false): Trilha => ({ ...TRILHA_PADRAO, tipo, trancada });
  const [a1, a2, v1, presa] = [trilha('audio'), trilha('audio'), trilha('video'), trilha('video', true)];
  // Turns a place into text: the index of the chosen track, or the position at which a new one is
  // inserted.
  const escolhida = (...pedido: Parameters<typeof lugarPara>) => {
    const lugar = lugarPara(...pedido);
    return 'trilha' in lugar ? `${pedido[0].indexOf(lugar.trilha)}` : `nova em ${lugar.posicao}`;
  };
  assert.equal(escolhida([a1, v1, a2], 'audio', a2), '2');
  assert.equal(escolhida([a1, presa, v1, a2], 'audio', v1), '0');
  assert.equal(escolhida([presa, v1], 'video', presa), '1');
  // A new sound track goes below the refusing one (0 + 1), while a new picture track takes its
  // index, as in the next case.
  assert.equal(escolhida([v1, presa], 'audio', v1), 'nova em 1');
  assert.equal(escolhida([a1, presa], 'video', presa), 'nova em 1');
  assert.equal(escolhida([presa, a1], 'video'), 'nova em 2');
});

/**
 * The measured length becomes both the out point and the file length. For a photo it is ignored:
 * the clip stands for 4 s.
 */
const clipe = (inicio: number, duracao: number, caminho = 'a.wav') => novoClipe(caminho, { duracao }, inicio);
const trilha = (tipo: Trilha['tipo'], ...clipes: Trilha['clipes']): Trilha => ({
  ...TRILHA_PADRAO,
  tipo,
  clipes,
});

test('a voice note follows the last one, and neither a song nor what a film or its microphone says', () => {
  // Only 4 s of it are heard, but the whole file of 300 s counts, so it is no note. Starting at
  // 20, it is the last sound of its track and hides the 5 s note before it.
  const microfone = { ...clipe(20, 300), entrada: 5, saida: 9 };
  const trilhas = [
    trilha('video', clipe(0, 9, 'a.mp4')),
    trilha('audio', clipe(0, 9, 'a.mp4')),
    trilha('audio', microfone, clipe(0, 5)),
    trilha('audio', clipe(0, 40)),
    { ...trilha('audio', clipe(0, 5)), trancada: true },
  ];
  const nota = clipe(0, 5);
  assert.equal(trilhaDasNotas(trilhas, nota), undefined);
  // The clips are out of order on purpose: by start time, the 5 s note comes after the 30 s sound.
  const notas = trilha('audio', clipe(9, 5), clipe(0, 30), clipe(15, 1));
  assert.equal(trilhaDasNotas([...trilhas, notas], nota), notas);
  // A short song lies alone under all of a film. So may a narration, which another voice follows.
  const fotos = trilha('video', clipe(0, 4, 'a.jpg'), clipe(4, 4, 'b.jpg'));
  const gravada = { ...nota, _feito: 'gravado' as const };
  const narracao = trilha('audio', { ...clipe(0, 8), _feito: 'narrado' });
  // The photos fill 0 to 8 s. A lone sound of 8 s lies under both and counts as a possible song,
  // unless it and the new clip are both known to be speech. One of 7 s ends too early, and a
  // second clip on the track also rules a song out.
  const sons: [som: Trilha, ehDasNotas: boolean, nova?: Clipe][] = [
    [trilha('audio', clipe(0, 8)), false],
    [narracao, true, gravada],
    [narracao, false],
    [trilha('audio', clipe(0, 8)), false, gravada],
    [trilha('audio', clipe(0, 7)), true],
    [trilha('audio', clipe(0, 8), clipe(8, 5)), true],
  ];
  for (const [som, ehDasNotas, nova = nota] of sons)
    assert.equal(trilhaDasNotas([fotos, som], nova) === som, ehDasNotas);
});

test('photos and films without sound are silent, and a muted camera may have microphones beside it', () => {
  const camera = clipe(0, 9, 'a.mp4');
  const casos: [Clipe, boolean][] = [
    [clipe(9, 4, 'a.jpg'), true],
    [{ ...camera, _canais: 0 }, true],
    [{ ...camera, _canais: 2, mudo: true }, false],
    [camera, false],
  ];
  for (const [imagem, esperado] of casos)
    assert.equal(soHaImagensSemSom([trilha('video', clipe(0, 4, 'b.jpg'), imagem)]), esperado);
});

test('a sound without a time joins its track, and never begins behind the last picture', () => {
  const [filme, cancao, fala] = [clipe(0, 10, 'a.mp4'), clipe(0, 30), clipe(4, 3)];
  const tema = { ...cancao, saida: 6 };
  // A row without a length brings a 3 s note; 40 makes it a song, which needs 20 s of film left.
  // After the speech ending at 7, a 10 s film leaves too little, so the song begins at 0, but a 60
  // s film leaves 53 and it stays at 7. `tema` ends at 6, near enough to a needle at 6.1 but not
  // to one at 8.
  const casos: [Trilha[], agulha: number, esperado: string, duracao?: number][] = [
    [[trilha('video', filme), trilha('audio', fala)], 2, '1 aos 7'],
    [[trilha('video', filme), trilha('audio', cancao)], 2, 'nova aos 2'],
    [[trilha('video', filme), trilha('audio', cancao), trilha('audio', fala)], 7, '2 aos 7'],
    [[trilha('video', filme), trilha('audio', cancao), trilha('audio', fala)], 2, 'nova aos 2'],
    // The film has been played to its end.
    [[trilha('video', filme), trilha('audio', cancao), trilha('audio')], 10, '2 aos 0'],
    [[trilha('video'), trilha('audio', cancao)], 2, '1 aos 30'],
    // Before there are pictures, a voice begins with the song that was there before it.
    [[trilha('video'), trilha('audio', { ...cancao, _feito: 'composto' })], 2, 'nova aos 0', 40],
    // Of a song, hardly anything would be heard there: it begins with the film.
    [[trilha('video', filme), trilha('audio', fala)], 2, 'nova aos 0', 40],
    // Unless the needle stands where another song ends.
    [[trilha('video', filme), trilha('audio', tema)], 6.1, '1 aos 6.1', 40],
    [[trilha('video', filme), trilha('audio', clipe(0, 9)), trilha('audio', tema)], 6.1, '2 aos 6.1', 40],
    [[trilha('video', filme), trilha('audio', tema)], 8, 'nova aos 0', 40],
    [[trilha('video', filme), trilha('audio', fala)], 7, 'nova aos 0', 40],
    [[trilha('video', filme), trilha('audio', cancao)], 2, 'nova aos 0', 40],
    [[trilha('video', filme), trilha('audio', cancao)], 2, 'nova aos 2', 0.5],
    [[trilha('video', filme), trilha('audio')], 2, '1 aos 0', 40],
    // It was turned down for a song that is gone.
    [[trilha('video', filme), { ...trilha('audio'), volume: 0.3 }], 2, 'nova aos 0'],
    [[trilha('video', clipe(0, 60, 'a.mp4')), trilha('audio', fala)], 2, '1 aos 7', 40],
  ];
  for (const [trilhas, agulha, esperado, duracao = 3] of casos) {
    // The first unlocked sound track is the starting proposal, which `lugarNoFim` may keep, swap
    // for a free track or replace with a new one.
    const lugar = lugarNoFim(trilhas, lugarPara(trilhas, 'audio'), clipe(0, duracao), agulha);
    const onde = 'trilha' in lugar ? trilhas.indexOf(lugar.trilha) : 'nova';
    assert.equal(`${onde} aos ${lugar.inicio}`, esperado);
  }
});
