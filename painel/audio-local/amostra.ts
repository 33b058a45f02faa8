// What a voice sample has to be, which input records it, and whether a take will do.

import type { DiagnosticoDoTake, EntradaDeAudio } from '../../comum/api.ts';
import { chave, T, Tf } from '../i18n.ts';

export type Parecer = { serve: boolean; texto: string; erro: boolean };

type Take = {
  duracao: number;
  diagnostico: Pick<DiagnosticoDoTake, 'vazio' | 'saturou' | 'lufs' | 'veredito'> | null;
};

export const FRASE_LEITURA = chave(
  'Hoje eu vou mostrar, passo a passo, como deixar um vídeo pronto em poucos minutos. Primeiro escolho as melhores partes; depois ajusto a cor, a música e a legenda. São três, quatro, cinco detalhes que mudam tudo — e você percebe a diferença logo no começo.',
);

/** Seconds: the shortest take that is accepted, and the length at which a recording stops. */
export const GRAVAR_MIN = 10;
export const GRAVAR_MAX = 30;

const LUFS_MUITO_BAIXO = -35;

/** Never the computer's own sound, which would clone whoever happens to be playing. */
export function microfonePadrao(
  entradas: readonly Pick<EntradaDeAudio, 'nome' | 'padrao' | 'somDoComputador'>[],
): string {
  const microfones = entradas.filter(({ somDoComputador }) => !somDoComputador);
  return (microfones.find(({ padrao }) => padrao) ?? microfones[0])?.nome ?? '';
}

export function julgarAmostra({ duracao, diagnostico }: Take): Parecer {
  if (duracao < GRAVAR_MIN) {
    // 9.6 s must not read "10 s" in a sentence that asks for 10.
    const n = Math.min(Math.round(duracao), GRAVAR_MIN - 1);
    const texto = Tf(
      'gravou {n} s — o clone precisa de {min} a {max} s; grave de novo lendo o texto inteiro',
      {
        n,
        min: GRAVAR_MIN,
        max: GRAVAR_MAX,
      },
    );
    return { serve: false, texto, erro: true };
  }
  if (diagnostico?.vazio) return { serve: false, texto: T(diagnostico.veredito), erro: true };
  const gravado = Tf('gravado: {n} s', { n: Math.round(duracao) });
  if (diagnostico && (diagnostico.saturou || (diagnostico.lufs ?? 0) < LUFS_MUITO_BAIXO))
    return { serve: true, texto: `${gravado} — ${T(diagnostico.veredito)}`, erro: true };
  return { serve: true, texto: gravado, erro: false };
}
