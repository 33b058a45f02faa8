// Recording sound on a track: the devices, the armed input's meter, and the take.

import { escrito } from '../../comum/registro.ts';
import * as gravacao from '../lib/gravacao/audio.ts';
import { somDoComputador } from '../lib/gravacao/audio-io.ts';
import { analisar } from '../lib/gravacao/diagnostico.ts';
import { cancelarSeSaiu } from './ate-sair.ts';
import { criarDasPaginas } from './das-paginas.ts';
import { recusarCom } from './recusar.ts';
import { type Familia, Negativa } from './rota.ts';

/**
 * Shared by the routes below and by those that collect open recordings, which find it by ids that
 * begin with rec.
 */
export const TAKES_DE_SOM = criarDasPaginas(gravacao.parar);

export const GRAVACAO = {
  'GET /api/audio/entradas': { atender: () => gravacao.dispositivos() },
  'GET /api/audio/som-do-computador': { atender: () => somDoComputador() },
  'POST /api/gravacao/escutar': {
    async atender({ lerCorpo }) {
      const { entrada, canais, canal } = await lerCorpo();
      return gravacao.escutar({ entrada, canais, canal }).catch(recusarCom(400));
    },
  },
  'GET /api/gravacao/escuta': { atender: () => gravacao.nivelDeEscuta() ?? { escutando: false } },
  'POST /api/gravacao/desarmar': { atender: () => gravacao.pararEscuta() },
  'POST /api/gravacao/iniciar': {
    async atender({ lerCorpo }, resposta) {
      // Only these fields go on to the recorder; anything else in the body is dropped.
      const { trilha, entrada, canais, canal, taxa, bits, de, projeto } = await lerCorpo();
      // Not awaited here: the pending start is handed over with the response and the way to cancel
      // it, while the recorder may still be opening.
      const inicio = gravacao.iniciar({ trilha, entrada, canais, canal, taxa, bits, de, projeto });
      const aberta = await cancelarSeSaiu(resposta, inicio, gravacao.cancelar).catch(recusarCom(400));
      TAKES_DE_SOM.seguir(aberta.id, resposta);
      return aberta;
    },
  },
  'GET /api/gravacao/estado': {
    atender({ query }) {
      const id = query.get('id') ?? '';
      // Told of every poll, before it is known whether the id exists.
      TAKES_DE_SOM.ouvir(id);
      // The running take comes first and the finished one second, so polling may go on after a
      // stop.
      const gravada = gravacao.estado(id) ?? gravacao.take(id);
      // An input that never delivered leaves nothing to stop.
      if (gravada?.erro) TAKES_DE_SOM.largar(id);
      return gravada ?? new Negativa(404, { erro: 'esta gravação não existe' });
    },
  },
  'POST /api/gravacao/parar': {
    async atender({ lerCorpo }) {
      // The stop has to finish first, because the diagnosis reads the file it gives. A stop that
      // fails is answered with 400 and nothing is analysed.
      const take = await TAKES_DE_SOM.parar(escrito((await lerCorpo()).id)).catch(recusarCom(400));
      // The take is worth having without its diagnosis.
      return { ...take, diagnostico: await analisar(take.arquivo).catch(() => null) };
    },
  },
  'POST /api/gravacao/cancelar': {
    async atender({ lerCorpo }) {
      const id = escrito((await lerCorpo()).id);
      // Let go of first, so that the pages' takes don't keep an id whose recording is being
      // deleted, even if the cancel then fails.
      TAKES_DE_SOM.largar(id);
      return gravacao.cancelar(id).catch(recusarCom(400));
    },
  },
} satisfies Familia;
