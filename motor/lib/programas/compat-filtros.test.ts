/*
 * Pins down the rewriting of `eq` and `hqdn3d` from both sides: as text and as picture. The first
 * two tests compare strings, with the answer about which filters exist passed in, so they run no
 * ffmpeg. The last one runs real graphs over a ramp of levels and compares the rewritten filter
 * with `eq` itself, sample by sample, and is skipped where ffmpeg lacks `eq`.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { exigirPrograma } from '../sistema/processo.ts';
import { eqParaLutyuv, traduzir, traduzirArgs } from './compat-filtros.ts';

const semNenhum = (): boolean => false;

test('calls of missing filters are rewritten in place, each by its own rule', () => {
  // The 27 of the first case: 0.12 as a 32-bit float falls just short, so 100 * brightness + 100
  // is cut to 111, not 112; 111 * 511 / 200 gives 283, less 128 and 128. For `hqdn3d`, 20 * 0.02 =
  // 0.4 is held at 0.3, and 0.2 * 0.02 = 0.004 is raised to 0.01.
  const casos = [
    [
      'eq=brightness=0.12',
      "lutyuv=y='clip(floor(floor((val*255/(if(gt(minval,0),maxval*255/235,maxval)))*4096/4096)+(27)),0,255)*(if(gt(minval,0),maxval*255/235,maxval))/255'",
    ],
    [
      'eq=contrast=1.1:gamma=1.2',
      "lutyuv=y='clip(floor(((if(gt(minval,0),maxval*255/235,maxval))+1)*pow(max((1.100000023841858*(val/(if(gt(minval,0),maxval*255/235,maxval))-0.5)+0.5+(0)),0),0.83333330)),0,(if(gt(minval,0),maxval*255/235,maxval)))'",
    ],
    [
      '[0:v]scale=8:8,eq=saturation=1[a];[a]hqdn3d=1.5:1.2:4.0:3.5,eq=gamma=1[b]',
      '[0:v]scale=8:8,null[a];[a]atadenoise=0a=0.030:0b=0.030:1a=0.030:1b=0.030:2a=0.030:2b=0.030,null[b]',
    ],
    ['hqdn3d=20', 'atadenoise=0a=0.300:0b=0.300:1a=0.300:1b=0.300:2a=0.300:2b=0.300'],
    ['hqdn3d=0.2', 'atadenoise=0a=0.010:0b=0.010:1a=0.010:1b=0.010:2a=0.010:2b=0.010'],
    // Other forms stay whole, so that ffmpeg can name the filter it lacks.
    ['eq=1.1:0.2', 'eq=1.1:0.2'],
    ['eq=brightness=0.1:eval=frame', 'eq=brightness=0.1:eval=frame'],
    ['hqdn3d=luma_spatial=4', 'hqdn3d=luma_spatial=4'],
    ['seq=contrast=2', 'seq=contrast=2'],
    ['', ''],
  ] as const;
  for (const [cadeia, traduzida] of casos) assert.equal(traduzir(cadeia, semNenhum), traduzida);
});

test('only filter values are translated, and only for a build that lacks the filter', () => {
  // The same text stands in three places, and only the one right after `-vf` may change. The last
  // one follows a filter's value, not an option.
  const args = [
    'eq=gamma=1',
    '-vf',
    'eq=gamma=1',
    '-metadata',
    'title=eq=gamma=1',
    '-lavfi',
    'hqdn3d=20',
    'eq=gamma=1',
  ];
  assert.deepEqual(
    traduzirArgs(args, (nome) => nome === 'hqdn3d'),
    ['eq=gamma=1', '-vf', 'null', '-metadata', 'title=eq=gamma=1', '-lavfi', 'hqdn3d=20', 'eq=gamma=1'],
  );
});

test('the rewritten eq gives the levels of the real one, in limited and in full range', async (t) => {
  const { stdout } = await exigirPrograma('ffmpeg', ['-hide_banner', '-filters']);
  if (!/ eq +V->V/.test(stdout)) return t.skip('this ffmpeg has no eq to compare with');

  const correcoes = [
    'brightness=0.12',
    'brightness=-0.06',
    'saturation=0',
    'saturation=1.12:contrast=1.06',
    'contrast=0.9:saturation=0.86:brightness=0.035',
    'contrast=1.1:gamma=1.2',
    'contrast=0.7:brightness=0.2:gamma=0.6:saturation=2.5',
    'contrast=-1',
    // Beyond what eq takes.
    'brightness=2:saturation=5',
    'gamma=0',
  ];
  const reais = correcoes.map((opcoes) => `eq=${opcoes}`);
  const reescritos = correcoes.map(eqParaLutyuv);
  const esperados = await niveis('yuv444p', reais);
  for (const formato of ['yuv444p', 'yuvj444p']) {
    const obtidos = await niveis(formato, reescritos);
    // Without this check an empty or short output would pass, since `findIndex` finds nothing in
    // it.
    assert.equal(obtidos.length, 3 * 256 * correcoes.length);
    // Planes follow one another, each with a row of 256 per correction: with ten corrections,
    // index 2570 is plane 1, row 0, column 10.
    const longe = obtidos.findIndex((nivel, i) => Math.abs(nivel - esperados[i]!) > 1);
    assert.equal(longe, -1, `${formato}: ${obtidos[longe]} for ${esperados[longe]} at ${longe}`);
  }
});

/** One row per filter: what it makes of a ramp over all levels that limited range allows. */
async function niveis(formato: string, filtros: readonly string[]): Promise<Buffer> {
  const rampa = Buffer.from(Array.from({ length: 3 * 256 }, (_, i) => Math.min(235, Math.max(16, i % 256))));
  // For two filters the graph reads split=2[r0][r1];[r0]…[f0];[r1]…[f1];[f0][f1]vstack=inputs=2,
  // so rows keep the order of the list.
  const linhas = filtros.map((filtro, i) => `[r${i}]${filtro}[f${i}]`);
  const rotulos = (letra: string): string => filtros.map((_, i) => `[${letra}${i}]`).join('');
  const grafo = [
    `split=${filtros.length}${rotulos('r')}`,
    ...linhas,
    `${rotulos('f')}vstack=inputs=${filtros.length}`,
  ].join(';');
  const cru = ['-f', 'rawvideo', '-pix_fmt', formato];
  const fim = await exigirPrograma(
    'ffmpeg',
    ['-v', 'error', ...cru, '-s', '256x1', '-i', '-', '-filter_complex', grafo, ...cru, '-'],
    { input: rampa, encoding: 'buffer' },
  );
  return fim.stdout;
}
