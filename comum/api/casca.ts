// What the desktop shell exchanges with the engine and with the page.

/** Asks the shell to quit, as its menu would. */
export type MotorPedeSaida = { sair: true };

/** Tells the engine that the person opened this project file from the system. */
export type CascaAbreArquivo = { abrir: string };

/** Asks the engine to end as it does on a signal, which Windows doesn't have. */
export type CascaPedeFim = { encerrar: true };

export type ComandoDeMenu =
  | 'novo'
  | 'abrir'
  | 'salvar'
  | 'importar'
  | 'exportar'
  | 'desfazer'
  | 'refazer'
  | 'cortar'
  | 'duplicar'
  | 'excluir';

/** `QBAPP`: all that the page has of the desktop app. */
export type Ponte = { noAplicativo: true; aoComando(atender: (comando: ComandoDeMenu) => void): void };

/** Of an FFmpeg build: what it was compiled with decides. */
export type Licenca = 'nonfree' | 'gpl' | 'lgplv3' | 'lgpl';

/** What the shell may ask of the engine's code without a running engine. */
export type Consultas = {
  ambiente: { pergunta: null; resposta: { ok: boolean; faltam: number; texto: string } };
  ffmpeg: { pergunta: null; resposta: { versao: string | null; licenca: Licenca } };
  /** Where a shipped file or folder really lies. */
  recurso: { pergunta: string[]; resposta: string };
  /** The folder of the shipped fonts; where none are shipped, that of the person's own. */
  fontes: { pergunta: null; resposta: string };
  /** Writes the environment report. Only the shell knows the version of its web engine. */
  relatorio: {
    pergunta: { pasta: string; chrome: string | undefined };
    resposta: { arquivo: string; provas: number; ok: number; falhas: string[] };
  };
};

export type Consulta<Nome extends keyof Consultas> = { nome: Nome; pergunta: Consultas[Nome]['pergunta'] };

export type FimDeConsulta<Nome extends keyof Consultas> =
  { resposta: Consultas[Nome]['resposta'] } | { erro: string };
