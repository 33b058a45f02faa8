// The one way in which tests and measures wait: for a sign, with a deadline, and naming what never came.

/** In milliseconds. A wait that succeeds costs no more for a generous deadline, and machines can be busy. */
export const PRAZO = 60_000;
/** For a sign that comes only after real work, such as an encoding or a transcription. */
export const PRAZO_LONGO = 120_000;
const MAIOR_PAUSA = 50;

// Taken on import, so that a test's fake clock stops neither the deadline nor the polling.
const { setTimeout, clearTimeout } = globalThis;

type AindaNao = false | 0 | '' | null | undefined;

/**
 * Waits for a promise, or calls a function until its answer is truthy, and returns the value. `oQue`
 * completes "waited 60 s for …"; as a function it is called at the deadline and can tell what came instead.
 */
export async function esperar<T>(
  oQue: string | (() => string),
  sinal: Promise<T> | (() => T | AindaNao | Promise<T | AindaNao>),
  prazo = PRAZO,
): Promise<T> {
  // The error is made here so that its stack names the line that waits.
  const erro = new Error('the deadline passed');
  const vencido = new AbortController();
  const limite = new Promise((vencer) => vencido.signal.addEventListener('abort', vencer)).then(() => {
    const mensagem = `waited ${prazo / 1000} s for ${typeof oQue === 'string' ? oQue : oQue()}`;
    erro.stack = `${erro.stack}`.replace(erro.message, () => mensagem);
    erro.message = mensagem;
    throw erro;
  });
  const relogio = setTimeout(() => vencido.abort(), prazo);
  try {
    return await Promise.race([limite, typeof sinal === 'function' ? sondar(sinal, vencido.signal) : sinal]);
  } finally {
    clearTimeout(relogio);
  }
}

async function sondar<T>(
  olhar: () => T | AindaNao | Promise<T | AindaNao>,
  vencido: AbortSignal,
): Promise<T> {
  for (let pausa = 1; ; pausa = Math.min(pausa * 2, MAIOR_PAUSA)) {
    const visto = await olhar();
    if (visto) return visto;
    await new Promise((seguir) => setTimeout(seguir, pausa));
    vencido.throwIfAborted();
  }
}
