// Has the engine transcribe the chosen clip's file. The words belong to the file, whatever clip is chosen when
// they arrive.

import type { FalaOuvida } from '../../comum/api.ts';
import { faladosJuntos } from '../../comum/ouvidos.ts';
import { aviso, estado } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { semArrasto } from '../app/gesto.ts';
import { avisarDaFalha, iniciarTarefa, seguirTarefa } from '../app/tarefas.ts';
import { VISTAS } from '../app/vistas.ts';
import { comNumero, T, Tf } from '../i18n.ts';
import { falaEscolhida, religarTexto, TX } from './estado.ts';
import { restaurarTudo } from './riscar.ts';
import { pintarTelaTexto } from './tela.ts';

/** The files that are being transcribed: a second click must not start a second recognition. */
const emCurso = new Set<string>();

export async function transcreverClipe(): Promise<void> {
  religarTexto();
  if (!TX.escolhido) {
    aviso(T('Sem clipes'));
    return;
  }
  const { caminho, _id } = TX.escolhido.clipe;
  const { abertura } = APP;
  estado(T('transcrevendo — roda no seu Mac…'));
  if (emCurso.has(caminho)) return;
  emCurso.add(caminho);
  const ouvida = await ouvir(caminho).finally(() => emCurso.delete(caminho));
  if (!ouvida) return;

  // A change of the project would become part of the drag under the person's hand, or end it.
  await semArrasto();
  APP.transcricoes[caminho] = ouvida;
  if (APP.abertura === abertura) manterTodas(_id);
  pintarTelaTexto();
  estado(relato(ouvida), 'ok');
  if (ouvida.confianca.media !== null && ouvida.confianca.sugereModeloMaior)
    aviso(T('áudio difícil — um modelo maior tende a mudar o resultado'));
}

/** Null after saying why there are no words. */
async function ouvir(caminho: string): Promise<FalaOuvida | null> {
  const id = await iniciarTarefa('/api/transcricao', {
    caminho,
    idioma: 'auto',
    modelo: 'auto',
    refazer: false,
    filme: faladosJuntos(APP.projeto.trilhas, caminho),
  });
  if (!id) return null;
  const desfecho = await seguirTarefa(id, {
    intervalo: 900,
    aoAndar({ log }) {
      const ultima = log.trim().split('\n').at(-1);
      if (ultima) estado(ultima.slice(0, 80));
    },
  });
  if (desfecho.fim === 'pronto') return desfecho.tarefa;
  avisarDaFalha(desfecho);
  return null;
}

/** A new transcript starts with every word kept. That is an undo step only where it takes strikes away. */
function manterTodas(id: string | undefined): void {
  const fala = falaEscolhida();
  if (!fala || fala.clipe._id !== id || fala.trilha.trancada) return;
  if (fala.mantidas.includes(0)) {
    restaurarTudo();
    return;
  }
  fala.clipe.textoCortado = [...fala.mantidas];
  VISTAS.aoEditar();
}

function relato({ palavras, doCache, confianca, trocas }: FalaOuvida): string {
  return [
    `${comNumero(palavras.length, T('palavras'))}${doCache ? ` (${T('do cache')})` : ''}`,
    confianca.media !== null && `${Math.round(confianca.media * 100)}% ${T('de confiança')}`,
    trocas.length > 0 && Tf('{n} corrigida(s) pelo seu vocabulário', { n: trocas.length }),
  ]
    .filter(Boolean)
    .join(' · ');
}
