// The tools that change how a clip looks and moves: speed ramps, colour, keyframes and face follow.

import { valoresEm } from '../../comum/chaves.ts';
import { mudarCor, mudarVelocidade } from '../../comum/clipes.ts';
import { alongou, seguintesDe } from '../../comum/cortes.ts';
import { tamanhoDoQuadro } from '../../comum/formatos.ts';
import { arredondar } from '../../comum/numeros.ts';
import { gravarPerfil } from '../../comum/perfil-de-camera.ts';
import { type Chave, type Clipe, duracaoBruta, PAR_DE_ENVELOPE } from '../../comum/projeto.ts';
import {
  alcanceDeQuemMove,
  chavesNoQuadro,
  type Moldura,
  noAlcance,
  quadroDe,
} from '../../comum/quadro-das-chaves.ts';
import * as rampas from '../../comum/rampas.ts';
import { ativa, duracaoFinal, VELOCIDADE_MAX, VELOCIDADE_MIN } from '../../comum/velocidade.ts';
import * as rosto from '../../motor/lib/analise/rosto.ts';
import * as luts from '../../motor/lib/clipe/luts.ts';
import { chamada } from '../chamada.ts';
import { comoVeio } from '../ferramenta/valores.ts';
import {
  bool,
  ENUMS,
  enumOu,
  ferramenta,
  lista,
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
  acharAlvo,
  acharImagem,
  acharImagens,
  avisoDasChaves,
  avisoDaTomada,
  avisos,
  carregar,
  conferirFimDasCartelas,
  deslocar,
  dur,
  editar,
  exigirDestrancada,
  molduraNoFilme,
  mudarTempos,
  quadroNoFilme,
  reencontrar,
} from '../projeto.ts';
import { CHAVES, type ChavePedida } from './imagem/chaves.ts';

type PedidoDeRampa = { modelo?: string; envelope?: string; desligar?: boolean };

/**
 * Spread into each tool here, so they all point at a clip in the same way. `corClipe` replaces
 * `clipe` afterwards with an optional one.
 */
const ALVO = { projeto: PROJETO, trilha: refDeTrilha(), clipe: refDeClipe(OBRIGATORIO) };
/**
 * One point of a curve, such as "0/0" or ".5/.6". Signs, a comma or a number that ends in a dot do
 * not match, and the anchors keep stray characters such as a quote out of the stored text.
 */
const PONTO_DE_CURVA = /^(?:\d*\.)?\d+\/(?:\d*\.)?\d+$/;
/** Seconds by which a key may pass the clip's end: the summary rounds the length. */
const SOBRA_DA_CHAVE = 0.05;

export const seguirRosto = ferramenta({
  nome: 'seguir_rosto',
  descricao:
    'Mede onde está o rosto da pessoa ao longo do clipe (5 quadros por segundo, tudo na máquina) e faz o ' +
    'enquadramento SEGUIR a pessoa quando o clipe precisa ser recortado para o formato do projeto (16:9 virando ' +
    '9:16, por exemplo). As chaves ficam gravadas em rosto, no clipe; render e prévia passam a recortar seguindo o ' +
    'rosto. Com dois ou mais rostos segue o PRINCIPAL (o de maior área onde os rostos disputam). Se o rosto sai do ' +
    'quadro, o enquadramento espera e volta em panorâmica (no máximo 0.5 do quadro por segundo). Vídeo sem rosto é ' +
    'recusado. Onde o medidor de rosto não existe, a recusa diz o que fazer.',
  modo: 'longa',
  propriedades: {
    ...ALVO,
    desligar: bool('tira o rastreio e volta ao encaixe do projeto'),
    refazer: bool('mede de novo mesmo que já haja uma medição guardada'),
  },
  async executar(args) {
    if (args.desligar)
      return editar(args.projeto, (projeto) => {
        // Handled before the check for a meter, so tracking can also be removed on a machine that
        // is unable to measure.
        delete acharAlvo(projeto, args).clipe.rosto;
        return { rosto: 'desligado' };
      });

    // Loaded only to find the clip and its file. Measuring can take long, so it happens outside of
    // `editar`, and the project may be changed and saved by someone else meanwhile.
    const antes = acharImagem((await carregar(args.projeto)).projeto, args);
    if (!rosto.disponivel()) throw new Error(rosto.motivoParaAgente());
    const medida = await rosto.medir(antes.clipe.caminho, {
      refazer: args.refazer ?? false,
      signal: chamada().signal,
    });
    return editar(args.projeto, (projeto) => {
      const [L, A] = tamanhoDoQuadro(projeto.formato, '1080p');
      const enquadre = rosto.enquadrar(medida, { L, A });
      // Thrown before the clip is touched, so a video without a face keeps whatever tracking it
      // had.
      if (!enquadre) throw new Error('não achei rosto neste vídeo');
      const { chaves, cobertura, amostras } = enquadre;
      // This is the project as it is now, where indices may have shifted. The clip is looked up
      // again from what was found before the measuring, and not by the index in `args`.
      const { trilha, clipe } = reencontrar(projeto, antes);
      exigirDestrancada(trilha);
      // The frame size is kept with the keys because they were worked out for that frame.
      clipe.rosto = { chaves, cobertura, L, A };
      // The two shapes count as equal within 0.01. A 1920 by 1080 source against a 1080 by 1920
      // frame gives 1.78 and 0.56, so it is cropped. A measurement without a width also counts as
      // not cropped. The keys are saved in either case; only the warning differs.
      const semRecorte = !medida.largura || Math.abs(medida.largura / medida.altura - L / A) <= 0.01;
      const aviso = semRecorte
        ? 'o clipe já tem a proporção do formato — o rastreio só age quando há recorte'
        : undefined;
      return { rosto: { cobertura, chaves: chaves.length, amostras, aviso } };
    });
  },
});

export const rampaClipe = ferramenta({
  nome: 'rampa_clipe',
  descricao:
    `Rampa de velocidade de um clipe, por um MODELO pronto (${lista(ENUMS.rampa)}) ou por um envelope próprio ` +
    '"t:v,t:v", em segundos da fonte (0.1× a 8×). A duração final muda (a integral é exata) e o que vem depois na ' +
    'trilha, clipes e cartelas, acompanha sem deixar buraco. "desligar" tira a rampa e volta a 1×.',
  propriedades: {
    ...ALVO,
    // Not an `opcao`: beside an envelope it is ignored, whatever it says.
    modelo: txt(`modelo de rampa: ${lista(ENUMS.rampa)}`),
    envelope: txt(
      'envelope próprio "t:v,…", com t em segundos da fonte a partir da entrada do corte e v de 0.1 a 8, ex. ' +
        '"0:1,2:0.3,4:1"; com ele, modelo é ignorado',
    ),
    desligar: bool('tira a rampa e volta a 1×, também de uma velocidade constante'),
  },
  // An envelope is checked first, even beside `desligar`, so a malformed one is refused although
  // it would not be used. A model is demanded only when neither of the other two came.
  conferir({ modelo, envelope, desligar }) {
    if (envelope) exigirEnvelope(envelope);
    else if (!desligar && !enumOu(modelo, ENUMS.rampa, 'modelo de rampa'))
      throw new Error(`informe modelo (${ENUMS.rampa.join(', ')}), ou envelope "t:v,…", ou desligar:true.`);
  },
  executar: (args) =>
    editar(args.projeto, (projeto) => {
      const alvo = acharAlvo(projeto, args);
      const { trilha, clipe } = alvo;
      // `rampaPedida` returns only what it decided, and the defaults clear the rest. A constant
      // speed thus removes an old envelope, an envelope resets the speed to 1, and switching off
      // does both.
      const { velocidade = 1, envelope = '', rampa } = rampaPedida(clipe, args);
      const { aviso } = mudarTempos(projeto, trilha, () => {
        // Both must be taken before the speed changes. `mudarVelocidade` alters the clip in place,
        // so the copy is the only record of its old length, and what follows is found from where
        // the clip used to end.
        const [antes, seguintes] = [{ ...clipe }, seguintesDe(projeto, alvo)];
        mudarVelocidade(clipe, { velocidade, envelopeVelocidade: envelope, mostrarEnvVel: envelope !== '' });
        // Moves what follows by the change in length. A clip of 6 seconds that becomes 4.3 pulls
        // the next one from 6 to 4.3.
        deslocar(seguintes, alongou(projeto, alvo, antes));
      });
      // Titles are checked after the shift, when their final times are known, and both warnings
      // are joined in one answer.
      return { rampa, aviso: avisos(aviso, conferirFimDasCartelas(projeto)) };
    }),
});

export const corClipe = ferramenta({
  nome: 'cor_clipe',
  descricao:
    'Correção de cor de um clipe ou, sem clipe, de todos os da trilha: perfil LOG da câmera, LUT com força, exposição, contraste, gama, temperatura, ' +
    'saturação, vinheta e curvas por canal. Só os campos enviados mudam. As curvas usam o formato ' +
    '"0/0 0.5/0.6 1/1"; uma curva vazia é removida.',
  familia: 'cor',
  propriedades: {
    ...ALVO,
    clipe: refDeClipe(undefined, 'índice do clipe na trilha, a partir de 0 (padrão: todos os da trilha)'),
    log: opcao('perfil da câmera', ENUMS.log, { palavra: 'perfil LOG' }),
    lut: txt(
      'id de uma LUT instalada (veja catalogo.luts), que entra no lugar do filtro pronto; vazio remove a LUT',
    ),
    lutForca: num('força da LUT, 1 = inteira'),
    exposicao: num('exposição em stops'),
    contraste: num('contraste, 1 = neutro'),
    gama: num('gama, 1 = neutro'),
    brilho: num('brilho, 0 = neutro'),
    temperatura: num('temperatura: negativo esfria, positivo esquenta'),
    tint: num('matiz entre verde e magenta, 0 = neutro'),
    saturacao: num('saturação, 1 = neutro'),
    vibrance: num('saturação das cores mais apagadas, 0 = neutro'),
    vinheta: num('escurece os cantos, 0 = sem vinheta'),
    curvaM: curva('curva mestre, ex. "0/0 0.5/0.6 1/1"'),
    curvaR: curva('curva do vermelho'),
    curvaG: curva('curva do verde'),
    curvaB: curva('curva do azul'),
  },
  async executar(args) {
    // Takes out what is not colour, so that `cor` holds just the fields for `mudarCor`. A new
    // argument that is not a colour must be taken out here too.
    const { projeto: arquivo, trilha: _trilha, clipe: _clipe, log, vinheta, ...cor } = args;
    // Looked up before the project is opened for editing. An empty text skips the test, because it
    // asks for the LUT to be removed.
    if (cor.lut && !(await luts.listar()).some(({ id }) => id === cor.lut))
      throw new Error(`LUT "${cor.lut}" não está instalada — veja catalogo.luts`);
    return editar(arquivo, (projeto) => {
      const alvos = acharImagens(projeto, args);
      for (const { clipe } of alvos) {
        // Without a profile in the call the stored one stays. `gravarPerfil` turns the choice into
        // the saved form: 'nenhum', for instance, is kept as 'bruto'.
        clipe.log = log ? gravarPerfil(log) : clipe.log;
        // Only a missing value keeps the old vignette. A 0 is a real request and removes it.
        clipe.vinheta = vinheta ?? clipe.vinheta;
        mudarCor(clipe, cor);
      }
      // Only a call for one clip can leave the other pieces of its take looking different, so only
      // then is the warning asked for.
      return { aviso: args.clipe === undefined ? undefined : avisoDaTomada(alvos[0]!) };
    });
  },
});

export const chavesClipe = ferramenta({
  nome: 'chaves_clipe',
  descricao:
    'Anima escala, posição, rotação e opacidade de um clipe ao longo do tempo. É o que resolve reenquadramento em ' +
    'vertical. Cada chave é {t, escala, x, y, rotacao, opacidade}, com t em segundos DENTRO do clipe (de 0 à ' +
    'duração dele; além do fim é recusado) e x e y dizendo para onde a ' +
    'câmera olha, em fração do que ela vê: 0 é o meio, e ela para na borda da imagem (num clipe sem fundo ou ' +
    'num logo vazado, só quando ele quase sai do quadro). Com encaixe cortar alcança ' +
    'também o que o quadro deixa de fora (16:9 em 9:16: x de -1.08 a 1.08 com escala 1). curva diz como o trecho que ' +
    'COMEÇA nessa chave vai até a próxima: linear, entrar (sai devagar), sair (freia na chegada) ou ambos (o ' +
    'padrão: acelera e freia). A lista substitui as chaves que havia; lista vazia limpa. Uma chave sem x nem y olha ' +
    'para onde o clipe já olhava nesse instante: para voltar ao meio, passe x:0 e y:0.',
  propriedades: { ...ALVO, chaves: CHAVES },
  executar: ({ chaves: pedidas, ...args }) =>
    editar(args.projeto, async (projeto) => {
      const { clipe } = acharImagem(projeto, args);
      // A trim leaves keys outside of the clip, to which the picture still moves.
      const jaHavia = (t: number): boolean => clipe.chaves?.some((uma) => uma.t === t) ?? false;
      // Finds the first key that is out of range and new. On a clip of 5 seconds 5.04 passes and
      // 5.06 does not. An old key outside of the clip passes only if its time is exactly the
      // stored one, which lets a list copied from the file be sent back.
      const fora = pedidas.findIndex(
        ({ chave: { t } }) => (t < 0 || t > dur(clipe) + SOBRA_DA_CHAVE) && !jaHavia(t),
      );
      const duracao = dur(clipe).toFixed(2);
      if (fora !== -1)
        throw new Error(
          `chave ${fora}: t=${pedidas[fora]!.chave.t} fica fora do clipe — o clipe dura ${duracao} s (t é em segundos DENTRO do clipe, de 0 a ${duracao}). Nada foi alterado.`,
        );
      // Has to run before `clipe.chaves` is replaced, since it reads the old keys to learn where
      // the clip was looking.
      const chaves = noLugarDeAntes(clipe, pedidas, await molduraNoFilme(projeto, clipe));
      // Sorted only now, because the refusal above counts keys in the order in which they were
      // sent. An empty list is stored as null.
      clipe.chaves = chaves.length ? chaves.toSorted((a, b) => a.t - b.t) : null;
      // A position only has meaning for the frame it was set in, so the frame is saved with the
      // keys and must change together with them.
      clipe._quadroDasChaves = quadroDe(clipe, quadroNoFilme(projeto));
      // The render only crops into the picture, and the preview shows the same.
      const aviso = chaves.some(({ escala }) => escala < 1)
        ? 'uma chave não encolhe o clipe: onde a escala é menor que 1, ele fica do tamanho normal'
        : undefined;
      return { aviso: avisos(aviso, avisoDasChaves(clipe)) };
    }),
});

export const FERRAMENTAS = [seguirRosto, rampaClipe, corClipe, chavesClipe];

/** Whoever only zooms means the piece of the picture that was chosen before, by a person's hand or a call. */
function noLugarDeAntes(clipe: Clipe, pedidas: readonly ChavePedida[], moldura: Moldura): Chave[] {
  // The old keys as they read in today's frame, which may differ from the one they were set in.
  // With no keys before, the new ones are returned as they came.
  const antes = chavesNoQuadro(clipe, moldura);
  const alcance = alcanceDeQuemMove(clipe, moldura);
  // `semLugar` marks a key that was sent with neither `x` nor `y`. Only such a key inherits a
  // position; one that names either of them stands as sent.
  return pedidas.map(({ chave, semLugar }) => {
    if (!semLugar || !antes.length) return chave;
    // The position at this very moment, read between the old keys, so a zoom added in the middle
    // of a movement starts from where the camera is then.
    const visto = valoresEm(antes, chave.t);
    // What has no edge stands somewhere in the frame, and grows there.
    const aumento = alcance.alem === undefined ? Math.max(1, chave.escala) / Math.max(1, visto.escala) : 1;
    // Limited again after the scaling, so that the inherited position stays within what this scale
    // can reach. Going from scale 1.25 to 2.5 gives a factor of 2 and turns an `x` of -0.5 into
    // -1. Scales below 1 count as 1, because a key does not shrink the picture.
    const { x, y } = noAlcance({ ...chave, x: visto.x * aumento, y: visto.y * aumento }, alcance);
    return { ...chave, x: arredondar(x, 4), y: arredondar(y, 4) };
  });
}

/**
 * Refuses an envelope at its first bad pair. A pair that does not match the pattern gives NaN,
 * which fails both comparisons, so a wrong format and a speed out of range are caught by the same
 * test.
 */
function exigirEnvelope(envelope: string): void {
  const ruim = envelope.split(',').find((par) => {
    const v = Number(PAR_DE_ENVELOPE.exec(par)?.[1]);
    return !(v >= VELOCIDADE_MIN && v <= VELOCIDADE_MAX);
  });
  // Compared with undefined because a doubled comma leaves an empty text, which is bad too but
  // false as a condition. As there is nothing to quote then, the message shows the whole envelope.
  if (ruim !== undefined)
    throw new Error(
      `envelope inválido em "${ruim.trim() || envelope}" — formato "t:v,t:v" com v de ${VELOCIDADE_MIN} a ${VELOCIDADE_MAX} (ex. "0:1,2:0.3,4:1").`,
    );
}

/** The constant speed or the envelope that a call asks for, and the `rampa` of its answer. */
function rampaPedida(clipe: Clipe, { modelo = '', envelope: proprio, desligar }: PedidoDeRampa) {
  // Wins over a model or an envelope in the same call. Neither speed nor envelope is returned, and
  // the caller's defaults bring the clip back to 1.
  if (desligar) return { rampa: 'desligada' };
  // Length in seconds of source, before any speed. The floor of 0.2 keeps a tiny or empty clip
  // from giving a model no time to spread over.
  const bruta = Math.max(0.2, duracaoBruta(clipe));
  // Some models are just a constant speed: 'hyperlapse' is 4, so 6 seconds become 1.5. For the
  // others this yields nothing usable and the envelope below is built. An envelope of the caller's
  // own skips the question.
  const velocidade = proprio ? null : rampas.constante(modelo);
  if (velocidade)
    return { velocidade, rampa: { modelo, velocidade, duracaoFinal: arredondar(bruta / velocidade, 3) } };
  // A model is fitted to the clip's length, so 'onda' on 6 seconds has its points at 0, 3 and 6.
  // The caller's own envelope is used as written.
  const envelope = proprio || rampas.aplicar(modelo, bruta);
  // Catches what the check of the pairs lets through: each speed of "0:1,2:1" is valid, but the
  // whole changes nothing.
  if (!ativa(envelope))
    throw new Error('envelope sem variação — use ajustar_clipe.velocidade para velocidade constante');
  const final = arredondar(duracaoFinal(envelope, bruta), 3);
  // The answer says 'próprio' whenever an envelope was sent, so an ignored model name is not
  // reported as if it had been applied.
  return { envelope, rampa: { modelo: proprio ? 'próprio' : modelo, envelope, duracaoFinal: final } };
}

/**
 * Builds the argument for one curve. An empty text is valid and removes the curve. Otherwise each
 * piece between blanks must be a point, so "0/0 .5/.6 1/1" passes, and one bad piece refuses the
 * whole call while the arguments are read, before any clip changes.
 */
function curva(descricao: string) {
  return propria(descricao, { type: 'string' }, (valor, nome) => {
    const texto = comoVeio(valor);
    if (
      texto === '' ||
      texto
        .trim()
        .split(/\s+/)
        .every((ponto) => PONTO_DE_CURVA.test(ponto))
    )
      return texto;
    throw new Error(
      `${nome} "${texto}" não é curva — use pares x/y de 0 a 1, ex. "0/0 0.5/0.6 1/1". Nada foi alterado.`,
    );
  });
}
