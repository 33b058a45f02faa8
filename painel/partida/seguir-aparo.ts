// What follows a trim by hand, or an edit of a ramp, on the other clips and on what belongs to them. The drag has changed only
// the clips that it held.

import { ehLegenda } from '../../comum/cartelas.ts';
import { tempoNaTimeline } from '../../comum/clipes.ts';
import { type Clipe, duracaoNaTimeline, emComum, type Trilha, trechoDoClipe } from '../../comum/projeto.ts';
import { aviso } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { mantendoSelecao } from '../app/selecao.ts';
import {
  acompanharLinhasComRipple,
  apararTomada,
  type Folga,
  medirFolgas,
  recolarComFolgas,
} from '../edicao/ripple.ts';
import { avisarSeVozesFicam } from '../edicao/vozes-que-ficam.ts';
import { T, Tf } from '../i18n.ts';

/** Seconds. Rounding moves clips by less. */
const QUASE = 0.01;

/** By track, as the drag found them; empty with ripple off. */
let folgas = new Map<Trilha, Folga[]>();
/** Each clip as it was then. */
let antes = new Map<Clipe, Clipe>();
let levarLinhas = semLinhas;

/** Call it before the drag changes any clip. */
export function medirAntesDeAparar(): void {
  const livres = APP.projeto.trilhas.filter(({ tipo, trancada }) => tipo !== 'texto' && !trancada);
  folgas = new Map(APP.ripple ? livres.map((trilha) => [trilha, medirFolgas(trilha)]) : []);
  antes = copias();
  levarLinhas = acompanharLinhasComRipple();
}

/** `parceiras` are the other tracks on which clips were trimmed. */
export function seguirAparo(trilha: Trilha, parceiras: readonly Trilha[]): void {
  void avisarSeVozesFicam(antes);
  if (APP.modo === 'simples') seguirComTudo(trilha);
  else {
    recolar([trilha, ...parceiras]);
    avisarDasLegendas();
  }
}

/** For a clip whose ramp has given it another length. */
export function seguirRampa(): void {
  const mudou = ({ clipe, duracao }: Folga): boolean => duracaoNaTimeline(clipe) !== duracao;
  const mudadas = [...folgas].flatMap(([trilha, medidas]) => (medidas.some(mudou) ? trilha : []));
  void avisarSeVozesFicam(antes);
  if (APP.modo !== 'simples') recolar(mudadas);
  else if (mudadas[0]) seguirComTudo(mudadas[0]);
}

/** Nobody thinks of tracks in Simple mode: all that belongs to the film goes along there, captions too. */
function seguirComTudo(trilha: Trilha): void {
  const aparados = new Map(
    [...copias()].filter(([clipe, agora]) => {
      const era = antes.get(clipe);
      return era && Object.keys(agora).some((campo) => agora[campo] !== era[campo]);
    }),
  );
  for (const clipe of aparados.keys()) Object.assign(clipe, antes.get(clipe));
  mantendoSelecao(() => apararTomada(APP.projeto, trilha, aparados));
}

function recolar(trilhas: readonly Trilha[]): void {
  mantendoSelecao(() => {
    for (const trilha of trilhas) recolarComFolgas(trilha, folgas.get(trilha) ?? []);
    levarLinhas();
  });
  folgas.clear();
  levarLinhas = semLinhas;
}

function semLinhas(): void {}

/** In the studio, a trim closes its own track alone. Nobody hears of it before the film is watched. */
function avisarDasLegendas(): void {
  const { trilhas } = APP.projeto;
  const legendas = trilhas.flatMap(({ textos }) => textos.filter(ehLegenda));
  const ficaram = trilhas.some(({ tipo, clipes }) =>
    clipes.some((clipe) => {
      const era = antes.get(clipe);
      const { entrada } = clipe;
      if (!era || Math.abs(tempoNaTimeline(clipe, entrada) - tempoNaTimeline(era, entrada)) < QUASE)
        return false;
      return legendas.some(
        (legenda) =>
          (legenda._ouvidaEm ? legenda._ouvidaEm === clipe.caminho : tipo === 'video') &&
          emComum(trechoDoClipe(era), legenda) > 0,
      );
    }),
  );
  if (ficaram) aviso(Tf('as legendas não acompanharam — "{t}" leva tudo junto', { t: T('Tirar trecho') }));
}

function copias(): Map<Clipe, Clipe> {
  return new Map(APP.projeto.trilhas.flatMap(({ clipes }) => clipes.map((clipe) => [clipe, { ...clipe }])));
}
