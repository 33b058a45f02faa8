// "Do tema ao vídeo" for the page: the agent's tool, run as a task.

import { isAbsolute } from 'node:path';
import { emBranco } from '../../comum/registro.ts';
import { rodarFerramenta } from '../lib/agente/ferramenta-em-filho.ts';
import { pastasDoAgente } from '../lib/mesa/permitidos.ts';
import { novaTarefa } from '../lib/sistema/tarefas.ts';
import type { CorpoLido, Familia } from './rota.ts';

type Corpo = CorpoLido<'POST /api/tema-video'>;

/** What the tool is told. It could also write to any place, but the page doesn't choose one. */
const ARGUMENTOS = [
  ...['tema', 'roteiro', 'formatos', 'musica', 'pasta', 'creditoMusica', 'segundos'],
  ...['idioma', 'voz', 'estrutura', 'semente', 'legenda', 'banco'],
] as const;

export const TEMA_VIDEO = {
  'POST /api/tema-video': {
    async atender({ lerCorpo }) {
      const corpo = await lerCorpo();
      const pares = ARGUMENTOS.map((nome) => [nome, corpo[nome]]).filter(([, valor]) => !emBranco(valor));
      const pastas = await pastasDoAgente(pastasPedidas(corpo));
      const tarefa = novaTarefa('tem', { tipo: 'tema-video' });
      const pedido = { nome: 'tema_video', args: Object.fromEntries(pares), pastas };
      void rodarFerramenta(tarefa, pedido, 'a montagem parou no meio — tente de novo');
      return { id: tarefa.id };
    },
  },
} satisfies Familia;

/**
 * The person has typed these paths, and so opened them to this one call. The music stands for itself: its folder
 * may be the home folder or a disk's root, which no call may have.
 */
function pastasPedidas({ pasta, musica }: Corpo): string[] {
  return [pasta, musica].filter(
    (valor): valor is string => typeof valor === 'string' && isAbsolute(valor) && !valor.includes('\0'),
  );
}
