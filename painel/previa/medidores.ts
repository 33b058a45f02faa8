// The level bars of the master and of the track headers.

import { elemento } from '../elementos.ts';
import { PLAYER } from './estado.ts';
import { MIX, type Sonda } from './mixer.ts';
import { nivelDe, PICO_QUE_ESTOURA, reter } from './niveis.ts';

export function atualizarMedidores(): void {
  // Without playback or a graph the master bars drop to zero at once, with no slow fall.
  const grafo = PLAYER.tocando ? MIX.grafo : null;
  pintarBarra(elemento('mestre-vu-e'), grafo ? nivelDe(ler(grafo.esquerda)) : 0);
  pintarBarra(elemento('mestre-vu-d'), grafo ? nivelDe(ler(grafo.direita)) : 0);
  pintarVUdasTrilhas();
}

function pintarVUdasTrilhas(): void {
  for (const medidor of MIX.medidores.values()) {
    if (PLAYER.tocando) reter(medidor, ler(medidor));
    // The loop that would let the bar fall has stopped.
    else medidor.pico = medidor.queda = 0;
  }
  for (const barra of elemento('tl-cabecas').querySelectorAll<HTMLElement>('.vu-trilha')) {
    // A track that has no meter yet is drawn as silent.
    const { pico = 0, queda = 0 } = MIX.medidores.get(barra.dataset.trilha ?? '') ?? {};
    pintarBarra(barra, queda);
    // The peak shrinks by 0.92 a frame, so after a peak of 1 the mark outlasts four silent frames
    // (0.716) and goes on the fifth (0.659).
    barra.classList.toggle('estourando', pico > PICO_QUE_ESTOURA);
  }
}

/**
 * Returns the probe's own buffer, which its next reading overwrites.
 */
function ler({ analisador, dados }: Sonda): Float32Array {
  analisador.getFloatTimeDomainData(dados);
  return dados;
}

function pintarBarra(barra: HTMLElement, percentual: number): void {
  barra.style.height = `${percentual.toFixed(1)}%`;
}
