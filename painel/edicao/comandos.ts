// Splitting, duplicating, removing and a clip's switches. Each is one undo step, and none writes into a locked track.

import { apagarCartela, comDitas, ditasDe } from '../../comum/cartelas.ts';
import {
  type ClipeNaTrilha,
  copiaDoClipe,
  dividirClipeEm,
  dividirTodas,
  dividirTomadaEm,
  podeDividir,
  virarClipe,
} from '../../comum/clipes.ts';
import { durarComoAntes } from '../../comum/cortes.ts';
import { tirarCrossfade } from '../../comum/crossfades.ts';
import {
  type Cartela,
  type Clipe,
  fimDoClipe,
  MENOR_TRECHO,
  TOLERANCIA,
  type Trilha,
} from '../../comum/projeto.ts';
import { copiar } from '../../comum/registro.ts';
import { recusarAcao } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { mudar } from '../app/historico.ts';
import { itemSelecionado } from '../app/projeto.ts';
import { selecionados, selecionar, selecionarNovos } from '../app/selecao.ts';
import { chave, T } from '../i18n.ts';
import { type ClipeEmFoco, clipeEm, PLAYER, precisaDe, quemMuda } from '../previa.ts';
import { TL } from '../timeline.ts';
import { avisarSeEscondeu } from '../trilhas/escondido.ts';
import { colarEm, copiadosDe } from './copiados.ts';
import { acompanharLinhasComRipple, porTrilha, removerComRipple, removerComTudo } from './ripple.ts';
import { limparSelecao } from './selecao.ts';
import { silencioConhecido } from './silencio.ts';
import { avisarSeVozesFicam } from './vozes-que-ficam.ts';

/** The blade: this clip only, and its second half is linked to nothing. */
export function cortarClipeEm(trilha: Trilha, clipe: Clipe, t: number): void {
  if (recusarTrancada(trilha) || !podeDividir(clipe, t)) return;
  mudar(chave('cortar'), () => inserirDepois(trilha.clipes, clipe, dividirClipeEm(clipe, t)));
}

/**
 * One clip of each track; what is linked behind the needle stays linked among itself. The halves that begin at the needle take
 * the place of what was selected, as it is them that the stage shows. In "Simples" a take also ends between two of its pieces,
 * where no clip is divided.
 */
export function cortarNoCursor(): void {
  const escolhidos = selecionados();
  let dividiu = false;
  mudar(chave('cortar'), () => {
    const antes = new Set(APP.projeto.trilhas.flatMap(({ clipes }) => clipes));
    dividiu = dividirTodas(
      APP.projeto,
      TL.cursor,
      escolhidos.map(({ clipe }) => clipe),
    );
    const livres = APP.projeto.trilhas.filter(({ trancada }) => !trancada);
    const entrePedacos =
      APP.modo === 'simples' && livres.filter((trilha) => dividirTomadaEm(trilha, TL.cursor)).length > 0;
    dividiu ||= entrePedacos;
    const metades = escolhidos.flatMap(({ trilha, clipe }) => {
      const metade = trilha.clipes[trilha.clipes.indexOf(clipe) + 1];
      return metade && !antes.has(metade) ? { trilha, clipe: metade } : [];
    });
    // A needle on a cut may stand a hair before it. Behind the pictures only a song goes on.
    const atras = TL.cursor + MENOR_TRECHO + TOLERANCIA;
    const vista = clipeEm(atras) ?? clipeEm(atras, 'audio');
    if (metades.length) selecionarNovos(metades, vista?.c);
    else if (vista && (entrePedacos || !antes.has(vista.c)))
      selecionarNovos([{ trilha: vista.trilha, clipe: vista.c }]);
  });
  // The person took the needle there to divide. A value for the piece before is for all of it, and begins no motion at its end.
  if (dividiu) PLAYER.tocouAte = TL.cursor;
  else recusarAcao(T('a agulha não está em cima de nenhum clipe'));
}

/** The copy begins where the item ends, over whatever stands there, and is selected. Several clips are copied as one. */
export function duplicar(): void {
  const varios = selecionados();
  const livres = varios.filter((um) => !um.trilha.trancada);
  if (varios.length > 1 && livres.length) {
    const fim = Math.max(...livres.map(({ clipe }) => fimDoClipe(clipe)));
    mudar(chave('duplicar'), () => chegar(colarEm(APP.projeto, copiadosDe(livres), fim)));
    return;
  }
  const alvo = itemSelecionado();
  if (!alvo?.item) {
    recusarAcao(T('selecione um clipe'));
    return;
  }
  if (recusarTrancada(alvo.trilha)) return;
  const { trilha, tipo, item } = alvo;
  mudar(chave('duplicar'), () => {
    if (tipo === 'texto') {
      const copia = cartelaSeguinte(item);
      inserirDepois(trilha.textos, item, copia);
      selecionar({ trilha: trilha.id, tipo, indice: trilha.textos.indexOf(item) + 1 });
      return;
    }
    const clipe = clipeSeguinte(item);
    inserirDepois(trilha.clipes, item, clipe);
    chegar([{ trilha, clipe }]);
  });
}

function chegar(novos: readonly ClipeNaTrilha[]): void {
  selecionarNovos(novos);
  avisarSeEscondeu(novos);
}

export function remover(): void {
  const clipes = selecionados();
  const alvo = itemSelecionado();
  if (clipes.length > 1) removerClipes(chave('remover seleção'), clipes);
  else if (clipes[0]) {
    if (!recusarTrancada(clipes[0].trilha)) removerClipes(chave('remover'), clipes);
  } else if (alvo?.tipo !== 'texto' || !alvo.item) recusarAcao();
  else if (!recusarTrancada(alvo.trilha)) {
    const { trilha, item } = alvo;
    mudar(chave('remover'), () => apagarCartela(APP.projeto, trilha, item));
    limparSelecao();
  }
}

function removerClipes(rotulo: string, lugares: readonly ClipeNaTrilha[]): void {
  mudar(rotulo, () => tirarClipes(lugares));
  limparSelecao();
}

/** Inside the caller's undo step. The clips of locked tracks stay. */
export function tirarClipes(lugares: readonly ClipeNaTrilha[]): void {
  const saem = lugares.filter(({ trilha }) => !trilha.trancada);
  void avisarSeVozesFicam();
  if (APP.modo === 'simples') {
    removerComTudo(APP.projeto, saem, silencioConhecido);
    return;
  }
  const levarLinhas = acompanharLinhasComRipple();
  for (const { trilha, clipes } of porTrilha(saem)) removerComRipple(trilha, clipes);
  levarLinhas();
}

export function alternarNoClipe(foco: ClipeEmFoco, campo: 'mudo' | 'reverso'): void {
  if (recusarTrancada(foco.trilha)) return;
  const ligado = !foco.c[campo];
  mudar(campo === 'mudo' ? chave('mudo do clipe') : chave('reverso'), () => {
    for (const { clipe } of quemMuda(precisaDe(campo), foco)) virarClipe(clipe, { [campo]: ligado });
  });
}

export function recusarTrancada({ trancada }: Trilha): boolean {
  if (trancada) recusarAcao(T('trilha trancada — clique no cadeado para destrancar'));
  return trancada;
}

function inserirDepois<Item>(lista: Item[], item: Item, novo: Item): void {
  lista.splice(lista.indexOf(item) + 1, 0, novo);
}

/**
 * A copy of a caption is a text of its own, in the same look: nobody says it. Were its words known as heard, it would go with the film
 * that says them, and teach the program a mistake once somebody writes it anew.
 */
function cartelaSeguinte(cartela: Cartela): Cartela {
  const { _ouvidaEm, _ouvidaAos, _afastada, _narrada, _traduz, clipe, ...copia } = copiar(cartela);
  const semFala = ditasDe(copia).map(({ texto, de, ate }) => ({ texto, de, ate, posta: true as const }));
  const { fim } = cartela;
  return {
    ...copia,
    ...(semFala.length && comDitas(copia, semFala)),
    inicio: fim,
    fim: fim + (fim - cartela.inicio),
  };
}

function clipeSeguinte(clipe: Clipe): Clipe {
  const { grupo, _plano, _naPausa, ...copia } = copiaDoClipe(clipe);
  tirarCrossfade(copia);
  durarComoAntes(copia);
  return { ...copia, inicio: fimDoClipe(clipe) };
}
