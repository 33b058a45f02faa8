// The neural upscaler: Real-ESRGAN in its ncnn Vulkan build, which works on folders of images.

export { ampliar } from './neural/ampliar.ts';
export {
  binario,
  disponivel,
  ESCALA,
  escalaDe,
  estimar,
  exigirModelo,
  faltaDoModelo,
  faltaDoUpscale,
  MODELOS,
  modelosDisponiveis,
  modelosEmOrdem,
  nomeDoModelo,
  pastaModelos,
  SEGUNDOS_POR_MPX,
  validarModelo,
} from './neural/modelos.ts';
