// Simple mode as somebody uses it who never edited, on a talk with real pauses. Only its words are made up.

import assert from 'node:assert/strict';
import { before, type TestContext, test } from 'node:test';
import type { Page, Route } from 'playwright-core';
import { esperar } from '../esperar.ts';
import { midia, video } from '../midia.ts';
import { dizer } from '../palavras.ts';
import { deixarOuvido, somDeFala } from '../whisper.ts';
import { focoEm, textos } from './cromo.ts';
import { abrirPagina, nosVideos, passos, porProjeto, quadros } from './pagina.ts';
import { esperarTexto } from './projetos.ts';

let fala: string;
/** Nobody speaks in it. */
let canto: string;

before(async () => {
  // Eight seconds with speech from 0.5 to 2.5 and from 5 to 7. The silence between them is the
  // pause that the cuts below look for, and the words begin at the same 0.5 and 5.
  const som = await somDeFala(8, [0.5, 2.5], [5, 7]);
  const imagem = await video({ segundos: 8, largura: 90, altura: 160, fps: 10, tom: 0 });
  fala = await nosVideos(midia('fala.mp4', ['-i', imagem, '-i', som, '-c:v', 'copy']), 'fala.mp4');
  const palavras = [...dizer('bom dia para todos', 0.5), ...dizer('até a próxima', 5)];
  await deixarOuvido(fala, palavras);
  canto = await nosVideos(video({ segundos: 2 }), 'pássaros.mp4');
  // An empty list of words: this film counts as heard, with nothing said in it.
  await deixarOuvido(canto, []);
});

/**
 * The default pattern matches just an empty text, so no real error is excused unless a test names
 * it.
 */
async function abrirComFala(t: TestContext, errosEsperados = /^$/): Promise<Page> {
  const pagina = await abrirPagina(t, { endereco: 'modo=simples', errosEsperados });
  await porFala(pagina);
  return pagina;
}

/**
 * The film is on track 0 and the card on track 1, and tests reach them by these indices.
 */
function porFala(pagina: Page): Promise<void> {
  return porProjeto(pagina, {
    trilhas: [
      { id: 'v', clipes: [{ caminho: fala, saida: 8 }] },
      { id: 't', tipo: 'texto', textos: [{ texto: 'oi', inicio: 0, fim: 1 }] },
    ],
  });
}

/**
 * The same data-id may stand elsewhere on the page, so the search is confined to the rail, the
 * pieces and the sheet.
 */
const botao = (id: string): string => `:is(#im-lateral, #im-pecas, #im-folha) [data-id="${id}"]`;
const projeto = (pagina: Page) => pagina.evaluate(() => JSON.stringify(window.APP.projeto));
const aviso = (pagina: Page, texto: string | RegExp) => esperarTexto(pagina, '#aviso', texto);
const parado = (pagina: Page) => pagina.waitForFunction(() => window.QIMERSIVO.fazendo === null);

/** Waits for the next request to the address, which is held until it is continued. */
async function reter(pagina: Page, endereco: string): Promise<() => Promise<Route>> {
  // Used in two steps: awaiting reter sets the trap, and calling what it returns waits for the
  // request. It has to return a function, because an async function that returned the waiting
  // promise itself would make the first await wait for a request that the test has yet to cause.
  let retida: Route | undefined;
  // A handler that neither continues nor answers leaves the request pending, and the page waiting,
  // for as long as the test likes.
  const segurar = (rota: Route): void => {
    retida = rota;
  };
  await pagina.route(endereco, segurar, { times: 1 });
  return () => esperar(`a request of ${endereco}`, () => retida);
}

test('an empty desk is an entrance; a film brings the rail, and its families the pieces', async (t) => {
  const pagina = await abrirPagina(t, { endereco: 'modo=simples' });
  assert.equal(await pagina.isVisible('#im-lateral'), false);
  await pagina.click('#im-entrada [title="fala.mp4"]');
  await pagina.waitForSelector('#im-lateral');
  assert.equal(await pagina.isVisible('#im-entrada'), false);
  assert.deepEqual(await textos(pagina, '#im-lateral button'), [
    'Fazer tudo',
    'Cortar',
    'Texto',
    'Som',
    'Imagem',
    'Mais',
  ]);

  // An edit leaves the focus where it was.
  await pagina.evaluate(() => window.QTL.cursor(4));
  await pagina.focus(botao('cortar'));
  await pagina.keyboard.press('Enter');
  assert.deepEqual(await textos(pagina, '#im-pecas > *'), [
    'Cortar',
    'Tirar trecho',
    'Dividir',
    'Velocidade',
    'Tirar pausas',
  ]);
  await pagina.keyboard.press('s');
  assert.deepEqual((await passos(pagina)).at(-1), 'cortar');
  await focoEm(pagina, botao('cortar'));

  await pagina.click(botao('texto'));
  await pagina.click(botao('titulo'));
  // No click into a field comes first: the new title must have taken the focus with its
  // placeholder words selected, so that typing replaces them.
  await pagina.keyboard.type('Amanhecendo');
  assert.equal(await pagina.evaluate(() => window.APP.projeto.trilhas[1]!.textos[0]!.texto), 'Amanhecendo');
  // The title reaches under the rail, whose buttons are still buttons.
  await pagina.evaluate(() => window.reposicionar(window.QTL.cursor(5)));
  // Playwright refuses a click if another element would receive it at that point, so this fails if
  // the title covers the button. The click also closes the family again, which brings back the
  // hint.
  await pagina.click(botao('texto'), { position: { x: 30, y: 55 } });
  assert.deepEqual(await textos(pagina, '#im-pecas > *'), [
    'Escolha o que fazer na lateral do vídeo · role sobre o vídeo para trocar o filtro · Ctrl+Z desfaz',
  ]);

  await pagina.click(botao('mais'));
  await pagina.click(botao('trilha'));
  // Escape closes one layer at a time: first the dialog, while the sheet beneath stays open, and
  // later the sheet, while the selection stays.
  await pagina.keyboard.press('Escape');
  assert.equal(await pagina.isVisible('#veu'), false);
  assert.equal(await pagina.isVisible('#im-folha'), true);
  await pagina.keyboard.press('Control+a');
  await pagina.focus('#im-folha header button');
  await pagina.keyboard.press('Escape');
  assert.equal(await pagina.isVisible('#im-folha'), false);
  // The next sheet is for the same clips.
  assert.equal(await pagina.evaluate(() => window.APP.selecaoMultipla.length), 2);
  // Closing the sheet hands the focus back to the button that opened it.
  await focoEm(pagina, botao('mais'));
  await pagina.click(botao('mais'));
  // Leaving for the studio with a sheet open and coming back must not bring that sheet along.
  await pagina.click('#modos [data-modo=estudio]');
  await pagina.waitForSelector('#col-dir');
  await pagina.click('#modos [data-modo=simples]');
  assert.deepEqual(await pagina.evaluate(() => [window.QIMERSIVO.familia, window.QIMERSIVO.folha]), [
    null,
    null,
  ]);
  assert.equal(await pagina.isVisible('#im-folha'), false);
});

test('words are corrected one after the other, the film is named by its name, and the studio stays as it was set', async (t) => {
  const pagina = await abrirPagina(t);
  const legenda = (texto: string, inicio: number): object => ({
    texto,
    inicio,
    fim: inicio + 1,
    _ouvidaEm: fala,
    palavras: [{ texto, de: 0, ate: 1 }],
  });
  const textos = [legenda('um', 0), legenda('dois', 1)];
  await porProjeto(pagina, {
    trilhas: [
      { id: 'v', clipes: [{ caminho: fala, saida: 8 }] },
      { id: 't', tipo: 'texto', textos },
    ],
  });
  // This switches ripple off in the studio. Simple mode works with it on, which ler shows as true,
  // and the studio gets its false back at the end.
  await pagina.click('#t-ripple');
  await pagina.click('#modos [data-modo=simples]');
  await pagina.evaluate(() => window.selecionar({ trilha: 't', tipo: 'texto', indice: 0 }));
  await pagina.click('#im-lateral [data-id=texto]');
  await pagina.click('#im-texto textarea');
  // End and a make uma. Enter goes on to the next card with the caret at its end, so b makes
  // doisb. Enter on the last card has nowhere to go, and c lands there too: doisbc.
  for (const escrito of ['End', 'a', 'Enter', 'b', 'Enter', 'c']) await pagina.keyboard.press(escrito);
  // "s" would split the clip.
  await pagina.click('#topo-nome');
  await pagina.keyboard.type('Meus passos');
  await pagina.keyboard.press('Enter');
  await pagina.locator('#veu').waitFor({ state: 'hidden' });
  const ler = () =>
    pagina.evaluate(() => {
      const { nome, trilhas } = window.APP.projeto;
      const escritos = trilhas.flatMap(({ textos }) => textos.map(({ texto }) => texto));
      // The number of clips is read along with the texts, because a stray s from the typing would
      // have made two of one.
      return [nome, trilhas[0]!.clipes.length, ...escritos, window.APP.ripple];
    });
  assert.deepEqual(await ler(), ['Meus passos', 1, 'uma', 'doisbc', true]);
  await pagina.click('#modos [data-modo=estudio]');
  assert.deepEqual((await ler()).at(-1), false);
});

test('in a small window a wide picture makes room for the rail while a sheet is open', async (t) => {
  const pagina = await abrirPagina(t, { endereco: 'modo=simples', largura: 940, altura: 700 });
  await porProjeto(pagina, { formato: '16:9', trilhas: [{ clipes: [{ caminho: fala, saida: 8 }] }] });
  /** Where the picture begins and ends on the stage, and where the rail begins and ends. */
  const lugares = async (): Promise<number[]> => {
    await quadros(pagina, 4);
    return pagina.evaluate(() =>
      ['#quadro', '#im-lateral'].flatMap((qual) => {
        const { left, right } = document.querySelector(qual)!.getBoundingClientRect();
        return [Math.round(left), Math.round(right)];
      }),
    );
  };
  const semFolha = await lugares();
  // The picture is 501 wide, then come a gap of 10 and the rail with 150. With the sheet open, gap
  // and rail keep their size and the picture gives way, down to 384.
  assert.deepEqual(semFolha, [220, 721, 731, 881]);
  await pagina.click(botao('mais'));
  assert.deepEqual(await lugares(), [28, 412, 422, 572]);
  await pagina.keyboard.press('Escape');
  assert.deepEqual(await lugares(), semFolha);
});

test('a choice in a sheet is one undo step, and after an undo it reaches the clip that came back', async (t) => {
  const pagina = await abrirComFala(t);
  // Each case names a sheet, the choice made in it and the label of the one step that must come of
  // it.
  const casos: [folha: string, escolha: string, passo: string, marcada?: string][] = [
    ['velocidade', '2', 'velocidade'],
    ['filtros', 'quente', 'look: Quente'],
    ['formato', '1:1', 'formato'],
    ['volume', 'tiktok', 'volume e música'],
    ['legendas', 'pop', 'modelo em todas as cartelas'],
  ];
  const antes = await projeto(pagina);
  for (const [folha, escolha, passo] of casos) {
    await pagina.evaluate((qual) => window.QIMERSIVO.abrirFolha(qual), folha as 'mais');
    const opcao = `#im-folha [data-id="${escolha}"]:is([aria-checked=true], [aria-pressed=true])`;
    // Undo puts the earlier project back, so the clip may be another object than the one the sheet
    // was opened on. The second round shows that the open sheet works on the clip that is in the
    // project now.
    for (const vez of ['first', 'after an undo']) {
      await pagina.click(`#im-folha [data-id="${escolha}"]`);
      await pagina.waitForSelector(opcao);
      assert.deepEqual(await passos(pagina), [passo], `${folha}, ${vez}`);
      await pagina.evaluate(() => window.desfazer());
      assert.equal(await projeto(pagina), antes, folha);
      // The count is taken at once, without waiting: after the undo the sheet must no longer show
      // the choice as made.
      assert.equal(await pagina.locator(opcao).count(), 0, folha);
    }
  }
  // The captions sheet is still open from the last round of the loop.
  await pagina.click('#im-folha [data-id=todos]');
  assert.equal(await pagina.locator('.gal-cartao:visible').count(), 45);

  // A title that was just written is still selected.
  await pagina.evaluate(() => window.FUNCOES.find(({ id }) => id === 'adicionar_texto')!.executar());
  await pagina.evaluate(() => window.QIMERSIVO.abrirFolha('legendas'));
  await pagina.click('#im-folha [data-id=onda]');
  const vestidos = await pagina.evaluate(() =>
    window.APP.projeto.trilhas[1]!.textos.map(({ texto, animacao }) => `${texto}: ${animacao}`),
  );
  assert.deepEqual(vestidos.sort(), ['Seu título: nenhuma', 'oi: onda']);

  // The sheet says that the wheel changes the filter too.
  await pagina.evaluate(() => window.QIMERSIVO.abrirFolha('filtros'));
  await pagina.hover('#quadro', { position: { x: 20, y: 20 } });
  // One notch of the wheel leads from no filter to quente, and the open sheet has to mark it
  // although nobody clicked there.
  await pagina.mouse.wheel(0, 120);
  await pagina.waitForSelector('#im-folha [data-id=quente][aria-checked=true]');

  // Nothing is chosen here: the sheet has to recognise the network from what the project already
  // holds.
  await porProjeto(pagina, { destino: 'tiktok', audio: { normalizar: -14 } });
  await pagina.evaluate(() => window.QIMERSIVO.abrirFolha('volume'));
  await pagina.waitForSelector('#im-folha [data-id=tiktok][aria-checked=true]');
});

test('a look and a speed go to all that a pause cut has left of a take', async (t) => {
  const pagina = await abrirPagina(t, { endereco: 'modo=simples' });
  // From the first clip to the second the source jumps from 2.5 to 5, as a pause cut leaves it, so
  // they count as one take. The third goes on at 6 exactly where the second ended, as a split by
  // hand leaves it, so it is left alone.
  const clipes = [
    { caminho: fala, saida: 2.5 },
    { caminho: fala, inicio: 2.5, entrada: 5, saida: 6 },
    // Divided by hand, to look different.
    { caminho: fala, inicio: 3.5, entrada: 6, saida: 7 },
  ];
  await porProjeto(pagina, { trilhas: [{ id: 'v', clipes }] });
  const campos = () =>
    pagina.evaluate(() =>
      window.APP.projeto.trilhas[0]!.clipes.map(({ inicio, velocidade, filtro }) =>
        [inicio, velocidade, filtro].join(' '),
      ),
    );
  for (const [folha, escolha] of [
    ['velocidade', '2'],
    ['filtros', 'quente'],
  ]) {
    await pagina.evaluate((qual) => window.QIMERSIVO.abrirFolha(qual), folha as 'mais');
    await pagina.click(`#im-folha [data-id="${escolha}"]`);
  }
  assert.deepEqual(await passos(pagina), ['velocidade', 'look: Quente']);
  // At double speed the 2.5 seconds last 1.25 and the next second lasts 0.5, so the clips behind
  // move up to 1.25 and 1.75. The third keeps speed 1 and no filter.
  assert.deepEqual(await campos(), ['0 2 quente', '1.25 2 quente', '1.75 1 nenhum']);

  // The open sheet goes on with the clip that is selected next.
  await pagina.evaluate(() => window.selecionar({ trilha: 'v', tipo: 'clipe', indice: 2 }));
  await pagina.click('#im-folha [data-id="frio"]');
  assert.deepEqual(await campos(), ['0 2 quente', '1.25 2 quente', '1.75 1 frio']);

  // Once the needle has been taken away from it, with what is seen there, also where the film has played on since.
  await pagina.evaluate(() => window.reposicionar(window.QTL.cursor(0.5)));
  await pagina.click('#im-folha [data-id="pb"]');
  await pagina.evaluate(() => window.QTL.cursor(1.8));
  await pagina.click('#im-folha [data-id="cinema"]');
  assert.deepEqual(await campos(), ['0 2 pb', '1.25 2 pb', '1.75 1 cinema']);

  // "Dividir" also ends the take where the pause was, and what lies behind is next.
  await pagina.evaluate(() => window.QTL.cursor(1.25));
  await pagina.keyboard.press('s');
  await pagina.click('#im-folha [data-id="frio"]');
  assert.deepEqual(await campos(), ['0 2 pb', '1.25 2 frio', '1.75 1 cinema']);
});

test('each preview is loaded anew, and plays on while the desk is painted', async (t) => {
  const pagina = await abrirComFala(t);
  await pagina.click(botao('mais'));
  await pagina.click(botao('previa12'));
  const mostrar = async (previa: typeof window.SIMPLES.previa) => {
    await pagina.evaluate((nova) => {
      // The state is set by hand and painted, so no preview has to be rendered for the test.
      window.SIMPLES.previa = nova;
      window.SIMPLES.pintar();
    }, previa);
    return (await textos(pagina, '#im-folha-corpo')).join();
  };
  assert.match(await mostrar({ s: 'gerando' }), /^montando os primeiros 12 segundos…$/);
  assert.match(await mostrar({ s: 'erro', t: 'sem espaço' }), /^deu erro · sem espaçoGerar de novo$/);

  await mostrar({ s: 'pronto', arquivo: fala });
  const filme = pagina.locator('#im-folha video');
  const primeira = await filme.getAttribute('src');
  // Painting the same preview again must leave the address alone, since a new src would start the
  // film from the beginning.
  await pagina.evaluate(() => window.SIMPLES.pintar());
  assert.equal(await filme.getAttribute('src'), primeira);
  // A known duration means that the browser has read the file, which lasts eight seconds. Only
  // then is Space worth trying.
  await pagina.waitForFunction(
    () => document.querySelector<HTMLVideoElement>('#im-folha video')!.duration > 7,
  );
  // Its keys are its own: Space would start the editor too.
  await filme.focus();
  await pagina.keyboard.press(' ');
  await pagina.waitForFunction(() => !document.querySelector<HTMLVideoElement>('#im-folha video')!.paused);
  assert.equal(await pagina.evaluate(() => window.PLAYER.tocando), false);
  // The same file in a new state counts as a new preview. Its address has to differ, or the
  // browser could show the old content again.
  await mostrar({ s: 'pronto', arquivo: fala });
  assert.notEqual(await filme.getAttribute('src'), primeira);
  await pagina.getByRole('button', { name: 'Gerar de novo' }).click();
  await pagina.getByRole('button', { name: 'Ver os primeiros 12 s' }).waitFor();
});

test('"Fazer tudo" is one step, after those of what the person did while it heard the film', async (t) => {
  const pagina = await abrirComFala(t);
  const ouvir = await reter(pagina, '**/api/transcricao');
  await pagina.click(botao('tudo'));
  await esperarTexto(pagina, '#im-status', 'transcrevendo');
  // Announced as disabled, it still says why nothing happens.
  await pagina.click(botao('tudo'), { force: true });
  await aviso(pagina, 'Fazendo… um instante');
  await pagina.evaluate(() => window.QTL.cursor(1));
  await pagina.keyboard.press('s');
  // Taken after the split and before the run goes on, so the undo at the end must give back the
  // person's cut and remove nothing but the run's own step.
  const antes = await projeto(pagina);
  await (await ouvir()).continue();
  await aviso(pagina, 'Pronto: pausas cortadas · legenda · volume da rede');
  const [video, cartelas] = await pagina.evaluate(() => window.APP.projeto.trilhas);
  // The half that a split has made is cut and captioned too.
  assert.equal(video!.clipes.length, 3);
  assert.match(cartelas!.textos.map(({ texto }) => texto).join(' '), /^oi BOM DIA PARA TODOS ATÉ A PRÓXIMA/);
  assert.deepEqual(await passos(pagina), ['cortar', 'fazer tudo']);
  await pagina.click('#t-desfazer');
  assert.equal(await projeto(pagina), antes);
});

test('"Fazer tudo" ends with its film, and leaves alone the one that takes its place', async (t) => {
  // The engine has ended the task by then: only its answers are late.
  const pagina = await abrirComFala(t, /404.*\/api\/cancelar/);
  const remover = () =>
    pagina.evaluate(() =>
      window.mudar('remover', () => {
        window.APP.projeto.trilhas[0]!.clipes = [];
      }),
    );
  // The task is reported as running for ever, so the run can't finish by itself and ends only
  // because its film is gone.
  await pagina.route('**/api/tarefa?*', (rota) => rota.fulfill({ json: { estado: 'rodando', log: '' } }));
  await pagina.click(botao('tudo'));
  await esperarTexto(pagina, '#im-status', 'transcrevendo');
  await remover();
  // The run goes on for a film that an undo brings back.
  await pagina.waitForRequest('**/api/tarefa?*');
  await pagina.evaluate(() => window.desfazer());
  await pagina.waitForRequest('**/api/tarefa?*');
  await remover();
  await pagina.click('#im-entrada [title="pássaros.mp4"]');
  await aviso(pagina, 'o clipe saiu do projeto — o resultado não entrou');
  await parado(pagina);
  // The last step is the adding of the new film: the ended run has put nothing on the history.
  assert.equal((await passos(pagina)).at(-1), 'adicionar');
});

test('"Fazer tudo" keeps the music under the voice that it has measured, though another take says more in one piece', async (t) => {
  const pagina = await abrirPagina(t, { endereco: 'modo=simples' });
  const outra = await nosVideos(fala, 'outra-fala.mp4');
  const musica = await nosVideos(canto, 'musica.mp4');
  const palavra = (de: number, ate: number) => ({ texto: 'oi', de, ate, nivel: -20 });
  // The first take says two words of 1 second each with a pause between, the other a single one of
  // 1.5. In all the first says more, 2 seconds against 1.5, though its longest piece is shorter.
  const ditas = { [fala]: [palavra(0, 1), palavra(3, 4)], [outra]: [palavra(0, 1.5)] };
  await pagina.route('**/api/transcricao', (rota) =>
    rota.fulfill({ json: { id: rota.request().postDataJSON().caminho } }),
  );
  await pagina.route('**/api/tarefa?*', (rota) => {
    const id = new URL(rota.request().url()).searchParams.get('id') ?? '';
    return rota.fulfill({ json: { estado: 'pronto', log: '', palavras: ditas[id] } });
  });
  await pagina.route('**/api/cortes', (rota) => {
    const trechos = ditas[rota.request().postDataJSON().caminho]!.map(({ de, ate }) => ({
      inicio: de,
      fim: ate,
    }));
    return rota.fulfill({ json: { trechos } });
  });
  await pagina.route('**/api/audio?*', (rota) =>
    rota.fulfill({ json: { lufs: rota.request().url().includes('musica') ? -9 : -25 } }),
  );
  // The music as simple mode has placed it, with the volume it set noted beside the current one.
  // The two are equal, so nobody has changed it by hand since.
  const posta = { _simplesMusica: true, volume: 0.25, _posta: { volume: 0.25, voz: '' } };
  await porProjeto(pagina, {
    trilhas: [
      {
        id: 'v',
        clipes: [
          { caminho: fala, saida: 4 },
          { caminho: outra, inicio: 4, saida: 4 },
        ],
      },
      { id: 't', tipo: 'texto' },
      { id: 'm', tipo: 'audio', clipes: [{ caminho: musica, saida: 2, ...posta }] },
    ],
  });
  await pagina.click(botao('tudo'));
  await aviso(pagina, /^Pronto/);
  const [video, , som] = await pagina.evaluate(() => window.APP.projeto.trilhas);
  // Two pieces of the first take and one of the other make three. The music falls from 0.25 to
  // 0.079, about 22 dB below full volume, so it was measured anew against the voice.
  assert.deepEqual([video!.clipes.length, som!.clipes[0]!.volume], [3, 0.079]);
});

test('a run that fails says why, and never that it is done', async (t) => {
  const pagina = await abrirComFala(t, /ERR_FAILED|40[04]/);
  const antes = await projeto(pagina);
  await pagina.route('**/api/cortes', (rota) => rota.fulfill({ json: { erro: 'x'.repeat(200) } }));
  await pagina.click(botao('tudo'));
  // Both ends of the pattern are anchored, so the engine's message has to be shown in full and
  // with nothing before it. The × belongs to the toast and is part of its text.
  await aviso(pagina, /^x{200}×$/);
  assert.deepEqual(await passos(pagina), []);
  assert.equal(await projeto(pagina), antes);

  await pagina.unroute('**/api/cortes');
  await porProjeto(pagina, { trilhas: [{ clipes: [{ caminho: canto, saida: 2 }] }] });
  await pagina.click(botao('tudo'));
  // Without speech the run still counts as done, but it has to say what is lacking.
  await aviso(pagina, 'Pronto, mas sem legenda — não ouvi fala no vídeo');

  // The long name makes a path that a toast might be tempted to shorten, and the pattern below
  // wants its end.
  const mudo = await nosVideos(video({ tom: 0 }), `${'muito '.repeat(20)}mudo.mp4`);
  await porProjeto(pagina, { trilhas: [{ clipes: [{ caminho: mudo, saida: 1 }] }] });
  await pagina.click(botao('tudo'));
  // Whole, however long the path is.
  await aviso(pagina, /^este arquivo não tem faixa de áudio — .* mudo\.mp4×$/);
  assert.deepEqual(await passos(pagina), []);

  // Another project has a history of its own.
  await porFala(pagina);
  const ouvir = await reter(pagina, '**/api/transcricao');
  await pagina.click(botao('tudo'));
  const escuta = await ouvir();
  // The new project contains the very same film, so finding the clip's path in it is not enough to
  // let the result in. The run has to notice that the project was exchanged.
  await porFala(pagina);
  await pagina.evaluate(() => window.mudar('grão', () => Object.assign(window.APP.projeto, { grao: 1 })));
  await escuta.continue();
  await aviso(pagina, 'outro projeto foi aberto — o resultado não entrou');
  await parado(pagina);
  assert.deepEqual(await passos(pagina), ['grão']);

  // An aborted request is no answer at all, unlike the error text above. A single piece such as
  // Tirar pausas must report it too and take its status line away.
  await pagina.route('**/api/cortes', (rota) => rota.abort());
  await pagina.click(botao('cortar'));
  await pagina.click(botao('pausas'));
  await aviso(pagina, 'o motor não respondeu');
  await quadros(pagina);
  assert.equal(await pagina.isVisible('#im-status'), false);
});
