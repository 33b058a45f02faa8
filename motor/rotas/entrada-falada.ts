// Speaking to the program: a voice command or a message to the Director is recorded, transcribed and deleted.

import { rm } from 'node:fs/promises';
import { escrito } from '../../comum/registro.ts';
import { cancelar } from '../lib/gravacao/audio.ts';
import { COMANDO, comecarAOuvir, DIRETOR, pararDeOuvir } from '../lib/gravacao/entrada-falada.ts';
import { novaTarefa, rodarEmFilho } from '../lib/sistema/tarefas.ts';
import { cancelarSeSaiu } from './ate-sair.ts';
import { recusarCom } from './recusar.ts';
import type { Familia } from './rota.ts';

/** Commands are understood in these languages only. */
const IDIOMAS_DE_COMANDO = ['pt', 'en', 'es', 'fr', 'de', 'it', 'ja', 'ko', 'zh', 'id'];

/**
 * In each pair `parar` ends the recording whose id the page sends, and answers with the id of a
 * task, under which the text appears once it has been transcribed.
 */
export const ENTRADA_FALADA = {
  'POST /api/voz/ouvir/iniciar': {
    async atender({ lerCorpo }, resposta) {
      // Not awaited here: `cancelarSeSaiu` gets the pending start together with the response and
      // the means to cancel it.
      const inicio = comecarAOuvir(COMANDO, escrito((await lerCorpo()).entrada));
      return cancelarSeSaiu(resposta, inicio, cancelar).catch(recusarCom(400));
    },
  },
  'POST /api/voz/ouvir/parar': {
    async atender({ lerCorpo }) {
      const corpo = await lerCorpo();
      // The stop comes before the task is made: when it fails, the page gets a 400 and no task is
      // left behind.
      const caminho = await pararDeOuvir(COMANDO, escrito(corpo.id), corpo.soltou === true).catch(
        recusarCom(400),
      );
      // `pt` stays `pt`, while `PT`, `ru` or no language at all become `auto`.
      const idioma = IDIOMAS_DE_COMANDO.find((codigo) => codigo === corpo.idioma) ?? 'auto';
      const prompt = typeof corpo.prompt === 'string' ? corpo.prompt : '';
      // Named as the task's unfinished file, the sound also goes with a cancel and with the engine's end.
      const tarefa = novaTarefa('cmd', { tipo: 'comando-voz' }, [caminho]);
      apagarDepois(caminho, rodarEmFilho(tarefa, 'transcreverComando', { caminho, idioma, prompt }));
      return { id: tarefa.id };
    },
  },
  'POST /api/diretor/ouvir/iniciar': {
    async atender({ lerCorpo }, resposta) {
      const inicio = comecarAOuvir(DIRETOR, escrito((await lerCorpo()).entrada));
      return cancelarSeSaiu(resposta, inicio, cancelar).catch(recusarCom(400));
    },
  },
  'POST /api/diretor/ouvir/parar': {
    async atender({ lerCorpo }) {
      const corpo = await lerCorpo();
      const caminho = await pararDeOuvir(DIRETOR, escrito(corpo.id), corpo.soltou === true).catch(
        recusarCom(400),
      );
      // Unlike for commands, the language is not held against a list here: any text that isn't
      // empty is passed on.
      const opcoes = { idioma: escrito(corpo.idioma) || 'auto', modelo: 'auto' };
      const tarefa = novaTarefa('voz', { tipo: 'diretor-voz' }, [caminho]);
      const trabalho = rodarEmFilho(tarefa, 'transcrever', { caminho, opcoes }, ({ texto, idioma }) => ({
        texto: texto.trim(),
        idioma,
      }));
      apagarDepois(caminho, trabalho);
      return { id: tarefa.id };
    },
  },
} satisfies Familia;

function apagarDepois(caminho: string, trabalho: Promise<void>): void {
  // Runs whether the work succeeds or fails. `force` lets it pass when the file has gone already,
  // as after a cancel.
  void trabalho.finally(() => rm(caminho, { force: true }));
}
