/*
 * Runs adotarVersao over a table of cases in which a.mp4 is heard as version v2. Each case builds
 * a small film from its caption texts, passes the heard words and checks who owns the captions and
 * the corrections afterwards. Both move together, to v1 or not at all, while the noted version
 * becomes v2 in each case.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { normalizarClipe, normalizarTexto, type Projeto, TRILHA_PADRAO } from '../projeto.ts';
import { adotarVersao } from './regravadas.ts';

/** One word a second, from second 0 on. */
const fala = (textos: string) => textos.split(' ').map((texto, i) => ({ texto, de: i, ate: i + 0.8 }));

test('captions and corrections leave a file that was recorded anew, and no other', () => {
  // Each caption holds one word and starts at the second where it was heard. THAÍS is a
  // correction, so it has to be compared by its heard form, Taís.
  const legendas = (textos: string) =>
    fala(textos).map(({ texto, de }) =>
      normalizarTexto({
        texto,
        inicio: de,
        fim: de + 1,
        _ouvidaEm: 'a.mp4',
        _ouvidaAos: de,
        palavras: [{ texto, de: 0, ate: 0.8, ...(texto === 'THAÍS' && { ouvida: 'Taís' }) }],
      }),
    );
  const escritas = [{ inicio: 3, fim: 3.8, texto: 'Thaís' }];
  // In the slower case each word comes two seconds late, beyond the half second allowed, so 0 of 4
  // captions repeat. The translations don't match either, but one track that repeats what is heard
  // keeps them all.
  const casos: [
    caso: string,
    antes: string | undefined,
    textos: string[],
    ouvidas: string,
    ficam: boolean,
  ][] = [
    ['another recording', 'v1', ['EU SOU A THAÍS'], 'faremos uma sopa fria', false],
    ['the same text, said more slowly', 'v1', ['EU SOU A THAÍS'], 'bem pessoal eu sou a Taís', false],
    ['new colours', 'v1', ['EU SOU A THAÍS'], 'eu sou a Taís', true],
    [
      'with translations',
      'v1',
      ['EU SOU A THAÍS', 'THIS IS ME HERE', 'SOY ELLA YO MISMA'],
      'eu sou a Taís',
      true,
    ],
    ['the same file', 'v2', ['EU SOU A THAÍS'], 'I am called Thais', true],
    ['a film of an earlier version', undefined, ['EU SOU A THAÍS'], 'faremos uma sopa fria', true],
    ['nothing heard', 'v1', ['EU SOU A THAÍS'], '', true],
  ];
  for (const [caso, antes, textos, ouvidas, ficam] of casos) {
    const trilhas = [
      { ...TRILHA_PADRAO, clipes: [normalizarClipe({ caminho: 'a.mp4', saida: 9 })] },
      ...textos.map((uma) => ({ ...TRILHA_PADRAO, textos: legendas(uma) })),
    ];
    const filme: Pick<Projeto, 'trilhas' | '_escritas' | '_versoes'> = {
      trilhas,
      _escritas: { 'a.mp4': escritas },
      ...(antes && { _versoes: { 'a.mp4': antes } }),
    };
    adotarVersao(filme, 'a.mp4', { versao: 'v2', palavras: ouvidas ? fala(ouvidas) : [] });
    const dono = ficam ? 'a.mp4' : 'v1';
    const donos = new Set(trilhas.flatMap((trilha) => trilha.textos.map(({ _ouvidaEm }) => _ouvidaEm)));
    assert.deepEqual([...donos], [dono], caso);
    assert.deepEqual([filme._escritas, filme._versoes], [{ [dono]: escritas }, { 'a.mp4': 'v2' }], caso);
  }
});
