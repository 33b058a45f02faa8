// What is written on a clip: its file's name and its length along the bottom, its badges along the top.

import { type Clipe, duracaoNaTimeline } from '../../../comum/projeto.ts';
import { tracoDoIcone } from '../../icones.ts';
import { nomeDoArquivo } from '../../kit/formatar.ts';
import { CORES, FONTE_MONO, FONTE_UI, pretoA } from '../cores.ts';
import type { Caixa } from '../geometria.ts';
import { type Pincel, preencher, usarLetra } from './pincel.ts';
import { rotuloDeDuracao, SELO_DE_AVISO, SELO_DE_MUDO, selosDe } from './rotulos.ts';

export const ALTURA_DO_NOME = 18;
const LADO_DO_ICONE = 13;

export function pintarNome(p: Pincel, clipe: Clipe, { x, y, w, h }: Caixa): void {
  preencher(p, { x, y: y + h - ALTURA_DO_NOME, w, h: ALTURA_DO_NOME }, pretoA(0.62));
  const comDuracao = w > 90;
  const meio = y + h - 8.5;
  usarLetra(p, { fonte: `12px ${FONTE_UI}`, cor: '#e8e8e8' });
  // The last argument squeezes a long name into the room that is left: a box 200 wide gives 200 −
  // 8 − 56 = 136. The floor of 10 matters on very narrow clips, since a canvas draws no text at
  // all for a width of zero or less.
  p.fillText(nomeDoArquivo(clipe.caminho), x + 4, meio, Math.max(10, w - 8 - (comDuracao ? 56 : 0)));
  if (!comDuracao) return;
  usarLetra(p, { fonte: `11px ${FONTE_MONO}`, cor: 'rgba(232,232,232,0.78)', lado: 'right' });
  p.fillText(rotuloDeDuracao(duracaoNaTimeline(clipe)), x + w - 4, meio);
}

export function pintarSelos(p: Pincel, clipe: Clipe, caixa: Caixa): void {
  let x = caixa.x + 4;
  for (const selo of selosDe(clipe)) {
    p.font = `11px ${FONTE_UI}`;
    // The mute sign is drawn as an icon, not as text, so its fixed size stands in for a measured
    // width: 13 + 9 = 22.
    const w = Math.round((selo === SELO_DE_MUDO ? LADO_DO_ICONE : p.measureText(selo).width) + 9);
    preencher(p, { x, y: caixa.y + 4, w, h: 15 }, pretoA(0.66));
    p.fillStyle = selo === SELO_DE_AVISO ? CORES.aviso : CORES.acentoTexto;
    p.textAlign = 'center';
    if (selo === SELO_DE_MUDO) desenharMudo(p, x + w / 2, caixa.y + 11.5);
    else p.fillText(selo, x + w / 2, caixa.y + 12);
    x += w + 3;
  }
}

/** Only emoji fonts have this sign: some systems have none, and the others paint it in colours of their own. */
function desenharMudo(p: Pincel, x: number, y: number): void {
  p.save();
  // Moved before it is scaled, so that the offset counts in canvas pixels. The scale of 13/24 also
  // thins the line, from 2.2 to about 1.2 pixels. Without the restore at the end, the next badge
  // would be drawn shrunken and displaced.
  p.translate(x - LADO_DO_ICONE / 2, y - LADO_DO_ICONE / 2);
  p.scale(LADO_DO_ICONE / 24, LADO_DO_ICONE / 24);
  p.strokeStyle = CORES.acentoTexto;
  p.lineWidth = 2.2;
  p.lineCap = 'round';
  p.lineJoin = 'round';
  p.stroke(tracoDoIcone('mudo'));
  p.restore();
}
