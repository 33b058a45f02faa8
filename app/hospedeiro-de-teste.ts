// A stand-in for the window's host: it writes down what it is asked, and closes and quits in the order
// in which the real one does.

import { EventEmitter } from 'node:events';
import { PassThrough } from 'node:stream';
import { esperar } from '../testes/esperar.ts';
import { iniciar } from './ciclo.ts';
import type { Caixa, EventosDaJanela, EventosDoApp, Hospedeiro, ItemDeMenu, Janela } from './hospedeiro.ts';

export type Ensaio = ReturnType<typeof ensaiar>;

/** Short, because the shell waits for no program here, and one fault fails several tests in a row. */
const PRAZO_DO_ENSAIO = 10_000;

export function ensaiar(trocas: Partial<Hospedeiro> = {}) {
  const feitos: string[] = [];
  const anotar = (...partes: unknown[]): void => void feitos.push(partes.join(' '));
  const motor = Object.assign(new EventEmitter(), {
    pid: 77,
    stdout: new PassThrough(),
    stderr: new PassThrough(),
    send: (mensagem: object) => anotar('motor', JSON.stringify(mensagem)),
    kill(sinal: string) {
      anotar('motor', sinal);
      motor.emit('exit', 0);
    },
  });
  const respostas = {
    ambiente: { ok: true, faltam: 0, texto: 'Tudo pronto.' },
    ffmpeg: { versao: '7.1', licenca: 'lgpl' as const },
    fontes: '/dados/fontes',
    recurso: '/recursos/x',
    relatorio: { arquivo: '/mesa/r.json', provas: 11, ok: 9, falhas: ['a', 'b'] },
  };
  const cena = {
    feitos,
    motor,
    respostas,
    caixas: [] as Caixa[],
    menus: [] as ItemDeMenu[],
    /** The button that the person presses; without one they dismiss the box. */
    botao: '',
    avaliar: async (codigo: string): Promise<unknown> => anotar('avaliar', codigo),
    app: (): EventosDoApp => doApp!,
    janela: (): EventosDaJanela => daJanela!,
    /** What was asked of the host since the last look, once it has asked for `ultimo`. */
    async ate(ultimo: RegExp): Promise<string[]> {
      // What is already under way finishes first, so that a request too many shows in the answer.
      await new Promise(setImmediate);
      await esperar(
        () => `the host to be asked for ${ultimo}; it was asked for ${JSON.stringify(feitos)}`,
        () => feitos.some((feito) => ultimo.test(feito)),
        PRAZO_DO_ENSAIO,
      );
      return feitos.splice(0);
    },
    /** From the host being ready to the window. */
    async subir(porta = 4318): Promise<string[]> {
      void cena.app().pronto();
      const antes = await cena.ate(/^iniciar motor/);
      motor.emit('message', { pronto: true, porta });
      return [...antes, ...(await cena.ate(/^carregar/))];
    },
    fechar(): void {
      if (fecharJanela()) doApp?.semJanelas();
    },
    sair(): void {
      doApp?.antesDeSair();
      if (fecharJanela()) void Promise.resolve(doApp?.vaiSair()).then(() => anotar('fim'));
    },
  };
  let doApp: EventosDoApp | undefined;
  let daJanela: EventosDaJanela | undefined;

  function fecharJanela(): boolean {
    if (!daJanela) return true;
    if (!daJanela.podeFechar()) return false;
    daJanela.fechada();
    daJanela = undefined;
    anotar('fechada');
    return true;
  }

  function criarJanela(eventos: EventosDaJanela): Janela {
    daJanela = eventos;
    let atual = '';
    return {
      carregar(endereco) {
        atual = endereco;
        anotar('carregar', endereco);
      },
      enderecoAtual: () => atual,
      recarregar: () => anotar('recarregar'),
      avaliar: (codigo) => cena.avaliar(codigo),
      enviar: (comando) => anotar('enviar', comando),
      minimizada: () => true,
      restaurar: () => anotar('restaurar'),
      focar: () => anotar('focar'),
      alternarFerramentas: () => anotar('ferramentas'),
      fechar: cena.fechar,
    };
  }

  const hospedeiro: Hospedeiro = {
    sistema: 'linux',
    empacotado: true,
    argv: [],
    pasta: '/aqui',
    criarJanela,
    sair: cena.sair,
    pedirTrava: () => true,
    ouvir(eventos) {
      doApp = eventos;
    },
    instalarMenu: (menus) => cena.menus.push(...menus),
    porIconeNoDock: (arquivo) => anotar('dock', arquivo),
    async mostrarCaixa(caixa) {
      cena.caixas.push(caixa);
      anotar('caixa', caixa.mensagem);
      return cena.botao ? caixa.botoes.indexOf(cena.botao) : (caixa.padrao ?? 0);
    },
    mostrarErro: (titulo, texto) => anotar('erro', `${titulo}:`, texto),
    abrirNoNavegador: (endereco) => anotar('navegador', endereco),
    abrirPasta: (pasta) => anotar('pasta', pasta),
    revelar: (arquivo) => anotar('revelar', arquivo),
    areaDeTrabalho: () => '/mesa',
    iniciarMotor(env) {
      anotar('iniciar motor', env.QUOBRIN_APP, env.QUOBRIN_PORTA);
      return motor;
    },
    async matarArvore(pid) {
      anotar('matar árvore', pid);
      motor.emit('exit', 1);
    },
    consultar: async (nome) => respostas[nome],
    escrever: anotar,
    ...trocas,
  };
  iniciar(hospedeiro, ['exemplo.test']);
  return cena;
}
