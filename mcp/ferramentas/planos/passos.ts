// Runs the steps of a plan. Each is a tool of the agent interface, called in this process with all its checks.

import { basename } from 'node:path';
import { mensagemDe } from '../../../comum/erros.ts';
import { type Registro, registro } from '../../../comum/registro.ts';
import { type Passo, PLANAVEIS, type Plano, passosDe } from '../../../motor/lib/agente/plano.ts';
import type { Ferramenta } from '../../ferramenta.ts';
import * as cadeia from '../cadeia.ts';
import * as capas from '../capas.ts';
import * as clipes from '../clipes.ts';
import * as cortes from '../cortes.ts';
import * as entrega from '../entrega.ts';
import * as imagem from '../imagem.ts';
import * as legendas from '../legendas.ts';
import * as projeto from '../projeto.ts';
import * as texto from '../texto.ts';

/** `n` is the step's place in its plan, from 1. With `falaIncerta`, its plan accepts that no speech is heard. */
export type Numerado = Passo & { n: number; falaIncerta: boolean };

/** `quando` is the moment at which the step ended. */
export type Feito = { passo: Numerado; resumo: Registro | undefined; quando: string };

/** `erro` names the step. */
type Falha = { passo: Numerado; erro: string };

export type Rodada = { feitos: Feito[]; falha?: Falha };

export const FERRAMENTAS_DE_PLANO = [cadeia, capas, clipes, cortes, entrega, imagem, legendas, projeto, texto]
  .flatMap<Ferramenta>((familia) => familia.FERRAMENTAS)
  .filter(({ nome }) => PLANAVEIS.some((planavel) => planavel === nome));

/** What the history keeps of a tool's answer as it is. The loop reads the `aviso` of `legendar` there. */
const RESUMIDOS = [
  'duracao',
  'formato',
  'cartelas',
  'quantas',
  'tamanhoMB',
  'levou',
  'alvoLufs',
  'aviso',
  'substituidas',
];

export function numerados(plano: Plano): Numerado[] {
  const falaIncerta = passosDe(plano, 'legendar').some(({ args }) => args.semFala === true);
  return plano.passos.map((passo, i) => ({ ...passo, n: i + 1, falaIncerta }));
}

/** One after another on this project file, up to the first that fails. */
export async function rodarPassos(passos: readonly Numerado[], arquivo: string): Promise<Rodada> {
  const feitos: Feito[] = [];
  for (const passo of passos) {
    try {
      const resposta = await rodarPasso(passo, arquivo);
      feitos.push({ passo, resumo: resumirPasso(registro(resposta)), quando: new Date().toISOString() });
    } catch (erro) {
      return { feitos, falha: { passo, erro: erroDoPasso(passo, erro) } };
    }
  }
  return { feitos };
}

export function ferramentaDe({ ferramenta }: Passo): Ferramenta {
  return FERRAMENTAS_DE_PLANO.find(({ nome }) => nome === ferramenta)!;
}

/** The argument by which a step's tool takes the project, where it takes one. */
export function campoDoAlvo(passo: Passo): string | undefined {
  if (passo.ferramenta === 'criar_projeto') return 'caminho';
  return 'projeto' in ferramentaDe(passo).propriedades ? 'projeto' : undefined;
}

export function comAlvo(passo: Passo, arquivo: string): Registro {
  const campo = campoDoAlvo(passo);
  return campo ? { ...passo.args, [campo]: arquivo } : passo.args;
}

/** Without the tool's own "Nada foi alterado": only the executor knows what the plan has changed by then. */
export function erroDoPasso({ n, ferramenta }: Numerado, erro: unknown): string {
  const frase = mensagemDe(erro).replace(/\s*Nada foi (?:alterado|gerado|gravado)[^.]*\.?/g, '');
  return `passo ${n} (${ferramenta}): ${frase}`;
}

async function rodarPasso(passo: Numerado, arquivo: string): Promise<unknown> {
  try {
    return await ferramentaDe(passo).executar(comAlvo(passo, arquivo));
  } catch (erro) {
    // A recipe that judges by energy takes music for speech. The film that comes next must still be made.
    if (!(erro instanceof legendas.SemCartelas && passo.falaIncerta)) throw erro;
    return { quantas: 0, aviso: 'não ouvi fala no material: sem legendas, o .srt não foi gravado' };
  }
}

function resumirPasso(resposta: Registro): Registro | undefined {
  const { arquivo, capas } = resposta;
  const campos = [
    ...RESUMIDOS.map((campo) => [campo, resposta[campo]]),
    ['arquivo', typeof arquivo === 'string' ? basename(arquivo) : undefined],
    ['capas', Array.isArray(capas) ? capas.length : undefined],
  ].filter(([, valor]) => valor !== undefined);
  return campos.length ? Object.fromEntries(campos) : undefined;
}
