// The tools that find cuts and make them: pauses, decupage and viral stretches.

import { basename } from 'node:path';
import type { ItemDoPlano, PausasDoArquivo, PlanoDeCortes, TrechoDoPlano } from '../../comum/api.ts';
import { type Fala, falaSem } from '../../comum/cartelas.ts';
import { type ClipeNaTrilha, emPassagens, unidos } from '../../comum/clipes.ts';
import { arredondar } from '../../comum/numeros.ts';
import { dizAlgo, faladosJuntos } from '../../comum/ouvidos.ts';
import { dentroDe, MENOR_GANHO, segundosFora, valeCortar } from '../../comum/pausas.ts';
import type { Clipe, Projeto } from '../../comum/projeto.ts';
import { trechosComSom } from '../../motor/lib/analise/cortes.ts';
import { analisar, lerProcura } from '../../motor/lib/analise/cortes-virais.ts';
import { partesDe, soma, trechosAprovados } from '../../motor/lib/analise/decupagem.ts';
import { decupar as planejarCortes } from '../../motor/lib/analise/decupar.ts';
import { doCache } from '../../motor/lib/fala/transcricao.ts';
import { existe } from '../../motor/lib/sistema/existe.ts';
import { chamada } from '../chamada.ts';
import { comoVeio } from '../ferramenta/valores.ts';
import {
  bool,
  caminho,
  ENUMS,
  ferramenta,
  num,
  OBRIGATORIO,
  opcao,
  PROJETO,
  propria,
  refDeClipe,
  refDeTrilha,
  txt,
} from '../ferramenta.ts';
import {
  avisos,
  carregar,
  editar,
  exigirTrechos,
  medir,
  ouvirAoLado,
  substituirEAssentar,
} from '../projeto.ts';
import { alvosDoCorte } from './cortes/alvos.ts';
import { exigirAlgum, notarMostrado, oAprovado } from './cortes/aprovar.ts';
import { type CorteAchado, filmeDaGravacao } from './cortes/no-filme.ts';

/** What a plan is made for: clips that play different parts of one file. */
type Tomada = { clipes: readonly Clipe[]; caminho: string; duracao: number; plano: PlanoDeCortes };

/**
 * Both cutting tools spread these in and hand them to `alvosDoCorte`, so a track or a clip is
 * named in the same way for either.
 */
const ALVO = {
  projeto: PROJETO,
  trilha: refDeTrilha(),
  clipe: refDeClipe(undefined, 'índice do clipe na trilha, a partir de 0 (padrão: todos em que alguém fala)'),
};
const PERFIL = opcao('o quanto cortar', ENUMS.perfilCorte, { padrao: 'pausas' });
/**
 * Limits only `detalhe`: the count in `trechos` and the seconds in `removeria` cover all
 * stretches. The description of `cortar_pausas` says 40 in words, so the two change together.
 */
const TRECHOS_MOSTRADOS = 40;
const SEM_PAUSAS = 'não há pausa a cortar: nada mudou';
const SEM_FALA =
  'ninguém fala neste clipe: o corte deixa só os sons mais altos dele, e uma paisagem sai picada';

export const cortesVirais = ferramenta({
  nome: 'cortes_virais',
  descricao:
    'Analisa um vídeo FALADO e devolve os melhores trechos, o melhor primeiro, para virarem vídeos curtos de rede social. ' +
    'Roda inteiro na máquina, sem custo por minuto: usa a transcrição palavra por palavra, a energia da voz, os ' +
    'ganchos das frases e a densidade da fala. Cada corte vem com pontos, motivos por extenso, texto e limites que ' +
    'nunca partem uma palavra. Com pouca fala, cortes vem vazio e aviso diz o motivo. Não altera nenhum projeto: ' +
    'para usar um corte, passe de e ate como entrada e saida em importar. Com projeto, nada do que já foi cortado do ' +
    'filme volta: só vem o que ele toca, e um corte que ele toca em pedaços os traz em trechos (importe um atrás do ' +
    'outro). Vem também o som que o filme tem ali: se a câmera fica muda, e os microfones gravados com ela (importe ' +
    'cada um numa trilha de áudio, com em igual a inicio, contado do começo do trecho).',
  familia: 'virais',
  modo: 'longa',
  propriedades: {
    caminho: caminho('o vídeo (ou áudio) falado', 'o arquivo', OBRIGATORIO),
    idioma: opcao(
      'idioma da fala; auto detecta, e fixar outro que não o falado faz o texto sair traduzido ou errado',
      ENUMS.idioma,
      { padrao: 'auto' },
    ),
    minDur: num('segundos do corte mais curto; 12 se não vier'),
    maxDur: num('segundos do corte mais longo; 45 se não vier'),
    duracao: num(
      'duração exata desejada em segundos, com ±0.3 s; corta entre duas palavras, mesmo no meio da frase. Vai no ' +
        'lugar de minDur e maxDur',
    ),
    quantos: num('quantos cortes devolver, no máximo', { padrao: 5 }),
    projeto: caminho('projeto em que o vídeo já foi editado, ou tem microfones à parte', 'o projeto'),
  },
  conferir(args) {
    // `minDur ?? maxDur` is defined as soon as either was given, even as 0, so one limit beside
    // `duracao` is enough to refuse the call.
    if (args.duracao !== undefined && (args.minDur ?? args.maxDur) !== undefined)
      throw new Error(
        'use `duracao` (alvo exato) OU `minDur`/`maxDur` (faixa), não os dois. Nada foi alterado.',
      );
    // Compares the limits after `lerProcura` has read them, and not as they came: a `minDur` given
    // alone still has to fit the longest cut that applies without a `maxDur`.
    const { minDur, maxDur } = lerProcura(args);
    if (minDur >= maxDur) throw new Error(`minDur=${minDur} tem de ser menor que maxDur=${maxDur}.`);
  },
  // The quick refusals come first: a project that can't be opened, a file that isn't there, a file
  // without sound. `analisar`, the long step, starts after them and stops with the signal of the
  // call.
  async executar({ caminho: arquivo, projeto, ...opcoes }) {
    const aberto = projeto ? (await carregar(projeto)).projeto : undefined;
    if (!(await existe(arquivo))) throw new Error(`o arquivo não existe: ${arquivo}`);
    if (!(await medir(arquivo)).temAudio)
      throw new Error(`${basename(arquivo)} não tem trilha de áudio — não há fala para analisar.`);
    // Without a project `filme` stays undefined, and so does `trechos`. With one,
    // `filmeDaGravacao` throws if the project doesn't play the file, so `trechos` is never an
    // empty list here.
    const filme = aberto && (await filmeDaGravacao(aberto, arquivo));
    const { trechos } = filme ?? {};
    // `trechos` tells the search which stretches of the file the film still plays, in seconds of
    // the file.
    const analise = await analisar(arquivo, { ...opcoes, trechos, signal: chamada().signal });
    // On the page, they stand in the order of the talk.
    const cortes = analise.cortes.toSorted((a, b) => b.pontos - a.pontos);
    // A cut may lose seconds that the film doesn't play, so `filme.cortes` gets the shortest
    // length asked for along with the cuts. Without a project they go out as they were found.
    const achados: CorteAchado[] = filme ? filme.cortes(cortes, lerProcura(opcoes).minDur) : cortes;
    return { ...analise, cortes: achados };
  },
});

export const cortarPausas = ferramenta({
  nome: 'cortar_pausas',
  descricao:
    'Detecta silêncio e respiração e devolve os trechos com som (os 40 primeiros, em segundos do arquivo). Sem clipe, ' +
    'em todos os clipes da trilha em que alguém fala: fotos, planos mudos e paisagens ficam inteiros. Com aplicar, ' +
    'troca cada clipe pelos pedaços falados: é o corte seco que dá ritmo a vídeo falado. O que vem depois recua junto, ' +
    'também o que as outras trilhas põem por cima (imagens, efeitos), e as legendas acompanham a fala, com o que a ' +
    'pessoa corrigiu. Sem trilha vale a primeira de vídeo; um clipe de trilha só de áudio precisa de trilha (num ' +
    'projeto novo, a de áudio é "1").',
  modo: 'longa',
  propriedades: {
    ...ALVO,
    perfil: PERFIL,
    aplicar: bool('troca os clipes pelos trechos com som; sem isto só informa', { padrao: false }),
  },
  // Looking and cutting share one path: clips are chosen and files measured on the project as
  // loaded, then `cortesEm` works out the cuts. When applying, it does so again on the project
  // that `editar` hands over, which may have changed during the measuring.
  async executar(args) {
    const { projeto: aberto } = await carregar(args.projeto);
    const alvos = await alvosDoCorte(aberto, args, { corta: args.aplicar });
    const antes = alvos(aberto);
    const { signal } = chamada();
    const medidas = new Map<string, PausasDoArquivo>();
    // Goes by file and not by clip: a recording that lies on the track in twenty pieces is
    // measured once.
    for (const caminho of new Set(antes.map(({ clipe }) => clipe.caminho)))
      medidas.set(caminho, await trechosComSom(caminho, { perfil: args.perfil, signal }));
    const { comSom, outrosEm } = await ouvirAoLado(aberto, antes, args.perfil);
    // Takes the project as an argument because the clips must belong to the one that is changed:
    // cuts worked out on `aberto` would point at objects that `editar` doesn't save.
    const cortesEm = (projeto: Projeto) => {
      const outros = outrosEm(projeto);
      return alvos(projeto).flatMap((lugar) => {
        const medida = medidas.get(lugar.clipe.caminho);
        // One that was added meanwhile.
        if (!medida) return [];
        // `saida` may be null, for a clip that plays to the end of its file, so the measured
        // duration goes along for `partesDe` to settle where it ends.
        const parte = { ...parteDe(lugar.clipe), duracao: medida.duracao };
        const { de, ate } = partesDe(parte)[0]!;
        // Sound from beside the clip is joined to its own before the limits are applied, so what
        // is quiet in this file but heard there counts as sound. For a clip from 10 to 20 s,
        // `segundosFora` then counts against a length of 10.
        const trechos = dentroDe(unidos([...medida.trechos, ...outros(lugar)]), de, ate);
        return { ...lugar, trechos, removido: segundosFora(trechos, ate - de) };
      });
    };
    // Only for a named clip: without one, `alvosDoCorte` has already kept to the clips in which
    // somebody speaks, or thrown if there were none.
    const aviso = args.clipe === undefined ? undefined : await avisoDoMudo(antes);
    if (args.aplicar)
      return editar(args.projeto, async (projeto) => {
        const cortes = cortesEm(projeto);
        // Looks at all the cuts, before `valeCortar` drops those that gain too little, so a clip
        // without any stretch can't slip by in the filter.
        exigirTrechos(cortes);
        const valem = cortes.filter(valeCortar);
        if (!valem.length) return { pedacos: 0, encurtou: 0, aviso: avisos(aviso, SEM_PAUSAS) };
        const trocados = await substituirEAssentar(projeto, valem, comSom);
        return { ...trocados, aviso: avisos(aviso, trocados.aviso) };
      });
    const cortes = cortesEm(aberto);
    // The index is the clip's place on the track, and not among the clips looked at: if clips 0
    // and 2 speak, they are told as 0 and 2, which is what `clipe` takes in the next call.
    // `indexOf` finds it because `corte.clipe` is the very object on the track.
    const trechos = cortes.flatMap((corte) =>
      corte.trechos.map((trecho) => ({
        ...(cortes.length > 1 && { clipe: corte.trilha.clipes.indexOf(corte.clipe) }),
        ...trecho,
      })),
    );
    // Rounded once, after the sum, so that the rounding of many clips doesn't add up.
    const removeria = arredondar(
      cortes.reduce((soma, { removido }) => soma + removido, 0),
      2,
    );
    const detalhe = trechos.slice(0, TRECHOS_MOSTRADOS);
    // All files were measured with the same `perfil`, so the first answer speaks for them. The
    // defaults cover an empty map.
    const [{ perfil = '' } = {}] = medidas.values();
    return { perfil, trechos: trechos.length, removeria, detalhe, aviso };
  },
});

/** For a clip that was named: one of many isn't cut then. */
async function avisoDoMudo([lugar]: readonly ClipeNaTrilha[]): Promise<string | undefined> {
  // Reads only a transcript that is already there and never makes one, so a file that nobody has
  // transcribed gets no warning.
  const ouvida = lugar && (await doCache(lugar.clipe.caminho));
  return ouvida && !dizAlgo(lugar.clipe, ouvida.palavras) ? SEM_FALA : undefined;
}

export const decupar = ferramenta({
  nome: 'decupar',
  descricao:
    'Corta pela FALA, em duas etapas, como um editor humano: um clipe, ou sem clipe todos os da trilha em que alguém ' +
    'fala. Sem aprovados, só devolve o plano e nada é alterado: cada trecho que sairia (pausa, falso começo, som sem ' +
    'palavra) com id, intervalo, motivo e a frase dita, e a duração antes e depois. Nenhuma palavra se perde: um falso ' +
    'começo só sai quando a frase seguinte o diz de novo inteiro. Com aprovados (ids do plano, ou "todos"), corta só o ' +
    'aprovado e troca os clipes pelos trechos que ficam; as legendas acompanham a fala, sem as palavras que saem. ' +
    'Mostre o plano à pessoa antes de aprovar. Precisa do modelo de fala instalado (veja catalogo). Um id vale para o ' +
    'trecho que o plano mostrou, também se o filme mudar depois.',
  modo: 'longa',
  propriedades: {
    ...ALVO,
    idioma: txt('código do idioma da fala, ex. pt; auto detecta', { padrao: 'auto' }),
    perfil: PERFIL,
    aprovados: propria(
      'ids do plano a cortar, ex. ["p1","p2"], ou ["todos"]; sem isto só mostra o plano',
      { type: 'array', items: { type: 'string' } },
      lerAprovados,
    ),
  },
  // Before the speech is transcribed to make the plan.
  conferir: ({ aprovados }) => aprovados && exigirAlgum(aprovados),
  // The plan is made anew in both steps. The first notes what was shown and returns; the second
  // narrows the new plan to what was shown and approved, and only then opens the project for
  // editing.
  async executar({ idioma, perfil, ...args }) {
    const { projeto } = await carregar(args.projeto);
    // The language goes along because telling who speaks may already need a transcription. A
    // locked track is refused here when ids were given, before the plan is made.
    const alvos = await alvosDoCorte(projeto, { ...args, idioma }, { corta: Boolean(args.aprovados) });
    const antes = alvos(projeto);
    const { comSom, outrosEm } = await ouvirAoLado(projeto, antes, perfil);
    const outros = outrosEm(projeto);
    const ouvidas: Tomada[] = [];
    // Each group is planned on its own and shares one file, so a file that the film plays twice
    // gives two plans, and its items can stand in both.
    for (const clipes of emPassagens(antes.map(({ clipe }) => clipe))) {
      const { caminho } = clipes[0]!;
      // The whole file is opened, from 0 to its end, and `partes` names the pieces that the clips
      // of this group play. `outros` is gathered from these clips alone, so sound beside another
      // playing of the file doesn't count here.
      const opcoes = {
        idioma,
        perfil,
        filme: faladosJuntos(projeto.trilhas, caminho),
        signal: chamada().signal,
        outros: antes.filter(({ clipe }) => clipes.includes(clipe)).flatMap(outros),
        de: 0,
        ate: null,
        partes: clipes.map(parteDe),
      };
      const { plano, duracao } = await planejarCortes(caminho, opcoes);
      // The ids must be given before the push, as they go on from the items already in `ouvidas`.
      ouvidas.push({ clipes, caminho, duracao, plano: comIdsDesde(plano, ouvidas) });
    }
    // Keeps the order of `ouvidas`. Both `oAprovado` and the join by index after it rely on that.
    const doPlano = ouvidas.map(({ caminho, plano }) => ({ caminho, itens: plano.itens }));
    if (!args.aprovados) {
      // Without this note the next call has only the ids to go by, and a `p2` of a changed film
      // could be another stretch.
      notarMostrado(args, doPlano);
      return mostrarPlano(ouvidas);
    }

    const { aprovados, itens, aviso } = oAprovado(doPlano, args, args.aprovados);
    // `itens[i]` belongs to `ouvidas[i]`. The items now hold only the seconds that are in both
    // plans, under the ids that the person saw.
    const tomadas = ouvidas.map((tomada, i) => ({ ...tomada, plano: { ...tomada.plano, itens: itens[i]! } }));
    const falas = await falasSem(tomadas, aprovados);
    // The clips are looked up again in the project that is being edited. One whose file has no
    // plan is left out, and so stays whole.
    const cortado = await editar(args.projeto, async (projeto) => {
      const cortes = alvos(projeto).flatMap((lugar) => {
        const tomada = tomadaDe(lugar.clipe, tomadas);
        if (!tomada) return [];
        const parte = { ...parteDe(lugar.clipe), duracao: tomada.duracao };
        const trechos = trechosAprovados(tomada.plano, aprovados, parte);
        // `soma(partesDe(parte))` is the length that the clip plays now, so `removido` is what it
        // would lose.
        const removido = segundosFora(trechos, soma(partesDe(parte)));
        return { ...lugar, trechos, removido, fala: falas.get(tomada.caminho) };
      });
      exigirTrechos(cortes);
      // A clip without an approved item loses next to nothing and isn't replaced, so it stays the
      // same clip.
      const mudam = cortes.filter(({ removido }) => removido >= MENOR_GANHO);
      const trocados = await substituirEAssentar(projeto, mudam, comSom);
      return { ...trocados, aviso: avisos(aviso, trocados.aviso) };
    });
    return { etapa: 'cortado' as const, aprovados, ...cortado };
  },
});

export const FERRAMENTAS = [cortesVirais, cortarPausas, decupar];

/**
 * A null `ate` means up to the end of the file. Whoever needs a number there adds `duracao`.
 */
function parteDe({ entrada, saida }: Clipe): { de: number; ate: number | null } {
  return { de: entrada, ate: saida };
}

/**
 * A lone string such as "p1" is refused and not wrapped into a list. An empty list passes here and
 * is refused by `conferir`.
 */
function lerAprovados(valor: unknown): string[] {
  if (Array.isArray(valor)) return valor.map(comoVeio);
  throw new Error(
    'aprovados precisa ser uma lista, ex. aprovados:["p1","p2"] ou ["todos"]. Nada foi alterado.',
  );
}

/** A file may be played twice. */
function tomadaDe({ caminho, entrada, inicio }: Clipe, tomadas: readonly Tomada[]): Tomada | undefined {
  // Source start and place in the film together tell two playings apart. If the clip has moved or
  // been trimmed since the plan was made, neither may fit, and the first plan of its file serves.
  // Undefined means that the file has none.
  const doArquivo = tomadas.filter((tomada) => tomada.caminho === caminho);
  return (
    doArquivo.find(({ clipes }) => clipes.some((um) => um.entrada === entrada && um.inicio === inicio)) ??
    doArquivo[0]
  );
}

/**
 * Each plan counts from its own start, so the ids are given anew across the call: after three
 * items, the next plan begins at p4. The plan that came in isn't changed.
 */
function comIdsDesde(plano: PlanoDeCortes, anteriores: readonly Tomada[]): PlanoDeCortes {
  const desde = itensDe(anteriores).length + 1;
  return { ...plano, itens: plano.itens.map((item, i) => ({ ...item, id: `p${desde + i}` })) };
}

function itensDe(tomadas: readonly Tomada[]): ItemDoPlano[] {
  return tomadas.flatMap(({ plano }) => plano.itens);
}

/** What is said in each file, without the words that go. */
async function falasSem(
  tomadas: readonly Tomada[],
  aprovados: readonly string[],
): Promise<Map<string, Fala>> {
  const falas = new Map<string, Fala>();
  for (const caminho of new Set(tomadas.map((tomada) => tomada.caminho))) {
    // Takes in all the playings of the file, since there is one transcript for them. The ids are
    // unique across the plans, so `includes` can't pick an item of another file.
    const itens = itensDe(tomadas.filter((tomada) => tomada.caminho === caminho));
    const saem = itens.filter(({ id }) => aprovados.includes(id));
    const fala = falaSem(saem, (await doCache(caminho))?.palavras);
    // A file without a result gets no entry, and its clips are then replaced with `fala`
    // undefined.
    if (fala) falas.set(caminho, fala);
  }
  return falas;
}

function mostrarPlano(tomadas: readonly Tomada[]) {
  // Adds up one field over all the plans, so a file that is played twice counts with both
  // playings.
  const somar = (campo: 'antes' | 'depois' | 'removido'): number =>
    arredondar(
      tomadas.reduce((total, { plano }) => total + plano[campo], 0),
      3,
    );
  // Counts files and not plans: two playings of one file don't add its name to every line, but a
  // second file does.
  const arquivos = new Set(tomadas.map(({ caminho }) => caminho));
  const mostrado = ({ caminho }: Tomada, { de, ate, motivo, evidencia }: TrechoDoPlano) => ({
    ...(arquivos.size > 1 && { arquivo: basename(caminho) }),
    de,
    ate,
    motivo,
    frase: evidencia,
  });
  // Only `itens` carry ids. What is listed in `fica_de_fora` has none, so it can be read but not
  // approved.
  return {
    etapa: 'plano' as const,
    nada_foi_alterado: true,
    antes: somar('antes'),
    depois: somar('depois'),
    removeria: somar('removido'),
    itens: tomadas.flatMap((tomada) =>
      tomada.plano.itens.map((item) => ({ id: item.id, tipo: item.tipo, ...mostrado(tomada, item) })),
    ),
    fica_de_fora: tomadas.flatMap((tomada) =>
      tomada.plano.bloqueados.map((trecho) => mostrado(tomada, trecho)),
    ),
    proximo_passo: itensDe(tomadas).length
      ? 'mostre o plano à pessoa; para cortar chame de novo com aprovados:["p1",…] ou ["todos"]'
      : 'nada para cortar: a fala já está limpa',
  };
}
