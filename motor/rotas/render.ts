// Exporting: answered as soon as a process of its own makes the film, which the page then follows as a task.

import { basename, isAbsolute, join } from 'node:path';
import type { RespostaRenderOcupado } from '../../comum/api.ts';
import { numero } from '../../comum/numeros.ts';
import { escrito } from '../../comum/registro.ts';
import { arquivosDe, type Exportacao, exportar } from '../lib/filme/exportar.ts';
import { vozSoa } from '../lib/filme/montagem.ts';
import { normalizar, type Projeto } from '../lib/filme/projeto.ts';
import { registrarProjeto } from '../lib/mesa/permitidos.ts';
import { cartelaFinalPadrao } from '../lib/sistema/config.ts';
import { existe } from '../lib/sistema/existe.ts';
import { nomeDeEntrada, nomeDeProjeto } from '../lib/sistema/nomes.ts';
import { pastaRenders, pastasDeSaida } from '../lib/sistema/pastas.ts';
import { discoResponde } from '../lib/sistema/plataforma.ts';
import { type CorpoLido, type Familia, Negativa } from './rota.ts';

export const RENDER = {
  'POST /api/render': {
    async atender({ lerCorpo }) {
      const pedido = lerPedido(await lerCorpo());
      const { projeto } = pedido;
      // Both refusals are returned, not thrown: they belong to the daily use of the page, not into the log.
      if (!projeto.trilhas.some(({ clipes }) => clipes.length))
        return new Negativa(400, { erro: 'sem clipes' });
      if (!(await discoResponde(projeto.saida)))
        return new Negativa(503, {
          erro: 'o disco de destino não responde — confira se ele está ligado, ou escolha outra pasta',
        });
      const { tarefa, nova, saida } = await exportar(pedido);
      if (nova) return { id: tarefa.id };
      const erro = `já existe uma exportação em andamento para "${basename(saida)}" — espere terminar ou cancele-a`;
      const ocupado: RespostaRenderOcupado = { erro, tarefa: tarefa.id };
      return new Negativa(409, ocupado);
    },
  },
  'POST /api/saida-prevista': {
    async atender({ lerCorpo }) {
      const arquivo = arquivosDe(lerPedido(await lerCorpo())).at(-1) ?? '';
      return { arquivo, existe: (await discoResponde(arquivo)) && (await existe(arquivo)) };
    },
  },
  'GET /api/pastas-saida': {
    async atender() {
      return { pastas: await pastasDeSaida() };
    },
  },
} satisfies Familia;

function lerPedido(corpo: CorpoLido<'POST /api/render'>): Exportacao {
  const projeto = normalizar(corpo.projeto ?? corpo, { manterEspecies: true });
  projeto.saida = caminhoDaSaida(projeto);
  projeto.audio.ducking &&= vozSoa(projeto);
  const { formatos, destino, cartelaFinal, duracaoAlvo, substituir } = corpo;
  const lote = Array.isArray(formatos) ? formatos.map(escrito).filter(Boolean) : [];
  return {
    projeto,
    formatos: lote.length ? [...new Set(lote)] : [projeto.formato],
    // Without a preset the project's own settings count, its own destination among them.
    destino: destino === 'maxima' ? '' : escrito(destino),
    cartelaFinal: typeof cartelaFinal === 'boolean' ? cartelaFinal : cartelaFinalPadrao(),
    duracaoAlvo: Math.max(0, numero(duracaoAlvo)),
    substituir: substituir === undefined ? null : [substituir].flat().map(escrito),
    // The page shows and checks the film next, also where the path rules open no folder, as in a disk's root.
    aoGravar: registrarProjeto,
  };
}

/** Whatever doesn't say where it wants to go is found among the deliveries. */
function caminhoDaSaida({ saida, nome }: Projeto): string {
  const pedida = escrito(saida);
  if (isAbsolute(pedida)) return pedida;
  return join(pastaRenders(), nomeDeEntrada(basename(pedida)) ?? `${nomeDeProjeto(escrito(nome))}.mp4`);
}
