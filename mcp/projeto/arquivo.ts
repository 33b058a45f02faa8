// Loads and saves a project for a tool. A save never overwrites what somebody else saved meanwhile.

import { acabarComOFilme, filmeAntes } from '../../comum/cortes.ts';
import { mensagemDe } from '../../comum/erros.ts';
import { duracaoDoFilme } from '../../comum/projeto.ts';
import { escrito, registro } from '../../comum/registro.ts';
import {
  carregarComVersao,
  type Projeto,
  ProjetoMaisNovo,
  ProjetoMudou,
  porInicio,
  salvar,
  salvarSobre,
} from '../../motor/lib/filme/projeto.ts';
import { continuacaoDe } from '../../motor/lib/mesa/continuacoes.ts';
import { listarProjetos } from '../../motor/lib/mesa/projetos.ts';
import { ultimoSemArquivo } from '../../motor/lib/mesa/rascunhos.ts';
import { existe } from '../../motor/lib/sistema/existe.ts';
import { exigirProjeto } from '../caminhos.ts';
import { chamada } from '../chamada.ts';
import { avisos, desencavalarLegendas } from './cartelas.ts';
import { compararComContado, contar } from './contado.ts';
import { notarOApagado } from './escondido.ts';
import { medirClipes } from './medidas.ts';
import { avisoDosFadesDepoisDoFim } from './mudo.ts';
import { notarOOuvido } from './ouvido.ts';
import { type Resumo, resumo } from './resumo.ts';
import { exigirMesmosSegundos } from './segundos.ts';

/** `arquivo` is absolute, and `versao` stands for the bytes that were read. */
export type Carregado = { arquivo: string; projeto: Projeto; versao: string };

/** Changes the project in place. It may run again, on a project read anew: keep slow work and effects out. */
export type Mudanca<T> = (projeto: Projeto, arquivo: string) => T | Promise<T>;

/** For `gravar`: replace whatever the file holds. */
export const QUALQUER_VERSAO = Symbol();

const REPETICOES = 3;
const RECENTES_CITADOS = 5;
/** Milliseconds. An older film without a file may have been given up. */
const UM_DIA = 86_400_000;

/** For reading. To change a project, call `editar`. */
export async function carregar(caminho: string): Promise<Carregado> {
  const arquivo = await exigirProjeto(caminho);
  if (!(await existe(arquivo))) throw new Error(`projeto não existe: ${arquivo}${await osDaPessoa()}`);
  const { projeto, versao } = await carregarComVersao(arquivo).catch((erro: unknown) => {
    if (erro instanceof ProjetoMaisNovo) throw erro;
    throw new Error(
      `o projeto ${arquivo} está corrompido (${mensagemDe(erro).slice(0, 80)}). Restaure de um backup ou recrie com criar_projeto — sobrescrever exige sobrescrever:true.`,
    );
  });
  chamada().aoLerProjeto?.();
  compararComContado(projeto);
  await medirClipes(projeto);
  exigirMesmosSegundos(projeto);
  return { arquivo, projeto, versao };
}

/** Loads, changes and saves. Answers the summary, with the fields that `mudanca` returns beside it. */
export async function editar<T>(caminho: string, mudanca: Mudanca<T>): Promise<Resumo & T> {
  const { resumo, valor, aviso } = await alterar(caminho, mudanca);
  return { ...resumo, ...valor, ...(aviso && { aviso: avisos(escrito(registro(valor).aviso), aviso) }) };
}

/** As `editar`, for a tool that builds its answer in another way. */
export async function alterar<T>(
  caminho: string,
  mudanca: Mudanca<T>,
): Promise<{ resumo: Resumo; valor: T; aviso: string | undefined }> {
  for (let repetida = 0; repetida <= REPETICOES; repetida++) {
    const { arquivo, projeto, versao } = await carregar(caminho);
    const [antes, durava] = [filmeAntes(projeto), duracaoDoFilme(projeto)];
    const notas = [notarOApagado(projeto), notarOOuvido(projeto)];
    const valor = await mudanca(projeto, arquivo);
    acabarComOFilme(projeto, antes);
    try {
      const resumo = await gravar(arquivo, projeto, versao);
      const encurtou = duracaoDoFilme(projeto) < durava;
      return {
        resumo,
        valor,
        aviso: avisos(
          await avisoDeOutroArquivo(arquivo),
          ...(await Promise.all(notas.map((avisoDaNota) => avisoDaNota()))),
          encurtou && avisoDosFadesDepoisDoFim(projeto),
        ),
      };
    } catch (erro) {
      if (!(erro instanceof ProjetoMudou)) throw erro;
    }
  }
  throw new Error('o projeto mudou enquanto eu gravava — tente de novo. Nada foi alterado.');
}

/** Saves over this version of the file, or with null where there is none; fails with `ProjetoMudou` otherwise. */
export async function gravar(
  arquivo: string,
  projeto: Projeto,
  versao: string | null | typeof QUALQUER_VERSAO,
): Promise<Resumo> {
  await medirClipes(projeto);
  // The model sorts when it saves, and the summary's indices must be those that the next call finds.
  for (const { clipes, textos } of projeto.trilhas)
    for (const itens of [clipes, textos]) itens.sort(porInicio);
  desencavalarLegendas(projeto);
  // Before the save: a call that fails must not have changed the file.
  const resposta = resumo(projeto, arquivo);
  // A measure that was killed half way may have returned half its data.
  chamada().signal.throwIfAborted();
  // The letter makes it greater than the random ids of earlier versions.
  projeto._edicaoDeAgente = `t${Date.now()}${chamada().agente ?? ''}`;
  await (versao === QUALQUER_VERSAO ? salvar(projeto, arquivo) : salvarSobre(projeto, arquivo, versao));
  contar(projeto);
  return resposta;
}

/** Once for each time that the person has called the film otherwise. */
export async function avisoDeOutroArquivo(arquivo: string): Promise<string | undefined> {
  const continuacao = await continuacaoDe(arquivo);
  const lido = chamada().contado?.lido;
  if (!continuacao || (lido && lido.quando > continuacao.quando)) return undefined;
  return `a pessoa deu outro nome a este filme e continua em ${continuacao.arquivo}: o que ela muda lá não aparece em ${arquivo}, nem o contrário. Se é do filme dela que se trata, veja estado_projeto com o novo caminho e continue nele`;
}

/** The film that the person speaks of is most often the one on which they worked last. It may have no file yet. */
async function osDaPessoa(): Promise<string> {
  // Without the list, the refusal still names the path that is wrong.
  const salvos = await listarProjetos().catch(() => []);
  const lugares = salvos.filter(({ deFora }) => !deFora).map(({ arquivo }) => arquivo);
  const legiveis = await Promise.all(lugares.map((arquivo) => exigirProjeto(arquivo).catch(() => [])));
  const citados = legiveis.flat().slice(0, RECENTES_CITADOS);
  const semArquivo = await ultimoSemArquivo();
  return [
    semArquivo &&
      Date.now() - semArquivo.quando < UM_DIA &&
      `. A pessoa tem no editor um filme não salvo, ainda sem arquivo (${semArquivo.nome}): se é dele que se trata, peça que ela o salve com Ctrl+S (⌘S no Mac), e ele aparece na pasta de projetos`,
    citados.length > 0 && `. Os mais recentes na pasta de projetos: ${citados.join('; ')}`,
  ]
    .filter(Boolean)
    .join('');
}
