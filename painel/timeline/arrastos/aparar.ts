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

function arrastarAlcaDeClipe(e: PointerEvent, alvo: AlvoDeClipe, lado: Lado): void {
  const { item, trilha } = alvo;
  const original = { ...item };
  const aparados = new Map([[item, original]]);
  const recuos = new Map<Clipe, number>();
  let parceiros: ClipeNaTrilha[] = [];
  let medindo: Promise<unknown> | null | undefined;
  let percurso: number | null = null;
  let emCurso = true;

  const aparar = (d: number): void => {
    for (const [clipe, antes] of aparados) {
      if (antes._duracaoArquivo) clipe._duracaoArquivo = antes._duracaoArquivo;
      Object.assign(clipe, apararClipe(antes, lado, trechoDoRecuado(lado, d, recuos.get(clipe) ?? 0)));
    }
  };
  const acompanhar = (): void => {
    if (medindo || percurso === null || !emCurso) return;
    aparar(percurso);
    const duracao = duracaoNaTimeline(item);
    const borda = lado === 'esq' ? item.inicio : item.inicio + duracao;
    rotular(alvo, borda, duracao, duracaoNaTimeline(original), parceiros.length);
    TL.aoEspiar?.(lado === 'esq' ? borda : borda - ULTIMO_QUADRO);
    agendar();
  };
  const concluir = (): void => {
    const outras = [...new Set(parceiros.map((junto) => junto.trilha))].filter((outra) => outra !== trilha);
    ordenar(trilha, ...outras);
    if (TL.aoAparar) TL.aoAparar(trilha, item, lado, outras);
    else TL.aoMudar?.(chave('aparar'));
  };

  seguirEdicao(e, {
    aoComecar() {
      repartirSomDoFilme(alvo);
      TL.aoComecarAparar?.(trilha);
      parceiros = clipesJuntos(alvo);
      for (const { clipe } of parceiros) aparados.set(clipe, { ...clipe });
      // The blade may have cut the sound of a film into several clips.
      const partes = parceiros.filter(
        (junto) => item.grupo && junto.trilha !== trilha && junto.clipe.grupo === item.grupo,
      );
      for (const parte of partes) {
        const vizinhas = partes.filter((outra) => outra.trilha === parte.trilha).map(({ clipe }) => clipe);
        recuos.set(parte.clipe, recuoDaBorda(parte.clipe, lado, vizinhas));
      }
      // Without its length a trim could run past the end of a file.
      medindo = medirClipes(
        [...parceiros, { trilha, clipe: item }].map((lugar) => ({
          ...lugar,
          clipe: aparados.get(lugar.clipe)!,
        })),
      );
      void medindo?.then(() => {
        medindo = null;
        acompanhar();
      });
    },
    aoMover({ d }) {
      percurso = d;
      acompanhar();
    },
    aoLimpar() {
      emCurso = false;
      apagarMarcas();
    },
    aoSoltar() {
      const d = percurso;
      if (d === null) return;
      if (!medindo) concluir();
      else
        void editarDepois(medindo, () => {
          TL.aoComecarAparar?.(trilha);
          aparar(d);
          concluir();
        });
    },
  });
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
