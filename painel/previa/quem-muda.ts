// Which clips a change is meant for. Panels, galleries, handles, menus, keys and spoken commands all ask here: it is all
// selected clips that the change can apply to or, with none of them, the one that is seen under the needle.

import { type ClipeNaTrilha, pedacosDaVoz, tomadasDe } from '../../comum/clipes.ts';
import { RE_IMAGEM } from '../../comum/midia.ts';
import { type Clipe, fimDoClipe, type Trilha, tempoParado } from '../../comum/projeto.ts';
import { recusarAcao } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { itemSelecionado } from '../app/projeto.ts';
import { selecionados } from '../app/selecao.ts';
import { T } from '../i18n.ts';
import { TL } from '../timeline/estado.ts';
import { clipeEm } from './clipes.ts';

/** The clip whose values a control shows, and which it names. */
export type ClipeEmFoco = { c: Clipe; trilha: Trilha };

/** By what a change needs of a clip: whether this one has it, and it means the same there as in the clip in focus. */
const TEM = {
  tempo: () => true,
  imagem: ({ trilha }) => trilha.tipo === 'video',
  som: ({ trilha, clipe }) => trilha.tipo === 'audio' || temSomSeu(clipe),
  andamento: ({ clipe }) => !tempoParado(clipe),
  // What tells how long a photo lasts makes a still of a film, and no photo was recorded with a camera's profile.
  especie: ({ trilha, clipe }, foco = clipe) => trilha.tipo === 'video' && ehFoto(clipe) === ehFoto(foco),
} satisfies Record<string, (lugar: ClipeNaTrilha, foco?: Clipe) => boolean>;

export type Precisa = keyof typeof TEM;

/** For the fields of a clip that mean something without a picture, too, or not the same in each. */
const DO_CAMPO: Partial<Record<string, Precisa>> = {
  inicio: 'tempo',
  transicaoDuracao: 'tempo',
  velocidade: 'andamento',
  reverso: 'andamento',
  congelar: 'especie',
  log: 'especie',
  logExposicao: 'especie',
  volume: 'som',
  fadeAudioEntrada: 'som',
  fadeAudioSaida: 'som',
  mudo: 'som',
};

export function precisaDe(campo: string): Precisa {
  return DO_CAMPO[campo] ?? 'imagem';
}

/**
 * Of the selected clips, the one that is seen under the needle comes first, then others that lie there, and then the one that
 * was clicked last. In Simple mode, where nobody thinks of clips, whoever has taken the needle away from the selection means
 * what is seen.
 */
export function clipeEmFoco(precisa: Precisa): ClipeEmFoco | null {
  const servem = escolhidosPara(precisa).filter((um) => TEM[precisa](um));
  const livres = servem.filter(({ trilha }) => !trilha.trancada);
  const lista = livres.length ? livres : servem;
  const visto = clipeEm(TL.cursor);
  const clicado = lista.find(({ clipe }) => clipe === itemSelecionado()?.item);
  const emOrdem = clicado ? [clicado, ...lista] : lista;
  const naAgulha = emOrdem.filter(({ clipe }) => clipe.inicio <= TL.cursor && TL.cursor < fimDoClipe(clipe));
  const aqui =
    lista.find(({ clipe }) => clipe === visto?.c) ??
    // The separated sound of what is seen.
    naAgulha.find(({ clipe }) => clipe.grupo && clipe.grupo === visto?.c.grupo) ??
    naAgulha[0];
  const vistoServe = visto && TEM[precisa]({ trilha: visto.trilha, clipe: visto.c }) ? visto : null;
  if (!aqui && vistoServe && APP.modo === 'simples' && APP.agulhaSaiu) return vistoServe;
  const achado = aqui ?? emOrdem[0];
  if (achado) return { c: achado.clipe, trilha: achado.trilha };
  if (vistoServe) return vistoServe;
  // A volume does no harm to a photo, whose panel has one.
  return precisa === 'som' ? clipeEmFoco('tempo') : null;
}

/** `clipeEmFoco`, with a toast that says what is missing when there is none. */
export function exigirFoco(precisa: Precisa): ClipeEmFoco | null {
  const foco = clipeEmFoco(precisa);
  if (!foco)
    recusarAcao(
      precisa === 'andamento' && clipeEmFoco('tempo')
        ? T('este clipe é uma imagem parada — a velocidade não muda nada nele')
        : T('selecione um clipe — ou leve a agulha até um'),
    );
  return foco;
}

/** The clip in focus, and those that change with it: the others that are selected, but for those on locked tracks. */
export function quemMuda(precisa: Precisa, { trilha, c }: ClipeEmFoco): ClipeNaTrilha[] {
  const escolhidos = escolhidosPara(precisa);
  const juntos = escolhidos.some(({ clipe }) => clipe === c) ? escolhidos : [{ trilha, clipe: c }];
  return inteiros(juntos).filter((um) => um.clipe === c || (!um.trilha.trancada && TEM[precisa](um, c)));
}

/** For a change of what is seen, whatever is selected. */
export function soEste({ trilha, c }: ClipeEmFoco): readonly ClipeNaTrilha[] {
  return inteiros([{ trilha, clipe: c }]);
}

/** For the treatment of a voice, which gets `modelo`: of a clip that is selected alone, all whose sound must stay alike. */
export function vozesQueMudam(foco: ClipeEmFoco, modelo?: string): Clipe[] {
  const escolhidos = quemMuda('som', foco).map(({ clipe }) => clipe);
  return escolhidos.length > 1 ? escolhidos : pedacosDaVoz(foco.trilha, foco.c, modelo);
}

/**
 * The selected clips. For what changes a sound, a picture without one of its own brings the sounds that are linked to it: what
 * is set on a muted picture nobody hears.
 */
function escolhidosPara(precisa: Precisa): readonly ClipeNaTrilha[] {
  const escolhidos = selecionados();
  const mudos = precisa === 'som' ? escolhidos.filter((um) => !TEM.som(um)) : [];
  const seus = mudos.flatMap(({ clipe }) => sonsDe(clipe));
  const trilhas = new Map([...escolhidos, ...seus].map(({ trilha, clipe }) => [clipe, trilha]));
  return [...trilhas].map(([clipe, trilha]) => ({ trilha, clipe }));
}

/** In Simple mode, where nobody thinks of clips, a take is one thing. */
function inteiros(lugares: readonly ClipeNaTrilha[]): readonly ClipeNaTrilha[] {
  if (APP.modo !== 'simples') return lugares;
  const clipes = new Set(lugares.map(({ clipe }) => clipe));
  return [...new Set(lugares.map(({ trilha }) => trilha))].flatMap((trilha) =>
    tomadasDe(trilha)
      .filter((tomada) => tomada.some((um) => clipes.has(um)))
      .flatMap((tomada) => tomada.map((clipe) => ({ trilha, clipe }))),
  );
}

const ehFoto = ({ caminho }: Clipe): boolean => RE_IMAGEM.test(caminho);

/** With its sound on a track of its own a film stays muted: both would be heard. */
function temSomSeu(filme: Clipe): boolean {
  if (filme._canais === 0 || RE_IMAGEM.test(filme.caminho)) return false;
  return !filme.mudo || !sonsDe(filme).length;
}

/** The sounds that are linked to a film, on locked tracks too. */
function sonsDe({ grupo }: Clipe): ClipeNaTrilha[] {
  const trilhas = grupo ? APP.projeto.trilhas.filter(({ tipo }) => tipo === 'audio') : [];
  return trilhas.flatMap((trilha) =>
    trilha.clipes.filter((clipe) => clipe.grupo === grupo).map((clipe) => ({ trilha, clipe })),
  );
}
