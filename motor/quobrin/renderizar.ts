// Turns a project into one finished film, the only way in which this program makes one.

import { stat } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, dirname } from 'node:path';
import { chave } from '../../comum/a-traduzir.ts';
import type { Ressalva } from '../../comum/api.ts';
import { codigoDoErro } from '../../comum/erros.ts';
import { textoEmLinhas } from '../../comum/legendas.ts';
import { arredondar } from '../../comum/numeros.ts';
import type { Projeto } from '../../comum/projeto/tipos.ts';
import { preencher } from '../../comum/texto.ts';
import { anexar } from '../lib/filme/cartela-final.ts';
import {
  caminhoDeSaida,
  exigirEspaco,
  exigirEspacoTemporario,
  exigirOutroArquivo,
  exigirPasta,
  ficouProvisorio,
} from '../lib/filme/destino.ts';
import { type ContextoDeMontagem, type Entradas, montar } from '../lib/filme/montagem.ts';
import { reservarSaida } from '../lib/filme/reserva.ts';
import { afastarNoFormato, textosSobrepostos } from '../lib/letras/lugares.ts';
import { gerar } from '../lib/letras/texto.ts';
import { SAIDA } from '../lib/programas/codecs.ts';
import { decimais } from '../lib/programas/grafo.ts';
import { type InfoDeMidia, sondar } from '../lib/programas/sonda.ts';
import { aosPoucos } from '../lib/sistema/aos-poucos.ts';
import { existe } from '../lib/sistema/existe.ts';
import { type Lixo, novoLixo, varrerRestos } from '../lib/sistema/lixo.ts';
import { rodarAuxiliar } from './entradas/auxiliar.ts';
import {
  abrirFontes,
  anunciarUpscale,
  disporEntradas,
  type Estimativa,
  prepararFontes,
  sumirNoFim,
} from './entradas.ts';
import {
  type Andamento,
  type Aviso,
  anotarTextos,
  apresentar,
  avisarInterpolacao,
  contar,
} from './renderizar/anuncios.ts';
import { codificar } from './renderizar/codificar.ts';
import { type Encomenda, lerPedido, type PedidoDeSaida } from './renderizar/encomenda.ts';
import { bytesDosSons } from './renderizar/lotes.ts';
import { prepararSom } from './renderizar/som.ts';

export type { Estimativa };

export type OpcoesDeRender = PedidoDeSaida & {
  /** Wins over the project's own. */
  saida?: string | undefined;
  /** A file that has the film's name by the end stays, and the film takes the next free one. */
  preservar?: boolean | undefined;
  /** Gets every progress and warning line; they go to standard output otherwise. */
  aviso?: Aviso | undefined;
  cartelaFinal?: boolean | undefined;
  /** Tells which texts are written over each other: nobody has seen the film in this format. */
  conferirTextos?: boolean | undefined;
  /** Milliseconds without any progress after which ffmpeg is ended; ten minutes by default. */
  timeout?: number | undefined;
  /** Ends the render and removes all it has written. */
  signal?: AbortSignal | undefined;
};

export type Render = {
  /** What was written, with the extension of its format. */
  saida: string;
  /** How long encoding took. */
  segundos: number;
  /** Bytes. */
  tamanho: number;
  /** Seconds of film. */
  duracao: number;
  ressalvas: Ressalva[];
};

const PROVISORIO = chave(
  'o vídeo está pronto, mas não pôde receber o nome dele: outro programa está com o arquivo aberto. Ele ficou em "{pasta}" como "{arquivo}", e pode ser usado e renomeado.',
);

/** Only tells what the neural upscale would cost. */
export function renderizar(
  pedido: unknown,
  opcoes: OpcoesDeRender & { soEstimar: true },
): Promise<Estimativa>;
/** `pedido` is a project, complete or not, and stays as it is. */
export function renderizar(pedido: unknown, opcoes?: OpcoesDeRender): Promise<Render>;
export async function renderizar(
  pedido: unknown,
  opcoes: OpcoesDeRender & { soEstimar?: true } = {},
): Promise<Render | Estimativa> {
  const lixo = novoLixo();
  try {
    return await produzir(pedido, opcoes, lixo);
  } catch (erro) {
    // The failure of a program that was ended with the render is not the reason.
    opcoes.signal?.throwIfAborted();
    if (codigoDoErro(erro) === 'ENOSPC')
      throw new Error(
        `não há espaço em disco para os arquivos temporários em "${tmpdir()}". Libere espaço e tente de novo. ` +
          'Nada foi gerado.',
      );
    throw erro;
  } finally {
    await lixo.esvaziar();
  }
}

async function produzir(
  pedido: unknown,
  opcoes: OpcoesDeRender & { soEstimar?: true },
  lixo: Lixo,
): Promise<Render | Estimativa> {
  const { soEstimar, signal, aviso = console.log } = opcoes;
  const encomenda = await lerPedido(pedido, opcoes, aviso);
  const { projeto, L, A, perfil, pix, video } = encomenda;
  if (soEstimar && !projeto.neural) return { estimativaSegundos: null, quadros: 0 };
  const arquivos = await exigirClipes(projeto);
  const saida = caminhoDeSaida(opcoes.saida || projeto.saida || `quobrin-${projeto.resolucao}`, video.ext);
  if (!soEstimar) await exigirOutroArquivo(saida, projeto);

  await varrerRestos();
  const medidas = new Map(await aosPoucos(arquivos, 8, async (arquivo) => [arquivo, await sondar(arquivo)]));
  const medir = async (arquivo: string): Promise<InfoDeMidia> => medidas.get(arquivo) ?? sondar(arquivo);
  const duracaoDe = async (arquivo: string): Promise<number> => (await medir(arquivo)).duracao;
  if (opcoes.cartelaFinal && !soEstimar) await anexar(projeto, { L, A, lixo, signal, duracaoDe });
  await sumirNoFim(projeto, medir);
  apresentar(encomenda, aviso);

  const quadro = { L, A, fps: projeto.fps, aviso };
  const fontes = await abrirFontes(projeto, medir, aviso);
  const estimativa = projeto.neural ? anunciarUpscale(projeto.neural, fontes, quadro) : null;
  if (soEstimar && estimativa) return estimativa;
  await exigirPasta(saida);
  // What appears under this name only while the film is made is somebody else's work.
  const preservar = opcoes.preservar || !(await existe(saida));
  await reservarSaida(saida, lixo);
  const ressalvas: Ressalva[] = [];
  const ressalvar = (ressalva: Ressalva): void => void ressalvas.push(ressalva);
  await prepararFontes(fontes, projeto, { ...quadro, pix, lixo, signal, ressalvar });

  await afastarNoFormato(projeto);
  const entradas = disporEntradas(fontes, projeto.fps);
  const montagem = await montar(projeto, contextoDe(encomenda, entradas, { lixo, aviso, signal }));
  const { duracaoTotal: duracao, rotuloVideo, canos, lotesDeSom } = montagem;
  const sobrepostos = opcoes.conferirTextos && (await textosSobrepostos(projeto));
  if (sobrepostos) {
    aviso(`  ⚠️  ${preencher(sobrepostos.frase, sobrepostos.valores)}`);
    ressalvar(sobrepostos);
  }
  contar(projeto, aviso);
  avisarInterpolacao(montagem, encomenda, fontes, aviso);
  await exigirEspaco(saida, perfil, duracao);
  await exigirEspacoTemporario(bytesDosSons(lotesDeSom));
  const som = await prepararSom(montagem, encomenda, { lixo, aviso, signal });

  aviso(`\n  render: ${decimais(duracao, 1)}s · ${SAIDA[perfil].nome}\n`);
  const inicio = performance.now();
  const pronta = await codificar(
    { entradas: montagem.entradas, canos, rotuloVideo, ...som, video: video.args, duracao, saida },
    { lixo, contexto: `${L}×${A} ${perfil}`, timeout: opcoes.timeout, preservar, signal },
  );
  const segundos = arredondar((performance.now() - inicio) / 1000, 1);
  if (ficouProvisorio(pronta, saida)) {
    const valores = { arquivo: basename(pronta), pasta: dirname(pronta) };
    aviso(`  ⚠️  ${preencher(PROVISORIO, valores)}`);
    ressalvar({ frase: PROVISORIO, valores });
  } else if (pronta !== saida) {
    const motivo = preservar
      ? 'já existe e foi mantido'
      : 'não pôde ser substituído: está aberto em outro programa ou é uma pasta';
    aviso(`  ⚠️  "${saida}" ${motivo}`);
  }
  return { saida: pronta, segundos, tamanho: (await stat(pronta)).size, duracao, ressalvas };
}

/** Gives the files that the clips are cut from. */
async function exigirClipes({ trilhas }: Projeto): Promise<string[]> {
  const arquivos = [...new Set(trilhas.flatMap(({ clipes }) => clipes.map(({ caminho }) => caminho)))];
  if (!arquivos.length) throw new Error('o projeto não tem clipes');
  const achados = await Promise.all(arquivos.map(existe));
  const faltam = arquivos.filter((_, i) => !achados[i]);
  if (faltam.length) throw new Error(faltam.map((falta) => `não achei: ${falta}`).join('\n'));
  return arquivos;
}

function contextoDe(
  { projeto, L, A, pix, video }: Encomenda,
  entradas: Entradas,
  { lixo, aviso, signal }: Andamento,
): ContextoDeMontagem {
  const { fps, fundoTransparente } = projeto;
  const { semAudio, tags709 } = video;
  return {
    ...entradas,
    L,
    A,
    fps,
    pix,
    fundoTransparente,
    tags709,
    semAudio,
    aviso,
    temporario: lixo.temporario,
    executar: (args, segundos) => rodarAuxiliar(args, segundos, signal),
    aoDesenhar: anotarTextos,
    textoPng: (cartela) => gerar(textoEmLinhas(cartela), L, A, cartela),
  };
}
