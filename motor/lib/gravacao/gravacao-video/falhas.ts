// Turns what ffmpeg says about a source that won't record into a sentence that tells the person what to do.

import { chave } from '../../../../comum/a-traduzir.ts';
import { DISCO_CHEIO } from '../../../../comum/erros.ts';
import type { TipoDeFonte } from './comando.ts';

const SEM_ESPACO = /No space left on device/;

/** The first that matches holds: a refused permission also ends in "Input/output error". */
const FALHAS: readonly { sinais: RegExp; frase: string; naTela?: string }[] = [
  { sinais: SEM_ESPACO, frase: DISCO_CHEIO },
  {
    sinais: /not permitted|permiss|denied|not authorized|TCC/i,
    frase: chave(
      'o sistema não deixou usar a câmera ou o microfone — dê a permissão em Ajustes do Sistema › Privacidade e Segurança › Câmera (e Microfone), e abra o programa de novo',
    ),
    naTela: chave(
      'o sistema não deixou gravar a tela — dê a permissão de Gravação de Tela ao Quobrin em Ajustes do Sistema › Privacidade e Segurança › Gravação de Tela, e abra o programa de novo',
    ),
  },
  {
    sinais: /busy|already in use|em uso/i,
    frase: chave(
      'a câmera está em uso por outro programa — feche-o (videochamada, outro gravador) e tente de novo',
    ),
  },
  {
    sinais: /Selected framerate|not supported|Unsupported|pixel format/i,
    frase: chave('esta fonte não aceita a taxa de quadros pedida — tente 30 fps'),
  },
  {
    sinais: /Input\/output error|Invalid index|No such device|could not find|não encontr/i,
    frase: chave(
      'não consegui abrir esta fonte — ela pode ter sido desconectada, ou a tela está apagada (acorde a tela) ou sem permissão',
    ),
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
