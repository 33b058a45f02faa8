// The one port that Quobrin ever opens to the local network: HTTPS for the phone, while a session exists.

import { once } from 'node:events';
import * as http from 'node:http';
import * as https from 'node:https';
import { createServer, type Server, type Socket } from 'node:net';
import { chave } from '../../../../comum/a-traduzir.ts';
import type { DiagnosticoDoCelular, RedeLocal } from '../../../../comum/api.ts';
import { codigoDoErro, mensagemDe } from '../../../../comum/erros.ts';
import { certificado } from './certificado.ts';

/** Is told null when the server closes. */
export type Ouvinte = (aberta: RedeLocal | null) => void;

const PORTAS_A_MAIS = 20;
const ERROS_MOSTRADOS = 10;

/** The first byte of every secure connection. */
const APERTO_DE_MAO = 22;
const PRAZO_DO_PRIMEIRO_BYTE_MS = 30_000;

let atual: { servidor: Server; rede: RedeLocal } | null = null;
const ouvintes: Ouvinte[] = [];
/** Also those in mid-handshake, of which the HTTP server knows nothing yet. */
const ligacoes = new Set<Socket>();
let historico: DiagnosticoDoCelular = { conexoes: 0, errosTls: [] };

export const portaAberta = (): number | null => atual?.rede.porta ?? null;
export const diagnostico = (): DiagnosticoDoCelular => historico;

export function aoMudar(ouvinte: Ouvinte): void {
  ouvintes.push(ouvinte);
  if (atual) ouvinte(atual.rede);
}

/** Gives the port: `preferida`, or the first free one after it. Calls must not overlap. */
export async function abrirServidor(
  ips: readonly string[],
  preferida: number,
  atender: http.RequestListener,
): Promise<number> {
  const { cert, key } = await certificado(ips);
  const seguro = https.createServer({ cert, key, minVersion: 'TLSv1.2' }, atender);
  acompanharApertos(seguro);
  const inseguro = http.createServer(mandarAoSeguro);
  const servidor = createServer((ligacao) => {
    acompanhar(ligacao);
    ligacao.once('readable', () => {
      const comeco: Buffer | null = ligacao.read();
      if (!comeco) return;
      ligacao.unshift(comeco);
      (comeco[0] === APERTO_DE_MAO ? seguro : inseguro).emit('connection', ligacao);
    });
  });
  const porta = await escutar(servidor, preferida);
  atual = { servidor, rede: { porta, motivo: chave('câmera do celular'), desde: new Date().toISOString() } };
  avisar(atual.rede);
  return porta;
}

export function fecharServidor(): void {
  if (!atual) return;
  atual.servidor.close();
  for (const ligacao of ligacoes) ligacao.destroy();
  atual = null;
  avisar(null);
}

function acompanhar(ligacao: Socket): void {
  ligacoes.add(ligacao);
  // Whoever is gone before the first byte needs no answer.
  ligacao.on('error', () => {});
  const prazo = setTimeout(() => ligacao.destroy(), PRAZO_DO_PRIMEIRO_BYTE_MS);
  ligacao.once('readable', () => clearTimeout(prazo));
  ligacao.on('close', () => {
    clearTimeout(prazo);
    ligacoes.delete(ligacao);
  });
}

/** A link that was typed without "https://" leads to the same address with it. */
function mandarAoSeguro({ headers, url }: http.IncomingMessage, resposta: http.ServerResponse): void {
  const endereco = `https://${headers.host}${url}`;
  if (!headers.host || !URL.canParse(endereco)) resposta.writeHead(400, { Connection: 'close' }).end();
  else
    resposta.writeHead(307, { Location: endereco, 'Cache-Control': 'no-store', Connection: 'close' }).end();
}

function acompanharApertos(servidor: https.Server): void {
  servidor.on('secureConnection', () => {
    historico = { ...historico, conexoes: historico.conexoes + 1 };
  });
  servidor.on('tlsClientError', ({ message }, { remoteAddress }) => {
    const erro = { quando: new Date().toISOString(), msg: message.slice(0, 160), ip: remoteAddress ?? null };
    historico = { ...historico, errosTls: [...historico.errosTls, erro].slice(-ERROS_MOSTRADOS) };
  });
}

async function escutar(servidor: Server, preferida: number): Promise<number> {
  for (let porta = preferida; ; porta++) {
    try {
      await once(servidor.listen(porta, '0.0.0.0'), 'listening');
      const endereco = servidor.address();
      return typeof endereco === 'object' && endereco ? endereco.port : porta;
    } catch (erro) {
      const codigo = codigoDoErro(erro);
      if (codigo === 'EADDRINUSE' && porta < preferida + PORTAS_A_MAIS) continue;
      throw new Error(`não consegui abrir a porta da rede local (${codigo ?? mensagemDe(erro)})`);
    }
  }
}

function avisar(rede: RedeLocal | null): void {
  for (const ouvinte of ouvintes) {
    try {
      ouvinte(rede);
    } catch (erro) {
      console.error('quobrin: falhou um aviso da câmera do celular:', mensagemDe(erro));
    }
  }
}
