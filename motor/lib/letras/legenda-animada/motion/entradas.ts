// How the spoken word comes on in the film: which images show it, and how they move. What stands later in a
// list lies above the rest.

import { correDaDireita } from '../../../../../comum/direcao.ts';
import {
  ATRASO_DA_LETRA,
  ATRASO_NA_FILA,
  DURA_O_FANTASMA,
  ENTRADA_DA_LETRA,
  ENTRADA_NA_FILA,
  ENTRADAS_DE_PALAVRA,
  type Entrada,
  type EntradaDePalavra,
  entradaDe,
  FANTASMA,
  letrasDe,
  TARJA,
  tempoDeDigitar,
} from '../../../../../comum/legendas.ts';
import { arredondar } from '../../../../../comum/numeros.ts';
import { curto } from '../../../programas/grafo.ts';
import { escrever } from '../../sfx-legenda.ts';
import { breve, centrada, inclinar, type Movimento, type Tamanho, vezes } from '../pecas.ts';
import type { Cena, PalavraEmCena } from './cena.ts';
import type { ImagemDePalavra } from './imagens.ts';
import { acesa, comEfeito, type Mover, mostrar, opacidade, type Peca, porJanela, surgir } from './pecas.ts';

type Fazer = (texto: string, cena: Cena) => Peca[];

/** The pieces of a word, which for most entrances is a single image. */
export function pecasDaEntrada(doEstilo: EntradaDePalavra, texto: string, cena: Cena): Peca[] {
  const entrada = entradaDe(doEstilo, texto);
  const fazer = COM_MAIS_PECAS[entrada];
  if (fazer) return fazer(texto, cena);
  return [
    acesa(texto, cena, (imagem, palavra) => ({
      ...entrar(ENTRADAS_DE_PALAVRA[entrada], imagem, palavra, cena),
      ...REVELADAS[entrada]?.(imagem, palavra, cena),
    })),
  ];
}

/** The image moved by the formulas that the stage reads too. Its own filters have a clock of their own. */
function entrar(
  { escala = '1', sx, sy, giro, dx, dy, surge }: Entrada,
  imagem: Tamanho,
  { de }: { de: number },
  { L, A, estilo: { giroMax = 0 } }: Cena,
): Movimento {
  const naImagem = (texto: string): string => escrever(texto, { U: 't', G: curto(giroMax) });
  const noFilme = (texto: string): string =>
    `+(${escrever(texto, { U: `max(0,(t-${breve(de)}))`, L: curto(L), A: curto(A) })})`;
  const aoLongo = (lado: string | undefined): string => naImagem(lado ? `(${escala})*(${lado})` : escala);
  const filtros = surge ? [surgir(surge)] : [];
  return {
    ...(giro ? inclinar(imagem, giroMax, naImagem(giro), ...filtros) : { filtros }),
    ...((escala !== '1' || sx || sy) && { escala: { w: `iw*(${aoLongo(sx)})`, h: `ih*(${aoLongo(sy)})` } }),
    ...(dx && { dx: noFilme(dx) }),
    ...(dy && { dy: noFilme(dy) }),
  };
}

/** Of the words that are uncovered bit by bit, the filters that do so. */
const REVELADAS: Partial<Record<EntradaDePalavra, Mover>> = {
  digitar: (imagem, { texto, dita, de }, { fps }) => {
    const quantas = letrasDe(texto).length || 1;
    return revelar(imagem, texto, 'digitar', { D: tempoDeDigitar(quantas, dita), N: quantas }, { de, fps });
  },
  preencher: (imagem, { texto, dita, de }, { fps }) =>
    revelar(imagem, texto, 'preencher', { D: dita, N: 1 }, { de, fps }),
  piscar: () => ({
    filtros: [opacidade(`alpha(X,Y)*${escrever(ENTRADAS_DE_PALAVRA.piscar.opacidade!, { U: 'T' })}`, 0.28)],
  }),
  cortina: ({ letras: { A } }) => {
    // From below the letters to above their accents.
    const [baixo, altura] = [Math.round(0.65 * A), Math.round(1.5 * A)];
    return { filtros: [mostrar(`gt(Y,H/2+${baixo}-${altura}*${parteEm('cortina')})`, 0.25)] };
  },
  iris: ({ letras: { L, A } }) => {
    // Out to the outline.
    const raio = Math.round(L / 2 + A / 8);
    return { filtros: [mostrar(`lt(abs(X-W/2),${raio}*${parteEm('iris')})`, 0.25)] };
  },
  persiana: () => ({ filtros: [mostrar(`lt(mod(Y,10),10*${parteEm('persiana')})`, 0.3)] }),
};

const COM_MAIS_PECAS: Partial<Record<EntradaDePalavra, Fazer>> = {
  tarja: (texto, cena) => [caixaQueDesliza(texto, cena), textoDaCaixa(texto, cena)],
  cascata: (texto, cena) => [vezNaFila(texto, cena), acesa(texto, cena)],
  extrusao: (texto, cena) => [
    sombraQueSai(texto, cena),
    acesa(texto, cena, (imagem, palavra) => entrar(ENTRADAS_DE_PALAVRA.extrusao, imagem, palavra, cena)),
  ],
  letras: (texto, cena) => letrasDe(texto).map((letra, i) => umaLetra(letra, i, cena)),
  brilho: (texto, cena) => [acesa(texto, cena), feixeDeLuz(texto, cena)],
  eco: (texto, cena) => [fantasma(texto, cena), acesa(texto, cena)],
};

/** How much of the word has come, on the clock of the filter that works on pixels. */
const parteEm = (entrada: EntradaDePalavra, valores: Readonly<Record<string, string>> = { U: 'T' }): string =>
  `(${escrever(ENTRADAS_DE_PALAVRA[entrada].parte ?? '1', valores)})`;

/** Shows the word from its first letter on, and after D seconds all of it. */
function revelar(
  imagem: ImagemDePalavra,
  texto: string,
  entrada: EntradaDePalavra,
  { D, N }: { D: number; N: number },
  relogio: { de: number; fps: number },
): Movimento {
  const { largura, letras } = imagem;
  const parte = (t: string): string => parteEm(entrada, { U: t, D: breve(D), N: `${N}` });
  const borda = correDaDireita(texto)
    ? (t: string) => `${letras.x}+${letras.L}*(1-${parte(t)})`
    : (t: string) => `${letras.x}+${letras.L}*${parte(t)}-${largura}`;
  const falta = (t: string): string => `if(lt(${t},${breve(D)}),${borda(t)},0)`;
  return porJanela(imagem, largura, falta, relogio);
}

/** Grows on the first word and slides on to each of the others, as wide as they are. */
function caixaQueDesliza(texto: string, cena: Cena): Peca {
  const folga = Math.floor(0.22 * cena.medidas.base);
  const margem = { x: folga + 1, y: 0.7 * folga + 1 };
  const crescer = { filtros: [surgir(0.06)], escala: vezes(escrever(TARJA.cresce, { U: 't' })) };
  const deslizar = (palavra: PalavraEmCena, anterior: PalavraEmCena) => {
    const falta = `*(${escrever(TARJA.falta, { U: `(t-${breve(palavra.de)})` })})`;
    const maisLarga = anterior.parada.letras.L - palavra.parada.letras.L;
    return {
      dx: `+(${breve(anterior.cx - palavra.cx)})${falta}`,
      dy: `+(${breve(anterior.cy - palavra.cy)})${falta}`,
      // Coming from a very long word, it would overshoot to less than nothing.
      escala: { w: `max(iw/2,iw+(${maisLarga})*(${escrever(TARJA.falta, { U: 't' })}))`, h: 'ih' },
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
      de: arredondar(cena.inicio + ATRASO_NA_FILA * palavra.indice, 3),
      ate: palavra.de,
      ...entrar(ENTRADA_NA_FILA, imagem, palavra, cena),
    }),
});

/** Pushed out from under the word. With the word's outline, or it would stay hidden behind that. */
const sombraQueSai = (texto: string, cena: Cena): Peca => ({
  pedido: cena.ativa(texto, { cor: '#000000' }),
  camada: (imagem, palavra) => {
    const valores = { U: `(t-${breve(palavra.de)})`, S: curto(cena.medidas.base) };
    const saida = `+${escrever(ENTRADAS_DE_PALAVRA.extrusao.sombra!, valores)}`;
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
      de: arredondar(Math.max(palavra.de, Math.min(palavra.de + ATRASO_DA_LETRA * i, palavra.ate - 0.05)), 3),
      ...entrar(ENTRADA_DA_LETRA, imagem, palavra, cena),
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
    const esquerda = (t: string): string => `${x - banda}+${L + banda}*${parteEm('brilho', { U: t })}`;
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
      ate: Math.min(palavra.ate, palavra.de + DURA_O_FANTASMA),
      ...entrar(FANTASMA, imagem, palavra, cena),
      filtros: ['colorchannelmixer=aa=0.8', `fade=t=out:st=0:d=${DURA_O_FANTASMA}:alpha=1`],
    }),
});
