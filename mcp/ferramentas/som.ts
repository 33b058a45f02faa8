// The tools that make sound on this machine: narration and music, and the list of voices.

import { mensagemDe } from '../../comum/erros.ts';
import { emUmaLinha } from '../../comum/texto.ts';
import * as audioLocal from '../../motor/lib/gravacao/audio-local.ts';
import { PASTA_TRILHA, PASTA_VOZ } from '../../motor/lib/gravacao/som-gerado.ts';
import * as doSistema from '../../motor/lib/gravacao/vozes.ts';
import { matarArvore } from '../../motor/lib/sistema/tarefas/filho.ts';
import { exigirDentroDasPastas, garantirPasta } from '../caminhos.ts';
import { chamada } from '../chamada.ts';
import { caminho, ferramenta, lista, num, OBRIGATORIO, segundo, txt } from '../ferramenta.ts';
import { destinoDoSom } from '../projeto.ts';

/**
 * The descriptions and the hint in criarTrilha spell this name out, so a change here has to be
 * made there as well.
 */
export const TRILHA_DE_MUSICA = 'Música';

export const vozes = ferramenta({
  nome: 'vozes',
  descricao:
    'Lista as vozes para narrar: as neurais do motor de áudio local (32 ou mais vozes brasileiras, descritas ' +
    'pelo jeito de falar, e os clones autorizados; cada uma tem o id "neural:<perfil>", e são a melhor escolha ' +
    'para locução em português do Brasil) e as do sistema no idioma pedido. Diz também se o motor de áudio ' +
    'local está disponível (o disco dos dados dele, VOLNARIS, conectado) e se criar_trilha pode rodar. Só lê.',
  propriedades: { idioma: txt(`idioma das vozes do sistema: ${lista(doSistema.IDIOMAS)}`, { padrao: 'pt' }) },
  async executar({ idioma }) {
    const motor = await audioLocal.estado();
    const { voz, musica, locucao, motivo } = motor;
    // The neural voices are listed only when the engine reports voz or at least one entry in
    // locucao; otherwise the list is empty and the engine is not asked for it. The state already
    // read is handed on.
    const neurais = voz || locucao.length > 0 ? await audioLocal.listarNeurais(motor) : [];
    // A failure here must not cost the caller the neural voices, so it becomes an empty list with
    // the message as aviso. An unknown idioma ends up this way.
    const sistema = await doSistema
      .listar({ idioma: idioma || 'pt' })
      .catch((erro: unknown) => ({ vozes: [], aviso: mensagemDe(erro) }));
    return {
      neurais: neurais.map(({ id, nome, categoria, clone, idioma }) => ({
        id,
        nome,
        categoria,
        clone,
        idioma,
      })),
      sistema: sistema.vozes.map(({ id, tipo }) => ({ id, tipo })),
      motorDeAudio: { voz, musica, locucao, motivo },
      aviso: sistema.aviso,
    };
  },
});

export const narrar = ferramenta({
  nome: 'narrar',
  descricao:
    'Narra um texto com uma voz neural do motor de áudio local ("neural:<perfil>", veja vozes; leva de 30 s a ' +
    'alguns minutos) ou com uma voz do sistema, tudo na própria máquina, e põe o áudio na trilha de áudio do ' +
    'projeto no segundo pedido (a trilha é criada se faltar), no lugar da narração que já começava ali: ' +
    'para corrigir uma frase, narre-a de novo (se há ali uma cartela para cada uma, ficam as duas). O WAV sai em 48 kHz ' +
    'estéreo, nivelado a -16 LUFS; duracao e lufs são medidos no arquivo. Sem voz vale a primeira do idioma; ' +
    'uma voz que não existe é recusada com a lista das instaladas. Texto vazio ou acima do teto da voz é ' +
    'recusado: divida um texto longo em cartelas. Sem projeto só gera o arquivo e devolve o caminho. As vozes ' +
    'do sistema variam de qualidade conforme o idioma, e algumas são de personagem.',
  familia: 'narrar',
  modo: 'espera',
  propriedades: {
    texto: txt(
      `o que narrar: até ${doSistema.TETO_CARACTERES} caracteres com voz do sistema, ` +
        `${audioLocal.TETO_CARACTERES} com voz neural`,
      OBRIGATORIO,
    ),
    voz: txt('"neural:<perfil>" ou o nome de uma voz do sistema (padrão: a primeira do sistema no idioma)'),
    estilo: txt('só voz neural: o jeito de falar, em poucas palavras'),
    cartoon: num('só voz neural: o tom, sem mudar a duração; 1 é o natural, 1.3 um bichinho'),
    idioma: txt(`idioma da voz do sistema quando falta voz: ${lista(doSistema.IDIOMAS)}`, { padrao: 'pt' }),
    velocidade: num('só voz do sistema: o ritmo, de devagar a rápido', { padrao: 1 }),
    projeto: caminho('projeto em que o áudio vira clipe', 'o projeto'),
    trilha: txt('id da trilha de áudio (padrão: a primeira de áudio sem música, ou uma nova)'),
    tempo: segundo('segundo da timeline em que o clipe começa', { padrao: 0 }),
    pasta: caminho('pasta do WAV (padrão: a de narrações, dentro da pasta de vídeos)', 'a saída'),
  },
  // A missing voz means a system voice, so estilo and cartoon are refused then too. cartoon is
  // compared with undefined because a number such as 0 has also been asked for and must not slip
  // by.
  conferir({ voz, estilo, cartoon }) {
    if (!ehNeural(voz) && (estilo || cartoon !== undefined))
      throw new Error(
        'estilo e cartoon só valem para voz neural ("neural:<perfil>") — veja a ferramenta vozes',
      );
  },
  async executar(args) {
    // Settled before any sound is made, so a wrong project or track is refused at once and not
    // after minutes of work. Without a project there is no destino, and the steps that use it fall
    // away.
    const destino = await destinoDoSom(args);
    // nome and pasta come after the spread, to replace what the caller sent: the folder here has
    // already been checked or made.
    const pedido = { ...args, nome: destino?.nome, pasta: await pastaDoSom(args.pasta, PASTA_VOZ()) };
    // The neural branch runs inside noMotor because it has a child process to end on abort. Both
    // branches give the same basic fields, so the rest of the method is shared.
    const fala = ehNeural(args.voz)
      ? await noMotor((controle) => audioLocal.falar(pedido, controle))
      : await doSistema.sintetizar(pedido);
    const { arquivo, duracao, lufs, voz, caracteres, aviso } = fala;
    // The two results have different shapes, told apart by the motor key: a neural voice reports
    // its name and engine, a system voice its language and pace.
    const daVoz =
      'motor' in fala
        ? { nome: fala.nome, motor: fala.motor }
        : { idioma: fala.idioma, velocidade: fala.velocidade };
    // The clip is placed only now, with the measured duration, and what colocar returns is spread
    // into the answer; without a project that spread adds nothing. The text goes along on one line
    // as _narra. proximoPasso is filled only when there was no project, since the file is then
    // still unused.
    return {
      arquivo,
      duracao,
      lufs,
      voz,
      ...daVoz,
      caracteres,
      aviso,
      ...(await destino?.colocar({
        arquivo,
        duracao,
        inicioNaLinha: args.tempo,
        _feito: 'narrado',
        _narra: emUmaLinha(args.texto),
      })),
      proximoPasso: destino
        ? undefined
        : 'passe `projeto` (e `tempo`) para o áudio virar clipe na trilha de áudio, ou chame importar com este arquivo',
    };
  },
});

export const criarTrilha = ferramenta({
  nome: 'criar_trilha',
  descricao:
    'Cria música instrumental no próprio computador (motor de áudio local com um modelo aberto de música, sem ' +
    'internet e sem direitos de terceiros) e, com projeto, põe na trilha de áudio "Música" no segundo pedido. ' +
    'Outra música criada para o mesmo trecho toma o lugar da anterior. Leva uns 2 a 3 minutos a cada 30 s de ' +
    'música, um trabalho por vez na placa de vídeo. O WAV sai em 48 kHz ' +
    'estéreo, nivelado a -14 LUFS; duracao e lufs são medidos. A descricao funciona melhor em inglês (estilo, ' +
    'instrumentos, clima: "lo-fi hip hop, mellow keys, relaxed"). A mesma seed repete a mesma música; sem ela, ' +
    'cada chamada faz uma nova. Precisa do motor de áudio local (veja vozes).',
  familia: 'criar_trilha',
  modo: 'espera',
  propriedades: {
    descricao: txt('estilo, instrumentos e clima, de 3 a 512 caracteres; melhor em inglês', OBRIGATORIO),
    duracao: num('segundos de música', { padrao: audioLocal.TRILHA.padrao }),
    bpm: num('andamento; sem ele o modelo escolhe'),
    seed: num('número inteiro que repete a mesma música; sem ele é sorteado, e o usado volta na resposta'),
    projeto: caminho('projeto em que a música vira clipe', 'o projeto'),
    trilha: txt('id da trilha de áudio (padrão: a trilha "Música", criada se faltar)'),
    tempo: segundo('segundo da timeline em que a música começa', { padrao: 0 }),
    pasta: caminho('pasta do WAV (padrão: a de trilhas, dentro da pasta de vídeos)', 'a saída'),
  },
  async executar(args) {
    // The track name passed here makes music look for its own track by default, where narrar
    // passes none. As there, a refusal comes before the long job.
    const destino = await destinoDoSom(args, TRILHA_DE_MUSICA);
    const pedido = { ...args, nome: destino?.nome, pasta: await pastaDoSom(args.pasta, PASTA_TRILHA()) };
    const musica = await noMotor((controle) => audioLocal.criarTrilha(pedido, controle));
    // seed, bpm and descricao are read from the result and not from args, so the answer has a
    // value for the seed even when the caller gave none.
    const { arquivo, duracao, lufs, seed, bpm, tom, descricao, aviso } = musica;
    // The file is named in the answer whether or not it was placed. With a project, colocar gets
    // the real length of the music, which can differ from the duracao asked for.
    return {
      arquivo,
      duracao,
      lufs,
      seed,
      bpm,
      tom,
      descricao,
      aviso,
      ...(await destino?.colocar({ arquivo, duracao, inicioNaLinha: args.tempo, _feito: 'composto' })),
      proximoPasso: destino
        ? undefined
        : 'passe `projeto` para a trilha virar clipe na trilha "Música", ou chame importar com este arquivo',
    };
  },
});

export const FERRAMENTAS = [vozes, narrar, criarTrilha];

/**
 * Looks at nothing but the prefix: "neural:bruno" is neural, while "Samantha" and a missing voice
 * are not. Whether the voice exists is left to the engine.
 */
export function ehNeural(voz: string | undefined): boolean {
  return Boolean(voz?.startsWith('neural:'));
}

/** The default folder is left for the engine to make, once it has accepted the request. */
async function pastaDoSom(pedida: string | undefined, padrao: string): Promise<string> {
  // The default folder is still held against the allowed folders, so a call whose permitted
  // folders do not include it is refused before the engine starts. A folder that the caller names
  // is made right here.
  if (!pedida) return exigirDentroDasPastas(padrao, 'a saída');
  await garantirPasta(pedida);
  return pedida;
}

/** Runs a job of the audio engine, and ends its process when the call is aborted. */
async function noMotor<R>(trabalho: (controle: audioLocal.Controle) => Promise<R>): Promise<R> {
  // The signal is taken before the job starts and kept, so the callback and the final check look
  // at the same call.
  const { signal } = chamada();
  try {
    return await trabalho({
      aoFilho(filho) {
        const matar = (): void => void matarArvore(filho);
        // The job may have waited in the engine's queue since before the abort.
        if (signal.aborted) matar();
        else signal.addEventListener('abort', matar, { once: true });
      },
    });
  } finally {
    // Throwing in finally replaces whatever the job gave. After an abort the caller gets the
    // reason of the abort rather than the error of a killed process, and a job that finished just
    // then is not placed in the project. Without an abort, the result or the error passes through.
    signal.throwIfAborted();
  }
}
