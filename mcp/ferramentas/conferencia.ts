// The tool that measures a finished film before it is delivered.

import { VOLUME_DA_REDE } from '../../comum/volume-da-rede.ts';
import * as conferencia from '../../motor/lib/analise/conferencia.ts';
import { existe } from '../../motor/lib/sistema/existe.ts';
import { chamada } from '../chamada.ts';
import { caminho, ferramenta, num, OBRIGATORIO } from '../ferramenta.ts';

/**
 * Both numbers are checked before the file is touched; the measuring itself is left to the
 * `conferir` of the analysis module, whose answer is returned unchanged.
 */
export const conferir = ferramenta({
  nome: 'conferir',
  descricao:
    'A conferência de entrega: mede o arquivo exportado (loudness em LUFS, pico real em dBTP e, se informada, a ' +
    'duração esperada) e devolve o veredito "APROVADO", "AJUSTAR" ou "NÃO VERIFICADO", com a medida, o que mudar e ' +
    'quem corrige em cada falha. Nada que não foi medido é aprovado: arquivo mudo ou ilegível é "NÃO VERIFICADO". ' +
    'Use depois de renderizar e antes de dizer que o vídeo está pronto. Só lê o arquivo.',
  modo: 'longa',
  propriedades: {
    arquivo: caminho('o vídeo ou áudio exportado', 'o arquivo', OBRIGATORIO),
    alvoLufs: num('alvo de loudness em LUFS, de -40 a -5: o que renderizar devolveu', {
      padrao: VOLUME_DA_REDE,
    }),
    duracaoEsperada: num(
      'duração esperada em segundos; com ela, confere também a duração e se imagem e som terminam juntos',
    ),
  },
  // Both limits are allowed themselves: -40 and -5 pass, -4 is refused. `alvoLufs` needs no test
  // for undefined because it has a default. A duration of 0 is refused rather than taken as not
  // sent.
  conferir({ alvoLufs, duracaoEsperada }) {
    if (alvoLufs < -40 || alvoLufs > -5) throw new Error('alvoLufs deve ficar entre -40 e -5');
    if (duracaoEsperada !== undefined && duracaoEsperada <= 0)
      throw new Error('duracaoEsperada deve ser maior que 0');
  },
  async executar(args) {
    // Asked first, so a wrong path gets a plain message instead of a failed measurement.
    if (!(await existe(args.arquivo))) throw new Error(`o arquivo não existe: ${args.arquivo}`);
    // The signal of the running call goes along, so cancelling the call also ends a long
    // measurement.
    return conferencia.conferir({ ...args, signal: chamada().signal });
  },
});

export const FERRAMENTAS = [conferir];
