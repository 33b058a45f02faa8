// A clip by itself and among its own: which moment of its file it plays when, what a piece of it keeps, which clips are one
// recording, and which are linked. What a change does to the rest of the film is told in cortes.ts, above the text cards
// that both need.

export * from './clipes/cores.ts';
export {
  copiaDoClipe,
  dividirClipeEm,
  type Grupos,
  novoPlano,
  novosGrupos,
  pedacosDoClipe,
  podeDividir,
} from './clipes/dividir.ts';
export { type CorteEmPedacos, cortarEmPedacos, pedacosComIdentidade } from './clipes/em-trechos.ts';
export { type Encoberto, encobertosNaTrilha } from './clipes/encobertos.ts';
export {
  acabarFades,
  type CampoDeFade,
  type FadeCortado,
  fadesSeguem,
  type Medido,
  trechoDoFade,
} from './clipes/fades.ts';
export {
  type ComSom,
  criarGravadosJuntos,
  criarSomDoCorte,
  emAmbasAsListas,
  falaDosOutros,
  ligarGravadosJuntos,
  type Microfones,
  microfonesDe,
  PERFIL_DA_COMPARACAO,
  porMedirAoLado,
  type SomDoCorte,
  somDosOutros,
  unidos,
} from './clipes/gravados-juntos.ts';
export {
  comecoDoInteiro,
  continua,
  grupoDe,
  pedacosJuntos,
  semDivisoes,
  velocidadeJunta,
} from './clipes/juntar-divididos.ts';
export * from './clipes/mesma-tomada.ts';
export * from './clipes/momentos.ts';
export { chavesDesde, movimentoAparado } from './clipes/movimento.ts';
export { mudarVelocidade, percorrido, rampaDoPedaco, tempoDePercorrer } from './clipes/rampa.ts';
export { repartirSom } from './clipes/repartir-som.ts';
export { type SomPartilhado, somPartilhado } from './clipes/som-partilhado.ts';
export { criarTocados, type Tocado } from './clipes/tocados.ts';
export * from './clipes/vinculados.ts';
export { virarClipe } from './clipes/virar.ts';
