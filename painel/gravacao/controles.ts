// Wires the recording bar's controls, and explains how to record the computer's own sound.

import { aviso } from '../app/aviso.ts';
import { abrirNaVez } from '../app/dialogo.ts';
import { pedir, seResponder } from '../app/motor.ts';
import { elemento } from '../elementos.ts';
import { aoTraduzir, T } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { dica } from '../kit/formulario.ts';
import { monoOuEstereo } from './entradas.ts';
import { AJUDA, botoesDeCanais, pintarBarraRec } from './pintar.ts';
import { desarmarRec, dispararRec, escolherCaptura, largarEntrada } from './sessao.ts';

/** Once, at start-up. */
export function ligarBarraRec(): void {
  // A second call would double the listeners that are arrow functions, so one change of the
  // selector would call `escolherCaptura` twice.
  const [fonte, canal] = [elemento('rec-fonte'), elemento('rec-canal')];
  elemento('rec-disparar').addEventListener('click', dispararRec);
  elemento('rec-desarmar').addEventListener('click', desarmarRec);
  // The selector's `AJUDA` entry opens the explanation and must not reach `escolherCaptura` as if
  // it were an input.
  fonte.addEventListener('change', () =>
    fonte.value === AJUDA ? explicarSomDoComputador() : escolherCaptura({ fonte: fonte.value }),
  );
  // An empty or non-numeric value gives null, as does 0, while "2" gives 2.
  canal.addEventListener('change', () => escolherCaptura({ canal: Number(canal.value) || null }));
  for (const botao of botoesDeCanais())
    botao.addEventListener('click', () => escolherCaptura({ canais: monoOuEstereo(botao.dataset.canais) }));
  window.addEventListener('pagehide', largarEntrada);
  aoTraduzir(pintarBarraRec);
}

/**
 * Ends in one of three ways: an error toast when the engine gives no answer, its own notice when
 * the sound can already be recorded, or else a dialog with the reason and the remedy. The command
 * is shown only if there is one.
 */
async function explicarSomDoComputador(): Promise<void> {
  // The help entry is no input: the selector goes back to the real one.
  pintarBarraRec();
  const som = await seResponder(pedir('GET /api/audio/som-do-computador'));
  if (!som) return aviso(T('não consegui verificar as entradas do sistema'), 'erro');
  if (som.disponivel) return aviso(T(som.aviso));
  const { texto, comando } = som.comoResolver;
  const corpo = el(
    'div',
    {},
    el('p', {}, T(som.porque)),
    el('p', {}, T(texto)),
    comando && el('code', { class: 'para-copiar' }, comando),
    dica(
      T(
        'Depois de instalar, escolha o dispositivo virtual como saída do sistema e ele aparece aqui como entrada.',
      ),
    ),
  );
  await abrirNaVez(T('Gravar o som do computador'), corpo);
}
