// The tab "Gravação": what a recording starts with.

import type { PerfilDeRuido } from '../../comum/api.ts';
import { APP } from '../app/estado.ts';
import { pedir, seResponder } from '../app/motor.ts';
import { detalheDaEntrada } from '../app/projeto.ts';
import { seguirAjustesDeGravacao } from '../gravacao.ts';
import { T, Tf } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { dica, grupo, linha } from '../kit/formulario.ts';
import { lista, type Opcao, preencher } from './controles.ts';

export function abaGravacao(): HTMLElement[] {
  const canais: Opcao[] = [
    [1, T('Mono')],
    [2, T('Estéreo')],
  ];
  const taxas: Opcao[] = [
    [44100, T('44.100 Hz')],
    [48000, T('48.000 Hz')],
    [96000, T('96.000 Hz')],
  ];
  const bits: Opcao[] = [
    [16, Tf('{n} bits', { n: 16 })],
    [24, Tf('{n} bits', { n: 24 })],
    [32, Tf('{n} bits flutuante', { n: 32 })],
  ];
  const entrada = el('select', { id: 'cfg-entrada', class: 'escolha' }, new Option(T('a do sistema'), ''));
  // Disabled until the profiles arrive, and it stays so if they never do: before `preencher` runs,
  // no listener would store a choice.
  const ruido = el('select', { id: 'cfg-ruido', class: 'escolha', disabled: true });
  const dicaDoRuido = el('p', { id: 'cfg-ruido-dica', class: 'dica', 'aria-live': 'polite' });
  // Side by side: listing the sound devices can take seconds.
  void listarEntradas(entrada);
  void listarPerfis(ruido, dicaDoRuido);
  return [
    grupo(
      T('Gravação'),
      linha(T('Entrada padrão'), entrada),
      linha(T('Canais'), listaDeNumeros('cfg-canais', canais, 'recCanais', 1)),
      linha(T('Taxa'), listaDeNumeros('cfg-taxa', taxas, 'recTaxa', 48000)),
      linha(T('Resolução‖do som'), listaDeNumeros('cfg-bits', bits, 'recBits', 24)),
      linha(T('Limpeza de ruído'), ruido),
      dicaDoRuido,
      dica(
        T(
          'Para ouvir enquanto toca, use a monitoração direta da sua interface — ela é por hardware e não tem atraso.',
        ),
      ),
    ),
  ];
}

async function listarEntradas(escolha: HTMLSelectElement): Promise<void> {
  const dispositivos = await seResponder(pedir('GET /api/audio/entradas'));
  if (!dispositivos) return;
  // `preencher` appends, so the system's input, already in the list, stays first. It is also the
  // one selected when no input is stored, as both have the empty value.
  preencher(escolha, {
    opcoes: dispositivos.entradas.map((entrada) => {
      const detalhe = detalheDaEntrada(entrada);
      // The bare name is what gets stored; the detail in brackets is only for reading.
      return [entrada.nome, detalhe ? `${entrada.nome} (${detalhe})` : entrada.nome];
    }),
    guardado: () => APP.config.recEntrada ?? '',
    mudanca: (recEntrada) => ({ recEntrada }),
    aoGravar: seguirAjustesDeGravacao,
  });
}

async function listarPerfis(escolha: HTMLSelectElement, explicacao: HTMLElement): Promise<void> {
  // The profiles serve twice: as the options of the list and, through the closure below, as the
  // source of the explanation.
  const perfis = (await seResponder(pedir('GET /api/take/perfis-ruido')))?.perfis;
  if (!perfis) return;
  preencher(escolha, {
    opcoes: [['', T('não limpar')], ...perfis.map(({ id, nome }): Opcao => [id, T(nome)])],
    guardado: () => APP.config.recRuido ?? '',
    mudanca: (recRuido) => ({ recRuido }),
    aoGravar: seguirAjustesDeGravacao,
    // Runs on a change, before the write is done, and again when the stored value is put back.
    // After a refusal the explanation therefore returns to the old profile along with the list. A
    // value that matches no profile, such as "não limpar", empties it.
    aoMostrar(valor) {
      const perfil = perfis.find(({ id }) => id === valor);
      explicacao.textContent = perfil ? explicar(perfil) : '';
    },
  });
  escolha.disabled = false;
}

/**
 * With a `limpezaDb` of 12 and a `danoDb` of 1, the sentence says that 12 dB of noise go and the
 * signal loses 1 dB.
 */
function explicar(perfil: PerfilDeRuido): string {
  return Tf('{dica} — medido: tira {limpeza} dB de ruído e o sinal perde {dano} dB.', {
    dica: T(perfil.dica),
    limpeza: perfil.limpezaDb,
    dano: perfil.danoDb,
  });
}

/**
 * `padrao` is only what the list shows while nothing is stored; it isn't written until the person
 * picks something.
 */
function listaDeNumeros(
  id: string,
  opcoes: readonly Opcao[],
  ajuste: 'recCanais' | 'recTaxa' | 'recBits',
  padrao: number,
): HTMLSelectElement {
  return lista({
    id,
    opcoes,
    guardado: () => APP.config[ajuste] ?? padrao,
    // The computed key makes a change of this one setting, and `Number` undoes the string of the
    // option: "48000" under `recTaxa` is stored as `{ recTaxa: 48000 }`.
    mudanca: (valor) => ({ [ajuste]: Number(valor) }),
    aoGravar: seguirAjustesDeGravacao,
  });
}
