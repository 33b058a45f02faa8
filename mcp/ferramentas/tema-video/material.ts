// Which file fills each shot: first the person's own videos, then what the stock-footage service has for the
// scene's words.

import { basename, join } from 'node:path';
import { setTimeout as dormir } from 'node:timers/promises';
import { BANCO } from '../../../comum/banco-de-videos.ts';
import {
  baixarPexels,
  buscarPexels,
  type Candidato,
  FalhaTema,
  ORIENTACAO,
  segundosDeImagem,
  videosDaPasta,
} from '../../../motor/lib/agente/tema-video.ts';
import { abrirChave } from '../../../motor/lib/sistema/config.ts';
import { pastaRenders } from '../../../motor/lib/sistema/pastas.ts';
import { exigirDentroDasPastas } from '../../caminhos.ts';

export type Material = {
  proprios: readonly string[];
  /** Null when only the person's own videos may be used. */
  banco: { chave: string; pasta: string } | null;
  /** The stock videos as they were placed. */
  creditos: Candidato[];
  /** Searches by orientation and words: no question is asked twice. */
  buscas: Map<string, Promise<Candidato[]>>;
  avisos: Set<string>;
};

/** `locale` is the language of the words. */
type Pergunta = { busca: string; formato: string; locale: string };

/** Gives the file of the next shot; undefined when there is none. */
export type Escolher = (
  cena: { busca: string; numero: number },
  segundos: number,
) => Promise<string | undefined>;

/** A video may end a little sooner than the service says. */
const SOBRA = 0.3;
/** No video has more shots: 12 scenes with 4 each. */
const MAIS_PLANOS = 48;
/** Slowed as far as it may be, a shorter file leaves most of its shot black. */
const MENOS_SEGUNDOS = 0.5;
/** Stock videos that are tried for one shot: where two can't be had, it is the service that fails. */
const MAIS_TENTADOS = 2;
const PAUSA_MS = 1000;

/** Refuses when the scenes would have no pictures. */
export async function abrirMaterial(
  { pasta, banco: comBanco }: { pasta?: string; banco: boolean },
  avisos: Set<string>,
): Promise<Material> {
  const videos = await videosDaPasta(pasta);
  const proprios = await queServem(videos, avisos);
  const chave = comBanco ? abrirChave('chavePexels') : null;
  if (!chave && videos.length && !proprios.length)
    throw new Error(
      `nenhum dos vídeos de ${pasta} abre e dura pelo menos meio segundo — confira se eles tocam num player. Nada foi criado.`,
    );
  if (!comBanco && !proprios.length)
    throw new Error(
      'sem banco e sem vídeos na `pasta` não há material para as cenas — passe `pasta` ou deixe banco:true. Nada foi criado.',
    );
  if (!chave && !proprios.length)
    throw new Error(
      `falta a chave do Pexels (grátis em ${BANCO.chaves}) — cole em Configurações › Modelos de IA, ou passe \`pasta\` com os seus vídeos. Nada foi criado.`,
    );
  if (comBanco && !chave)
    avisos.add(
      `sem a chave do Pexels: só os seus vídeos entraram nas cenas — cole a chave grátis (${BANCO.chaves}) em Configurações › Modelos de IA para completar com o banco`,
    );
  const doBanco = join(pastaRenders(), 'banco');
  return {
    proprios,
    creditos: [],
    buscas: new Map(),
    avisos,
    banco: chave
      ? { chave, pasta: await exigirDentroDasPastas(doBanco, 'a pasta do banco de vídeos') }
      : null,
  };
}

/** Tells of a refused key or a silent service before a script is paid for, and narrated for minutes. */
export async function experimentarBanco(material: Material, formato: string): Promise<void> {
  // The person's own videos may cover all shots, and then nothing is asked.
  if (!material.proprios.length) await procurar(material, { busca: 'nature', formato, locale: 'en-US' });
}

/** For one project: each begins with the person's first video, and shows no stock video twice. */
export function escolherPara(material: Material, lugar: Omit<Pergunta, 'busca'>): Escolher {
  const { proprios, banco, creditos, avisos } = material;
  const usados = new Set<number>();
  let passados = 0;
  return async ({ busca, numero }, segundos) => {
    const vez = passados++;
    if (vez < proprios.length || !banco) {
      if (vez >= proprios.length)
        avisos.add(
          'os seus vídeos acabaram antes das cenas e voltaram do começo — ponha mais vídeos na pasta ou ligue o banco',
        );
      return proprios[vez % proprios.length];
    }
    // By now the script is paid for and narrated: one shot without its picture must not end all that.
    const motivos: string[] = [];
    const anotar = (erro: unknown): undefined => {
      if (!(erro instanceof FalhaTema)) throw erro;
      motivos.push(erro.message);
    };
    const achados = (await procurar(material, { ...lugar, busca }).catch(anotar)) ?? [];
    const novos = achados.filter(({ id }) => !usados.has(id));
    const longos = novos.filter(({ duracao }) => duracao >= segundos + SOBRA);
    for (const video of [...new Set([...longos, ...novos])].slice(0, MAIS_TENTADOS)) {
      usados.add(video.id);
      const arquivo = await insistir(() => baixarPexels(video, banco.pasta)).catch(anotar);
      if (!arquivo) continue;
      creditos.push(video);
      return arquivo;
    }
    avisos.add(
      `a cena ${numero} ("${busca}") não achou vídeo no banco — ficou com o plano anterior; troque o material na linha do tempo`,
    );
    for (const motivo of motivos) avisos.add(motivo);
    return undefined;
  };
}

function procurar({ banco, buscas }: Material, { busca, formato, locale }: Pergunta): Promise<Candidato[]> {
  const orientacao = ORIENTACAO[formato] ?? 'portrait';
  const pergunta = `${orientacao} ${busca}`;
  const pedido = { busca, orientacao, chave: banco?.chave ?? null, locale };
  const achados = buscas.get(pergunta) ?? insistir(() => buscarPexels(pedido));
  buscas.set(pergunta, achados);
  return achados;
}

/** Once more after a moment: a service that is busy, or a connection that drops, seldom fails twice. */
async function insistir<T>(trabalho: () => Promise<T>): Promise<T> {
  try {
    return await trabalho();
  } catch (erro) {
    if (!(erro instanceof FalhaTema) || erro.codigo !== 'rede') throw erro;
    await dormir(PAUSA_MS);
    return trabalho();
  }
}

/** One damaged file among the person's would end the work at its shot, minutes after the script was paid for. */
async function queServem(videos: readonly string[], avisos: Set<string>): Promise<string[]> {
  const servem: string[] = [];
  const fora: string[] = [];
  for (const video of videos) {
    if (servem.length === MAIS_PLANOS) break;
    const serve = (await segundosDeImagem(video)) >= MENOS_SEGUNDOS;
    (serve ? servem : fora).push(video);
  }
  const nomes = fora.map((video) => basename(video)).join(', ');
  if (nomes)
    avisos.add(
      `da sua pasta, ficou de fora o que não abre como vídeo ou dura menos de meio segundo: ${nomes}`,
    );
  return servem;
}
