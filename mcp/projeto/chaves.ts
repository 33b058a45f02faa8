// What an agent is told of a clip's keyframes, and how the film shows the picture of which they choose a piece.

import { chaves as lerChaves, movem } from '../../comum/chaves.ts';
import { tamanhoDoQuadro } from '../../comum/formatos.ts';
import { arredondar } from '../../comum/numeros.ts';
import { alcanceDeQuemMove, feitasPara, type Moldura } from '../../comum/quadro-das-chaves.ts';
import type { Chave, Clipe, Projeto } from '../../motor/lib/filme/projeto.ts';
import { sondar } from '../../motor/lib/programas/sonda.ts';
import { temTransparencia } from '../../motor/lib/programas/transparencia.ts';

/** Keys that the summary tells one by one. */
const CONTADAS = 4;

export function avisoDasChaves({ chaves, movimento }: Clipe): string | undefined {
  return movimento && movimento !== 'nenhum' && movem(chaves)
    ? `o clipe tem chaves que movem a imagem, e elas mandam no lugar do movimento pronto (${movimento})`
    : undefined;
}

/** Where the camera looks, by the numbers that `chaves_clipe` takes. In another frame they would show another piece. */
export function olharDasChaves(projeto: Projeto, clipe: Clipe): string | undefined {
  const lidas = lerChaves(clipe.chaves);
  const [unica, outra] = lidas;
  if (!unica) return undefined;
  const quantas = outra ? `${lidas.length} chaves` : 'enquadrado';
  if (!feitasPara(clipe, quadroNoFilme(projeto))) return `${quantas} em outro formato`;
  if (!outra) return `${quantas} com ${olharDe(unica)}`;
  const contadas = lidas.slice(0, CONTADAS).map((chave) => `t ${curto(chave.t)} ${olharDe(chave)}`);
  return `${quantas}: ${contadas.join(' → ')}${lidas.length > CONTADAS ? ' → …' : ''}`;
}

const olharDe = ({ escala, x, y }: Chave): string => `escala ${curto(escala)} x ${curto(x)} y ${curto(y)}`;

const curto = (valor: number): number => arredondar(valor, 2);

/** The frame for which keyframes are made now. */
export function quadroNoFilme({ formato, encaixe }: Projeto): Pick<Moldura, 'proporcao' | 'encaixe'> {
  const [L, A] = tamanhoDoQuadro(formato, '1080p');
  return { proporcao: L / A, encaixe };
}

/** A file that can't be read has no sides: its keyframes stay as they are. */
export async function molduraNoFilme(projeto: Projeto, { caminho }: Clipe): Promise<Moldura> {
  const info = await sondar(caminho).catch(() => undefined);
  const furos = info && (await temTransparencia(caminho, info));
  return { ...quadroNoFilme(projeto), imagem: { largura: 0, altura: 0, ...info, furos } };
}

/** What was put over the film without a background, such as a logo. */
export async function semBordaNoFilme(projeto: Projeto, clipe: Clipe): Promise<boolean> {
  return alcanceDeQuemMove(clipe, await molduraNoFilme(projeto, clipe)).alem !== undefined;
}
