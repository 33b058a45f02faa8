// What the window shows while an export renders: a still of the film that regains its colour, and a border that
// closes around it. It only hides when it is closed, and never touches the export, whose code drives it.

import { cobrirEditor, descobrirEditor, editorCoberto } from '../app/cobertura.ts';
import { apararSegundoClique, dialogoAberto } from '../app/dialogo.ts';
import { pedir, seResponder } from '../app/motor.ts';
import { elemento } from '../elementos.ts';
import { T } from '../i18n.ts';
import { el, svg } from '../kit/el.ts';
import { botao } from '../kit/formulario.ts';
import { proporcaoNominal } from '../kit/medidas.ts';

export const QREVELA = { abrir, progresso, pronto, fechar, aberta };

type Camada = Record<'raiz' | 'foto' | 'porcento' | 'etapa' | 'botoes', HTMLElement>;

const LADO_DA_FOTO = 720;
const QUALIDADE_DA_FOTO = 0.82;
/** The share from which the stage line says that the end is near. */
const FINALIZANDO = 0.7;

let camada: Camada | undefined;

/** For a new export of a project in this format. */
function abrir(formato: string): void {
  camada ??= montar();
  const { raiz, foto, botoes } = camada;
  const imagem = fotografar();
  foto.style.backgroundImage = imagem && `url(${imagem})`;
  raiz.style.setProperty('--razao', String(proporcaoNominal(formato)));
  botoes.replaceChildren(
    botao(T('Editar enquanto exporta'), voltarAoEditor),
    botao(T('Cancelar'), () => document.getElementById('pe-cancelar')?.click()),
  );
  // While it is hidden, so that nothing glides back from the end of the last export.
  progresso(0);
  // The person may have gone to the home screen while the engine was asked.
  if (editorCoberto()) return;
  raiz.hidden = false;
  cobrirEditor(fechar, { modal: false });
}

/** From 0 to 100; also while it is hidden. */
function progresso(pct: number): void {
  if (!camada) return;
  const parte = Math.min(Math.max(Number(pct) || 0, 0), 100) / 100;
  camada.raiz.style.setProperty('--parte', parte.toFixed(3));
  camada.porcento.textContent = `${Math.round(100 * parte)}%`;
  camada.etapa.textContent = `${parte < FINALIZANDO ? T('Processando') : T('Finalizando')}…`;
}

/** Nothing happens once it is hidden: whoever went on editing is told in another way. */
function pronto(saida: string, resumo = ''): void {
  if (!camada || !aberta()) return;
  progresso(100);
  camada.porcento.textContent = T('Pronto');
  camada.etapa.textContent = resumo;
  const voltar = botao(T('Voltar à edição'), voltarAoEditor);
  const mostrar = botao(T('Mostrar no Finder'), () => seResponder(pedir('GET /api/revelar', { f: saida })), {
    acento: true,
  });
  camada.botoes.replaceChildren(mostrar, voltar);
  // An open dialog lies above, and its keys are its own.
  if (!dialogoAberto()) voltar.focus();
}

function fechar(): void {
  if (!camada || !aberta()) return;
  camada.raiz.hidden = true;
  descobrirEditor();
}

function voltarAoEditor(clique: MouseEvent): void {
  fechar();
  apararSegundoClique(clique);
}

function aberta(): boolean {
  return camada !== undefined && !camada.raiz.hidden;
}

/** The frame that the preview shows, as a data address; nothing when it has none, since no picture is made up. */
function fotografar(): string {
  for (const id of ['video', 'video-fundo'] as const) {
    const video = elemento(id);
    const { videoWidth, videoHeight } = video;
    if (!videoWidth || !videoHeight || video.readyState < video.HAVE_CURRENT_DATA) continue;
    const escala = Math.min(1, LADO_DA_FOTO / Math.max(videoWidth, videoHeight));
    const [width, height] = [Math.round(videoWidth * escala), Math.round(videoHeight * escala)];
    const tela = Object.assign(document.createElement('canvas'), { width, height });
    try {
      tela.getContext('2d')?.drawImage(video, 0, 0, width, height);
      return tela.toDataURL('image/jpeg', QUALIDADE_DA_FOTO);
    } catch {
      // The browser refuses to read back a frame from another origin; the next element may hold one of ours.
    }
  }
  return '';
}

function montar(): Camada {
  const foto = el('div', { class: 'rev-foto' });
  // Measured in shares of its own length, so that the stroke keeps its share at every size of the window.
  const volta = (classe: string) => svg('rect', { class: classe, rx: 20, pathLength: 1 });
  const borda = svg('svg', { 'aria-hidden': 'true' }, volta('rev-trilho'), volta('rev-traco'));
  const porcento = el('div', { id: 'rev-pct', 'aria-live': 'polite' });
  const etapa = el('p', { id: 'rev-etapa' });
  const botoes = el('div', { class: 'rev-botoes' });
  const quadro = el('div', { class: 'rev-quadro' }, foto, borda);
  const atributos = { id: 'revela', role: 'dialog', 'aria-labelledby': porcento.id, translate: 'no' };
  const raiz = el('div', { ...atributos, hidden: true }, quadro, porcento, etapa, botoes);
  document.body.append(raiz);
  window.addEventListener('keydown', fecharComEscape, { capture: true });
  return { raiz, foto, porcento, etapa, botoes };
}

/** The key goes on to whoever else waits for it. */
function fecharComEscape(e: KeyboardEvent): void {
  if (e.key !== 'Escape' || !aberta()) return;
  e.preventDefault();
  fechar();
}
