// Which of the machine's inputs the bar listens to and records.

import type { EntradaDeAudio } from '../../comum/api.ts';
import { aviso } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { pedir, seResponder } from '../app/motor.ts';
import { REC } from '../app/rec.ts';
import { chave, T } from '../i18n.ts';

/**
 * Sees to it that `REC.fonte` names a listed input. False, after saying why, when there is none. `reler` also finds what was plugged
 * in, or pulled out, since the list was read.
 */
export async function garantirEntrada({ reler = false } = {}): Promise<boolean> {
  if (!reler && entradaEscolhida()) return true;
  const dispositivos = await seResponder(pedir('GET /api/audio/entradas'));
  if (!dispositivos) {
    if (entradaEscolhida()) return true;
    aviso(T('não consegui ler as placas de áudio'), 'erro');
    return false;
  }
  REC.entradas = dispositivos.entradas;
  REC.saidas = dispositivos.saidas;
  if (entradaEscolhida()) return true;
  const inicial = entradaInicial(REC.entradas, APP.config.recEntrada);
  if (!inicial) {
    const falta = chave('nenhuma entrada de áudio encontrada — conecte a interface ou o microfone');
    aviso(T(dispositivos.aviso ?? falta), 'erro');
    return false;
  }
  REC.fonte = inicial.nome;
  REC.canal = null;
  if (APP.config.recCanais) REC.canais = monoOuEstereo(APP.config.recCanais);
  return true;
}

export function entradaEscolhida(): EntradaDeAudio | undefined {
  return REC.entradas.find((entrada) => fonteDe(entrada) === REC.fonte);
}

/** The input's name; for the second of two equal cards, the alternative name that Windows gives it. */
export function fonteDe(entrada: EntradaDeAudio): string {
  const primeira = REC.entradas.find(({ nome }) => nome === entrada.nome);
  return (primeira !== entrada && entrada.alternativo) || entrada.nome;
}

/** Bluetooth comes last: the system switches such an input to call quality, which ruins a take. */
export function entradaInicial<Entrada extends Pick<EntradaDeAudio, 'nome' | 'transporte'>>(
  entradas: readonly Entrada[],
  preferida: unknown,
): Entrada | undefined {
  return (
    entradas.find(({ nome }) => nome === preferida) ??
    entradas.find(({ transporte }) => !/bluetooth/i.test(transporte)) ??
    entradas[0]
  );
}

export function monoOuEstereo(canais: unknown): 1 | 2 {
  return Number(canais) === 2 ? 2 : 1;
}
