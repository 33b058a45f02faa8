/*
 * Lays the fields of each case over the default clip and track and compares the gain at 0.75 s
 * exactly. A second track in the list is there only to be solo or not.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { ganhoDoClipe } from './ganho.ts';
import { CLIPE_PADRAO, type Clipe, TRILHA_PADRAO, type Trilha } from './projeto.ts';

test('a clip is as loud as its volume, its track and the line say, unless something silences it', () => {
  // The envelope rises from 0 to 1 over 1.5 s, so 0.75 s is halfway and gives 0.5. A muted track
  // stays silent even when it is solo itself.
  const casos: [Partial<Clipe>, Partial<Trilha>, outraEmSolo: boolean, ganho: number][] = [
    [{ volume: 1.5 }, { volume: 2 }, false, 3],
    [{}, { envelope: '0:0,1.5:1' }, false, 0.5],
    [{ mudo: true }, {}, false, 0],
    [{}, { mudo: true, solo: true }, false, 0],
    [{}, { oculta: true }, false, 0],
    [{}, {}, true, 0],
    [{}, { solo: true }, true, 1],
  ];
  for (const [doClipe, daTrilha, solo, ganho] of casos) {
    const trilha = { ...TRILHA_PADRAO, ...daTrilha };
    assert.equal(
      ganhoDoClipe({ ...CLIPE_PADRAO, ...doClipe }, trilha, [trilha, { ...TRILHA_PADRAO, solo }], 0.75),
      ganho,
    );
  }
});
