// The check of a delivery: an export that ended well may still be too quiet, clip, or have lost its end,
// and the person would find out only after posting.

import type { Conferencia, ItemDeConferencia, ItemMedido } from '../../../comum/api.ts';
import { mensagemDe } from '../../../comum/erros.ts';
import { VOLUME_DA_REDE } from '../../../comum/volume-da-rede.ts';
import { duracao, duracaoPerdida, legibilidade, loudness, picoReal, type Resultado } from './oraculos.ts';

export type OpcoesDeConferencia = {
  arquivo: string;
  alvoLufs?: number;
  /** Wider than the oracle's own: the networks level the sound again, so near is enough. */
  toleranciaLu?: number;
  /** dBTP. */
  tetoPico?: number;
  /** Seconds. Without it, the length is judged only for a file that holds less than its header tells. */
  duracaoEsperada?: number | null;
  cartelas?: readonly object[];
  signal?: AbortSignal | undefined;
};

type Verificacao<Id> = { id: Id; nome: string; mudanca: string };

const QUEM = 'você';

const DURACAO: Verificacao<'duracao'> = {
  id: 'duracao',
  nome: 'Duração',
  mudanca: 'confira o fim do último clipe e exporte de novo',
};

/** Never fails for a bad file: what can't be measured is told as not verified. */
export async function conferir(opcoes: OpcoesDeConferencia): Promise<Conferencia> {
  const itens = (await Promise.all(verificacoes(opcoes))).filter((feita) => feita !== null);
  // A measure that was ended would pass for one that can't be made.
  opcoes.signal?.throwIfAborted();
  const medidos = itens.filter(({ naoVerificado }) => !naoVerificado);
  const falhas = medidos.filter(({ ok }) => !ok).length;
  const semFalhas = medidos.length ? 'APROVADO' : 'NÃO VERIFICADO';
  return {
    veredito: falhas ? 'AJUSTAR' : semFalhas,
    itens,
    resumo: { medidos: medidos.length, falhas, naoVerificados: itens.length - medidos.length },
  };
}

function verificacoes(opcoes: OpcoesDeConferencia): (Promise<ItemDeConferencia | null> | null)[] {
  const { arquivo, alvoLufs = VOLUME_DA_REDE, toleranciaLu = 1, tetoPico = -1, cartelas, signal } = opcoes;
  const esperada = opcoes.duracaoEsperada ?? 0;
  return [
    item(loudness(arquivo, { alvo: alvoLufs, tolerancia: toleranciaLu, signal }), {
      id: 'loudness',
      nome: 'Volume (LUFS)',
      mudanca: `ligue "Normalizar o som" na exportação (alvo ${alvoLufs} LUFS)`,
    }),
    item(picoReal(arquivo, { teto: tetoPico, signal }), {
      id: 'picoReal',
      nome: 'Pico real (dBTP)',
      mudanca: 'ligue "Normalizar o som": o limitador de pico real segura o estouro',
    }),
    esperada > 0 ? item(duracao(arquivo, esperada), DURACAO) : seIncompleto(arquivo),
    cartelas?.length
      ? item(legibilidade(cartelas), {
          id: 'legibilidade',
          nome: 'Legendas legíveis',
          mudanca: 'encurte ou divida a cartela indicada',
        })
      : null,
  ];
}

async function seIncompleto(arquivo: string): Promise<ItemDeConferencia | null> {
  // A file that can't be read at all is told as not verified by the other items.
  const perda = await duracaoPerdida(arquivo).catch(() => null);
  return perda && item(Promise.resolve(perda), DURACAO);
}

async function item<const Id, Medida, Alvo>(
  medicao: Promise<Resultado<Medida, Alvo>>,
  { id, nome, mudanca }: Verificacao<Id>,
): Promise<ItemMedido<Id, Medida, Alvo>> {
  const semConselho = { problema: null, mudanca: null, quem: null };
  try {
    const { ok, indeterminado: naoVerificado = false, medida, alvo, mensagem } = await medicao;
    const conselho = ok ? semConselho : { problema: mensagem, mudanca, quem: QUEM };
    return { id, nome, ok, naoVerificado, onde: null, medida, alvo, resumo: mensagem, ...conselho };
  } catch (erro) {
    const resumo = mensagemDe(erro).slice(0, 200);
    const nada = { onde: null, medida: null, alvo: null };
    return { id, nome, ok: false, naoVerificado: true, ...nada, resumo, ...semConselho };
  }
}
