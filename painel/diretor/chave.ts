// The person's key for the language model: asked for in the Director's tab, replaced and removed in the settings.

import { CONSOLE_DA_API, PREFIXO_DA_CHAVE } from '../../comum/diretor.ts';
import { aviso, estado } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { salvarConfig } from '../app/motor.ts';
import { VISTAS } from '../app/vistas.ts';
import { T, Tf } from '../i18n.ts';
import { ic } from '../icones.ts';
import { el } from '../kit/el.ts';
import { aoDarEnter, botao } from '../kit/formulario.ts';
import { manterDigitado, repintar } from '../kit/repintar.ts';
import { secaoDoServico } from '../kit/servico.ts';

export function temChave(): boolean {
  // Only a plain true counts, so a setting that is absent or of another kind reads as no key.
  return APP.config.chaveAnthropic === true;
}

/** Stands in the Director's tab until there is a key. */
export function cartaoDaChave(): HTMLElement {
  // Uses campo, which is declared below it. It runs only at Enter or a click, when the field
  // exists.
  const ativar = async (): Promise<void> => {
    if (await trocarChave(campo.value.trim())) aviso(T('Diretor ativado'));
  };
  const campo: HTMLInputElement = el('input', {
    id: 'dir-chave',
    class: 'entrada',
    type: 'password',
    autocomplete: 'off',
    placeholder: `${PREFIXO_DA_CHAVE}…`,
    'aria-label': T('Chave da API'),
    onkeydown: aoDarEnter(ativar),
  });
  manterDigitado(campo);
  return el(
    'section',
    { class: 'dir-convite' },
    ic('diretor', 22),
    el('h3', {}, T('O Diretor edita conversando')),
    el(
      'p',
      {},
      Tf(
        'Cole sua chave da API Anthropic ({console}). Ela fica só no seu computador e cada conversa aparece no recibo de rede.',
        { console: CONSOLE_DA_API },
      ),
    ),
    campo,
    botao(T('Ativar o Diretor'), ativar, { id: 'dir-ativar', acento: true }),
  );
}

/** The group of the settings. */
export function ajusteDoDiretor(): HTMLElement {
  // The caller keeps this element for good. Later changes replace only what is inside it, so it
  // needn't be put into the settings again.
  const grupo = el('div', { class: 'grupo' });
  pintarAjuste(grupo);
  return grupo;
}

function pintarAjuste(grupo: HTMLElement): void {
  // Takes a change that is already under way. On false the person has been told by trocarChave or
  // gravar, so nothing is added and the section stays as it is.
  const trocar = async (troca: Promise<boolean>, feito: string): Promise<void> => {
    if (!(await troca)) return;
    estado(feito, 'ok');
    // The seal and temChave were read when the section was built, so it is built again to show the
    // new state.
    pintarAjuste(grupo);
  };
  const secao = secaoDoServico({
    id: 'cfg-diretor',
    titulo: T('Diretor'),
    servico: 'Anthropic',
    sobre: Tf('Edita o projeto conversando, com a SUA chave da API ({console}).', {
      console: CONSOLE_DA_API,
    }),
    selo: temChave() ? { texto: T('Com chave'), classe: 'ok' } : { texto: T('Sem chave') },
    rotuloDaChave: T('Chave da API'),
    convite: `${PREFIXO_DA_CHAVE}…`,
    temChave: temChave(),
    salvar: (chave) => trocar(trocarChave(chave), T('chave guardada')),
    // Removal goes straight to gravar, past the prefix check, which is meant for keys that are
    // typed in.
    tirar: () => trocar(gravar(''), T('chave tirada')),
  });
  repintar(grupo, secao);
}

/** False after the person has been told why. */
async function trocarChave(chave: string): Promise<boolean> {
  // Only the beginning is compared, and exactly: a leading blank would fail, which is why the card
  // trims its field first. A key that passes here can still turn out wrong when it is used.
  if (chave.startsWith(PREFIXO_DA_CHAVE)) return gravar(chave);
  aviso(Tf('a chave começa com {prefixo}', { prefixo: PREFIXO_DA_CHAVE }));
  return false;
}

/** An empty one removes the stored key. */
async function gravar(chaveAnthropic: string): Promise<boolean> {
  try {
    // Awaited inside the try, so a save that fails ends in the notice and a false instead of an
    // error for the caller. The tab is then not painted again.
    await salvarConfig({ chaveAnthropic });
  } catch {
    aviso(T('não consegui salvar — tente de novo'), 'erro');
    return false;
  }
  // Whether there is a key decides what the Director's tab shows, so it is painted once the save
  // is through, for a new key and a removed one alike.
  VISTAS.pintarAbaEsquerda();
  return true;
}
