// The only levers that an outside party, such as the local model, may move in a recipe.

import { comoVeio, ehRegistro } from '../../../../comum/registro.ts';
import { MODELOS } from '../../clipe/audio-cadeia.ts';

export type PerfilDeCorte = (typeof PERFIS_DE_CORTE)[number];

export type Ajustes = {
  perfil?: PerfilDeCorte;
  /** In each caption card. */
  palavras?: number;
  estiloLegenda?: string;
  modeloAudio?: string;
};

/** `nenhum` is no pause cut. */
export const PERFIS_DE_CORTE = ['pausas', 'respiracao', 'agressivo', 'nenhum'] as const;

export const FAIXA_AJUSTES = {
  perfil: PERFIS_DE_CORTE,
  palavras: [1, 8],
  estiloLegenda: 'texto',
  modeloAudio: 'modelo de áudio',
} as const satisfies Record<keyof Ajustes, unknown>;

/** By adjustment: what is wrong with a value, or null. */
const QUEIXAS = new Map<string, (valor: unknown) => string | null>([
  ['perfil', (valor) => foraDaLista(valor, PERFIS_DE_CORTE, 'perfis')],
  [
    'palavras',
    (valor) =>
      ehNumeroDePalavras(valor)
        ? null
        : `${JSON.stringify(valor)} — precisa ser inteiro de ${FAIXA_AJUSTES.palavras.join(' a ')}`,
  ],
  [
    // Whether the style exists is for `legendar` to say.
    'estiloLegenda',
    (valor) =>
      typeof valor === 'string' && /^[a-z]+$/.test(valor)
        ? null
        : `${JSON.stringify(valor)} — precisa ser o id de um estilo`,
  ],
  ['modeloAudio', (valor) => foraDaLista(valor, Object.keys(MODELOS), 'modelos')],
]);

/** The adjustments that were given, in their order. The first bad one refuses them all. */
export function ajustesDe({ ajustes }: { ajustes?: unknown }): Ajustes {
  if (ajustes === undefined || ajustes === null) return {};
  if (!ehRegistro(ajustes))
    throw new Error('ajustes precisa ser um objeto {perfil?, palavras?, estiloLegenda?, modeloAudio?}');
  const dados = Object.entries(ajustes).filter(([, valor]) => valor !== undefined && valor !== null);
  for (const [chave, valor] of dados) {
    if (!QUEIXAS.has(chave))
      throw new Error(`ajuste "${chave}" não existe — os ajustes são ${[...QUEIXAS.keys()].join(', ')}`);
    const queixa = QUEIXAS.get(chave)?.(valor);
    if (queixa) throw new Error(`ajuste ${chave}=${queixa}`);
  }
  return Object.fromEntries(dados);
}

export function ehNumeroDePalavras(valor: unknown): boolean {
  const [menor, maior] = FAIXA_AJUSTES.palavras;
  return typeof valor === 'number' && Number.isInteger(valor) && valor >= menor && valor <= maior;
}

function foraDaLista(valor: unknown, lista: readonly unknown[], nome: string): string | null {
  return lista.includes(valor) ? null : `"${comoVeio(valor)}" — os ${nome} são ${lista.join(', ')}`;
}
