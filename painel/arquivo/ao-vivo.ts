// Follows the open file, which agents write too. Their change comes in as one undo step; where it meets
// unsaved edits, neither side is written over until the person decides.

import { aviso } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { gestoEmCurso, ponteiroApertado } from '../app/gesto.ts';
import { fotografar, instantaneo, registrarPasso } from '../app/historico.ts';
import { fecharRajadas } from '../app/rajadas.ts';
import { trocarProjeto } from '../app/trocar-projeto.ts';
import { chave, T } from '../i18n.ts';
import { nomeDoArquivo } from '../kit/formatar.ts';
import { acertarRascunho, agendarAutosave, salvarRascunho } from './automatico.ts';
import { completarLido, digital } from './conteudo.ts';
import { type Lido, olhar } from './disco.ts';
import { marcarSujo } from './marca.ts';
import { anotarSalvo, retratar, type Sessao, sessaoAberta } from './sessao.ts';

const INTERVALO = 700;

let ocupado = false;

export function seguirArquivo(): void {
  window.setInterval(() => void acompanharDisco(), INTERVALO);
}

export async function acompanharDisco(): Promise<void> {
  if (!APP.arquivoProjeto || ocupado || document.hidden) return;
  ocupado = true;
  // The engine may be restarting; the next check asks again.
  await conferirArquivo(sessaoAberta()).catch(() => {});
  ocupado = false;
}

/** One check. True when a write now would replace nothing but what the page knows. */
export async function conferirArquivo(sessao: Sessao): Promise<boolean> {
  const { escritas } = sessao;
  if (escritas % 2) return false;
  const olhada = await olhar(sessao.deixada?.arquivo ?? APP.arquivoProjeto, sessao.mtime);
  // Across a write of its own, the page can't tell of which moment the answer speaks.
  if (sessao.escritas !== escritas || olhada.estado === 'ilegivel') return false;
  return (olhada.estado !== 'lido' || receber(sessao, olhada)) && !sessao.retida;
}

/** A drag holds the very records of the project, which must not be replaced under it. */
export function maoNaObra(): boolean {
  return ponteiroApertado() || gestoEmCurso();
}

/** False when the change has to wait, or can no longer be shown. */
function receber(sessao: Sessao, lido: Lido): boolean {
  sessao.base ??= lido.digital;
  if (lido.digital === sessao.base) {
    if (sessao.retida && !sessao.deixada) agendarAutosave();
    sessao.retida = false;
  } else if (sessao.deixada || maoNaObra()) {
    return false;
  } else {
    conciliar(sessao, lido);
  }
  sessao.mtime = lido.mtime;
  return true;
}

function conciliar(sessao: Sessao, lido: Lido): void {
  fecharRajadas();
  const { texto, salvo, arquivo } = retratar(sessao);
  if (lido.digital !== digital(APP.projeto)) {
    if (texto !== salvo) {
      reter(sessao);
      return;
    }
    acolher(lido);
  }
  anotarSalvo(sessao, arquivo, instantaneo(), lido.digital);
  acertarRascunho(sessao);
  marcarSujo();
}

function reter(sessao: Sessao): void {
  // The draft is all that these edits have now, and the window that wrote the file may have moved it.
  salvarRascunho();
  if (!sessao.retida) aviso(T('o projeto mudou fora do editor — salve ou reabra para ver a mudança'), 'erro');
  sessao.retida = true;
}

function acolher({ projeto }: Lido): void {
  completarLido(projeto, nomeDoArquivo(APP.arquivoProjeto));
  registrarPasso(fotografar(chave('mudança de fora')));
  trocarProjeto(projeto, { motivo: 'fora' });
  aviso(T('atualizado ao vivo'));
}
