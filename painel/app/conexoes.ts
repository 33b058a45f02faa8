// A browser opens six connections to the engine, and a request that waits for ffmpeg holds one for seconds.
// Thumbnails, waveforms and gallery previews share four, so that playback and saving always find one free.

const PARA_PEDIDOS_LENTOS = 4;

let ocupadas = 0;
let esperando = new Set<() => void>();

/** When there is none, `aoVagar` is called once as soon as a connection is given back. */
export function haConexaoLivre(aoVagar: () => void): boolean {
  if (ocupadas < PARA_PEDIDOS_LENTOS) return true;
  esperando.add(aoVagar);
  return false;
}

export function ocuparConexao(): void {
  ocupadas += 1;
}

/** Once for each `ocuparConexao`, when the request has ended or was dropped. */
export function devolverConexao(): void {
  ocupadas -= 1;
  const avisar = esperando;
  esperando = new Set();
  for (const aoVagar of avisar) aoVagar();
}
