// Keeps anyone on the network from guessing a token: an address that asks wrongly too often is shut out.

const TETO = 10;
const JANELA_MS = 60_000;

const erros = new Map<string, { quantos: number; ate: number }>();

export function bloqueado(ip: string, agora = Date.now()): boolean {
  const conta = erros.get(ip);
  return conta !== undefined && conta.quantos >= TETO && agora < conta.ate;
}

export function contarErro(ip: string, agora = Date.now()): void {
  for (const [outro, { ate }] of erros) if (ate <= agora) erros.delete(outro);
  erros.set(ip, { quantos: (erros.get(ip)?.quantos ?? 0) + 1, ate: agora + JANELA_MS });
}
