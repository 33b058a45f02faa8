/*
 * Runs removerTrecho on small tracks held in memory, nearly always with the span from 2 s to 4 s.
 * Helpers build one-clip or one-card tracks. The removal changes those tracks in place, so a test
 * keeps its own reference and reads the result back from it, often as a short string of places.
 * Tables of cases pair an input with the layout it must leave.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  type Clipe,
  duracaoNaTimeline,
  normalizarClipe,
  normalizarTexto,
  TRILHA_PADRAO,
  type Trilha,
} from '../../comum/projeto.ts';
import { removerTrecho } from './remocao.ts';

/**
 * `saida` counts seconds of the file, so at speed 2 the clip from 0 to 20 fills only 10 s of
 * timeline. `campos` is spread last and wins over the defaults.
 */
function comClipe(inicio: number, fim: number, campos: Partial<Clipe> = {}): Trilha {
  const clipe = normalizarClipe({ caminho: 'a.mp4', inicio, saida: fim - inicio, ...campos });
  return { ...TRILHA_PADRAO, clipes: [clipe], textos: [] };
}

function comCartela(cartela: object): Trilha {
  return { ...TRILHA_PADRAO, tipo: 'texto', clipes: [], textos: [normalizarTexto(cartela)] };
}

const tirarDe2a4 = (...trilhas: Trilha[]) => removerTrecho({ trilhas }, { inicio: 2, fim: 4 });

/** "2-8@4" stands from 2 s to 8 s, and begins 4 s into its file. */
function lugares({ clipes }: Trilha): string {
  // Drops float noise and trailing zeros. `clipe.inicio` is printed raw, so a start left unrounded
  // fails the comparison.
  const curto = (t: number) => Number(t.toFixed(3));
  return clipes
    .map(
      (clipe) => `${clipe.inicio}-${curto(clipe.inicio + duracaoNaTimeline(clipe))}@${curto(clipe.entrada)}`,
    )
    .join(' ');
}

test('a clip keeps what lies outside the span, without slivers', () => {
  const casos: [Trilha, fica: string, tocados: number][] = [
    [comClipe(0, 10), '0-2@0 2-8@4', 1],
    [comClipe(0, 2), '0-2@0', 0],
    [comClipe(1, 4.03), '1-2@0', 1],
    [comClipe(1.97, 6), '2-4@2.03', 1],
    [comClipe(1.9, 4.1), '1.9-2@0 2-2.1@2.1', 1],
    [comClipe(2.5, 3.5), '', 1],
    [comClipe(4, 5), '2-3@0', 1],
    [comClipe(0, 20, { velocidade: 2 }), '0-2@0 2-8@8', 1],
    [comClipe(0, 10, { reverso: true }), '0-2@8 2-8@0', 1],
    [{ ...comClipe(0, 10), oculta: true }, '0-2@0 2-8@4', 1],
    [{ ...comClipe(3, 10), trancada: true }, '3-10@0', 0],
  ];
  for (const [trilha, fica, clipes] of casos) {
    assert.deepEqual(tirarDe2a4(trilha), { clipes, cartelas: 0 }, fica);
    assert.equal(lugares(trilha), fica);
  }
});

test('a span that ends a hair before a cut, or begins a hair after one, leaves no gap on any track', () => {
  // With a cut at 4.03 the span grows to 2–4.03 for both tracks, so 2.03 s go and each ends at
  // 7.97. The uncut sound has to lose the same time, or it would slip against the picture.
  const casos: [cortes: number[], imagem: string, som: string][] = [
    [[4.03], '0-2@0 2-7.97@0', '0-2@0 2-7.97@4.03'],
    [[4.09], '0-2@0 2-7.91@0', '0-2@0 2-7.91@4.09'],
    [[1.97], '0-1.97@0 1.97-7.97@2.03', '0-1.97@0 1.97-7.97@4'],
  ];
  for (const [cortes, imagem, som] of casos) {
    const bordas = [0, ...cortes, 10];
    const clipes = cortes.concat(10).flatMap((fim, i) => comClipe(bordas[i]!, fim).clipes);
    const trilhas = [{ ...TRILHA_PADRAO, clipes, textos: [] }, comClipe(0, 10)];
    tirarDe2a4(...trilhas);
    assert.deepEqual(trilhas.map(lugares), [imagem, som]);
  }
});

test('music that was laid under the film goes on over the cut, in however many pieces it lies', () => {
  // Music isn't cut at the span: a piece that starts at 3 moves to 2 and keeps its 7 s. In the
  // last case the second piece moves from 4.5 to 2.5, and the first gives up its final 0.5 s to
  // it.
  const casos: [pedacos: [inicio: number, fim: number, entrada: number][], fica: string][] = [
    [[[0, 10, 0]], '0-10@0'],
    [[[3, 10, 0]], '2-9@0'],
    [[[5, 10, 0]], '3-8@0'],
    // As earlier versions have left it where a span was taken out.
    [
      [
        [0, 3, 0],
        [3, 10, 5],
      ],
      '0-3@0 3-10@5',
    ],
    [
      [
        [0, 3, 0],
        [4.5, 10, 5],
      ],
      '0-2.5@0 2.5-8@5',
    ],
  ];
  for (const [pedacos, fica] of casos) {
    const clipes = pedacos.flatMap(([inicio, fim, entrada]) => {
      const saida = entrada + fim - inicio;
      return comClipe(inicio, fim, { entrada, saida, _simplesMusica: true }).clipes;
    });
    const [filme, musica] = [
      comClipe(0, 10),
      { ...TRILHA_PADRAO, tipo: 'audio' as const, clipes, textos: [] },
    ];
    tirarDe2a4({ ...filme, clipes: filme.clipes.map((clipe) => ({ ...clipe, caminho: 'b.mp4' })) }, musica);
    assert.equal(lugares(musica), fica);
  }
});

test('linked pieces after the span share one new group, however often each was cut', () => {
  const g = { grupo: 'g' };
  const trilhas = [
    comClipe(0, 10, g),
    comClipe(3, 10, g),
    comClipe(5, 10, g),
    comClipe(5, 10, { grupo: 'h' }),
  ];
  tirarDe2a4(...trilhas);
  const grupos = trilhas.map(({ clipes }) => clipes.map(({ grupo }) => grupo));
  // The new name is generated, so it is read from the first track's later piece. The third clip
  // was only moved and must still get it, while no clip of `h` was cut, so that group stays.
  const novo = grupos[0]![1];
  assert.ok(novo && novo !== 'g');
  assert.deepEqual(grupos, [['g', novo], [novo], [novo], ['h']]);
});

test('the volume line stays with the sound that it was drawn for, and that of music with the film', () => {
  // On the ramp from 0 to 1 the volume is 0.2 at 2 s and 0.4 at 4 s. Both points land on 2.00,
  // which keeps the later sound at its own level.
  const casos = [
    ['0:1,2:0.5', '0:1,2:0.5'],
    ['0:1,6:1,7:0.2', '0.00:1.000,4.00:1.000,5.00:0.200'],
    ['0:0,10:1', '0.00:0.000,2.00:0.200,2.00:0.400,8.00:1.000'],
    ['2.5:1,3:0.2', '2.00:1.000,2.00:0.200'],
    ['3:0.5', '2.00:0.500'],
  ] as const;
  for (const [envelope, fica] of casos) {
    const trilha = { ...comClipe(0, 10), envelope };
    tirarDe2a4(trilha);
    assert.equal(trilha.envelope, fica);
  }
  const musica = { ...comClipe(0, 10, { _simplesMusica: true }), envelope: '0:1,6:1,7:0.2' };
  tirarDe2a4(musica);
  assert.equal(musica.envelope, '0.00:1.000,4.00:1.000,5.00:0.200');
});

test('a card loses the time that fell inside the span', () => {
  const casos: [de: number, ate: number, fica: string][] = [
    [0, 2, '0-2'],
    [1, 3, '1-2'],
    [1, 6, '1-4'],
    [3, 5, '2-3'],
    [2.5, 4.09, ''],
    [5, 6, '3-4'],
  ];
  for (const [inicio, fim, fica] of casos) {
    const trilha = comCartela({ texto: 'oi', inicio, fim });
    // A card that ends after 2 s counts as touched, even when it is only moved or disappears.
    assert.equal(tirarDe2a4(trilha).cartelas, fim > 2 ? 1 : 0);
    assert.equal(trilha.textos.map((cartela) => `${cartela.inicio}-${cartela.fim}`).join(), fica);
  }
});

test('a caption keeps the words outside the span, and says only those', () => {
  const palavra = (texto: string, de: number, ate: number) => ({ texto, de, ate });
  // Word times count from the card's start: `dois` lies at 2.5–4.01 on the timeline, and the 0.01
  // s left of it is dropped. `três` moves from 4.5 to 2.5, which is 1.5 into a card that starts at
  // 1.
  const palavras = [palavra('um', 0, 1.5), palavra('dois', 1.5, 3.01), palavra('três', 3.5, 4)];
  const atravessa = comCartela({ texto: 'Um, dois, três', inicio: 1, fim: 5, palavras });
  const inteira = comCartela({ texto: 'Oi!', inicio: 3, fim: 5, palavras: [palavra('oi', 1.5, 2)] });
  // Its only word, at 3–4 s, falls inside the span, so the card goes although its own time runs on
  // to 5.
  const muda = comCartela({ texto: 'oi', inicio: 3, fim: 5, palavras: [palavra('oi', 0, 1)] });
  tirarDe2a4(atravessa, inteira, muda);
  const ditos = ({ textos }: Trilha) => textos.map(({ texto, palavras }) => [texto, palavras]);
  assert.deepEqual(ditos(atravessa), [['Um, três', [palavra('um', 0, 1), palavra('três', 1.5, 2)]]]);
  assert.deepEqual(ditos(inteira), [['Oi!', [palavra('oi', 0.5, 1)]]]);
  assert.deepEqual(ditos(muda), []);
});
