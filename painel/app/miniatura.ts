// The picture of a media file on a card. The engine draws it when it is first asked for, which takes seconds
// for a large film: a folder's pictures come a few at a time, so that opening a project needn't wait for them.

import { el } from '../kit/el.ts';
import { devolverConexao, haConexaoLivre, ocuparConexao } from './conexoes.ts';
import { endereco } from './motor.ts';

const DE_CADA_VEZ = 3;
const MARGEM = '200px';

const arquivos = new WeakMap<Element, string>();
/** By the path of a file that was written anew while the page is open. */
const versoes = new Map<string, string>();
/** Near the view, and not yet asked for. */
const faltam = new Set<HTMLImageElement>();
let aCaminho = 0;
let vigia: IntersectionObserver | undefined;

/** Empty until it has come near the view and the engine has answered; then it raises `load` or `error`. */
export function miniaturaDe(caminho: string): HTMLImageElement {
  const imagem = el('img', { alt: '' });
  arquivos.set(imagem, caminho);
  vigia ??= new IntersectionObserver(aoCruzar, { scrollMargin: MARGEM });
  vigia.observe(imagem);
  return imagem;
}

/** What tells the address of a file's pictures from that of the version before: the browser keeps those that it has loaded. */
export function versaoNoEndereco(caminho: string): { v?: string } {
  const v = versoes.get(caminho);
  return v === undefined ? {} : { v };
}

/** For a file that was written anew: the cards that show it get its new picture. */
export function trocarMiniaturas(caminho: string, versao: string): void {
  if (versoes.get(caminho) === versao) return;
  versoes.set(caminho, versao);
  for (const imagem of document.images)
    if (arquivos.get(imagem) === caminho && imagem.src) vigia?.observe(imagem);
}

/** Leaving the page counts as leaving the view. */
function aoCruzar(entradas: IntersectionObserverEntry[]): void {
  for (const { target, isIntersecting } of entradas) {
    if (!(target instanceof HTMLImageElement)) continue;
    if (isIntersecting) faltam.add(target);
    else faltam.delete(target);
  }
  buscarFaltas();
}

function buscarFaltas(): void {
  for (const imagem of faltam) {
    if (aCaminho >= DE_CADA_VEZ || !haConexaoLivre(buscarFaltas)) return;
    faltam.delete(imagem);
    vigia?.unobserve(imagem);
    buscar(imagem);
  }
}

function buscar(imagem: HTMLImageElement): void {
  const seguir = (): void => {
    aCaminho -= 1;
    devolverConexao();
    buscarFaltas();
  };
  aCaminho += 1;
  ocuparConexao();
  imagem.onload = imagem.onerror = seguir;
  const f = arquivos.get(imagem) ?? '';
  imagem.src = endereco('/api/thumb', { f, ...versaoNoEndereco(f) });
}
