// The project dialog: its name, saving, and starting over.

import { abrirDialogo, fecharDialogo } from '../app/dialogo.ts';
import { APP } from '../app/estado.ts';
import { fecharRajadas } from '../app/rajadas.ts';
import { escreverPendentes } from '../arquivo/automatico.ts';
import { SEM_NOME } from '../arquivo/conteudo.ts';
import { esperarUmPouco } from '../arquivo/disco.ts';
import { marcarSujo } from '../arquivo/marca.ts';
import { renomear, salvarProjeto } from '../arquivo/salvar.ts';
import { T } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { aoDarEnter } from '../kit/formulario.ts';
import { novoProjeto } from './novo-projeto.ts';

export function dialogoProjeto(): void {
  // The Enter handler names campo inside its own initializer. That works because it runs only at a
  // key press, when the constant has long been set.
  const campo: HTMLInputElement = el('input', {
    id: 'prj-nome',
    class: 'entrada',
    type: 'text',
    value: APP.projeto.nome,
    placeholder: T('meu-projeto'),
    autocomplete: 'off',
    onkeydown: aoDarEnter(() => salvarComo(campo)),
  });
  const linha = el('div', { class: 'campo' }, el('label', { class: 'rot', for: campo.id }, T('Nome')), campo);
  abrirDialogo(T('Projeto'), linha, [
    { rotulo: T('Salvar'), acento: true, acao: () => salvarComo(campo) },
    { rotulo: T('Novo'), acao: comecarDeNovo },
  ]);
  // The whole old name is selected, so typing in the field replaces it.
  campo.select();
}

async function salvarComo(campo: HTMLInputElement): Promise<void> {
  fecharRajadas();
  // Blanks at the ends are dropped, and a name of nothing but blanks becomes the translated
  // SEM_NOME. The rename comes before the save, so that the save finds the new name.
  renomear(campo.value.trim() || T(SEM_NOME));
  marcarSujo();
  await salvarProjeto();
  // The dialog may have been closed while the save was running. The field is then out of the
  // document, and closing now could hit another dialog opened since.
  if (campo.isConnected) fecharDialogo();
}

async function comecarDeNovo(): Promise<void> {
  // A project that is too large for a draft may have a file, which needs a moment.
  await esperarUmPouco(escreverPendentes());
  // When the open project has to stay, the dialog stays too, with the name as typed.
  if (novoProjeto()) fecharDialogo();
}
