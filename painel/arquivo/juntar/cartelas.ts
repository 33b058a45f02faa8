// Which text cards there are after two edits. A card is known by what it says and where in its file that was heard; one
// that only one side has goes along with the film under it.

import { agrupar } from '../../../comum/agrupar.ts';
import { acompanharFilme, ehLegenda } from '../../../comum/cartelas.ts';
import type { Cartela, Clipe, Projeto } from '../../../comum/projeto.ts';
import { copiar } from '../../../comum/registro.ts';
import { iguais, juntarCampos, SemOrdem, type Versoes } from './campos.ts';
import { type Peca, pecasDe, tocamOMesmo } from './clipes.ts';

/** `levada` is the card over the joined film: none where its speech is gone, several where its clips have parted. */
type Posta = { trilha: string; cartela: Cartela; levada: () => Cartela[] };
type Juntada = Omit<Posta, 'levada'>;

/** What changes in a card when the film under it does. */
const DO_FILME = [
  'texto',
  'inicio',
  'fim',
  'palavras',
  '_ditas',
  '_ouvidaAos',
  'fimOriginal',
  '_cedeu',
  'ritmo',
] as const;
/** Seconds by which a card may be elsewhere because its film was changed in several steps. */
const QUASE = 0.05;

/** By what a card is known on the other side, the surest first. */
const SINAIS: readonly ((posta: Posta) => unknown[])[] = [
  ({ trilha, cartela: { texto, inicio, fim } }) => [trilha, texto, inicio, fim],
  ({ cartela: { texto, _ouvidaEm, _ouvidaAos } }) => [texto, _ouvidaEm, _ouvidaAos],
  ({ cartela: { texto } }) => [texto],
  ({ trilha, cartela: { inicio, fim } }) => [trilha, inicio, fim],
];

export function juntarCartelas({ base, minha, alheia }: Versoes<Projeto>, filme: readonly Peca[]): Juntada[] {
  const antigas = postasDe(base, base, filme);
  const [minhas, alheias] = [postasDe(minha, base, filme), postasDe(alheia, base, filme)];
  const [naMinha, naAlheia] = [parear(antigas, minhas), parear(antigas, alheias)];
  const juntadas = antigas.flatMap((antiga) => {
    const [uma, outra] = [naMinha.get(antiga), naAlheia.get(antiga)];
    if (uma && outra) return juntarCartela({ base: antiga, minha: uma, alheia: outra });
    // Captions that were made anew would say what the person has just corrected.
    const mudou = uma && !iguais(doFilme(uma.cartela), doFilme(antiga.cartela));
    if (mudou && antiga.levada().length && !seguiu(antiga, uma)) throw new SemOrdem();
    return [];
  });
  const novas = [novasDe(minhas, naMinha), novasDe(alheias, naAlheia)] as const;
  if (novas[0].some((uma) => novas[1].some((outra) => dizemJuntas(uma, outra)))) throw new SemOrdem();
  return [...juntadas, ...novas.flat()];
}

function postasDe(projeto: Projeto, base: Projeto, filme: readonly Peca[]): Posta[] {
  let levadas: Map<unknown, Cartela[]> | undefined;
  const levada = (numero: number): Cartela[] => {
    levadas ??= levarAoFilme(projeto, base, filme);
    return levadas.get(numero) ?? [];
  };
  return projeto.trilhas
    .flatMap(({ id, textos }) => textos.map((cartela) => ({ trilha: id, cartela })))
    .map((posta, numero) => ({ ...posta, levada: () => levada(numero) }));
}

/** Changes the film under the cards into the joined one, as one edit. The cards come by their number. */
function levarAoFilme(projeto: Projeto, base: Projeto, filme: readonly Peca[]): Map<unknown, Cartela[]> {
  const copia = copiar(projeto);
  for (const [numero, cartela] of copia.trilhas.flatMap(({ textos }) => textos).entries())
    cartela._numero = numero;
  const porOrigem = agrupar(filme, ({ origem, clipe }) => origem ?? clipe._id);
  const restos = ({ clipe, origem }: Peca): Clipe[] =>
    (porOrigem.get(origem ?? clipe._id) ?? [])
      .map((peca) => peca.clipe)
      .filter((pedaco) => pedaco._id === clipe._id || tocamOMesmo(pedaco, clipe));
  const levar = acompanharFilme(copia);
  const partes = new Map<Clipe, Clipe[]>();
  for (const peca of pecasDe(copia, base)) {
    const pedacos = restos(peca);
    if (pedacos.length === 1) Object.assign(peca.clipe, pedacos[0]);
    else partes.set(peca.clipe, pedacos);
  }
  // What somebody typed into a pause stays when that is cut.
  levar(partes, () => false);
  return agrupar(
    copia.trilhas.flatMap(({ textos }) => textos),
    ({ _numero }) => _numero,
  );
}

function parear(antigas: readonly Posta[], daqui: readonly Posta[]): Map<Posta, Posta> {
  const pares = new Map<Posta, Posta>();
  const livres = new Set(daqui);
  for (const sinalDe of SINAIS) {
    const porSinal = agrupar(livres, (posta) => JSON.stringify(sinalDe(posta)));
    for (const antiga of antigas) {
      const par = pares.has(antiga) ? undefined : porSinal.get(JSON.stringify(sinalDe(antiga)))?.shift();
      if (!par) continue;
      pares.set(antiga, par);
      livres.delete(par);
    }
  }
  return pares;
}

function juntarCartela({ base, minha, alheia }: Versoes<Posta>): Juntada[] {
  const cartela = juntarCampos({ base: base.cartela, minha: minha.cartela, alheia: alheia.cartela });
  const trilha = minha.trilha === base.trilha ? alheia.trilha : minha.trilha;
  const mudou = (posta: Posta): boolean => !iguais(doFilme(posta.cartela), doFilme(base.cartela));
  if (!mudou(minha) || !mudou(alheia)) return [{ trilha, cartela }];
  const editada = seguiu(base, alheia) ? minha : alheia;
  const corrigiu = minha.cartela.texto !== base.cartela.texto;
  if (editada === alheia && (corrigiu || !seguiu(base, minha))) throw new SemOrdem();
  return editada.levada().map((levada) => ({ trilha, cartela: { ...cartela, ...doFilme(levada) } }));
}

/** Whether a side has changed no more of the card than its film makes it change. */
function seguiu(antiga: Posta, posta: Posta): boolean {
  return iguais(posta.levada().map(doFilme), antiga.levada().map(doFilme), QUASE);
}

function doFilme(cartela: Cartela): Partial<Cartela> {
  return Object.fromEntries(DO_FILME.map((campo) => [campo, cartela[campo]]));
}

function novasDe(daqui: readonly Posta[], pares: ReadonlyMap<Posta, Posta>): Juntada[] {
  const conhecidas = new Set(pares.values());
  return daqui
    .filter((posta) => !conhecidas.has(posta))
    .flatMap(({ trilha, levada }) =>
      levada().map(({ _numero, ...cartela }) => ({ trilha, cartela: cartela as Cartela })),
    );
}

/** Two captions for the same words. */
function dizemJuntas({ cartela: a }: Juntada, { cartela: b }: Juntada): boolean {
  return ehLegenda(a) && ehLegenda(b) && a.inicio < b.fim - QUASE && b.inicio < a.fim - QUASE;
}
