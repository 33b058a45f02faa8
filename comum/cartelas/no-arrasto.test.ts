import assert from 'node:assert/strict';
import { test } from 'node:test';
import { criarNormalizador } from '../projeto.ts';
import { copiar } from '../registro.ts';
import { levarLegendas } from './no-arrasto.ts';

const { normalizar } = criarNormalizador((prefixo) => prefixo);

test('what is said in a clip goes along with it, to and fro, and a caption across its edge is divided at the end', () => {
  const dita = (inicio: number, ...textos: string[]) => ({
    texto: textos.join(' '),
    inicio,
    fim: inicio + textos.length,
    _ouvidaEm: 'fala.mp4',
    palavras: textos.map((texto, i) => ({ texto, de: i + 0.2, ate: i + 0.8 })),
  });
  const clipe = (inicio: number) => ({ caminho: 'fala.mp4', inicio, entrada: inicio, saida: inicio + 4 });
  const projeto = normalizar({
    trilhas: [
      { clipes: [clipe(0), clipe(4)] },
      {
        tipo: 'texto',
        textos: [
          dita(1, 'um'),
          dita(3, 'dois', 'três'),
          dita(6, 'quatro'),
          { texto: 'Título', inicio: 5, fim: 7 },
        ],
      },
    ],
  });
  const antes = copiar(projeto);
  const [{ clipes } = assert.fail(), { textos } = assert.fail()] = projeto.trilhas;
  const escritas = () => projeto.trilhas[1]!.textos.map(({ texto, inicio }) => `${inicio} ${texto}`);

  const legendas = levarLegendas(projeto, projeto.trilhas[0]!, [clipes[1]!]);
  assert.deepEqual(
    legendas.levadas.map(({ texto }) => texto),
    ['dois três', 'quatro'],
  );
  const mover = (passo: number): void => {
    clipes[1]!.inicio = 4 + passo;
    legendas.mover(passo);
  };
  mover(20);
  assert.deepEqual(escritas(), ['1 um', '23 dois três', '5 Título', '26 quatro']);
  mover(0);
  assert.deepEqual([projeto, projeto.trilhas[1]!.textos], [antes, textos]);
  for (const passo of [6, 10]) {
    mover(passo);
    legendas.assentar();
  }
  assert.deepEqual(escritas(), ['1 um', '3 dois', '5 Título', '14.2 três', '16 quatro']);
});
