// The SRT files that `exportar_srt` wrote. While an agent corrects one, a person may work on the film: a line that still
// reads as it was written corrects nothing, and any other the card that it was written from, wherever that stands by now.

import { type CorrecoesDoArquivo, ehLegenda } from '../../../comum/cartelas.ts';
import type { Cartela, Projeto } from '../../../comum/projeto.ts';

/** The tracks of cards as the file was last written or read, by the paths of the project and the file. */
export const exportadas = new Map<string, Pick<Projeto, 'trilhas'>>();

/** Null where hardly any of these captions is in the film any more: their file may bring them back. */
export function correcoesNoFilme(
  { textos, saem, soltas }: CorrecoesDoArquivo,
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
  const agora = new Map<Cartela, Cartela>();
  for (const era of [...textos.keys(), ...saem.keys()]) {
    const longe = ({ inicio }: Cartela): number => Math.abs(inicio - era.inicio);
    const tomadas = new Set(agora.values());
    const [cartela] = cartelas
      .filter((uma) => mesma(era, uma) && !tomadas.has(uma))
      .sort((a, b) => longe(a) - longe(b));
    if (cartela) agora.set(era, cartela);
  }
  // Captions that have come apart since don't become one.
  for (const [era, junta] of saem)
    if (junta && !seguem(agora.get(junta), agora.get(era), era.inicio - junta.inicio)) agora.delete(junta);
  const correcoes: CorrecoesDoArquivo = { textos: new Map(), saem: new Map(), soltas: [...soltas] };
  for (const [era, texto] of textos) {
    const cartela = agora.get(era);
    if (cartela) correcoes.textos.set(cartela, texto);
    else correcoes.soltas.push({ ...era, texto });
  }
  for (const [era, junta] of saem) {
    const cartela = agora.get(era);
    if (cartela && (!junta || agora.has(junta))) correcoes.saem.set(cartela, junta && agora.get(junta));
  }
  return correcoes;
}

/** Seconds by which a cut may move the start of a card. */
const MESMO_INICIO = 0.1;

/** One whose text somebody has changed since is theirs. Not every card tells the second of its file. */
function mesma(era: Cartela, cartela: Cartela): boolean {
  const { texto, _ouvidaAos = 0 } = cartela;
  const longe = Math.abs(_ouvidaAos - (era._ouvidaAos ?? 0));
  return (
    texto === era.texto &&
    ehLegenda(cartela) === ehLegenda(era) &&
    (!_ouvidaAos || !era._ouvidaAos || longe < MESMO_INICIO)
  );
}

/** Whether the second begins after the first, and no more than so many seconds. */
function seguem(antes: Cartela | undefined, depois: Cartela | undefined, segundos: number): boolean {
  const distancia = antes && depois ? depois.inicio - antes.inicio : 0;
  return distancia > 0 && distancia < segundos + MESMO_INICIO;
}
