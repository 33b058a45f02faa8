// How a learned word is spelled: an edit that changes nothing but capitals says so.

import type { CartelasVizinhas, TrocaAprendida } from '../../../../comum/api.ts';
import { acabaFrase } from '../../../../comum/palavras.ts';
import { semPontuacao } from './ensinar.ts';
import type { Aprendizado } from './estado.ts';
import { comoNoTexto, palavrasDe } from './formas.ts';

type Edicao = { antes: string; depois: string; vizinhas?: CartelasVizinhas | undefined; desfeita?: boolean };

/** Gives the words that are written otherwise from now on. */
export function reescreverTermos(estado: Aprendizado, edicao: Edicao): TrocaAprendida[] {
  const { antes, depois } = edicao;
  if (antes === depois || antes.toLowerCase() !== depois.toLowerCase()) return [];
  return [...estado.lexico].flatMap(([termo, { aMao }]) => {
    const forma = aMao ? undefined : formaNova(termo, edicao);
    if (!forma || forma === termo) return [];
    reescrever(estado, termo, forma);
    return [{ de: termo, para: forma, nota: 1 }];
  });
}

/** Undefined where the edit leaves the word alone, or says nothing about it. */
function formaNova(termo: string, { antes, depois, vizinhas, desfeita }: Edicao): string | undefined {
  const [velhas, novas] = [palavrasDe(antes), palavrasDe(depois)];
  // Somebody has put the whole text into other letters.
  if (novas.length > 1 && novas.every((nova, i) => nova !== velhas[i])) return undefined;
  const emMaiusculas = !/\p{Ll}/u.test(depois);
  if (emMaiusculas && !desfeita) return undefined;
  const tamanho = palavrasDe(termo).length;
  for (let i = 0; i + tamanho <= novas.length; i++) {
    const [velha, nova] = [velhas, novas].map((palavras) =>
      semPontuacao(palavras.slice(i, i + tamanho).join(' ')),
    );
    if (!nova || nova === velha || nova.toLowerCase() !== termo.toLowerCase()) continue;
    const anterior = i ? novas[i - 1] : palavrasDe(vizinhas?.antes ?? '').at(-1);
    const comecaFrase = !anterior || acabaFrase(anterior);
    // The capital of a sentence's first word is no part of the name.
    if (comecaFrase && nova.slice(1) === termo.slice(1)) continue;
    return emMaiusculas ? comoNoTexto(nova) : nova;
  }
  return undefined;
}

function reescrever(estado: Aprendizado, de: string, para: string): void {
  const termo = estado.lexico.get(de)!;
  estado.lexico.delete(de);
  estado.lexico.set(para, termo);
  for (const correcao of estado.correcoes.values()) if (correcao.correto === de) correcao.correto = para;
  for (const linha of estado.historico) if (linha.para === de) linha.para = para;
}
