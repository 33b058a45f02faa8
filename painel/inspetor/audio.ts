// The tab "Áudio": a clip's level and fades, and its treatment, which starts from a situation and not from numbers.

import { escrito } from '../../comum/registro.ts';
import { catalogo } from '../app/estado.ts';
import { chave, T } from '../i18n.ts';
import { comNegrito, el } from '../kit/el.ts';
import { vozesQueMudam } from '../previa.ts';
import { bloco } from './bloco.ts';
import { ligaDoClipe, type NumeroDoClipe, numerosDoClipe } from './campos-do-clipe.ts';
import { aoVivo, type ClipeAberto, emUmPasso } from './edicao.ts';
import {
  barras,
  campo,
  dica,
  type LinhaDeBarra,
  linhaBotoes,
  selecao,
  soNoFilme,
  type Valores,
} from './linhas.ts';

/**
 * These names are fields of the clip itself, so a change goes through `numerosDoClipe`. The names
 * in `TRATAMENTO` are fields of `c.audio` and are written by `ajusteFino`.
 */
const NIVEL: readonly LinhaDeBarra<NumeroDoClipe>[] = [
  { campo: 'volume', rotulo: chave('Volume'), min: 0, max: 2, padrao: 1 },
  { campo: 'fadeAudioEntrada', rotulo: chave('ÁUD IN'), min: 0, max: 5, padrao: 0, sufixo: 's' },
  { campo: 'fadeAudioSaida', rotulo: chave('ÁUD OUT'), min: 0, max: 5, padrao: 0, sufixo: 's' },
];

/**
 * Spread at the end of a row, so a `casas` or `sufixo` set earlier in that row would lose to the
 * one here.
 */
const HZ = { casas: 0, sufixo: 'Hz' };
const DB = { casas: 1, sufixo: 'dB', bipolar: true };

/** Cleaning, tone and dynamics. */
const TRATAMENTO: readonly (readonly LinhaDeBarra<string>[])[] = [
  [
    { campo: 'corteGrave', rotulo: chave('CORTE GRAVE'), min: 0, max: 400, padrao: 0, ...HZ },
    { campo: 'corteAgudo', rotulo: chave('CORTE AGUDO'), min: 0, max: 16_000, padrao: 0, ...HZ },
    { campo: 'ruido', rotulo: chave('RUÍDO'), min: 0, max: 1, padrao: 0 },
    { campo: 'porta', rotulo: chave('PORTA'), min: 0, max: 1, padrao: 0 },
  ],
  [
    { campo: 'eqGrave', rotulo: chave('GRAVE'), min: -12, max: 12, padrao: 0, ...DB },
    { campo: 'eqMedio', rotulo: chave('MÉDIO'), min: -12, max: 12, padrao: 0, ...DB },
    { campo: 'eqMedioFreq', rotulo: chave('FREQ MÉDIO'), min: 200, max: 6000, padrao: 1000, ...HZ },
    { campo: 'eqAgudo', rotulo: chave('AGUDO'), min: -12, max: 12, padrao: 0, ...DB },
  ],
  [
    { campo: 'deEsser', rotulo: chave('DE-ESSER'), min: 0, max: 1, padrao: 0 },
    { campo: 'compressor', rotulo: chave('COMPRESSOR'), min: 0, max: 1, padrao: 0 },
    { campo: 'ganho', rotulo: chave('GANHO'), min: -12, max: 18, padrao: 0, ...DB },
    { campo: 'limite', rotulo: chave('TETO'), min: -6, max: 0, padrao: 0, casas: 1, sufixo: 'dBTP' },
  ],
];

/**
 * The id that means no treatment. Choosing it writes null into the clip's `audio`, not an object
 * with this id, and a clip without a model reads back as this id.
 */
const SEM_TRATAMENTO = 'nenhum';
/**
 * Both the choice of a model and the fine bars name their undo step with this.
 */
const PASSO = chave('áudio');

/**
 * The first section edits the clip's own numbers, the second its `audio` object. The fine bars
 * join the second only once a treatment exists, so a clip without one shows just the choice of
 * model.
 */
export function inspetorAudioDoClipe(aberto: ClipeAberto): HTMLElement[] {
  return [
    bloco(
      chave('Áudio'),
      ...barras(NIVEL, numerosDoClipe(aberto)),
      soNoFilme(),
      linhaBotoes(ligaDoClipe(aberto, chave('mudo'), chave('Mudo'))),
    ),
    bloco(chave('Tratamento de áudio'), ...escolhaDoModelo(aberto), soNoFilme(), ...ajusteFino(aberto)),
  ];
}

/**
 * Choosing a model starts the treatment afresh: whatever the fine bars had set before is replaced,
 * not merged.
 */
function escolhaDoModelo(aberto: ClipeAberto): HTMLElement[] {
  const { trilha, c } = aberto;
  const { modelosAudio, audioPadrao } = catalogo();
  const modelo = (id: string) => modelosAudio.find((um) => um.id === id);
  const atual = escrito(c.audio?.modelo) || SEM_TRATAMENTO;
  const escolher = (id: string): boolean =>
    emUmPasso(trilha, PASSO, () => {
      // The order of the spreads matters: the defaults fill every gap, the model's values win over
      // them, and the id goes last. With a default `ruido` of 0 and a model that says 0.5, the
      // clip gets 0.5. An id that isn't in the catalogue adds no values and leaves the defaults.
      // Each clip then gets a copy of its own, because the fine bars write into `clipe.audio` in
      // place and would otherwise change all these clips through one shared object.
      const tratamento = { ...audioPadrao, ...modelo(id)?.valores, modelo: id };
      for (const clipe of vozesQueMudam(aberto, id))
        clipe.audio = id === SEM_TRATAMENTO ? null : { ...tratamento };
    });
  return [
    campo(chave('Modelo‖predefinição'), selecao(modelosAudio, atual, escolher)),
    dica(
      T(
        modelo(atual)?.dica || chave('Escolha uma situação. Os controles abaixo ajustam o que o modelo fez.'),
      ),
    ),
  ];
}

function ajusteFino(aberto: ClipeAberto): HTMLElement[] {
  const { trilha, c } = aberto;
  const { audio } = c;
  // The bars write into an existing `audio` object and never create one, so without a treatment
  // there is nothing to show.
  if (!audio) return [];
  const valores: Valores<string> = {
    atuais: audio,
    // All treatment bars of one clip share a burst group, apart from the `clipe:` group of its
    // level and fades. Only the named field is written: `modelo` stays, so the choice above still
    // shows the model that the values started from.
    mudar: (nome, valor) =>
      aoVivo(trilha, { rotulo: PASSO, grupo: `áudio:${c._id}` }, () => {
        // A song that is selected with a voice keeps the rest of its own treatment.
        for (const clipe of vozesQueMudam(aberto)) if (clipe.audio) clipe.audio[nome] = valor;
      }),
  };
  return [
    ...TRATAMENTO.map((grupo) =>
      el('div', { class: 'barras-de-valor tratamento' }, ...barras(grupo, valores)),
    ),
    dica(
      ...comNegrito(
        T(
          'O {teto} é em pico REAL (dBTP), que é o que as plataformas medem — −1 dBTP é o padrão do YouTube e do Spotify. A compensação de ganho do compressor é calculada sozinha.',
        ),
        { teto: T('teto') },
      ),
    ),
  ];
}
