// Exporting: answered as soon as a process of its own makes the film, which the page then follows as a task.

import { basename, isAbsolute, join } from 'node:path';
import type { RespostaErro, RespostaRender, RespostaRenderOcupado } from '../../comum/api.ts';
import { numero } from '../../comum/numeros.ts';
import { escrito, type Registro } from '../../comum/registro.ts';
import { type Exportacao, exportar } from '../lib/filme/exportar.ts';
import { normalizar, type Projeto } from '../lib/filme/projeto.ts';
import { corpoDe, responder } from '../lib/mesa/http.ts';
import { cartelaFinalPadrao } from '../lib/sistema/config.ts';
import { nomeDeEntrada, nomeDeProjeto } from '../lib/sistema/nomes.ts';
import { pastaRenders } from '../lib/sistema/pastas.ts';
import type { Rota } from './rota.ts';

export const RENDER: readonly Rota[] = [
  {
    caminho: '/api/render',
    metodo: 'POST',
    async atender({ req }, resposta) {
      const pedido = lerPedido(await corpoDe(req));
      const { projeto } = pedido;
      // Both refusals are answered, not thrown: they belong to the daily use of the page, not into the log.
      if (!projeto.trilhas.some(({ clipes }) => clipes.length))
        return responder(resposta, 400, { erro: 'sem clipes' } satisfies RespostaErro);
      const { tarefa, nova } = await exportar(pedido);
      if (nova) return responder(resposta, 200, { id: tarefa.id } satisfies RespostaRender);
      const erro = `já existe uma exportação em andamento para "${basename(projeto.saida)}" — espere terminar ou cancele-a`;
      responder(resposta, 409, { erro, tarefa: tarefa.id } satisfies RespostaRenderOcupado);
    },
  },
];

function lerPedido(corpo: Registro): Exportacao {
  const projeto = normalizar(corpo.projeto ?? corpo);
  projeto.saida = caminhoDaSaida(projeto);
  const { formatos, destino, cartelaFinal, duracaoAlvo } = corpo;
  const lote = Array.isArray(formatos) ? formatos.map(escrito).filter(Boolean) : [];
  return {
    projeto,
    formatos: lote.length ? [...new Set(lote)] : [projeto.formato],
    // Without a preset the project's own settings count, its own destination among them.
    destino: destino === 'maxima' ? '' : escrito(destino),
    cartelaFinal: typeof cartelaFinal === 'boolean' ? cartelaFinal : cartelaFinalPadrao(),
    duracaoAlvo: Math.max(0, numero(duracaoAlvo)),
  };
}

/** Whatever doesn't say where it wants to go is found among the deliveries. */
function caminhoDaSaida({ saida, nome }: Projeto): string {
  const pedida = escrito(saida);
  if (isAbsolute(pedida)) return pedida;
  return join(pastaRenders(), nomeDeEntrada(basename(pedida)) ?? `${nomeDeProjeto(escrito(nome))}.mp4`);
}
