// Uploads a recording's slices one at a time and in order, which is the only order that the server takes.

import { criarFila } from '../../comum/fila.ts';

/** What became of a request: `perdida` is one to which no answer came. */
export type Entrega = 'aceita' | 'recusada' | 'perdida';

export type Postar = (rota: string, corpo?: Blob) => Promise<Entrega>;

export type Envio = {
  enviar(pedaco: Blob): void;
  /** Sends the end notice after the last slice; false when the server went on refusing one. */
  terminar(): Promise<boolean>;
};

type Avisos = {
  /** After so many refusals nothing more is sent: a film with a slice missing would not play beyond the gap. */
  aoDesistir: () => void;
  /** The phone holds no more slices. Those that it has are still sent when the network is back. */
  aoEncher: () => void;
};

const RECUSAS = 8;
const PAUSA_MS = 600;
const MAIOR_PAUSA_MS = 4200;
/** Bytes: four minutes of recording, which phones with little memory still hold. */
const TETO = 256 * 1024 * 1024;

export function criarEnvio(postar: Postar, { aoDesistir, aoEncher }: Avisos, pausar = dormir): Envio {
  const naFila = criarFila();
  let pedacos = 0;
  let guardados = 0;
  let desistiu = false;

  const insistir = (rota: string, corpo?: Blob): Promise<boolean> =>
    naFila(async () => {
      let recusas = 0;
      for (let tentativa = 1; !desistiu; tentativa++) {
        const entrega = await postar(rota, corpo);
        if (entrega === 'aceita') return true;
        if (entrega === 'recusada') recusas++;
        desistiu = recusas === RECUSAS;
        if (desistiu) aoDesistir();
        else await pausar(Math.min(PAUSA_MS * tentativa, MAIOR_PAUSA_MS));
      }
      return false;
    });

  return {
    enviar(pedaco) {
      if (pedaco.size === 0) return;
      const cabia = guardados <= TETO;
      guardados += pedaco.size;
      if (cabia && guardados > TETO) aoEncher();
      void insistir(`chunk?n=${pedacos++}`, pedaco).then(() => {
        guardados -= pedaco.size;
      });
    },
    terminar: () => insistir(`fim?total=${pedacos}`),
  };
}

export function dormir(ms: number): Promise<void> {
  return new Promise((seguir) => setTimeout(seguir, ms));
}
