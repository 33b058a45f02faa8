// Viral cuts: the engine ranks the stretches of a long talk, the person reviews them, and each one that is
// approved is saved as a vertical project.

import type { CorteViral, PedidoVirais, TrechoTocado } from '../../comum/api.ts';
import { trilhaComLegendas } from '../../comum/cartelas.ts';
import { type ComSom, microfonesDe, trechoNaTimeline } from '../../comum/clipes.ts';
import { arquivosOuvidos } from '../../comum/falas.ts';
import { RE_IMAGEM } from '../../comum/midia.ts';
import { arredondar } from '../../comum/numeros.ts';
import { arquivosPorSom } from '../../comum/ouvidos.ts';
import { cortesNoFilme, type FalaNoFilme, falaNoFilme, noFilme } from '../../comum/virais.ts';
import { volumeDoExport } from '../../comum/volume-da-rede.ts';
import { aviso, estado, estadoOcioso, recusarAcao } from '../app/aviso.ts';
import { abrirDialogo, abrirNaVez, fecharDialogo } from '../app/dialogo.ts';
import { APP, catalogo } from '../app/estado.ts';
import { acaoDe } from '../app/funcoes.ts';
import { infoDe } from '../app/midias.ts';
import { ouAvisar, pedir } from '../app/motor.ts';
import { avisarDaFalha, iniciarTarefa, seguirTarefa } from '../app/tarefas.ts';
import { enquantoOuve, falasConhecidas, lerTranscricao } from '../app/transcricoes.ts';
import { nomeLivre } from '../arquivo/conteudo.ts';
import { enviarProjeto, Recusa } from '../arquivo/disco.ts';
import { medirAoLado, sonsMedidos } from '../edicao/sons-ao-lado.ts';
import { destinoAtual } from '../exportar/pedido.ts';
import { comFigura, comNumero, T, Tf } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { dica, linha, literal } from '../kit/formulario.ts';
import { paraAsPrimeiras, trilhaDeLegendas } from '../legendas/cartelas.ts';
import { opcoesDeOrigem, opcoesIdiomaFala } from '../legendas/dialogo.ts';
import { reposicionar } from '../previa.ts';
import { cursor } from '../timeline.ts';
import { ehSoAudio } from '../trilhas/chegada.ts';
import { lerOndasDosSons, talvezCancoes } from '../trilhas/vozes-e-cancoes.ts';
import { type Alvo, clipesDoProjeto, reencontrarArquivo } from './alvo.ts';
import { projetosDosCortes } from './projeto-viral.ts';

/**
 * Offers the choices for a search, lets the person tick the cuts found and turns the ticked ones
 * into saved projects. Both the search and the saving wait on the engine, and the open film can
 * change meanwhile, so what it plays of the file is worked out anew at each step rather than kept.
 * Microphones are measured before that is asked, because the answer reads the stored measurements.
 * The ranges here are found by their position in the list, so their order is that of the options,
 * and the first is preselected.
 */
const DURACOES = [
  { minDur: 12, maxDur: 45 },
  { minDur: 20, maxDur: 60 },
  { minDur: 8, maxDur: 20 },
  { minDur: 3, maxDur: 11 },
] as const;

/**
 * Counts the letters kept of a cut's text; the ellipsis comes on top.
 */
const LETRAS_DA_FALA = 180;

/**
 * The path together with the opening it was chosen in. Both go to `reencontrarArquivo`, and an
 * empty result from it ends the work quietly.
 */
type Arquivo = Pick<Alvo, 'caminho' | 'abertura'>;

export function dialogoCortesVirais(): void {
  // After a pause cut, one talk is many clips.
  const caminhos = arquivosPorSom(APP.projeto.trilhas).filter(ehFilme);
  if (!caminhos.length) {
    recusarAcao(T('Coloque um vídeo na linha do tempo primeiro'));
    return;
  }
  // Read when the dialog opens, not when the analysis ends, so that the later check compares
  // against the film the person chose from.
  const { abertura } = APP;
  const corpo = el('div');
  // Appends its row as it is called, so the order of the calls below is the order on screen.
  const escolha = (id: string, rotulo: string, opcoes: HTMLOptionElement[]): HTMLSelectElement => {
    const lista = el('select', { id, class: 'escolha' }, ...opcoes);
    corpo.append(linha(rotulo, lista));
    return lista;
  };
  // These options have no value of their own that is read; the chosen range is looked up by
  // `selectedIndex`.
  const faixas = DURACOES.map(({ minDur, maxDur }) => new Option(`${minDur}–${maxDur} s`));
  const contagens = [3, 5, 8].map((n) => el('option', { selected: n === 5 }, n));
  const inicial = destinoInicial();
  const destinos = catalogo().destinos.map(({ id, nome }) =>
    el('option', { value: id, selected: id === inicial }, T(nome)),
  );
  const origem = escolha('vir-origem', T('Origem'), opcoesDeOrigem(caminhos));
  const idioma = escolha('vir-idioma', T('Idioma'), opcoesIdiomaFala());
  const duracao = escolha('vir-duracao', T('Duração de cada corte'), faixas);
  const quantos = escolha('vir-quantos', T('Quantos cortes'), contagens);
  const destino = escolha('vir-destino', T('Destino'), destinos);
  corpo.append(
    dica(
      T(
        'Roda no seu computador, sem custo por minuto. Cada corte aprovado vira um projeto 9:16 já legendado (modelo de legenda atual da galeria).',
      ),
    ),
  );

  const analisar = async (): Promise<void> => {
    // Relies on the origin options standing in the order of `caminhos`.
    const caminho = caminhos[origem.selectedIndex]!;
    const { minDur, maxDur } = DURACOES[duracao.selectedIndex]!;
    fecharDialogo();
    // Must come before `trechosTocados`, which knows the microphones only by what has been
    // measured.
    await medirMicrofones(caminho);
    const cortes = await procurar({
      caminho,
      idioma: idioma.value,
      minDur,
      maxDur,
      quantos: Number(quantos.value),
      trechos: trechosTocados(caminho),
    });
    const arquivo = { caminho, abertura };
    // The search may take long. If nothing was found, the person has been told already; if the
    // file is no longer there, there is nothing to review.
    if (!cortes.length || !reencontrarArquivo(arquivo).length) return;
    // The cuts are fitted to the film as it is now, with the same shortest length as in the
    // request. This may leave none even though the engine found some.
    const doFilme = cortesNoFilme(cortes, falaAgora(caminho), minDur);
    if (!doFilme.length) return nadaEncontrado();
    estado(comNumero(doFilme.length, T('cortes')), 'ok');
    await revisarCortes(doFilme, arquivo, destino.value);
  };
  abrirDialogo(T('Cortes virais'), corpo, [{ rotulo: T('Analisar'), acento: true, acao: analisar }]);
}

/** That of the open film, if it sets how loud the shorts leave: else they would be too quiet for any network. */
function destinoInicial(): string | undefined {
  const atual = destinoAtual();
  const daRede = (id: string): boolean => volumeDoExport(id, null) !== null;
  // Without a fitting destination the result is undefined and no option is marked, so the browser
  // shows the first.
  return daRede(atual) ? atual : catalogo().destinos.find(({ id }) => daRede(id))?.id;
}

/** A sound alone would become projects without a picture, which can't be exported. */
function ehFilme(caminho: string): boolean {
  return !RE_IMAGEM.test(caminho) && !ehSoAudio(caminho, infoDe(caminho));
}

/** Empty after the person has been told why there are none. */
async function procurar(pedido: PedidoVirais): Promise<CorteViral[]> {
  const texto = T('procurando os melhores trechos — isso roda no seu computador…');
  // Yields the task's outcome, or something falsy when no task was started.
  const desfecho = await enquantoOuve(pedido.caminho, texto, async () => {
    const id = await iniciarTarefa('/api/cortes-virais', pedido);
    return id && seguirTarefa(id, { intervalo: 1500 });
  });
  if (!desfecho) return [];
  // An ended task isn't yet a successful one; any end but `pronto` is reported as a failure.
  if (desfecho.fim !== 'pronto') {
    avisarDaFalha(desfecho);
    return [];
  }
  const { cortes } = desfecho.tarefa;
  // A task can succeed and still find nothing; its own notice then gives the reason.
  if (!cortes.length) nadaEncontrado(desfecho.tarefa.aviso);
  return cortes;
}

function nadaEncontrado(porque?: string): void {
  estadoOcioso();
  // With `||` an empty reason also falls back to the general sentence.
  aviso(porque || T('nenhum trecho encontrado'));
}

/** The film may be heard by microphones that were recorded beside the camera. What is measured here tells which they are. */
function medirMicrofones(caminho: string): Promise<ComSom> {
  return medirAoLado(clipesDoProjeto('video').filter(({ clipe }) => clipe.caminho === caminho));
}

/** Answers for the film as it stands now. */
function falaAgora(caminho: string): FalaNoFilme {
  return falaNoFilme(APP.projeto, caminho, microfonesDe(APP.projeto, caminho, sonsMedidos()));
}

/** What the film plays of the file, for the analysis to choose from; undefined while nobody knows how long the file is. */
function trechosTocados(caminho: string): TrechoTocado[] | undefined {
  // The open end asks for the whole file.
  const todos = falaAgora(caminho).tocados({ inicio: 0, fim: Number.POSITIVE_INFINITY });
  const trechos = todos.map(({ clipe, trecho }) => {
    // `inicio` and `fim` stay in the file's seconds, while `dura` is how long the span lasts on
    // the timeline.
    const { inicio, fim } = trechoNaTimeline(clipe, trecho);
    return { ...trecho, dura: fim - inicio };
  });
  // One span with an unknown end voids the whole list, as does an empty list; a partial one would
  // pass for everything the film plays.
  return trechos.length && trechos.every(({ fim }) => Number.isFinite(fim)) ? trechos : undefined;
}

async function revisarCortes(
  cortes: readonly CorteViral[],
  arquivo: Arquivo,
  destino: string,
): Promise<void> {
  // One box for each cut, in the same order: the index ties a box to its cut both in the rows and
  // when the approved ones are gathered.
  const marcas = cortes.map(({ texto }) =>
    el('input', { type: 'checkbox', checked: true, 'aria-label': resumir(texto) }),
  );
  const corpo = el(
    'div',
    {},
    el('ul', { class: 'revisao' }, ...cortes.map((corte, i) => linhaDoCorte(corte, marcas[i]!, arquivo))),
    dica(T('▶ espia o trecho no preview. Cada corte marcado vira um projeto 9:16 com legenda por palavra.')),
  );
  const criar = async (): Promise<void> => {
    const aprovados = cortes.filter((_, i) => marcas[i]!.checked);
    // Returns before the dialog is closed, so the person can still tick something.
    if (!aprovados.length) return aviso(T('nenhum corte marcado'));
    fecharDialogo();
    await criarProjetosDosCortes(aprovados, arquivo.caminho, destino);
  };
  await abrirNaVez(`${T('Cortes virais')} — ${cortes.length}`, corpo, [
    { rotulo: T('Criar projetos'), acento: true, acao: criar },
  ]);
}

function linhaDoCorte(corte: CorteViral, marca: HTMLInputElement, arquivo: Arquivo): HTMLElement {
  const espiar = (): void => {
    if (!reencontrarArquivo(arquivo).length) return;
    // Asked at each click, since edits move the spans. `corte.de` and `corte.ate` are seconds of
    // the file, and the cursor goes to where the first span played sounds in the film. If none is
    // played any more, nothing moves.
    const [toca] = noFilme(falaAgora(arquivo.caminho).tocados({ inicio: corte.de, fim: corte.ate }));
    if (toca) reposicionar(cursor(arredondar(toca.inicio, 3)));
  };
  return el(
    'li',
    { class: 'vir-linha' },
    marca,
    el('span', {}, el('b', {}, corte.pontos), ` ${T('pts')}`),
    el('button', { type: 'button', class: 'botao', onclick: espiar }, `▶ ${Math.round(corte.dur)}s`),
    el('p', {}, corte.motivos.map(comFigura).join(' · '), literal(resumir(corte.texto), 'q')),
  );
}

function resumir(fala: string): string {
  // A text of 180 stays whole; one of 200 becomes its first 180 and the ellipsis, 181 in all.
  return fala.length > LETRAS_DA_FALA ? `${fala.slice(0, LETRAS_DA_FALA)}…` : fala;
}

/** Each takes the next free name: the projects of an earlier run may have been edited since. */
async function criarProjetosDosCortes(
  cortes: readonly CorteViral[],
  caminho: string,
  destino: string,
): Promise<void> {
  // Without a caption track the list is empty, and the new captions take the model and font read
  // below instead of an existing look.
  const escolhida = trilhaDeLegendas();
  const legendas = (escolhida && trilhaComLegendas(APP.projeto.trilhas, escolhida)?.textos) ?? [];
  const { modelo, fonte } = paraAsPrimeiras();
  // This and the two waits below come before the projects are built: the building doesn't wait for
  // anything and uses only the sounds, transcripts and possible songs known by then.
  const comSom = await medirMicrofones(caminho);
  await Promise.all(arquivosOuvidos(APP.projeto).map(lerTranscricao));
  await lerOndasDosSons();
  // Numbers follow the approved cuts, not the reviewed ones: if the first and third of three are
  // ticked, their names end in 1 and 2.
  const projetos = projetosDosCortes(cortes, caminho, destino, {
    projeto: APP.projeto,
    estiloLegenda: modelo,
    fonteLegenda: fonte,
    legendas,
    comSom,
    falas: falasConhecidas(),
    cancoes: talvezCancoes(),
  });
  const salvos = await ouAvisar(pedir('GET /api/projetos'));
  // Without the names in use no free one can be chosen, so nothing is saved.
  if (!salvos) return;
  const ocupados = salvos.projetos.map(({ nome }) => nome);
  const falhas: string[] = [];
  // Sent one after another. A failure is noted under the project's name and the rest still go.
  for (const projeto of projetos) {
    const nome = nomeLivre(projeto.nome, ocupados);
    await enviarProjeto({ ...projeto, nome }, { versao: null }).catch((erro: unknown) =>
      falhas.push(`${nome}: ${erro instanceof Recusa ? erro.message : T('o motor não respondeu')}`),
    );
  }

  // With five projects and two failures, three were created, and the toast joins that count and
  // both failures in the tone of an error.
  const criados = projetos.length - falhas.length;
  // One toast replaces another, so the failures stand in the last one.
  const frases = criados
    ? [Tf('{n} projetos criados — veja na aba Projetos', { n: criados }), ...falhas]
    : falhas;
  aviso(frases.join(' · '), falhas.length ? 'erro' : '');
  // The action is called only if something new was saved, and may be absent.
  if (criados) acaoDe('projetos_salvos')?.();
}
