// The gallery of speed ramps. A clip doesn't store which preset it was given, so its speeds are compared
// with each preset's.

import { limitar } from '../../comum/numeros.ts';
import { type Clipe, duracaoBruta } from '../../comum/projeto.ts';
import { constante, type Modelo } from '../../comum/rampas.ts';
import { type Ponto, pontosEscritos, VELOCIDADE_MAX, VELOCIDADE_MIN } from '../../comum/velocidade.ts';
import { aviso } from '../app/aviso.ts';
import { catalogo } from '../app/estado.ts';
import { aplicarModeloDeRampa, mudarRampa } from '../edicao/rampa.ts';
import { chave, T } from '../i18n.ts';
import { type ClipeEmFoco, clipeEmFoco } from '../previa.ts';
import { emClipe, exigirClipe } from './clipe.ts';
import { type Galeria, type Item, ORIGINAL } from './galeria.ts';

/** How far a node may lie from the preset's, as a fraction of the clip and as a speed. */
const FOLGA_DO_NO = 0.02;

/**
 * Offers the speed presets and works out which one a clip matches now. Applying goes through
 * aplicarRampa, which clears the ramp or hands the preset on; marking goes the other way, through
 * rampaAplicada, which tests the envelope first and the constant speed only without one.
 */
export const RAMPAS = {
  dica: chave(
    'Clique para aplicar no clipe em foco, ou arraste o cartão até um clipe. A curva mostra a velocidade ao longo do clipe.',
  ),
  previa: 'rampa',
  itens,
  aplicado: (c = clipeEmFoco('andamento')?.c) => (c ? rampaAplicada(c) : null),
  ...emClipe('andamento', aplicarRampa),
} satisfies Galeria;

function itens(): Item[] {
  return [
    { id: ORIGINAL, nome: chave('Sem rampa'), sub: chave('velocidade normal'), svg: 'reta', fixo: true },
    ...catalogo().rampas,
  ];
}

function rampaAplicada(c: Clipe): string | null {
  const { rampas } = catalogo();
  if (c.envelopeVelocidade) {
    // The floor of 0.2 keeps segue from dividing by zero on a clip without length.
    const [pontos, duracao] = [pontosEscritos(c.envelopeVelocidade), Math.max(0.2, duracaoBruta(c))];
    return rampas.find((modelo) => segue(modelo, pontos, duracao))?.id ?? null;
  }
  const velocidade = c.velocidade || 1;
  if (Math.abs(velocidade - 1) < 0.001) return ORIGINAL;
  // A preset without a constant speed becomes Infinity and can't match. A clip at 2.005 matches a
  // constant 2, one at 2.02 doesn't.
  return rampas.find(({ id }) => Math.abs((constante(id) ?? Infinity) - velocidade) < 0.01)?.id ?? null;
}

function segue({ nos }: Modelo, pontos: readonly Ponto[], duracao: number): boolean {
  // Nodes lie at fractions of the clip, so a point at 1.5 of 6 becomes 0.25: it fits a node at
  // 0.24, not one at 0.22. The preset's speed is clamped first, so one beyond the limits is
  // compared at the limit.
  const coincide = ([fracao, v]: Modelo['nos'][number], ponto: Ponto): boolean =>
    Math.abs(fracao - ponto.t / duracao) < FOLGA_DO_NO &&
    Math.abs(limitar(v, VELOCIDADE_MIN, VELOCIDADE_MAX) - ponto.v) < FOLGA_DO_NO;
  // Equal lengths are checked first, so each node has a point at its index.
  return nos.length === pontos.length && nos.every((no, i) => coincide(no, pontos[i]!));
}

function aplicarRampa(id: string, alvo?: ClipeEmFoco): void {
  const foco = exigirClipe('andamento', alvo);
  if (!foco) return;
  const modelo = catalogo().rampas.find((rampa) => rampa.id === id);
  if (id === ORIGINAL) tirarRampa(foco);
  else if (modelo) aplicarModeloDeRampa(foco, modelo);
  else aviso(T('essa rampa não existe'));
}

function tirarRampa(foco: ClipeEmFoco): void {
  // The speed is reset along with the envelope, because rampaAplicada falls back to it and marks
  // ORIGINAL only near 1.
  const semRampa = { envelopeVelocidade: '', mostrarEnvVel: false, velocidade: 1 };
  if (mudarRampa(chave('rampa'), foco, () => semRampa)) aviso(T('sem rampa — velocidade normal'));
}
