// Text cards of a project that an agent edits: those that are locked, and those that pass the video's end.

import { ehLegenda, mostrarEm, revezarLegendas } from '../../comum/cartelas.ts';
import { inteira } from '../../comum/legendas.ts';
import { type Cartela, type Projeto, porInicio, type Trilha } from '../../comum/projeto.ts';
import { exigirDestrancada } from './achar.ts';
import { fimDoVideo } from './medidas.ts';

/** Seconds. Times that are less apart are the same. */
export const FOLGA = 0.001;

export function trilhasDeTexto({ trilhas }: Projeto): Trilha[] {
  return trilhas.filter(({ tipo }) => tipo === 'texto');
}

/** Refuses to change or to remove cards that stand on a locked track. */
export function exigirCartelasSoltas(projeto: Projeto, cartelas: Iterable<Cartela>): void {
  const todas = new Set(cartelas);
  for (const trilha of trilhasDeTexto(projeto))
    if (trilha.textos.some((cartela) => todas.has(cartela))) exigirDestrancada(trilha);
}

/**
 * Who locks captions wants them to stay right. They do so only along with their film. Titles on a locked track go along, too, but
 * none leaves.
 */
export function comLegendasSoltas<T>(projeto: Projeto, edicao: () => T): T {
  const trancadas = trilhasDeTexto(projeto).filter(({ trancada }) => trancada);
  const titulos = trancadas.map(({ textos }) => textos.filter((cartela) => !ehLegenda(cartela)));
  for (const trilha of trancadas) trilha.trancada = false;
  try {
    return edicao();
  } finally {
    for (const [i, trilha] of trancadas.entries()) {
      trilha.trancada = true;
      const sairam = titulos[i]!.filter((titulo) => !trilha.textos.includes(titulo));
      if (sairam.length) trilha.textos = [...trilha.textos, ...sairam].sort(porInicio);
    }
  }
}

/** Of all captions, also locked ones. */
export function desencavalarLegendas(projeto: Projeto): void {
  comLegendasSoltas(projeto, () => revezarLegendas(projeto));
}

/** Trims the cards that cross the video's end, and warns of those and of the ones after it, which render black. */
export function conferirFimDasCartelas(projeto: Projeto): string | undefined {
  const fim = fimDoVideo(projeto);
  if (fim <= 0) return undefined;
  // Gives back what the cards had lost to an earlier end.
  desencavalarLegendas(projeto);
  const ate = fim.toFixed(2);
  const aparadas: string[] = [];
  const depois: number[] = [];
  for (const cartela of trilhasDeTexto(projeto).flatMap(({ textos }) => textos)) {
    // A title has been trimmed already, along with its film.
    const acabava = ehLegenda(cartela) ? cartela.fim : inteira(cartela).fim;
    if (cartela.inicio >= fim - FOLGA) depois.push(cartela.fim);
    else if (acabava > fim + FOLGA) {
      // A caption keeps its times in hundredths, and its film may end within one.
      if (acabava.toFixed(2) !== ate)
        aparadas.push(`"${cartela.texto.slice(0, 20)}" ${acabava.toFixed(2)}→${ate} s`);
      mostrarEm(cartela, { fim });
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

/** The `aviso` of an answer, from the sentences that apply; undefined for none. Some end with a full stop already. */
export function avisos(...frases: (string | false | null | undefined)[]): string | undefined {
  const ditas = frases.flatMap((frase) => frase || []);
  if (!ditas.length) return undefined;
  return ditas.reduce((antes, frase) => `${antes}${antes.endsWith('.') ? '' : '.'} ${frase}`);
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
