// Which file fills each shot: first the person's own videos, then what the stock-footage service has for the
// scene's words.

import { basename, join } from 'node:path';
import { BANCO } from '../../../comum/banco-de-videos.ts';
import {
  baixarPexels,
  buscarPexels,
  type Candidato,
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
    ...{ proprios, creditos: [], buscas: new Map(), avisos },
    banco: chave
      ? { chave, pasta: await exigirDentroDasPastas(doBanco, 'a pasta do banco de vídeos') }
      : null,
  };
}

/** A refused key or a silent service shows before the narrations, which take minutes. */
export async function experimentarBanco(material: Material, pergunta: Pergunta): Promise<void> {
  // The person's own videos may cover all shots, and then nothing is asked.
  if (!material.proprios.length) await procurar(material, pergunta);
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
    const novos = (await procurar(material, { ...lugar, busca })).filter(({ id }) => !usados.has(id));
    const video = novos.find(({ duracao }) => duracao >= segundos + SOBRA) ?? novos[0];
    if (!video) {
      avisos.add(
        `a cena ${numero} ("${busca}") não achou vídeo no banco — ficou com o plano anterior; troque o material na linha do tempo`,
      );
      return undefined;
    }
    usados.add(video.id);
    creditos.push(video);
    return baixarPexels(video, banco.pasta);
  };
}

function procurar({ banco, buscas }: Material, { busca, formato, locale }: Pergunta): Promise<Candidato[]> {
  const orientacao = ORIENTACAO[formato] ?? 'portrait';
  const pergunta = `${orientacao} ${busca}`;
  const achados =
    buscas.get(pergunta) ?? buscarPexels({ busca, orientacao, chave: banco?.chave ?? null, locale });
  buscas.set(pergunta, achados);
  return achados;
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
