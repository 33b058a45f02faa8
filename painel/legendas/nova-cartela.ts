// The titles and captions that somebody adds by hand, and when they are shown.

import {
  cartelasAVista,
  ehLegenda,
  ehTitulo,
  ficamSobrepostas,
  lugarDoTitulo,
} from '../../comum/cartelas.ts';
import { TEMPO_DE_LER } from '../../comum/limites.ts';
import { arredondar } from '../../comum/numeros.ts';
import {
  type Cartela,
  FRESTA,
  fimDaImagem,
  porInicio,
  TEXTO_PADRAO,
  type Trecho,
} from '../../comum/projeto.ts';
import { aviso } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { selecionar, selecionarNaLista } from '../app/selecao.ts';
import { recusarTrancada } from '../edicao/comandos.ts';
import { chave, T } from '../i18n.ts';
import { acompanharCom, ondeFicam } from '../previa.ts';
import { cursor, duracaoTotal } from '../timeline.ts';
import {
  criarCartela,
  escreverNoPainel,
  legendasOuvidas,
  porCartelas,
  trilhaDeLegendas,
  trilhaDeTexto,
} from './cartelas.ts';

/** Seconds. */
const DURA_A_NOVA = 2;
/** Seconds. The needle is at the film's end there, and a card begins so much before that. */
const [NO_FIM, ANTES_DO_FIM] = [1, 3];

export function adicionarTitulo(): void {
  if (recusarTrancada(trilhaDeTexto())) return;
  const tempos = temposDaNova(arredondar(cursor(), 2), 3);
  // A hair before its start, the stage would show nothing of what is typed.
  acompanharCom(tempos.inicio);
  const titulo: Cartela = {
    ...TEXTO_PADRAO,
    texto: T('Seu título'),
    origem: 'titulo',
    ...tempos,
    animacao: 'nenhuma',
    tamanho: 1.2,
  };
  const [outras, onde] = [cartelasAVista(APP.projeto), ondeFicam()];
  Object.assign(titulo, lugarDoTitulo([titulo], outras, onde));
  const sobreOutra = outras.some((outra) => ficamSobrepostas(titulo, outra, onde));
  APP.abaDir = 'texto';
  porCartelas(chave('título'), [titulo], ({ id }, indice) =>
    selecionar({ trilha: id, tipo: 'texto', indice }),
  );
  aviso(
    sobreOutra
      ? T('título adicionado por cima de outro texto — arraste-o para um lugar livre')
      : T('título adicionado — escreva para trocar o texto'),
  );
}

/** An empty card at the playhead, or behind those that were typed there. The caret goes into its row of the caption list. */
export function novaCartela(): void {
  const { inicio, fim } = temposDaNova(cursor(), DURA_A_NOVA);
  const ultima = ultimaDasEscritas(inicio);
  const acaba = livreAte(inicio);
  const tempos = ultima
    ? temposDepoisDe(ultima)
    : { inicio, fim: acaba - inicio >= TEMPO_DE_LER ? Math.min(fim, acaba) : fim };
  if (tempos.inicio !== cursor()) acompanharCom(tempos.inicio);
  const nova = criarCartela(tempos);
  porCartelas(chave('nova cartela'), [nova], (trilha, indice) => {
    if (ultima) ultima.fim = Math.min(ultima.fim, nova.inicio);
    selecionarNaLista(trilha, indice);
  });
  escreverNoPainel();
}

/** Captions that are typed one after the other are read so, too: the last one of those that stand at `t` and right behind it. */
function ultimaDasEscritas(t: number): Cartela | undefined {
  const textos = trilhaDeLegendas()?.textos ?? [];
  return textos
    .filter((uma) => !ehLegenda(uma) && !ehTitulo(uma, textos))
    .sort(porInicio)
    .reduce<Cartela | undefined>((ultima, uma) => {
      const livre = ultima?.fim ?? t;
      return uma.inicio - FRESTA < livre && livre < uma.fim ? uma : ultima;
    }, undefined);
}

/** Where it ends; without room there, in the second half of its time, as long as both can be read. */
function temposDepoisDe({ inicio, fim }: Cartela): Trecho {
  const acaba = livreAte(inicio);
  const resta = acaba - fim;
  if (resta >= TEMPO_DE_LER) return { inicio: fim, fim: arredondar(Math.min(fim + DURA_A_NOVA, acaba), 3) };
  return resta > -FRESTA && acaba - inicio >= 2 * TEMPO_DE_LER
    ? { inicio: arredondar((inicio + acaba) / 2, 2), fim: acaba }
    : { inicio: fim, fim: arredondar(fim + DURA_A_NOVA, 3) };
}

/** Until the next caption begins that somebody speaks, or the film ends. Before `t` where one is read then. */
function livreAte(t: number): number {
  const seguintes = legendasOuvidas().filter(({ fim }) => fim > t + FRESTA);
  return seguintes.reduce((ate, { inicio }) => Math.min(ate, inicio), fimDaImagem(APP.projeto));
}

/**
 * When a new card is shown for which the needle stands at `t`. It ends with the last picture, unless a hand has put the
 * needle further behind that: there it is wanted over black.
 */
function temposDaNova(t: number, dura: number): Trecho {
  const acaba = fimDaImagem(APP.projeto);
  // Playing stops where the last card or sound ends.
  const parou = Math.abs(t - duracaoTotal()) < FRESTA;
  if (acaba === Number.POSITIVE_INFINITY || (t > acaba && !parou))
    return { inicio: t, fim: arredondar(t + dura, 3) };
  const inicio = t > acaba - NO_FIM ? arredondar(Math.max(0, acaba - ANTES_DO_FIM), 2) : t;
  return { inicio, fim: arredondar(Math.min(inicio + dura, acaba), 3) };
}
