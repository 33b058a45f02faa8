/*
 * Drags clips as a hand would, by setting `inicio` and passing the same distance to `mover`, then
 * reads back where the texts stand. `levarLegendas` has to be called before the clip moves, since
 * it keeps the places from which every step is counted. The first test follows one drag with a
 * caption across a cut, and the second goes through cases of captions that stand beside their
 * words.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { criarNormalizador } from '../projeto.ts';
import { copiar } from '../registro.ts';
import { levarLegendas } from './no-arrasto.ts';

const { normalizar } = criarNormalizador((prefixo) => prefixo);

test('what is said in a clip goes along with it, to and fro, and a caption across its edge is divided at the end', () => {
  // Each word takes one second of the caption, from 0.2 to 0.8 of it, counted from the caption's
  // start. None has `aos`, so the place of the caption has to tell which clip says it.
  const dita = (inicio: number, ...textos: string[]) => ({
    texto: textos.join(' '),
    inicio,
    fim: inicio + textos.length,
    _ouvidaEm: 'fala.mp4',
    palavras: textos.map((texto, i) => ({ texto, de: i + 0.2, ate: i + 0.8 })),
  });
  // As `entrada` equals `inicio`, the second clip plays on where the first ends, and the cut at 4
  // falls inside the caption from 3 to 5.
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
  // While the drag lasts, the caption across the cut stays whole and the list keeps its order,
  // even with 23 before 5.
  mover(20);
  assert.deepEqual(escritas(), ['1 um', '23 dois três', '5 Título', '26 quatro']);
  mover(0);
  assert.deepEqual([projeto, projeto.trilhas[1]!.textos], [antes, textos]);
  // The second round counts from the places before the drag, not from those settled at 6. So
  // "três", whose word began at 3 + 1.2, ends up at 14.2, while "dois" stays at 3 with the clip
  // that didn't move.
  for (const passo of [6, 10]) {
    mover(passo);
    legendas.assentar();
  }
  assert.deepEqual(escritas(), ['1 um', '3 dois', '5 Título', '14.2 três', '16 quatro']);
});

test('captions that a hand or a trim has put beside their words go along, and only wait for a clip that comes back to them', () => {
  // `aos` is the second of the file at which the word is heard, and `atraso` is how far behind
  // that the caption stands.
  const dita = (texto: string, aos: number, atraso: number, campos = {}) => ({
    texto,
    inicio: aos + atraso,
    fim: aos + atraso + 1,
    _ouvidaEm: 'fala.mp4',
    _ouvidaAos: aos,
    palavras: [{ texto, de: 0, ate: 1, aos: [aos, aos + 1] }],
    ...campos,
  });
  const aparada = [dita('um', 1, 0), dita('dois', 3, 0), dita('três', 8.5, 0)];
  const movida = [dita('um', 1, 0), dita('dois', 3, 0.8, { _afastada: 0.8 }), dita('três', 6, 0)];
  const linha = { texto: 'two', inicio: 3, fim: 4, origem: 'srt', posicao: 'topo' };
  const _traduz = { arquivo: 'fala.mp4', inicio: 0, fim: 0.9, aos: 0.4, em: 0.4, dura: 1 };
  const perdida = { ...linha, texto: 'one', inicio: 0, fim: 1, _traduz };
  const traduzida = [...aparada.slice(0, 2), linha, ...aparada.slice(2)];
  // From where the clip plays its file, and how far it is dragged.
  const casos: [object[], number, number, string][] = [
    [movida, 0, 5, '6 um, 8.8 dois, 11 três'],
    [movida, 0, 0.8, '1.8 um, 4.6 dois, 6.8 três'],
    [movida.slice(1, 2), 0, 0.8, '4.6 dois'],
    // The clip got faster under the second one.
    [[dita('um', 1, 0), dita('dois', 3, 2)], 0, 2, '3 um, 7 dois'],
    // The studio has closed the second that was trimmed off, under captions that stayed.
    [aparada, 1, 5, '6 um, 8 dois, 13.5 três'],
    [aparada, 1, 1, '1 um, 3 dois, 8.5 três'],
    // The first of two drags takes it most of the way back.
    [aparada, 3, 2, '1 um, 3 dois, 8.5 três'],
    // A translation's line stays with the captions.
    [traduzida, 1, 1, '1 um, 3 dois, 3 two, 8.5 três'],
    [traduzida, 1, 5, '6 um, 8 dois, 8 two, 13.5 três'],
    // What this one translates was trimmed off.
    [[perdida, ...aparada], 1, 5, '0 one, 6 um, 8 dois, 13.5 três'],
    // A second clip said the same there, and was deleted.
    [[...aparada, dita('um', 1, 20)], 0, 5, '6 um, 8 dois, 13.5 três, 21 um'],
  ];
  // With `entrada` 1, the clip says "um" at 0 while its caption stands at 1. A drag by 1 closes
  // that distance, so the caption waits; a drag by 5 leaves 4, more than half of it, so the
  // caption goes along.
  for (const [textos, entrada, passo, escritas] of casos) {
    const clipe = { caminho: 'fala.mp4', inicio: 0, entrada, saida: 9.5 };
    const { trilhas } = normalizar({ trilhas: [{ clipes: [clipe] }, { tipo: 'texto', textos }] });
    const [{ clipes } = assert.fail(), trilha = assert.fail()] = trilhas;
    const legendas = levarLegendas({ trilhas }, trilhas[0]!, clipes);
    const agora = () => trilha.textos.map(({ texto, inicio }) => `${inicio} ${texto}`).join(', ');
    // The clip started at 0, so its new start is also the distance it was dragged.
    clipes[0]!.inicio = passo;
    legendas.mover(passo);
    assert.equal(agora(), escritas);
    // Letting go must leave the captions where the drag showed them, also those that stand beside
    // their words.
    legendas.assentar();
    assert.equal(agora(), escritas);
  }
});
