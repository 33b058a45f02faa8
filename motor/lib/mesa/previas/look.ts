// Looks: colour filters and LUTs, wiped over the picture that they change. That is the clip which the
// person is working on, or a test picture.

import { stat } from 'node:fs/promises';
import { arredondar, numero } from '../../../../comum/numeros.ts';
import { bloco } from '../../clipe/cor.ts';
import { FILTROS_COR } from '../../clipe/filtros.ts';
import { type ArquivoDeLut, listar, resolver } from '../../clipe/luts.ts';
import { CONVERSAO_EXATA, linha } from '../../programas/grafo.ts';
import { quadroEm } from '../../programas/leitura-de-cor.ts';
import { cenaDeProva } from './cenas.ts';
import { type Construcao, type Desenho, parado, pixels, QUADROS, type Tamanho } from './desenho.ts';
import { exigirFfmpeg } from './ffmpeg.ts';
import { FalhaDePrevia, type Galeria, type Item, type OpcoesDePrevia, tamanhoDoCartao } from './galeria.ts';

export const GALERIA_DE_LOOKS: Galeria = {
  nome: 'look',
  async itens() {
    const luts = (await listar()).map((lut): [string, Item] => [lut.id, deLut(lut.id, lut)]);
    return new Map([...DE_FILTROS, ...luts]);
  },
  async item(id) {
    const filtro = DE_FILTROS.get(id);
    if (filtro || !id.startsWith('lut:')) return filtro ?? null;
    const lut = await resolver(id);
    return lut && deLut(id, lut);
  },
};

type Look = {
  /** A chain of filters; null leaves the picture as it is. */
  f: string | null;
  extra: (Versao & { lut: string; hald: boolean }) | null;
};

/** The frame of a clip; `t` in seconds of its file. */
type Quadro = Versao & { f: string; t: number };

/** Tells a file from what it is after the next change. */
type Versao = { tam: number; mt: number };

const DE_FILTROS: ReadonlyMap<string, Item> = new Map(
  Object.entries(FILTROS_COR).map(([id, { f }]) => [id, (opcoes) => vestir({ f, extra: null }, opcoes)]),
);

function deLut(id: string, { caminho, hald }: ArquivoDeLut): Item {
  return async (opcoes) => {
    const versao = await versaoDe(caminho);
    if (!versao) throw new FalhaDePrevia('ID_INEXISTENTE', `o arquivo do look "${id}" sumiu: ${caminho}`);
    return vestir({ f: null, extra: { lut: caminho, hald, ...versao } }, opcoes);
  };
}

async function vestir(look: Look, { f, t, vertical }: OpcoesDePrevia): Promise<Desenho> {
  const quadro = f ? await acharQuadro(f, t) : null;
  const tamanho = tamanhoDoCartao(vertical);
  return { def: { ...look, quadro }, tamanho, construir: () => construirLook(look, quadro, tamanho) };
}

async function acharQuadro(f: string, t: unknown): Promise<Quadro> {
  const versao = await versaoDe(f);
  if (!versao) throw new FalhaDePrevia('FONTE_INEXISTENTE', `o arquivo do clipe não existe: ${f}`);
  return { f, t: Math.max(0, arredondar(numero(t), 1)), ...versao };
}

async function versaoDe(arquivo: string): Promise<Versao | null> {
  const dados = await stat(arquivo).catch(() => null);
  if (dados && !dados.isFile()) throw new FalhaDePrevia('FONTE_INEXISTENTE', `não é um arquivo: ${arquivo}`);
  return dados && { tam: dados.size, mt: Math.round(dados.mtimeMs) };
}

/** How strongly the page applies a LUT. */
const FORCA = 0.85;

async function construirLook(
  { f, extra }: Look,
  quadro: Quadro | null,
  tamanho: Tamanho,
): Promise<Construcao> {
  const entradas = quadro ? [pixels('yuv420p', tamanho)] : [];
  const novaEntrada = (args: string[]): number => entradas.push(args) - 1;
  const origem = quadro ? [parado(QUADROS)] : cenaDeProva(tamanho, QUADROS);
  const graduar = extra
    ? await bloco(
        { lut: extra.lut, lutForca: FORCA },
        { entrada: 'copia', saida: 'look', id: 0, novaEntrada },
      )
    : [linha(['copia'], [f ?? 'null'], ['look'])];
  return {
    partes: [
      linha(quadro ? ['0:v'] : [], [...origem, 'split=2'], ['antes', 'copia']),
      ...graduar,
      linha(['look'], ['format=yuv420p'], ['depois']),
      linha(['antes', 'depois'], ['xfade=transition=wiperight:duration=0.5:offset=0.25'], ['fim']),
    ],
    entradas: entradas.flat(),
    ...(quadro && { input: await tirarQuadro(quadro, tamanho) }),
  };
}

let ultimo: { chave: string; imagem: Promise<Uint8Array> } | undefined;

/** A gallery asks for all its looks over one frame, and finding that in a large film takes longest. */
function tirarQuadro(quadro: Quadro, tamanho: Tamanho): Promise<Uint8Array> {
  const chave = JSON.stringify([quadro, tamanho]);
  if (ultimo?.chave === chave) return ultimo.imagem;
  const imagem = decodificar(quadro, tamanho);
  ultimo = { chave, imagem };
  imagem.catch(() => {
    if (ultimo?.imagem === imagem) ultimo = undefined;
  });
  return imagem;
}

async function decodificar({ f, t }: Quadro, [l, a]: Tamanho): Promise<Uint8Array> {
  // Of a file that breaks off before `t`, the first frame shows the colours too.
  for (const segundo of [t, 0]) {
    const { entrada, leitura } = await quadroEm(f, segundo);
    const filtros = [
      ...leitura,
      // Fills the card: a vertical clip between black bars would be too narrow to judge its colours.
      `scale=${l}:${a}:force_original_aspect_ratio=increase:${CONVERSAO_EXATA}:out_color_matrix=bt709:out_range=tv`,
      `crop=${l}:${a}`,
      'format=yuv420p',
    ];
    const quadro = ['-map', '0:v:0', '-frames:v', '1', '-vf', filtros.join(','), '-f', 'rawvideo', '-'];
    const imagem = await exigirFfmpeg(['-v', 'error', ...entrada, ...quadro]);
    if (imagem.length) return imagem;
  }
  throw new Error(`não há nenhuma imagem em ${f}`);
}
