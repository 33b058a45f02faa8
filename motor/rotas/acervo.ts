// The speech archive: its state, searching it, and listening to whole folders for it.

import type { RespostaAcervo, RespostaBuscarFala, RespostaNovaTarefa } from '../../comum/api.ts';
import { numero } from '../../comum/numeros.ts';
import { escrito } from '../../comum/registro.ts';
import { indexarEmFilho } from '../lib/fala/acervo/tarefa.ts';
import { buscar, estado, pendentes } from '../lib/fala/acervo.ts';
import { corpoDe, responder } from '../lib/mesa/http.ts';
import { pastasPadrao } from '../lib/sistema/pastas.ts';
import type { Rota } from './rota.ts';

const ACHADOS = 40;

export const ACERVO: readonly Rota[] = [
  {
    caminho: '/api/acervo',
    async atender(_, resposta) {
      const faltam = await pendentes(pastasPadrao());
      responder(resposta, 200, {
        ...(await estado()),
        pendentes: faltam.length,
      } satisfies RespostaAcervo);
    },
  },
  {
    caminho: '/api/acervo/buscar',
    async atender({ query }, resposta) {
      const limite = numero(query.get('limite'));
      const achados = await buscar(query.get('q') ?? '', { limite: limite > 0 ? limite : ACHADOS });
      responder(resposta, 200, { achados } satisfies RespostaBuscarFala);
    },
  },
  {
    caminho: '/api/acervo/indexar',
    metodo: 'POST',
    async atender({ req }, resposta) {
      const { pastas } = await corpoDe(req);
      const pedidas = [pastas].flat().map(escrito).filter(Boolean);
      const { id } = indexarEmFilho(pedidas.length ? pedidas : pastasPadrao());
      responder(resposta, 200, { id } satisfies RespostaNovaTarefa);
    },
  },
];
