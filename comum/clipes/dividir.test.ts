/*
 * Clips are cut in two, or reduced to the stretches of their file that stay, and the fields of the
 * resulting pieces are compared with worked values. Tables hold the cases for both ways of
 * cutting, and the tests around them cover saving, groups, the arithmetic of ramps and changes of
 * speed. `dividirClipeEm` changes the clip it is given into the first half, so both the returned
 * clip and the argument are checked after a division.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Clipe, fimDoClipe, normalizarClipe } from '../projeto.ts';
import { dividirClipeEm, novosGrupos, pedacosDoClipe } from './dividir.ts';
import { trechoDoFade } from './fades.ts';
import { envelopeDoPedaco, mudarVelocidade, percorrido, tempoDePercorrer } from './rampa.ts';

const NEUTRA = { escala: 1, x: 0, y: 0, rotacao: 0, opacidade: 1 };

/**
 * The clip starts at second 10 of the timeline, so a wrong mix of timeline seconds and seconds
 * into the clip shows up in the results.
 */
const clipe = (campos: Partial<Clipe>) => normalizarClipe({ caminho: 'a.mp4', inicio: 10, ...campos });

/** The fields that `esperado` names, numbers to the millisecond. */
function conferir(real: Clipe, esperado: Partial<Clipe>): void {
  const lido = (valor: unknown) => (typeof valor === 'number' ? Number(valor.toFixed(3)) : valor);
  // A field that is absent reads as undefined, so a row can demand that a field was removed by
  // expecting undefined.
  const campos = Object.keys(esperado).map((campo) => [campo, lido(real[campo])]);
  assert.deepEqual(Object.fromEntries(campos), esperado);
}

/**
 * The number is the cut in seconds into the clip, followed by what the first and the second half
 * must hold. Points of a ramp stand at seconds of the file, not of the timeline: falling from 1 to
 * 0.5 over 6 s, it has played 3.402 s of the file after 4 s, at speed 0.717. From `entrada` 2 the
 * cut is therefore at 5.402, and in reverse from 8 it is at 4.598. Keyframes are counted from the
 * start of their own half, so a cut at 2 turns 1, 3 and 5 into -1, 1 and 3.
 */
const CORTES: [titulo: string, Partial<Clipe>, rel: number, Partial<Clipe>, Partial<Clipe>][] = [
  [
    'fades and the transition go with their edge, and an open end stays open',
    { entrada: 1, velocidade: 2, fadeEntrada: 1, fadeAudioSaida: 1, transicao: 'fade', _crossfadeAuto: true },
    1,
    { saida: 3, fadeEntrada: 1, fadeAudioSaida: 0, transicao: 'corte', _crossfadeAuto: undefined },
    { inicio: 11, entrada: 3, saida: null, fadeEntrada: 0, fadeAudioSaida: 1, _crossfadeAuto: true },
  ],
  [
    'so do the fade-in of the sound and the fade-out of the picture',
    { saida: 4, fadeAudioEntrada: 1, fadeSaida: 1 },
    2,
    { fadeAudioEntrada: 1, fadeSaida: 0 },
    { fadeAudioEntrada: 0, fadeSaida: 1 },
  ],
  [
    'a fade that is cut goes on in the second half, and each knows how much lies outside',
    { saida: 6, fadeAudioEntrada: 2, fadeSaida: 5 },
    3,
    {
      fadeAudioEntrada: 2,
      fadeSaida: 2,
      _fadesCortados: { fadeSaida: { dentro: 2, antes: 0, depois: 3 } },
    },
    {
      fadeAudioEntrada: 0,
      fadeSaida: 3,
      _fadesCortados: { fadeSaida: { dentro: 3, antes: 2, depois: 0 } },
    },
  ],
  [
    'a ready move goes on in the second half',
    { saida: 8, velocidade: 2, movimento: 'aproximar' },
    1,
    { _parteDoMovimento: { movimento: 'aproximar', de: 0, ate: 0.25 } },
    { _parteDoMovimento: { movimento: 'aproximar', de: 0.25, ate: 1 } },
  ],
  [
    'the speeds of a ramp join at the moment of the file',
    { entrada: 2, saida: 8, envelopeVelocidade: '0:1,6:0.5' },
    4,
    { saida: 5.402, envelopeVelocidade: '0.00:1.000,3.40:0.717' },
    { entrada: 5.402, envelopeVelocidade: '0.00:0.717,2.60:0.500' },
  ],
  [
    'a flat stretch keeps its speed, also at 1× over another constant speed',
    { saida: 9, velocidade: 2, envelopeVelocidade: '0:6,6:6,6:1,9:1' },
    1,
    { envelopeVelocidade: '0.00:6.000,6.00:6.000' },
    { envelopeVelocidade: '', velocidade: 1 },
  ],
  [
    'a reversed clip is cut from its far end, where its ramp begins',
    { entrada: 2, _duracaoArquivo: 8, reverso: true, envelopeVelocidade: '0:1,6:0.5' },
    4,
    { entrada: 4.598, saida: null, envelopeVelocidade: '0.00:1.000,3.40:0.717' },
    { entrada: 2, saida: 4.598, envelopeVelocidade: '0.00:0.717,2.60:0.500' },
  ],
  [
    'a freeze is divided by its length and keeps its frame',
    { entrada: 2, saida: 3, congelar: 5 },
    2,
    { entrada: 2, saida: 3, congelar: 2 },
    { entrada: 2, saida: 3, congelar: 3 },
  ],
  ['so is a photo', { caminho: 'a.png' }, 1, { congelar: 1 }, { congelar: 3 }],
  [
    'each half keeps the keyframe beyond the cut, towards which it moves',
    {
      saida: 6,
      chaves: [
        { ...NEUTRA, t: 1, curva: 'sair' },
        { ...NEUTRA, t: 3, escala: 2 },
        { ...NEUTRA, t: 5 },
      ],
    },
    2,
    {
      chaves: [
        { ...NEUTRA, t: 1, curva: 'sair' },
        { ...NEUTRA, t: 3, escala: 2 },
      ],
    },
    {
      chaves: [
        { ...NEUTRA, t: -1, curva: 'sair' },
        { ...NEUTRA, t: 1, escala: 2 },
        { ...NEUTRA, t: 3 },
      ],
    },
  ],
  [
    'an even movement gets a keyframe at the cut',
    {
      saida: 6,
      chaves: [
        { ...NEUTRA, t: 1, curva: 'linear' },
        { ...NEUTRA, t: 3, escala: 2 },
      ],
    },
    2,
    {
      chaves: [
        { ...NEUTRA, t: 1, curva: 'linear' },
        { ...NEUTRA, t: 3, escala: 2 },
      ],
    },
    {
      chaves: [
        { ...NEUTRA, t: 0, escala: 1.5, curva: 'linear' },
        { ...NEUTRA, t: 1, escala: 2 },
      ],
    },
  ],
  [
    'a half that stands in a zoom has a keyframe at its start',
    {
      saida: 6,
      chaves: [
        { ...NEUTRA, t: 1 },
        { ...NEUTRA, t: 3, escala: 2 },
      ],
    },
    4,
    {
      chaves: [
        { ...NEUTRA, t: 1 },
        { ...NEUTRA, t: 3, escala: 2 },
      ],
    },
    { chaves: [{ ...NEUTRA, t: 0, escala: 2 }] },
  ],
  [
    'a keyframe on the cut is in both halves',
    {
      saida: 6,
      chaves: [
        { ...NEUTRA, t: 0 },
        { ...NEUTRA, t: 2, x: 0.5 },
        { ...NEUTRA, t: 4 },
      ],
    },
    2,
    {
      chaves: [
        { ...NEUTRA, t: 0 },
        { ...NEUTRA, t: 2, x: 0.5 },
      ],
    },
    {
      chaves: [
        { ...NEUTRA, t: 0, x: 0.5 },
        { ...NEUTRA, t: 2 },
      ],
    },
  ],
  [
    'a ready move that the keyframes overrule does not come back where they rest',
    {
      saida: 6,
      movimento: 'aproximar',
      chaves: [
        { ...NEUTRA, t: 3 },
        { ...NEUTRA, t: 5, escala: 2 },
      ],
    },
    2,
    { movimento: 'nenhum', chaves: [{ ...NEUTRA, t: 3 }] },
    { movimento: 'aproximar' },
  ],
];

for (const [titulo, campos, rel, antes, depois] of CORTES)
  test(`dividing: ${titulo}`, () => {
    const primeiro = clipe(campos);
    // The division has to come first: until it has run, `primeiro` is still the whole clip.
    conferir(dividirClipeEm(primeiro, 10 + rel), depois);
    conferir(primeiro, antes);
  });

test('what a cut has left of fades, ramps and moves is saved, and a fade that somebody sets is whole again', () => {
  const movimento = 'afastar';
  const primeiro = clipe({ saida: 6, fadeSaida: 5, envelopeVelocidade: '0:1,6:0.7', movimento });
  // The ramp makes the 6 s of file last about 7.13 s, so the fade of 5 s begins near 2.13 and the
  // cut at 2.3 leaves only a small part of it in the first half.
  dividirClipeEm(primeiro, 12.3);
  // The records of what was cut have to survive both JSON and normalising, or a reopened project
  // would lose the rest of the fade.
  assert.deepEqual(normalizarClipe(JSON.parse(JSON.stringify(primeiro))), primeiro);
  const duracao = fimDoClipe(primeiro) - primeiro.inicio;
  // How far the fade goes on past the end of a clip that has been trimmed to this length.
  const alem = (aparado: number): number => trechoDoFade(primeiro, 'fadeSaida', aparado)!.fim - aparado;
  assert.ok(alem(duracao) > 1);
  // A clip one second shorter has the same part of the fade beyond its end, because a trim at the
  // start doesn't move the end.
  assert.equal(alem(duracao - 1).toFixed(6), alem(duracao).toFixed(6), 'trimmed at its start');
  // With another length in `fadeSaida`, what the cut recorded no longer applies and the fade ends
  // with the clip.
  assert.equal(trechoDoFade({ ...primeiro, fadeSaida: 1 }, 'fadeSaida', duracao)!.fim, duracao);
});

test('second halves share a new group, and neither a key nor a record with their first', () => {
  const ligado = (grupo: string) => clipe({ saida: 4, grupo, _id: 'c1', audio: { graves: 1 } });
  const inteiros = [ligado('g1'), ligado('g1'), ligado('g2')];
  // One `grupos` serves all three divisions. It remembers its answers, which is how picture and
  // sound of `g1` end up together again.
  const grupos = novosGrupos({ trilhas: [] });
  const [imagem, som, outro] = inteiros.map((inteiro) => dividirClipeEm(inteiro, 12, grupos));
  assert.match(String(imagem?.grupo), /^g[0-9a-z]{12,}$/);
  assert.equal(som?.grupo, imagem?.grupo);
  assert.notEqual(outro?.grupo, imagem?.grupo);
  assert.equal(imagem?._id, undefined);
  // This compares identity, not content: with a shared record, a change to the sound of one half
  // would reach the other.
  assert.notEqual(imagem?.audio, inteiros[0]?.audio);
  // Without `grupos` the second half must lose its group, or it would stay linked to the clips of
  // the first.
  assert.equal(dividirClipeEm(ligado('g1'), 12).grupo, undefined);
});

test('a trim may reach past both ends of a ramp', () => {
  // The first 2 s of file pass in 1 s at double speed, the rest at half speed. So second 2 is at 2
  // + 1 × 0.5 = 2.5 of the file, and second 7 at 2 + 6 × 0.5 = 5, past the last point. Before the
  // start the first speed goes on, which puts -1 at -2.
  const rampa = clipe({ saida: 4, envelopeVelocidade: '0:2,2:2,2:0.5,4:0.5' });
  for (const [rel, fonte] of [
    [-1, -2],
    [2, 2.5],
    [7, 5],
  ] as const) {
    assert.equal(percorrido(rampa, rel), fonte);
    assert.equal(tempoDePercorrer(rampa, fonte), rel);
  }
  // The piece from 4 to 8 begins 1 s before the ramp, which starts at 5, and ends 1 s after it.
  // The outer speeds are held flat over both margins.
  assert.equal(envelopeDoPedaco('0:2,2:4', 5, 4, 8), '0.00:2.000,1.00:2.000,3.00:4.000,4.00:4.000');
  assert.equal(envelopeDoPedaco('0:2,2:4', 0, 3), '0.00:4.000,1.00:4.000');
});

/**
 * The clip plays its file from 1 to 9, and 2 to 4 and 6 to 9 stay. At double speed the first piece
 * lasts 1 s, so the second starts at 11. A still of 4 s gives each of the 8 s of file half a
 * second, hence 1 and 1.5. At normal speed the second piece begins 5 s into the clip, so keyframes
 * at 4 and 9 become -1 and 4.
 */
const PEDACOS: [titulo: string, Partial<Clipe>, Partial<Clipe>, Partial<Clipe>][] = [
  [
    'fades stay at the outer edges, and only the first piece stays linked',
    { velocidade: 2, fadeEntrada: 1, fadeAudioSaida: 1, transicao: 'fade', grupo: 'g', _id: 'x' },
    { inicio: 10, entrada: 2, saida: 4, fadeEntrada: 1, fadeAudioSaida: 0, transicao: 'corte', grupo: 'g' },
    { inicio: 11, entrada: 6, saida: 9, fadeEntrada: 0, fadeAudioSaida: 1, transicao: 'corte' },
  ],
  [
    'a reversed clip plays its later stretch first, under the start of its ramp',
    { reverso: true, envelopeVelocidade: '0:2,3:2,4:1' },
    { inicio: 10, entrada: 6, saida: 9, envelopeVelocidade: '0.00:2.000,3.00:2.000' },
    { inicio: 11.5, entrada: 2, saida: 4, envelopeVelocidade: '' },
  ],
  [
    'a still keeps its frame and shares out its time',
    { congelar: 4 },
    { inicio: 10, entrada: 1, congelar: 1 },
    { inicio: 11, entrada: 1, congelar: 1.5 },
  ],
  [
    'a movement goes on through the pieces, by the two keyframes around each',
    {
      chaves: [
        { ...NEUTRA, t: 0, curva: 'entrar' },
        { ...NEUTRA, t: 4, escala: 2 },
        { ...NEUTRA, t: 9, escala: 3 },
      ],
    },
    {
      chaves: [
        { ...NEUTRA, t: -1, curva: 'entrar' },
        { ...NEUTRA, t: 3, escala: 2 },
      ],
    },
    {
      chaves: [
        { ...NEUTRA, t: -1, escala: 2 },
        { ...NEUTRA, t: 4, escala: 3 },
      ],
    },
  ],
  [
    'so does a ready move, by its part in each',
    { saida: 11, movimento: 'panCima' },
    { _parteDoMovimento: { movimento: 'panCima', de: 0.1, ate: 0.3 } },
    { _parteDoMovimento: { movimento: 'panCima', de: 0.5, ate: 0.8 } },
  ],
];

for (const [titulo, campos, primeiro, segundo] of PEDACOS)
  test(`kept stretches: ${titulo}`, () => {
    const trechos = [
      { inicio: 2, fim: 4 },
      { inicio: 6, fim: 9 },
    ];
    const [a, b] = pedacosDoClipe(clipe({ entrada: 1, saida: 9, ...campos }), trechos);
    conferir(a!, primeiro);
    conferir(b!, segundo);
    // The link of the first piece is checked in the row that sets a group; here it is the later
    // piece that must have none.
    assert.deepEqual([a!._id, b!._id, b!.grupo], [undefined, undefined, undefined]);
  });

test('after a change of speed each keyframe stands on the same moment of the file', () => {
  // The keyframes start at 0, 1 and 3, and the last column says where they must end up. From speed
  // 2 to 0.5 each moment of the file comes four times as late, hence 4 and 12. Under the ramp,
  // second 3 of the file stays at 3: 2 s at double speed take 1 s, and 1 s at half speed takes 2.
  // A still has no moments to follow, so its keyframes don't move.
  const casos: [antes: Partial<Clipe>, campos: Parameters<typeof mudarVelocidade>[1], tempos: number[]][] = [
    [{}, { velocidade: 2 }, [0, 0.5, 1.5]],
    [{ velocidade: 2, reverso: true }, { velocidade: 0.5 }, [0, 4, 12]],
    [{}, { envelopeVelocidade: '0:2,2:2,2:0.5,8:0.5' }, [0, 0.5, 3]],
    [{ envelopeVelocidade: '0:2,2:2,2:0.5,8:0.5' }, { envelopeVelocidade: '' }, [0, 2, 3]],
    [{ congelar: 4 }, { velocidade: 2 }, [0, 1, 3]],
  ];
  for (const [antes, campos, tempos] of casos) {
    const mudado = clipe({ saida: 8, ...antes, chaves: [0, 1, 3].map((t) => ({ ...NEUTRA, t })) });
    mudarVelocidade(mudado, campos);
    assert.deepEqual(
      mudado.chaves?.map(({ t }) => Math.round(t * 100) / 100),
      tempos,
      JSON.stringify(campos),
    );
  }
});
