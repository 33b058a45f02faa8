// The only engine code that knows which operating system it runs on.

export { type Disco, discoResponde, discos, presoPorDisco } from './plataforma/discos.ts';
export { caminhoParaFiltro, valorParaFiltro } from './plataforma/filtro.ts';
export { comoTerNeural, INSTALADOR } from './plataforma/instalador.ts';
export { caminhosDe, EH_MAC, EH_WIN, MAQUINA, type Maquina, raiz, SUFIXO } from './plataforma/maquina.ts';
export {
  pastaDados,
  pastasDeMidia,
  pastaVideos,
  recursos,
  recursosDe,
} from './plataforma/pastas.ts';
export { ARQUIVOS_PRIVADOS, type Endurecimento, endurecerDados } from './plataforma/permissoes.ts';
export {
  bin,
  funciona,
  pastasDeBinario,
  pastasDoHomebrew,
  python,
  pythonComPillow,
  vemJunto,
} from './plataforma/programas.ts';
export { erroDeFilho, type SaudeDosFilhos, saudeFilhos } from './plataforma/saude.ts';
export { abrir, portaOcupada, revelar, soltar } from './plataforma/sistema.ts';
