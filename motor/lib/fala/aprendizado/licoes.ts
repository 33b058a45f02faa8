// What a correction teaches that the person made in a caption, and how that is taken back.

import { chaveFrase, distancia, normalizar, semelhanca } from '../fonetica.ts';
import { digitosDe, emAlgumIdioma, saoDatas, soComuns, soFiguras } from '../palavras.ts';
import { contarTermo, guardarCorrecao, semPontuacao } from './ensinar.ts';
import type { Aprendizado, Contagens, Correcao } from './estado.ts';

export type Licao = {
  ouvido: string;
  correto: string;
  /** The words around it; null where there are none. */
  contexto: string | null;
};

/** A slip of the finger is so many letters off. */
const LETRAS_DO_DESLIZE = 2;

/** Says whether there was something to learn. */
export function aprenderLicao(estado: Aprendizado, licao: Licao): boolean {
  const { ouvido, correto, contexto } = semPontuacaoEm(licao);
  if (!ensina(ouvido, correto)) return false;
  // The person has put back what was heard.
  if (tirarLicao(estado, { ouvido: correto, correto: ouvido, contexto })) return false;
  if (endireitar(estado, { ouvido, correto, contexto })) return true;
  const termo = !soComuns(correto);
  // Nothing would ever tell where it holds.
  if (!termo && !contexto && soComuns(ouvido)) return false;
  const quando = Date.now();
  guardarCorrecao(estado, { ouvido, correto, contexto, quando });
  if (termo) contarTermo(estado, correto, ouvido, quando);
  return true;
}

/** Figures, months and weekdays are said each time anew: who corrects one says nothing about the next. */
export function ensina(ouvido: string, correto: string): boolean {
  if (!chaveFrase(ouvido) || !correto || soFiguras(correto) || saoDatas(ouvido, correto)) return false;
  return !/\d/.test(ouvido) || digitosDe(ouvido) === digitosDe(correto);
}

/** For an edit that was undone. */
export function desaprenderLicao(estado: Aprendizado, licao: Licao): void {
  const { ouvido, correto, contexto } = semPontuacaoEm(licao);
  if (!ensina(ouvido, correto)) return;
  if (!tirarLicao(estado, { ouvido, correto, contexto }))
    endireitar(estado, { ouvido: correto, correto: ouvido, contexto });
}

function semPontuacaoEm({ ouvido, correto, contexto }: Licao): Licao {
  return {
    ouvido: semPontuacao(ouvido),
    correto: semPontuacao(correto),
    contexto: contexto && normalizar(contexto) ? contexto : null,
  };
}

/**
 * Somebody who wrote "Supabse" puts it right at once. What led to the slip then leads to the right form, and the slip is
 * forgotten. A form that is a word or a name was meant.
 */
function endireitar(estado: Aprendizado, { ouvido, correto, contexto }: Licao): boolean {
  if (distancia(ouvido.toLowerCase(), correto.toLowerCase()) > LETRAS_DO_DESLIZE) return false;
  if (emAlgumIdioma(ouvido)) return false;
  const [, deslize] =
    aprendidas(estado).find(
      ([, { contagem, correto: escrito }]) => contagem === 1 && mesmaForma(escrito, ouvido),
    ) ?? [];
  if (!deslize) return false;
  tirarLicao(estado, deslize);
  return aprenderLicao(estado, { ...deslize, correto, contexto: deslize.contexto ?? contexto });
}

/** Takes back one time that it was taught. Says whether it was. */
function tirarLicao(estado: Aprendizado, { ouvido, correto, contexto }: Licao): boolean {
  const emVolta = (correcao: Correcao): number => semelhanca(correcao.contexto ?? '', contexto ?? '');
  const [achada] = aprendidas(estado)
    .filter(([, outra]) => mesmaForma(outra.ouvido, ouvido) && mesmaForma(outra.correto, correto))
    .sort(([, a], [, b]) => emVolta(b) - emVolta(a));
  const escrito = achada?.[1].correto ?? correto;
  const termo = estado.lexico.get(escrito);
  if (!achada && !termo?.variantes.has(ouvido)) return false;
  if (achada) {
    const [chave, correcao] = achada;
    correcao.contagem--;
    if (!correcao.contagem) estado.correcoes.delete(chave);
    const linha = estado.historico.findIndex(({ de, para }) => de === ouvido && para === correto);
    if (linha >= 0) estado.historico.splice(linha, 1);
  }
  if (termo) {
    termo.contagem--;
    descontar(termo.variantes, ouvido);
    if (!termo.contagem) estado.lexico.delete(escrito);
  }
  return true;
}

function descontar(vezes: Contagens, chave: string): void {
  const restam = (vezes.get(chave) ?? 0) - 1;
  if (restam > 0) vezes.set(chave, restam);
  else vezes.delete(chave);
}

/** The corrections that come from edits. What was taught in so many words stays as it stands. */
function aprendidas({ correcoes }: Aprendizado): [string, Correcao][] {
  return [...correcoes].filter(([, { aMao }]) => !aMao);
}

function mesmaForma(a: string, b: string): boolean {
  return a.toLowerCase() === b.toLowerCase();
}
