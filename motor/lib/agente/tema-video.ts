// What "Do tema ao vídeo" needs beside the agent's tools: scripts, their variation, footage and credits. Every
// refusal is a `FalhaTema`.

export { type CreditoDaMusica, creditoDaMusica, textoDeCreditos } from './tema-video/creditos.ts';
export { FalhaTema } from './tema-video/falha.ts';
export {
  baixarPexels,
  buscarPexels,
  type Candidato,
  melhorArquivo,
  ORIENTACAO,
  planosDaCena,
  segundosDeImagem,
  videosDaPasta,
} from './tema-video/material.ts';
export {
  extrairJSON,
  MODELO_ROTEIRO,
  pedidoDeRoteiro,
  roteiroDeTema,
  validarRoteiro,
} from './tema-video/modelo.ts';
export { type Cena, palavrasDeBusca, type Roteiro, roteiroDeTexto } from './tema-video/texto.ts';
export {
  chaveTema,
  ESTRUTURAS,
  escolherVariacao,
  RITMOS,
  registrarVariacao,
  type Variacao,
} from './tema-video/variacao.ts';
