// A project as a draft of CapCut, in memory: what its files say, where they go, and what gets lost.

import { existsSync } from 'node:fs';
import { basename, isAbsolute, join, resolve } from 'node:path';
import { RESOLUCOES, type Tamanho, tamanhoDoQuadro } from '../../comum/formatos.ts';
import { arredondar, numero } from '../../comum/numeros.ts';
import { escrito } from '../../comum/registro.ts';
import { type Cartela, type Clipe, normalizar, type Projeto, type Trilha } from '../lib/filme/projeto.ts';
import { RE_IMAGEM } from '../lib/programas/codecs.ts';
import { type InfoDeMidia, sondar } from '../lib/programas/sonda.ts';
import { aosPoucos } from '../lib/sistema/aos-poucos.ts';
import {
  type Draft,
  draftInfo,
  draftMetaInfo,
  type Materiais,
  type Meta,
  type TrilhaDoDraft,
  trilhaDoDraft,
} from './arquivos.ts';
import { criarUid } from './ids.ts';
import { materialDeAudio, materialDeVideo, materialTexto } from './materiais.ts';
import { nomeSeguro, raizCapcut } from './pasta.ts';
import { camadasDe, clipesDe } from './pecas.ts';
import { clipBase, segmentoBase, segmentoDeTexto } from './segmento.ts';
import { simplificacoes } from './simplificado.ts';
import { lugar, micros, type Tempos, temposDe } from './tempos.ts';

export type Opcoes = {
  /** Empty: the project's own. */
  nome?: string;
  /** The folder that holds the drafts. */
  raiz?: string;
  /** Milliseconds since the epoch: the draft's creation. */
  agora?: number;
};

export type Rascunho = {
  draft: Draft;
  meta: Meta;
  pasta: string;
  /** What the draft leaves out, for the person. */
  simplificado: string[];
};

/** Writes nothing. Throws a sentence for a project without clips and for a file that can't be used. */
export async function gerar(bruto: unknown, opcoes: Opcoes = {}): Promise<Rascunho> {
  const { agora = Date.now() } = opcoes;
  const projeto = normalizar(bruto);
  const nome = nomeSeguro(opcoes.nome || projeto.nome);
  const raiz = absoluto(opcoes.raiz || raizCapcut());
  const pasta = join(raiz, nome);

  const infos = await sondarClipes(clipesDe(projeto));
  const faixas = projeto.trilhas
    .filter((trilha) => trilha.tipo !== 'texto' && trilha.clipes.length)
    .map((trilha) => ({ trilha, tomadas: tomadasDe(trilha, infos) }));
  for (const { tomadas } of faixas) tomadas.forEach(exigirLugar);
  const legendas = projeto.trilhas.flatMap((trilha) =>
    camadasDe(trilha).map((cartelas) => ({ trilha, cartelas })),
  );

  // The ids depend on the order in which they are drawn: the same project must give the same ones.
  const uid = criarUid(JSON.stringify({ nome, p: projeto }));
  const materiais: Materiais = { videos: [], texts: [], audios: [] };
  const tracks = [
    ...faixas.map(({ trilha, tomadas }) => trilhaDeMidia(trilha, tomadas, materiais, uid)),
    ...legendas.map(({ trilha, cartelas }) => trilhaDeTexto(trilha, cartelas, materiais, uid)),
  ];
  const draft = draftInfo({
    id: uid(),
    duration: fimDe(tracks),
    agora,
    fps: projeto.fps,
    tamanho: tamanhoDaTela(projeto),
    tracks,
    materiais,
  });
  return {
    draft,
    meta: draftMetaInfo(draft, { raiz, nome, pasta }, agora),
    pasta,
    simplificado: simplificacoes(
      projeto,
      faixas.flatMap(({ tomadas }) => tomadas),
      legendas.flatMap(({ cartelas }) => cartelas),
    ),
  };
}

/** CapCut looks for files from its own folder, not from the one in which we were started. */
function absoluto(caminho: string): string {
  return isAbsolute(caminho) ? caminho : resolve(caminho);
}

/** By path; refuses before any work what isn't there. */
async function sondarClipes(clipes: readonly Clipe[]): Promise<Map<string, InfoDeMidia>> {
  if (!clipes.length)
    throw new Error('o projeto não tem clipes — nada para exportar ao CapCut. Importe ao menos um vídeo.');
  const caminhos = [...new Set(clipes.map(({ caminho }) => caminho))];
  const ausente = caminhos.find((caminho) => !existsSync(caminho));
  if (ausente !== undefined) throw new Error(`não achei o arquivo do clipe: ${ausente}`);
  const infos = await aosPoucos(caminhos, 4, async (caminho) => {
    const info = await sondar(caminho);
    if (info.duracao > 0 || RE_IMAGEM.test(caminho)) return [caminho, info] as const;
    throw new Error(`não consegui medir a duração de ${caminho}`);
  });
  return new Map(infos);
}

type Tomada = Tempos & { clipe: Clipe; trilha: Trilha; info: InfoDeMidia; proximo: Clipe | undefined };

function tomadasDe(trilha: Trilha, infos: ReadonlyMap<string, InfoDeMidia>): Tomada[] {
  return trilha.clipes.map((clipe, i) => {
    const info = infos.get(clipe.caminho)!;
    const proximo = trilha.clipes[i + 1];
    return { ...temposDe(clipe, info.duracao, proximo), clipe, trilha, info, proximo };
  });
}

/** A clip that begins when the next one does can't give way to it. */
function exigirLugar({ clipe, proximo, trilha, encurtado, dura }: Tomada): void {
  if (!proximo || !encurtado || proximo.inicio - clipe.inicio > dura - 1e-6) return;
  const [nome, outro] = [clipe, proximo].map(
    ({ caminho, inicio }) => `"${basename(caminho)}" (${arredondar(inicio, 2)}s)`,
  );
  throw new Error(
    `${nome} e ${outro} começam juntos na trilha "${trilha.nome}", e o CapCut só aceita um clipe por momento em ` +
      'cada trilha — ponha um deles em uma trilha só dele',
  );
}

function trilhaDeMidia(
  trilha: Trilha,
  tomadas: readonly Tomada[],
  materiais: Materiais,
  uid: () => string,
): TrilhaDoDraft {
  const audio = trilha.tipo === 'audio';
  const segments = tomadas.map((tomada, i) => {
    const { clipe, info, proximo } = tomada;
    const material_id = uid();
    const arquivo = { path: absoluto(clipe.caminho), duration: micros(tomada.arquivo) };
    if (audio) materiais.audios.push(materialDeAudio(material_id, arquivo, uid()));
    else materiais.videos.push(materialDeVideo(material_id, arquivo, imagemDe(info)));
    return segmentoBase({
      id: uid(),
      material_id,
      source_timerange: { start: micros(tomada.entrada), duration: micros(tomada.corte) },
      target_timerange: lugar(clipe.inicio, tomada.dura, proximo),
      speed: tomada.velocidade,
      volume: clipe.mudo || trilha.mudo ? 0 : clipe.volume * trilha.volume,
      visible: !trilha.oculta,
      render_index: i,
      reverse: Boolean(clipe.reverso),
      clip: clipBase({
        alpha: Math.min(clipe.opacidade, trilha.opacidade),
        flip: { horizontal: Boolean(clipe.espelhar), vertical: false },
        rotation: clipe.girar,
      }),
    });
  });
  return trilhaDoDraft(uid(), audio ? 'audio' : 'video', trilha, segments);
}

/** Sound without a picture gets the size of an upright film. */
function imagemDe({ largura, altura, rotacao, temAudio }: InfoDeMidia) {
  const [L, A] = Math.abs(rotacao) % 180 === 90 ? [1920, 1080] : [1080, 1920];
  return { width: largura || L, height: altura || A, has_audio: temAudio };
}

/** In CapCut the middle of the frame is 0. */
const POS_Y: Readonly<Record<string, number>> = { topo: 0.62, centro: 0, baixo: -0.62 };

function trilhaDeTexto(
  trilha: Trilha,
  cartelas: readonly Cartela[],
  materiais: Materiais,
  uid: () => string,
): TrilhaDoDraft {
  const segments = cartelas.map((cartela, i) => {
    const material = materialTexto(uid(), escrito(cartela.texto), escrito(cartela.cor) || '#FFFFFF');
    materiais.texts.push(material);
    const y = Object.hasOwn(POS_Y, cartela.posicao) ? POS_Y[cartela.posicao]! : 0;
    return segmentoDeTexto({
      id: uid(),
      material_id: material.id,
      target_timerange: lugar(cartela.inicio, cartela.fim - cartela.inicio, cartelas[i + 1]),
      clip: clipBase({ transform: { x: numero(cartela.deslocaX), y: y + numero(cartela.deslocaY) } }),
    });
  });
  return trilhaDoDraft(uid(), 'text', trilha, segments);
}

function fimDe(tracks: readonly TrilhaDoDraft[]): number {
  return Math.max(
    ...tracks.flatMap(({ segments }) =>
      segments.map(({ target_timerange: { start, duration } }) => start + duration),
    ),
  );
}

/** Without a size of its own the film is upright, whatever its format. */
function tamanhoDaTela({ formato, resolucao }: Projeto): Tamanho {
  return RESOLUCOES.some((id) => id === resolucao) ? tamanhoDoQuadro(formato, resolucao) : [1080, 1920];
}
