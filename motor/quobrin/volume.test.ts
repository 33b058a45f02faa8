import assert from 'node:assert/strict';
import { readdir } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { midia, pastaDeTeste } from '../../testes/midia.ts';
import { exec } from '../lib/programas/ff.ts';
import { novoLixo } from '../lib/sistema/lixo.ts';
import { acertarVolume, type PedidoDeVolume } from './volume.ts';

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
  // Of a shorter film, whose peaks lie at the ceiling.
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
  assert.match(parte, /,volume=\d+\.\d{3}dB,alimiter=limit=0\.8/);
  assert.equal(pedido.linhas[0], '  📊 normalizando para -12 LUFS (medido -24.6, duas passagens)');
  assert.match(
    pedido.linhas[1]!,
    /^ {2}📊 conferido no arquivo final: -12\.0 LUFS · pico real -1\.\d dBTP \(corrigido \+1\d\.\d\d dB\)$/,
  );
  assert.deepEqual(await restos(), []);
});

test('all of a film is lifted alike, never by more than 20 dB, and hiss alone by nothing', async () => {
  // A voice of four seconds over a quiet bed that goes on for as long.
  const onda = (voz: number, fundo: number) =>
    `(${voz}*lt(t,4)*sin(2*PI*300*t)*(0.6+0.4*sin(2*PI*3*t))+${fundo}*sin(2*PI*440*t))`;
  const casos: [voz: number, fundo: number, ganho: number, linha: RegExp][] = [
    [0.05, 0.002, 15, /conferido no arquivo final: -14\.0 LUFS/],
    [0.012, 0.0005, 20, /⚠️ {2}a gravação é baixa demais para -14 LUFS: o filme ficou em -\d\d\.\d LUFS$/],
    [0, 0.0008, 0, /⚠️ {2}quase não há som \(medido -6\d\.\d LUFS\): .* ponha uma música$/],
  ];
  for (const [voz, fundo, ganho, linha] of casos) {
    const som = `aevalsrc='${onda(voz, fundo)}|${onda(voz, fundo)}':s=48000:d=8`;
    const linhas: string[] = [];
    const { parte } = await acertarVolume({
      ...(await estalos()),
      entradas: ['-f', 'lavfi', '-i', som],
      partesAudio: ['[0:a]anull[mixA]'],
      duracao: 8,
      alvo: -14,
      aviso: (uma) => linhas.push(uma),
    });
    assert.match(linhas.at(-1)!, linha);
    const dado = Number(/,volume=([\d.]+)dB/.exec(parte)?.[1] ?? 0);
    assert.ok(Math.abs(dado - ganho) < 3 && dado <= 20, `${dado} dB`);
    assert.doesNotMatch(parte, /loudnorm/);
  }
});

test('what can not be measured is less exact, and a cancelled render stops', async () => {
  const pedido = await estalos();
  const casos: [Partial<PedidoDeVolume>, linha: RegExp, parte: RegExp][] = [
    [{ argsAudio: ['-c:a', 'nenhum'] }, /medido -24\.\d, duas passagens/, /,volume=12\.\d+dB,alimiter/],
    [
      { partesAudio: ['[0:a]nenhum[mixA]'] },
      /normalizando para -12 LUFS \(passagem única — a medição falhou\)/,
      /,loudnorm=I=-12:TP=-1\.0:LRA=11,aformat=[^,]*stereo\[/,
    ],
  ];
  for (const [diferente, linha, esperada] of casos) {
    const linhas: string[] = [];
    const { parte } = await acertarVolume({ ...pedido, ...diferente, aviso: (l) => linhas.push(l) });
    assert.equal(linhas.length, 1);
    assert.match(linhas[0]!, linha);
    assert.match(parte, esperada);
  }

  const cancelar = new AbortController();
  const { signal } = cancelar;
  const preparo = acertarVolume({ ...pedido, signal });
  cancelar.abort();
  await assert.rejects(preparo, { name: 'AbortError' });
  assert.deepEqual(await restos(), []);
});

const restos = async (): Promise<string[]> =>
  (await readdir(tmpdir())).filter((nome) => nome.startsWith('qb-loud'));
