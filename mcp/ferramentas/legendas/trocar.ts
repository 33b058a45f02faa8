// Puts new captions in the place of those that the same clips had, in the writing that the person has given these.

import type { CartelaDeFala } from '../../../comum/api.ts';
import {
  adotarVersao,
  cartelasComEscritas,
  cartelasDosClipes,
  encadear,
  falasDe,
  fecharVaos,
  legendasSemGravacao,
  lembradas,
  palavrasNasCartelas,
  quaisSaem,
  separarAsDe,
  trilhaDasLegendas,
} from '../../../comum/cartelas.ts';
import type { ClipeNaTrilha } from '../../../comum/clipes.ts';
import { tamanhoDoQuadro } from '../../../comum/formatos.ts';
import { linhasDosOutros, outrosMicrofones } from '../../../comum/microfones.ts';
import { arredondar } from '../../../comum/numeros.ts';
import {
  type Cartela,
  type Clipe,
  contem,
  meioDe,
  normalizarTexto,
  type Projeto,
  type Trilha,
  trechoDoClipe,
} from '../../../comum/projeto.ts';
import * as legibilidade from '../../../motor/lib/fala/legibilidade.ts';
import { versaoDoConteudo } from '../../../motor/lib/sistema/resumo.ts';
import {
  avisos,
  exigirCartelasSoltas,
  falasConhecidas,
  fimDe,
  garantirId,
  garantirTrilha,
  removerCartelas,
  trilhasDeTexto,
  vozesECancoes,
} from '../../projeto.ts';

/** The captions of a file, timed in it, and the clips that play it and are to have them. */
export type LegendasDoArquivo = { alvos: readonly ClipeNaTrilha[]; cartelas: readonly CartelaDeFala[] };

/** Replaces the captions of these clips. What the person has corrected in the old ones stays corrected. */
export async function trocarLegendas(projeto: Projeto, arquivos: readonly LegendasDoArquivo[]) {
  const todos = arquivos.flatMap(({ alvos }) => alvos);
  separarAsDe(
    projeto,
    todos.map(({ clipe }) => clipe),
  );
  const trilhaDelas = quemPerde(projeto);
  for (const { alvos, cartelas } of arquivos) {
    const { caminho = '' } = alvos[0]?.clipe ?? {};
    const versao = await versaoDoConteudo(caminho).catch(() => null);
    if (versao) adotarVersao(projeto, caminho, { versao, palavras: palavrasNasCartelas(cartelas) });
  }
  projeto._escritas = lembradas(projeto);
  const semGravacao = new Set(
    legendasSemGravacao(
      projeto,
      todos.map(({ clipe }) => clipe),
      await vozesECancoes(projeto.trilhas.flatMap(({ tipo, clipes }) => (tipo === 'audio' ? clipes : []))),
    ),
  );
  removerCartelas(projeto, (cartela) => semGravacao.has(cartela));
  const feitas: Awaited<ReturnType<typeof refazer>>[] = [];
  for (const arquivo of arquivos) if (arquivo.alvos.length) feitas.push(await refazer(projeto, arquivo));
  const novas = feitas.flatMap((feita) => feita.novas);
  // Where a pause was cut, a little of it is left between the captions of two pieces.
  fecharVaos(novas);
  const doEditor = trilhasDeTexto(projeto)
    .flatMap(({ textos }) => textos)
    .filter(({ _ouvidaEm, origem }) => _ouvidaEm && origem !== 'legenda')
    .filter((cartela) =>
      todos.some(({ clipe }) => clipe.caminho === cartela._ouvidaEm && dizNele(cartela, clipe)),
    );
  acrescentar(projeto, novas, trilhaDelas());
  return {
    novas,
    substituidas: feitas.reduce((soma, feita) => soma + feita.substituidas, 0),
    aviso: avisos(
      legibilidade.resumirAjuste(legibilidade.somarAjustes(feitas.flatMap(({ ajustes }) => ajustes))),
      !novas.length &&
        feitas.some(({ deOutros }) => deOutros.size) &&
        'tudo o que se ouve aqui é dito mais alto em outro microfone: legende a trilha dele',
      // The person may have corrected them by hand.
      doEditor.length > 0 &&
        `${doEditor.length} cartela(s) de legenda feitas no editor continuam sobre a mesma fala e aparecem junto com as novas — apague umas ou outras no editor`,
    ),
  };
}

/** Takes the old captions of the clips out, and makes the new ones. */
async function refazer(projeto: Projeto, { alvos, cartelas: doArquivo }: LegendasDoArquivo) {
  const { caminho } = alvos[0]!.clipe;
  const fala = { clipes: alvos.map(({ clipe }) => clipe), palavras: palavrasNasCartelas(doArquivo) };
  const falas = await falasConhecidas([caminho, ...outrosMicrofones(projeto, fala.clipes)]);
  const { deOutros, repetidas } = linhasDosOutros(projeto, fala.clipes, falas);
  const doMicrofone = cartelasComEscritas(
    doArquivo,
    [...deOutros].map(({ de, ate }) => ({ inicio: de, fim: ate })),
  );
  // As on tracks of their own: what the editor has written between an agent's captions is none of them.
  const trilhas = projeto.trilhas.flatMap((trilha) =>
    [true, false].map((deAgente) => ({
      ...trilha,
      textos: trilha.textos.filter(({ origem }) => (origem === 'legenda') === deAgente),
    })),
  );
  const { escritas, valem, ...refeitas } = quaisSaem({ ...projeto, trilhas }, fala);
  const saem = new Map([...refeitas.saem, ...repetidas]);
  exigirCartelasSoltas(projeto, saem.keys());
  projeto._escritas = escritas;
  const comoEscritas = cartelasComEscritas(doMicrofone, valem);
  const ditas = cartelasDosClipes(comoEscritas, pedacosAoLado(alvos));
  for (const trilha of trilhasDeTexto(projeto))
    trilha.textos = trilha.textos.flatMap((cartela) => saem.get(cartela) ?? cartela);
  const [L] = tamanhoDoQuadro(projeto.formato, projeto.resolucao);
  const contador = await legibilidade.contarLinhas(doArquivo, L);
  const ajustes = [];
  const novas: Cartela[] = [];
  for (const { clipe } of alvos) {
    const suas = ditas.flatMap(({ pedaco, cartela }) => (pedaco === clipe ? cartela : []));
    // The reading rules apply to timeline seconds: a clip at double speed leaves each card half its time.
    const ajuste = await legibilidade.ajustar(encadear(suas), {
      contador,
      // Before the clip, the captions of its neighbour are read.
      limiteInicio: clipe.inicio,
      limiteFim: arredondar(fimDe(clipe), 2),
    });
    const { entrada, velocidade } = clipe;
    const origem = { origem: 'legenda', clipe: garantirId(projeto, clipe), _ouvidaEm: caminho };
    for (const cartela of ajuste.cartelas) {
      const _ouvidaAos = arredondar(entrada + (cartela.inicio - clipe.inicio) * velocidade, 2);
      novas.push(normalizarTexto({ ...cartela, ...origem, _ouvidaAos }));
    }
    ajustes.push(ajuste);
  }
  return { novas, substituidas: saem.size, deOutros, ajustes };
}

/** All that plays the file on the same tracks: a word across a cut is said by only one of its neighbours. */
function pedacosAoLado(alvos: readonly ClipeNaTrilha[]): Clipe[] {
  const caminhos = new Set(alvos.map(({ clipe }) => clipe.caminho));
  const trilhas = new Set(alvos.map(({ trilha }) => trilha));
  return [...trilhas].flatMap(({ clipes }) => clipes.filter(({ caminho }) => caminhos.has(caminho)));
}

/** The last caption of the clip before may wait over this one for the next. */
function dizNele(cartela: Cartela, clipe: Clipe): boolean {
  return falasDe(cartela).some((fala) => contem(trechoDoClipe(clipe), meioDe(fala)));
}

/** Call it before cards are removed. Answers the track that had most of them, once they are. */
export function quemPerde(projeto: Projeto): () => Trilha | undefined {
  const antes = new Map(trilhasDeTexto(projeto).map((trilha) => [trilha, trilha.textos.length]));
  const perdeu = (trilha: Trilha): number => antes.get(trilha)! - trilha.textos.length;
  return () => {
    const [trilha] = [...antes.keys()].sort((a, b) => perdeu(b) - perdeu(a));
    return trilha && perdeu(trilha) > 0 ? trilha : undefined;
  };
}

/** Onto `delas`, the track of the captions that they replace, if there were any. */
export function acrescentar(projeto: Projeto, novas: readonly Cartela[], delas?: Trilha): void {
  const escolhida = garantirTrilha(projeto, 'texto');
  const soltas = projeto.trilhas.filter(({ trancada }) => !trancada);
  const trilha = delas ?? trilhaDasLegendas(soltas, novas, escolhida);
  trilha.textos = [...trilha.textos, ...novas];
}
