// Keeps text cards in step with the clips under them. A card that is shortened here remembers its end in
// `fimOriginal`, and gets it back when there is room again.

import { arredondar, numero } from '../../comum/numeros.ts';
import { type Cartela, type Clipe, type Projeto, porInicio, type Trilha } from '../../comum/projeto.ts';
import { novoIdClipe } from './achar.ts';
import { fimDoVideo } from './medidas.ts';

/** Seconds. Times that are less apart are the same. */
export const FOLGA = 0.001;
/** The model would stretch a shorter card again. */
const MENOR_CARTELA = 0.3;

export function trilhasDeTexto({ trilhas }: Projeto): Trilha[] {
  return trilhas.filter(({ tipo }) => tipo === 'texto');
}

/** Under a transition, the last caption of one clip would be on screen with the first of the next. */
export function desencavalarLegendas(projeto: Projeto): void {
  const fim = fimDoVideo(projeto) || Number.POSITIVE_INFINITY;
  for (const { textos } of trilhasDeTexto(projeto)) {
    const legendas = textos.filter(({ origem }) => origem === 'legenda').sort(porInicio);
    for (const [i, legenda] of legendas.entries()) {
      const proxima = legendas[i + 1]?.inicio ?? Number.POSITIVE_INFINITY;
      devolver(legenda, Math.min(proxima, fim));
      if (legenda.fim > proxima + FOLGA && arredondar(proxima - legenda.inicio, 3) >= MENOR_CARTELA)
        encurtar(legenda, proxima);
    }
  }
}

/** Trims the cards that cross the video's end, and warns of those and of the ones after it, which render black. */
export function conferirFimDasCartelas(projeto: Projeto): string | undefined {
  const fim = fimDoVideo(projeto);
  if (fim <= 0) return undefined;
  const ate = fim.toFixed(2);
  const aparadas: string[] = [];
  const depois: number[] = [];
  for (const cartela of trilhasDeTexto(projeto).flatMap(({ textos }) => textos)) {
    devolver(cartela, fim);
    if (cartela.inicio >= fim - FOLGA) depois.push(cartela.fim);
    else if (cartela.fim > fim + FOLGA) {
      aparadas.push(`"${cartela.texto.slice(0, 20)}" ${cartela.fim.toFixed(2)}→${ate} s`);
      encurtar(cartela, fim);
    }
  }
  const ultima = Math.max(...depois);
  return avisos(
    aparadas.length > 0 &&
      `${aparadas.length} cartela(s) passavam do fim do vídeo (${ate} s) e foram aparadas nele: ${aparadas.join('; ')}`,
    depois.length > 0 &&
      `${depois.length} cartela(s) ficam INTEIRAS depois do fim do vídeo (${ate} s), até ${ultima.toFixed(2)} s: o render teria ${(ultima - fim).toFixed(2)} s de PRETO no final — mova-as com adicionar_texto/importar_srt dentro de 0–${ate} s ou remova-as`,
  );
}

/** The `aviso` of an answer, from the sentences that apply; undefined for none. */
export function avisos(...frases: (string | false | null | undefined)[]): string | undefined {
  return frases.filter(Boolean).join('. ') || undefined;
}

/** The page's split copies a clip's `id`: of the clips that share one, the earliest owns the captions. */
function temIdProprio({ trilhas }: Projeto, clipe: Clipe): boolean {
  const xaras = trilhas.flatMap(({ clipes }) => clipes).filter(({ id }) => id === clipe.id);
  return Boolean(clipe.id) && (xaras.sort(porInicio)[0] ?? clipe) === clipe;
}

/** The id for this clip's captions. A clip without one of its own is given one. */
export function garantirId(projeto: Projeto, clipe: Clipe): string {
  if (!clipe.id || !temIdProprio(projeto, clipe)) clipe.id = novoIdClipe();
  return clipe.id;
}

/** Removes the captions that a clip owns, and counts them. Call it while the clip is still in its track. */
export function removerCartelasDoClipe(projeto: Projeto, clipe: Clipe): number {
  if (!temIdProprio(projeto, clipe)) return 0;
  return removerCartelas(projeto, (cartela) => ehLegendaDe(clipe, cartela));
}

/** After a split, gives the second piece the captions that start on it. That piece gets an id of its own. */
export function repartirLegendas(projeto: Projeto, primeiro: Clipe, segundo: Clipe): void {
  if (!primeiro.id) return;
  segundo.id = novoIdClipe();
  if (!temIdProprio(projeto, primeiro)) return;
  for (const cartela of trilhasDeTexto(projeto).flatMap(({ textos }) => textos))
    if (ehLegendaDe(primeiro, cartela) && cartela.inicio >= segundo.inicio - FOLGA)
      cartela.clipe = segundo.id;
}

/** Removes from every text track the cards that `sai` picks, and counts them. */
export function removerCartelas(projeto: Projeto, sai: (cartela: Cartela) => boolean): number {
  let removidas = 0;
  for (const trilha of trilhasDeTexto(projeto)) {
    const ficam = trilha.textos.filter((cartela) => !sai(cartela));
    removidas += trilha.textos.length - ficam.length;
    trilha.textos = ficam;
  }
  return removidas;
}

function ehLegendaDe({ id }: Clipe, { origem, clipe }: Cartela): boolean {
  return origem === 'legenda' && clipe === id;
}

function devolver(cartela: Cartela, teto: number): void {
  const original = numero(cartela.fimOriginal);
  if (original <= cartela.fim + FOLGA || teto <= cartela.fim + FOLGA) return;
  cartela.fim = arredondar(Math.min(original, teto), 3);
  if (cartela.fim >= original - FOLGA) delete cartela.fimOriginal;
}

function encurtar(cartela: Cartela, fim: number): void {
  cartela.fimOriginal = Math.max(numero(cartela.fimOriginal), cartela.fim);
  cartela.fim = arredondar(fim, 3);
}
