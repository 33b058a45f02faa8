// The dialog that shows what the engine has learned from the person, and makes it forget. It keeps nothing:
// every opening reads the engine's state again.

import type { PedidoAprendizado, RespostaAprendizado } from '../../comum/api.ts';
import { aviso } from '../app/aviso.ts';
import { abrirDialogo, aVista, confirmarNoLugar, fecharDialogo, vezDeAbrir } from '../app/dialogo.ts';
import { ouAvisar, pedir } from '../app/motor.ts';
import { T, Tf } from '../i18n.ts';
import { el, type Filho } from '../kit/el.ts';
import { dica, grupo, literal } from '../kit/formulario.ts';

type Termo = RespostaAprendizado['lexico'][number];
type Correcao = RespostaAprendizado['correcoes'][number];

/**
 * The turn to open is taken before the request and checked after it, because the answer may come
 * when the dialog is no longer wanted. Without an answer nothing opens.
 */
export async function dialogoVocabulario(): Promise<void> {
  const podeAbrir = vezDeAbrir();
  const aprendido = await ouAvisar(pedir('GET /api/aprendizado'));
  if (aprendido && podeAbrir()) mostrar(aprendido);
}

function mostrar(aprendido: RespostaAprendizado): void {
  const { lexico, correcoes } = aprendido;
  // The handlers below hold `corpo` although it is still being built. They read it only on a
  // click, when it has its value, and use it to tell whether this very dialog is still in view.
  const corpo: HTMLElement = el(
    'div',
    { class: 'voc' },
    grupo(
      `${T('Seu vocabulário')} · ${lexico.length}`,
      dica(
        T(
          'Estes termos vão para o reconhecimento quando há indício deles no áudio, e corrigem o que sair parecido.',
        ),
      ),
      lista(
        lexico.map((termo) => linhaDoTermo(termo, () => esquecerTermo(termo, corpo))),
        T('Nada ainda. Corrija uma legenda e o termo entra aqui sozinho.'),
      ),
    ),
    grupo(
      `${T('Correções')} · ${correcoes.length}`,
      lista(correcoes.map(linhaDaCorrecao), T('Nenhuma correção aprendida.')),
    ),
    grupo(T('Seu estilo de legenda'), ...frasesDoEstilo(aprendido).map((frase) => el('p', {}, frase))),
  );
  const caixa = abrirDialogo(T('O que o Quobrin aprendeu com você'), corpo, [
    { rotulo: T('Esquecer tudo'), acao: (_, botao) => esquecerTudo(botao, corpo) },
  ]);
  // The first control is a term's "×", which asks nothing: a held Enter would forget one term after another.
  caixa.querySelector<HTMLElement>('.dlg-pe > :last-child')?.focus();
}

/**
 * An empty list gives way to a sentence, so that no bare `ul` is left in the group.
 */
function lista(linhas: HTMLElement[], semNada: string): HTMLElement {
  return linhas.length ? el('ul', {}, ...linhas) : el('p', { class: 'dlg-estado' }, semNada);
}

/**
 * A term counted 4 times with the variants "a" and "b" reads "4× · ouvido como: a, b"; without
 * variants only "4×" remains. The row knows nothing of requests: what its button does is handed
 * in.
 */
function linhaDoTermo({ termo, contagem, variantes }: Termo, esquecer: () => unknown): HTMLElement {
  const ouvido: Filho[] = variantes.length ? [` · ${T('ouvido como:')} `, literal(variantes.join(', '))] : [];
  // Every button in the list shows the same "×", so the spoken label has to carry the term to tell
  // them apart.
  const nomes = { title: T('esquecer'), 'aria-label': `${T('esquecer')} ${termo}` };
  return el(
    'li',
    { class: 'voc-termo' },
    el('div', {}, literal(termo, 'b'), el('small', {}, `${contagem}×`, ...ouvido)),
    el('button', { type: 'button', class: 'botao-leve', ...nomes, onclick: esquecer }, '×'),
  );
}

/**
 * A correction without a context is shown as one that holds everywhere; otherwise the words that
 * must stand around it are named.
 */
function linhaDaCorrecao({ ouvido, correto, contexto }: Correcao): HTMLElement {
  const quando = contexto ? [`${T('quando ao redor há:')} `, literal(contexto)] : [T('em qualquer contexto')];
  return el(
    'li',
    { class: 'voc-correcao' },
    el('div', {}, literal(ouvido), ' → ', literal(correto, 'b'), el('small', {}, ...quando)),
  );
}

/**
 * Style and confidence are independent: without a learned style a single sentence says so, and the
 * average may still follow it.
 */
function frasesDoEstilo({ estilo, confianca }: RespostaAprendizado): string[] {
  const frases = estilo
    ? [
        Tf('{n} palavra(s) por cartela · {s}s cada', {
          n: estilo.palavrasPorCartela,
          s: estilo.duracaoMedia,
        }),
        Tf('posição {p} · estilo {e} · tamanho {t}×', {
          p: T(estilo.posicao),
          e: T(estilo.estilo),
          t: estilo.tamanho,
        }),
        Tf('medido de {n} legenda(s) que você aceitou', { n: estilo.amostras }),
      ]
    : [T('Ainda não legendei nada com você.')];
  // With no transcriptions there is no average to speak of, so the sentence is left out instead of
  // showing 0%. Otherwise a mean of 0.874 is shown as 87%.
  if (!confianca.amostras) return frases;
  const media = Tf('confiança média do reconhecimento nos seus áudios: {p}% em {n} transcrição(ões)', {
    p: Math.round(confianca.media * 100),
    n: confianca.amostras,
  });
  return [...frases, media];
}

/**
 * After the engine has forgotten the term, its state is read again and the dialog is built anew,
 * which also renews the counts in the headings. If the person has closed it meanwhile, it must not
 * come back, hence the check after the second wait.
 */
async function esquecerTermo({ termo }: Termo, corpo: HTMLElement): Promise<void> {
  if (!(await esquecer({ esquecerTermo: termo }))) return;
  const aprendido = await ouAvisar(pedir('GET /api/aprendizado'));
  if (aprendido && aVista(corpo)) mostrar(aprendido);
}

async function esquecerTudo(botao: HTMLButtonElement, corpo: HTMLElement): Promise<void> {
  // The first click only turns the button into the question; the request goes out when the
  // confirmation is given on the same button.
  if (!confirmarNoLugar(botao, T('Clique de novo para apagar o vocabulário'))) return;
  // On failure the dialog stays open and the button gets back its first label and look, as nothing
  // was confirmed as erased.
  if (!(await esquecer({ esquecerTudo: true }))) {
    botao.textContent = T('Esquecer tudo');
    botao.classList.remove('perigo');
    return;
  }
  // The notice comes even when the dialog was closed during the request, since the memory has been
  // erased all the same.
  if (aVista(corpo)) fecharDialogo();
  aviso(T('memória do aprendizado zerada'));
}

/**
 * Any answer but null counts as done. Callers need no message of their own for a failure, because
 * the request goes through `ouAvisar`.
 */
async function esquecer(pedido: PedidoAprendizado): Promise<boolean> {
  return (await ouAvisar(pedir('POST /api/aprendizado', pedido))) !== null;
}
