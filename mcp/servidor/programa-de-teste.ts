// The real server with a few tools more, whose every step a test decides. They tell where they are by writing
// files into the folder `sinais`, and wait for the test's files there.

import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { writeFile } from 'node:fs/promises';
import { connect } from 'node:net';
import { join } from 'node:path';
import { setTimeout as dormir } from 'node:timers/promises';
import { novoLixo } from '../../motor/lib/sistema/lixo.ts';
import { instalar } from '../../motor/lib/sistema/rede.ts';
import { esperar, PRAZO_LONGO } from '../../testes/esperar.ts';
import { exigirDentroDasPastas } from '../caminhos.ts';
import { chamada } from '../chamada.ts';
import { bool, caminho, ferramenta, num, OBRIGATORIO, PROJETO, txt } from '../ferramenta.ts';
import { FERRAMENTAS } from '../ferramentas/projeto.ts';
import { carregar, editar } from '../projeto.ts';
import { iniciar } from './iniciar.ts';

const sinais = txt('', OBRIGATORIO);
const projeto = caminho('', 'o projeto');

/** Ends at the test's word or at an abort, and tells neither from the other, as a killed measure may. */
async function esperarLiberacao(pasta: string, pids = [process.pid]): Promise<void> {
  await writeFile(join(pasta, 'pids'), JSON.stringify(pids));
  const { signal } = chamada();
  await esperar('the test', () => signal.aborted || existsSync(join(pasta, 'siga')), PRAZO_LONGO);
}

function anexarAoNome(arquivo: string, letra: string): Promise<unknown> {
  return editar(arquivo, (aberto) => {
    aberto.nome += letra;
  });
}

const anexar = ferramenta({
  nome: 'anexar',
  descricao: '',
  propriedades: { projeto: PROJETO, letra: txt('', OBRIGATORIO), ms: num('', { padrao: 0 }) },
  async executar(args) {
    // As on a busy machine.
    await dormir(args.ms);
    return anexarAoNome(args.projeto, args.letra);
  },
});

const falhar = ferramenta({
  nome: 'falhar',
  descricao: '',
  propriedades: {},
  executar() {
    void Promise.reject(new Error('solta'));
    setImmediate(() => {
      throw new Error('tardia');
    });
    throw new Error('x'.repeat(2000));
  },
});

const aguardar = ferramenta({
  nome: 'aguardar',
  descricao: '',
  modo: 'espera',
  propriedades: { sinais, projeto, depois: txt('', { padrao: '/' }) },
  async executar(args) {
    await esperarLiberacao(args.sinais);
    chamada().signal.throwIfAborted();
    return exigirDentroDasPastas(args.depois, 'a saída');
  },
  encerrar: async () => console.error('encerrou'),
});

/** Like a plan whose render takes minutes. */
const planejada = ferramenta({
  nome: 'planejada',
  plano: true,
  descricao: '',
  propriedades: { sinais },
  async executar(args) {
    await esperarLiberacao(args.sinais);
    chamada().signal.throwIfAborted();
  },
});

/** Like a render that is stuck: it holds a partial film, and has started a program that no signal stops. */
const demorar = ferramenta({
  nome: 'demorar',
  descricao: '',
  modo: 'longa',
  propriedades: { sinais, projeto },
  async executar(args) {
    if (args.projeto) await carregar(args.projeto);
    const parcial = await novoLixo().registrar(join(args.sinais, 'filme.parcial.mp4'));
    await writeFile(parcial, '', { flag: 'wx' });
    const teimoso = spawn('sh', ['-c', 'trap "" TERM; echo; exec sleep 300']);
    await new Promise((pronto) => teimoso.stdout.once('data', pronto));
    console.log('não é protocolo');
    console.error('primeira\núltima linha');
    await esperarLiberacao(args.sinais, [process.pid, teimoso.pid!]);
    if (args.projeto) await anexarAoNome(args.projeto, '!');
  },
});

const lerNome = ferramenta({
  nome: 'ler_nome',
  descricao: '',
  modo: 'longa',
  propriedades: { sinais, projeto: PROJETO },
  async executar(args) {
    const { nome } = (await carregar(args.projeto)).projeto;
    await esperarLiberacao(args.sinais);
    return nome;
  },
});

const informar = ferramenta({
  nome: 'informar',
  descricao: '',
  modo: 'longa',
  propriedades: { rede: bool('') },
  executar({ rede }) {
    // The guard notes the attempt; the lookup never answers, so nothing leaves the machine.
    if (rede) connect({ host: 'exemplo.invalid', port: 443, lookup: () => {} });
    return { pid: process.pid, pastas: chamada().pastas };
  },
});

instalar();
iniciar(
  [...FERRAMENTAS, anexar, falhar, aguardar, planejada, demorar, lerNome, informar],
  new URL(import.meta.url),
);
