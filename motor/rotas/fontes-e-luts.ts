// The two small libraries that the person fills with files of their own, captions' fonts and colour
// tables, and what the preview needs of them to look like the render.

import { mkdir, stat } from 'node:fs/promises';
import type { ServerResponse } from 'node:http';
import type { RespostaOk } from '../../comum/api.ts';
import { numero } from '../../comum/numeros.ts';
import { escrito } from '../../comum/registro.ts';
import { lutDoPerfil } from '../lib/clipe/log.ts';
import * as luts from '../lib/clipe/luts.ts';
import * as fontes from '../lib/letras/fontes.ts';
import { estadoDasBibliotecas } from '../lib/mesa/bibliotecas.ts';
import { enviarArquivo, Recusa, responder } from '../lib/mesa/http.ts';
import { abrir } from '../lib/sistema/plataforma.ts';
import { recusarCom } from './recusar.ts';
import type { CorpoLido, Familia } from './rota.ts';

export const FONTES_E_LUTS = {
  'GET /api/bibliotecas': {
    async atender() {
      return { estado: await estadoDasBibliotecas() };
    },
  },
  'GET /api/fontes': {
    atender() {
      return { fontes: fontes.listar(), pasta: fontes.dir() };
    },
  },
  'POST /api/fontes': {
    async atender({ lerCorpo }) {
      const fonte = await mudar(fontes, await lerCorpo()).catch(recusarCom(400));
      return { ok: true, ...(fonte && { fonte }), fontes: fontes.listar() };
    },
  },
  'GET /api/fontes/abrir': { atender: () => mostrarPasta(fontes.dir()) },
  'GET /api/fonte-arquivo': {
    midia: true,
    async atender({ req, query }, resposta) {
      const pedida = query.get('id');
      // Only what is listed, never a path: font loaders don't send the page's mark.
      const fonte = fontes.listar().find(({ id, nome }) => id === pedida || nome === pedida);
      resposta.setHeader('Cache-Control', 'max-age=3600');
      if (fonte && (await enviarArquivo(req, resposta, fonte.caminho, { tipo: 'font/ttf' }))) return;
      resposta.removeHeader('Cache-Control');
      throw new Recusa(404, 'fonte não encontrada');
    },
  },
  'GET /api/letras-ausentes': {
    async atender({ query }) {
      const fonte = await fontes.fonteParaTexto(query.get('texto') ?? '');
      return { faltam: fonte?.faltam ?? [] };
    },
  },
  'GET /api/luts': {
    async atender() {
      return { luts: await luts.listar(), pasta: luts.dir() };
    },
  },
  'POST /api/luts': {
    async atender({ lerCorpo }) {
      const lut = await mudar(luts, await lerCorpo()).catch(recusarCom(400));
      return { ok: true, ...(lut && { lut }), luts: await luts.listar() };
    },
  },
  'GET /api/luts/abrir': { atender: () => mostrarPasta(luts.dir()) },
  'GET /api/lut': {
    async atender({ query }, resposta) {
      const lut = await luts.resolver(query.get('id') ?? '');
      if (!lut) throw new Recusa(404, 'LUT não encontrada');
      await responderTextura(resposta, lut.caminho);
    },
  },
  'GET /api/log-lut': {
    async atender({ query }, resposta) {
      const perfil = query.get('perfil') ?? '';
      const tabela = await lutDoPerfil(perfil, { exposicao: numero(query.get('exposicao')) });
      if (!tabela) throw new Recusa(404, `perfil desconhecido: ${perfil}`);
      await responderTextura(resposta, tabela);
    },
  },
} satisfies Familia;

type Biblioteca<Item> = {
  importar(caminho: string): Promise<Item>;
  remover(id: string): unknown;
};

/** Gives what was imported, or null after a removal. */
async function mudar<Item>(
  biblioteca: Biblioteca<Item>,
  { remover, caminho }: CorpoLido<'POST /api/fontes' | 'POST /api/luts'>,
): Promise<Item | null> {
  if (remover === undefined) return biblioteca.importar(escrito(caminho));
  await biblioteca.remover(escrito(remover));
  return null;
}

async function mostrarPasta(pasta: string): Promise<RespostaOk> {
  // Before the first import there may be none, and nothing would open.
  await mkdir(pasta, { recursive: true });
  abrir(pasta);
  return { ok: true };
}

/** Raw floats: as text a table would be several times as long, and parsed at every change of look. */
async function responderTextura(resposta: ServerResponse, tabela: string): Promise<void> {
  const { grade, dados } = await texturaDe(tabela).catch(recusarCom(400));
  resposta.setHeader('X-Grade', grade);
  resposta.setHeader('Cache-Control', 'no-store');
  responder(resposta, 200, new Uint8Array(dados.buffer), 'application/octet-stream');
}

const MAXIMO_LEMBRADAS = 8;
/** The last ones shown, by version of the file: while a table is parsed, no other request is served. */
const lembradas = new Map<string, luts.Textura>();

async function texturaDe(tabela: string): Promise<luts.Textura> {
  const { mtimeMs, size } = await stat(tabela);
  const chave = `${tabela}|${mtimeMs}|${size}`;
  const textura = lembradas.get(chave) ?? (await luts.paraTextura(tabela));
  lembradas.delete(chave);
  lembradas.set(chave, textura);
  const [antiga] = lembradas.keys();
  if (antiga !== undefined && lembradas.size > MAXIMO_LEMBRADAS) lembradas.delete(antiga);
  return textura;
}
