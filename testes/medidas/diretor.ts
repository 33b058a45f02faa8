// How long the Director itself takes for a turn: its language model answers at once.

import { arquivoCom, clipeDe } from '../agente.ts';
import { CHAVE_ACEITA, fingirMensagens, usar } from '../mensagens.ts';
import { perguntarA } from '../perguntar.ts';
import { type Medida, tempo } from './medida.ts';
import { subir } from './motor.ts';

export const DIRETOR: readonly Medida[] = [
  { nome: 'diretor: um turno de 10 chamadas curtas', unidade: 'ms', meta: 2000, medir: turno },
];

async function turno(): Promise<number> {
  // Started before the engine, which takes its settings from `api.env`.
  const api = await fingirMensagens();
  const motor = await subir(api.env);
  const { pedir, acabar } = perguntarA(() => motor);
  await pedir('/api/config', { chaveAnthropic: CHAVE_ACEITA });
  const projeto = await arquivoCom([{ clipes: [clipeDe(0, 2)] }]);
  // The volumes run from 0 to 0.9, so no two neighbouring calls ask for the same value.
  const chamadas = Array.from({ length: 10 }, (_, i) =>
    usar('ajustar_clipe', { projeto, clipe: 0, volume: i / 10 }),
  );
  const umTurno = async (): Promise<void> => {
    // The replies are set again for every repeat: ten calls, then the text that ends the turn.
    api.responder([...chamadas, 'Pronto.']);
    const { estado, log } = await acabar('/api/diretor', { mensagem: 'abaixe o som', projeto });
    // A turn that stopped halfway would look quick, so it fails the measure.
    if (estado !== 'pronto') throw new Error(String(log));
  };
  try {
    return await tempo('', umTurno).medir();
  } finally {
    api.fechar();
    await motor.parar();
  }
}
