// Under which shot a thing lies: as the project keeps it, or as the thing stands.

import { agrupar } from '../../agrupar.ts';
import { A_OLHO, FRESTA } from '../../limites.ts';
import { ultimoAte } from '../../por-segundo.ts';
import { porInicio } from '../../projeto/normalizar.ts';
import { emComum, fimDoClipe, type Trecho, trechoDoClipe } from '../../projeto/tempo.ts';
import type { Cartela, Clipe, Laco, Projeto, Trilha } from '../../projeto/tipos.ts';
import { PONTA, QUASE } from '../folgas.ts';
import { ondeFica, segundoEm } from './momentos.ts';
import type { Som } from './sons.ts';

/** A clip of the film that is edited, and how it was before the edit. */
export type Plano = { clipe: Clipe; era: Readonly<Clipe> };

/** `vao` is the time in which the shot is seen alone, without its transitions. */
type NoFilme = Plano & Trecho & { vao: Trecho };

/** Where a thing belongs. What is `seu` lies over this shot alone, and leaves with it. */
export type Lugar = Pick<Laco, 'segundo' | 'atraso' | 'dura'> & { plano: Plano; seu: boolean };

type Coisa = Trecho & { trilha: Trilha; som?: Som | undefined };
type Item = Clipe | Cartela;

/** Seconds for which a sentence may be heard over the shots beside its own. */
const PONTA_DA_VOZ = 1;
/** Seconds by which a voice may begin after its shot because the one before had to end. */
const MAIOR_ESPERA = 1.25;

export type Lugares = ReturnType<typeof criarLugares>;

/** With `deNovo`, what has lain over one shot alone, or over several, is asked whether it still does. */
export function criarLugares(
  { trilhas }: Pick<Projeto, 'trilhas'>,
  planos: readonly Plano[],
  deNovo = false,
) {
  const porNome = agrupar(planos, ({ era }) => era._plano);
  const doFilme = new Set(planos.map(({ clipe }) => clipe));
  const primeira = trilhas.findIndex(({ clipes }) => clipes.some((clipe) => doFilme.has(clipe)));
  // Measured only for a thing that isn't known yet: a talk may lie in thousands of pieces.
  let medido: Medido | undefined;
  const medidas = (): Medido => {
    medido ??= medir(trilhas, planos);
    return medido;
  };

  /** What is kept, as long as the thing still stands where it stood to its shot. */
  const lembrado = ({ _laco, inicio }: Item): Lugar | undefined => {
    if (!_laco) return undefined;
    const { segundo, atraso, dura, longe, seu = false } = _laco;
    const plano = porNome
      .get(_laco.plano)
      ?.find(({ era }) => Math.abs(ondeFica(era, segundo) + longe - inicio) < QUASE);
    return plano && { plano, segundo, atraso, seu, ...(dura !== undefined && { dura }) };
  };

  /** The shot over which a thing lies alone. */
  const planoDe = (coisa: Coisa): NoFilme | undefined => {
    const { trilha, som, inicio, fim } = coisa;
    if (som === 'longo' || som === 'fundo') return undefined;
    if (trilha.tipo === 'video' && trilhas.indexOf(trilha) < primeira) return undefined;
    const { em, acaba } = medidas();
    // A voice may speak on when the last picture is over.
    const visto = { inicio, fim: Math.min(fim, acaba) };
    const cobre = new Map<unknown, { plano: NoFilme; segundos: number }>();
    for (const plano of em(inicio, fim)) {
      const segundos = Math.max(0, emComum(plano.vao, visto));
      // A silent shot that the blade has divided is still one to its voice.
      const nome = (som === 'voz' && plano.era._plano) || plano;
      const antes = cobre.get(nome);
      cobre.set(nome, { plano: antes?.plano ?? plano, segundos: segundos + (antes?.segundos ?? 0) });
    }
    const [mais, ...menos] = [...cobre.values()].sort((a, b) => b.segundos - a.segundos);
    const beira = som === 'voz' ? PONTA_DA_VOZ : PONTA;
    const deOutros = menos.reduce((soma, { segundos }) => soma + segundos, 0);
    const cedo = som !== 'voz' && mais && inicio < mais.plano.inicio - A_OLHO - QUASE;
    return mais && !cedo && deOutros < beira + QUASE && mais.segundos >= (fim - inicio) / 2
      ? mais.plano
      : undefined;
  };

  /** At which moment of the shot it begins. A voice that had to wait for the one before belongs to its beginning. */
  const momentoEm = (
    plano: NoFilme,
    { inicio, som }: Pick<Coisa, 'inicio' | 'som'>,
    vozes: readonly Trecho[],
  ): Omit<Lugar, 'seu'> => {
    const atraso = inicio - plano.inicio;
    const podeEsperar = som === 'voz' && atraso > 0 && atraso < MAIOR_ESPERA;
    if (podeEsperar && vozes.some(({ fim }) => Math.abs(fim - inicio) < FRESTA))
      return { plano, segundo: 0, atraso: 0 };
    if (atraso < (som === 'voz' ? A_OLHO : QUASE)) return { plano, segundo: 0, atraso };
    return { plano, segundo: segundoEm(plano.era, inicio), atraso: 0 };
  };

  /** Where it belongs that has no shot of its own: the moment of the film under its beginning. */
  const sob = ({ inicio }: Item): Lugar | undefined => {
    const plano = medidas()
      .em(inicio)
      .findLast((um) => um.inicio < inicio + QUASE && inicio < um.fim - QUASE);
    return plano && { ...momentoEm(plano, { inicio }, []), seu: false };
  };

  /**
   * A voice keeps its shot. Of a shot that was divided, a picture may lie over one piece alone, and a frame that began with the
   * film goes on over each new shot.
   */
  const sabeDeQuem = ({ som, inicio }: Coisa, { plano: { era }, seu }: Lugar): boolean => {
    if (som === 'voz') return seu;
    if (!seu) return !deNovo;
    const abre = (): boolean => planos.every((um) => inicio < um.era.inicio + QUASE);
    return porNome.get(era._plano)!.length === 1 && !(deNovo && abre());
  };

  const situar = (coisa: Coisa, item: Item, vozes: readonly Trecho[] = []): Lugar | undefined => {
    const antes = lembrado(item);
    if (antes && sabeDeQuem(coisa, antes)) return antes;
    const plano = planoDe(coisa);
    if (antes && coisa.som !== 'voz') return { ...antes, seu: plano?.clipe === antes.plano.clipe };
    return plano ? { ...momentoEm(plano, coisa, vozes), seu: true } : (antes ?? sob(item));
  };
  return { lembrado, situar, sob };
}

type Medido = { em: (de: number, ate?: number) => NoFilme[]; acaba: number };

function medir(trilhas: Projeto['trilhas'], planos: readonly Plano[]): Medido {
  const emOrdem = planos.map((plano) => ({ ...plano, ...trechoDoClipe(plano.era) })).sort(porInicio);
  const lugares = emOrdem.map((plano, i) => {
    const { inicio, fim } = plano;
    const [antes, depois] = [emOrdem[i - 1], emOrdem[i + 1]];
    const vao = {
      inicio: antes && antes.fim < fim ? Math.max(inicio, antes.fim) : inicio,
      fim: depois && depois.fim > fim ? Math.min(fim, depois.inicio) : fim,
    };
    return { ...plano, vao };
  });
  const doFilme = new Set(planos.map(({ clipe }) => clipe));
  const outras = trilhas
    .flatMap(({ tipo, clipes }) => (tipo === 'video' ? clipes : []))
    .filter((clipe) => !doFilme.has(clipe));
  const acaba = Math.max(...emOrdem.map(({ fim }) => fim), ...outras.map(fimDoClipe));
  // None that ends later lies before this many: most shots follow one another.
  let ate = 0;
  const terminam = lugares.map(({ fim }) => (ate = Math.max(ate, fim)));
  return {
    acaba,
    em(de, ate = de) {
      const ultimo = ultimoAte(lugares, ate, ({ inicio }) => inicio);
      const primeiro = ultimoAte(terminam, de - QUASE, (fim) => fim) + 1;
      return lugares.slice(primeiro, ultimo + 1);
    },
  };
}
