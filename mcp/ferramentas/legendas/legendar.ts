// The tool that makes captions from speech.

import { basename } from 'node:path';
import { ehLegenda } from '../../../comum/cartelas.ts';
import type { ClipeNaTrilha } from '../../../comum/clipes.ts';
import { arredondar } from '../../../comum/numeros.ts';
import { dizAlgo, faladosJuntos, quemSoa } from '../../../comum/ouvidos.ts';
import type { Cartela, Clipe, Projeto, Trilha } from '../../../comum/projeto.ts';
import { transcrever } from '../../../motor/lib/fala/legenda.ts';
import { doCache as falaGuardada } from '../../../motor/lib/fala/transcricao.ts';
import { chamada } from '../../chamada.ts';
import {
  bool,
  ENUMS,
  ferramenta,
  hex,
  num,
  opcao,
  PROJETO,
  refDeClipe,
  refDeTrilha,
} from '../../ferramenta.ts';
import {
  acharClipe,
  acharTrilha,
  avisos,
  carregar,
  editar,
  medir,
  porNoQuadro,
  reencontrarArquivo,
  reencontrarPedacos,
  trilhasDeTexto,
} from '../../projeto.ts';
import { sobre, trocarLegendas } from './trocar.ts';
import {
  legendasParaVestir,
  porPalavra,
  VISUAL_PADRAO,
  vestir,
  visualDasLegendas,
  visualDe,
} from './vestir.ts';

export const IDIOMA_DA_FALA = opcao(
  'idioma da fala; auto detecta, e fixar um idioma diferente do falado faz a transcrição sair traduzida ou errada',
  ENUMS.idioma,
  { padrao: 'auto' },
);

export const MODELO_DE_FALA = opcao(
  'modelo de transcrição (padrão: o melhor já instalado); small acerta mais que base e leva o triplo do tempo',
  ENUMS.modeloLegenda,
);

/** On a card, in the styles that draw it word by word. */
const PALAVRAS = 3;
/** An answer names no more clips than this. */
const NOMEADOS = 5;

export const legendar = ferramenta({
  nome: 'legendar',
  descricao:
    'Transcreve a fala de um arquivo, nesta máquina, e cria as legendas na trilha de texto: de todos os pedaços em ' +
    'que ele foi cortado na trilha ou, com clipe, só de um. Respeita o corte e a velocidade constante de cada clipe ' +
    '(rampa, reverso e congelamento não entram na conta). As cartelas passam pela régua de leitura (20 caracteres ' +
    'por segundo, 1 a 7 s, 2 linhas) e o aviso diz o que foi ajustado e quantos clipes da trilha seguem sem legenda. ' +
    'Para só mudar o visual das legendas que já existem (estilo do mesmo tipo, sfx, cor, corAtiva, tamanho, posicao), ' +
    'passe só isso: o texto e os tempos ficam, com o que a pessoa corrigiu. Com idioma, modelo, palavras, refazer ou sem ' +
    'visual nenhum, legendar de novo SUBSTITUI as legendas desses clipes; as de outros clipes e os textos escritos à mão ficam. ' +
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
      'animação palavra a palavra, em maiúsculas; as quatro últimas mostram a frase em bloco (padrão: karaoke)',
      ENUMS.estiloLegenda,
    ),
    sfx: opcao('movimento da cartela (padrão: nenhum)', ENUMS.sfx),
    palavras: num('palavras por cartela nos estilos palavra a palavra (padrão: 3)'),
    posicao: opcao('lugar no quadro (padrão: centro, ou onde não há outras legendas)', ENUMS.posicaoTexto, {
      palavra: 'posição',
    }),
    cor: hex('cor do texto (padrão: #FFFFFF)'),
    corAtiva: hex('cor da palavra que está sendo dita (padrão: #C6FF00)'),
    tamanho: num('tamanho da cartela (padrão: 1)'),
    refazer: bool('transcreve de novo, em vez de ler o cache', { padrao: false }),
    semFala: bool('um clipe sem fala devolve cartelas:0 e um aviso, em vez de erro', { padrao: false }),
  },
  async executar(args) {
    const { projeto: antes, arquivo } = await carregar(args.projeto);
    const trilha = trilhaDaFala(antes, args);
    const ouvido = trilha.clipes.findIndex(quemSoa(antes.trilhas));
    const clipe = acharClipe(trilha, args.clipe ?? Math.max(0, ouvido));
    const alvosEm = (projeto: Projeto): ClipeNaTrilha[] =>
      args.clipe === undefined
        ? reencontrarArquivo(projeto, { trilha, clipe })
        : reencontrarPedacos(projeto, antes, { trilha, clipe });
    const visual = visualDe(args);
    const queFicam = (projeto: Projeto): Map<Clipe, Cartela[]> =>
      pedeSoVisual(args) ? legendasParaVestir(projeto, alvosEm(projeto), visual) : new Map();
    const ficam = queFicam(antes);
    if (ficam.size && !(await falaSemLegenda(alvosEm(antes), ficam)))
      return editar(arquivo, async (projeto) => ({
        cartelas: 0,
        aviso: await vestir(projeto, queFicam(projeto), visual),
      }));

    const nome = basename(clipe.caminho);
    const { temAudio, duracao } = await medir(clipe.caminho);
    if (!temAudio)
      throw new Error(
        `o clipe ${nome} não tem trilha de áudio — não há fala para transcrever. Escolha um clipe com som.`,
      );

    const comeco = performance.now();
    const { posicao, ...vestida } = { ...VISUAL_PADRAO, ...visualDasLegendas(ficam), ...visual };
    const { cartelas, idioma, modelo, doCache, ajustes } = await transcrever(clipe.caminho, {
      ...{ idioma: args.idioma, modelo: args.modelo, refazer: args.refazer, signal: chamada().signal },
      filme: faladosJuntos(antes.trilhas, clipe.caminho),
      modo: porPalavra(vestida.animacao) ? 'dinamica' : 'bloco',
      palavras: args.palavras ?? PALAVRAS,
    });
    if (cartelas.length === 0) {
      const aviso = `não ouvi fala em "${nome}" (idioma ${idioma}) — as legendas que já existiam ficaram como estavam. Se o vídeo tem fala, tente idioma:"auto" ou outro modelo; se é só música, não há o que legendar.`;
      if (!args.semFala) throw new Error(aviso);
      return { projeto: arquivo, cartelas: 0, idioma, aviso, semFala: true };
    }

    const salvo = await editar(arquivo, async (projeto) => {
      const velhas = queFicam(projeto);
      const alvos = alvosEm(projeto);
      const { novas, substituidas, aviso } = await trocarLegendas(
        projeto,
        alvos.filter((alvo) => !velhas.has(alvo.clipe)),
        cartelas.map((cartela) => ({ ...cartela, ...vestida })),
      );
      const noQuadro = await porNoQuadro(projeto, novas, { posicao, usual: 'centro' });
      return {
        cartelas: novas.length,
        substituidas: substituidas || undefined,
        aviso: avisos(
          velhas.size > 0 && (await vestir(projeto, velhas, visual)),
          aviso,
          noQuadro,
          avisoDosQueFaltam(projeto, alvos),
        ),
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

/** Whether a call names a look and nothing that the words or their cards depend on. */
function pedeSoVisual({
  idioma,
  modelo,
  palavras,
  refazer,
  ...outros
}: Parameters<typeof visualDe>[0] & {
  idioma: string;
  refazer: boolean;
  modelo?: string;
  palavras?: number;
}): boolean {
  const dasPalavras = idioma !== 'auto' || refazer || modelo !== undefined || palavras !== undefined;
  return !dasPalavras && Object.keys(visualDe(outros)).length > 0;
}

/** Of clips without captions, those that are known to say nothing need none. */
async function falaSemLegenda(
  alvos: readonly ClipeNaTrilha[],
  legendados: ReadonlyMap<Clipe, unknown>,
): Promise<boolean> {
  const faltam = alvos.flatMap(({ clipe }) => (legendados.has(clipe) ? [] : clipe));
  const palavras = faltam[0] && (await falaGuardada(faltam[0].caminho))?.palavras;
  return faltam.some((clipe) => !palavras || dizAlgo(clipe, palavras));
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
