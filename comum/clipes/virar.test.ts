import assert from 'node:assert/strict';
import { test } from 'node:test';
import { vistaEm } from '../camera.ts';
import { type Clipe, normalizarClipe, tempoNoArquivoComReverso } from '../projeto.ts';
import { ladosNoQuadro } from '../quadro-das-chaves.ts';
import { virarClipe } from './virar.ts';

const proporcao = 9 / 16;
const moldura = { proporcao, encaixe: 'cortar', imagem: { largura: 1920, altura: 1080 } };
const CHAVES = [
  { t: 1, escala: 2, x: 0.5, y: -0.2, rotacao: 10, curva: 'entrar' },
  { t: 3, escala: 2.5, x: 0.8, y: 0.3, rotacao: -20 },
];

/** The point of the file in the middle of the frame, in thousandths from the file's own middle, and the angle. */
function olhar(clipe: Clipe, t: number): number[] {
  const { escala, x, y, rotacao } = vistaEm(clipe, t, moldura, 4);
  const lados = ladosNoQuadro(clipe, moldura)!;
  let ponto = [x / escala / lados.x, y / escala / lados.y] as const;
  for (let girado = clipe.girar; girado > 0; girado -= 90) ponto = [ponto[1], -ponto[0]];
  const sinal = clipe.espelhar ? -1 : 1;
  return [sinal * ponto[0] * 1000, ponto[1] * 1000, sinal * rotacao].map((valor) => Math.round(valor) + 0);
}

test('a picture that is mirrored, turned or played backwards takes along what the camera looks at', () => {
  const instantes = [0.5, 1.6, 2.4, 3.5];
  const vistos = (virar: Partial<Clipe>, era = {}): number[][] => {
    const clipe = normalizarClipe({ caminho: 'a.mp4', saida: 4, chaves: CHAVES, ...era });
    clipe._quadroDasChaves = { proporcao, encaixe: 'cortar' };
    virarClipe(clipe, virar);
    return instantes.map((t) => olhar(clipe, t));
  };
  const antes = vistos({});
  assert.deepEqual(antes[0], [79, -100, 10]);
  for (const virar of [{ espelhar: true }, { girar: 90 }, { girar: 180 }, { girar: 270, espelhar: true }])
    assert.deepEqual(vistos(virar), antes, JSON.stringify(virar));
  assert.deepEqual(vistos({ reverso: true }), antes.toReversed());

  // A ramp counts from the clip's start in either direction, and each keyframe stays on its moment of the file.
  const clipe = normalizarClipe({ saida: 8, envelopeVelocidade: '0:2,8:0.5', chaves: CHAVES });
  const momentos = (): unknown => clipe.chaves?.map(({ t }) => tempoNoArquivoComReverso(clipe, t).toFixed(2));
  assert.deepEqual(momentos(), ['1.82', '4.59']);
  virarClipe(clipe, { reverso: true });
  assert.deepEqual(momentos(), ['4.59', '1.82']);
});

test('what has no edge is mirrored and turned where it stands in the film', () => {
  const lugar = (virar: Partial<Clipe>): number[] => {
    const chaves = [{ t: 0, escala: 1, x: -0.3, y: 0.2, rotacao: 20 }];
    const clipe = normalizarClipe({ caminho: 'seta.png', saida: 4, chaves });
    clipe._quadroDasChaves = { proporcao, encaixe: 'cortar' };
    virarClipe(clipe, virar, true);
    const { x, y, rotacao, ampliacao } = vistaEm(
      clipe,
      0,
      { ...moldura, imagem: { ...moldura.imagem, furos: true } },
      4,
    );
    const angulo = (rotacao * Math.PI) / 180;
    // Pixels of a frame of 900 by 1600 from its middle.
    const [deitado, empe] = [-x * ampliacao * 900, -y * ampliacao * 1600];
    const [seno, cosseno] = [Math.sin(angulo), Math.cos(angulo)];
    return [deitado * cosseno - empe * seno, deitado * seno + empe * cosseno, rotacao].map(Math.round);
  };
  const [aoLado, acima] = lugar({});
  assert.deepEqual(lugar({ girar: 90 }), [aoLado, acima, 20]);
  assert.deepEqual(lugar({ espelhar: true }), [aoLado, acima, -20]);
  assert.ok(aoLado! > 300 && acima! < -200, `${aoLado}, ${acima}`);
});
