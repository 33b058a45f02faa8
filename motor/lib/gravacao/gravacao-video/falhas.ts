// Turns what ffmpeg says about a source that won't record into a sentence that tells the person what to do.

import { chave } from '../../../../comum/a-traduzir.ts';
import { DISCO_CHEIO } from '../../../../comum/erros.ts';
import { MICROFONE_NEGADO, NEGADO } from '../negado.ts';
import type { TipoDeFonte } from './comando.ts';

const SEM_ESPACO = /No space left on device/;

const CAMERA_NEGADA = chave(
  'o sistema não deixou usar a câmera ou o microfone — dê a permissão em Ajustes do Sistema › Privacidade e Segurança › Câmera (e Microfone), e abra o programa de novo',
);
const FONTE_MUDA = chave(
  'não consegui abrir esta fonte — ela pode ter sido desconectada, ou a tela está apagada (acorde a tela) ou sem permissão',
);
const TAXA_RECUSADA = chave('esta fonte não aceita a taxa de quadros pedida — tente 30 fps');

/** The first that matches holds: a refused permission also ends in "Input/output error". */
const FALHAS: readonly { sinais: RegExp; frase: string; naTela?: string }[] = [
  { sinais: SEM_ESPACO, frase: DISCO_CHEIO },
  // A Mac asks for the screen in another way: with one, this is its microphone.
  { sinais: NEGADO, frase: CAMERA_NEGADA, naTela: MICROFONE_NEGADO },
  {
    sinais: /not permitted|permiss|denied|not authorized|TCC/i,
    frase: CAMERA_NEGADA,
    naTela: chave(
      'o sistema não deixou gravar a tela — dê a permissão de Gravação de Tela ao Quobrin em Ajustes do Sistema › Privacidade e Segurança › Gravação de Tela, e abra o programa de novo',
    ),
  },
  {
    // "The hardware encoder may be busy, or not supported": neither is the source's fault.
    sinais: /compression session|opening encoder/i,
    frase: chave(
      'o codificador de vídeo deste computador recusou a gravação — feche outros programas que gravam ou exportam vídeo e tente de novo',
    ),
  },
  {
    sinais: /busy|in use|em uso/i,
    frase: chave(
      'a câmera está em uso por outro programa — feche-o (videochamada, outro gravador) e tente de novo',
    ),
  },
  { sinais: /Selected framerate/, frase: TAXA_RECUSADA },
  {
    // A Mac says this of every source, and goes on in another format. If that is all, no picture has come.
    sinais: /Selected pixel format/,
    frase: FONTE_MUDA,
    naTela: chave(
      'o sistema não entregou a imagem da tela — dê a permissão de Gravação de Tela ao Quobrin em Ajustes do Sistema › Privacidade e Segurança › Gravação de Tela, e abra o programa de novo; se ela já foi dada, grave sem o microfone',
    ),
  },
  { sinais: /not supported|Unsupported|pixel format/i, frase: TAXA_RECUSADA },
  {
    sinais: /Input\/output error|Invalid index|No such device|could not find|não encontr/i,
    frase: FONTE_MUDA,
  },
];

export function explicarFalha(texto: string, tipo: TipoDeFonte): string {
  const falha = FALHAS.find(({ sinais }) => sinais.test(texto));
  if (falha) return (tipo === 'tela' && falha.naTela) || falha.frase;
  const detalhe = texto.trim().split('\n').at(-1)?.slice(0, 120);
  return `o ffmpeg não conseguiu gravar (${detalhe || 'sem detalhe'})`;
}

/** Why a take ended before it was stopped. */
export function explicarInterrupcao(texto: string, tempoS: number): string {
  const frase = discoCheio(texto)
    ? chave(
        'a gravação PAROU SOZINHA aos {n} s, sem ninguém mandar parar: o disco encheu (libere espaço antes de gravar de novo). O take tem só o que foi captado até ali.',
      )
    : chave(
        'a gravação PAROU SOZINHA aos {n} s, sem ninguém mandar parar: a fonte sumiu (cabo puxado? câmera desconectada? tela bloqueada?). O take tem só o que foi captado até ali.',
      );
  return frase.replace('{n}', tempoS.toFixed(1));
}

export const discoCheio = (texto: string): boolean => SEM_ESPACO.test(texto);
