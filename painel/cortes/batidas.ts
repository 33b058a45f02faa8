// Marks the beats of the music on the timeline, where the playhead then snaps to them.

import { batidasNaTimeline } from '../../comum/clipes.ts';
import { aviso, estado, estadoPassageiro, recusarAcao } from '../app/aviso.ts';
import { ouAvisar, pedir } from '../app/motor.ts';
import { itemSelecionado } from '../app/projeto.ts';
import { comNumero, T } from '../i18n.ts';
import { definirBatidas } from '../timeline.ts';
import { lerOndasDosSons, talvezCancoes, vozOuCancaoDe } from '../trilhas/vozes-e-cancoes.ts';
import { alvoDe, clipesDoProjeto, reencontrar } from './alvo.ts';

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
  const lugar = medida && reencontrar(alvo);
  if (!lugar) return;

  const batidas = batidasNaTimeline(lugar.clipe, medida.batidas);
  definirBatidas(batidas);
  const resumo = `${comNumero(batidas.length, T('batidas'))}${medida.bpm ? ` · ${medida.bpm} BPM` : ''}`;
  estado(resumo, 'ok');
  aviso(batidas.length ? `${resumo} — ${T('a agulha agora imanta nelas')}` : resumo);
}
