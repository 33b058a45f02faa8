// The voices of this machine in the order that suits a language, and which of them a request means.

import type { RespostaVozes, VozDoSistema } from '../../../../comum/api.ts';
import { MAQUINA, type Maquina } from '../../sistema/plataforma.ts';
import { exigirPrograma } from '../../sistema/processo.ts';
import { RecusaDeAudio } from '../som-gerado.ts';
import { nomeCurto, sistemaDe } from './sistemas.ts';

const LOCALE_DO_IDIOMA: Readonly<Record<string, string>> = {
  pt: 'pt_BR',
  en: 'en_US',
  es: 'es_ES',
  fr: 'fr_FR',
  de: 'de_DE',
  it: 'it_IT',
  ja: 'ja_JP',
  ko: 'ko_KR',
  zh: 'zh_CN',
  id: 'id_ID',
};
export const IDIOMAS: readonly string[] = Object.keys(LOCALE_DO_IDIOMA);

const PESO_DO_TIPO = { padrao: 0, personagem: 1, efeito: 2 };
/** Asking the system takes a third of a second, and every narration needs the list. */
const VALIDADE_MS = 60_000;

const lembradas = new WeakMap<Maquina, { vozes: VozDoSistema[]; quando: number }>();

/** Without `idioma`, all voices in the order for Portuguese. `refazer` asks the system anew. */
export async function listar(
  { idioma = null, refazer = false }: { idioma?: string | null; refazer?: boolean } = {},
  maquina: Maquina = MAQUINA,
): Promise<RespostaVozes> {
  if (idioma !== null && !IDIOMAS.includes(idioma))
    throw new Error(`idioma "${idioma}" não existe — use ${IDIOMAS.join(' · ')}`);
  const { plataforma, comoInstalar } = sistemaDe(maquina);
  const todas = ordenar(await instaladas(maquina, refazer), idioma ?? 'pt');
  const vozes = todas.filter((voz) => idioma === null || voz.idioma === idioma);
  const outras = todas.filter((voz) => !vozes.includes(voz));
  const lista: RespostaVozes = { idioma, plataforma, total: todas.length, vozes, outras };
  if (plataforma === 'windows') lista.semProvaEmPC = true;
  if (todas.length === 0) lista.aviso = `nenhuma voz do sistema encontrada — ${comoInstalar}`;
  else if (vozes.length === 0)
    lista.aviso = `nenhuma voz de "${idioma}" instalada — ${comoInstalar}; enquanto isso dá para usar uma das ${outras.length} vozes de outros idiomas`;
  return lista;
}

/**
 * The voice of that full or short name; the language's first for an empty one. The name has to be checked
 * here: given one that it doesn't have, macOS speaks in its default voice and reports nothing.
 */
export function escolherVoz(pedida: string, { idioma, vozes, outras, aviso }: RespostaVozes): VozDoSistema {
  if (!pedida) {
    if (vozes[0]) return vozes[0];
    throw new RecusaDeAudio(aviso ?? 'nenhuma voz instalada', { vozes: outras.map(({ id }) => id) });
  }
  const todas = [...vozes, ...outras];
  const exata = todas.find(({ id }) => id === pedida);
  if (exata) return exata;
  const homonimas = todas.filter(({ id }) => nomeCurto(id) === pedida);
  if (homonimas.length === 1) return homonimas[0]!;
  if (homonimas.length > 1)
    throw recusa(`a voz "${pedida}" existe em ${homonimas.length} idiomas — use o nome completo`, homonimas);
  const falta = `a voz "${pedida}" não existe nesta máquina`;
  throw vozes.length > 0
    ? recusa(`${falta} — as vozes de ${idioma} são`, vozes)
    : recusa(`${falta} — as vozes instaladas são`, outras);
}

function ordenar(vozes: readonly VozDoSistema[], idioma: string): VozDoSistema[] {
  const peso = (voz: VozDoSistema): number => {
    if (voz.locale === LOCALE_DO_IDIOMA[idioma]) return PESO_DO_TIPO[voz.tipo];
    return (voz.idioma === idioma ? 10 : 20) + PESO_DO_TIPO[voz.tipo];
  };
  return vozes.toSorted((a, b) => peso(a) - peso(b) || a.nome.localeCompare(b.nome));
}

async function instaladas(maquina: Maquina, refazer: boolean): Promise<VozDoSistema[]> {
  const lembrada = lembradas.get(maquina);
  if (lembrada && !refazer && Date.now() - lembrada.quando < VALIDADE_MS) return lembrada.vozes;
  const { programa, lista } = sistemaDe(maquina);
  const { stdout } = await exigirPrograma(programa, lista.args, { timeout: lista.timeout, env: maquina.env });
  const vozes = lista.ler(stdout);
  lembradas.set(maquina, { vozes, quando: Date.now() });
  return vozes;
}

function recusa(frase: string, opcoes: readonly VozDoSistema[]): RecusaDeAudio {
  const vozes = opcoes.map(({ id }) => id);
  return new RecusaDeAudio(`${frase}: ${vozes.join(', ')}`, { vozes });
}
