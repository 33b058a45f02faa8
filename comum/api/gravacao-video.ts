// Recording the screen or a camera. A stopped take is a finished MP4, measured from its file.

export type RotasDaGravacaoDeVideo = {
  'GET /api/gravacao-video/fontes': { resposta: FontesDeVideo };
  /**
   * In which frame rates a source can be recorded; none when it doesn't tell. It is asked of the chosen one only: a
   * Mac wants a permission for it.
   */
  'GET /api/gravacao-video/quadros': { query: { fonte: string }; resposta: { quadros: number[] } };
  /** Answers only once the first frame has arrived, or refuses with a sentence that says what to do. */
  'POST /api/gravacao-video/iniciar': { corpo: PedidoGravarVideo; resposta: GravacaoDeVideo };
  /** The take once it was stopped: `'tempoS' in` tells the two apart. */
  'GET /api/gravacao-video/estado': { query: { id: string }; resposta: GravacaoDeVideo | TakeDeVideo };
  'POST /api/gravacao-video/parar': { corpo: { id: string }; resposta: TakeDeVideo };
  /** `ok` is false when the id is not recording. */
  'POST /api/gravacao-video/cancelar': { corpo: { id: string }; resposta: { ok: boolean } };
};

export type FonteDeGravacao = {
  id: string;
  nome: string;
  /** Where the system numbers its devices. */
  indice?: number;
  /** Only where Windows has two devices of one name: the name that opens this one. */
  alternativo?: string;
  /** Only of cameras: the name shows a phone that the system offers as a camera. */
  celular?: boolean;
  simulada?: true;
};

export type FontesDeVideo = {
  telas: FonteDeGravacao[];
  cameras: FonteDeGravacao[];
  microfones: FonteDeGravacao[];
  /** Each says what is missing and how to get it. */
  avisos: string[];
  /** Where the takes are written. */
  pasta: string;
};

/** `nome` begins the file's name; `de` is the timeline second that comes back as `inicioNaLinha`. */
export type DestinoDoTake = { nome?: string | undefined; de?: number | undefined };

export type PedidoGravarVideo = DestinoDoTake & {
  fonte: string;
  microfone?: string | null | undefined;
  /** 24, 25, 30, 50 or 60; 30 without it. */
  fps?: number | undefined;
};

export type GravacaoDeVideo = {
  id: string;
  /** A start that fails is refused, so only `gravando` is ever answered. */
  estado: 'iniciando' | 'gravando' | 'falhou';
  fonte: string;
  microfone: string | null;
  fps: number;
  /** Seconds and frames written so far. */
  tempoS: number;
  quadros: number;
  de: number;
  /** The name that the file gets at the stop. */
  arquivo: string;
  aviso: string | null;
  /** The source ended by itself. What it delivered is kept by a stop. */
  interrompida: boolean;
  /** In bytes. */
  tamanho: number;
};

export type MedidasDoVideo = {
  duracao: number;
  largura: number;
  altura: number;
  fps: number;
  temAudio: boolean;
};

export type TakeDeVideo = TakeDeVideoPronto | TakeDeVideoFalho;

export type TakeDeVideoPronto = MedidasDoVideo & {
  id: string;
  estado: 'pronto';
  arquivo: string;
  /** The file's name without its folder. */
  nome: string;
  tamanho: number;
  inicioNaLinha: number;
  /** The source vanished or the phone's connection broke: the take holds what came until then. */
  interrompida: boolean;
  aviso: string | null;
  /** Only of a phone's take. */
  origem?: 'celular';
  dispositivo?: string | null;
};

/** `arquivo` is a file that was kept although it can't be used as it is. */
export type TakeDeVideoFalho = Partial<Omit<TakeDeVideoPronto, 'estado' | 'arquivo'>> & {
  id: string;
  estado: 'falhou';
  arquivo: string | null;
  duracao: number;
  aviso: string;
};
