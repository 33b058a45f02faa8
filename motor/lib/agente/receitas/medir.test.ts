import assert from 'node:assert/strict';
import { test } from 'node:test';
import { comCapa, foto, midia, video } from '../../../../testes/midia.ts';
import { macCom, porRostos } from '../../../../testes/nativos.ts';
import { type Dito, fingirModelo, fingirWhisper, somDeFala } from '../../../../testes/whisper.ts';
import { MAQUINA } from '../../sistema/plataforma.ts';
import { medir } from './medir.ts';

const ENERGIA = 'energia (sem modelo ou material longo)';

test('a song with a cover is sound only, and without a model its speech is judged by energy', async () => {
  // The gap of 0.3 s is a breath; the silence at the start must not pass for the file's loudness.
  const som = await somDeFala(5, [1, 2], [2.3, 3], [4, 5]);
  const arquivo = await comCapa('capa.flac', som);
  const { lufs, ...medidas } = await medir(arquivo);
  assert.ok(lufs !== null && lufs > -17 && lufs < -13, `${lufs} LUFS`);
  assert.deepEqual(medidas, {
    arquivo,
    duracao: 5,
    temAudio: true,
    temVideo: false,
    largura: 0,
    altura: 0,
    vertical: false,
    fps: null,
    rosto: null,
    modeloLegenda: null,
    fala: { presente: true, palavras: null, segundosFalados: 3.2, fonte: ENERGIA },
    pausas: { pausas: { trechos: 2, removeria: 1.76 }, respiracao: { trechos: 3, removeria: 1.9 } },
  });
  const { fala, pausas } = await medir(await somDeFala(5, [1, 2]));
  assert.deepEqual([fala.presente, pausas], [false, {}]);
});

test('sound that outlasts the picture is no piece of the cut', async () => {
  const imagem = await video({ segundos: 3, largura: 160, altura: 90, tom: 0 });
  const som = await somDeFala(5, [0, 1], [2, 3], [4, 5]);
  const { pausas } = await medir(await midia('sobra.mov', ['-i', imagem, '-i', som, '-c', 'copy']));
  assert.equal(pausas.pausas?.trechos, 2);
});

test('with a model, speech is eight words or more; `rapido` spares the hearing', async () => {
  const ditas = (n: number) => [Array.from({ length: n }, (_, i): Dito => [' olá', 250 * i, 250 * i + 250])];
  const chamadas = fingirWhisper({ segmentos: ditas(8) }, { segmentos: ditas(7) });
  fingirModelo();
  const [oito, sete] = [await somDeFala(3, [0, 2]), await somDeFala(3, [0, 1.75])];
  assert.equal((await medir(oito, { rapido: true })).fala.fonte, ENERGIA);
  assert.equal(chamadas().length, 0);
  const { fala, modeloLegenda } = await medir(oito);
  assert.deepEqual(fala, { presente: true, palavras: 8, segundosFalados: 2, fonte: 'transcrição (base)' });
  assert.equal(modeloLegenda, 'base');
  const poucas = await medir(sete);
  assert.deepEqual([poucas.fala.presente, poucas.fala.palavras, poucas.pausas], [false, 7, {}]);
});

test('a silent picture is measured for faces, and goes without when the meter fails', async (t) => {
  const arquivo = await video({ largura: 90, altura: 90, tom: 0 });
  const verdadeira = Object.getOwnPropertyDescriptors(MAQUINA);
  t.after(() => Object.defineProperties(MAQUINA, verdadeira));
  Object.defineProperties(MAQUINA, { sistema: { value: 'darwin' }, pacote: { value: macCom().raiz } });
  assert.deepEqual(await medir(arquivo), {
    arquivo,
    duracao: 1,
    temAudio: false,
    temVideo: true,
    largura: 90,
    altura: 90,
    vertical: false,
    fps: 30,
    lufs: null,
    rosto: null,
    pausas: {},
    fala: { presente: false, palavras: 0, fonte: 'sem áudio' },
  });
  porRostos(arquivo, [{ t: 0, x: 0.5, y: 0.4, w: 0.1, h: 0.1 }, { t: 0.5 }]);
  assert.deepEqual((await medir(arquivo)).rosto, { cobertura: 0.5 });
});

test('a missing file and one without a length are refused', async () => {
  await assert.rejects(medir('/nada.mp4'), { message: 'o material não existe: /nada.mp4' });
  await assert.rejects(medir(await foto()), /: não consegui ler o material: .*foto\.png$/);
});
