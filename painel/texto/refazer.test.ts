/*
 * Feeds the captions that legendasRefeitas picks straight into comEscritaDe, so both are checked
 * as one path. Captions are written as short strings, a time and then words, and one helper turns
 * them into captions with timed words. The comparisons are on texts, not on times.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Cartela, normalizarTexto } from '../../comum/projeto.ts';
import { comEscritaDe, legendasRefeitas } from './refazer.ts';

/** "1 bom dia" says a word a second, from second 1 on; "2-4 bonito" says one word in two. */
function legenda(escrita: string): Cartela & { _ditas: NonNullable<Cartela['_ditas']> } {
  const [tempos = '', ...textos] = escrita.split(' ');
  const [inicio = 0, fim = inicio + textos.length] = tempos.split('-').map(Number);
  const dura = (fim - inicio) / textos.length;
  // Word times count from the caption's own start: "3 oje eu ensino" gives 0 to 1, 1 to 2 and 2 to
  // 3.
  const _ditas = textos.map((texto, i) => ({ texto, de: i * dura, ate: (i + 1) * dura }));
  return { ...normalizarTexto({ texto: textos.join(' '), inicio, fim, _ditas, _ouvidaEm: 'a.mp4' }), _ditas };
}

test('new captions replace those of the same words, and take over what was corrected there', () => {
  const novas = ['0 bom dia gente', '3 oje eu ensino', '7 a cortar'].map(legenda);
  const uma = ['0 BOM', '1 DIA,', '2 GENTE', '3 HOJE', '4 EU', '5 ENSINO', '6 TIPO', '7 A', '8 CORTAR'];
  const outra = ['0 good morning everyone', '3 today I teach', '7 to cut'];
  const casos: [velhas: string[], refeitas: string[], novas: string[]][] = [
    [uma, uma, ['BOM DIA, GENTE', 'HOJE EU ENSINO', 'A CORTAR']],
    [outra, [], ['bom dia gente', 'oje eu ensino', 'a cortar']],
    [[...outra, ...uma], uma, ['BOM DIA, GENTE', 'HOJE EU ENSINO', 'A CORTAR']],
  ];
  for (const [antes, refeitas, depois] of casos) {
    const velhas = antes.map(legenda);
    const saem = legendasRefeitas(velhas, novas);
    assert.deepEqual(
      saem.map(({ texto }) => texto),
      refeitas.map((escrita) => legenda(escrita).texto),
    );
    assert.deepEqual(
      comEscritaDe(saem, novas).map(({ texto }) => texto),
      depois,
    );
  }
  // Two words were corrected to one, and one to two. What was struck then has been given back.
  const corrigidas = ['0-2 Boníssimo', '2 gente', '3 hoje', '5-5.5 lhes', '5.5-6 ensino'].map(legenda);
  // "Boníssimo" has its middle at second 1, so "dia" (1 to 2) takes it and "bom" (0 to 1) drops
  // out. "ensino" (5 to 6) takes both "lhes" and "ensino", with middles at 5.25 and 5.75. "eu" has
  // no old word at its time and stays as heard.
  assert.deepEqual(
    comEscritaDe(corrigidas, novas).map(({ texto }) => texto),
    ['Boníssimo gente', 'hoje eu lhes ensino', 'a cortar'],
  );
});
