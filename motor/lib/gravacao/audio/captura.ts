// Opens an input for a take or a listen: ffmpeg, and the program that feeds it where ffmpeg can't read the
// source itself.

import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { chave } from '../../../../comum/a-traduzir.ts';
import type { ParametrosDeGravacao } from '../../../../comum/api.ts';
import { bin, type Maquina } from '../../sistema/plataforma.ts';
import { exigirPrograma } from '../../sistema/processo.ts';
import { CAPTURA } from '../audio-io/som-do-computador.ts';
import type { PedidoDePlaca } from '../dispositivo-simulado.ts';
import { abrirGravador, type Gravador, type OpcoesDoGravador } from '../gravador.ts';
import { MICROFONE_NEGADO, NEGADO } from '../negado.ts';
import { anotar, type Leituras, lerRelato } from './leituras.ts';

export type Captura = Pick<OpcoesDoGravador, 'aoProgresso' | 'apagar'> & {
  op: ParametrosDeGravacao;
  argumentos(op: ParametrosDeGravacao): string[];
  /** Kept up to date while the capture runs. */
  leituras: Leituras & { causaFonte?: string };
  /** The source has said that it can't deliver; `leituras.aviso` tells why. */
  aoFalhar(): void;
};

/** The capture of the computer's sound leaves out this app, or a take would hold the timeline's playback. */
const ID_DO_APP = 'app.quobrin.mesa';

const SEM_TELA = chave(
  'a captura do som do sistema não achou nenhuma tela ativa — acorde a tela (ligue o monitor) e confira a permissão de Gravação de Tela em Ajustes do Sistema › Privacidade e Segurança',
);

export async function abrirCaptura(captura: Captura, maquina: Maquina): Promise<Gravador> {
  const { op, argumentos, leituras, aoProgresso, aoFalhar, apagar = [] } = captura;
  const abrir = (opcoes: OpcoesDoGravador) =>
    abrirGravador(argumentos(op), {
      ...(aoProgresso && { aoProgresso }),
      aoRelatar: (linha) => lerRelato(leituras, linha),
      apagar,
      ...opcoes,
    });
  if (op.abrir.formato === 'sistema')
    return abrir({
      fonte: { pelaEntrada: true, iniciar: (ffmpeg) => ligarNativa(ffmpeg, captura, maquina) },
    });
  if (op.abrir.formato !== 'simulado') {
    const gravador = await abrir({
      aoRelatar(linha) {
        lerRelato(leituras, linha);
        if (!NEGADO.test(linha)) return;
        leituras.aviso = MICROFONE_NEGADO;
        aoFalhar();
        // It would wait for the first sample for ever.
        void gravador.matar();
      },
    });
    return gravador;
  }

  const pasta = await mkdtemp(join(tmpdir(), 'qb-sim-'));
  // What can't be deleted is an empty pipe in the system's temporary folder.
  const limpar = () => rm(pasta, { recursive: true, force: true }).catch(() => {});
  const fifo = join(pasta, 'entrada.fifo');
  const placa = { perfil: op.abrir.perfil, atrasoMs: op.abrir.atrasoMs, taxa: op.taxa, fifo };
  op.abrir.fifo = fifo;
  try {
    await exigirPrograma('mkfifo', [fifo]);
    const fonte = { pelaEntrada: false, iniciar: () => ligarSimulada(placa, leituras) };
    const gravador = await abrir({ fonte, apagar: [...apagar, pasta] });
    void gravador.fim.then(limpar);
    return gravador;
  } catch (erro) {
    await limpar();
    throw erro;
  }
}

/** The samples go straight into ffmpeg's input: a busy engine would otherwise hold them up. */
function ligarNativa(
  ffmpeg: ChildProcess,
  { op, leituras, aoFalhar }: Captura,
  maquina: Maquina,
): ChildProcess {
  const args = [
    '--audio',
    '--taxa',
    `${op.taxa}`,
    '--canais',
    `${op.canaisDisponiveis}`,
    '--excluir-app',
    ID_DO_APP,
  ];
  const fonte = spawn(bin(CAPTURA, maquina), args, { stdio: ['ignore', ffmpeg.stdin, 'pipe'] });
  const falhar = (aviso: string): void => {
    leituras.aviso = aviso;
    aoFalhar();
  };
  fonte.stderr?.setEncoding('utf8').on('data', (pedaco: string) => {
    const recado = pedaco.trim();
    if (!recado) return;
    anotar(leituras, recado.slice(0, 200));
    if (/permiss/i.test(recado)) falhar(recado);
    else if (/nenhuma tela/i.test(recado)) falhar(SEM_TELA);
    else leituras.causaFonte = recado.slice(0, 160);
  });
  return fonte.on('error', (erro) => {
    anotar(leituras, erro.message);
    aoFalhar();
  });
}

function ligarSimulada(placa: PedidoDePlaca, leituras: Leituras): ChildProcess {
  const programa = fileURLToPath(new URL('../dispositivo-simulado.js', import.meta.url));
  return spawn(process.execPath, [programa, JSON.stringify(placa)], {
    stdio: 'ignore',
    env: { ...process.env, ELECTRON_RUN_AS_NODE: '1' },
  }).on('error', (erro) => anotar(leituras, erro.message));
}
