// What becomes of a film when only some stretches of one clip stay. Every tool that cuts by sound or by speech asks
// here, for a person and for an agent: whoever wants to change what a cut takes along changes this file.

import { acompanharFilme, cartelaSemDitas, criarDonoDeCartela, type Dita } from './cartelas.ts';
import { novosGrupos } from './divisao.ts';
import { envelopeSemTrechos } from './envelope.ts';
import { arredondar } from './numeros.ts';
import {
  type Cartela,
  type Clipe,
  duracaoNaTimeline,
  fimDoClipe,
  fimNoArquivo,
  MENOR_TRECHO,
  PARTE_DA_TRANSICAO,
  type PalavraCronometrada,
  type Projeto,
  porInicio,
  type Trecho,
  type Trilha,
} from './projeto.ts';
import {
  type CorteEmPedacos,
  cortarEmPedacos,
  pedacosComIdentidade,
  tempoNaTimeline,
  trechoNaTimeline,
  trechoNoArquivo,
  vaosFechados,
} from './trechos.ts';
import { type ClipeNaTrilha, repartirSom, vinculadosA } from './vinculos.ts';

export type PedidoDeCorte = ClipeNaTrilha & {
  /** What stays, in seconds of the clip's file. */
  trechos: readonly Trecho[];
  /** What is said in that file, where it is known: the captions lose the words that go. */
  fala?: Fala | undefined;
  /** The next clip begins where the last piece ends, whatever gap or transition lay between them. */
  emendar?: boolean;
};

/** The words of a file, and for each a flag: 1 kept, 0 struck. */
export type Fala = { palavras: readonly PalavraCronometrada[]; mantidas: readonly number[] };

export type CorteDoFilme = Pick<CorteEmPedacos, 'pedacos' | 'deslocamento'> & {
  /** Where the material of each clip that was made or moved began before. */
  lugaresAntigos: Map<Clipe, number>;
};

/** The clip that is cut, and the film that closes up with it where that clip is its separated sound. */
type QueFecham = readonly [cortado: ClipeNaTrilha, ...filme: ClipeNaTrilha[]];

/** A span of the timeline that stays, and the piece of the cut clip that it is played with. */
type Passagem = Trecho & { recuo: number; pedaco: number };

/** Seconds by which rounding, or a hand, puts a caption beside its words. */
const ATRASO_MINIMO = 0.1;

/** Cuts that are closer than this to an edge come from rounding. */
const QUASE = 0.002;

/**
 * Changes the project in place; null when no stretch lies inside the clip's trim, and then nothing is changed. The
 * linked sound or film is cut at the same moments, what follows on the track moves along with all that is linked to
 * it, and cards go with the film whose words they show. Music and other tracks stay, and so do locked ones; whether
 * the clip's own track is locked is for the caller to ask.
 */
export function cortarNoFilme(
  projeto: Pick<Projeto, 'trilhas'>,
  { trilha, clipe, trechos, fala, emendar = false }: PedidoDeCorte,
): CorteDoFilme | null {
  const emPedacos = cortarEmPedacos(clipe, trechos);
  if (!emPedacos) return null;
  repartirSom(projeto, trilha);
  const ligados = vinculadosA(projeto, [clipe]).filter((ligado) => ligado.trilha !== trilha);
  // Cut by way of its separated sound, a film closes up as if it had been cut itself.
  const filme = trilha.tipo === 'audio' && ligados.find((ligado) => ligado.trilha.tipo === 'video');
  const fecham: QueFecham = filme ? [{ trilha, clipe }, filme] : [{ trilha, clipe }];
  const trilhasQueFecham = new Set(fecham.map((lugar) => lugar.trilha));
  const seguintes = fecham.flatMap((lugar) =>
    lugar.trilha.clipes.filter(
      (um) => um.inicio > lugar.clipe.inicio && !ligados.some((ligado) => ligado.clipe === um),
    ),
  );
  const seguinte = seguintes.toSorted(porInicio)[0];
  const corte = seguinte ? comOSeguinte(emPedacos, { clipe, ligados, seguinte, emendar }) : emPedacos;
  // Under a transition the next clip has begun, and what stands there moves with it.
  const fim = Math.min(fimDoClipe(clipe), seguinte?.inicio ?? Number.POSITIVE_INFINITY);
  const vaos = vaosFechados(corte, emendar && seguinte ? seguinte.inicio : fim);

  if (fala) riscarNasLegendas(projeto, fecham, fala);
  const levarCartelas = acompanharFilme(projeto, { falada: trilha });
  const partes = new Map([
    [clipe, new Map(corte.pedacos.map((pedaco, i) => [pedaco, corte.lugaresAntigos[i]!]))],
    ...cortarLigados(projeto, { clipe, corte, ligados }),
  ]);
  const companheiros = vinculadosA(projeto, seguintes).filter(
    (lugar) => !trilhasQueFecham.has(lugar.trilha) && !partes.has(lugar.clipe),
  );
  const movidos = new Map(
    [...seguintes, ...companheiros.map((lugar) => lugar.clipe)].map((movido) => [movido, movido.inicio]),
  );

  const tocados = new Set([...partes.keys(), ...movidos.keys()]);
  for (const uma of projeto.trilhas) {
    if (!uma.clipes.some((um) => tocados.has(um))) continue;
    if (trilhasQueFecham.has(uma) || seguemTodos(uma, vaos[0], tocados))
      uma.envelope &&= envelopeSemTrechos(uma.envelope, vaos);
    for (const um of uma.clipes.filter((candidato) => movidos.has(candidato)))
      um.inicio = Math.max(0, arredondar(um.inicio + corte.deslocamento, 3));
    uma.clipes = uma.clipes.flatMap((um) => [...(partes.get(um)?.keys() ?? [um])]).sort(porInicio);
  }
  levarCartelas(partes);
  if (fala && foiAplicado(clipe, fala)) for (const pedaco of corte.pedacos) delete pedaco.textoCortado;
  const lugaresAntigos = new Map([...partes.values(), movidos].flatMap((lugares) => [...lugares]));
  return { pedacos: corte.pedacos, deslocamento: corte.deslocamento, lugaresAntigos };
}

/** With `emendar`, the cut's shift joins the next clip on. Else that one keeps its distance, as far as it can. */
function comOSeguinte(
  corte: CorteEmPedacos,
  {
    clipe,
    ligados,
    seguinte,
    emendar,
  }: { clipe: Clipe; ligados: readonly ClipeNaTrilha[]; seguinte: Clipe; emendar: boolean },
): CorteEmPedacos {
  const ultimo = corte.pedacos.at(-1)!;
  const sobreposto = fimDoClipe(clipe) - seguinte.inicio;
  const cabe = PARTE_DA_TRANSICAO * Math.min(duracaoNaTimeline(ultimo), duracaoNaTimeline(seguinte));
  if (!emendar && sobreposto <= cabe) return corte;
  // A sound that outlasts its film is heard to its end first.
  const sobra = Math.max(0, ...ligados.map((ligado) => fimDoClipe(ligado.clipe) - fimDoClipe(clipe)));
  const deslocamento = fimDoClipe(ultimo) + (emendar ? sobra : -cabe) - seguinte.inicio;
  return { ...corte, deslocamento: arredondar(deslocamento, 3) };
}

/** Whether the words that the person has struck on the text screen are out now. */
function foiAplicado({ textoCortado }: Clipe, { mantidas }: Fala): boolean {
  return textoCortado?.every((marca, i) => marca || !mantidas[i]) ?? false;
}

/** Whether all that the track plays after this moment goes along: its volume line then does too. */
function seguemTodos({ clipes }: Trilha, vao: Trecho | undefined, tocados: ReadonlySet<Clipe>): boolean {
  return clipes.every((clipe) => tocados.has(clipe) || !vao || fimDoClipe(clipe) <= vao.inicio + QUASE);
}

/** Takes the struck words out of the cards that show what this film says. */
function riscarNasLegendas(projeto: Pick<Projeto, 'trilhas'>, fecham: QueFecham, fala: Fala): void {
  const [{ trilha, clipe }] = fecham;
  const donoDe = criarDonoDeCartela(projeto, trilha);
  const deTexto = projeto.trilhas.filter(({ tipo, trancada }) => tipo === 'texto' && !trancada);
  const atrasos = new Map<Cartela, number>();
  for (const cartela of deTexto.flatMap(({ textos }) => textos)) {
    const dono = cartela.fim > clipe.inicio ? donoDe(cartela) : undefined;
    if (fecham.some((lugar) => lugar.trilha === dono?.trilha))
      atrasos.set(cartela, atrasoDe(cartela, dono?.clipe));
  }
  const ditas = ditasNaTimeline(fecham, fala, [...atrasos.keys()]);
  for (const uma of deTexto)
    uma.textos = uma.textos.flatMap((cartela) => {
      const atraso = atrasos.get(cartela);
      if (atraso === undefined) return cartela;
      const naHora = { ...cartela, inicio: cartela.inicio - atraso, fim: cartela.fim - atraso };
      const resta = cartelaSemDitas(naHora, ditas);
      if (resta === naHora) return cartela;
      return resta ? { ...resta, inicio: resta.inicio + atraso, fim: resta.fim + atraso } : [];
    });
}

/** A trim in the studio moves the film under its captions, which then stand beside what they say. */
function atrasoDe({ inicio, _ouvidaAos: ouvidaAos }: Cartela, clipe: Clipe | undefined): number {
  if (!clipe || ouvidaAos === undefined) return 0;
  if (ouvidaAos < clipe.entrada || ouvidaAos > fimNoArquivo(clipe)) return 0;
  const atraso = inicio - tempoNaTimeline(clipe, ouvidaAos);
  return Math.abs(atraso) < ATRASO_MINIMO ? 0 : atraso;
}

/**
 * Where the words are heard, also those of the pieces beside the clip, over which a caption may reach. They come in the
 * order in which captions write them: that of the file.
 */
function ditasNaTimeline(
  [{ trilha, clipe: cortado }]: QueFecham,
  { palavras, mantidas }: Fala,
  cartelas: readonly Cartela[],
): Dita[] {
  const sobre = cartelas.filter(({ inicio }) => inicio < fimDoClipe(cortado));
  const de = Math.min(...sobre.map(({ inicio }) => inicio));
  const ate = Math.max(...sobre.map(({ fim }) => fim));
  return trilha.clipes
    .filter((um) => um.caminho === cortado.caminho && um.inicio < ate && fimDoClipe(um) > de)
    .flatMap((um) =>
      palavras.flatMap((palavra, i) => {
        const { inicio, fim } = trechoNaTimeline(um, { inicio: palavra.de, fim: palavra.ate });
        const meio = (inicio + fim) / 2;
        if (meio < um.inicio || meio >= fimDoClipe(um)) return [];
        return { texto: palavra.texto, de: inicio, ate: fim, fica: um !== cortado || Boolean(mantidas[i]) };
      }),
    )
    .sort((a, b) => (cortado.reverso ? b.de - a.de : a.de - b.de));
}

/** What a clip was cut into, and where the material of each piece began before. */
type Sobras = [cortado: Clipe, pedacos: Map<Clipe, number>];

/** The linked clips keep the same moments of the timeline, and pieces that play together stay linked. */
function cortarLigados(
  projeto: Pick<Projeto, 'trilhas'>,
  { clipe, corte, ligados }: { clipe: Clipe; corte: CorteEmPedacos; ligados: readonly ClipeNaTrilha[] },
): Sobras[] {
  const passagens = passagensDe(clipe, corte);
  const grupos = novosGrupos(projeto);
  const grupoDe = (pedaco: number): string | undefined => (pedaco ? grupos(pedaco) : clipe.grupo);
  const sobras = ligados.map(({ clipe: ligado }): Sobras => {
    const ficam = passagens
      .map((uma) => ({
        ...uma,
        inicio: Math.max(uma.inicio, ligado.inicio),
        fim: Math.min(uma.fim, fimDoClipe(ligado)),
      }))
      .filter(({ inicio, fim }) => fim - inicio >= MENOR_TRECHO);
    const trechos = ficam.map((uma) => trechoNoArquivo(ligado, uma));
    const pedacos = pedacosComIdentidade(ligado, ligado.reverso ? trechos.toReversed() : trechos);
    for (const [i, { inicio, recuo, pedaco }] of ficam.entries()) {
      const grupo = grupoDe(pedaco);
      Object.assign(pedacos[i]!, { inicio: arredondar(inicio - recuo, 3), grupo });
      Object.assign(corte.pedacos[pedaco]!, { grupo });
    }
    return [ligado, new Map(pedacos.map((pedaco, i) => [pedaco, ficam[i]!.inicio]))];
  });
  // What is heard or seen alone goes along with the piece before it.
  for (const [i, pedaco] of corte.pedacos.entries()) {
    const grupo = pedaco.grupo ?? corte.pedacos[i - 1]?.grupo;
    if (grupo) pedaco.grupo = grupo;
  }
  return sobras;
}

/** What stays of the timeline, before the clip and behind it too: a linked sound may begin earlier or last longer. */
function passagensDe(clipe: Clipe, { pedacos, lugaresAntigos, deslocamento }: CorteEmPedacos): Passagem[] {
  const passagens = pedacos.map((um, pedaco) => {
    const inicio = lugaresAntigos[pedaco]!;
    return { inicio, fim: inicio + duracaoNaTimeline(um), recuo: inicio - um.inicio, pedaco };
  });
  const [primeira, ultima] = [passagens[0]!, passagens.at(-1)!];
  const fim = fimDoClipe(clipe);
  if (primeira.inicio - clipe.inicio < QUASE) primeira.inicio = Number.NEGATIVE_INFINITY;
  else passagens.unshift({ inicio: Number.NEGATIVE_INFINITY, fim: clipe.inicio, recuo: 0, pedaco: 0 });
  if (fim - ultima.fim < QUASE) ultima.fim = Number.POSITIVE_INFINITY;
  else
    passagens.push({
      inicio: fim,
      fim: Number.POSITIVE_INFINITY,
      recuo: -deslocamento,
      pedaco: ultima.pedaco,
    });
  return passagens;
}
