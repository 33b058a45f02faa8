// Commands of the page and of an agent on films that another one has worked on: whatever came before, each word that
// stays is heard once, over its own picture, with its own caption.

import assert from 'node:assert/strict';
import { test } from 'node:test';
import { cortarNoFilme } from '../comum/corte-do-filme.ts';
import {
  type Clipe,
  fimDoClipe,
  normalizarClipe,
  normalizarTexto,
  type Trecho,
  type Trilha,
} from '../comum/projeto.ts';
import { copiar, type Registro } from '../comum/registro.ts';
import { comTomadaInteira } from '../comum/tomada.ts';
import { tempoNaTimeline } from '../comum/trechos.ts';
import { type ClipeNaTrilha, vinculadosA } from '../comum/vinculos.ts';
import type { Ferramenta } from '../mcp/ferramenta.ts';
import { ajustarClipe, cortarClipe, removerClipe } from '../mcp/ferramentas/clipes.ts';
import { rampaClipe } from '../mcp/ferramentas/imagem.ts';
import { substituirPorTrechos } from '../mcp/projeto.ts';
import { normalizar, type Projeto } from '../motor/lib/filme/projeto.ts';
import { medirFolgas, recolarComFolgas } from '../painel/edicao/ripple.ts';
import { juncoesDe, porTransicao } from '../painel/galerias/juncoes.ts';
import { trechosLocais } from '../painel/texto/corte.ts';
import { arquivoCom, chamar, salvo } from './agente.ts';
import { FALA, type Momento, noMomento } from './ouvir-e-ver.ts';

/**
 * The order is that of `FALA`, and `passar` relies on it: the word at index `i` is looked for at
 * second `i + 0.5`.
 */
const TUDO = FALA.map(({ texto }) => texto);

const trilha = (id: string, tipo: Trilha['tipo'], campos: object) => ({ id, tipo, nome: id, ...campos });
/**
 * Gives a piece of the one 12 s file. `campos` is spread last, so a caller can override what is
 * set here.
 */
const clipe = (inicio: number, entrada: number, saida: number, campos: object = {}) =>
  normalizarClipe({ caminho: 'fala.mp4', _duracaoArquivo: 12, inicio, entrada, saida, ...campos });
/**
 * The key `grupo` is left out altogether when no group is given, so a picture without separated
 * sound has no link, not even an undefined one.
 */
const mudo = (inicio: number, entrada: number, saida: number, grupo?: string) =>
  clipe(inicio, entrada, saida, { mudo: true, ...(grupo && { grupo }) });
const som = (inicio: number, entrada: number, saida: number, grupo: string) =>
  clipe(inicio, entrada, saida, { grupo });

/** `n` words each. */
const legendas = (n: number, campos: object = {}) =>
  FALA.filter((_, i) => i % n === 0).map(({ de }, i) => {
    // After the filter, `i` counts captions and no longer words. With `n` = 3 the second caption
    // has `i` = 1 and takes words 3 to 5; if `n` doesn't divide the speech, the last caption gets
    // what is left. The times of its words count from the start of the caption, hence `- de`.
    const ditas = FALA.slice(i * n, i * n + n);
    return normalizarTexto({
      texto: ditas.map(({ texto }) => texto.toUpperCase()).join(' '),
      inicio: de,
      fim: ditas.at(-1)!.ate,
      palavras: ditas.map((dita) => ({ ...dita, de: dita.de - de, ate: dita.ate - de })),
      ...campos,
    });
  });
/**
 * With `palavras` null these captions have a text and a span, but no time for each word.
 * `falhasDe` asks less of them for that reason.
 */
const emBloco = legendas(3, { palavras: null, _ouvidaEm: 'fala.mp4' });
/**
 * The second clip goes on in the file where the first one stops, so timeline and file have the
 * same seconds before any command. `filmes`, `texto` and `musica` are shared by several scenes,
 * which therefore have to be copied before use.
 */
const filmes = trilha('v', 'video', { clipes: [clipe(0, 0, 6), clipe(6, 6, 12)] });
const texto = trilha('t', 'texto', { textos: legendas(1) });
const musica = trilha('m', 'audio', {
  ducking: 'v',
  clipes: [{ caminho: 'musica.mp3', inicio: 0, saida: 12, _duracaoArquivo: 60 }],
});

/**
 * Each scene is a list of tracks that is never used directly: the tests take a copy and normalise
 * it, because page commands change what they get. Tracks with separated sound must keep the id
 * `a`, by which the test below decides whether to go by way of the sound too.
 */
const CENAS: Record<string, object[]> = {
  simples: [filmes, texto],
  'som separado': [
    trilha('v', 'video', { clipes: [mudo(0, 0, 6, 'g1'), mudo(6, 6, 12, 'g2')] }),
    trilha('a', 'audio', { clipes: [som(0, 0, 6, 'g1'), som(6, 6, 12, 'g2')] }),
    musica,
    texto,
  ],
  'som separado que vai além do filme': [
    trilha('v', 'video', { clipes: [mudo(0, 0, 5, 'g1'), mudo(6, 6, 12, 'g2')] }),
    trilha('a', 'audio', { clipes: [som(0, 0, 6, 'g1'), som(6, 6, 12, 'g2')] }),
    texto,
  ],
  'som separado sob um corte da lâmina': [
    trilha('v', 'video', { clipes: [mudo(0, 0, 4, 'g1'), mudo(4, 4, 8), mudo(8, 8, 12)] }),
    trilha('a', 'audio', { clipes: [som(0, 0, 12, 'g1')] }),
    texto,
  ],
  'som separado e a lâmina em cada um': [
    trilha('v', 'video', { clipes: [mudo(0, 0, 4, 'g1'), mudo(4, 4, 12)] }),
    trilha('a', 'audio', { clipes: [som(0, 0, 2, 'g1'), clipe(2, 2, 7), clipe(7, 7, 12)] }),
    texto,
  ],
  'legendas de três palavras': [filmes, trilha('t', 'texto', { textos: legendas(3) })],
  'legendas de um agente': [
    trilha('v', 'video', { clipes: [clipe(0, 0, 6, { id: 'c' }), clipe(6, 6, 12, { id: 'c' })] }),
    trilha('t', 'texto', { textos: legendas(2, { origem: 'legenda', clipe: 'c' }) }),
  ],
  'legendas em bloco': [filmes, trilha('t', 'texto', { textos: emBloco })],
  'legendas corrigidas à mão': [
    filmes,
    trilha('t', 'texto', {
      textos: emBloco.map((cartela) => ({ ...cartela, texto: cartela.texto.replace(/\w$/, '$&S, SIM!') })),
    }),
  ],
  'uma foto atrás': [
    trilha('f', 'video', { clipes: [{ caminho: 'foto.png', inicio: 0, congelar: 12 }] }),
    filmes,
    texto,
  ],
  'um pedaço noutra trilha': [
    trilha('v', 'video', { clipes: [clipe(0, 0, 4), clipe(4, 4, 8)] }),
    trilha('w', 'video', { clipes: [clipe(8, 8, 12)] }),
    texto,
  ],
};

type Efeito = {
  /** Another record, where the command doesn't change the one that it was given. */
  projeto?: Projeto;
  /** The words that the command takes out, and those whose captions it removes alone. */
  fora?: string[];
  /**
   * These words must still be heard once over their own picture; only the lack of a caption is
   * forgiven.
   */
  semLegenda?: string[];
};
/**
 * A command either changes `projeto` in place and answers without one, or leaves it alone and
 * answers another. An empty answer also stands for a command that has nothing to do at this clip.
 */
type Comando = (projeto: Projeto, lugar: ClipeNaTrilha) => Efeito | Promise<Efeito>;

/**
 * Takes words that the clip plays even in part, by seconds of the file. A word that ends exactly
 * at `entrada`, or begins exactly at `saida`, is not among them.
 */
const ditasEm = ({ entrada, saida }: Pick<Clipe, 'entrada' | 'saida'>) =>
  FALA.filter(({ de, ate }) => ate > entrada && de < saida!);
const textos = (ditas: typeof FALA): string[] => ditas.map(({ texto }) => texto);
/**
 * The spans that a cut of the pauses keeps, in seconds of the file, with 0.1 s of air on each side
 * of a word.
 */
const comSom = (clipe: Clipe): Trecho[] =>
  ditasEm(clipe).map(({ de, ate }) => ({ inicio: de - 0.1, fim: ate + 0.1 }));
/** Between the first word of a clip and the next; none in a clip of a single word. */
const depoisDaPrimeira = (clipe: Clipe): number | undefined => {
  const [, segunda] = ditasEm(clipe);
  // This is a second of the file, not of the timeline. `cortar_clipe` has to convert it, while the
  // trim uses it directly as the new `entrada`.
  return segunda && Math.floor(segunda.de);
};

/**
 * Runs a tool of the agent on a file that holds these tracks and reads back what it saved. The
 * clip is named by its index, found by identity, so `clipe` must be the very object in
 * `trilha.clipes` and not a copy.
 */
async function chamarNoClipe(
  { trilhas }: Projeto,
  { trilha, clipe }: ClipeNaTrilha,
  ferramenta: Ferramenta,
  args: Registro = {},
): Promise<Projeto> {
  const projeto = await arquivoCom(trilhas);
  await chamar(ferramenta, { projeto, trilha: trilha.id, clipe: trilha.clipes.indexOf(clipe), ...args });
  return salvo(projeto);
}

const DA_PAGINA: Record<string, Comando> = {
  'cortar pausas'(projeto, lugar) {
    // What is passed is what stays: the spans around the words. No word may go, so the effect is
    // empty.
    cortarNoFilme(projeto, { ...lugar, trechos: comSom(lugar.clipe) });
    return {};
  },
  'riscar uma palavra'(projeto, { trilha, clipe }) {
    // The second word is struck, so that the clip keeps something before the cut. In a clip of a
    // single word `riscada` is undefined, `mantidas` is 1 throughout, and no word is expected to
    // leave.
    const [, riscada] = ditasEm(clipe);
    const fala = { palavras: FALA, mantidas: FALA.map((dita) => (dita === riscada ? 0 : 1)) };
    cortarNoFilme(projeto, { trilha, clipe, trechos: trechosLocais({ clipe, ...fala }), fala });
    return { fora: riscada ? [riscada.texto] : [] };
  },
  'acelerar no modo Simples'(projeto, { trilha, clipe }) {
    comTomadaInteira(projeto, trilha, () => {
      // The gaps have to be measured while the clip still has its old length: at 1.25 a clip of 6
      // s lasts 4.8 s, and what follows is then set again at the measured distances.
      const folgas = medirFolgas(trilha);
      clipe.velocidade = 1.25;
      recolarComFolgas(trilha, folgas);
    });
    return {};
  },
  'pôr uma transição'({ trilhas }, { clipe }) {
    // A clip with no neighbour after it is the `a` of no junction, and then nothing happens.
    const juncao = juncoesDe(trilhas).find(({ a }) => a === clipe);
    if (juncao) porTransicao(trilhas, juncao, 'fade');
    return {};
  },
};

const DE_UM_AGENTE: Record<string, Comando> = {
  // The tool works on the saved file, so `projeto` still has the clip when `falaDe` asks what went
  // with it.
  async remover_clipe(projeto, lugar) {
    return {
      projeto: await chamarNoClipe(projeto, lugar, removerClipe),
      fora: falaDe(projeto, lugar.clipe),
    };
  },
  async cortar_clipe(projeto, lugar) {
    const momento = depoisDaPrimeira(lugar.clipe);
    if (!momento) return {};
    const em = tempoNaTimeline(lugar.clipe, momento);
    return { projeto: await chamarNoClipe(projeto, lugar, cortarClipe, { em }) };
  },
  async 'ajustar_clipe mais curto'(projeto, lugar) {
    // Moving `entrada` to the second word drops the first one, which is the only word allowed to
    // disappear. `fechar` is asked for, so that the film closes up behind the trim.
    const entrada = depoisDaPrimeira(lugar.clipe);
    if (!entrada) return {};
    return {
      projeto: await chamarNoClipe(projeto, lugar, ajustarClipe, { entrada, fechar: true }),
      fora: textos(ditasEm(lugar.clipe).slice(0, 1)),
    };
  },
  async 'ajustar_clipe mais rápido'(projeto, lugar) {
    return {
      projeto: await chamarNoClipe(projeto, lugar, ajustarClipe, { velocidade: 1.25, fechar: true }),
    };
  },
  async 'ajustar_clipe mais tarde'(projeto, lugar) {
    // Only a clip after which no other begins, on whichever track, may go a second later;
    // otherwise it would run into the next one. Separated sound that begins together with it
    // doesn't count as later.
    const depois = projeto.trilhas
      .flatMap(({ clipes }) => clipes)
      .filter(({ inicio }) => inicio > lugar.clipe.inicio);
    if (depois.length) return {};
    const inicio = lugar.clipe.inicio + 1;
    return { projeto: await chamarNoClipe(projeto, lugar, ajustarClipe, { inicio }) };
  },
  async rampa_clipe(projeto, lugar) {
    return { projeto: await chamarNoClipe(projeto, lugar, rampaClipe, { envelope: '0:1,6:1.25' }) };
  },
  async 'ajustar_clipe com transição'(projeto, lugar) {
    if (!juncoesDe(projeto.trilhas).some(({ a }) => a === lugar.clipe)) return {};
    return { projeto: await chamarNoClipe(projeto, lugar, ajustarClipe, { transicao: 'fade' }) };
  },
  cortar_pausas(projeto, lugar) {
    const deAgente = projeto.trilhas.some(({ textos }) => textos.some(({ origem }) => origem === 'legenda'));
    // Read before the clip is replaced by its pieces. When the film has captions marked `legenda`,
    // the words of this clip are excused from having one afterwards.
    const ditas = textos(ditasEm(lugar.clipe));
    substituirPorTrechos(projeto, lugar, comSom(lugar.clipe));
    return deAgente ? { semLegenda: ditas } : {};
  },
};

/**
 * There are 12 commands, so 144 ordered pairs. With two seconds for the second command that makes
 * 288 cases in a scene, and 576 where the sound is a way in too.
 */
const COMANDOS = { ...DA_PAGINA, ...DE_UM_AGENTE };

for (const [cena, trilhas] of Object.entries(CENAS))
  test(`${cena}: after any two commands, each word is heard once, over its picture and with its caption`, async () => {
    // The same clip twice, or one after the other; a film with separated sound is changed by way of either.
    const tipos = trilhas.some((uma) => 'id' in uma && uma.id === 'a') ? ['video', 'audio'] : ['video'];
    // The first command always goes to second 4.5 of the speech. The second one goes to 3.5 or
    // 10.5, so it meets the same clip, an earlier one or a later one, depending on how the scene
    // is cut.
    const casos = pares(Object.keys(COMANDOS)).flatMap((comandos) =>
      tipos.flatMap((tipo) => [3.5, 10.5].map((segundo) => ({ comandos, tipo, segundo }))),
    );
    const falhas = await Promise.all(
      casos.map(async ({ comandos, tipo, segundo }) => {
        // Each case needs a copy of its own, as the cases are interleaved at each `await` and page
        // commands write into their project.
        let projeto = normalizar({ trilhas: copiar(trilhas) });
        const antes = JSON.stringify(projeto);
        const [fora, semLegenda] = [new Set<string>(), new Set<string>()];
        for (const [vez, comando] of comandos.entries()) {
          // The clip is looked up again before each command, since the one before may have
          // answered another project or split the clip. If nothing plays that second any more, the
          // command is left out. The second command always goes by way of the picture.
          const lugar = queToca(projeto, vez ? segundo : 4.5, vez ? 'video' : tipo);
          if (!lugar) continue;
          const efeito = await COMANDOS[comando]!(projeto, lugar);
          projeto = normalizar(efeito.projeto ?? projeto);
          // Both sets grow over the two commands: what the first one took out must still be
          // missing after the second.
          for (const palavra of efeito.fora ?? []) fora.add(palavra);
          for (const palavra of efeito.semLegenda ?? []) semLegenda.add(palavra);
        }
        // Where neither command changed anything there is nothing to judge.
        if (JSON.stringify(projeto) === antes) return [];
        return falhasDe(projeto, fora, semLegenda).map(
          (falha) => `${comandos}, ${tipo}, ${segundo}: ${falha}`,
        );
      }),
    );
    assert.deepEqual(falhas.flat(), []);
  });

function pares<T>(lista: readonly T[]): [T, T][] {
  // Ordered, and with each item beside itself: `[a, b]` gives aa, ab, ba and bb.
  return lista.flatMap((um) => lista.map((outro): [T, T] => [um, outro]));
}

/** The clip that plays this second of the speech, on a track of this kind where there is one. */
function queToca({ trilhas }: Projeto, segundo: number, tipo: string): ClipeNaTrilha | undefined {
  // `segundo` is a second of the file, so the clip is found wherever earlier commands have moved
  // it. The end is exclusive, and at a cut only the later clip matches.
  const lugares = trilhas.flatMap((trilha) =>
    trilha.clipes
      .filter(
        ({ caminho, entrada, saida }) => caminho === 'fala.mp4' && entrada <= segundo && segundo < saida!,
      )
      .map((clipe) => ({ trilha, clipe })),
  );
  return lugares.find((lugar) => lugar.trilha.tipo === tipo) ?? lugares[0];
}

/** What is said while the clip plays, and what its separated sound says beyond it where no other film is seen. */
function falaDe(projeto: Projeto, clipe: Clipe): string[] {
  // A word that both the picture and its separated sound play appears twice here; the caller
  // collects the answer in a set.
  const partes = [clipe, ...vinculadosA(projeto, [clipe]).map((junto) => junto.clipe)];
  const meios = partes.flatMap((parte) =>
    ditasEm(parte).map(({ texto, de, ate }) => ({ texto, t: tempoNaTimeline(parte, (de + ate) / 2) })),
  );
  // Suppose the picture runs from 0 to 5 and its sound to 6. A word around 5.5 lies beyond the
  // picture and goes too if no film is seen there; if another clip's picture is there, the word
  // stays.
  const dele = ({ t }: { t: number }): boolean => clipe.inicio <= t && t < fimDoClipe(clipe);
  return meios
    .filter((meio) => dele(meio) || noMomento(projeto, meio.t).vistas.length === 0)
    .map(({ texto }) => texto);
}

const PASSO = 0.05;

function falhasDe(projeto: Projeto, fora: ReadonlySet<string>, semLegenda: ReadonlySet<string>): string[] {
  // Takes 300 samples, each in the middle of its step (0.025, 0.075 and so on), so that none falls
  // on a cut at a multiple of 0.05. The 15 s leave room after the 12 s of speech for a clip that
  // moves later.
  const momentos = Array.from({ length: 15 / PASSO }, (_, i) => noMomento(projeto, (i + 0.5) * PASSO));
  const cronometradas = projeto.trilhas.every(({ textos }) => textos.every(({ palavras }) => palavras));
  return TUDO.flatMap((palavra) => {
    // Comparing only the beginning lets a word pass to which the hand-corrected scene has added an
    // ending.
    const escrita = ({ escritas }: Momento): boolean => escritas.some((uma) => uma.startsWith(palavra));
    const quando = momentos.flatMap(({ ouvidas }, i) => (ouvidas.includes(palavra) ? i : []));
    const oQue = `"${palavra}" em ${quando.map((i) => (i * PASSO).toFixed(2))}`;
    // A word taken out needs only to be gone. Its text is checked just where all captions have
    // timed words, because a caption without them can't be expected to lose a single one.
    if (fora.has(palavra))
      return [
        quando.length > 0 && `${oQue} ainda se ouve`,
        cronometradas && momentos.some(escrita) && `${oQue} ainda se lê`,
      ].filter((falha) => falha !== false);
    // For a word that is never heard this falls back to the first sample; `seguida` is false then,
    // so the word is reported in any case.
    const meio = momentos[quando[quando.length >> 1] ?? 0]!;
    // At least 7 samples, about a third of a second, with at most one missing in between. Samples
    // 20 to 31 are 12 with a distance of 11, which is below 13; with two missing, 20 to 33, the
    // distance is 13 and the word counts as heard twice.
    const seguida = quando.length > 6 && quando.at(-1)! - quando[0]! < quando.length + 1;
    // Everything is judged at the middle of the word, away from transitions at its edges. The
    // limit of four read words fits the longest caption of the scenes, three words plus the added
    // "SIM!"; more means that two captions stand there at once.
    return [
      !(seguida && meio.ouvidas.length === 1) && `${oQue} não se ouve uma vez`,
      // A sound may outlast its picture, but never stands under another one.
      meio.vistas.length > 0 && !meio.vistas.includes(palavra) && `${oQue} sob ${meio.vistas}`,
      new Set(meio.grupos).size > 1 && `${oQue} desvinculada`,
      !semLegenda.has(palavra) && !escrita(meio) && `${oQue} com ${meio.escritas}`,
      meio.escritas.length > 4 && `${oQue} com ${meio.escritas}`,
    ].filter((falha) => falha !== false);
  });
}

/** What is seen, heard and read in the middle of each word's second. */
const passar = (projeto: Projeto): string[] =>
  TUDO.map((_, i) => {
    const { vistas, ouvidas, escritas } = noMomento(projeto, i + 0.5);
    // Gives seen/heard/read, with nothing between the slashes for what is absent: a word that is
    // only seen becomes `word//`.
    return [vistas, ouvidas, escritas].map((palavras) => palavras.join('+')).join('/');
  });
const inteiras = TUDO.map((palavra) => `${palavra}/${palavra}/${palavra}`);

test('a film whose separated sound an agent removes stays in its place, and what follows in step', async () => {
  const projeto = await arquivoCom(normalizar({ trilhas: copiar(CENAS['som separado']!) }).trilhas);
  const { aviso } = await chamar(removerClipe, { projeto, trilha: 'a', clipe: 0 });
  assert.match(
    String(aviso),
    /^6 cartela\(s\) de legenda .*o vídeo de que este som foi separado ficou, mudo/,
  );
  // The picture keeps its six seconds, so no gap closes: the first six words lose sound and
  // caption, and the rest must be exactly as before.
  const mudas = TUDO.slice(0, 6).map((palavra) => `${palavra}//`);
  assert.deepEqual(passar(await salvo(projeto)), [...mudas, ...inteiras.slice(6)]);
});

test('what an agent moves on a track of silent pictures leaves the captions of the film below', async () => {
  const cobertura = [1, 5].map((inicio) => ({ caminho: 'praia.mp4', inicio, saida: 1, _canais: 0 }));
  const { trilhas } = normalizar({
    trilhas: [
      filmes,
      trilha('c', 'video', { clipes: cobertura.map((um) => ({ ...um, _duracaoArquivo: 1 })) }),
      texto,
    ],
  });
  const projeto = await arquivoCom(trilhas);
  await chamar(removerClipe, { projeto, trilha: 'c', clipe: 0 });
  const [primeira, coberta, ...resto] = inteiras;
  // The second picture has moved from 5 to 1, where the removed one was. So only the second word
  // is hidden behind a picture, the sixth is seen again, and all stay heard and captioned.
  assert.deepEqual(passar(await salvo(projeto)), [primeira, coberta?.replace(/^[^/]+/, ''), ...resto]);
});

test('volume lines close with the cut, and what says or plays something else stays', () => {
  const projeto = normalizar({
    trilhas: [
      trilha('v', 'video', { clipes: [clipe(0, 0, 6), clipe(6, 6, 12)], envelope: '0:1,7:1,7.5:0.2,12:0.2' }),
      { ...musica, envelope: '0:0.3,8:0.3,9:1' },
      trilha('t', 'texto', { textos: [{ texto: 'PROMOÇÃO DE HOJE', inicio: 0.25, fim: 2.75 }] }),
    ],
  });
  const [v, m, t] = projeto.trilhas;
  // The command changes the project in place, so `v`, `m` and `t` show the result.
  DA_PAGINA['riscar uma palavra']!(projeto, { trilha: v!, clipe: v!.clipes[0]! });
  // The cut takes out 1.57 s, and the points of the film's own line move by as much: 7 to 5.43,
  // 7.5 to 5.93 and 12 to 10.43. The music with its line, and the title that nobody says, are left
  // as they were.
  assert.deepEqual(
    [v!.envelope, m!.envelope, m!.clipes[0]!.saida, t!.textos.map(({ texto }) => texto)],
    ['5.43:1.000,5.93:0.200,10.43:0.200', '0:0.3,8:0.3,9:1', 12, ['PROMOÇÃO DE HOJE']],
  );
});
