// Divides a clip: by hand, by an agent, or into the stretches of its file that stay.

import { semMomento } from '../chaves.ts';
import { arredondar } from '../numeros.ts';
import { tempoParado } from '../projeto/duracao.ts';
import {
  duracaoBruta,
  duracaoNaTimeline,
  fimDoClipe,
  fimNoArquivo,
  MENOR_TRECHO,
  type Trecho,
  tempoNoArquivoComReverso,
} from '../projeto/tempo.ts';
import type { Clipe, Projeto } from '../projeto/tipos.ts';
import { copiar } from '../registro.ts';
import { CORTE_SECO, porPassagem } from '../transicoes.ts';
import { escreverExatos, rampaExata } from '../velocidade.ts';
import { fadesEntre } from './fades.ts';
import { duracaoPorDividir, movimentoEntre } from './movimento.ts';
import { rampaDoPedaco, tempoDePercorrer } from './rampa.ts';

/** Answers the id of the new group that stands for an old one: the same one each time it is asked. */
export type Grupos = (antigo: unknown) => string;

/** Whether a cut at timeline second `t` leaves enough on both sides. */
export function podeDividir(clipe: Clipe, t: number): boolean {
  return t > clipe.inicio + MENOR_TRECHO && t < fimDoClipe(clipe) - MENOR_TRECHO;
}

/**
 * Divides the clip at timeline second `t`: it becomes the first half, and the second is returned for the
 * caller to insert. Without `grupos` the second half is linked to nothing.
 */
export function dividirClipeEm(clipe: Clipe, t: number, grupos?: Grupos): Clipe {
  const rel = t - clipe.inicio;
  // Both halves are the same shot to what belongs to it.
  clipe._plano ??= novoPlano();
  const segundo = copiaDoClipe(clipe);
  // By rounded speeds, each cut after the first would put the halves some milliseconds apart.
  const exato = { ...clipe, envelopeVelocidade: rampaExata(clipe) };
  const [antes, depois] = tempoParado(clipe) ? metadesParadas(clipe, rel) : metadesDoArquivo(exato, rel);
  const [fadesAntes, fadesDepois] = fadesDasMetades(exato, rel);

  gravar(segundo, { ...depois, ...fadesDepois, inicio: t, _laco: undefined });
  if (grupos && clipe.grupo) segundo.grupo = grupos(clipe.grupo);
  else delete segundo.grupo;

  gravar(clipe, { ...antes, ...fadesAntes });
  porPassagem(clipe, CORTE_SECO);

  // Keyframes outside of the clip stay with the nearer half: a trim can bring them back.
  gravar(segundo, movimentoEntre(exato, rel, Number.POSITIVE_INFINITY));
  gravar(clipe, movimentoEntre(exato, Number.NEGATIVE_INFINITY, rel));
  return segundo;
}

/**
 * The clips that replace this one when only these stretches of its cut stay, end to end from its start. The
 * stretches come in the order of the file; a reversed clip plays the last one first. Each piece keeps the `id`.
 */
export function pedacosDoClipe(clipe: Clipe, trechos: readonly Trecho[]): Clipe[] {
  const emCena = clipe.reverso ? trechos.toReversed() : trechos;
  let cursor = clipe.inicio;
  const pedacos = emCena.map((trecho, i) => {
    const { desde, campos } = trechoNoClipe(clipe, trecho);
    const pedaco: Clipe = { ...copiaDoClipe(clipe), ...campos, inicio: cursor };
    porPassagem(pedaco, CORTE_SECO);
    const duracao = duracaoNaTimeline(pedaco);
    cursor = arredondar(cursor + duracao, 3);
    gravar(pedaco, movimentoEntre(clipe, desde, desde + duracao));
    if (i > 0) {
      delete pedaco.grupo;
      delete pedaco._laco;
    }
    return pedaco;
  });
  // The fades stay at the outer edges, over as many pieces as they are long.
  const duracao = cursor - clipe.inicio;
  return pedacos.map((pedaco) => {
    const inicio = pedaco.inicio - clipe.inicio;
    const fades = fadesEntre(clipe, duracao, { inicio, fim: inicio + duracaoNaTimeline(pedaco) });
    return gravar(pedaco, fades);
  });
}

/** Changes the clip; what is undefined is removed from it. */
function gravar(clipe: Clipe, campos: Partial<Clipe>): Clipe {
  Object.assign(clipe, campos);
  for (const campo in campos) if (campos[campo] === undefined) delete clipe[campo];
  return clipe;
}

/**
 * A copy that shares no nested record with the clip, and neither the key by which the page finds it nor the moments at which
 * the person has framed it.
 */
export function copiaDoClipe(clipe: Clipe): Clipe {
  const copia = copiar(clipe);
  delete copia._id;
  if (copia.chaves) copia.chaves = copia.chaves.map(semMomento);
  return copia;
}

/** The name by which things know a shot, and the pieces that a cut makes of it. */
export function novoPlano(): string {
  return `p${Math.random().toString(36).slice(2, 10)}`;
}

/** For one operation: the copies of one old group share one new id, which nothing in the project has. */
export function novosGrupos({ trilhas }: Pick<Projeto, 'trilhas'>): Grupos {
  const usados = new Set(trilhas.flatMap(({ clipes }) => clipes.map(({ grupo }) => grupo)));
  const novos = new Map<unknown, string>();
  return (antigo) => {
    const id = novos.get(antigo) ?? grupoLivre(usados);
    novos.set(antigo, id);
    usados.add(id);
    return id;
  };
}

/** How many timeline seconds into the clip a stretch of its file begins, and the fields that play only it. */
function trechoNoClipe(clipe: Clipe, { inicio, fim }: Trecho): { desde: number; campos: Partial<Clipe> } {
  const antes = clipe.reverso ? fimNoArquivo(clipe) - fim : inicio - clipe.entrada;
  // A still keeps its frame, and each stretch stands for its share of the time.
  const escala = tempoParado(clipe) / duracaoBruta(clipe);
  if (escala) return { desde: antes * escala, campos: { congelar: arredondar((fim - inicio) * escala, 3) } };
  return {
    desde: tempoDePercorrer(clipe, antes),
    campos: { entrada: inicio, saida: fim, ...rampaDoPedaco(clipe, inicio, fim) },
  };
}

type Metades = [antes: Partial<Clipe>, depois: Partial<Clipe>];

function metadesParadas(clipe: Clipe, rel: number): Metades {
  return [{ congelar: rel }, { congelar: tempoParado(clipe) - rel }];
}

function metadesDoArquivo(clipe: Clipe, rel: number): Metades {
  const pedaco = (entrada: number, saida: number | null) => {
    const rampa = rampaDoPedaco(clipe, entrada, saida);
    const { envelopeVelocidade: exata } = rampaDoPedaco(clipe, entrada, saida, escreverExatos);
    const _rampaCortada = exata ? { escrita: rampa.envelopeVelocidade, exata } : undefined;
    return { entrada, saida, ...rampa, _rampaCortada };
  };
  const { entrada, saida, reverso } = clipe;
  const corte = tempoNoArquivoComReverso(clipe, rel);
  const [cedo, tarde] = [pedaco(entrada, corte), pedaco(corte, saida)];
  return reverso ? [tarde, cedo] : [cedo, tarde];
}

function fadesDasMetades(clipe: Clipe, rel: number): Metades {
  const duracao = duracaoPorDividir(clipe);
  return [
    fadesEntre(clipe, duracao, { inicio: 0, fim: rel }),
    fadesEntre(clipe, duracao, { inicio: rel, fim: duracao }),
  ];
}

function grupoLivre(usados: ReadonlySet<unknown>): string {
  const sorteio = Math.floor(Math.random() * 36 ** 4);
  const id = `g${Date.now().toString(36)}${sorteio.toString(36).padStart(4, '0')}`;
  return usados.has(id) ? grupoLivre(usados) : id;
}
