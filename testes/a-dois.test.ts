// An edit of the person that meets one of the Director: what both did stands as if one had followed the other.

import assert from 'node:assert/strict';
import { test } from 'node:test';
import { isDeepStrictEqual } from 'node:util';
import { anotarEscrita, cartelasComEscritas } from '../comum/cartelas.ts';
import { dividirClipeEm, tempoNaTimeline } from '../comum/clipes.ts';
import { cortarNoFilme } from '../comum/cortes.ts';
import { ajustarCrossfades } from '../comum/crossfades.ts';
import {
  type Clipe,
  fimDoClipe,
  normalizarClipe,
  normalizarTexto,
  porInicio,
  type Trilha,
} from '../comum/projeto.ts';
import { copiar, type Registro } from '../comum/registro.ts';
import { repartirRiscos, riscosDe } from '../comum/riscos.ts';
import type { Ferramenta } from '../mcp/ferramenta.ts';
import { ajustarClipe, cortarClipe, removerClipe } from '../mcp/ferramentas/clipes.ts';
import { substituirPorTrechos } from '../mcp/projeto.ts';
import { normalizar, type Projeto, salvar } from '../motor/lib/filme/projeto.ts';
import { darIds } from '../painel/app/projeto.ts';
import { juntarProjetos } from '../painel/arquivo/juntar.ts';
import { comRipple, comRippleDaTomada, removerComRipple } from '../painel/edicao/ripple.ts';
import { arquivoCom, chamar, salvo } from './agente.ts';
import { FALA, noMomento } from './ouvir-e-ver.ts';

/**
 * By default a clip begins on the timeline where it begins in the source and lasts four seconds,
 * so in the untouched film both clocks agree. That is why the source times of FALA can be used
 * directly for the captions below.
 */
const clipe = (_id: string, entrada: number, campos: object = {}) =>
  normalizarClipe({
    _id,
    caminho: 'fala.mp4',
    _duracaoArquivo: 12,
    inicio: entrada,
    entrada,
    saida: entrada + 4,
    ...campos,
  });
/**
 * Starts where the last of the given clips ends, and that list must not be empty, since Math.max
 * of nothing is -Infinity. It lasts one second of the source; the differing entrada values, 2 for
 * the person and 6 for the Director, tell the two new clips apart.
 */
const clipeNovo = (entrada: number, clipes: readonly Clipe[]): Clipe =>
  clipe('', entrada, {
    caminho: 'fala nova.mp4',
    saida: entrada + 1,
    inicio: Math.max(...clipes.map(fimDoClipe)),
  });
/**
 * One card for every two words. The filter keeps the words at even positions and i then counts the
 * cards, so card 1 takes words 2 and 3. FALA needs an even number of words, because the end of a
 * card is read from its second one. Word times count from the start of the card.
 */
const legendas = FALA.filter((_, i) => i % 2 === 0).map(({ de }, i) => {
  const ditas = FALA.slice(i * 2, i * 2 + 2);
  return normalizarTexto({
    texto: ditas.map(({ texto }) => texto.toUpperCase()).join(' '),
    inicio: de,
    fim: ditas[1]!.ate,
    palavras: ditas.map((dita) => ({ ...dita, de: dita.de - de, ate: dita.ate - de })),
    _ouvidaEm: 'fala.mp4',
    _ouvidaAos: de,
  });
});
const texto = {
  id: 't',
  tipo: 'texto',
  textos: [...legendas, normalizarTexto({ texto: 'Título', inicio: 9, fim: 10 })],
};

/**
 * The text track stands last in each scene and the track that is heard just before it; naCartela
 * and "legenda de novo" find them by that position. The sound ids end in the letter of their film
 * clip, which nosClipes relies on, while noClipe matches the film alone.
 */
const CENAS: Record<string, object[]> = {
  simples: [{ id: 'v', clipes: [clipe('a', 0), clipe('b', 4), clipe('c', 8)] }, texto],
  'som separado': [
    { id: 'v', clipes: ['a', 'b', 'c'].map((id, i) => clipe(id, i * 4, { mudo: true, grupo: `g${id}` })) },
    {
      id: 's',
      tipo: 'audio',
      clipes: ['a', 'b', 'c'].map((id, i) => clipe(`som ${id}`, i * 4, { grupo: `g${id}` })),
    },
    texto,
  ],
};

/** Does nothing where the clip or the card is gone. */
type Edicao = (projeto: Projeto) => Projeto | Promise<Projeto>;

/**
 * Changes the project in place and returns the same object, so the caller has to pass a copy. A
 * missing clip is no error, because the edit that ran before may have removed it.
 */
const noClipe =
  (id: string, mudar: (trilha: Trilha, clipe: Clipe, projeto: Projeto) => void): Edicao =>
  (projeto) => {
    const trilha = projeto.trilhas.find(({ clipes }) => clipes.some(({ _id }) => _id === id));
    if (trilha) mudar(trilha, trilha.clipes.find(({ _id }) => _id === id)!, projeto);
    return projeto;
  };
/** On the page, a film and its separated sound are selected together. */
const nosClipes =
  (id: string, mudar: (trilha: Trilha, clipe: Clipe) => void): Edicao =>
  (projeto) => {
    // The filter makes a new array for each track, so the change may take clips out of the track
    // without upsetting the loop.
    for (const trilha of projeto.trilhas)
      for (const clipe of trilha.clipes.filter(({ _id }) => _id?.endsWith(id))) mudar(trilha, clipe);
    return projeto;
  };
const naCartela =
  (dita: string, mudar: (trilha: Trilha, indice: number, projeto: Projeto) => void): Edicao =>
  (projeto) => {
    const trilha = projeto.trilhas.at(-1)!;
    const indice = trilha.textos.findIndex((cartela) => cartela.texto.startsWith(dita));
    if (indice >= 0) mudar(trilha, indice, projeto);
    return projeto;
  };
/**
 * Runs a tool of the Director by way of a file: the project is saved, the tool is called on it,
 * and the result is what the file then holds, not the object that was passed in.
 */
const ferramenta =
  (usada: Ferramenta, id: string, args: Registro = {}): Edicao =>
  async (projeto) => {
    const trilha = projeto.trilhas.find(({ clipes }) => clipes.some(({ _id }) => _id === id));
    if (!trilha) return projeto;
    const arquivo = await arquivoCom([]);
    await salvar(projeto, arquivo);
    // The tool takes a clip by its position, which an earlier edit may have shifted, so it is
    // looked up anew from the id.
    const indice = trilha.clipes.findIndex(({ _id }) => _id === id);
    await chamar(usada, { projeto: arquivo, trilha: trilha.id, clipe: indice, ...args });
    return salvo(arquivo);
  };
/**
 * The stretches to keep, in source time: each word that lies wholly inside the clip, with a tenth
 * of a second on either side. A word from 4.5 to 5 gives 4.4 to 5.1.
 */
const semPausas = ({ entrada, saida }: Clipe) =>
  FALA.filter(({ de, ate }) => de >= entrada && ate <= saida!).map(({ de, ate }) => ({
    inicio: de - 0.1,
    fim: ate + 0.1,
  }));

const DA_PESSOA: Record<string, Edicao> = {
  'divide B': noClipe('b', (_, { inicio }, projeto) => {
    // The middle of B in the untouched film, 6 seconds in. Film and sound are both cut there, and
    // the second halves both get the group "gb2", so they stay paired with each other.
    const t = inicio + 2;
    for (const trilha of projeto.trilhas)
      for (const um of trilha.clipes.filter((c) => c.inicio < t && t < fimDoClipe(c)))
        trilha.clipes.splice(
          trilha.clipes.indexOf(um) + 1,
          0,
          dividirClipeEm(um, t, (grupo) => `${grupo}2`),
        );
  }),
  'remove A': nosClipes('a', (trilha, a) => removerComRipple(trilha, [a])),
  'apara o fim de B': nosClipes('b', (trilha, b) =>
    comRipple(trilha, () => {
      b.saida = 7;
    }),
  ),
  'acelera A no modo Simples': noClipe('a', (trilha, a, projeto) =>
    comRippleDaTomada(projeto, { trilha, clipes: [a] }, (um) => {
      um.velocidade = 2;
    }),
  ),
  'corta as pausas de B': noClipe('b', (trilha, b, projeto) => {
    cortarNoFilme(projeto, { trilha, clipe: b, trechos: semPausas(b) });
  }),
  'risca uma palavra de B': noClipe('b', ({ clipes }, b) => {
    // Zero strikes a word; here, those that begin between 5 and 6 seconds of the source.
    const mantidas = FALA.map(({ de }) => (de > 5 && de < 6 ? 0 : 1));
    repartirRiscos(riscosDe({ palavras: FALA, mantidas }), [b, ...clipes.filter((um) => um !== b)]);
  }),
  'baixa o volume de B': noClipe('b', (_, b) => {
    b.volume = 0.5;
  }),
  'corrige uma legenda de C': naCartela('INGÁ', ({ textos }, i, projeto) => {
    // The copy has to be taken before the card changes, since anotarEscrita is given the card as
    // it was and as it is.
    const antes = copiar(textos[i]!);
    textos[i]!.texto = 'INGÁS JACA';
    textos[i]!.palavras![0]!.texto = 'ingás';
    anotarEscrita(projeto, antes, textos[i]);
  }),
  'tira uma legenda de B': naCartela('GOIABA', ({ textos }, i) => {
    textos.splice(i, 1);
  }),
  'arrasta C para depois': nosClipes('c', (_, c) => {
    c.inicio += 1;
  }),
  'passa C por cima de B': nosClipes('c', (trilha, c) => {
    // C starts at 8 in the untouched film and now at 7.5, so it overlaps the last half second of
    // B.
    c.inicio -= 0.5;
    ajustarCrossfades(trilha);
  }),
  'põe um clipe no fim': (projeto) => {
    const { clipes } = projeto.trilhas[0]!;
    clipes.push(clipeNovo(2, clipes));
    return projeto;
  },
  'troca B e C': (projeto) => {
    for (const { clipes } of projeto.trilhas) {
      // Pieces of a cut clip still count as part of it: an entrada of 5.3 rounds down to 4, which
      // is B. The path keeps the added clips out, since an entrada of 2 or 6 would pass for A or
      // B.
      const de = (entrada: number): Clipe[] =>
        clipes.filter((um) => um.caminho === 'fala.mp4' && Math.floor(um.entrada / 4) * 4 === entrada);
      const trocados = [...de(8), ...de(4)];
      // The pieces are laid end to end from the earliest start among them, so gaps between them
      // close. A track without such clips gives Infinity here, but then the loop has nothing to
      // place.
      let fim = Math.min(...trocados.map(({ inicio }) => inicio));
      for (const um of trocados) {
        um.inicio = fim;
        fim = fimDoClipe(um);
      }
      clipes.sort(porInicio);
    }
    return projeto;
  },
  'move o título': naCartela('Título', ({ textos }, i) => {
    textos[i]!.inicio += 1;
    textos[i]!.fim += 1;
  }),
  'escreve um título sobre C': (projeto) => {
    const c = projeto.trilhas[0]!.clipes.find(({ _id }) => _id === 'c')!;
    const inicio = c.inicio + 2;
    projeto.trilhas.at(-1)!.textos.push(normalizarTexto({ texto: 'Fim', inicio, fim: inicio + 1 }));
    return projeto;
  },
};

const DO_DIRETOR: Record<string, Edicao> = {
  'remove A': ferramenta(removerClipe, 'a'),
  'remove B': ferramenta(removerClipe, 'b'),
  'divide C': (projeto) =>
    ferramenta(cortarClipe, 'c', {
      em: projeto.trilhas[0]!.clipes.find(({ _id }) => _id === 'c')!.inicio + 2,
    })(projeto),
  'apara A': ferramenta(ajustarClipe, 'a', { entrada: 2, fechar: true }),
  'acelera B': ferramenta(ajustarClipe, 'b', { velocidade: 2, fechar: true }),
  'corta as pausas de A': noClipe('a', (trilha, a, projeto) => {
    substituirPorTrechos(projeto, [{ trilha, clipe: a, trechos: semPausas(a) }]);
  }),
  'corta as pausas de B': noClipe('b', (trilha, b, projeto) => {
    substituirPorTrechos(projeto, [{ trilha, clipe: b, trechos: semPausas(b) }]);
  }),
  'filtra B': ferramenta(ajustarClipe, 'b', { filtro: 'pb' }),
  'põe um clipe no fim': (projeto) => {
    const { clipes } = projeto.trilhas[0]!;
    clipes.push(clipeNovo(6, clipes));
    return projeto;
  },
  'legenda de novo': (projeto) => {
    // The track before the captions is the film in the simple scene and the separated sound in the
    // other.
    const [ouvida, escrita] = projeto.trilhas.slice(-2) as [Trilha, Trilha];
    const umaACada = FALA.map(({ texto, de, ate }) => {
      return {
        texto: texto.toUpperCase(),
        inicio: de,
        fim: ate,
        palavras: [{ texto, de: 0, ate: ate - de }],
      };
    });
    const ditas = cartelasComEscritas(umaACada, projeto._escritas?.['fala.mp4']);
    // Cards are made in source time, then placed through each clip that holds them whole. Words
    // that were cut away therefore get no card, and a moved or faster clip carries its cards
    // along.
    const novas = ouvida.clipes.flatMap((um) =>
      ditas
        .filter(({ inicio, fim }) => inicio >= um.entrada && fim <= um.saida!)
        .map((dita) => {
          const [inicio, fim] = [tempoNaTimeline(um, dita.inicio), tempoNaTimeline(um, dita.fim)];
          // Each card has a single word, so the word ends with the card. Its source length would
          // be wrong in a clip whose speed has changed.
          const palavras = dita.palavras.map((palavra) => ({ ...palavra, ate: fim - inicio }));
          const daFala = { _ouvidaEm: 'fala.mp4', _ouvidaAos: dita.inicio, ritmo: 'rajada' };
          return normalizarTexto({ texto: dita.texto, inicio, fim, palavras, ...daFala });
        }),
    );
    // Cards without timed words, such as the titles, are kept; the timed captions are replaced.
    escrita.textos = [...escrita.textos.filter(({ palavras }) => !palavras), ...novas];
    return projeto;
  },
  'pinta as legendas': (projeto) => {
    // Paints only the cards present now. A title that the person writes afterwards keeps its own
    // colour, so the two orders give different films, and either is accepted.
    for (const cartela of projeto.trilhas.at(-1)!.textos) cartela.cor = '#FF0000';
    return projeto;
  },
};

/** What is seen, heard and read at each moment, and how; at the end, what each clip has struck. */
function passar(projeto: Projeto): string[] {
  const riscos = projeto.trilhas.flatMap(({ clipes }) => clipes.map(({ textoCortado }) => textoCortado));
  // Sixty samples, a quarter of a second apart, from 0.06 to 14.81. The offset keeps them off the
  // whole and half seconds where many clips begin and end.
  const momentos = Array.from({ length: 60 }, (_, i) => {
    const t = i / 4 + 0.06;
    const { vistas, ouvidas, escritas } = noMomento(projeto, t);
    const clipes = projeto.trilhas.flatMap((trilha) =>
      trilha.clipes.filter((um) => um.inicio <= t && t < fimDoClipe(um)),
    );
    const cartelas = projeto.trilhas.flatMap((trilha) =>
      trilha.textos.filter((uma) => uma.inicio <= t && t < uma.fim),
    );
    // Colours are sorted so that the order of the cards in a track makes no difference.
    return JSON.stringify([
      ...[vistas, ouvidas, escritas],
      clipes.map(({ volume, filtro }) => `${volume} ${filtro}`),
      cartelas.map(({ cor }) => cor).sort(),
    ]);
  });
  return [...momentos, JSON.stringify(riscos)];
}

/** Here neither edit can follow the other, and the person decides. */
const RETIDAS = [
  'divide B × acelera B',
  'divide B × corta as pausas de B',
  'remove A × apara A',
  'remove A × corta as pausas de A',
  'apara o fim de B × acelera B',
  'apara o fim de B × corta as pausas de B',
  'acelera A no modo Simples × apara A',
  'acelera A no modo Simples × corta as pausas de A',
  'corta as pausas de B × acelera B',
  'arrasta C para depois × remove B',
  'passa C por cima de B × remove B',
  'passa C por cima de B × acelera B',
  'passa C por cima de B × corta as pausas de B',
];

for (const [cena, trilhas] of Object.entries(CENAS))
  test(`${cena}: an edit of the person and one of the Director stand as if one had followed the other`, async () => {
    const base = normalizar({ trilhas: copiar(trilhas) });
    // Each edit gets a copy, because edits write in place and base is shared by all the cases. New
    // ids are given only after the last edit.
    const depoisDe = async (...edicoes: Edicao[]): Promise<Projeto> => {
      let projeto = base;
      for (const edicao of edicoes) projeto = normalizar(await edicao(copiar(projeto)));
      darIds(projeto);
      return projeto;
    };
    // The person's edits vary slowest. RETIDAS is compared in this order, so a new edit in either
    // table may need its rows placed accordingly.
    const casos = Object.entries(DA_PESSOA).flatMap(([dela, daPessoa]) =>
      Object.entries(DO_DIRETOR).map(([dele, doDiretor]) => ({
        caso: `${dela} × ${dele}`,
        daPessoa,
        doDiretor,
      })),
    );
    const juntos = await Promise.all(
      casos.map(async ({ caso, daPessoa, doDiretor }) => {
        const [minha, alheia] = [await depoisDe(daPessoa), await depoisDe(doDiretor)];
        const junto = juntarProjetos({ base, minha, alheia });
        const emOrdem = [await depoisDe(daPessoa, doDiretor), await depoisDe(doDiretor, daPessoa)];
        return { caso, junto: junto && passar(junto), emOrdem: emOrdem.map(passar) };
      }),
    );
    // A joined film may match either order. If it matches neither, the assertion against the first
    // order fails and names the case.
    for (const { caso, junto, emOrdem } of juntos)
      if (junto && !emOrdem.some((um) => isDeepStrictEqual(um, junto)))
        assert.deepEqual(junto, emOrdem[0], caso);
    // The list must match exactly in both scenes: a pair that is newly withheld fails, and so does
    // one that can now be joined.
    assert.deepEqual(
      juntos.flatMap(({ caso, junto }) => (junto ? [] : caso)),
      RETIDAS,
    );
  });
