// Hearing, as work for a process of its own.

import { basename } from 'node:path';
import type { ComandoOuvido, FalaOuvida, LegendasDeFala, ResumoDoAcervo } from '../../comum/api.ts';
import * as acervo from '../lib/fala/acervo.ts';
import * as legendas from '../lib/fala/legenda.ts';
import * as fala from '../lib/fala/transcricao.ts';
import type { Avisos } from '../lib/sistema/tarefas/trabalho.ts';

export async function transcrever(
  { caminho, opcoes }: { caminho: string; opcoes: fala.OpcoesDeTranscricao },
  avisos: Avisos,
): Promise<FalaOuvida> {
  const ouvida = await fala.transcrever(caminho, { ...opcoes, aoAndar: avisos.log });
  const { palavras, comVoz, texto, doCache, idioma, idiomaChutado, confianca, trocas, sugestoes } = ouvida;
  return {
    palavras,
    texto,
    doCache,
    idioma,
    confianca,
    trocas,
    sugestoes,
    ...(comVoz && { comVoz }),
    ...(idiomaChutado && { idiomaChutado }),
  };
}

/** Both readings are given: guided by the known commands, whisper may also hear one that nobody said. */
export async function transcreverComando(
  { caminho, idioma, prompt }: { caminho: string; idioma: string; prompt: string },
  avisos: Avisos,
): Promise<ComandoOuvido> {
  const opcoes = { idioma, modelo: 'auto', semAprendizado: true, refazer: true, aoAndar: avisos.log };
  const crua = await fala.transcrever(caminho, opcoes);
  const texto = crua.texto.trim();
  // When the guided reading fails, the command is looked for in the first alone.
  const guiada =
    prompt && texto
      ? await fala.transcrever(caminho, { ...opcoes, prompt: prompt.slice(0, 400) }).catch(() => null)
      : null;
  return { texto, textoGuiado: guiada?.texto.trim() ?? '', idioma: crua.idioma };
}

export async function legenda(
  { caminho, opcoes }: { caminho: string; opcoes: legendas.OpcoesDeLegenda },
  avisos: Avisos,
): Promise<LegendasDeFala> {
  const { cartelas, idioma } = await legendas.transcrever(caminho, { ...opcoes, aoAndar: avisos.log });
  return { textos: cartelas, idioma };
}

/** Its progress is a fraction of 1. */
export async function indexar(
  { pastas }: { pastas: readonly string[] },
  avisos: Avisos,
): Promise<ResumoDoAcervo> {
  await acervo.faxina(pastas);
  return acervo.indexar(pastas, {
    aoAndar({ arquivo, feito, total }) {
      avisos.progresso(feito / total);
      avisos.log(`${feito}/${total} ${basename(arquivo)}`);
    },
  });
}
