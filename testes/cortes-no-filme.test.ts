// Cuts by sound and by speech on films that other tools have worked on: whatever came before, each word that stays
// is heard once, over its own picture, with its own caption.

import assert from 'node:assert/strict';
import { test } from 'node:test';
import { cortarNoFilme } from '../comum/corte-do-filme.ts';
import { normalizarClipe, normalizarTexto, type Trecho, type Trilha } from '../comum/projeto.ts';
import { copiar } from '../comum/registro.ts';
import { normalizar, type Projeto } from '../motor/lib/filme/projeto.ts';
import { trechosLocais } from '../painel/texto/corte.ts';
import { FALA, type Momento, noMomento } from './ouvir-e-ver.ts';

/**
 * Same order as FALA, so one index finds a word in both lists and in the marks of which words are
 * kept.
 */
const TUDO = FALA.map(({ texto }) => texto);

const trilha = (id: string, tipo: Trilha['tipo'], campos: object) => ({ id, tipo, nome: id, ...campos });
/**
 * inicio is a second of the film, entrada and saida are seconds of the recording. In the scenes
 * below they start out aligned, so a word is first heard at the second FALA gives it.
 */
const clipe = (inicio: number, entrada: number, saida: number, campos: object = {}) =>
  normalizarClipe({ caminho: 'fala.mp4', _duracaoArquivo: 12, inicio, entrada, saida, ...campos });
/**
 * A timed word counts from the start of its caption, not of the film, which is why it runs from 0
 * to ate - de.
 */
const legendas = FALA.map(({ texto, de, ate }) =>
  normalizarTexto({
    texto: texto.toUpperCase(),
    inicio: de,
    fim: ate,
    palavras: [{ texto, de: 0, ate: ate - de }],
  }),
);
/** Three words each, and no timed words: as a block caption, or one whose text was typed anew. */
const emBloco = [0, 3, 6, 9].map((i) =>
  normalizarTexto({
    texto: TUDO.slice(i, i + 3)
      .join(' ')
      .toUpperCase(),
    inicio: i + 0.25,
    fim: i + 2.75,
  }),
);
/**
 * Another file than the speech, so queToca does not pick it and a cut in the speech has no words
 * to find in it.
 */
const musica = trilha('m', 'audio', {
  clipes: [{ caminho: 'musica.mp3', inicio: 0, saida: 12, _duracaoArquivo: 60 }],
});
/**
 * The shared grupo ties a sound to its picture, whose own sound is muted so that a word is not
 * heard twice.
 */
const som = (inicio: number, entrada: number, saida: number, grupo: string) =>
  clipe(inicio, entrada, saida, { grupo });
const mudo = (inicio: number, entrada: number, saida: number, grupo: string) =>
  clipe(inicio, entrada, saida, { grupo, mudo: true });

/**
 * The scenes differ in where sound, picture and captions lie, while the speech stays the same. In
 * the third one the picture stops at 5 and its sound at 6, so there a word can be heard with no
 * picture of the speech.
 */
const CENAS: Record<string, object[]> = {
  simples: [
    trilha('v', 'video', { clipes: [clipe(0, 0, 6), clipe(6, 6, 12)] }),
    trilha('t', 'texto', { textos: legendas }),
  ],
  'som separado': [
    trilha('v', 'video', { clipes: [mudo(0, 0, 6, 'g1'), mudo(6, 6, 12, 'g2')] }),
    trilha('a', 'audio', { clipes: [som(0, 0, 6, 'g1'), som(6, 6, 12, 'g2')] }),
    musica,
    trilha('t', 'texto', { textos: legendas }),
  ],
  'som separado que vai além do filme': [
    trilha('v', 'video', { clipes: [mudo(0, 0, 5, 'g1'), mudo(6, 6, 12, 'g2')] }),
    trilha('a', 'audio', { clipes: [som(0, 0, 6, 'g1'), som(6, 6, 12, 'g2')] }),
    trilha('t', 'texto', { textos: legendas }),
  ],
  'legendas em bloco': [
    trilha('v', 'video', { clipes: [clipe(0, 0, 6), clipe(6, 6, 12)] }),
    trilha('t', 'texto', { textos: emBloco }),
  ],
  'legendas corrigidas à mão': [
    trilha('v', 'video', { clipes: [clipe(0, 0, 6), clipe(6, 6, 12)] }),
    trilha('t', 'texto', {
      textos: emBloco.map((cartela) => ({ ...cartela, texto: cartela.texto.replace(/\w$/, '$&S, SIM!') })),
    }),
  ],
  'uma foto atrás': [
    trilha('f', 'video', { clipes: [{ caminho: 'foto.png', inicio: 0, congelar: 12 }] }),
    trilha('v', 'video', { clipes: [clipe(0, 0, 6), clipe(6, 6, 12)] }),
    trilha('t', 'texto', { textos: legendas }),
  ],
  'um pedaço noutra trilha': [
    trilha('v', 'video', { clipes: [clipe(0, 0, 4), clipe(8, 8, 12)] }),
    trilha('w', 'video', { clipes: [clipe(4, 4, 8)] }),
    trilha('t', 'texto', { textos: legendas }),
  ],
};

type Lugar = { trilha: Trilha; clipe: Trilha['clipes'][number] };
/**
 * A command changes the project it is given, and its answer tells the check which words must be
 * gone.
 */
type Comando = (projeto: Projeto, lugar: Lugar) => string[];

/**
 * Times are seconds of the recording, with a tenth of margin on both sides: a word from 1 to 1.5
 * gives 0.9 to 1.6. A word that only touches the limits is left out.
 */
const comSom = (de: number, ate: number): Trecho[] =>
  FALA.filter((palavra) => palavra.ate > de && palavra.de < ate).map(({ de: inicio, ate: fim }) => ({
    inicio: inicio - 0.1,
    fim: fim + 0.1,
  }));

/** Each answers the words that it takes out. */
const COMANDOS: Record<string, Comando> = {
  'cortar pausas'(projeto, { trilha, clipe }) {
    // The pieces handed over are those that stay. They cover the words, so only silence goes and
    // the list of lost words is empty.
    cortarNoFilme(projeto, { trilha, clipe, trechos: comSom(clipe.entrada, clipe.saida!) });
    return [];
  },
  'riscar a segunda palavra'(projeto, { trilha, clipe }) {
    // Positions in FALA of the words that begin inside this clip. After an earlier cut the clip
    // may be shorter, so its second word is looked up anew.
    const ditas = FALA.flatMap(({ de }, i) => (de >= clipe.entrada && de < clipe.saida! ? i : []));
    // One mark for each word of FALA, not just for those in the clip. With fewer than two words in
    // it, ditas[1] is undefined, nothing is struck, and the answer below is empty too.
    const mantidas = FALA.map((_, i) => (i === ditas[1] ? 0 : 1));
    const fala = { palavras: FALA, mantidas };
    cortarNoFilme(projeto, { trilha, clipe, trechos: trechosLocais({ clipe, ...fala }), fala });
    return ditas.slice(1, 2).map((i) => TUDO[i]!);
  },
};

// Seven scenes, four pairs of commands, two pairs of seconds and four pairs of track kinds make
// 224 films.
test('after any two cuts, each word is heard once, over its picture and with its caption', () => {
  // The same clip twice, or one after the other; a film with separated sound is cut by way of either.
  for (const [cena, trilhas] of Object.entries(CENAS))
    for (const comandos of pares(Object.keys(COMANDOS)))
      for (const segundos of [
        [4.5, 3.5],
        [4.5, 10.5],
      ])
        for (const tipos of pares(['video', 'audio'])) {
          // Cuts work on the project in place, so each combination needs a copy of its own;
          // otherwise it would start from the cuts before it.
          const projeto = normalizar({ trilhas: copiar(trilhas) });
          // The order counts: the second clip is looked up only after the first cut, in the
          // project which that cut left. The seconds belong to the recording, so they mean the
          // same speech even when the clips have moved.
          const fora = comandos.flatMap((comando, vez) =>
            COMANDOS[comando]!(projeto, queToca(projeto, segundos[vez]!, tipos[vez]!)),
          );
          conferir(normalizar(projeto), new Set(fora), `${cena}: ${comandos}, ${tipos} em ${segundos}`);
        }
});

/**
 * Ordered pairs, each item with itself included: a and b give aa, ab, ba and bb.
 */
function pares<T>(lista: readonly T[]): [T, T][] {
  return lista.flatMap((um) => lista.map((outro): [T, T] => [um, outro]));
}

/** The clip that plays this second of the speech, on a track of this kind where there is one. */
function queToca({ trilhas }: Projeto, segundo: number, tipo: string): Lugar {
  // The end is exclusive, so a second on the border between two clips belongs to the later one
  // alone.
  const lugares = trilhas.flatMap((trilha) =>
    trilha.clipes
      .filter(
        ({ caminho, entrada, saida }) => caminho === 'fala.mp4' && entrada <= segundo && segundo < saida!,
      )
      .map((clipe) => ({ trilha, clipe })),
  );
  // A scene without separated sound has no speech on an audio track; the first clip found is cut
  // instead.
  return lugares.find((lugar) => lugar.trilha.tipo === tipo) ?? lugares[0]!;
}

function conferir(projeto: Projeto, fora: ReadonlySet<string>, caso: string): void {
  // A sample each hundredth of a second, so an index is a time. Thirteen seconds reach past the
  // twelve of the uncut film and would show anything left after its end.
  const momentos = Array.from({ length: 1300 }, (_, i) => noMomento(projeto, i / 100));
  for (const palavra of TUDO) {
    // The beginning is enough, because a caption corrected by hand has letters added to its last
    // word.
    const escrita = ({ escritas }: Momento): boolean => escritas.some((uma) => uma.startsWith(palavra));
    const quando = momentos.flatMap(({ ouvidas }, i) => (ouvidas.includes(palavra) ? i : []));
    const oQue = `${caso}: "${palavra}" em ${quando}`;
    if (fora.has(palavra)) {
      assert.equal(quando.length, 0, oQue);
      assert.ok(!momentos.some(escrita), `${oQue} ainda se lê`);
      continue;
    }
    // Heard for more than 45 samples, with less than 52 between first and last: a second hearing
    // elsewhere would stretch that span. With no samples the first half fails before the indexes
    // are used.
    assert.ok(quando.length > 45 && quando.at(-1)! - quando[0]! < 52, oQue);
    // A quarter of a second into the word, clear of its edges, where a neighbour or a cut could
    // blur the answer. The assertion above makes sure that this sample exists.
    const meio = momentos[quando[25]!]!;
    assert.deepEqual(meio.ouvidas, [palavra], oQue);
    // A sound may outlast its picture, but never stands under another one.
    assert.equal(meio.imagem ?? palavra, palavra, oQue);
    // What plays at that moment must share one group, so a cut that gave the picture and its sound
    // different ones fails here.
    assert.equal(new Set(meio.grupos).size, 1, `${oQue}: desvinculada`);
    // A block shows three words, and its corrected form adds SIM! as a fourth. More than four
    // would mean that captions overlap.
    assert.ok(escrita(meio) && meio.escritas.length <= 4, `${oQue} com ${meio.escritas}`);
  }
}

test('volume lines close with the cut, and what says or plays something else stays', () => {
  const projeto = normalizar({
    trilhas: [
      trilha('v', 'video', { clipes: [clipe(0, 0, 6), clipe(6, 6, 12)], envelope: '0:1,7:1,7.5:0.2,12:0.2' }),
      { ...musica, envelope: '0:0.3,8:0.3,9:1' },
      trilha('t', 'texto', { textos: [{ texto: 'PROMOÇÃO DE HOJE', inicio: 0.25, fim: 2.75 }] }),
    ],
  });
  const [v, m, t] = projeto.trilhas;
  // Only the first clip, from 0 to 6, is cut, so the points of the volume line after it have to
  // move forward with the second.
  COMANDOS['riscar a segunda palavra']!(projeto, { trilha: v!, clipe: v!.clipes[0]! });
  // The cut takes 1.57 seconds: the points at 7, 7.5 and 12 move to 5.43, 5.93 and 10.43, so the
  // fade still meets the same sound. The music keeps its line and its twelve seconds, and the
  // caption stays because its words are not the speech's.
  assert.deepEqual(
    [v!.envelope, m!.envelope, m!.clipes[0]!.saida, t!.textos.map(({ texto }) => texto)],
    ['5.43:1.000,5.93:0.200,10.43:0.200', '0:0.3,8:0.3,9:1', 12, ['PROMOÇÃO DE HOJE']],
  );
});
