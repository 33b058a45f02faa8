// The cover studio: a frame of the film with a title over it, at the exact size of each platform. It opens with
// a frame and a title that the engine found, and writes picture files; the project stays as it is.

import { recusarAcao } from '../app/aviso.ts';
import { abrirDialogo, aoSairDoDialogo, aVista } from '../app/dialogo.ts';
import { APP } from '../app/estado.ts';
import { elemento } from '../elementos.ts';
import { T } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { botao, dica } from '../kit/formulario.ts';
import { criarAjustes } from './ajustes.ts';
import { criarAnalises } from './analises.ts';
import { clipesDeVideo, novoEstado } from './estado.ts';
import { criarPalco } from './palco.ts';
import { criarQuadros } from './quadros.ts';
import { QCAPA } from './regras.ts';
import { criarSalvar } from './salvar.ts';

/** Milliseconds that the first draw waits for the title's face. */
const PRAZO_DA_FONTE = 800;
/** A hidden window gets no frames, and would keep an old preview. */
const PRAZO_DO_QUADRO = 60;

/** The dialog, once its first draw is due. Nothing opens for a project without a film. */
export async function dialogoCapa(): Promise<HTMLElement | undefined> {
  const videos = clipesDeVideo(APP.projeto);
  if (!videos.length) {
    recusarAcao(T('Sem clipes'));
    return undefined;
  }
  const E = novoEstado(videos);
  QCAPA.atual = E;
  const caixa = elemento('dialogo');

  const vivo = (): boolean => aVista(palco.tela);
  const redesenhar = umaVezPorQuadro(() => vivo() && palco.pintar());
  const atualizar = (): void => {
    ajustes.mostrar();
    redesenhar();
  };
  const palco = criarPalco(E, atualizar, (veredito) => {
    caixa.dataset.conferencia = veredito;
  });
  const quadros = criarQuadros(E, palco, vivo, atualizar);
  const ajustes = criarAjustes(E, videos, { redesenhar, aoTrocarVideo });
  const analisar = criarAnalises(E, { palco, quadros, ajustes, vivo });
  const salvar = criarSalvar(E, palco, ajustes.saida, redesenhar);

  function aoTrocarVideo(): void {
    Object.assign(E, { titulos: [], gancho: null, quadroManual: false, tituloManual: false });
    quadros.limpar();
    void analisar();
  }

  const mostrarZonas = el('input', { id: 'capa-mostrar-zonas', type: 'checkbox' });
  mostrarZonas.addEventListener('change', () => {
    E.zonas = mostrarZonas.checked;
    palco.pintarZonas();
  });
  const corpo = el(
    'div',
    { class: 'capa' },
    el(
      'div',
      { class: 'capa-previa' },
      palco.raiz,
      dica(T('Arraste a imagem para enquadrar')),
      palco.conferencia,
      el('h3', {}, T('Quadros')),
      quadros.tira,
      el(
        'div',
        { class: 'capa-acoes' },
        botao(T('Usar o quadro da agulha'), quadros.usarAgulha, { id: 'capa-agulha' }),
        el('label', {}, mostrarZonas, T('Mostrar zonas do player')),
      ),
    ),
    ajustes.raiz,
  );
  abrirDialogo(T('Capa do vídeo'), corpo, [
    { rotulo: T('Salvar PNG'), acento: true, acao: salvar.atual },
    { rotulo: T('Salvar nos 5 formatos'), acao: salvar.formatos },
    { rotulo: T('Salvar variações A/B/C'), acao: salvar.variacoes },
  ]);
  caixa.classList.add('largo');
  aoSairDoDialogo(() => delete caixa.dataset.conferencia);
  // In a narrow window the title lies far below the preview.
  ajustes.titulo.focus({ preventScroll: true });

  void analisar();
  await comPrazo(document.fonts.load('900 48px "Arial Black"'), PRAZO_DA_FONTE);
  redesenhar();
  return caixa;
}

/** Calls that come while one is due are the same call. */
function umaVezPorQuadro(acao: () => unknown): () => void {
  let quadro = 0;
  let prazo = 0;
  const rodar = (): void => {
    cancelAnimationFrame(quadro);
    window.clearTimeout(prazo);
    prazo = 0;
    acao();
  };
  return () => {
    if (prazo) return;
    quadro = requestAnimationFrame(rodar);
    prazo = window.setTimeout(rodar, PRAZO_DO_QUADRO);
  };
}

/** Until the promise settles, well or not, but no longer. */
function comPrazo(promessa: Promise<unknown>, ms: number): Promise<unknown> {
  const prazo = new Promise((seguir) => window.setTimeout(seguir, ms));
  return Promise.race([promessa.catch(() => {}), prazo]);
}
