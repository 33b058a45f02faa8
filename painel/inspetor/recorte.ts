// The tab "Recorte": takes a clip's background away, by a mask that the engine makes or by a key colour.

import { LIMITES } from '../../comum/limites.ts';
import type { Chroma, Clipe, Recorte } from '../../comum/projeto.ts';
import { CHROMA_INICIAL, comCor, type ModoDeRecorte, RECORTE_PADRAO } from '../../comum/recorte.ts';
import { aviso } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { pedir, seResponder } from '../app/motor.ts';
import { iniciarTarefa } from '../app/tarefas.ts';
import { VISTAS } from '../app/vistas.ts';
import { recusarTrancada } from '../edicao/comandos.ts';
import { chave, T } from '../i18n.ts';
import { quemMuda } from '../previa.ts';
import { bloco } from './bloco.ts';
import { aoVivoEmCada, type ClipeAberto, emCadaClipe } from './edicao.ts';
import { segurarPainel } from './em-uso.ts';
import {
  barras,
  botao,
  botaoLiga,
  campo,
  faixa,
  type LinhaDeBarra,
  linhaBotoes,
  seletorDeCor,
} from './linhas.ts';
import { rodarNosClipes } from './tarefa-do-clipe.ts';

/**
 * One label for the live edits of `ajustar`, the colour picker's hold on the panel and the toggle
 * in `rodape`.
 */
const PASSO = chave('recorte');

// biome-ignore format: one line a row
const AUTOMATICOS = [
  { modo: 'pessoa', rotulo: chave('Pessoa'), dica: chave('tira o fundo atrás da pessoa, sem tela verde') },
  { modo: 'objeto', rotulo: chave('Objeto'), dica: chave('separa o assunto principal: produto, animal ou pessoa') },
] as const;

// biome-ignore format: one line a row
const DO_CHROMA = [
  { campo: 'similaridade', rotulo: chave('Alcance'), ...faixa(LIMITES.chroma.similaridade), padrao: CHROMA_INICIAL.similaridade },
  { campo: 'suavidade', rotulo: chave('Suavizar borda'), ...faixa(LIMITES.chroma.suavidade), padrao: CHROMA_INICIAL.suavidade },
] satisfies LinhaDeBarra<'similaridade' | 'suavidade'>[];

// biome-ignore format: one line a row
const DA_MASCARA = [
  { campo: 'suavizar', rotulo: chave('Suavizar borda'), ...faixa(LIMITES.recorte.suavizar), padrao: 0, casas: 1 },
  { campo: 'expandir', rotulo: chave('Expandir'), ...faixa(LIMITES.recorte.expandir), padrao: 0, casas: 0 },
] satisfies LinhaDeBarra<'suavizar' | 'expandir'>[];

/** The `_id`s of the clips whose mask is being made. A mark on the clip itself would not outlast an undo. */
const recortando = new Set<string | undefined>();

export function inspetorRecorte(aberto: ClipeAberto): HTMLElement[] {
  const secao = bloco(chave('Tirar o fundo'), ...linhasDe(aberto));
  secao.classList.add('tirar-fundo');
  return [secao];
}

/**
 * Makes the masks for the open clip and those that change with it. `recortando` is read after the
 * wait for `podeRecortar`, and nothing is awaited between that test and the marking. Of two quick
 * presses that both wait for the engine's first answer, the second therefore finds the first one's
 * marks and stops.
 */
async function recortarFundo(aberto: ClipeAberto, modo: ModoDeRecorte): Promise<void> {
  if (recusarTrancada(aberto.trilha) || !(await podeRecortar()) || recortando.has(aberto.c._id)) return;
  // Clips already being worked on are left out, so overlapping selections don't start the same
  // clip twice: with A, B and C chosen and B marked, only A and C go on and only their ids are
  // released at the end.
  const clipes = quemMuda('imagem', aberto).flatMap(({ clipe }) => (recortando.has(clipe._id) ? [] : clipe));
  const ids = clipes.map(({ _id }) => _id);
  for (const id of ids) recortando.add(id);
  await rodarNosClipes(clipes, {
    // Called once for each file, not for each clip: two clips cut from one video get the same
    // mask.
    iniciar: (caminho) => iniciarTarefa('/api/recorte', { caminho, modo }),
    intervalo: 400,
    andamento: chave('recortando o fundo…'),
    comProgresso: true,
    passo: chave('recortar fundo'),
    gravar(clipe, { mascara }) {
      // The new cut-out starts from the defaults, so adjustments of an earlier mask are not
      // carried over. The key colour has to go as well, since `linhasDe` looks at `chroma` first
      // and would go on showing its controls instead of the mask's.
      clipe.recorte = { ...RECORTE_PADRAO, modo, mascara };
      clipe.chroma = null;
    },
    feito: chave('fundo recortado — ⌘Z desfaz'),
    falhou: chave('o recorte falhou — tente de novo'),
  }).finally(() => {
    // Runs after a failure too. An id left behind would make every later press on that clip return
    // without a word.
    for (const id of ids) recortando.delete(id);
  });
}

/**
 * A key colour wins over a mask when a clip has both. A `recorte` without a `mascara` counts as
 * none, and the person is offered the choices again.
 */
function linhasDe(aberto: ClipeAberto): HTMLElement[] {
  const { chroma, recorte } = aberto.c;
  if (chroma) return doChroma(aberto, chroma);
  return recorte?.mascara ? daMascara(aberto, recorte) : [escolhas(aberto)];
}

function escolhas(aberto: ClipeAberto): HTMLElement {
  const porCor = () =>
    emCadaClipe(aberto, 'imagem', chave('chroma'), (clipe) => {
      // Each clip gets its own copy, because `ajustar` and the toggle write into the object in
      // place. A shared one would change every clip at once, and the defaults with them.
      clipe.chroma = { ...CHROMA_INICIAL };
    });
  // Only a definite false hides the automatic buttons. While the answer is still undefined they
  // are shown, and the first press on one of them asks the engine.
  const automaticos = APP.recorteDisponivel === false ? [] : AUTOMATICOS;
  const fila = linhaBotoes(
    ...automaticos.map(({ modo, rotulo, dica }) =>
      botao(rotulo, () => void recortarFundo(aberto, modo), { dica }),
    ),
    botao(chave('Cor'), porCor, { dica: chave('tela verde ou azul: a cor some e o resto fica') }),
  );
  fila.role = 'group';
  return campo(chave('Recorte'), fila);
}

/**
 * A `despill` that isn't stored counts as on: only an explicit false shows the toggle off.
 */
function doChroma(aberto: ClipeAberto, chroma: Chroma): HTMLElement[] {
  // Each colour that the picker passes on its way begins from the same reach.
  const antes = { ...chroma };
  const cor = seletorDeCor(chroma.cor || CHROMA_INICIAL.cor, (cor) =>
    ajustar(aberto, 'chroma', comCor(antes, cor)),
  );
  return [
    campo(chave('Recorte'), segurarPainel(cor, PASSO)),
    ...barras(DO_CHROMA, {
      atuais: chroma,
      mudar: (nome, valor) => ajustar(aberto, 'chroma', { [nome]: valor }),
    }),
    rodape(aberto, chave('Tirar reflexo'), chroma.despill !== false, (clipe, ligado) => {
      if (clipe.chroma) clipe.chroma.despill = ligado;
    }),
  ];
}

function daMascara(aberto: ClipeAberto, recorte: Recorte): HTMLElement[] {
  // `expandir` is kept whole, so 2.6 from the bar is stored as 3, while `suavizar` keeps its
  // fraction.
  const mudar = (nome: 'suavizar' | 'expandir', valor: number): boolean =>
    ajustar(aberto, 'recorte', { [nome]: nome === 'expandir' ? Math.round(valor) : valor });
  return [
    ...barras(DA_MASCARA, { atuais: recorte, mudar }),
    rodape(aberto, chave('Inverter'), recorte.inverter, (clipe, ligado) => {
      if (clipe.recorte) clipe.recorte.inverter = ligado;
    }),
  ];
}

/** Of the clips that change together, those that are cut out in this way. */
function ajustar<Qual extends 'chroma' | 'recorte'>(
  aberto: ClipeAberto,
  qual: Qual,
  campos: Partial<NonNullable<Clipe[Qual]>>,
): boolean {
  return aoVivoEmCada(aberto, 'imagem', { rotulo: PASSO, grupo: `recorte:${aberto.c._id}` }, (clipe) => {
    // Only the given fields are overwritten. Moving `similaridade` on two clips leaves each with
    // its own colour and `suavidade`, and a clip without this kind of cut-out doesn't gain one.
    if (clipe[qual]) Object.assign(clipe[qual], campos);
  });
}

/** The one toggle that each kind of cut-out has, and the button that takes the cut-out off. */
function rodape(
  aberto: ClipeAberto,
  rotulo: string,
  ligado: boolean,
  ligar: (clipe: Clipe, ligado: boolean) => void,
): HTMLElement {
  const tirar = (): void => {
    const tirou = emCadaClipe(aberto, 'imagem', chave('tirar recorte'), (clipe) => {
      // Both kinds are cleared, whichever the panel shows. With only `chroma` removed, a mask
      // stored beneath it would come back into view.
      clipe.recorte = clipe.chroma = null;
    });
    if (tirou) aviso(T('recorte tirado — ⌘Z desfaz'));
  };
  return linhaBotoes(
    botaoLiga(rotulo, ligado, (novo) => emCadaClipe(aberto, 'imagem', PASSO, (clipe) => ligar(clipe, novo))),
    botao(chave('Tirar recorte'), tirar),
  );
}

/** The engine is asked once. Where it can't make masks, the person is told why and the buttons go. */
async function podeRecortar(): Promise<boolean> {
  // Undefined means not asked yet. The answer stays in `APP`, where later presses and `escolhas`
  // read it.
  if (APP.recorteDisponivel === undefined) {
    const resposta = await seResponder(pedir('GET /api/recorte/disponivel'));
    APP.recorteDisponivel = resposta?.disponivel ?? false;
    APP.recorteMotivo = resposta?.motivo ?? '';
  }
  if (APP.recorteDisponivel) return true;
  // The repaint lets `escolhas` see the false flag and drop the automatic buttons; "Cor" stays, as
  // it needs no mask from the engine.
  VISTAS.pintarInspetor();
  aviso(APP.recorteMotivo || T('o recorte automático não existe nesta máquina — use Cor'), 'erro');
  return false;
}
