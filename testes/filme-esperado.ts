// What a film must show and sound like, worked out from what its project says, by arithmetic of its own: it shares no code with
// the program, or both would be wrong together.

import { duracaoDe, type FilmeSorteado, fimDe, type Peca, type Pista, rampaDe } from './filme-sorteado.ts';

/**
 * How bright a file's picture makes some places of the frame at one of its seconds, or so many frames later; null where it
 * shows what lies below.
 */
export type Imagem = (caminho: string, segundo: number, quadros?: number) => readonly (number | null)[];

export type Faixa = { menor: number; maior: number };

export function duracaoEsperada({ trilhas }: FilmeSorteado): number {
  return Math.max(...trilhas.flatMap(({ tipo, clipes }) => (tipo === 'video' ? clipes.map(fimDe) : [])));
}

/**
 * How bright each place may be in the frame at `t`. Neither the film's times nor those of its files are whole frames, so a frame
 * may show what belongs one frame earlier or later, in both.
 */
export function imagemEm(filme: FilmeSorteado, t: number, imagem: Imagem): Faixa[] {
  const quadro = quadroDe(filme);
  const fim = duracaoEsperada(filme);
  const perto = Array.from({ length: 9 }, (_, i) =>
    Math.min(fim - 1e-4, Math.max(0, t + ((i - 4) / 4) * quadro)),
  );
  return perto
    .map((u) => {
      const luzes = [-1, 0, 1].map(
        (quadros) =>
          subida(u + quadros * quadro, filme.abreEmPreto) *
          subida(fim - u + quadros * quadro, filme.fechaEmPreto),
      );
      const luz = { menor: Math.min(...luzes), maior: Math.max(...luzes) };
      return vistaEm(filme, u, imagem).map(({ menor, maior }) => ({
        menor: menor * luz.menor,
        maior: maior * luz.maior,
      }));
    })
    .reduce(juntarTodas);
}

/** At more frames a second than its files have, new ones are drawn between theirs. */
const quadroDe = ({ fps }: FilmeSorteado): number => Math.max(1 / fps, 1 / 30);

/** Each track lies over those before it. */
function vistaEm(filme: FilmeSorteado, t: number, imagem: Imagem): Faixa[] {
  const quadro = quadroDe(filme);
  const preto = imagem(filme.trilhas[0]!.clipes[0]!.caminho, 0).map(() => ({ menor: 0, maior: 0 }));
  return filme.trilhas.reduce((abaixo, { tipo, clipes, oculta, opacidade = 1 }) => {
    const vistas = clipes.filter((peca) => peca.inicio <= t && t < fimDe(peca));
    if (tipo !== 'video' || oculta || !vistas.length) return abaixo;
    return misturar(abaixo, daPista(vistas, t, { abaixo, imagem, quadro }), opacidade);
  }, preto);
}

type Fundo = { abaixo: readonly Faixa[]; imagem: Imagem; quadro: number };

function daPista([saindo, entrando]: Peca[], t: number, fundo: Fundo): Faixa[] {
  const { imagem, quadro } = fundo;
  const antes = vista(saindo!, t, fundo);
  if (!entrando) return antes;
  const depois = vista(entrando, t, fundo);
  const vazada = [saindo!, entrando].some(({ caminho }) => imagem(caminho, 0).includes(null));
  if (saindo!.transicao !== 'fade' || vazada) {
    // The others move both pictures, or show one of them here and the other there. Beside a sharp edge a scaled picture swings.
    // And a hole that closes shows some of the colour that was hidden in it.
    const [de, ate] = [
      Math.min(...[...antes, ...depois].map(({ menor }) => menor)),
      Math.max(...[...antes, ...depois].map(({ maior }) => maior)),
    ];
    const balanco = 0.1 * (ate - de);
    return antes.map(() => ({ menor: de - balanco, maior: ate + balanco }));
  }
  return [-1, 0, 1]
    .map((quadros) => {
      const parte = aFracao((t + quadros * quadro - entrando.inicio) / (fimDe(saindo!) - entrando.inicio));
      return misturar(antes, depois, parte);
    })
    .reduce(juntarTodas);
}

function misturar(antes: readonly Faixa[], depois: readonly Faixa[], parte: number): Faixa[] {
  return antes.map((faixa, i) => ({
    menor: faixa.menor * (1 - parte) + depois[i]!.menor * parte,
    maior: faixa.maior * (1 - parte) + depois[i]!.maior * parte,
  }));
}

function vista(peca: Peca, t: number, { abaixo, imagem, quadro }: Fundo): Faixa[] {
  const { caminho, inicio, fadeEntrada = 0, fadeSaida = 0 } = peca;
  const rel = t - inicio;
  const rapidez = Math.max(1, Math.ceil(velocidadeDe(peca)));
  return Array.from({ length: 4 * rapidez + 1 }, (_, i) => i / (2 * rapidez) - 1)
    .map((quadros) => {
      const perto = rel + quadros * quadro;
      const luz = subida(perto, fadeEntrada) * subida(duracaoDe(peca) - perto, fadeSaida);
      return { luz, niveis: imagem(caminho, segundoEm(peca, rel), quadros * rapidez) };
    })
    .flatMap(({ niveis }, _, todas) =>
      todas.map(({ luz }) =>
        niveis.map((nivel, i) => {
          const { menor, maior } = abaixo[i]!;
          const resto = nivel === null ? 1 : 1 - luz;
          const proprio = (nivel ?? 0) * luz;
          return { menor: proprio + menor * resto, maior: proprio + maior * resto };
        }),
      ),
    )
    .reduce(juntarTodas);
}

/** The second of its file that a clip shows `rel` seconds after its start. */
function segundoEm(peca: Peca, rel: number): number {
  const { entrada, saida, velocidade = 1, reverso, congelar } = peca;
  if (congelar) return entrada;
  const rampa = rampaDe(peca);
  const andados = rampa
    ? (rampa.de * Math.expm1(rampa.porSegundo * rel)) / rampa.porSegundo
    : rel * velocidade;
  return reverso ? saida - andados : entrada + andados;
}

function velocidadeDe(peca: Peca): number {
  const { velocidade = 1 } = peca;
  const rampa = rampaDe(peca);
  return rampa ? Math.max(rampa.de, rampa.ate) : velocidade;
}

/** From 0 to 1 within the first `dura` seconds. */
const subida = (t: number, dura: number): number => (dura ? aFracao(t / dura) : 1);

const aFracao = (valor: number): number => Math.min(1, Math.max(0, valor));

function juntarTodas(juntas: readonly Faixa[], faixas: readonly Faixa[]): Faixa[] {
  return faixas.map(({ menor, maior }, i) => ({
    menor: Math.min(menor, juntas[i]!.menor),
    maior: Math.max(maior, juntas[i]!.maior),
  }));
}

/** Seconds for which the fade of a cut, the edge of a codec's block and a rounded millisecond blur each edge. */
const BORDA = 0.05;
/** Music gives way within this time, and comes back within the other. */
const DUCKING = { cede: 0.3, volta: 0.8 };

/** A file's tone on one side of the film; `mono` tells that the file has a single channel. */
export type Canal = { lado: 'esquerdo' | 'direito'; mono: boolean };

/** How loud this file's tone may be in the twentieth of a second from `t` on, as parts of its own level. */
export function tomEsperado(filme: FilmeSorteado, caminho: string, t: number, canal: Canal): Faixa {
  const [de, ate] = [t, t + 0.05];
  const fim = duracaoEsperada(filme);
  const haSolo = filme.trilhas.some(({ solo }) => solo);
  const ouvidas = filme.trilhas
    .filter(({ mudo, oculta, solo }) => !mudo && !oculta && (solo || !haSolo))
    .flatMap((pista) =>
      pista.clipes
        .filter((peca) => peca.caminho === caminho && !peca.mudo && !peca.congelar)
        .map((peca) => ({ pista, peca, faixa: faixaDe(filme, { pista, peca, de, ate, canal }) })),
    );
  const tocam = ouvidas.filter(({ faixa }) => faixa.maior > 0);
  const maior = tocam.reduce((soma, { faixa }) => soma + faixa.maior, 0);
  // Two places of one file at a time may cancel each other out.
  const sozinha = tocam.length === 1 || saoUmSo(tocam.map(({ peca }) => peca));
  const menor = sozinha && ate < fim - BORDA ? Math.max(...tocam.map(({ faixa }) => faixa.menor), 0) : 0;
  return { menor, maior };
}

function faixaDe(
  filme: FilmeSorteado,
  { pista, peca, de, ate, canal }: { pista: Pista; peca: Peca; de: number; ate: number; canal: Canal },
): Faixa {
  const [inicio, fim] = [peca.inicio, fimDe(peca)];
  if (ate < inicio - BORDA || de > fim + BORDA) return { menor: 0, maior: 0 };
  const niveis = [de, ate].map((t) => valorDaLinha(pista.envelope, t));
  const volume = (peca.volume ?? 1) * (pista.volume ?? 1) * noLado(pista.pan ?? 0, canal);
  const cede = cedeEm(filme, pista, de, ate);
  const i = pista.clipes.indexOf(peca);
  const [antes, depois] = [pista.clipes[i - 1], pista.clipes[i + 1]];
  const comeca = antes && saoUmSo([antes, peca]) ? Number.NEGATIVE_INFINITY : inicio + BORDA;
  const acaba = depois && saoUmSo([peca, depois]) ? Number.POSITIVE_INFINITY : fim - BORDA;
  // Under a transition one sound gives way to the other.
  const entra = antes?.transicao ? fimDe(antes) + BORDA : comeca;
  const sai = peca.transicao && depois ? depois.inicio - BORDA : acaba;
  const inteira = de >= entra && ate <= sai;
  const fades = [de, ate].map(
    (t) => subida(t - inicio, peca.fadeAudioEntrada ?? 0) * subida(fim - t, peca.fadeAudioSaida ?? 0),
  );
  return {
    menor: inteira ? volume * Math.min(...niveis) * Math.min(...fades) * cede.menor : 0,
    maior: volume * Math.max(...niveis) * Math.max(...fades) * cede.maior,
  };
}

/**
 * One channel goes round in a circle, with half of its power on each side in the middle. Of two, the one on the far side
 * comes over.
 */
function noLado(pan: number, { lado, mono }: Canal): number {
  const aqui = lado === 'direito' ? pan : -pan;
  if (mono) return Math.sin(((aqui + 1) * Math.PI) / 4);
  return aqui > 0 ? 1 + Math.sin((aqui * Math.PI) / 2) : Math.cos((aqui * Math.PI) / 2);
}

/** Neighbours between which nothing was cut out play on as one. */
function saoUmSo(pecas: readonly Peca[]): boolean {
  return pecas.every((peca, i) => {
    const antes = pecas[i - 1];
    return (
      !antes ||
      (antes.caminho === peca.caminho &&
        Math.abs(antes.saida - peca.entrada) < 1e-6 &&
        Math.abs(fimDe(antes) - peca.inicio) < 1e-6 &&
        antes.velocidade === peca.velocidade &&
        antes.mudo === peca.mudo &&
        antes.volume === peca.volume)
    );
  });
}

/** While the voice speaks, all other tracks are lower. */
function cedeEm({ audio, trilhas }: FilmeSorteado, pista: Pista, de: number, ate: number): Faixa {
  if (!audio.ducking || pista.id === audio.duckingTrilha) return { menor: 1, maior: 1 };
  const falas = trilhas.find(({ id }) => id === audio.duckingTrilha)!.clipes;
  const fala = falas.some((peca) => de > peca.inicio + DUCKING.cede && ate < fimDe(peca));
  const calada = falas.every((peca) => ate < peca.inicio || de > fimDe(peca) + DUCKING.volta);
  return { menor: calada ? 1 : 0.05, maior: fala ? 0.6 : 1 };
}

/** Straight between the points of "t:value,t:value", and level outside of them. */
function valorDaLinha(linha: string | undefined, t: number): number {
  const pontos = (linha ?? '0:1').split(',').map((ponto) => ponto.split(':').map(Number));
  const depois = pontos.findIndex(([quando]) => quando! > t);
  if (depois < 0) return pontos.at(-1)![1]!;
  const [[ta, va], [tb, vb]] = [pontos[depois - 1] ?? pontos[0]!, pontos[depois]!];
  return tb === ta ? vb! : va! + ((vb! - va!) * (t - ta!)) / (tb! - ta!);
}
