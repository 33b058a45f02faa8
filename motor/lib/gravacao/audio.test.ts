/*
 * Records from simulated cards and from a pretended Mac, then checks the files on disk, the state
 * that callers see and the sentences that a failure gives them. A test usually starts a take with
 * `iniciar`, polls through one of the small helpers until the take has moved on, and then reads it
 * or ends it with `parar`. Tests in the `takes` group run two at a time on the same recorder, so
 * each needs a track name of its own: a track that is recording refuses a second take. The last
 * test changes PATH for the whole process, and nothing may follow it that needs the old one.
 */
import assert from 'node:assert/strict';
import { existsSync, mkdirSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { delimiter, dirname, join } from 'node:path';
import { describe, test } from 'node:test';
import { setTimeout as dormir } from 'node:timers/promises';
import { LISTA_DO_MAC } from '../../../testes/dispositivos.ts';
import { esperar } from '../../../testes/esperar.ts';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { exec } from '../programas/ff.ts';
import { EH_WIN, MAQUINA } from '../sistema/plataforma.ts';
import * as gravacao from './audio.ts';
import { criarInventario, ID_SISTEMA, INVENTARIO } from './audio-io.ts';
import { analisar } from './diagnostico.ts';
import { COMANDO, pararDeOuvir } from './entrada-falada.ts';

// Imports are evaluated before this line, so it reaches only code that reads the variable when it
// is called.
process.env.QUOBRIN_AUDIO_SIMULADO = '1';

/**
 * For takes that end without `parar`, at their set length or by failing.
 */
const ateOFim = ({ id }: { id: string }) => esperar('the take to be over', () => gravacao.take(id));
/**
 * Gives the state itself, not `true`. While the take records, the first half is false, and a
 * missing state gives null, so both keep the wait going.
 */
const ateMudar = ({ id }: { id: string }) =>
  esperar(
    'the take to stop by itself',
    () => gravacao.estado(id)?.estado !== 'gravando' && gravacao.estado(id),
  );
const ateSoar = ({ id }: { id: string }) =>
  esperar('sound', () => (gravacao.estado(id)?.gravadoS ?? 0) > 0.2);

/** The peak and the frequency of the first channel's first half second. */
async function ouvir(arquivo: string): Promise<[pico: number, hz: number]> {
  const args = ['-i', arquivo, '-t', '0.5', '-af', 'pan=mono|c0=c0', '-f', 'f32le', '-'];
  // The bytes are copied because a Buffer can be a view into a larger block: the copy's `buffer`
  // holds these samples alone and starts at 0, as 32-bit floats need.
  const amostras = [...new Float32Array(new Uint8Array(await exec(args, { encoding: 'buffer' })).buffer)];
  // Counts the steps from zero or below to above zero, one for each period of the tone. What comes
  // before the first sample counts as 0.
  const subidas = amostras.filter((valor, i) => valor > 0 && (amostras[i - 1] ?? 0) <= 0).length;
  // Half a second of 440 Hz has about 220 rises: 220 / 5 * 10 is 440. Rounding to tens absorbs a
  // rise lost or gained at the edges, since 219 and 221 give 440 too.
  return [Number(Math.max(...amostras).toFixed(2)), Math.round(subidas / 5) * 10];
}

/** A Mac whose capture program is this shell script. */
function macCom(script: string) {
  const raiz = mkdtempSync(join(pastaDeTeste(), 'mac-'));
  const programa = join(raiz, 'ferramentas/bin/quobrin-captura');
  mkdirSync(dirname(programa), { recursive: true });
  // Without the executable bits the system would refuse to start the script.
  writeFileSync(programa, `#!/bin/sh\n${script}\n`, { mode: 0o755 });
  const nada = async () => '';
  return criarInventario({ ...MAQUINA, sistema: 'darwin', raiz, env: {} }, { ffmpeg: nada, programa: nada });
}

// The stuck card waits for eight seconds, and the others take their turns meanwhile.
describe('takes', { concurrency: 2 }, () => {
  test('a card that never delivers fails its take and leaves no file', async () => {
    // `iniciar` resolves although no sound has come; the failure shows only later, in the take.
    const take = await ateOFim(await gravacao.iniciar({ trilha: 'travada', entrada: 'simulado:travado' }));
    assert.match(take.erro ?? '', /^a placa "simulado:travado" não entregou nenhum áudio em 8 s/);
    assert.deepEqual(
      [take.estado, gravacao.estado(take.id), existsSync(take.arquivo)],
      ['falhou', null, false],
    );
  });

  test('the file holds the chosen channels as they left the card, for at least the set length', async () => {
    // Each row pairs a request with the peak and the frequency to be heard. The channel count as
    // text, '2', must work like the number. The peak of 2 needs 32 bits, which are stored as
    // floats: whole-number samples can't go past full scale.
    for (const [pedido, som] of [
      [{ entrada: 'simulado:esquerdo', canais: '2' }, [0.25, 440]],
      [{ entrada: 'simulado:oito', canal: 3, bits: 16 }, [0.25, 660]],
      [{ entrada: 'simulado:estouro', canais: 2, bits: 32 }, [2, 440]],
    ] as const) {
      const take = await ateOFim(await gravacao.iniciar({ trilha: 'canais', ate: 0.5, ...pedido }));
      assert.deepEqual([take.estado, await ouvir(take.arquivo)], ['pronto', som]);
      // `duracao` and the running count `gravadoS` may differ by less than 0.2 s.
      assert.ok(take.duracao! >= 0.5 && Math.abs(take.duracao! - take.gravadoS) < 0.2, JSON.stringify(take));
      assert.equal(take.estourou > 0, som[0] > 1);
    }
  });

  test('a slow list of cards and a slow card move the take, and two stops share one closed file', async () => {
    const pedido = { trilha: 'lenta', entrada: 'simulado:tom:atraso=300', de: 2, projeto: '../../Aula' };
    // The list of inputs takes a second and comes back empty. With the card's own 300 ms, that
    // makes the 1300 ms expected below.
    const lento = { ...INVENTARIO, entradas: () => dormir(1000, []) };
    // Both calls are made before either can finish, so the second must be refused while the first
    // still waits for the list: the track is taken from the start.
    const [inicio, outro] = await Promise.allSettled([
      gravacao.iniciar(pedido, lento),
      gravacao.iniciar(pedido, lento),
    ]);
    assert.deepEqual(outro, { status: 'rejected', reason: new Error('esta trilha já está gravando') });
    assert.ok(inicio.status === 'fulfilled');
    const { id } = inicio.value;
    await ateSoar({ id });
    const [take, mesmo] = await Promise.all([gravacao.parar(id), gravacao.parar(id)]);
    assert.equal(take, mesmo);
    // The "../../" of the project's name is gone: the file stays inside the folder of takes.
    assert.equal(take.arquivo, join(gravacao.pastaDosTakes(), 'Aula', `${id}.wav`));
    assert.ok(take.latenciaMs >= 1300);
    // The take was asked for at second 2, so a latency of 1350 ms would put its start at 3.35 s.
    assert.equal(Math.round(take.inicioNaLinha * 1000), 2000 + take.latenciaMs);
    await assert.rejects(gravacao.parar(id), { message: 'esta gravação não existe (já parou?)' });

    const wav = readFileSync(take.arquivo);
    // Bytes 4 to 7 of a WAV hold the file's length less 8, so equality shows that the header was
    // completed when the take closed.
    assert.deepEqual([take.interrompida, wav.readUInt32LE(4)], [false, wav.length - 8]);
    // The length comes from the bytes, whatever the header declares.
    wav.writeUInt32LE(3000, wav.indexOf('data') + 4);
    writeFileSync(take.arquivo, wav);
    assert.equal(await gravacao.medirDuracao(take.arquivo), take.duracao);
  });

  test('a card that dies says so, and what it delivered is kept', async () => {
    const { id, interrompida, aviso } = await ateMudar(
      await gravacao.iniciar({ trilha: 'morre', entrada: 'simulado:morre' }),
    );
    assert.equal(interrompida, true);
    assert.match(aviso, /^a gravação PAROU SOZINHA aos \d\.\d s, sem ninguém mandar parar: a entrada sumiu/);
    // A take that stopped by itself waits for `parar`, which still hands over the second of sound
    // that had arrived.
    const take = await gravacao.parar(id);
    assert.deepEqual([take.estado, take.duracao], ['pronto', 1]);
  });

  test('a silent and a clipping card each get their sentence', async () => {
    for (const [perfil, veredito] of [
      ['mudo', 'Este take está mudo — confira o cabo, a entrada e o canal da placa.'],
      ['estouro', 'Este take saturou. Baixe o ganho da placa e regrave.'],
    ]) {
      const take = await ateOFim(
        await gravacao.iniciar({ trilha: 'frases', entrada: `simulado:${perfil}`, ate: 0.2 }),
      );
      assert.equal((await analisar(take.arquivo)).veredito, veredito);
    }
  });

  test('a take that nobody is waiting for is deleted at its set length', async () => {
    const { id, arquivo } = await gravacao.iniciar({
      trilha: 'voz',
      entrada: 'simulado:tom',
      ate: 0.2,
      descartavel: true,
    });
    // Watches the file, because a discarded take leaves no result for `ateOFim` to find.
    await esperar('the file to go', () => !existsSync(arquivo));
    assert.deepEqual([gravacao.estado(id), gravacao.take(id)], [null, null]);
  });

  test("the computer's sound is recorded to the last sample, and no quit line becomes one", async () => {
    // 384000 bytes are 48000 samples * 2 channels * 4 bytes, exactly one second. `exec` puts sleep
    // in the shell's place, so stopping the program leaves no child behind that holds the pipe
    // open.
    const mac = macCom('head -c 384000 /dev/zero; echo "$*" >&2; exec sleep 600');
    const { id } = await gravacao.iniciar({ trilha: 'nativa', entrada: ID_SISTEMA, canais: 2 }, mac);
    // The script prints its arguments after `head` has ended, so once they show up the whole
    // second has been written, and stopping may not lose any of it.
    const dito = await esperar('the source to have written', () => gravacao.estado(id)?.causaFonte);
    assert.equal(dito, '--audio --taxa 48000 --canais 2 --excluir-app app.quobrin.mesa');
    const take = await gravacao.parar(id);
    // ffmpeg reads this sound from its standard input, where a quit command would be taken for
    // samples and make the length differ from 1.
    assert.deepEqual([take.estado, take.duracao, take.codigo], ['pronto', 1, 0]);
  });

  test('a missing permission reaches the person as the instruction, not as an empty take', async () => {
    const mac = macCom('echo "falta a permissão de Gravação de Tela" >&2');
    const { id, estado } = await ateMudar(
      await gravacao.iniciar({ trilha: 'negada', entrada: ID_SISTEMA }, mac),
    );
    const take = await gravacao.parar(id);
    assert.deepEqual(
      [estado, take.estado, take.aviso, take.duracao, existsSync(take.arquivo)],
      ['falhou', 'falhou', 'falta a permissão de Gravação de Tela', 0, false],
    );
  });
});

test('a disarm that overtakes the arming still leaves the input closed', async () => {
  // Both calls start in the same turn, so the stop arrives while the arming is still under way.
  await Promise.all([gravacao.escutar({ entrada: 'simulado:tom' }), gravacao.pararEscuta()]);
  assert.equal(gravacao.nivelDeEscuta(), null);
});

test('a microphone that the system refuses is told as that, in a take, while armed and in a spoken command', {
  skip: EH_WIN && 'needs sh',
}, async () => {
  // ffmpeg says it, and then waits for the first sample for ever.
  const negado =
    '[avfoundation @ 0x7f8] Failed to create AV capture input device: Cannot use Fone de Jo\u00e3o';
  // Stands in for ffmpeg and fails only commands that mention avfoundation. Its first line
  // restores the PATH from before the change below; otherwise the last `exec ffmpeg` would find
  // this script again and loop for ever.
  const ffmpeg = `#!/bin/sh
PATH='${process.env.PATH}'
case "$*" in *avfoundation*) echo '${negado}' >&2; exec sleep 600;; esac
exec ffmpeg "$@"`;
  writeFileSync(join(pastaDeTeste(), 'ffmpeg'), ffmpeg, { mode: 0o755 });
  process.env.PATH = pastaDeTeste() + delimiter + process.env.PATH;
  const mac = criarInventario(
    { ...MAQUINA, sistema: 'darwin', env: {} },
    { ffmpeg: async () => LISTA_DO_MAC, programa: async () => '' },
  );
  const frase = /^o sistema não deixou usar o microfone — .* Privacidade e Segurança › Microfone/;
  const pedido = { trilha: '__comando-voz__', entrada: 'Fone de João' };

  const { id } = await ateMudar(await gravacao.iniciar(pedido, mac));
  const take = await gravacao.parar(id);
  assert.match(take.aviso, frase);
  assert.deepEqual([take.estado, existsSync(take.arquivo)], ['falhou', false]);

  // Arming resolves in spite of the refusal, which reaches the caller later through the level.
  await gravacao.escutar(pedido, mac);
  await esperar('the meter to tell', () => frase.test(gravacao.nivelDeEscuta()?.aviso ?? ''));

  // The same track can record again because `parar` has ended the first take.
  const comando = await ateMudar(await gravacao.iniciar(pedido, mac));
  await assert.rejects(pararDeOuvir(COMANDO, comando.id), { message: frase });
});
