// Strikes words and gives them back. Each edit is one undo step, for all clips of the track that play the file.

import { repartirRiscos, riscosDe } from '../../comum/riscos.ts';
import { aviso } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { mudar } from '../app/historico.ts';
import { recusarTrancada } from '../edicao/comandos.ts';
import { chave, comNumero, idiomaAtual, T } from '../i18n.ts';
import { falaEscolhida, TX } from './estado.ts';
import { hesitacoes } from './hesitacoes.ts';
import { palavrasIsoladas } from './regras.ts';

/** The whole range takes the opposite of its first word's flag. */
export function alternarPalavras(de: number, ate: number): void {
  // Both ends are included. With flags 1, 0, 1 the first call strikes all three words and a second
  // call gives all three back, the one struck before included.
  marcar(chave('editar fala'), TX.mantidas[de] ? 0 : 1, (i) => i >= de && i <= ate);
}

export function riscarSelecao(): void {
  marcar(chave('riscar seleção'), 0, selecionada);
}

export function devolverSelecao(): void {
  marcar(chave('devolver seleção'), 1, selecionada);
}

export function restaurarTudo(): void {
  // Asked here because marcar would only return false, and the person would not learn that a
  // transcript is needed first.
  if (falaEscolhida()) marcar(chave('restaurar'), 1, () => true);
  else aviso(T('transcreva primeiro'));
}

export function riscarPorRegra(regra: 'silencio' | 'hesitacao'): void {
  const fala = falaEscolhida();
  if (!fala) {
    aviso(T('transcreva primeiro'));
    return;
  }
  const { palavras } = fala;
  const ouvido = APP.transcricoes[fala.clipe.caminho]?.idioma;
  const todas =
    regra === 'silencio' ? palavrasIsoladas(palavras) : hesitacoes(palavras, ouvido, idiomaAtual());
  // Words that no clip plays are left out, so they are neither struck nor counted in the message.
  // A null result passes through, for the next line to tell apart.
  const achadas = todas?.filter((i) => TX.tocadas[i]);
  // Null means that the language has no list, an empty array that the list found nothing. If
  // riscar returns false, no count is announced.
  if (!achadas) aviso(T('não conheço as hesitações deste idioma'));
  else if (!achadas.length) aviso(T('nada encontrado'));
  else if (riscar(new Set(achadas))) aviso(comNumero(achadas.length, T('riscadas')));
}

function riscar(quais: ReadonlySet<number>): boolean {
  return marcar(chave('riscar'), 0, (i) => quais.has(i));
}

/**
 * Serves both as the test for which words an edit reaches and as the look of a word in the
 * transcript. Without a selection it holds for no word.
 */
export function selecionada(i: number): boolean {
  return TX.selecao !== null && i >= TX.selecao.de && i <= TX.selecao.ate;
}

/** False when there are no words, or the track is locked. */
function marcar(rotulo: string, marca: 0 | 1, atinge: (i: number) => boolean): boolean {
  const fala = falaEscolhida();
  if (!fala || recusarTrancada(fala.trilha)) return false;
  // A new array is made, and the open speech keeps its own flags; the project changes only inside
  // mudar, which makes the step undoable.
  const mantidas = fala.mantidas.map((antiga, i) => (atinge(i) ? marca : antiga));
  mudar(rotulo, () => repartirRiscos(riscosDe({ ...fala, mantidas }), fala.clipes));
  return true;
}
