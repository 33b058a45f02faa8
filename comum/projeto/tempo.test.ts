/*
 * Checks the time arithmetic of `tempo.ts` on partial clips, with no media file at hand. Each test
 * walks a table of inputs and expected seconds; lengths and file times are rounded to the
 * thousandth before comparing, since ramps give endless decimals.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { arredondar } from '../numeros.ts';
import { duracaoDoFilme, duracaoNaTimeline, tempoNoArquivo, tempoNoArquivoComReverso } from './tempo.ts';
import type { Clipe, Trilha } from './tipos.ts';

const SEIS = { entrada: 10, saida: 16 };
/**
 * Speed falls evenly over the six seconds of file, so they last 12 × ln 2 = 8.318 on the timeline.
 */
const FREANDO = { ...SEIS, envelopeVelocidade: '0:1,6:0.5' };

test('a clip has a length on the timeline before its file is measured', () => {
  const casos: [Partial<Clipe>, number][] = [
    [{ entrada: 1, saida: null }, 3],
    [{ entrada: 1, saida: null, _duracaoArquivo: 0 }, 3],
    [{ entrada: 1, saida: null, _duracaoArquivo: 9 }, 8],
    [{ ...SEIS, velocidade: 2 }, 3],
    [{ ...SEIS, _duracaoArquivo: 12 }, 2],
    [{ entrada: 5, saida: 5.02 }, 0.1],
    [{ ...FREANDO, congelar: 3 }, 3],
    [FREANDO, 8.318],
  ];
  for (const [clipe, esperado] of casos)
    assert.equal(arredondar(duracaoNaTimeline(clipe), 3), esperado, JSON.stringify(clipe));
});

test('a moment of the clip is a moment of the file, forwards and reversed', () => {
  // Without a ramp nothing stops at the cut: speed 0 reads as 1, so 7 seconds in gives 10 + 7 =
  // 17, while the reversed reading, 16 - 7 = 9, is held at the entry, 10.
  const casos: [Partial<Clipe>, rel: unknown, adiante: number, reverso: number][] = [
    [{ ...SEIS, velocidade: 2 }, 1, 12, 14],
    [{ ...SEIS, velocidade: 0 }, 7, 17, 10],
    [SEIS, -1, 10, 16],
    [SEIS, 'logo', 10, 16],
    [FREANDO, 4, 13.402, 12.598],
    [FREANDO, 99, 16, 10],
    [{ ...SEIS, envelopeVelocidade: '0:1,20:0.5' }, 99, 16, 10],
    [{ ...SEIS, velocidade: 2, envelopeVelocidade: '0:0.5,6:0.5' }, 5, 12.5, 13.5],
    [{ ...SEIS, velocidade: 2, envelopeVelocidade: '0:1,6:1' }, 1, 12, 14],
    [{ ...SEIS, congelar: 3 }, 2, 10, 16],
    [{ caminho: 'praia.jpg', entrada: 0, saida: 4 }, 2, 0, 0],
  ];
  for (const [clipe, rel, adiante, reverso] of casos) {
    const invertido = { ...clipe, reverso: true };
    // Only the last may differ: `tempoNoArquivo` ignores `reverso`, and a clip that isn't reversed
    // reads forwards in both.
    const lidos = [
      tempoNoArquivo(invertido, rel),
      tempoNoArquivoComReverso(clipe, rel),
      tempoNoArquivoComReverso(invertido, rel),
    ];
    assert.deepEqual(
      lidos.map((t) => arredondar(t, 3)),
      [adiante, adiante, reverso],
      JSON.stringify([clipe, rel]),
    );
  }
});

test('the film ends with its last picture, or with a card that is read on over black', () => {
  // A card ending at 6 outlasts the picture by 0.004, which is within `FRESTA`, so the picture's
  // end stands; 6.5 goes beyond it. The nine seconds of sound never count here.
  const casos: [cartela: number, duracao: number][] = [
    [3, 5.996],
    [6, 5.996],
    [6.5, 6.5],
  ];
  for (const [fim, duracao] of casos) {
    const trilhas = [
      { tipo: 'video', clipes: [{ inicio: 0, entrada: 0, saida: 5.996 }], textos: [] },
      { tipo: 'texto', clipes: [], textos: [{ fim }] },
      { tipo: 'audio', clipes: [{ inicio: 0, entrada: 0, saida: 9 }], textos: [] },
    ] as unknown as Trilha[];
    assert.equal(duracaoDoFilme({ trilhas }), duracao);
  }
});
