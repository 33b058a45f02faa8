// The only engine code that knows which operating system it runs on.

export { caminhoParaFiltro, valorParaFiltro } from './plataforma/filtro.ts';
export { caminhosDe, EH_MAC, EH_WIN, MAQUINA, type Maquina, raiz, SUFIXO } from './plataforma/maquina.ts';
export { pastaDados, recursos, recursosDe } from './plataforma/pastas.ts';
export { bin, pastasDeBinario } from './plataforma/programas.ts';
export { erroDeFilho, type SaudeDosFilhos, saudeFilhos } from './plataforma/saude.ts';
