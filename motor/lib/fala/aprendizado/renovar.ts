// Earlier versions took ordinary words for the person's terms, and articles for a part of them, and corrected both
// everywhere. What they learned from edits becomes here what the same edits would teach now.

import { soComuns } from '../palavras.ts';
import { chaveDaCorrecao } from './ensinar.ts';
import type { Aprendizado, Termo } from './estado.ts';
import { type Formas, formasDe } from './formas.ts';
import { ensina } from './licoes.ts';

export function renovar(estado: Aprendizado): Aprendizado {
  const { lexico, correcoes } = estado;
  for (const [chave, antiga] of [...correcoes]) {
    if (antiga.aMao) continue;
    const { ouvido, correto } = hoje(antiga.correto, antiga.ouvido);
    correcoes.delete(chave);
    if (!ensina(ouvido, correto)) continue;
    correcoes.set(chaveDaCorrecao(ouvido, antiga.contexto), { ...antiga, ouvido, correto });
  }
  for (const [antigo, item] of [...lexico]) {
    // What was heard in its place tells that it came from an edit.
    if (item.aMao || !item.variantes.size) continue;
    lexico.delete(antigo);
    const formas = [...item.variantes].map(([variante, vezes]) => ({ ...hoje(antigo, variante), vezes }));
    const variantes = new Map(
      formas.filter((uma) => ensina(uma.ouvido, uma.correto)).map(({ ouvido, vezes }) => [ouvido, vezes]),
    );
    const termo = formas[0]!.correto;
    if (variantes.size && !soComuns(termo))
      lexico.set(termo, juntos({ ...item, variantes }, lexico.get(termo)));
  }
  return estado;
}

function hoje(correto: string, ouvido: string): Formas {
  const frase = { anterior: '', emMaiusculas: !/\p{Ll}/u.test(correto) };
  return formasDe(ouvido.split(/\s+/), correto.split(/\s+/), frase);
}

function juntos(um: Termo, outro: Termo | undefined): Termo {
  if (!outro) return um;
  const { contagem, variantes, quando } = outro;
  return {
    ...um,
    contagem: um.contagem + contagem,
    variantes: new Map([...variantes, ...um.variantes]),
    quando: Math.max(um.quando, quando),
  };
}
