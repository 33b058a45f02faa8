// A film as a table of cases writes it, and as it is compared: a list for each track, in which "mar 2-6" lies there.

import { arredondar } from '../comum/numeros.ts';
import { criarNormalizador, fimDoClipe, type Projeto } from '../comum/projeto.ts';

const { normalizar } = criarNormalizador((prefixo) => prefixo);

/**
 * A track whose id begins with `v` holds pictures, one with `t` titles, and any other sounds. A clip called "foto…" is a photo,
 * and a title called "parte…" one part of a long one.
 */
export function filme(trilhas: Record<string, string[]>): Projeto {
  return normalizar({
    trilhas: Object.entries(trilhas).map(([id, escritos]) => {
      const itens = escritos.map((escrito) => {
        const [nome = '', inicio, fim] = escrito.split(/[ -]/);
        return { nome, inicio: Number(inicio), fim: Number(fim) };
      });
      const clipes = itens.map(({ nome, inicio, fim }) => ({
        caminho: `${nome}.mp4`,
        inicio,
        saida: fim - inicio,
        _duracaoArquivo: 60,
        ...(nome.startsWith('foto') && { congelar: fim - inicio }),
      }));
      const textos = itens.map(({ nome, inicio, fim }) => {
        return { texto: nome, inicio, fim, ...(nome.startsWith('parte') && { pedido: 'longo' }) };
      });
      if (id.startsWith('t')) return { id, tipo: 'texto', textos };
      return { id, tipo: id.startsWith('v') ? 'video' : 'audio', clipes };
    }),
  });
}

export const escrever = ({ trilhas }: Pick<Projeto, 'trilhas'>): string[] =>
  trilhas.map(({ clipes, textos }) =>
    [
      ...clipes.map((um) => ({ nome: um.caminho.slice(0, -4), inicio: um.inicio, fim: fimDoClipe(um) })),
      ...textos.map(({ texto, inicio, fim }) => ({ nome: texto, inicio, fim })),
    ]
      .map(({ nome, inicio, fim }) => `${nome} ${arredondar(inicio, 2)}-${arredondar(fim, 2)}`)
      .join(', '),
  );
