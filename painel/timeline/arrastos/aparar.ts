// The drag of an item's edge. Each move trims from the values at the press, so that a ramp or a keyframe
// which the edge has passed over is back when the edge returns.

import { arredondar } from '../../../comum/numeros.ts';
import { type Cartela, type Clipe, duracaoNaTimeline } from '../../../comum/projeto.ts';
import type { ClipeNaTrilha } from '../../../comum/vinculos.ts';
import { mudar } from '../../app/historico.ts';
import { medirClipes } from '../../app/midias.ts';
import { instantaneo } from '../../app/projeto.ts';
import { fmt } from '../../controles/numero.ts';
import { chave } from '../../i18n.ts';
import { clipesJuntos, repartirSomDoFilme } from '../escolha.ts';
import { type AlvoDeClipe, type AlvoDeItem, type Lado, TL } from '../estado.ts';
import { px, topoDe } from '../geometria.ts';
import { agendar } from '../tela.ts';
import { apararCartela, apararClipe, recuoDaBorda, trechoDoRecuado } from './aparo.ts';
import { arrastando, ordenar, seguirEdicao } from './seguir.ts';

/** The right edge itself belongs to the next clip. */
const ULTIMO_QUADRO = 0.001;

export function arrastarAlca(e: PointerEvent, alvo: AlvoDeItem, lado: Lado): void {
  if (alvo.tipo === 'clipe') arrastarAlcaDeClipe(e, alvo, lado);
  else arrastarAlcaDeCartela(e, alvo, alvo.item, lado);
}

function arrastarAlcaDeCartela(e: PointerEvent, alvo: AlvoDeItem, cartela: Cartela, lado: Lado): void {
  const antes = { ...cartela };
  seguirEdicao(e, {
    aoMover({ d }) {
      const { inicio, fim } = Object.assign(cartela, apararCartela(antes, lado, d));
      rotular(alvo, lado === 'esq' ? inicio : fim, fim - inicio, antes.fim - antes.inicio);
    },
    aoLimpar: apagarMarcas,
    aoSoltar(moveu) {
      if (!moveu) return;
      ordenar(alvo.trilha);
      TL.aoMudar?.(chave('aparar'));
    },
  });
}

/** A clip whose edge is dragged along: as it was before, and how far it stands behind the edge that is held. */
type Parte = ClipeNaTrilha & { antes: Clipe; recuo: number };

/** The clip that is held comes first. */
type Partes = readonly [Parte, ...Parte[]];

type Aparo = {
  partes: Partes;
  /** Without its length a trim could run past the end of a file. Null once all are known. */
  medindo: Promise<unknown> | null;
};

function arrastarAlcaDeClipe(e: PointerEvent, alvo: AlvoDeClipe, lado: Lado): void {
  /** From the first move on. */
  let aparo: Aparo | undefined;
  let percurso = 0;
  let solto = false;

  const acompanhar = (): void => {
    if (!aparo || aparo.medindo || solto) return;
    aparar(aparo.partes, lado, percurso);
    marcarBorda(alvo, aparo.partes, lado);
    agendar();
  };

  seguirEdicao(e, {
    aoComecar() {
      aparo = comecarAparo(alvo, lado, acompanhar);
    },
    aoMover({ d }) {
      percurso = d;
      acompanhar();
    },
    aoLimpar() {
      solto = true;
      apagarMarcas();
    },
    aoSoltar() {
      if (!aparo) return;
      const { partes, medindo } = aparo;
      if (medindo) void editarDepois(medindo, () => apararDeUmaVez(partes, lado, percurso));
      else concluir(partes, lado);
    },
  });
}

function comecarAparo(alvo: AlvoDeClipe, lado: Lado, aoMedir: () => void): Aparo {
  const { item, trilha } = alvo;
  const segura: Parte = { clipe: item, trilha, antes: { ...item }, recuo: 0 };
  repartirSomDoFilme(alvo);
  TL.aoComecarAparar?.(trilha);
  const juntos = clipesJuntos(alvo);
  // The blade may have cut the sound of a film into several clips.
  const doSom = juntos.filter(
    (junto) => item.grupo && junto.trilha !== trilha && junto.clipe.grupo === item.grupo,
  );
  const recuoDe = (junto: ClipeNaTrilha): number => {
    if (!doSom.includes(junto)) return 0;
    const vizinhas = doSom.filter((outra) => outra.trilha === junto.trilha).map(({ clipe }) => clipe);
    return recuoDaBorda(junto.clipe, lado, vizinhas);
  };
  const partes = [
    segura,
    ...juntos.map((junto) => ({ ...junto, antes: { ...junto.clipe }, recuo: recuoDe(junto) })),
  ] as const;
  const medindo = medirClipes(partes.map((parte) => ({ trilha: parte.trilha, clipe: parte.antes })));
  const aparo: Aparo = { partes, medindo };
  void medindo?.then(() => {
    aparo.medindo = null;
    aoMedir();
  });
  return aparo;
}

function aparar(partes: Partes, lado: Lado, d: number): void {
  for (const { clipe, antes, recuo } of partes) {
    if (antes._duracaoArquivo) clipe._duracaoArquivo = antes._duracaoArquivo;
    Object.assign(clipe, apararClipe(antes, lado, trechoDoRecuado(lado, d, recuo)));
  }
}

function marcarBorda(alvo: AlvoDeClipe, partes: Partes, lado: Lado): void {
  const [{ clipe, antes }, ...outras] = partes;
  const duracao = duracaoNaTimeline(clipe);
  const borda = lado === 'esq' ? clipe.inicio : clipe.inicio + duracao;
  rotular(alvo, borda, duracao, duracaoNaTimeline(antes), outras.length);
  TL.aoEspiar?.(lado === 'esq' ? borda : borda - ULTIMO_QUADRO);
}

function concluir(partes: Partes, lado: Lado): void {
  const [{ clipe, trilha }] = partes;
  const outras = [...new Set(partes.map((parte) => parte.trilha))].filter((outra) => outra !== trilha);
  ordenar(trilha, ...outras);
  if (TL.aoAparar) TL.aoAparar(trilha, clipe, lado, outras);
  else TL.aoMudar?.(chave('aparar'));
}

function apararDeUmaVez(partes: Partes, lado: Lado, d: number): void {
  TL.aoComecarAparar?.(partes[0].trilha);
  aparar(partes, lado, d);
  concluir(partes, lado);
}

/** A hand quicker than the engine: the trim becomes a step of its own, unless the person has gone on editing. */
async function editarDepois(espera: Promise<unknown>, mudanca: () => void): Promise<void> {
  const [projeto, texto] = [TL.projeto, instantaneo()];
  await espera;
  if (TL.projeto === projeto && !arrastando() && instantaneo() === texto) mudar(chave('aparar'), mudanca);
}

/** "3,25s (+0,50) ·2": the new length, the change, and how many clips are trimmed together. */
function rotular(
  { iTrilha }: AlvoDeItem,
  borda: number,
  duracao: number,
  antes: number,
  parceiros = 0,
): void {
  const mudanca = arredondar(duracao - antes, 2);
  const diferenca = `${mudanca < 0 ? '−' : '+'}${fmt(Math.abs(mudanca), 2)}`;
  const texto = `${fmt(duracao, 2)}s (${diferenca})${parceiros ? ` ·${parceiros + 1}` : ''}`;
  TL.rotuloAparo = { x: px(borda), y: topoDe(iTrilha), texto };
}

function apagarMarcas(): void {
  TL.rotuloAparo = null;
  TL.aoEspiar?.(null);
}
