/*
 * Builds films from short strings, with made-up sound stretches in place of measured files, and
 * checks which clips count as recorded together. The first tests ask for the matches themselves
 * and for the files that must be measured to find them. The others follow a match into its uses:
 * cuts that take every recording along, captions that lose a struck word, and the sound of a
 * short. Most numbers rest on the camera entering its file at 2 while the microphones enter theirs
 * at 0.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { cortarVariosNoFilme } from '../cortes.ts';
import { normalizarClipe, normalizarTexto, TRILHA_PADRAO, type Trecho, type Trilha } from '../projeto.ts';
import { criarGravadosJuntos, criarSomDoCorte, porMedirAoLado } from './gravados-juntos.ts';

const trechos = (tempos: string): Trecho[] =>
  tempos.split(' ').map((tempo) => {
    const [inicio, fim] = tempo.split('-').map(Number);
    return { inicio: inicio!, fim: fim! };
  });

/** Ana asks and Caio answers; the camera, which began two seconds earlier, hears both. Each file lasts 30 s. */
const COM_SOM = new Map(
  Object.entries({
    camera: '3-6 8-12 15-18 20-25',
    outra: '2.9-6 8-12.2 15-18 20-25',
    ana: '1-4 13-16',
    caio: '6-10 18-23.1',
    rua: '0-2 9-12 13-14 19-21',
    narra: '0-7 8-15 16-22 23-29',
    efeito: '0-0.5',
    canção: '0-30',
  }).map(([caminho, tempos]) => [caminho, trechos(tempos)]),
);

/** From "v camera+2 a ana": the type of each track, and its clip with the second at which it enters its file. */
function filme(texto: string): Trilha[] {
  // A small v is a muted video track, a capital V one that is heard, and a is audio. The number
  // after the plus becomes `entrada`, so a name can't hold digits.
  return Array.from(
    texto.matchAll(/([vVa]) ([^+\d,]+)(?:\+(\d+))?,?/g),
    ([, tipo, nome = '', entrada = '0']) => ({
      ...TRILHA_PADRAO,
      id: nome,
      tipo: tipo === 'a' ? ('audio' as const) : ('video' as const),
      clipes: [
        normalizarClipe({
          caminho: nome.trim(),
          entrada: Number(entrada),
          saida: 30,
          _duracaoArquivo: 30,
          mudo: tipo === 'v',
        }),
      ],
    }),
  );
}

// With the camera 2 s ahead, the sound of ana at 1-4 and 13-16 falls on 3-6 and 15-18 of the
// camera's file, where that sounds too. Without the 2 s only 2 of her 6 seconds fit, which is too
// little. A song fills the camera's pauses, and two microphones without a picture prove nothing.
test('what recorded the same moments is told by sound and silence, from whichever clip one asks', () => {
  const casos: [trilhas: string, juntos: string][] = [
    ['v camera+2, a ana, a caio, a canção', 'ana caio'],
    ['a caio, v camera+2, a ana, v outra+2', 'camera ana outra'],
    ['v camera, a ana', ''],
    ['v rua, a narra', ''],
    ['a narra, v rua', ''],
    ['V camera, a efeito', ''],
    ['a canção, v camera', ''],
    ['a ana, a caio', ''],
  ];
  for (const [texto, esperado] of casos) {
    const trilhas = filme(texto);
    const [trilha] = trilhas;
    const juntos = criarGravadosJuntos({ trilhas }, COM_SOM)({ trilha: trilha!, clipe: trilha!.clipes[0]! });
    assert.equal(juntos.map(({ clipe }) => clipe.caminho).join(' '), esperado, texto);
  }
});

test('only what a cut has to know is measured: no picture under a song, and nothing for a film alone', () => {
  const medidos = (texto: string): string => {
    const trilhas = filme(texto);
    const lugares = [{ trilha: trilhas[0]!, clipe: trilhas[0]!.clipes[0]! }];
    const comSom = new Map<string, Trecho[]>();
    // Each round measures what was asked for, until nothing more is. The microphones come first,
    // and the camera follows only because they pause; the song has no pause, so no picture is
    // asked for.
    for (;;) {
      const arquivos = porMedirAoLado({ trilhas }, lugares, comSom);
      if (!arquivos.length) return [...comSom.keys()].join(' ');
      for (const arquivo of arquivos) comSom.set(arquivo, COM_SOM.get(arquivo)!);
    }
  };
  assert.equal(medidos('V camera'), '');
  assert.equal(medidos('v camera, v rua, a canção'), 'canção');
  assert.equal(medidos('v camera, a ana, a caio'), 'ana caio camera');
});

test('two people struck in their own microphones both go, out of all that was recorded with them', () => {
  const trilhas = filme('v camera+2, a ana, a caio');
  const [, ana, caio] = trilhas;
  const pedido = (trilha: Trilha, ficam: string) => ({
    trilha,
    clipe: trilha.clipes[0]!,
    comSom: COM_SOM,
    trechos: trechos(ficam),
  });
  // The stretches are those that stay, in seconds of each microphone's file: ana loses 13-16 and
  // caio 6-10. All three tracks lose both, and the camera's pieces lie 2 s later in its file, as
  // 2-8, 12-15 and 18-30.
  cortarVariosNoFilme({ trilhas }, [pedido(ana!, '0-13 16-28'), pedido(caio!, '0-6 10-28')]);
  const tocados = trilhas.map(({ clipes }) =>
    clipes.map(({ inicio, entrada, saida }) => `${inicio}:${entrada}-${saida}`).join(' '),
  );
  assert.deepEqual(tocados, ['0:2-8 6:12-15 9:18-30', '0:0-6 6:10-13 9:16-28', '0:0-6 6:10-13 9:16-28']);
});

test('a word that is struck in the camera leaves the captions of the microphone, too', () => {
  const trilhas = filme('v camera+2, a ana');
  // The words count from the caption's start at 1, so the second one is heard at 13-16 of the
  // film, which is 15-18 in the camera's file.
  const legenda = normalizarTexto({
    texto: 'um dois',
    inicio: 1,
    fim: 16,
    _ouvidaEm: 'ana',
    palavras: [
      { texto: 'um', de: 0, ate: 3 },
      { texto: 'dois', de: 12, ate: 15 },
    ],
  });
  trilhas.push({ ...TRILHA_PADRAO, id: 't', tipo: 'texto', textos: [legenda] });
  const palavras = [
    { texto: 'um', de: 3, ate: 6 },
    { texto: 'dois', de: 15, ate: 18 },
  ];
  const [camera] = trilhas;
  // What stays leaves out 14.9 to 18.1, a little more than the struck word, and `mantidas` has a 0
  // in that word's place.
  cortarVariosNoFilme({ trilhas }, [
    {
      trilha: camera!,
      clipe: camera!.clipes[0]!,
      comSom: COM_SOM,
      trechos: trechos('2-14.9 18.1-30'),
      fala: { palavras, mantidas: [1, 0] },
    },
  ]);
  assert.deepEqual(
    trilhas[2]!.textos.map(({ texto }) => texto),
    ['um'],
  );
});

test('a short of a muted camera is heard by the microphones that the film has beside it', () => {
  // The short begins at 1 in the camera's file, before ana's file does at 2. So she enters 1 s
  // into the short and plays 0 to 12 - 2 = 10 of her own file.
  const som = (texto: string, de = 1) =>
    criarSomDoCorte({ trilhas: filme(texto) }, 'camera', COM_SOM)({ de, ate: 12 });
  const { mudo, microfones } = som('v camera+2, a ana, a canção');
  assert.deepEqual(
    [mudo, microfones.map(({ caminho, inicio, entrada, saida }) => [caminho, inicio, entrada, saida])],
    [true, [['ana', 1, 0, 10]]],
  );
  assert.equal(som('V camera+2, a ana').mudo, false);
  // The song doesn't count as a microphone, so the short keeps the file's own sound although the
  // film mutes it.
  assert.deepEqual(som('v camera, a canção'), { mudo: false, microfones: [] });
});
