// A stand-in for the stock-footage service, served on this machine, with real small films behind it.

import { once } from 'node:events';
import { createReadStream } from 'node:fs';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { video } from './midia.ts';

export type Achado = { id: number; duracao?: number; autor?: string };

export type BancoFingido = Awaited<ReturnType<typeof fingirPexels>>;

/** The only key that it accepts. */
export const CHAVE_DO_BANCO = 'chave-do-banco-de-teste';

/** Its films last two seconds, whatever they are said to last. The caller must `fechar`. */
export async function fingirPexels() {
  const filmes = {
    portrait: await video({ segundos: 2, tom: 0 }),
    landscape: await video({ segundos: 2, tom: 0, largura: 480, altura: 270 }),
  };
  const buscas: Record<string, string>[] = [];
  const baixados: string[] = [];
  let ultimo = 100;
  let achar = (_busca: string): readonly Achado[] => Array.from({ length: 4 }, () => ({ id: ++ultimo }));
  const quedas = new Map<string, number>();
  let atender: ((resposta: ServerResponse) => unknown) | null = null;

  const servidor = createServer((req, res) => {
    const { pathname, searchParams } = new URL(req.url ?? '', 'http://banco');
    const { authorization } = req.headers;
    if (atender) return void atender(res);
    if (pathname.startsWith('/filmes/')) {
      const restam = quedas.get(pathname.split('/').at(-1)!) ?? 0;
      quedas.set(pathname.split('/').at(-1)!, restam - 1);
      if (restam > 0) return void res.writeHead(502).end();
      baixados.push(`${pathname}${authorization ? ' with the key' : ''}`);
      return void createReadStream(filmes[pathname.includes('landscape') ? 'landscape' : 'portrait']).pipe(
        res,
      );
    }
    const busca = Object.fromEntries(searchParams);
    const status =
      authorization !== CHAVE_DO_BANCO ? 401 : pathname !== '/videos/search' ? 404 : busca.query ? 200 : 400;
    if (status !== 200) return void res.writeHead(status).end('{}');
    buscas.push(busca);
    const videos = achar(busca.query!).map((achado) => comoResposta(achado, busca.orientation!));
    res.end(JSON.stringify({ page: 1, total_results: videos.length, videos }));
  });
  await once(servidor.listen(0, '127.0.0.1'), 'listening');
  const base = `http://127.0.0.1:${(servidor.address() as AddressInfo).port}`;

  function comoResposta({ id, duracao = 2, autor = `Autora ${id}` }: Achado, orientacao: string) {
    const lados = orientacao === 'landscape' ? { width: 1920, height: 1080 } : { width: 1080, height: 1920 };
    const link = `${base}/filmes/${orientacao}/${id}.mp4`;
    return {
      id,
      duration: duracao,
      url: `https://banco.exemplo/video/${id}/`,
      user: { id: 1, name: autor, url: 'https://banco.exemplo/@autora' },
      video_files: [{ id: 1, quality: 'hd', file_type: 'video/mp4', ...lados, link }],
    };
  }

  return {
    /** For the tool that is to ask this service. */
    env: { QB_PEXELS_BASE: base },
    /** The queries of the searches that it answered. */
    buscas,
    /** The paths of the films that it gave out. */
    baixados,
    /** What it finds from now on; without this, four new films for each search. */
    achar(novo: typeof achar): void {
      achar = novo;
    },
    /** The film's next downloads, so many of them, answer 502. */
    derrubar(id: number, vezes: number): void {
      quedas.set(`${id}.mp4`, vezes);
    },
    /** Handles every request in its place; null lets it work again. */
    atender(novo: typeof atender): void {
      atender = novo;
    },
    fechar(): void {
      servidor.close().closeAllConnections();
    },
  };
}
