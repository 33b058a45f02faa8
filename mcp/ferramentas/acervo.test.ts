/*
 * Runs the beat, skill and indexing tools, with a faked speech model and sound made for the tests.
 * The tests of the index share one state: the aborted scan must leave it empty, because the last
 * test counts its totals from zero. Skills likewise start from none, which the first listing
 * checks.
 */
import assert from 'node:assert/strict';
import { copyFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { test } from 'node:test';
import { importar } from '../../motor/lib/agente/skills.ts';
import { estado, indexar } from '../../motor/lib/fala/acervo.ts';
import { chamar, pastaNova, recusa } from '../../testes/agente.ts';
import { midia } from '../../testes/midia.ts';
import { fingirModelo, fingirWhisper, somDeFala } from '../../testes/whisper.ts';
import { avisoDasBatidas, batidasMusica, indexarAcervo, skills } from './acervo.ts';

fingirModelo();
// One word per file, with its start and end in milliseconds.
fingirWhisper({ segmentos: [[[' olá', 500, 1000]]] });

async function pastaComFala(): Promise<string> {
  const pasta = pastaNova();
  await copyFile(await somDeFala(4, [0, 4]), join(pasta, 'fala.wav'));
  return pasta;
}

test('the first beats of a piece come with its tempo, and with how many there are', async () => {
  // A burst that restarts every 0.5 s and fades fast: 120 a minute, so 12 in 6 s, the first at
  // 0.0.
  const bumbo = "aevalsrc='0.8*sin(380*t)*exp(-20*mod(t,0.5))':s=8000:d=6";
  const arquivo = await midia('bumbo.wav', ['-f', 'lavfi', '-i', bumbo]);
  // The limit goes in as text, as models often send it.
  const { duracao, quantas, bpm, batidas, aviso } = await chamar(batidasMusica, { arquivo, limite: '3' });
  // `quantas` counts all 12 beats, although only 3 come back.
  assert.deepEqual([duracao, quantas, Math.round(bpm!)], [6, 12, 120]);
  assert.deepEqual(
    batidas.map((t) => t.toFixed(1)),
    ['0.0', '0.5', '1.0'],
  );
  assert.match(String(aviso), /^há 12 batidas; devolvi as 3 primeiras/);
});

test('a lower sensitivity is suggested only where it could find a beat', () => {
  // The first two cases lie under the minimum periodicity, the second because a missing value
  // counts as 0; their closing `$` proves that no suggestion follows. At 0.5 a pulse exists, so a
  // lower sensitivity is worth trying. In the last there are beats but no BPM.
  const casos = [
    [{ batidas: [], periodicidade: 0.1, motivo: 'sem pulso' }, /^nenhuma batida marcada — sem pulso$/],
    [{ batidas: [], motivo: 'áudio curto' }, /^nenhuma batida marcada — áudio curto$/],
    [{ batidas: [], periodicidade: 0.5 }, /forte o bastante\. Tente sensibilidade menor/],
    [{ batidas: [1, 2] }, /^poucas batidas/],
  ] as const;
  // The copy is needed because `as const` makes the lists readonly.
  for (const [{ batidas, ...resto }, frase] of casos)
    assert.match(String(avisoDasBatidas({ batidas: [...batidas], bpm: null, ...resto }, 1)), frase);
});

test('skills are listed with what the Director gets of them, and switched by id', async () => {
  const listar = async () => {
    const lista = await chamar(skills);
    // The tool answers either a list or the one skill that it switched; this narrows the type to
    // the list.
    return 'skills' in lista ? lista : assert.fail('no list');
  };
  assert.match(String((await listar()).aviso), /^nenhuma skill importada/);
  const arquivo = join(pastaNova(), 'longa.md');
  await writeFile(arquivo, 'a'.repeat(20_000));
  const { id } = (await importar(arquivo)).skills[0]!;
  const cheia = await listar();
  // An imported skill is on from the start, without a call to switch it on.
  assert.deepEqual([cheia.skills[0]?.bytes, cheia.ligadas, cheia.teto], [20_000, 1, 16_000]);
  // The sum is 38 above the 20,000 letters of the file: what the instruction adds around a skill
  // counts towards the ceiling too.
  assert.match(String(cheia.aviso), /^as skills ligadas somam 20038 caracteres e o teto é 16000/);

  assert.deepEqual(await chamar(skills, { acao: 'desativar', id }), {
    ok: true,
    skill: { id, nome: 'longa', ativa: false },
  });
  // A skill that is off stays in the total but costs the Director no characters, and the notice
  // about the ceiling goes away.
  const { total, ligadas, caracteresNoDiretor, aviso } = await listar();
  assert.deepEqual([total, ligadas, caracteresNoDiretor, aviso], [1, 0, 0, undefined]);
  assert.match(await recusa(skills, { acao: 'ativar' }), /^ativar precisa do id da skill/);
  // The id is given, so that the refusal can only be about the action.
  assert.match(await recusa(skills, { acao: 'apagar', id }), /^ação "apagar" não existe/);
});

test('a scan that is aborted notes nothing against the file that it was hearing', async () => {
  const controle = new AbortController();
  // Aborts at the first sign of progress, when the scan is already under way.
  const opcoes = { signal: controle.signal, aoAndar: () => controle.abort(new Error('cancelada')) };
  await assert.rejects(indexar(await pastaComFala(), opcoes), /cancelada/);
  assert.equal((await estado()).arquivos, 0);
});

test('a second scan hears nothing anew, and still answers the totals of the index', async () => {
  const pasta = await pastaComFala();
  // Nothing but zeros under a video's name: it can't be heard, and has to show up as a failure.
  await writeFile(join(pasta, 'quebrado.mp4'), Buffer.alloc(200_000));
  const arquivo = join(pasta, 'fala.wav');
  // The missing folder is named although the file stands before it in the list.
  assert.match(await recusa(indexarAcervo, { pastas: [arquivo, '/nada'] }), /^a pasta não existe: \/nada$/);
  assert.ok((await recusa(indexarAcervo, { pastas: [arquivo] })).includes(`(informe ${pasta} ou`));

  await chamar(indexarAcervo, { pastas: [pasta] });
  const { total, pulados, ouvidos, falhas, aviso } = await chamar(indexarAcervo, { pastas: [pasta] });
  // Both files are skipped this time, the broken one included, so the one heard and the one failed
  // are the index's numbers, not those of this round.
  assert.deepEqual({ total, pulados, ouvidos, falhas }, { total: 2, pulados: 2, ouvidos: 1, falhas: 1 });
  assert.match(String(aviso), /quebrado\.mp4/);
});
