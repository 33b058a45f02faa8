// The speech models: which there are, where they lie on this machine, and how a missing one comes here.
// Nothing is downloaded unless the person asks for it. Started directly, this is the command line for that.

import { principal } from './modelos/linha-de-comando.ts';
import { rodarSeDireto } from './sistema/direto.ts';

export {
  type Andamento,
  baixarPara as _baixarPara,
  FalhaDeDownload,
  type SinalDePausa,
} from './modelos/baixar.ts';
export {
  destinoDe,
  ehLivre,
  instalados,
  padrao,
  parcialDe,
  pareceModelo as _pareceModelo,
  pastaDeModelos,
  pastasDeBusca,
  procurar,
  resolver,
} from './modelos/busca.ts';
export { garantir, type OpcoesDeGarantir } from './modelos/garantir.ts';
export { exigir, explicarFalha, FaltaInstalar, type PassoAPasso, passoAPasso } from './modelos/guia.ts';
export { FONTE, type IdDeModelo, MODELOS, type ModeloDeFala } from './modelos/tabela.ts';
export { type Estimativa, estimarTempo, FATOR_TEMPO, medidasDeTempo } from './modelos/tempo.ts';

await rodarSeDireto(import.meta.url, principal);
