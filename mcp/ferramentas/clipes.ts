// The tools that change where clips lie and how long they last.

import { comMovimento } from '../../comum/camera.ts';
import { ehLegenda } from '../../comum/cartelas.ts';
import {
  type ClipeNaTrilha,
  dividirComVinculados,
  movimentoAparado,
  mudarVelocidade,
  repartirSom,
  vinculadosA,
} from '../../comum/clipes.ts';
import { alongou, comOsSeus, removerClipes, seguintesDe } from '../../comum/cortes.ts';
import { RE_IMAGEM } from '../../comum/midia.ts';
import { arredondar, numero } from '../../comum/numeros.ts';
import { TIPOS_DE_TRILHA } from '../../comum/projeto.ts';
import { temTransicao } from '../../comum/transicoes.ts';
import {
  type Clipe,
  novaTrilha as criarTrilha,
  normalizarClipe,
  type Projeto,
  type Trilha,
} from '../../motor/lib/filme/projeto.ts';
import { comoVeio } from '../ferramenta/valores.ts';
import {
  bool,
  ENUMS,
  ferramenta,
  ids,
  num,
  OBRIGATORIO,
  opcao,
  PROJETO,
  refDeClipe,
  refDeTrilha,
  txt,
} from '../ferramenta.ts';
import {
  acharAlvo,
  acharCartela,
  acharTrilha,
  acomodarTransicao,
  avisoDoTrancado,
  avisos,
  clipeSeguinte,
  comLegendasSoltas,
  conferirFimDasCartelas,
  contarMovidos,
  deslocar,
  dur,
  editar,
  exigirEntrada,
  exigirSaida,
  FOLGA,
  fimDe,
  fimDosClipes,
  mudarTempos,
  removerCartelas,
  renovarIdComLegendas,
  silencioNaEmenda,
} from '../projeto.ts';

/** Seconds. A smaller change of length, or a smaller gap, is not worth a ripple or a warning. */
const IMPERCEPTIVEL = 0.05;
/** What `ajustar_clipe` can change that moves a clip or the clips around it. */
const TEMPORAIS = [
  ...(['inicio', 'entrada', 'saida', 'velocidade', 'congelar'] as const),
  ...(['transicao', 'transicaoDuracao'] as const),
];
/** Seconds that a split must leave on each side. */
const MARGEM = 0.02;
const TIPOS = ids(TIPOS_DE_TRILHA);

export const ajustarClipe = ferramenta({
  nome: 'ajustar_clipe',
  descricao:
    'Altera um clipe: corte, posição na timeline, velocidade, volume, mudo, reverso, espelho, giro, congelamento, ' +
    'movimento de câmera, transição para o próximo, filtro de cor pronto e fades. Só os campos enviados mudam. ' +
    'Se a duração mudar, passe fechar:true para os clipes e as cartelas seguintes acompanharem; sem isso o aviso diz ' +
    'o buraco ou a sobreposição que ficou, e repetir com fechar:true resolve. O som separado do clipe e as legendas da ' +
    'fala dele acompanham o que mudar no tempo. Uma transição sobrepõe os dois clipes: o próximo, ' +
    'com o que vem depois dele, é acomodado sozinho. Entre dois pedaços da mesma fala ela usa a pausa que foi cortada, ' +
    'e entrada e saida mudam por isso; transicao:corte devolve as que eram.',
  familia: 'clipe',
  propriedades: {
    projeto: PROJETO,
    trilha: refDeTrilha(),
    clipe: refDeClipe(OBRIGATORIO),
    inicio: num('segundo da timeline em que o clipe começa'),
    entrada: num('segundo do ARQUIVO em que o corte começa'),
    saida: num('segundo do ARQUIVO em que o corte termina; maior que entrada'),
    velocidade: num('velocidade constante, 1 = normal; uma rampa ligada (rampa_clipe) vale no lugar dela'),
    volume: num('volume, 1 = original'),
    mudo: bool('silencia o clipe'),
    reverso: bool('toca de trás para a frente'),
    espelhar: bool('espelha na horizontal'),
    girar: num('giro em graus: 0, 90, 180 ou 270'),
    esticarX: num('estica a largura da imagem, 1 = intacta'),
    esticarY: num('estica a altura da imagem, 1 = intacta'),
    congelar: num(
      'transforma o clipe INTEIRO numa imagem parada do primeiro quadro do corte, por estes segundos; 0 volta a ' +
        'ser vídeo. Para segurar o FIM de uma fala, importe só o último trecho como clipe novo e congele esse',
    ),
    movimento: opcao('movimento de câmera', ENUMS.movimento),
    transicao: opcao('transição para o PRÓXIMO clipe', ENUMS.transicao, { palavra: 'transição' }),
    transicaoDuracao: num('segundos da transição'),
    filtro: opcao('filtro de cor pronto', ENUMS.filtro),
    fadeEntrada: num('segundos de fade no começo'),
    fadeSaida: num('segundos de fade no fim'),
    suave: bool('interpola quadros na câmera lenta'),
    limparIA: num('limpeza de vídeo gerado por IA: 0 desliga; 0.35 leve · 0.55 padrão · 0.8 forte'),
    fechar: bool(
      'quando a duração muda, move junto os clipes seguintes da trilha: mais curto puxa (sem buraco preto), mais ' +
        'longo empurra (sem sobreposição)',
    ),
  },
  executar: (args) =>
    editar(args.projeto, async (projeto) => {
      const { projeto: _projeto, trilha: _trilha, clipe: _clipe, fechar = false, ...pedidos } = args;
      const campos = { ...pedidos, ...(pedidos.movimento && comMovimento(pedidos.movimento)) };
      const alvo = acharAlvo(projeto, args);
      const { trilha, clipe } = alvo;
      exigirCorte({ ...clipe, ...campos });
      if (!fechar && TEMPORAIS.every((campo) => campos[campo] === undefined)) {
        Object.assign(clipe, campos);
        return { aviso: undefined };
      }
      const [antes, fimAtual, pendente] = [{ ...clipe }, fimDe(clipe), porFechar(projeto, alvo)];
      let encurtou = 0;
      let daDuracao: string | undefined;
      const { aviso: daFala } = mudarTempos(projeto, trilha, () => {
        // Asked before the edit: a film that gets shorter than the photo behind it still is the film.
        const seguintes = seguintesDe(projeto, alvo, fimAtual + pendente);
        const { velocidade = clipe.velocidade, ...outros } = campos;
        Object.assign(clipe, movimentoAparado(clipe, { ...clipe, ...campos }), outros);
        mudarVelocidade(clipe, { velocidade });
        exigirDentroDoArquivo(clipe, campos);
        const mudanca = -alongou(projeto, alvo, antes);
        // What follows still stands where the calls before, which did not close, have left it.
        if (fechar || perceptivel(mudanca)) encurtou = mudanca + pendente;
        if (!perceptivel(encurtou)) return;
        delete clipe._porFechar;
        daDuracao = acompanhar(clipe, seguintes, { encurtou, fechar });
      });
      const moveu = campos.inicio !== undefined;
      // A trim leaves words where a transition lay in the pause.
      const aparou = (borda: 'entrada' | 'saida'): boolean =>
        fechar && campos[borda] !== undefined && clipe._naPausa?.[borda] !== undefined;
      const porAcomodar = trilha.clipes.filter((um) =>
        um === clipe
          ? campos.transicao || campos.transicaoDuracao || aparou('saida')
          : aparou('entrada') && clipeSeguinte(trilha, um) === clipe,
      );
      for (const um of porAcomodar)
        acomodarTransicao(projeto, trilha, um, await silencioNaEmenda(trilha, um));
      return {
        aviso: avisos(
          daDuracao,
          daFala,
          moveu && buracoAntes(alvo),
          (moveu || perceptivel(encurtou)) && conferirFimDasCartelas(projeto),
        ),
      };
    }),
});

export const cortarClipe = ferramenta({
  nome: 'cortar_clipe',
  descricao:
    'Divide um clipe em dois no segundo dado da TIMELINE (o mesmo que apertar S no painel) e devolve o projeto com ' +
    'os dois pedaços. Juntos eles mostram e duram o que o clipe mostrava e durava; os índices dos clipes seguintes ' +
    'sobem em 1. Um corte fora do clipe, ou a 0.02 s ou menos de uma ponta, é recusado; um pedaço de menos de 0.1 s é ' +
    'esticado até 0.1 s, com aviso. O som separado de um vídeo é dividido junto, e cada legenda fica com o pedaço em ' +
    'que é dita.',
  propriedades: {
    projeto: PROJETO,
    trilha: refDeTrilha(),
    clipe: refDeClipe(OBRIGATORIO),
    em: num('segundo da TIMELINE em que cortar', OBRIGATORIO),
  },
  executar: ({ em, ...args }) =>
    editar(args.projeto, (projeto) => {
      const alvo = acharAlvo(projeto, args);
      const { trilha, clipe } = alvo;
      const [antes, depois] = [em - clipe.inicio, fimDe(clipe) - em];
      if (arredondar(Math.min(antes, depois), 6) <= MARGEM)
        throw new Error(
          `o corte em ${em}s cai fora do clipe, que vai de ${clipe.inicio.toFixed(2)}s a ${fimDe(clipe).toFixed(2)}s`,
        );
      repartirSom(projeto, trilha);
      const segundo = dividirComVinculados(projeto, alvo, em);
      if (clipe.id) renovarIdComLegendas(projeto, segundo);
      // The model gives every cut at least 0.1 s of its file, and the summary must show what is saved.
      for (const pedaco of [clipe, segundo]) pedaco.saida = normalizarClipe(pedaco).saida;
      return { aviso: avisos(esticado(clipe, antes), esticado(segundo, depois)) };
    }),
});

export const novaTrilha = ferramenta({
  nome: 'nova_trilha',
  descricao:
    'Cria uma trilha VAZIA: de vídeo (uma camada por cima: cobertura, B-roll), de áudio (narração separada da ' +
    'música) ou de texto (gancho ou chamada separados das legendas). Depois, trilha (o nome ou o id devolvido) ' +
    'aponta para ela em importar, adicionar_texto, ajustar_clipe e nas demais. Ela entra depois da última do seu ' +
    'tipo, o que muda o índice das seguintes. Repetir com um nome que já existe não duplica: devolve a trilha que ' +
    'já estava lá, com jaExistia:true.',
  propriedades: {
    projeto: PROJETO,
    tipo: { ...opcao('', TIPOS, OBRIGATORIO), ler: lerTipo },
    nome: txt('nome da trilha (padrão: "Vídeo 2", "Áudio 2"…)'),
  },
  executar: ({ tipo, ...args }) =>
    editar(args.projeto, (projeto) => {
      const { trilhas } = projeto;
      const nome = args.nome?.trim() ?? '';
      const existente = trilhas.find((trilha) => trilha.nome === nome);
      if (existente && existente.tipo !== tipo)
        throw new Error(
          `já existe a trilha "${nome}", mas é de ${existente.tipo}, não de ${tipo} — escolha outro nome. Nada foi alterado.`,
        );
      const trilha = existente ?? criarTrilha(projeto, tipo, nome);
      if (!existente) {
        const ultima = trilhas.findLastIndex((outra) => outra.tipo === tipo);
        trilhas.splice(ultima === -1 ? trilhas.length : ultima + 1, 0, trilha);
      }
      return { trilha: { id: trilha.id, nome: trilha.nome, tipo }, jaExistia: existente && true };
    }),
});

export const removerClipe = ferramenta({
  nome: 'remover_clipe',
  descricao:
    'Tira um clipe da trilha, ou uma cartela de uma trilha de texto (gancho, título, chamada, legenda): ela sai com as ' +
    'outras partes do mesmo texto, e nada muda de lugar. Um clipe sai com as legendas da sua fala e o som separado ' +
    'dele. Com fechar, o que vem depois recua em todas as trilhas e não fica buraco, e o que ficava só por cima dele ' +
    '(imagens, efeitos, narração) sai junto. Uma imagem por cima do filme sai sem mover nada; atrás de um som recua o ' +
    'que o seguia sem vão na trilha. Cartelas que passam do fim do último clipe são aparadas nele; as que ficam ' +
    'inteiras depois dele permanecem, e o aviso diz quantos segundos de PRETO o render teria no final.',
  propriedades: {
    projeto: PROJETO,
    trilha: refDeTrilha('id, nome ou índice da trilha, também de uma de texto (padrão: a primeira de vídeo)'),
    clipe: refDeClipe(OBRIGATORIO, 'índice do clipe ou da cartela na trilha, a partir de 0'),
    fechar: bool('puxa os clipes seguintes para fechar o buraco', { padrao: true }),
  },
  executar: (args) =>
    editar(args.projeto, async (projeto) => {
      const doTexto = acharTrilha(projeto, args.trilha);
      if (doTexto.tipo === 'texto') return { aviso: removerCartela(projeto, doTexto, args.clipe) };
      const alvo = acharAlvo(projeto, args);
      const { trilha, clipe } = alvo;
      const filme = vinculadosA(projeto, [clipe]).find((junto) => junto.trilha.tipo === 'video');
      const anterior = trilha.clipes.find((um) => clipeSeguinte(trilha, um) === clipe);
      const movidos = contarMovidos(projeto);
      const { fechar } = args;
      const juntos = comOsSeus(projeto, [alvo], fechar).filter((um) => um.clipe !== clipe);
      const sons = juntos.filter((um) => um.clipe.caminho === clipe.caminho).length;
      const legendas = comLegendasSoltas(projeto, () =>
        removerClipes(projeto, [alvo], { fechar, emendar: true }),
      );
      // The clip before keeps its transition, now into the clip that has moved up.
      if (anterior && temTransicao(anterior) && encostado(trilha, anterior))
        acomodarTransicao(projeto, trilha, anterior, await silencioNaEmenda(trilha, anterior));
      const moveu = movidos();
      return {
        aviso: avisos(
          legendas > 0 && `${legendas} cartela(s) de legenda do clipe removido saíram junto`,
          sons > 0 && 'o som separado do clipe removido saiu junto',
          juntos.length > sons &&
            `${juntos.length - sons} clipe(s) de outras trilhas que só acompanhavam este saíram junto`,
          filme?.clipe.mudo &&
            'o vídeo de que este som foi separado ficou, mudo — ajustar_clipe com mudo:false devolve o som do arquivo',
          avisoDoTrancado(projeto, [clipe, ...(moveu ? trilha.clipes : [])]),
          conferirFimDasCartelas(projeto),
        ),
        moveu: moveu || undefined,
      };
    }),
});

export const FERRAMENTAS = [ajustarClipe, cortarClipe, novaTrilha, removerClipe];

/** A long text was divided into several cards, which nobody wants a part of. */
function removerCartela(projeto: Projeto, trilha: Trilha, indice: string | number): string | undefined {
  const cartela = acharCartela(trilha, indice);
  const { pedido } = ehLegenda(cartela) ? {} : cartela;
  const sairam = removerCartelas(projeto, (uma) => uma === cartela || (!!pedido && uma.pedido === pedido));
  return sairam > 1 ? `as ${sairam} partes deste texto saíram juntas` : undefined;
}

function exigirCorte({ entrada, saida }: Pick<Clipe, 'entrada' | 'saida'>): void {
  if (saida !== null && arredondar(saida - entrada, 6) <= IMPERCEPTIVEL)
    throw new Error(
      `saida=${saida} tem de ser maior que entrada=${entrada} (segundos dentro do arquivo). Nada foi alterado.`,
    );
}

/** Tests only the ends that the call sets: the others may come from a file that was longer once. */
function exigirDentroDoArquivo(
  { caminho, _duracaoArquivo }: Clipe,
  { entrada, saida }: { entrada?: number; saida?: number },
): void {
  if (!_duracaoArquivo || RE_IMAGEM.test(caminho)) return;
  if (entrada !== undefined) exigirEntrada(caminho, _duracaoArquivo, entrada);
  if (saida !== undefined) exigirSaida(caminho, _duracaoArquivo, saida);
}

function perceptivel(segundos: number): boolean {
  return arredondar(Math.abs(segundos), 3) > IMPERCEPTIVEL;
}

/** The seconds that a call without `fechar` left open after a clip; 0 once the clip's end or the next clip has moved. */
function porFechar(projeto: Projeto, alvo: ClipeNaTrilha): number {
  const marca = alvo.clipe._porFechar;
  const fim = fimDe(alvo.clipe);
  const intacta = marca?.fim === fim && marca.seguinte === primeiroInicio(seguintesDe(projeto, alvo, fim));
  return intacta ? numero(marca.encurtou) : 0;
}

/** Moves what follows a clip that changed its length or, without `fechar`, says what staying behind leaves. */
function acompanhar(
  clipe: Clipe,
  seguintes: readonly Clipe[],
  { encurtou, fechar }: { encurtou: number; fechar: boolean },
): string | undefined {
  if (!seguintes.length) return undefined;
  if (fechar) {
    deslocar(seguintes, -encurtou);
    return undefined;
  }
  clipe._porFechar = { encurtou, fim: fimDe(clipe), seguinte: primeiroInicio(seguintes) };
  const segundos = Math.abs(encurtou).toFixed(2);
  return encurtou > 0
    ? `o clipe encurtou ${segundos}s e ficou um buraco (preto) até o próximo — repita com fechar:true para puxar os clipes seguintes`
    : `o clipe alongou ${segundos}s e ficou POR BAIXO do próximo — repita com fechar:true para empurrar os clipes seguintes`;
}

function primeiroInicio(clipes: readonly Clipe[]): number {
  return Math.min(...clipes.map(({ inicio }) => inicio));
}

function buracoAntes({ trilha, clipe }: ClipeNaTrilha): string | undefined {
  const anteriores = trilha.clipes.filter(({ inicio }) => inicio < clipe.inicio - FOLGA);
  const fim = fimDosClipes(anteriores);
  if (arredondar(clipe.inicio - fim, 3) <= IMPERCEPTIVEL) return undefined;
  const [de, ate, buraco] = [fim, clipe.inicio, clipe.inicio - fim].map((tempo) => tempo.toFixed(2));
  const saida = anteriores.length
    ? 'use inicio menor ou mova os demais clipes'
    : 'use inicio:0 se o vídeo deve começar já';
  return `o clipe agora começa em ${ate} s e ficou um BURACO de ${buraco} s (${de}–${ate} s) antes dele — vira PRETO no render; ${saida}`;
}

function esticado(pedaco: Clipe, pedidos: number): string | undefined {
  if (dur(pedaco) - pedidos <= MARGEM) return undefined;
  return `um pedaço ficou com ${arredondar(pedidos, 3)}s e foi esticado para ${arredondar(dur(pedaco), 3)}s, o mínimo de um clipe — tire-o com remover_clipe se era só uma sobra`;
}

function lerTipo(valor: unknown): Trilha['tipo'] {
  const tipo = TIPOS.find((id) => id === valor);
  if (tipo) return tipo;
  throw new Error(`tipo "${comoVeio(valor)}" não existe — opções: ${TIPOS.join(', ')}. Nada foi alterado.`);
}

function encostado(trilha: Trilha, clipe: Clipe): boolean {
  const seguinte = clipeSeguinte(trilha, clipe);
  return seguinte !== undefined && seguinte.inicio <= fimDe(clipe) + FOLGA;
}
