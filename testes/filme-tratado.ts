// Films whose clips have looks, colours and framings by chance, as people combine them. How such a clip should look is not asked,
// but what holds whatever was chosen: it looks the same in 10 bits and in ProRes, and changes nothing around it.

import { FILTROS_COR } from '../motor/lib/clipe/filtros.ts';
import type { Acaso } from './acaso.ts';
import { type Filme, filmar } from './filme.ts';
import { midia } from './midia.ts';

type Tratado = {
  encaixe: string;
  /** Of the ProRes film that is compared with the H.264 one. */
  pix: string;
  /** What each clip is given, and the logo over it. */
  clipes: { clipe: object; logo: object }[];
};

const [L, A] = [90, 160];
const [CLIPES, FPS] = [10, 30];
/** Frames of a clip, and the one that is looked at, when fades are over. */
const [DURA, VISTO] = [6, 4];
/** Pixels from the middle of the frame to where a logo ends. */
const RAIO = 30;

/** Pictures are compared by the means of such squares, since grain falls elsewhere in each film. */
const LADO = 10;
/** By how many of 255 levels they may differ on average. */
const FOLGA = 4;

const CORES = [
  ...[{ temperatura: 0.4 }, { temperatura: -0.4 }, { tint: 0.4 }, { exposicao: 0.7 }, { brilho: 0.1 }],
  ...[{ contraste: 1.3 }, { gama: 1.2 }, { pretos: 0.05 }, { brancos: 0.9 }, { matiz: 30 }],
  ...[{ saturacao: 0 }, { saturacao: 1.4 }, { vibrance: 0.8 }],
  ...[{ sombras: { r: 0.2, b: -0.1 } }, { medios: { g: 0.1 } }, { altas: { r: 0.1, b: -0.2 } }],
  ...[{ curvaM: '0/0.1 1/0.9' }, { curvaB: '0/0 0.5/0.6 1/1' }, { lut: 'Desbotado', lutForca: 0.5 }],
];
const OUTROS = [{ vinheta: 0.5 }, { opacidade: 0.5 }, { fadeEntrada: 0.1 }, { limparIA: 0.5 }];
const VIRADAS = [{ espelhar: true }, { girar: 90 }, { girar: 180 }, { esticarX: 1.2 }];

/** Makes such a film, and tells which of its clips break what holds for all. */
export async function falhasDeTratado(acaso: Acaso): Promise<string[]> {
  const arquivos = await amostras();
  const { encaixe, pix, clipes } = sortear(acaso, arquivos.hald);
  const pista = (caminho: string, ajustes: object[]): object => ({
    tipo: 'video',
    clipes: ajustes.map((ajuste, i) => ({
      caminho,
      inicio: (i * DURA) / FPS,
      entrada: 0,
      saida: DURA / FPS,
      ...ajuste,
    })),
  });
  const fazer = (formato: string, ...trilhas: object[]): Promise<Filme> =>
    filmar({ fps: FPS, encaixe, trilhas }, { L, A }, { pix: formato });
  const tratados = clipes.map(({ clipe }) => clipe);
  const alternados = tratados.map((clipe, i) => (i % 2 ? {} : clipe));
  const nus = tratados.map(() => ({}));
  const logos = clipes.map(({ logo }) => logo);

  const porCima = pista(arquivos.logo, logos);
  const certo = await fazer('yuv420p', pista(arquivos.em8Bits, tratados), porCima);
  const em10Bits = await fazer('yuv420p', pista(arquivos.em10Bits, tratados), porCima);
  const emProRes = await fazer(pix, pista(arquivos.em8Bits, tratados), porCima);
  const semNada = await fazer('yuv420p', pista(arquivos.em8Bits, nus));
  const emVolta = await fazer('yuv420p', pista(arquivos.em8Bits, alternados), porCima);

  return clipes.flatMap(({ clipe, logo }, i) => {
    const comLogo = `${JSON.stringify(clipe)} under a logo with ${JSON.stringify(logo)}`;
    const aoLado = `a clip beside a logo with ${JSON.stringify(logo)} and after one with ${JSON.stringify(clipes[i - 1]?.clipe)}`;
    const casos: [string, number][] = [
      [`in 10 bits: ${comLogo}`, distancia(certo, em10Bits, i)],
      [`as ${pix}: ${comLogo}`, distancia(certo, emProRes, i)],
      [aoLado, i % 2 ? distancia(semNada, emVolta, i, RAIO + LADO) : 0],
    ];
    return casos
      .filter(([, niveis]) => niveis > FOLGA)
      .map(([qual, niveis]) => `clip ${i} ("${encaixe}") is ${niveis.toFixed()} levels off ${qual}`);
  });
}

function sortear(acaso: Acaso, hald: string): Tratado {
  const um = <T>(lista: readonly T[]): T => lista[Math.floor(acaso() * lista.length)]!;
  const emVinteAvos = (menor: number, maior: number): number =>
    Math.round(20 * (menor + acaso() * (maior - menor))) / 20;
  const cor = (): object => um([...CORES, { lut: hald }]);
  const ajustes = [
    () => ({ filtro: um(Object.keys(FILTROS_COR)) }),
    () => ({ cor: { ...cor(), ...cor() } }),
    () => um(OUTROS),
  ];
  const enquadramentos = [
    () => ({ chaves: [{ t: 0, escala: emVinteAvos(1, 2), x: emVinteAvos(-0.25, 0.25) }] }),
    () => um([...VIRADAS, { movimento: 'aproximar' }]),
    () => ({}),
  ];
  const ajustar = (): object => ({ ...um(ajustes)(), ...um(ajustes)() });
  return {
    encaixe: um(['desfoque', 'cortar', 'barras']),
    pix: um(['yuv422p10le', 'yuva444p10le']),
    clipes: Array.from({ length: CLIPES }, () => ({
      clipe: { ...ajustar(), ...um(enquadramentos)() },
      logo: ajustar(),
    })),
  };
}

/** One picture as a film in 8 and in 10 bits, a disc with nothing around it, and a LUT as an image. */
async function amostras() {
  const desenho = (...filtros: string[]): string[] => ['-f', 'lavfi', '-i', filtros.join()];
  const caixas = ['30:30:45:45:0xf0f0e0', '240:100:50:50:0x30a040', '140:70:40:40:0xc02030'];
  const gravar = (nome: string, formato: string): Promise<string> =>
    midia(nome, [
      ...desenho(
        'color=s=320x180:r=30:d=0.2,format=rgb24,geq=r=208-176*X/W:g=128-64*Y/H:b=80+32*X/W',
        ...caixas.map((caixa) => `drawbox=${caixa}:fill`),
        `scale=out_color_matrix=bt709:out_range=tv,format=${formato}`,
      ),
      ...['-c:v', 'libx264', '-qp', '4', '-colorspace', 'bt709'],
    ]);
  const disco = `geq=r=250:g='180*X/W':b='120*Y/H':a='255*lt(hypot(X-W/2,Y-H/2),${RAIO})'`;
  const troca = 'colorchannelmixer=0:0:1:0:0:1:0:0:1:0:0';
  return {
    em8Bits: await gravar('camera.mp4', 'yuv420p'),
    em10Bits: await gravar('celular.mp4', 'yuv420p10le'),
    logo: await midia('logo.png', [...desenho(`color=s=${L}x${A},format=rgba`, disco), '-frames:v', '1']),
    hald: await midia('hald.png', [...desenho('haldclutsrc=4,format=rgb24', troca), '-frames:v', '1']),
  };
}

/** Between what two films show of a clip, at least so many pixels from the middle of the frame. */
function distancia(um: Filme, outro: Filme, clipe: number, desde = 0): number {
  const quadro = clipe * DURA + VISTO;
  const diferencas: number[] = [];
  for (let y = 0; y < A; y += LADO)
    for (let x = 0; x < L; x += LADO) {
      if (Math.hypot(x + LADO / 2 - L / 2, y + LADO / 2 - A / 2) < desde) continue;
      const deUm = corMedia(um, quadro, x, y);
      diferencas.push(...corMedia(outro, quadro, x, y).map((canal, i) => Math.abs(canal - deUm[i]!)));
    }
  return diferencas.reduce((soma, diferenca) => soma + diferenca) / diferencas.length;
}

/** Red, green and blue of the square that begins there. */
function corMedia({ pontos }: Filme, quadro: number, x: number, y: number): number[] {
  const soma = [0, 0, 0];
  for (let linha = y; linha < y + LADO; linha++) {
    const inicio = ((quadro * A + linha) * L + x) * 3;
    for (let i = 0; i < LADO * 3; i++) soma[i % 3]! += pontos[inicio + i]!;
  }
  return soma.map((canal) => canal / LADO ** 2);
}
