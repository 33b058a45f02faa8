// The drag of an item's edge. Each move trims from the values at the press, so that a ramp or a keyframe
// which the edge has passed over is back when the edge returns.

import type { ClipeNaTrilha, SomPartilhado } from '../../../comum/clipes.ts';
import { arredondar } from '../../../comum/numeros.ts';
import { type Cartela, type Clipe, duracaoNaTimeline } from '../../../comum/projeto.ts';
import { mudar } from '../../app/historico.ts';
import { medirClipes } from '../../app/midias.ts';
import { instantaneo } from '../../app/projeto.ts';
import { fmt } from '../../controles/numero.ts';
import { chave } from '../../i18n.ts';
import { clipesJuntos, dividirSom, somComOutraMetade } from '../escolha.ts';
import { type AlvoDeClipe, type AlvoDeItem, type Lado, TL } from '../estado.ts';
import { px, topoDe } from '../geometria.ts';
import { agendar } from '../tela.ts';
import { apararCartela, apararClipe, mesmaBorda } from './aparo.ts';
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

/** A clip whose edge is dragged along, and as it was before. */
type Parte = ClipeNaTrilha & { antes: Clipe };

/** The clip that is held comes first. */
type Partes = readonly [Parte, ...Parte[]];

type Aparo = {
  lado: Lado;
  partes: Partes;
  sons: readonly SomPartilhado[];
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
    aparar(aparo, percurso);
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
      if (aparo?.medindo) void apararDepois(aparo, aparo.medindo, percurso);
      else if (aparo) concluir(aparo);
    },
  });
}

function comecarAparo(alvo: AlvoDeClipe, lado: Lado, aoMedir: () => void): Aparo {
  const { item, trilha } = alvo;
  const sons = somComOutraMetade(alvo, [lado]);
  dividirSom(sons, true);
  TL.aoComecarAparar?.(trilha);
  const comAntes = (um: ClipeNaTrilha): Parte => ({ ...um, antes: { ...um.clipe } });
  const juntos = clipesJuntos(alvo, (ligado, segurado) => mesmaBorda(ligado, segurado, lado));
  const partes: Partes = [comAntes({ clipe: item, trilha }), ...juntos.map(comAntes)];
  const medindo = medirClipes(partes.map((parte) => ({ trilha: parte.trilha, clipe: parte.antes })));
  const aparo: Aparo = { lado, partes, sons, medindo };
  void medindo?.then(() => {
    aparo.medindo = null;
    aoMedir();
  });
  return aparo;
}

function aparar({ partes, lado }: Aparo, d: number): void {
  for (const { clipe, antes } of partes) {
    if (antes._duracaoArquivo) clipe._duracaoArquivo = antes._duracaoArquivo;
    Object.assign(clipe, apararClipe(antes, lado, d));
  }
}

function marcarBorda(alvo: AlvoDeClipe, partes: Partes, lado: Lado): void {
  const [{ clipe, antes }, ...outras] = partes;
  const duracao = duracaoNaTimeline(clipe);
  const borda = lado === 'esq' ? clipe.inicio : clipe.inicio + duracao;
  rotular(alvo, borda, duracao, duracaoNaTimeline(antes), outras.length);
  TL.aoEspiar?.(lado === 'esq' ? borda : borda - ULTIMO_QUADRO);
}

function concluir({ partes, lado, sons }: Aparo): void {
  if (partes.every(({ clipe, antes }) => duracaoNaTimeline(clipe) === duracaoNaTimeline(antes))) {
    dividirSom(sons, false);
    return;
  }
  const [{ clipe, trilha }] = partes;
  const outras = [...new Set(partes.map((parte) => parte.trilha))].filter((outra) => outra !== trilha);
  ordenar(trilha, ...outras);
  if (TL.aoAparar) TL.aoAparar(trilha, clipe, lado, outras);
  else TL.aoMudar?.(chave('aparar'));
}

/** A hand quicker than the engine: the trim becomes a step of its own, unless the person has gone on editing. */
async function apararDepois(aparo: Aparo, medindo: Promise<unknown>, d: number): Promise<void> {
  dividirSom(aparo.sons, false);
  const [projeto, texto] = [TL.projeto, instantaneo()];
  await medindo;
  if (TL.projeto !== projeto || arrastando() || instantaneo() !== texto) return;
  mudar(chave('aparar'), () => {
    dividirSom(aparo.sons, true);
    TL.aoComecarAparar?.(aparo.partes[0].trilha);
    aparar(aparo, d);
    concluir(aparo);
  });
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
