// Two settings by chance for one picture: what frames it, and what colours it.

import type { Acaso } from '../acaso.ts';

export type Caso = {
  /** What plays with these fields: a clip or a photo that is the film, or a picture that lies over it. */
  onde: (typeof LUGARES)[number];
  campos: { [campo: string]: unknown };
  folga: Desvio;
};

/** Levels of 255: of the square of the picture that differs most, and of all. */
export type Desvio = { maior: number; medio: number };

const LUGARES = ['clip', 'photo', 'photo over the film', 'logo over the film'] as const;

/** Where both share the formula. They are scaled and coded in different ways. */
const IGUAIS: Desvio = { maior: 14, medio: 5 };
/** Black and white has another contrast, but no colour comes back. */
const CINZAS: Desvio = { maior: 26, medio: 16 };
/** Where the colour only leads the same way, as the guide says. */
const PARECIDOS: Desvio = { maior: 70, medio: 36 };

/** One case for each place, in a film that fills its frame in this way. */
export function sortearCasos(acaso: Acaso, encaixe: string): Caso[] {
  const entre = (menor: number, maior: number): number =>
    Math.round((menor + acaso() * (maior - menor)) * 100) / 100;
  const um = <T>(lista: readonly T[]): T => lista[Math.floor(acaso() * lista.length)]!;
  const meio = (): string => `0.5/${entre(0.3, 0.7)}`;
  const roda = () => ({ r: entre(-0.3, 0.3), g: entre(-0.3, 0.3), b: entre(-0.3, 0.3) });

  const enquadramentos: (() => object)[] = [
    () => ({ espelhar: true }),
    () => ({ girar: um([90, 180, 270]) }),
    () => ({ esticarX: entre(0.5, 2), esticarY: entre(0.5, 2) }),
    () => ({ chaves: [{ t: 0, escala: entre(1, 3), x: entre(-0.3, 0.3), y: entre(-0.3, 0.3) }] }),
    () => ({ chaves: [{ t: 0, escala: entre(1, 2), rotacao: entre(-40, 40) }] }),
    () => ({ movimento: um(MOVIMENTOS), movimentoForca: entre(1.1, 2) }),
    // A move that begins where the picture stands, which was chosen when the frame was filled in another way.
    () => ({
      chaves: [
        { t: 0, escala: entre(1, 4), x: entre(-0.6, 0.6), y: entre(-0.3, 0.3), rotacao: entre(-40, 40) },
      ],
      _quadroDasChaves: { proporcao: um([9 / 16, 1, 16 / 9]), encaixe: um(['cortar', 'barras', 'rosto']) },
      ...(acaso() < 0.7 && { movimento: um(MOVIMENTOS), movimentoForca: entre(1.1, 2) }),
    }),
  ];
  const cores: (() => object)[] = [
    () => ({ exposicao: entre(-1, 1) }),
    () => ({ brilho: entre(-0.2, 0.2) }),
    () => ({ pretos: entre(0, 0.2), brancos: entre(0.8, 1) }),
    () => ({ tint: entre(-1, 1) }),
    () => ({ [um(['sombras', 'medios', 'altas'])]: roda() }),
    () => ({ saturacao: entre(0, 2) }),
    () => ({ curvaM: `0/0 ${meio()} 1/1` }),
    () => ({ curvaR: `0/0 ${meio()} 1/1`, curvaB: `0/${entre(0, 0.2)} 1/1` }),
    () => ({ lut: um(LUTS), lutForca: entre(0.3, 1) }),
  ];
  const coresParecidas: (() => object)[] = [
    () => ({ contraste: entre(0.7, 1.4) }),
    () => ({ gama: entre(0.7, 1.5) }),
    () => ({ temperatura: entre(-0.7, 0.7) }),
    () => ({ matiz: entre(-60, 60) }),
    () => ({ vibrance: entre(-1, 1) }),
  ];
  const sortearAjuste = (): { campos: object; cor?: object; folga: Desvio } =>
    um([
      ...[0, 1].map(() => () => ({ campos: um(enquadramentos)(), folga: IGUAIS })),
      ...[0, 1].map(() => () => ({ campos: {}, cor: um(cores)(), folga: IGUAIS })),
      () => ({ campos: { vinheta: entre(0.1, 1) }, folga: IGUAIS }),
      () => ({ campos: {}, cor: um(coresParecidas)(), folga: PARECIDOS }),
      () => ({ campos: { filtro: um(FILTROS) }, folga: PARECIDOS }),
      () => ({ campos: { filtro: 'pb' }, folga: CINZAS }),
    ])();

  return LUGARES.map((onde) => {
    const [a, b] = [sortearAjuste(), sortearAjuste()];
    // The stage shows that of no other picture, and the blurred fill below it differs.
    const translucido = onde === 'logo over the film' && encaixe !== 'desfoque' && acaso() < 0.5;
    const opacidade = translucido && { opacidade: entre(0.3, 1) };
    const cor = (a.cor || b.cor) && { cor: { ...a.cor, ...b.cor } };
    const folga = a.folga.maior > b.folga.maior ? a.folga : b.folga;
    return { onde, campos: { ...a.campos, ...b.campos, ...cor, ...opacidade }, folga };
  });
}

const MOVIMENTOS = ['aproximar', 'afastar', 'panDireita', 'panEsquerda', 'panCima', 'panBaixo'];
const LUTS = ['lut:Cinema/Azul e laranja.cube', 'lut:Filme/Desbotado.cube'];
const FILTROS = ['quente', 'frio', 'cinema', 'tealorange', 'vivido', 'pastel', 'vintage'];
