import assert from 'node:assert/strict';
import { copyFile, mkdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { exec } from '../../motor/lib/programas/ff.ts';
import { arquivoCom, chamar, clipeDe, pastaNova, recusa, salvo } from '../../testes/agente.ts';
import { esperar, PRAZO_LONGO } from '../../testes/esperar.ts';
import { som } from '../../testes/midia.ts';
import { entradasAudio, estadoGravacao, gravarAudio, pararGravacao } from './gravacao/audio.ts';
import { tratarTake } from './gravacao/tratar.ts';
import { fontesDeGravacao, gravarVideo } from './gravacao/video.ts';

Object.assign(process.env, {
  QUOBRIN_AUDIO_SIMULADO: '1',
  QUOBRIN_VIDEO_SIMULADO: '1',
  QB_PRIMEIRO_QUADRO_MS: '60000',
});
after(() => gravarAudio.encerrar?.());

async function gravarPor(segundos: number, args: object) {
  const take = await chamar(gravarAudio, { segundos, ...args });
  assert.ok('diagnostico' in take);
  return take;
}

test('a recording runs until it is stopped, and lands at its second plus the latency', async () => {
  const projeto = await arquivoCom([{ clipes: [clipeDe(0, 3000)] }]);
  const entrada = (await chamar(entradasAudio)).entradas.find(({ nome }) => nome.endsWith(':tom'))?.nome;
  const { id } = await chamar(gravarAudio, { entrada, de: 2 });
  assert.equal(await recusa(gravarAudio, { entrada }), 'esta trilha já está gravando');
  assert.match(await recusa(pararGravacao, { id, projeto: '/nada.qbrn.json' }), /^projeto não existe/);
  assert.match(await recusa(pararGravacao, { id, projeto, trilha: 't0' }), /não é de áudio$/);
  const temNivel = async (): Promise<boolean> => {
    const { gravadoS, nivel } = await chamar(estadoGravacao, { id });
    return gravadoS > 0.5 && typeof nivel === 'object';
  };
  await esperar('a level', temNivel, PRAZO_LONGO);

  const take = await chamar(pararGravacao, { id, projeto });
  assert.deepEqual([take.diagnostico, take.projeto?.duracao], ['Take íntegro.', 3000]);
  assert.ok(take.duracao > 0.5 && take.duracao < 3000);
  const { caminho, inicio } = (await salvo(projeto)).trilhas[1]!.clipes[0]!;
  assert.deepEqual(
    [caminho, Math.round(inicio * 1000)],
    [take.arquivo, 2000 + Math.round(take.latenciaMedidaMs!)],
  );
  assert.equal(await recusa(pararGravacao, { id }), 'esta gravação não existe (já parou?)');
  assert.equal(await recusa(estadoGravacao, { id }), 'esta gravação não existe ou já terminou');
});

test('a timed take comes back whole, cut short or failed, and a failed one stays out of the project', async () => {
  const projeto = await arquivoCom([{}]);
  const antes = await readFile(projeto, 'utf8');
  const [inteiro, cortado, falho] = await Promise.all([
    gravarPor(0.5, { entrada: 'simulado:tom' }),
    gravarPor(60, { entrada: 'simulado:morre', trilha: 'b' }),
    gravarPor(1, { entrada: 'simulado:travado', trilha: 'c', projeto }),
  ]);
  assert.ok(inteiro.estado === 'pronto' && inteiro.duracao >= 0.5 && inteiro.arquivo.includes('automacao'));
  assert.deepEqual([inteiro.interrompida, cortado.interrompida], [undefined, true]);
  assert.match(cortado.diagnostico, /^Take INCOMPLETO \(a entrada sumiu no meio\)\. Take/);
  assert.deepEqual([falho.estado, falho.duracao, falho.diagnostico], ['falhou', 0, 'arquivo não saiu']);
  assert.match(falho.aviso!, /áudio/);
  assert.equal(await readFile(projeto, 'utf8'), antes);
});

test('levelling works on the cleaned take, or on the raw one when the cleaning failed', async () => {
  const pasta = pastaNova();
  const tratar = async (nome: string) => {
    await copyFile(await som(), join(pasta, nome));
    return chamar(tratarTake, { arquivo: join(pasta, nome), ruido: 'espectral', nivelar: -20 });
  };
  const bom = await tratar('a.wav');
  assert.deepEqual([bom.resultado, bom.falhas], [join(pasta, 'a-limpo-nivelado.wav'), undefined]);
  // A folder stands where the cleaned file would go.
  await mkdir(join(pasta, 'b-limpo.wav', 'ocupado'), { recursive: true });
  const { resultado, falhas } = await tratar('b.wav');
  assert.equal(resultado, join(pasta, 'b-nivelado.wav'));
  assert.match(String(falhas), /^ruído: /);

  const estalos = join(pasta, 'estalos.wav');
  const onda = 'aevalsrc=0.95*sin(5700*t)*exp(-200*mod(t\\,0.5)):d=3';
  await exec(['-v', 'error', '-f', 'lavfi', '-i', onda, estalos]);
  const { nivelado } = await chamar(tratarTake, { arquivo: estalos, nivelar: -12 });
  assert.ok(nivelado!.paraLufs! < -13, 'the loudness that was reached, not the one that was asked for');
  assert.match(nivelado!.aviso!, /^o som ficou abaixo do volume pedido: os picos dele/);
});

test('a listed camera is recorded for the time asked', async () => {
  const fonte = (await chamar(fontesDeGravacao)).cameras[0]?.id;
  assert.equal(await recusa(gravarVideo, { fonte, segundos: 0.5 }), 'segundos deve ficar entre 1 e 3600');
  const take = await chamar(gravarVideo, { fonte, segundos: 1, nome: 'aula' });
  assert.ok(take.estado === 'pronto' && take.duracao > 0 && !take.temAudio);
  assert.match(take.arquivo, /aula-[^/]+\.mp4$/);
});
