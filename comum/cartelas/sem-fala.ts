// Takes out of the captions what nobody says any more, because its clip was trimmed, removed or captioned anew.

import { fimDoClipe, type Trecho } from '../projeto/tempo.ts';
import type { Cartela, Projeto } from '../projeto/tipos.ts';
import { type ClipeNaTrilha, repartirSom, vinculadosA } from '../vinculos.ts';
import { criarDonoDeCartela, type Dono, ehLegenda } from './dono.ts';
import { palavrasNoFilme, porTempos, quaseNada, seCobrem } from './no-tempo.ts';
import { textoSoCom } from './texto.ts';

/**
 * Takes the words of a clip out of its captions, and counts those of which nothing remains. A film and its separated
 * sound share theirs. Call it while the clip is still in its track.
 */
export function tirarFalaDoClipe(
  projeto: Pick<Projeto, 'trilhas'>,
  { trilha, clipe }: ClipeNaTrilha,
  quais: (cartela: Cartela) => boolean = ehLegenda,
): number {
  repartirSom(projeto, trilha);
  const donoDe = criarDonoDeCartela(projeto, trilha);
  const partes = [{ trilha, clipe }, ...vinculadosA(projeto, [clipe])];
  const calados = partes.map(trechoDaFala);
  let sairam = 0;
  for (const uma of projeto.trilhas)
    uma.textos = uma.textos.filter((cartela) => {
      const dono = quais(cartela) && donoDe(cartela);
      if (!dono || !partes.some((parte) => mesmaFala(parte, dono))) return true;
      const fica = calados.every((calado) => legendaSemFala(cartela, calado));
      if (!fica) sairam++;
      return fica;
    });
  return sairam;
}

/** Under a transition between two pieces of one film, the piece that has begun last has the words. */
function trechoDaFala({ trilha, clipe }: ClipeNaTrilha): Trecho {
  const seguintes = trilha.clipes.filter(
    ({ caminho, inicio }) => caminho === clipe.caminho && inicio > clipe.inicio,
  );
  return {
    inicio: clipe.inicio,
    fim: Math.min(fimDoClipe(clipe), ...seguintes.map(({ inicio }) => inicio)),
  };
}

function mesmaFala({ trilha, clipe }: ClipeNaTrilha, dono: Dono): boolean {
  return trilha === dono.trilha && clipe.caminho === dono.clipe?.caminho;
}

/**
 * What remains of a caption, which is changed in place, when nothing is said in this span of the timeline. One without
 * timed words keeps its text: nothing tells which of its words are said when.
 */
export function legendaSemFala(cartela: Cartela, calado: Trecho): Cartela | null {
  if (!seCobrem(cartela, calado)) return cartela;
  const { inicio, fim, texto } = cartela;
  const cala = (t: number): boolean => calado.inicio <= t && t < calado.fim;
  const palavras = palavrasNoFilme(cartela);
  const ficam = palavras.map(({ de, ate }) => !cala((de + ate) / 2));
  const coberto = Math.min(fim, calado.fim) - Math.max(inicio, calado.inicio);
  if (palavras.length ? !ficam.includes(true) : quaseNada(fim - inicio - coberto, fim - inicio)) return null;
  if (ficam.includes(false)) cartela.texto = textoSoCom(texto, palavras, ficam);
  const cortaOFim = fim <= calado.fim;
  if (cortaOFim) delete cartela.fimOriginal;
  porTempos(
    cartela,
    cala(inicio) ? calado.fim : inicio,
    cortaOFim ? calado.inicio : fim,
    palavras.filter((_, i) => ficam[i]),
  );
  return cartela;
}
