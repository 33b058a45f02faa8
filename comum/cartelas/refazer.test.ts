/*
 * Runs `refazerLegendas` over small films written as strings, and checks which old captions leave,
 * which stay and what the new ones write. The helpers turn such strings into captions and tracks
 * of one recording, `a.mp4`, whose heard words stand in `palavras`. Most cases then put the new
 * captions into the same track and run again, since a result must hold when it is read back as the
 * old state. Edits go through `escrever` or `apagarCartela`, which get the project along with the
 * caption, so the same project object has to serve all rounds of a case.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  type Cartela,
  type Clipe,
  normalizarClipe,
  normalizarTexto,
  TRILHA_PADRAO,
  type Trilha,
} from '../projeto.ts';
import type { OQueSoa } from '../voz-ou-cancao.ts';
import { emOutroInicio } from './ditas.ts';
import { encadear } from './encadear.ts';
import { anotarEscrita, apagarCartela } from './escritas.ts';
import { comModelo } from './modelos.ts';
import { refazerLegendas } from './refazer.ts';
import { corrigirPalavras } from './texto.ts';

/** "1 bom dia" says a word a second, from second 1 on; "2-4 bonito" says one word in two; "1/4 bom" was heard at second 4. */
function legenda(escrita: string): Cartela {
  const [quando = '', ...textos] = escrita.split(' ');
  // "0.7-1.7/1" stands from 0.7 to 1.7 on the timeline and was heard at second 1 of the file, so a
  // caption can be off its word.
  const [tempos = '', _ouvidaAos] = quando.split('/');
  // Without an end, the caption lasts one second per word: "3 oje eu ensino" ends at 6. With one,
  // the words share the time evenly, so "0-2 Boníssimo" is one word of two seconds.
  const [inicio = 0, fim = inicio + textos.length] = tempos.split('-').map(Number);
  const dura = (fim - inicio) / textos.length;
  // Times count from the caption's start, not from that of the film. A leading "+" marks a word as
  // `posta`, typed and not heard, and is taken off the text.
  const _ditas = textos.map((texto, i) => ({
    texto: texto.replace('+', ''),
    de: i * dura,
    ate: (i + 1) * dura,
    ...(texto.startsWith('+') && { posta: true }),
  }));
  const texto = _ditas.map((dita) => dita.texto).join(' ');
  // The condition tests the string, so "0/0" does keep second 0; tested as a number, it would be
  // dropped.
  const ouvida = { _ouvidaEm: 'a.mp4', ...(_ouvidaAos && { _ouvidaAos: Number(_ouvidaAos) }) };
  return normalizarTexto({ texto, inicio, fim, _ditas, ...ouvida });
}

/** "2 3-9" plays the seconds from 3 to 9 of the file at second 2. */
function trilhaCom(clipes: readonly string[], textos: Cartela[] = []): Trilha {
  const tocam = clipes.map((escrito) => {
    // Splits at the blank and at the hyphen alike: "2 3-9" gives start 2, entry 3 and exit 9, so
    // second 5 of the file plays at second 4 of the film.
    const [inicio, entrada, saida] = escrito.split(/[ -]/).map(Number);
    return normalizarClipe({ caminho: 'a.mp4', inicio, entrada, saida });
  });
  return { ...TRILHA_PADRAO, clipes: tocam, textos };
}

/**
 * The heard words in seconds of the file, with a pause from 6 to 7. "oje" differs from the "hoje"
 * of the old captions, so a "hoje" in a result can only come from what was written there.
 */
const palavras = ['0 bom dia gente', '3 oje eu ensino', '7 a cortar'].flatMap((escrita) => {
  const { inicio, _ditas } = legenda(escrita);
  // Adds the caption's start, since words of a file are timed from the file's start: "eu" is at 1
  // within its caption and at 4 here.
  return _ditas!.map(({ texto, de, ate }) => ({ texto, de: inicio + de, ate: inicio + ate }));
});

test('new captions replace those of the same words, and take over what was corrected there', () => {
  // One caption per word, so that the new page breaks can't come from the old ones. "TIPO" stands
  // in the pause, where nothing is heard, and is gone from the new captions.
  const uma = ['0 BOM', '1 DIA,', '2 GENTE', '3 HOJE', '4 EU', '5 ENSINO', '6 TIPO', '7 A', '8 CORTAR'];
  const outra = ['0 good morning everyone', '3 today I teach', '7 to cut'];
  // Notes the start of each caption as the second of the file where it was heard: "3 HOJE" becomes
  // "3/3 HOJE". After a cut, the caption still stands at 3 while the clip says the word elsewhere.
  const noLugar = (escritas: readonly string[]): string[] =>
    escritas.map((escrita) => escrita.replace(/^\S+/, (quando) => `${quando}/${quando.split('-')[0]}`));
  const tudo = ['0 0-9'];
  const depois = ['0 bom dia, gente', '3 hoje eu ensino', '7 a cortar'];
  // `ficam` lists the old captions that must stay, `novas` the new ones with their start. In the
  // trim, the second clip plays second 3 of the file at 2, so "hoje" moves from 3 to 2, "a cortar"
  // from 7 to 6, and "gente", no longer played, is left out.
  const casos: [caso: string, clipes: string[], velhas: string[], ficam: string[], novas: string[]][] = [
    ['the same words', tudo, uma, [], depois],
    ['another language', tudo, outra, outra, ['0 bom dia gente', '3 oje eu ensino', '7 a cortar']],
    ['both', tudo, [...outra, ...uma], outra, depois],
    [
      'two words corrected to one, and one to two',
      tudo,
      ['0-2 Boníssimo', '2 gente', '3 hoje', '4 eu', '5-5.5 lhes', '5.5-6 ensino', '7 a', '8 cortar'],
      [],
      ['0 Boníssimo gente', '3 hoje eu lhes ensino', '7 a cortar'],
    ],
    [
      'a word typed into the pause',
      tudo,
      ['0 BOM DIA GENTE', '3 HOJE EU ENSINO +VOCÊS'],
      [],
      ['0 bom dia gente', '3 hoje eu ensino vocês', '7 a cortar'],
    ],
    [
      'less than half of it captioned',
      tudo,
      ['0 BOM'],
      [],
      ['0 bom dia gente', '3 oje eu ensino', '7 a cortar'],
    ],
    [
      'a sentence that was copied to the start',
      ['0 7-9', '2 0-9'],
      [],
      [],
      ['0 a cortar', '2 bom dia gente', '5 oje eu ensino', '9 a cortar'],
    ],
    // In the studio, captions stay where they were.
    [
      'its start removed',
      ['0 3-9'],
      [...noLugar(uma), ...noLugar(outra)],
      noLugar(outra),
      ['0 hoje eu ensino', '4 a cortar'],
    ],
    [
      'a trim through a caption',
      ['0 0-2', '2 3-9'],
      noLugar(['0 BOM DIA, GENTE', '3 HOJE EU ENSINO', '7 A CORTAR']),
      [],
      ['0 bom dia, hoje', '3 eu ensino', '6 a cortar'],
    ],
    ['its end removed', ['0 0-3'], noLugar(uma), [], ['0 bom dia, gente']],
  ];
  for (const [caso, clipes, velhas, ficam, novas] of casos) {
    const filme = trilhaCom(clipes, velhas.map(legenda));
    const feitas = refazerLegendas({ trilhas: [filme] }, fala(filme));
    // `saem` has the track's own caption objects as keys, not copies, so `has` finds them by
    // identity.
    const restam = filme.textos.filter((velha) => !feitas.saem.has(velha));
    assert.deepEqual(
      [restam.map(({ texto }) => texto), feitas.novas.map(({ inicio, texto }) => `${inicio} ${texto}`)],
      [ficam.map((escrita) => legenda(escrita).texto), novas],
      caso,
    );
    // Without `_ouvidaEm`, the next run would not know these as captions heard in this file.
    const postas = feitas.novas.map((nova) => normalizarTexto({ ...nova, _ouvidaEm: 'a.mp4' }));
    filme.textos = [...restam, ...postas];
    // Hands on the list that the first run returned, as what was written must outlast the captions
    // it was read from.
    const projeto = { trilhas: [filme], _escritas: feitas.escritas };
    const outraVez = refazerLegendas(projeto, fala(filme)).novas;
    // The heard words still say "oje", so equal results mean that corrections survive a second run
    // and that nothing is added twice.
    assert.deepEqual(outraVez, feitas.novas, `${caso}, made once more`);
  }
});

test('a word that somebody deleted from a caption stays deleted', () => {
  // Of "ensino" alone, the page makes "gente ensino".
  for (const [apagada, ...clipes] of [
    ...[
      ['bom', '0 0-9'],
      ['dia', '0 0-9'],
      ['gente', '0 0-9'],
      ['oje eu', '0 0-9'],
    ],
    // A clip that was split within the caption says the word behind as before.
    ['dia', '0 0-2', '2 2-9'],
  ] as const) {
    // "a cortar" gets no old caption, yet is expected below: a word without a caption counts as
    // deleted only if somebody took it out.
    const filme = trilhaCom(clipes, [legenda('0 bom dia gente'), legenda('3 oje eu ensino')]);
    const projeto = { trilhas: [filme] };
    const velha = filme.textos.find((cartela) => cartela.texto.includes(apagada))!;
    // Changes the caption within the track, so the run below reads the shortened text.
    escrever(projeto, velha, velha.texto.replace(apagada, '').trim());
    // The second round reads captions that the first one made, in which the deleted word no longer
    // shows as a change. Of the result, only `novas` is put back.
    for (const vez of ['once', 'twice']) {
      const { novas } = refazerLegendas(projeto, fala(filme));
      // Compares the joined text, as a missing word shifts the page breaks. The blank goes with
      // the deleted word; this works because none of the deleted words is the last.
      assert.equal(
        novas.map((nova) => nova.texto).join(' '),
        `bom dia gente oje eu ensino a cortar`.replace(`${apagada} `, ''),
        `${apagada}, ${vez}`,
      );
      filme.textos = encadear(
        novas.map((nova) => comModelo(normalizarTexto({ ...nova, _ouvidaEm: 'a.mp4' }), 'karaoke')),
      );
    }
  }
});

test('a word that was deleted, and later typed again, is written once', () => {
  const filme = trilhaCom(['0 0-2']);
  const projeto = { trilhas: [filme] };
  const ditas = [
    { texto: 'custa', de: 0, ate: 0.5 },
    { texto: 'cem', de: 0.5, ate: 0.7 },
    { texto: 'reais', de: 0.7, ate: 1.2 },
  ];
  const refazer = (): string[] => {
    // `mantidas` has one entry per word, so its length must follow that of `palavras`.
    const pedido = { clipes: filme.clipes, palavras: ditas, mantidas: [1, 1, 1] };
    const { novas } = refazerLegendas(projeto, pedido);
    filme.textos = novas.map((nova) => normalizarTexto({ ...nova, _ouvidaEm: 'a.mp4' }));
    return novas.map(({ texto }) => texto);
  };
  refazer();
  const velha = filme.textos[0]!;
  // Both edits fall on the same caption with no run between them: the first strikes "reais", the
  // second types it again. The striking must not outlive the typing, nor may the word come out
  // twice.
  for (const texto of ['custa cem', 'custa cem reais']) escrever(projeto, velha, texto);
  assert.deepEqual(refazer(), ['custa cem reais']);
});

test('a second reading that places short words a little apart loses none, and keeps the corrected one', () => {
  const textos = ['corre', 'que', 'a', 'promossão'];
  // Moves only the starts; the lengths stay 0.25, 0.05, 0.03 and 0.4 seconds, so the short words
  // are shorter than the shifts they may undergo.
  const ouvidas = (...inicios: number[]) =>
    textos.map((texto, i) => ({ texto, de: inicios[i]!, ate: inicios[i]! + [0.25, 0.05, 0.03, 0.4][i]! }));
  const filme = trilhaCom(['0 0-3']);
  const projeto = { trilhas: [filme] };
  // Returns the captions without putting them into the track, so each later reading is matched
  // against the same corrected ones and not against the reading before it.
  const refazer = (palavras: ReturnType<typeof ouvidas>): Cartela[] => {
    const pedido = { clipes: filme.clipes, palavras, mantidas: [1, 1, 1, 1] };
    const { novas } = refazerLegendas(projeto, pedido);
    return novas.map((nova) => normalizarTexto({ ...nova, _ouvidaEm: 'a.mp4' }));
  };
  filme.textos = refazer(ouvidas(0.03, 0.31, 0.38, 0.43));
  for (const velha of filme.textos) escrever(projeto, velha, velha.texto.replace('promossão', 'promoção'));
  // No start moves by more than 0.07 seconds, well within `DE_NOVO`. Still, the first row puts "a"
  // at 0.43, just where "promossão" began before, so the time alone would pair the wrong words.
  for (const inicios of [
    [0.07, 0.28, 0.43, 0.46],
    [0, 0.36, 0.41, 0.44],
    [0.1, 0.35, 0.4, 0.43],
  ])
    assert.equal(
      refazer(ouvidas(...inicios))
        .map(({ texto }) => texto)
        .join(' '),
      'corre que a promoção',
      `${inicios}`,
    );
});

test('heard anew, only what somebody has written or deleted stays', () => {
  // Capitals over the whole caption don't count as writing: "BOM DIA JENTE" gives way to "Bom dia
  // gente", and "GALERA" comes back as "galera". A single typed capital, as in "Tatuapé", does
  // stay.
  const casos: [antes: string, escrito: string, agora: string, depois: string][] = [
    ['Bom dia jente', 'BOM DIA JENTE', 'Bom dia gente', 'Bom dia gente'],
    ['Buen dia jente hoje', 'BUEN DIA GALERA HOJE', 'Bom dia gente hoje', 'Bom dia galera hoje'],
    ['aqui a Talita ensina', 'AQUI A THALITA ENSINA', 'Aqui a Talitha ensina', 'Aqui a Thalita ensina'],
    ['aqui a Talita ensina', 'aqui a Thalita ensina', 'aqui há tá lita ensina', 'aqui há Thalita ensina'],
    ['agente ensina tatuapé', 'a gente ensina Tatuapé', 'agente ensino tatuapé', 'a gente ensino Tatuapé'],
    ['van telo ensina', 'Vantelo te ensina', 'vantelo ensina', 'Vantelo te ensina'],
    ['isso tipo acaba hoje', 'isso acaba hoje', 'isto tipo acaba hoje', 'isto acaba hoje'],
  ];
  for (const [antes, escrito, agora, depois] of casos) {
    const filme = trilhaCom(['0 0-9']);
    const projeto = { trilhas: [filme] };
    const refazer = (falado: string): string => {
      // Spreads the words over three seconds whatever their number, so a reading with other word
      // breaks also has other times: "Talita" lies from 1.5 to 2.25, "tá lita" from 1.2 to 2.4.
      const { _ditas: ditas } = legenda(`0-3 ${falado}`);
      const pedido = { clipes: filme.clipes, palavras: ditas!, mantidas: ditas!.map(() => 1) };
      const { novas } = refazerLegendas(projeto, pedido);
      filme.textos = novas.map((nova) => normalizarTexto({ ...nova, _ouvidaEm: 'a.mp4' }));
      return novas.map(({ texto }) => texto).join(' ');
    };
    refazer(antes);
    const [velha] = filme.textos;
    // The new captions may be split over several pages. They are joined into one of three seconds,
    // so that a row can write its whole sentence over at once.
    const toda = { ...velha!, texto: antes, fim: 3, _ditas: filme.textos.flatMap(ditasNaPrimeira) };
    filme.textos = [toda];
    escrever(projeto, toda, escrito);
    for (const vez of ['once', 'twice']) assert.equal(refazer(agora), depois, `${escrito}, ${vez}`);
  }
});

test('a caption of a word that was deleted stays deleted, and a word that was never captioned is written', () => {
  const uma = (escrita: string): Cartela => comModelo(legenda(escrita), 'karaoke');
  // Somebody may have nudged it before.
  for (const onde of ['1-2', '0.7-1.7/1']) {
    // In the second form, "DIA" stands 0.3 seconds before its word but notes that it was heard at
    // 1, so its deletion must still hit the word at 1.
    const filme = trilhaCom(['0 0-9'], encadear(['0 BOM', `${onde} DIA`, '2 GENTE'].map(uma)));
    const projeto = { trilhas: [filme] };
    apagarCartela(projeto, filme, filme.textos[1]!);
    for (const vez of ['once', 'twice']) {
      const { novas } = refazerLegendas(projeto, fala(filme));
      const textos = novas.map(({ texto }) => texto);
      // Neither "dia" nor "a cortar" has a caption by now. Just the first was deleted, so the
      // other is written.
      assert.deepEqual(textos, ['bom gente', 'oje eu ensino', 'a cortar'], `${onde}, ${vez}`);
      filme.textos = encadear(
        novas.map((nova) => comModelo(normalizarTexto({ ...nova, _ouvidaEm: 'a.mp4' }), 'karaoke')),
      );
    }
  }
});

test('the caption of a last word before a cut stays deleted', () => {
  const uma = (escrita: string): Cartela => comModelo(legenda(escrita), 'karaoke');
  const cartelas = encadear(['0 BOM', '1 DIA', '2 GENTE', '3 OJE', '4 EU', '5 ENSINO'].map(uma));
  // The two clips go on without a gap in film and file. "gente" ends at 3, exactly where the
  // second begins, so its deletion has to hold at the border. The clips end at 6, which leaves "a
  // cortar" unsaid.
  const filme = trilhaCom(['0 0-3', '3 3-6'], cartelas);
  const projeto = { trilhas: [filme] };
  apagarCartela(projeto, filme, filme.textos[2]!);
  for (const vez of ['once', 'twice']) {
    const { novas } = refazerLegendas(projeto, fala(filme));
    assert.equal(novas.map(({ texto }) => texto).join(' '), 'bom dia oje eu ensino', vez);
    filme.textos = encadear(
      novas.map((nova) => comModelo(normalizarTexto({ ...nova, _ouvidaEm: 'a.mp4' }), 'karaoke')),
    );
  }
});

test('a blank that was typed beside a script without blanks stays', () => {
  // Three timed words, but a text with a blank only before "rice": joining the words with blanks
  // would change what was written.
  const velha = { ...legenda('0 きのこ ご飯 rice'), texto: 'きのこご飯 rice' };
  const filme = trilhaCom(['0 0-3'], [velha]);
  // "は" is said at 5, behind the clip's end at 3, so it belongs to the file's words but not to the
  // caption.
  const faladas = [...velha._ditas!, { texto: 'は', de: 5, ate: 6 }];
  const [nova] = refazerLegendas(
    { trilhas: [filme] },
    { clipes: filme.clipes, palavras: faladas, mantidas: [1, 1, 1, 1] },
  ).novas;
  assert.equal(nova!.texto, velha.texto);
});

test('captions of a file are replaced by new ones if they write the same words, and lend their writing', () => {
  const casos: [caso: string, velhas: string[], ficam: number, novas: string[]][] = [
    [
      'the same language, a little late',
      ['0.2-2.8 Bom dia, gente!', '3.3-8.9 Hoje eu ensino a cortar.'],
      0,
      ['0 Bom dia, gente!', '3 Hoje eu ensino', '7 a cortar.'],
    ],
    [
      'the same language, with words of its own in several places',
      ['0-6 Bom dia mesmo a toda gente! Hoje eu te ensino', '7-9 a cortar'],
      0,
      ['0 Bom dia mesmo a toda gente!', '3 Hoje eu te ensino', '7 a cortar'],
    ],
    [
      'a translation',
      ['0.2-2.8 Good morning, everyone!', '3.3-8.9 Today I teach you to cut.'],
      2,
      ['0 bom dia gente', '3 oje eu ensino', '7 a cortar'],
    ],
    [
      'a translation into a language much like it',
      ['0-3 Buenos días, gente.', '3-6 Hoy les enseño', '7-9 a cortar.'],
      3,
      ['0 bom dia gente', '3 oje eu ensino', '7 a cortar'],
    ],
    [
      'a translation with the same names',
      ['0-3 Hello, gente!', '3-6 Today, ensino', '6-9 cuts it into rather small pieces.'],
      3,
      ['0 bom dia gente', '3 oje eu ensino', '7 a cortar'],
    ],
  ];
  for (const [caso, velhas, ficam, novas] of casos) {
    const doArquivo = velhas.map((escrita) => {
      const { texto, inicio, fim } = legenda(escrita);
      // Keeps text and times alone, as a subtitle file has no timed words and names no recording.
      // When its words are said must then be found from the speech nearby: "3.3-8.9" still takes
      // in "oje", whose middle is at 3.5.
      return normalizarTexto({ texto, inicio, fim, origem: 'srt' });
    });
    const filme = trilhaCom(['0 0-9'], doArquivo);
    const feitas = refazerLegendas({ trilhas: [filme] }, fala(filme));
    // `saem` holds what leaves, so the difference is the number of old captions that stay.
    assert.deepEqual(
      [velhas.length - feitas.saem.size, feitas.novas.map(({ inicio, texto }) => `${inicio} ${texto}`)],
      [ficam, novas],
      caso,
    );
  }
});

test('a translation stays beside captions that are made anew, also its lines of names alone', () => {
  const linhas = ['0-3 Dia, gente!', '3-6 Today I will teach you', '7-9 how this is done.'].map((escrita) => {
    const { texto, inicio, fim } = legenda(escrita);
    return normalizarTexto({ texto, inicio, fim, origem: 'srt' });
  });
  const legendas = ['0 bom dia gente', '3 oje eu ensino', '7 a cortar'].map(legenda);
  // Both languages share one track, so they must be told apart line by line. "Dia, gente!" has
  // only words that are heard there, and yet belongs to the translation.
  const filme = trilhaCom(['0 0-9'], [...legendas, ...linhas]);
  const { novas, saem } = refazerLegendas({ trilhas: [filme] }, fala(filme));
  assert.deepEqual([...saem.keys()], legendas);
  assert.deepEqual(
    novas.map(({ texto }) => texto),
    legendas.map(({ texto }) => texto),
  );
});

test('captions that another track says stay', () => {
  // The caption reaches to 3.4, over the other track's clip from 3 on, but was heard at 2, which
  // the first track plays. New captions for the other must leave it alone.
  const [filme, outro] = [trilhaCom(['0 0-3'], [legenda('2-3.4/2 GENTE')]), trilhaCom(['3 3-9'])];
  assert.equal(refazerLegendas({ trilhas: [filme, outro] }, fala(outro)).saem.size, 0);
});

test('captions of a recording that is gone stay over another sound in which somebody may speak', () => {
  const filme = trilhaCom(
    ['0 0-3'],
    ['1 dia', '4 Thaís', '8 cortar'].map((escrita) => ({ ...legenda(escrita), _ouvidaEm: 'velha.mp4' })),
  );
  const limpa = normalizarClipe({ caminho: 'limpa.mp4', inicio: 3, saida: 3 });
  // Plays beneath all three captions, but as mere music it doesn't protect them. "Thaís", with its
  // middle at 4.5, lies over `limpa.mp4`, which may hold a voice, and stays; "cortar", at 8.5, has
  // just the music and leaves.
  const musica = normalizarClipe({ caminho: 'b.mp3', saida: 9, _simplesMusica: true });
  const trilhas = [
    { ...filme, clipes: [...filme.clipes, limpa] },
    { ...TRILHA_PADRAO, clipes: [musica] },
  ];
  const saem = (oQueE?: (clipe: Clipe) => OQueSoa): string[] =>
    [...refazerLegendas({ trilhas }, fala(filme), oQueE).saem.keys()].map(({ texto }) => texto);
  assert.deepEqual(saem(), ['dia', 'cortar']);
  // Once every sound is called noise, no other clip may hold a voice, and "Thaís" leaves as well.
  assert.deepEqual(
    saem(() => 'ruído'),
    ['dia', 'Thaís', 'cortar'],
  );
});

/** Types over a caption, as in its field. */
function escrever(projeto: Parameters<typeof anotarEscrita>[0], cartela: Cartela, texto: string): void {
  // Has to be copied before the caption is changed in place, or the state before and after would
  // be the same object.
  const antes = { ...cartela };
  // `corrigirPalavras` runs before the assignment, so it still sees the old text and words that it
  // fits to the new text.
  Object.assign(cartela, { texto, _ditas: corrigirPalavras(cartela, texto) });
  anotarEscrita(projeto, antes, cartela);
}

/** Of several captions, timed from second 0. */
function ditasNaPrimeira({ inicio, _ditas }: Cartela) {
  // The negative start moves the words back to the film's zero: one at 1 in a caption that begins
  // at 3 gets 4.
  return emOutroInicio(_ditas!, -inicio);
}

function fala({ clipes }: Trilha) {
  // Passes all words of the file, also those that the clips don't play; leaving these out is up to
  // the code under test.
  return { clipes, palavras, mantidas: palavras.map(() => 1) };
}
