// The colour record as the tab edits it: a completed copy, which only a change stores in the clip. Completed in
// place, a project that was merely looked at would count as unsaved.

import { type ControleDeCor, completarCor, type RodaDeCor } from '../../../comum/cor.ts';
import type { Clipe, Cor } from '../../../comum/projeto.ts';
import { copiar, ehRegistro, type Registro } from '../../../comum/registro.ts';
import { chave } from '../../i18n.ts';
import { quemMuda } from '../../previa.ts';
import { aoVivo, type ClipeAberto } from '../edicao.ts';
import type { Valores } from '../linhas.ts';

export type NumeroDaCor = ControleDeCor | 'lutForca';

export type CorAberta = ClipeAberto & {
  cor: Cor;
  /**
   * One change of the burst `rotulo`: runs `mudanca` on `cor`, and stores `cor` in the clip. In the clips that change with
   * it, only what has changed since the last time is set.
   */
  gravar: (rotulo: string, mudanca?: () => void) => boolean;
};

const PASSO = chave('cor');

export function abrirCor(aberto: ClipeAberto): CorAberta {
  const { trilha, c } = aberto;
  const registros = new Map<Clipe, Registrada>([[c, registrar(c)]]);
  const { cor } = registros.get(c)!;
  let gravada = copiar(cor);
  const gravar: CorAberta['gravar'] = (rotulo, mudanca) =>
    aoVivo(trilha, { rotulo }, () => {
      mudanca?.();
      for (const { clipe } of quemMuda('imagem', aberto)) {
        const registro = registros.get(clipe) ?? registrar(clipe);
        registros.set(clipe, registro);
        if (clipe !== c) levarMudancas(gravada, cor, registro.cor);
        guardar(clipe, registro);
      }
      gravada = copiar(cor);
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

/** A clip's record as it was when the tab was built, and the completed copy. */
type Registrada = { original: Clipe['cor']; aoAbrir: string; cor: Cor };

function registrar({ cor: original }: Clipe): Registrada {
  const cor = completarCor(original);
  return { original, aoAbrir: JSON.stringify(cor), cor };
}

/** A control that comes back to where it was leaves the clip as it was, and so makes no undo step. */
function guardar(clipe: Clipe, { original, aoAbrir, cor }: Registrada): void {
  clipe.cor = JSON.stringify(cor) === aoAbrir ? original : copiar(cor);
}

/** Sets in `para` what differs between `antes` and `agora`; of a colour wheel, the channels that do. */
function levarMudancas(antes: Registro, agora: Registro, para: Registro): void {
  for (const [campo, valor] of Object.entries(agora)) {
    const [era, dele] = [antes[campo], para[campo]];
    if (ehRegistro(valor) && ehRegistro(era) && ehRegistro(dele)) levarMudancas(era, valor, dele);
    else if (valor !== era) para[campo] = valor;
  }
}
