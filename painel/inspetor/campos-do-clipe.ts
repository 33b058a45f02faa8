// The clip's own numbers and switches, as the rows of any tab edit them.

import { type LegendasLevadas, levarLegendas } from '../../comum/cartelas.ts';
import { mudarVelocidade, virarClipe } from '../../comum/clipes.ts';
import { notarEscolha } from '../../comum/crossfades.ts';
import { type Clipe, tempoParado } from '../../comum/projeto.ts';
import { ativa } from '../../comum/velocidade.ts';
import { recusarAcao } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { trilhaDoClipe } from '../app/projeto.ts';
import { mantendoSelecao } from '../app/selecao.ts';
import { comRipple, type Medidas, mudarDuracao } from '../edicao/ripple.ts';
import { clipesDaMesa } from '../edicao/tomada.ts';
import { avisarSeVozesFicam } from '../edicao/vozes-que-ficam.ts';
import { chave, T } from '../i18n.ts';
import { aoVivo, type ClipeAberto, emUmPasso } from './edicao.ts';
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

/** The track, and what is said in the clip, as the open burst found them. */
let medidas: Medidas | undefined;
let legendas: LegendasLevadas | undefined;

/** All numbers of one clip are one burst group; the undo step is named after the last field changed. */
export function numerosDoClipe({ trilha, c }: ClipeAberto): Valores<NumeroDoClipe> {
  return {
    atuais: c,
    mudar: (campo, valor) =>
      aoVivo(trilha, { rotulo: PASSO[campo], grupo: `clipe:${c._id}` }, (primeira) => {
        if (primeira || campo === 'inicio') medidas = undefined;
        if (primeira || campo !== 'inicio') legendas = undefined;
        const escrever = (): void => porNumero(c, campo, valor);
        if (campo === 'inicio') {
          legendas ??= levarLegendas(APP.projeto, trilha, [c]);
          escrever();
          mantendoSelecao(legendas.assentar);
          return;
        }
        if (!MUDAM_A_DURACAO.has(campo)) return escrever();
        if (!medidas) void avisarSeVozesFicam();
        // The ripple sorts the track, which may give the selected clip another index.
        mantendoSelecao(() => {
          medidas = comRipple(trilha, escrever, medidas);
        });
      }),
  };
}

/**
 * One of the clip's numbers as an undo step of its own. False after a toast has said why it can't be set: the track is
 * locked, or the clip has no constant speed.
 */
export function definirNumeroDoClipe(aberto: ClipeAberto, campo: NumeroDoClipe, valor: number): boolean {
  if (campo === 'velocidade' && recusarVelocidade(aberto.c)) return false;
  const { trilha, c } = aberto;
  return emUmPasso(trilha, PASSO[campo], () => {
    const escrever = (clipe: Clipe): void => porNumero(clipe, campo, valor);
    if (!MUDAM_A_DURACAO.has(campo)) escrever(c);
    else {
      const clipes = campo === 'velocidade' ? clipesDaMesa({ trilha, clipe: c }).filter(correConstante) : [c];
      mudarDuracao({ trilha, clipes }, escrever);
    }
  });
}

function porNumero(clipe: Clipe, campo: NumeroDoClipe, valor: number): void {
  if (campo === 'velocidade') mudarVelocidade(clipe, { velocidade: valor });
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

function correConstante(c: Clipe): boolean {
  return !tempoParado(c) && !ativa(c.envelopeVelocidade);
}

export function ligaDoClipe(
  { trilha, c }: ClipeAberto,
  campo: 'reverso' | 'suave' | 'espelhar' | 'mudo',
  rotulo: string,
): HTMLElement {
  return botaoLiga(rotulo, c[campo], (ligado) =>
    emUmPasso(trilha, campo, () => {
      virarClipe(c, { [campo]: ligado });
    }),
  );
}
