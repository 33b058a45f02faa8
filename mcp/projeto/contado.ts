// An agent names clips and cards by their places on the tracks, as the last answer told them that it had when it sent the call.
// Its own calls may have changed those places since, which this module follows. So may a person who works on the same film, and
// the call would then change another clip than the one that is meant.

import { numero } from '../../comum/numeros.ts';
import {
  type Cartela,
  type Clipe,
  NOTAVEL,
  type Projeto,
  type Trilha,
  trechoDoClipe,
} from '../../comum/projeto.ts';
import { chamada } from '../chamada.ts';

/** A number for each clip and card of a track. It stays with them for as long as only the agent changes the film. */
export type Marcas = { clipes: number[]; textos: number[] };

export type FilmeContado = {
  projeto: Projeto;
  /** For each track of the film. */
  marcas: Marcas[];
  /** How many of somebody else's changes the agent's tools had met by then. */
  mudancas: number;
  /** When it was told, in milliseconds since 1970. */
  quando: number;
  /** The film by which the agent counts its seconds, where a refusal has told of a later one than the last answer. */
  noTempo?: Projeto | undefined;
};

export type Contado = {
  /** As the last answer told it that had gone out when the call was sent. */
  lido: FilmeContado;
  /** As the agent's tools have left it since: what differs from it was changed by somebody else. */
  agora: FilmeContado;
};

/** What the running call reports of the film that its answer tells. A clip or card without a mark has 0. */
export type Relato = { projeto: unknown; marcas: Marcas[]; mudou: boolean };

type ItensDaTrilha = Pick<Trilha, 'clipes' | 'textos'>;

/** A symbol goes along when an edit copies a clip's fields into a new record, and never reaches the file. */
const MARCA = Symbol('marca');

/** Tracks of which it is known whose the places are. Those of a film that another call of the agent has just written aren't. */
const comparadas = new WeakSet<Trilha>();
/** Tracks on which the places stand for other clips or cards than the agent's tools have left there. */
const mudadas = new WeakSet<Trilha>();
/** Films of which somebody else has changed the places or the times. */
const mudados = new WeakSet<Projeto>();
/** By the marks of a track's clips that an answer has told, those of when calls sent together had left most clips there. */
const auges = new WeakMap<readonly number[], readonly number[]>();

/** Call it for each project that was just read. */
export function compararComContado(projeto: Projeto): void {
  const { contado, agente } = chamada();
  if (!contado) return;
  const { agora } = contado;
  // Another tool of the agent has written since, which has not answered yet, or doesn't tell the tracks.
  const daAgente = edicaoDe(projeto) > edicaoDe(agora.projeto) && ehEdicaoDe(projeto, agente);
  for (const [i, trilha] of projeto.trilhas.entries()) {
    const era = agora.projeto.trilhas[i];
    const noLugar = era !== undefined && mesmosLugares(era, trilha);
    if (noLugar) marcar(trilha, agora.marcas[i]!);
    if (noLugar || !daAgente) comparadas.add(trilha);
    if (!noLugar && !daAgente) mudadas.add(trilha);
    if (era && !daAgente && !mesmosTempos(era, trilha)) mudados.add(projeto);
  }
}

/** Call it with each project that an answer tells. */
export function contar(projeto: Projeto): void {
  chamada().aoContar?.({
    projeto,
    marcas: projeto.trilhas.map(({ clipes, textos }) => ({
      clipes: clipes.map(marcaDe),
      textos: textos.map(marcaDe),
    })),
    mudou: foiMudado(projeto),
  });
}

/** Whether somebody else has changed the film since the agent's tools last saw it. */
export function foiMudado(projeto: Projeto): boolean {
  return mudados.has(projeto) || projeto.trilhas.some((trilha) => mudadas.has(trilha));
}

/** The track that had this id, name or place when the call was sent, else the one that has it now. */
export function trilhaContada({ trilhas }: Projeto, ref: string | number): Trilha | undefined {
  const eram = chamada().contado?.lido.projeto.trilhas ?? [];
  const chamadas = (umas: readonly Trilha[]) => umas.find(({ id, nome }) => id === ref || nome === ref);
  const agora = (era: Trilha | undefined) => era && trilhas.find(({ id }) => id === era.id);
  const lugar = numero(ref, -1);
  return agora(chamadas(eram)) ?? chamadas(trilhas) ?? agora(eram[lugar]) ?? trilhas[lugar];
}

/**
 * The clip or card that had this place when the call was sent. A place that no answer had told is one of the film as it stands:
 * the agent has counted on its own calls. Refuses where somebody else has changed the track, or where the item is gone.
 */
export function itemContado<Campo extends keyof ItensDaTrilha>(
  trilha: Trilha,
  campo: Campo,
  lugar: number,
): ItensDaTrilha[Campo][number] | undefined {
  const { contado } = chamada();
  const itens: ItensDaTrilha[Campo][number][] = trilha[campo];
  if (mudadas.has(trilha)) throw outrosLugares(trilha);
  const marca = comoLida(trilha)?.marcas[campo][lugar];
  if (marca === undefined) return itens[lugar];
  const item = itens.find((um) => marcaDe(um) === marca);
  if (item) return item;
  if (contado?.lido.mudancas !== contado?.agora.mudancas) throw outrosLugares(trilha);
  throw new Error(
    `o que tinha o índice ${lugar} na trilha "${trilha.nome}" já saiu ou foi trocado por outra chamada, enviada junto com esta. Os índices são os da última resposta recebida. Nada foi alterado.`,
  );
}

/**
 * The clips that this place may mean. Where calls sent together have added some to the track, it may be counted as before them, as
 * after them, or as now: who divides a clip and removes its second part has counted on.
 */
export function clipesContados(trilha: Trilha, lugar: number): Clipe[] {
  const { clipes } = trilha;
  const contados = [itemContado(trilha, 'clipes', lugar)];
  const lidas = comoLida(trilha)?.marcas.clipes;
  const marcas = clipes.map(marcaDe);
  if (lidas && marcas.some((marca) => !lidas.includes(marca))) {
    const antes = auges.get(lidas) ?? lidas;
    const auge = marcas.length > antes.length ? marcas : antes;
    auges.set(lidas, auge);
    contados.push(clipes[lugar], clipes[marcas.indexOf(auge[lugar] ?? 0)]);
  }
  return [...new Set(contados)].filter((clipe) => clipe !== undefined);
}

/** This clip as it was when the call was sent. Undefined for one that the agent didn't know. */
export function clipeComoContado(trilha: Trilha, clipe: Clipe): Clipe | undefined {
  const lida = comoLida(trilha);
  return lida?.clipes[lida.marcas.clipes.indexOf(marcaDe(clipe))];
}

/** The track as the agent knew it when it sent the call. Undefined for one that it can't have counted on, or that has no marks. */
function comoLida(trilha: Trilha): { clipes: Clipe[]; marcas: Marcas } | undefined {
  const { lido } = chamada().contado ?? {};
  const i = lido?.projeto.trilhas.findIndex(({ id }) => id === trilha.id) ?? -1;
  if (!lido || i < 0 || !comparadas.has(trilha)) return undefined;
  return { clipes: lido.projeto.trilhas[i]!.clipes, marcas: lido.marcas[i]! };
}

function outrosLugares({ nome }: Trilha): Error {
  return new Error(
    `a pessoa mudou o filme desde a última resposta, e os índices da trilha "${nome}" podem ser outros — veja estado_projeto e tente de novo. Nada foi alterado.`,
  );
}

function marcar({ clipes, textos }: Trilha, marcas: Marcas): void {
  for (const [i, clipe] of clipes.entries()) Object.assign(clipe, { [MARCA]: marcas.clipes[i] });
  for (const [i, cartela] of textos.entries()) Object.assign(cartela, { [MARCA]: marcas.textos[i] });
}

function marcaDe(item: (Clipe | Cartela) & { [MARCA]?: number }): number {
  return item[MARCA] ?? 0;
}

function edicaoDe({ _edicaoDeAgente = '' }: Projeto): string {
  return _edicaoDeAgente;
}

function ehEdicaoDe(projeto: Projeto, agente: string | undefined): boolean {
  return !agente || edicaoDe(projeto).endsWith(agente);
}

export function mesmosLugares(era: ItensDaTrilha, agora: ItensDaTrilha): boolean {
  const { clipes, textos } = era;
  return (
    clipes.length === agora.clipes.length &&
    textos.length === agora.textos.length &&
    clipes.every((clipe, i) => mesmoClipe(clipe, agora.clipes[i]!)) &&
    textos.every((cartela, i) => mesmaCartela(cartela, agora.textos[i]!, textos))
  );
}

/** Also when it was trimmed. Only the page gives clips an `_id`. */
function mesmoClipe(era: Clipe, agora: Clipe): boolean {
  if (era._id && agora._id) return era._id === agora._id;
  return era.caminho === agora.caminho && (era.entrada === agora.entrada || era.saida === agora.saida);
}

/** Also when its words were corrected: they are then no other card's. */
function mesmaCartela(era: Cartela, agora: Cartela, todas: readonly Cartela[]): boolean {
  if (era.texto === agora.texto) return true;
  return era.inicio === agora.inicio && !todas.some(({ texto }) => texto === agora.texto);
}

function mesmosTempos({ clipes }: ItensDaTrilha, agora: ItensDaTrilha): boolean {
  return clipes.every((clipe, i) => {
    const [a, b] = [clipe, agora.clipes[i]].map((um) => um && trechoDoClipe(um));
    return a && b && Math.max(Math.abs(a.inicio - b.inicio), Math.abs(a.fim - b.fim)) < NOTAVEL;
  });
}
