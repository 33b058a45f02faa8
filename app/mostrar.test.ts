import assert from 'node:assert/strict';
import { EventEmitter } from 'node:events';
import { test } from 'node:test';
import { mostrarQuandoPronta } from './mostrar.ts';

test('the window shows once, at its first paint or when the page has loaded, whichever comes first', (t) => {
  for (const ordem of [
    ['ready-to-show', 'did-finish-load'],
    ['did-finish-load', 'ready-to-show'],
  ]) {
    const janela = Object.assign(new EventEmitter(), { webContents: new EventEmitter(), show: t.mock.fn() });
    mostrarQuandoPronta(janela);
    assert.equal(janela.show.mock.callCount(), 0);
    // The count must be 1 after the first event and still 1 after the second, which proves both
    // halves of the rule.
    for (const evento of ordem) {
      (evento === 'ready-to-show' ? janela : janela.webContents).emit(evento);
      assert.equal(janela.show.mock.callCount(), 1, evento);
    }
  }
});
