// How the spoken word comes on: one row for each kind of entrance, which names the images that show the
// word and how they move. What stands later in a list lies above the rest.

import { EB, type EntradaDePalavra, EOC, letrasDe } from '../../../../../comum/legendas.ts';
import { arredondar } from '../../../../../comum/numeros.ts';
import { avanco, breve, centrada, inclinar, type Movimento, vezes } from '../pecas.ts';
import type { Cena, PalavraEmCena } from './cena.ts';
import type { ImagemDePalavra } from './imagens.ts';
import { acesa, comEfeito, type Mover, mostrar, opacidade, type Peca, porJanela, surgir } from './pecas.ts';

type Entrada = (texto: string, cena: Cena) => Peca[];

/** The row of a word that is a single image. */
const sozinha =
  (mover: Mover): Entrada =>
  (texto, cena) => [acesa(texto, cena, mover)];

export const ENTRADAS: Readonly<Record<EntradaDePalavra, Entrada>> = {
  adesivo: sozinha(() => ({
    filtros: [surgir(0.034)],
    escala: vezes(`0.62+0.38*${EB(avanco(0.26))}`),
  })),
  salto: sozinha(() => ({ escala: vezes('1+0.33*exp(-8*t)*cos(16*t)') })),
  virar: sozinha(() => ({
    filtros: [surgir(0.034)],
    escala: { w: 'iw', h: `ih*max(0.04,${EB(avanco(0.2))})` },
  })),
  digitar: sozinha((imagem, { texto, dita, de }, { fps }) => {
    const quantas = letrasDe(texto).length || 1;
    const dura = Math.max(0.12, Math.min(0.9 * dita, 0.045 * quantas));
    const parte = (t: string): string => `floor(${t}/${breve(dura)}*${quantas}+0.001)/${quantas}`;
    return revelar(imagem, dura, parte, { de, fps });
  }),
  preencher: sozinha((imagem, { dita, de }, { fps }) =>
    revelar(imagem, dita, (t) => `${t}/${breve(dita)}`, { de, fps }),
  ),
  tarja: (texto, cena) => [caixaQueDesliza(texto, cena), textoDaCaixa(texto, cena)],
  cascata: (texto, cena) => [vezNaFila(texto, cena), acesa(texto, cena)],
  girar: sozinha((imagem, _, { estilo: { giroMax = 0 } }) => ({
    ...inclinar(imagem, giroMax, `-${giroMax}*(1-${EB(avanco(0.3))})`, surgir(0.034)),
    escala: vezes(`0.80+0.20*${EB(avanco(0.3))}`),
  })),
  queda: sozinha((_, { de }, { A }) => {
    const amassar = 'if(gt(t,0.30),exp(-12*(t-0.30)),0)';
    return {
      dy: `-${Math.round(0.45 * A)}*(1-${EB(avanco(0.3, de))})`,
      escala: { w: `iw*(1+0.18*${amassar})`, h: `ih*(1-0.25*${amassar})` },
    };
  }),
  varrer: sozinha((_, { de }, { L }) => ({
    filtros: [surgir(0.1)],
    dx: `+${Math.round(0.35 * L)}*(1-${EOC(avanco(0.22, de))})`,
  })),
  pulsar: sozinha(() => ({ escala: vezes('1+0.06*sin(2*PI*2.2*t)') })),
  piscar: sozinha(() => ({
    filtros: [opacidade('alpha(X,Y)*if(gt(sin(T*70),-0.2),1,0.25)', 0.28)],
  })),
  cortina: sozinha(({ letras: { A } }) => {
    // From below the letters to above their accents.
    const [baixo, altura] = [Math.round(0.65 * A), Math.round(1.5 * A)];
    return { filtros: [mostrar(`gt(Y,H/2+${baixo}-${altura}*${EOC('T/0.25')})`, 0.25)] };
  }),
  iris: sozinha(({ letras: { L, A } }) => {
    // Out to the outline.
    const raio = Math.round(L / 2 + A / 8);
    return { filtros: [mostrar(`lt(abs(X-W/2),${raio}*${EOC('T/0.25')})`, 0.25)] };
  }),
  gigante: sozinha((imagem, _, { estilo: { giroMax = 0 } }) => {
    const falta = `(1-${EOC(avanco(0.28))})`;
    const inclinada = inclinar(imagem, giroMax, `-${giroMax}*${falta}`, surgir(0.034));
    return { ...inclinada, escala: vezes(`1+1.2*${falta}`) };
  }),
  extrusao: (texto, cena) => [
    sombraQueSai(texto, cena),
    acesa(texto, cena, () => ({ escala: vezes(`0.90+0.10*${EOC(avanco(0.2))}`) })),
  ],
  letras: (texto, cena) => {
    const letras = letrasDe(texto);
    const soltas = letras.length >= 2 && letras.length <= 10 && !DA_DIREITA.test(texto);
    return soltas ? letras.map((letra, i) => umaLetra(letra, i, cena)) : ENTRADAS.adesivo(texto, cena);
  },
  brilho: (texto, cena) => [acesa(texto, cena), feixeDeLuz(texto, cena)],
  carimbar: sozinha((imagem, _, { estilo: { giroMax = 0 } }) => {
    const falta = `(1-${EOC(avanco(0.2))})`;
    return { ...inclinar(imagem, giroMax, `${giroMax}*${falta}`), escala: vezes(`1+0.6*${falta}`) };
  }),
  persiana: sozinha(() => ({ filtros: [mostrar('lt(mod(Y,10),10*T/0.30)', 0.3)] })),
  bolha: sozinha(() => ({ escala: vezes('max(0.02,1-exp(-6*t)*cos(14*t))') })),
  eco: (texto, cena) => [fantasma(texto, cena), acesa(texto, cena)],
};

/** Scripts that run from right to left, some with letters that change beside others: never taken apart. */
const DA_DIREITA = /[\p{Script=Arabic}\p{Script=Hebrew}]/u;

/** Shows the word from its left edge on: `parte` of its letters, and after `dura` seconds all of it. */
function revelar(
  imagem: ImagemDePalavra,
  dura: number,
  parte: (t: string) => string,
  relogio: { de: number; fps: number },
): Movimento {
  const { largura, letras } = imagem;
  const falta = (t: string): string =>
    `if(lt(${t},${breve(dura)}),${letras.x}+${letras.L}*${parte(t)}-${largura},0)`;
  return porJanela(imagem, largura, falta, relogio);
}

/** Grows on the first word and slides on to each of the others, as wide as they are. */
function caixaQueDesliza(texto: string, cena: Cena): Peca {
  const folga = Math.floor(0.22 * cena.medidas.base);
  const margem = { x: folga + 1, y: 0.7 * folga + 1 };
  const crescer = { filtros: [surgir(0.06)], escala: vezes(`0.70+0.30*${EB(avanco(0.22))}`) };
  const deslizar = (palavra: PalavraEmCena, anterior: PalavraEmCena) => {
    const falta = `*(1-${EB(avanco(0.18, palavra.de))})`;
    const maisLarga = anterior.parada.letras.L - palavra.parada.letras.L;
    return {
      dx: `+(${breve(anterior.cx - palavra.cx)})${falta}`,
      dy: `+(${breve(anterior.cy - palavra.cy)})${falta}`,
      // Coming from a very long word, it would overshoot to less than nothing.
      escala: { w: `max(iw/2,iw+(${maisLarga})*(1-${EB(avanco(0.18))}))`, h: 'ih' },
    };
  };
  return {
    pedido: cena.parada(texto, { cor: cena.corAtiva, borda: 0, margem, caixa: cena.estilo.raio ?? 0 }),
    camada: (caixa, palavra) => {
      // About the capitals and not the whole line, or accents would stick out.
      const { A, maiuscula } = caixa.letras;
      const lugar = { ...palavra, cy: palavra.cy - (A - maiuscula) / 2 };
      const movimento = palavra.anterior ? deslizar(palavra, palavra.anterior) : crescer;
      return comEfeito(centrada(lugar, caixa, movimento), caixa, palavra, cena);
    },
  };
}

const textoDaCaixa = (texto: string, cena: Cena): Peca => ({
  pedido: cena.parada(texto, { cor: '#101010', borda: 0 }),
  camada: (imagem, palavra) => centrada(palavra, imagem),
});

/** The word comes in when its turn in the row is there, and waits until it is spoken. */
const vezNaFila = (texto: string, cena: Cena): Peca => ({
  pedido: cena.parada(texto),
  camada: (imagem, palavra) =>
    centrada(palavra, imagem, {
      de: arredondar(cena.inicio + 0.07 * palavra.indice, 3),
      ate: palavra.de,
      filtros: [surgir(0.08)],
      escala: vezes(`0.50+0.50*${EB(avanco(0.3))}`),
    }),
});

/** Pushed out from under the word. With the word's outline, or it would stay hidden behind that. */
const sombraQueSai = (texto: string, cena: Cena): Peca => ({
  pedido: cena.ativa(texto, { cor: '#000000' }),
  camada: (imagem, palavra) => {
    const saida = `+${Math.round(0.1 * cena.medidas.base)}*${EOC(avanco(0.25, palavra.de))}`;
    return centrada(palavra, imagem, { filtros: ['colorchannelmixer=aa=0.85'], dx: saida, dy: saida });
  },
});

/** The letters come one after the other, spread over the width of the whole word. */
const umaLetra = (letra: string, i: number, cena: Cena): Peca => ({
  pedido: cena.ativa(letra),
  camada: (imagem, palavra, todas) => {
    const { escala } = cena.estilo;
    const larguras = todas.map(({ letras }) => letras.L);
    const soma = larguras.reduce((a, b) => a + b) || 1;
    const antes = larguras.slice(0, i).reduce((a, b) => a + b, 0);
    const meio = (antes + imagem.letras.L / 2) / soma - 0.5;
    const lugar = { ...palavra, cx: palavra.cx + palavra.parada.letras.L * escala * meio };
    const camada = centrada(lugar, imagem, {
      de: arredondar(Math.max(palavra.de, Math.min(palavra.de + 0.04 * i, palavra.ate - 0.05)), 3),
      filtros: [surgir(0.034)],
      escala: vezes(`0.30+0.70*${EB(avanco(0.22))}`),
    });
    const inteira = {
      largura: Math.round(palavra.parada.largura * escala),
      altura: Math.round(palavra.parada.altura * escala),
    };
    return comEfeito(camada, inteira, palavra, cena);
  },
});

/** A band of light that crosses the letters in half a second. */
const feixeDeLuz = (texto: string, cena: Cena): Peca => ({
  pedido: cena.ativa(texto, { cor: '#FFFFFF', borda: 0 }),
  camada: (imagem, palavra) => {
    const { x, L } = imagem.letras;
    const banda = Math.round(0.22 * L);
    const esquerda = (t: string): string => `${x - banda}+${L + banda}*min(1,${t}/0.5)`;
    return centrada(palavra, imagem, {
      ate: Math.min(palavra.ate, palavra.de + 0.55),
      ...porJanela(imagem, banda, esquerda, { de: palavra.de, fps: cena.fps }),
    });
  },
});

/** The word once more under itself, growing as it fades. */
const fantasma = (texto: string, cena: Cena): Peca => ({
  pedido: cena.ativa(texto),
  camada: (imagem, palavra) =>
    centrada(palavra, imagem, {
      ate: Math.min(palavra.ate, palavra.de + 0.6),
      filtros: ['colorchannelmixer=aa=0.8', 'fade=t=out:st=0:d=0.6:alpha=1'],
      escala: vezes(`1+1.2*${avanco(0.6)}`),
    }),
});
