/*
 * Plays small edits in a page and checks that picture, sound and needle agree at each moment, not
 * just at the end. The sample media carry marks that tell which source time is being shown or
 * heard, and a reading joins them with the needle's position. A test builds its edit, starts
 * playback and hands `concordar` a function from needle to expected marks; this reads on until the
 * two agree. `nuncaVolta` then goes through the collected readings for a needle that went back. As
 * a film may end before agreement is reached, tests can pass a way to start it again.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { ElementHandle, Page } from 'playwright-core';
import { esperar, PRAZO_LONGO } from '../esperar.ts';
import { arrastar } from './mao.ts';
import {
  amostrasMarcadas,
  type ClipeDeTeste,
  FPS,
  type Leitura,
  lerQuadros,
  montarEdicao,
  SEM_MINIATURAS,
  verQuadro,
} from './marcados.ts';
import { abrirPagina } from './pagina.ts';

/** What the media must name with the needle at `t`; null for black and for silence. */
type Esperado = (t: number) => { imagem: number | null; sons: Record<string, number | null> };

/**
 * The height of a point for `arrastar`, whose other part is a time: `[8, NA_REGUA]` puts the
 * needle at about 8 s.
 */
const NA_REGUA = 10;

/**
 * The marks of `b` run 20 ahead of its own time: 2 s into it reads 22, so it can't be taken for
 * `a`.
 */
const { a, b, musica } = await amostrasMarcadas();

const deVideo = (...clipes: ClipeDeTeste[]) => ({
  id: 'v',
  tipo: 'video',
  clipes,
});
const deMusica = () => ({ id: 'm', tipo: 'audio', clipes: [{ caminho: musica, saida: 20 }] });

/**
 * Plays on until five frames in a row beyond `desde` are within `folga` of what is expected, and answers all frames up
 * to there. On a loaded machine the film may end before, and `repetir` then plays it again.
 */
async function concordar(
  pagina: Page,
  esperado: Esperado,
  {
    desde = 0,
    folga = 0.05,
    repetir,
  }: { desde?: number; folga?: number; repetir?: () => Promise<void> } = {},
): Promise<Leitura[]> {
  // Null agrees only with null or a missing value, so unexpected sound fails just as missing sound
  // does. A number may be off by `folga` on either side, and a picture also stands for the length
  // of its frame: with 0.05, a mark of 2 is right from 1.95 to 2.05 plus one frame.
  const perto = (lido: number | null | undefined, certo: number | null, dura = 0): boolean =>
    certo === null || typeof lido !== 'number'
      ? certo === (lido ?? null)
      : certo >= lido - folga && certo <= lido + dura + folga;
  // The expectation is worked out from the needle of the same reading, so a slow look does no
  // harm. Only tracks named in `sons` are compared; an empty object leaves sound out of the check.
  const certa = ({ agulha, imagem, sons }: Leitura): boolean => {
    const certo = esperado(agulha);
    const ouvidos = Object.entries(certo.sons).every(([id, tempo]) => perto(sons[id], tempo));
    return agulha >= desde && perto(imagem, certo.imagem, 1 / FPS) && ouvidos;
  };
  let leituras: Leitura[] = [];
  // Reads without a pause: the playhead could go back unseen between two looks.
  const acompanhar = async (): Promise<Leitura[]> => {
    for (;;) {
      const novas = await lerQuadros(pagina, 5);
      leituras.push(...novas);
      // A block counts only as a whole: five readings with one wrong among them lead to five new
      // ones. Fewer than five mean that playback has ended.
      if (novas.length === 5 && novas.every(certa)) return leituras;
      if (novas.length === 5) continue;
      if (!repetir) assert.fail(`never in step: ${JSON.stringify(leituras.slice(-20))}`);
      // The finished run is checked before it is dropped. The next one starts at a smaller time,
      // and joined together they would look like a needle going back.
      nuncaVolta(leituras);
      leituras = [];
      await repetir();
    }
  };
  return esperar('picture and sound to be in step', acompanhar(), PRAZO_LONGO);
}

/**
 * Equal neighbours pass, as a needle may stand still between two readings. `toSorted` makes a
 * copy, so the order that was read stays intact for the comparison.
 */
function nuncaVolta(leituras: readonly Leitura[]): void {
  const agulhas = leituras.map(({ agulha }) => agulha);
  assert.deepEqual(
    agulhas,
    agulhas.toSorted((x, y) => x - y),
  );
}

test('picture, sound and needle agree in play and after a click that jumps, far or near', async (t) => {
  const pagina = await abrirPagina(t, SEM_MINIATURAS);
  await montarEdicao(pagina, [deVideo({ caminho: a, saida: 20 }), deMusica()]);
  const juntos: Esperado = (agulha) => ({ imagem: agulha, sons: { v: agulha, m: agulha } });
  // At the end, it begins anew.
  const tocar = () => pagina.keyboard.press('Space');
  await tocar();
  nuncaVolta(await concordar(pagina, juntos, { desde: 0.3, repetir: tocar }));
  await pagina.waitForFunction(
    () => Number.parseFloat(document.getElementById('mestre-vu-e')!.style.height) > 50,
  );

  const saltar = () => arrastar(pagina, [8, NA_REGUA]);
  await saltar();
  // A repeat has to play and then jump again. As the earlier readings are dropped first, the first
  // one kept still comes from after a jump, which the next check relies on.
  const depois = await concordar(pagina, juntos, { repetir: () => tocar().then(saltar) });
  assert.ok(depois[0]!.agulha > 7.9, 'the needle stays where it was put');
  nuncaVolta(depois);

  const perto = await pagina.evaluate(() => {
    window.reposicionar(window.QTL.cursor(window.QTL.cursor() + 0.3));
    return window.QTL.cursor();
  });
  // The target is read back from the needle in the same step as the jump, so no later reading may
  // lie before it.
  assert.ok((await concordar(pagina, juntos))[0]!.agulha >= perto);

  await pagina.keyboard.press('Space');
  const barras = await pagina
    .locator('#mestre-vu-e, #mestre-vu-d, .vu-trilha')
    .evaluateAll((todas) => todas.map(({ style }) => style.height));
  // Two bars of the master and one for each of the two tracks, all down as soon as playback stops.
  assert.deepEqual(barras, ['0%', '0%', '0%', '0%']);
});

test('playback follows the edit beyond a cut', async (t) => {
  const pagina = await abrirPagina(t, SEM_MINIATURAS);
  const soando = (fonte: number) => ({ imagem: fonte, som: fonte });
  // `fonte` gets the seconds since the cut. In the ramp the speed depends on the place reached in
  // the source, 1.5 at 0 and 2 at 15, so v = 1.5 + x / 30, which gives x = 45 · (e^(s/30) − 1): 3
  // s after the cut, about 4.73. The reversed clip starts from its end, 10, and goes back a
  // quarter of a second per second.
  const casos: Record<
    string,
    [clipe: object, fonte: (s: number) => { imagem: number | null; som: number | null }]
  > = {
    'a pause cut out of the file': [{ entrada: 0.8 }, (s) => soando(0.8 + s)],
    'a later part of the file': [{ entrada: 6 }, (s) => soando(6 + s)],
    'another file': [{ caminho: b, entrada: 2 }, (s) => soando(22 + s)],
    'double speed': [{ velocidade: 2 }, (s) => soando(2 * s)],
    'a ramp': [{ envelopeVelocidade: '0:1.5,15:2', saida: 15 }, (s) => soando(45 * Math.expm1(s / 30))],
    'a still': [{ entrada: 4, congelar: 15 }, () => ({ imagem: 4, som: null })],
    'a reversed clip': [
      { reverso: true, velocidade: 0.25, saida: 10 },
      (s) => ({ imagem: 10 - s / 4, som: null }),
    ],
    'a gap': [{ inicio: 15 }, () => ({ imagem: null, som: null })],
  };
  for (const [nome, [clipe, fonte]] of Object.entries(casos)) {
    await t.test(nome, async () => {
      // The first half second is the same in each case, so playback has to cross the cut while
      // running. The fields of the case come last and replace `inicio` or `saida` where needed.
      // The music beneath must keep to the needle whatever the picture does.
      await montarEdicao(pagina, [
        deVideo({ caminho: a, saida: 0.5 }, { caminho: a, inicio: 0.5, saida: 20, ...clipe }),
        deMusica(),
      ]);
      const tocar = () => pagina.keyboard.press('Space');
      await tocar();
      const esperado: Esperado = (agulha) => {
        const { imagem, som } = fonte(agulha - 0.5);
        return { imagem, sons: { v: som, m: agulha } };
      };
      // The formulas hold only beyond the cut at 0.5 s; starting at 0.9 also leaves time to settle
      // after it.
      nuncaVolta(await concordar(pagina, esperado, { desde: 0.9, repetir: tocar }));
    });
  }
});

test('at a cut to another file, elements that were opened ahead take the place of picture and copy', async (t) => {
  const pagina = await abrirPagina(t, SEM_MINIATURAS);
  // So near that the start itself opens them, however late the next frame comes.
  const trilha = deVideo({ caminho: a, saida: 1.5 }, { caminho: b, inicio: 1.5, entrada: 4, saida: 20 });
  await montarEdicao(pagina, [trilha], { encaixe: 'desfoque' });
  let antigos: ElementHandle[] = [];
  const tocar = async (): Promise<void> => {
    await pagina.evaluate(() => window.reposicionar(window.QTL.cursor(0)));
    await verQuadro(pagina, 0);
    // Taken anew on each start and before playing, since a repeat finds other elements than the
    // first run did.
    antigos = await pagina.locator('#video, #video-fundo').elementHandles();
    await pagina.keyboard.press('Space');
  };
  await tocar();
  // At 1.5 s the second clip enters 4 s into `b`, whose mark there is 24: hence 22.5 more than the
  // needle. Readings before the cut can't fit, so no `desde` is needed.
  const esperado: Esperado = (agulha) => ({ imagem: agulha + 22.5, sons: { v: agulha + 22.5 } });
  nuncaVolta(await concordar(pagina, esperado, { repetir: tocar }));
  await pagina.keyboard.press('Space');

  // The old elements must be out of the document and also have lost their source.
  for (const antigo of antigos)
    assert.deepEqual(await antigo.evaluate((el: Element) => [el.isConnected, el.hasAttribute('src')]), [
      false,
      false,
    ]);
  // The answers come in the order of the document, not of the selector: first the copy, which has
  // to be mute, then the picture with its sound.
  const novos = await pagina
    .locator('#video-fundo, #video')
    .evaluateAll((todos: HTMLVideoElement[]) =>
      todos.map(({ id, src, muted, paused }) => [id, src.endsWith('b.mp4'), muted, paused]),
    );
  assert.deepEqual(novos, [
    ['video-fundo', true, true, true],
    ['video', true, false, true],
  ]);
  // One entry is left although two files have played, so the first one's was taken away.
  assert.equal(await pagina.evaluate(() => window.MIX.nos.size), 1);
});

test('the topmost clip is seen and the one that it covers is still heard', async (t) => {
  const pagina = await abrirPagina(t, SEM_MINIATURAS);
  const cima = { ...deVideo({ caminho: b, inicio: 0.5, saida: 19 }), id: 'cima' };
  await montarEdicao(pagina, [deVideo({ caminho: a, saida: 20 }), cima]);
  const tocar = () => pagina.keyboard.press('Space');
  await tocar();
  // The upper clip starts at 0.5 s with the mark 20, so it reads 19.5 more than the needle, while
  // the lower one still sounds at the needle's own time.
  const esperado: Esperado = (agulha) => ({
    imagem: agulha + 19.5,
    sons: { cima: agulha + 19.5, v: agulha },
  });
  await concordar(pagina, esperado, { repetir: tocar });
});

test('a window that gets no animation frames still makes its cuts, and stops at the end', async (t) => {
  const pagina = await abrirPagina(t, SEM_MINIATURAS);
  await montarEdicao(pagina, [
    deVideo({ caminho: a, saida: 0.5 }, { caminho: a, inicio: 0.5, entrada: 10, saida: 20 }),
  ]);
  // The replacement accepts callbacks and never runs them, so playback has to get on without
  // animation frames.
  await pagina.evaluate(() => {
    Object.defineProperty(document, 'hidden', { value: true });
    window.requestAnimationFrame = () => 0;
    window.tocar();
  });
  // Playwright looks on animation frames unless told otherwise; a fixed interval doesn't depend on
  // them.
  const aguardar = (condicao: () => boolean) => pagina.waitForFunction(condicao, null, { polling: 20 });
  await aguardar(() => {
    const { agulha, sons } = window.lerPrevia();
    return agulha > 0.5 && Math.abs((sons.v ?? 0) - (agulha + 9.5)) < 0.05;
  });
  // The edit lasts 0.5 + 10 s, so this leaves a fifth of a second to play up to the end at 10.5.
  await pagina.evaluate(() => window.reposicionar(window.QTL.cursor(10.3)));
  await aguardar(() => !window.PLAYER.tocando && window.QTL.cursor() === 10.5);
});

test('the shuttle doubles its rate, keeps the picture within half a second, and is silent backward', async (t) => {
  const pagina = await abrirPagina(t, SEM_MINIATURAS);
  // Long enough that neither end is reached at four times the speed while a busy machine catches up.
  const voltas = Array.from({ length: 24 }, (_, i) => ({ caminho: a, inicio: i * 20, saida: 20 }));
  await montarEdicao(pagina, [deVideo(...voltas)]);
  const apertar = async (teclas: string): Promise<number[]> => {
    const taxas: number[] = [];
    for (const tecla of teclas) {
      await pagina.keyboard.press(tecla);
      taxas.push(await pagina.evaluate(() => window.PLAYER.taxa));
    }
    return taxas;
  };

  assert.deepEqual(await apertar('llll'), [1, 2, 4, 4]);
  // The clips are 20 s long and lie end to end, so the remainder gives the place in the source.
  await concordar(pagina, (agulha) => ({ imagem: agulha % 20, sons: {} }), { desde: 4, folga: 0.5 });
  // The element stays at its normal rate while the needle runs at four times that, hence the wide
  // tolerance for the picture.
  assert.equal(await pagina.locator('#video').evaluate((video: HTMLVideoElement) => video.playbackRate), 1);

  // The middle of the 480 s, far from both ends.
  await arrastar(pagina, [240, NA_REGUA]);
  assert.deepEqual(await apertar('jjjj'), [-1, -2, -4, -4]);
  assert.equal(await pagina.locator('#aviso').textContent(), '◀ 4×');
  await concordar(pagina, (agulha) => ({ imagem: agulha % 20, sons: { v: null } }), { folga: 0.5 });

  await apertar('k');
  await verQuadro(pagina, (await pagina.evaluate(() => window.QTL.cursor())) % 20, 1);
  await pagina.keyboard.press('End');
  await apertar('j');
  const doFim = await concordar(pagina, (agulha) => ({ imagem: agulha % 20, sons: { v: null } }), {
    folga: 0.5,
  });
  // From the end at 480 s, a first reading above 400 shows that it didn't set out from somewhere
  // else.
  assert.ok(doFim[0]!.agulha > 400, 'the way back leads on from the end');
  await apertar('k');
  await pagina.keyboard.press('Home');
  await apertar('j');
  await pagina.waitForFunction(() => !window.PLAYER.tocando && window.QTL.cursor() === 0);
});

test('playback stops at the end and starts over from there; an empty timeline only says so', async (t) => {
  const pagina = await abrirPagina(t, SEM_MINIATURAS);
  await pagina.keyboard.press('Space');
  assert.equal(await pagina.locator('#aviso').textContent(), 'Sem clipes');
  assert.equal(await pagina.locator('#palco-vazio').innerText(), 'Arraste os clipes para a linha do tempo');

  await montarEdicao(pagina, [deVideo({ caminho: a, entrada: 19.5, saida: 20 })]);
  await pagina.locator('#t-tocar').click();
  await pagina.waitForFunction(() => !window.PLAYER.tocando && window.QTL.cursor() === 0.5);
  assert.equal(await pagina.locator('#t-tempo').textContent(), '00:00.50');
  // Both values are read in the same step as the start, before playback can move the needle on
  // from 0.
  const recomeco = await pagina.evaluate(() => {
    window.tocar();
    return [window.PLAYER.tocando, window.QTL.cursor()];
  });
  assert.deepEqual(recomeco, [true, 0]);
});
