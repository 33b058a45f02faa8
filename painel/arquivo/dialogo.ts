// The project dialog: its name, saving, and starting over.

import { abrirDialogo, confirmarNoLugar, fecharDialogo } from '../app/dialogo.ts';
import { APP } from '../app/estado.ts';
import { fecharRajadas } from '../app/rajadas.ts';
import { T } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { aoDarEnter } from '../kit/formulario.ts';
import { escreverPendentes } from './automatico.ts';
import { SEM_NOME } from './conteudo.ts';
import { marcarSujo } from './marca.ts';
import { renomear, salvarProjeto } from './salvar.ts';

export function dialogoProjeto(): void {
  // The key handler may name `campo` before it is assigned, because it runs only once the field
  // exists.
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
    { rotulo: T('Novo'), acao: (_, botao) => comecarDeNovo(botao) },
  ]);
}

async function salvarComo(campo: HTMLInputElement): Promise<void> {
  fecharRajadas();
  renomear(campo.value.trim() || T(SEM_NOME));
  marcarSujo();
  await salvarProjeto();
  // The dialog may have gone while the save was awaited, and closing now could hit another one.
  if (campo.isConnected) fecharDialogo();
}

async function comecarDeNovo(botao: HTMLElement): Promise<void> {
  if (!confirmarNoLugar(botao, T('Clique de novo: o que não foi salvo se perde'))) return;
  // Awaited, because the reload ends whatever the page is still doing.
  await escreverPendentes();
  // The address may name the open project, which would only open again.
  const pedido = new URLSearchParams(location.hash.slice(1));
  pedido.delete('projeto');
  // Replacing the entry changes the address without loading anything or adding a step to the
  // history; the reload then starts from it.
  history.replaceState(null, '', `#${pedido}`);
  location.reload();
}
