// Keeps text cards in step with the clips under them. A card that is shortened here remembers its end in
// `fimOriginal`, and gets it back when there is room again.

import { ehLegenda } from '../../comum/cartelas.ts';
import { arredondar, numero } from '../../comum/numeros.ts';
import { type Cartela, type Projeto, porInicio, type Trilha } from '../../comum/projeto.ts';
import { fimDoVideo } from './medidas.ts';

/** Seconds. Times that are less apart are the same. */
export const FOLGA = 0.001;
/** The model would stretch a shorter card again, unless it is marked as one of a quick run. */
const MENOR_CARTELA = 0.3;

export function trilhasDeTexto({ trilhas }: Projeto): Trilha[] {
  return trilhas.filter(({ tipo }) => tipo === 'texto');
}

/** Who locks captions wants them to stay right. They do so only along with their film. */
export function comLegendasSoltas<T>(projeto: Projeto, edicao: () => T): T {
  const trancadas = trilhasDeTexto(projeto).filter(({ trancada }) => trancada);
  for (const trilha of trancadas) trilha.trancada = false;
  try {
    return edicao();
  } finally {
    for (const trilha of trancadas) trilha.trancada = true;
  }
}

/** Under a transition, the last caption of one clip would be on screen with the first of the next. */
export function desencavalarLegendas(projeto: Projeto): void {
  const fim = fimDoVideo(projeto) || Number.POSITIVE_INFINITY;
  for (const { textos } of trilhasDeTexto(projeto)) {
    const legendas = textos.filter(ehLegenda).sort(porInicio);
    // Captions at different places of the picture can be read together.
    const proximas = new Map<string, number>();
    for (const legenda of legendas.reverse()) {
      const lugar = [legenda.posicao, legenda.deslocaX, legenda.deslocaY].join();
      const proxima = proximas.get(lugar) ?? Number.POSITIVE_INFINITY;
      proximas.set(lugar, legenda.inicio);
      devolver(legenda, Math.min(proxima, fim));
      if (legenda.fim > proxima + FOLGA && proxima > legenda.inicio + FOLGA) encurtar(legenda, proxima);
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

function devolver(cartela: Cartela, teto: number): void {
  const original = numero(cartela.fimOriginal);
  if (original <= cartela.fim + FOLGA || teto <= cartela.fim + FOLGA) return;
  cartela.fim = arredondar(Math.min(original, teto), 3);
  if (cartela.fim >= original - FOLGA) delete cartela.fimOriginal;
}

function encurtar(cartela: Cartela, fim: number): void {
  cartela.fimOriginal = Math.max(numero(cartela.fimOriginal), cartela.fim);
  cartela.fim = arredondar(fim, 3);
  if (arredondar(cartela.fim - cartela.inicio, 3) < MENOR_CARTELA) cartela.ritmo = 'rajada';
}
