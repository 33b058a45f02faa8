import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Clipe, criarNormalizador } from '../../comum/projeto.ts';
import { APP } from '../app/estado.ts';
import { colarEm, copiadosDe } from './copiados.ts';
import { removerComTudo } from './ripple.ts';

const { normalizar } = criarNormalizador((prefixo) => prefixo);

test('a copy of a shot is one of its own: with it goes its sentence alone', () => {
  APP.modo = 'simples';
  const nomes = ['mar', 'rua', 'sol'];
  const projeto = normalizar({
    trilhas: [
      { id: 'v', clipes: nomes.map((um, i) => ({ caminho: `${um}.png`, inicio: 4 * i, congelar: 4 })) },
      {
        ...{ id: 'a', tipo: 'audio' },
        clipes: nomes.map((um, i) => ({ caminho: `${um}.m4a`, inicio: 4 * i, saida: 3 })),
      },
    ],
  });
  const [filme, vozes] = projeto.trilhas as [(typeof projeto.trilhas)[0], (typeof projeto.trilhas)[0]];
  const tirar = (clipe: Clipe): void => removerComTudo(projeto, [{ trilha: filme, clipe }], () => null);
  tirar(filme.clipes[0]!);
  const par = [filme, vozes].map((trilha) => ({ trilha, clipe: trilha.clipes.at(-1)! }));
  colarEm(projeto, copiadosDe(par), 8);
  assert.equal(vozes.clipes.length, 3);
  tirar(filme.clipes.at(-1)!);
  const ficam = [filme, vozes].map(({ clipes }) =>
    clipes.map(({ caminho, inicio }) => `${caminho} ${inicio}`),
  );
  assert.deepEqual(ficam, [
    ['rua.png 0', 'sol.png 4'],
    ['rua.m4a 0', 'sol.m4a 4'],
  ]);
});
