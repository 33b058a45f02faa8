// "Fazer tudo", some edits on all screens, and "Fazer tudo" again. QUOBRIN_SEQUENCIAS asks for so many new films, and
// QUOBRIN_SEMENTE plays the one of that seed.

import assert from 'node:assert/strict';
import { test } from 'node:test';
import { cartelasNosPedacos, ditasNoTempo, emBloco, levarDeixadas } from '../comum/cartelas.ts';
import { dividirClipeEm, mudarVelocidade, trechoNaTimeline, vaosEntre } from '../comum/clipes.ts';
import { cortarVariosNoFilme } from '../comum/cortes.ts';
import { arquivosOuvidos } from '../comum/falas.ts';
import { noMesmoLugar } from '../comum/legendas.ts';
import { arredondar } from '../comum/numeros.ts';
import { palavrasDe } from '../comum/palavras.ts';
import {
  type Cartela,
  type Clipe,
  emComum,
  emVolta,
  fimDaImagem,
  fimNoArquivo,
  normalizarClipe,
  type PalavraCronometrada,
  type Trecho,
  type Trilha,
  trechoDoClipe,
} from '../comum/projeto.ts';
import type { SilencioPorArquivo } from '../comum/silencio.ts';
import { normalizar, type Projeto } from '../motor/lib/filme/projeto.ts';
import { APP } from '../painel/app/estado.ts';
import { apararTomada, comRipple, removerComRipple, removerComTudo } from '../painel/edicao/ripple.ts';
import { juncoesDe, porTransicao } from '../painel/galerias/juncoes.ts';
import { legendasQueFaltam } from '../painel/simples/legendas.ts';
import { cortesDeTexto } from '../painel/texto/corte.ts';
import { apararClipe } from '../painel/timeline/arrastos/aparo.ts';
import { pegarJuntos } from '../painel/timeline/arrastos/juntos.ts';
import { TL } from '../painel/timeline/estado.ts';
import { removerTrecho } from '../painel/trecho/remocao.ts';
import { type Acaso, criarAcaso, sementes } from './acaso.ts';
import { levarEVoltar } from './comandos.ts';
import { porNoFilme } from './comandos-de-legenda.ts';

const SEMPRE = 200;

/** Seconds by which a word may be read too early or too late. */
const JUNTO = 0.2;
/** Seconds by which a second reading of a file places its words elsewhere. */
const OUTRA_LEITURA = 0.06;
/** Seconds for which nobody sees two captions at once, or hears two words. */
const RELANCE = 0.1;

/**
 * The test's knowledge of the film beside the film itself. `projeto` is replaced after each edit,
 * while `falas` stays as made and is the measure for what should be read.
 */
type Filme = {
  projeto: Projeto;
  /**
   * By path of the file, with times in seconds of that file, whatever the clips play of it.
   */
  falas: ReadonlyMap<string, PalavraCronometrada[]>;
  /** For each word that the film or a caption still has: the colour that somebody gave it, and the seconds by which a hand moved it. */
  feitas: Map<string, { cor?: string; atraso: number }>;
};
/**
 * Changes the film in place. Chance may come only from `acaso`, or a seed would no longer play the
 * same film again.
 */
type Edicao = (filme: Filme, video: Trilha, acaso: Acaso) => void;

/**
 * The edits are drawn by their position among the keys, so adding, removing or reordering one
 * changes what a given seed plays.
 */
const EDICOES: Record<string, Edicao> = {
  'trim in the studio'(_, video, acaso) {
    // `aparar` only works out the new fields. They are written inside the callback, so that
    // `comRipple` sees the track both before and after the change.
    const [clipe, campos] = aparar(video, acaso);
    comRipple(video, () => Object.assign(clipe, campos));
  },
  'delete in the studio what lies between two blades'(_, video, acaso) {
    const clipe = um(video.clipes, acaso);
    const { inicio, fim } = trechoDoClipe(clipe);
    // The first blade falls at 20 to 50% of the clip, the second at 20 to 60% of what is left.
    // With 0.5 drawn twice, a clip from 0 to 10 is cut at 3.5 and at 6.1, and the part between
    // them goes.
    const de = inicio + (fim - inicio) * (0.2 + acaso() * 0.3);
    const meio = dividirClipeEm(clipe, de, String);
    const resto = dividirClipeEm(meio, de + (fim - de) * (0.2 + acaso() * 0.4), String);
    video.clipes.push(meio, resto);
    removerComRipple(video, [meio]);
  },
  'delete in the studio': (_, video, acaso) => removerComRipple(video, [um(video.clipes, acaso)]),
  'change the speed in the studio'(_, video, acaso) {
    const clipe = um(video.clipes, acaso);
    comRipple(video, () => mudarVelocidade(clipe, { velocidade: um([0.8, 1.25, 1.5], acaso) }));
  },
  'trim in "Simples"'({ projeto }, video, acaso) {
    apararTomada(projeto, video, new Map([aparar(video, acaso)]));
  },
  'delete in "Simples"'({ projeto, falas }, video, acaso) {
    removerComTudo(projeto, [{ trilha: video, clipe: um(video.clipes, acaso) }], silencioEm(falas));
  },
  'take a span out'({ projeto }, _, acaso) {
    // The span may begin anywhere in the picture and lasts 0.3 to 1.8 s, so it can cross cuts or
    // reach past the end.
    const inicio = acaso() * fimDaImagem(projeto);
    removerTrecho(projeto, { inicio, fim: inicio + 0.3 + acaso() * 1.5 });
  },
  'strike words'({ projeto, falas }, video, acaso) {
    const { caminho } = um(video.clipes, acaso);
    const palavras = falas.get(caminho)!;
    const primeira = Math.floor(acaso() * palavras.length);
    // One to three words in a row. Past the last word nothing is struck: with 10 words and a start
    // at 9, only that one goes, because `mantidas` is made from the words that exist.
    const ultima = primeira + Math.floor(acaso() * 3);
    const mantidas = palavras.map((_, i) => (i < primeira || i > ultima ? 1 : 0));
    const fala = { palavras, mantidas };
    // The marks cover the whole file, so all clips of that file have to be cut by them, not just
    // the one that was drawn.
    const cortes = cortesDeTexto({ ...fala, clipes: video.clipes.filter((um) => um.caminho === caminho) });
    cortarVariosNoFilme(
      projeto,
      cortes.map((corte) => ({ ...corte, trilha: video, fala })),
    );
  },
  'put a transition on all cuts'({ projeto: { trilhas }, falas }) {
    for (const juncao of juncoesDe(trilhas)) porTransicao(trilhas, juncao, 'fade', silencioEm(falas));
  },
  'drag a clip away and back'({ projeto }, video, acaso) {
    levarEVoltar(projeto, { trilha: video, clipe: um(video.clipes, acaso) });
  },
  'mute a clip'(_, { clipes }, acaso) {
    // One clip with sound has to remain, so nothing is muted when only one is left. The draw may
    // also hit a clip that is mute already.
    if (clipes.filter(({ mudo }) => !mudo).length > 1) um(clipes, acaso).mudo = true;
  },
  'emphasise a caption'({ projeto, feitas }, _, acaso) {
    const cartela = um(legendasDe(projeto), acaso);
    Object.assign(cartela, { cor: '#FFFF00', tamanho: 1.8, deslocaY: -0.2 });
    // The colour is noted for each word of the caption, as a later run may divide its words
    // otherwise. For a word that `feitas` doesn't have, the note goes into a throwaway object.
    for (const palavra of escritasEm(cartela)) Object.assign(feitas.get(palavra) ?? {}, { cor: cartela.cor });
  },
  'drag a caption'(filme, _, acaso) {
    const { projeto, feitas } = filme;
    // Goes 0.3 to 0.8 s in either direction, more than `JUNTO` allows, so a caption that jumps
    // back to its word is noticed.
    const passo = um([-1, 1], acaso) * (0.3 + acaso() * 0.5);
    const trilha = projeto.trilhas[1]!;
    const podem = trilha.textos.filter((uma) => podeIr(filme, uma, passo));
    if (!podem.length) return;
    const item = um(podem, acaso);
    // The drag gets no project as an argument; it is put into the timeline's shared state first,
    // with no other selection that could move along.
    Object.assign(TL, { projeto, selecaoMultipla: [] });
    const indice = trilha.textos.indexOf(item);
    const juntos = pegarJuntos({ tipo: 'texto', item, trilha, iTrilha: 1, indice, x0: 0, x1: 0 });
    juntos.levar(item.inicio + passo);
    juntos.assentar();
    // Drags add up: 0.5 s later and then 0.3 s earlier leaves 0.2.
    for (const palavra of escritasEm(item)) feitas.get(palavra)!.atraso += passo;
  },
};

test('after edits on all screens, "Fazer tudo" has each word read when it is said, once, and as it was dressed', () => {
  const falhas = sementes(SEMPRE, process.env.QUOBRIN_SEQUENCIAS).flatMap((semente) => {
    const edicoes: string[] = [];
    const achadas = tocar(criarAcaso(semente), edicoes);
    // A film without findings adds nothing to the list. The others give one text each, with the
    // seed to play it again, the edits made and the first six findings.
    return achadas.length
      ? `seed ${semente}: ${[edicoes.join(', '), ...achadas.slice(0, 6)].join('\n  ')}`
      : [];
  });
  // Shows no more than 20 films, while the message has the count of all that failed.
  assert.equal(falhas.slice(0, 20).join('\n'), '', `${falhas.length} films`);
});

/** Answers what is wrong in the end, and notes the edits that it makes. */
function tocar(acaso: Acaso, edicoes: string[]): string[] {
  const filme = novoFilme(acaso);
  // What the film has in phrases gets more of them.
  if (acaso() < 0.4) emFrases(filme);
  try {
    fazerTudo(filme);
    const antes = falhasDe(filme);
    // If the first run is already wrong, the edits would only blur the cause, so the film ends
    // here.
    if (antes.length) return antes;
    // Filled only now, after the first run, so an entry means that the word could have had its
    // caption before any edit.
    for (const { texto } of ditasEm(filme)) filme.feitas.set(texto, { atraso: 0 });
    APP.ripple = true;
    // Two to four edits.
    for (let n = 2 + Math.floor(acaso() * 3); n > 0; n--) {
      // The edits draw from the clips and captions of the film, and a draw from an empty list
      // gives nothing to work on.
      if (filme.projeto.trilhas.some(({ clipes, textos }) => !clipes.length && !textos.length)) break;
      const nome = um(Object.keys(EDICOES), acaso);
      edicoes.push(nome);
      // Page code also reads the shared state, which must point to the current project before each
      // edit, since `projeto` is assigned anew after the one before.
      APP.projeto = filme.projeto;
      EDICOES[nome]!(filme, filme.projeto.trilhas[0]!, acaso);
      filme.projeto = normalizar(filme.projeto);
      esquecer(filme);
    }
    // The second run hears all words 0.06 s later. That is well within `JUNTO`, so captions that
    // stay and captions that are new can both pass.
    fazerTudo(filme, OUTRA_LEITURA);
    return falhasDe(filme);
  } catch (erro) {
    // An edit that throws counts as a finding of this seed, and the other films are still played.
    return [String(erro)];
  }
}

/** One to three takes, in which no word comes twice, some of them without their pauses. */
function novoFilme(acaso: Acaso): Filme {
  const falas = new Map<string, PalavraCronometrada[]>();
  const clipes: Clipe[] = [];
  let inicio = 0;
  for (let n = 0, tomadas = 1 + Math.floor(acaso() * 3); n < tomadas; n++) {
    const caminho = `tomada ${n}.mp4`;
    const palavras: PalavraCronometrada[] = [];
    const frases: Trecho[] = [];
    let t = 0.3;
    // The limit is drawn again on each round, so the number of sentences is not evenly spread; it
    // lies between 2 and 6. Drawing it once would also shift all later draws of a seed.
    for (let f = 0; f < 2 + acaso() * 4; f++) {
      const de = t;
      // `quantas` is a fraction and is drawn once. With 4.2 there are five words, and only the
      // fifth, where 5 >= 4.2, gets the full stop. In all, a sentence has 3 to 9 words.
      for (let p = 0, quantas = 3 + acaso() * 6; p < quantas; p++) {
        const ate = t + 0.2 + acaso() * 0.4;
        const ponto = p + 1 >= quantas ? '.' : '';
        // Only the stored times are rounded; `t` goes on unrounded, so the errors don't add up
        // along the take.
        palavras.push({ texto: `${nomear(n, f, p)}${ponto}`, de: arredondar(t, 2), ate: arredondar(ate, 2) });
        t = ate + acaso() * 0.06;
      }
      // The margins of 0.15 s can't make two sentences overlap, as at least 0.5 s is added before
      // the next one.
      frases.push({ inicio: Math.max(0, de - 0.15), fim: t + 0.15 });
      t += 0.5 + acaso();
    }
    falas.set(caminho, palavras);
    const semPausas = acaso() < 0.5;
    // Without pauses the take becomes one clip for each sentence; otherwise it is a single clip
    // from 0 to the end of the file. `inicio` runs on over all takes, so the clips stand back to
    // back.
    for (const { inicio: entrada, fim: saida } of semPausas ? frases : [{ inicio: 0, fim: t }]) {
      clipes.push(normalizarClipe({ caminho, _duracaoArquivo: t, inicio, entrada, saida }));
      inicio = arredondar(inicio + saida - entrada, 3);
    }
  }
  // The order matters: other functions here take the video as track 0 and the captions as track 1.
  const trilhas = [
    { id: 'v', tipo: 'video', nome: 'Vídeo', clipes },
    { id: 't', tipo: 'texto', nome: 'Texto' },
  ];
  return { projeto: normalizar({ trilhas }), falas, feitas: new Map() };
}

/**
 * Sentence 0, word 2 of take 1 becomes "wbac". All names have four letters, so none can be found
 * inside another when `esquecer` searches the text of the film.
 */
const nomear = (...lugar: number[]): string => `w${lugar.map((n) => String.fromCharCode(97 + n)).join('')}`;

function emFrases({ projeto, falas }: Filme): void {
  for (const [caminho, palavras] of falas) {
    const clipes = projeto.trilhas[0]!.clipes.filter((clipe) => clipe.caminho === caminho);
    porNoFilme(projeto, cartelasNosPedacos(emBloco(palavras, {}), clipes), { caminho, modelo: 'legenda' });
  }
}

/** What it does to the captions. Another speech model may place all words by so many seconds later. */
function fazerTudo({ projeto, falas }: Filme, depois = 0): void {
  // It hears no file that is silent.
  const ouvidas = new Map(
    arquivosOuvidos(projeto).map((caminho) => [
      caminho,
      falas.get(caminho)!.map(({ texto, de, ate }) => ({ texto, de: de + depois, ate: ate + depois })),
    ]),
  );
  // What is missing is worked out after this step, on the project as it leaves it. Then the
  // captions in `saem` go, recognised by identity, before the new ones are put in.
  levarDeixadas(projeto, ouvidas);
  const { novas, saem, escritas } = legendasQueFaltam(projeto, ouvidas);
  projeto._escritas = escritas;
  for (const trilha of projeto.trilhas) trilha.textos = trilha.textos.filter((uma) => !saem.has(uma));
  porNoFilme(projeto, novas, { modelo: 'viral' });
}

function falhasDe(filme: Filme): string[] {
  const { projeto, feitas } = filme;
  const legendas = legendasDe(projeto);
  const [ditas, acaba] = [ditasEm(filme), fimDaImagem(projeto)];
  // A word that is said only in part counts as said here, so a caption may keep a word that a trim
  // has cut into.
  const caladas = legendas
    .flatMap(escritasEm)
    .filter((palavra) => !ditas.some(({ texto }) => texto === palavra))
    .map((palavra) => `"${palavra}" is read, and nobody says it`);
  // Each pair is compared once. Captions in different places on the screen may share their time,
  // and 0.1 s in common is forgiven.
  const sobrepostas = legendas.flatMap((uma, i) =>
    legendas
      .slice(i + 1)
      .filter((outra) => noMesmoLugar(uma, outra) && emComum(uma, outra) > RELANCE)
      .map((outra) => `"${uma.texto}" and "${outra.texto}" are drawn over each other`),
  );
  const erradas = ditas.flatMap((dita) => {
    const { texto, clipe, inteira } = dita;
    const suas = legendas.filter((uma) => escritasEm(uma).includes(texto));
    const feita = feitas.get(texto);
    // Nobody can caption what was muted before it had any.
    if (!inteira || (clipe.mudo && !feita && !suas.length)) return [];
    // Exactly one caption must have the word: none means that it is missing, two that the second
    // run has written it again.
    const [sua] = suas;
    if (!sua || suas.length > 1) return `"${texto}" is read ${suas.length} times`;
    // A hand may have put it where the film doesn't go any more.
    if (feita?.atraso && (sua.inicio === 0 || sua.fim > acaba - RELANCE)) return [];
    // Positive when the word is read too late. If the caption gives no time for it, this is NaN,
    // and the negated comparison below reports that too; `>= JUNTO` would let it pass.
    const passo = (lidaEm(sua, texto)?.inicio ?? Number.NaN) - dita.inicio;
    if (!(Math.abs(passo) < JUNTO))
      return `"${texto}" is to be read at ${dita.inicio.toFixed(2)}, and is ${passo.toFixed(2)} s later`;
    // Captions take turns where two are to be read at once.
    const sozinha = !ditas.some((outra) => outra !== dita && emComum(outra, dita) > 0);
    // Being timed right is not enough: the caption itself must share at least 0.1 s with its word.
    // This is asked only when no other word is due at the same time.
    if (sozinha && emComum(sua, dita) < RELANCE) return `"${texto}" can't be seen while it is said`;
    return feita?.cor && feita.cor !== sua.cor ? `"${texto}" has lost its colour` : [];
  });
  return [...caladas, ...sobrepostas, ...erradas];
}

/**
 * The span is on the timeline and includes the delay by hand. `inteira` tells whether the clip
 * plays the word from beginning to end.
 */
type Dita = Trecho & { texto: string; clipe: Clipe; inteira: boolean };

/** What is said at least in part, and when that is to be read. */
function ditasEm({ projeto, falas, feitas }: Filme): Dita[] {
  return projeto.trilhas[0]!.clipes.flatMap((clipe) =>
    falas.get(clipe.caminho)!.flatMap(({ texto: escrita, de, ate }) => {
      // The part of the word that the clip plays, in seconds of the file. A word from 2.0 to 2.5
      // in a clip that enters at 2.2 gives 2.2 to 2.5: it is said, but not whole, and `falhasDe`
      // demands no caption for it.
      const tocada = { inicio: Math.max(de, clipe.entrada), fim: Math.min(ate, fimNoArquivo(clipe)) };
      if (tocada.fim <= tocada.inicio) return [];
      const texto = escrita.toLowerCase();
      const atraso = feitas.get(texto)?.atraso ?? 0;
      const { inicio, fim } = trechoNaTimeline(clipe, tocada);
      // Exact equality works because `Math.max` and `Math.min` hand back the untouched number when
      // the clip cuts nothing off.
      const inteira = tocada.inicio === de && tocada.fim === ate;
      return { texto, clipe, inteira, inicio: inicio + atraso, fim: fim + atraso };
    }),
  );
}

/** A word that has left with its caption gets a new one if it comes back. A trim may only have hidden both. */
function esquecer(filme: Filme): void {
  const ditas = new Set(ditasEm(filme).map(({ texto }) => texto));
  // Lower case, as captions may be written in capitals while the keys of `feitas` are not.
  const escrito = JSON.stringify(filme.projeto.trilhas).toLowerCase();
  for (const palavra of filme.feitas.keys())
    if (!ditas.has(palavra) && !escrito.includes(palavra)) filme.feitas.delete(palavra);
}

/** Nobody has two read at once, and where a caption goes that the film has left behind, nobody can tell. */
function podeIr(filme: Filme, cartela: Cartela, passo: number): boolean {
  const ditas = ditasEm(filme);
  const suas = ditas.filter(
    ({ texto, inicio }) => Math.abs((lidaEm(cartela, texto)?.inicio ?? Number.NaN) - inicio) < RELANCE,
  );
  // If any word of the caption is not where it is expected, its delay after the drag couldn't be
  // foretold, so the caption is not dragged.
  if (suas.length < escritasEm(cartela).length) return false;
  const { inicio, fim } = emVolta(suas);
  const la = { inicio: inicio + passo, fim: fim + passo };
  // At its new place the caption may meet no word but its own, and it must lie wholly within the
  // film.
  const livre = !ditas.some((dita) => !suas.includes(dita) && emComum(dita, la) > 0);
  return livre && la.inicio >= 0 && la.fim <= fimDaImagem(filme.projeto);
}

/** A clip with one edge elsewhere, where it plays nothing that another one does. */
function aparar({ clipes }: Trilha, acaso: Acaso): [Clipe, Partial<Clipe>] {
  const clipe = um(clipes, acaso);
  const { caminho, entrada, velocidade, _duracaoArquivo } = clipe;
  const outros = clipes.filter((outro) => outro !== clipe && outro.caminho === caminho);
  // Where earlier pieces of the same file end, and below where later ones begin. Going past either
  // would play a word twice, and the checks count on each being said once.
  const antes = outros.filter((outro) => outro.entrada < entrada).map(fimNoArquivo);
  const depois = outros.map((outro) => outro.entrada).filter((inicio) => inicio > entrada);
  // Half of the time outwards by up to 2 s, otherwise inwards by 0.1 to 0.7 s, which is the
  // negative case.
  const paraFora = acaso() < 0.5 ? acaso() * 2 : -0.1 - acaso() * 0.6;
  if (acaso() < 0.5) {
    // Room in the file, turned into seconds of the timeline. With `entrada` 5, a neighbour that
    // ends at 4 and speed 1.25, 0.8 s are free, so a wish of 2 becomes a step of -0.8. An inward
    // -0.5 isn't limited and becomes +0.5.
    const livre = Math.max(0, entrada - Math.max(0, ...antes)) / velocidade;
    return [clipe, apararClipe(clipe, 'esq', -Math.min(paraFora, livre))];
  }
  // On the right the room ends at the next piece or, without one, at the end of the file.
  const livre = Math.max(0, Math.min(_duracaoArquivo!, ...depois) - fimNoArquivo(clipe)) / velocidade;
  return [clipe, apararClipe(clipe, 'dir', Math.min(paraFora, livre))];
}

/** It is quiet wherever nobody speaks. */
function silencioEm(falas: Filme['falas']): SilencioPorArquivo {
  return (caminho) => {
    const ditas = falas.get(caminho)!.map(({ de, ate }) => ({ inicio: de, fim: ate }));
    // With no upper end, the time after the last word counts as quiet too.
    return { quieto: vaosEntre(ditas, 0, Number.POSITIVE_INFINITY), ditas };
  };
}

function legendasDe({ trilhas }: Pick<Projeto, 'trilhas'>): Cartela[] {
  return trilhas.flatMap(({ textos }) => textos);
}

function escritasEm({ texto }: Cartela): string[] {
  return palavrasDe(texto.toLowerCase());
}

function lidaEm(cartela: Cartela, palavra: string): Trecho | undefined {
  // Undefined if the caption doesn't have the word; callers turn that into NaN, which fails each
  // comparison.
  return ditasNoTempo(cartela).find(({ texto }) => texto.toLowerCase() === palavra);
}

function um<T>(lista: readonly T[], acaso: Acaso): T {
  // Needs a list that isn't empty: despite its type, the answer would be undefined. Each call uses
  // up one draw, so an extra one changes the rest of the film.
  return lista[Math.floor(acaso() * lista.length)]!;
}
