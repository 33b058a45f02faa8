// The numbers and switches of the open clip, as the rows of any tab edit them, there and in the clips that change with it.

import { type LegendasLevadas, levarLegendas } from '../../comum/cartelas.ts';
import { type ClipeNaTrilha, mudarVelocidade } from '../../comum/clipes.ts';
import { papelNoFilme, todoOFilme } from '../../comum/cortes.ts';
import { notarEscolha } from '../../comum/crossfades.ts';
import { LIMITES } from '../../comum/limites.ts';
import { arredondar } from '../../comum/numeros.ts';
import { type Clipe, type Trilha, tempoParado } from '../../comum/projeto.ts';
import { ativa } from '../../comum/velocidade.ts';
import { recusarAcao } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { trilhaDoClipe } from '../app/projeto.ts';
import { mantendoSelecao } from '../app/selecao.ts';
import { comRipple, type Medidas, mudarDuracao, porTrilha } from '../edicao/ripple.ts';
import { avisarSeVozesFicam } from '../edicao/vozes-que-ficam.ts';
import { chave, T } from '../i18n.ts';
import { virar } from '../previa/efeitos.ts';
import { precisaDe, quemMuda } from '../previa.ts';
import { aoVivo, type ClipeAberto, emCadaClipe, emUmPasso } from './edicao.ts';
import { botaoLiga, type Valores } from './linhas.ts';

/** The undo step that changes each number. */
const PASSO = {
  inicio: chave('inicio'),
  velocidade: chave('velocidade'),
  congelar: chave('congelar'),
  movimentoForca: chave('movimentoForca'),
  transicaoDuracao: chave('transicaoDuracao'),
  fadeEntrada: chave('fadeEntrada'),
  fadeSaida: chave('fadeSaida'),
  opacidade: chave('opacidade'),
  vinheta: chave('vinheta'),
  logExposicao: chave('log'),
  volume: chave('volume'),
  fadeAudioEntrada: chave('fadeAudioEntrada'),
  fadeAudioSaida: chave('fadeAudioSaida'),
};

export type NumeroDoClipe = keyof typeof PASSO;

const MUDAM_A_DURACAO: ReadonlySet<NumeroDoClipe> = new Set(['velocidade', 'congelar']);

export const RAMPA_MANDA = chave(
  'Este clipe tem rampa de velocidade — a curva na linha do tempo manda no lugar deste botão.',
);

/** The tracks as they were, and where the clips began with what is said in them, as the open burst found them. */
let medidas = new Map<Trilha, Medidas>();
let partida: { inicios: ReadonlyMap<Clipe, number>; legendas: LegendasLevadas } | undefined;
/** What each clip gets of the volume that is set, as the mix was when the open burst began. */
let partes: ReadonlyMap<Clipe, number> | undefined;

/** All numbers of one clip are one burst group; the undo step is named after the last field changed. */
export function numerosDoClipe(aberto: ClipeAberto): Valores<NumeroDoClipe> {
  const { trilha, c } = aberto;
  return {
    atuais: c,
    mudar: (campo, valor) =>
      aoVivo(trilha, { rotulo: PASSO[campo], grupo: `clipe:${c._id}` }, (primeira) => {
        if (primeira || campo === 'inicio') medidas = new Map();
        if (primeira || campo !== 'inicio') partida = undefined;
        if (primeira || campo !== 'volume') partes = undefined;
        const lugares = quemMuda(precisaDe(campo), aberto);
        const clipes = lugares.map(({ clipe }) => clipe);
        if (campo === 'volume') partes ??= partesDoVolume(aberto, lugares);
        const escrever = (clipe: Clipe): void => porNumero(clipe, campo, valor * (partes?.get(clipe) ?? 1));
        if (campo === 'inicio') {
          partida ??= {
            inicios: new Map(clipes.map((clipe) => [clipe, clipe.inicio])),
            legendas: levarLegendas(APP.projeto, trilha, clipes, todoOFilme(APP.projeto, clipes)),
          };
          moverJuntos(partida.inicios, c, valor);
          mantendoSelecao(partida.legendas.assentar);
          return;
        }
        if (!MUDAM_A_DURACAO.has(campo)) {
          clipes.forEach(escrever);
          return;
        }
        if (!medidas.size) void avisarSeVozesFicam();
        // The ripple sorts the track, which may give the selected clip another index.
        mantendoSelecao(() => {
          for (const { trilha: uma, clipes: seus } of porTrilha(lugares))
            medidas.set(
              uma,
              comRipple(uma, () => seus.forEach(escrever), medidas.get(uma)),
            );
        });
      }),
  };
}

/** As in a drag on the timeline, the clips keep their distances: set to one start, they would lie on each other. */
function moverJuntos(inicios: ReadonlyMap<Clipe, number>, c: Clipe, inicio: number): void {
  const passo = Math.max(inicio - inicios.get(c)!, -Math.min(...inicios.values()));
  for (const [clipe, antes] of inicios) clipe.inicio = arredondar(antes + passo, 3);
}

/** All pieces of a talk get the same volume. A song that is selected with them stays as far below them as it was. */
function partesDoVolume({ trilha, c }: ClipeAberto, lugares: readonly ClipeNaTrilha[]): Map<Clipe, number> {
  const papel = papelNoFilme(APP.projeto, { trilha, clipe: c });
  const outros = lugares.filter((um) => c.volume > 0 && papelNoFilme(APP.projeto, um) !== papel);
  return new Map(outros.map(({ clipe }) => [clipe, clipe.volume / c.volume]));
}

/**
 * A number as an undo step of its own. False after a toast has said why it can't be set: the track is locked, or the clip
 * has no constant speed.
 */
export function definirNumeroDoClipe(
  aberto: ClipeAberto,
  campo: 'velocidade' | 'volume',
  valor: number,
): boolean {
  if (campo === 'velocidade' && recusarVelocidade(aberto.c)) return false;
  return emUmPasso(aberto.trilha, PASSO[campo], () => {
    const lugares = quemMuda(precisaDe(campo), aberto);
    if (campo === 'velocidade') {
      const livres = lugares.filter(({ clipe }) => !ativa(clipe.envelopeVelocidade));
      mudarDuracao(livres, (clipe) => porNumero(clipe, campo, valor));
      return;
    }
    const partes = partesDoVolume(aberto, lugares);
    for (const { clipe } of lugares) porNumero(clipe, campo, valor * (partes.get(clipe) ?? 1));
  });
}

function porNumero(clipe: Clipe, campo: NumeroDoClipe, valor: number): void {
  if (campo === 'velocidade') mudarVelocidade(clipe, { velocidade: valor });
  else if (campo === 'volume') clipe.volume = Math.min(valor, LIMITES.clipe.volume.maior);
  else clipe[campo] = valor;
  const trilha = campo === 'transicaoDuracao' && trilhaDoClipe(clipe);
  if (trilha) notarEscolha(trilha, clipe);
}

function recusarVelocidade(c: Clipe): boolean {
  if (tempoParado(c)) recusarAcao(T('este clipe é uma imagem parada — a velocidade não muda nada nele'));
  else if (ativa(c.envelopeVelocidade)) recusarAcao(T(RAMPA_MANDA));
  else return false;
  return true;
}

export function ligaDoClipe(
  aberto: ClipeAberto,
  campo: 'reverso' | 'suave' | 'espelhar' | 'mudo',
  rotulo: string,
): HTMLElement {
  return botaoLiga(rotulo, aberto.c[campo], (ligado) =>
    emCadaClipe(aberto, precisaDe(campo), campo, (clipe) => {
      virar(clipe, { [campo]: ligado });
    }),
  );
}
