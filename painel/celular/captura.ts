// The phone's camera and recorder, as far as browsers differ about them.

export type Lado = 'user' | 'environment';

/** The best first. Safari records only the last two. */
const FORMATOS = [
  'video/webm;codecs=vp8,opus',
  'video/webm;codecs=vp9,opus',
  'video/webm',
  'video/mp4;codecs=avc1.42E01E,mp4a.40.2',
  'video/mp4',
];

/** The wanted camera, else any; null when the person or the phone refuses both. */
export function pedirCamera(facingMode: Lado, altura: number): Promise<MediaStream | null> {
  const { mediaDevices } = navigator;
  return mediaDevices
    .getUserMedia({
      video: {
        facingMode,
        height: { ideal: altura },
        width: { ideal: (altura * 16) / 9 },
        frameRate: { ideal: 30 },
      },
      audio: { echoCancellation: true, noiseSuppression: true },
    })
    .catch(() => mediaDevices.getUserMedia({ video: true, audio: true }))
    .catch(() => null);
}

export function soltarCamera(camera: MediaStream | null): void {
  for (const faixa of camera?.getTracks() ?? []) faixa.stop();
}

/** Empty where the browser has to choose. */
export function formato(): string {
  return FORMATOS.find((tipo) => window.MediaRecorder?.isTypeSupported(tipo)) ?? '';
}

/** Records in slices of a second, and keeps the screen on meanwhile: a locked phone closes its camera. */
export function gravarEmPedacos(camera: MediaStream, aoPedaco: (pedaco: Blob) => void): MediaRecorder {
  const mimeType = formato();
  const gravador = new MediaRecorder(camera, mimeType ? { mimeType, videoBitsPerSecond: 8_000_000 } : {});
  gravador.addEventListener('dataavailable', ({ data }) => aoPedaco(data));
  gravador.start(1000);
  // Older browsers have no lock, and a phone that is saving its battery refuses it.
  const trava = navigator.wakeLock?.request('screen').catch(() => null);
  gravador.addEventListener('stop', async () => (await trava)?.release());
  return gravador;
}
