/*
 * Checks which clip is taken for the voice and how loud music may be under it. A small builder
 * turns track names and file names into a film, a shared map says what was heard in each file, and
 * both tests feed these to the functions under test.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { normalizarClipe, TRILHA_PADRAO, type Trilha } from '../../comum/projeto.ts';
import { dizer } from '../../testes/palavras.ts';
import { volumeSobAVoz, vozDoFilme } from './voz.ts';

/**
 * An empty list and no entry differ: "mar" was heard and nobody speaks in it, while "nova", which
 * is not here, has not been heard yet.
 */
const FALAS = new Map([
  ['fala', dizer('bom dia gente hoje tem bolo', 1)],
  ['oi', dizer('oi', 1)],
  ['mar', []],
]);

/** Tracks by their names, each with the files that it plays one after the other. */
function filme(trilhas: Record<string, readonly string[]>): { trilhas: Trilha[] } {
  const emOrdem = Object.entries(trilhas).map(([id, arquivos]) => ({
    ...TRILHA_PADRAO,
    id,
    clipes: arquivos.map((caminho, i) => normalizarClipe({ caminho, inicio: i * 9, saida: 9 })),
  }));
  return { trilhas: emOrdem };
}

test('the voice is where most is said, and where nobody has heard the film, what is heard longest', () => {
  // In the third case "nova" wins with 9 s against 18 s of "mar", since files known to be wordless
  // don't compete.
  const casos: [Record<string, readonly string[]>, esperado: string | undefined][] = [
    [{ v: ['mar', 'mar', 'oi'], n: ['oi', 'fala'] }, 'n fala'],
    [{ v: ['mar'] }, undefined],
    [{ v: ['mar', 'mar'], n: ['nova'] }, 'n nova'],
    [{ v: ['nova'], n: ['fala'] }, 'n fala'],
  ];
  for (const [trilhas, esperado] of casos) {
    const voz = vozDoFilme(filme(trilhas), FALAS);
    assert.equal(voz && `${voz.trilha.id} ${voz.clipe.caminho}`, esperado, JSON.stringify(trilhas));
  }
});

test('music is a quarter as loud as its file, and lower where it would come near the voice', () => {
  const um = filme({ v: ['fala'] });
  const voz = vozDoFilme(um, FALAS);
  const volume = (daVoz: number | null, daMusica: number): number =>
    volumeSobAVoz(um, voz, 'canção', new Map([...[['fala', daVoz] as const], ['canção', daMusica]]));
  // For -30 and -9: 10 ** ((-30 - 10 + 4 + 9) / 20) is about 0.0447, so 0.045. The first pair
  // would give 0.398 and is capped at 0.25.
  assert.deepEqual([volume(-16, -14), volume(-30, -9), volume(null, -9)], [0.25, 0.045, 0.25]);
  // Must follow the checks above, because `volume` reads this same clip: half the gain halves
  // 0.0447 to 0.022.
  voz!.clipe.volume = 0.5;
  assert.equal(volume(-30, -9), 0.022);
  assert.equal(volumeSobAVoz(um, undefined, 'canção', new Map([['canção', -9]])), 0.25);
});
