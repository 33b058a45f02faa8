// The armed input: a take's path without a file, so that a wrong channel or too much gain shows before playing.

import type { EscutaDeAudio, NivelDeEscuta, RespostaOk } from '../../../../comum/api.ts';
import { criarFila } from '../../../../comum/fila.ts';
import { INVENTARIO, type Inventario } from '../audio-io.ts';
import type { Gravador } from '../gravador.ts';
import { argumentosDaEscuta } from './argumentos.ts';
import { abrirCaptura } from './captura.ts';
import { semLeituras } from './leituras.ts';
import { type PedidoDeEntrada, resolverEntrada } from './pedido.ts';

const PRAZOS = { matar: 1500 };

let atual: { escuta: EscutaDeAudio; gravador: Gravador } | undefined;

/** A stop that overtook the start before it would leave the microphone open. */
const umaPorVez = criarFila();

/** Takes the place of the listen before it. */
export function escutar(
  pedido: PedidoDeEntrada,
  inventario: Inventario = INVENTARIO,
): Promise<EscutaDeAudio> {
  return umaPorVez(async () => {
    await fechar();
    const { op, aviso } = await resolverEntrada(pedido, inventario);
    const escuta: EscutaDeAudio = {
      id: `esc_${Date.now().toString(36)}`,
      entrada: op.abrir.nome,
      estado: 'escutando',
      ...semLeituras(aviso),
    };
    const aoFalhar = (): void => {
      escuta.estado = 'falhou';
    };
    const captura = { op, argumentos: argumentosDaEscuta, leituras: escuta, aoFalhar };
    const gravador = await abrirCaptura(captura, inventario.maquina);
    // The meter of an input that is gone must not stand at its last reading.
    void gravador.fim.then(() => Object.assign(escuta, { estado: 'falhou', nivel: semLeituras('').nivel }));
    atual = { escuta, gravador };
    return structuredClone(escuta);
  });
}

/** Completes when the input is free again. */
export async function pararEscuta(): Promise<RespostaOk> {
  await umaPorVez(fechar);
  return { ok: true };
}

export function nivelDeEscuta(): NivelDeEscuta | null {
  if (!atual) return null;
  const { entrada, estado, nivel, estourou, aviso } = atual.escuta;
  return { entrada, estado, nivel, picosEstourados: estourou, aviso };
}

async function fechar(): Promise<void> {
  const gravador = atual?.gravador;
  atual = undefined;
  await gravador?.fechar(PRAZOS);
}
