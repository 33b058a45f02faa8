// Commands on the silent shots of a film that is told over them, in "Simples" and by an agent: their order and lengths, their
// transitions, and what takes their place.

import type { ClipeNaTrilha } from '../comum/clipes.ts';
import {
  type Clipe,
  duracaoNaTimeline,
  emComum,
  fimDoClipe,
  normalizarClipe,
  porInicio,
  trechoDoClipe,
} from '../comum/projeto.ts';
import { temTransicao } from '../comum/transicoes.ts';
import { ajustarClipe } from '../mcp/ferramentas/clipes.ts';
import type { Projeto } from '../motor/lib/filme/projeto.ts';
import { colarEm, recortadosDe } from '../painel/edicao/copiados.ts';
import { apararTomada, removerComTudo } from '../painel/edicao/ripple.ts';
import { juncoesDe, porTransicao } from '../painel/galerias/juncoes.ts';
import { apararClipe } from '../painel/timeline/arrastos/aparo.ts';
import { arquivoCom, chamar, salvo } from './agente.ts';
import {
  type Comando,
  chamarNoClipe,
  DA_TIMELINE,
  ditasEm,
  type Efeito,
  emPassos,
  type Lugar,
  levarEVoltar,
  textos,
} from './comandos.ts';
import { ehDele, ehRetrato, FALA, FRASES, nomeDe, ouvidasEm } from './ouvir-e-ver.ts';

/** `planos` are all of the film, in their order, and `frases` what was recorded for this one. */
type Plano = ClipeNaTrilha & { planos: Clipe[]; frases: ClipeNaTrilha[] };
/**
 * Besides the shot, a command gets the place it was called for, which tells the captioned words
 * and serves the commands of the timeline.
 */
type NoPlano = (projeto: Projeto, plano: Plano, lugar: Lugar) => Efeito | Promise<Efeito>;

/** Seconds. */
export const MAIS_LONGO = 0.8;

/**
 * Exported, so that the command can be picked out of `DE_PLANO` by its key.
 */
export const PUXAR = 'puxar cada plano até o fim da sua frase';

/** They do nothing in films that show who speaks. */
export const DE_PLANO: Record<string, Comando> = {
  'ajustar_clipe para o começo': noPlano((projeto, plano) => levarPara(projeto, plano, 0)),
  'ajustar_clipe para o fim': noPlano((projeto, plano) => levarPara(projeto, plano, 999)),
  'ajustar_clipe antes do anterior': noPlano((projeto, plano) => {
    // Counted among the shots in order of time; the first one has none before it and goes to 0.
    const { planos, clipe } = plano;
    return levarPara(projeto, plano, planos[planos.indexOf(clipe) - 1]?.inicio ?? 0);
  }),
  'recortar um plano e colar no fim': noPlano((projeto, plano) => {
    // The copy is taken before the first step. The end of the track is worked out inside the
    // second one, so it is the end without the shot.
    const copiados = recortadosDe(projeto, [plano]);
    return emPassos(
      projeto,
      () => removerComTudo(projeto, [plano], () => null),
      () => colarEm(projeto, copiados, Math.max(0, ...plano.trilha.clipes.map(fimDoClipe))),
    );
  }),
  'levar um plano para depois do fim e de volta': noPlano(levarEVoltar),

  'trocar um plano por uma foto': noPlano((projeto, plano) => trocar(projeto, plano, { congelar: 4 })),
  'trocar um plano por um filme': noPlano((projeto, plano) =>
    trocar(projeto, plano, { _duracaoArquivo: 5, saida: 5, mudo: true }, 0.25),
  ),
  'dizer a frase de novo': noPlano((projeto, { frases }, { legendadas }) => {
    const [velha] = frases;
    // Only for a shot with exactly one sentence, of which three words or more are said, in a film
    // without captions.
    if (!velha || frases.length > 1 || ditasEm(velha.clipe).length < 3 || legendadas?.size) return {};
    const { caminho, inicio, entrada, saida, atraso } = velha.clipe;
    // The same cut in another file, at the same start, but 0.6 s longer than the old one.
    const nova = {
      caminho: `novos/${caminho}`,
      _duracaoArquivo: 13,
      inicio,
      entrada,
      saida: saida! + 0.6,
      atraso,
    };
    return emPassos(
      projeto,
      () => soltar(velha, nova),
      () => removerComTudo(projeto, [velha], () => null),
    );
  }),

  'Delete de um plano': noPlano((projeto, plano) => apagar(projeto, plano, [plano])),
  'Delete de um plano e da sua frase': noPlano((projeto, plano) =>
    apagar(projeto, plano, [plano, ...plano.frases]),
  ),
  'Delete de uma frase e do seu plano': noPlano((projeto, plano) =>
    apagar(projeto, plano, [...plano.frases, plano]),
  ),
  'Delete de dois planos seguidos': noPlano((projeto, plano) => {
    // The last shot has no next one, and then nothing is done.
    const { planos, clipe, trilha } = plano;
    const seguinte = planos[planos.indexOf(clipe) + 1];
    return seguinte ? apagar(projeto, plano, [plano, { trilha, clipe: seguinte }]) : {};
  }),
  'Delete da segunda metade, depois de S': noPlano((projeto, { trilha, clipe }, lugar) => {
    // Remembers the clips from before the split. The piece that S adds is then the one of the same
    // file that isn't among them.
    const eram = new Set(trilha.clipes);
    return emPassos(
      projeto,
      () => DA_TIMELINE.S!(projeto, lugar),
      () => {
        // Looked up within the step, as the piece doesn't exist earlier. It goes only if it starts
        // more than 0.9 s after the shot: with a shot at 4 s, a half from 5.5 is removed and one
        // from 4.8 stays.
        const metade = trilha.clipes.find((um) => um.caminho === clipe.caminho && !eram.has(um));
        // A shorter rest may be seen under transitions alone.
        if (metade && metade.inicio > clipe.inicio + 0.9)
          removerComTudo(projeto, [{ trilha, clipe: metade }], () => null);
      },
    );
  }),

  'aparar um plano': noPlano((projeto, { trilha, clipe }) => {
    // Negative, so the right edge moves to the left: a shot of 3 s loses 1 s.
    const passo = -duracaoNaTimeline(clipe) / 3;
    apararTomada(projeto, trilha, new Map([[clipe, apararClipe(clipe, 'dir', passo)]]));
    return {};
  }),
  [PUXAR]: noPlano((projeto, { trilha, planos }) => {
    const frases = projeto.trilhas.flatMap(({ clipes }) =>
      clipes.filter((um) => FRASES.includes(nomeDe(um))),
    );
    // One list for each shot, in the order of `planos`. Once the checks below hold, each list has
    // one entry, so `emOrdem[i]` is the sentence of shot `i`.
    const deles = planos.map((plano) => frases.filter((frase) => ehDele(frase, plano)));
    const emOrdem = deles.flat();
    // Only where each shot has a whole sentence, which is heard over it.
    const cada = planos.every((plano, i) => {
      // Exactly one sentence, and more than half a second of it together with the shot.
      const [frase, outra] = deles[i]!;
      return frase && !outra && emComum(trechoDoClipe(frase), trechoDoClipe(plano)) > 0.5;
    });
    // The set finds a sentence that two shots share: three shots with the sentences a, b, b give a
    // set of 2, and nothing is done. Nor is it where a shot has a transition already.
    if (!cada || new Set(emOrdem).size < planos.length || planos.some(temTransicao)) return {};
    return emPassos(
      projeto,
      ...planos.map((plano, i) => () => {
        // Measured when its step runs, because trimming the shots before it may have moved this
        // one. A sentence that ends at 4.6 over a shot that ends at 4 gives 0.6; a shot that
        // outlasts its sentence gets a negative step and is shortened.
        const passo = fimDoClipe(emOrdem[i]!) - fimDoClipe(plano);
        apararTomada(projeto, trilha, new Map([[plano, apararClipe(plano, 'dir', passo)]]));
      }),
    );
  }),
  'ajustar_clipe de um plano, mais longo': noPlano(async (projeto, plano) => {
    // A still has no end in its file and just stands longer. A film can't go past its recording:
    // with `saida` at 4.5 in a file of 5 s it gets 5, not 5.3.
    const { congelar, saida, _duracaoArquivo } = plano.clipe;
    const campos = congelar
      ? { congelar: congelar + MAIS_LONGO }
      : { saida: Math.min(saida! + MAIS_LONGO, _duracaoArquivo!) };
    return { projeto: await chamarNoClipe(projeto, plano, ajustarClipe, { ...campos, fechar: true }) };
  }),
  'transições em todos os cortes, ou em nenhum': noPlano((projeto, { trilha, planos }) => {
    // A function, because the joins are read anew before each change and so fit the tracks as the
    // last change left them.
    const juncoes = () => juncoesDe(projeto.trilhas).filter((juncao) => juncao.trilha === trilha);
    // Chosen once, before the loop. Asked again after the first cut had lost its transition, it
    // would answer "fade" for the rest.
    const id = outraTransicao(planos);
    for (const i of juncoes().keys()) porTransicao(projeto.trilhas, juncoes()[i]!, id);
    return {};
  }),
  'ajustar_clipe com transições em todos os cortes, ou em nenhum': noPlano(
    async (projeto, { trilha, planos }) => {
      const arquivo = await arquivoCom(projeto.trilhas, projeto);
      // Likewise chosen before the first call, for all of them.
      const pedido = { projeto: arquivo, trilha: trilha.id, transicao: outraTransicao(planos) };
      // One after the other, since each call works on the same project file. The last shot is left
      // out, having no cut behind it.
      for (const clipe of planos.slice(0, -1).keys()) await chamar(ajustarClipe, { ...pedido, clipe });
      return { projeto: await salvo(arquivo) };
    },
  ),
};

/** The command gets the shot over which the word was said in the beginning. */
function noPlano(comando: NoPlano): Comando {
  return (projeto, lugar) => {
    const lugares = projeto.trilhas.flatMap((trilha) => trilha.clipes.map((clipe) => ({ trilha, clipe })));
    // Three words of `FALA` belong to each shot: the word at index 7 gives 7 / 3, rounded down to
    // 2, so "retrato 2.". The dot keeps "retrato 1" from also matching "retrato 10".
    const nome = `retrato ${Math.floor(FALA.findIndex(({ texto }) => texto === lugar.dita!.texto) / 3)}.`;
    const plano = lugares.find(({ clipe }) => nomeDe(clipe).startsWith(nome));
    if (!plano) return {};
    const frases = lugares.filter(({ clipe }) => ehDele(clipe, plano.clipe));
    // `filter` makes a new list, so sorting it leaves the order of the track alone.
    const planos = plano.trilha.clipes.filter(ehRetrato).sort(porInicio);
    return comando(projeto, { ...plano, planos, frases }, lugar);
  };
}

async function levarPara(projeto: Projeto, plano: Plano, inicio: number): Promise<Efeito> {
  return { projeto: await chamarNoClipe(projeto, plano, ajustarClipe, { inicio, fechar: true }) };
}

/** As a file that is dropped on the track. */
function soltar({ trilha }: ClipeNaTrilha, clipe: Partial<Clipe>): void {
  // Put in front before sorting. As the sort is stable, the new clip stays ahead of one that
  // `porInicio` ranks equal to it.
  trilha.clipes.unshift(normalizarClipe(clipe));
  trilha.clipes.sort(porInicio);
}

/** The new one is dropped on the shot, at its beginning or behind such a part of it. */
function trocar(projeto: Projeto, plano: Plano, novo: Partial<Clipe>, parte = 0): Efeito {
  // Read before the steps change anything. With `parte` at 0.25, a shot of 4 s that starts at 8
  // gets the new one at 9.
  const { caminho, inicio } = plano.clipe;
  const depois = parte * duracaoNaTimeline(plano.clipe);
  return emPassos(
    projeto,
    () => soltar(plano, { ...novo, caminho: `novos/${caminho}`, inicio: inicio + depois }),
    () => removerComTudo(projeto, [plano], () => null),
  );
}

/**
 * A sentence that isn't chosen itself stays as long as a piece of its shot does. A film keeps two shots, and a narration that
 * doesn't lie over one of them alone.
 */
function apagar(projeto: Projeto, { planos }: Plano, alvos: ClipeNaTrilha[]): Efeito {
  const saem = alvos.map(({ clipe }) => clipe);
  const ficam = planos.filter((um) => !saem.includes(um));
  // Words heard from a clip that belongs to none of the shots. From one to five of them stop the
  // command; none, or six and more, let it go on.
  const narradas = ouvidasEm(projeto).filter(({ clipe }) => !planos.some((um) => ehDele(clipe, um)));
  if (ficam.length < 2 || (narradas.length && narradas.length < 6)) return {};
  // Collected before the removal. A word goes if its own clip is chosen, or if its shot is and no
  // remaining one claims it: where one shot stands in two pieces and one is deleted, the sentence
  // stays.
  const fora = ouvidasEm(projeto).filter(
    ({ clipe }) =>
      saem.includes(clipe) ||
      (saem.some((um) => ehDele(clipe, um)) && !ficam.some((um) => ehDele(clipe, um))),
  );
  removerComTudo(projeto, alvos, () => null);
  return { fora: textos(fora) };
}

/**
 * Cuts with and without transitions mixed give "fade", so that all of them get one. The last shot
 * doesn't count, as no cut follows it.
 */
function outraTransicao(planos: readonly Clipe[]): string {
  return planos.slice(0, -1).every(temTransicao) ? 'corte' : 'fade';
}
