// Joins two versions of a project that grew from the same one: the page's, with edits that no file holds yet, and
// the file's, which another program has changed. What comes out is what the two edits give one after the other.

import { type Clipe, type Projeto, porInicio, type Trilha } from '../../comum/projeto.ts';
import { copiar, escrito } from '../../comum/registro.ts';
import { juntarCampos, SemOrdem, type Versoes } from './juntar/campos.ts';
import { juntarCartelas } from './juntar/cartelas.ts';
import { juntarClipes, pecasDe } from './juntar/clipes.ts';
import { juntarEscritas } from './juntar/escritas.ts';
import { situar } from './juntar/lugares.ts';

/** By what a clip without an `_id` is known, the surest first. */
const SINAIS: readonly ((clipe: Clipe) => string)[] = [
  ({ id, caminho, entrada, saida, inicio }) =>
    escrito(id) || JSON.stringify([caminho, entrada, saida, inicio]),
  ({ caminho, entrada, saida }) => JSON.stringify([caminho, entrada, saida]),
];

/** Null where both changed one thing in ways of which neither can follow the other: the person has to decide then. */
export function juntarProjetos(versoes: Versoes<Projeto>): Projeto | null {
  try {
    return juntar(versoes);
  } catch (erro) {
    if (erro instanceof SemOrdem) return null;
    throw erro;
  }
}

/** Gives clips that were written without an `_id` the one by which the page knows them. */
export function reconhecerClipes(lido: Projeto, conhecido: Projeto): void {
  const escritos = new Set(clipesDe(lido).map(({ _id }) => _id));
  const conhecidos = new Set(clipesDe(conhecido).filter(({ _id }) => !escritos.has(_id)));
  for (const sinalDe of SINAIS) {
    const porSinal = new Map([...conhecidos].map((clipe) => [sinalDe(clipe), clipe]));
    for (const clipe of clipesDe(lido)) {
      const achado = clipe._id ? undefined : porSinal.get(sinalDe(clipe));
      if (achado?._id && conhecidos.delete(achado)) clipe._id = achado._id;
    }
  }
}

function juntar({ base, minha, alheia }: Versoes<Projeto>): Projeto {
  const pecas = { base: pecasDe(base, base), minha: pecasDe(minha, base), alheia: pecasDe(alheia, base) };
  const trilhas = juntarTrilhas({ base: base.trilhas, minha: minha.trilhas, alheia: alheia.trilhas });
  const clipes = juntarClipes(pecas);
  situar(clipes, pecas, trilhas);
  const escritas = juntarEscritas({ base, minha, alheia });
  const cartelas = juntarCartelas({ base, minha, alheia }, clipes, escritas);
  const ids = new Set(trilhas.map(({ id }) => id));
  if ([...clipes, ...cartelas].some(({ trilha }) => !ids.has(trilha))) throw new SemOrdem();
  return copiar({
    ...juntarCampos({ base, minha, alheia }),
    ...escritas,
    trilhas: trilhas.map((trilha) => ({
      ...trilha,
      clipes: clipes.flatMap((peca) => (peca.trilha === trilha.id ? peca.clipe : [])).sort(porInicio),
      textos: cartelas.flatMap((uma) => (uma.trilha === trilha.id ? uma.cartela : [])).sort(porInicio),
    })),
  });
}

/** In the page's order. What is new in the file takes the place that it has there. */
function juntarTrilhas({ base, minha, alheia }: Versoes<Trilha[]>): Trilha[] {
  const em = (trilhas: readonly Trilha[], { id }: Trilha): Trilha | undefined =>
    trilhas.find((trilha) => trilha.id === id);
  const juntas = minha.filter((trilha) => em(alheia, trilha) || !em(base, trilha));
  for (const [lugar, trilha] of alheia.entries())
    if (!em(minha, trilha) && !em(base, trilha)) juntas.splice(lugar, 0, trilha);
  return juntas.map((trilha) =>
    juntarCampos({
      base: em(base, trilha) ?? trilha,
      minha: em(minha, trilha) ?? trilha,
      alheia: em(alheia, trilha) ?? trilha,
    }),
  );
}

function clipesDe({ trilhas }: Projeto): Clipe[] {
  return trilhas.flatMap(({ clipes }) => clipes);
}
