// Asks for the voices of the system and of the local audio engine. Every edit rebuilds the narrate block, so
// the answers are kept.

import type { RespostaErro, RespostaVozes } from '../../../comum/api.ts';
import { pedir, recusou } from '../../app/motor.ts';
import { QAUDIO } from '../../audio-local.ts';
import { idiomaAtual, T } from '../../i18n.ts';
import { agruparVozes, type Grupo } from './grupos.ts';

export type ListaDeVozes = {
  idioma: string;
  grupos: Grupo[];
  podeClonar: boolean;
  /** Why there is no voice at all, or none of this language; else empty. */
  aviso: string;
};

type RespostaDoSistema = RespostaVozes | RespostaErro;

const VALIDADE = 60_000;

let doSistema: { idioma: string; quando: number; resposta: Promise<RespostaDoSistema> } | null = null;
let ultima: ListaDeVozes | null = null;

/** What a new block shows until `carregarVozes` has answered, so that its list doesn't blink. */
export function vozesConhecidas(): ListaDeVozes | null {
  return ultima?.idioma === idiomaAtual() ? ultima : null;
}

/** Never fails. A list that hasn't changed is the same record as before. */
export async function carregarVozes(): Promise<ListaDeVozes> {
  const idioma = idiomaAtual();
  const [resposta, motor] = await Promise.all([vozesDoSistema(idioma), QAUDIO.estado()]);
  const neurais = motor.voz || motor.locucao.length ? motor.vozes : [];
  const sistema = recusou(resposta)
    ? { vozes: [], outras: [], aviso: neurais.length ? '' : T(resposta.erro) }
    : resposta;
  const grupos = agruparVozes({ ...sistema, neurais }, idioma);
  const lista = {
    idioma,
    grupos,
    podeClonar: neurais.some(({ locucao }) => !locucao),
    aviso: sistema.aviso || (grupos.length ? '' : T('nenhuma voz instalada')),
  };
  if (!ultima || JSON.stringify(lista) !== JSON.stringify(ultima)) ultima = lista;
  return ultima;
}

/** A refusal is kept like a list, since a system without voices always refuses. A missing answer is not. */
function vozesDoSistema(idioma: string): Promise<RespostaDoSistema> {
  if (doSistema?.idioma !== idioma || Date.now() - doSistema.quando >= VALIDADE) {
    const resposta = pedir('GET /api/vozes', { idioma }).catch(() => {
      doSistema = null;
      return { erro: T('o motor não respondeu') };
    });
    doSistema = { idioma, quando: Date.now(), resposta };
  }
  return doSistema.resposta;
}
