// The probes, in their order. Most try what differs between systems, Windows above all. Their titles
// never change: reports of different machines are compared by them.

import { EH_WIN } from '../sistema/plataforma.ts';
import type { Prova } from './provar.ts';
import {
  ampliarUmQuadro,
  filtrarComEscape,
  filtrarSemEscape,
  gerarProxy,
  gerarVideo,
  lerDuracao,
  medirTexto,
} from './provas-de-midia.ts';
import {
  abrirPasta,
  chamarWhisper,
  detectarPorta,
  gravarNosDados,
  listarEntradasDeAudio,
  listarPlacas,
  verificarRede,
} from './provas-do-sistema.ts';

/**
 * `coletar` runs them one by one in one folder, so the order carries data: the first writes the
 * video that the next two read, and the fifth writes the table that the sixth uses. The test of
 * the report picks probes by position, such as index 4 for the escaped path and index 7 for the
 * enlargement, and expects 11 that apply and 3 that don't outside Windows. Adding or moving one
 * means changing those numbers too.
 */
export const PROVAS: readonly Prova[] = [
  { nome: 'gerar um vídeo de 1 s num caminho com espaço e acento', fazer: gerarVideo },
  { nome: 'ffprobe lê o vídeo gerado (duração ≈ 1 s)', fazer: lerDuracao },
  { nome: 'proxy de edição com o encoder da máquina (Plat.argumentosProxy)', fazer: gerarProxy },
  { nome: 'drawtext com fonte do Windows e texto acentuado (R$ 20:30, 50% \\ off)', fazer: medirTexto },
  { nome: 'caminho do Windows (C:\\…, espaço, acento) dentro de um filtro lut3d', fazer: filtrarComEscape },
  {
    nome: 'a forma antiga do filtro (aspas, sem escape) — registra se QUEBRA no Windows',
    fazer: filtrarSemEscape,
  },
  { nome: 'whisper-cli responde', fazer: chamarWhisper },
  { nome: 'upscale neural de UM quadro 64×64 (Real-ESRGAN + Vulkan)', fazer: ampliarUmQuadro },
  { nome: 'porta ocupada é detectada (netstat no Windows, lsof no resto)', fazer: detectarPorta },
  { nome: 'selo "nada sai do computador": verificação do sistema (Rede.verificar)', fazer: verificarRede },
  { nome: 'pasta de dados: criar, gravar e reler', fazer: gravarNosDados },
  {
    nome: 'dispositivos de áudio (dshow): lista de entradas',
    // `provar` asks this just before the probe would run. On false the result is null, which the
    // summary counts apart from the failures, so the exit code stays untouched.
    aplica: () => EH_WIN,
    fazer: listarEntradasDeAudio,
  },
  { nome: 'placa de vídeo e driver (para o teste do upscale)', aplica: () => EH_WIN, fazer: listarPlacas },
  {
    nome: 'abrir uma pasta no Explorador (Plat.abrir) sem erro imediato',
    // Only on request, because the test leaves a window on the screen.
    aplica: () => EH_WIN && process.env.QB_RELATORIO_ABRIR === '1',
    fazer: abrirPasta,
  },
];
