// The recipe of Simple mode, step by step, on a talk with real pauses. Only its words are made up.

import assert from 'node:assert/strict';
import { rmSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { before, test } from 'node:test';
import type { Page, Route } from 'playwright-core';
import { comModelo } from '../../comum/cartelas.ts';
import { arredondar } from '../../comum/numeros.ts';
import { type Projeto, TEXTO_PADRAO } from '../../comum/projeto.ts';
import { transcrever } from '../../motor/lib/fala/transcricao.ts';
import { pastaDeModelos } from '../../motor/lib/modelos.ts';
import { probe } from '../../motor/lib/programas/ff.ts';
import { esperar } from '../esperar.ts';
import { foto, midia, som, video } from '../midia.ts';
import { dizer } from '../palavras.ts';
import { deixarOuvido, fingirModelo, fingirWhisper, somDeFala } from '../whisper.ts';
import { abrirAba, digitar } from './inspetor.ts';
import { arrastar } from './mao.ts';
import { abrirPagina, nosVideos, passos, porProjeto } from './pagina.ts';
import { arquivoDe, comUmClipe, esperarTexto, gravarDeFora, olhadas } from './projetos.ts';

/**
 * The start times must agree with the stretches given to somDeFala in the setup below: the first
 * words begin at 0.5 where its first stretch begins, the last ones at 10 where its fourth does.
 * These are 3 + 3 + 4 + 5 = 15 words, the base of the caption counts below.
 */
const PALAVRAS = [
  ...dizer('bom dia gente', 0.5),
  ...dizer('hoje eu ensino', 3.4),
  ...dizer('a cortar pausas longas', 7),
  ...dizer('depois a legendar tudo sozinho', 10),
];

let fala: string;
/**
 * A film without an audio track. Cutting its pauses ends in an error, which one of the tests below
 * asks for.
 */
let mudo: string;
/** Nobody has heard it yet. */
let nova: string;
/** A song with words. */
let cancao: string;
/**
 * A one-second tone whose stored transcript is empty: it counts as heard, with no words in it.
 */
let sino: string;

// The files are made once and shared by all tests here. Except for the film nobody has heard and
// the mute one, their transcripts are laid down beforehand, so captions come out the same without
// a speech model.
before(async () => {
  cancao = await nosVideos(midia('canção.wav', ['-f', 'lavfi', '-i', 'sine=d=25,volume=14dB']), 'canção.wav');
  await deixarOuvido(cancao, dizer('lá vem o sol e lá vai o mar e o rio também', 1, 2));
  sino = await nosVideos(midia('sino.wav', ['-f', 'lavfi', '-i', 'sine=d=1']), 'sino.wav');
  await deixarOuvido(sino, []);
  // Fifteen seconds with four spoken stretches; the gaps between them and the 2.5 s at the end are
  // the pauses that the tests expect to go.
  const ouvido = await somDeFala(15, [0.5, 2], [3.4, 4.9], [7, 9], [10, 12.5]);
  const imagem = await video({
    segundos: 15,
    largura: 160,
    altura: 90,
    fps: 10,
    tom: 0,
    imagem: 'color=c=teal',
  });
  // The picture stream is copied as it is, and the spoken sound is put beside it in the same file.
  fala = await nosVideos(midia('fala.mp4', ['-i', imagem, '-i', ouvido, '-c:v', 'copy']), 'fala.mp4');
  mudo = await nosVideos(video({ tom: 0 }), 'mudo.mp4');
  nova = await nosVideos(video({ segundos: 2 }), 'nova.mp4');
  await deixarOuvido(fala, PALAVRAS);
});

/**
 * What evaluate returns is a serialised copy. Changing it has no effect on the page, and it goes
 * stale with the next step, so the tests ask for it anew after every action they check.
 */
function projetoDe(pagina: Page): Promise<Projeto> {
  return pagina.evaluate(() => window.APP.projeto);
}

test('pauses go, each file is heard once, and its words stand on every clip that plays them', async (t) => {
  const pagina = await abrirPagina(t);
  // The path in each request for a transcript, in the order they leave the page. The list is never
  // emptied, so later checks skip what came before.
  const ouvidos: string[] = [];
  pagina.on('request', (pedido) => {
    if (pedido.url().endsWith('/api/transcricao')) ouvidos.push(pedido.postDataJSON().caminho);
  });
  // Neither has anything to hear, which is no reason to give up.
  const retrato = { caminho: await nosVideos(foto(), 'foto.png'), inicio: 15 };
  // Lies from 30 to 31 on the third track. It is the last thing in the film, and so shows how far
  // all earlier cuts move what follows.
  const paisagem = { caminho: mudo, inicio: 30, saida: 1, _canais: 0 };
  await porProjeto(pagina, {
    trilhas: [
      { id: 'v', clipes: [{ caminho: fala, saida: 15 }, retrato] },
      { id: 'w', clipes: [{ caminho: fala, inicio: 20, entrada: 3, saida: 5.5 }] },
      { id: 'x', clipes: [paisagem] },
    ],
  });
  // Over the last picture, which would otherwise be left behind the shorter film.
  const agulha = () => pagina.evaluate(() => window.QTL.cursor());
  // 0.9 s into the last clip. That clip moves from 30 to 22.3, so the needle has to end at 22.3 +
  // 0.9 = 23.2 to stay over the same picture.
  await pagina.evaluate(() => window.QTL.cursor(30.9));
  await pagina.evaluate(() => window.SIMPLES.passoPausas());
  assert.equal(arredondar(await agulha(), 1), 23.2);
  await pagina.evaluate(() => window.desfazer());
  // Undo gives back the needle's place, not just the clips.
  assert.equal(await agulha(), 30.9);
  await pagina.evaluate(() => window.refazer());
  assert.deepEqual(await passos(pagina), ['tirar pausas']);
  // The 15 s talk is left as four pieces that end at 8.2, which takes 6.8 s out: the photo goes
  // from 15 to 8.2 and the second track's clip from 20 to 13.2. That clip loses about 0.9 s of its
  // own, so the last one goes from 30 to 22.3.
  assert.deepEqual(
    (await projetoDe(pagina)).trilhas.map(({ clipes }) => clipes.map(({ inicio }) => arredondar(inicio, 1))),
    [[0, 1.7, 3.3, 5.5, 8.2], [13.2], [22.3]],
  );

  // All 15 words of the talk on the first track, plus "hoje eu ensino" once more for the second
  // track's clip, which plays 3 to 5.5 of the same file.
  assert.equal(await pagina.evaluate(() => window.SIMPLES.passoLegenda()), 18);
  // Two tracks play the talk, yet one request is enough, and neither the photo nor the mute film
  // causes one.
  assert.deepEqual(ouvidos, [fala]);
  const cartelas = async () => (await projetoDe(pagina)).trilhas.flatMap(({ textos }) => textos);
  const palavras = (await cartelas()).map(({ texto, inicio }) => `${texto} ${arredondar(inicio, 1)}`);
  assert.deepEqual(palavras.slice(0, 4), ['BOM 0.1', 'DIA 0.6', 'GENTE 1.1', 'HOJE 1.8']);
  // The first track's captions end with "SOZINHO"; the three after it belong to the second track
  // and count from where its clip now starts, at 13.2.
  assert.deepEqual(palavras.slice(-4), ['SOZINHO 7.6', 'HOJE 13.2', 'EU 14', 'ENSINO 14.2']);
  await pagina.evaluate(() => window.SIMPLES.passoLegenda());
  // A second run lays its 18 captions beside the 18 that are there.
  assert.equal((await cartelas()).length, 36);

  // The others may tell the language of one that was only guessed.
  const chutada = await nosVideos(somDeFala(16, [0, 6]), 'chutada.wav');
  // The low last value marks the language of this transcript as uncertain.
  await deixarOuvido(chutada, dizer('salve omnes quid agitis hodie', 0, 1.2), 0.3);
  await porProjeto(pagina, {
    trilhas: [
      { clipes: [{ caminho: fala, saida: 15 }] },
      { tipo: 'audio', clipes: [{ caminho: chutada, saida: 16 }] },
    ],
  });
  await pagina.evaluate(() => window.SIMPLES.passoLegenda());
  // The first two entries are the talk, asked for by the two runs above. In this run the uncertain
  // file is asked for, then the talk, then the uncertain one again, now that the talk's language
  // is known.
  assert.deepEqual(ouvidos.slice(2), [chutada, fala, chutada]);

  // Under a transition "longas" is still heard when "depois" begins.
  const clipes = [
    { caminho: fala, entrada: 7, saida: 9 },
    { caminho: fala, inicio: 1.7, entrada: 10, saida: 12 },
  ];
  // The first clip fills 0 to 2 and the second starts at 1.7, so both sound for 0.3 s.
  await porProjeto(pagina, { trilhas: [{ clipes }] });
  await pagina.evaluate(() => window.SIMPLES.passoLegenda());
  // Entries 3 and 4 are the last word of the first clip and the first of the second. "LONGAS" is
  // cut off at 1.7, where "DEPOIS" begins, so two captions never stand on screen together here.
  assert.deepEqual(
    (await cartelas()).slice(3, 5).map(({ texto, inicio, fim }) => `${texto} ${inicio}-${fim}`),
    ['LONGAS 1.5-1.7', 'DEPOIS 1.7-2.56'],
  );

  // A film that was opened again gets no captions of another look.
  const oi = { ...TEXTO_PADRAO, texto: 'OI', fim: 0.3, _ouvidaEm: fala };
  // The colour and the offset come after the model's own values and replace them, which gives this
  // caption a look that no plain model would produce.
  const legenda = { ...comModelo(oi, 'destaque'), cor: '#F2C94C', deslocaY: 0.2 };
  await porProjeto(pagina, { trilhas: [{ clipes }, { tipo: 'texto', textos: [legenda] }] });
  await pagina.evaluate(() => window.SIMPLES.passoLegenda());
  const visuais = (await cartelas()).map(({ animacao, cor, deslocaY }) => `${animacao} ${cor} ${deslocaY}`);
  // A set with a single entry means that the new captions took over animation, colour and offset
  // from the one that was already there.
  assert.deepEqual([...new Set(visuais)], ['destaque #F2C94C 0.2']);
});

test('a transition between two takes lies over no word once their pauses go, also where their waveforms are not here yet', async (t) => {
  const pagina = await abrirPagina(t);
  // The same talk under a second name, so both takes have speech at the same source times and can
  // still be told apart by path.
  const outra = await nosVideos(fala, 'outra.mp4');
  // The films of that folder are offered to other tests.
  t.after(() => rmSync(outra));
  const pedidas = new Set<string | null>();
  // Answers every waveform request with an empty body, so the page has no waveform to work with
  // when the takes are laid.
  await pagina.route('**/api/envelope*', (rota) => {
    pedidas.add(new URL(rota.request().url()).searchParams.get('f'));
    return rota.fulfill({ body: '' });
  });
  // Both takes play the whole 15 s. The second starts at 14.6, which makes the 0.4 s overlap that
  // the fade needs.
  const tomada = { saida: 15, _duracaoArquivo: 15 };
  await porProjeto(pagina, {
    trilhas: [
      {
        clipes: [
          { ...tomada, caminho: fala, transicao: 'fade', transicaoDuracao: 0.4 },
          { ...tomada, caminho: outra, inicio: 14.6 },
        ],
      },
    ],
  });
  // The route may go once both requests were caught. Removed earlier, it would let a real waveform
  // through and the case would no longer be tested.
  await esperar('both waveforms are asked for', () => pedidas.size === 2);
  await pagina.unroute('**/api/envelope*');
  await pagina.evaluate(() => window.SIMPLES.passoPausas());
  const { clipes } = (await projetoDe(pagina)).trilhas[0]!;
  // After the cut each take consists of several pieces; the transition lies between the last piece
  // of the first and the first piece of the second.
  const a = clipes.findLast(({ caminho }) => caminho === fala)!;
  const b = clipes.find(({ caminho }) => caminho === outra)!;
  // Source times turned into film times: the start of the clip, plus the source time, minus where
  // the clip enters the source. 12.5 is where the talk's last sentence ends, 0.5 where its first
  // begins.
  const [acaba, comeca] = [a.inicio + 12.5 - a.entrada, b.inicio + 0.5 - b.entrada];
  assert.ok(comeca >= acaba, `the next take speaks ${acaba - comeca} s too early`);
  // The end of the first piece minus the start of the second is the overlap. Without this check, a
  // cut that simply dropped the 0.4 s transition would pass, too.
  assert.ok(a.inicio + a.saida! - a.entrada - b.inicio > 0.3, 'no transition is left');
});

test('the music is laid once under the film, and a pressed network wins over the destination', async (t) => {
  const pagina = await abrirPagina(t);
  await porProjeto(pagina, { destino: 'youtube', trilhas: [{ clipes: [{ caminho: fala, saida: 4 }] }] });
  // The wait for the file chooser has to begin together with the call that opens it, or its event
  // could be missed. Returning doesn't mean that the music is laid; the callers wait for that
  // themselves.
  const escolher = async (arquivo: string): Promise<void> => {
    const [seletor] = await Promise.all([
      pagina.waitForEvent('filechooser'),
      pagina.evaluate(() =>
        window.SIMPLES.escolherMusica((musica) => window.SIMPLES.aplicarVolumeEMusica({ musica })),
      ),
    ]);
    await seletor.setFiles(arquivo);
  };
  const sons = () =>
    pagina.evaluate(() =>
      window.APP.projeto.trilhas
        .filter(({ tipo }) => tipo === 'audio')
        .flatMap(({ clipes }) => clipes.map((c) => [Boolean(c._simplesMusica), c.inicio, c.saida, c.volume])),
    );
  // A file with a picture is refused as music, and the notice names it.
  await escolher(fala);
  await esperarTexto(pagina, '#aviso', '"fala.mp4" tem imagem');
  // Hides the song of the whole file inside this test: this one is 10 s long, longer than the 4 s
  // film, so it has to be cut.
  const cancao = await midia('música.wav', ['-f', 'lavfi', '-i', 'sine=d=10']);
  await escolher(cancao);
  await pagina.waitForFunction(() => window.SIMPLES.musicaDoFilme());
  // Marked as the film's music, from the start, cut to the 4 s of the picture, at a quarter of the
  // volume.
  assert.deepEqual(await sons(), [[true, 0, 4, 0.25]]);

  // The person lays the same song into the edit, which now ends with it, and raises the music.
  await pagina.evaluate(() => {
    // This copy has no mark, so it counts as the person's own clip. It runs from 1 to 11, far
    // beyond the picture.
    window.adicionarNaTimeline(window.SIMPLES.musicaDoFilme()!.caminho, null, 1);
    window.mudar('volume', () =>
      Object.assign(window.SIMPLES.musicaDoFilme()!, { inicio: 0.5, volume: 0.6 }),
    );
    // Called without any choice, this must keep what the person set and fit just the length.
    window.SIMPLES.aplicarVolumeEMusica();
  });
  const saida = () =>
    pagina.evaluate(() => [window.APP.projeto.destino, window.APP.projeto.audio.normalizar]);
  // The music starts at 0.5 and plays 3.5 s, to 4, the end of the picture and not the 11 s of the
  // whole edit. The volume of 0.6 stays, and the copy laid by hand is left as it was.
  assert.deepEqual(await sons(), [
    [true, 0.5, 3.5, 0.6],
    [false, 1, 10, 1],
  ]);
  assert.deepEqual(await saida(), ['youtube', -14]);

  // The chosen loudness clears the destination and sets -16. A music of null takes away the marked
  // clip, while the same song laid by hand remains.
  await pagina.evaluate(() => window.SIMPLES.aplicarVolumeEMusica({ rede: 'maxima', musica: null }));
  assert.deepEqual([await saida(), await sons()], [[null, -16], [[false, 1, 10, 1]]]);
  await pagina.evaluate(() => window.desfazer());
  assert.deepEqual(await saida(), ['youtube', -14]);

  const filme = { clipes: [{ caminho: fala, saida: 4 }] };
  // A sentence that runs on behind the last picture doesn't make the music longer.
  const frase = { caminho: fala, inicio: 2, saida: 3 };
  // The sentence sounds from 2 to 5 and the picture ends at 4. The music must stop at 4.
  await porProjeto(pagina, { trilhas: [filme, { tipo: 'audio', clipes: [frase] }] });
  await escolher(cancao);
  await pagina.waitForFunction(() => window.SIMPLES.musicaDoFilme());
  assert.deepEqual(await sons(), [
    [false, 2, 3, 1],
    [true, 0, 4, 0.25],
  ]);
});

test('the music gives way to whoever speaks, on a track of its own', async (t) => {
  const pagina = await abrirPagina(t, { endereco: 'modo=simples' });
  const alta = await midia('alta.wav', ['-f', 'lavfi', '-i', 'sine=d=10,volume=14dB']);
  const passaro = await nosVideos(midia('pássaro.wav', ['-f', 'lavfi', '-i', 'sine=d=9']), 'pássaro.wav');
  // Gives ducking, the track it listens to, the number of clips on each track and the volume of
  // the marked music, which is undefined when there is none. It serves to compare the film before
  // and after.
  const som = async () => {
    const { audio, trilhas } = await projetoDe(pagina);
    const volume = trilhas.flatMap(({ clipes }) => clipes).find((um) => um._simplesMusica)?.volume;
    return [audio.ducking, audio.duckingTrilha, trilhas.map(({ clipes }) => clipes.length), volume];
  };
  // The voice is a separated sound: "Dividir" would leave it whole if the music lay beside it.
  const separado = { caminho: fala, saida: 4, grupo: 'g', volume: 0.1 };
  await porProjeto(pagina, {
    trilhas: [
      { id: 'v', clipes: [{ ...separado, mudo: true }] },
      { id: 'p', tipo: 'audio', clipes: [{ caminho: passaro, saida: 9 }] },
      { id: 'a', tipo: 'audio', clipes: [separado] },
    ],
  });
  const antes = await som();
  await pagina.evaluate(() => window.QIMERSIVO.abrirFolha('musica'));
  const [seletor] = await Promise.all([
    pagina.waitForEvent('filechooser'),
    pagina.click('#im-folha-corpo .grande'),
  ]);
  await seletor.setFiles(alta);
  await esperarTexto(pagina, '#im-folha', 'abaixa sozinha quando você fala');
  const [ducking, voz, clipes, volume] = await som();
  // Ducking listens to the voice on "a", not to the tone on "p", and the music comes on a fourth
  // track instead of joining either of them.
  assert.deepEqual([ducking, voz, clipes], [true, 'a', [1, 1, 1, 1]]);
  // This song was made 14 dB louder than the plain tones, so it gets less than the 0.25 those are
  // given.
  assert.ok(Number(volume) < 0.25, `${volume}`);
  assert.deepEqual(await passos(pagina), ['volume e música']);

  await pagina.click('#im-folha-corpo button:has-text("Tirar a música")');
  // The emptied track stays in the project with no clips, and ducking goes off together with the
  // music it was for.
  assert.deepEqual(await som(), [false, '', [1, 1, 1, 0], undefined]);
  // Two undos, one for taking the music away and one for laying it. Both steps have to restore the
  // ducking as well as the clips.
  await pagina.evaluate(() => [window.desfazer(), window.desfazer()]);
  assert.deepEqual(await som(), antes);
});

test('"Fazer tudo" takes a song that was dropped beside the shots for the music of the film', async (t) => {
  const pagina = await abrirPagina(t, { endereco: 'modo=simples' });
  // The bell and the song lie one after the other on the same track, so the recipe has to tell
  // which of the two is music.
  await porProjeto(pagina, {
    trilhas: [
      { id: 'v', clipes: [{ caminho: fala, saida: 15 }] },
      {
        id: 'a',
        tipo: 'audio',
        clipes: [
          { caminho: sino, saida: 1 },
          { caminho: cancao, inicio: 1, saida: 25 },
        ],
      },
    ],
  });
  const antes = await projetoDe(pagina);
  await pagina.evaluate(() => window.SIMPLES.passoTudo());
  const { audio, trilhas } = await projetoDe(pagina);
  // It is the film's own sound on "v" that the music gives way to.
  assert.deepEqual([audio.ducking, audio.duckingTrilha], [true, 'v']);
  // On a track of its own: ducking lowers whole tracks.
  const musica = trilhas.find(({ clipes }) => clipes.length === 1 && clipes[0]!.caminho === cancao)
    ?.clipes[0];
  assert.ok(musica && musica.volume < 0.25, `${musica?.volume}`);
  const filme = trilhas[0]!.clipes.at(-1)!;
  // Music and picture end together. The picture's end subtracts its entry point, because after the
  // pauses are cut its last piece starts late in the source.
  assert.equal(
    arredondar(musica.inicio + musica.saida!, 2),
    arredondar(filme.inicio + filme.saida! - filme.entrada, 2),
  );
  assert.equal(musica.fadeAudioSaida, 1.5);
  const legendas = trilhas.flatMap(({ textos }) => textos).map(({ texto }) => texto);
  // The captions open with the talk's words; the song has words of its own and starts at 1, so
  // they could have got in between.
  assert.match(legendas.join(' '), /^BOM DIA GENTE HOJE EU ENSINO/);
  await pagina.evaluate(() => window.QIMERSIVO.abrirFolha('musica'));
  await esperarTexto(pagina, '#im-folha', 'canção.wav');

  // Dropped now, another one takes its place and gives way as it did, also in a film that is exported at once.
  await pagina.route('**/api/render', (rota) => rota.fulfill({ json: { erro: 'agora não' } }));
  const outra = await midia('outra.wav', ['-f', 'lavfi', '-i', 'sine=300:d=25,volume=14dB']);
  await deixarOuvido(outra, []);
  await importar(pagina, outra);
  // Waits only until the clip is in the project and then exports at once, leaving no time for a
  // later adjustment to hide a wrong volume.
  await pagina.waitForFunction(() =>
    window.APP.projeto.trilhas.some(({ clipes }) => clipes.some(({ caminho }) => /outra/.test(caminho))),
  );
  const [pedido] = await Promise.all([
    pagina.waitForRequest('**/api/render'),
    pagina.evaluate(() => window.exportar()),
  ]);
  // Read from the request and not from the page: what counts is the film that would be rendered.
  const exportado: Projeto = pedido.postDataJSON().projeto;
  const sons = exportado.trilhas.flatMap(({ tipo, clipes }) => (tipo === 'audio' ? clipes : []));
  await esperarTexto(pagina, '#im-folha', 'outra');
  // Two sounds are left: the bell, unmarked and at its old volume, and the new song, marked and
  // quiet. The former song is gone.
  assert.deepEqual(
    sons.map(({ _simplesMusica, volume }) => [Boolean(_simplesMusica), volume < 0.25]),
    [
      [false, false],
      [true, true],
    ],
  );
  // One undo for the import with all it replaced and one for the whole recipe. The export adds no
  // step of its own.
  await pagina.evaluate(() => [window.desfazer(), window.desfazer()]);
  assert.deepEqual(await projetoDe(pagina), antes);

  // A short one gives way, too, until somebody turns it up again.
  const curta = await nosVideos(midia('curta.wav', ['-f', 'lavfi', '-i', 'sine=d=12']), 'curta.wav');
  await deixarOuvido(curta, []);
  await porProjeto(pagina, {
    trilhas: [
      { id: 'v', clipes: [{ caminho: fala, saida: 15 }] },
      { id: 'a', tipo: 'audio', clipes: [{ caminho: curta, saida: 12 }] },
    ],
  });
  // Follows the clip by its place, so this also requires that the song stays on the second track.
  const volume = async () => (await projetoDe(pagina)).trilhas[1]!.clipes[0]!.volume;
  await pagina.evaluate(() => window.SIMPLES.passoTudo());
  assert.equal(await volume(), 0.25);
  // Set directly on the project, without a step to undo, as a volume that differs from the one the
  // recipe gave.
  await pagina.evaluate(() => Object.assign(window.APP.projeto.trilhas[1]!.clipes[0]!, { volume: 1 }));
  await pagina.evaluate(() => window.SIMPLES.passoTudo());
  // The second run recognises that the volume is no longer its own 0.25 and leaves the choice
  // alone.
  assert.equal(await volume(), 1);
});

test('"Música" names a song that was laid by hand, however quiet, and a new one takes the place of what is known to be one', async (t) => {
  const pagina = await abrirPagina(t, { endereco: 'modo=simples' });
  // Nobody has heard either of them, nor can: there is no speech model.
  const trazida = await nosVideos(midia('trazida.wav', ['-f', 'lavfi', '-i', 'sine=d=25']), 'trazida.wav');
  // Six sentences of 2 s with 2 s between them: 1 to 3, 5 to 7 and so on up to 21 to 23. This
  // rhythm is what sets the narration apart from an even tone.
  const frases = Array.from({ length: 6 }, (_, i): [number, number] => [4 * i + 1, 4 * i + 3]);
  const narracao = await nosVideos(somDeFala(25, ...frases), 'narração.wav');
  const outra = await nosVideos(midia('outra.wav', ['-f', 'lavfi', '-i', 'sine=300:d=25']), 'outra.wav');
  // Nothing here is marked as music. The narration and the song are equally long, and the song is
  // quiet twice over: 0.5 on the clip and 0.5 on the track.
  await porProjeto(pagina, {
    trilhas: [
      { clipes: [{ caminho: fala, saida: 15 }] },
      { tipo: 'audio', clipes: [{ caminho: narracao, saida: 25 }] },
      { tipo: 'audio', volume: 0.5, clipes: [{ caminho: trazida, saida: 25, volume: 0.5 }] },
    ],
  });
  // For each track below the picture, its volume followed by the paths of its clips. An emptied
  // track shows as its volume alone.
  const sons = async () =>
    (await projetoDe(pagina)).trilhas
      .slice(1)
      .map(({ volume, clipes }) => [volume, ...clipes.map((um) => um.caminho)]);
  const antes = await sons();
  await pagina.evaluate(() => window.QIMERSIVO.abrirFolha('musica'));
  await esperarTexto(pagina, '#im-folha', 'trazida.wav');
  await pagina.click('#im-folha-corpo button:has-text("Tirar a música")');
  // The button takes the song and not the narration; the track stays with its volume of 0.5.
  assert.deepEqual(await sons(), [[1, narracao], [0.5]]);
  await pagina.evaluate(() => window.desfazer());
  const por = () => pagina.evaluate((caminho) => window.SIMPLES.passoMusica(caminho), outra);
  await por();
  // Without a transcript the old song might be speech, so it is kept and the new one goes on
  // another track.
  assert.deepEqual(await sons(), [
    [1, narracao],
    [0.5, trazida],
    [1, outra],
  ]);
  await pagina.evaluate(() => window.desfazer());
  // An empty transcript settles that nobody speaks in it. The same call as before now replaces the
  // old song instead of joining it.
  await deixarOuvido(trazida, []);
  await por();
  assert.deepEqual(await sons(), [[1, narracao], [0.5], [1, outra]]);

  // So does one that is dropped after it.
  const solta = await midia('solta.wav', ['-f', 'lavfi', '-i', 'sine=200:d=25']);
  await deixarOuvido(solta, []);
  await importar(pagina, solta);
  await pagina.waitForFunction(() => window.SIMPLES.musicaDoFilme()?.caminho.includes('solta'));
  // Of all the paths two are left, the narration and the song dropped last, so the one laid just
  // before it was replaced.
  assert.equal((await sons()).flat().filter((um) => typeof um === 'string').length, 2);
  await pagina.evaluate(() => [window.desfazer(), window.desfazer(), window.desfazer()]);
  assert.deepEqual(await sons(), antes);
});

test('in a song nobody speaks: photos that are shown to it get no captions', async (t) => {
  const flor = await nosVideos(foto(), 'flor.png');
  const pagina = await abrirPagina(t, { endereco: 'modo=simples' });
  await porProjeto(pagina, {
    trilhas: [
      { id: 'v', clipes: [{ caminho: flor, congelar: 10 }] },
      { id: 'a', tipo: 'audio', clipes: [{ caminho: cancao, saida: 25 }] },
    ],
  });
  // The number of captions and the volume of each clip, the two things the recipe would change if
  // it took the song for speech.
  const oQueSoa = async () => {
    const { trilhas } = await projetoDe(pagina);
    const clipes = trilhas.flatMap((trilha) => trilha.clipes);
    return [trilhas.flatMap(({ textos }) => textos).length, clipes.map(({ volume }) => volume)];
  };
  await pagina.evaluate(() => window.SIMPLES.passoTudo());
  // No captions, and the song stays at full volume, since there is no voice for it to give way to.
  assert.deepEqual(await oQueSoa(), [0, [1, 1]]);
  // Asked for captions outright, the same film gets all 13 words of the song. It is the whole
  // recipe that leaves them out, not the caption step.
  assert.equal(await pagina.evaluate(() => window.SIMPLES.passoLegenda()), 13);
});

test('a song gives way to sentences that lie on its own track, and its words are no captions beside theirs', async (t) => {
  const flor = await nosVideos(foto(), 'flor.png');
  const pagina = await abrirPagina(t, {
    endereco: 'modo=simples',
    // A photo has no sound to measure.
    errosEsperados: /api\/cortes/,
  });
  const legendas = async () =>
    (await projetoDe(pagina)).trilhas
      .flatMap(({ textos }) => textos)
      .map(({ texto }) => texto)
      .join(' ');
  // The song as an earlier run would leave it: marked, cut to the film, and with a note of the
  // volume it was given.
  const daReceita = { _simplesMusica: true, saida: 12.5, volume: 0.25, _posta: { volume: 0.25, voz: '' } };
  // Once as a song somebody dropped there and once as music the recipe had laid; both have to end
  // the same way.
  for (const comoEsta of [{}, daReceita]) {
    const canta = { caminho: cancao, saida: 25, fadeAudioSaida: 4, ...comoEsta };
    const fotos = { id: 'v', clipes: [{ caminho: flor, congelar: 12.5 }] };
    // Song and talk start together on one track. Ducking lowers whole tracks, so the song has to
    // leave this one or the talk would be lowered with it.
    const sons = { id: 'a', tipo: 'audio', clipes: [canta, { caminho: fala, saida: 12.5 }] };
    await porProjeto(pagina, { trilhas: [fotos, sons] });
    await pagina.evaluate(() => window.SIMPLES.passoTudo());
    const { audio, trilhas } = await projetoDe(pagina);
    assert.equal(audio.duckingTrilha, 'a');
    const ondeSoa = trilhas.filter(({ clipes }) => clipes.some(({ caminho }) => caminho === cancao));
    const [musica, ...outros] = ondeSoa.flatMap(({ clipes }) => clipes);
    // The song exists once, from 0 to 12.5, the end of the photo. Its own 4 s fade is kept and not
    // replaced by the 1.5 s that a song without one gets.
    assert.deepEqual([outros, musica?.inicio, musica?.saida, musica?.fadeAudioSaida], [[], 0, 12.5, 4]);
    assert.ok(musica!.volume < 0.25, `${musica!.volume}`);
  }
  // Turned down by hand, and in a film that is only captioned.
  await porProjeto(pagina, {
    trilhas: [
      { id: 'v', clipes: [{ caminho: flor, congelar: 12.5 }] },
      {
        id: 'a',
        tipo: 'audio',
        clipes: [
          { caminho: cancao, saida: 25, volume: 0.9 },
          { caminho: fala, saida: 12.5 },
        ],
      },
    ],
  });
  // Just the caption step this time, on a song that is close to full volume and hasn't been moved
  // off the track.
  await pagina.evaluate(() => window.SIMPLES.passoLegenda());
  // Exactly the 15 words of the talk in their order, so not a single word of the song slipped in.
  assert.equal(await legendas(), PALAVRAS.map(({ texto }) => texto.toUpperCase()).join(' '));
});

test('a reopened film keeps its music and its loudness, and none of the film before', async (t) => {
  const pagina = await abrirPagina(t, { endereco: 'modo=simples' });
  const musica = await nosVideos(midia('longa.wav', ['-f', 'lavfi', '-i', 'sine=d=20']), 'longa.wav');
  const filme = { clipes: [{ caminho: fala, saida: 4 }] };
  const comMusica = {
    tipo: 'audio',
    clipes: [{ caminho: musica, saida: 4, volume: 0.6, _simplesMusica: true }],
  };
  const som = () =>
    pagina.evaluate(() => [window.APP.projeto.audio.normalizar, window.SIMPLES.musicaDoFilme()?.volume]);

  // Loudness and music volume both differ from what a fresh film gets, -14 and 0.25, so falling
  // back to those would show.
  await porProjeto(pagina, { audio: { normalizar: -16 }, trilhas: [filme, comMusica] });
  await pagina.evaluate(() => window.SIMPLES.aplicarVolumeEMusica());
  assert.deepEqual(await som(), [-16, 0.6]);
  await pagina.evaluate(() => window.QIMERSIVO.abrirFolha('volume'));
  await pagina.click('#im-folha [data-id=tiktok]');
  assert.deepEqual(await som(), [-13, 0.6]);
  await pagina.evaluate(() => window.QIMERSIVO.abrirFolha('musica'));
  // The sheet has to know the music from the project itself, as nobody chose a file in this
  // session.
  assert.match((await pagina.textContent('#im-folha-corpo')) ?? '', /longa\.wav/);

  // Another film in the same project is played under the music that was chosen, to its own end.
  await pagina.evaluate(
    (caminho) => window.SIMPLES.escolherCaminho({ tipo: 'video', nome: 'fala.mp4', caminho, sondando: true }),
    fala,
  );
  // The music grows from 4 to 15 with the new film, while its volume and the loudness chosen above
  // stay.
  const fins = (await projetoDe(pagina)).trilhas.map(({ clipes }) => clipes.map(({ saida }) => saida));
  assert.deepEqual(
    [await som(), fins],
    [
      [-13, 0.6],
      [[15], [15]],
    ],
  );

  await porProjeto(pagina, { trilhas: [filme] });
  await pagina.evaluate(() => window.SIMPLES.aplicarVolumeEMusica());
  // The next project has neither value, so it must get the usual loudness and no music carried
  // over from the one before.
  assert.deepEqual(await som(), [-14, undefined]);
});

test('a speed and a pause cut keep picture, separated sound, captions and music together', async (t) => {
  const pagina = await abrirPagina(t, { endereco: 'modo=simples' });
  const clipe = { caminho: fala, _duracaoArquivo: 15, _canais: 1 };
  const legenda = (texto: string, inicio: number) => ({ texto, inicio, fim: inicio + 1, _ouvidaEm: fala });
  const musica = await nosVideos(midia('longa.wav', ['-f', 'lavfi', '-i', 'sine=d=20']), 'longa.wav');
  // Each picture shares a group with its separated sound and the captions are tied to the file, so
  // one change of speed has to move four tracks alike.
  await porProjeto(pagina, {
    trilhas: [
      {
        id: 'v',
        clipes: [
          { ...clipe, saida: 6, mudo: true, grupo: 'g1' },
          { ...clipe, inicio: 6, entrada: 6, saida: 15, mudo: true, grupo: 'g2' },
        ],
      },
      {
        id: 'a',
        tipo: 'audio',
        clipes: [
          { ...clipe, saida: 6, grupo: 'g1' },
          { ...clipe, inicio: 6, entrada: 6, saida: 15, grupo: 'g2' },
        ],
      },
      {
        id: 'm',
        tipo: 'audio',
        clipes: [{ caminho: musica, saida: 15, _duracaoArquivo: 20, _simplesMusica: true }],
      },
      { id: 't', tipo: 'texto', textos: [legenda('hoje', 3.4), legenda('a cortar', 7)] },
    ],
  });
  // One line per track with the start of each clip and then of each caption, in film time.
  const cena = async () =>
    (await projetoDe(pagina)).trilhas.map(({ clipes, textos }) =>
      [...clipes, ...textos].map(({ inicio }) => arredondar(inicio, 2)).join(' '),
    );
  await pagina.evaluate(() => {
    window.selecionar({ trilha: 'v', tipo: 'clipe', indice: 0 });
    window.QIMERSIVO.abrirFolha('velocidade');
  });
  await pagina.click('#im-folha [data-id="2"]');
  // At double speed the first 6 s take 3, so the second clip starts at 3 in picture and sound. The
  // caption at 3.4 lies inside the faster part and goes to 1.7; the one at 7 lies behind it and
  // moves 3 s back, to 4.
  assert.deepEqual(await cena(), ['0 3', '0 3', '0', '1.7 4']);
  const fimDaMusica = async () => (await projetoDe(pagina)).trilhas[2]!.clipes[0]!.saida;
  // The film is 3 s shorter, and so is the music. Back at normal speed it must grow again to 15,
  // not stay cut.
  assert.equal(await fimDaMusica(), 12);
  await pagina.click('#im-folha [data-id="1"]');
  assert.equal(await fimDaMusica(), 15);
  // Takes back the return to normal speed, so the pauses below are cut in a film with one faster
  // clip.
  await pagina.evaluate(() => window.desfazer());
  assert.deepEqual(await passos(pagina), ['velocidade']);

  await pagina.evaluate(() => window.QIMERSIVO.rodarAuto('pausas'));
  const fimDoFilme = await pagina.evaluate(() => {
    const ultimo = window.APP.projeto.trilhas[0]!.clipes.at(-1)!;
    return ultimo.inicio + window.QTL.duracaoClipe(ultimo);
  });
  // The film was 12 s long before this, so a result under 9 means that pauses went in the slower
  // part and the faster one together.
  assert.ok(fimDoFilme < 9, `${fimDoFilme}`);
  assert.equal(arredondar((await fimDaMusica())!, 1), arredondar(fimDoFilme, 1));
  assert.deepEqual(await passos(pagina), ['velocidade', 'tirar pausas']);
});

test('the music is one sound up to the end of the film, whoever changes its length, and one undo takes both back', async (t) => {
  const pagina = await abrirPagina(t);
  const longa = await nosVideos(midia('longa.wav', ['-f', 'lavfi', '-i', 'sine=d=20']), 'longa.wav');
  const tomada = { caminho: fala, _duracaoArquivo: 15 };
  await porProjeto(pagina, {
    trilhas: [
      {
        id: 'v',
        clipes: [
          { ...tomada, saida: 6 },
          { ...tomada, inicio: 6, entrada: 6, saida: 12 },
        ],
      },
      {
        id: 'm',
        tipo: 'audio',
        clipes: [
          { caminho: longa, saida: 12, fadeAudioSaida: 1.5, _duracaoArquivo: 20, _simplesMusica: true },
        ],
      },
    ],
  });
  // Height and scale of the tracks are fixed here because the drags below aim at fixed heights on
  // the screen.
  await pagina.evaluate(() => window.QTL.zoomVertical(0.7));
  await pagina.evaluate(() => window.QTL.escala(50));
  // Each clip of the music as start, entry, end and fade. The end is rounded to a tenth, since a
  // drag with the mouse doesn't land on exact values.
  const musica = () =>
    pagina.evaluate(() =>
      window.APP.projeto.trilhas[1]!.clipes.map(({ inicio, entrada, saida, fadeAudioSaida: fade }) =>
        [inicio, entrada, saida!.toFixed(1), fade].join(' '),
      ),
    );
  const escolher = (trilha: string) =>
    pagina.evaluate((id) => window.selecionar({ trilha: id, tipo: 'clipe', indice: 0 }), trilha);
  // The key acts on the selected clip at the needle, so both have to be set before it is pressed.
  const dividir = async (trilha: string): Promise<void> => {
    await escolher(trilha);
    await pagina.evaluate(() => window.QTL.cursor(2));
    await pagina.keyboard.press('s');
  };
  // Selected again after the split, so that Delete takes the first piece, from 0 to 2.
  const tirarOComeco = async (trilha: string): Promise<void> => {
    await dividir(trilha);
    await escolher(trilha);
    await pagina.keyboard.press('Delete');
  };
  // Screen heights of the film's track and of the music's; the drags pair them with times in
  // seconds.
  const [V, M] = [52, 120];
  // Name, action, the music expected afterwards and the number of steps the action leaves, 1
  // unless given. Where the film changes, the music follows its end; where the person shortens the
  // music itself, it stays short. Divided music keeps the fade on the last piece, and without its
  // first 2 s it starts at 2 and plays on to 14, which again fills 12 s.
  const casos: [string, () => Promise<unknown>, string[], passos?: number][] = [
    [
      '"Tirar trecho"',
      () =>
        pagina.evaluate(() => {
          window.QTRECHO.abrir();
          window.QTRECHO.alcas(2, 4);
          window.QTRECHO.tirar();
        }),
      ['0 0 10.0 1.5'],
    ],
    ['a split and Delete', () => tirarOComeco('v'), ['0 0 10.0 1.5'], 2],
    ['a trim', () => arrastar(pagina, [11.95, V], [8.95, V]), ['0 0 9.0 1.5']],
    ['a longer film', () => arrastar(pagina, [11.95, V], [13.95, V]), ['0 0 14.0 1.5']],
    ['a split of the music', () => dividir('m'), ['0 0 2.0 0', '2 2 12.0 1.5']],
    ['a split of the music and Delete of its start', () => tirarOComeco('m'), ['0 2 14.0 1.5'], 2],
    [
      'a bar that trims the film and the music',
      async () => {
        await pagina.evaluate(() =>
          window.rajada({ rotulo: 'aparar', espera: 5 }, () => {
            // Both change in one go: the film ends at 10 and the music at 7. As the music was set
            // on purpose, it must not be stretched to 10.
            const [filme, som] = window.APP.projeto.trilhas;
            filme!.clipes[1]!.saida = 10;
            som!.clipes[0]!.saida = 7;
          }),
        );
        // Such a run of changes becomes a step only after its short wait, and the check of the
        // steps would otherwise come too early.
        await pagina.waitForFunction(() => window.APP.desfazer.length);
      },
      ['0 0 7.0 1.5'],
    ],
    ['a later start of the music', () => arrastar(pagina, [4, M], [7, M]), ['3 0 9.0 1.5']],
    ['a trim of the music', () => arrastar(pagina, [11.95, M], [6.95, M]), ['0 0 7.0 1.5']],
    [
      'a speed',
      async () => {
        // The 6 s clip takes 3 s at double speed, which leaves a film of 9 s.
        await abrirAba(pagina, 'Clipe');
        await digitar(pagina, 'Velocidade', '2');
        await pagina.waitForFunction(() => window.APP.desfazer.length);
      },
      ['0 0 9.0 1.5'],
    ],
  ];
  for (const [caso, acao, esperada, quantos = 1] of casos) {
    await acao();
    assert.deepEqual(await musica(), esperada, caso);
    assert.equal((await passos(pagina)).length, quantos, caso);
    // Undoes exactly as many steps as the case made. The music has to be back at its full 12 s,
    // which also gives the next case the same start.
    await pagina.evaluate((n) => {
      while (n--) window.desfazer();
    }, quantos);
    assert.deepEqual(await musica(), ['0 0 12.0 1.5'], caso);
  }
});

test('music that was moved or divided ends with a film that gets shorter', async (t) => {
  const pagina = await abrirPagina(t);
  const musica = await nosVideos(midia('longa.wav', ['-f', 'lavfi', '-i', 'sine=d=20']), 'longa.wav');
  // The film shrinks from 6 s to 3. Music that lay from 4 to 6 moves to 1 and keeps its 2 s; on a
  // locked track it stays as it is; of two pieces the second falls away and the first is cut to 3
  // and takes over the fade.
  const casos: [pedacos: object[], depois: number[][], trancada?: boolean][] = [
    [[{ inicio: 4, saida: 2 }], [[1, 2, 0]]],
    [[{ saida: 6 }], [[0, 6, 0]], true],
    [[{ saida: 4 }, { inicio: 4, entrada: 4, saida: 6, fadeAudioSaida: 1.5 }], [[0, 3, 1.5]]],
  ];
  for (const [pedacos, depois, trancada = false] of casos) {
    const clipes = pedacos.map((pedaco) => ({ caminho: musica, _simplesMusica: true, ...pedaco }));
    await porProjeto(pagina, {
      trilhas: [{ clipes: [{ caminho: fala, saida: 6 }] }, { tipo: 'audio', trancada, clipes }],
    });
    // Read in the same call as the change, so the music must already fit when the change returns,
    // not some time later.
    const encurtado = await pagina.evaluate(() => {
      const [filme, som] = window.APP.projeto.trilhas;
      window.mudar('encurtar', () => Object.assign(filme!.clipes[0]!, { saida: 3 }));
      return som!.clipes.map(({ inicio, saida, fadeAudioSaida: fade }) => [inicio, saida, fade]);
    });
    assert.deepEqual(encurtado, depois);
  }
});

test('the preview is the first 12 s without an end card; an edit ends it, and another film takes its place at once', async (t) => {
  const pagina = await abrirPagina(t);
  const gerar = () =>
    pagina.evaluate(async () => {
      await window.SIMPLES.gerarPrevia();
      return window.SIMPLES.previa;
    });
  // Measures the finished file itself and gives its height and length as one text, such as
  // "1080,12.000000".
  const medir = async (previa: Awaited<ReturnType<typeof gerar>>): Promise<string> => {
    assert.ok(previa?.s === 'pronto', JSON.stringify(previa));
    return (
      await probe(previa.arquivo, { campos: 'stream=height,duration', faixas: 'v', como: 'valores' })
    ).trim();
  };
  await gerar();
  await esperarTexto(pagina, '#aviso', 'Escolha um vídeo primeiro');

  await pagina.evaluate(() => window.salvarConfig({ cartelaFinal: true }));
  const clipes = [{ caminho: fala, saida: 15 }];
  await porProjeto(pagina, { formato: '16:9', resolucao: '4k', destino: 'youtube', trilhas: [{ clipes }] });
  // 1080 lines although the project asks for 4k, and 12 s although the film has 15 and the end
  // card is switched on.
  assert.equal(await medir(await gerar()), '1080,12.000000');

  // What it doesn't show may change. It is gone with the first edit of what it does, also once that is undone.
  const depoisDe = (mudanca: object) =>
    pagina.evaluate((campos) => {
      window.mudar('editar', () => Object.assign(window.APP.projeto.trilhas[0]!.clipes[0]!, campos));
      return window.SIMPLES.previa?.s;
    }, mudanca);
  // An end at 14 instead of 15 changes nothing within the first 12 s, so the preview remains
  // valid.
  assert.equal(await depoisDe({ saida: 14 }), 'pronto');
  assert.equal(await depoisDe({ filtro: 'pb' }), undefined);
  await pagina.evaluate(() => window.desfazer());
  // The picture is again what the preview showed, but a preview that was given up doesn't come
  // back.
  assert.equal(await pagina.evaluate(() => window.SIMPLES.previa), null);
  const pedida = pagina.waitForResponse('**/api/render');
  const velha = gerar();
  // The edit has to come after the engine accepted the job. The run then ends with null instead of
  // offering a film of the old state.
  await pedida;
  assert.equal(await depoisDe({ filtro: 'pb' }), undefined);
  assert.equal(await velha, null);

  const aceita = pagina.waitForResponse('**/api/render');
  const largada = gerar();
  await aceita;
  // Catches the cancel request and holds it, which leaves the first job running while the next
  // preview is already being asked for.
  const cancelamento = new Promise<Route>((chegou) => {
    void pagina.route('**/api/cancelar', chegou, { times: 1 });
  });
  await pagina.evaluate(
    (caminho) => window.SIMPLES.escolherCaminho({ tipo: 'video', nome: 'mudo.mp4', caminho, sondando: true }),
    mudo,
  );
  // The engine hears late that the first one was given up, and the next one waits for its end.
  const nova = gerar();
  await pagina.waitForRequest('**/api/tarefa?*');
  // Released only after the page has asked about a job, so the new run really meets an engine that
  // is still busy.
  await (await esperar('the cancel', cancelamento)).continue();
  // The height and the single second belong to the other film, so the result isn't that of the job
  // given up.
  assert.equal(await medir(await nova), '1920,1.000000');
  await largada;
});

test('whatever ends a run says so, and an undo does not', async (t) => {
  const pagina = await abrirPagina(t, {
    errosEsperados: /404.*thumb-em|400.*\/api\/cortes|ERR_FAILED.*\/api\/tarefa/,
  });
  const por = (caminho: string) => porProjeto(pagina, { trilhas: [{ clipes: [{ caminho, saida: 15 }] }] });
  // Turns both endings into a text, so a failure can be compared like a success instead of ending
  // the test.
  const rodar = (passo: 'passoPausas' | 'passoLegenda'): Promise<string> =>
    pagina.evaluate(async (qual) => {
      const fim = Promise.resolve(window.SIMPLES[qual]());
      return fim.then(
        () => 'Pronto',
        (erro) => erro.message,
      );
    }, passo);

  await por(mudo);
  assert.match(
    await rodar('passoPausas'),
    /^este arquivo não tem faixa de áudio — o corte automático mede o SOM para achar as pausas: .*mudo\.mp4$/,
  );
  await por(nova);
  assert.match(await rodar('passoLegenda'), /^Para legendar, baixe a "Legenda rápida" em Configurações/);
  // Two runs have failed by now, and neither may leave a step that changes nothing.
  assert.deepEqual(await passos(pagina), []);
  const preciso = fingirModelo(join(pastaDeModelos(), 'ggml-small.bin'));
  fingirWhisper({ segmentos: [[[' oi', 500, 900]]] });
  // Transcribed in the test's own process with the prepared answer, before the page asks for the
  // captions of the same film.
  await transcrever(nova);
  assert.equal(await rodar('passoLegenda'), 'Pronto');
  assert.deepEqual(await passos(pagina), ['legenda automática']);
  rmSync(preciso);
  // Just one question about the job is lost, and the run must end with a message instead of
  // waiting on.
  await pagina.route('**/api/tarefa?*', (rota) => rota.abort(), { times: 1 });
  assert.equal(await rodar('passoLegenda'), 'o motor não respondeu');

  // While the engine measures, the person goes on.
  const durante = async (acao: () => Promise<unknown>): Promise<string> => {
    await por(fala);
    await pagina.evaluate(() =>
      window.mudar('mover', () => {
        window.APP.projeto.trilhas[0]!.clipes[0]!.inicio = 1;
      }),
    );
    await pagina.route(
      '**/api/cortes',
      async (rota) => {
        await acao();
        await rota.continue();
      },
      { times: 1 },
    );
    return rodar('passoPausas');
  };
  // The undo removes the move, and the measured cuts still go in, as the single step that is left.
  assert.equal(await durante(() => pagina.evaluate(() => window.desfazer())), 'Pronto');
  assert.deepEqual(await passos(pagina), ['tirar pausas']);
  // Cuts measured for one project must not land in another, so this run says so and adds no step.
  assert.equal(await durante(() => por(mudo)), 'outro projeto foi aberto — o resultado não entrou');
  assert.deepEqual(await passos(pagina), []);
});

test('only films are offered, and starting over leaves the saved project alone', async (t) => {
  const pagina = await abrirPagina(t);
  // A sound and a picture in the same folder, which the list of films must leave out.
  await Promise.all([nosVideos(som(), 'canção.wav'), nosVideos(foto(), 'figura.gif')]);
  await porProjeto(pagina, await comUmClipe('aula'));
  await pagina.evaluate(async () => {
    await window.salvarProjeto();
    window.SIMPLES.entrar();
  });
  await pagina.waitForFunction(() => window.SIMPLES.recentes?.length);
  // The file as it is saved now; the comparison further down shows whether starting over wrote to
  // it.
  const guardada = await readFile(arquivoDe('aula'), 'utf8');
  // Only an empty desk offers another film.
  await pagina.evaluate(() =>
    window.mudar('remover', () => {
      window.APP.projeto.trilhas[0]!.clipes = [];
    }),
  );
  await olhadas(pagina, 5);
  const oferecidos = await pagina.evaluate(async () => {
    const { recentes, escolherCaminho } = window.SIMPLES;
    await escolherCaminho(recentes![0]!);
    return recentes!.map(({ nome }) => nome);
  });
  // The whole list is compared, so a film left in the folder by another test would break this.
  assert.deepEqual(oferecidos, ['fala.mp4', 'filme.mp4', 'mudo.mp4', 'nova.mp4']);
  assert.deepEqual(await passos(pagina), ['remover', 'novo vídeo no Modo Simples', 'adicionar']);

  // The film gets the name of the one before.
  await pagina.evaluate(() => {
    window.APP.projeto.nome = 'aula';
    window.mudar('fps', () => {
      window.APP.projeto.fps = 24;
    });
  });
  await olhadas(pagina, 5);
  await pagina.evaluate(() => window.salvarProjeto());
  assert.equal(await readFile(arquivoDe('aula'), 'utf8'), guardada);

  // A new project has its name for the film that comes now, of which two presses bring one.
  const escolher = async (): Promise<void> => {
    const [seletor] = await Promise.all([
      pagina.waitForEvent('filechooser'),
      pagina.evaluate(() => window.SIMPLES.escolherDoComputador()),
    ]);
    await seletor.setFiles(await video());
  };
  await porProjeto(pagina, { nome: 'férias', trilhas: [{}] });
  // The second press comes while the first import is still held back. It gets the notice, and one
  // clip in the end shows that its file wasn't taken.
  await pagina.route('**/api/importar?*', async (rota) => {
    await escolher();
    await esperarTexto(pagina, '#aviso', 'Fazendo… um instante');
    await rota.continue();
  });
  await escolher();
  await esperarTexto(pagina, '#estado', 'importado');
  const { nome, formato, trilhas } = await projetoDe(pagina);
  // The new project keeps its name, as there was no earlier film it belonged to.
  assert.deepEqual([nome, formato, trilhas.map(({ clipes }) => clipes.length)], ['férias', '9:16', [1]]);

  // Sounds that came first wait for their pictures.
  const voz = { tipo: 'audio', clipes: [{ caminho: fala, saida: 4 }] };
  await porProjeto(pagina, { nome: 'vozes', trilhas: [{}, voz] });
  // The route would press a second time during the next import, too.
  await pagina.unroute('**/api/importar?*');
  await escolher();
  await pagina.waitForFunction(() => window.APP.projeto.trilhas[0]!.clipes.length);
  const comVoz = await projetoDe(pagina);
  // The voice stays, and the film goes to the empty first track beside it.
  assert.deepEqual([comVoz.nome, comVoz.trilhas.map(({ clipes }) => clipes.length)], ['vozes', [1, 1]]);

  // So does the title of a template, but not that of a film that was never saved.
  const titulos = [{ tipo: 'texto', textos: [{ ...TEXTO_PADRAO, texto: 'Minha série', fim: 3 }] }];
  const serie = await gravarDeFora('série', { modelo: true, trilhas: [{}, ...titulos] });
  const depoisDoFilme = async (): Promise<[nome: string, titulos: string[]]> => {
    await escolher();
    await pagina.waitForFunction(() => window.APP.projeto.trilhas[0]!.clipes.length);
    const { nome, trilhas } = await projetoDe(pagina);
    // Cuts the name at the first space, so anything that follows the first word is left out of the
    // comparison.
    return [nome.replace(/ .*/, ''), trilhas.flatMap(({ textos }) => textos).map(({ texto }) => texto)];
  };
  await pagina.evaluate((arquivo) => window.abrirProjeto(arquivo), serie);
  assert.deepEqual(await depoisDoFilme(), ['série', ['Minha série']]);
  await porProjeto(pagina, { nome: 'ontem', trilhas: [{}, ...titulos] });
  // The same title and an empty track as above, but not opened from a template: neither the name
  // nor the title goes over to the new film.
  assert.deepEqual(await depoisDoFilme(), ['', []]);
});

/** As by the button that chooses files. */
async function importar(pagina: Page, arquivo: string): Promise<void> {
  const [seletor] = await Promise.all([
    pagina.waitForEvent('filechooser'),
    pagina.evaluate(() => window.FUNCOES.find(({ id }) => id === 'importar')!.executar()),
  ]);
  // Returns as soon as the file is handed over, while the import may still be running. The callers
  // wait for the clip before they look at the project.
  await seletor.setFiles(arquivo);
}
