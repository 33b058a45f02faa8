// Uploads a recording's slices one at a time and in order, which is the only order that the server takes.

import { criarFila } from '../../comum/fila.ts';

/** Resolves to whether the server took it. */
export type Postar = (rota: string, corpo?: Blob) => Promise<boolean>;

export type Envio = {
  enviar(pedaco: Blob): void;
  /** Sends the end notice after the last slice; false when the connection was given up. */
  terminar(): Promise<boolean>;
};

const TENTATIVAS = 8;
const PAUSA_MS = 600;

/** After `aoCair` nothing more is sent: a film with a slice missing would not play beyond the gap. */
export function criarEnvio(postar: Postar, aoCair: () => void, pausar = dormir): Envio {
  const naFila = criarFila();
  let pedacos = 0;
  let caiu = false;

  const insistir = (rota: string, corpo?: Blob): Promise<boolean> =>
    naFila(async () => {
      if (caiu) return false;
      for (let falhas = 1; !(await postar(rota, corpo)); falhas++) {
        caiu = falhas === TENTATIVAS;
        if (caiu) {
          aoCair();
          return false;
        }
        await pausar(PAUSA_MS * falhas);
      }
      return true;
    });

  return {
    enviar(pedaco) {
      if (pedaco.size > 0) void insistir(`chunk?n=${pedacos++}`, pedaco);
    },
    terminar: () => insistir(`fim?total=${pedacos}`),
  };
}

export function dormir(ms: number): Promise<void> {
  return new Promise((seguir) => setTimeout(seguir, ms));
}
