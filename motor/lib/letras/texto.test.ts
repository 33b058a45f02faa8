/*
 * Covers titles from layout arithmetic to finished images. The first test feeds fixed widths to
 * the pure functions, so it needs no font. The others call `gerar`, which really draws, and check
 * size, place and line count, for each drawer that the machine offers. The last one holds the line
 * counter to what drawing yields.
 */
import assert from 'node:assert/strict';
import test from 'node:test';
import {
  colocarTitulo,
  medidasDoTitulo,
  palavrasPorLinha,
  quebrar,
  quebrarPorLinha,
} from '../../../comum/legendas.ts';
import { pythonComPillow } from '../sistema/plataforma/programas.ts';
import { padroes } from './fontes.ts';
import { gerar, medidorDeLinhas } from './texto.ts';

test('works out sizes and places in whole pixels', () => {
  assert.deepEqual(medidasDoTitulo(1080, 1, 'caixa'), {
    tamanho: 88,
    alturaLinha: 107,
    contorno: 7,
    respiro: 50,
    larguraMaxima: 928.8,
  });
  assert.equal(medidasDoTitulo(1080, 1, 'contorno').respiro, 21);
  const imagem = { largura: 600, altura: 264 };
  const alturas = ['baixo', 'centro', 'topo', 'constructor'].map(
    (onde) => colocarTitulo(imagem, 1080, 1920, onde).y,
  );
  // The centre is (1920 - 264) / 2 = 828, which also serves an unknown place, even one named like
  // an inherited property.
  assert.deepEqual(alturas, [1288, 828, 117, 828]);
  // Wider and higher than the frame: centred, and held at the upper margin.
  assert.deepEqual(colocarTitulo({ largura: 1200, altura: 2000 }, 1080, 1920, 'baixo'), { x: -60, y: 57 });
  // 40 + 10 + 50 = 100 just fits; a further blank and word would not.
  assert.deepEqual(quebrar(['um', 'dois', 'três'], [40, 50, 10], 10, 100), ['um dois', 'três']);
  const digitadas = palavrasPorLinha('\n1 kg\r\n\nVela rosa R$ 39,90\n');
  // Five widths for five words: the price counts as one, held by a no-break space. Outer blank
  // lines go, the inner one stays.
  assert.deepEqual(quebrarPorLinha(digitadas, [1, 2, 4, 4, 8], 1, 12), [
    '1 kg',
    '',
    'Vela rosa',
    'R$\xa039,90',
  ]);
});

test('draws the same block alike with both drawers, and each look once', async (t) => {
  const desenhadores = (await pythonComPillow()) ? ['ffmpeg', 'pillow'] : ['ffmpeg'];
  t.after(() => delete process.env.QUOBRIN_TEXTO);
  for (const desenhador of desenhadores) {
    // The variable holds for the whole process, so the drawers take turns and only requests for
    // the same one run together.
    process.env.QUOBRIN_TEXTO = desenhador;
    const pedir = (estilo: string, fonte?: string) => gerar("50%, 'já'", 1080, 1920, { estilo, fonte });
    const [caixa, outra, sombra, sumida] = await Promise.all([
      pedir('caixa'),
      pedir('caixa'),
      pedir('sombra'),
      pedir('caixa', 'usuario:Sumida.ttf'),
    ]);
    assert.equal(caixa.motor, desenhador);
    // One line of 107 and twice the padding of 50 make 207, made even as 208; (1920 - 208) / 2 =
    // 856.
    assert.deepEqual([caixa.altura, caixa.y, caixa.linhas, caixa.largura % 2], [208, 856, 1, 0]);
    assert.deepEqual(caixa, outra);
    assert.notEqual(caixa.arquivo, sombra.arquivo);
    const semBrancos = await gerar('動画編集を楽にする三つのコツ、教えます！', 1080, 1920);
    assert.deepEqual([semBrancos.linhas, semBrancos.largura < 1080], [3, true]);
    const comprida = await gerar('Sua responsabilidade', 1080, 1920, { tamanho: 1.5, estilo: 'caixa' });
    assert.ok(
      comprida.linhas === 2 && comprida.largura > 928 && comprida.largura < 1080,
      `${comprida.largura}`,
    );
    const lista = await gerar('\n1 kg de arroz\n2 ovos\n\nSal\n', 1080, 1920);
    // The inner blank line counts: 4 × 107 + 2 × 21 = 470.
    assert.deepEqual([lista.linhas, lista.altura], [4, 470]);
    // A font that is gone is replaced by the first of the system.
    assert.equal(caixa.arquivo, sumida.arquivo);
  }
});

test('counts lines as they will be drawn', async () => {
  const palavras = 'palavra '.repeat(6).trim().split(' ');
  const contar = await medidorDeLinhas(palavras, 1080, 1, 'contorno', padroes()[0]);
  const { linhas } = await gerar(palavras.join(' '), 1080, 1920);
  assert.equal(contar(palavras), linhas);
  assert.equal(contar([]), 0);
});
