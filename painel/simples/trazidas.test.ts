import assert from 'node:assert/strict';
import { test } from 'node:test';
import { normalizarClipe, TRILHA_PADRAO, type Trilha } from '../../comum/projeto.ts';
import { dizer } from '../../testes/palavras.ts';
import { musicasTrazidas, temPausas } from './trazidas.ts';

const SABIDO = {
  falas: new Map([
    ['fala', dizer('bom dia gente hoje tem bolo', 1)],
    ['narração', dizer('esta é a minha rua', 3)],
    ['tema', []],
    ['sala', []],
    ['canção', []],
    ['nova', null],
  ]),
  volumes: new Map([
    ['fala', -20],
    ['sala', -45],
    ['tema', -14],
  ]),
};

test('a long sound that somebody speaks over is music, unless it speaks itself or is the sound of a room', () => {
  type Pista = Partial<Omit<Trilha, 'clipes'>> & { clipes: object[] };
  const som = (caminho: string, campos: object = {}, trilha: Partial<Pista> = {}): Pista => ({
    ...{ id: caminho, tipo: 'audio', envelope: '0.00:1.000', ...trilha },
    clipes: [{ caminho, saida: 60, ...campos }],
  });
  const filme = (campos: object = {}): Pista => ({
    id: 'v',
    clipes: [{ caminho: 'fala', saida: 30, ...campos }],
  });
  const comFrases = som('canção');
  comFrases.clipes.push(
    { caminho: 'fala', inicio: 1, saida: 4 },
    { caminho: 'narração', inicio: 6, saida: 9 },
  );
  const dividida = som('canção', { saida: 12 });
  dividida.clipes.push({ caminho: 'canção', inicio: 12, entrada: 12, saida: 30 });
  const casos: [string, Pista[], string][] = [
    ['a tune', [filme(), som('tema')], 'tema'],
    ['a song', [filme(), som('canção')], 'canção'],
    ['a song under a narration', [filme({ mudo: true }), som('narração'), som('canção')], 'canção'],
    ['two songs', [filme(), som('canção'), som('tema')], 'canção tema'],
    ['two songs, and nobody speaks', [filme({ mudo: true }), som('canção'), som('tema')], ''],
    ['a narration', [filme(), som('narração')], ''],
    ['a room', [filme(), som('sala')], ''],
    ['nobody has heard it', [filme(), som('nova')], ''],
    ['an effect', [filme(), som('tema', { saida: 19 })], ''],
    ['behind the talk', [filme(), som('tema', { inicio: 30 })], ''],
    [
      'the sound of a picture',
      [filme(), { id: 'w', clipes: [{ caminho: 'canção', mudo: true }] }, som('canção')],
      '',
    ],
    ['sentences on its track', [filme({ mudo: true }), comFrases], 'canção'],
    ['cut to a short film', [filme({ saida: 12 }), som('tema', { saida: 10, _duracaoArquivo: 180 })], 'tema'],
    ['an effect of a long file', [filme(), som('tema', { saida: 5, _duracaoArquivo: 180 })], ''],
    ['a bell in a short film', [filme({ saida: 12 }), som('tema', { saida: 10, _duracaoArquivo: 10 })], ''],
    ['divided', [filme(), dividida], 'canção canção'],
    ['turned down', [filme(), som('tema', { volume: 0.5 })], ''],
    ['on a track that was turned down', [filme(), som('tema', {}, { volume: 0.5 })], ''],
    ['under a volume line', [filme(), som('tema', {}, { envelope: '0:1,5:0.2' })], ''],
  ];
  for (const [caso, pistas, esperado] of casos) {
    const trilhas = pistas.map((pista): Trilha => {
      const clipes = pista.clipes.map((clipe) => normalizarClipe({ saida: 60, ...clipe }));
      return { ...TRILHA_PADRAO, ...pista, clipes };
    });
    const achadas = musicasTrazidas({ trilhas }, SABIDO).map(({ clipe }) => clipe.caminho);
    assert.equal(achadas.join(' '), esperado, caso);
  }
});

test('whoever speaks pauses often, or is at least silent between the words', () => {
  /** Nine columns, each as loud as its digit says. */
  const onda = (niveis: string): Uint8Array =>
    Uint8Array.from([...niveis].flatMap((nivel) => [Number(nivel) * 25, 0, 0]));
  const trechos = (...pausas: number[]) =>
    [0, ...pausas].map((inicio, i, todos) => ({ inicio, fim: (todos[i + 1] ?? 60) - 0.5 }));
  const casos: [string, ReturnType<typeof trechos>, string, boolean][] = [
    ['a talk beside a road', trechos(5, 12, 20, 31, 44), '949593969', true],
    ['a narration without its pauses', trechos(), '980970960', true],
    ['a song with a break', trechos(40), '949593969', false],
  ];
  for (const [caso, comSom, niveis, esperado] of casos)
    assert.equal(temPausas(comSom, onda(niveis)), esperado, caso);
});
