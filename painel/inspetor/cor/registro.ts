// The colour record as the tab edits it: a completed copy, which only a change stores in the clip. Completed in
// place, a project that was merely looked at would count as unsaved.

import { type ControleDeCor, completarCor, type RodaDeCor } from '../../../comum/cor.ts';
import type { Cor } from '../../../comum/projeto.ts';
import { copiar } from '../../../comum/registro.ts';
import { chave } from '../../i18n.ts';
import { aoVivo, type ClipeAberto } from '../edicao.ts';
import type { Valores } from '../linhas.ts';

export type NumeroDaCor = ControleDeCor | 'lutForca';

export type CorAberta = ClipeAberto & {
  cor: Cor;
  /** One change of the burst `rotulo`: runs `mudanca` on `cor`, and stores `cor` in the clip. */
  gravar: (rotulo: string, mudanca?: () => void) => boolean;
};

const PASSO = chave('cor');

export function abrirCor({ trilha, c }: ClipeAberto): CorAberta {
  const original = c.cor;
  const cor = completarCor(original);
  const aoAbrir = JSON.stringify(cor);
  const gravar: CorAberta['gravar'] = (rotulo, mudanca) =>
    aoVivo(trilha, { rotulo }, () => {
      mudanca?.();
      // A control that comes back to where it was leaves the clip as it was, and so makes no undo step.
      c.cor = JSON.stringify(cor) === aoAbrir ? original : copiar(cor);
    });
  return { trilha, c, cor, gravar };
}

export function numerosDaCor(aberta: CorAberta): Valores<NumeroDaCor> {
  return numerosDe(aberta, aberta.cor);
}

export function numerosDaRoda(aberta: CorAberta, roda: RodaDeCor): Valores<'r' | 'g' | 'b'> {
  return numerosDe(aberta, aberta.cor[roda]);
}

function numerosDe<Campo extends string>(
  { gravar }: CorAberta,
  atuais: Partial<Record<NoInfer<Campo>, number>>,
): Valores<Campo> {
  return {
    atuais,
    mudar: (campo, valor) =>
      gravar(PASSO, () => {
        atuais[campo] = valor;
      }),
  };
}
