// The light copies over which the page edits: asked for, followed, and played.

import { stat } from 'node:fs/promises';
import { basename, extname } from 'node:path';
import type { RespostaProxyAquecer, RespostaProxyEmObras } from '../../comum/api.ts';
import { figuraOuNada } from '../lib/mesa/figuras.ts';
import { enviarArquivo, Recusa, responder } from '../lib/mesa/http.ts';
import { caminhoPermitido } from '../lib/mesa/permitidos.ts';
import type { JobDeProxy } from '../lib/mesa/proxies.ts';
import { alvosDoProxy, filaDeProxies, gerarFuros } from '../lib/mesa/proxy.ts';
import { temTransparencia } from '../lib/programas/transparencia.ts';
import { marcarUso } from '../lib/sistema/preparados.ts';
import { estaFeito } from '../lib/sistema/uma-vez.ts';
import type { Familia } from './rota.ts';

/**
 * Paths past the 200th are cut off before `aquecer` sees them, so they show up in none of its
 * counts, not even `rejeitados`.
 */
const MAXIMO_A_AQUECER = 200;

export const PROXIES = {
  'GET /api/proxy': {
    midia: true,
    arquivo: true,
    async atender({ req, query }, resposta) {
      const fonte = await procurar(query.get('f') ?? '');
      if (!fonte) return responder(resposta, 404, 'x', 'text/plain');
      const { job, proxy } = fonte;
      if (proxy) {
        // Awaited before sending, so the use is on record even if the transfer then fails.
        await marcarUso(proxy);
        const tipo = extname(proxy) === '.m4a' ? 'audio/mp4' : 'video/mp4';
        // A falsy result means the copy could not be sent; control then falls through and the job
        // is queued as if no copy existed.
        if (await enviarArquivo(req, resposta, proxy, { tipo })) return;
      }
      // Somebody is waiting for this one, so it asks with 0, ahead of the warmed files, which
      // `aquecer` numbers from 1.
      const { posicao, progresso } = filaDeProxies().pedir(job, 0);
      responder(resposta, 202, { gerando: true, posicao, progresso } satisfies RespostaProxyEmObras);
    },
  },
  'GET /api/proxy-estado': {
    midia: true,
    arquivo: true,
    async atender({ query }) {
      const fonte = await procurar(query.get('f') ?? '');
      if (!fonte) throw new Recusa(404, 'sem arquivo');
      // The queue's fields as they stand for a finished copy, so that both branches below answer
      // the same shape without asking the queue.
      const fora = { gerando: false, naFila: false, posicao: 0 };
      const versao = fonte.job.chave;
      // In the unfinished branch the queue's state is spread last, so an `erro` of its own would
      // replace the null before it.
      return fonte.proxy
        ? { pronto: true, versao, ...fora, progresso: 1, estado: 'pronto', erro: null }
        : { pronto: false, versao, erro: null, ...filaDeProxies().estado(fonte.job.chave) };
    },
  },
  'GET /api/transparencia': {
    midia: true,
    arquivo: true,
    async atender({ query }) {
      return { transparente: await temTransparencia(query.get('f') ?? '') };
    },
  },
  'GET /api/furos': {
    midia: true,
    arquivo: true,
    async atender({ req, query }, resposta) {
      // Having no figure and failing to send it end in the same 404.
      const furos = await figuraOuNada(gerarFuros(query.get('f') ?? ''));
      if (!(furos && (await enviarArquivo(req, resposta, furos, { tipo: 'video/mp4' }))))
        responder(resposta, 404, 'x', 'text/plain');
    },
  },
  'POST /api/proxy-aquecer': {
    midia: true,
    // The paths come in the body, which the `arquivo` mark doesn't cover, so `aquecer` has to
    // check each one itself.
    async atender({ lerCorpo }) {
      const { arquivos } = await lerCorpo();
      if (!Array.isArray(arquivos))
        throw new Recusa(400, 'passe arquivos: [caminhos] — o primeiro é o mais urgente');
      return aquecer(arquivos.slice(0, MAXIMO_A_AQUECER));
    },
  },
  'GET /api/proxies': {
    atender() {
      return filaDeProxies().resumo();
    },
  },
} satisfies Familia;

type Fonte = {
  job: JobDeProxy;
  /** The finished one; null while there is none. */
  proxy: string | null;
};

/** Null when there is no such file. */
async function procurar(arquivo: string): Promise<Fonte | null> {
  // A failed stat counts as no file, and so does a folder on the next line; callers get null for
  // both.
  const dados = await stat(arquivo).catch(() => null);
  if (!dados?.isFile()) return null;
  const { chave, mp4, m4a } = await alvosDoProxy(arquivo, dados);
  const job = { chave, nome: basename(arquivo), arquivo };
  // The mp4 is tried first and wins when both exist; the m4a is only looked up when there is no
  // finished mp4.
  for (const proxy of [mp4, m4a]) if (await estaFeito(proxy)) return { job, proxy };
  return { job, proxy: null };
}

/** Has the proxies of these files made in advance, in their order. */
async function aquecer(arquivos: readonly unknown[]): Promise<RespostaProxyAquecer> {
  const prontosLista: string[] = [];
  const versoes: Record<string, string> = {};
  let pedidos = 0;
  for (const [i, arquivo] of arquivos.entries()) {
    // The order matters: type, then permission, and only then the disk. A bad entry gives false or
    // null and is skipped, so it can't fail the whole request.
    const fonte =
      typeof arquivo === 'string' && (await caminhoPermitido(arquivo)) && (await procurar(arquivo));
    if (!fonte) continue;
    versoes[fonte.job.arquivo] = fonte.job.chave;
    if (fonte.proxy) {
      prontosLista.push(fonte.job.arquivo);
    } else {
      // The place in the request is the priority, skipped entries included: of three paths with a
      // bad second one, the others ask with 1 and 3.
      filaDeProxies().pedir(fonte.job, i + 1);
      pedidos += 1;
    }
  }
  const prontos = prontosLista.length;
  // What was neither ready nor asked for: 5 paths with 2 ready and 1 requested leave 2 rejected. A
  // path given twice counts twice, though `versoes` holds it once.
  const rejeitados = arquivos.length - prontos - pedidos;
  return { pedidos, prontos, prontosLista, versoes, rejeitados, ...filaDeProxies().resumo() };
}
