// The dialog that offers a newer version and follows its installation.

import type { Instalacao, RespostaAtualizacao, RespostaTarefa, VersaoNova } from '../../comum/api.ts';
import { mensagemDe } from '../../comum/erros.ts';
import { SITE } from '../../comum/site.ts';
import { abrirDialogo, aoFecharDialogo, dialogoAberto, fecharDialogo } from '../app/dialogo.ts';
import { pedir } from '../app/motor.ts';
import { seguirTarefa } from '../app/tarefas.ts';
import { chave, comRotulo, T } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { adiadoAtualizacao } from './adiado.ts';

type Tela = {
  principal: HTMLButtonElement;
  maisTarde: HTMLButtonElement;
  andamento: HTMLElement;
  barra: HTMLElement;
  etapa: HTMLElement;
  erro: HTMLElement;
};

const INSTALANDO = chave('Instalando — o Quobrin vai fechar e reabrir sozinho');

/** Null for an answer without a newer version. Closing the dialog in any way postpones that version. */
export function mostrarAtualizacao({ atual, nova }: RespostaAtualizacao): HTMLElement | null {
  if (!nova) return null;
  const rotulo = nova.instalavel ? T('Instalar agora') : T('Abrir página de download');
  const principal = el('button', { id: 'atu-instalar', class: 'botao acento' }, rotulo);
  const barra = el('i');
  const etapa = el('p', { id: 'atu-etapa', class: 'dlg-estado', 'aria-live': 'polite' });
  const andamento = el(
    'div',
    { class: 'atu-andamento', hidden: true },
    el('div', { class: 'progresso' }, barra),
    etapa,
  );
  const erro = el('p', { id: 'atu-erro', class: 'dlg-erro', role: 'alert', hidden: true });

  // Whoever waits for the open dialog to close must hear of it before this one takes the hook.
  fecharDialogo();
  const corpo = el('div', { class: 'atu' }, ...oferta(atual, nova), principal, andamento, erro);
  const caixa = abrirDialogo(T('Atualização de versão'), corpo);
  caixa.classList.add('estreito');
  aoFecharDialogo(() => adiadoAtualizacao.gravar(nova.versao));
  const maisTarde = caixa.querySelector<HTMLButtonElement>('.dlg-pe .botao')!;
  maisTarde.textContent = T('Mais tarde');
  principal.addEventListener('click', () => {
    if (nova.instalavel) void instalar({ principal, maisTarde, andamento, barra, etapa, erro });
    else window.open(nova.paginaDownload || SITE, '_blank', 'noopener');
  });
  return caixa;
}

function oferta(atual: string, { versao, rotulo, notas }: VersaoNova): HTMLElement[] {
  const cabeca = el(
    'div',
    { class: 'atu-cabeca' },
    el('img', { src: '/icone.svg', alt: '' }),
    el('div', {}, el('b', {}, 'QUOBRIN'), el('p', { class: 'dlg-estado' }, `${T('Versão atual')} ${atual}`)),
  );
  const titulo = el(
    'h3',
    {},
    comRotulo(T('Nova versão'), `${versao} `),
    rotulo && el('span', { class: 'selo' }, rotulo),
  );
  const lista = notas.length ? [el('ul', {}, ...notas.map((nota) => el('li', {}, nota)))] : [];
  return [cabeca, titulo, ...lista];
}

async function instalar(tela: Tela): Promise<void> {
  ocupar(tela, true);
  mostrarEtapa(tela, 0, T('Baixando…'));
  // Long notes push the progress and the error below the dialog's edge.
  tela.andamento.scrollIntoView({ block: 'nearest' });
  const pedido = await pedir('POST /api/atualizacao/instalar', {}).catch((erro) => ({
    erro: mensagemDe(erro),
  }));
  if (!('id' in pedido)) return mostrarFalha(tela, pedido.erro);

  const desfecho = await seguirTarefa(pedido.id, {
    intervalo: 500,
    // The installation goes on in the engine when the dialog is closed or replaced.
    enquanto: () => dialogoAberto() && tela.principal.isConnected,
    aoAndar: (tarefa) => mostrarEtapa(tela, tarefa.progresso, etapaDe(tarefa)),
  });
  if (desfecho.fim === 'demorou') return;
  if (desfecho.fim === 'pronto') {
    const { semAplicativo } = desfecho.tarefa;
    mostrarEtapa(
      tela,
      100,
      semAplicativo ? T('Instalador pronto. Feche o Quobrin para concluir a troca.') : T(INSTALANDO),
    );
    // The app may stay open, and the person must be able to get back to the work.
    tela.maisTarde.disabled = false;
    return;
  }
  tela.principal.textContent = T('Tentar de novo');
  mostrarFalha(tela, desfecho.fim === 'perdida' ? '' : desfecho.tarefa.log);
}

function ocupar({ principal, maisTarde, andamento, erro }: Tela, ocupada: boolean): void {
  principal.disabled = ocupada;
  maisTarde.disabled = ocupada;
  andamento.hidden = !ocupada;
  erro.hidden = ocupada;
}

function mostrarEtapa({ barra, etapa }: Tela, porcento: number, texto: string): void {
  barra.style.width = `${porcento}%`;
  // A screen reader speaks every write, also one of the same words.
  if (etapa.textContent !== texto) etapa.textContent = texto;
}

function etapaDe({ etapa, progresso }: RespostaTarefa<Instalacao>): string {
  return etapa === 'instalando' ? T(INSTALANDO) : `${T('Baixando…')} ${progresso}%`;
}

function mostrarFalha(tela: Tela, motivo: string): void {
  ocupar(tela, false);
  tela.erro.textContent = motivo || T('A atualização falhou');
  // The button lost the focus when it was disabled.
  tela.principal.focus();
  tela.erro.scrollIntoView({ block: 'nearest' });
}
