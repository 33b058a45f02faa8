/*
 * Checks that agent edits keep picture, sound and captions together, whichever way the film was
 * put together. A case builds a small film, saves it, sends tool calls one after another and reads
 * the saved project back as a line with one entry per second. The scenes change the project in
 * place, and a clip number means a position at the moment of its call, so both scenes and steps
 * depend on their order. The table cases run on each entry of `CENAS` and must give the same line
 * for all of them; the last two tests cover removals on other tracks.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { copiaDoClipe, dividirClipeEm, novosGrupos } from '../../comum/divisao.ts';
import { clipeSoa } from '../../comum/ouvidos.ts';
import {
  type Clipe,
  fimDoClipe,
  type Projeto,
  porInicio,
  tempoNoArquivoComReverso,
} from '../../comum/projeto.ts';
import type { Registro } from '../../comum/registro.ts';
import { arquivoCom, chamar, clipeDe, projetoCom, salvo } from '../../testes/agente.ts';
import type { Ferramenta } from '../ferramenta.ts';
import { ajustarClipe, cortarClipe, removerClipe } from '../ferramentas/clipes.ts';
import { rampaClipe } from '../ferramentas/imagem.ts';

// In a.mp4 the word a0 is said during the first second, a1 during the next, and so on; in b.mp4 b0, b1 …
const FALAS = ['a', 'b'].flatMap((letra, i) =>
  [0, 2].map((s) => ({
    texto: `${letra}${s} ${letra}${s + 1}`,
    inicio: 4 * i + s,
    fim: 4 * i + s + 2,
    palavras: [0, 1].map((p) => ({ texto: `${letra}${s + p}`, de: p, ate: p + 1 })),
  })),
);

/**
 * Changes the project in place, so a later scene sees what an earlier one did.
 */
type Cena = (projeto: Projeto) => void;

/** Two films of four seconds with their captions, made by an agent or in the editor. */
function filmeCom(...cenas: Cena[]): Projeto {
  // The captions name their film by its id: the first letter of "b2 b3" is the id of the second
  // clip, and that caption runs from 4 + 2 = 6 to 8.
  const projeto = projetoCom([
    { clipes: ['a', 'b'].map((id, i) => clipeDe(4 * i, 4, { id, caminho: `/${id}.mp4` })) },
    { textos: FALAS.map((fala) => ({ ...fala, origem: 'legenda', clipe: fala.texto[0] })) },
  ]);
  // Order counts: a split that comes after the sound was separated finds a sound clip to divide as
  // well.
  for (const cena of cenas) cena(projeto);
  return projeto;
}

/**
 * Film and copy share a group, which is what links them for the tools.
 */
const somSeparado: Cena = (projeto) => {
  const filmes = projeto.trilhas[0]!.clipes;
  const clipes = filmes.map((filme) => {
    filme.grupo = novosGrupos(projeto)('');
    return copiaDoClipe(filme);
  });
  // Muted only once the copies exist; done earlier, the copies would be taken from silent films.
  for (const filme of filmes) filme.mudo = true;
  projeto.trilhas.push(...projetoCom([{ id: 'som', tipo: 'audio', clipes }]).trilhas);
};

/** The editor's split at the needle takes linked clips along, its blade cuts a picture alone. */
const dividido =
  (t: number, trilhas?: number): Cena =>
  (projeto) => {
    // Without `trilhas` the slice below takes all tracks and the halves get groups; with 1 it
    // takes the film's track alone and no groups are handed over.
    const grupos = trilhas ? undefined : novosGrupos(projeto);
    for (const { clipes } of projeto.trilhas.slice(0, trilhas)) {
      // Counts on clips that still last four seconds, so it fits a film that was not split before.
      // A cut right on an edge finds nothing.
      const clipe = clipes.find(({ inicio }) => inicio < t && t < inicio + 4);
      if (clipe) clipes.push(dividirClipeEm(clipe, t, grupos));
      // The new half was pushed to the end. Sorted, a split at 3 gives clip 0 for a0 to a2, clip 1
      // for a3 and clip 2 for the film b.
      clipes.sort(porInicio);
    }
  };

/**
 * Separated sound stays in one piece here, under two pictures.
 */
const lamina = (t: number): Cena => dividido(t, 1);

/**
 * These captions know the file they were heard in, but not which clip plays it.
 */
const legendasDoEditor: Cena = ({ trilhas }) => {
  for (const cartela of trilhas[1]!.textos) {
    cartela._ouvidaEm = `/${cartela.texto[0]}.mp4`;
    delete cartela.clipe;
    delete cartela.origem;
  }
};

/**
 * Nothing but text and times is left to tell which film a caption belongs to.
 */
const legendasSemMarca: Cena = ({ trilhas }) => {
  for (const cartela of trilhas[1]!.textos) {
    delete cartela.clipe;
    delete cartela.origem;
  }
};

/** What is seen, heard and read in the middle of each second, or one word where all three are the same. */
function passar({ trilhas }: Projeto): string {
  const clipes = trilhas.flatMap(({ tipo, clipes }) => clipes.map((clipe) => ({ tipo, clipe })));
  // The length comes from the clips alone, so a caption left behind after the last clip would not
  // show.
  const segundos = Math.round(Math.max(...clipes.map(({ clipe }) => fimDoClipe(clipe))));
  return Array.from({ length: segundos }, (_, s) => {
    const t = s + 0.5;
    const tocam = clipes.filter(({ clipe }) => clipe.inicio <= t && t < fimDoClipe(clipe));
    // The file's letter and the whole second being played: 1.5 seconds into `/b.mp4` gives b1. A
    // clip that starts late in its file or runs fast thus shows its real content.
    const dita = ({ clipe }: { clipe: Clipe }): string =>
      clipe.caminho[1]! + Math.floor(tempoNoArquivoComReverso(clipe, t - clipe.inicio));
    // A muted film still counts as seen; whether it is heard is decided separately.
    const visto = tocam.filter(({ tipo }) => tipo === 'video').map(dita);
    const ouvido = tocam.filter(({ clipe }) => clipeSoa(clipe)).map(dita);
    const lido = trilhas
      .flatMap(({ textos }) => textos)
      .flatMap(({ inicio, fim, palavras }) =>
        (palavras ?? []).filter(({ de, ate }) => t < fim && inicio + de <= t && t < inicio + ate),
      )
      .map(({ texto }) => texto);
    // Two pictures at once give "a1+c0". Three equal parts shrink to one word, or to "-" when all
    // are empty; "a0//" is a picture with neither sound nor caption.
    const tudo = [visto, ouvido, lido].map((palavras) => palavras.join('+'));
    return new Set(tudo).size === 1 ? tudo[0] || '-' : tudo.join('/');
  }).join(' ');
}

const CENAS: Record<string, Cena[]> = {
  'captions of an agent': [],
  'captions of the editor': [legendasDoEditor],
  'older captions of the editor': [legendasSemMarca],
  'separated sound': [somSeparado],
  'separated sound, captions of the editor': [somSeparado, legendasDoEditor],
};

/**
 * The arguments lack the project, which is added when the step runs.
 */
type Passo = [ferramenta: Ferramenta, args: Registro];

const TUDO = 'a0 a1 a2 a3 b0 b1 b2 b3';

/**
 * Traced for the removed half: the split at 3 leaves a0 to a2, a3 and b. Removing clip 0 puts a3
 * at 0 and b at 1. The cut at second 2 of the timeline parts b0 from the rest, and removing clip 1
 * leaves "a3 b1 b2 b3".
 */
const EDICOES: [titulo: string, antes: Cena[], passos: Passo[], depois: string][] = [
  [
    'a film is shortened, and the next one removed',
    [],
    [
      [ajustarClipe, { clipe: 0, entrada: 1, saida: 3, fechar: true }],
      [removerClipe, { clipe: 1 }],
    ],
    'a1 a2',
  ],
  [
    'a film is moved, and the one before it removed',
    [],
    [
      [ajustarClipe, { clipe: 1, inicio: 6 }],
      [removerClipe, { clipe: 0, fechar: false }],
    ],
    '- - - - - - b0 b1 b2 b3',
  ],
  [
    'a film is shortened, and the gap closed by a second call',
    [],
    [
      [ajustarClipe, { clipe: 0, saida: 3 }],
      [ajustarClipe, { clipe: 0, saida: 3, fechar: true }],
    ],
    'a0 a1 a2 b0 b1 b2 b3',
  ],
  ['a film runs fast', [], [[rampaClipe, { clipe: 0, modelo: 'hyperlapse' }]], 'a2 b0 b1 b2 b3'],
  [
    'it runs as before again',
    [],
    [
      [rampaClipe, { clipe: 0, modelo: 'hyperlapse' }],
      [rampaClipe, { clipe: 0, desligar: true }],
    ],
    TUDO,
  ],
  [
    'the first half of a split is removed, and a piece of what follows',
    [dividido(3)],
    [
      [removerClipe, { clipe: 0 }],
      [cortarClipe, { clipe: 1, em: 2 }],
      [removerClipe, { clipe: 1 }],
    ],
    'a3 b1 b2 b3',
  ],
  [
    'the half that the blade cut off is removed',
    [lamina(3)],
    [[removerClipe, { clipe: 1 }]],
    'a0 a1 a2 b0 b1 b2 b3',
  ],
  ['the half that it left is removed', [lamina(3)], [[removerClipe, { clipe: 0 }]], 'a3 b0 b1 b2 b3'],
  [
    'two halves dissolve into each other',
    [dividido(3)],
    [[ajustarClipe, { clipe: 0, transicao: 'fade' }]],
    TUDO,
  ],
  [
    'they are cut again, and the first removed',
    [dividido(3)],
    [
      [ajustarClipe, { clipe: 0, transicao: 'fade' }],
      [ajustarClipe, { clipe: 0, transicao: 'corte' }],
      [removerClipe, { clipe: 0 }],
    ],
    'a3 b0 b1 b2 b3',
  ],
];

for (const [titulo, antes, passos, depois] of EDICOES)
  test(`every word is heard once, over its own picture and caption, when ${titulo}`, async () => {
    const vistos: Record<string, string> = {};
    for (const [nome, cenas] of Object.entries(CENAS)) {
      // A fresh film for each scene, since the scenes and the tools change what they get.
      const projeto = await arquivoCom(filmeCom(...cenas, ...antes).trilhas);
      for (const [ferramenta, args] of passos) await chamar(ferramenta, { projeto, ...args });
      vistos[nome] = passar(await salvo(projeto));
    }
    // Compared after the loop, so a failure shows the outcome of every scene side by side.
    assert.deepEqual(vistos, Object.fromEntries(Object.keys(CENAS).map((nome) => [nome, depois])));
  });

// Both captions of the film a go with its sound, but its muted picture keeps its four seconds, so
// b still starts at 4.
test('a film whose separated sound is removed stays in its place, and what follows in step', async () => {
  const projeto = await arquivoCom(filmeCom(somSeparado).trilhas);
  const { aviso } = await chamar(removerClipe, { projeto, trilha: 'som', clipe: 0 });
  assert.match(
    String(aviso),
    /^2 cartela\(s\) de legenda .*o vídeo de que este som foi separado ficou, mudo/,
  );
  assert.equal(passar(await salvo(projeto)), 'a0// a1// a2// a3// b0 b1 b2 b3');
});

// The picture from second 5 closes up to second 1, where the removed one stood. The captions
// belong to the film below and must not make that move with it.
test('what moves on a track of silent pictures leaves the captions of the film below on their words', async () => {
  const cobertura = [1, 5].map((inicio) => clipeDe(inicio, 1, { caminho: '/c.mp4', _canais: 0 }));
  const { trilhas } = projetoCom([{ id: 'cobertura', clipes: cobertura }]);
  const projeto = await arquivoCom([...filmeCom().trilhas, ...trilhas]);
  await chamar(removerClipe, { projeto, trilha: 'cobertura', clipe: 0 });
  assert.equal(passar(await salvo(projeto)), 'a0 a1+c0/a1/a1 a2 a3 b0 b1 b2 b3');
});
