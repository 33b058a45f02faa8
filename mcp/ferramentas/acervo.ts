// The tools for what the person has outside any project: the beats of their music, their skills, and the
// speech in their folders.

import { stat } from 'node:fs/promises';
import { basename, dirname } from 'node:path';
import type { ResultadoDeBatidas } from '../../comum/api.ts';
import { arredondar } from '../../comum/numeros.ts';
import * as importadas from '../../motor/lib/agente/skills.ts';
import { batidas, PERIODICIDADE_MINIMA } from '../../motor/lib/clipe/audio.ts';
import * as acervo from '../../motor/lib/fala/acervo.ts';
import { existe } from '../../motor/lib/sistema/existe.ts';
import { chamada } from '../chamada.ts';
import {
  caminho,
  caminhos,
  comoVeio,
  emBranco,
  ferramenta,
  num,
  OBRIGATORIO,
  propria,
} from '../ferramenta.ts';
import { avisos, medir } from '../projeto.ts';
import { IDIOMA_DA_FALA, MODELO_DE_FALA } from './legendas.ts';

/**
 * Declares three tools that need no project, and the helpers that check their input and word their
 * notices. Each handler gets arguments already read and, for paths, resolved; it tests what only
 * the disk can tell, calls the motor, and shapes the answer. What the person should know but is no
 * error travels in `aviso`, while a call that can't be done throws a sentence. The long tools pass
 * on the signal of the running call, so that cancelling it reaches the work.
 */
const ACOES = ['listar', 'ativar', 'desativar'] as const;
const ONDE_IMPORTAR = 'Configurações › Minhas skills e modelos';

/**
 * The family `batidas` bounds the numbers before the handler runs: sensitivity from 0.5 to 4,
 * limit from 1 to 2000. Both have defaults, so the handler can count on them.
 */
export const batidasMusica = ferramenta({
  nome: 'batidas_musica',
  descricao:
    'Acha as batidas de uma música e o andamento em BPM, para os cortes caírem no ritmo, e devolve os segundos ' +
    'exatos das batidas, e das meias batidas que têm um ataque forte. O BPM conta só as batidas; numa música muito ' +
    'rápida, pode ser a metade. Material sem batida marcada (voz, ambiente) devolve a lista vazia com o motivo, ' +
    'nunca um BPM inventado: só há batidas onde o som se repete a intervalos regulares (`periodicidade` ≥ 0,3), e ' +
    'fala e ruído branco voltam vazios. Uma batida em 0,0 s é achada.',
  familia: 'batidas',
  modo: 'longa',
  propriedades: {
    arquivo: caminho('a música, ou um vídeo com áudio', 'o arquivo', OBRIGATORIO),
    sensibilidade: num('um valor maior deixa só as batidas fortes', { padrao: 1.35 }),
    limite: num('quantas batidas devolver, no máximo', { padrao: 400 }),
  },
  async executar({ arquivo, sensibilidade, limite }) {
    // Being inside the call's folders doesn't mean that the file exists; without this test the
    // measuring would meet the missing file first.
    if (!(await existe(arquivo))) throw new Error(`o arquivo não existe: ${arquivo}`);
    const { temAudio, duracao } = await medir(arquivo);
    // No audio track is an error, whereas audio without a beat is a valid answer with an empty
    // list and a reason.
    if (!temAudio)
      throw new Error(`${basename(arquivo)} não tem trilha de áudio — não há música para medir.`);
    const achadas = await batidas(arquivo, { sensibilidade, signal: chamada().signal });
    // `quantas` is taken before the cut, so the agent can tell that beats were left out. The range
    // check lets a fraction through: with 2.5, `slice` returns 2 beats, and the `floor` makes the
    // notice say 2 as well.
    return {
      arquivo,
      duracao: arredondar(duracao, 2),
      quantas: achadas.batidas.length,
      bpm: achadas.bpm,
      batidas: achadas.batidas.slice(0, limite),
      periodicidade: achadas.periodicidade,
      aviso: avisoDasBatidas(achadas, Math.floor(limite)),
    };
  },
});

export const skills = ferramenta({
  nome: 'skills',
  descricao:
    'Lista, liga ou desliga as skills que a pessoa importou: critérios de edição escritos em texto, como as ' +
    'regras de corte de um canal, um estilo de legenda ou uma lista de entrega. As ligadas entram na instrução ' +
    `do Diretor, até o teto de ${importadas.TETO_DIRETOR} caracteres. Importar é só pela interface (${ONDE_IMPORTAR}), ` +
    'porque é a pessoa que aponta a própria pasta. Nada aqui executa código: uma skill é texto.',
  propriedades: {
    acao: propria(`o que fazer: ${ACOES.join(' · ')}`, { type: 'string' }, lerAcao, { padrao: 'listar' }),
    id: propria(
      'o id da skill, como listar o mostra; obrigatório para ativar e desativar',
      { type: 'string' },
      (valor) => (typeof valor === 'string' ? valor : undefined),
    ),
  },
  // Listing ignores the id. That is why the schema can't require it, and why the other two actions
  // test it here; an empty id is refused like a missing one.
  async executar({ acao, id }) {
    if (acao === 'listar') return listarSkills();
    if (!id)
      throw new Error(`${acao} precisa do id da skill — chame skills com acao:"listar" para ver os ids`);
    // Only `ativar` and `desativar` get this far, so false means switching off. The name and state
    // in the answer are what `ativar` returned, not what was asked for.
    const { nome, ativa } = await importadas.ativar(id, acao === 'ativar');
    return { ok: true, skill: { id, nome, ativa } };
  },
});

export const indexarAcervo = ferramenta({
  nome: 'indexar_acervo',
  descricao:
    'Ouve todo o material de uma ou mais pastas, com as subpastas, e monta o índice de fala. É o passo caro (cem ' +
    'horas de material levam horas), feito uma vez: um arquivo já ouvido não é ouvido de novo, e a varredura pode ' +
    'ser interrompida sem perder o que já fez. Depois, buscar_fala responde na hora. Rode uma vez por pasta de ' +
    'material bruto.',
  modo: 'longa',
  propriedades: {
    pastas: caminhos('as pastas a varrer, com as subpastas', 'a pasta de material', OBRIGATORIO),
    idioma: IDIOMA_DA_FALA,
    modelo: MODELO_DE_FALA,
  },
  async executar({ pastas, idioma, modelo = 'auto' }) {
    // Every folder is tested before any work starts, so one bad path among several stops the call
    // with nothing done.
    await exigirPastas(pastas);
    await acervo.faxina(pastas);
    const rodada = await acervo.indexar(pastas, { idioma, modelo, signal: chamada().signal });
    // Read after the scan, so that it counts what this round added.
    const indice = await acervo.estado();
    // Where both have a field of the same name, the index's value wins over the round's. `aviso`
    // comes last because both may have one, and the spread alone would keep just the index's.
    return { ...rodada, ...indice, aviso: avisos(rodada.aviso, indice.aviso) };
  },
});

/**
 * The order here doesn't reach the agents; the full list is sorted by name.
 */
export const FERRAMENTAS = [batidasMusica, skills, indexarAcervo];

/**
 * The first case that fits decides: no beats, then no BPM, then a list cut at the limit. Undefined
 * means that there is nothing to tell. With 12 beats and a limit of 3 the notice gives both
 * numbers; with a limit of 12 there is none. Expects a whole `limite`, since it is printed as it
 * comes.
 */
export function avisoDasBatidas(achadas: ResultadoDeBatidas, limite: number): string | undefined {
  const { bpm, periodicidade = 0, motivo = 'nenhum ataque é forte o bastante' } = achadas;
  const quantas = achadas.batidas.length;
  if (quantas === 0) {
    // Without a regular pulse, no sensitivity finds a beat.
    const semPulso = periodicidade < PERIODICIDADE_MINIMA;
    return `nenhuma batida marcada — ${motivo}${semPulso ? '' : '. Tente sensibilidade menor (ex. 0.8).'}`;
  }
  if (!bpm) return 'poucas batidas para estimar o andamento (BPM indisponível)';
  if (quantas <= limite) return undefined;
  return `há ${quantas} batidas; devolvi as ${limite} primeiras (aumente "limite" ou a sensibilidade)`;
}

/**
 * A blank value answers undefined, which counts as absent, so the default `listar` applies.
 * Anything else must match exactly: "Ativar" with a capital is refused.
 */
function lerAcao(valor: unknown): (typeof ACOES)[number] | undefined {
  const acao = ACOES.find((nome) => nome === valor);
  if (acao || emBranco(valor)) return acao;
  throw new Error(`ação "${comoVeio(valor)}" não existe — use listar, ativar ou desativar`);
}

/**
 * Joins two views of the skills: all that were imported, and the instruction built from those that
 * are on. `texto` is what the Director really gets, already cut at the ceiling, while `total` is
 * the length before the cut. So 20,038 characters against a ceiling of 16,000 bring the notice.
 */
async function listarSkills() {
  const todas = await importadas.listar();
  const { texto, nomes, cortado, total, teto } = await importadas.instrucaoParaDiretor();
  return {
    skills: todas.map(({ id, nome, ativa, origem, tamanho, importadaEm }) => ({
      id,
      nome,
      ativa,
      origem,
      bytes: tamanho,
      importadaEm,
    })),
    total: todas.length,
    ligadas: nomes.length,
    caracteresNoDiretor: texto.length,
    teto,
    aviso: avisos(
      cortado &&
        `as skills ligadas somam ${total} caracteres e o teto é ${teto}: o Diretor recebe só o começo — desligue ou encurte`,
      todas.length === 0 && `nenhuma skill importada — o usuário importa em ${ONDE_IMPORTAR}`,
    ),
  };
}

async function exigirPastas(pastas: readonly string[]): Promise<void> {
  // A failed `stat` becomes null instead of rejecting the whole batch, so the results keep the
  // order of `pastas` and the index tells which one failed.
  const dados = await Promise.all(pastas.map((pasta) => stat(pasta).catch(() => null)));
  // Missing paths go first, over the whole list; after this every entry has its data, and the next
  // search finds only what exists but is no folder.
  const ausente = pastas.find((_, i) => !dados[i]);
  if (ausente) throw new Error(`a pasta não existe: ${ausente}`);
  const arquivo = pastas.find((_, i) => !dados[i]?.isDirectory());
  if (arquivo)
    throw new Error(
      `"${basename(arquivo)}" é um ARQUIVO, não uma pasta — indexar_acervo varre pastas (informe ${dirname(arquivo)} ou a pasta do material). Para uma fala só, use legendar. Nada foi alterado.`,
    );
}
