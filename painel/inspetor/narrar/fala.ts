// Has the engine speak a card's text, in a voice of the system or a neural one.

import type { NarracaoDoSistema, NarracaoNeural } from '../../../comum/api.ts';
import { APP } from '../../app/estado.ts';
import { pedir, recusou } from '../../app/motor.ts';
import { QAUDIO } from '../../audio-local.ts';
import { idiomaAtual, T, Tf } from '../../i18n.ts';
import { escolha } from './escolha.ts';
import { juntar, rotuloDaVoz } from './grupos.ts';

export type Fala = NarracaoDoSistema | NarracaoNeural;

/** Without a `voz` the engine takes the language's first system voice. */
type Pedido = { texto: string; voz: string; previa: boolean };

/** Only a neural voice has a wait to follow. */
type Espera = { aoAndar: (segundos: number) => void; cancelado: () => boolean };

/** Fails as `QAUDIO.gerar` does. */
export async function falar({ texto, voz, previa }: Pedido, { aoAndar, cancelado }: Espera): Promise<Fala> {
  const pedido = { texto, previa, nome: APP.projeto.nome || 'narracao' };
  if (voz.startsWith('neural:'))
    return QAUDIO.gerar('/api/audio-local/falar', { ...pedido, voz }, aoAndar, { cancelado });
  const doSistema = { ...(voz && { voz }), idioma: idiomaAtual(), velocidade: escolha().velocidade };
  const fala = await pedir('POST /api/narrar', { ...pedido, ...doSistema }).catch(() => null);
  if (!fala || recusou(fala)) throw new Error(fala?.erro ?? T('o motor não respondeu'));
  return fala;
}

export function resumoDaPrevia(fala: Fala): string {
  return Tf('prévia de {s} s · {v}{c}', {
    s: fala.duracao.toFixed(1),
    v: 'motor' in fala ? fala.nome : rotuloDaVoz({ nome: fala.voz, locale: fala.locale }),
    c: fala.cortado ? ` · ${T('só o começo')}` : '',
  });
}

export function resumoDaNarracao({ duracao, lufs }: Fala): string {
  return Tf('narração de {s} s na timeline · {l} LUFS', { s: duracao.toFixed(1), l: lufs ?? '—' });
}

export function comConselho(resumo: string, { aviso }: Fala): string {
  return juntar(resumo, aviso && T(aviso));
}
