// Reference films: measuring one as a task, and listing and opening the packages made so far.

import { escrito } from '../../comum/registro.ts';
import { abrirPacote, ehIdDePacote, listarPacotes } from '../lib/analise/referencia.ts';
import { Recusa } from '../lib/mesa/http.ts';
import { existe } from '../lib/sistema/existe.ts';
import { pastaReferencias } from '../lib/sistema/pastas.ts';
import { novaTarefa } from '../lib/sistema/tarefas.ts';
import { iniciarEmFilho } from './em-filho.ts';
import { caminhoDeMidia } from './recusar.ts';
import type { Familia } from './rota.ts';

export const REFERENCIA = {
  'POST /api/referencia': {
    async atender({ lerCorpo }) {
      const corpo = await lerCorpo();
      const caminho = await caminhoDeMidia(corpo.caminho);
      if (!(await existe(caminho))) throw new Recusa(404, 'o vídeo de referência não existe');
      const opcoes = {
        pastaBase: pastaReferencias(),
        idioma: escrito(corpo.idioma) || 'auto',
        modelo: escrito(corpo.modelo) || 'auto',
        sobrescrever: false,
      };
      return iniciarEmFilho(novaTarefa('ref', { tipo: 'referencia' }), 'referencia', { caminho, opcoes });
    },
  },
  'GET /api/referencias': {
    soGet: true,
    async atender() {
      return { referencias: await listarPacotes() };
    },
  },
  'GET /api/referencia/pacote': {
    soGet: true,
    async atender({ query }) {
      const id = query.get('id') ?? '';
      if (!ehIdDePacote(id)) throw new Recusa(400, 'identificador de referência inválido');
      const pacote = await abrirPacote(id);
      if (!pacote) throw new Recusa(404, 'não achei esse pacote de referência');
      return pacote;
    },
  },
} satisfies Familia;
