// Listening to one command. The engine opens the microphone and transcribes: the page never holds the sound.

import { aviso } from '../app/aviso.ts';
import { pedir, recusou } from '../app/motor.ts';
import { seguirTarefa } from '../app/tarefas.ts';
import { chave, idiomaAtual, T } from '../i18n.ts';
import { executarTexto } from './comando.ts';
import { VOZ } from './estado.ts';
import { vocabulario } from './interprete.ts';
import { mostrar } from './pilula.ts';

const SEM_MOTOR = chave('o motor não respondeu');

export function estaOuvindo(): boolean {
  return VOZ.estado === 'abrindo' || VOZ.estado === 'ouvindo';
}

/** Does nothing until the previous command is decided. */
export async function comecar(): Promise<void> {
  if (VOZ.estado !== 'parado') return;
  VOZ.estado = 'abrindo';
  // Reset before the request goes out, because terminar can set it while the engine's answer is
  // still awaited. A reset after the await would wipe out that early release.
  VOZ.soltou = false;
  mostrar({ estado: 'ouvindo', titulo: T('Ouvindo… solte para enviar') });
  const gravacao = await pedir('POST /api/voz/ouvir/iniciar', {}).catch(() => null);
  if (recusou(gravacao)) return desistir(gravacao.erro);
  if (!gravacao?.id) return desistir(SEM_MOTOR);
  VOZ.id = gravacao.id;
  VOZ.estado = 'ouvindo';
  // A release during "abrindo" found no id to stop and left only the flag, so the stop is made up
  // for here.
  if (VOZ.soltou) await terminar();
}

export async function terminar(): Promise<void> {
  if (VOZ.estado === 'abrindo') VOZ.soltou = true;
  const { id } = VOZ;
  if (id === null) return;
  // Taken before the first await: a second release, say a blur right after keyup, then finds null
  // and returns, and the recording is stopped once.
  VOZ.id = null;
  VOZ.estado = 'entendendo';
  mostrar({ estado: 'entendendo', titulo: T('Entendendo…') });
  const idioma = idiomaAtual();
  const pedido = { id, soltou: VOZ.soltou, idioma, prompt: vocabulario(idioma) };
  const transcricao = await pedir('POST /api/voz/ouvir/parar', pedido).catch(() => null);
  if (recusou(transcricao)) return desistir(transcricao.erro);
  if (!transcricao?.id) return desistir(SEM_MOTOR);

  const desfecho = await seguirTarefa(transcricao.id, { intervalo: 250, somarFalhas: true });
  if (desfecho.fim === 'perdida' && !desfecho.motorRespondeu) return desistir(SEM_MOTOR);
  // Trying again doesn't help when the speech model is missing. The toast has room for the engine's advice.
  if (desfecho.fim === 'falhou' && desfecho.tarefa.log) aviso(desfecho.tarefa.log.trim(), 'erro');
  if (desfecho.fim !== 'pronto') return desistir(chave('não consegui entender a fala — tente de novo'));
  const { texto, textoGuiado } = desfecho.tarefa;
  if (!texto) return desistir(chave('não ouvi nenhuma palavra — fale mais perto do microfone'));
  // Free again before the command runs, so the next press can start a recording. A question left
  // by the command lives in VOZ.pendente, and not in this state.
  VOZ.estado = 'parado';
  executarTexto(texto, textoGuiado);
}

/**
 * Every failure ends here, because comecar accepts nothing until the state is "parado" again.
 * VOZ.id needs no reset: it is null on each path that leads here.
 */
function desistir(motivo: string): void {
  VOZ.estado = 'parado';
  mostrar({ estado: 'erro', titulo: T(motivo), dura: 5000 });
}
