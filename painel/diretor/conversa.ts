// One message to the Director. Its tools edit the project's file, so the page's own edits are written there
// first. While it works, the live follow of the file shows each of its changes beside the person's.

import type { IdDeTarefa, PassoDoDiretor, TurnoDoDiretor } from '../../comum/api.ts';
import { mensagemDe } from '../../comum/erros.ts';
import { ultimasLinhas } from '../../comum/texto.ts';
import { aviso, estado } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { avisarDaFalha, iniciarTarefa, seguirTarefa } from '../app/tarefas.ts';
import { editarJunto } from '../arquivo/ao-vivo.ts';
import { exigirSalvo } from '../arquivo/automatico.ts';
import { T, Tf } from '../i18n.ts';
import { nomeDoArquivo } from '../kit/formatar.ts';
import { DIR, type Linha } from './estado.ts';
import { falarDiretor } from './fala.ts';
import { atualizarPainel, devolverAoCampo } from './pintura.ts';

type Turno = {
  id: IdDeTarefa<TurnoDoDiretor>;
  /** The file that is edited. */
  projeto: string;
  /** The lines of the transcript before its own. */
  comeco: number;
};

const INTERVALO = 1200;
/** How much of a failed turn's last words is told, unless its last line is longer. */
const LETRAS_DA_FALHA = 200;

/** False after the person has been told that there is no file to work on. */
export function temArquivo(): boolean {
  if (APP.arquivoProjeto) return true;
  aviso(T('salve o projeto primeiro (⌘S) — o Diretor trabalha no arquivo salvo'));
  return false;
}

/** What can't be sent goes back into the field. */
export async function enviarDiretor(mensagem: string): Promise<void> {
  const texto = mensagem.trim();
  if (!texto) return;
  if (DIR.ocupado || !temArquivo()) {
    devolverAoCampo(texto);
    return;
  }
  const pergunta: Linha = { de: 'voce', texto };
  DIR.historico.push(pergunta);
  DIR.ocupado = true;
  atualizarPainel();
  try {
    const turno = await comecarTurno(texto);
    if (turno) await editarComODiretor(turno);
    else if (devolverAoCampo(texto)) DIR.historico = DIR.historico.filter((linha) => linha !== pergunta);
  } finally {
    DIR.ocupado = false;
    atualizarPainel();
  }
}

/** Null after the person has been told why it didn't begin. */
async function comecarTurno(mensagem: string): Promise<Turno | null> {
  const { arquivoProjeto: projeto } = APP;
  try {
    await exigirSalvo();
  } catch (erro) {
    aviso(mensagemDe(erro), 'erro');
    return null;
  }
  const id = await iniciarTarefa('/api/diretor', { sessao: DIR.sessoes.get(projeto), mensagem, projeto });
  return id && { id, projeto, comeco: DIR.historico.length };
}

async function editarComODiretor(turno: Turno): Promise<void> {
  await editarJunto(turno.projeto, () => acompanharTurno(turno));
  // Also after the person has saved the project under another name.
  if (APP.arquivoProjeto === turno.projeto) return;
  if (DIR.historico.slice(turno.comeco).some(({ de }) => de === 'ferramenta'))
    dizer(
      Tf('o que fiz está em {arquivo}, que não está mais aberto', { arquivo: nomeDoArquivo(turno.projeto) }),
    );
}

async function acompanharTurno({ id, projeto, comeco }: Turno): Promise<void> {
  let mostrados = 0;
  const mostrar = ({ sessao, passos = [] }: Partial<TurnoDoDiretor>): void => {
    // Also of a turn that fails: "continua" must find what was done until then.
    if (sessao) DIR.sessoes.set(projeto, sessao);
    DIR.historico.push(...passos.slice(mostrados).map(linhaDoPasso));
    mostrados = passos.length;
    atualizarPainel();
  };

  const desfecho = await seguirTarefa(id, { intervalo: INTERVALO, aoAndar: mostrar });
  if (!('tarefa' in desfecho)) {
    avisarDaFalha(desfecho);
    return;
  }
  mostrar(desfecho.tarefa);
  if (desfecho.fim !== 'pronto') {
    dizer(ultimasLinhas(desfecho.tarefa.log.trim(), LETRAS_DA_FALHA));
    falarDiretor(T('não consegui fazer isso — o motivo está no chat'));
    return;
  }
  const { aviso: nota, uso } = desfecho.tarefa;
  if (nota) dizer(nota);
  falarDiretor(DIR.historico.slice(comeco).findLast(({ de }) => de === 'diretor')?.texto ?? '');
  if (uso) estado(Tf('Diretor: {n}k tokens', { n: ((uso.entrada + uso.saida) / 1000).toFixed(1) }), 'ok');
}

function dizer(texto: string): void {
  DIR.historico.push({ de: 'diretor', texto });
}

/** A call is shown as it stands now: a tool's own refusal is for the Director, which deals with it. */
function linhaDoPasso(passo: PassoDoDiretor): Linha {
  if (passo.tipo === 'fala') return { de: 'diretor', texto: passo.texto };
  return { de: 'ferramenta', texto: [passo.nome, passo.erro].filter(Boolean).join(' · ') };
}
