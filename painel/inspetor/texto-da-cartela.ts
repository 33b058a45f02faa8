// The field for a card's text, in the card's panel and in the caption list. One visit to the field is one
// correction: the timed words are always worked out from those at its start, and the engine learns at its end.

import { ditasDe, ehLegenda, emOutroInicio } from '../../comum/cartelas.ts';
import { ENCOSTADO } from '../../comum/numeros.ts';
import { type Cartela, emComum, type PalavraCronometrada, type Trilha } from '../../comum/projeto.ts';
import { APP } from '../app/estado.ts';
import type { Rajada } from '../app/rajadas.ts';
import { aprenderComEdicao } from '../legendas/aprender.ts';
import { afastandoTitulos, todasAsCartelas } from '../legendas/cartelas.ts';
import { vigiarEmoji } from '../legendas/emoji.ts';
import { camposPara, ditasPara } from './corrigida.ts';
import { aoVivo } from './edicao.ts';
import { segurarPainel } from './em-uso.ts';
import { areaDeTexto } from './linhas.ts';

type Opcoes = {
  /** The track whose lock refuses the typing. */
  trilha: Trilha | null;
  rajada: Rajada;
  /** Whether a correction goes to the vocabulary; unless told, that of a card made from speech. */
  ensina?: boolean;
};

/** `antes` is the card as it was when the field took the focus, and `vizinhas` what the cards around it say. */
type Visita = {
  campo: HTMLTextAreaElement;
  antes: Cartela;
  vizinhas: PalavraCronometrada[];
  ensina: boolean;
};

let visita: Visita | null = null;

/** What a card said when its field last took the focus: a word may be cut from one card and pasted into the next. */
const diziam = new WeakMap<Cartela, PalavraCronometrada[]>();

/** Seconds. */
const AO_LADO = 1;

export function textoDaCartela(
  cartela: Cartela,
  { trilha, rajada, ensina = ditasDe(cartela).length > 0 }: Opcoes,
): HTMLTextAreaElement {
  const campo = areaDeTexto(cartela.texto, (texto) =>
    aoVivo(trilha, rajada, () => {
      const { antes, vizinhas } = visita?.campo === campo ? visita : { antes: { ...cartela }, vizinhas: [] };
      const escrever = (): void => {
        Object.assign(cartela, ditasPara(texto, antes, vizinhas, APP.projeto), { texto });
      };
      if (ehLegenda(cartela)) escrever();
      else afastandoTitulos(escrever);
    }),
  );
  vigiarEmoji(campo);
  campo.addEventListener('focus', () => {
    if (visita && continua(visita, campo, cartela)) {
      visita.campo = campo;
      return;
    }
    encerrarVisita();
    visita = { campo, antes: { ...cartela }, vizinhas: vizinhasDe(cartela), ensina };
    diziam.set(cartela, ditasDe(cartela));
  });
  // A rebuild takes the focus away too, but has given it to the new field by the time this runs.
  campo.addEventListener('blur', () => queueMicrotask(conferirVisita));
  return segurarPainel(campo, rajada.rotulo);
}

/** Ends the visit when its field has lost the focus. The browser doesn't always say so for a removed field. */
export function conferirVisita(): void {
  if (visita?.campo !== document.activeElement) encerrarVisita();
}

/** The one that holds the caret. */
export function campoDaCartela(): HTMLTextAreaElement | null {
  return visita?.campo === document.activeElement ? (visita?.campo ?? null) : null;
}

/** What they say, and what has just been taken out of them: in order, timed from the card's start. */
function vizinhasDe(cartela: Cartela): PalavraCronometrada[] {
  return todasAsCartelas()
    .filter((outra) => outra !== cartela && outra._ouvidaEm === cartela._ouvidaEm)
    .filter((outra) => emComum(outra, cartela) > -AO_LADO)
    .flatMap((outra) => {
      const ditas = ditasDe(outra);
      const tiradas = (diziam.get(outra) ?? []).filter(
        (dizia) =>
          !ditas.some(({ de, ate }) => Math.min(ate, dizia.ate) - Math.max(de, dizia.de) > ENCOSTADO),
      );
      return emOutroInicio([...ditas, ...tiradas], cartela.inicio - outra.inicio);
    })
    .sort((a, b) => a.de - b.de);
}

/** The person came back from another window, or a change from elsewhere has rebuilt the field under them. */
function continua(anterior: Visita, campo: HTMLTextAreaElement, cartela: Cartela): boolean {
  if (anterior.campo.isConnected) return anterior.campo === campo;
  const { antes, vizinhas } = anterior;
  const deixadas = camposPara(anterior.campo.value, antes, vizinhas, APP.projeto);
  const { palavras, _ditas, _cedeu, _ouvidaAos } = cartela;
  const agora = { palavras, _ditas, _cedeu, _ouvidaAos };
  return anterior.campo.value === campo.value && JSON.stringify(deixadas) === JSON.stringify(agora);
}

function encerrarVisita(): void {
  if (visita?.ensina) void aprenderComEdicao(visita.antes, visita.campo.value);
  visita = null;
}
