// Joins two versions of a project that grew from the same one: the page's, with edits that no file holds yet, and
// the file's, which another program has changed. Where both changed one value, the person's stands.

import { arredondar } from '../../comum/numeros.ts';
import { type Clipe, type Projeto, porInicio } from '../../comum/projeto.ts';
import { ehRegistro, escrito, type Registro, registro, registros } from '../../comum/registro.ts';

type Versoes<T> = { base: T; minha: T; alheia: T };

/** Lists whose items are joined one by one. Any other list, such as a curve's points, is one value. */
const DE_ITENS = ['trilhas', 'clipes', 'textos'];
/** Moments of the timeline. When both sides have closed a gap before an item, it moves by the sum. */
const MOMENTOS = ['inicio', 'fim'];

export function juntarProjetos(versoes: Versoes<Projeto>): Projeto {
  const junto: Projeto = JSON.parse(JSON.stringify(juntar(versoes, '')));
  for (const { clipes, textos } of junto.trilhas) for (const itens of [clipes, textos]) itens.sort(porInicio);
  return junto;
}

/** Gives clips that were written without an `_id` the one by which the page knows them. */
export function reconhecerClipes(lido: Projeto, conhecido: Projeto): void {
  const ids = new Map(clipesDe(conhecido).map((clipe) => [sinalDe(clipe), clipe._id]));
  for (const clipe of clipesDe(lido)) {
    const _id = clipe._id || ids.get(sinalDe(clipe));
    if (_id) clipe._id = _id;
  }
}

/** `nome` is the key under which the value stands. Undefined when it was removed. */
function juntar({ base, minha, alheia }: Versoes<unknown>, nome: string): unknown {
  if (ehRegistro(minha) && ehRegistro(alheia)) return juntarCampos({ base: registro(base), minha, alheia });
  if (DE_ITENS.includes(nome))
    return juntarItens({ base: registros(base), minha: registros(minha), alheia: registros(alheia) });
  if (MOMENTOS.includes(nome) && minha !== alheia && [base, minha, alheia].every(Number.isFinite))
    return Math.max(0, arredondar(Number(minha) + Number(alheia) - Number(base), 3));
  return JSON.stringify(minha) === JSON.stringify(base) ? alheia : minha;
}

function juntarCampos({ base, minha, alheia }: Versoes<Registro>): Registro {
  const campos = Object.keys({ ...alheia, ...minha });
  return Object.fromEntries(
    campos.map((campo) => {
      const valores = { base: base[campo], minha: minha[campo], alheia: alheia[campo] };
      return [campo, juntar(valores, campo)];
    }),
  );
}

/** In the page's order. What is new in the file takes the place that it has there. */
function juntarItens({ base, minha, alheia }: Versoes<Registro[]>): unknown[] {
  // Cards have no id. As long as none has come or gone, each is the one at its place.
  const porLugar = base.length === minha.length && base.length === alheia.length;
  const antes = nomear(base, porLugar);
  const meus = nomear(minha, porLugar);
  const alheios = nomear(alheia, porLugar);
  const nomes = [...meus.keys()];
  for (const [lugar, nome] of [...alheios.keys()].entries())
    if (!meus.has(nome)) nomes.splice(lugar, 0, nome);
  return nomes
    .map((nome) => juntar({ base: antes.get(nome), minha: meus.get(nome), alheia: alheios.get(nome) }, ''))
    .filter((item) => item !== undefined);
}

function nomear(itens: readonly Registro[], porLugar: boolean): Map<string, Registro> {
  const nomeados = new Map<string, Registro>();
  for (const [lugar, item] of itens.entries()) {
    const semId = porLugar ? `${lugar}` : `${item.inicio} ${item.texto}`;
    let nome = escrito(item._id) || escrito(item.id) || semId;
    while (nomeados.has(nome)) nome += ' ';
    nomeados.set(nome, item);
  }
  return nomeados;
}

function sinalDe({ id, caminho, entrada, saida, inicio }: Clipe): string {
  return escrito(id) || JSON.stringify([caminho, entrada, saida, inicio]);
}

function clipesDe({ trilhas }: Projeto): Clipe[] {
  return trilhas.flatMap(({ clipes }) => clipes);
}
