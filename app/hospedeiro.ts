// All that the shell needs of the program that hosts its window. `principal` makes this of Electron;
// every decision is taken against these types alone.

import type { ComandoDeMenu, Consultas } from '../comum/api.ts';

export type Hospedeiro = {
  sistema: NodeJS.Platform;
  /** False in a source tree. */
  empacotado: boolean;
  /** The command line, and the folder in which it was typed. */
  argv: readonly string[];
  pasta: string;
  /** False when another copy runs; that one has then been given the command line. */
  pedirTrava(): boolean;
  ouvir(eventos: EventosDoApp): void;
  /** Closes the windows first, and comes to nothing when one of them stays. */
  sair(): void;

  criarJanela(eventos: EventosDaJanela): Janela;
  instalarMenu(menus: ItemDeMenu[]): void;
  porIconeNoDock(arquivo: string): void;
  /** Gives the index of the button that was chosen. */
  mostrarCaixa(caixa: Caixa, presaA?: Janela | null): Promise<number>;
  /** Holds the process until it is dismissed. */
  mostrarErro(titulo: string, texto: string): void;
  abrirNoNavegador(endereco: string): void;
  abrirPasta(pasta: string): void;
  revelar(arquivo: string): void;
  areaDeTrabalho(): string;

  iniciarMotor(env: NodeJS.ProcessEnv): Filho;
  /** Ends a process and all that it started, on Windows. Never fails. */
  matarArvore(pid: number): Promise<void>;
  consultar<Nome extends keyof Consultas>(
    nome: Nome,
    pergunta: Consultas[Nome]['pergunta'],
  ): Promise<Consultas[Nome]['resposta']>;
  escrever(saida: 'stdout' | 'stderr', texto: string): void;
};

export type EventosDoApp = {
  pronto(): Promise<void>;
  segundaCopia(argv: readonly string[], pasta: string): void;
  abrirArquivo(caminho: string): void;
  ativado(): void;
  auxiliarCaiu(tipo: string, motivo: string): void;
  semJanelas(): void;
  /** Somebody asked to quit; a window may still refuse. */
  antesDeSair(): void;
  /** No window is left, and the process ends when this has. */
  vaiSair(): Promise<void>;
};

export type Janela = {
  /** Where only the fragment differs, the page stays and hears of it. */
  carregar(endereco: string): void;
  enderecoAtual(): string;
  recarregar(): void;
  avaliar(codigo: string): Promise<unknown>;
  enviar(comando: ComandoDeMenu): void;
  minimizada(): boolean;
  restaurar(): void;
  focar(): void;
  alternarFerramentas(): void;
  /** Asks `podeFechar` like any other close. */
  fechar(): void;
};

export type EventosDaJanela = {
  paginaCaiu(motivo: string): void;
  /** The host opens none, whatever is done here. */
  novaJanela(endereco: string): void;
  podeNavegar(endereco: string): boolean;
  podeRedirecionar(endereco: string): boolean;
  podeFechar(): boolean;
  fechada(): void;
};

export type Caixa = {
  tipo: 'info' | 'warning' | 'error';
  titulo?: string;
  mensagem: string;
  detalhe: string;
  botoes: string[];
  /** The default button, and the answer when the box is dismissed; the first unless it says otherwise. */
  padrao?: number;
};

/** A part of Electron's own record, which is handed over as it is. */
export type ItemDeMenu = {
  label?: string;
  type?: 'separator';
  role?: AcaoPadrao;
  accelerator?: string;
  registerAccelerator?: boolean;
  visible?: boolean;
  click?: () => unknown;
  submenu?: ItemDeMenu[];
};

type AcaoPadrao =
  | ('about' | 'hide' | 'hideOthers' | 'quit')
  | ('cut' | 'copy' | 'paste' | 'selectAll')
  | ('reload' | 'togglefullscreen' | 'zoomIn' | 'zoomOut' | 'resetZoom' | 'minimize');

export type Filho = NodeJS.EventEmitter & {
  pid?: number | undefined;
  stdout: NodeJS.ReadableStream | null;
  stderr: NodeJS.ReadableStream | null;
  send(mensagem: object): unknown;
  kill(sinal: NodeJS.Signals): unknown;
};
