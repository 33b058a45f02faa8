// Marks the beats of the music on the timeline, where the playhead then snaps to them.

import { batidasNaTimeline } from '../../comum/clipes.ts';
import { aviso, estado, estadoPassageiro, recusarAcao } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { ouAvisar, pedir } from '../app/motor.ts';
import { itemSelecionado } from '../app/projeto.ts';
import { comNumero, T } from '../i18n.ts';
import { definirBatidas, TL } from '../timeline.ts';
import { lerOndasDosSons, talvezCancoes, vozOuCancaoDe } from '../trilhas/vozes-e-cancoes.ts';
import { alvoDe, clipesDoProjeto, reencontrarArquivo } from './alvo.ts';

export async function detectarBatidas(): Promise<void> {
  const selecionado = itemSelecionado()?.item;
  await lerOndasDosSons();
  const [sons, cancoes] = [clipesDoProjeto('audio'), talvezCancoes()];
  const musica =
    sons.find(({ clipe }) => clipe === selecionado) ??
    sons.find(({ clipe }) => vozOuCancaoDe(clipe) === 'canção') ??
    sons.find(({ clipe }) => cancoes.has(clipe)) ??
    sons[0];
  if (!musica) return recusarAcao(T('ponha uma trilha de áudio primeiro'));
  const alvo = alvoDe(musica.clipe);
  const calar = estadoPassageiro(T('procurando batidas…'));
  const medida = await ouAvisar(pedir('GET /api/batidas', { f: alvo.caminho }));
  calar();
  if (!medida || !reencontrarArquivo(alvo).length) return;

  APP.batidas = { caminho: alvo.caminho, tempos: medida.batidas };
  marcarBatidas();
  const { length: quantas } = TL.batidas;
  const resumo = `${comNumero(quantas, T('batidas'))}${medida.bpm ? ` · ${medida.bpm} BPM` : ''}`;
  estado(resumo, 'ok');
  aviso(quantas ? `${resumo} — ${T('a agulha agora imanta nelas')}` : resumo);
}

/**
 * Runs at each redraw: the marks stay on the beats, wherever the film plays them by now. A muted song keeps its marks, as it may be
 * there to cut by; muted pictures of the same file may show any moment of it.
 */
export function marcarBatidas(): void {
  const { batidas } = APP;
  definirBatidas(
    batidas &&
      clipesDoProjeto().flatMap(({ trilha, clipe }) =>
        clipe.caminho === batidas.caminho && (trilha.tipo === 'audio' || !clipe.mudo)
          ? batidasNaTimeline(clipe, batidas.tempos)
          : [],
      ),
  );
}
