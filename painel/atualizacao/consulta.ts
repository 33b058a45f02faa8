// Asks the engine for a newer version. The automatic notice is silent about failures; a person who asks is told.

import type { RespostaAtualizacao } from '../../comum/api.ts';
import { aviso } from '../app/aviso.ts';
import { dialogoAberto, vezDeAbrir } from '../app/dialogo.ts';
import { pedir } from '../app/motor.ts';
import { idiomaAtual, T } from '../i18n.ts';
import { adiadoAtualizacao } from './adiado.ts';
import { mostrarAtualizacao } from './dialogo.ts';

const NOVAS_TENTATIVAS = 6;
const ENTRE_TENTATIVAS = 15_000;

let atualizacaoMostrada = false;

/** Null when no answer came. A forced check ignores the setting and the engine's memory of the last check. */
export async function consultarAtualizacao(forcar: boolean): Promise<RespostaAtualizacao | null> {
  const query = { idioma: idiomaAtual(), ...(forcar && ({ forcar: 1 } as const)) };
  const resposta = await pedir('GET /api/atualizacao', query).catch(() => null);
  // A failed check has an `erro` like a refusal, but still tells the installed version.
  return resposta && 'atual' in resposta ? resposta : null;
}

/** Opens the dialog at most once a page load, and never over another dialog. */
export async function avisarVersaoNova(tentativa = 0): Promise<void> {
  if (atualizacaoMostrada) return;
  const resposta = await consultarAtualizacao(false);
  if (!resposta?.ativado || !resposta.nova || adiadoAtualizacao.ler(resposta.nova.versao)) return;
  if (dialogoAberto()) {
    if (tentativa < NOVAS_TENTATIVAS)
      setTimeout(() => void avisarVersaoNova(tentativa + 1), ENTRE_TENTATIVAS);
    return;
  }
  atualizacaoMostrada = true;
  mostrarAtualizacao(resposta);
}

export async function verificarAtualizacao(): Promise<void> {
  const podeAbrir = vezDeAbrir();
  const resposta = await consultarAtualizacao(true);
  if (!resposta?.nova) aviso(semNovidade(resposta));
  else if (podeAbrir()) mostrarAtualizacao(resposta);
}

/** What to tell a person whose check brought no newer version. */
export function semNovidade(resposta: RespostaAtualizacao | null): string {
  return !resposta || resposta.erro
    ? T('Não consegui consultar agora — tente mais tarde')
    : T('Você está na versão mais recente');
}
