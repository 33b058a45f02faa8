// Keeps in the project where each thing belongs, and changes that where its shot does.

import { agrupar } from '../../agrupar.ts';
import { novoPlano } from '../../clipes.ts';
import { FRESTA } from '../../limites.ts';
import { arredondar } from '../../numeros.ts';
import type { Clipe, Projeto } from '../../projeto/tipos.ts';
import type { Coisa, Dono } from './coisas.ts';
import { criarLugares, type Lugar, type Plano } from './lugares.ts';
import { ondeFica, segundoEm } from './momentos.ts';

/** Once all is in its place. `filme` are the shots that there are now. */
export function notarLacos(coisas: readonly Coisa[], filme: readonly Clipe[]): void {
  const estao = new Set(filme);
  const porNome = agrupar(filme, ({ _plano }) => _plano);
  /** Of a shot that was cut, the piece that plays the second, or is nearest to the thing. */
  const planoDe = ({ plano: { clipe }, segundo }: Lugar, { inicio }: Dono['item']): Clipe | undefined => {
    if (estao.has(clipe)) return clipe;
    const longe = (um: Clipe): number => Math.abs(ondeFica(um, segundo) - inicio);
    const pedacos = (clipe._plano && porNome.get(clipe._plano)) || [];
    return pedacos.toSorted((a, b) => longe(a) - longe(b))[0];
  };
  for (const { clipes, donos } of coisas) {
    for (const clipe of clipes) delete clipe._laco;
    for (const { item, lugar } of donos) {
      const clipe = lugar && planoDe(lugar, item);
      if (!clipe || item._simplesMusica) continue;
      const { segundo, seu, dura } = lugar;
      const longe = arredondar(item.inicio - ondeFica(clipe, segundo), 3);
      // One that began before its shot, and has come to begin with it, goes on doing so.
      const atraso = lugar.atraso < 0 && Math.abs(longe) < FRESTA ? 0 : arredondar(lugar.atraso, 3);
      clipe._plano ??= novoPlano();
      item._laco = {
        plano: clipe._plano,
        segundo: arredondar(segundo, 3),
        atraso,
        longe,
        ...(seu && { seu }),
        ...(dura !== undefined && { dura }),
      };
    }
  }
}

/** For things that stayed while the shots under them changed places: they belong to the moments over which they stand now. */
export function comoEstao(
  projeto: Pick<Projeto, 'trilhas'>,
  planos: readonly Plano[],
  coisas: readonly Coisa[],
): Coisa[] {
  const { sob } = criarLugares(projeto, planos);
  return comOutrosLugares(coisas, ({ item }) => sob(item));
}

/** What belonged to the old shot belongs to the one that has taken its place, at the same distance from its beginning. */
export function passarPara(coisas: readonly Coisa[], antigo: Clipe, novo: Clipe): Coisa[] {
  return comOutrosLugares(coisas, ({ lugar }) => {
    if (lugar?.plano.clipe !== antigo) return lugar;
    const t = novo.inicio + ondeFica(lugar.plano.era, lugar.segundo) - lugar.plano.era.inicio;
    return { ...lugar, plano: { clipe: novo, era: novo }, segundo: segundoEm(novo, t) };
  });
}

function comOutrosLugares(coisas: readonly Coisa[], lugarDe: (dono: Dono) => Lugar | undefined): Coisa[] {
  const situado = (dono: Dono): Dono => ({ item: dono.item, lugar: lugarDe(dono) });
  return coisas.map((coisa) => {
    const [primeiro, ...outros] = coisa.donos;
    return { ...coisa, donos: [situado(primeiro), ...outros.map(situado)] };
  });
}
