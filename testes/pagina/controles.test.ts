// The value controls under a real pointer and keyboard.

import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import type { Controle, OpcoesDeBarra, OpcoesDeNumero } from '../../painel/controles.ts';
import { abrirPagina } from './pagina.ts';

declare global {
  // Both live in the page, so the test reaches them only inside evaluate: the control that stands
  // there now, and each value its aoMudar has handed over, in order.
  interface Window {
    controle: Controle;
    relatos: number[];
  }
}

type Tipo = 'numero' | 'barra' | 'fader';

/** A page on which one control at a time stands alone. The lock is refused, so drags go by positions. */
async function mesa(t: TestContext) {
  const pagina = await abrirPagina(t);
  await pagina.evaluate(() => {
    Element.prototype.requestPointerLock = () => Promise.reject(new Error('refused'));
  });
  // A locator looks its element up anew at each use, so one made before por is called again finds
  // the new control.
  const achar = (seletor: string) => pagina.locator(`#mesa ${seletor}`);
  return {
    pagina,
    achar,
    por: (tipo: Tipo, opcoes: OpcoesDeBarra & OpcoesDeNumero = {}) =>
      pagina.evaluate(
        ([tipo, opcoes]) => {
          // The former box goes first, so the id stays unique and the control of the last case
          // can't be found by mistake.
          document.getElementById('mesa')?.remove();
          const caixa = document.body.appendChild(document.createElement('div'));
          caixa.id = 'mesa';
          caixa.style.cssText = 'position: fixed; inset: 0; z-index: 99; padding: 300px 546px';
          window.relatos = [];
          // The callback comes after the spread, so no aoMudar among the options could take its
          // place and leave relatos empty.
          window.controle = window.QB[tipo]({ ...opcoes, aoMudar: (valor) => window.relatos.push(valor) });
          caixa.append(window.controle);
        },
        [tipo, opcoes] as const,
      ),
    /** What was reported since the last look. */
    relatos: () => pagina.evaluate(() => window.relatos.splice(0)),
    /** Presses at a fraction of the width, and moves by each step in turn. */
    async arrastar(seletor: string, fracao: number, passos: [dx: number, dy: number, tecla?: 'Shift'][]) {
      const caixa = (await achar(seletor).boundingBox())!;
      // The press is at half the height. A fraction of 0.75 on a bar that starts at x = 100 and is
      // 200 wide gives 250.
      let [x, y] = [caixa.x + caixa.width * fracao, Math.round(caixa.y + caixa.height / 2)];
      await pagina.mouse.move(x, y);
      await pagina.mouse.down();
      for (const [dx, dy, tecla] of passos) {
        // Steps add up: each starts where the last one ended, not at the press.
        [x, y] = [x + dx, y + dy];
        // Shift is held for this one move and let go before the next, so a single drag can mix
        // fine and coarse steps.
        if (tecla) await pagina.keyboard.down(tecla);
        await pagina.mouse.move(x, y);
        if (tecla) await pagina.keyboard.up(tecla);
      }
      await pagina.mouse.up();
    },
  };
}

test('a number is typed after a click, and takes only what is a number within its limits', async (t) => {
  const { pagina, achar, por, relatos } = await mesa(t);
  // The third column is what aoMudar gets, the fourth the text at rest. A tiny negative number is
  // reported in full but shown without a minus sign, 5000000 stops at a million, and 1e999, which
  // overflows to Infinity, leaves the old value without a report.
  const casos: [digitado: string, fim: string, relatado: number[], mostrado: string][] = [
    ['3,25 s', 'Enter', [3.25], '3,25s'],
    ['-0.001', 'Tab', [-0.001], '0,00s'],
    ['5000000', 'Enter', [1_000_000], '1000000,00s'],
    ['1e999', 'Enter', [], '1,23s'],
    ['muito', 'Enter', [1.234], '1,23s'],
    ['7', 'Escape', [], '1,23s'],
  ];
  for (const [digitado, fim, relatado, mostrado] of casos) {
    await por('numero', { valor: 1.234, sufixo: 's' });
    await achar('.numero').click();
    // The field opens with all decimals and without the suffix, while the text at rest is rounded
    // to 1,23s. The typed text must replace this content, as nothing here clears it.
    assert.equal(await achar('input').inputValue(), '1,234');
    await pagina.keyboard.type(digitado);
    await pagina.keyboard.press(fim);
    assert.deepEqual(
      [await relatos(), await achar('.numero').textContent(), await achar('input').count()],
      [relatado, mostrado, 0],
      digitado,
    );
  }
});

test('a number follows keys and drags, and only a click ends in typing, also of a hand that trembles', async (t) => {
  const { pagina, achar, por, relatos, arrastar } = await mesa(t);
  await por('numero', { max: 50 });
  await achar('.numero').focus();
  const teclas = [
    'ArrowUp',
    'ArrowRight',
    'ArrowUp',
    'Shift+ArrowDown',
    'Alt+ArrowUp',
    'PageUp',
    'Home',
    'End',
  ];
  for (const tecla of teclas) await pagina.keyboard.press(tecla);
  // Eight keys give seven reports, since Home has no min to go to. An arrow is worth 0.1, with
  // Shift 1 (0.3 to -0.7), with Alt 0.01, and PageUp 1.
  assert.deepEqual(await relatos(), [0.1, 0.2, 0.3, -0.7, -0.69, 0.31, 50]);

  await arrastar('.numero', 0.5, [
    [0, 20],
    [0, 20, 'Shift'],
    [0, -100],
  ]);
  await arrastar('.numero', 0.5, [[0, 4]]);
  // Ten pixels are worth 1, and upwards is more: 20 down take 50 to 48, the same 20 with Shift
  // only to 47.7, and 100 up would pass 57 but stop at max. The second drag, of 4 pixels, already
  // counts and gives 49.6.
  assert.deepEqual(await relatos(), [48, 47.7, 50, 49.6]);
  assert.equal(await achar('input').count(), 0);
  // One pixel each way is still a click: nothing is reported, and the field opens with the focus.
  await arrastar('.numero', 0.5, [[1, 1]]);
  assert.deepEqual([await relatos(), await achar('input:focus').count()], [[], 1]);
});

test('a bar jumps to the press, stays within its ends, and goes back to its default', async (t) => {
  const { pagina, achar, por, relatos, arrastar } = await mesa(t);
  // NaN is no usable value, so the bar must start at padrao, which the drawing below shows as 50%.
  await por('barra', { min: -1, max: 1, valor: Number.NaN, padrao: 0, bipolar: true, rotulo: 'Giro' });
  const desenho = async () => [
    await achar('.trilho i').getAttribute('style'),
    await achar('.trilho b').getAttribute('style'),
    await achar('.neutra').count(),
  ];
  assert.deepEqual(await desenho(), ['left: 50%; width: 0%;', 'left: 50%;', 1]);

  await arrastar('.trilho', 0.75, [
    [-100, 0, 'Shift'],
    [500, 0],
    [-550, 0],
    [50, 0],
  ]);
  // The press itself reports first: 0.75 of the way from -1 to 1 is 0.5. The long moves past both
  // ends report just 1 and -1.
  assert.deepEqual(await relatos(), [0.5, 0.4, 1, -1, -0.5]);
  // A bipolar bar is filled from its centre: -0.5 stands at 25%, and the fill runs from there to
  // 50%. The neutral mark is gone once the value has left the default.
  assert.deepEqual(await desenho(), ['left: 25%; width: 25%;', 'left: 25%;', 0]);

  await pagina.getByRole('spinbutton', { name: 'Giro' }).hover();
  await pagina.mouse.wheel(0, -100);
  // The wheel call returns before the page has handled the event, so the report has to be waited
  // for.
  await pagina.waitForFunction(() => window.relatos.length > 0);
  await achar('.numero').dblclick();
  await pagina.keyboard.press('Escape');
  await pagina.evaluate(() => window.controle.definir(9));
  // Only the wheel has reported, a step of 0.02 from -0.5. Escape keeps the value, and definir
  // limits 9 to 1 without calling aoMudar.
  assert.deepEqual([await relatos(), await achar('.numero').textContent()], [[-0.48], '1,00']);

  await achar('.trilho').dblclick({ position: { x: 10, y: 10 } });
  // The first click of the pair makes the bar jump to the press and report that, so only the last
  // report is compared.
  assert.equal((await relatos()).at(-1), 0);
});

test('a fader crosses its range in 120 pixels, and a double click is unity', async (t) => {
  const { achar, por, relatos, arrastar } = await mesa(t);
  await por('fader', { valor: 0.5 });
  await arrastar('.trilho', 0.5, [
    [0, -60],
    [0, 60, 'Shift'],
    [0, -120],
  ]);
  assert.equal(await achar('.trilho b').getAttribute('style'), 'top: 0%;');
  await achar('.trilho').dblclick();
  // The press alone reports nothing, unlike on a bar. Sixty pixels up add 1 to 0.5, the same way
  // down with Shift takes off only 0.15, and 120 up from 1.35 stop at 2.
  assert.deepEqual(await relatos(), [1.5, 1.35, 2, 1]);
});

test('a drag locks the pointer, and gives it back at the release', async (t) => {
  // The page is opened directly, because mesa would replace requestPointerLock with a refusal.
  const pagina = await abrirPagina(t);
  // Without a window, the browser floods a page with moves for as long as it holds the pointer, and a busy machine gets
  // to nothing else: the page itself notes the lock, and the release follows at once.
  await pagina.evaluate(() => {
    const travar = Element.prototype.requestPointerLock;
    // The note is written after the real lock has been granted, and stays on the body when the
    // lock is gone, so even a very short one is seen afterwards.
    Element.prototype.requestPointerLock = async function (opcoes) {
      await travar.call(this, opcoes);
      document.body.dataset.travado = document.pointerLockElement?.className;
    };
    document.getElementById('inspetor')?.replaceChildren(window.QB.numero());
  });
  const { x, y } = (await pagina.locator('#inspetor .numero').boundingBox())!;
  await pagina.mouse.move(x + 5, y + 5);
  await pagina.mouse.down();
  await pagina.mouse.move(x + 5, y - 5);
  await pagina.mouse.up();
  // Both halves are needed: the first proves that the number did hold the pointer, the second that
  // it was let go.
  await pagina.waitForFunction(
    () => document.body.dataset.travado === 'numero' && document.pointerLockElement === null,
  );
});
