// Drag and drop: cards of the library onto the timeline, files of the system onto the timeline or anywhere.

import { APP } from '../app/estado.ts';
import { estaListada } from '../app/midias.ts';
import { temItens } from '../app/projeto.ts';
import { elemento } from '../elementos.ts';
import { alvoEm } from '../kit/el.ts';
import { linhas, seg } from '../timeline/geometria.ts';
import { imantar } from '../timeline/imantar.ts';
import { usarMidia } from '../trilhas/adicionar.ts';
import { type AlvoDaSolta, soltarArquivos } from './importar.ts';

export function ligarArrastarSoltar(): void {
  ligarCartoes();
  ligarTimeline();
  ligarJanela();
}

/** Null outside the canvas; below the last track, a time without a track. */
export function pontoNaTimeline({ clientX, clientY }: MouseEvent): AlvoDaSolta | null {
  const { left, top, width, height } = elemento('tl-canvas').getBoundingClientRect();
  const [x, y] = [clientX - left, clientY - top];
  if (x < 0 || y < 0 || x > width || y > height) return null;
  const linha = linhas().find(({ topo, altura }) => y >= topo && y < topo + altura);
  return { trilha: linha?.trilha, tempo: seg(x) };
}

function ligarCartoes(): void {
  window.addEventListener('dragstart', (e) => {
    const caminho = alvoEm(e, '[data-caminho]')?.dataset.caminho;
    if (!caminho || !e.dataTransfer) return;
    APP.arrastando = caminho;
    e.dataTransfer.effectAllowed = 'copy';
    e.dataTransfer.setData('text/plain', caminho);
    // On the card itself: one that was repainted away meanwhile no longer reaches the window.
    e.target?.addEventListener('dragend', () => delete APP.arrastando, { once: true });
  });
}

function ligarTimeline(): void {
  const canvas = elemento('tl-canvas');
  const { classList } = elemento('tl-tela');
  for (const tipo of ['dragenter', 'dragover'] as const)
    canvas.addEventListener(tipo, (e) => {
      e.preventDefault();
      if (e.dataTransfer) e.dataTransfer.dropEffect = 'copy';
      classList.add('soltando');
    });
  canvas.addEventListener('dragleave', () => classList.remove('soltando'));
  canvas.addEventListener('drop', (e) => {
    e.preventDefault();
    classList.remove('soltando');
    soltarNaTimeline(e);
  });
}

function soltarNaTimeline(e: DragEvent): void {
  const ponto = pontoNaTimeline(e);
  // An empty timeline shows a single second over its whole width, and the film would begin in black.
  const tempo = ponto && temItens(APP.projeto) ? Math.max(0, imantar(ponto.tempo)) : 0;
  const alvo = ponto && { ...ponto, tempo };
  const arquivos = arquivosDe(e);
  // Any selected words can be dragged here, from this page or another program.
  const texto = e.dataTransfer?.getData('text/plain') ?? '';
  const caminho = APP.arrastando ?? (estaListada(texto) ? texto : '');
  delete APP.arrastando;
  if (arquivos.length > 0) void soltarArquivos(arquivos, alvo);
  else if (caminho) void usarMidia(caminho, alvo?.trilha, alvo?.tempo);
}

function ligarJanela(): void {
  // Entering and leaving are told for every element that the pointer crosses.
  let fundura = 0;
  const irA = (nova: number): void => {
    fundura = Math.max(0, nova);
    document.body.classList.toggle('soltando', fundura > 0);
  };
  window.addEventListener('dragenter', (e) => e.dataTransfer?.types.includes('Files') && irA(fundura + 1));
  window.addEventListener('dragleave', () => irA(fundura - 1));
  // A drop that nobody accepts makes the browser open the file in place of the page, or is lost. An element that
  // has just come under the pointer is entered, and not yet passed over, when the file is let go.
  for (const tipo of ['dragenter', 'dragover'] as const)
    window.addEventListener(tipo, (e) => e.preventDefault());
  window.addEventListener('drop', (e) => {
    irA(0);
    // The timeline and the first screen of the simple mode have a use of their own for files.
    if (e.defaultPrevented) return;
    const arquivos = arquivosDe(e);
    // Words dropped into a field are the field's; a link dropped elsewhere would be opened too.
    if (arquivos.length > 0 || !alvoEm(e, 'input, textarea')) e.preventDefault();
    if (arquivos.length > 0) void soltarArquivos(arquivos);
  });
}

function arquivosDe({ dataTransfer }: DragEvent): File[] {
  return [...(dataTransfer?.files ?? [])];
}
