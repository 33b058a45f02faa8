import assert from 'node:assert/strict';
import { test } from 'node:test';
import { exigirPrograma } from '../sistema/processo.ts';
import { ativa, cadeia, chaves, expressao, expressaoOpacidade } from './transformar.ts';

test('a field over time is written as one expression', () => {
  const linear = chaves([
    { t: 0, curva: 'linear' },
    { t: 2, x: 0.1 },
  ]);
  assert.equal(
    expressao(linear, 'x'),
    'if(lt(t,2.0000),(0.000000+(0.100000)*(clip((t-0.0000)/2.0000,0,1))),0.100000)',
  );
  assert.equal(expressao(linear, 'y', 'T'), 'if(lt(T,2.0000),0.000000,0.000000)');
  assert.equal(expressao([], 'escala'), '1');
  assert.equal(expressao(chaves([{ escala: 1.3 }]), 'escala'), '1.3');
  assert.equal(expressaoOpacidade([{ opacidade: 0.5 }], 2), 'clip(if(lt(T,2.0000),0.500000,0.500000),0,1)');
});

test('the frame in which a picture turns is as large as its widest angle needs', () => {
  const casos: [number, number, number, string, string | undefined][] = [
    [1080, 1920, 20, '1.5477', '1672x2972'],
    [1080, 1920, -90, '1.7778', '1920x3414'],
    [1080, 1080, 45, '1.4142', '1528x1528'],
    [1080, 1920, 0.01, '1.0000', '1080x1920'],
  ];
  for (const [L, A, rotacao, folga, tamanho] of casos) {
    const feita = cadeia([{ escala: 1.1 }, { t: 4, rotacao }], { L, A, fps: 30, duracao: 4 });
    assert.equal(feita?.folga.toFixed(4), folga);
    assert.equal(/:s=(\d+x\d+)/.exec(feita?.filtro ?? '')?.[1], tamanho);
    assert.equal(feita?.temGiro, Math.abs(rotacao) > 0.01);
    assert.equal(feita?.quadros, 120);
  }
  assert.equal(cadeia([{ opacidade: 0.5 }], { L: 1080, A: 1920, fps: 30, duracao: 4 }), null);
});

test('what is no number never reaches a filter', () => {
  assert.throws(() => ativa([{ t: 0 }, { t: 1, escala: "1'" }]), {
    message: 'chaves[1].escala="1\'" não é um número',
  });
  assert.equal(ativa([{ t: '0', escala: '1.3' }]), true);
});

const L = 90;
const A = 160;
const FPS = 10;

/** The frames of a picture whose red is its column and whose green is its row, after the filters. */
async function quadros(
  lista: unknown[],
  duracao: number,
): Promise<(quadro: number, x: number, y: number) => number[]> {
  const fonte = `color=s=${L}x${A}:r=${FPS}:d=${duracao},format=gbrp,geq=r='X+50':g='Y+50':b=200`;
  const filtro = cadeia(lista, { L, A, fps: FPS, duracao })?.filtro;
  const args = ['-v', 'error', '-f', 'lavfi', '-i', `${fonte},${filtro},format=rgb24`, '-f', 'rawvideo', '-'];
  const { stdout } = await exigirPrograma('ffmpeg', args, { encoding: 'buffer' });
  assert.equal(stdout.length, duracao * FPS * L * A * 3);
  return (quadro, x, y) => {
    const i = ((quadro * A + y) * L + x) * 3;
    return [stdout[i]! - 50, stdout[i + 1]! - 50, stdout[i + 2]!];
  };
}

test('the view zooms and travels to where its keyframes put it, also along a list of hundreds', async () => {
  const muitas = Array.from({ length: 300 }, (_, i) => ({ t: 1 + i / 300, escala: 2, x: 0.25 - i / 600 }));
  const cor = await quadros([{ t: 0, escala: 1.3 }, { t: 0.9, escala: 1.3 }, ...muitas], 2);
  // At 1.3 the frame shows 69 of 90 columns and 123 of 160 rows; at 2, the half around a moving centre.
  const casos: [number, number, number, number, number][] = [
    [0, 0, 0, 10, 18],
    [0, 89, 159, 79, 141],
    [10, 45, 80, 56, 80],
    [19, 45, 80, 36, 80],
  ];
  for (const [quadro, x, y, coluna, linha] of casos) {
    const [r = 0, g = 0] = cor(quadro, x, y);
    assert.ok(Math.abs(r - coluna) <= 2 && Math.abs(g - linha) <= 2, `frame ${quadro}: ${r}, ${g}`);
  }
});

test('a picture turns clockwise without a black corner at any angle', async () => {
  const cor = await quadros(
    [
      { t: 0, curva: 'linear' },
      { t: 3.6, rotacao: 360 },
    ],
    3.6,
  );
  for (let quadro = 0; quadro < 36; quadro++) {
    for (let y = 0; y < A; y++) {
      for (let x = 0; x < L; x++) {
        assert.ok(cor(quadro, x, y)[2]! > 180, `black at ${x}, ${y} of frame ${quadro}`);
      }
    }
  }
  const linhas = [0, L - 1].map((x) => cor(9, x, A / 2)[1]!);
  assert.ok(linhas[0]! > linhas[1]!, 'after a quarter turn the lower rows lie on the left');
});
