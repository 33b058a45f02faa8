// A clip's keyframes as FFmpeg filters: the same curves as in the preview, written as expressions.

import { CAMPOS, type Campo, chaves, ativa as moveGeometria, PADRAO } from '../../../comum/chaves.ts';
import type { Chave, NomeDeCurva } from '../../../comum/projeto/tipos.ts';
import { registro } from '../../../comum/registro.ts';
import { curto, decimais, finito, porTrechos } from '../programas/grafo.ts';

export * from '../../../comum/chaves.ts';

/** The formulas of `CURVAS` for the text of a fraction; FFmpeg's expressions have no smooth step. */
const EXPR: Readonly<Record<NomeDeCurva, (f: string) => string>> = {
  linear: (f) => `(${f})`,
  entrar: (f) => `(${f}*${f})`,
  sair: (f) => `(${f}*(2-${f}))`,
  ambos: (f) => `(${f}*${f}*(3-2*${f}))`,
};

/** Whether the keyframes move the picture. Refuses values that are no numbers, naming the field. */
export function ativa(lista: unknown, duracao?: number | null): boolean {
  const brutas = Array.isArray(lista) ? lista.map(registro) : [];
  for (const [i, chave] of brutas.entries()) {
    for (const campo of ['t', ...CAMPOS]) {
      const valor = chave[campo];
      if (valor != null && valor !== '') finito(valor, `chaves[${i}].${campo}`);
    }
  }
  return moveGeometria(lista, duracao);
}

/** A field over time, as an expression in `variavel`, for a list that `chaves` has put in order. */
export function expressao(lista: readonly Chave[], campo: Campo, variavel = 't'): string {
  const ultima = lista.at(-1);
  if (!ultima) return curto(PADRAO[campo]);
  if (lista.length === 1) return curto(ultima[campo], campo);
  const trechos = lista.slice(1).map((b, i) => {
    const a = lista[i]!;
    const de = decimais(a[campo], 6, campo);
    const diferenca = b[campo] - a[campo];
    // Four decimals are written: anything shorter would divide by zero.
    const dura = decimais(Math.max(1e-4, b.t - a.t), 4);
    const fracao = `clip((${variavel}-${decimais(a.t, 4)})/${dura},0,1)`;
    const valor = `(${de}+(${decimais(diferenca, 6)})*${EXPR[a.curva ?? 'ambos'](fracao)})`;
    return { ate: decimais(b.t, 4), valor: Math.abs(diferenca) <= 1e-6 ? de : valor };
  });
  return porTrechos(variavel, trechos, decimais(ultima[campo], 6, campo));
}

/** Opacity from 0 to 1 over the seconds of the clip, for the grey level of its mask. */
export function expressaoOpacidade(lista: unknown, duracao?: number | null): string {
  return `clip(${expressao(chaves(lista, duracao), 'opacidade', 'T')},0,1)`;
}
