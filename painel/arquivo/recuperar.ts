// Offers back the work that a closed window left in a draft.

import { CLIPE_PADRAO, criarNormalizador } from '../../comum/projeto.ts';
import { escrito, type Registro } from '../../comum/registro.ts';
import { aviso } from '../app/aviso.ts';
import { abrirDialogo, fecharDialogo } from '../app/dialogo.ts';
import { medirFilme } from '../app/medir-filme.ts';
import { reabrirPastas } from '../app/pastas.ts';
import { instantaneo, novoId } from '../app/projeto.ts';
import { trocarProjeto } from '../app/trocar-projeto.ts';
import { localeAtual, T, Tf } from '../i18n.ts';
import { comPecas, el, type Filho } from '../kit/el.ts';
import { contarCartelas } from '../legendas/cartelas.ts';
import { salvarRascunho } from './automatico.ts';
import { digital } from './conteudo.ts';
import { esperarUmPouco, olhar } from './disco.ts';
import { descartar, herdar, maisRecente, type RascunhoGuardado, rascunhosGuardados } from './rascunhos.ts';
import { sessaoAberta } from './sessao.ts';

/** Those that playback needs, and that the normaliser leaves as they are when they stand there empty. */
const ESCOLHAS_DO_CLIPE = ['transicao', 'movimento', 'filtro', 'log'] as const;

/** `continua` is the file that is still as this work found it: both are one film. */
export type Recuperavel = RascunhoGuardado & { continua?: string };

/**
 * The drafts with work that may be nowhere else, the newest first. One whose file holds it all stays stored, where that
 * file had once vanished: the disk with an older one may yet come back.
 */
export async function rascunhosARecuperar(): Promise<Recuperavel[]> {
  const comparados = await Promise.all(rascunhosGuardados().map(compararComArquivo));
  return comparados.flat();
}

/** Empty when the file holds the draft's work. */
async function compararComArquivo(rascunho: RascunhoGuardado): Promise<Recuperavel[]> {
  const { projeto, base } = rascunho.d;
  const arquivo = escrito(rascunho.d.arquivo);
  let comparado: Recuperavel[] = [rascunho];
  const comparar = async (): Promise<void> => {
    const olhada = await olhar(arquivo, null);
    if (olhada.estado !== 'lido') return;
    if (olhada.digital === digital(projeto)) comparado = [];
    else if (olhada.digital === base) comparado = [{ ...rascunho, continua: arquivo }];
  };
  if (arquivo) await esperarUmPouco(comparar().catch(() => {}));
  return comparado;
}

/** Asks about this draft, without waiting for the answer. */
export function recuperarRascunho(rascunho: RascunhoGuardado): void {
  const pecas: Record<string, Filho> = {
    nome: nomeDoRascunho(rascunho),
    clipes: contarItens(rascunho),
    quando: idade(rascunho.quando),
  };
  const frase = T('Havia uma edição em andamento: {nome} · {clipes} · {quando}.');
  const decidir = (acao: () => unknown) => (): void => {
    fecharDialogo();
    acao();
  };
  const caixa = abrirDialogo(
    T('Recuperar a edição em andamento?'),
    el('p', {}, ...comPecas(frase, (nome) => pecas[nome])),
    [
      // While the question stands, a slow disk or another window may bring a later state of the same work.
      { rotulo: T('Recuperar'), acento: true, acao: decidir(() => aplicarRascunho(maisRecente(rascunho))) },
      { rotulo: T('Descartar'), acao: decidir(() => descartar(rascunho.d)) },
    ],
  );
  caixa.querySelector('.dlg-pe')?.lastElementChild?.replaceChildren(T('Decidir depois'));
}

/** Apart from the text around it, whose figures a name in Hebrew or Arabic would otherwise draw to its other side. */
export function nomeDoRascunho({ d }: RascunhoGuardado): HTMLElement {
  return el('bdi', {}, escrito(d.nome) || T('sem nome'));
}

export function contarItens({ clipes, cartelas }: RascunhoGuardado): string {
  if (clipes === 0) return contarCartelas(cartelas);
  return clipes === 1 ? T('1 clipe') : Tf('{n} clipes', { n: clipes });
}

/** Goes back to the work of this draft, which may be the open one: that keeps its undo history. */
export async function retomarRascunho(rascunho: RascunhoGuardado): Promise<void> {
  const d = maisRecente(rascunho);
  if (JSON.stringify(d.projeto) !== instantaneo()) await aplicarRascunho(d);
}

/** The draft becomes the open project, unsaved. Its file gets it soon, unless that has changed since. */
async function aplicarRascunho(d: Registro): Promise<void> {
  const projeto = criarNormalizador((prefixo) => novoId(prefixo, new Set())).normalizar(d.projeto);
  for (const clipe of projeto.trilhas.flatMap(({ clipes }) => clipes))
    for (const campo of ESCOLHAS_DO_CLIPE) clipe[campo] ||= CLIPE_PADRAO[campo];
  const arquivo = typeof d.arquivo === 'string' ? d.arquivo : '';
  const anterior = sessaoAberta();
  // First: the timeline and the preview don't ask twice for what they were refused.
  await esperarUmPouco(reabrirPastas(projeto, arquivo));
  if (anterior.deixada || !trocarProjeto(projeto, { motivo: 'rascunho', arquivo })) return;
  herdar(sessaoAberta(), d);
  void medirFilme();
  aviso(T('edição recuperada'));
  if (arquivo) salvarRascunho();
}

function idade(quando: number): string {
  if (!quando) return T('data desconhecida');
  const minutos = Math.round((Date.now() - quando) / 60_000);
  if (minutos < 1) return T('agora há pouco');
  return minutos < 60 ? Tf('há {n} min', { n: minutos }) : new Date(quando).toLocaleString(localeAtual());
}
