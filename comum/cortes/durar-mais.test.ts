import assert from 'node:assert/strict';
import { test } from 'node:test';
import { removerClipes } from '../cortes.ts';
import { type Clipe, fimDoClipe, normalizarClipe, TRILHA_PADRAO, type Trilha } from '../projeto.ts';
import { durarComoAntes, durarMais } from './durar-mais.ts';

test('a silent clip lasts longer for its transition, as far as its file goes on, and then as before', () => {
  const mudo: Partial<Clipe> = { mudo: true, _duracaoArquivo: 9 };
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
    assert.equal(durarMais(projeto, a, 0.4), fim > 4, nome);
    assert.equal(fimDoClipe(a), fim, nome);
    durarComoAntes({ a, b });
    assert.equal(fimDoClipe(a), 4, nome);
  }
});

test('what somebody has trimmed since is no more given back than the next clip lies over', () => {
  const a = normalizarClipe({ caminho: 'a.jpg', congelar: 4, transicao: 'fade' });
  const b = normalizarClipe({ caminho: 'b.jpg', inicio: 4, congelar: 4 });
  durarMais({ trilhas: [] }, a, 0.4);
  a.congelar = 4.1;
  durarComoAntes({ a, b });
  assert.equal(a.congelar, 4);
});

test('a photo that becomes the last one is as long as before', () => {
  const fotos = [0, 4].map((inicio) => normalizarClipe({ caminho: `${inicio}.jpg`, inicio, congelar: 4 }));
  const trilha: Trilha = { ...TRILHA_PADRAO, id: 'v', clipes: fotos, textos: [] };
  const projeto = { trilhas: [trilha] };
  fotos[0]!.transicao = 'fade';
  durarMais(projeto, fotos[0]!, 0.4);
  removerClipes(projeto, [{ trilha, clipe: fotos[1]! }]);
  assert.deepEqual(trilha.clipes.map(fimDoClipe), [4]);
});
