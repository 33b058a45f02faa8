// "Fazer tudo", some edits in the studio, which leave the captions where they were, and "Fazer tudo" again. QUOBRIN_SEQUENCIAS asks for
// so many new films.

import assert from 'node:assert/strict';
import { test } from 'node:test';
import { cartelasNosPedacos, ditasNoTempo, EMPURRADA, emBloco, levarDeixadas } from '../comum/cartelas.ts';
import { dividirClipeEm, mudarVelocidade, trechoNaTimeline } from '../comum/clipes.ts';
import { arredondar } from '../comum/numeros.ts';
import { palavrasDe } from '../comum/palavras.ts';
import {
  type Cartela,
  type Clipe,
  contem,
  fimNoArquivo,
  meioDe,
  normalizarClipe,
  type PalavraCronometrada,
  type Trecho,
  type Trilha,
  trechoDoClipe,
} from '../comum/projeto.ts';
import { normalizar, type Projeto } from '../motor/lib/filme/projeto.ts';
import { APP } from '../painel/app/estado.ts';
import { comRipple, removerComRipple } from '../painel/edicao/ripple.ts';
import { legendasQueFaltam } from '../painel/simples/legendas.ts';
import { type Acaso, criarAcaso, sementes } from './acaso.ts';
import { porNoFilme } from './comandos-de-legenda.ts';

const SEMPRE = 200;

/** Seconds by which a word may be read too early or too late. */
const JUNTO = 0.2;

type Filme = {
  projeto: Projeto;
  falas: ReadonlyMap<string, PalavraCronometrada[]>;
  /** The colour of each word that was emphasised by hand. */
  cores: Map<string, string>;
};
type Edicao = (filme: Filme, video: Trilha, acaso: Acaso) => void;

/** Each on the picture's track alone, as the studio does it. */
const NO_ESTUDIO: Record<string, Edicao> = {
  'trim a beginning': (_, video, acaso) =>
    comClipe(video, acaso, (clipe) => {
      clipe.entrada = arredondar(clipe.entrada + 0.1 + acaso() * 0.6, 3);
    }),
  'trim an end': (_, video, acaso) =>
    comClipe(video, acaso, (clipe) => {
      clipe.saida = arredondar(fimNoArquivo(clipe) - 0.1 - acaso() * 0.6, 3);
    }),
  'draw a clip out': (_, video, acaso) =>
    comClipe(video, acaso, (clipe) => {
      const { caminho, entrada, _duracaoArquivo } = clipe;
      const saida = fimNoArquivo(clipe);
      const outros = video.clipes.filter((outro) => outro !== clipe && outro.caminho === caminho);
      const antes = outros.map(fimNoArquivo).filter((fim) => fim <= entrada);
      const depois = outros.map((outro) => outro.entrada).filter((inicio) => inicio >= saida);
      if (acaso() < 0.5) clipe.entrada = Math.max(0, ...antes, arredondar(entrada - acaso() * 2, 3));
      else clipe.saida = Math.min(_duracaoArquivo!, ...depois, arredondar(saida + acaso() * 2, 3));
    }),
  'delete what lies between two blades'(_, video, acaso) {
    const clipe = um(video.clipes, acaso);
    const { inicio, fim } = trechoDoClipe(clipe);
    const de = inicio + (fim - inicio) * (0.2 + acaso() * 0.3);
    const meio = dividirClipeEm(clipe, de, String);
    const resto = dividirClipeEm(meio, de + (fim - de) * (0.2 + acaso() * 0.4), String);
    video.clipes.push(meio, resto);
    removerComRipple(video, [meio]);
  },
  'delete a clip': (_, video, acaso) => {
    if (video.clipes.length > 1) removerComRipple(video, [um(video.clipes, acaso)]);
  },
  'change the speed': (_, video, acaso) =>
    comClipe(video, acaso, (clipe) => mudarVelocidade(clipe, { velocidade: um([0.8, 1.25, 1.5], acaso) })),
  'emphasise a word'({ projeto, cores }, _, acaso) {
    const cartela = um(legendasDe(projeto), acaso);
    Object.assign(cartela, { cor: '#FFFF00', tamanho: 1.8, deslocaY: -0.2 });
    for (const palavra of palavrasDe(cartela.texto)) cores.set(palavra.toLowerCase(), cartela.cor);
  },
};

test('after edits in the studio, "Fazer tudo" has each word read when it is said, once, and as it was dressed', () => {
  const falhas = sementes(SEMPRE, process.env.QUOBRIN_SEQUENCIAS).flatMap((semente) => {
    const achadas = tocar(criarAcaso(semente));
    return achadas.length ? `seed ${semente}: ${achadas.join('\n  ')}` : [];
  });
  assert.equal(falhas.slice(0, 20).join('\n'), '', `${falhas.length} films`);
});

function tocar(acaso: Acaso): string[] {
  const filme = novoFilme(acaso);
  // What the film has in phrases gets more of them.
  if (acaso() < 0.4) emFrases(filme);
  fazerTudo(filme);
  const antes = falhasDe(filme);
  if (antes.length) return ['before any edit', ...antes];
  const feitas: string[] = [];
  APP.modo = 'estudio';
  APP.ripple = true;
  for (let n = 1 + Math.floor(acaso() * 3); n > 0; n--) {
    const nome = um(Object.keys(NO_ESTUDIO), acaso);
    APP.projeto = filme.projeto;
    NO_ESTUDIO[nome]!(filme, filme.projeto.trilhas[0]!, acaso);
    filme.projeto = normalizar(filme.projeto);
    feitas.push(nome);
  }
  fazerTudo(filme);
  const falhas = falhasDe(filme);
  return falhas.length ? [feitas.join(', '), ...falhas.slice(0, 6)] : [];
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
    for (let f = 0; f < 2 + acaso() * 4; f++) {
      const de = t;
      for (let p = 0, quantas = 3 + acaso() * 6; p < quantas; p++) {
        const ate = t + 0.2 + acaso() * 0.4;
        const ponto = p + 1 >= quantas ? '.' : '';
        palavras.push({ texto: `${nomear(n, f, p)}${ponto}`, de: arredondar(t, 2), ate: arredondar(ate, 2) });
        t = ate + acaso() * 0.06;
      }
      frases.push({ inicio: Math.max(0, de - 0.15), fim: t + 0.15 });
      t += 0.5 + acaso();
    }
    falas.set(caminho, palavras);
    const semPausas = acaso() < 0.5;
    for (const { inicio: entrada, fim: saida } of semPausas ? frases : [{ inicio: 0, fim: t }]) {
      clipes.push(normalizarClipe({ caminho, _duracaoArquivo: t, inicio, entrada, saida }));
      inicio = arredondar(inicio + saida - entrada, 3);
    }
  }
  const trilhas = [
    { id: 'v', tipo: 'video', nome: 'Vídeo', clipes },
    { id: 't', tipo: 'texto', nome: 'Texto' },
  ];
  return { projeto: normalizar({ trilhas }), falas, cores: new Map() };
}

const nomear = (...lugar: number[]): string => `w${lugar.map((n) => String.fromCharCode(97 + n)).join('')}`;

function emFrases({ projeto, falas }: Filme): void {
  for (const [caminho, palavras] of falas) {
    const clipes = projeto.trilhas[0]!.clipes.filter((clipe) => clipe.caminho === caminho);
    porNoFilme(projeto, cartelasNosPedacos(emBloco(palavras, {}), clipes), { caminho, modelo: 'legenda' });
  }
}

/** What it does to the captions. */
function fazerTudo({ projeto, falas }: Filme): void {
  levarDeixadas(projeto, falas);
  const { novas, saem, escritas } = legendasQueFaltam(projeto, falas);
  projeto._escritas = escritas;
  for (const trilha of projeto.trilhas) trilha.textos = trilha.textos.filter((uma) => !saem.has(uma));
  porNoFilme(projeto, novas, { modelo: 'viral' });
}

function falhasDe({ projeto, falas, cores }: Filme): string[] {
  const legendas = legendasDe(projeto);
  const ditas = projeto.trilhas[0]!.clipes.flatMap((clipe) =>
    falas.get(clipe.caminho)!.flatMap(({ texto, de, ate }) => {
      const inteira = clipe.entrada <= de && ate <= fimNoArquivo(clipe);
      return inteira
        ? { texto: texto.toLowerCase(), clipe, ...trechoNaTimeline(clipe, { inicio: de, fim: ate }) }
        : [];
    }),
  );
  const legendasEm = (clipe: Clipe): number =>
    legendas.filter((uma) => contem(trechoDoClipe(clipe), meioDe(uma))).length;
  return ditas.flatMap(({ texto, clipe, ...quando }) => {
    const suas = legendas.filter((uma) => palavrasDe(uma.texto.toLowerCase()).includes(texto));
    const [sua] = suas;
    if (!sua || suas.length > 1) return `"${texto}" is read ${suas.length} times`;
    const escrita = ditasNoTempo(sua).find((dita) => dita.texto.toLowerCase() === texto);
    const passo = escrita ? escrita.inicio - quando.inicio : Number.NaN;
    // A phrase that is all that its clip says may have been moved so little by hand.
    if (palavrasDe(sua.texto).length > 1 && Math.abs(passo) < EMPURRADA && legendasEm(clipe) === 1) return [];
    if (!(Math.abs(passo) < JUNTO) || !contem(sua, meioDe(quando)))
      return `"${texto}" is said at ${quando.inicio.toFixed(2)}, and read ${passo.toFixed(2)} s later`;
    const cor = cores.get(texto);
    return cor && cor !== sua.cor ? `"${texto}" has lost its colour` : [];
  });
}

function legendasDe({ trilhas }: Pick<Projeto, 'trilhas'>): Cartela[] {
  return trilhas.flatMap(({ textos }) => textos);
}

function comClipe(video: Trilha, acaso: Acaso, editar: (clipe: Clipe) => void): void {
  comRipple(video, () => editar(um(video.clipes, acaso)));
}

function um<T>(lista: readonly T[], acaso: Acaso): T {
  return lista[Math.floor(acaso() * lista.length)]!;
}
