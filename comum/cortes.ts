// What a change of one clip does to the rest of the film, for a person and for an agent: linked clips, what follows, what
// lies on other tracks, and the text cards. Each question has its file in cortes/:
//
//   papel        what is this clip to its film? That decides how much goes along.
//   seguintes    which clips close up behind it?
//   lacos        to which shot does each of the others belong? Decided once, and kept in the project
//   assentar     how far does each of them go? `no-lugar` puts them there
//   ceder        which one gives way where two then lie over each other?
//   linhas-de-volume  where do the volume lines go?
//
//   no-filme     cuts by sound and by speech; `fechamento` tells how far the film closes up, `ligados` what is left of linked clips.
//                `varios` cuts many clips at once
//   levar-junto  moves, trims and speeds
//   ordem        a clip that is put elsewhere in the film
//   durar-mais   a silent clip that lasts longer for its transition, so that nothing has to move
//   puxar        clips that come earlier or later, as for a transition; `na-pausa` tells what pieces of a recording and takes play
//                then, and `beiras` how quiet it is beside them
//   acabar       what ended with the film, once an edit has changed its length; `musica` does so for music, and `sumir` tells
//                where a longer sound fades out
//   remover      whole clips; `com-os-seus` tells what leaves with them, and `substituir` which clip takes their place
//   novo-som     where a sound goes that the program has made, and which earlier one gives way to it
//   tirar-som    the same for a sound; `revezar-vozes` tells which voices wait for one another then, or once one has changed
//   vozes-sobre  who speaks on over another shot when that leaves; `so-dele` tells what the film shows of one clip alone
//   titulos      what begins or ends the film; `com-as-riscadas` tells what leaves with struck words

export { acabarComOFilme, filmeAntes } from './cortes/acabar.ts';
export { comOsSeus } from './cortes/com-os-seus.ts';
export { durarComoAntes, durarComoAntesSob, durarMais } from './cortes/durar-mais.ts';
export { especiePorDuracao, filmados, sonsLongosDe } from './cortes/lacos.ts';
export { levandoJunto } from './cortes/levar-junto.ts';
export { acompanharLinhas } from './cortes/linhas-de-volume.ts';
export { ehMusica, fimSemMusica, levarMusica, temMusica, terminarMusica } from './cortes/musica.ts';
export {
  assentarTransicoes,
  type BordaNaPausa,
  devolverBordas,
  passaPelaPausa,
  separarAntesDoCorte,
  sobreporNaPausa,
} from './cortes/na-pausa.ts';
export { type CorteDoFilme, cortarNoFilme, type PedidoDeCorte, tirarDoFilme } from './cortes/no-filme.ts';
export {
  recebeVoz,
  tocaComOutro,
  tomarLugar,
  trilhaDoAnterior,
  trilhaDoSom,
} from './cortes/novo-som.ts';
export { corteEm, mudarDeLugar } from './cortes/ordem.ts';
export { type Papel, papelNoFilme, todoOFilme } from './cortes/papel.ts';
export { puxarDesde } from './cortes/puxar.ts';
export { removerClipes } from './cortes/remover.ts';
export { esperarVez, revezarMudadas } from './cortes/revezar-vozes.ts';
export { alongou, gruposTrancados, mudarDuracoes, seguintesDe } from './cortes/seguintes.ts';
export { substitutoDe } from './cortes/substituir.ts';
export { sumirComOFilme } from './cortes/sumir.ts';
export { cortarVariosNoFilme } from './cortes/varios.ts';
