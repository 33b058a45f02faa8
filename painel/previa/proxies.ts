// Has the engine make the light copies ahead of the edit, waits for one that is needed now, and shows in
// the footer how far they are.

import type { RespostaErro, RespostaProxyEstado, ResumoDeProxies } from '../../comum/api.ts';
import { APP } from '../app/estado.ts';
import { medirFilme } from '../app/medir-filme.ts';
import { trocarMiniaturas } from '../app/miniatura.ts';
import { pedir, recusou, seResponder } from '../app/motor.ts';
import { relerTranscricao } from '../app/transcricoes.ts';
import { elemento } from '../elementos.ts';
import { T, Tf } from '../i18n.ts';
import { TL } from '../timeline/estado.ts';
import { desenhar, esquecerDesenhoDe } from '../timeline.ts';
import { PLAYER } from './estado.ts';
import { andamentoDoLote, assinaturaDosArquivos, ordemDeEdicao } from './fila-de-proxies.ts';
import { fonteDe, vaiPeloProxy } from './fontes.ts';
import { reexibir } from './reexibir.ts';

type Proxies = {
  /** The project's files at the last warm-up. */
  ultimo: string;
  agenda: number | undefined;
  poll: number | undefined;
  /** Keys of the jobs, and their files, seen since the engine's queue was last idle. */
  lote: Set<string>;
  vistos: Set<string>;
  /** Files that were asked about a moment ago. */
  perguntados: Set<string>;
  /** Files whose proxy the page has ordered, and not yet heard the end of. */
  encomendados: Set<string>;
  /** Why a file has no proxy, in the engine's words. */
  falhas: Map<string, string>;
  /** The next look at each of these files. */
  vigias: Map<string, number>;
  /** Each file's version, as the engine last told it. */
  versoes: Map<string, string>;
};

const PROXIES: Proxies = {
  ultimo: '',
  agenda: undefined,
  poll: undefined,
  lote: new Set(),
  vistos: new Set(),
  perguntados: new Set(),
  encomendados: new Set(),
  falhas: new Map(),
  vigias: new Map(),
  versoes: new Map(),
};

const ESPERA_DO_AQUECIMENTO_MS = 400;
const ENTRE_PERGUNTAS_MS = 1200;
const DEPOIS_DA_FALHA_MS = 5000;

/** An element given a proxy that is still being made would report a refused format. */
export function fontePronta(caminho: string): boolean {
  return !vaiPeloProxy(caminho) || PLAYER.proxiesProntos.has(caminho);
}

/** Like `fontePronta`, and a proxy that is missing is asked for: the preview is shown again with the answer. */
export function exigirFonte(caminho: string): boolean {
  if (fontePronta(caminho)) return true;
  if (!PROXIES.perguntados.has(caminho)) void esperarProxy(caminho);
  return false;
}

/** The reason why waiting for this file's proxy is of no use: it is gone, out of bounds, or no media. */
export function falhaDoProxy(caminho: string): string | undefined {
  return PROXIES.falhas.get(caminho);
}

function caminhosEmOrdemDeEdicao(): string[] {
  return ordemDeEdicao(APP.projeto.trilhas, TL.cursor);
}

export function agendarAquecimentoDeProxies(): void {
  if (!PLAYER.usarProxy) return;
  const assinatura = assinaturaDosArquivos(APP.projeto.trilhas);
  if (assinatura === PROXIES.ultimo) return;
  PROXIES.ultimo = assinatura;
  clearTimeout(PROXIES.agenda);
  PROXIES.agenda = window.setTimeout(aquecerProxies, ESPERA_DO_AQUECIMENTO_MS);
}

async function aquecerProxies(): Promise<void> {
  const arquivos = caminhosEmOrdemDeEdicao();
  if (!arquivos.length) return;
  // If this request is lost, the next edit, seek or poll asks again.
  const resposta = await seResponder(pedir('POST /api/proxy-aquecer', { arquivos }));
  if (!resposta) return;
  const regravados = Object.entries(resposta.versoes).filter(([caminho, versao]) =>
    anotarVersao(caminho, versao),
  );
  for (const caminho of resposta.prontosLista) PLAYER.proxiesProntos.add(caminho);
  pintarProxies(resposta);
  if (regravados.length) reexibir();
}

/** The person may come back from another program that has written one of the project's files anew. */
export function conferirArquivosAoVoltar(): void {
  window.addEventListener('focus', conferirArquivos);
}

/** An export may have done so, too. */
export function conferirArquivos(): void {
  if (PLAYER.usarProxy) void aquecerProxies();
  else if (PLAYER.clipeNoAr) void conferirProxy(PLAYER.clipeNoAr);
}

function pintarProxies(resumo: ResumoDeProxies): void {
  const pedidos = [...resumo.ativos, ...resumo.naFila];
  for (const { chave, arquivo } of pedidos) {
    PROXIES.lote.add(chave);
    PROXIES.vistos.add(arquivo);
  }
  for (const caminho of PROXIES.vistos) {
    if (pedidos.some(({ arquivo }) => arquivo === caminho)) continue;
    PROXIES.vistos.delete(caminho);
    void conferirProxy(caminho);
  }

  const chip = elemento('chip-proxies');
  chip.hidden = !resumo.ocupado;
  if (resumo.ocupado) {
    chip.textContent = Tf(
      'Preparando prévias · {n} de {m} · {p}%',
      andamentoDoLote(resumo, PROXIES.lote.size),
    );
    chip.title = T('A prévia leve deixa o corte e a reprodução rápidos; o arquivo original não é alterado.');
    PROXIES.poll ??= window.setInterval(acompanharFila, ENTRE_PERGUNTAS_MS);
  } else {
    PROXIES.lote.clear();
    clearInterval(PROXIES.poll);
    PROXIES.poll = undefined;
  }
}

/** One round of the wait. Showing the preview again starts the next, if the file is still needed. */
async function esperarProxy(caminho: string): Promise<void> {
  const { perguntados, encomendados, falhas } = PROXIES;
  perguntados.add(caminho);
  const resposta = await conferirProxy(caminho);
  // A job that failed before the page ordered it gets another try.
  const falhou = recusou(resposta) && (!('estado' in resposta) || encomendados.has(caminho));
  if (falhou) {
    encomendados.delete(caminho);
    falhas.set(caminho, resposta.erro);
    vigiar(caminho);
  } else {
    if (resposta && !resposta.erro) falhas.delete(caminho);
    if (!fontePronta(caminho)) await encomendar(caminho);
    perguntados.delete(caminho);
  }
  reexibir();
}

/**
 * A disk that was away comes back by itself, and the clip on the stage with it. The engine tries a job that failed
 * again by itself, but not for ever: then the person's next move orders it.
 */
function vigiar(caminho: string): void {
  const { perguntados, vigias } = PROXIES;
  clearTimeout(vigias.get(caminho));
  const olhar = async (): Promise<void> => {
    perguntados.delete(caminho);
    if (!caminhosEmOrdemDeEdicao().includes(caminho)) return;
    const resposta = await conferirProxy(caminho);
    if (resposta && !recusou(resposta)) reexibir();
    else if (!perguntados.has(caminho)) vigiar(caminho);
  };
  vigias.set(caminho, window.setTimeout(olhar, DEPOIS_DA_FALHA_MS));
}

/** Null when the engine doesn't answer. */
async function conferirProxy(caminho: string): Promise<RespostaProxyEstado | RespostaErro | null> {
  const resposta = await pedir('GET /api/proxy-estado', { f: caminho }).catch(() => null);
  if (!resposta || !('pronto' in resposta)) return resposta;
  const regravado = anotarVersao(caminho, resposta.versao);
  if (resposta.pronto) {
    PLAYER.proxiesProntos.add(caminho);
    PROXIES.encomendados.delete(caminho);
  }
  if (regravado) reexibir();
  return resposta;
}

/** True when the file was written anew since the engine last told its version; its old proxy is void then. */
function anotarVersao(caminho: string, versao: string): boolean {
  const anterior = PROXIES.versoes.get(caminho) ?? versao;
  PROXIES.versoes.set(caminho, versao);
  if (anterior === versao) return false;
  PLAYER.regravados.set(caminho, versao);
  PLAYER.proxiesProntos.delete(caminho);
  PROXIES.falhas.delete(caminho);
  trocarMiniaturas(caminho, versao);
  esquecerDesenhoDe(caminho);
  desenhar();
  void medirFilme([caminho]);
  void relerTranscricao(caminho);
  return true;
}

/** Puts the file at the head of the engine's queue, and gives it a while. */
async function encomendar(caminho: string): Promise<void> {
  // If the request is lost, the next round sends it again.
  const aceito = await fetch(fonteDe(caminho), { method: 'HEAD' }).catch(() => null);
  if (aceito) PROXIES.encomendados.add(caminho);
  await new Promise((seguir) => setTimeout(seguir, ENTRE_PERGUNTAS_MS));
}

async function acompanharFila(): Promise<void> {
  const resumo = await seResponder(pedir('GET /api/proxies'));
  if (resumo) pintarProxies(resumo);
}
