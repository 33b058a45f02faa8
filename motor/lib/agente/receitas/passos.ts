// The steps that the recipes share, each aimed at the clips that the material has become by then.

import { RE_AUDIO } from '../../../../comum/midia.ts';
import type { Registro } from '../../../../comum/registro.ts';
import type { Passo, Planavel } from '../plano.ts';
import type { Ajustes } from './ajustes.ts';
import type { Caminhos } from './caminhos.ts';
import type { Corte } from './corte.ts';
import type { Medidas } from './medir.ts';

/** All that is settled before a recipe writes its first step. */
export type Encomenda = Caminhos & {
  medidas: Medidas;
  ajustes: Ajustes;
  rede: string;
  formato: string;
  corte: Corte;
};

type Razao = (clipe: number) => string;

/** A new project has one video track, so its first audio track has this index. */
const NO_AUDIO = { trilha: '1' };

/** Such material lies on the audio track. `importar` sends a file with an audio extension there, whatever it holds. */
export function semImagem({ arquivo, temVideo }: Medidas): boolean {
  return !temVideo || RE_AUDIO.test(arquivo);
}

export function criarEImportar({ projeto, rede, formato, medidas }: Encomenda, destino: string): Passo[] {
  // By its extension, an .mp4 or .webm of sound only would land on the video track, where the render refuses it.
  const desviar = !medidas.temVideo && !RE_AUDIO.test(medidas.arquivo);
  const trilhaDeAudio: Passo = {
    ferramenta: 'nova_trilha',
    args: { projeto, tipo: 'audio' },
    razao: 'o arquivo tem extensão de vídeo, mas só traz som',
  };
  return [
    {
      ferramenta: 'criar_projeto',
      args: { caminho: projeto, rede, formato, encaixe: 'desfoque' },
      razao: `formato ${formato} e ${destino}, com encaixe por desfoque`,
    },
    ...(desviar ? [trilhaDeAudio] : []),
    {
      ferramenta: 'importar',
      args: { projeto, arquivos: [medidas.arquivo], manterFormato: true, ...(desviar && NO_AUDIO) },
      razao: `entrada do material SEM trocar o formato do projeto (a receita entrega ${formato})`,
    },
  ];
}

/** Before the cut, which copies the framing to every piece. */
export function seguirRosto({ projeto }: Encomenda, razao: string): Passo[] {
  return [{ ferramenta: 'seguir_rosto', args: { projeto, clipe: 0 }, razao }];
}

export function cortar(encomenda: Encomenda, razao: string): Passo[] {
  const { perfil } = encomenda.corte;
  return perfil
    ? [{ ferramenta: 'cortar_pausas', args: { ...alvo(encomenda, 0), perfil, aplicar: true }, razao }]
    : [];
}

export function tratarSom(encomenda: Encomenda, modelo: string, razao: Razao): Passo[] {
  return porClipe(encomenda, 'audio_clipe', { modelo }, razao);
}

/** The speech was only estimated, so a clip without any must not fail the plan. */
export function legendar(encomenda: Encomenda, visual: Registro, razao: Razao): Passo[] {
  const { estiloLegenda: estilo, palavras } = encomenda.ajustes;
  const modelo = encomenda.medidas.modeloLegenda;
  const pedidos = { ...(estilo && { estilo }), ...(palavras && { palavras }), ...(modelo && { modelo }) };
  return porClipe(encomenda, 'legendar', { semFala: true, ...visual, ...pedidos }, razao);
}

export function exportarSrt({ projeto, srt }: Encomenda, razao: string): Passo[] {
  return [{ ferramenta: 'exportar_srt', args: { projeto, arquivo: srt }, razao }];
}

export function renderizar({ projeto, saida }: Encomenda, razao: string): Passo[] {
  return [{ ferramenta: 'renderizar', args: { projeto, saida }, razao }];
}

function porClipe(encomenda: Encomenda, ferramenta: Planavel, args: Registro, razao: Razao): Passo[] {
  return Array.from({ length: encomenda.corte.clipes }, (_, clipe) => ({
    ferramenta,
    args: { ...alvo(encomenda, clipe), ...args },
    razao: razao(clipe),
  }));
}

function alvo({ projeto, medidas }: Encomenda, clipe: number): Registro {
  return { projeto, ...(semImagem(medidas) && NO_AUDIO), clipe };
}
