// The folders that the library reads: the one that is open, and the one where imports are kept.

import type { RespostaListar } from '../../comum/api.ts';
import { aviso, estadoPassageiro } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { soMidias } from '../app/midias.ts';
import { trocarMiniaturas } from '../app/miniatura.ts';
import { pedir, recusou } from '../app/motor.ts';
import { listar } from '../app/pastas.ts';
import { elemento } from '../elementos.ts';
import { T } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { partesDoCaminho, pastaDe } from '../kit/formatar.ts';
import { quandoSolta } from '../kit/repintar.ts';

export const ESCOLHAS_DE_PASTA = ['r-pastas', 'e-pastas'] as const;

/** Milliseconds between two looks at a folder whose files the engine is still measuring. */
const RELEITURA = 1000;
/** The same when all that is missing are files whose disk gave no answer: the engine lets them rest so long. */
const RELEITURA_DOS_LENTOS = 60_000;

let oferecidas: readonly string[] = [];
/** Counts the folders asked for: only the answer for the last one is shown. */
let pedidos = 0;
let naTela: RespostaListar | undefined;
let lendoEntrada = false;
let aoLer: (() => void) | undefined;

/** Once, at start-up: `pintar` runs whenever a listing has changed what the library holds. */
export function seguirListagens(pintar: () => void): void {
  aoLer = pintar;
}

/** Fills the choosers and opens the first folder. Without a list the library is empty, and import still works. */
export async function oferecerPastas(): Promise<void> {
  const resposta = await pedir('GET /api/pastas').catch(() => null);
  oferecidas = resposta && !recusou(resposta) ? resposta.pastas : [];
  pintarEscolhas();
  if (oferecidas[0]) void abrirPasta(oferecidas[0]);
}

export async function abrirPasta(dir: string): Promise<void> {
  const pedido = ++pedidos;
  const terminar = estadoPassageiro(T('lendo pasta…'));
  const lista = await listar(dir);
  if (pedido !== pedidos) return;
  if (lista) terminar();
  if (recusou(lista)) aviso(T(lista.erro), 'erro');
  else if (lista) mostrar(lista);
  pintarEscolhas();
}

export function subirPasta(): void {
  const pai = pastaDe(APP.dir);
  if (pai) void abrirPasta(pai);
}

/** Reads what was imported into `entradaItens`; a failure leaves it empty. */
export async function carregarEntrada(): Promise<void> {
  if (lendoEntrada) return;
  const dir = APP.catalogo?.pastaEntrada;
  lendoEntrada = true;
  const lista = dir ? await pedir('GET /api/listar', { dir }).catch(() => null) : null;
  lendoEntrada = false;
  APP.entradaItens = lista && !recusou(lista) ? soMidias(lista.itens) : [];
  if (dir) aoLer?.();
}

function mostrar(lista: RespostaListar): void {
  const outra = APP.dir !== lista.dir;
  APP.dir = lista.dir;
  APP.itens = [...lista.itens];
  acompanhar(lista);
  if (outra) for (const grade of [elemento('lista-esq'), elemento('r-grade')]) grade.scrollTop = 0;
  if (lista.aviso && soMidias(lista.itens).length > 0) aviso(lista.aviso);
}

/** The person may come back from another program that has exported one of these files again, or a new one. */
export function relerPastaAoVoltar(): void {
  window.addEventListener('focus', () => naTela && void reler(naTela));
}

/** Bytes of each file, as a listing last told them. */
const tamanhos = new Map<string, number>();

function trocarRegravadas(itens: RespostaListar['itens']): void {
  for (const midia of soMidias(itens)) {
    if ('sondando' in midia) continue;
    const { caminho, tamanho } = midia;
    if ((tamanhos.get(caminho) ?? tamanho) !== tamanho) trocarMiniaturas(caminho, String(tamanho));
    tamanhos.set(caminho, tamanho);
  }
}

/** The names come at once; lengths and sizes follow, and files that can't be read drop out. */
function acompanhar(lista: RespostaListar): void {
  naTela = lista;
  trocarRegravadas(lista.itens);
  aoLer?.();
  const lentos = lista.itens.some((item) => 'sondando' in item);
  if (lista.pendentes || lentos)
    setTimeout(() => void reler(lista), lista.pendentes ? RELEITURA : RELEITURA_DOS_LENTOS);
}

async function reler(anterior: RespostaListar): Promise<void> {
  const lista = naTela === anterior ? await listar(anterior.dir) : null;
  if (naTela !== anterior || !lista || recusou(lista)) return;
  const daPasta = new Set([...anterior.itens, ...lista.itens].map(({ caminho }) => caminho));
  const importados = APP.itens.filter(({ caminho }) => !daPasta.has(caminho));
  APP.itens = [...lista.itens, ...importados];
  acompanhar(lista);
}

/** A folder reached by walking shows as the chooser's value, so that any of the list can be chosen again. */
function pintarEscolhas(): void {
  const opcao = (pasta: string, hidden = false): HTMLOptionElement =>
    el('option', { value: pasta, hidden }, partesDoCaminho(pasta).slice(-2).join('/'));
  const pedido = pedidos;
  for (const escolha of ESCOLHAS_DE_PASTA.map((id) => elemento(id)))
    quandoSolta(escolha, () => {
      // Another folder was chosen from the list that was open.
      if (pedido !== pedidos) return;
      escolha.replaceChildren(...oferecidas.map((pasta) => opcao(pasta)));
      if (!APP.dir) return;
      if (!oferecidas.includes(APP.dir)) escolha.append(opcao(APP.dir, true));
      escolha.value = APP.dir;
    });
}
