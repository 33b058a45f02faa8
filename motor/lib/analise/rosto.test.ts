import assert from 'node:assert/strict';
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { macCom, porRostos } from '../../../testes/nativos.ts';
import type { Maquina } from '../sistema/plataforma.ts';
import * as rosto from './rosto.ts';

/**
 * A square face, so its area is `lado` squared; the height in the picture is the same for all, and
 * only `x` tells people apart.
 */
const face = (x: number, lado = 0.1) => ({ x, y: 0.4, w: lado, h: lado });

/**
 * The file has to exist, because `medir` reads its size and time before it runs anything.
 */
function arquivo(nome: string): string {
  const caminho = join(pastaDeTeste(), nome);
  writeFileSync(caminho, nome);
  return caminho;
}

// The face near 0.8 adds up to 0.0421 of area over four samples. The one near 0.2 is larger at
// 1.4, but comes 1.2 seconds after its last sighting and so counts as someone new: 0.0221 before,
// 0.0225 after.
test('the person with the most area in the whole file is followed wherever faces meet', () => {
  const amostras: rosto.AmostraDeRosto[] = [
    { t: 0, rostos: [face(0.2, 0.11), { ...face(0.8), c: 0.9 }] },
    { t: 0.2, rostos: [face(0.21), face(0.79, 0.11)], n: 3 },
    { t: 0.4, ...face(0.78), n: 1 },
    { t: 0.6, rostos: [] },
    { t: 1.4, rostos: [face(0.22, 0.15), face(0.77)] },
    // More than a second later, the same place holds another person.
    { t: 2.6, ...face(0.77) },
  ];
  assert.deepEqual(rosto.escolherPrincipal(amostras), { rostosMax: 2, trocas: 1, disputas: 3 });
  // The samples are rewritten in place: the list of faces gives way to the chosen one, and `n`
  // remains only where it is above one.
  assert.deepEqual(amostras, [
    { t: 0, ...face(0.8), c: 0.9, n: 2 },
    { t: 0.2, ...face(0.79, 0.11), n: 3 },
    { t: 0.4, ...face(0.78) },
    { t: 0.6 },
    { t: 1.4, ...face(0.77), n: 2 },
    { t: 2.6, ...face(0.77) },
  ]);
});

test('the path bridges short gaps, waits in long ones, drops a stray reading and neither lags nor jumps', () => {
  // These values let readings through unsmoothed, so the rows that use them as they are show how
  // gaps are filled.
  const crua = { janela: 1, alfa: 1, velMax: 9 };
  const _ = null;
  // A gap of 2 seconds is crossed in a straight line, while one of 3 seconds holds 0.2 until the
  // next reading. With `alfa` 0.5, smoothing forward gives 0, 0, 0.4, 0.6, and going back over
  // that gives the expected row. The default speed limit allows 0.1 per step of 0.2 seconds.
  const casos: [passo: number, lidos: (number | null)[], opcoes: object, esperados: number[]][] = [
    [0.5, [_, 0.2, _, _, 0.5, _], crua, [0.2, 0.2, 0.3, 0.4, 0.5, 0.5]],
    [1, [0.2, _, 0.4], crua, [0.2, 0.3, 0.4]],
    [1, [0.2, _, _, 0.5], crua, [0.2, 0.2, 0.2, 0.5]],
    [0.2, [0.3, 0.3, 0.9, 0.3, 0.3], {}, [0.3, 0.3, 0.3, 0.3, 0.3]],
    [1, [0, 0, 0.8, 0.8], { ...crua, alfa: 0.5 }, [0.125, 0.25, 0.5, 0.6]],
    [0.2, [0.2, 0.7, 0.7], { janela: 1, alfa: 1 }, [0.2, 0.3, 0.4]],
    [1, [_, _], {}, []],
  ];
  for (const [passo, lidos, opcoes, esperados] of casos) {
    // Compared with null because 0 is a real position, used in the fifth row.
    const amostras = lidos.map((x, i) => ({ t: i * passo, ...(x !== null && face(x)) }));
    const xs = rosto.trajetoria({ amostras }, opcoes).map(({ x }) => x);
    assert.deepEqual(xs, esperados, JSON.stringify(lidos));
  }
});

test('the keys keep the window inside the picture, and only the turns of its way', () => {
  const chaves = (fonte: [number, number], saida: [number, number], xs: number[]) =>
    rosto
      .chavesDeEnquadre(
        xs.map((x, t) => ({ t, x, y: 0.4 })),
        { largura: fonte[0], altura: fonte[1] },
        { L: saida[0], A: saida[1] },
      )
      .map(({ t, x, y }) => `${t} ${x} ${y}`);
  // The window is 0.3164 wide, so its centre stops at 0.8418. The point at 1 second is 0.01 off
  // the line from 0.3 to 0.6, within the tolerance of 0.012, and is dropped.
  assert.deepEqual(chaves([16, 9], [9, 16], [0.3, 0.41, 0.5, 0.6, 0.6, 0.99]), [
    '0 0.3 0.5',
    '3 0.6 0.5',
    '4 0.6 0.5',
    '5 0.8418 0.5',
  ]);
  // The centres span 0.02, under the dead zone of 0.03, so one key at their median remains.
  assert.deepEqual(chaves([16, 9], [9, 16], [0.3, 0.32, 0.31, 0.3]), ['0 0.305 0.5']);
  assert.deepEqual(chaves([16, 9], [16, 9], [0.1, 0.9]), ['0 0.5 0.5']);
  // Here the window is half the height, and its centre sits 0.08 × 0.5 below the face: 0.44.
  assert.deepEqual(chaves([9, 18], [1, 1], [0.1, 0.9]), ['0 0.5 0.44']);
  assert.deepEqual(chaves([16, 9], [9, 16], []), []);
});

test('a whole file is measured once for each rate, and a stretch every time', async () => {
  const [mac, video] = [macCom(), arquivo('fala.mp4')];
  porRostos(video, [{ t: 0, ...face(0.25) }, { t: 0.2 }, { t: 0.4, ...face(0.375) }]);
  // Puts a warning, an empty line and a bare number before the samples; none of them may count as
  // one.
  writeFileSync(`${video}.rostos`, `carregando…\n\n7\n${readFileSync(`${video}.rostos`)}`);
  const medida = await rosto.medir(video, {}, mac);
  assert.deepEqual(medida, {
    rostosMax: 1,
    trocasDePessoa: 0,
    fps: 5,
    largura: 1920,
    altura: 1080,
    duracao: 1,
    amostras: [{ t: 0, ...face(0.25) }, { t: 0.2 }, { t: 0.4, ...face(0.375) }],
    cobertura: 0.667,
    mediana: face(0.3125),
  });
  // A rate of 0 falls back to 5, so this call finds the answer already kept.
  assert.deepEqual(await rosto.medir(video, { fps: 0 }, mac), medida);

  // Leaves a cut-off answer in the cache, which must lead to a new measuring and not to an error.
  writeFileSync(join(rosto.pastaDeRostos(), readdirSync(rosto.pastaDeRostos())[0]!), '{"amostras":[');
  for (const opcoes of [
    {},
    {},
    { refazer: true },
    { inicio: 1, fim: 2.5 },
    { fps: 30, fim: 2 },
    { fps: 0.5 },
  ])
    await rosto.medir(video, opcoes, mac);
  assert.deepEqual(readFileSync(`${video}.pedidos`, 'utf8').trim().replaceAll(`${video} `, '').split('\n'), [
    ...['--fps 5', '--fps 5', '--fps 5'],
    ...['--fps 5 --inicio 1 --fim 2.5', '--fps 15 --fim 2', '--fps 1'],
  ]);
  // One answer for 5 samples a second and one for 1; the two stretches left nothing.
  assert.equal(readdirSync(rosto.pastaDeRostos()).length, 2);
});

test('what keeps a face from being measured is named', async () => {
  const video = arquivo('recusado.mp4');
  const casos: [Maquina, RegExp][] = [
    [{ ...macCom(), sistema: 'linux' }, /não existe nesta máquina: ela usa o Vision/],
    [macCom({}), /precisa do programa "rosto".* em \/.*ferramentas\/bin\/darwin-/],
    [{ ...macCom(), env: { QUOBRIN_SEM_ROSTO: '1' } }, /QUOBRIN_SEM_ROSTO=1/],
    [macCom({ rosto: 'echo um >&2; echo " dois " >&2; exit 3' }), /o medidor de rosto falhou: dois$/],
    [macCom({ rosto: `echo '{"t":0}'` }), /terminou sem o resumo final$/],
  ];
  for (const [maquina, motivo] of casos) await assert.rejects(rosto.medir(video, {}, maquina), motivo);
  // A missing file is reported before the machine is looked at, so this case needs no prepared
  // machine.
  await assert.rejects(rosto.medir('/nada.mp4'), /arquivo não encontrado: \/nada.mp4$/);
});
