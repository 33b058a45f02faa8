// Has the engine transcribe the chosen clip's file. The words belong to the file, whatever clip is chosen when
// they arrive.

import type { FalaOuvida } from '../../comum/api.ts';
import { aviso, estado } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { avisarDaFalha, iniciarTarefa, seguirTarefa } from '../app/tarefas.ts';
import { enquantoOuve, estaOuvindo } from '../app/transcricoes.ts';
import { comNumero, T, Tf } from '../i18n.ts';
import { ouvidosCom } from '../trilhas/vozes-e-cancoes.ts';
import { falaEscolhida, TX } from './estado.ts';
import { acertarRiscos } from './guardados.ts';
import { pintarTelaTexto } from './tela.ts';

export async function transcreverClipe(): Promise<void> {
  falaEscolhida();
  if (!TX.escolhido) {
    aviso(T('Sem clipes'));
    return;
  }
  const { caminho } = TX.escolhido.clipe;
  if (estaOuvindo(caminho)) {
    aviso(T('este clipe já está sendo ouvido'));
    return;
  }
  const ouvida = await enquantoOuve(caminho, T('transcrevendo — roda no seu Mac…'), (dizer) =>
    ouvir(caminho, dizer),
  );
  // ouvir has already told the person why. Nothing is stored, so an earlier transcript of the file
  // stays as it was.
  if (!ouvida) return;
  APP.transcricoes[caminho] = ouvida;
  // Comes after the new words are stored and before the paint, which then shows words and strikes
  // that have both been brought up to date.
  await acertarRiscos();
  pintarTelaTexto();
  estado(ouvida.palavras.length ? relato(ouvida) : T('Não ouvi fala neste clipe'), 'ok');
  if (ouvida.confianca.media !== null && ouvida.confianca.sugereModeloMaior)
    aviso(T('áudio difícil — um modelo maior tende a mudar o resultado'));
}

/** Null after saying why there are no words. */
async function ouvir(caminho: string, dizer: (texto: string) => void): Promise<FalaOuvida | null> {
  const id = await iniciarTarefa('/api/transcricao', {
    caminho,
    idioma: 'auto',
    modelo: 'auto',
    refazer: false,
    filme: await ouvidosCom(caminho),
  });
  if (!id) return null;
  const desfecho = await seguirTarefa(id, {
    intervalo: 900,
    aoAndar({ log }) {
      // Trimming keeps a final line break from yielding an empty last line. An empty log is
      // skipped, so the previous message stays. The line is translated whole and cut to 80
      // characters afterwards, because a shortened text would no longer match its translation.
      const ultima = log.trim().split('\n').at(-1);
      if (ultima) dizer(T(ultima).slice(0, 80));
    },
  });
  // Any other ending goes to avisarDaFalha and gives null, which transcreverClipe takes as the
  // sign to stop.
  if (desfecho.fim === 'pronto') return desfecho.tarefa;
  avisarDaFalha(desfecho);
  return null;
}

/**
 * Parts that do not apply become false and are filtered out, so no separator is left hanging. An
 * average of 0.874 reads as 87%; a null average drops that part.
 */
function relato({ palavras, doCache, confianca, trocas }: FalaOuvida): string {
  return [
    `${comNumero(palavras.length, T('palavras'))}${doCache ? ` (${T('do cache')})` : ''}`,
    confianca.media !== null && `${Math.round(confianca.media * 100)}% ${T('de confiança')}`,
    trocas.length > 0 && Tf('{n} corrigida(s) pelo seu vocabulário', { n: trocas.length }),
  ]
    .filter(Boolean)
    .join(' · ');
}
