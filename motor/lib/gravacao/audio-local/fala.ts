// Narration in a neural voice. The same request gives the same file.

import type {
  EstadoDoAudioLocal,
  NarracaoNeural,
  PedidoDeFalaNeural,
  SomEntregue,
  VozNeural,
} from '../../../../comum/api.ts';
import { numero } from '../../../../comum/numeros.ts';
import { escrito } from '../../../../comum/registro.ts';
import {
  acabar,
  arquivoPara,
  jaFeito,
  LUFS_VOZ,
  PASTA_VOZ,
  type PorConferir,
  RecusaDeAudio,
  temSom,
  textoParaNarrar,
} from '../som-gerado.ts';
import { BIBLIOTECA_VAZIA, listarNeurais, slug } from './biblioteca.ts';
import { estado, indisponivel, pastaDasVozes } from './estado.ts';
import { type Comando, type Controle, comoTexto, comSaidaCrua, naFila, rodar } from './rodar.ts';

/**
 * What `validarFala` leaves of a request once its checks have passed. `gerar` and `comandoDe` read
 * these values without testing them again, so a new rule belongs there.
 */
type Fala = {
  motor: EstadoDoAudioLocal;
  /** What is to be spoken: of a preview, the first sentence. */
  texto: string;
  /**
   * Set by comparing with the whole text, so the preview of a text that is one short sentence
   * doesn't count as cut.
   */
  cortado: boolean;
  voz: VozNeural;
  cartoon: number;
  estilo: string;
  previa: boolean;
};

/**
 * Measured on the whole text, even when only a preview is asked for.
 */
export const TETO_CARACTERES = 2000;
/** The tone of a library voice. */
export const CARTOON = { min: 0.7, max: 1.6 };
const LETRAS_DA_PREVIA = 160;
const PERFIS_NA_RECUSA = 12;

export async function validarFala(pedido: PorConferir<PedidoDeFalaNeural>): Promise<Fala> {
  const motor = await estado();
  if (!motor.voz && motor.locucao.length === 0) throw indisponivel(motor.motivo ?? BIBLIOTECA_VAZIA);
  const inteiro = textoParaNarrar(pedido.texto);
  if (inteiro.length > TETO_CARACTERES)
    throw new Error(
      `o texto tem ${inteiro.length} caracteres e o teto da voz neural é ${TETO_CARACTERES} (≈ 2,5 min de fala): divida em duas ou mais cartelas`,
    );
  const voz = escolherVoz(escrito(pedido.voz), await listarNeurais(motor));
  const cartoon = numero(pedido.cartoon ?? 1);
  if (cartoon < CARTOON.min || cartoon > CARTOON.max)
    throw new Error(`o tom (cartoon) vai de ${CARTOON.min} a ${CARTOON.max} — 1,0 é a voz natural`);
  // Parentheses go because `comandoDe` puts its own pair around the style: "(calma)" becomes
  // "calma" here and "(calma)" again in the command.
  const estilo = escrito(pedido.estilo).slice(0, 120).replace(/[()]/g, '').trim();
  if (voz.locucao && (cartoon !== 1 || estilo))
    throw new Error(
      'tom (cartoon) e estilo existem só nas vozes da biblioteca brasileira — a locução por idioma usa a voz padrão do modelo',
    );
  const previa = Boolean(pedido.previa);
  // The model speaks at about real time: hearing a voice must not cost the whole narration.
  const texto = previa ? primeiraFrase(inteiro) : inteiro;
  return { motor, texto, cortado: texto !== inteiro, voz, cartoon, estilo, previa };
}

export function falar(
  pedido: PorConferir<PedidoDeFalaNeural>,
  controle: Controle = {},
): Promise<NarracaoNeural> {
  return naFila(async (vez) => {
    const fala = await validarFala(pedido);
    const { texto, cortado, voz, cartoon, estilo, previa } = fala;
    // The list holds what changes the sound, taken after the checks, so a style typed with or
    // without parentheses leads to the same file. `previa` is in it too, which keeps the preview
    // of a one-sentence text apart from its full narration.
    const arquivo = arquivoPara(
      pedido.pasta || PASTA_VOZ(),
      [previa ? 'previa' : 'narracao', slug(pedido.nome), voz.perfil],
      ['neural', texto, voz.perfil, estilo, cartoon, previa],
    );
    // Asked a second time behind `vez`, which comes from `Promise.allSettled`: an earlier job that
    // failed doesn't fail this one.
    const pronto = () => jaFeito(arquivo, LUFS_VOZ);
    // An equal request may have made the file while this one waited.
    const som = (await pronto()) ?? (await vez.then(pronto)) ?? (await gerar(fala, arquivo, controle));
    const dito = { previa, texto, cortado, caracteres: texto.length };
    return { ...som, voz: voz.id, nome: voz.nome, motor: 'neural', ...dito };
  });
}

/**
 * Takes a profile with or without the "neural:" prefix. The sentence names at most 12 profiles,
 * while the refusal's `vozes` carries the id of each voice.
 */
function escolherVoz(pedida: string, vozes: readonly VozNeural[]): VozNeural {
  const perfil = pedida.replace(/^neural:/, '').trim();
  const voz = vozes.find((uma) => uma.perfil === perfil);
  if (voz) return voz;
  const primeiras = vozes.slice(0, PERFIS_NA_RECUSA).map((uma) => uma.perfil);
  const lista = primeiras.join(', ') + (vozes.length > PERFIS_NA_RECUSA ? '…' : '');
  throw new RecusaDeAudio(
    `a voz neural "${perfil || '(vazia)'}" não existe — as da biblioteca são: ${lista}`,
    {
      vozes: vozes.map(({ id }) => id),
    },
  );
}

export function primeiraFrase(texto: string): string {
  // The mark must be followed by a blank or the end: "Custa 3.5 reais. Leve já." gives "Custa 3.5
  // reais.", not "Custa 3.". A text without such a mark is taken whole.
  const frase = /^.+?[.!?…](?= |$)/.exec(texto)?.[0] ?? texto;
  if (frase.length <= LETRAS_DA_PREVIA) return frase;
  // Drops the piece of a word that the cut at 160 can leave. Without a blank there is nothing to
  // drop, and the result has 161 characters with the ellipsis.
  return `${frase.slice(0, LETRAS_DA_PREVIA).replace(/ \S*$/, '')}…`;
}

function gerar(fala: Fala, arquivo: string, controle: Controle): Promise<SomEntregue> {
  return comSaidaCrua(arquivo, async (base) => {
    await rodar(comandoDe(fala, base), controle);
    const cru = `${base}.wav`;
    // `rodar` goes by the exit status alone, which doesn't prove that a sound was written.
    if (!(await temSom(cru))) throw new Error('o motor de voz terminou sem gravar o áudio — tente de novo');
    const semDuracao = 'a narração saiu sem duração legível — tente de novo';
    const dito = fala.previa ? {} : { texto: fala.texto };
    return acabar(cru, arquivo, { lufs: LUFS_VOZ, ...dito, semDuracao });
  });
}

function comandoDe({ motor: { raiz, dados }, texto, voz, estilo, cartoon }: Fala, base: string): Comando {
  if (voz.locucao) {
    const args = [comoTexto(texto), '--lang', voz.idioma, '--saida', base];
    return { raiz, programa: 'voz', args, env: { VOZ_DIR: pastaDasVozes(dados) } };
  }
  const args = ['falar', voz.perfil, comoTexto(texto), '--saida', base];
  // The opening parenthesis also keeps a style that starts with a hyphen from reading as an
  // option, so it needs no `comoTexto`.
  if (estilo) args.push('--estilo', `(${estilo})`);
  if (cartoon !== 1) args.push('--cartoon', `${cartoon}`);
  return { raiz, programa: 'estudio-voz', args };
}
