/*
 * Puts throwaway projects through `medir` and checks three verdicts: whether cards can be read,
 * whether a word was cut, and how long the film should be. The tests pick results by position, so
 * they rely on the order in which `medir` lists them. Without a film the first entry is the length
 * that could not be measured, and the reading or the cut comes second. With a film the length is
 * third, after loudness and peak.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { planoDe } from '../../../testes/agente/planos.ts';
import { arquivoCom, clipeDe } from '../../../testes/agente.ts';
import { video } from '../../../testes/midia.ts';
import { fingirModelo, fingirWhisper, somDeFala } from '../../../testes/whisper.ts';
import { medir } from './medir.ts';

const ALVOS = { lufs: -14 };

test('fast cards block the verdict unless legendar declared that the speech is that fast', async () => {
  const rapida = { texto: 'uma frase comprida demais para isso', inicio: 0, fim: 1 };
  const curta = { texto: 'oi', inicio: 2, fim: 2.5 };
  // `rapida` puts 35 characters into one second. Two such cards against one declared still block,
  // and so does a short card that nobody declared. The card of nine seconds blocks although the
  // count fits, because no fast speech makes a card too long. As a title the same card leaves the
  // measure.
  const casos: [textos: object[], declaradas: number, bloqueia: boolean][] = [
    [[rapida], 1, false],
    [[rapida, rapida], 1, true],
    [[rapida, curta], 2, false],
    [[curta], 0, true],
    [[{ ...rapida, fim: 9 }], 1, true],
    [[rapida, { ...rapida, fim: 9, origem: 'titulo' }], 1, false],
  ];
  for (const [textos, declaradas, bloqueia] of casos) {
    const resultado = { aviso: `3 estendidas; ${declaradas} cartela(s) seguem fora da régua porque…` };
    const projeto = await arquivoCom([{ textos }], { historico: [{ ferramenta: 'legendar', resultado }] });
    const [, leitura] = await medir(planoDe(), projeto, undefined, ALVOS);
    // `medir` leaves `limiteDoMaterial` out unless it is true, so a blocking case expects
    // undefined here, not false.
    assert.deepEqual([leitura!.bloqueia, leitura!.limiteDoMaterial], [bloqueia, !bloqueia || undefined]);
  }
});

test('a word that the kept pieces cut in half blocks it', async () => {
  const caminho = await somDeFala(2, [0.2, 1.8]);
  const plano = planoDe(['importar', { arquivos: [caminho] }], ['cortar_pausas', {}]);
  // The piece keeps 0 to 1.4 s. The first word, 0.2 to 1.0, stays whole; the second, 1.0 to 1.8,
  // loses its end.
  const projeto = await arquivoCom([{}, { tipo: 'audio', clipes: [clipeDe(0, 1.4, { caminho })] }]);
  const corte = async () => (await medir(plano, projeto, undefined, ALVOS))[1]!;
  // With no model the measure comes back as a message and does not throw.
  assert.match((await corte()).mensagem, /^não mensurável: sem modelo de transcrição/);
  fingirModelo();
  fingirWhisper({
    segmentos: [
      [
        [' 1984', 200, 1000],
        [' 2001', 1000, 1800],
      ],
    ],
  });
  const { bloqueia, medida } = await corte();
  assert.equal(bloqueia, true);
  assert.match(JSON.stringify(medida), /"cortadas":\[\{[^}]*"2001"/);
});

test('the length that is expected is that of the picture and the end card, however long the song is', async () => {
  // The picture ends at 1 s and the song at 5 s. The end card adds one second, so 2 is expected,
  // as the film has.
  const projeto = await arquivoCom([{ clipes: [clipeDe(0, 1)] }, { tipo: 'audio', clipes: [clipeDe(0, 5)] }]);
  const filme = await video({ segundos: 2, largura: 160, altura: 90 });
  const [, , duracao] = await medir(planoDe(['renderizar', { cartelaFinal: true }]), projeto, filme, ALVOS);
  assert.deepEqual([duracao!.ok, duracao!.alvo], [true, 2]);
});
