// The person's settings.

export type RotasDaConfig = {
  'GET /api/config': { resposta: ConfigLida };
  'POST /api/config': { corpo: Config; resposta: ConfigLida };
};

/** The person's settings, as the page sends them: only what changes. */
export type Config = {
  /** Language of the interface. */
  idioma?: string;
  /** Where exports go instead of the videos folder. */
  pastaSaida?: string;
  /** Of a new project. */
  formatoPadrao?: string;
  resolucaoPadrao?: string;
  /** The recording input; empty for the system's own choice. */
  recEntrada?: string;
  recTaxa?: number;
  recBits?: number;
  recCanais?: number;
  recRuido?: string;
  verificarAtualizacao?: boolean;
  /** Ceiling and place of the edit proxies. */
  limiteCacheMB?: number;
  pastaCache?: string;
  /** Decoding in hardware when proxies are made; absent is on. */
  aceleracaoHardware?: boolean;
  /** Further folders whose media may be used. */
  pastasMidia?: string[];
  /** Whether exports end with the card of the house; absent is off. */
  cartelaFinal?: boolean;
  /** Keys for outside services. An empty text removes one; answers only say `true`. */
  chaveAnthropic?: string;
  chaveGemini?: string;
  chavePexels?: string;
  /** Generated video: US$ a day at most, and the chosen model. */
  veo?: { teto?: number; modelo?: string };
  modeloDiretor?: string;
  /** Address of a language model on this machine. */
  planejadorLocal?: string | { url: string; modelo?: string; timeoutMs?: number };
  predefinicoesCor?: unknown[];
};

/** The settings as they were found: the file may have been edited by hand. */
export type ConfigLida = { readonly [K in keyof Config]?: unknown };
