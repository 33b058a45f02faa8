/*
 * Pins down how a silent clip is lengthened for its transition and shortened again. Most checks
 * call durarMais first, which notes in the clip how much it added, and later let durarComoAntes
 * take that back. In between, clips are edited, hidden or removed, so that the way back starts
 * from changed lengths.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { removerClipes } from '../cortes.ts';
import { type Clipe, fimDoClipe, normalizarClipe, TRILHA_PADRAO, type Trilha } from '../projeto.ts';
import { durarComoAntes, durarComoAntesSob, durarMais } from './durar-mais.ts';

test('a silent clip lasts longer for its transition, as far as its file goes on, and then as before', () => {
  const mudo: Partial<Clipe> = { mudo: true, _duracaoArquivo: 9 };
  // An end of 4 means that the clip can't last longer. At half speed, 0.4 s more take only 0.2 s
  // of the file: 2.2 / 0.5 = 4.4.
  const casos: [nome: string, campos: Partial<Clipe>, fim: number, trilha?: Partial<Trilha>][] = [
    ['a photo', { caminho: 'a.jpg', congelar: 4 }, 4.4],
    ['a photo that only has an out point', { caminho: 'a.jpg' }, 4.4],
    ['a frozen film', { congelar: 4, grupo: 'g' }, 4.4],
    ['a muted film', mudo, 4.4],
    ['a muted film at another speed', { ...mudo, velocidade: 0.5, saida: 2 }, 4.4],
    ['a film on a muted track', { _duracaoArquivo: 9 }, 4.4, { mudo: true }],
    ['a film that is heard', { _duracaoArquivo: 9 }, 4],
    ['a file that ends too soon', { ...mudo, _duracaoArquivo: 4.3 }, 4],
    ['a file that nobody has measured', { mudo: true }, 4],
    ['a linked film', { ...mudo, grupo: 'g' }, 4],
    ['a reversed film', { ...mudo, reverso: true }, 4],
    ['a film with a ramp', { ...mudo, saida: 8, envelopeVelocidade: '0:2, 8:2' }, 4],
  ];
  for (const [nome, campos, fim, trilha] of casos) {
    const a = normalizarClipe({ caminho: 'a.mp4', saida: 4, transicao: 'fade', ...campos });
    const b = normalizarClipe({ caminho: 'b.mp4', inicio: 4, saida: 4 });
    const projeto = { trilhas: [{ ...TRILHA_PADRAO, id: 'v', clipes: [a, b], textos: [], ...trilha }] };
    // It is all or nothing: a file of 4.3 s can't give 0.4 s, so the clip stays at 4 instead of
    // stretching to 4.3.
    assert.equal(durarMais(projeto, a, 0.4), fim > 4, nome);
    assert.equal(fimDoClipe(a), fim, nome);
    durarComoAntes(a, b);
    assert.equal(fimDoClipe(a), 4, nome);
  }
});

test('whatever is done to the clip meanwhile, it gives back as many seconds of its file, if it has them', () => {
  const foto = { caminho: 'a.jpg', congelar: 4 };
  const filme = { caminho: 'a.mp4', saida: 4, mudo: true, _duracaoArquivo: 9 };
  // A photo trimmed to 4.1 overlaps the next one by 0.1, and gives back just that. At double
  // speed, the overlap of 0.2 s is the whole 0.4 s of the file.
  const casos: [era: Partial<Clipe>, agora: Partial<Clipe>, inicio: number, fim: Partial<Clipe>][] = [
    // The next clip stands where the trim was to end.
    [foto, { congelar: 4.1 }, 4, { congelar: 4 }],
    [foto, { congelar: 0.4 }, 0, { congelar: 0.4 }],
    [filme, { velocidade: 2 }, 2, { entrada: 0, saida: 4 }],
    [filme, { reverso: true }, 4, { entrada: 0, saida: 4 }],
  ];
  for (const [era, agora, inicio, fim] of casos) {
    const a = normalizarClipe({ ...era, transicao: 'fade' });
    durarMais({ trilhas: [] }, a, 0.4);
    Object.assign(a, agora);
    durarComoAntes(a, normalizarClipe({ caminho: 'b.jpg', inicio, congelar: 4 }));
    // Laying the expected fields over the clip changes nothing only if it has those values
    // already.
    assert.deepEqual({ ...a, ...fim }, a, JSON.stringify(agora));
  }
});

test('a photo that becomes the last one is as long as before, and one that takes its place as long as it was', () => {
  const [a, b] = [0, 4].map((inicio) => normalizarClipe({ caminho: `${inicio}.jpg`, inicio, congelar: 4 }));
  const nova = normalizarClipe({ caminho: 'nova.jpg', inicio: 0.1, congelar: 4 });
  const trilha: Trilha = { ...TRILHA_PADRAO, id: 'v', clipes: [a!, nova, b!], textos: [] };
  const projeto = { trilhas: [trilha] };
  a!.transicao = 'fade';
  durarMais(projeto, a!, 0.4);
  // It would be seen again behind the one that hides it.
  durarComoAntesSob(nova, trilha.clipes);
  // The new photo ends at 4.1, between 4 and 4.4, so the first one gives back its 0.4 s.
  assert.equal(fimDoClipe(a!), 4);
  removerClipes(projeto, [{ trilha, clipe: a! }]);
  assert.deepEqual(trilha.clipes.map(fimDoClipe), [4.4, 8]);
  removerClipes(projeto, [{ trilha, clipe: b! }]);
  assert.deepEqual(trilha.clipes.map(fimDoClipe), [4]);
});
