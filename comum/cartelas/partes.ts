// Divides a caption by what is known of its words, such as which clip says them.

import { clipesDoArquivo, segundoDoArquivo } from '../clipes.ts';
import { arredondar } from '../numeros.ts';
import { fimDoClipe, meioDe, type Trecho } from '../projeto/tempo.ts';
import type { Cartela, Clipe, Projeto } from '../projeto/tipos.ts';
import { comDitas, comPostas, ditasDe, ditasNoTempo, emOutroInicio } from './ditas.ts';
import { criarOndeSeFala } from './onde-se-fala.ts';
import { textoSoCom } from './texto.ts';

/** Of a card, the words that follow one another and of which the same is known. */
type Parte<D> = { de: D; cartela: Cartela };

/**
 * Captions that stand over these clips and over others of their file: what the clips say gets a caption of its own, which may
 * then be replaced.
 *
 *     film      | um  dois | três |          | um  dois | três |
 *     captions  [ UM DOIS TRÊS    ]    ->    [ UM DOIS ][TRÊS  ]
 */
export function separarAsDe(projeto: Pick<Projeto, 'trilhas'>, clipes: readonly Clipe[]): void {
  const caminhos = new Set(clipes.map(({ caminho }) => caminho));
  const doArquivo = [...caminhos].flatMap((caminho) => clipesDoArquivo(projeto, caminho));
  const ondeSeFala = criarOndeSeFala(doArquivo);
  const quemToca = (t: number, estes: readonly Clipe[]): Clipe | undefined =>
    estes.find((clipe) => clipe.inicio <= t && t < fimDoClipe(clipe));
  const separar = (cartela: Cartela): Cartela[] => {
    if (!cartela._ouvidaEm || !caminhos.has(cartela._ouvidaEm) || !ditasDe(cartela).length) return [cartela];
    const atraso = ondeSeFala(cartela)?.atraso ?? 0;
    const momento = (dita: Trecho): number => meioDe(dita) - atraso;
    const suas = ditasNoTempo(cartela).map((dita) => Boolean(quemToca(momento(dita), clipes)));
    if (!suas.includes(true) || !suas.includes(false)) return [cartela];
    return emPartes(cartela, comPostas(ditasDe(cartela), suas)).map(({ cartela: parte }) => {
      const clipe = quemToca(momento(ditasNoTempo(parte)[0]!), [...clipes, ...doArquivo]);
      const _ouvidaAos = clipe && arredondar(segundoDoArquivo(clipe, parte.inicio - atraso), 2);
      return { ...parte, ...(_ouvidaAos !== undefined && { _ouvidaAos }) };
    });
  };
  for (const trilha of projeto.trilhas) if (!trilha.trancada) trilha.textos = trilha.textos.flatMap(separar);
}

/** Shares the card's words out by what `de` says of each. Those that follow one another stay on one card. */
export function emPartes<D>(cartela: Cartela, de: readonly D[]): Parte<D>[] {
  const ditas = ditasDe(cartela);
  const comecos = de.flatMap((um, i) => (i === 0 || um !== de[i - 1] ? i : []));
  if (comecos.length < 2) return [{ de: de[0]!, cartela }];
  return comecos.map((i, n) => {
    const ate = comecos[n + 1] ?? ditas.length;
    const desde = n ? ditas[i]!.de : 0;
    const texto = textoSoCom(
      cartela.texto,
      ditas,
      ditas.map((_, j) => i <= j && j < ate),
    );
    const tempos = {
      inicio: cartela.inicio + desde,
      fim: ditas[ate] ? cartela.inicio + ditas[ate].de : cartela.fim,
    };
    const suas = emOutroInicio(ditas.slice(i, ate), desde);
    const parte = { ...cartela, texto, ...tempos, ...comDitas(cartela, suas) };
    if (n) delete parte._ouvidaAos;
    return { de: de[i]!, cartela: parte };
  });
}
