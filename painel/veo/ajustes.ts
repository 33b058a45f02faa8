// The settings section of the service: whether the key works, the model, and how much a day may cost.

import type { Config, EstadoDoVeo } from '../../comum/api.ts';
import { aviso, estado } from '../app/aviso.ts';
import { salvarConfig } from '../app/motor.ts';
import { T, Tf } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { linha } from '../kit/formulario.ts';
import { manterDigitado, repintar } from '../kit/repintar.ts';
import { secaoDoServico } from '../kit/servico.ts';
import { dinheiro, lerEstado } from './estado.ts';

/**
 * Draws the section from a fresh reading of the service's state, and draws it again whenever a key
 * is saved or taken away, so that badge and models follow the new key. A changed ceiling or model
 * is saved at once, without a new drawing. Both ways of saving share `guardar`, which reports a
 * failure itself and answers false instead of throwing.
 */
export async function pintarConfig(alvo: HTMLElement): Promise<void> {
  // Only an empty target gets the placeholder; on a later drawing the old section stays in view
  // during the wait.
  if (!alvo.hasChildNodes()) alvo.append(conferindo());
  const lido = await lerEstado(true);
  // The settings may have been closed while the engine was answering.
  if (!alvo.isConnected) return;

  const { temChave = false, modelos = [], erro, config } = lido;
  // A key alone isn't enough: the service must also have listed a model and reported no error.
  const conectado = temChave && modelos.length > 0 && !erro;
  const teto = campoDoTeto(lido.teto);
  const modelo = conectado ? escolhaDoModelo(lido) : null;
  // Read from the fields at each call. An empty or negative ceiling becomes 0, and without a list
  // of models `modelo` is left out altogether, not sent as empty.
  const limites = () => ({
    teto: Math.max(0, Number(teto.value) || 0),
    ...(modelo && { modelo: modelo.value }),
  });
  const guardar = async (mudanca: Config): Promise<boolean> => {
    try {
      await salvarConfig(mudanca);
      return true;
    } catch {
      aviso(T('não consegui salvar — tente de novo'), 'erro');
      return false;
    }
  };
  // Whoever lowers the ceiling and closes the settings must not pay by the old one.
  for (const campo of [teto, modelo])
    campo?.addEventListener('change', () => {
      const veo = limites();
      // A ceiling below zero is kept as zero, and the field shows what is kept.
      teto.value = String(veo.teto);
      return guardar({ veo });
    });

  const secao = secaoDoServico({
    id: 'veo',
    titulo: T('Vídeo por IA'),
    servico: 'Veo',
    sobre: T('Gera o vídeo no Google com a SUA chave Gemini e põe na linha do tempo. É pago por segundo.'),
    selo: seloDe(temChave, conectado),
    linhas: [
      ...(erro ? [el('p', { class: 'servico-erro', role: 'status' }, erro)] : []),
      ...(modelo ? [linha(T('Modelo'), modelo)] : []),
      linha(
        T('Teto por dia'),
        el(
          'div',
          { class: 'veo-teto' },
          teto,
          'US$',
          el('span', {}, Tf('hoje: {g}', { g: dinheiro(lido.gastoHoje) })),
        ),
      ),
    ],
    rotuloDaChave: T('Chave Gemini'),
    convite: T('cole a chave do Google AI Studio'),
    temChave,
    async salvar(chaveGemini) {
      // The fields win over the config that was read before. A blank key is left out, because an
      // empty one is what `tirar` sends to remove the key.
      const mudanca = { veo: { ...config, ...limites() }, ...(chaveGemini && { chaveGemini }) };
      // After a failure nothing is drawn again, and the person has already been told.
      if (!(await guardar(mudanca))) return;
      estado(chaveGemini ? T('chave guardada — conferindo a conexão') : T('salvo'), 'ok');
      await pintarConfig(alvo);
    },
    async tirar() {
      await guardar({ chaveGemini: '' });
      await pintarConfig(alvo);
    },
  });
  repintar(alvo, secao);
}

function conferindo(): HTMLElement {
  return el(
    'section',
    { class: 'servico conferindo' },
    el('h3', {}, T('Vídeo por IA')),
    el('p', {}, T('conferindo a conexão…')),
  );
}

/**
 * Three cases: a working connection, a key that is there but doesn't lead to one, and no key,
 * which is no alert.
 */
function seloDe(temChave: boolean, conectado: boolean): { texto: string; classe?: 'ok' | 'alerta' } {
  if (conectado) return { texto: T('Conectado'), classe: 'ok' };
  return temChave ? { texto: T('Com problema'), classe: 'alerta' } : { texto: T('Sem chave') };
}

function escolhaDoModelo({ modelos = [], padrao }: Partial<EstadoDoVeo>): HTMLSelectElement {
  const opcoes = modelos.map(({ id, nome, porSegundo }) => {
    // Only null means that the price is unknown. A price of 0.05 reads "US$ 0,05/s" in Portuguese.
    const preco = porSegundo === null ? T('preço desconhecido') : `${dinheiro(porSegundo)}/s`;
    return el('option', { value: id, selected: id === padrao }, `${nome} · ${preco}`);
  });
  return el('select', { id: 'veo-modelo', class: 'escolha' }, ...opcoes);
}

function campoDoTeto(teto: number | undefined): HTMLInputElement {
  const campo = el('input', {
    id: 'veo-teto',
    class: 'entrada',
    type: 'number',
    min: 0,
    step: 1,
    value: teto,
  });
  campo.ariaLabel = T('Teto por dia');
  return manterDigitado(campo);
}
