// Short looping previews of all that the galleries offer: each card shows the effect itself. Each is made
// once, when it is first asked for or while the person is still looking at the others, and then kept.

import { createHash } from 'node:crypto';
import { join } from 'node:path';
import type { RespostaEstadoDasPrevias, TipoDePrevia } from '../../../comum/api.ts';
import { mensagemDe } from '../../../comum/erros.ts';
import { pastaDados } from '../sistema/plataforma.ts';
import { estaFeito, feitoUmaVez } from '../sistema/uma-vez.ts';
import { GALERIAS, lerTipo, resolver, TIPOS } from './previas/catalogo.ts';
import type { Desenho } from './previas/desenho.ts';
import { digitalDe } from './previas/digital.ts';
import type { Item, OpcoesDePrevia } from './previas/galeria.ts';
import { gerar } from './previas/gerar.ts';

export { FalhaDePrevia, type OpcoesDePrevia } from './previas/galeria.ts';

export type Previa = {
  arquivo: string;
  /** The file had been made before. */
  cache: boolean;
  /** Milliseconds that the answer took. */
  ms: number;
};

/** Previews made in the background at a time; those that a card waits for start at once. */
const CONCORRENCIA = 2;

type Encomenda = { tipo: TipoDePrevia; id: string; arquivo: string; desenho: Desenho };

/** The files that are being made or looked for. */
const emVoo = new Set<string>();
/** The last failure of each kind and id, until it works. */
const falhas = new Map<string, string>();
const fila: Encomenda[] = [];
let rodando = 0;

/** Throws `FalhaDePrevia` for what can't be previewed. */
export async function previa(tipo: string, id: string, opcoes: OpcoesDePrevia = {}): Promise<Previa> {
  const inicio = performance.now();
  const conhecido = lerTipo(tipo);
  const encomenda = await encomendar(conhecido, id, await resolver(conhecido, id, opcoes));
  const cache = await atender(encomenda);
  return { arquivo: encomenda.arquivo, cache, ms: Math.round(performance.now() - inicio) };
}

/** Has the missing previews of a gallery made in the background, and tells how many they are. */
export async function aquecer(tipo: string): Promise<number> {
  const paradas = (await daGaleria(lerTipo(tipo))).filter((encomenda) => !emCurso(encomenda));
  const faltam = await semArquivo(paradas);
  // Meanwhile somebody else may have asked for them.
  const novas = faltam.filter((encomenda) => !emCurso(encomenda));
  fila.push(...novas);
  bombear();
  return novas.length;
}

export async function estado(): Promise<RespostaEstadoDasPrevias> {
  // Before the files: the page stops asking at 0, and would miss what is finished meanwhile.
  const gerando = rodando + fila.length;
  const tipos = await Promise.all(
    TIPOS.map(async (tipo) => {
      const encomendas = await daGaleria(tipo);
      const prontas = encomendas.length - (await semArquivo(encomendas)).length;
      const naFila = fila.filter((encomenda) => encomenda.tipo === tipo).length;
      return [tipo, { total: encomendas.length, prontas, naFila }] as const;
    }),
  );
  return {
    pasta: pastaDePrevias(),
    gerando,
    emVoo: emVoo.size,
    tipos: Object.fromEntries(tipos),
    falhas: Object.fromEntries(falhas),
  };
}

const pastaDePrevias = (): string => process.env.QB_PREVIAS_DIR || join(pastaDados(), 'previas');

let digital: Promise<string> | undefined;

async function encomendar(tipo: TipoDePrevia, id: string, desenho: Desenho): Promise<Encomenda> {
  digital ??= digitalDe(import.meta.url);
  const { def, tamanho } = desenho;
  const conteudo = JSON.stringify([await digital, def, tamanho]);
  const chave = createHash('sha1').update(conteudo).digest('hex').slice(0, 32);
  return { tipo, id, arquivo: join(pastaDePrevias(), `${tipo}-${chave}.mp4`), desenho };
}

/** As the warm-up makes them: without a clip or a model of the page. */
async function daGaleria(tipo: TipoDePrevia): Promise<Encomenda[]> {
  const preparar = async ([id, item]: [string, Item]) => encomendar(tipo, id, await item({}));
  const itens = [...(await GALERIAS[tipo].itens())];
  // A LUT may be deleted meanwhile.
  const encomendas = await Promise.all(itens.map((par) => preparar(par).catch(() => null)));
  return encomendas.filter((encomenda) => encomenda !== null);
}

function emCurso({ arquivo }: Encomenda): boolean {
  return emVoo.has(arquivo) || fila.some((encomenda) => encomenda.arquivo === arquivo);
}

async function semArquivo(encomendas: readonly Encomenda[]): Promise<Encomenda[]> {
  const prontas = await Promise.all(encomendas.map(({ arquivo }) => estaFeito(arquivo)));
  return encomendas.filter((_, i) => !prontas[i]);
}

function bombear(): void {
  while (rodando < CONCORRENCIA) {
    const proxima = fila.shift();
    if (!proxima) return;
    rodando++;
    // `atender` has noted the failure for whoever asks.
    const fim = atender(proxima).catch(() => {});
    void fim.then(() => {
      rodando--;
      bombear();
    });
  }
}

/** Tells whether it was there already. */
async function atender({ tipo, id, arquivo, desenho }: Encomenda): Promise<boolean> {
  const nome = `${tipo}/${id}`;
  emVoo.add(arquivo);
  try {
    const cache = await estaFeito(arquivo);
    if (!cache) await feitoUmaVez(arquivo, (provisorio) => gerar(desenho, provisorio));
    falhas.delete(nome);
    return cache;
  } catch (erro) {
    falhas.set(nome, mensagemDe(erro).slice(0, 300));
    throw erro;
  } finally {
    emVoo.delete(arquivo);
  }
}
