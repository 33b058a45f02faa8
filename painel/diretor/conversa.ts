// One message to the Director. Its tools edit the project's file, so the page's own edits are written there
// first. While it works, the live follow of the file shows each of its changes.

import type { IdDeTarefa, PassoDoDiretor, TurnoDoDiretor } from '../../comum/api.ts';
import { mensagemDe } from '../../comum/erros.ts';
import { aviso, estado } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { esquecerPassos } from '../app/passos.ts';
import { avisarDaFalha, iniciarTarefa, seguirTarefa } from '../app/tarefas.ts';
import { relerArquivo } from '../arquivo/ao-vivo.ts';
import { exigirSalvo } from '../arquivo/automatico.ts';
import { T, Tf } from '../i18n.ts';
import { DIR, type Linha } from './estado.ts';
import { falarDiretor } from './fala.ts';
import { atualizarPainel, devolverAoCampo } from './pintura.ts';

type Turno = {
  id: IdDeTarefa<TurnoDoDiretor>;
  /** The file that is edited, and the opening of the project from which the message came. */
  projeto: string;
  abertura: number;
  /** The person's changes up to the one that the Director found in the file. */
  edicoes: number;
};

const INTERVALO = 1200;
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
    if (turno) await acompanharTurno(turno);
    else if (devolverAoCampo(texto)) DIR.historico = DIR.historico.filter((linha) => linha !== pergunta);
  } finally {
    DIR.ocupado = false;
    atualizarPainel();
  }
}

/** Null after the person has been told why it didn't begin. */
async function comecarTurno(mensagem: string): Promise<Turno | null> {
  const { abertura, arquivoProjeto: projeto } = APP;
  try {
    await exigirSalvo();
  } catch (erro) {
    aviso(mensagemDe(erro), 'erro');
    return null;
  }
  const { edicoes } = APP;
  const id = await iniciarTarefa('/api/diretor', { sessao: DIR.sessoes.get(projeto), mensagem, projeto });
  return id && { id, projeto, abertura, edicoes };
}

async function acompanharTurno(turno: Turno): Promise<void> {
  const comeco = DIR.historico.length;
  const dizer = (texto: string): void => void DIR.historico.push({ de: 'diretor', texto });
  let mostrados = 0;
  const mostrar = ({ passos = [] }: { passos?: readonly PassoDoDiretor[] }): void => {
    DIR.historico.push(...passos.slice(mostrados).map(linhaDoPasso));
    mostrados = passos.length;
    atualizarPainel();
  };

  const desfecho = await seguirTarefa(turno.id, { intervalo: INTERVALO, aoAndar: mostrar });
  if (!('tarefa' in desfecho)) return avisarDaFalha(desfecho);
  mostrar(desfecho.tarefa);
  if (desfecho.fim !== 'pronto') {
    dizer(desfecho.tarefa.log.trim().slice(-LETRAS_DA_FALHA));
    falarDiretor(T('não consegui fazer isso — o motivo está no chat'));
    return;
  }
  const { sessao, aviso: nota, uso } = desfecho.tarefa;
  DIR.sessoes.set(turno.projeto, sessao);
  if (nota) dizer(nota);
  falarDiretor(DIR.historico.slice(comeco).findLast(({ de }) => de === 'diretor')?.texto ?? '');
  if (uso) estado(Tf('Diretor: {n}k tokens', { n: ((uso.entrada + uso.saida) / 1000).toFixed(1) }), 'ok');
  await reabrir(turno);
}

/** A call is shown as it stands now: a tool's own refusal is for the Director, which deals with it. */
function linhaDoPasso(passo: PassoDoDiretor): Linha {
  if (passo.tipo === 'fala') return { de: 'diretor', texto: passo.texto };
  return { de: 'ferramenta', texto: [passo.nome, passo.erro].filter(Boolean).join(' · ') };
}

/** The project begins anew as the Director left it, unless the person has edited it meanwhile or opened another. */
async function reabrir({ abertura, edicoes }: Turno): Promise<void> {
  if (APP.abertura !== abertura) return;
  const emDia = await relerArquivo();
  if (emDia && APP.abertura === abertura && APP.edicoes === edicoes) esquecerPassos();
}
