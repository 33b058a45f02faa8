// Where two clips overlap, as under a transition, both are heard at once: their captions take turns.

import { noMesmoLugar } from '../legendas.ts';
import { ENCOSTADO } from '../numeros.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { emComum, fimDaImagem, type Trecho } from '../projeto/tempo.ts';
import type { Cartela, Clipe, Projeto } from '../projeto/tipos.ts';
import { ditasNoTempo } from './ditas.ts';
import { criarDonoDeCartela, ehLegenda } from './dono.ts';
import { criarSob } from './onde-se-fala.ts';
import { devolver, LEGIVEL, mostrarEm } from './tempo.ts';

/**
 * Of two captions at one moment and place, the first ends when the other begins; one that would outlast the other by
 * more begins after it. Other cards may cover each other, unless one gave way to the other, or `seguiam` tells that they
 * followed one another before an edit.
 *
 *     | first ======|                  | first |
 *             | second ======|   ->            | second ======|
 */
export function revezarLegendas(
  projeto: Pick<Projeto, 'trilhas'>,
  seguiam: (a: Cartela, b: Cartela) => boolean = () => false,
): void {
  const acaba = fimDaImagem(projeto);
  let donoDe: ReturnType<typeof criarDonoDeCartela> | undefined;
  let sob: ReturnType<typeof criarSob> | undefined;
  const clipeDe = (cartela: Cartela): Clipe | undefined => {
    donoDe ??= criarDonoDeCartela(projeto);
    sob ??= criarSob(projeto.trilhas.flatMap(({ clipes }) => clipes));
    return cartela._afastada ? sob(cartela)[0]?.clipe : donoDe(cartela)?.clipe;
  };
  // Who captions a clip twice, or lays a caption over those of another one, wants to see both.
  const dizemOMesmo = (a: Cartela, b: Cartela): boolean =>
    falasDe(a).some((fala) => falaDurante(b, fala)) && clipeDe(a) === clipeDe(b);

  for (const { textos } of projeto.trilhas.filter(({ trancada }) => !trancada)) {
    const eram = new Map(textos.map((cartela) => [cartela, { ...cartela }]));
    for (const cartela of textos) devolver(cartela, acaba);
    const emOrdem = textos.toSorted(porInicio);
    for (const [i, a] of emOrdem.entries())
      for (let j = i + 1; emOrdem[j] && emOrdem[j]!.inicio < a.fim - ENCOSTADO; j++) {
        const b = emOrdem[j]!;
        if (emComum(a, b) <= ENCOSTADO || !noMesmoLugar(a, b)) continue;
        // A title that gave way to the next one still has to.
        const cedia = Math.abs(emComum(eram.get(a)!, eram.get(b)!)) <= ENCOSTADO;
        const iguais = ehLegenda(a) === ehLegenda(b);
        if (seguiam(a, b) || (iguais && (ehLegenda(a) ? !dizemOMesmo(a, b) : cedia))) separar(a, b);
      }
    textos.sort(porInicio);
  }
}

function separar(a: Cartela, b: Cartela): void {
  // A caption may wait over the next clip, and has nothing to say after another one that a trim has brought back between them.
  const disse = ditasNoTempo(a).at(-1)?.fim ?? a.fim;
  const [antes, depois] = [b.inicio - a.inicio, Math.min(disse, a.fim) - b.fim];
  if (Math.max(antes, depois) <= LEGIVEL + ENCOSTADO) {
    const meio = (b.inicio + Math.min(a.fim, b.fim)) / 2;
    mostrarEm(a, { fim: meio });
    mostrarEm(b, { inicio: meio });
  } else if (antes >= depois) mostrarEm(a, { fim: b.inicio });
  else mostrarEm(a, { inicio: b.fim });
}

/** While each of its words is said. Without any, its first moments tell. */
function falasDe(cartela: Cartela): Trecho[] {
  const ditas = ditasNoTempo(cartela);
  return ditas.length ? ditas : [{ inicio: cartela.inicio, fim: cartela.inicio + LEGIVEL }];
}

function falaDurante(cartela: Cartela, trecho: Trecho): boolean {
  return falasDe(cartela).some((fala) => emComum(fala, trecho) > LEGIVEL / 2);
}
