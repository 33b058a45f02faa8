// Entry of the page that makes a phone a camera. It is no part of the desk: the build puts it, with its
// styles, into one document, which the phone gets from the engine's server for the local network.

import type { OrdemAoCelular } from '../../comum/api.ts';
import { formato, gravarEmPedacos, type Lado, pedirCamera, soltarCamera } from './captura.ts';
import { consultar, postar } from './computador.ts';
import { criarEnvio, dormir } from './envio.ts';
import { type Textos, tempoCorrido, textosPara } from './textos.ts';

/** Each is also the text of the status line. */
type Fase = Exclude<keyof Textos, 'titulo' | 'sub' | 'semrede' | 'virar' | 'resolucao'>;

const FALHAS: readonly Fase[] = ['inseguro', 'semcam', 'caiu'];
const CONSULTA_MS = 400;
/** So many polls in a row without an answer are taken for the session's end. */
const CONSULTAS_PERDIDAS = 10;
/** Without an answer for so long, the network is gone. */
const SILENCIO_MS = 4000;

const textos = textosPara(navigator.language);
const tela = {
  titulo: document.querySelector('#titulo')!,
  previa: document.querySelector('video')!,
  estado: document.querySelector('#estado')!,
  tempo: document.querySelector('#tempo')!,
  sub: document.querySelector('#sub')!,
  virar: document.querySelector('button')!,
  resolucao: document.querySelector('select')!,
};

let fase: Fase = 'abrindo';
let lado: Lado = 'user';
let camera: MediaStream | null = null;
/** A page records once: the server can't tell the slices of a second recording from those of the first. */
let gravador: MediaRecorder | null = null;

document.documentElement.lang = textos.idioma;
tela.titulo.textContent = textos.titulo;
tela.virar.textContent = textos.virar;
tela.resolucao.ariaLabel = textos.resolucao;
tela.virar.addEventListener('click', () => {
  lado = lado === 'user' ? 'environment' : 'user';
  void abrirCamera();
});
tela.resolucao.addEventListener('change', abrirCamera);
void abrirCamera();
void seguirComputador();

function mostrar(nova: Fase): void {
  fase = nova;
  tela.estado.textContent = textos[fase];
  tela.estado.className = FALHAS.includes(fase) ? 'falha' : fase;
  tela.sub.textContent = fase === 'aguardando' ? textos.sub : '';
  const podeTrocar = !gravador && (fase === 'aguardando' || fase === 'semcam');
  tela.virar.disabled = !podeTrocar;
  tela.resolucao.disabled = !podeTrocar;
}

/** For the phases after which nothing is recorded: camera and microphone don't stay open. */
function encerrar(ultima: Fase): void {
  mostrar(ultima);
  if (gravador?.state === 'recording') gravador.stop();
  soltarCamera(camera);
  tela.tempo.textContent = '';
}

async function abrirCamera(): Promise<void> {
  if (!isSecureContext || !navigator.mediaDevices?.getUserMedia) return mostrar('inseguro');
  mostrar('abrindo');
  // Many phones open only one camera at a time.
  soltarCamera(camera);
  const aberta = await pedirCamera(lado, Number(tela.resolucao.value));
  // The session may have ended while the person was asked for permission.
  if (fase !== 'abrindo') return soltarCamera(aberta);
  camera = aberta;
  if (!camera) return mostrar('semcam');
  tela.previa.srcObject = camera;
  const { width: largura, height: altura } = camera.getVideoTracks()[0]?.getSettings() ?? {};
  const info = JSON.stringify({ mime: formato(), largura, altura });
  void postar('info', new Blob([info], { type: 'application/json' }));
  mostrar('aguardando');
}

async function seguirComputador(): Promise<void> {
  let perdidas = 0;
  let respondeu = Date.now();
  let ordem = await consultar();
  for (; typeof ordem !== 'string'; ordem = await consultar()) {
    if (ordem) {
      obedecer(ordem, perdidas >= CONSULTAS_PERDIDAS);
      perdidas = 0;
      respondeu = Date.now();
    } else if (++perdidas === CONSULTAS_PERDIDAS && (!gravador || fase === 'pronto')) {
      // The port closes with the last session, so no answer tells of that end. The polling goes on, because a
      // browser can't tell a closed port from a bad network.
      encerrar(navigator.onLine || gravador ? 'acabou' : 'caiu');
    }
    // A page that records goes on, and has more to send when the network is back.
    if (fase === 'gravando' || fase === 'enviando')
      tela.sub.textContent = Date.now() - respondeu > SILENCIO_MS ? textos.semrede : '';
    await dormir(CONSULTA_MS);
  }
  // What is still being sent ends by itself, and a page that was shut out learns it from its uploads.
  if (fase === 'gravando' ? ordem === 'acabou' : fase !== 'enviando') encerrar('acabou');
}

/** `voltou` says that the computer answers again after the page had given it up. */
function obedecer({ comando }: OrdemAoCelular, voltou: boolean): void {
  if (voltou && !gravador) void abrirCamera();
  else if (comando === 'gravar' && fase === 'aguardando' && camera) gravar(camera);
  else if (comando === 'parar' && fase === 'gravando') {
    mostrar('enviando');
    gravador?.stop();
  }
}

function gravar(aberta: MediaStream): void {
  const parar = () => {
    if (fase === 'gravando' || fase === 'enviando') encerrar('caiu');
  };
  const envio = criarEnvio(postar, { aoDesistir: parar, aoEncher: parar });
  try {
    gravador = gravarEmPedacos(aberta, envio.enviar);
  } catch {
    encerrar('semcam');
    return;
  }
  const inicio = Date.now();
  const relogio = setInterval(() => {
    if (fase === 'gravando') tela.tempo.textContent = tempoCorrido(Date.now() - inicio);
  }, 250);
  gravador.addEventListener('stop', async () => {
    clearInterval(relogio);
    // The phone took the camera away, as for a call. Without an end notice the take is marked as cut short.
    if (fase === 'gravando') encerrar('semcam');
    else if (fase === 'enviando' && (await envio.terminar())) encerrar('pronto');
  });
  void postar('iniciou');
  mostrar('gravando');
}
