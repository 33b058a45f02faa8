// The field for a card's text, in the card's panel and in the caption list. One visit to the field is one
// correction: the timed words are always worked out from those at its start, and the engine learns at its end.

import { comDitas, corrigirPalavras } from '../../comum/cartelas.ts';
import type { Cartela, Trilha } from '../../comum/projeto.ts';
import type { Rajada } from '../app/rajadas.ts';
import { aprenderComEdicao } from '../legendas/aprender.ts';
import { aoVivo } from './edicao.ts';
import { segurarPainel } from './em-uso.ts';
import { areaDeTexto } from './linhas.ts';

type Opcoes = {
  /** The track whose lock refuses the typing. */
  trilha: Trilha | null;
  rajada: Rajada;
  /** Whether a correction goes to the vocabulary. */
  ensina: boolean;
};

/** `antes` is the card as it was when the field took the focus. */
let visita: { campo: HTMLTextAreaElement; antes: Cartela; ensina: boolean } | null = null;

export function textoDaCartela(cartela: Cartela, { trilha, rajada, ensina }: Opcoes): HTMLTextAreaElement {
  const campo = areaDeTexto(cartela.texto, (texto) =>
    aoVivo(trilha, rajada, () => {
      const antes = visita?.campo === campo ? visita.antes : cartela;
      Object.assign(cartela, ditasPara(texto, antes));
      cartela.texto = texto;
    }),
  );
  campo.addEventListener('focus', () => {
    if (visita && continua(visita, campo, cartela)) {
      visita.campo = campo;
      return;
    }
    encerrarVisita();
    visita = { campo, antes: { ...cartela }, ensina };
  });
  // A rebuild takes the focus away too, but has given it to the new field by the time this runs.
  campo.addEventListener('blur', () => queueMicrotask(conferirVisita));
  return segurarPainel(campo, rajada.rotulo);
}

/** Ends the visit when its field has lost the focus. The browser doesn't always say so for a removed field. */
export function conferirVisita(): void {
  if (visita?.campo !== document.activeElement) encerrarVisita();
}

function ditasPara(texto: string, antes: Cartela): Pick<Cartela, 'palavras' | '_ditas'> {
  const { palavras, _ditas } = antes;
  return { palavras, _ditas, ...(texto !== antes.texto && comDitas(antes, corrigirPalavras(antes, texto))) };
}

/** The person came back from another window, or a change from elsewhere has rebuilt the field under them. */
function continua(
  anterior: NonNullable<typeof visita>,
  campo: HTMLTextAreaElement,
  cartela: Cartela,
): boolean {
  if (anterior.campo.isConnected) return anterior.campo === campo;
  const deixadas = ditasPara(anterior.campo.value, anterior.antes);
  const { palavras, _ditas } = cartela;
  return (
    anterior.campo.value === campo.value && JSON.stringify(deixadas) === JSON.stringify({ palavras, _ditas })
  );
}

function encerrarVisita(): void {
  if (visita?.ensina) void aprenderComEdicao(visita.antes.texto, visita.campo.value);
  visita = null;
}
