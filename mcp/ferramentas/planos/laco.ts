// The measure-and-correct loop: runs a plan, measures its film, moves the plan's levers by the measured error and
// runs it again. Every pass starts from the project as it was before the first, and the one with the fewest faults stays.

import { isDeepStrictEqual } from 'node:util';
import type { Passada, RelatoDoLaco } from '../../../comum/api.ts';
import { mensagemDe } from '../../../comum/erros.ts';
import { escrito, registro, registros } from '../../../comum/registro.ts';
import { VOLUME_DA_REDE, volumeDoExport } from '../../../comum/volume-da-rede.ts';
import { corrigir } from '../../../motor/lib/agente/correcoes.ts';
import { alvoDoPlano, type Metas, validarMetas } from '../../../motor/lib/agente/metas.ts';
import { hashDoPlano, type Plano, passosDe } from '../../../motor/lib/agente/plano.ts';
import { existe } from '../../../motor/lib/sistema/existe.ts';
import { type Lixo, novoLixo } from '../../../motor/lib/sistema/lixo.ts';
import { carregar } from '../../projeto.ts';
import { anexar, filmeDe, hashDaEdicao, LETRAS_DO_ERRO, retratar, ultimoDoTipo } from './historico.ts';
import { materialDe, medir } from './medir.ts';
import { faltasDe, type Guardada, guardar, type Medida, restaurar, semProveito } from './melhor.ts';
import {
  type Execucao,
  executarCorrigido,
  executarPlanoNucleo,
  type Recomeco,
  type Resposta,
} from './nucleo.ts';

type Pedido = { projeto: string; plano: Plano; passadas: number; orcamentoSegundos: number; metas: unknown };

/** One run of the loop. The passes fill in what may be absent. */
type Laco = {
  medicao: typeof medir;
  projeto: string;
  dado: Plano;
  metas: Metas;
  limite: number;
  orcamentoMs: number;
  comeco: number;
  passadas: Passada[];
  /** The oracles whose levers have made the film worse. */
  presas: Set<string>;
  lixo: Lixo;
  primeiraExecucao?: Execucao;
  ultimaExecucao?: Execucao;
  ultimaMedida?: Medida;
  /** From the end on, the pass whose film is there. */
  melhor?: Medida & { guardada?: Guardada };
};

const PASSADAS_MAX = 3;

/** Refuses only what is asked of the loop itself. A pass that fails is told in the report. */
export async function executarPlanoComLaco(
  { projeto, plano, passadas, orcamentoSegundos, ...pedido }: Pedido,
  medicao = medir,
): Promise<Resposta & { verificacao: { disponivel: true } & RelatoDoLaco }> {
  if (passadas < 1 || passadas > PASSADAS_MAX)
    throw new Error(`passadas=${passadas} fora de 1 a ${PASSADAS_MAX}. Nada foi feito.`);
  if (orcamentoSegundos < 1)
    throw new Error(`orcamentoSegundos=${orcamentoSegundos} precisa ser ≥ 1. Nada foi feito.`);
  const laco: Laco = {
    medicao,
    projeto,
    dado: plano,
    metas: validarMetas(pedido.metas),
    limite: Math.trunc(passadas),
    orcamentoMs: orcamentoSegundos * 1000,
    comeco: performance.now(),
    passadas: [],
    presas: new Set(),
    lixo: novoLixo(),
  };
  const relato = (await relatoGravado(laco)) ?? (await rodar(laco));
  const { planoFinal, jaAplicado } = relato;
  const semPassada = { projeto, plano: planoFinal, passos: [], ...(jaAplicado && { jaAplicado }) };
  return { ...(laco.ultimaExecucao?.resposta ?? semPassada), verificacao: { disponivel: true, ...relato } };
}

/** The report of the last run, where running again could tell nothing new. */
async function relatoGravado({ projeto, dado, metas }: Laco): Promise<RelatoDoLaco | null> {
  // The first pass explains a file that can't be read.
  const retrato = await retratar(projeto).catch(() => null);
  const ultimo = retrato && ultimoDoTipo(retrato, 'laco');
  if (!ultimo || ultimo.planoOriginal !== hashDoPlano(dado) || ultimo.depoisHash !== retrato.identidade)
    return null;
  const relato = registro(ultimo.relato);
  // The cause of an error may be gone by now, and a verdict on other goals says nothing about these.
  if (registros(relato.passadas).some(({ erro }) => erro) || !isDeepStrictEqual(relato.metas, metas))
    return null;
  const filme = filmeDe(dado, retrato.historico);
  if (passosDe(dado, 'renderizar').length && !(filme && (await existe(filme)))) return null;
  const aviso =
    'este plano já passou pelo laço neste projeto e nada mudou desde então — relato gravado, nada repetido';
  // `registrar` wrote this record.
  return { ...(relato as RelatoDoLaco), jaAplicado: true, aviso };
}

async function rodar(laco: Laco): Promise<RelatoDoLaco> {
  const { passadas, orcamentoMs, metas } = laco;
  let motivoParada: string;
  let voltou: number | null;
  try {
    motivoParada = await passarAteParar(laco);
    voltou = await ficarComAMelhor(laco);
  } finally {
    await laco.lixo.esvaziar();
  }
  const { melhor } = laco;
  const ultima = passadas.at(-1)!;
  const ok = aprovada(ultima);
  const planoOriginal = hashDoPlano(laco.dado);
  const planoFinal = melhor?.passada.hash ?? planoOriginal;
  const relato = {
    ok,
    passadas,
    motivoParada,
    planoOriginal,
    planoFinal,
    convergiuEm: ok ? ultima.n : null,
    orcamentoMs,
    metas,
    levouMs: desde(laco.comeco),
    oraculos: melhor?.passada.medidas ?? [],
    ...(voltou && { aviso: `o projeto e o filme são os da passada ${voltou}, a que teve menos falhas` }),
  };
  // Without its record the run is only repeated by the next call; the report is true all the same.
  await registrar(laco, relato).catch(() => {});
  if (!melhor || planoFinal === planoOriginal) return relato;
  return { ...relato, planoFinalPassos: melhor.plano.passos };
}

/** Gives the number of the pass to which project and film went back; null where the last one is the best. */
async function ficarComAMelhor(laco: Laco): Promise<number | null> {
  const { melhor, passadas, projeto } = laco;
  if (!melhor?.guardada || melhor.passada === passadas.at(-1)) return null;
  if (!(await restaurar(melhor.guardada, projeto))) {
    laco.melhor = laco.ultimaMedida!;
    return null;
  }
  laco.ultimaExecucao = melhor.execucao;
  return melhor.passada.n;
}

/** Gives the reason for stopping. */
async function passarAteParar(laco: Laco): Promise<string> {
  let plano = laco.dado;
  let recomeco: Recomeco | undefined;
  let movidas: string[] = [];
  for (let n = 1; ; n++) {
    const passada = await passar(laco, plano, n, recomeco);
    const melhor = laco.melhor?.passada ?? passada;
    const parada = motivoDeParar(passada, melhor, laco.limite);
    if (parada) return parada;
    if (melhor !== passada)
      for (const oraculo of semProveito(melhor.medidas, passada.medidas, movidas)) laco.presas.add(oraculo);

    // Before the budget is looked at: the report then still tells what would have been done.
    const base = laco.melhor?.plano ?? plano;
    const correcao = await corrigir(base, melhor.medidas, materialDe(base), laco.presas);
    if (!correcao.plano) return `reprovado sem alavanca: ${correcao.causa}`;
    passada.correcoes = correcao.correcoes;
    movidas = correcao.movidas;
    if (correcao.semSaida.length) passada.semAlavanca = correcao.semSaida;
    const seguinte = faltaDeTempo(laco, passada) ?? (await recomecar(laco, correcao.plano, n + 1));
    if (typeof seguinte === 'string') return seguinte;
    recomeco = seguinte;
    plano = correcao.plano;
  }
}

async function passar(laco: Laco, plano: Plano, n: number, recomeco?: Recomeco): Promise<Passada> {
  const comeco = performance.now();
  const passada: Passada = { n, hash: hashDoPlano(plano), correcoes: [], levouMs: 0, medidas: [] };
  laco.passadas.push(passada);
  try {
    const execucao = await (recomeco
      ? executarCorrigido(laco.projeto, plano, recomeco)
      : executarPlanoNucleo(laco.projeto, plano));
    laco.primeiraExecucao ??= execucao;
    laco.ultimaExecucao = execucao;
    const { aplicado = false, jaAplicado = false, passos } = execucao.resposta;
    passada.execucao = { aplicado, jaAplicado, passos: passos.length };
    // From the plan that was given: in a corrected one the render's target is the lever, not the goal.
    const lufs = laco.metas.lufs ?? alvoDoPlano(laco.dado) ?? (await alvoDoProjeto(laco)) ?? VOLUME_DA_REDE;
    passada.medidas = await laco.medicao(plano, laco.projeto, execucao.filme, { ...laco.metas, lufs });
    laco.ultimaMedida = { plano, passada, execucao };
    if (faltasDe(passada.medidas) <= faltasDe(laco.melhor?.passada.medidas ?? passada.medidas))
      laco.melhor = laco.ultimaMedida;
  } catch (erro) {
    passada.erro = mensagemDe(erro).slice(0, LETRAS_DO_ERRO);
  }
  passada.levouMs = desde(comeco);
  return passada;
}

/** For a plan that names no loudness, or the destination that keeps the project's. */
async function alvoDoProjeto({ projeto, dado }: Laco): Promise<number | null> {
  const { destino, audio } = (await carregar(projeto)).projeto;
  const pedido = escrito(passosDe(dado, 'renderizar')[0]?.args.destino);
  return volumeDoExport(pedido || destino, audio.normalizar);
}

function motivoDeParar(passada: Passada, melhor: Passada, limite: number): string | null {
  const { n, erro, medidas } = passada;
  if (erro !== undefined) return `erro na passada ${n}: ${erro}`;
  if (aprovada(passada)) return `convergiu na passada ${n}`;
  if (medidas.every(({ indeterminado }) => indeterminado))
    return 'nenhum oráculo conseguiu medir o resultado (sem áudio, sem cartela, sem movimento): sem medida não há aprovação';
  if (n < limite) return null;
  const falhas = melhor.medidas
    .filter(({ bloqueia }) => bloqueia)
    .map(({ oraculo, mensagem }) => `${oraculo} — ${mensagem}`);
  return `${limite} passada(s) sem convergir: ${falhas.join('; ')}`;
}

function aprovada({ medidas }: Passada): boolean {
  return medidas.some(({ indeterminado }) => !indeterminado) && !medidas.some(({ bloqueia }) => bloqueia);
}

/** Why the budget allows no pass after this one; null when it does. */
function faltaDeTempo({ comeco, orcamentoMs }: Laco, passada: Passada): string | null {
  const { n, levouMs } = passada;
  const gastoMs = desde(comeco);
  if (gastoMs + levouMs <= orcamentoMs) return null;
  const [gastos, levou, teto] = [gastoMs, levouMs, orcamentoMs].map((ms) => Math.round(ms / 1000));
  if (gastoMs <= orcamentoMs)
    return `orçamento: ${gastos} s gastos, a passada anterior levou ${levou} s e o teto é ${teto} s — não iniciei a passada ${n + 1}`;
  passada.correcaoNaoAplicada = true;
  return `orçamento de ${teto} s estourado depois da passada ${n} (${gastos} s): a correção foi calculada mas não aplicada`;
}

/** Where the corrected plan starts, or the reason why it must not run. */
async function recomecar(laco: Laco, corrigido: Plano, seguinte: number): Promise<Recomeco | string> {
  const { projeto, dado, primeiraExecucao, ultimaExecucao } = laco;
  const naoIniciei = `não iniciei a passada ${seguinte}`;
  const agora = await retratar(projeto).catch(mensagemDe);
  if (typeof agora === 'string') return `${naoIniciei}: ${agora}`;
  if (!agora || agora.identidade !== ultimaExecucao!.identidade)
    return `o projeto foi alterado por outro programa durante o laço — a alteração foi mantida e ${naoIniciei}`;

  try {
    if (laco.melhor) laco.melhor.guardada ??= await guardar(laco.melhor.execucao, agora, laco.lixo);
  } catch (erro) {
    return `${naoIniciei}, que escreveria sobre a melhor: ${mensagemDe(erro)}`;
  }
  const { antes, resposta } = primeiraExecucao!;
  const comum = { planoOriginal: hashDoPlano(dado), agora };
  if (!resposta.jaAplicado || passosDe(dado, 'criar_projeto').length) return { ...comum, partida: antes };
  // The loop found the edit already made, so it has no project from before the edit to start from.
  if (hashDaEdicao(corrigido) === hashDaEdicao(dado)) return { ...comum, partida: 'aplicada' };
  return `a correção muda a edição, que já estava aplicada antes do laço e seria aplicada duas vezes — ${naoIniciei}`;
}

async function registrar({ projeto, ultimaExecucao }: Laco, relato: RelatoDoLaco): Promise<void> {
  const agora = await retratar(projeto);
  if (!agora?.identidade) return;
  const { planoOriginal, planoFinal, ok, passadas } = relato;
  // An edit that was saved after the last pass's commit was never measured, and must not count as approved.
  const medido = relato.aviso || !passadas.at(-1)?.erro;
  const depoisHash = ultimaExecucao && medido ? ultimaExecucao.identidade : agora.identidade;
  const quando = new Date().toISOString();
  await anexar(projeto, [
    { tipo: 'laco', planoOriginal, planoFinal, ok, passadas: passadas.length, relato, quando, depoisHash },
  ]);
}

function desde(comeco: number): number {
  return Math.round(performance.now() - comeco);
}
