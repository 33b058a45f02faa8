// What page and engine do to text cards, captions and titles. Each question has its file in cartelas/:
//
//   What does a card say, and when?
//   ditas            the heard words that it writes; `partes` divides it by what is known of them
//   tempo            how long is it on the screen, and what of that did it give up to others?
//   texto            how do its timed words follow what somebody types? `escritas` remembers that for captions made anew
//
//   How are captions made?
//   da-fala          of timed words: `fala-nos-clipes` for those that clips play; `no-clipe` places a file's cards on a clip
//   regravadas       is their file still the recording of which they are?
//   refazer          which ones do new captions replace? `lidas` tells what these write, `lingua` in which language
//   encadear         how do they follow one another? `curtas` for single words, `com-a-tomada` where a take ends, `revezar` where
//                    two clips overlap
//   de-arquivo       what is a subtitle file to this film?
//
//   How do they look?
//   modelos          which model does a card wear? `visual` tells how most do
//   lugar            where in the frame is there room for it? `na-trilha` tells on which track, `sobrepostas` of too little room
//
//   Where do they go when the film changes?
//   com-o-filme      each second of a file to where it is played now: `filme` finds that, `falada` takes timed words there
//   deixadas         where the film has changed without them; `de-antes` finds what captions of earlier versions don't know
//   dono             which clip does a card belong to? `onde-se-fala` tells which ones say it
//   traduzidas       what does a line of a subtitle file translate, and where is that said now?
//   legendados       of which files does the film have captions?
//   riscadas         which words were struck, and leave with the film?
//   sem-trecho       what is left of a card when time is taken out from under it?
//   guardadas        what does a trim hide, and bring back?
//   no-arrasto       what goes along with a clip that a hand is moving?

export { acabarComATomada } from './cartelas/com-a-tomada.ts';
export { acabarCom, acompanharFilme, legendasSoDe } from './cartelas/com-o-filme.ts';
export * from './cartelas/curtas.ts';
export * from './cartelas/da-fala.ts';
export * from './cartelas/de-arquivo.ts';
export { levarDeixadas } from './cartelas/deixadas.ts';
export * from './cartelas/ditas.ts';
export * from './cartelas/dono.ts';
export { encadear, fecharVaos, PAUSA_CURTA } from './cartelas/encadear.ts';
export {
  anotarEscrita,
  apagarCartela,
  cartelasComEscritas,
  type Escritas,
  lembradas,
  trocasPor,
} from './cartelas/escritas.ts';
export { type CartelaDita, cartelasDaFala } from './cartelas/fala-nos-clipes.ts';
export type { Partes } from './cartelas/filme.ts';
export * from './cartelas/legendados.ts';
export { linhasTraduzidas, noutraLingua, traducoesDe } from './cartelas/lingua.ts';
export * from './cartelas/lugar.ts';
export * from './cartelas/modelos.ts';
export { lidasCom, mostraTextos, trilhaComLegendas, trilhaDasLegendas } from './cartelas/na-trilha.ts';
export * from './cartelas/no-arrasto.ts';
export * from './cartelas/no-clipe.ts';
export {
  comSegundo,
  criarDizem,
  criarOndeSeFala,
  notarLugar,
  segundoDitoEm,
  segundosDe,
} from './cartelas/onde-se-fala.ts';
export { emPartes, separarAsDe } from './cartelas/partes.ts';
export { legendasSemGravacao, quaisSaem, refazerLegendas, type Saem } from './cartelas/refazer.ts';
export { adotarVersao } from './cartelas/regravadas.ts';
export { revezarLegendas } from './cartelas/revezar.ts';
export { type Fala, falaSem, type Riscado, riscadoNosCortes } from './cartelas/riscadas.ts';
export * from './cartelas/sem-trecho.ts';
export { citar, contarSobrepostas } from './cartelas/sobrepostas.ts';
export {
  caberNoFilme,
  comTempo,
  mostrarEm,
  type NaHora,
  naHoraDela,
  porEm,
  porTempos,
} from './cartelas/tempo.ts';
export * from './cartelas/texto.ts';
export { criarTraduzido } from './cartelas/traduzidas.ts';
export * from './cartelas/visual.ts';
