// Moves the levers of a plan by the errors measured on its film, never by a guess. No file is written here.

import { mensagemDe } from '../../../comum/erros.ts';
import { arredondar, limitar, numero } from '../../../comum/numeros.ts';
import { copiar, escrito, type Registro, registro, registros } from '../../../comum/registro.ts';
import { comVirgula } from '../analise/oraculos/resultado.ts';
import { sondar } from '../programas/sonda.ts';
import { existe } from '../sistema/existe.ts';
import { alvoDoPlano, FAIXA_LUFS } from './metas.ts';
import { type Plano, passosDe } from './plano.ts';
import { FAIXA_AJUSTES } from './receitas/ajustes.ts';
import { medirCorte } from './receitas/medir.ts';

/** What a correction reads of an oracle's result. Only one that `bloqueia` is corrected. */
export type Julgado = {
  oraculo: string;
  medida: unknown;
  alvo?: unknown;
  mensagem: string;
  bloqueia: boolean;
};

/**
 * `movidas` are the oracles whose levers moved; `semSaida` and `causa` tell the failures for which the plan has no lever.
 */
export type Correcao =
  | { plano: Plano; correcoes: string[]; movidas: string[]; semSaida: string[] }
  | { plano: null; causa: string };

type Falha = { medida: Registro; alvo: number; material: string | undefined };
type Desfecho = { moveu: boolean; frase: string };

/** Changes the plan that it is given. */
type Alavanca = (plano: Plano, falha: Falha) => Desfecho | Promise<Desfecho>;

/** From the harshest pause cut to none. */
export const ESCADA_PERFIL = ['agressivo', 'respiracao', 'pausas', 'nenhum'] as const;

/** In dBTP: the `limite` of a clip that names none, and the lowest that `audio_clipe` takes. */
const LIMITE_PADRAO = -1;
const LIMITE_MIN = -20;

/** A smaller move of the loudness target, in LU, would not show in the next measure. */
const MENOR_PASSO = 0.05;

const PEDEM_MENOS_PALAVRAS = ['longa', 'linhas', 'coluna'];

/** By oracle. Length and sync have none: no step shifts a clip's sound against its picture. */
const ALAVANCAS = new Map<string, Alavanca>([
  ['loudness', moverAlvoDoRender],
  ['picoReal', baixarLimites],
  ['legibilidade', mudarPalavras],
  ['palavraCortada', abrandarCorte],
]);

/**
 * Works on a copy. `material` is read only to count the pieces of a milder pause cut. The levers of the oracles in `presas`
 * have made the film worse, and stay.
 */
export async function corrigir(
  dado: Plano,
  resultados: readonly Julgado[],
  material?: string,
  presas: ReadonlySet<string> = new Set(),
): Promise<Correcao> {
  const plano = copiar(dado);
  const correcoes: string[] = [];
  const movidas: string[] = [];
  const semSaida: string[] = [];
  for (const { oraculo, medida, alvo, mensagem } of resultados.filter(({ bloqueia }) => bloqueia)) {
    const falha = { medida: registro(medida), alvo: numero(alvo), material };
    const { moveu, frase } = presas.has(oraculo)
      ? parado(`${oraculo}: ${mensagem} — a correção anterior piorou o filme, e não há mais alavanca`)
      : ((await ALAVANCAS.get(oraculo)?.(plano, falha)) ??
        parado(`${oraculo}: ${mensagem} — não há alavanca no plano para isto`));
    if (moveu) movidas.push(oraculo);
    (moveu ? correcoes : semSaida).push(frase);
  }
  if (correcoes.length) return { plano, correcoes, movidas, semSaida };
  return { plano: null, causa: semSaida.join('; ') || 'nada a corrigir' };
}

/** Gives the plan's pause cut this profile, and each piece that it will leave its own steps. Answers their number. */
export async function reescalarPorClipe(plano: Plano, perfil: string, material?: string): Promise<number> {
  const clipes = perfil === 'nenhum' ? 1 : await contarPedacos(material, perfil);
  const [corte] = passosDe(plano, 'cortar_pausas');
  if (perfil === 'nenhum') plano.passos = plano.passos.filter((passo) => passo !== corte);
  else if (corte) corte.args.perfil = perfil;
  for (const ferramenta of ['audio_clipe', 'legendar'] as const) {
    const [modelo] = passosDe(plano, ferramenta);
    if (!modelo) continue;
    const copias = Array.from({ length: clipes }, (_, clipe) => ({
      ferramenta,
      args: { ...modelo.args, clipe },
      razao: modelo.razao.replace(/clipe \d+/, `clipe ${clipe}`),
    }));
    plano.passos = plano.passos.flatMap((passo) => {
      if (passo === modelo) return copias;
      return passo.ferramenta === ferramenta ? [] : [passo];
    });
  }
  return clipes;
}

function moverAlvoDoRender(plano: Plano, { medida, alvo }: Falha): Desfecho {
  const [render] = passosDe(plano, 'renderizar');
  if (!render) return parado('loudness fora do alvo e o plano não renderiza');
  const medido = numero(medida.integrado);
  const atual = alvoDoPlano(plano) ?? medido;
  const novo = limitar(arredondar(atual + alvo - medido, 2), ...FAIXA_LUFS);
  if (typeof render.args.normalizar === 'number' && Math.abs(novo - atual) < MENOR_PASSO)
    return parado(
      `loudness: o alvo de render já está em ${atual} LUFS (fim do curso ${FAIXA_LUFS.join('…')}) e o arquivo mede ${comVirgula(medido, 1)} — não há mais alavanca`,
    );
  render.args.normalizar = novo;
  const mudanca = novo === atual ? 'mantido' : `de ${comVirgula(atual, 1)} para ${comVirgula(novo, 1)}`;
  return movido(
    `loudness mediu ${comVirgula(medido, 1)} LUFS (alvo ${alvo}): renderizar.normalizar ${mudanca} LUFS`,
  );
}

function baixarLimites(plano: Plano, { medida, alvo: teto }: Falha): Desfecho {
  const passos = passosDe(plano, 'audio_clipe');
  const pico = numero(medida.dBTP);
  const lido = `pico real ${comVirgula(pico, 1)} dBTP`;
  if (!passos[0])
    return parado(`${lido} acima do teto ${teto} e o plano não tem passo audio_clipe para limitar`);
  let baixou = false;
  for (const { args } of passos) {
    const atual = numero(args.limite, LIMITE_PADRAO);
    const novo = Math.max(LIMITE_MIN, arredondar(Math.min(atual, teto) - (pico - teto) - 0.1, 2));
    if (novo >= atual) continue;
    args.limite = novo;
    baixou = true;
  }
  return baixou
    ? movido(
        `${lido} (teto ${teto}): limite dos ${passos.length} audio_clipe baixado para ${passos[0].args.limite} dBTP`,
      )
    : parado(`${lido}: o limite dos clipes já está no mínimo (${LIMITE_MIN} dBTP)`);
}

function mudarPalavras(plano: Plano, { medida }: Falha): Desfecho {
  const passos = passosDe(plano, 'legendar');
  if (!passos[0]) return parado('cartelas ilegíveis e o plano não tem passo legendar para ajustar');
  const motivos = [...new Set(registros(medida.falhas).map(({ motivo }) => escrito(motivo)))];
  const menos = motivos.some((motivo) => PEDEM_MENOS_PALAVRAS.includes(motivo));
  const mais = motivos.includes('curta');
  const atual = numero(passos[0].args.palavras, 3);
  const novo = limitar(atual + (menos ? -1 : Number(mais)), ...FAIXA_AJUSTES.palavras);
  const quais = motivos.join('/');
  if (!menos && !mais)
    return parado(`legibilidade: ${quais}, e menos palavras por cartela não deixam a fala mais lenta`);
  if (novo === atual)
    return parado(
      `legibilidade: ${quais} e "palavras" já em ${atual} (fim do curso ${FAIXA_AJUSTES.palavras.join('–')})`,
    );
  for (const { args } of passos) args.palavras = novo;
  return movido(
    `legibilidade (${quais}): palavras por cartela de ${atual} para ${novo} nos ${passos.length} legendar`,
  );
}

async function abrandarCorte(plano: Plano, { medida, material }: Falha): Promise<Desfecho> {
  const [corte] = passosDe(plano, 'cortar_pausas');
  if (!corte) return parado('palavra cortada e o plano não tem cortar_pausas');
  const atual = escrito(corte.args.perfil) || 'pausas';
  const proximo = ESCADA_PERFIL.find((_, degrau) => ESCADA_PERFIL[degrau - 1] === atual);
  if (!proximo) return parado('palavra cortada com o perfil mais brando possível');
  try {
    const clipes = await reescalarPorClipe(plano, proximo, material);
    return movido(
      `${registros(medida.cortadas).length} palavra(s) cortada(s) com perfil ${atual}: perfil ${proximo}${proximo === 'nenhum' ? ' (sem corte)' : ''}, passos por clipe refeitos para ${clipes} clipe(s)`,
    );
  } catch (erro) {
    // The pass that was measured stands, and its report must still be given.
    return parado(`palavra cortada, e não consegui medir o perfil ${proximo}: ${mensagemDe(erro)}`);
  }
}

async function contarPedacos(arquivo: string | undefined, perfil: string): Promise<number> {
  if (!arquivo || !(await existe(arquivo))) return 1;
  const { duracao } = await sondar(arquivo);
  return Math.max(1, (await medirCorte({ arquivo, duracao }, perfil)).corte.trechos);
}

function movido(frase: string): Desfecho {
  return { moveu: true, frase };
}

function parado(frase: string): Desfecho {
  return { moveu: false, frase };
}
