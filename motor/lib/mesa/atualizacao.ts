// How the app updates itself: it believes only a signed feed, downloads the installer that the feed names,
// and leaves behind a script that swaps the app once it has quit.

export { versaoDoApp } from '../sistema/versao.ts';
export { baixar, pastaAtualizacoes, SEM_INSTALADOR } from './atualizacao/baixar.ts';
export { assinarFeed, comparar, lerFeed, type Novidade, notasEm } from './atualizacao/feed.ts';
export { bundleAtual, instalar } from './atualizacao/instalar.ts';
export { roteiroMac, roteiroWin } from './atualizacao/roteiros.ts';
export {
  type OpcoesDeVerificacao,
  plataformaAtual,
  URL_PADRAO,
  type Verificacao,
  verificar,
} from './atualizacao/verificar.ts';
