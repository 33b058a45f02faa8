// From a reference film to its package on disk. Every refusal comes before the measuring, and nothing is
// written until all of it is done.

import { stat } from 'node:fs/promises';
import { basename, isAbsolute, join, parse, relative, sep } from 'node:path';
import { chave } from '../../../../comum/a-traduzir.ts';
import type { Receita, ResumoDaReferencia } from '../../../../comum/api.ts';
import { registro } from '../../../../comum/registro.ts';
import { gravarAtomico } from '../../sistema/gravar.ts';
import { MAQUINA, type Maquina } from '../../sistema/plataforma.ts';
import { resumoDe } from '../../sistema/resumo.ts';
import { duracaoPerdida } from '../oraculos.ts';
import { ARQUIVOS } from './contrato.ts';
import { escreverCsv } from './csv.ts';
import { type InventarioDeFilme, inventario } from './inventario.ts';
import { medirTudo, type OpcoesDeMedicao } from './medir.ts';
import { montarPacote } from './montar.ts';
import { lerReceita, nomeDoPacote } from './pacotes.ts';
import { escreverPrompt } from './prompt.ts';
import { escreverRelatorio } from './relatorio.ts';
import { derivar } from './ritmo.ts';

export type OpcoesDeExtracao = OpcoesDeMedicao & {
  /** The package's folder. Without it, a folder in `pastaBase`; without both, one beside the film. */
  saida?: string | undefined;
  pastaBase?: string | undefined;
  /** Replaces the package of another film in that folder. */
  sobrescrever?: boolean | undefined;
  /** Stands for the path from the package to the film, also when it is null. */
  caminhoRelativo?: string | null | undefined;
  /** Of the recipe's `reference`. */
  id?: string | undefined;
};

export type Extracao = {
  pasta: string;
  arquivos: Record<'relatorio' | 'timeline' | 'receita' | 'prompt', string>;
  receita: Receita;
  resumo: ResumoDaReferencia;
};

const DANIFICADO = 'não consegui abrir o vídeo de referência: o arquivo está incompleto ou danificado';

/** A film that ends this little before its header says is still worth measuring. */
const PERDA_TOLERADA_MS = 1000;

export async function extrair(
  arquivo: string,
  opcoes: OpcoesDeExtracao = {},
  maquina: Maquina = MAQUINA,
): Promise<Extracao> {
  const inv = await conferirFilme(arquivo, opcoes);
  const sha256 = await hashDoArquivo(arquivo);
  const pasta = pastaDoPacote(arquivo, sha256, opcoes);
  if (!opcoes.sobrescrever) await recusarPacoteAlheio(pasta, sha256);

  const m = await medirTudo(arquivo, inv, opcoes, maquina);
  const d = derivar(inv, m);
  const { caminhoRelativo = relative(pasta, arquivo) } = opcoes;
  const pacote = montarPacote(arquivo, inv, m, d, {
    ...opcoes,
    sha256,
    caminhoRelativo: seAoAlcance(caminhoRelativo),
  });

  const { receita } = pacote;
  const gravar = (nome: string, texto: string) => gravarAtomico(join(pasta, nome), texto);
  const arquivos = {
    relatorio: await gravar(ARQUIVOS.report, escreverRelatorio(pacote, inv, basename(arquivo))),
    timeline: await gravar(ARQUIVOS.timeline, escreverCsv(pacote.registros)),
    receita: await gravar(ARQUIVOS.recipe, `${JSON.stringify(receita, null, 2)}\n`),
    prompt: await gravar(ARQUIVOS.recreation_prompt, escreverPrompt(receita)),
  };
  return {
    pasta,
    arquivos,
    receita,
    resumo: { ...d, loudness: m.loudness, regras: receita.reusable_rules.length },
  };
}

export function hashDoArquivo(arquivo: string): Promise<string> {
  return resumoDe(arquivo, 'sha256');
}

async function conferirFilme(arquivo: string, { aoAndar }: OpcoesDeExtracao): Promise<InventarioDeFilme> {
  const dados = await stat(arquivo).catch(() => null);
  if (!dados?.isFile()) throw new Error(`o vídeo de referência não existe: ${arquivo}`);
  if (!dados.size) throw new Error('o vídeo de referência está vazio (0 bytes)');
  aoAndar?.(chave('conferindo o arquivo…'));
  const { duracao, ...inv } = await inventario(arquivo).catch((cause) => {
    throw new Error(DANIFICADO, { cause });
  });
  if (!inv.temVideo || !duracao)
    throw new Error('o arquivo não tem imagem legível: a extração precisa de um vídeo');
  if (await estaCortado(arquivo)) throw new Error(DANIFICADO);
  return { duracao, ...inv };
}

/** A download that stopped keeps a header with the full length: its missing part would be reported as one long shot. */
async function estaCortado(arquivo: string): Promise<boolean> {
  // A film whose packets can't be listed is taken at its header's word.
  const perda = await duracaoPerdida(arquivo).catch(() => null);
  return (perda?.medida?.erroMs ?? 0) < -PERDA_TOLERADA_MS;
}

function pastaDoPacote(arquivo: string, sha256: string, { saida, pastaBase }: OpcoesDeExtracao): string {
  if (saida) return saida;
  if (pastaBase) return join(pastaBase, nomeDoPacote(arquivo, sha256));
  const { dir, name } = parse(arquivo);
  return join(dir, `${name}-referencia`);
}

async function recusarPacoteAlheio(pasta: string, sha256: string): Promise<void> {
  const guardado = registro(registro(await lerReceita(pasta)).reference).sha256;
  if (guardado && guardado !== sha256)
    throw new Error(`a pasta ${pasta} já guarda o pacote de OUTRA referência; escolha outra pasta de saída`);
}

/** A path that climbs two folders or more would show whoever gets the package how the person's disk is laid out. */
function seAoAlcance(caminho: string | null): string | null {
  return !caminho || isAbsolute(caminho) || caminho.startsWith(`..${sep}..${sep}`) ? null : caminho;
}
