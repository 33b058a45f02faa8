// The sentences of a package, written with their values, and found again in a package that was written before.

import {
  FRASES_DA_REFERENCIA,
  type FraseDaReferencia,
  type IdDaFrase,
} from '../../../../comum/frases-da-referencia.ts';
import { preencher, type Valores } from '../../../../comum/texto.ts';

export function frase(id: IdDaFrase, valores: Valores = {}): string {
  return preencher(FRASES_DA_REFERENCIA[id], valores);
}

/** Each known sentence that any of the data's texts is. One that another version has worded is none. */
export function frasesEm(dados: unknown): [texto: string, frase: FraseDaReferencia][] {
  const achadas = new Map<string, FraseDaReferencia>();
  const procurar = (dado: unknown): void => {
    if (typeof dado === 'string') {
      const achada = achadas.has(dado) ? undefined : reconhecer(dado);
      if (achada) achadas.set(dado, achada);
    } else if (dado && typeof dado === 'object') Object.values(dado).forEach(procurar);
  };
  procurar(dados);
  return [...achadas];
}

const MOLDES = (Object.entries(FRASES_DA_REFERENCIA) as [IdDaFrase, string][]).map(([id, texto]) => {
  const literal = texto.replace(/[\\^$.*+?()[\]|]/g, '\\$&');
  return { id, molde: new RegExp(`^${literal.replace(/\{(\w+)\}/g, '(?<$1>.+?)')}$`, 's') };
});

function reconhecer(texto: string): FraseDaReferencia | undefined {
  for (const { id, molde } of MOLDES) {
    const achada = molde.exec(texto);
    if (achada) return { id, valores: { ...achada.groups } };
  }
  return undefined;
}
