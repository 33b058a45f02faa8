// What engine and page exchange: requests and answers, types only.

/** Of every request that the engine refuses or can't serve. */
export type RespostaErro = { erro: string };

export type RespostaOk = { ok: true };

/** `/api/pastas` */
export type RespostaPastas = { pastas: readonly string[] };

/** Sent once by the engine to the process that started it. */
export type MotorPronto = { pronto: true; porta: number };
