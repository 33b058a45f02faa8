// Whom a video owes a mention: what the tags of a music file say of its licence, and the text for the post.

import { parse } from 'node:path';
import { BANCO } from '../../../../comum/banco-de-videos.ts';
import { escrito, registro } from '../../../../comum/registro.ts';
import { comecoDe, emUmaLinha } from '../../../../comum/texto.ts';
import { probe } from '../../programas/ff.ts';
import type { Candidato } from './material.ts';

export type CreditoDaMusica = {
  licenca: 'informada' | 'CC restrita' | 'CC BY' | 'YouTube' | 'desconhecida';
  /** The line for the post. */
  credito: string | null;
  aviso: string | null;
  titulo: string;
  artista: string | null;
};

type Creditos = {
  titulo?: string | undefined;
  chamada?: string | null | undefined;
  /** As placed: one that shows several times is mentioned once. */
  pexels?: readonly Pick<Candidato, 'id' | 'autor' | 'url'>[];
  musica?: Pick<CreditoDaMusica, 'credito'> | null;
  /** The music was made on this machine. */
  trilhaIA?: boolean;
};

const LETRAS_DO_CREDITO = 300;

/** Tested first: such a licence is an attribution licence too. */
const RESTRITA =
  /\bcc[ -]?by[ -]?n[cd]|commons\.org\/licenses\/by-n[cd]|\bnon[ -]?commercial|\bno[ -]?deriv/i;
const ATRIBUICAO = /\bcc[ -]?by\b|commons\.org\/licenses\/by\b|creative commons attribution/i;
const DO_YOUTUBE = /youtube audio library|biblioteca de [aá]udio do youtube/i;

export async function creditoDaMusica(arquivo: string, creditoInformado?: string): Promise<CreditoDaMusica> {
  return creditoPelasEtiquetas(parse(arquivo).name, await lerEtiquetas(arquivo), creditoInformado);
}

/** The tags by their names in lower case. `nome` stands in for a title. */
export function creditoPelasEtiquetas(
  nome: string,
  etiquetas: ReadonlyMap<string, string>,
  creditoInformado = '',
): CreditoDaMusica {
  const titulo = etiquetas.get('title') || nome;
  const artista = ['artist', 'album_artist', 'composer'].map((papel) => etiquetas.get(papel)).find(Boolean);
  const musica = { titulo, artista: artista ?? null };
  const informado = creditoInformado.trim();
  if (informado)
    return { ...musica, licenca: 'informada', credito: comecoDe(informado, LETRAS_DO_CREDITO), aviso: null };

  const texto = [...etiquetas.values()].join(' \n ');
  const obra = `"${titulo}"${artista ? ` — ${artista}` : ''}`;
  if (RESTRITA.test(texto))
    return {
      ...musica,
      licenca: 'CC restrita',
      credito: obra,
      aviso:
        'a música tem licença Creative Commons NÃO comercial ou sem derivações — não use em vídeo monetizado nem em vídeo editado',
    };
  if (ATRIBUICAO.test(texto)) {
    const [link] = /https?:\/\/\S+/i.exec(texto) ?? [];
    const credito = `Música: ${obra} (CC BY 4.0)${link ? ` ${link}` : ''}`;
    return { ...musica, licenca: 'CC BY', credito, aviso: null };
  }
  if (DO_YOUTUBE.test(texto))
    return {
      ...musica,
      licenca: 'YouTube',
      credito: null,
      aviso:
        'música da Biblioteca de Áudio do YouTube com licença padrão: use só em vídeo publicado no YouTube (fora dele a proteção não vale)',
    };
  return {
    ...musica,
    licenca: 'desconhecida',
    credito: null,
    aviso:
      'não achei a licença nas etiquetas desta música — confirme que você pode usá-la (ou informe o crédito) antes de publicar',
  };
}

/** What the person pastes into the post's description. */
export function textoDeCreditos({ titulo, chamada, pexels = [], musica, trilhaIA }: Creditos): string {
  const videos = new Map(pexels.map((video) => [video.id, video])).values();
  const linhas = [
    ...[titulo, chamada].filter(Boolean),
    '',
    ...(pexels.length ? [`Vídeos: ${BANCO.nome} (${BANCO.site})`] : []),
    ...Array.from(videos, ({ autor, url }) => `· ${emUmaLinha(autor)}${url ? ` — ${url}` : ''}`),
    ...(musica?.credito ? [musica.credito] : trilhaIA ? ['Música original gerada no Quobrin.'] : []),
    'Editado no Quobrin.',
  ];
  return `${linhas.join('\n').trim()}\n`;
}

/** None of a file that can't be read. */
async function lerEtiquetas(arquivo: string): Promise<Map<string, string>> {
  const { format } = await probe(arquivo, { campos: 'format_tags', como: 'json' })
    .then((texto) => registro(JSON.parse(texto)))
    .catch(() => registro(null));
  const etiquetas = Object.entries(registro(registro(format).tags));
  return new Map(etiquetas.map(([nome, valor]) => [nome.toLowerCase(), escrito(valor).normalize('NFC')]));
}
