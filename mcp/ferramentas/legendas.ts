// The tools that make captions from speech, and read and write SRT files. Each card that they make names its
// source, so that a repeated call replaces it and leaves the person's own cards alone.

import { basename, dirname } from 'node:path';
import type { CartelaDeFala, RespostaSrtLido } from '../../comum/api.ts';
import {
  type CorrecoesDoArquivo,
  cartelasDosClipes,
  correcoesDoArquivo,
  corrigirCartelas,
  ehLegenda,
  emSeguida,
  encadear,
  fecharVaos,
  lidasCom,
  recuoAteOFilme,
  semCobrirASeguinte,
  trilhaDasLegendas,
} from '../../comum/cartelas.ts';
import type { ClipeNaTrilha } from '../../comum/clipes.ts';
import { tamanhoDoQuadro } from '../../comum/formatos.ts';
import { ESTILOS } from '../../comum/legendas.ts';
import { ARQUIVO_DE_PROJETO } from '../../comum/nomes.ts';
import { arredondar } from '../../comum/numeros.ts';
import { faladosJuntos, quemSoa } from '../../comum/ouvidos.ts';
import {
  type Cartela,
  type Clipe,
  emComum,
  normalizarTexto,
  type Projeto,
  porInicio,
  type Trecho,
  type Trilha,
  trechoDoClipe,
} from '../../comum/projeto.ts';
import { transcrever } from '../../motor/lib/fala/legenda.ts';
import * as legibilidade from '../../motor/lib/fala/legibilidade.ts';
import * as srt from '../../motor/lib/fala/srt.ts';
import { existe } from '../../motor/lib/sistema/existe.ts';
import { gravarAtomico } from '../../motor/lib/sistema/gravar.ts';
import { abs, exigirDentroDasPastas, garantirPasta } from '../caminhos.ts';
import { chamada } from '../chamada.ts';
import {
  bool,
  caminho,
  ENUMS,
  ferramenta,
  hex,
  num,
  OBRIGATORIO,
  opcao,
  PROJETO,
  refDeClipe,
  refDeTrilha,
} from '../ferramenta.ts';
import {
  acharClipe,
  acharTrilha,
  avisos,
  carregar,
  desencavalarLegendas,
  editar,
  fimDe,
  fimDoVideo,
  garantirId,
  garantirTrilha,
  medir,
  porNoQuadro,
  reencontrarArquivo,
  reencontrarPedacos,
  removerCartelas,
  tirarLegendasDoClipe,
  trilhasDeTexto,
} from '../projeto.ts';

export const IDIOMA_DA_FALA = opcao(
  'idioma da fala; auto detecta, e fixar um idioma diferente do falado faz a transcrição sair traduzida ou errada',
  ENUMS.idioma,
  { padrao: 'auto' },
);

export const MODELO_DE_FALA = opcao(
  'modelo de transcrição (padrão: o melhor já instalado); small acerta mais que base e leva o triplo do tempo',
  ENUMS.modeloLegenda,
);

const POSICAO = { palavra: 'posição' } as const;
const DESTINO_DO_SRT = 'o destino do SRT';
/** An answer names no more clips than this. */
const NOMEADOS = 5;

/** The refusal of `exportar_srt` for a project without any card. */
export class SemCartelas extends Error {}

export const legendar = ferramenta({
  nome: 'legendar',
  descricao:
    'Transcreve a fala de um arquivo, nesta máquina, e cria as legendas na trilha de texto: de todos os pedaços em ' +
    'que ele foi cortado na trilha ou, com clipe, só de um. Respeita o corte e a velocidade constante de cada clipe ' +
    '(rampa, reverso e congelamento não entram na conta). As cartelas passam pela régua de leitura (20 caracteres ' +
    'por segundo, 1 a 7 s, 2 linhas) e o aviso diz o que foi ajustado e quantos clipes da trilha seguem sem legenda. ' +
    'Legendar de novo SUBSTITUI as legendas desses clipes; as de outros clipes e os textos escritos à mão ficam. ' +
    'Um clipe sem som ou sem fala é recusado e nada muda. A primeira transcrição de um arquivo longo leva ' +
    'minutos e fica em cache; transcricao.vezesTempoReal mede a velocidade, para escolher o modelo.',
  familia: 'legenda',
  modo: 'longa',
  propriedades: {
    projeto: PROJETO,
    trilha: refDeTrilha(
      'id, nome ou índice da trilha (padrão: a primeira de vídeo ou, se nela nada se ouve, a primeira de áudio)',
    ),
    clipe: refDeClipe(
      {},
      'índice do clipe na trilha, a partir de 0, para legendar só ele (padrão: todos os que tocam o arquivo do primeiro que se ouve)',
    ),
    idioma: IDIOMA_DA_FALA,
    modelo: MODELO_DE_FALA,
    estilo: opcao(
      'animação palavra a palavra, em maiúsculas; as quatro últimas mostram a frase em bloco',
      ENUMS.estiloLegenda,
      { padrao: 'karaoke' },
    ),
    sfx: opcao('movimento da cartela', ENUMS.sfx, { padrao: 'nenhum' }),
    palavras: num('palavras por cartela nos estilos palavra a palavra', { padrao: 3 }),
    posicao: opcao(
      'lugar no quadro (padrão: centro, ou onde não há outras legendas)',
      ENUMS.posicaoTexto,
      POSICAO,
    ),
    cor: hex('cor do texto', { padrao: '#FFFFFF' }),
    corAtiva: hex('cor da palavra que está sendo dita', { padrao: '#C6FF00' }),
    tamanho: num('tamanho da cartela', { padrao: 1 }),
    refazer: bool('transcreve de novo, em vez de ler o cache', { padrao: false }),
    semFala: bool('um clipe sem fala devolve cartelas:0 e um aviso, em vez de erro', { padrao: false }),
  },
  async executar(args) {
    const { projeto: antes, arquivo } = await carregar(args.projeto);
    const trilha = trilhaDaFala(antes, args);
    const ouvido = trilha.clipes.findIndex(quemSoa(antes.trilhas));
    const clipe = acharClipe(trilha, args.clipe ?? Math.max(0, ouvido));
    const nome = basename(clipe.caminho);
    const { temAudio, duracao } = await medir(clipe.caminho);
    if (!temAudio)
      throw new Error(
        `o clipe ${nome} não tem trilha de áudio — não há fala para transcrever. Escolha um clipe com som.`,
      );

    const comeco = performance.now();
    const { estilo, sfx, palavras, posicao, cor, corAtiva, tamanho, refazer } = args;
    const emBloco = !Object.hasOwn(ESTILOS, estilo);
    const { cartelas, idioma, modelo, doCache, ajustes } = await transcrever(clipe.caminho, {
      ...{ idioma: args.idioma, modelo: args.modelo, refazer, signal: chamada().signal },
      filme: faladosJuntos(antes.trilhas, clipe.caminho),
      ...{ modo: emBloco ? 'bloco' : 'dinamica', palavras, tamanho, cor },
    });
    if (cartelas.length === 0) {
      const aviso = `não ouvi fala em "${nome}" (idioma ${idioma}) — as legendas que já existiam ficaram como estavam. Se o vídeo tem fala, tente idioma:"auto" ou outro modelo; se é só música, não há o que legendar.`;
      if (!args.semFala) throw new Error(aviso);
      return { projeto: arquivo, cartelas: 0, idioma, aviso, semFala: true };
    }

    const vestidas = cartelas.map((cartela) => ({ ...cartela, animacao: estilo, sfx, corAtiva }));
    const salvo = await editar(arquivo, async (projeto) => {
      const alvos =
        args.clipe === undefined
          ? reencontrarArquivo(projeto, { trilha, clipe })
          : reencontrarPedacos(projeto, antes, { trilha, clipe });
      const { novas, substituidas, aviso } = await trocarLegendas(projeto, alvos, vestidas);
      const noQuadro = await porNoQuadro(projeto, novas, { posicao, usual: 'centro' });
      return {
        cartelas: novas.length,
        substituidas: substituidas || undefined,
        aviso: avisos(aviso, noQuadro, avisoDosQueFaltam(projeto, alvos)),
      };
    });
    const segundos = (performance.now() - comeco) / 1000;
    return {
      ...salvo,
      idioma,
      ajustesDeTempo: ajustes.aparadasNoSom || ajustes.descartadasSemFala ? ajustes : undefined,
      transcricao: {
        ...{ modelo, doCache, segundos: arredondar(segundos, 1), duracaoDoArquivo: arredondar(duracao, 1) },
        vezesTempoReal: doCache ? undefined : arredondar(segundos / duracao, 3),
      },
    };
  },
});

export const exportarSrt = ferramenta({
  nome: 'exportar_srt',
  descricao:
    'Grava as cartelas de texto do projeto num arquivo .srt, que outros players e editores leem. Elas saem em ' +
    'ordem de tempo, com os milissegundos exatos, e as vazias são puladas. Sem arquivo, o .srt fica ao lado do ' +
    'projeto; rodar de novo regrava o mesmo arquivo. O projeto não é alterado.',
  propriedades: {
    projeto: PROJETO,
    arquivo: caminho(
      'onde gravar, terminando em .srt (padrão: o caminho do projeto com .srt no lugar de .qbrn.json)',
      DESTINO_DO_SRT,
    ),
    trilha: refDeTrilha('id, nome ou índice de uma trilha de texto (padrão: todas as de texto)'),
  },
  conferir({ arquivo }) {
    if (arquivo !== undefined) caminhoSrt(arquivo);
  },
  async executar(args) {
    const { projeto, arquivo } = await carregar(args.projeto);
    const aoLado = `${arquivo.replace(ARQUIVO_DE_PROJETO, '')}.srt`;
    const destino = args.arquivo ?? (await exigirDentroDasPastas(aoLado, DESTINO_DO_SRT));
    const trilhas = args.trilha === undefined ? trilhasDeTexto(projeto) : [acharTrilha(projeto, args.trilha)];
    if (trilhas.some(({ tipo }) => tipo !== 'texto'))
      throw new Error(`a trilha "${args.trilha}" não é de texto.`);
    const cartelas = trilhas.flatMap(({ textos }) => textos).filter(({ texto }) => texto.trim());
    if (cartelas.length === 0)
      throw new SemCartelas(
        'o projeto não tem nenhuma cartela de texto para exportar — use legendar ou adicionar_texto antes.',
      );
    await garantirPasta(dirname(destino));
    await gravarAtomico(destino, srt.gerar(cartelas.sort(porInicio)).texto);
    const ate = cartelas.reduce((maior, { fim }) => Math.max(maior, fim), 0);
    return { arquivo: destino, quantas: cartelas.length, ate: arredondar(ate, 3) };
  },
});

export const importarSrt = ferramenta({
  nome: 'importar_srt',
  descricao:
    'Lê um arquivo .srt e cria as cartelas de texto com os tempos como estão (deslocar os adianta ou atrasa). ' +
    'Um bloco malformado é pulado e listado em ignorados; um arquivo sem nenhuma legenda válida é recusado. ' +
    'Importar de novo um arquivo de mesmo nome SUBSTITUI as cartelas que vieram dele, em vez de duplicá-las. ' +
    'Um arquivo que exportar_srt gravou deste projeto, e em que alguém corrigiu textos, corrige as cartelas que já ' +
    'estão aqui e não acrescenta nenhuma.',
  familia: 'srt',
  propriedades: {
    projeto: PROJETO,
    arquivo: caminho('o arquivo .srt a importar', 'o SRT', OBRIGATORIO),
    deslocar: num('segundos somados a todos os tempos', { padrao: 0 }),
    posicao: opcao(
      'lugar no quadro (padrão: baixo, ou onde não há outras legendas)',
      ENUMS.posicaoTexto,
      POSICAO,
    ),
    tamanho: num('tamanho da cartela; 0.62 é o de legenda', { padrao: 0.62 }),
    cor: hex('cor do texto', { padrao: '#FFFFFF' }),
  },
  conferir: ({ arquivo }) => void caminhoSrt(arquivo),
  async executar({ arquivo, deslocar, posicao, tamanho, cor, ...args }) {
    if (!(await existe(arquivo))) throw new Error(`o arquivo não existe: ${arquivo}`);
    const { textos, ignorados } = deslocadas(await srt.lerArquivo(arquivo), deslocar);
    if (textos.length === 0)
      throw new Error(
        'depois de deslocar, nenhuma legenda sobrou dentro do vídeo (todas ficaram antes do tempo zero).',
      );
    const fonteSrt = basename(arquivo);
    const campos = {
      tamanho,
      cor,
      estilo: 'contorno',
      animacao: 'nenhuma',
      origem: 'srt',
      fonteSrt,
    };
    return editar(args.projeto, async (projeto) => {
      const doArquivo = (cartela: Cartela): boolean =>
        cartela.origem === 'srt' && cartela.fonteSrt === fonteSrt;
      const cartelas = trilhasDeTexto(projeto).flatMap((trilha) => trilha.textos);
      const outras = cartelas.filter((cartela) => !doArquivo(cartela));
      const correcoes = correcoesDoArquivo(outras, textos);
      if (correcoes) {
        corrigirCartelas(correcoes);
        return {
          ...{ cartelas: 0, corrigidas: correcoes.textos.size, substituidas: undefined },
          ignorados: ignorados.length ? ignorados : undefined,
          aviso: avisoDasCorrigidas(correcoes),
        };
      }
      const novas = semCobrirASeguinte(emSeguida(textos)).map((legenda) =>
        normalizarTexto({ ...legenda, ...campos }),
      );
      const trilhaDelas = quemPerde(projeto);
      const substituidas = removerCartelas(projeto, doArquivo);
      acrescentar(projeto, novas, trilhaDelas());
      const noQuadro = await porNoQuadro(projeto, novas, { posicao, usual: 'baixo' });
      const recuo = recuoAteOFilme(novas, fimDoVideo(projeto));
      return {
        ...{ cartelas: novas.length, corrigidas: undefined },
        substituidas: substituidas || undefined,
        ignorados: ignorados.length ? ignorados : undefined,
        aviso: avisos(
          recuo > 0 &&
            `as legendas começam em ${arredondar(novas[0]!.inicio, 3)} s, depois do fim do vídeo — se são do começo dele, importe de novo com deslocar:${arredondar(deslocar - recuo, 3)}`,
          lidasCom(outras)(novas) &&
            'já havia legendas nesses momentos, e as duas aparecem ao mesmo tempo — se não é outra língua, tire umas ou outras',
          avisoDeLeitura(novas),
          noQuadro,
        ),
      };
    });
  },
});

export const FERRAMENTAS = [legendar, exportarSrt, importarSrt];

/** The absolute path. This is the one check that keeps captions from being written over a media file. */
export function caminhoSrt(valor: string, rotulo = 'arquivo'): string {
  const arquivo = abs(valor);
  if (/\.srt$/i.test(arquivo)) return arquivo;
  throw new Error(`${rotulo} precisa terminar em .srt (recebi ${basename(arquivo)}). Nada foi alterado.`);
}

/**
 * A narration or a podcast lies on an audio track, under a video track that is empty. Under one that nobody hears, it is
 * meant only by who names no clip.
 */
function trilhaDaFala(
  projeto: Projeto,
  { trilha: ref, clipe }: { trilha?: string | number | undefined; clipe?: unknown },
): Trilha {
  const primeira = (tipo: string) => projeto.trilhas.find((trilha) => trilha.tipo === tipo);
  const soa = quemSoa(projeto.trilhas);
  const [filme, som] = [primeira('video'), primeira('audio')];
  const soSom = clipe === undefined && som?.clipes.some(soa) && !filme?.clipes.some(soa);
  const doSom = ref === undefined && (soSom || !filme?.clipes.length);
  return (doSom && som) || acharTrilha(projeto, ref);
}

/** Replaces the captions of clips that play one file with these, which are timed in it. */
export async function trocarLegendas(
  projeto: Projeto,
  alvos: readonly ClipeNaTrilha[],
  doArquivo: readonly CartelaDeFala[],
) {
  const trilhaDelas = quemPerde(projeto);
  const substituidas = alvos.reduce((soma, alvo) => soma + tirarLegendasDoClipe(projeto, alvo), 0);
  const ditas = cartelasDosClipes(doArquivo, pedacosAoLado(alvos));
  const [L] = tamanhoDoQuadro(projeto.formato, projeto.resolucao);
  const contador = await legibilidade.contarLinhas(doArquivo, L);
  const ajustes = [];
  const novas: Cartela[] = [];
  for (const { clipe } of alvos) {
    const suas = ditas.flatMap(({ pedaco, cartela }) => (pedaco === clipe ? cartela : []));
    // The reading rules apply to timeline seconds: a clip at double speed leaves each card half its time.
    const ajuste = await legibilidade.ajustar(encadear(suas), {
      contador,
      // Before the clip, the captions of its neighbour are read.
      limiteInicio: clipe.inicio,
      limiteFim: arredondar(fimDe(clipe), 2),
    });
    const { entrada, velocidade, caminho } = clipe;
    const origem = { origem: 'legenda', clipe: garantirId(projeto, clipe), _ouvidaEm: caminho };
    for (const cartela of ajuste.cartelas) {
      const _ouvidaAos = arredondar(entrada + (cartela.inicio - clipe.inicio) * velocidade, 2);
      novas.push(normalizarTexto({ ...cartela, ...origem, _ouvidaAos }));
    }
    ajustes.push(ajuste);
  }
  // Where a pause was cut, a little of it is left between the captions of two pieces.
  fecharVaos(novas);
  const doEditor = trilhasDeTexto(projeto)
    .flatMap(({ textos }) => textos)
    .filter(({ _ouvidaEm, origem }) => _ouvidaEm && origem !== 'legenda')
    .filter((cartela) =>
      alvos.some(({ clipe }) => clipe.caminho === cartela._ouvidaEm && sobre(cartela, clipe)),
    );
  acrescentar(projeto, novas, trilhaDelas());
  // As the save would: a word that a cut has left alone may stand for less than a card does.
  desencavalarLegendas(projeto);
  return {
    novas,
    substituidas,
    aviso: avisos(
      legibilidade.resumirAjuste(legibilidade.somarAjustes(ajustes)),
      // The person may have corrected them by hand.
      doEditor.length > 0 &&
        `${doEditor.length} cartela(s) de legenda feitas no editor continuam sobre a mesma fala e aparecem junto com as novas — apague umas ou outras no editor`,
    ),
  };
}

/** All that plays the file on the same tracks: a word across a cut is said by only one of its neighbours. */
function pedacosAoLado(alvos: readonly ClipeNaTrilha[]): Clipe[] {
  const caminhos = new Set(alvos.map(({ clipe }) => clipe.caminho));
  const trilhas = new Set(alvos.map(({ trilha }) => trilha));
  return [...trilhas].flatMap(({ clipes }) => clipes.filter(({ caminho }) => caminhos.has(caminho)));
}

/** Of the clips beside these, which have just been heard, those in which somebody may speak and nobody reads it. */
function avisoDosQueFaltam(projeto: Projeto, alvos: readonly ClipeNaTrilha[]): string | undefined {
  const [{ trilha } = { trilha: undefined }] = alvos;
  const legendas = trilhasDeTexto(projeto).flatMap(({ textos }) => textos.filter(ehLegenda));
  const ouvidos = new Set(alvos.map(({ clipe }) => clipe));
  const soa = quemSoa(projeto.trilhas);
  const faltam = trilha?.clipes.flatMap((clipe, i) =>
    ouvidos.has(clipe) || !soa(clipe) || legendas.some((legenda) => sobre(legenda, clipe)) ? [] : i,
  );
  if (!faltam?.length) return undefined;
  const quais = [...faltam.slice(0, NOMEADOS), ...(faltam.length > NOMEADOS ? ['…'] : [])].join(', ');
  return `${faltam.length} clipe(s) da trilha ainda não têm legenda — chame legendar para cada um, com clipe: ${quais}`;
}

function sobre(cartela: Trecho, clipe: Clipe): boolean {
  return emComum(cartela, trechoDoClipe(clipe)) > 0;
}

/** Call it before cards are removed. Answers the track that had most of them, once they are. */
function quemPerde(projeto: Projeto): () => Trilha | undefined {
  const antes = new Map(trilhasDeTexto(projeto).map((trilha) => [trilha, trilha.textos.length]));
  const perdeu = (trilha: Trilha): number => antes.get(trilha)! - trilha.textos.length;
  return () => {
    const [trilha] = [...antes.keys()].sort((a, b) => perdeu(b) - perdeu(a));
    return trilha && perdeu(trilha) > 0 ? trilha : undefined;
  };
}

/** Among the captions that they replace, if there were any. */
function acrescentar(projeto: Projeto, novas: readonly Cartela[], delas?: Trilha): void {
  const escolhida = delas ?? garantirTrilha(projeto, 'texto');
  const trilha = delas?.textos.length === 0 ? delas : trilhaDasLegendas(projeto.trilhas, novas, escolhida);
  trilha.textos = [...trilha.textos, ...novas];
}

/** The cues that end at or before zero once they are shifted join the ignored blocks. */
function deslocadas(lido: RespostaSrtLido, segundos: number): RespostaSrtLido {
  const todas = lido.textos.map((lida) => ({
    ...lida,
    inicio: Math.max(0, arredondar(lida.inicio + segundos, 3)),
    fim: arredondar(lida.fim + segundos, 3),
  }));
  const perdidas = todas
    .filter(({ fim }) => fim <= 0)
    .map(({ texto }) => ({
      bloco: texto.slice(0, 40),
      motivo: 'ficou antes do tempo zero depois de deslocar',
    }));
  return { textos: todas.filter(({ fim }) => fim > 0), ignorados: [...lido.ignorados, ...perdidas] };
}

/** For a file that was written from this project's cards. */
function avisoDasCorrigidas({ textos, soltas }: CorrecoesDoArquivo): string | undefined {
  const quais = soltas.slice(0, NOMEADOS).map(({ texto }) => `"${texto.slice(0, 40)}"`);
  return avisos(
    `as legendas do arquivo são as deste projeto: ${textos.size} cartela(s) receberam o texto do arquivo e nenhuma foi acrescentada`,
    soltas.length > 0 &&
      `${soltas.length} legenda(s) não começam com nenhuma cartela e ficaram de fora: ${quais.join(', ')}${soltas.length > NOMEADOS ? '…' : ''} — ponha-as com adicionar_texto`,
  );
}

function avisoDeLeitura(cartelas: readonly Cartela[]): string | undefined {
  const fora = cartelas.filter((cartela) => legibilidade.medir(cartela).violacoes.length > 0).length;
  if (fora === 0) return undefined;
  const { cps, durMin, durMax, linhas } = legibilidade.LIMITES;
  return `${fora} cartela(s) do SRT passam da régua de leitura (${cps} cps, ${durMin}–${durMax} s, ${linhas} linhas) — os tempos entraram como estão`;
}
