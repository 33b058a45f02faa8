// The colour layer by itself, and how the preview feeds it while sources and tables come and go.

import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { TRANSICOES } from '../../motor/lib/clipe/filtros.ts';
import type { Cima, ValoresDeCor } from '../../painel/gl.ts';
import { esperar, PRAZO_LONGO } from '../esperar.ts';
import { video } from '../midia.ts';
import { type ClipeDeTeste, montarEdicao, SEM_MINIATURAS } from './marcados.ts';
import { abrirPagina, nosVideos } from './pagina.ts';
import { levarAgulha, mostrar } from './previa-parada.ts';

const liso = (cor: string): Promise<string> =>
  nosVideos(video({ imagem: `color=c=${cor}`, segundos: 2.5, largura: 192, altura: 64 }), `${cor}.mp4`);

const [preto, branco, vermelho] = await Promise.all([liso('black'), liso('white'), liso('red')]);

const porClipes = (pagina: Page, ...clipes: ClipeDeTeste[]): Promise<void> =>
  montarEdicao(pagina, [{ id: 'v', tipo: 'video', clipes }]);

/** The colour layer's last picture near its left edge, this far from its top to its bottom row. */
function naCamada(pagina: Page, descida = 0.5): Promise<number[]> {
  return pagina.locator('#tela-cor').evaluate((tela: HTMLCanvasElement, fracao) => {
    const tinta = new OffscreenCanvas(1, 1).getContext('2d')!;
    tinta.drawImage(tela, tela.width / 8, Math.round((tela.height - 1) * fracao), 1, 1, 0, 0, 1, 1);
    return [...tinta.getImageData(0, 0, 1, 1).data.subarray(0, 3)];
  }, descida);
}

function perto(vista: number[], esperada: number[], caso = ''): void {
  const igual = esperada.every((nivel, i) => Math.abs(nivel - vista[i]!) <= 2);
  assert.ok(igual, `${caso}: ${vista}, not ${esperada}`);
}

test('the colour layer draws its own formulas and the cut-out layer, with and without float textures', async (t) => {
  type Caso = {
    cor?: ValoresDeCor;
    /** The layer's left and right half, its width where it is no square, the grey of its mask. */
    cima?: Omit<Cima, 'fonte' | 'mascara' | 'chroma'> & {
      chroma?: { cor: string };
      metades: string[];
      largura?: number;
      cinza?: string;
    };
    forcaLut?: number;
    /** What becomes of a grey square. */
    esperada: number[];
  };
  const chroma = { cor: '#00FF00' };
  const casos: Caso[] = [
    { cor: { gama: Number.NaN }, esperada: [128, 128, 128] },
    { cor: { temperatura: 1 }, esperada: [141, 126, 108] },
    { cor: { altas: { r: 0.2, b: -0.2 } }, esperada: [164, 128, 92] },
    { cor: { brilho: 0.2, contraste: 2 }, esperada: [230, 230, 230] },
    { forcaLut: 0.5, cor: { brilho: -1 }, esperada: [128, 64, 0] },
    { cima: { metades: ['red', 'red'] }, esperada: [128, 128, 128] },
    { cima: { metades: ['lime', 'red'], chroma }, esperada: [128, 128, 128] },
    { cima: { metades: ['lime', 'red'], chroma, espelhar: true }, esperada: [255, 0, 0] },
    { cima: { metades: ['lime', 'red'], chroma, sobrePreto: true }, esperada: [0, 0, 0] },
    { cima: { metades: ['red', 'red'], chroma, largura: 8, encaixe: 'barras' }, esperada: [128, 128, 128] },
    {
      cima: { metades: ['red', 'red'], cinza: '#000', inverter: true, opacidade: 0.5 },
      esperada: [192, 64, 64],
    },
  ];
  const pagina = await abrirPagina(t, SEM_MINIATURAS);
  const desenhar = ({ cor, cima, forcaLut }: Caso): boolean => {
    const pintar = (cores: string[], width = 16): HTMLCanvasElement => {
      const tela = Object.assign(document.createElement('canvas'), { width, height: 16 });
      const tinta = tela.getContext('2d')!;
      for (const [i, fillStyle] of cores.entries())
        Object.assign(tinta, { fillStyle }).fillRect((i * width) / 2, 0, width, 16);
      return tela;
    };
    const mascara = cima?.cinza ? pintar([cima.cinza]) : null;
    const camada = cima && { ...cima, fonte: pintar(cima.metades, cima.largura), mascara };
    // Three points a side, all orange: its rows don't end on a multiple of four bytes.
    window.QGL.definirLut(
      3,
      Float32Array.from({ length: 81 }, (_, i) => 1 - (i % 3) / 2),
    );
    return window.QGL.desenhar(pintar(['#808080']), cor, forcaLut, null, 0, camada);
  };
  const semFloats = (tela: HTMLCanvasElement): void => {
    tela.getContext('webgl2')!.getExtension = () => null;
  };
  await pagina.evaluate(() => window.pintarEfeitos(null));
  for (const lista of [casos, casos.filter(({ forcaLut }) => forcaLut)]) {
    for (const caso of lista) {
      assert.ok(await pagina.evaluate(desenhar, caso));
      perto(await naCamada(pagina), caso.esperada, JSON.stringify(caso));
    }
    await pagina.locator('#tela-cor').evaluate(semFloats);
  }

  const { semLocal, ultimo } = await pagina.evaluate(() => window.QGL.__diag());
  assert.deepEqual([semLocal, ultimo?.erro], [[], 0]);
  const curta = () => [window.QGL.definirLut(3, new Float32Array(80)), window.QGL.__diag().grades.lut];
  assert.deepEqual(await pagina.evaluate(curta), [false, 0]);
});

test('the bottom row of a graded 16:9 video has the colour of the rest', async (t) => {
  const pagina = await abrirPagina(t, SEM_MINIATURAS);
  const largo = video({ imagem: 'color=c=gray', largura: 320, altura: 180 });
  await porClipes(pagina, {
    caminho: await nosVideos(largo, 'largo.mp4'),
    inicio: 0,
    saida: 1,
    filtro: 'vivido',
  });
  await mostrar(pagina, 0.5);
  perto(await naCamada(pagina, 1), await naCamada(pagina));
});

test('every transition shows as a dissolve in light, and its second source goes with it', async (t) => {
  const pagina = await abrirPagina(t, SEM_MINIATURAS);
  const clipes = [preto, branco].map((caminho, inicio) => ({ caminho, inicio, saida: 1, transicao: 'fade' }));
  await porClipes(pagina, ...clipes);
  // A quarter of the way from black to white is a quarter of the light, and half-way half of it.
  await mostrar(pagina, 0.7);
  perto(await naCamada(pagina), [137, 137, 137]);
  await mostrar(pagina, 0.8);

  for (const id of Object.keys(TRANSICOES).toReversed()) {
    await pagina.evaluate((transicao) => {
      window.mudar('transição', () =>
        Object.assign(window.APP.projeto.trilhas[0]!.clipes[0]!, { transicao }),
      );
    }, id);
    if (id === 'corte') break;
    perto(await naCamada(pagina), [188, 188, 188], id);
    assert.ok(await pagina.locator('#tela-cor').isVisible());
  }
  assert.ok(await pagina.locator('#tela-cor').isHidden());
  assert.equal(await pagina.locator('#video-b').getAttribute('src'), null);
  assert.equal(await pagina.locator('#video').evaluate((el) => getComputedStyle(el).opacity), '1');
});

test('a picture that moves by seeks keeps its colour on every frame, across a cut to another file too', async (t) => {
  const pagina = await abrirPagina(t, SEM_MINIATURAS);
  const clipes = [vermelho, branco].map((caminho, i) => ({
    caminho,
    inicio: i * 2,
    saida: 2,
    reverso: true,
    filtro: 'pb',
  }));
  await porClipes(pagina, ...clipes);
  await mostrar(pagina, 2);
  await mostrar(pagina, 0);
  const semCor = await esperar(
    'playback to reach 3 s',
    pagina.locator('#tela-cor').evaluate(async (tela: HTMLElement) => {
      const instantes: number[] = [];
      // Seen from outside, and just before each seek: whether the element on show has had a frame yet.
      const comQuadro = new Set<HTMLMediaElement>();
      const tempo = Object.getOwnPropertyDescriptor(HTMLMediaElement.prototype, 'currentTime')!;
      Object.defineProperty(HTMLMediaElement.prototype, 'currentTime', {
        ...tempo,
        set(this: HTMLMediaElement, ponto: number) {
          if (this.readyState >= this.HAVE_CURRENT_DATA) comQuadro.add(this);
          tempo.set!.call(this, ponto);
        },
      });
      window.tocar();
      while (window.QTL.cursor() < 3) {
        if (tela.hidden && comQuadro.has(document.querySelector('#video')!))
          instantes.push(window.QTL.cursor());
        await new Promise(requestAnimationFrame);
      }
      return instantes;
    }),
    PRAZO_LONGO,
  );
  assert.deepEqual(semCor, []);
});

test('a LUT is fetched once, and one that is missing leaves its clip without the look of another', async (t) => {
  const pagina = await abrirPagina(t, { ...SEM_MINIATURAS, errosEsperados: /api\/lut/ });
  const luts = ['lut:Preto e branco/Contrastado.cube', 'lut:sumiu.cube'];
  await porClipes(
    pagina,
    ...luts.map((lut, i) => ({ caminho: vermelho, inicio: i + 1, saida: 1, cor: { lut } })),
  );
  let pedidos = 0;
  pagina.on('request', (pedido) => {
    if (pedido.url().includes('Contrastado')) pedidos += 1;
  });
  await pagina.evaluate(() => [1.1, 1.2, 1.3].map((agulha) => window.irPara(agulha)));
  await mostrar(pagina, 1.5);
  const [r = 0] = await naCamada(pagina);
  perto(await naCamada(pagina), [r, r, r]);
  assert.equal(pedidos, 1);

  await levarAgulha(pagina, 2.5);
  await pagina.waitForFunction(() => window.EFEITOS.lutCarregada === null);
  perto(await naCamada(pagina), [255, 0, 0]);
});

test('while the GPU is lost the video shows by itself, and the look comes back with it', async (t) => {
  const pagina = await abrirPagina(t, SEM_MINIATURAS);
  const cor = { lut: 'lut:Preto e branco/Contrastado.cube' };
  await porClipes(pagina, { caminho: vermelho, saida: 1.5, cor });
  await mostrar(pagina, 0);
  const antes = await naCamada(pagina);
  const tela = pagina.locator('#tela-cor');
  const placa = await tela.evaluateHandle(
    (camada: HTMLCanvasElement) => camada.getContext('webgl2')!.getExtension('WEBGL_lose_context')!,
  );
  await placa.evaluate((controle) => controle.loseContext());
  await tela.waitFor({ state: 'hidden' });
  await placa.evaluate((controle) => controle.restoreContext());
  await tela.waitFor();
  await pagina.waitForFunction(() => window.EFEITOS.lutCarregada);
  perto(await naCamada(pagina), antes);
});
