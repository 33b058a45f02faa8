// Paints the text screen: the list of clips, the chosen clip's transcript, and the figures of its cut.

import type { ClipeNaTrilha } from '../../comum/clipes.ts';
import { especiePorDuracao } from '../../comum/cortes.ts';
import { primeiroOuvido, quemSoa } from '../../comum/ouvidos.ts';
import { ultimoAte } from '../../comum/por-segundo.ts';
import { duracaoNaTimeline, fimNoArquivo } from '../../comum/projeto.ts';
import { APP } from '../app/estado.ts';
import { clipePorId, nomeDaTrilha } from '../app/projeto.ts';
import { lendoTranscricao, lerTranscricao } from '../app/transcricoes.ts';
import { importarPeloBotao } from '../biblioteca/importar.ts';
import { medirAoLado, sonsMedidos } from '../edicao/sons-ao-lado.ts';
import { elemento } from '../elementos.ts';
import { comNumero, T } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { mmss, nomeDoArquivo } from '../kit/formatar.ts';
import { quandoSolta, repintar } from '../kit/repintar.ts';
import { talvezCancoes } from '../trilhas/vozes-e-cancoes.ts';
import { pintarLadoTexto, segundos } from './aplicar.ts';
import { type ResumoDoCorte, resumoDoCorte } from './corte.ts';
import { clipesComAudio, escolher, type FalaAberta, falasDoCorte, lugaresDasFalas, TX } from './estado.ts';
import { pintarPalavras } from './palavras.ts';

/**
 * What a row shows must be in here, because pintarClipes compares these values to decide whether
 * to rebuild. The choice and the count of struck words are left out on purpose: they change often,
 * and marcarLinhas writes them onto the existing rows.
 */
type Linha = { id: string | undefined; icone: string; cor: string; nome: string; detalhe: string };

const LINHAS_POR_LOTE = 50;

/** The rows of the list as JSON. A cut talk has a thousand, which a strike must not rebuild. */
let listaPintada = '';

/** Runs after every edit and every change of project or language; does nothing while another screen is shown. */
export function pintarTelaTexto(): void {
  if (APP.modo !== 'texto') return;
  const falas = falasDoCorte();
  const clipes = clipesComAudio();
  const primeiro = TX.escolhido ? undefined : primeiroQueFala(clipes);
  // Nothing is chosen yet, so a clip is chosen first. escolherClipeTexto calls this function again
  // after choosing, so painting here too would be double work.
  if (primeiro) {
    void escolherClipeTexto(primeiro);
    return;
  }
  // The marks come second: new rows are built without the chosen look and with an empty count.
  quandoSolta(elemento('tx-clipes'), () => {
    pintarClipes(clipes);
    marcarLinhas(falas);
  });
  pintarFala(falas);
}

/**
 * Null clears the field, an empty result shows the word for nothing, and three matches show 3.
 */
export function pintarAchados(): void {
  elemento('tx-achados').textContent = TX.achados ? String(TX.achados.length || T('nada')) : '';
}

/** Under silent photos, the song may lie above the narration. */
function primeiroQueFala(clipes: readonly ClipeNaTrilha[]): ClipeNaTrilha | undefined {
  const primeiro = primeiroOuvido(clipes, APP.projeto.trilhas);
  const cancoes = talvezCancoes();
  if (!primeiro || !cancoes.has(primeiro.clipe)) return primeiro;
  const soa = quemSoa(APP.projeto.trilhas);
  // Looks for a clip that sounds, is not taken for a song and is not as short as an effect. If
  // there is none, the first clip heard is used after all.
  const fala = ({ clipe }: ClipeNaTrilha): boolean =>
    soa(clipe) && !cancoes.has(clipe) && especiePorDuracao(clipe, duracaoNaTimeline(clipe)) !== 'efeito';
  return clipes.find(fala) ?? primeiro;
}

async function escolherClipeTexto(alvo: ClipeNaTrilha): Promise<void> {
  escolher(alvo);
  const { caminho } = alvo.clipe;
  if (!APP.transcricoes[caminho]) {
    // The reading starts before the paint, so that lendoTranscricao can already report it and the
    // pane does not claim that the clip has no transcript.
    const leitura = lerTranscricao(caminho);
    pintarTelaTexto();
    await leitura;
  }
  pintarTelaTexto();
  // Measuring may bring nothing new, so the screen is painted again only if the number of measured
  // sounds grew. The repaint reads the current choice, which may have changed during the wait.
  const medidos = sonsMedidos().size;
  await medirAoLado(lugaresDasFalas());
  if (sonsMedidos().size > medidos) pintarTelaTexto();
}

function pintarClipes(clipes: readonly ClipeNaTrilha[]): void {
  const lista = elemento('tx-clipes');
  const linhas = clipes.map(
    ({ trilha, clipe }): Linha => ({
      id: clipe._id,
      icone: trilha.tipo === 'audio' ? '♪' : '▣',
      cor: trilha.cor,
      nome: nomeDoArquivo(clipe.caminho),
      detalhe: `${mmss(clipe.inicio)} · ${nomeDaTrilha(trilha)}`,
    }),
  );
  const texto = JSON.stringify(linhas);
  if (!linhas.length) repintar(lista, convite());
  else if (texto !== listaPintada) repintar(lista, ...emLotes(linhas, lista.children));
  // Stored for the empty list as well, so that the next clips differ from it and replace the
  // invitation.
  listaPintada = texto;
}

/** The chosen clip, and how many struck words each one says. */
function marcarLinhas(falas: readonly FalaAberta[]): void {
  const riscadas = new Map(falas.flatMap(contarRiscadas));
  for (const linha of elemento('tx-clipes').querySelectorAll<HTMLElement>('.item')) {
    linha.classList.toggle('sel', linha.dataset.id === TX.escolhido?.clipe._id);
    const quantas = riscadas.get(linha.dataset.id);
    linha.querySelector('.riscadas')!.textContent = quantas ? ` · ${comNumero(quantas, T('riscadas'))}` : '';
  }
}

function contarRiscadas({
  clipes,
  palavras,
  mantidas,
}: FalaAberta): [id: string | undefined, quantas: number][] {
  // Struck words are counted by their middles, which must be in ascending order. With middles at
  // 1, 2.5 and 4, a clip that plays seconds 2 to 5 of the file gets 2: the position reached at 5
  // less the one reached at 2. This avoids going through all words for each clip.
  const meios = palavras.flatMap(({ de, ate }, i) => (mantidas[i] ? [] : (de + ate) / 2));
  const ate = (t: number): number => ultimoAte(meios, t, (meio) => meio);
  return clipes.map((clipe) => [clipe._id, ate(fimNoArquivo(clipe)) - ate(clipe.entrada)]);
}

/**
 * A batch gets its rows when it comes near the view: building a thousand rows would take longer than the cut
 * that made the clips. A batch that had rows before gets them at once, so that the scroll and the focus stay.
 */
function emLotes(linhas: readonly Linha[], antigos: HTMLCollection): HTMLElement[] {
  // 120 rows make three batches, of 50, 50 and 20. The first is filled at once, so the list does
  // not open blank.
  return Array.from({ length: Math.ceil(linhas.length / LINHAS_POR_LOTE) }, (_, i) => {
    const lote = el('div', { class: 'tx-lote' });
    const preencher = (): void =>
      lote.append(...linhas.slice(i * LINHAS_POR_LOTE, (i + 1) * LINHAS_POR_LOTE).map(linhaDoClipe));
    if (i === 0 || antigos[i]?.hasChildNodes()) preencher();
    else
      aoChegarPerto(lote, () => {
        preencher();
        // Rows that arrive late missed the last marking. The speeches are fetched anew, since
        // words may have been struck since the batch was made.
        marcarLinhas(falasDoCorte());
      });
    return lote;
  });
}

function aoChegarPerto(lote: HTMLElement, acao: () => void): void {
  // The margin widens the view by one list height above and below, so rows are ready before they
  // scroll in. Observing also reports batches that are still far away, hence the check;
  // disconnecting first makes the action run only once.
  const vigia = new IntersectionObserver(
    (vistos) => {
      if (!vistos.some(({ isIntersecting }) => isIntersecting)) return;
      vigia.disconnect();
      acao();
    },
    { root: elemento('tx-clipes'), rootMargin: '100% 0px' },
  );
  vigia.observe(lote);
}

function convite(): HTMLElement {
  return el(
    'div',
    { class: 'vazio' },
    el('h3', {}, T('Edite o vídeo apagando palavras')),
    el('p', {}, T('O Quobrin escreve o que foi falado; apague uma palavra e o trecho sai do vídeo.')),
    el('button', { class: 'botao acento', onclick: importarPeloBotao }, T('Escolher um vídeo')),
  );
}

function linhaDoClipe({ id, icone, cor, nome, detalhe }: Linha): HTMLElement {
  const marca = el('span', { class: 'mini', 'aria-hidden': true }, icone);
  marca.style.color = cor;
  // The clip is looked up at the click, not kept from the painting, because a row stays in place
  // through edits that leave its texts unchanged. If the clip is gone, nothing happens.
  const onclick = (): void => {
    const alvo = clipePorId(id);
    if (alvo) void escolherClipeTexto(alvo);
  };
  // The empty element at the end is required: marcarLinhas writes the count into it without
  // checking that it exists.
  return el(
    'button',
    { class: 'item', 'data-id': id, translate: 'no', onclick },
    marca,
    el('span', { class: 'nome' }, nome),
    el('span', { class: 'det' }, detalhe, el('b', { class: 'riscadas' })),
  );
}

function pintarFala(falas: readonly FalaAberta[]): void {
  const fala = falas.find(({ clipe }) => clipe === TX.escolhido?.clipe);
  const caminho = TX.escolhido?.clipe.caminho;
  // True only with a clip chosen, no open speech and no reading under way. During a reading the
  // pane stays blank.
  const semFala = !fala && caminho !== undefined && !lendoTranscricao(caminho);
  elemento('tx-nome').textContent = caminho === undefined ? '—' : nomeDoArquivo(caminho);
  if (fala) pintarPalavras();
  else elemento('tx-fala').replaceChildren(semFala ? avisoSemFala(caminho) : '');
  const resumo = fala && resumoDoCorte([fala]);
  const falta = semFala && !APP.transcricoes[caminho] ? T('sem transcrição ainda') : '';
  elemento('tx-resumo').textContent = resumo ? linhaDoResumo(resumo) : falta;
  pintarAchados();
  // The side panel gets the figures of the whole cut when several speeches are open, while the
  // line above has those of the chosen one. Without a speech in the chosen clip it gets undefined.
  pintarLadoTexto(resumo && falas.length > 1 ? resumoDoCorte(falas) : resumo);
}

function avisoSemFala(caminho: string): HTMLElement {
  const explicacao = [
    el('h3', {}, T('Este clipe ainda não foi transcrito.')),
    el('p', {}, T('Clique em Transcrever — roda no seu Mac, sem nuvem.')),
    el(
      'p',
      {},
      T('Depois é só riscar as palavras que não entram: o trecho de vídeo correspondente sai do corte.'),
    ),
  ];
  const ouvido = APP.transcricoes[caminho] !== undefined;
  return el(
    'div',
    { class: 'vazio' },
    ...(ouvido ? [el('h3', {}, T('Não ouvi fala neste clipe'))] : explicacao),
  );
}

function linhaDoResumo({ n, soma, original }: ResumoDoCorte): string {
  // Only words that a clip plays count. If three of four are played and one of those is struck,
  // the line says 2/3.
  const tocadas = TX.mantidas.filter((_, i) => TX.tocadas[i]);
  return [
    comNumero(`${tocadas.filter(Boolean).length}/${tocadas.length}`, T('palavras')),
    comNumero(n, T('trechos')),
    `${segundos(soma)} ${T('de')} ${segundos(original)}`,
  ].join(' · ');
}
