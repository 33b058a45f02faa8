// The pictures of a topic's video: the person's own files, and for the rest a stock-footage service, which the
// person has a key for.

import { readdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { BANCO } from '../../../../comum/banco-de-videos.ts';
import { FORMATOS, type Tamanho } from '../../../../comum/formatos.ts';
import { arredondar, limitar, numero } from '../../../../comum/numeros.ts';
import { escrito, type Registro, registro, registros } from '../../../../comum/registro.ts';
import { comecoDe } from '../../../../comum/texto.ts';
import { sondar } from '../../programas/sonda.ts';
import { feitoUmaVez } from '../../sistema/uma-vez.ts';
import { pedirAoServico } from '../servico.ts';
import { FalhaTema } from './falha.ts';

type Orientacao = 'portrait' | 'landscape' | 'square';
type Arquivo = { link: string; largura: number; altura: number };

/** A stock video that may be used. Nothing of it is downloaded yet. */
export type Candidato = {
  id: number;
  /** Seconds; 0 when the service doesn't tell. */
  duracao: number;
  arquivo: Arquivo;
  autor: string;
  perfil: string | null;
  url: string | null;
};

type Busca = {
  busca: string;
  orientacao?: Orientacao;
  chave: string | null;
  porPagina?: number;
  /** The language of the words, such as "pt-BR". */
  locale?: string;
};

/** What the service is asked for, by the format of the film. */
export const ORIENTACAO: Readonly<Record<string, Orientacao>> = Object.fromEntries(
  Object.entries(FORMATOS).map(([id, { res }]) => [id, orientacaoDe(res['1080p'])]),
);

const HOST = 'https://api.pexels.com';
const PRAZO_DA_BUSCA = 60_000;
const PRAZO_DO_DOWNLOAD = 180_000;
const LETRAS_DA_BUSCA = 80;
const LADO_MENOR = 1080;
const MAIS_PLANOS = 4;
const VIDEO = /^[^.].*\.(?:mp4|mov|m4v|mkv|webm)$/i;

const { compare } = new Intl.Collator('pt-BR', { numeric: true });

/** Full paths, in the order in which a person reads the names: 2 before 10. */
export async function videosDaPasta(pasta: string | undefined): Promise<string[]> {
  if (!pasta) return [];
  const itens = await readdir(pasta, { withFileTypes: true }).catch(() => {
    throw new FalhaTema('pasta', `não consegui abrir a pasta de material: ${pasta}`);
  });
  const videos = itens.filter((item) => !item.isDirectory() && VIDEO.test(item.name));
  return videos
    .map(({ name }) => name)
    .sort(compare)
    .map((nome) => join(pasta, nome));
}

/** Seconds of a file's picture; 0 when it has none that can be read. */
export async function segundosDeImagem(arquivo: string): Promise<number> {
  const { largura, duracao } = await sondar(arquivo).catch(() => ({ largura: 0, duracao: 0 }));
  return largura && duracao;
}

/** The shots in which a scene of this many seconds is shown. */
export function planosDaCena(duracao: number, porPlano: number): number {
  return limitar(arredondar(duracao / porPlano), 1, MAIS_PLANOS);
}

/** The smallest file whose shorter side reaches `alvo`, else the largest there is. */
export function melhorArquivo(bruto: unknown, alvo = LADO_MENOR): Arquivo | null {
  const arquivos = registros(bruto)
    .filter(({ file_type }) => !file_type || /mp4/i.test(escrito(file_type)))
    .map(({ link, width, height }) => ({
      link: escrito(link),
      largura: inteiro(width),
      altura: inteiro(height),
    }))
    .filter(({ link, largura, altura }) => link && largura && altura)
    .sort((a, b) => ladoMenor(a) - ladoMenor(b));
  const maior = ladoMenor(arquivos.at(-1));
  return arquivos.find((arquivo) => ladoMenor(arquivo) >= Math.min(alvo, maior)) ?? null;
}

export async function buscarPexels({
  busca,
  orientacao = 'portrait',
  chave,
  porPagina = 15,
  locale,
}: Busca): Promise<Candidato[]> {
  if (!chave)
    throw new FalhaTema(
      'sem_chave_pexels',
      `falta a chave do Pexels (grátis em ${BANCO.chaves}) — cole em Configurações › Modelos de IA, ou indique uma pasta com os seus vídeos`,
    );
  const query = comecoDe(busca.trim(), LETRAS_DA_BUSCA);
  // The service refuses a search for nothing, as a scene that only says "Sim!" would make it.
  if (!query) return [];
  const de = process.env.QB_PEXELS_BASE || HOST;
  const consulta = new URLSearchParams({
    query,
    orientation: orientacao,
    per_page: `${porPagina}`,
    size: 'medium',
    ...(locale && { locale }),
  });
  const resposta = await pedirAoServico({
    rotulo: 'Do tema ao vídeo — busca no banco de vídeos Pexels (pedido seu)',
    endereco: `${de}/videos/search?${consulta}`,
    chave: { cabecalho: 'Authorization', valor: chave, de },
    prazo: PRAZO_DA_BUSCA,
  }).catch(() => {
    throw semResposta();
  });
  if (!resposta.ok) throw recusaDoBanco(resposta.status);
  const { videos } = registro(resposta.json);
  if (!Array.isArray(videos)) throw semResposta();
  return registros(videos).flatMap((video) => candidato(video) ?? []);
}

/** The path of the file in `pasta`, which keeps it for every later film. */
export function baixarPexels({ id, arquivo }: Candidato, pasta: string): Promise<string> {
  return feitoUmaVez(join(pasta, `pexels-${id}-${arquivo.altura}.mp4`), async (provisorio) => {
    // Without the key: the files lie on another host than the service.
    const resposta = await pedirAoServico({
      rotulo: 'Do tema ao vídeo — download do vídeo do banco Pexels (pedido seu)',
      endereco: arquivo.link,
      prazo: PRAZO_DO_DOWNLOAD,
    }).catch(() => {
      throw new FalhaTema('rede', 'o download do vídeo do Pexels caiu — tente de novo');
    });
    if (!resposta.ok)
      throw new FalhaTema('rede', `o download do vídeo do Pexels respondeu ${resposta.status}`);
    await writeFile(provisorio, resposta.bytes);
    // A hotel's login page comes with status 200 too.
    if (!(await segundosDeImagem(provisorio)))
      throw new FalhaTema('rede', 'o download do vídeo do Pexels não trouxe um vídeo — tente de novo');
  });
}

function orientacaoDe([L, A]: Tamanho): Orientacao {
  if (L === A) return 'square';
  return L > A ? 'landscape' : 'portrait';
}

function candidato({ id, duration, video_files, user, url }: Registro): Candidato | null {
  const arquivo = melhorArquivo(video_files);
  // The id becomes part of a file's name.
  if (!arquivo || !inteiro(id)) return null;
  const { name, url: perfil } = registro(user);
  return {
    id: inteiro(id),
    duracao: numero(duration),
    arquivo,
    autor: escrito(name) || BANCO.nome,
    perfil: escrito(perfil) || null,
    url: escrito(url) || null,
  };
}

/** 0 for anything but a whole number. */
function inteiro(valor: unknown): number {
  return typeof valor === 'number' && Number.isSafeInteger(valor) ? Math.max(0, valor) : 0;
}

function ladoMenor(arquivo: Arquivo | undefined): number {
  return arquivo ? Math.min(arquivo.largura, arquivo.altura) : 0;
}

function semResposta(): FalhaTema {
  return new FalhaTema('rede', 'não consegui falar com o Pexels — confira a internet e tente de novo');
}

function recusaDoBanco(status: number): FalhaTema {
  if (status === 401 || status === 403)
    return new FalhaTema(
      'chave',
      'a chave do Pexels não foi aceita — confira em Configurações › Modelos de IA',
    );
  if (status === 429)
    return new FalhaTema('cota', 'o Pexels limitou as buscas (200 por hora) — espere e tente de novo');
  return new FalhaTema('rede', `o Pexels respondeu ${status}`);
}
