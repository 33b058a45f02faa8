// Asks the feed whether a newer version exists. This is the only request that the app makes unasked.

import { readFile } from 'node:fs/promises';
import { StringDecoder } from 'node:string_decoder';
import { mensagemDe } from '../../../../comum/erros.ts';
import { SITE } from '../../../../comum/site.ts';
import { recursos } from '../../sistema/plataforma.ts';
import { rotular } from '../../sistema/rede.ts';
import { versaoDoApp } from '../../sistema/versao.ts';
import { buscar, ehSeguro } from './buscar.ts';
import { comparar, lerFeed, lerJson, type Novidade, novidadeDe } from './feed.ts';

export type OpcoesDeVerificacao = {
  url?: string | undefined;
  /** In PEM form. */
  chavePublica?: string | undefined;
  versaoAtual?: string | undefined;
  plataforma?: string;
  permitirLocal?: boolean;
  /** Milliseconds of silence after which the server is given up. */
  ocioso?: number;
};

export type Verificacao = { atual: string; nova: Novidade | null; erro?: string };

/** Empty in a build that has no site. */
export const URL_PADRAO = SITE && `${SITE}/atualizacao/latest.json`;

const ROTULO = 'verificar atualização — consulta automática (sem enviar nenhum dado seu)';
const MAXIMO_DO_FEED = 256 * 1024;

/** Never fails: what went wrong is the result's `erro`. */
export async function verificar(opcoes: OpcoesDeVerificacao = {}): Promise<Verificacao> {
  const atual = opcoes.versaoAtual || versaoDoApp();
  try {
    const endereco = opcoes.url || URL_PADRAO;
    if (!endereco) throw new Error('esta cópia do Quobrin não tem o endereço do site de atualizações');
    // The key comes first: without it no answer could be believed, so nothing leaves the machine.
    const chave = opcoes.chavePublica ?? (await chaveEmbarcada());
    const texto = await rotular(ROTULO, () => buscarTexto(endereco, opcoes));
    const feed = lerFeed(lerJson(texto), chave);
    if (comparar(feed.versao, atual) <= 0) return { atual, nova: null };
    return { atual, nova: novidadeDe(feed, opcoes.plataforma || plataformaAtual()) };
  } catch (erro) {
    return { atual, nova: null, erro: mensagemDe(erro).slice(0, 200) };
  }
}

/** The key of the feed's `plataformas`, such as "darwin-arm64" or "win32-x64". */
export function plataformaAtual(): string {
  return `${process.platform}-${process.arch}`;
}

function chaveEmbarcada(): Promise<string> {
  return readFile(recursos('atualizacao', 'publica.pem'), 'utf8').catch(() => {
    throw new Error('esta cópia do Quobrin não tem a chave pública das atualizações (publica.pem)');
  });
}

async function buscarTexto(
  endereco: string,
  { permitirLocal, ocioso = 8000 }: OpcoesDeVerificacao,
): Promise<string> {
  if (!URL.canParse(endereco)) throw new Error('endereço do feed inválido');
  const url = new URL(endereco);
  if (!ehSeguro(url, permitirLocal)) throw new Error('o feed precisa ser https');
  const { corpo } = await buscar(url, {
    cabecalhos: { Accept: 'application/json' },
    ocioso,
    falhas: {
      silencio: 'o servidor de atualização não respondeu a tempo',
      queda: 'a conexão com o servidor de atualização caiu',
      status: (status) => `o servidor de atualização respondeu ${status}`,
    },
  });
  const decodificador = new StringDecoder('utf8');
  let texto = '';
  for await (const pedaco of corpo) {
    texto += decodificador.write(pedaco);
    if (texto.length > MAXIMO_DO_FEED) throw new Error('feed grande demais');
  }
  return texto + decodificador.end();
}
