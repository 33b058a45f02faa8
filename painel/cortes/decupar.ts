// "Decupar pela fala": the engine listens to a clip and proposes what could go, and the person unticks what
// should stay. The project changes only when the plan is approved.

import type {
  Decupagem,
  ItemDoPlano,
  ParteUsada,
  TrechoBloqueado,
  TrechoDoPlano,
  TrechosQueFicam,
} from '../../comum/api.ts';
import { falaSem } from '../../comum/cartelas.ts';
import { type ClipeNaTrilha, pedacosDaTomada } from '../../comum/clipes.ts';
import { dentroDe, MENOR_GANHO, segundosFora, valeCortar } from '../../comum/pausas.ts';
import { fimNoArquivo, type Trecho } from '../../comum/projeto.ts';
import { aviso, estado } from '../app/aviso.ts';
import { abrirDialogo, aVista, fecharDialogo } from '../app/dialogo.ts';
import { APP } from '../app/estado.ts';
import { pedir, seResponder } from '../app/motor.ts';
import { clipePorId } from '../app/projeto.ts';
import { iniciarTarefa } from '../app/tarefas.ts';
import { lerTranscricao } from '../app/transcricoes.ts';
import { medirAoLado, somAoLado } from '../edicao/sons-ao-lado.ts';
import { aplicarTrechosAosClipes } from '../edicao/trechos.ts';
import { chave, comNumero, T, Tf } from '../i18n.ts';
import { classes, el, type Filho } from '../kit/el.ts';
import { mmss } from '../kit/formatar.ts';
import { acoes, botao, dica, literal } from '../kit/formulario.ts';
import { ouvidosCom } from '../trilhas/vozes-e-cancoes.ts';
import { type Alvo, alvoDoCorte, paraEditar, parteUsada } from './alvo.ts';
import { type Andamento, BARRA, criarAndamento } from './andamento.ts';

/** A false start ends this many seconds before the sentence begins again. */
const ANTES_DO_RECOMECO = 0.03;

/**
 * Keyed by every kind of item, so a new kind does not compile until it has an entry here. The
 * labels are stored as keys and pass through T only when a row is drawn.
 */
const DEC_TIPOS: Record<ItemDoPlano['tipo'], { selo: string; descrever: (item: ItemDoPlano) => string }> = {
  pausa: {
    selo: chave('pausa'),
    descrever: ({ duracao }) => Tf('pausa de {n} s', { n: duracao.toFixed(1) }),
  },
  'falso-comeco': {
    selo: chave('recomeço'),
    // The item ends just before the repeated sentence, so the margin is added back to show where
    // that begins: an end at 12.47 s reads as 12.5.
    descrever: ({ ate }) =>
      Tf('a frase recomeça em {n} s — fica a versão completa', { n: (ate + ANTES_DO_RECOMECO).toFixed(1) }),
  },
  muleta: { selo: chave('som sem palavra'), descrever: () => T('som sem palavra') },
};

export function dialogoDecupar(): void {
  // No kind of track is given, so without a selection the fallback may come from any of them. On
  // null the person has already been told why.
  const alvo = alvoDoCorte(T('Sem clipes'));
  if (!alvo) return;
  const andamento = criarAndamento();
  const apresentacao = T(
    'O Quobrin ouve a fala e mostra tudo o que sairia — pausas, recomeços e sons sem palavra — antes de cortar. Você aprova item por item.',
  );
  const corpo = el('div', {}, el('p', { class: 'dlg-texto' }, apresentacao), andamento.area);
  abrirDialogo(T('Decupar pela fala'), corpo);
  // Not awaited: the dialog is already open, and the listening fills it in later.
  void ouvir(alvo, andamento, corpo);
}

async function ouvir(alvo: Alvo, andamento: Andamento, corpo: HTMLElement): Promise<void> {
  const etapa = T('Ouvindo a fala…');
  andamento.mostrar(etapa, BARRA.comeco);
  const filme = await ouvidosCom(alvo.caminho);
  // Looked up after the wait, as the clip may have gone meanwhile. The take is then empty, and the
  // request falls back on the range remembered in `alvo`.
  const lugar = clipePorId(alvo.id);
  const tomada = lugar ? tomadaDe(lugar) : [];
  const outros: Trecho[] = [];
  for (const pedaco of tomada) outros.push(...(await somAoLado(pedaco)));
  const partes = tomada.map(({ clipe }) => parteUsada(clipe));
  const id = await iniciarTarefa('/api/decupar', {
    ...parteUsada(alvo),
    ...pontas(partes),
    partes,
    filme,
    outros,
  });
  // The task did not start. The dialog is closed only if it is still this one, since another may
  // have been opened during the wait.
  if (!id && aVista(corpo)) fecharDialogo();
  // Null here needs no message: either the progress area shows the failure, or the dialog is gone.
  const decupagem = id && (await andamento.seguir(id, etapa));
  if (!decupagem) return;
  if (decupagem.plano.itens.length) corpo.append(revisao(decupagem, alvo, partes));
  else
    corpo.append(
      el('p', {}, T('Nada para cortar nesta fala — ela já está limpa.')),
      acoes(botao(T('Fechar'), fecharDialogo)),
    );
}

/** Cuts have left a take in pieces, and a false start goes on over them. */
function tomadaDe({ trilha, clipe }: ClipeNaTrilha): ClipeNaTrilha[] {
  return pedacosDaTomada(trilha, clipe).map((um) => ({ trilha, clipe: um }));
}

/**
 * Relies on the pieces being in the order of the file: the start comes from the first and the end
 * from the last.
 */
function pontas(partes: readonly ParteUsada[]): ParteUsada {
  return partes.length ? { de: partes[0]?.de, ate: partes.at(-1)?.ate } : {};
}

/**
 * Builds the review. The boxes hold the whole state: each count sends the ids of the ticked ones
 * to the engine, which answers with the stretches that stay. Nothing touches the project before
 * `aprovar`.
 */
function revisao({ plano, duracao, de, ate }: Decupagem, alvo: Alvo, partes: ParteUsada[]): HTMLElement {
  const marcas = plano.itens.map(({ id }) => el('input', { type: 'checkbox', checked: true, value: id }));
  const aprovados = (): string[] => marcas.filter(({ checked }) => checked).map(({ value }) => value);
  const contar = (): Promise<TrechosQueFicam | null> =>
    seResponder(
      pedir('POST /api/decupar/trechos', { plano, aprovados: aprovados(), duracao, de, ate, partes }),
    );

  // Numbers the requests, so that a slow answer cannot overwrite a newer one. After two quick
  // ticks the first answer carries 1, finds 2 here and is dropped.
  let contagens = 0;
  const resumir = async (): Promise<void> => {
    const esta = ++contagens;
    const conta = await contar();
    if (!conta || esta !== contagens) return;
    // With 60 s before and 12.5 s removed the line reads 60.0 s → 47.5 s (−12.5 s). The floor at
    // zero keeps a negative length from being shown.
    const [antes, depois, fora] = [plano.antes, Math.max(0, plano.antes - conta.removido), conta.removido];
    resumo.textContent = `${antes.toFixed(1)} s → ${depois.toFixed(1)} s (−${fora.toFixed(1)} s)`;
    // The button is off when nothing is ticked, and also when the ticked items together gain too
    // little to be worth a cut.
    cortar.disabled = !aprovados().length || fora < MENOR_GANHO;
  };
  const aprovar = async (): Promise<void> => {
    // Counts again instead of reusing the summary, whose last answer may still be on its way.
    const conta = await contar();
    // The person has cancelled meanwhile, or this is the second half of a double click.
    if (!aVista(area)) return;
    // The dialog stays open with its ticks, so the person can try again.
    if (!conta) return aviso(T('o motor não respondeu'), 'erro');
    fecharDialogo();
    const ids = aprovados();
    await aplicar(
      conta,
      plano.itens.filter(({ id }) => ids.includes(id)),
      alvo,
    );
  };

  const resumo = el('output', { id: 'dec-resumo', class: 'mono' });
  const cortar = botao(T('Aprovar e cortar'), aprovar, { id: 'dec-cortar', acento: true });
  // `marcas` was mapped from the same items in the same order, so each index has its box.
  const itens = plano.itens.map((item, i) => linhaDoItem(item, marcas[i]!));
  const area = el(
    'div',
    {},
    el('div', { class: 'dec-topo' }, el('h3', {}, T('Parada 1 — plano de cortes')), resumo),
    el('ul', { id: 'dec-lista', class: 'revisao', onchange: resumir }, ...itens),
    ...protegidos(plano.bloqueados),
    dica(T('Nenhuma palavra se perde: um recomeço só sai quando a frase seguinte o diz de novo inteiro.')),
    acoes(cortar, botao(T('Cancelar'), fecharDialogo)),
    dica(T('Nada é apagado do disco: o clipe vira vários trechos e ⌘Z desfaz.')),
  );
  // Fills the first summary, with everything ticked. Later ones come from the list's change
  // handler, which the boxes' events bubble up to.
  void resumir();
  return area;
}

/**
 * The box sits inside the label, so a click anywhere on the row toggles it.
 */
function linhaDoItem(item: ItemDoPlano, marca: HTMLInputElement): HTMLElement {
  const { selo, descrever } = DEC_TIPOS[item.tipo];
  const descricao = el('p', {}, descrever(item), item.evidencia && literal(item.evidencia, 'q'));
  return el('li', {}, el('label', { class: 'dec-linha' }, marca, ...quandoEOQue(item, T(selo)), descricao));
}

/**
 * Stretches that the plan leaves alone because of words in them. Their rows have a plain element
 * where the others have a box, so they cannot be ticked. Without any, the heading goes too.
 */
function protegidos(bloqueados: readonly TrechoBloqueado[]): Filho[] {
  if (!bloqueados.length) return [];
  const linhas = bloqueados.map((trecho) => {
    const citacao = trecho.evidencia ? [literal(trecho.evidencia, 'q'), ' — '] : [];
    const palavras = trecho.protegidos.map(({ palavra, motivo }) => `"${palavra}" (${T(motivo)})`);
    const descricao = el('p', {}, ...citacao, `${T('contém')} `, literal(palavras.join(', ')));
    return el(
      'li',
      { class: 'dec-linha fica' },
      el('i'),
      ...quandoEOQue(trecho, T('fica'), 'uso'),
      descricao,
    );
  });
  return [el('h3', {}, T('Fica de fora, por proteção')), el('ul', { class: 'revisao' }, ...linhas)];
}

function quandoEOQue({ de, ate }: TrechoDoPlano, selo: string, aspecto?: string): HTMLElement[] {
  return [
    el('span', { class: 'mono' }, `${mmss(de)}–${mmss(ate)}`),
    el('span', { class: classes('selo', aspecto) }, selo),
  ];
}

async function aplicar(conta: TrechosQueFicam, itens: readonly ItemDoPlano[], alvo: Alvo): Promise<void> {
  // Has to finish before the transcript is read from APP below. If there is still none, the words
  // are passed on as undefined.
  await lerTranscricao(alvo.caminho);
  const lugar = await paraEditar(alvo);
  if (!lugar) return;
  const fala = falaSem(itens, APP.transcricoes[alvo.caminho]?.palavras);
  // Worked out again from the project as it stands, not from the parts that were sent when the
  // listening began.
  const tomada = tomadaDe(lugar);
  const comSom = await medirAoLado(tomada);
  if (!valeCortar(conta)) return aviso(T('Nada foi cortado'));
  aplicarTrechosAosClipes(
    tomada.flatMap(({ clipe }) => {
      // The stretches cover the whole take in seconds of the file, so each piece receives its own
      // share. If 4–8 and 12–20 stay, a piece at 4–10 keeps 4–8 and one at 10–20 keeps 12–20. A
      // piece that would lose next to nothing is left out of the edit and stays whole.
      const [de, ate] = [clipe.entrada, fimNoArquivo(clipe)];
      const trechos = dentroDe(conta.trechos, de, ate);
      return segundosFora(trechos, ate - de) < MENOR_GANHO ? [] : { clipe, trechos, fala };
    }),
    comSom,
  );
  estado(`${comNumero(conta.trechos.length, T('trechos'))} · ${conta.removido}s ${T('removido')}`, 'ok');
  aviso(Tf('{n}s fora — ⌘Z desfaz', { n: conta.removido }));
}
