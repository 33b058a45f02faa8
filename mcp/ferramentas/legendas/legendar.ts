// The tool that makes captions from speech.

import { basename } from 'node:path';
import { formatoDasLegendas, legendasDaFala, visualDasLegendas } from '../../../comum/cartelas.ts';
import type { ClipeNaTrilha, ComSom } from '../../../comum/clipes.ts';
import { sonsLongosDe } from '../../../comum/cortes.ts';
import { acendePalavras, veioDeSrt } from '../../../comum/legendas.ts';
import { arredondar } from '../../../comum/numeros.ts';
import { dizAlgo, faladosJuntos, quemSoa } from '../../../comum/ouvidos.ts';
import type { Projeto } from '../../../comum/projeto.ts';
import { type Legendas, type OpcoesDeLegenda, transcrever } from '../../../motor/lib/fala/legenda.ts';
import { doCache } from '../../../motor/lib/fala/transcricao.ts';
import { existe } from '../../../motor/lib/sistema/existe.ts';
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
import { avisos, carregar, editar, medir, porNoQuadro, vozesECancoes } from '../../projeto.ts';
import { legendasDosClipes, quemTemLegenda } from './existentes.ts';
import { avisoDasOutras, medirOutras } from './outras-vozes.ts';
import { type Argumentos, lerPedido, type Pedido } from './pedido.ts';
import { trocarLegendas } from './trocar.ts';
import { comCorDaDita, VISUAL_PADRAO, vestir } from './vestir.ts';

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

/**
 * Loads the project once to plan and do the slow work, and leaves every write to `editar`, whose
 * callback gets the project anew. That is why `Pedido` holds functions such as `alvosEm` and
 * `queFicam` instead of lists of clips: they are asked again about the project that is written,
 * which may have changed during minutes of hearing.
 */
export const legendar = ferramenta({
  nome: 'legendar',
  descricao:
    'Transcreve a fala, nesta máquina, e cria as legendas na trilha de texto: de todos os clipes da trilha em que ' +
    'alguém fala ou, com clipe, só de um. Respeita o corte e a velocidade constante de cada clipe ' +
    '(rampa, reverso e congelamento não entram na conta). As cartelas passam pela régua de leitura (20 caracteres ' +
    'por segundo, 1 a 7 s, 2 linhas) e o aviso diz o que foi ajustado, quantos clipes da trilha seguem sem legenda e ' +
    'em que outras trilhas pode haver fala. ' +
    'Para só mudar o visual das legendas que já existem (estilo do mesmo tipo, sfx, cor, corAtiva, tamanho, posicao), ' +
    'passe só isso (sem trilha nem clipe, muda em todas as do filme): o texto e os tempos ficam, com o que a pessoa corrigiu, e clipe sem ' +
    'legenda segue sem (o aviso conta quantos). Com idioma, modelo, palavras, refazer ou sem visual nenhum, legendar de novo SUBSTITUI as legendas desses clipes, com as palavras que a pessoa corrigiu nelas e o visual que a chamada não muda; as de outros clipes e os textos escritos à mão ficam. ' +
    'Um clipe sem som ou sem fala é recusado e nada muda. A primeira transcrição de um arquivo longo leva ' +
    'minutos e fica em cache; transcricao.vezesTempoReal mede a velocidade, para escolher o modelo.',
  familia: 'legenda',
  modo: 'longa',
  propriedades: {
    projeto: PROJETO,
    trilha: refDeTrilha(
      'id, nome ou índice da trilha (padrão: a primeira de vídeo ou, se nela nada se ouve, a de áudio em que o filme fala)',
    ),
    clipe: refDeClipe(
      {},
      'índice do clipe na trilha, a partir de 0, para legendar só ele (padrão: todos em que alguém fala)',
    ),
    idioma: IDIOMA_DA_FALA,
    modelo: MODELO_DE_FALA,
    estilo: opcao(
      'animação palavra a palavra, em maiúsculas; as quatro últimas mostram a frase em bloco (padrão: karaoke)',
      ENUMS.estiloLegenda,
    ),
    sfx: opcao('movimento da cartela (padrão: nenhum)', ENUMS.sfx),
    palavras: num(
      'palavras por cartela nos estilos palavra a palavra (padrão: quantas têm as legendas que saem ou, sem elas, as outras do filme; se não há nenhuma, 3)',
    ),
    posicao: opcao('lugar no quadro (padrão: centro, ou onde não há outras legendas)', ENUMS.posicaoTexto, {
      palavra: 'posição',
    }),
    cor: hex('cor do texto (padrão: #FFFFFF); onde se lê uma palavra por vez, vale também para corAtiva'),
    corAtiva: hex('cor da palavra que está sendo dita (padrão: #C6FF00)'),
    tamanho: num('tamanho da cartela (padrão: 1)'),
    refazer: bool('transcreve de novo, em vez de ler o cache', { padrao: false }),
    semFala: bool('um clipe sem fala devolve cartelas:0 e um aviso, em vez de erro', { padrao: false }),
  },
  async executar(args) {
    const { projeto: antes, arquivo } = await carregar(args.projeto);
    const oQueE = await vozesECancoes([...sonsLongosDe(antes)]);
    const pedido = lerPedido(antes, args, oQueE);
    // A call that changes nothing but the look ends here, before a file is measured or heard. The
    // same question comes again in `escrever`, since its answer may differ by then.
    if (pedido.queFicam(antes).length) return editar(arquivo, (projeto) => soVestir(projeto, pedido));

    const { comSom, perdidos } = await medirComSom(pedido.caminhos);
    const sons = await medirOutras(antes, pedido);
    // The clock starts after the files are measured, so that `segundos` covers hearing and writing
    // but not the measuring.
    const comeco = performance.now();
    // `modo` and `palavras` go to `ouvir`, as they shape the cards while these are made. `visual`
    // waits for `escrever`, which lays it over cards that are already cut.
    const { visual, ...feitio } = feitioDasNovas(antes, pedido, args);
    const ouvidas = await ouvir(comSom, {
      idioma: args.idioma,
      modelo: args.modelo,
      refazer: args.refazer,
      ...feitio,
      juntosDe: (caminho) => faladosJuntos(antes.trilhas, caminho, oQueE),
    });
    // Whoever names a clip gets its words even if they are sung. The test is against undefined
    // because index 0 is a clip too.
    const escuta = args.clipe === undefined ? await semCantadas(ouvidas, pedido.alvosEm(antes)) : ouvidas;
    // Here `semFala` is a string and not false: `medirComSom` lets at least one file through, and
    // with none spoken every file read is among the silent ones.
    if (!escuta.faladas.length) {
      const { idioma, semFala } = escuta;
      const frase = `${semFala} — as legendas que já existiam ficaram como estavam. Se o vídeo tem fala, tente idioma:"auto" ou outro modelo; se é só música, não há o que legendar.`;
      const aviso = avisos(frase, await avisoDasOutras(antes, pedido, sons));
      if (!args.semFala) throw new Error(aviso);
      return { projeto: arquivo, cartelas: 0, idioma, aviso, semFala: true };
    }
    const salvo = await editar(arquivo, (projeto) => escrever(projeto, pedido, { ...escuta, visual, sons }));
    const { ajustesDeTempo, transcricao } = contarEscuta(escuta, (performance.now() - comeco) / 1000);
    const semArquivo =
      perdidos.length > 0 && `não achei "${perdidos.join('", "')}": o que se diz ali segue sem legenda`;
    const aviso = avisos(salvo.aviso, semArquivo);
    return { ...salvo, aviso, idioma: escuta.idioma, ajustesDeTempo, transcricao };
  },
});

/**
 * `duracao` is in seconds, as `contarEscuta` divides the seconds of work by it.
 */
type Medido = { caminho: string; duracao: number };

/** Of several files, a lost one or one without sound keeps nobody from reading the others. */
async function medirComSom(caminhos: readonly string[]): Promise<{ comSom: Medido[]; perdidos: string[] }> {
  const comSom: Medido[] = [];
  const perdidos: string[] = [];
  for (const caminho of caminhos) {
    // A lone file skips this check and goes straight to `medir`: there is nothing else to read, so
    // it isn't to be reported as one lost among others.
    if (caminhos.length > 1 && !(await existe(caminho))) {
      perdidos.push(basename(caminho));
      continue;
    }
    const medido = await medir(caminho);
    if (medido.temAudio) comSom.push({ caminho, ...medido });
  }
  // Whoever gets a result gets at least one file. `ouvir` counts on that when it reads
  // `lidas[0]!`.
  if (comSom.length) return { comSom, perdidos };
  throw new Error(
    `o clipe ${basename(caminhos[0]!)} não tem trilha de áudio — não há fala para transcrever. Escolha um clipe com som.`,
  );
}

/** How new captions look, and how many words each of them holds: as the call says, else as most of the others. */
function feitioDasNovas(
  projeto: Projeto,
  { alvosEm, visual }: Pedido,
  { palavras }: Pick<Argumentos, 'palavras'>,
) {
  // Captions that came from an SRT file give the model for new ones only if the film has none made
  // from speech.
  const daFala = legendasDaFala(projeto);
  const velhas = legendasDosClipes(projeto, alvosEm(projeto)).filter(
    (velha) => !daFala.length || !veioDeSrt(velha),
  );
  const doFilme = daFala.length ? daFala : velhas;
  const [eram, sao] = [velhas, doFilme].map(formatoDasLegendas);
  // The call comes first, then the captions about to be replaced, then those of the film, then 3.
  // Where the call says nothing, the old ones hold 2 words and the film's 4, the new ones hold 2.
  const quantas = palavras ?? (eram ?? sao)?.palavras ?? PALAVRAS;
  // A copy, because the next step may delete the animation from it. The one in `VISUAL_PADRAO`
  // then takes its place, unless the call names its own.
  const anterior = { ...visualDasLegendas(doFilme) };
  // Who counts the words of a card wants them drawn one by one.
  if (palavras !== undefined && !acendePalavras(anterior.animacao ?? '')) delete anterior.animacao;
  const antes = { ...anterior, palavras: sao?.palavras };
  const pedido = comCorDaDita(visual, antes, { ...antes, ...visual, palavras: quantas });
  // The later wins: the defaults, then the look of the captions there are, then what the call asks
  // for.
  const vestidas = { ...VISUAL_PADRAO, ...anterior, ...pedido };
  // A style named in the call decides alone how the cards are cut. Without one, captions that came
  // word by word stay so, even if their animation doesn't light up words.
  const modo = visual.animacao === undefined ? (eram ?? sao)?.modo : undefined;
  const aosPoucos = modo === 'dinamica' || acendePalavras(vestidas.animacao);
  return { visual: vestidas, modo: aosPoucos ? 'dinamica' : 'bloco', palavras: quantas };
}

/**
 * What was heard in one file, together with its path and length, by which it is later matched to
 * clips and counted.
 */
type Ouvida = Legendas & Medido;

type Escuta = {
  /**
   * Every file read, the silent ones too: the counts of `contarEscuta` are taken from these, and
   * the captions from `faladas` alone.
   */
  lidas: Ouvida[];
  /** Those in which somebody speaks. */
  faladas: Ouvida[];
  idioma: string;
  modelo: string;
  /** What to tell of the others. */
  semFala: string | false;
};

async function ouvir(
  arquivos: readonly Medido[],
  { juntosDe, ...opcoes }: OpcoesDeLegenda & { juntosDe: (caminho: string) => string[] },
): Promise<Escuta> {
  // `refazer` can be overruled for one file, so that the second pass below doesn't throw away what
  // the first has just heard.
  const ouvirUm = (caminho: string, refazer = opcoes.refazer): Promise<Legendas> => {
    const filme = juntosDe(caminho);
    return transcrever(caminho, { ...opcoes, refazer, filme, signal: chamada().signal });
  };
  const lidas: Ouvida[] = [];
  // One file after another, and all of them before any guess is looked at again, for a file late
  // in the list may settle the language of an early one.
  for (const medido of arquivos) lidas.push({ ...medido, ...(await ouvirUm(medido.caminho)) });
  // By now the others may have told the language of a take that was only guessed.
  for (const [i, antes] of lidas.entries()) {
    if (!antes.idiomaChutado) continue;
    const agora = await ouvirUm(antes.caminho, false);
    // Counts as cached only if both passes read it from there. A file heard in the first and read
    // from the cache in the second gives false, and so stays in the measure of speed.
    lidas[i] = { ...antes, ...agora, doCache: antes.doCache && agora.doCache };
  }
  const faladas = lidas.filter(({ cartelas }) => cartelas.length);
  const { idioma, modelo } = faladas[0] ?? lidas[0]!;
  const calados = lidas.flatMap(({ caminho, cartelas }) => (cartelas.length ? [] : basename(caminho)));
  const semFala = calados.length > 0 && `não ouvi fala em "${calados.join('", "')}" (idioma ${idioma})`;
  return { lidas, faladas, idioma, modelo, semFala };
}

/** Some songs are known by their words alone. Nobody wants these between the sentences of a narration. */
async function semCantadas(escuta: Escuta, alvos: readonly ClipeNaTrilha[]): Promise<Escuta> {
  // Only clips on audio tracks are asked about. A file that stands on video tracks alone is never
  // dropped as a song.
  const sons = alvos.flatMap(({ trilha, clipe }) => (trilha.tipo === 'audio' ? clipe : []));
  const oQueE = await vozesECancoes(sons);
  const cantados = new Set(sons.flatMap((som) => (oQueE(som) === 'canção' ? som.caminho : [])));
  const faladas = escuta.faladas.filter(({ caminho }) => !cantados.has(caminho));
  // If nothing but songs would be left out, all of them stay: then there is no narration to
  // protect, and the singing is captioned.
  return faladas.length ? { ...escuta, faladas } : escuta;
}

/**
 * Reports 0 cards because none is made. Both a call for the look alone and `escrever` end here.
 */
async function soVestir(projeto: Projeto, { alvosEm, queFicam, visual }: Pedido) {
  const aviso = await vestir(projeto, queFicam(projeto), visual);
  return { cartelas: 0, aviso: avisos(aviso, await avisoDosQueFaltam(projeto, alvosEm(projeto))) };
}

type Escrita = Escuta & { visual: ReturnType<typeof feitioDasNovas>['visual']; sons: ComSom };

/** Captions what was heard, unless somebody has captioned the clips meanwhile, and the call names a look alone. */
async function escrever(projeto: Projeto, pedido: Pedido, { faladas, semFala, visual, sons }: Escrita) {
  if (pedido.queFicam(projeto).length)
    return { ...(await soVestir(projeto, pedido)), substituidas: undefined };
  // The position is held back from the cards and handed to `porNoQuadro`, which is told apart what
  // the call asked for and what is merely usual.
  const { posicao: usual = 'centro', ...vestida } = visual;
  const alvos = pedido.alvosEm(projeto);
  // Cards are matched to clips by the path of the file. One that stands in two clips brings both
  // as targets, and one whose clips have gone meanwhile brings an empty list.
  const { novas, substituidas, aviso } = await trocarLegendas(
    projeto,
    faladas.map(({ caminho, cartelas }) => ({
      alvos: alvos.filter(({ clipe }) => clipe.caminho === caminho),
      cartelas: cartelas.map((cartela) => ({ ...cartela, ...vestida })),
    })),
  );
  const noQuadro = await porNoQuadro(projeto, novas, { posicao: pedido.visual.posicao, usual });
  const outras = await avisoDasOutras(projeto, pedido, sons);
  return {
    cartelas: novas.length,
    substituidas: substituidas || undefined,
    aviso: avisos(aviso, noQuadro, semFala, await avisoDosQueFaltam(projeto, alvos), outras),
  };
}

/** `segundos` is how long it took to hear and to write. */
function contarEscuta({ lidas, modelo }: Escuta, segundos: number) {
  const aparadasNoSom = somar(lidas, ({ ajustes }) => ajustes.aparadasNoSom);
  const descartadasSemFala = somar(lidas, ({ ajustes }) => ajustes.descartadasSemFala);
  // Speed is measured by the files truly heard. With 90 s of work on one of 600 s,
  // `vezesTempoReal` is 0.15, so less than 1 is faster than the speech itself. If all came from
  // the cache it is left out, which also avoids a division by zero.
  const ouvidas = lidas.filter(({ doCache }) => !doCache);
  const duracaoDe = (quais: readonly Ouvida[]): number => somar(quais, ({ duracao }) => duracao);
  return {
    ajustesDeTempo: aparadasNoSom || descartadasSemFala ? { aparadasNoSom, descartadasSemFala } : undefined,
    transcricao: {
      modelo,
      doCache: !ouvidas.length,
      segundos: arredondar(segundos, 1),
      duracaoDoArquivo: arredondar(duracaoDe(lidas), 1),
      vezesTempoReal: ouvidas.length ? arredondar(segundos / duracaoDe(ouvidas), 3) : undefined,
    },
  };
}

/** Of the clips beside these, those in which somebody may speak and nobody reads it. */
async function avisoDosQueFaltam(
  projeto: Projeto,
  alvos: readonly ClipeNaTrilha[],
): Promise<string | undefined> {
  // Clips are compared by identity, so `alvos` must come from this same `projeto`. Otherwise the
  // targets themselves would be looked at as if they were others.
  const clipes = new Set(alvos.map(({ clipe }) => clipe));
  const [soa, legendado] = [quemSoa(projeto.trilhas), quemTemLegenda(projeto)];
  // Looks only along the track of the first target. Without targets there is no track, and no
  // notice.
  const faltam = alvos[0]?.trilha.clipes.filter(
    (clipe) => !clipes.has(clipe) && soa(clipe) && !legendado(clipe),
  );
  let falados = 0;
  for (const clipe of faltam ?? []) {
    const fala = await doCache(clipe.caminho);
    // A file with no transcript in the cache counts as spoken, since nobody knows yet. With one,
    // the clip counts only if words fall in it.
    if (!fala || dizAlgo(clipe, fala.palavras)) falados++;
  }
  if (!falados) return undefined;
  return `${falados} clipe(s) da trilha ainda não têm legenda — chame legendar sem clipe nem visual para legendar todos`;
}

function somar<Um>(lista: readonly Um[], quanto: (um: Um) => number): number {
  return lista.reduce((soma, um) => soma + quanto(um), 0);
}
