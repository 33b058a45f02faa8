// The one shape in which every oracle answers, and how its sentences write numbers.

import { arredondar } from '../../../../comum/numeros.ts';

export const NORMAS = {
  loudness: 'ITU-R BS.1770 / EBU R128 (ponderação K, portão −70 LUFS e −10 LU)',
  picoReal: 'ITU-R BS.1770 anexo 2 (oversampling ≥ 4×); teto −1 dBTP',
  sincronia: 'EBU R37: áudio até 40 ms adiantado e 60 ms atrasado',
  duracao: 'conservação de tempo: soma das fatias = saída, ± 1 quadro',
  legibilidade: 'leitura ≈ 15–20 caracteres/s, ≤ 2 linhas de 42, cartela de 1 a 7 s',
  palavraCortada: 'zero palavra cortada ao meio (retranscrição antes × depois)',
  lumaCroma: 'round-trip de luma e croma dentro de ± 1 nível (BT.709)',
  quadrosUnicos: 'zero quadro preto ou repetido além do que a conversão de fps exige',
} as const;

export type Oraculo = keyof typeof NORMAS;

/** What a file is held to. */
type Criterio<Alvo> = { oraculo: Oraculo; alvo: Alvo; tolerancia: number | string | null };

export type Resultado<Medida = unknown, Alvo = number> = Criterio<Alvo> & {
  norma: string;
  /** One sentence; of a failure, it names the fix. */
  mensagem: string;
} & (
    | { ok: boolean; medida: Medida; indeterminado?: never }
    /** The file was read, and holds nothing to measure. */
    | { ok: false; medida: null; indeterminado: true }
  );

export function resultado<Medida, Alvo>(
  { oraculo, alvo, tolerancia }: Criterio<Alvo>,
  ok: boolean,
  medida: Medida,
  mensagem: string,
): Resultado<Medida, Alvo> {
  return { oraculo, ok, medida, alvo, tolerancia, norma: NORMAS[oraculo], mensagem };
}

export function indeterminado<Alvo>(criterio: Criterio<Alvo>, mensagem: string): Resultado<never, Alvo> {
  return { ...resultado(criterio, false, null, mensagem), ok: false, indeterminado: true };
}

/** One line, the same in logs, on the command line and for agents. */
export function veredito(lido: Resultado<unknown, unknown>): string {
  const { ok, oraculo, alvo, tolerancia, mensagem, norma } = lido;
  const parte = (antes: string, valor: unknown): string =>
    valor === null ? '' : antes + (typeof valor === 'object' ? JSON.stringify(valor) : String(valor));
  const criterio = parte(' · alvo ', alvo) + parte(' ± ', tolerancia);
  return `${ok ? '✅' : '❌'} ${oraculo}${criterio} — ${mensagem}  [${norma}]`;
}

/** What was measured is written with a comma; what a sentence repeats from the request keeps its point. */
export function comVirgula(valor: number, casas: 1 | 2): string {
  return String(arredondar(valor, casas)).replace('.', ',');
}

export const emMs = (segundos: number): number => Math.round(segundos * 1000);

/** For comparing with a limit: 2.3 − 1.3 is a hair under one second, and must not fail as too short. */
export const semRuido = (valor: number): number => arredondar(valor, 9);
