// What stands between the project and the main run: its files are opened and checked, and whatever can't
// live inside one filter graph is made beforehand.

import { basename, resolve } from 'node:path';
import type { Ressalva } from '../../comum/api.ts';
import { tempoParado } from '../../comum/projeto/duracao.ts';
import type { Projeto } from '../../comum/projeto/tipos.ts';
import { paraQuadro } from '../../comum/quadro-das-chaves.ts';
import { aproximacao } from '../lib/clipe/filtros.ts';
import { recorteAtivo } from '../lib/clipe/recorte.ts';
import { RE_IMAGEM } from '../lib/programas/codecs.ts';
import { coresDaFoto } from '../lib/programas/cores-da-foto.ts';
import { aosPoucos } from '../lib/sistema/aos-poucos.ts';
import type { Lixo } from '../lib/sistema/lixo.ts';
import { examinarFontes } from './entradas/examinar.ts';
import type { Fonte } from './entradas/fontes.ts';
import { acharFuros } from './entradas/furos.ts';
import { instanteNaMascara, porNaGrade } from './entradas/grade.ts';
import { ampliarFonte, ampliavel } from './entradas/neural.ts';
import { comoClipe, comoFoto, parar } from './entradas/parado.ts';
import { exigirReversoCurto, inverter, invertida, isolar } from './entradas/reverso.ts';
import { segundosQueFaltam } from './entradas/trecho.ts';
import { medirVozes } from './entradas/voz.ts';

export { disporEntradas } from './entradas/dispor.ts';
export { abrirFontes, type Fonte, sumirNoFim } from './entradas/fontes.ts';
export { anunciarUpscale, cercaDe, type Estimativa } from './entradas/neural.ts';
export { limiteReverso } from './entradas/reverso.ts';

export type ContextoDePreparo = {
  L: number;
  A: number;
  fps: number;
  /** Pixel format of the graph. */
  pix: string;
  lixo: Lixo;
  aviso: (linha: string) => void;
  ressalvar?: (ressalva: Ressalva) => void;
  signal?: AbortSignal | undefined;
};

/** Makes stills, reversals and upscales, and points the clips to them. */
export async function prepararFontes(
  fontes: readonly Fonte[],
  projeto: Projeto,
  ctx: ContextoDePreparo,
): Promise<void> {
  const { L, A, fps, pix, aviso } = ctx;
  const visiveis = fontes.filter(({ trilha }) => !trilha.oculta);
  for (const fonte of visiveis) acharMascara(fonte, aviso);
  await acharFuros(visiveis);
  const moldura = { proporcao: L / A, encaixe: projeto.encaixe };
  for (const { clipe, info } of visiveis)
    Object.assign(clipe, paraQuadro(clipe, { ...moldura, imagem: info }));
  await examinarFontes(visiveis, ctx);
  await medirVozes(visiveis, ctx);
  const invertidas = visiveis.filter(invertida);
  for (const fonte of invertidas) exigirReversoCurto(fonte, fps, pix);
  await aosPoucos(visiveis, 8, (fonte) => porNaGrade(fonte, fps));

  // One at a time: each may fill the memory that there is for it.
  for (const fonte of invertidas) await inverter(fonte, ctx);
  // The upscaler has no alpha plane: a logo would come back as a box.
  const ampliaveis = visiveis.filter((fonte) => ampliavel(fonte) && !fonte.info.furos);
  for (const fonte of projeto.neural ? ampliaveis : []) {
    const inicio = Date.now();
    // The upscaler reads its piece by a plain seek, and to the file's end.
    if (fonte.busca || segundosQueFaltam(fonte)) await isolar(fonte, ctx);
    const quadros = await ampliarFonte(fonte, projeto.neural ?? '', projeto, ctx);
    const segundos = Math.round((Date.now() - inicio) / 1000);
    aviso(`     ${fonte.numero + 1}/${fontes.length} · ${quadros} quadros em ${segundos}s`);
  }
  await aosPoucos(visiveis, 4, (fonte) => pararFonte(fonte, ctx));
}

function acharMascara(fonte: Fonte, aviso: (linha: string) => void): void {
  const { clipe, trilha } = fonte;
  if (trilha.tipo !== 'video' || !clipe.recorte?.mascara) return;
  if (recorteAtivo(clipe)) {
    fonte.mascara = { tipo: 'arquivo', caminho: resolve(clipe.recorte.mascara) };
    return;
  }
  aviso(
    `  ⚠ a máscara de recorte de "${basename(clipe.caminho)}" não está neste computador — o clipe sai com o ` +
      'fundo. Refaça o recorte (clipe ▸ Recorte) para tirar o fundo.',
  );
  // With its background the picture has an edge, at which the camera stops.
  clipe.recorte = null;
}

/** Frozen clips, photos, and masks that are images or belong to one of them. */
async function pararFonte(fonte: Fonte, { L, A, fps, lixo, signal }: ContextoDePreparo): Promise<void> {
  const { clipe, trilha, numero, de, info, leitura, mascara } = fonte;
  const parado = tempoParado(clipe) > 0;
  if (parado) fonte.info = { ...info, fps, temAudio: false };
  if (trilha.tipo !== 'video') return;
  const instante = RE_IMAGEM.test(clipe.caminho) ? null : de;
  if (parado && leitura.tipo === 'arquivo') {
    const foto = RE_IMAGEM.test(leitura.caminho);
    const arquivo = await lixo.temporario(`qb-freeze-${numero}`, '.yuv');
    const cores = foto ? await coresDaFoto(leitura.caminho) : [];
    const aumento = aproximacao(clipe, [L, A], fonte.duracao);
    const matriz = (!foto && info.matriz) || 'bt709';
    const quadro = await parar(leitura.caminho, {
      busca: fonte.busca,
      origemDoTempo: fonte.origem,
      arquivo,
      instante,
      signal,
      filtros: foto ? comoFoto(L * aumento, A * aumento, info, cores) : comoClipe(info),
      matriz,
      furos: info.furos,
    });
    const { largura, altura } = info.anamorfica ? info : quadro;
    fonte.leitura = { tipo: 'parada', quadro };
    fonte.busca = null;
    fonte.info = { ...fonte.info, largura, altura, matriz, faixaCheia: false };
  }
  if (mascara?.tipo === 'arquivo' && (parado || RE_IMAGEM.test(mascara.caminho))) {
    const arquivo = await lixo.temporario(`qb-freeze-m-${numero}`, '.yuv');
    const foto = instante === null || RE_IMAGEM.test(mascara.caminho);
    const daMascara = foto ? null : await instanteNaMascara(fonte, mascara.caminho);
    const pedido = { arquivo, instante: daMascara, filtros: ['format=gray'], signal };
    fonte.mascara = { tipo: 'parada', quadro: await parar(mascara.caminho, pedido) };
  }
}
