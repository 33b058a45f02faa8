// What the editor does when the timeline reports. A gesture has changed the project already and the gesture
// watcher records it, so most of these only add what follows from the change, and redraw.

import { passarDucking } from '../../comum/ducking.ts';
import type { Cartela, Clipe, Trilha } from '../../comum/projeto.ts';
import { aviso } from '../app/aviso.ts';
import { APP, type Selecao } from '../app/estado.ts';
import { mudar } from '../app/historico.ts';
import { itensDe, trilhaPorId } from '../app/projeto.ts';
import { selecionados, selecionar } from '../app/selecao.ts';
import { redesenhar } from '../app/vistas.ts';
import { abrirMenuCtx } from '../controles/menu.ts';
import { cortarClipeEm, recusarTrancada } from '../edicao/comandos.ts';
import { ajustarTodosCrossfades } from '../edicao/crossfades.ts';
import { menuDaTimeline } from '../edicao/menu.ts';
import { elemento } from '../elementos.ts';
import { chave, T } from '../i18n.ts';
import { QIMERSIVO } from '../imersivo.ts';
import { abaParaSelecao, abrirListaDeLegendas } from '../inspetor/abas.ts';
import { acompanharAgulha, pintarInspetor } from '../inspetor.ts';
import { alvoEm } from '../kit/el.ts';
import { espiar, irPara, reposicionar } from '../previa.ts';
import type { Juntos } from '../timeline/arrastos/juntos.ts';
import { lugarDe } from '../timeline/escolha.ts';
import type { ContextoDoMenu, Destino } from '../timeline/estado.ts';
import { ligar, ordenar, TL } from '../timeline.ts';
import { pintarCabecasTrilha } from '../trilhas/cabecas.ts';
import { avisarSeEscondeu } from '../trilhas/escondido.ts';
import { adicionarTrilhaSilenciosa } from '../trilhas/novas.ts';
import { medirAntesDeAparar, seguirAparo, seguirRampa } from './seguir-aparo.ts';

type Item = Clipe | Cartela;

/** The reasons that the timeline gives for a change of a clip's ramp, and so of its length. */
const DE_RAMPA = ['rampa de velocidade', 'remover nó de velocidade'];

export function ligarTimeline(): void {
  ligar(elemento('tl-canvas'));
  TL.rotuloVao = T('pausa');
  TL.aoMudar = editado;
  // Narrows the report to the three fields of a `Selecao`; a null, for nothing selected, passes
  // through the `&&` untouched.
  TL.aoSelecionar = (selecao) =>
    selecionado(selecao && { trilha: selecao.trilha, tipo: selecao.tipo, indice: selecao.indice });
  // Replaces only the list and leaves `APP.selecao` as it is, so the right-hand tab doesn't change
  // as it does in `selecionado`.
  TL.aoSelecionarVarios = (lista) => {
    selecionar(APP.selecao, lista);
    acompanharAgulha();
  };
  TL.aoAbrir = (alvo) => {
    selecionado(lugarDe(alvo));
    redesenhar();
    if (alvo.tipo === 'texto') QIMERSIVO.escreverNaCartela();
  };
  TL.aoAbrirLegendas = ({ id }) => {
    APP.trilhaDasLegendas = id;
    abrirListaDeLegendas();
  };
  TL.aoMoverCursor = reposicionar;
  TL.aoMudarAltura = pintarCabecasTrilha;
  TL.aoTerminarAltura = () => mudar(chave('altura da trilha'));
  TL.aoRecusar = (mensagem) => aviso(T(mensagem));
  TL.aoEspiar = espiar;
  TL.aoLaminar = ({ trilha, item }, t) => cortarClipeEm(trilha, item, t);
  TL.aoComecarAparar = medirAntesDeAparar;
  // The other clips must follow first: `editado` then fits the crossfades to where everything has
  // ended up. `seguirAparo` works from what `medirAntesDeAparar` measured at the start of the
  // trim.
  TL.aoAparar = (trilha, _clipe, _lado, parceiras) => {
    seguirAparo(trilha, parceiras);
    editado(chave('aparar'));
  };
  TL.aoSoltarEmTrilha = soltoEmTrilha;
  TL.aoMexerEnvelope = () => irPara(TL.cursor);
  TL.aoMenu = abrirMenu;
  elemento('tl-cabecas').addEventListener('contextmenu', menuDasCabecas);
}

/**
 * Reasons are compared as untranslated text, so a translated one would miss its case. 'remover nó
 * de velocidade' runs `seguirRampa`, then the crossfades, then `mudar`; 'mover' skips the first
 * and ends with the warning about hidden clips; a reason outside these cases goes straight to
 * `mudar`.
 */
function editado(motivo: string): void {
  const deRampa = DE_RAMPA.includes(motivo);
  if (deRampa) seguirRampa();
  if (deRampa || motivo === 'mover' || motivo === 'aparar') ajustarTodosCrossfades();
  mudar(motivo);
  if (motivo === 'mover') avisarSeEscondeu(selecionados());
}

function selecionado(selecao: Selecao | null): void {
  // Whoever works in the caption list or sets up the export may move the needle.
  if (!selecao && !APP.selecao) return;
  selecionar(selecao, APP.selecaoMultipla);
  APP.abaDir = abaParaSelecao(selecao);
  pintarInspetor();
}

function abrirMenu(contexto: ContextoDoMenu): void {
  abrirMenuCtx(contexto.x, contexto.y, menuDaTimeline(contexto));
}

/** Below the last header the menu has no track. */
function menuDasCabecas(e: MouseEvent): void {
  e.preventDefault();
  const id = alvoEm(e, '.cabeca')?.getAttribute('data-trilha');
  const trilha = (id && trilhaPorId(id)) || null;
  // An index of -1 stands for no item, since 0 is a valid place in a track.
  const semItem = { item: null, indice: -1, ponto: null };
  // A header has no position in time, so the menu gets the needle's.
  abrirMenu({ x: e.clientX, y: e.clientY, trilha, tipo: 'trilha', tempo: TL.cursor, ...semItem });
}

/**
 * A refused drop is handed back through `devolver` before anything is recorded. An accepted one
 * runs wholly inside a single `mudar`, so the new track, the transfer, the ducking and the
 * crossfades belong to one change.
 */
function soltoEmTrilha(
  item: Item,
  origem: Trilha,
  destino: Destino,
  tipo: Selecao['tipo'],
  { devolver, assentar }: Pick<Juntos, 'devolver' | 'assentar'>,
): void {
  // A new track needs no test, as it is created below with the type of the origin.
  if (!destino.nova && recusarDestino(destino.trilha, origem)) {
    devolver();
    return;
  }
  mudar(chave('mover entre trilhas'), () => {
    assentar();
    const alvo = destino.nova
      ? adicionarTrilhaSilenciosa(origem.tipo, destino.onde === 'acima' ? 0 : undefined)
      : destino.trilha;
    // Both calls must give the tracks' own arrays, because `transferir` changes them in place.
    transferir(item, itensDe(origem, tipo), itensDe(alvo, tipo));
    passarDucking(APP.projeto, origem, item);
    selecionar(null);
    // The item was appended at the end whatever its time, so the order is restored before the
    // crossfades are worked out.
    ordenar(alvo);
    ajustarTodosCrossfades();
    // Found by identity; a caption or title isn't among `clipes`, so it raises no warning.
    const clipe = alvo.clipes.find((um) => um === item);
    if (clipe) avisarSeEscondeu([{ clipe, trilha: alvo }]);
  });
}

/** A track takes only what comes from a track of its own type. */
function recusarDestino(alvo: Trilha, { tipo }: Trilha): boolean {
  // A locked track ends it here, so a type that differs as well gives no second message. Otherwise
  // an audio clip dropped on a video track called V1 gives "V1 não recebe audio".
  if (recusarTrancada(alvo)) return true;
  if (alvo.tipo !== tipo) aviso(`${alvo.nome} não recebe ${tipo}`);
  return alvo.tipo !== tipo;
}

function transferir(item: Item, de: Item[], para: Item[]): void {
  const indice = de.indexOf(item);
  // Without the test, an item missing from `de` would give -1, and `splice(-1, 1)` would move the
  // last item instead.
  if (indice >= 0) para.push(...de.splice(indice, 1));
}
