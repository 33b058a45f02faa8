// The media browser: what a folder holds, and what is known about one file.

import type { Dirent } from 'node:fs';
import { mkdir, readdir, stat } from 'node:fs/promises';
import { dirname, isAbsolute, join, resolve } from 'node:path';
import type {
  InfoDaMidia,
  ItemMidia,
  ItemPasta,
  RespostaErro,
  RespostaExiste,
  RespostaListar,
} from '../../comum/api.ts';
import { DISCO_MUDO, PASTA_TRANCADA, semPermissao } from '../../comum/erros.ts';
import { RE_MIDIA } from '../../comum/midia.ts';
import { Recusa } from '../lib/mesa/http.ts';
import {
  caminhoPermitido,
  porQueNegado,
  registrarNavegada,
  registrarProjeto,
} from '../lib/mesa/permitidos.ts';
import {
  faltaSondar,
  midiaLembrada,
  sondarMidia,
  sondarTodas,
  type Versao,
} from '../lib/programas/midias.ts';
import { existe } from '../lib/sistema/existe.ts';
import { pastaEntrada, pastasPadrao } from '../lib/sistema/pastas.ts';
import { discoResponde } from '../lib/sistema/plataforma.ts';
import { versaoDoConteudo } from '../lib/sistema/resumo.ts';
import { recusarCom } from './recusar.ts';
import { type Familia, Negativa } from './rota.ts';

/** How long, in milliseconds, a list of disks waits for each of them. */
const PELO_DISCO = 500;

export const LISTAR = {
  'GET /api/listar': {
    async atender({ query }) {
      const dir = query.get('dir') || (await pastasPadrao())[0];
      if (!dir || dir.includes('\0') || !isAbsolute(dir)) throw new Recusa(400, 'caminho de pasta inválido');
      if (!(await discoResponde(dir))) throw new Recusa(503, DISCO_MUDO);
      // Made by the first import, but the page looks into it before.
      if (dir === pastaEntrada()) await mkdir(dir, { recursive: true });
      if (!(await existe(dir))) {
        await registrarNavegada(dir);
        throw new Recusa(404, 'pasta não existe');
      }
      return listar(dir, query.get('parcial') === '1');
    },
  },
  'GET /api/sondar': {
    arquivo: true,
    async atender({ query }) {
      const arquivo = query.get('f') ?? '';
      if (!(await existe(arquivo))) throw new Recusa(404, 'não existe');
      const info = await sondarMidia(arquivo, undefined, { insistir: true });
      return info ?? { erro: 'não consegui ler' };
    },
  },
  'GET /api/conteudo': {
    arquivo: true,
    async atender({ query }) {
      const arquivo = query.get('f') ?? '';
      if (!(await existe(arquivo))) throw new Recusa(404, 'não existe');
      return { versao: await versaoDoConteudo(arquivo).catch(recusarCom(400)) };
    },
  },
  'GET /api/existe': {
    async atender({ query }) {
      const arquivo = query.get('f') ?? '';
      const negado = arquivo !== '' && !(await caminhoPermitido(arquivo));
      if (!negado) return { existe: await existe(arquivo) };
      const erro = await porQueNegado(arquivo);
      const recusa: RespostaErro & RespostaExiste = { erro, existe: false };
      return new Negativa(403, recusa);
    },
  },
} satisfies Familia;

async function listar(dir: string, parcial: boolean): Promise<RespostaListar> {
  const { pastas, midias } = await lerPasta(dir);
  const { liberada: aberta, motivo } = await registrarNavegada(dir);
  const pai = dirname(resolve(dir));
  // On Windows, films lie loose on a card or a stick. Its root would open all of it, but each of them may be used.
  const avulsas = pai === resolve(dir);
  if (avulsas) registrarProjeto(midias.map(({ caminho }) => caminho));
  const liberada = aberta || avulsas;
  const infos = parcial
    ? midias.map(({ caminho, versao }) => midiaLembrada(caminho, versao))
    : await sondarTodas(midias);
  const pendentes = midias.filter(({ caminho, versao }) => faltaSondar(caminho, versao));
  // The answer goes first: whoever starts a program stands still meanwhile.
  if (pendentes.length) setImmediate(conhecer, dir, pendentes);
  return {
    dir,
    pai,
    itens: [...pastas, ...midias.flatMap(({ nome, caminho }, i) => itemDe(nome, caminho, infos[i]))],
    liberada,
    ...(!liberada && {
      aviso: `esta pasta só pode ser navegada (${motivo}); abra uma subpasta para usar os arquivos`,
    }),
    ...(parcial && { pendentes: pendentes.length }),
  };
}

/** What is being looked through while the page waits. */
let procura: { dir: string; parar: AbortController } | undefined;

function conhecer(dir: string, midias: readonly Midia[]): void {
  if (procura?.dir === dir) return;
  // The person looks at one folder at a time.
  procura?.parar.abort();
  const esta = { dir, parar: new AbortController() };
  procura = esta;
  void sondarTodas(midias, esta.parar.signal).finally(() => {
    if (procura === esta) procura = undefined;
  });
}

type Midia = { nome: string; caminho: string; versao: Versao };

async function lerPasta(dir: string): Promise<{ pastas: ItemPasta[]; midias: Midia[] }> {
  const pastas: ItemPasta[] = [];
  const midias: Midia[] = [];
  const ver = async (entrada: Dirent): Promise<void> => {
    const nome = entrada.name;
    // On a network disk every look at a file takes its time.
    if (entrada.isFile() && !RE_MIDIA.test(nome)) return;
    const caminho = join(dir, nome);
    // The folder of a disk that doesn't answer: whoever opens it is told so.
    if (entrada.isDirectory() && !(await discoResponde(caminho, { espera: PELO_DISCO }))) {
      pastas.push({ tipo: 'pasta', nome, caminho });
      return;
    }
    // A link counts as what it leads to.
    const dados = await stat(caminho).catch(() => null);
    if (dados?.isDirectory()) pastas.push({ tipo: 'pasta', nome, caminho });
    else if (dados?.isFile() && RE_MIDIA.test(nome)) midias.push({ nome, caminho, versao: dados });
  };
  const entradas = await readdir(dir, { withFileTypes: true }).catch((erro: unknown) => {
    throw semPermissao(erro) ? new Recusa(403, PASTA_TRANCADA) : erro;
  });
  await Promise.all(entradas.map(ver));
  return { pastas: pastas.sort(porNome), midias: midias.sort(porNome) };
}

/** Nothing for a file that can't be read. */
function itemDe(nome: string, caminho: string, info: InfoDaMidia | null | undefined): ItemMidia[] {
  return info === null ? [] : [{ tipo: 'video', nome, caminho, ...(info ?? { sondando: true }) }];
}

const { compare } = new Intl.Collator('pt-BR');
const porNome = (a: { nome: string }, b: { nome: string }): number => compare(a.nome, b.nome);
