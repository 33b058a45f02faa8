// Recorders of one talk may be set to unlike loudness, or level themselves. The louder one would then write what everybody
// says, as it hears it from across the table.

import { agrupar } from '../agrupar.ts';
import { semPontuacao } from '../palavras.ts';
import { porSegundo } from '../por-segundo.ts';
import { contem, meioDe, type Trilha } from '../projeto.ts';
import type { Dita } from './abafadas.ts';
import { quemRepete } from './repetidas.ts';

/** Of the words that both hear, each of two people says at least this part. */
const PARTE = 0.05;
/** dB by which a recorder hears the person beside it and the one across the table apart, compared with the other recorder. */
const DISTANCIA = 12;

/**
 * By how many dB each recorder is to be raised to be set like the loudest one. Two of them hear a word unlike by one of two
 * differences, one for each person, and halfway between them lies how much louder the one is set:
 *
 *     -14 -13 -12 -12                 +2 +3 +3 +4     the first one is set 5 dB lower
 */
export function acertosDosGravadores(ditas: readonly Dita[]): Map<Trilha, number> {
  const trilhas = [...agrupar(ditas, ({ trilha }) => trilha)];
  const acertos = new Map<Trilha, number>();
  for (const [i, [trilha, suas]] of trilhas.entries())
    for (const [outra, dela] of trilhas.slice(i + 1)) {
      // A camera hears both people from afar, however loud it is.
      const diferenca = trilha.tipo === outra.tipo && !acertos.has(outra) ? maisAlto(suas, dela) : 0;
      if (!diferenca) continue;
      const seu = acertos.get(trilha) ?? 0;
      acertos.set(trilha, seu).set(outra, seu + diferenca);
    }
  const menor = Math.min(...acertos.values());
  return new Map([...acertos].map(([trilha, acerto]) => [trilha, acerto - menor]));
}

/** By how many dB the first recorder is set louder; 0 where they don't hear the same two people. */
function maisAlto(umas: readonly Dita[], outras: readonly Dita[]): number {
  if (!quemRepete(outras)(umas.map(({ palavra, inicio }) => ({ texto: palavra.texto, inicio })))) return 0;
  const em = porSegundo(outras);
  const diferencas = umas
    .flatMap((dita) => {
      const texto = semPontuacao(dita.palavra.texto);
      const mesma = em(dita.inicio, dita.fim).find(
        (outra) =>
          semPontuacao(outra.palavra.texto) === texto &&
          (contem(dita, meioDe(outra)) || contem(outra, meioDe(dita))),
      );
      return mesma ? dita.nivel - mesma.nivel : [];
    })
    .sort((a, b) => a - b);
  const [perto, longe] = emDoisGrupos(diferencas);
  return longe - perto >= DISTANCIA ? (perto + longe) / 2 : 0;
}

/** The medians of the two groups that are the furthest apart, each of which holds enough of the values. */
function emDoisGrupos(valores: readonly number[]): [number, number] {
  const minimo = Math.max(1, Math.ceil(valores.length * PARTE));
  let [corte, vao] = [0, 0];
  for (let i = minimo; i <= valores.length - minimo; i++)
    if (valores[i]! - valores[i - 1]! > vao) [corte, vao] = [i, valores[i]! - valores[i - 1]!];
  const mediana = (grupo: readonly number[]): number => grupo[grupo.length >> 1] ?? 0;
  return [mediana(valores.slice(0, corte)), mediana(valores.slice(corte))];
}
