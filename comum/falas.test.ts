/*
 * Checks which recognised words count as said in a film whose tracks overlap, and which clips
 * count as voices. FALAS stands in for the recognised words of each file, with a loudness for each
 * word. filme turns short descriptions into full tracks, and dito writes what ditasDe returns as
 * one line of text, so a case compares a whole conversation at once. clipesQueFalam is checked on
 * the same words, but answers for whole clips.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { dizer } from '../testes/palavras.ts';
import type { PalavraFalada } from './api.ts';
import { clipesQueFalam, ditasDe } from './falas.ts';
import { arredondar } from './numeros.ts';
import { normalizarClipe, TRILHA_PADRAO, type Trilha } from './projeto.ts';

/**
 * Keyed by the clips' caminho, with times in seconds of the file. A microphone that hears somebody
 * else's speech mostly gets slightly wrong words, such as 'bom tia ente' for 'bom dia gente', so
 * the expected text shows whose recording was taken.
 */
const FALAS = new Map<string, PalavraFalada[]>(
  Object.entries({
    voz: [...falar('bom dia gente', 1), ...falar('hoje tem bolo', 6)],
    canção: falar('lá vem o sol e lá vai o mar e o rio também', 0, -24),
    caindo: [...falar('bom dia', 1), ...falar('minha gente', 2, -38), ...falar('hoje tem bolo', 6)],
    // Too far from whoever speaks to be heard well.
    longe: [...falar('bom tia ente', 1.1, -35), ...falar('hoje em bolo', 6.1, -35)],
    // The microphone of the other speaker hears them both.
    outro: [
      ...falar('dom tia ente', 1.1, -35),
      ...falar('que bom', 4, -19),
      ...falar('hoje em bolo', 6.1, -35),
    ],
    // Each of two microphones hears the other speaker, too.
    pergunta: [...falar('e o que você faz', 1), ...falar('eu caço', 6, -27)],
    resposta: [...falar('é que você faz', 1, -27), ...falar('eu asso pão', 6)],
    // A quick answer, which the first doesn't hear.
    perguntas: [...falar('já vendeu algum', 1), ...falar('e foi caro', 3)],
    sim: [...falar('já vendeu algum', 1, -40), ...falar('sim', 2.5), ...falar('e foi caro', 3, -40)],
    // The end of her sentence is as quiet as his, which follows at once.
    ela: [...falar('eu faço', 1), ...falar('pão', 2, -27), ...falar('e eu como', 2.5, -32)],
    ele: [...falar('eu passo', 1, -32), ...falar('chão', 2, -39), ...falar('e eu como tudo', 2.5)],
    // He speaks more softly, and answers at once.
    alta: [...falar('o que você faz', 1), ...falar('eu caço cão', 3, -38), ...falar('e dá dinheiro', 5)],
    baixo: [...falar('o que nós faz', 1, -34), ...falar('eu asso pão', 3, -31), ...falar('e dá', 5, -34)],
    // They sit close together.
    perto: [...falar('o que faz', 1), ...falar('eu caço', 4, -26), ...falar('que bom', 6.5)],
    junto: [...falar('o que faz', 1, -26), ...falar('eu asso pão', 4), ...falar('que bom', 6.5, -26)],
  }),
);

/**
 * Words start half a second apart, so 'bom dia gente' from 1 has its words at 1, 1.5 and 2. All
 * words of one call share one level; a file whose loudness changes is put together from several
 * calls.
 */
function falar(texto: string, de: number, nivel = -20): PalavraFalada[] {
  return dizer(texto, de, 0.5, 0.4).map((dita) => ({ ...dita, nivel }));
}

type Pista = Partial<Omit<Trilha, 'clipes'>> & { clipes: object[] };

function filme(pistas: readonly Pista[]): { trilhas: Trilha[] } {
  // Clips are 9 seconds long unless the case says otherwise, which holds every word of FALAS. The
  // clips come last so that the normalised ones replace the loose ones that the spread brings in.
  const trilhas = pistas.map(
    (pista): Trilha => ({
      ...TRILHA_PADRAO,
      ...pista,
      clipes: pista.clipes.map((clipe) => normalizarClipe({ saida: 9, _duracaoArquivo: 9, ...clipe })),
    }),
  );
  return { trilhas };
}

/** What the film says, with the second of each phrase's first word. */
function dito(...trilhas: Pista[]): string {
  // The tracks' words must be in time order before the gaps between neighbours mean anything.
  const ditas = ditasDe(filme(trilhas), FALAS).sort((a, b) => a.inicio - b.inicio);
  // A gap over 0.6 seconds between two starts opens a phrase; words of one phrase lie 0.5 apart
  // and get no time. The -9 gives the first word its time even at second 0.
  return ditas
    .map(({ palavra, inicio }, i) =>
      inicio - (ditas[i - 1]?.inicio ?? -9) > 0.6
        ? `${arredondar(inicio, 1)}: ${palavra.texto}`
        : palavra.texto,
    )
    .join(' ');
}

test('of what is said at the same time, the louder counts, and nothing that nobody hears', () => {
  const voz = { clipes: [{ caminho: 'voz' }] };
  // The second argument sets fields of the track, such as volume or solo, and the first those of
  // its clip.
  const som = (clipe: object, trilha: object = {}) => ({
    tipo: 'audio' as const,
    ...trilha,
    clipes: [clipe],
  });
  const INTEIRA = '1: bom dia gente 6: hoje tem bolo';
  // The song's words run without a pause from 0 to 6, so they also fill the silence between the
  // voice's two phrases, where being louder at the moment would let them in.
  const LETRA = '0: lá vem o sol e lá vai o mar e o rio também';
  // The level as played can't decide alone. At volume 0.4, about 8 dB down, the song stands near
  // -32 and still yields to a voice at -38. At volume 0.2 the answer in 'junto' falls from -20 to
  // -34, below the -26 at which 'perto' hears it, and yet its words are the ones expected. In the
  // cut conversation the answer at second 6 of its file moves to 3.5, half a second after 'faz',
  // so it gets no time of its own.
  const casos: [string, Parameters<typeof dito>, string][] = [
    ['a song under a voice, also while the voice pauses', [voz, som({ caminho: 'canção' })], INTEIRA],
    [
      'a voice that drops over a song',
      [{ clipes: [{ caminho: 'caindo' }] }, som({ caminho: 'canção' }, { volume: 0.4 })],
      '1: bom dia minha gente 6: hoje tem bolo',
    ],
    ['a song alone', [{ clipes: [{ caminho: 'voz', mudo: true }] }, som({ caminho: 'canção' })], LETRA],
    ['the music of the recipe', [som({ caminho: 'canção', _simplesMusica: true })], ''],
    ['two microphones', [voz, som({ caminho: 'outro' })], '1: bom dia gente 4: que bom 6: hoje tem bolo'],
    [
      'the second one turned up',
      [voz, som({ caminho: 'outro' }, { volume: 2 })],
      '1: bom dia gente 4: que bom 6: hoje tem bolo',
    ],
    [
      'another track alone',
      [voz, som({ caminho: 'outro' }, { solo: true })],
      '1.1: dom tia ente 4: que bom 6.1: hoje em bolo',
    ],
    ['a line at nothing', [som({ caminho: 'voz' }, { envelope: '5:1,5.1:0' })], '1: bom dia gente'],
    [
      'a copy',
      [
        {
          clipes: [
            { caminho: 'voz', saida: 3 },
            { caminho: 'voz', inicio: 3, saida: 3 },
          ],
        },
      ],
      '1: bom dia gente 4: bom dia gente',
    ],
    [
      'one word between two questions',
      [som({ caminho: 'perguntas' }), som({ caminho: 'sim' })],
      '1: já vendeu algum sim e foi caro',
    ],
    [
      'an answer that both microphones hear well',
      [som({ caminho: 'perto' }), som({ caminho: 'junto' })],
      '1: o que faz 4: eu asso pão 6.5: que bom',
    ],
    [
      'a sentence that falls to the loudness of an echo',
      [som({ caminho: 'ela' }), som({ caminho: 'ele' })],
      '1: eu faço pão e eu como tudo',
    ],
    [
      'a soft answer beside a loud question',
      [som({ caminho: 'alta' }), som({ caminho: 'baixo' })],
      '1: o que você faz eu asso pão 5: e dá dinheiro',
    ],
    [
      'an answer whose recorder is set 14 dB lower than the other one',
      [som({ caminho: 'perto' }), som({ caminho: 'junto' }, { volume: 0.2 })],
      '1: o que faz 4: eu asso pão 6.5: que bom',
    ],
    [
      'a short answer, from which the pause before it was cut',
      ['pergunta', 'resposta'].map((caminho) => ({
        clipes: [
          { caminho, saida: 3.5 },
          { caminho, inicio: 3.5, entrada: 6 },
        ],
      })),
      '1: e o que você faz eu asso pão',
    ],
    [
      'a separated sound with a trim of its own',
      [
        { clipes: [{ caminho: 'voz', mudo: true, grupo: 'g' }] },
        som({ caminho: 'voz', entrada: 1.4, inicio: 1.4, grupo: 'g' }),
      ],
      '1.5: dia gente 6: hoje tem bolo',
    ],
  ];
  for (const [caso, trilhas, esperado] of casos) assert.equal(dito(...trilhas), esperado, caso);
});

// Being a voice doesn't depend on winning a moment: 'longe' is 15 dB below 'voz' whenever it
// speaks, and still counts.
test('every microphone and narration is a voice, and a song is none', () => {
  const som = (caminho: string, inicio = 0): Pista => ({ tipo: 'audio', clipes: [{ caminho, inicio }] });
  // The file 'voz' lies here twice, the second time from 9, where the other clips end. The answer
  // is given by clip and not by file, so both are expected.
  const pistas = [som('voz'), som('longe'), som('outro'), som('canção'), som('voz', 9)];
  const falam = [...clipesQueFalam(filme(pistas), FALAS)].map(
    ({ caminho, inicio }) => `${caminho} ${inicio}`,
  );
  assert.deepEqual(falam, ['voz 0', 'longe 0', 'outro 0', 'voz 9']);
});
