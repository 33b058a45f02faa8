// The order and the labels in which the voices are offered.

import type { Opcao, VozDoSistema, VozNeural } from '../../../comum/api.ts';
import { chave, T } from '../../i18n.ts';

type DoSistema = Pick<VozDoSistema, 'id' | 'nome' | 'locale' | 'tipo'>;
type Neural = Pick<VozNeural, 'id' | 'nome' | 'idioma' | 'clone' | 'locucao'>;

/** `vozes` are the system's voices of the interface's language, and `outras` the rest of the system's. */
export type Vozes = { vozes: DoSistema[]; outras: DoSistema[]; neurais: Neural[] };

/** The voices of a group without a title stand in the list as plain entries. */
export type Grupo = { titulo: string; vozes: Opcao[] };

const TIPOS = { padrao: '', personagem: chave('personagem'), efeito: chave('efeito') };

export function agruparVozes({ vozes, outras, neurais }: Vozes, idioma: string): Grupo[] {
  const doIdioma = neurais.filter((voz) => (voz.idioma || 'pt') === idioma);
  const deOutros = neurais.filter((voz) => !doIdioma.includes(voz));
  return [
    { titulo: T('Vozes neurais'), vozes: doIdioma.map(opcaoNeural) },
    {
      titulo: doIdioma.length ? T('Vozes do sistema') : '',
      vozes: vozes.map((voz) => opcaoDoSistema(voz, false)),
    },
    { titulo: T('Vozes neurais em outros idiomas'), vozes: deOutros.map(opcaoNeural) },
    { titulo: T('todas as vozes'), vozes: outras.map((voz) => opcaoDoSistema(voz, true)) },
  ].filter((grupo) => grupo.vozes.length > 0);
}

/** "Luciana (Português (Brasil))" is "Luciana", or "Luciana · pt-BR". */
export function rotuloDaVoz(
  { nome, locale }: Pick<VozDoSistema, 'nome' | 'locale'>,
  comLocale = false,
): string {
  return juntar(nome.split(' (')[0], comLocale && locale.replace('_', '-'));
}

/** The parts of a label that are there, with dots between them. */
export function juntar(...partes: (string | false | undefined)[]): string {
  return partes.filter(Boolean).join(' · ');
}

function opcaoNeural({ id, nome, clone, locucao }: Neural): Opcao {
  return { id, nome: juntar(nome, clone ? T('sua voz') : locucao && T('locução')) };
}

function opcaoDoSistema(voz: DoSistema, comLocale: boolean): Opcao {
  return { id: voz.id, nome: juntar(rotuloDaVoz(voz, comLocale), T(TIPOS[voz.tipo])) };
}
