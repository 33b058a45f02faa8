/*
 * Drives the audio tool on saved projects and checks two things: the treatment stored in the clip,
 * and the filters or warning in the answer. One test walks a single project through several calls,
 * so stored state carries from step to step. The other places a muted film beside its audible twin
 * and expects two tools to give the same pointer.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { doModelo } from '../../motor/lib/clipe/audio-cadeia.ts';
import { arquivoCom, chamar, clipeDe, clipesSalvos } from '../../testes/agente.ts';
import { audioClipe } from './cadeia.ts';
import { ajustarClipe } from './clipes/ajustar.ts';

test('a preset replaces the whole treatment, single fields go over it, and "nenhum" clears it', async () => {
  const projeto = await arquivoCom([{ clipes: [clipeDe(0, 2)] }]);
  const podcast = { ...doModelo('podcast'), ganho: 2 };
  // The rows build on each other. In the second, largura survives while the text '3000' is stored
  // as a number; in the fourth, ruido joins the podcast preset and ganho stays 2; in the last,
  // ganho is dropped along with the rest.
  const passos: [args: object, audio: object | null, filtros: RegExp][] = [
    [{ largura: 1 }, { largura: 1 }, /^\[\]$/],
    [{ corteAgudo: '3000' }, { largura: 1, corteAgudo: 3000 }, /lowpass/],
    [{ modelo: 'podcast', ganho: 2 }, podcast, /acompressor/],
    [{ ruido: 0.2 }, { ...podcast, ruido: 0.2 }, /acompressor/],
    [{ modelo: 'nenhum', ganho: 2 }, null, /^undefined$/],
  ];
  for (const [args, audio, filtros] of passos) {
    const resposta = await chamar(audioClipe, { projeto, clipe: 0, ...args });
    assert.deepEqual((await clipesSalvos(projeto))[0]?.audio, audio);
    // The template turns a missing filter list into the text "undefined", which the last row
    // expects. An empty list, as for largura 1, reads "[]".
    assert.match(`${JSON.stringify(resposta.filtros)}`, filtros);
  }
});

test('for a muted clip the answer tells where its sound is heard', async () => {
  // The shared grupo ties the muted picture to the copy on the audio track.
  const filme = { ...clipeDe(0, 2), grupo: 'g', mudo: true };
  const projeto = await arquivoCom([
    { clipes: [filme] },
    { tipo: 'audio', nome: 'Som', clipes: [{ ...filme, mudo: false }] },
  ]);
  const { aviso } = await chamar(audioClipe, { projeto, clipe: 0, modelo: 'voz' });
  const onde = /está mudo: o som dele é o clipe 0 da trilha "Som"/;
  assert.match(aviso ?? '', onde);
  const ajuste = await chamar(ajustarClipe, { projeto, clipe: 0, volume: 1.5, velocidade: 2 });
  assert.match(ajuste.aviso ?? '', onde);
});
