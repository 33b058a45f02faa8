// Runs the recipe, whole or one step of it: one run at a time, one undo step each, and never "done" for
// something that failed.

import { mensagemDe } from '../../comum/erros.ts';
import { porACaminho } from '../app/a-caminho.ts';
import { aviso, recusarAcao } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { chave, comNumero, T, Tf } from '../i18n.ts';
import { SIMPLES } from '../simples.ts';
import { type Automatica, IM } from './estado.ts';
import { status } from './status.ts';

/** Answers what to tell the person at the end. */
const CORRIDAS: Record<Automatica | 'tudo', () => Promise<string>> = {
  async pausas() {
    const { clipes, encolhidos } = await SIMPLES.passoPausas();
    return clipes
      ? oQueEncolheu(encolhidos)
      : T('sem pausas nos vídeos — numa narração, use Corte auto no Estúdio');
  },
  async legenda() {
    const novas = await SIMPLES.passoLegenda();
    return novas ? comNumero(novas, T('legendas')) : T('Não ouvi fala no vídeo');
  },
  async tudo() {
    const { clipes, encolhidos, temFala } = await SIMPLES.passoTudo();
    const feito = clipes
      ? T('Pronto: pausas cortadas · legenda · volume da rede')
      : T('Pronto: legenda · volume da rede');
    const pronto = temFala ? feito : T('Pronto, mas sem legenda — não ouvi fala no vídeo');
    return [pronto, oQueEncolheu(encolhidos)].filter(Boolean).join(' · ');
  },
};

/** As the buttons say. */
const NOMES: Record<Automatica | 'tudo', string> = {
  pausas: chave('Tirar pausas'),
  legenda: chave('Legendar sozinho'),
  tudo: chave('Fazer tudo'),
};

/** Whether some video track holds a clip with a file. */
export function temVideo(): boolean {
  return APP.projeto.trilhas.some(
    ({ tipo, clipes }) => tipo === 'video' && clipes.some(({ caminho }) => caminho),
  );
}

/** `aoMudar` is called when the run begins and when it has ended. */
export async function correr(qual: Automatica | 'tudo', aoMudar: () => void): Promise<void> {
  if (IM.fazendo) return recusarAcao(T('Fazendo… um instante'));
  if (!temVideo()) return recusarAcao(T('Escolha um vídeo primeiro'));
  IM.fazendo = qual;
  aoMudar();
  try {
    const feito = await porACaminho(T(NOMES[qual]), CORRIDAS[qual]());
    if (feito) aviso(feito);
  } catch (erro) {
    aviso(mensagemDe(erro), 'erro');
  } finally {
    IM.fazendo = null;
    status('');
    aoMudar();
  }
}

function oQueEncolheu(nomes: readonly string[]): string {
  return nomes.length ? Tf('sobrou menos da metade de {nomes}', { nomes: nomes.join(', ') }) : '';
}
