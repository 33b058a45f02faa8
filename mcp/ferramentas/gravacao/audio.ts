// The tools that record live sound. They run in the server's own process, where a later call finds the
// recording that an earlier one started.

import { setTimeout as dormir } from 'node:timers/promises';
import type { GravacaoDeAudio } from '../../../comum/api.ts';
import { mensagemDe } from '../../../comum/erros.ts';
import { arredondar } from '../../../comum/numeros.ts';
import * as gravacao from '../../../motor/lib/gravacao/audio.ts';
import { analisar } from '../../../motor/lib/gravacao/diagnostico.ts';
import { existe } from '../../../motor/lib/sistema/existe.ts';
import { noPrazo } from '../../../motor/lib/sistema/prazo.ts';
import { chamada } from '../../chamada.ts';
import { caminho, ferramenta, num, OBRIGATORIO, opcao, segundo, txt } from '../../ferramenta.ts';
import { type DestinoDoSom, destinoDoSom } from '../../projeto.ts';

/** The recorder's key for a call without `trilha`, so only one such call records at a time. */
const CHAVE_PADRAO = 'rec-mcp';
/** Seconds beyond the length asked for: room for the device to open, and an end to a take that never fills. */
const FOLGA_S = 15;
/**
 * Pause between two looks at the recorder's state in `esperarTake`. A take that fills up is
 * therefore noticed about 120 ms late at worst, which matters little next to its length.
 */
const SONDAGEM_MS = 120;

/**
 * Required by the tools that act on a running recording. It is the `id` in the answer of a
 * `gravar_audio` call that came without `segundos`.
 */
const ID = txt('o id que gravar_audio devolveu', OBRIGATORIO);
/**
 * Shared by the two tools that can finish a take, so that starting and stopping read the project
 * in the same way.
 */
const PROJETO_DO_TAKE = caminho('projeto em que o take vira clipe', 'o projeto');
const TRILHA_DO_TAKE = txt('id da trilha de áudio (padrão: a primeira de áudio sem música, ou uma nova)');

export const entradasAudio = ferramenta({
  nome: 'entradas_audio',
  descricao:
    'Lista os dispositivos de áudio da máquina, no macOS e no Windows: as entradas de onde gravar (microfone, ' +
    'interface de áudio, sintetizador por cabo) e as saídas, com número de canais, taxa de amostragem e tipo de ' +
    'conexão. Chame antes de gravar_audio, para saber o nome e os canais.',
  propriedades: {},
  async executar() {
    const { entradas, saidas } = await gravacao.dispositivos();
    // The fields are picked by hand, so a new field of the recorder does not reach the answer by
    // itself. An empty `aviso` becomes undefined, which JSON leaves out.
    return {
      entradas: entradas.map(({ nome, canais, taxa, transporte, padrao, aviso }) => ({
        nome,
        canais,
        taxa,
        transporte,
        padraoDoSistema: padrao,
        aviso: aviso || undefined,
      })),
      saidas: saidas.map(({ nome, canais, transporte, padrao }) => ({
        nome,
        canais,
        transporte,
        padraoDoSistema: padrao,
      })),
      comoUsar:
        'passe o NOME em gravar_audio.entrada. Nunca guarde índice: a numeração das placas muda quando qualquer coisa é plugada ou desconectada.',
    };
  },
});

export const gravarAudio = ferramenta({
  nome: 'gravar_audio',
  descricao:
    'Grava áudio ao vivo direto numa trilha do projeto. Com segundos, grava esse tempo, espera o fim e devolve ' +
    'o take pronto, já posto no projeto (o modo para automação). Sem segundos, começa a gravar e responde na ' +
    'hora: acompanhe o nível com estado_gravacao e termine com parar_gravacao, passando lá o projeto e a ' +
    'trilha. O clipe entra no segundo pedido mais a latência medida. É uma gravação por trilha de cada vez. Se ' +
    'a entrada sumir no meio (cabo puxado, Bluetooth caiu), o take volta com interrompida:true, o diagnóstico ' +
    'começando por "Take INCOMPLETO" e um aviso.',
  familia: 'gravacao',
  modo: 'espera',
  propriedades: {
    entrada: txt('o NOME do dispositivo, nunca um índice (veja entradas_audio)', OBRIGATORIO),
    projeto: PROJETO_DO_TAKE,
    segundos: num('grava esse tempo e devolve o take pronto; sem ele, grava até parar_gravacao'),
    de: segundo('segundo da timeline em que o take entra', { padrao: 0 }),
    canais: num('1 é mono, 2 é estéreo', { padrao: 1 }),
    canal: num('grava só este canal do dispositivo, contado a partir de 1, como está escrito nele'),
    taxa: num('amostras por segundo (padrão: a que o dispositivo informa, ou 48000)'),
    bits: opcao('bits por amostra', [16, 24, 32], { padrao: 24 }),
    trilha: TRILHA_DO_TAKE,
  },
  async executar(args) {
    const { signal } = chamada();
    // Resolved before the device is opened, so a refused project costs no recording. It is null
    // when the take has no project to go to.
    const destino = await destinoDoSom(args);
    // The overrides must stay after the spread: they replace the raw `trilha` and `projeto` with
    // the recorder's key and the name of the resolved project. With `segundos` missing, `ate` is
    // undefined and the recording has no end of its own.
    const { id, estado, entrada, arquivo, aviso } = await gravacao.iniciar({
      ...args,
      trilha: args.trilha || CHAVE_PADRAO,
      projeto: destino?.nome ?? 'automacao',
      ate: args.segundos,
    });
    // The server may have begun to end while the device was being opened.
    if (args.segundos === undefined && !signal.aborted) {
      const proximoPasso = 'chame parar_gravacao com este id quando terminar';
      // Nothing is placed in the project on this path, even when one was given. The destination
      // served only to name the recording, which is why `parar_gravacao` takes project and track
      // again.
      return { id, estado, entrada, arquivo, aviso: aviso || undefined, proximoPasso };
    }
    // Also reached without `segundos` when the server is already ending. The length is then 0, the
    // aborted signal ends the wait at once, and the recording just opened is stopped instead of
    // being left running.
    const take = await esperarTake(id, args.segundos ?? 0, signal);
    // Checked only after the take was collected. An aborted call still ends its recording, but
    // puts no clip in the project.
    signal.throwIfAborted();
    return concluir(take, destino);
  },
  encerrar: gravacao.pararTodas,
});

export const pararGravacao = ferramenta({
  nome: 'parar_gravacao',
  descricao:
    'Termina uma gravação em andamento e devolve o take: arquivo, duração, latência medida e o diagnóstico do ' +
    'que foi captado (mudo, saturado ou íntegro). O take só vira clipe se o projeto vier NESTA chamada; um ' +
    'projeto que não abre é recusado, e a gravação continua.',
  propriedades: { id: ID, projeto: PROJETO_DO_TAKE, trilha: TRILHA_DO_TAKE },
  async executar(args) {
    // This has to come before the stop. If the project does not open, the call fails here with the
    // recording still running, and the caller can try again with the same id.
    const destino = await destinoDoSom(args);
    return concluir(await gravacao.parar(args.id), destino);
  },
});

export const estadoGravacao = ferramenta({
  nome: 'estado_gravacao',
  descricao:
    'Como está a gravação agora: quanto já foi gravado e o nível do sinal que chega, em LUFS e pico por canal. ' +
    'Serve para conferir que o instrumento está chegando antes de gravar para valer.',
  propriedades: { id: ID },
  executar({ id }) {
    // A finished recording has no state here any more, so a late question gets the same refusal as
    // an unknown id.
    const atual = gravacao.estado(id);
    if (!atual) throw new Error('esta gravação não existe ou já terminou');
    const { lufs, picoE, picoD, quando } = atual.nivel;
    // `quando` tells whether a level was ever read. Without that check the starting values would
    // pass for a measured signal.
    return {
      estado: atual.estado,
      entrada: atual.entrada,
      gravadoS: arredondar(atual.gravadoS, 2),
      nivel: quando ? { lufs, picoEsquerdo: picoE, picoDireito: picoD } : 'ainda sem leitura',
      picosEstourados: atual.estourou,
      aviso: atual.aviso || undefined,
    };
  },
});

/** The recorder stops by itself once it holds `segundos` of sound. A take that ended otherwise is collected here. */
async function esperarTake(id: string, segundos: number, signal: AbortSignal): Promise<GravacaoDeAudio> {
  // The limit is the length asked for plus the slack: 8 seconds give (8 + 15) * 1000 = 23000 ms.
  // After it the take is collected as it is, even if it never filled.
  await noPrazo((segundos + FOLGA_S) * 1000, async (prazo) => {
    // Three things end the loop: a state other than 'gravando', which includes a recording the
    // recorder no longer holds, the time limit, and the end of the server.
    while (gravacao.estado(id)?.estado === 'gravando' && !prazo.aborted && !signal.aborted)
      await dormir(SONDAGEM_MS);
  });
  // A recording that still has a state must be stopped to give its take. One that ended by itself
  // has none, and its take is fetched by id.
  const take = gravacao.estado(id) ? await gravacao.parar(id) : gravacao.take(id);
  if (!take) throw new Error('a gravação terminou mas o take não foi encontrado');
  return take;
}

/** The answer for a finished take. A failed one stays out of the project: its clip would have no file. */
async function concluir(take: GravacaoDeAudio, destino: DestinoDoSom | null) {
  // A take without a measured start falls back on `de`, the second that was asked for. A missing
  // length counts as 0, which keeps the take out of the project below.
  const { id, arquivo, estado, entrada, duracao = 0, inicioNaLinha = take.de, interrompida } = take;
  const veredito = await vereditoDe(arquivo);
  // What `colocar` returns is spread last, so its fields win over those above. With no
  // destination, or with a take that is not ready, undefined is spread, which adds nothing. An
  // error takes precedence over a warning, since `aviso` holds only one text.
  return {
    id,
    arquivo,
    estado,
    duracao: arredondar(duracao, 3),
    entrada,
    inicioNaLinha,
    latenciaMedidaMs: take.latenciaMs,
    picosEstourados: take.estourou,
    diagnostico: interrompida ? `Take INCOMPLETO (a entrada sumiu no meio). ${veredito}` : veredito,
    interrompida: interrompida || undefined,
    aviso: take.erro || take.aviso || undefined,
    ...(estado === 'pronto' && duracao > 0
      ? await destino?.colocar({ arquivo, inicioNaLinha, duracao, _feito: 'gravado' })
      : undefined),
  };
}

/**
 * A missing file or a failed analysis becomes a sentence in the answer, so the caller still gets
 * the path and the length of the take.
 */
async function vereditoDe(arquivo: string): Promise<string> {
  if (!(await existe(arquivo))) return 'arquivo não saiu';
  // The take is worth having without its diagnosis.
  return analisar(arquivo).then(({ veredito }) => veredito, mensagemDe);
}
