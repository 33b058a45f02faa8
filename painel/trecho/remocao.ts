// What taking a span of time out of the whole edit does to clips, cards and volume lines. The gap always
// closes, whatever the ripple setting says, and locked tracks stay as they are.

import {
  acabaAntes,
  caberNoFilme,
  cartelaSemTrecho,
  criarDonoDeCartela,
  mapear,
  type NaHora,
  naHoraDela,
} from '../../comum/cartelas.ts';
import { dividirClipeEm, type Grupos, novosGrupos } from '../../comum/clipes.ts';
import { levarMusica, temMusica } from '../../comum/cortes.ts';
import { CHEGADA_DA_MUSICA, envelopeSemTrechos } from '../../comum/envelope.ts';
import { FRESTA } from '../../comum/limites.ts';
import { arredondar } from '../../comum/numeros.ts';
import {
  type Cartela,
  type Clipe,
  fimDaImagem,
  fimDoClipe,
  MENOR_CORTE,
  MENOR_TRECHO,
  type Projeto,
  porInicio,
  TOLERANCIA,
  type Trecho,
} from '../../comum/projeto.ts';

/** How many were cut, moved or dropped. */
export type Tocados = { clipes: number; cartelas: number };

/** What remains of a clip on either side of the span. `grupoCortado` is its group, if a cut made `depois`. */
type Sobras = { antes: Clipe | null; depois: Clipe | null; grupoCortado?: unknown };

/** The pieces of a cut clip keep its group until all tracks are done. */
const mesmoGrupo: Grupos = String;

/** Changes the project in place. */
export function removerTrecho(projeto: Pick<Projeto, 'trilhas'>, pedido: Trecho): Tocados {
  const trecho = ateOsCortes(projeto, pedido);
  const grupos = novosGrupos(projeto);
  const tocados = { clipes: 0, cartelas: 0 };
  const todas: Sobras[] = [];
  const donoDe = criarDonoDeCartela(projeto);
  const acabava = fimDaImagem(projeto);
  const donos = new Map<Cartela, NaHora>(
    projeto.trilhas.flatMap(({ textos }) => textos.map((cartela) => [cartela, donoDe(cartela) ?? {}])),
  );
  levarMusica(projeto, { passoEm: (t) => mapear(t, trecho) - t });
  for (const trilha of projeto.trilhas.filter(({ trancada }) => !trancada)) {
    tocados.clipes += trilha.clipes.filter((clipe) => !acabaAntes(fimDoClipe(clipe), trecho)).length;
    tocados.cartelas += trilha.textos.filter(({ fim }) => !acabaAntes(fim, trecho)).length;
    const sobras = trilha.clipes.map((clipe) => sobrasDoClipe(clipe, trecho));
    trilha.clipes = sobras.flatMap(({ antes, depois }) => [antes ?? [], depois ?? []].flat()).sort(porInicio);
    const couberam = new Set(trilha.textos.filter(({ fim }) => fim <= acabava));
    trilha.textos = trilha.textos.flatMap((cartela) =>
      naHoraDela(cartela, donos.get(cartela)!, (uma) => {
        const resto = cartelaSemTrecho(uma, trecho);
        return resto ? [resto] : [];
      }),
    );
    const cabem = trilha.textos.filter((uma) => couberam.has(uma));
    caberNoFilme(cabem, (uma) => donos.get(uma)?.atraso, mapear(acabava, trecho));
    // That of music, too: it makes room for whoever speaks.
    const chegada = temMusica(trilha) ? CHEGADA_DA_MUSICA : 0;
    if (trilha.envelope) trilha.envelope = envelopeSemTrechos(trilha.envelope, [trecho], chegada);
    for (const sobra of sobras) todas.push(sobra);
  }

  // Groups are given last: partners stay linked after the span whether each was cut twice, once or only moved.
  const cortados = new Set(todas.map(({ grupoCortado }) => grupoCortado));
  for (const { depois } of todas)
    if (depois?.grupo && cortados.has(depois.grupo)) depois.grupo = grupos(depois.grupo);
  return tocados;
}

/**
 * The span with its edges on the cuts that they miss by less than a clip. What lies between would be seen as a flash, of the
 * removed words or of black.
 *
 *     |   a   |   b   |          |   a   |   b   |
 *       [====]               ->      [=====]
 */
export function ateOsCortes({ trilhas }: Pick<Projeto, 'trilhas'>, { inicio, fim }: Trecho): Trecho {
  const cortes = trilhas
    .filter(({ trancada }) => !trancada)
    .flatMap(({ clipes }) => {
      const fins = clipes.map(fimDoClipe);
      return clipes
        .map((clipe) => clipe.inicio)
        .filter((t) => fins.some((ate) => Math.abs(ate - t) < FRESTA));
    });
  const aoCorte = (t: number, lado: 1 | -1): number => {
    const distancia = (corte: number): number => (corte - t) * lado;
    const corte = cortes.find((um) => distancia(um) > TOLERANCIA && distancia(um) < MENOR_CORTE - TOLERANCIA);
    return corte === undefined ? t : aoCorte(corte, lado);
  };
  return { inicio: aoCorte(inicio, -1), fim: aoCorte(fim, 1) };
}

function sobrasDoClipe(clipe: Clipe, trecho: Trecho): Sobras {
  if (clipe._simplesMusica) return { antes: clipe, depois: null };
  const { inicio: a, fim: b } = trecho;
  const { inicio, grupo } = clipe;
  const fim = fimDoClipe(clipe);
  if (acabaAntes(fim, trecho)) return { antes: clipe, depois: null };
  if (inicio >= b - TOLERANCIA) {
    clipe.inicio = mapear(inicio, trecho);
    return { antes: null, depois: clipe };
  }

  const sobra = (duracao: number): boolean => duracao >= MENOR_TRECHO - TOLERANCIA;
  const antes = sobra(a - inicio) ? clipe : null;
  const resto = antes ? dividirClipeEm(clipe, a, mesmoGrupo) : clipe;
  if (!sobra(fim - b)) return { antes, depois: null };
  const depois = dividirClipeEm(resto, b, mesmoGrupo);
  depois.inicio = arredondar(a, 3);
  return { antes, depois, grupoCortado: grupo };
}
