// What can be deleted to free the disk, because it can be made again.

export type RotasDoCache = {
  'GET /api/cache-info': { resposta: RespostaCacheInfo };
  'POST /api/cache-limpar': { corpo: PedidoCacheLimpar; resposta: RespostaCacheLimpar };
};

/** The files directly in a folder. */
export type MedidaDePasta = { pasta: string; arquivos: number; bytes: number };

export type RespostaCacheInfo = {
  proxies: MedidaDePasta;
  transcricao: MedidaDePasta;
  /** Of the proxies. */
  limiteMB: number;
  /** Whether proxies are made with it. */
  aceleracaoHardware: boolean;
};

/** Without a choice the proxies go. */
export type PedidoCacheLimpar = { alvo?: 'proxies' | 'transcricao' };

export type RespostaCacheLimpar = { apagados: number };
