// A spoken message: the engine records while the button is held, and transcribes.

import { aviso } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { ouAvisar, pedir, pedirAoSair } from '../app/motor.ts';
import { avisarDaFalha, seguirTarefa } from '../app/tarefas.ts';
import { T } from '../i18n.ts';
import { enviarDiretor, temArquivo } from './conversa.ts';
import { DIR, DIR_VOZ } from './estado.ts';
import { calarDiretor } from './fala.ts';
import { atualizarPainel, devolverAoCampo } from './pintura.ts';

export async function comecarVozDiretor(): Promise<void> {
  if (DIR.ocupado || DIR_VOZ.gravando || DIR_VOZ.ouvindo || !temArquivo()) return;
  calarDiretor();
  window.addEventListener('pagehide', largarMicrofone);
  mudar({ gravando: 'abrindo', soltou: false });
  const gravacao = await ouAvisar(pedir('POST /api/diretor/ouvir/iniciar', {}));
  mudar({ gravando: gravacao?.id ?? null });
  if (DIR_VOZ.soltou) await terminarVozDiretor();
}

/** The button was let go. */
export async function terminarVozDiretor(): Promise<void> {
  const { gravando: id } = DIR_VOZ;
  if (id === 'abrindo') DIR_VOZ.soltou = true;
  if (!id || id === 'abrindo') return;
  const { abertura } = APP;
  mudar({ gravando: null, ouvindo: true });
  const texto = await transcrever(id);
  mudar({ ouvindo: false });
  if (!texto) return;
  // It was said of the film that was open then, and the Director edits the one that is.
  if (APP.abertura === abertura) await enviarDiretor(texto);
  else if (!devolverAoCampo(texto)) aviso(texto);
}

/** The spoken words; null when there are none, of which the person has been told the reason. */
async function transcrever(id: string): Promise<string | null> {
  const transcricao = await ouAvisar(pedir('POST /api/diretor/ouvir/parar', { id, soltou: DIR_VOZ.soltou }));
  if (!transcricao) return null;
  const desfecho = await seguirTarefa(transcricao.id, { intervalo: 400, somarFalhas: true });
  if (desfecho.fim === 'pronto') {
    const { texto } = desfecho.tarefa;
    if (!texto) aviso(T('não ouvi nenhuma palavra — fale mais perto do microfone'), 'erro');
    return texto;
  }
  if (!('tarefa' in desfecho)) avisarDaFalha(desfecho);
  else {
    // Trying again doesn't help when the speech model is missing, which only the task tells.
    const frases = [T('não consegui entender a fala — tente de novo'), desfecho.tarefa.log.trim()];
    aviso(frases.filter(Boolean).join(' · '), 'erro');
  }
  return null;
}

/** The engine outlives the page, and would keep the microphone open. */
function largarMicrofone(): void {
  const { gravando: id } = DIR_VOZ;
  if (id && id !== 'abrindo') pedirAoSair('POST /api/gravacao/cancelar', { id });
}

function mudar(mudanca: Partial<typeof DIR_VOZ>): void {
  Object.assign(DIR_VOZ, mudanca);
  atualizarPainel();
}
