/*
 * Checks how two edits of one project are joined, and how clips without an `_id` get theirs back.
 * Small builders send what goes in and what is expected through the same normalizer, so that whole
 * projects can be compared. For captions, `legendado` lays words over a film and `corrigido` edits
 * such a project in place; the texts of a track are then compared as one string. A join that is
 * refused gives null, which equals none of the expected results.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { apagarCartela } from '../../comum/cartelas.ts';
import { criarNormalizador, type Projeto } from '../../comum/projeto.ts';
import { ditasPara } from '../inspetor/corrigida.ts';
import { juntarProjetos, reconhecerClipes } from './juntar.ts';

/**
 * `campos` comes last and may replace what stands here: `legendado` makes `saida` 5 that way. The
 * `_id` has to stay the same across versions, as the join knows a moved clip by it.
 */
const clipe = (_id: string, inicio: number, campos = {}) => ({
  _id,
  inicio,
  caminho: 'a.mp4',
  saida: 1,
  ...campos,
});
const cartela = (texto: string, inicio = 0, campos = {}) => ({ texto, inicio, fim: inicio + 1, ...campos });

function projeto(
  clipes: object[],
  textos: object[] = [],
  campos: object = {},
  outras: object[] = [],
): Projeto {
  // The order counts: tests below read clips from `trilhas[0]` and cards from `trilhas[1]`, so
  // further tracks go behind these.
  const trilhas = [{ id: 'v', clipes }, { id: 't', tipo: 'texto', textos }, ...outras];
  return criarNormalizador((prefixo) => prefixo).normalizar({ ...campos, trilhas });
}

/** "1 Ana" is written over the second from 1 on, and "2" deletes the next. */
function comEscritas(...escritas: string[]): Projeto {
  const lista = escritas.map((escrita) => {
    const [inicio, texto] = escrita.split(' ');
    // A deletion has no `texto` key at all: "2" splits into one part, and spreading undefined adds
    // nothing, which leaves { inicio: 2, fim: 3 }.
    return { inicio: Number(inicio), fim: Number(inicio) + 1, ...(texto && { texto }) };
  });
  return projeto([], [], { _escritas: { 'a.mp4': lista } });
}

const ab = [clipe('a', 0), clipe('b', 5)];

test('the edits of both sides stay, and where they meet the person has the last word', () => {
  // Shifts of both sides add up: `c` goes from 8 to 7 here and to 6 there, so it ends at 5, and
  // `minha`, 2 behind it, at 7. Among the written words, "Ana" goes because the file's side took
  // it back and the person's left it unchanged, while "Rui" beats the deletion at 5. "Bia", from 4
  // to 5, only touches "Rui" and stays.
  const casos: Record<string, [base: Projeto, minha: Projeto, alheia: Projeto, junto: Projeto]> = {
    'fields of one clip, at any depth': [
      projeto([clipe('a', 0, { cor: {} }), clipe('b', 5)]),
      projeto([clipe('a', 0, { volume: 0.5, cor: { gama: 2 } }), clipe('b', 5)], [], { grao: 0.1 }),
      projeto([clipe('a', 0, { mudo: true, volume: 0.2, cor: { brilho: 1 } }), clipe('b', 5)], [], {
        fps: 60,
      }),
      projeto([clipe('a', 0, { volume: 0.5, mudo: true, cor: { gama: 2, brilho: 1 } }), clipe('b', 5)], [], {
        grao: 0.1,
        fps: 60,
      }),
    ],
    'new, removed and shifted clips': [
      projeto([...ab, clipe('c', 8)]),
      projeto([clipe('b', 4), clipe('c', 7), clipe('minha', 9)]),
      projeto([...ab, clipe('c', 6)], [], {}, [{ id: 'nova', clipes: [clipe('alheia', 10)] }]),
      // A new clip keeps its distance to the one before it.
      projeto([clipe('b', 4), clipe('c', 5), clipe('minha', 7)], [], {}, [
        { id: 'nova', clipes: [clipe('alheia', 10)] },
      ]),
    ],
    'cards that both change': [
      projeto([], [cartela('Oi'), cartela('Tchau', 5)]),
      projeto([], [cartela('Olá'), cartela('Tchau', 5)]),
      projeto([], [cartela('Oi', 0, { cor: '#FF0000' }), cartela('Tchau', 4)]),
      projeto([], [cartela('Olá', 0, { cor: '#FF0000' }), cartela('Tchau', 4)]),
    ],
    'cards that come and go': [
      projeto([], [cartela('Oi'), cartela('Tchau', 5)]),
      projeto([], [cartela('Olá'), cartela('Tchau', 5)]),
      projeto([], [cartela('Oi'), cartela('Título', 2), cartela('Título', 2)]),
      projeto([], [cartela('Olá'), cartela('Título', 2), cartela('Título', 2)]),
    ],
    'what both write over the heard words': [
      comEscritas('0 Oi', '1 Ana', '2'),
      comEscritas('0 Olá', '1 Ana', '2', '5 Rui'),
      comEscritas('0 Ei', '2', '4 Bia', '5'),
      comEscritas('0 Olá', '2', '4 Bia', '5 Rui'),
    ],
  };
  for (const [caso, [base, minha, alheia, junto]] of Object.entries(casos))
    assert.deepEqual(juntarProjetos({ base, minha, alheia }), junto, caso);
});

/**
 * Captions of what a film and its separated sound say from second 1 on, at double speed: a word each fifth of a second, `|`
 * between cards.
 */
function legendado(texto: string, outras: object[] = []): Projeto {
  let agora = 2;
  const textos = texto.split('|').map((daCartela) => {
    const inicio = agora;
    const palavras = daCartela.split(' ').map((uma, i) => {
      // `de` and `ate` count from the start of their own card, so they begin at 0 again in each.
      return { texto: uma, ouvida: uma, de: i / 5, ate: (i + 1) / 5 };
    });
    agora += palavras.length / 5;
    // From timeline to file: the clip starts at 2 and plays from second 1 at double speed, so a
    // card at 2.4 was heard at 1.8.
    const ouvida = { _ouvidaEm: 'a.mp4', _ouvidaAos: 1 + (inicio - 2) * 2 };
    return cartela(daCartela, inicio, { fim: agora, palavras, ...ouvida });
  });
  // Four seconds of the file fill two on the timeline, room for ten words.
  const corte = { entrada: 1, saida: 5, velocidade: 2 };
  const som = { id: 's', tipo: 'audio', clipes: [clipe('s', 2, corte)] };
  return projeto([clipe('a', 2, corte)], textos, {}, [som, ...outras]);
}

/** The same once somebody has typed over the card that says `de`. Without a new text, they have deleted it. */
function corrigido(texto: string, de: string, para?: string): Projeto {
  // Built anew because the card is changed in place; the base of a test comes from a call of its
  // own and keeps the old text.
  const projeto = legendado(texto);
  const trilha = projeto.trilhas.find(({ id }) => id === 't')!;
  // The whole text must match: 'sim' finds the first card of 'sim|não quero sim', not the word
  // within the second.
  const velha = trilha.textos.find((uma) => uma.texto === de)!;
  if (para === undefined) apagarCartela(projeto, trilha, velha);
  else Object.assign(velha, ditasPara(para, { ...velha }, [], projeto), { texto: para });
  return projeto;
}

function textosDe(projeto: Projeto | null, trilha: string): string | undefined {
  // Null or an absent track gives undefined, so the comparison fails instead of this line
  // throwing.
  const { textos } = projeto?.trilhas.find(({ id }) => id === trilha) ?? {};
  return textos?.map(({ texto }) => texto).join('|');
}

test('captions that were made anew say what the person has corrected or deleted meanwhile', () => {
  const galpao = 'alugamos um|galpão em|Santos ontem';
  // Corrections follow the place where the words were heard, not the borders of cards: 'dois
  // galpões em' is spread over two new ones.
  const casos: [velhas: string, de: string, para: string | undefined, novas: string, dizem: string][] = [
    [
      galpao,
      'galpão em',
      'escritório em',
      'alugamos|um|galpão|em|Santos',
      'alugamos|um|escritório|em|Santos',
    ],
    [galpao, 'galpão em', 'dois galpões em', 'alugamos um galpão|em', 'alugamos um dois galpões|em'],
    [galpao, 'galpão em', undefined, 'alugamos|um|galpão|em|Santos', 'alugamos|um|Santos'],
    // One of the new cards says the same as the one that was corrected or deleted, elsewhere.
    ['sim|não quero sim', 'sim', 'claro', 'sim não|quero|sim', 'claro não|quero|sim'],
    ['sim|não quero sim', 'sim', undefined, 'sim não|quero|sim', 'não|quero|sim'],
  ];
  for (const [velhas, de, para, novas, dizem] of casos) {
    const minha = corrigido(velhas, de, para);
    const junto = juntarProjetos({ base: legendado(velhas), minha, alheia: legendado(novas) });
    assert.deepEqual([textosDe(junto, 't'), junto?._escritas], [dizem, minha._escritas]);
  }
});

test('a correction is not written over a translation that came meanwhile', () => {
  const fala = 'alugamos um|galpão em|Santos ontem';
  const ingles = 'we rented|one warehouse|there yesterday';
  // Both languages have two words in each card, so their cards share times and heard places, and
  // only the track tells them apart.
  const traducao = { id: 'en', tipo: 'texto', textos: legendado(ingles).trilhas[1]!.textos };
  const minha = corrigido(fala, 'galpão em', 'escritório em');
  const junto = juntarProjetos({ base: legendado(fala), minha, alheia: legendado(fala, [traducao]) });
  assert.deepEqual(
    [textosDe(junto, 't'), textosDe(junto, 'en')],
    ['alugamos um|escritório em|Santos ontem', ingles],
  );
});

test('a clip that came without an id is still the one that the page knows', () => {
  const semId = (inicio: number, campos = {}) => ({ caminho: 'a.mp4', inicio, saida: 1, ...campos });
  const lido = projeto([semId(0), semId(3, { id: 'c1', volume: 0.5 }), semId(9)]);
  reconhecerClipes(lido, projeto([clipe('a', 0), clipe('b', 5, { id: 'c1' })]));
  // The second is known by its `id`, though it moved from 5 to 3. The third plays the same second
  // as the first, but a known clip is given away once, and none is left.
  assert.deepEqual(
    lido.trilhas[0]!.clipes.map(({ _id }) => _id),
    ['a', 'b', undefined],
  );
});
