// From a camera's code values to scene-linear light, and from there to Rec.709: the published curves
// of the makers and standards, as numbers.

export type Rgb = readonly [r: number, g: number, b: number];
export type Matriz = readonly [Rgb, Rgb, Rgb];

/** Code value (0 to 1) to linear light, in which 0.18 is mid grey. */
export const CURVAS = {
  slog3: (x: number) =>
    x >= 171.2102946929 / 1023
      ? 10 ** ((1023 * x - 420) / 261.5) * 0.19 - 0.01
      : ((1023 * x - 95) * 0.01125) / (171.2102946929 - 95),
  vlog: (x: number) => (x < 0.181 ? (x - 0.125) / 5.6 : 10 ** ((x - 0.598206) / 0.241514) - 0.00873),
  /** At exposure index 800. */
  logc3: (x: number) => {
    const [e, f] = [5.367655, 0.092809];
    return x > e * 0.010591 + f ? (10 ** ((x - 0.385537) / 0.24719) - 0.052272) / 5.555556 : (x - f) / e;
  },
  clog3: (x: number) => {
    if (x < 0.097465473) return -(10 ** ((0.12783901 - x) / 0.36726845) - 1) / 14.98325;
    if (x <= 0.15277891) return (x - 0.12512219) / 1.9754798;
    return (10 ** ((x - 0.12240537) / 0.36726845) - 1) / 14.98325;
  },
  dlog: (x: number) => (x <= 0.14 ? (x - 0.0929) / 6.025 : (10 ** (3.89616 * x - 2.27752) - 0.0108) / 0.9892),
  hlg: (x: number) => (x <= 0.5 ? x ** 2 / 3 : (Math.exp((x - 0.55991073) / 0.17883277) + 0.28466892) / 12),
  /** 1.0 means 100 cd/m², not the standard's 10,000. */
  pq: (x: number) => {
    const p = Math.max(0, x) ** (4096 / 2523 / 128);
    const claro = Math.max(0, p - 3424 / 4096);
    const escuro = Math.max(1e-9, (2413 * 32 - 2392 * 32 * p) / 4096);
    return (claro / escuro) ** (16384 / 2610) * 100;
  },
  /** Phone footage without a transfer tag: black near 19 % and white near 82 % of the code range. */
  celular: (x: number) => 0.9 * Math.min(1, Math.max(0, (x - 0.188) / (0.82 - 0.188))) ** 1.7,
};

/** Linear light of the camera's gamut to linear Rec.709; each row gives one output channel. */
export const GAMUTS = {
  sgamut3cine: [
    [1.6269, -0.4141, -0.2128],
    [-0.1362, 1.1785, -0.0423],
    [-0.0175, -0.1503, 1.1678],
  ],
  vgamut: [
    [1.806, -0.7962, -0.0098],
    [-0.2072, 1.3268, -0.1196],
    [-0.043, -0.3453, 1.3883],
  ],
  awg3: [
    [1.6175, -0.5372, -0.0803],
    [-0.0705, 1.3342, -0.2637],
    [-0.0211, -0.227, 1.2481],
  ],
  cinemagamut: [
    [1.7129, -0.607, -0.1059],
    [-0.1, 1.3016, -0.2016],
    [-0.0225, -0.2578, 1.2803],
  ],
  dgamut: [
    [1.7413, -0.6182, -0.1231],
    [-0.1195, 1.2984, -0.1789],
    [-0.0342, -0.253, 1.2872],
  ],
  bt2020: [
    [1.6605, -0.5876, -0.0728],
    [-0.1246, 1.1329, -0.0083],
    [-0.0182, -0.1006, 1.1187],
  ],
  rec709: [
    [1, 0, 0],
    [0, 1, 0],
    [0, 0, 1],
  ],
} satisfies Record<string, Matriz>;

// The scene light of HDR footage at its reference white (signal 0.75).
const BRANCO_HLG = 0.26496;

/** HDR describes light on a screen: without this step it comes out too dark. */
export const EXIBICOES = {
  /** The system gamma of 1.2 acts on luminance: channel by channel it would shift the colours. */
  hlg: ([r, g, b]: Rgb): Rgb => {
    const luminancia = 0.2627 * r + 0.678 * g + 0.0593 * b;
    if (luminancia <= 0) return [0, 0, 0];
    const ganho = luminancia ** 0.2 / BRANCO_HLG ** 1.2;
    return [joelho(r * ganho), joelho(g * ganho), joelho(b * ganho)];
  },
  /** The reference white of HDR, 203 cd/m², becomes white. */
  pq: ([r, g, b]: Rgb): Rgb => [joelho(r / 2.03), joelho(g / 2.03), joelho(b / 2.03)],
};

/** Bends what lies above 0.82 softly towards 1, where it would be cut off flat. */
function joelho(y: number): number {
  return y <= 0.82 ? y : 0.82 + 0.18 * (1 - Math.exp(-(y - 0.82) / 0.18));
}

/** The Rec.709 curve: linear light to the signal of an ordinary video. */
export function sinal709(luz: number): number {
  const x = Math.min(1, Math.max(0, luz));
  return x < 0.018 ? 4.5 * x : 1.099 * x ** 0.45 - 0.099;
}
