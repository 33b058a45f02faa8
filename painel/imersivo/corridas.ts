// Runs the recipe, whole or one step of it: one run at a time, one undo step each, and never "done" for
// something that failed.

import { mensagemDe } from '../../comum/erros.ts';
import { aviso, recusarAcao } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { semArrasto } from '../app/gesto.ts';
import { juntarPassos, marcarComeco } from '../app/juntar-passos.ts';
import { chave, comNumero, T } from '../i18n.ts';
import { SIMPLES } from '../simples.ts';
import { type Automatica, IM } from './estado.ts';
import { status } from './status.ts';

type Corrida = {
  /** The undo step's name. */
  rotulo: string;
  /** Answers what to tell the person at the end. */
  rodar: () => Promise<string>;
  /** Whether one undo takes back what a failed run has done, too. */
  juntaSeFalhar?: true;
};

const CORRIDAS: Record<Automatica | 'tudo', Corrida> = {
  pausas: {
    rotulo: chave('tirar pausas'),
    rodar: async () => ((await SIMPLES.passoPausas()) ? '' : T('nenhuma pausa para tirar')),
  },
  legenda: {
    rotulo: chave('legenda automática'),
    rodar: async () => comNumero(await legendar(), T('legendas')),
  },
  tudo: {
    rotulo: chave('fazer tudo'),
    juntaSeFalhar: true,
    async rodar() {
      if (SIMPLES.pausas) await SIMPLES.passoPausas();
      const semFala = SIMPLES.legenda && (await legendar()) === 0;
      status(T('ajustando…'));
      SIMPLES.aplicarVolumeEMusica();
      return semFala
        ? T('Pronto, mas sem legenda — não ouvi fala no vídeo')
        : T('Pronto: pausas cortadas · legenda · volume da rede');
    },
  },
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
  const { rotulo, rodar, juntaSeFalhar } = CORRIDAS[qual];
  const { abertura } = APP;
  const comeco = marcarComeco();
  const juntar = async (): Promise<void> => {
    // A drag would put the steps that it found at its press back in the place of the one.
    await semArrasto();
    // Another project has a history of its own.
    if (APP.abertura === abertura) juntarPassos(comeco, rotulo);
  };

  IM.fazendo = qual;
  aoMudar();
  try {
    const feito = await rodar();
    await juntar();
    if (feito) aviso(feito);
  } catch (erro) {
    if (juntaSeFalhar) await juntar();
    aviso(mensagemDe(erro), 'erro');
  } finally {
    IM.fazendo = null;
    status('');
    aoMudar();
  }
}

function legendar(): Promise<number> {
  status(T('transcrevendo — roda no seu computador…'));
  return SIMPLES.passoLegenda();
}
