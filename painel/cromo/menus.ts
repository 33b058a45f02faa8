// The gear menu and the new-track menu.

import { acaoDe } from '../app/funcoes.ts';
import { type Abridor, alternarMenu, donoDe, type ItemDeMenu } from '../controles/menu.ts';
import { elemento } from '../elementos.ts';
import { chave, T } from '../i18n.ts';
import { adicionarTrilha } from '../trilhas/novas.ts';
import { dialogoProjeto } from './projeto.ts';

/**
 * The entries are built anew at each call, so the machine line is the one that stands in the top
 * bar at that moment.
 */
export function menuPrincipal(abridor?: Abridor): void {
  // With no text there, the spread at the end of the list adds nothing. Otherwise the text becomes
  // a title, an entry without id or action.
  const maquina = elemento('topo-maquina').textContent;
  const itens: ItemDeMenu[] = [
    { id: 'mp-projeto', rot: chave('Projeto…'), ic: 'salvar', atalho: '⌘S', acao: dialogoProjeto },
    { id: 'mp-layout', rot: chave('Layout dos painéis…'), ic: 'layout', acao: acaoDe('layout') },
    { id: 'mp-atalhos', rot: chave('Atalhos'), ic: 'ajuda', atalho: '?', acao: acaoDe('atalhos') },
    { sep: true },
    { id: 'mp-config', rot: chave('Configurações…'), ic: 'config', acao: acaoDe('configuracoes') },
    ...(maquina ? [{ titulo: maquina }] : []),
  ];
  alternarMenu({
    id: 'menu-ctx',
    rotulo: T('menu: projeto, layout, configurações'),
    dono: donoDe(abridor) ?? elemento('m-config'),
    // The right edges line up and the menu hangs 6 pixels below: an owner with right 1400 and a
    // menu 220 wide give x 1180.
    canto: (dono, menu) => ({ x: dono.right - menu.width, y: dono.bottom + 6 }),
    itens,
  });
  // This has to come after alternarMenu, since it looks for the entries in the document. Each
  // direct child with a data-id gets the same word as its element id, such as mp-projeto. With no
  // menu there, the loop does nothing.
  for (const item of document.querySelectorAll<HTMLElement>('#menu-ctx > [data-id]'))
    item.id = item.dataset.id!;
}

export function menuNovaTrilha(abridor?: Abridor): void {
  // Unlike the gear menu's owner, this button may be absent, so it is looked up in a way that can
  // give null. Without an owner there is nothing to place the menu by, and no menu opens.
  const dono = donoDe(abridor) ?? document.getElementById('f-trilha');
  if (!dono) return;
  alternarMenu({
    id: 'menu-trilha',
    rotulo: T('+ Trilha'),
    dono,
    canto: (botao) => ({ x: botao.left, y: botao.bottom + 4 }),
    itens: [
      { id: 'video', rot: chave('Vídeo'), ic: 'midia', acao: acaoDe('nova_trilha_video') },
      { id: 'audio', rot: chave('Áudio'), ic: 'audio', acao: acaoDe('nova_trilha_audio') },
      { id: 'texto', rot: chave('Texto'), ic: 'texto', acao: () => adicionarTrilha('texto') },
      { sep: true },
      {
        id: 'musical',
        rot: chave('Trilha musical'),
        reticencias: true,
        ic: 'audio',
        acao: acaoDe('trilha_musical'),
      },
    ],
  });
}
