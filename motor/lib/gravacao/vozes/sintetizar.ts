// A text becomes a levelled narration in one of the system's voices. The same request gives the same file.

import { mkdir } from 'node:fs/promises';
import { dirname } from 'node:path';
import { chave } from '../../../../comum/a-traduzir.ts';
import type { NarracaoDoSistema, PedidoDeNarracao, SomEntregue } from '../../../../comum/api.ts';
import { VELOCIDADE_DA_FALA } from '../../../../comum/limites.ts';
import { arredondar, numero } from '../../../../comum/numeros.ts';
import { emBranco, escrito } from '../../../../comum/registro.ts';
import { MAQUINA, type Maquina } from '../../sistema/plataforma.ts';
import { emComum } from '../../sistema/uma-vez.ts';
import {
  acabar,
  apagar,
  arquivoPara,
  jaFeito,
  LUFS_VOZ,
  PASTA_VOZ,
  type PorConferir,
  temSom,
  textoParaNarrar,
} from '../som-gerado.ts';
import { sintetizarCru } from './falar.ts';
import { escolherVoz, listar } from './lista.ts';
import type { Fala } from './sistemas.ts';

export const TETO_CARACTERES = 4000;
const WPM_BASE = 180;
const PREVIA_S = 12;
const CARACTERES_POR_S = 15;
/**
 * The fade starts at 11.75 s and reaches silence at 12 s, just where the cut falls.
 */
const FIM_DA_PREVIA = [`atrim=0:${PREVIA_S}`, `afade=t=out:st=${PREVIA_S - 0.25}:d=0.25`];

const AVISO_DO_TIPO = {
  padrao: '',
  personagem: chave(
    'esta é uma voz de personagem do sistema (mais caricata); para locução, prefira uma voz clássica como a primeira da lista',
  ),
  efeito: chave('esta é uma voz de efeito do sistema (robô, sino, sussurro…), não de locução'),
};

const juntos = emComum<SomEntregue>();

export async function sintetizar(
  pedido: PorConferir<PedidoDeNarracao>,
  maquina: Maquina = MAQUINA,
): Promise<NarracaoDoSistema> {
  const inteiro = textoParaNarrar(pedido.texto);
  // The limit applies to the whole text, even when only a preview of it will be spoken.
  if (inteiro.length > TETO_CARACTERES)
    throw new Error(
      `o texto tem ${inteiro.length} caracteres e o teto é ${TETO_CARACTERES} (≈ 4 min de fala): divida em duas ou mais cartelas e narre cada uma`,
    );
  const ritmo = wpmDe(pedido.velocidade);
  const lista = await listar({ idioma: escrito(pedido.idioma) || 'pt' }, maquina);
  // A voice asked for by name may come from another language than the one requested, so the
  // language and locale in the answer are taken from the voice.
  const { id: voz, idioma, locale, tipo } = escolherVoz(escrito(pedido.voz).trim(), lista);
  const previa = Boolean(pedido.previa);
  const texto = previa ? cortarPrevia(inteiro, ritmo.velocidade) : inteiro;
  const nome = escrito(pedido.nome);
  // Whatever changes the sound belongs in this last list: jaFeito is given only the path and the
  // loudness, so a value left out could bring back a narration made with another one.
  const arquivo = arquivoPara(
    pedido.pasta || PASTA_VOZ(),
    [previa ? 'previa' : 'narracao', nome && slug(nome)],
    [texto, voz, ritmo.wpm, previa, maquina.sistema],
  );
  // The system speaks only if jaFeito finds nothing to reuse.
  const som = await juntos(
    arquivo,
    async () =>
      (await jaFeito(arquivo, LUFS_VOZ)) ?? narrar({ texto, voz, ...ritmo }, arquivo, previa, maquina),
  );
  // A notice from the finished sound goes before the one about the kind of voice. An empty one
  // leaves the field out below.
  const aviso = som.doCache ? '' : (som.aviso ?? AVISO_DO_TIPO[tipo]);
  const dito = { previa, texto, cortado: texto.length < inteiro.length, caracteres: texto.length };
  return { ...som, voz, idioma, locale, ...ritmo, ...dito, ...(aviso && { aviso }) };
}

export function wpmDe(pedida: unknown): { velocidade: number; wpm: number } {
  const { min, max, padrao } = VELOCIDADE_DA_FALA;
  const velocidade = emBranco(pedida) ? padrao : numero(pedida);
  if (velocidade < min || velocidade > max)
    throw new Error(
      `velocidade=${escrito(pedida)} está fora da faixa (${min} a ${max}); 1 é o ritmo normal de locução`,
    );
  // The words per minute come from the unrounded pace: 1.333 gives 1.33 and 240, where 1.33 would
  // have given 239.
  return { velocidade: arredondar(velocidade, 2), wpm: Math.round(WPM_BASE * velocidade) };
}

/** The whole sentences that fit into a preview, and always the first. */
export function cortarPrevia(texto: string, velocidade: number): string {
  // 180 characters at pace 1, 270 at 1.5.
  const limite = Math.round(PREVIA_S * CARACTERES_POR_S * velocidade);
  let usados = 0;
  // Sentences that are dropped count too, so after the first that doesn't fit none gets in, and
  // the preview has no gaps. At pace 1, sentences of 100, 70 and 20 characters add up to 101, 172
  // and 193: the first two stay.
  const frases = texto.split(/(?<=[.!?…;:])\s+/).filter((frase, i) => {
    usados += frase.length + 1;
    return i === 0 || usados <= limite;
  });
  return frases.join(' ');
}

function slug(nome: string): string {
  // Drops the extension, then splits accents from their letters to remove them: "Ação 1.txt"
  // becomes "Acao-1".
  const limpo = nome
    .replace(/\.[^.]*$/, '')
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .replace(/[^\w.-]+/g, '-');
  // A name without any Latin letter or digit can end up empty here, hence the fallback.
  return limpo.replace(/^-+|-+$/g, '').slice(0, 40) || 'narracao';
}

async function narrar(
  fala: Omit<Fala, 'cru'>,
  arquivo: string,
  previa: boolean,
  maquina: Maquina,
): Promise<SomEntregue> {
  // The raw recording lies next to the final file under a name derived from it, so two runs for
  // the same target would write to the same place.
  const cru = arquivo.replace(/\.wav$/, '.say.wav');
  await mkdir(dirname(arquivo), { recursive: true });
  try {
    await sintetizarCru({ ...fala, cru }, maquina);
    // The program can report success and still leave no sound.
    if (!(await temSom(cru)))
      throw new Error(
        'a voz do sistema não produziu áudio — confira se a voz está instalada por inteiro (Ajustes do Sistema › Acessibilidade › Conteúdo Falado)',
      );
    // The await matters: without it, the finally block would delete the raw recording while acabar
    // still needs it.
    return await acabar(cru, arquivo, {
      lufs: LUFS_VOZ,
      ...(previa ? { filtros: FIM_DA_PREVIA } : { texto: fala.texto }),
      semDuracao: 'o arquivo narrado saiu sem duração legível — tente de novo',
    });
  } finally {
    await apagar(cru);
  }
}
