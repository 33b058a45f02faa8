// Whom each function changes. The functions are those that the page offers: the inspector's rows, the galleries' cards, the
// handles on the stage, the clip's menu and the rows of the palette, so a new one is asked, too.

import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { foto, midia, som, video } from '../midia.ts';
import { SEM_MINIATURAS } from './marcados.ts';
import { abrirPagina, nosVideos, porProjeto } from './pagina.ts';

/** By function: the clips that it changed, each with the fields. */
type Mudancas = Record<string, Record<string, string[]>>;

/** They go by a moment of the film, a key of one clip or a place, or say in their name whom they take. */
const DE_OUTRA_COISA =
  /cortar_clipe|colar|desfazer|refazer|dividir|transicoes|chave|Colar em todos|Criar chave aqui/;

/** All that a sound has. A look or a framing never goes to one. */
const DE_SOM =
  /^(volume|fadeAudio(Entrada|Saida)|mudo|audio|velocidade|envelopeVelocidade|mostrarEnvVel|reverso|transicao.*|saiu|copiado|_.*)$/;

// For each situation `percorrer` uses what the page offers and reports which clips changed. The
// first case, with one clip selected, sets the list of functions; the later ones with a film
// selected must offer the same list, and each function must reach the expected clips.
test('every function takes the selected clips that it can change, else the one that is seen', async (t) => {
  const pagina = await abrirPagina(t, { ...SEM_MINIATURAS, altura: 1400 });
  await porFilme(pagina);
  // This comes after the project is in place, because it notes the ids of the clips that are
  // there; a clip with another id counts as `novo`. Playwright sends the function as text, so it
  // can use what the page has, but nothing from this module.
  await pagina.evaluate(prepararPercurso);

  // The needle at 3 stands on `b`, which runs from 2 to 4. The copy of `c`, which ends at 6, is
  // looked for at 7, and the paste goes to 16, behind `movida`, which ends at 15. In the split,
  // copy and paste the new piece is expected to take the changes, not its original.
  const casos: [oQue: string, situacao: Situacao, esperados: string[]][] = [
    ['one clip', { selecao: ['v', 1], agulha: 3 }, ['b']],
    // The one that was clicked last is not the one that is seen.
    ['all', { selecao: ['v', 0], teclas: ['Control+a'], agulha: 3 }, TODOS],
    ['a split', { selecao: ['v', 1], agulha: 3, teclas: ['s'] }, ['novo']],
    ['a copy', { selecao: ['v', 2], agulha: 3, teclas: ['Control+d'], depois: 7 }, ['novo']],
    ['a paste', { selecao: ['v', 1], agulha: 16, teclas: ['Control+c', 'Control+v'] }, ['novo']],
    ['a sound', { selecao: ['m', 0], agulha: 3 }, ['b']],
    ['nothing', { agulha: 3 }, ['b']],
  ];
  /** Those that change the one selected clip. */
  let funcoes: string[] | undefined;
  for (const [oQue, situacao, esperados] of casos) {
    const mudancas = await percorrer(pagina, situacao);
    // Functions that go by something other than the selection would fail the comparison below for
    // good reason, so they are left out by name.
    const quais = Object.keys(mudancas).filter((nome) => !DE_OUTRA_COISA.test(nome));
    funcoes ??= quais;
    // A sound has no handles and no framing, and without a selection the inspector shows no clip.
    if (situacao.selecao?.[0] === 'v') assert.deepEqual(quais, funcoes, oQue);
    if (oQue === 'all') {
      assert.match((await pagina.textContent('.insp-nome')) ?? '', /^b\.mp4 · /);
      // Each seam between two of them; behind the last clip there is none.
      assert.deepEqual(Object.keys(mudancas['galeria transicoes'] ?? {}).sort(), ['a', 'b', 'musica']);
    }
    for (const nome of quais) {
      // The clips are named after their files, so the song is the key `musica`. It is judged apart
      // from the films, since it may change beside them when everything is selected.
      const { musica, ...filmes } = mudancas[nome]!;
      // What remains are fields that a sound has no use for, such as those of a look; there must
      // be none. `saiu` and `copiado` pass, as they stand for a clip that was removed or copied
      // and are no fields.
      const noSom = musica?.filter((campo) => !DE_SOM.test(campo)) ?? [];
      assert.deepEqual(noSom, [], `${oQue}: ${nome}`);
      // With a sound alone, what it has is changed in it.
      const soNele = oQue === 'a sound' && musica;
      const entre = oQue === 'all' ? TODOS.filter((um) => vaiPara(nome, um)) : esperados;
      // If the selected song took the change, no film may have changed with it. If it could not
      // take it, the change goes to `b`, the film under the needle.
      assert.deepEqual(Object.keys(filmes).sort(), soNele ? [] : entre, `${oQue}: ${nome}`);
    }
  }
  // One name from each source: inspector, handles, menu, galleries and palette. Without this, a
  // walk that found no controls would give empty lists, and the comparisons above would pass with
  // nothing tested.
  for (const uma of ['cor: Contraste', 'alça so', 'menu rev', 'galeria looks', 'paleta mudo_clipe'])
    assert.ok(funcoes?.includes(uma), `${uma} is not among ${funcoes?.join(', ')}`);
});

test('sound is separated from the film that is seen where the selected clip has none', async (t) => {
  const pagina = await abrirPagina(t, SEM_MINIATURAS);
  await porFilme(pagina);
  await pagina.evaluate(() => {
    // Index 3 is the photo, which has no audio channels, while the needle stands on `b`. The sound
    // must therefore be taken from `b`, which is then muted.
    window.selecionar({ trilha: 'v', tipo: 'clipe', indice: 3 });
    window.QTL.cursor(3);
    window.FUNCOES.find(({ id }) => id === 'separar_audio')!.executar();
  });
  await pagina.waitForFunction(() => window.APP.desfazer.length === 1);
  const mudos = await pagina.evaluate(() =>
    window.APP.projeto.trilhas.flatMap(({ clipes }) => clipes.filter(({ mudo }) => mudo)),
  );
  assert.match(mudos.map(({ caminho }) => caminho).join(), /b\.mp4$/);
});

test('in "Simples" a second try goes where the first one went, until the person looks elsewhere', async (t) => {
  const pagina = await abrirPagina(t, { ...SEM_MINIATURAS, endereco: 'modo=simples' });
  const filme = await nosVideos(video({ segundos: 2 }), 'a.mp4');
  const clipes = [0, 2, 4].map((inicio) => ({ caminho: filme, inicio, saida: 2, _plano: `${inicio}` }));
  // Each begins with the needle at the film's end, and the first clip selected. Numbers take the needle there.
  const casos: [atos: (string | number)[], velocidades: string][] = [
    [['2', '1.5'], '1.5 1 1'],
    [['2', 'desfazer', '1.5'], '1.5 1 1'],
    [[0.5, '2', '1.5'], '1.5 1 1'],
    [[1.5, '2', '1.5'], '1.5 1 1'],
    [['2', 1.5, '0.5'], '2 0.5 1'],
    [['2', 1.5, '0.5', 'desfazer', 'desfazer', '1.5'], '1.5 1 1'],
  ];
  // The project is put in anew for each case, so that no speed is carried over. The needle goes to
  // 6 before the first clip is selected, and the sheet is opened just where it is not open
  // already.
  for (const [atos, velocidades] of casos) {
    await porProjeto(pagina, { trilhas: [{ id: 'v', clipes }] });
    await pagina.evaluate(() => {
      window.reposicionar(window.QTL.cursor(6));
      window.selecionar({ trilha: 'v', tipo: 'clipe', indice: 0 });
      if (window.QIMERSIVO.folha !== 'velocidade') window.QIMERSIVO.abrirFolha('velocidade');
    });
    for (const ato of atos) {
      // A number takes the needle to that second, which stands for the person looking elsewhere;
      // other texts than `desfazer` are the `data-id` of a speed in the sheet.
      if (typeof ato === 'number')
        await pagina.evaluate((s) => window.reposicionar(window.QTL.cursor(s)), ato);
      else if (ato === 'desfazer') await pagina.evaluate(() => window.desfazer());
      else await pagina.click(`#im-folha [data-id="${ato}"]`);
    }
    const lidas = await pagina.evaluate(() =>
      window.APP.projeto.trilhas[0]!.clipes.map(({ velocidade }) => velocidade),
    );
    // The clips are put in without a speed, and one that was not touched has to read 1. So `2 0.5
    // 1` means that the second try went to the second clip.
    assert.equal(lidas.join(' '), velocidades, atos.join());
  }
});

test('in "Simples" S on a cut selects what lies behind it, also from a hair before', async (t) => {
  const pagina = await abrirPagina(t, { ...SEM_MINIATURAS, endereco: 'modo=simples' });
  const caminho = await nosVideos(video({ segundos: 6 }), 'seis.mp4');
  const clipes = [0, 2, 4].map((inicio) => ({ caminho, inicio, entrada: inicio, saida: inicio + 2 }));
  for (const agulha of [1.96, 2, 2.04]) {
    await porProjeto(pagina, { trilhas: [{ id: 'v', clipes }] });
    await pagina.evaluate((s) => {
      window.selecionar(null);
      window.reposicionar(window.QTL.cursor(s));
    }, agulha);
    await pagina.keyboard.press('s');
    // The clip from 2 to 4 has index 1. A real split at 2.04 would leave what lies behind it at
    // index 2, so the cut nearby has to be taken instead.
    assert.equal(await pagina.evaluate(() => window.APP.selecao?.indice), 1, `${agulha}`);
  }
});

test('S and Delete take off what lies behind the needle, whatever is selected, and as often as they are pressed', async (t) => {
  const pagina = await abrirPagina(t, SEM_MINIATURAS);
  const [filme, musica] = await Promise.all([
    nosVideos(video({ segundos: 6 }), 'seis.mp4'),
    nosVideos(midia('oito.wav', ['-f', 'lavfi', '-i', 'sine=d=8']), 'oito.wav'),
  ]);
  type Selecao = typeof window.APP.selecao;
  const doFilme: Selecao = { trilha: 'v', tipo: 'clipe', indice: 0 };
  const doTitulo: Selecao = { trilha: 't', tipo: 'texto', indice: 0 };
  // The last text holds the ends of film, song and title. Cutting at 5 and deleting takes the film
  // from 6 to 5, and the same at 3 takes it to 3, while the song keeps its 8 and the title its 1.
  // At 7 the film is over, so the song is cut, from 8 to 7.
  const casos: [selecao: Selecao, teclas: (string | number)[], fins: string][] = [
    [doFilme, [5, 's', 'Delete', 3, 's', 'Delete'], '3 8 1'],
    [doTitulo, [5, 's', 'Delete', 3, 's', 'Delete'], '3 8 1'],
    [null, [5, 's', 'Delete', 3, 's', 'Delete'], '3 8 1'],
    // Only the song is left there.
    [doFilme, [7, 's', 'Delete'], '6 7 1'],
    [doTitulo, [7, 's', 'Delete'], '6 7 1'],
  ];
  for (const [selecao, teclas, fins] of casos) {
    await porProjeto(pagina, {
      trilhas: [
        { id: 'v', clipes: [{ caminho: filme, saida: 6 }] },
        { id: 'm', tipo: 'audio', clipes: [{ caminho: musica, saida: 8 }] },
        { id: 't', tipo: 'texto', textos: [{ texto: 'Oi', inicio: 0, fim: 1 }] },
      ],
    });
    await pagina.evaluate((qual) => window.selecionar(qual), selecao);
    for (const tecla of teclas) {
      if (typeof tecla === 'string') await pagina.keyboard.press(tecla);
      else await pagina.evaluate((s) => window.reposicionar(window.QTL.cursor(s)), tecla);
    }
    // The end of a clip is its start plus its length on the timeline. The 0 keeps `Math.max` from
    // giving -Infinity for a track that has become empty.
    const lidos = await pagina.evaluate(() =>
      window.APP.projeto.trilhas.map(({ clipes, textos }) =>
        Math.max(
          0,
          ...clipes.map((clipe) => clipe.inicio + window.QTL.duracaoClipe(clipe)),
          ...textos.map(({ fim }) => fim),
        ),
      ),
    );
    assert.equal(lidos.join(' '), fins, `${selecao?.tipo}: ${teclas.join()}`);
  }
});

/** Films, one whose framing moves, and a photo. */
const TODOS = ['a', 'b', 'c', 'foto', 'movida'];

/** With all of them selected, and `b` seen: whether the function goes to this one, too. */
function vaiPara(funcao: string, clipe: string): boolean {
  // The handles belong to the one picture on the stage. The photo takes what does not concern
  // speed or sound, and the clip with the moving framing is left out of the inspector's framing
  // rows, whose names follow a tab and a colon.
  if (/^alça/.test(funcao)) return clipe === 'b';
  if (clipe === 'foto') return !SO_DE_FILME.test(funcao);
  return clipe !== 'movida' || !/: (Escala|Posição [XY]|Giro|Voltar ao normal)$/.test(funcao);
}

/**
 * Matched against the names that `percorrer` gives, in which labels, menu entries and palette ids
 * are mixed; hence both cases of some first letters, and `^audio` for the inspector's tab.
 */
const SO_DE_FILME =
  /Velocidade|Congelar|[Rr]ampa|[Rr]everso|menu rev|Perfil|STOPS|^audio|[Mm]udo|volume|separar|menu sep/;

/**
 * Three films that follow each other, a song under them, and a film on a locked track behind. Further on a photo, and a film
 * whose framing moves.
 */
async function porFilme(pagina: Page): Promise<void> {
  // On the timeline: `a` 0–2, `b` 2–4, `c` 4–6, the photo 10–12 and `movida` 13–15, with the song
  // at 0–1. `preso` lies at 20–22 on the locked track and is in no list of expected clips, so a
  // change to it fails the test.
  const filme = video({ segundos: 2, largura: 480, altura: 270 });
  const [a, b, c, preso, musica] = await Promise.all([
    ...['a.mp4', 'b.mp4', 'c.mp4', 'preso.mp4'].map((nome) => nosVideos(filme, nome)),
    nosVideos(som(), 'musica.wav'),
  ]);
  const retrato = await nosVideos(foto(), 'foto.png');
  const movida = await nosVideos(filme, 'movida.mp4');
  const clipe = (caminho: string | undefined, inicio: number) => {
    return { caminho, inicio, saida: 2, _duracaoArquivo: 2, _canais: 1, chaves: [{ t: 0, escala: 1.2 }] };
  };
  // Two keys with different scales make the framing move. The single key that `clipe` gives holds
  // it still at 1.2.
  const chaves = [{ t: 0 }, { t: 2, escala: 2 }];
  await porProjeto(pagina, {
    formato: '9:16',
    encaixe: 'cortar',
    trilhas: [
      {
        id: 'v',
        clipes: [
          ...[clipe(a, 0), clipe(b, 2), clipe(c, 4)],
          { ...clipe(retrato, 10), _canais: 0, congelar: 2 },
          { ...clipe(movida, 13), chaves },
        ],
      },
      { id: 'm', tipo: 'audio', clipes: [{ ...clipe(musica, 0), saida: 1 }] },
      { id: 'p', trancada: true, clipes: [clipe(preso, 20)] },
    ],
  });
}

/**
 * Without `selecao` nothing is selected. The keys are pressed in their order once the needle
 * stands at `agulha`, which is in seconds like `depois`.
 */
type Situacao = {
  selecao?: [trilha: string, indice: number];
  agulha: number;
  teclas?: string[];
  /** Where the needle goes after the keys. */
  depois?: number;
};

/** Brings the situation about, uses each function that the page shows then, and takes all back. */
async function percorrer(
  pagina: Page,
  { selecao, agulha, teclas = [], depois }: Situacao,
): Promise<Mudancas> {
  await pagina.evaluate(
    ([trilha, agulha]) => {
      window.selecionar(trilha ? { trilha: trilha[0], tipo: 'clipe', indice: trilha[1] } : null);
      window.QTL.cursor(agulha);
      window.redesenhar();
    },
    [selecao, agulha] as const,
  );
  // Counted before the keys, so that the end of this function can also undo the split, copy or
  // paste they made. What the functions change is taken back inside the page, one by one.
  const passos = await pagina.evaluate(() => window.APP.desfazer.length);
  for (const tecla of teclas) await pagina.keyboard.press(tecla);
  if (depois !== undefined) await pagina.evaluate((t) => window.QTL.cursor(t), depois);
  const mudancas = await pagina.evaluate(() => window.percorrer());
  await pagina.evaluate((antes) => {
    while (window.APP.desfazer.length > antes) window.desfazer();
  }, passos);
  return mudancas;
}

declare global {
  interface Window {
    percorrer: () => Mudancas;
  }
}

/** Runs in the page. */
function prepararPercurso(): void {
  const { APP } = window;
  // The ids of the clips from before any key was pressed. Pieces that come from a split, a copy or
  // a paste are missing here.
  const daVez = new Set(APP.projeto.trilhas.flatMap(({ clipes }) => clipes.map(({ _id }) => _id)));
  // What only begins here, such as a measurement, brings no result, and no dialog has anything to ask.
  window.fetch = () => new Promise(() => {});
  APP.rostoDisponivel = false;

  const todos = () => APP.projeto.trilhas.flatMap(({ clipes }) => clipes);
  // The way through JSON makes a deep copy, so a function that changes a clip in place does not
  // change the earlier picture of it.
  const fotografar = () => new Map(todos().map((clipe) => [clipe._id, JSON.parse(JSON.stringify(clipe))]));
  type Foto = ReturnType<typeof fotografar>;
  const nomeDe = ({ _id, caminho }: { _id?: string; caminho: string }): string =>
    daVez.has(_id) ? caminho.replace(/^.*\/|\.\w+$/g, '') : 'novo';

  const comparar = (antes: Foto, agora: Foto): Record<string, string[]> => {
    const mudados: Record<string, string[]> = {};
    for (const [id, clipe] of antes) {
      const novo = agora.get(id);
      // The start does not count: a clip may be pushed along when another one changes its length,
      // without being the target itself.
      const campos = [...new Set([...Object.keys(clipe), ...Object.keys(novo ?? {})])].filter(
        (campo) => campo !== 'inicio' && JSON.stringify(clipe[campo]) !== JSON.stringify(novo?.[campo]),
      );
      // A clip that was not there before and carries the same `_marca` was made from this one.
      // That counts as a change to the original, even where none of its own fields differ.
      const copiado = [...agora.values()].some((um) => !antes.has(um._id) && um._marca === clipe._marca);
      if (!novo) mudados[nomeDe(clipe)] = ['saiu'];
      else if (campos.length || copiado) mudados[nomeDe(clipe)] = campos.length ? campos : ['copiado'];
    }
    return mudados;
  };

  window.percorrer = () => {
    const { selecao, selecaoMultipla } = APP;
    const agulha = window.QTL.cursor();
    const passos = APP.desfazer.length;
    const mudancas: Mudancas = {};
    // The marks are set before the picture and the text are taken, so they do not show up as
    // changes. Afterwards project, needle and selection are put back, because the next function
    // must meet the same situation.
    const usar = (nome: string, acao: () => unknown): void => {
      // By this a copy names its original.
      for (const clipe of todos()) clipe._marca = clipe._id;
      const antes = fotografar();
      const texto = JSON.stringify(APP.projeto);
      acao();
      const mudados = comparar(antes, fotografar());
      if (Object.keys(mudados).length) mudancas[nome] = mudados;
      window.fecharDialogo();
      window.QTRECHO.fechar();
      // The first undo goes by the project's text and not by the length of the list. The loop then
      // takes off the steps that are left above the old depth.
      if (JSON.stringify(APP.projeto) !== texto) window.desfazer();
      while (APP.desfazer.length > passos) window.desfazer();
      window.QTL.cursor(agulha);
      window.selecionar(selecao, selecaoMultipla);
      window.pintarInspetor();
    };

    // The inspector.
    const controles = () => [
      ...document.querySelectorAll<HTMLElement>(
        '#inspetor :is([role=spinbutton], select, button:not(.bloco-topo, .gal-botao, :disabled))',
      ),
    ];
    // Each control has to end at another value than it had, or nothing could be seen to change. A
    // number that is already at its maximum gets Home instead of End, and a list that is not at
    // its first entry goes there, else to its last.
    const mexer = (controle: HTMLElement): void => {
      if (controle instanceof HTMLSelectElement) {
        controle.selectedIndex = controle.selectedIndex ? 0 : controle.options.length - 1;
        controle.dispatchEvent(new Event('change'));
      } else if (controle.role === 'spinbutton') {
        const noFim = controle.ariaValueNow === controle.getAttribute('aria-valuemax');
        controle.dispatchEvent(new KeyboardEvent('keydown', { key: noFim ? 'Home' : 'End' }));
      } else controle.click();
    };
    for (const aba of document.querySelectorAll<HTMLElement>('#abas-dir [data-aba]:not([data-aba=saida])')) {
      aba.click();
      // `usar` paints the inspector again after each use, so the controls are looked up anew in
      // each round and reached by their place; elements from an earlier list may be detached.
      for (let i = 0; i < controles().length; i++) {
        const controle = controles()[i]!;
        const rotulo = controle.ariaLabel || controle.title || controle.textContent;
        const secao = controle.closest('.bloco')?.querySelector('.bloco-topo')?.textContent?.slice(1);
        // Rows named R, G or B get their section's name in front, since equal names would
        // overwrite each other in the result.
        const nome = rotulo && /^[RGB]$/.test(rotulo) ? `${secao} ${rotulo}` : rotulo;
        usar(`${aba.dataset.aba}: ${nome}`, () => mexer(controle));
      }
    }

    // The handles: each is pulled away from the middle, and the picture itself to the side.
    const puxar = (alca: Element): void => {
      const { left, top, width, height } = alca.getBoundingClientRect();
      const palco = document.querySelector('#quadro')!.getBoundingClientRect();
      const [x, y] = [left + width / 2, top + height / 2];
      const longe =
        alca.id === 'gizmo'
          ? { x: 1, y: 0 }
          : { x: x - palco.x - palco.width / 2, y: y - palco.y - palco.height / 2 };
      // `Math.sign` of the rounded offset gives -1, 0 or 1 for each axis. A handle that lies 100
      // to the right and 0.2 below the middle is pulled straight right, by 20 and then by 40
      // pixels.
      const em = (tipo: string, quanto: number): boolean =>
        alca.dispatchEvent(
          new PointerEvent(tipo, {
            bubbles: true,
            isPrimary: true,
            pointerId: 1,
            buttons: 1,
            clientX: x + Math.sign(Math.round(longe.x)) * quanto,
            clientY: y + Math.sign(Math.round(longe.y)) * quanto + (alca.id === 'giro' ? -quanto : 0),
          }),
        );
      em('pointerdown', 0);
      em('pointermove', 20);
      em('pointermove', 40);
      em('pointerup', 40);
    };
    const gizmo = document.querySelector<HTMLElement>('#gizmo')!;
    if (!gizmo.hidden)
      for (const alca of [gizmo, ...gizmo.querySelectorAll<HTMLElement>('[data-canto]')])
        usar(`alça ${alca.dataset.canto ?? 'imagem'}`, () => puxar(alca));

    // The menu of a selected clip, or of the one under the needle.
    const lugar = selecao ?? selecaoMultipla.find(({ indice }) => indice === 1) ?? { trilha: 'v', indice: 1 };
    // A right click half a second into the clip opens the menu. It is opened anew for each row,
    // because using one goes through `usar`, after which the old rows can not be relied on.
    const abrirMenu = (): NodeListOf<HTMLElement> => {
      const trilha = APP.projeto.trilhas.findIndex(({ id }) => id === lugar.trilha);
      const clipe = APP.projeto.trilhas[trilha]!.clipes[lugar.indice]!;
      const tela = document.querySelector('#tl-canvas')!;
      const { left, top } = tela.getBoundingClientRect();
      const [clientX, clientY] = [
        left + window.QTL.px(clipe.inicio + 0.5),
        top + window.QTL.topoDe(trilha) + 30,
      ];
      tela.dispatchEvent(
        new MouseEvent('contextmenu', { bubbles: true, cancelable: true, clientX, clientY }),
      );
      return document.querySelectorAll('#menu-ctx [data-id]:not(:disabled)');
    };
    for (let i = 0; i < abrirMenu().length; i++) {
      const linha = abrirMenu()[i]!;
      usar(`menu ${linha.dataset.id}`, () => linha.click());
    }

    // The galleries, each with its last card.
    for (const aba of Object.keys(window.QGAL.TIPOS)) {
      // The gallery's own function opens it first; its last card is then used like any other
      // control.
      window.FUNCOES.find(({ id }) => id === `galeria_${aba}`)!.executar();
      const cartao = document.querySelector<HTMLElement>('.gal-cartao:last-of-type')!;
      usar(`galeria ${aba}`, () => cartao.click());
    }

    // The palette.
    for (const { id, grupo, executar } of window.FUNCOES)
      if (['Edição', 'Som', 'Imagem'].includes(grupo) && !/fazer$/.test(id)) usar(`paleta ${id}`, executar);
    return mudancas;
  };
}
