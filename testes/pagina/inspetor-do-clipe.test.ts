// The inspector's tabs "Clipe", "Áudio" and "Chaves", used with real pointer and keyboard input.

import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { som } from '../midia.ts';
import { puxar } from './alcas.ts';
import { abrirAba, abrirClipe, botao, type Caso, campo, clipe, conferir, digitar } from './inspetor.ts';
import { nosVideos, pararRelogio, porProjeto, quadros } from './pagina.ts';

/**
 * The values of a picture that is neither moved, scaled, turned nor faded. Expected keys are built
 * on them, so a case names just what differs.
 */
const NEUTRA = { escala: 1, x: 0, y: 0, rotacao: 0, opacidade: 1 };
/**
 * The given fields come last and win over the neutral ones. They may also add fields, such as
 * curva or _momento.
 */
const chaveEm = (t: number, campos = {}) => ({ t, ...NEUTRA, ...campos });

test('every control of "Clipe" changes the clip, in one undo step', async (t) => {
  // The clip begins turned and smooth, so that the cases at the end of the table can show both
  // being taken back: a turn from 270 goes round to 0.
  const pagina = await abrirClipe(t, 'Clipe', { girar: 270, suave: true });
  // Gives back a function and doesn't act yet, because conferir has to run the cases itself, one
  // after the other.
  const numero = (rotulo: string, valor: string) => () => digitar(pagina, rotulo, valor);
  const clique = (nome: string) => () => botao(pagina, nome).first().click();
  // The clip starts at 0, so with the needle here the transform rows write their keys at 1.
  await levarAgulha(pagina, 1);
  // The cases don't build on each other: the key from "Giro" has a scale of 1 again, although the
  // row before set it to 2. A speed of 9 ends at 4, the top of its range. A key that came from a
  // typed value carries its moment, while one made by the button is marked with a word.
  await conferir(pagina, [
    [numero('Início', '0,5'), 'inicio', { inicio: 0.5 }],
    [numero('Velocidade', '9'), 'velocidade', { velocidade: 4 }],
    [numero('Congelar', '2'), 'congelar', { congelar: 2 }],
    [numero('Tamanho', '1,5'), 'movimentoForca', { movimentoForca: 1.5 }],
    [numero('Duração', '1'), 'transicaoDuracao', { transicaoDuracao: 1 }],
    [numero('VÍD IN', '1'), 'fadeEntrada', { fadeEntrada: 1 }],
    [numero('VÍD OUT', '2'), 'fadeSaida', { fadeSaida: 2 }],
    [numero('OPACID', '0,5'), 'opacidade', { opacidade: 0.5 }],
    [numero('Escala', '2'), 'transformar', { chaves: [chaveEm(1, { escala: 2, _momento: 1 })] }],
    [numero('Giro', '10'), 'transformar', { chaves: [chaveEm(1, { rotacao: 10, _momento: 1 })] }],
    [clique('criar chave no instante da agulha'), 'chave', { chaves: [chaveEm(1, { _momento: 'marcado' })] }],
    [clique('Rampa de velocidade'), 'rampa', { mostrarEnvVel: true }],
    [clique('Reverso'), 'reverso', { reverso: true }],
    [clique('Suave'), 'suave', { suave: false }],
    [clique('Espelhar'), 'espelhar', { espelhar: true }],
    [clique('↻ 270°'), 'girar', { girar: 0 }],
  ]);
});

test('speed and freeze move the clips that follow, and the start does not', async (t) => {
  const pagina = await abrirClipe(t, 'Clipe');
  const inicios = () => pagina.evaluate(() => window.APP.projeto.trilhas[0]?.clipes.map((c) => c.inicio));
  // Here each row works on what the row before left. Halving the length by speed brings the second
  // clip to 3, the freeze brings it to 2, and moving the first one to 10 leaves it there.
  const casos: [rotulo: string, valor: string, inicios: number[]][] = [
    ['Velocidade', '2', [0, 3]],
    ['Congelar', '1', [0, 2]],
    ['Início', '10', [10, 2]],
    // The ripple sorts the track, and the inspector stays on its clip.
    ['Congelar', '3', [2, 10]],
  ];
  for (const [rotulo, valor, esperados] of casos) {
    await digitar(pagina, rotulo, valor);
    assert.deepEqual(await inicios(), esperados, rotulo);
  }
  // The selected clip was first in the list and is now second, at 10, so the selection has to
  // follow it to index 1.
  assert.equal(await pagina.evaluate(() => window.APP.selecao?.indice), 1);
});

test('a drag of the speed keeps the overlap that it began with, through speeds at which it has no room', async (t) => {
  const pagina = await abrirClipe(t, 'Clipe', { inicio: 3, saida: 4 });
  const apontar = await segurarBarra(pagina, 'Velocidade', 0.5);
  // The points jump back and forth and go past both ends of the bar. If the overlap were measured
  // afresh at every step, a speed that leaves no room for it would lose it for good.
  for (const fracao of [1.1, 0.37, 0.71, -0.1]) await apontar(fracao);
  await pagina.mouse.up();
  const inicios = await pagina.evaluate(() => window.APP.projeto.trilhas[0]?.clipes.map((c) => c.inicio));
  // The last point lay left of the bar, so the clip ends at the slowest speed, with its follower
  // pushed out to 17. The start of the dragged clip is untouched.
  assert.deepEqual(inicios, [3, 17]);
});

test('a transform row stops playback, and a number being typed is stored before a handle moves', async (t) => {
  // Such a long freeze keeps the needle inside the clip while it plays, however slow the machine
  // is.
  const pagina = await abrirClipe(t, 'Clipe', { congelar: 600 });
  await pagina.keyboard.press('l');
  // Makes sure that playback is really running, or the check that it stops would prove nothing.
  await pagina.waitForFunction(() => window.QTL.cursor() > 0.1);
  await digitar(pagina, 'Giro', '10');
  assert.equal(await pagina.evaluate(() => window.PLAYER.tocando), false);

  await campo(pagina, 'Escala').click();
  // No Enter on purpose: the number is still being typed when the handle is pulled.
  await pagina.keyboard.type('2');
  await puxar(pagina, '#gizmo', 20, 0);
  // How far the picture moved is left open, and just the direction is compared. The single key
  // shows that turn, scale and position were all written at the same instant.
  const chaves = (await clipe(pagina)).chaves?.map(({ escala, rotacao, x = 0 }) => [escala, rotacao, x < 0]);
  assert.deepEqual(chaves, [[2, 10, true]]);
});

test('every control of "Áudio" changes the clip, and a model replaces the fine-tuning', async (t) => {
  // Noise reduction without a model: the list must show "nenhum" although the clip does have sound
  // settings.
  const pagina = await abrirClipe(t, 'Áudio', { audio: { ruido: 0.9 } });
  const modelo = pagina.getByRole('combobox', { name: 'Modelo' });
  assert.equal(await modelo.inputValue(), 'nenhum');
  assert.equal(await campo(pagina, 'FREQ MÉDIO').textContent(), '1000Hz');

  // Read from the catalogue of the page, so the expected values stay right when the model is
  // tuned.
  const rua = await pagina.evaluate(() => window.APP.catalogo?.modelosAudio.find(({ id }) => id === 'rua'));
  // biome-ignore format: a table
  const finos = [
    ['CORTE GRAVE', 'corteGrave', 80], ['CORTE AGUDO', 'corteAgudo', 9000], ['RUÍDO', 'ruido', 0.5],
    ['PORTA', 'porta', 0.5], ['GRAVE', 'eqGrave', -3], ['MÉDIO', 'eqMedio', 3], ['FREQ MÉDIO', 'eqMedioFreq', 2000],
    ['AGUDO', 'eqAgudo', 4], ['DE-ESSER', 'deEsser', 0.5], ['COMPRESSOR', 'compressor', 0.5],
    ['GANHO', 'ganho', 15], ['TETO', 'limite', -1],
  ] as const;
  // A model drops the 0.9 that was set by hand, while a fine control keeps it and adds its own
  // value. In the row of "RUÍDO" itself the later entry wins and gives 0.5. These values are typed
  // with a point and the ones above with a comma, and both are understood.
  await conferir(pagina, [
    [() => digitar(pagina, 'Volume', '1,5'), 'volume', { volume: 1.5 }],
    [() => digitar(pagina, 'ÁUD IN', '4'), 'fadeAudioEntrada', { fadeAudioEntrada: 4 }],
    [() => digitar(pagina, 'ÁUD OUT', '1'), 'fadeAudioSaida', { fadeAudioSaida: 1 }],
    [() => botao(pagina, 'Mudo').click(), 'mudo', { mudo: true }],
    [() => modelo.selectOption('rua'), 'áudio', { audio: { ...rua?.valores, modelo: 'rua' } }],
    ...finos.map(
      ([rotulo, nome, valor]): Caso => [
        () => digitar(pagina, rotulo, String(valor)),
        'áudio',
        { audio: { ruido: 0.9, [nome]: valor } },
      ],
    ),
  ]);

  // The list already stands on "nenhum", and choosing the same entry again would change nothing.
  // With a model set first, the way back can be checked: it stores null and not an empty object.
  await modelo.selectOption('voz');
  await conferir(pagina, [[() => modelo.selectOption('nenhum'), 'áudio', { audio: null }]]);
});

test('a voice is treated in all its clips that were treated alike, or in the selected ones', async (t) => {
  const pagina = await abrirClipe(t, 'Áudio');
  // Reuses the path of the clip that was opened, so that the pieces below come from the same
  // recording.
  const caminho = await pagina.evaluate(() => window.APP.projeto.trilhas[0]!.clipes[0]!.caminho);
  const clipes = [
    { caminho, saida: 1 },
    { caminho, inicio: 1, entrada: 2, saida: 3 },
    // Divided by hand, and then one that sounds different on purpose.
    { caminho, inicio: 2, entrada: 3, saida: 4 },
    { caminho, inicio: 3, entrada: 1, saida: 2, audio: { modelo: 'podcast', ganho: 2 } },
  ];
  await porProjeto(pagina, { trilhas: [{ id: 'v', clipes }] });
  await abrirAba(pagina, 'Áudio');
  // Missing values join as empty text, so an untreated clip reads as a single space.
  const tratados = () =>
    pagina.evaluate(() =>
      window.APP.projeto.trilhas[0]!.clipes.map(({ audio }) => [audio?.modelo, audio?.ganho].join(' ')),
    );
  const modelo = pagina.getByRole('combobox', { name: 'Modelo' });
  await modelo.selectOption('voz');
  await digitar(pagina, 'GANHO', '9');
  // The first three clips had no treatment and count as alike, so they get the model and then the
  // gain together. The one with "podcast" keeps its own gain of 2.
  assert.deepEqual(await tratados(), ['voz 9', 'voz 9', 'voz 9', 'podcast 2']);
  // The first index becomes the main selection, and the whole list goes along as the second
  // argument.
  const selecionar = (...indices: number[]) =>
    pagina.evaluate((indices) => {
      const lugares = indices.map((indice) => ({ trilha: 'v', tipo: 'clipe' as const, indice }));
      window.selecionar(lugares[0]!, lugares);
    }, indices);
  await selecionar(0, 2);
  await modelo.selectOption('nenhum');
  // With several clips selected, the selection decides: clip 1 had the same treatment as the other
  // two but wasn't selected, and keeps it.
  assert.deepEqual(await tratados(), [' ', 'voz 9', ' ', 'podcast 2']);
  await selecionar(1, 3);
  await digitar(pagina, 'GANHO', '5');
  // Both selected clips get the gain, but each keeps its own model.
  assert.deepEqual(await tratados(), [' ', 'voz 5', ' ', 'podcast 5']);
});

test('a picture whose sound was separated shows and changes that sound, and stays muted', async (t) => {
  // The fade of 1 belongs to the picture. The sound gets 0, so the inspector shows by its number
  // which of the two it reads.
  const pagina = await abrirClipe(t, 'Áudio', { mudo: true, grupo: 'g', fadeAudioSaida: 1 });
  // Builds what a separation leaves: a copy on an audio track of its own, with another id but in
  // the same group, which is what ties it to the muted picture.
  await pagina.evaluate(() => {
    window.mudar('som', () => {
      const [trilha] = window.APP.projeto.trilhas;
      const som = { ...trilha!.clipes[0]!, _id: 'som', mudo: false, fadeAudioSaida: 0 };
      window.APP.projeto.trilhas.push({ ...trilha!, id: 'a', tipo: 'audio', clipes: [som] });
    });
  });
  assert.equal(await campo(pagina, 'ÁUD OUT').textContent(), '0,00s');
  await digitar(pagina, 'ÁUD OUT', '2');
  await pagina.locator('#inspetor select').first().selectOption('telefone');
  // The sound begins unmuted, so three clicks end at muted by way of muted and unmuted. The
  // picture must not become audible at any of them.
  await botao(pagina, 'Mudo').click();
  await botao(pagina, 'Mudo').click();
  await botao(pagina, 'Mudo').click();
  const clipes = await pagina.evaluate(() =>
    window.APP.projeto.trilhas.map(({ clipes: [um] }) => [um!.fadeAudioSaida, um!.audio?.modelo, um!.mudo]),
  );
  // The first row is the picture, with its fade, its missing model and its mute as they were. The
  // second is the sound, which took all the changes.
  assert.deepEqual(clipes, [
    [1, undefined, true],
    [2, 'telefone', true],
  ]);
});

test('a number goes to all selected clips, and what was set apart on purpose stays apart', async (t) => {
  const pagina = await abrirClipe(t, 'Clipe');
  const caminho = await pagina.evaluate(() => window.APP.projeto.trilhas[0]!.clipes[0]!.caminho);
  const musica = await nosVideos(som(), 'musica.wav');
  // Each piece takes from the recording the second at which it also stands on the track, so the
  // pieces follow one another without a gap.
  const clipe = (inicio: number, campos = {}) => ({
    caminho,
    inicio,
    entrada: inicio,
    saida: inicio + 1,
    ...campos,
  });
  await porProjeto(pagina, {
    trilhas: [
      { id: 'v', clipes: [clipe(0), clipe(1, { volume: 0.5, cor: { exposicao: 1 } }), clipe(2)] },
      { id: 'm', tipo: 'audio', clipes: [{ caminho: musica, saida: 1, volume: 0.25 }] },
    ],
  });
  await abrirAba(pagina, 'Clipe');
  await pagina.keyboard.press('Control+a');
  // Looks among the colour values first and then on the clip itself, and answers 0 where neither
  // has the field, as for the colour of the song.
  const valores = (campo: string) =>
    pagina.evaluate((campo) => {
      const clipes = window.APP.projeto.trilhas.flatMap((trilha) => trilha.clipes);
      return clipes.map((um) => (um.cor as Record<string, unknown> | null)?.[campo] ?? um[campo] ?? 0);
    }, campo);
  // The rows build on each other. The first clip goes from 1 to 1.6, so the song goes from 0.25 to
  // 0.4, while the second clip gives up its 0.5 for the typed number. The contrast is typed twice
  // so that the exposure can be looked at too. At double speed the pieces last half a second and
  // close up to 5, 5.5 and 6.
  const casos: [aba: string, rotulo: string, valor: string, campo: string, valores: number[]][] = [
    // The song stays as far below the talk as it was.
    ['Áudio', 'Volume', '1,6', 'volume', [1.6, 1.6, 1.6, 0.4]],
    ['Cor', 'Contraste', '1,3', 'contraste', [1.3, 1.3, 1.3, 0]],
    ['Cor', 'Contraste', '1,3', 'exposicao', [0, 1, 0, 0]],
    // Set to one start, they would lie on each other.
    ['Clipe', 'Início', '5', 'inicio', [5, 6, 7, 5]],
    ['Clipe', 'Velocidade', '2', 'inicio', [5, 5.5, 6, 5]],
  ];
  for (const [aba, rotulo, valor, campo, esperados] of casos) {
    await pagina.locator('#abas-dir').getByRole('tab', { name: aba, exact: true }).click();
    await digitar(pagina, rotulo, valor);
    assert.deepEqual(await valores(campo), esperados, rotulo);
  }
  // Four steps are enough for five rows, as the second contrast was already there and changed
  // nothing.
  for (const _ of ['Velocidade', 'Início', 'Contraste', 'Volume'])
    await pagina.evaluate(() => window.desfazer());
  assert.deepEqual(await valores('volume'), [1, 0.5, 1, 0.25]);
});

test('the transform rows follow the needle, and their buttons act on the keys around it', async (t) => {
  // A trim has left the last one outside of the clip, and it is shown at the clip's edge.
  const [antes, depois] = [[chaveEm(1, { escala: 0.5 })], [3, 9].map((t) => chaveEm(t, { escala: 3 }))];
  // The keys stand at 1, 2, 2.05, 3 and 9. Two are so close that they count as one instant, and
  // the clip ends at 4, before the last.
  const chaves = [...antes, chaveEm(2), chaveEm(2.05), ...depois];
  const pagina = await abrirClipe(t, 'Clipe', { chaves });
  const agulha = () => pagina.evaluate(() => window.QTL.cursor());

  await levarAgulha(pagina, 3.5);
  assert.equal(await campo(pagina, 'Escala').textContent(), '3,00×');
  // The next key is stored at 9, but the needle goes no further than the clip's end at 4.
  await botao(pagina, 'próxima chave').click();
  assert.equal(await agulha(), 4);

  // Between 2 and 2.05, near enough to both: the button has to remove the two of them together.
  await levarAgulha(pagina, 2.03);
  await conferir(pagina, [
    [
      () => botao(pagina, 'remover a chave deste instante').last().click(),
      'chave',
      { chaves: [...antes, ...depois] },
    ],
    [() => botao(pagina, 'Voltar ao normal').click(), 'limpar chaves', { chaves: null }],
  ]);
  // Goes to 1 and not to 2, since the pair around the needle is the present instant and not an
  // earlier one.
  await botao(pagina, 'chave anterior').click();
  assert.equal(await agulha(), 1);
  assert.equal(await pagina.locator('#t-tempo').textContent(), '00:01.00');

  // A scale below the bar's range outlives a look at its number.
  assert.equal(await campo(pagina, 'Escala').textContent(), '1,00×');
  // Opens the number for typing and leaves it again without a change. The comparison of all the
  // keys further down shows that the stored 0.5 wasn't replaced by the 1 on display.
  await campo(pagina, 'Escala').click();
  await botao(pagina, '3.00s · 3.00×').click();
  assert.equal(await agulha(), 3);
  // The position ends where the picture does.
  const escrita = (campos: object) => ({ chaves: [...antes, chaveEm(2), chaveEm(2.05), campos, depois[1]] });
  // The needle stands on the key at 3, so that key is rewritten and none is added. A position of
  // -9 is held at -1.
  await conferir(pagina, [
    [() => digitar(pagina, 'Posição X', '0,2'), 'transformar', escrita({ ...depois[0], x: 0.2 })],
    [() => digitar(pagina, 'Posição Y', '-9'), 'transformar', escrita({ ...depois[0], y: -1 })],
  ]);
  // The button shows the key at the clip's edge, though it is stored at 9.
  await botao(pagina, '4.00s · 3.00×').click();
  assert.equal(await agulha(), 4);
  assert.deepEqual((await clipe(pagina)).chaves, chaves);

  await botao(pagina, 'Voltar ao normal').click();
  assert.ok(await botao(pagina, 'Voltar ao normal').isDisabled());

  // Whoever makes a key of the value that was just set doesn't lose it.
  await digitar(pagina, 'Escala', '2');
  await botao(pagina, 'criar chave no instante da agulha').first().click();
  // Pressing the button on a key that typing has just made keeps its scale of 2 and turns its
  // moment into the mark of a key made on purpose.
  assert.deepEqual((await clipe(pagina)).chaves, [chaveEm(4, { escala: 2, _momento: 'marcado' })]);
  await botao(pagina, 'remover a chave deste instante').first().click();
  // When the last key goes, the field becomes null and not an empty list.
  assert.equal((await clipe(pagina)).chaves, null);
});

test('a piece that was cut out is framed as a whole, also with the needle still on the cut behind it', async (t) => {
  const pagina = await abrirClipe(t, 'Clipe');
  await levarAgulha(pagina, 2);
  await pagina.keyboard.press('s');
  // Cutting at 2 leaves the needle on the end of the first piece. This selects that piece, and the
  // repaint brings it into the inspector.
  await pagina.evaluate(() => {
    window.selecionar({ trilha: window.APP.projeto.trilhas[0]!.id, tipo: 'clipe', indice: 0 });
    window.redesenhar();
  });
  await digitar(pagina, 'Escala', '1,3');
  await levarAgulha(pagina, 1);
  await digitar(pagina, 'Escala', '1,4');
  const { chaves } = await pagina.evaluate(() => window.APP.projeto.trilhas[0]!.clipes[0]!);
  // A single key is left. Had the first number stayed as a key of its own, the picture would drift
  // from 1.3 to 1.4 where one steady framing was meant.
  assert.deepEqual(chaves, [chaveEm(1, { escala: 1.4, _momento: 1 })]);
});

test('"Chaves" creates, eases and removes keys, and graphs the property that moves', async (t) => {
  // The two keys differ in x alone, apart from the curve, so the horizontal position is the one
  // property that moves.
  const [primeira, ultima] = [chaveEm(1, { curva: 'linear' }), chaveEm(3, { x: 0.2 })];
  const pagina = await abrirClipe(t, 'Chaves', { chaves: [primeira, ultima] });
  const curva = (name: string) => () => pagina.getByRole('radio', { name }).click();
  const apagar = () => botao(pagina, 'apagar esta chave').first().click();

  assert.deepEqual(await pagina.locator('.campos-chave > :is(.on, .varia)').allTextContents(), ['Posição X']);
  // A property that doesn't move can still be chosen by hand, and then takes the place of the one
  // picked before.
  await botao(pagina, 'Giro').click();
  assert.equal(await pagina.locator('.campos-chave > .on').textContent(), 'Giro');
  // Also sets the place for the end of the test: the key created there appears at 3, where the
  // needle still stands.
  await botao(pagina, 'levar a agulha até esta chave').last().click();
  // "Ambos" is stored by leaving the curve out, which is why its expected key has no such field.
  await conferir(pagina, [
    [curva('Sair'), 'curva da chave', { chaves: [chaveEm(1, { curva: 'sair' }), ultima] }],
    [curva('Ambos'), 'curva da chave', { chaves: [chaveEm(1), ultima] }],
    [apagar, 'chave', { chaves: [ultima] }],
  ]);
  // After the cases both keys are back, so it takes two removals to get from them to null.
  await apagar();
  await apagar();
  assert.equal((await clipe(pagina)).chaves, null);
  await conferir(pagina, [
    [
      () => botao(pagina, 'Criar chave aqui').click(),
      'chave',
      { chaves: [chaveEm(3, { _momento: 'marcado' })] },
    ],
  ]);
});

test('a pause or a repaint while holding a bar or typing a number loses neither the drag nor the caret', async (t) => {
  const pagina = await abrirClipe(t, 'Áudio');
  // From here on time passes in the page just when the test says so, which makes a pause of one
  // second exact and free.
  await pararRelogio(pagina);
  // As when a file's picture becomes known late.
  const pintar = () => pagina.evaluate(() => window.redesenhar());

  const apontar = await segurarBarra(pagina, 'Volume', 0.25);
  await pagina.clock.runFor(1000);
  await pintar();
  // Past the right end of the bar, so the value stops at its top of 2. It also shows that the drag
  // has outlived the pause and the repaint.
  await apontar(1.1);
  assert.equal(await campo(pagina, 'Volume').textContent(), '2,00');
  await pagina.mouse.up();

  await campo(pagina, 'ÁUD IN').click();
  await pintar();
  // The number is left half written, with its comma, through a pause and another repaint. If the
  // field were rebuilt, the 5 would land elsewhere and the result would not be 1.5.
  await pagina.keyboard.type('1,');
  await pagina.clock.runFor(1000);
  await pintar();
  await pagina.keyboard.type('5\n');
  await pagina.clock.runFor(1000);
  const { volume, fadeAudioEntrada } = await clipe(pagina);
  assert.deepEqual([volume, fadeAudioEntrada], [2, 1.5]);
  assert.equal(await pagina.evaluate(() => window.APP.desfazer.length), 1);
});

test('a clip of a locked track is refused, and the control shows the stored value again', async (t) => {
  // The empty object leaves the clip as it is; the lock belongs to the track.
  const pagina = await abrirClipe(t, 'Áudio', {}, { trancada: true });
  const antes = await clipe(pagina);
  const modelo = pagina.getByRole('combobox', { name: 'Modelo' });
  // Three kinds of control are tried, a typed number, a list and a button, since each could reach
  // the clip by its own way.
  await digitar(pagina, 'Volume', '2');
  await modelo.selectOption('voz');
  await botao(pagina, 'Mudo').click();
  assert.equal(
    await pagina.locator('#aviso').textContent(),
    'trilha trancada — clique no cadeado para destrancar',
  );
  // What was typed and chosen must not stay on display, or the inspector would claim values that
  // the clip doesn't have.
  assert.deepEqual(
    [await campo(pagina, 'Volume').textContent(), await modelo.inputValue()],
    ['1,00', 'nenhum'],
  );
  assert.deepEqual(await clipe(pagina), antes);
});

/** Presses the bar at a fraction of its length, and answers how to move on to another. */
async function segurarBarra(pagina: Page, rotulo: string, onde: number) {
  // Measured once, before the press, so later fractions refer to where the bar stood then.
  // Fractions below 0 or above 1 are allowed and point beyond its ends.
  const trilho = (await pagina.locator(`.rot[title="${rotulo}"] + .trilho`).boundingBox())!;
  const apontar = (fracao: number) => pagina.mouse.move(trilho.x + trilho.width * fracao, trilho.y + 10);
  await apontar(onde);
  await pagina.mouse.down();
  // The button is still held down at this point, and the caller has to release it.
  return apontar;
}

async function levarAgulha(pagina: Page, t: number): Promise<void> {
  // With an argument the cursor is set, and what that call returns goes on to reposicionar. The
  // frames after it give the inspector time to show the new instant.
  await pagina.evaluate((t) => window.reposicionar(window.QTL.cursor(t)), t);
  await quadros(pagina);
}

test('the wheel turns a bar only once it was pressed, until the pointer leaves it', async (t) => {
  const pagina = await abrirClipe(t, 'Clipe');
  // The bar has no name of its own to search by, so it is reached from the number by way of their
  // common parent.
  const trilho = campo(pagina, 'Giro').locator('xpath=..').locator('.trilho');
  const giro = async () => (await clipe(pagina)).chaves?.[0]?.rotacao ?? 0;
  /** By how much two notches turn the clip. */
  const rodar = async (): Promise<string> => {
    // Taken as before minus after, so turning the wheel down and lowering the value gives a
    // positive number. One decimal hides rounding noise.
    const antes = await giro();
    for (const dy of [150, 50]) await pagina.mouse.wheel(0, dy);
    await quadros(pagina, 3);
    return (antes - (await giro())).toFixed(1);
  };
  await trilho.hover();
  assert.equal(await rodar(), '0.0');
  // The click itself sets the turn to where the bar was hit. That doesn't disturb the check,
  // because rodar reads its starting value after it.
  await trilho.click();
  assert.equal(await rodar(), '1.8');
  // Leaving for another control ends the permission, and coming back without a press must not
  // renew it.
  await botao(pagina, 'Reverso').hover();
  await trilho.hover();
  assert.equal(await rodar(), '0.0');
});
