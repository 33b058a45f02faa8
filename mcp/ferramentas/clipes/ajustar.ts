// The tool that changes one clip: its times, its place and its look.

import { comMovimento } from '../../../comum/camera.ts';
import {
  type ClipeNaTrilha,
  ligarGravadosJuntos,
  movimentoAparado,
  mudarVelocidade,
  porFiltro,
  vinculadosA,
  virarClipe,
} from '../../../comum/clipes.ts';
import {
  alongou,
  corteEm,
  durarComoAntes,
  mudarDeLugar,
  papelNoFilme,
  revezarMudadas,
  seguintesDe,
} from '../../../comum/cortes.ts';
import { FRESTA } from '../../../comum/limites.ts';
import { RE_IMAGEM } from '../../../comum/midia.ts';
import { arredondar, numero } from '../../../comum/numeros.ts';
import { duracaoQueCabe, temTransicao } from '../../../comum/transicoes.ts';
import { ativa } from '../../../comum/velocidade.ts';
import type { Clipe, Projeto, Trilha } from '../../../motor/lib/filme/projeto.ts';
import {
  bool,
  ENUMS,
  ferramenta,
  num,
  opcao,
  PROJETO,
  refDeClipe,
  refDeTrilha,
  segundo,
} from '../../ferramenta.ts';
import {
  acharAlvo,
  acharImagens,
  acomodarTransicao,
  avisoDasChaves,
  avisoDaTomada,
  avisoDeQuemAindaSoa,
  avisoDoFadeDepoisDoFim,
  avisoDoMudo,
  avisos,
  clipeSeguinte,
  comAvisos,
  conferirFimDasCartelas,
  deslocar,
  dur,
  editar,
  exigirEntrada,
  exigirImagem,
  exigirSaida,
  fimDe,
  medirAoLado,
  medirAte,
  mudarTempos,
  notarOEscondido,
  semBordaNoFilme,
  silenciarSeparado,
  silencioNaEmenda,
} from '../../projeto.ts';

/**
 * A field left undefined was not sent, which is what the tests below look for. Null is taken out
 * of the types, so a call can set a new `saida` but cannot put back a null one.
 */
type Campos = { [Campo in (typeof TEMPORAIS)[number]]?: NonNullable<Clipe[Campo]> };

/** Seconds. A smaller change of length, or a smaller gap, is not worth a ripple or a warning. */
const IMPERCEPTIVEL = 0.05;
/**
 * A call that really changes one of these is refused through `exigirImagem` before anything is
 * written to the clip.
 */
const DA_IMAGEM = ['espelhar', 'girar', 'esticarX', 'esticarY', 'movimento', 'filtro', 'limparIA'] as const;
/**
 * Naming one of these states how long the clip lasts, so `ajustar` first takes back the extra
 * seconds that its transition had added.
 */
const DA_DURACAO = ['entrada', 'saida', 'velocidade', 'congelar'] as const;
/** What `ajustar_clipe` can change that moves a clip or the clips around it. */
const TEMPORAIS = ['inicio', ...DA_DURACAO, 'transicao', 'transicaoDuracao'] as const;

/**
 * A call is checked first, then the look is applied (filter, mirror, turn), then `alterar` deals
 * with time and place. The remaining warnings are asked last, because they judge the clip as it
 * stands after the change.
 */
export const ajustarClipe = ferramenta({
  nome: 'ajustar_clipe',
  descricao:
    'Altera um clipe: corte, posição na timeline, velocidade, volume, mudo, reverso, espelho, giro, congelamento, ' +
    'movimento de câmera, transição para o próximo, filtro de cor pronto e fades. Só os campos enviados mudam. ' +
    'Se a duração mudar, passe fechar:true para os clipes e as cartelas seguintes acompanharem; sem isso o aviso diz ' +
    'o buraco ou a sobreposição que ficou, e repetir com fechar:true resolve. Para mudar a ORDEM do filme ("começa ' +
    'por aquela frase"), passe inicio e fechar:true; sem fechar, só o clipe muda de lugar, e uma trilha mostra um clipe ' +
    'por vez. O som separado do clipe e as legendas da ' +
    'fala dele acompanham o que mudar no tempo. Uma transição sobrepõe os dois clipes: uma foto ou um vídeo que não se ' +
    'ouve dura mais por ela, e nada sai do lugar; senão o próximo, com o que vem depois dele, é acomodado sozinho. Entre ' +
    'dois pedaços da mesma fala, ou duas tomadas sem as pausas, ela usa a pausa que foi cortada, e entrada e saida ' +
    'mudam por isso. transicao:corte devolve a duração e o corte que eram.',
  familia: 'clipe',
  propriedades: {
    projeto: PROJETO,
    trilha: refDeTrilha(),
    clipe: refDeClipe(
      undefined,
      'índice do clipe na trilha, a partir de 0; só pode faltar para filtro sozinho, que vale então para todos os da trilha',
    ),
    inicio: segundo('segundo da timeline em que o clipe começa'),
    entrada: num('segundo do ARQUIVO em que o corte começa'),
    saida: num('segundo do ARQUIVO em que o corte termina; maior que entrada. Numa foto, quanto ela dura'),
    velocidade: num('velocidade constante, 1 = normal; num clipe com rampa é recusada (rampa_clipe a tira)'),
    volume: num('volume, 1 = original'),
    mudo: bool('silencia o clipe, também por meio do som que foi separado dele'),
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
    filtro: opcao('filtro de cor pronto, que entra no lugar de uma LUT', ENUMS.filtro),
    fadeEntrada: num('segundos de fade no começo: da imagem ou, numa trilha de áudio, do som'),
    fadeSaida: num('o mesmo no fim'),
    suave: bool('interpola quadros na câmera lenta'),
    limparIA: num('limpeza de vídeo gerado por IA: 0 desliga; 0.35 leve · 0.55 padrão · 0.8 forte'),
    fechar: bool(
      'quando a duração muda, move junto os clipes seguintes da trilha: mais curto puxa (sem buraco preto), mais ' +
        'longo empurra (sem sobreposição). Com inicio, muda a ordem do filme: o clipe vai para o corte que está em ' +
        'inicio, ou para o mais próximo, o lugar que ele deixa se fecha e os outros abrem lugar (inicio:0 o põe em ' +
        'primeiro). inicio é sempre um segundo do filme como ele está AGORA, também para desfazer uma mudança',
    ),
  },
  // `projeto` and `trilha` only say where to look, so they are set aside before the other keys are
  // counted. Whatever else arrives needs a clip, even `fechar`.
  conferir({ projeto: _projeto, trilha: _trilha, clipe, filtro, ...outros }) {
    if (clipe === undefined && (filtro === undefined || Object.keys(outros).length))
      throw new Error('faltou `clipe`: sem ele só filtro vale, para a trilha inteira. Nada foi alterado.');
  },
  executar: ({ clipe: indice, filtro, ...args }) =>
    editar(args.projeto, async (projeto) => {
      // Without an index the filter goes to what `acharImagens` finds, and the steps for times and
      // place are skipped. `conferir` has already refused a call with neither clip nor filter, so
      // the test on `filtro` mostly serves the type.
      if (indice === undefined) {
        for (const { clipe } of acharImagens(projeto, args)) if (filtro) porFiltro(clipe, filtro);
        return { aviso: undefined };
      }
      // What is left in `pedidos` ends up written onto the clip itself, so the fields that only
      // steer the call have to be taken out here.
      const { projeto: _projeto, trilha: _trilha, fechar = false, ...pedidos } = args;
      const alvo = acharAlvo(projeto, { ...args, clipe: indice });
      // The requested values are laid over the present ones and then compared, so a call that
      // repeats the value the clip already has does not count as a change of picture.
      const daImagem = { ...alvo.clipe, ...pedidos, filtro: filtro ?? alvo.clipe.filtro };
      if (DA_IMAGEM.some((campo) => daImagem[campo] !== alvo.clipe[campo])) exigirImagem(alvo.trilha);
      exigirSemRampa(alvo.clipe, pedidos);
      const { mudo } = pedidos;
      // When this is truthy, the separated sound took the muting. The clip then keeps its own
      // `mudo` in `campos`, and the same value is handed to `avisos` at the end.
      const doSeparado = mudo !== undefined && silenciarSeparado(projeto, alvo, mudo);
      // Later spreads win, so the order matters: the clip's present `mudo` must come after the
      // requested one. On an audio track the fades are added under their sound names while
      // `fadeSaida` stays as well, which the warning at the end relies on.
      const campos = {
        ...pedidos,
        ...(doSeparado && { mudo: alvo.clipe.mudo }),
        ...(pedidos.movimento && comMovimento(pedidos.movimento)),
        ...(alvo.trilha.tipo === 'audio' && fadesDoSom(pedidos)),
      };
      // Tested on the merged clip, so a call that sends only `entrada` is held against the `saida`
      // already there.
      exigirCorte({ ...alvo.clipe, ...campos });
      // Comes after `exigirCorte`, which guarantees a cut longer than 0.05 s. A computed
      // `congelar` can therefore not be 0, the value that turns a still back into video.
      Object.assign(campos, comoFoto(alvo.clipe, campos));
      if (filtro) porFiltro(alvo.clipe, filtro);
      // Fields that were not sent keep the clip's present value, so `virarClipe` gets a full set.
      const { espelhar, girar, reverso } = { ...alvo.clipe, ...pedidos };
      const vira = espelhar !== alvo.clipe.espelhar || girar !== alvo.clipe.girar;
      // The operands run from left to right, so the awaited check is made only for a clip that has
      // `chaves` and is really mirrored or turned.
      const semBorda = vira && Boolean(alvo.clipe.chaves) && (await semBordaNoFilme(projeto, alvo.clipe));
      virarClipe(alvo.clipe, { espelhar, girar, reverso }, semBorda);
      const aviso = await alterar(projeto, alvo, { campos, fechar });
      // The arguments that do not apply come in as false or undefined. `!!` does the same for a
      // fade of 0 seconds, which would otherwise pass the number 0 along.
      return {
        aviso: avisos(
          aviso,
          pedidos.movimento !== undefined && avisoDasChaves(alvo.clipe),
          filtro !== undefined && avisoDaTomada(alvo),
          campos.volume !== undefined && avisoDoMudo(projeto, alvo),
          doSeparado,
          mudo && avisoDeQuemAindaSoa(projeto, alvo),
          !!campos.fadeSaida && avisoDoFadeDepoisDoFim(projeto, alvo),
        ),
      };
    }),
});

/**
 * While a ramp is active any `velocidade` is refused, even 1, because the ramp is what counts and
 * the new value would have no effect.
 */
function exigirSemRampa({ envelopeVelocidade }: Clipe, { velocidade }: Pick<Campos, 'velocidade'>): void {
  if (velocidade !== undefined && ativa(envelopeVelocidade))
    throw new Error(
      'este clipe tem uma rampa de velocidade, que vale no lugar de velocidade — tire-a antes com rampa_clipe e desligar:true. Nada foi alterado.',
    );
}

/** A photo that stands for some seconds has no moment at which it ends: it then stands for as long as its cut would last. */
function comoFoto(clipe: Clipe, { entrada = clipe.entrada, saida, congelar }: Campos): Campos {
  // A `congelar` sent in the same call wins over the cut.
  const para = saida !== undefined && congelar === undefined && RE_IMAGEM.test(clipe.caminho);
  // With `entrada` 0 and `saida` 4, a photo that stood for 10 s now stands for 4. The empty object
  // changes nothing when it is assigned.
  return para && clipe.congelar ? { congelar: arredondar(saida - entrada, 3) } : {};
}

/** A song has no picture to fade. */
function fadesDoSom({ fadeEntrada, fadeSaida }: Partial<Pick<Clipe, 'fadeEntrada' | 'fadeSaida'>>) {
  // A key is left out when its fade was not sent, so the clip's present value is not overwritten
  // with undefined. A 0 does pass and removes the fade.
  return {
    ...(fadeEntrada !== undefined && { fadeAudioEntrada: fadeEntrada }),
    ...(fadeSaida !== undefined && { fadeAudioSaida: fadeSaida }),
  };
}

/** Answers the warnings. */
async function alterar(
  projeto: Projeto,
  alvo: ClipeNaTrilha,
  { campos, fechar }: { campos: Campos; fechar: boolean },
): Promise<string | undefined> {
  // Nothing here touches time, so the file is not measured and no clip moves. `fechar` sent
  // without any of these fields goes on, because an earlier call may have left a gap to close.
  if (!fechar && TEMPORAIS.every((campo) => campos[campo] === undefined)) {
    Object.assign(alvo.clipe, campos);
    return undefined;
  }
  // Without `fechar`, or for a clip that is not part of the film, `inicio` stays in `campos` and
  // `ajustar` writes it as it came: that clip moves alone.
  const { inicio, ...noLugar } = campos;
  const filme = fechar && inicio !== undefined ? filmeDe(projeto, alvo) : undefined;
  if (!filme) return ajustar(projeto, alvo, { campos, fechar });
  // First, because `inicio` is a second of the film as the agent knows it.
  const aviso = await levarPara(projeto, filme, inicio!);
  // `inicio` is left out here, since `levarPara` has already put the clip at a cut. Writing the
  // requested second again would pull it off that cut.
  return avisos(aviso, await ajustar(projeto, alvo, { campos: noLugar, fechar }));
}

/** Undefined for what lies over the film, or is only heard with it. */
function filmeDe(projeto: Projeto, alvo: ClipeNaTrilha): ClipeNaTrilha | undefined {
  // The target comes first in the list, so a clip on a video track stands for itself. For a
  // separated sound, the picture it is linked to is the one that gets moved.
  if (papelNoFilme(projeto, alvo) !== 'filme') return undefined;
  return [alvo, ...vinculadosA(projeto, [alvo.clipe])].find(({ trilha }) => trilha.tipo === 'video');
}

/** They go where their pieces of the film go. */
async function ligarMicrofones(projeto: Projeto, trilha: Trilha): Promise<void> {
  // Measuring is finished before the linking starts, as `ligarGravadosJuntos` takes the results as
  // an argument.
  const pedacos = trilha.clipes.map((clipe) => ({ trilha, clipe }));
  ligarGravadosJuntos(projeto, pedacos, await medirAoLado(projeto, pedacos));
}

async function levarPara(
  projeto: Projeto,
  filme: ClipeNaTrilha,
  inicio: number,
): Promise<string | undefined> {
  // Must come before the move: the links made here are what takes each recording along with its
  // piece of the film.
  await ligarMicrofones(projeto, filme.trilha);
  // Asked before the move, which shifts the very cuts that `inicio` refers to.
  const noCorte = corteEm(filme, inicio) >= 0;
  let antesDeOutro: Clipe[] = [];
  const { aviso } = comAvisos(projeto, () => {
    antesDeOutro = mudarDeLugar(projeto, filme, inicio);
  });
  const { trilha, clipe } = filme;
  // These clips have a new neighbour now, so a transition that was fitted to the old one is fitted
  // again, with the silence found at the new join.
  for (const um of antesDeOutro)
    if (temTransicao(um))
      acomodarTransicao(projeto, trilha, um, { silencioDe: await silencioNaEmenda(projeto, trilha, um) });
  // Warns only if `inicio` was not on a cut. On a cut the clip may rightly end up elsewhere: a 2 s
  // clip at 0, sent to the cut at 5, starts at 3 because the place it left has closed.
  return avisos(
    !noCorte &&
      perceptivel(clipe.inicio - inicio) &&
      `o clipe ficou em ${clipe.inicio.toFixed(2)} s, no corte mais próximo de ${inicio} s`,
    aviso,
    conferirFimDasCartelas(projeto),
  );
}

/** Changes the clip where it stands, or moves it alone. Answers the warnings. */
async function ajustar(
  projeto: Projeto,
  alvo: ClipeNaTrilha,
  { campos, fechar }: { campos: Campos; fechar: boolean },
): Promise<string | undefined> {
  const { trilha, clipe } = alvo;
  // Awaited up front because the edit below runs in a synchronous callback. With neither end sent,
  // the second asked for is 0.
  await medirAte(clipe, Math.max(campos.entrada ?? 0, campos.saida ?? 0));
  // The agent says how long the clip is without its transition.
  const porDurar = clipe._duraMais !== undefined && DA_DURACAO.some((campo) => campos[campo] !== undefined);
  // Has to run before `antes` is copied, so that both lengths compared later are without the
  // transition's extra seconds.
  if (porDurar) durarComoAntes(clipe, clipeSeguinte(trilha, clipe));
  // Taken before the edit, which changes all three. Example: a clip that ended at 10 was cut by 2
  // s without closing, so `fimAtual` is 8 and `pendente` 2. What follows is then looked for from 8
  // + 2 = 10, where it still stands.
  const [antes, fimAtual, pendente] = [{ ...clipe }, fimDe(clipe), porFechar(projeto, alvo)];
  // Takes note of the state before the edit; the function it returns is called with the moved clip
  // afterwards.
  const contarEscondidos = notarOEscondido(projeto);
  let encurtou = 0;
  let daDuracao: string | undefined;
  const { aviso: daFala } = mudarTempos(projeto, trilha, () => {
    // Asked before the edit: a film that gets shorter than the photo behind it still is the film.
    const seguintes = seguintesDe(projeto, alvo, fimAtual + pendente);
    // The speed is kept apart from the plain fields because `mudarVelocidade` has to set it. It is
    // called with the present speed if none was sent.
    const { velocidade = clipe.velocidade, ...outros } = campos;
    // `movimentoAparado` needs the clip both before and after the change, and its arguments are
    // evaluated before `Object.assign` writes. Fields that were sent override what it returns.
    Object.assign(clipe, movimentoAparado(clipe, { ...clipe, ...campos }), outros);
    mudarVelocidade(clipe, { velocidade });
    exigirDentroDoArquivo(clipe, campos);
    // Positive means shorter: a clip that goes from 5 s to 3 s gives 2.
    const mudanca = -alongou(projeto, alvo, antes);
    // What follows still stands where the calls before, which did not close, have left it.
    if (fechar || perceptivel(mudanca)) encurtou = mudanca + pendente;
    // Below the threshold nothing follows, and a mark left by an earlier call stays in place.
    if (!perceptivel(encurtou)) return;
    // `encurtou` already contains the seconds of the old mark. Keeping the mark would count them
    // twice; `acompanhar` writes a new one if the gap stays open.
    delete clipe._porFechar;
    daDuracao = acompanhar(clipe, seguintes, { encurtou, fechar });
  });
  // False after `levarPara`, which gets `inicio` to itself. With `fechar`, this is therefore true
  // only for a clip that lies outside the film.
  const moveu = campos.inicio !== undefined;
  // One that was moved is new where it stands, wherever it ended before.
  if (fechar && (moveu || perceptivel(encurtou)))
    revezarMudadas(projeto, { trilha, clipes: [clipe] }, [moveu ? clipe.inicio : fimAtual]);
  // A trim leaves words where a transition lay in the pause.
  const aparou = (borda: 'entrada' | 'saida'): boolean =>
    fechar && campos[borda] !== undefined && clipe._naPausa?.[borda] !== undefined;
  // While a noticeable gap or overlap is left open, a new length alone does not refit the
  // transition.
  const durou = porDurar && (fechar || !perceptivel(encurtou));
  const escolheu = Boolean(campos.transicao || campos.transicaoDuracao) || durou;
  // A transition is stored on the clip it leaves. A trimmed `saida` therefore concerns this clip,
  // but a trimmed `entrada` concerns the one before it.
  const porAcomodar = trilha.clipes.filter((um) =>
    um === clipe ? escolheu || aparou('saida') : aparou('entrada') && clipeSeguinte(trilha, um) === clipe,
  );
  // One after the other, so each silence is measured with the previous transition already fitted.
  // `nova` is true only for the clip whose transition or length this call chose.
  for (const um of porAcomodar) {
    const silencioDe = await silencioNaEmenda(projeto, trilha, um);
    acomodarTransicao(projeto, trilha, um, { silencioDe, nova: escolheu && um === clipe });
  }
  return avisos(
    daDuracao,
    daFala,
    (campos.transicao ?? campos.transicaoDuracao) !== undefined && semLugar(alvo, campos.transicaoDuracao),
    moveu && contarEscondidos(clipe),
    (moveu || perceptivel(encurtou)) && conferirFimDasCartelas(projeto),
  );
}

/** The render blends only clips that touch, and no longer than they share. */
function semLugar({ trilha, clipe }: ClipeNaTrilha, pedida = 0): string | undefined {
  // With no duration asked, `pedida` is 0 and only a missing neighbour is reported.
  const seguinte = clipeSeguinte(trilha, clipe);
  if (!temTransicao(clipe)) return undefined;
  if (!seguinte || seguinte.inicio > fimDe(clipe) + FRESTA)
    return 'a transição não aparece: nenhum clipe da trilha começa onde este termina';
  const dura = duracaoQueCabe(clipe.transicaoDuracao, dur(clipe), dur(seguinte));
  // `perceptivel` ignores the sign, so `Math.max` is needed to keep quiet about a transition
  // longer than asked. Asked 2 s where 1.2 s fit, the 0.8 s missing are reported.
  return perceptivel(Math.max(0, pedida - dura))
    ? `a transição dura ${dura} s: entre estes clipes não cabe mais`
    : undefined;
}

function exigirCorte({ entrada, saida }: Pick<Clipe, 'entrada' | 'saida'>): void {
  // A null `saida` leaves nothing to compare. The rounding removes floating-point noise: 1.05 - 1
  // comes out slightly above 0.05 and would slip through.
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
  // With no known length, or for an image, there is no end of file to hold the cut against.
  if (!_duracaoArquivo || RE_IMAGEM.test(caminho)) return;
  if (entrada !== undefined) exigirEntrada(caminho, _duracaoArquivo, entrada);
  if (saida !== undefined) exigirSaida(caminho, _duracaoArquivo, saida);
}

function perceptivel(segundos: number): boolean {
  // Works for both directions. Rounding to milliseconds comes first, so 0.0504 counts as 0.05 and
  // is not noticeable, while 0.051 is.
  return arredondar(Math.abs(segundos), 3) > IMPERCEPTIVEL;
}

/** The seconds that a call without `fechar` left open after a clip; 0 once the clip's end or the next clip has moved. */
function porFechar(projeto: Projeto, alvo: ClipeNaTrilha): number {
  // The mark holds only as long as both numbers still match exactly: the clip's end and the start
  // of what comes next. If either has moved, the seconds noted describe a gap that no longer
  // exists.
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
  // Behind the last clip there is neither a gap nor an overlap, so no mark is written either.
  if (!seguintes.length) return undefined;
  if (fechar) {
    // The sign turns round: a clip that got 2 s shorter pulls the others by -2, one that got
    // longer pushes them later.
    deslocar(seguintes, -encurtou);
    return undefined;
  }
  // Written after the edit, so `fim` is the new end. `encurtou` is the sum over all calls that did
  // not close, so one later `fechar` settles them together.
  clipe._porFechar = { encurtou, fim: fimDe(clipe), seguinte: primeiroInicio(seguintes) };
  const segundos = Math.abs(encurtou).toFixed(2);
  return encurtou > 0
    ? `o clipe encurtou ${segundos}s e ficou um buraco (preto) até o próximo — repita com fechar:true para puxar os clipes seguintes`
    : `o clipe alongou ${segundos}s e ficou POR BAIXO do próximo — repita com fechar:true para empurrar os clipes seguintes`;
}

/**
 * An empty list gives Infinity, which matches no stored start, so a mark lapses once the clips
 * behind it are gone.
 */
function primeiroInicio(clipes: readonly Clipe[]): number {
  return Math.min(...clipes.map(({ inicio }) => inicio));
}
