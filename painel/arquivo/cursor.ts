// Keeps the caret on its word where captions are made anew under whoever is writing in one: without a field, the next
// letters would be shortcuts.

import { ditasNoTempo, segundoDitoEm } from '../../comum/cartelas.ts';
import { clipesDoArquivo, ondeToca, tempoNaTimeline } from '../../comum/clipes.ts';
import { type Cartela, type Clipe, meioDe, type Projeto } from '../../comum/projeto.ts';
import { APP, type Selecao } from '../app/estado.ts';
import { itemSelecionado } from '../app/projeto.ts';

/** How many letters of the card stand before the caret, and whether a blank comes after them. */
type Cursor = { selecao: Selecao; letras: number; comBranco: boolean };

/** Where `projeto`, which is about to take the place of the open one, says the word at the caret. Null when it doesn't. */
export function cursorEm(projeto: Projeto, campo: HTMLTextAreaElement): Cursor | null {
  const achado = itemSelecionado();
  if (achado?.tipo !== 'texto' || !achado.item) return null;
  const { trilha, item: cartela } = achado;
  const escrito = campo.value.slice(0, campo.selectionEnd);
  const letras = quantasLetras(escrito);
  const palavra = palavrasDa(cartela).findLast(({ antes }, i) => i === 0 || antes < letras);
  if (!palavra) return null;
  const t = ondeSeDiz(projeto, cartela, palavra.t);
  if (t === undefined) return null;

  const textos = projeto.trilhas.find(({ id }) => id === trilha.id)?.textos ?? [];
  const [nova] = textos
    .flatMap((uma, indice) => palavrasDa(uma).map((dela) => ({ ...dela, indice })))
    .sort((a, b) => Math.abs(a.t - t) - Math.abs(b.t - t));
  if (!nova) return null;
  return {
    selecao: { trilha: trilha.id, tipo: 'texto', indice: nova.indice },
    letras: nova.antes + Math.min(letras - palavra.antes, nova.letras),
    comBranco: /\s$/.test(escrito),
  };
}

/** In the field that has taken the place of the other one. */
export function porCursor({ letras, comBranco }: Cursor): void {
  const campo = document.activeElement;
  if (!(campo instanceof HTMLTextAreaElement)) return;
  const { value } = campo;
  let lugar = 0;
  while (lugar < value.length && quantasLetras(value.slice(0, lugar)) < letras) lugar++;
  // The next letter begins a word, and takes the blank before it into the card.
  if (comBranco && lugar === value.length) campo.setRangeText(' ', lugar, lugar);
  if (comBranco) lugar++;
  campo.setSelectionRange(lugar, lugar);
}

/** The moment of the timeline at which each word is said, and how many letters of the card come before it. */
function palavrasDa(cartela: Cartela): { t: number; antes: number; letras: number }[] {
  let antes = 0;
  return ditasNoTempo(cartela).map((dita) => {
    const letras = quantasLetras(dita.texto);
    antes += letras;
    return { t: meioDe(dita), antes: antes - letras, letras };
  });
}

/** The film may have been cut as well. Of several clips that say it, the one nearest to where it was said counts. */
function ondeSeDiz(projeto: Projeto, cartela: Cartela, t: number): number | undefined {
  const segundo = segundoDitoEm(APP.projeto, cartela, t);
  if (segundo === undefined) return undefined;
  const longe = (clipe: Clipe): number => Math.abs(tempoNaTimeline(clipe, segundo) - t);
  const clipes = clipesDoArquivo(projeto, cartela._ouvidaEm).sort((a, b) => longe(a) - longe(b));
  return ondeToca(clipes, { inicio: segundo, fim: segundo });
}

function quantasLetras(texto: string): number {
  return texto.replace(/\s/g, '').length;
}
