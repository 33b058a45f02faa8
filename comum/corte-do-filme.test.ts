import assert from 'node:assert/strict';
import { test } from 'node:test';
import { FALA } from '../testes/ouvir-e-ver.ts';
import { cortarNoFilme } from './corte-do-filme.ts';
import { type Clipe, criarNormalizador } from './projeto.ts';

const { normalizar } = criarNormalizador((prefixo) => prefixo);

test('a struck word leaves its caption with what somebody added beside it, and nothing else goes', () => {
  const casos: [riscada: string, antes: string, depois: string, campos?: Partial<Clipe>][] = [
    ['banana', 'ABACAXI a boa BANANA CAJU', 'ABACAXI CAJU'],
    ['caju', 'ABACAXI bem maduro BANANA CAJU', 'ABACAXI bem maduro BANANA'],
    ['banana', 'ABACAXI BANANA o cajueirinho', 'ABACAXI o cajueirinho'],
    ['abacaxi', 'abacaxi banana caju', 'banana caju', { reverso: true }],
  ];
  for (const [riscada, texto, depois, campos] of casos) {
    const projeto = normalizar({
      trilhas: [
        { clipes: [{ caminho: 'fala.mp4', saida: 3, ...campos }] },
        { tipo: 'texto', textos: [{ texto, inicio: 0, fim: 3, _ouvidaEm: 'fala.mp4' }] },
      ],
    });
    const [trilha, legendas] = [projeto.trilhas[0]!, projeto.trilhas[1]!];
    const palavras = FALA.slice(0, 3);
    const mantidas = palavras.map((palavra) => (palavra.texto === riscada ? 0 : 1));
    const trechos = palavras.filter((_, i) => mantidas[i]).map(({ de, ate }) => ({ inicio: de, fim: ate }));
    cortarNoFilme(projeto, { trilha, clipe: trilha.clipes[0]!, trechos, fala: { palavras, mantidas } });
    assert.equal(legendas.textos[0]?.texto, depois);
  }
});
