import assert from 'node:assert/strict';
import { readdir } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { midia, pastaDeTeste } from '../../testes/midia.ts';
import { exec } from '../lib/programas/ff.ts';
import { novoLixo } from '../lib/sistema/lixo.ts';
import { acertarVolume, lerLoudness, type PedidoDeVolume } from './volume.ts';

const ENCODER = ['-c:a', 'aac', '-b:a', '192k'];

/** Two seconds with a click in each half, whose peaks stand far above the loudness, in a film of three. */
async function estalos(): Promise<PedidoDeVolume & { linhas: string[] }> {
  const onda = '(0.06*sin(2*PI*300*t)+0.9*sin(2*PI*900*t)*exp(-60*mod(t,0.5)))';
  const arquivo = await midia('estalos.wav', ['-f', 'lavfi', '-i', `aevalsrc='${onda}|${onda}':s=48000:d=2`]);
  const linhas: string[] = [];
  return {
    entradas: ['-i', arquivo],
    partesAudio: ['[0:a]aformat=channel_layouts=stereo,volume=0.5[mixA]'],
    rotulo: 'mixA',
    duracao: 3,
    alvo: -12,
    argsAudio: ENCODER,
    aviso: (linha) => linhas.push(linha),
    lixo: novoLixo(),
    linhas,
  };
}

async function medir(pedido: PedidoDeVolume, parte: string, rotulo: string) {
  const arquivo = join(pastaDeTeste(), 'final.mp4');
  const grafo = [...pedido.partesAudio, parte, `[${rotulo}]apad=whole_dur=${pedido.duracao}[fim]`].join(';');
  const saida = ['-map', '[fim]', '-t', `${pedido.duracao}`, ...ENCODER, arquivo];
  await exec(['-y', '-v', 'error', ...pedido.entradas, '-filter_complex', grafo, ...saida]);
  const medidor = 'ebur128=metadata=1:peak=true,ametadata=mode=print:file=-';
  const texto = await exec(['-v', 'error', '-i', arquivo, '-af', medidor, '-f', 'null', '-']);
  const ultimo = (campo: string): number =>
    Number(texto.split(`lavfi.r128.${campo}=`).at(-1)!.split('\n')[0]);
  return { I: ultimo('I'), pico: ultimo('true_peak') };
}

test('the encoded sound has the loudness asked for, and no peak above -1 dBTP', async () => {
  const pedido = await estalos();
  const { parte, rotulo } = await acertarVolume(pedido);
  // Of a shorter film whose peaks lie at the ceiling, loudnorm leaves next to nothing.
  const curto = { ...(await estalos()), duracao: 2, partesAudio: ['[0:a]volume=0.973[mixA]'] };
  const doCurto = await acertarVolume(curto);
  for (const { I, pico } of [
    await medir(pedido, parte, rotulo),
    await medir(curto, doCurto.parte, doCurto.rotulo),
  ]) {
    assert.ok(Math.abs(I - -12) < 0.1, `${I} LUFS`);
    assert.ok(pico <= 0.892, `peak ${pico}`);
  }
  // Reaching it takes both.
  assert.match(parte, /,volume=\d\.\d{3}dB,alimiter=limit=0\.8/);
  assert.equal(pedido.linhas[0], '  📊 normalizando para -12 LUFS (medido -24.9, duas passagens)');
  assert.match(
    pedido.linhas[1]!,
    /^ {2}📊 conferido no arquivo final: -12\.0 LUFS · pico real -1\.\d dBTP \(corrigido \+1\.\d\d dB\)$/,
  );
  assert.deepEqual(await restos(), []);
});

test('what can not be measured gets the plain chain, and a cancelled render stops', async () => {
  const pedido = await estalos();
  const casos: [Partial<PedidoDeVolume>, RegExp][] = [
    // Silence has no loudness.
    [{ partesAudio: ['[0:a]volume=0[mixA]'] }, /passagem única — a medição falhou/],
    [{ argsAudio: ['-c:a', 'nenhum'] }, /medido -24\.9, duas passagens/],
  ];
  for (const [diferente, linha] of casos) {
    const linhas: string[] = [];
    const { parte } = await acertarVolume({ ...pedido, ...diferente, aviso: (l) => linhas.push(l) });
    assert.equal(linhas.length, 1);
    assert.match(linhas[0]!, linha);
    assert.match(parte, /,loudnorm=I=-12:TP=-1\.0:LRA=11[^,]*,aformat=[^,]*\[audFim\]$/);
  }

  const cancelar = new AbortController();
  const aviso = (): void => cancelar.abort();
  await assert.rejects(acertarVolume({ ...pedido, aviso, signal: cancelar.signal }), { name: 'AbortError' });
  assert.deepEqual(await restos(), []);
});

const restos = async (): Promise<string[]> =>
  (await readdir(tmpdir())).filter((nome) => nome.startsWith('qb-loud'));

test("loudnorm's report is used only when its second pass can take it", () => {
  const relato = (input_i: string): string =>
    `[Parsed_loudnorm_0 @ 0x1] {x}\n{ "input_i" : "${input_i}", "input_tp" : "-6.94", "input_lra" : "0.60",
    "input_thresh" : "-22.26", "output_i" : "-14.18", "target_offset" : "0.18" }\n`;
  assert.equal(lerLoudness(relato('-12.26'))?.input_i, '-12.26');
  for (const texto of [relato('-inf'), relato('2.10'), relato('nan'), '', '} {', '{}', 'null'])
    assert.equal(lerLoudness(texto), null, texto);
});
