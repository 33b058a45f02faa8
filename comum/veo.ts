// The ceiling of generated clips: the page warns of it, and the engine refuses by it.

/** Sums of cents are not exact. */
const MENOS_QUE_UM_CENTAVO = 1e-9;

/** US$; to reach the ceiling exactly is allowed. */
export function passaDoTeto(usd: number, gastoHoje: number, teto: number): boolean {
  return gastoHoje + usd - teto > MENOS_QUE_UM_CENTAVO;
}
