// The SRT files that `exportar_srt` wrote. While an agent corrects one, a person may work on the film: a line that still
// reads as it was written corrects nothing, and any other the card that it was written from, wherever that stands by now.

import { type CorrecoesDoArquivo, ehLegenda } from '../../../comum/cartelas.ts';
import type { Cartela } from '../../../comum/projeto.ts';

/** The cards as the file was last written or read, by the paths of the project and the file. */
export const exportadas = new Map<string, readonly Cartela[]>();

/** Null where hardly any of these captions is in the film any more: their file may bring them back. */
export function correcoesNoFilme(
  { textos, soltas }: CorrecoesDoArquivo,
  eram: readonly Cartela[],
  cartelas: readonly Cartela[],
): CorrecoesDoArquivo | null {
  const escritos = new Set(eram.map(({ texto }) => texto));
  const legendas = cartelas.filter(ehLegenda);
  // They may have been made anew since, with other words together.
  const arquivos = new Set(eram.flatMap(({ _ouvidaEm }) => _ouvidaEm ?? []));
  const restam = legendas.filter(
    ({ texto, _ouvidaEm }) => escritos.has(texto) || (_ouvidaEm !== undefined && arquivos.has(_ouvidaEm)),
  );
  if (restam.length <= Math.min(eram.length, legendas.length) / 4) return null;
  const correcoes = { textos: new Map<Cartela, string>(), soltas: [...soltas] };
  for (const [era, texto] of textos) {
    const longe = ({ inicio }: Cartela): number => Math.abs(inicio - era.inicio);
    const [agora] = cartelas
      .filter((cartela) => mesma(era, cartela) && !correcoes.textos.has(cartela))
      .sort((a, b) => longe(a) - longe(b));
    if (agora) correcoes.textos.set(agora, texto);
    else correcoes.soltas.push({ ...era, texto });
  }
  return correcoes;
}

/** Seconds by which a cut may move the start of a card. */
const MESMO_INICIO = 0.1;

/** One whose text somebody has changed since is theirs. Not every card tells the second of its file. */
function mesma(era: Cartela, { texto, _ouvidaAos = 0 }: Cartela): boolean {
  const longe = Math.abs(_ouvidaAos - (era._ouvidaAos ?? 0));
  return texto === era.texto && (!_ouvidaAos || !era._ouvidaAos || longe < MESMO_INICIO);
}
