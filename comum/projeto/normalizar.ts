// Turns any project ever saved, or written by hand, into a complete record: it fills what is missing,
// repairs what is out of range and keeps every key that it doesn't know.

import { ativa, movem } from '../chaves.ts';
import { tamanhoDoQuadro } from '../formatos.ts';
import { FPS_VALIDOS, LIMITES, prender } from '../limites.ts';
import { numero } from '../numeros.ts';
import { quadroDe } from '../quadro-das-chaves.ts';
import { copiar, escrito, type Registro, registro, registros, sobre } from '../registro.ts';
import { acertarProjeto } from './especies.ts';
import { completarClipe, completarTexto } from './itens.ts';
import { type MedirDuracao, type NovoId, trilhasDaVersao1 } from './migrar.ts';
import { CORES_TRILHA, PROJETO_PADRAO, TIPOS_DE_TRILHA, TRILHA_PADRAO, VERSAO } from './padroes.ts';
import type { Projeto, TipoDeTrilha, Trilha } from './tipos.ts';

type OpcoesDeNormalizar = {
  duracaoDe?: MedirDuracao | undefined;
  /** For a render, which refuses a value of the wrong kind by its name. Everyone else gets the default for it. */
  manterEspecies?: boolean;
};

export type Normalizador = {
  /** A complete project; the one given stays as it is. */
  normalizar(bruto?: unknown, opcoes?: OpcoesDeNormalizar): Projeto;
  /** A track that fits those already there. The caller adds it. */
  novaTrilha(projeto: Pick<Projeto, 'trilhas'>, tipo?: TipoDeTrilha, nome?: string): Trilha;
};

/** Page and engine make their ids differently; everything else is the same record. */
export function criarNormalizador(novoId: NovoId): Normalizador {
  return {
    normalizar(bruto, { duracaoDe, manterEspecies } = {}) {
      const dados = copiar(registro(bruto));
      return normalizar(manterEspecies ? dados : acertarProjeto(dados), novoId, duracaoDe);
    },
    novaTrilha: ({ trilhas }, tipo = 'video', nome = '') => ({
      ...copiar(TRILHA_PADRAO),
      id: novoId(inicial(tipo)),
      tipo,
      nome: nome || `${doTipo(tipo).nome} ${trilhas.filter((trilha) => trilha.tipo === tipo).length + 1}`,
      cor: corDaPosicao(trilhas.length),
      altura: doTipo(tipo).altura,
    }),
  };
}

/** The raw record's version when it is newer than this program's, else 0. */
export function versaoFutura(bruto: unknown): number {
  const versao = numero(registro(bruto).versao);
  return versao > VERSAO ? versao : 0;
}

function normalizar(dados: Registro, novoId: NovoId, duracaoDe: MedirDuracao | undefined): Projeto {
  const versao1 = !dados.trilhas && Boolean(dados.clipes || dados.textos);
  const { clipes, textos, ...resto } = dados;
  const projeto = sobre(PROJETO_PADRAO, versao1 ? resto : dados);
  // A newer version stays: a save by accident must not lie about the format.
  projeto.versao = versaoFutura(dados) || VERSAO;
  projeto.fps = FPS_VALIDOS.find((fps) => fps === numero(projeto.fps)) ?? PROJETO_PADRAO.fps;
  projeto.audio = sobre(PROJETO_PADRAO.audio, registro(dados.audio));
  projeto.marca = sobre(PROJETO_PADRAO.marca, registro(dados.marca));
  projeto.trilhas = versao1
    ? trilhasDaVersao1(dados, novoId, duracaoDe)
    : registros(dados.trilhas).map((trilha, posicao) => normalizarTrilha(trilha, posicao, novoId));
  if (!projeto.trilhas.length)
    projeto.trilhas.push({ ...copiar(TRILHA_PADRAO), id: novoId('v'), nome: 'Vídeo 1' });
  separarIds(projeto.trilhas);
  anotarQuadroDasChaves(projeto);
  return projeto;
}

/**
 * Keyframes without a note belong to the frame in which the project was saved, which may change from now on. At that time
 * they overruled a ready move even where they stood still.
 */
function anotarQuadroDasChaves({ trilhas, formato, encaixe }: Projeto): void {
  const [L, A] = tamanhoDoQuadro(formato, '1080p');
  for (const clipe of trilhas.flatMap(({ clipes }) => clipes)) {
    const { chaves, _quadroDasChaves: feitas } = clipe;
    if (!chaves?.length || feitas?.encaixe) continue;
    const quadro = quadroDe(clipe, { proporcao: L / A, encaixe });
    clipe._quadroDasChaves = { ...quadro, ...(feitas ?? { presas: true }) };
    if (ativa(chaves) && !movem(chaves)) clipe.movimento = 'nenhum';
  }
}

/**
 * An edit finds its track by the id: of two that share one, it would always reach the first. The second gets the same
 * new id at every reading.
 */
function separarIds(trilhas: readonly Trilha[]): void {
  const usados = new Set<string>();
  for (const trilha of trilhas) {
    const { id } = trilha;
    for (let n = 2; usados.has(trilha.id); n++) trilha.id = `${id}-${n}`;
    usados.add(trilha.id);
  }
}

/** An unnamed track is numbered by its place among all, while a new one counts those of its kind. */
function normalizarTrilha(dados: Registro, posicao: number, novoId: NovoId): Trilha {
  const trilha = sobre(TRILHA_PADRAO, dados);
  const { nome, altura } = doTipo(trilha.tipo);
  trilha.id ||= novoId(inicial(trilha.tipo));
  trilha.nome ||= `${nome} ${posicao + 1}`;
  trilha.cor ||= corDaPosicao(posicao);
  prender(trilha, LIMITES.trilha, TRILHA_PADRAO);
  trilha.altura = Math.max(altura, numero(trilha.altura));
  trilha.clipes = registros(dados.clipes).map(completarClipe).sort(porInicio);
  trilha.textos = registros(dados.textos).map(completarTexto).sort(porInicio);
  return trilha;
}

/** Kinds that this program doesn't know are drawn like pictures. */
function doTipo(tipo: TipoDeTrilha): { nome: string; altura: number } {
  return Object.hasOwn(TIPOS_DE_TRILHA, escrito(tipo)) ? TIPOS_DE_TRILHA[tipo] : TIPOS_DE_TRILHA.video;
}

function inicial(tipo: unknown): string {
  return escrito(tipo).charAt(0) || 'v';
}

function corDaPosicao(posicao: number): string {
  return CORES_TRILHA[posicao % CORES_TRILHA.length] ?? TRILHA_PADRAO.cor;
}

export function porInicio(a: { inicio: number }, b: { inicio: number }): number {
  return a.inicio - b.inicio;
}
