// Two measurements by which the person decides: how loud a file is, and what an enlargement brings.

import { mensagemDe } from '../../comum/erros.ts';
import { medirSom } from '../lib/analise/medidor.ts';
import { quadroDeComparacao, type Tratamento } from '../lib/mesa/comparacao.ts';
import { Recusa, responder } from '../lib/mesa/http.ts';
import { existe } from '../lib/sistema/existe.ts';
import { ateSair } from './ate-sair.ts';
import type { Familia, Pedido } from './rota.ts';

export const MEDIDOR = {
  'GET /api/audio': {
    arquivo: true,
    async atender({ query }, resposta) {
      const arquivo = query.get('f') ?? '';
      if (!(await existe(arquivo))) throw new Recusa(404, 'sem arquivo');
      // Whatever stops the measurement becomes a 500 whose text is the error's own message, cut to
      // 200 characters.
      return medirSom(arquivo, ateSair(resposta)).catch((erro: Error) => {
        throw new Recusa(500, erro.message.slice(0, 200));
      });
    },
  },
  'GET /api/preview': {
    arquivo: true,
    async atender({ query }, resposta) {
      const arquivo = query.get('f') ?? '';
      if (!(await existe(arquivo))) return responder(resposta, 404, 'x', 'text/plain');
      // With `cru=1` the treatment is null and the other settings in the query are not even read.
      // An absent or empty `t` means second 1, but "0" is a string that isn't empty, so it stays.
      const pedido = {
        arquivo,
        t: query.get('t') || 1,
        resolucao: query.get('res') ?? '',
        tratamento: query.get('cru') === '1' ? null : tratamentoDe(query),
      };
      try {
        responder(resposta, 200, await quadroDeComparacao(pedido, ateSair(resposta)), 'image/jpeg');
      } catch (erro) {
        // An answer that was destroyed has nobody waiting for it, so its failure is not logged.
        if (!resposta.destroyed) console.error('comparação falhou:', mensagemDe(erro));
        responder(resposta, 500, 'erro', 'text/plain');
      }
    },
  },
} satisfies Familia;

/**
 * Values go on as the strings they came as, and only absent or empty ones get the default:
 * `nitidez=0` stays "0" and does not fall back to 0.7.
 */
function tratamentoDe(query: Pedido<'GET /api/preview'>['query']): Tratamento {
  return {
    nitidez: query.get('nitidez') || 0.7,
    brilho: query.get('brilho') || 0,
    contraste: query.get('contraste') || 1,
    saturacao: query.get('saturacao') || 1,
    neural: query.get('neural') ?? '',
  };
}
