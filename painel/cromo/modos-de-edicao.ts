// The tool bar's switches: blade, hand, ripple and magnet.

import { aviso } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { elemento } from '../elementos.ts';
import { T } from '../i18n.ts';
import { ferramenta, TL } from '../timeline.ts';

/** Whether the studio had ripple off as it was left. */
let semRippleNoEstudio = false;

/** All at once, since blade and hand put each other out. */
export function pintarModosDeEdicao(): void {
  const ligados = [
    ['t-lamina', TL.ferramenta === 'lamina'],
    ['t-mao', TL.ferramenta === 'mao'],
    ['t-ripple', APP.ripple],
    ['t-imas', TL.imas],
  ] as const;
  for (const [id, ligado] of ligados) {
    const botao = elemento(id);
    botao.classList.toggle('on', ligado);
    botao.setAttribute('aria-pressed', String(ligado));
  }
}

export function voltarParaSeta(): void {
  ferramenta('seta');
  pintarModosDeEdicao();
}

/** Outside the studio the arrow is back, and edits leave no gap. */
export function largarFerramentas(): void {
  semRippleNoEstudio = !APP.ripple;
  APP.ripple = true;
  voltarParaSeta();
}

/** The studio goes on as it was left. */
export function retomarRipple(): void {
  if (semRippleNoEstudio) APP.ripple = false;
  semRippleNoEstudio = false;
  pintarModosDeEdicao();
}

export function alternarLamina(): void {
  const ligada = TL.ferramenta !== 'lamina';
  ferramenta(ligada ? 'lamina' : 'seta');
  pintarModosDeEdicao();
  aviso(ligada ? T('lâmina — clique corta o clipe · C ou Esc volta') : T('seta — selecionar e mover clipes'));
}

export function alternarMao(): void {
  const mao = ferramenta(TL.ferramenta === 'mao' ? 'seta' : 'mao') === 'mao';
  pintarModosDeEdicao();
  aviso(mao ? T('mão — arraste para mover a tela') : T('seta — selecionar e mover clipes'));
}

export function alternarRipple(): void {
  APP.ripple = !APP.ripple;
  semRippleNoEstudio = false;
  pintarModosDeEdicao();
  aviso(
    APP.ripple
      ? T('ripple ligado — aparar fecha o buraco')
      : T('ripple desligado — os clipes ficam onde estão'),
  );
}

export function alternarImas(): void {
  TL.imas = !TL.imas;
  pintarModosDeEdicao();
}
