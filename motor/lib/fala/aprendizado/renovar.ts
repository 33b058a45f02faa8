// Earlier versions took ordinary words for the person's terms, and articles for a part of them, and corrected both
// everywhere. What they learned from edits becomes here what the same edits would teach now.

import { soComuns } from '../palavras.ts';
import { chaveDaCorrecao } from './ensinar.ts';
import type { Aprendizado, Termo } from './estado.ts';
import { type Formas, formasDe } from './formas.ts';
import { contextoDaLicao } from './licoes.ts';

export function renovar(estado: Aprendizado): Aprendizado {
  const { lexico, correcoes } = estado;
  for (const [chave, antiga] of [...correcoes]) {
    if (antiga.aMao) continue;
    const formas = hoje(antiga.correto, antiga.ouvido);
    const contexto = contextoDaLicao({ ...formas, contexto: antiga.contexto });
    correcoes.delete(chave);
    // Nobody can tell any more where it was made.
    if (contexto === undefined) continue;
    const { ouvido, correto } = formas;
    correcoes.set(chaveDaCorrecao(ouvido, contexto), { ...antiga, ouvido, correto, contexto });
  }
  for (const [antigo, item] of [...lexico]) {
    // What was heard in its place tells that it came from an edit.
    if (item.aMao || !item.variantes.size) continue;
    lexico.delete(antigo);
    const termo = hoje(antigo).correto;
    if (!soComuns(termo)) lexico.set(termo, juntos(item, lexico.get(termo)));
  }
  return estado;
}

function hoje(correto: string, ouvido = ''): Formas {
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
