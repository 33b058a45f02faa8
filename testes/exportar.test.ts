// Exports as the page starts, follows and cancels them, in the running engine.

import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import {
  copyFileSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { after, before, test } from 'node:test';
import { fileURLToPath } from 'node:url';
import type { RespostaNovaTarefa, RespostaTarefa, ResultadoDoRender } from '../comum/api.ts';
import { registro } from '../comum/registro.ts';
import { pastaRenders } from '../motor/lib/sistema/pastas.ts';
import { EH_WIN } from '../motor/lib/sistema/plataforma.ts';
import { exigirPrograma } from '../motor/lib/sistema/processo.ts';
import { renderizar } from '../motor/quobrin/renderizar.ts';
import { sondar } from '../motor/quobrin.ts';
import { esperar, PRAZO_LONGO } from './esperar.ts';
import { pastaDeTeste, video } from './midia.ts';
import { type Motor, subirMotor } from './motor.ts';
import { vivosCom } from './nativos.ts';

type Tarefa = RespostaTarefa<ResultadoDoRender>;

/**
 * Replaced by the last test, which kills its engine; the helpers and the final stop use whichever
 * engine is current.
 */
let motor: Motor;
before(async () => {
  motor = await subirMotor();
});
after(() => motor.parar());

/**
 * Hands back a refusal like any other answer, so that tests can compare its status and message.
 */
async function pedir(caminho: string, corpo?: unknown): Promise<[number, unknown]> {
  const resposta = await motor.pedir(caminho, corpo);
  return [resposta.status, await resposta.json()];
}

/**
 * For requests that must be accepted: a refusal fails here and shows the engine's answer.
 */
async function exportar(pedido: object): Promise<string> {
  const [status, resposta] = await pedir('/api/render', pedido);
  assert.equal(status, 200, JSON.stringify(resposta));
  return (resposta as RespostaNovaTarefa).id;
}

const ler = async (id: string): Promise<Tarefa> => (await pedir(`/api/tarefa?id=${id}`))[1] as Tarefa;

function lerAte(id: string, oQue: string, condicao: (tarefa: Tarefa) => boolean): Promise<Tarefa> {
  return esperar(
    oQue,
    async () => {
      const tarefa = await ler(id);
      // The condition goes before the check of the state, so that it may also ask for a task that
      // has ended.
      if (condicao(tarefa)) return tarefa;
      // A task that ended otherwise can no longer meet the condition. It fails at once with its
      // log instead of using up the deadline.
      assert.equal(tarefa.estado, 'rodando', tarefa.log);
      return false;
    },
    PRAZO_LONGO,
  );
}

/**
 * Returns for any end, also a failure or a cancellation, so the caller has to check `estado`.
 */
const acabar = (id: string): Promise<Tarefa> =>
  lerAte(id, 'the export to end', ({ estado }) => estado !== 'rodando');

/**
 * The tracks come last, so `campos` can not replace them. A test that needs other tracks spreads
 * the result and sets them itself.
 */
const projeto = (clipe: object, campos: object = {}) => ({
  resolucao: '1080p',
  codec: 'h264',
  encaixe: 'cortar',
  ...campos,
  trilhas: [{ clipes: [clipe] }],
});
const curto = async () => ({ caminho: await video({ largura: 64, altura: 64 }), saida: 0.2 });
/** Nobody waits for its end. */
const longo = async () => ({ caminho: await video({ largura: 64, altura: 64 }), congelar: 600 });

/** An export whose film is being written. */
async function emObras(saida: string): Promise<string> {
  const id = await exportar({ projeto: projeto(await longo(), { saida }), duracaoAlvo: 600 });
  // Progress above zero is the sign that the work has really begun; an accepted request alone
  // would not show that.
  await lerAte(id, 'the export to make progress', ({ progresso }) => progresso > 0);
  return id;
}

function novaPasta(nome: string): string {
  const pasta = join(pastaDeTeste(), nome);
  mkdirSync(pasta);
  return pasta;
}

/** An unfinished film without the number that makes its name one of its own. */
const nomesEm = (pasta: string): string[] =>
  readdirSync(pasta)
    .map((nome) => nome.replace(/\.\w+(?=\.parcial\.)/, ''))
    .sort();

/** Drawn texts are kept for the next export; all else goes, though a moment after the task has ended. */
async function semTemporarios(): Promise<void> {
  // A name such as "quobrin-render…" counts and "quobrin-texto…" does not. The whole temporary
  // folder is looked at, so a test has to end or cancel its own exports first.
  await esperar(
    'the temporary files to go',
    () => !readdirSync(tmpdir()).some((nome) => /^quobrin-(?!texto)/.test(nome)),
  );
}

test('an export is followed to the file that was really written', async () => {
  const antes = Date.now();
  // The requested name has a folder and an extension, neither of which survives: the film lands
  // directly in the renders folder, as .mov because of its codec.
  const id = await exportar({
    projeto: projeto(await curto(), { saida: 'pasta/meu video.mp4', codec: 'prores_proxy' }),
    formatos: ['1:1'],
    destino: 'maxima',
    duracaoAlvo: 0.2,
  });
  // What differs from run to run is taken out, so that the rest can be compared whole. A missing
  // `inicio` becomes 0 and fails the comparison with `antes`.
  const { inicio = 0, segundos, tamanho, log, ...tarefa } = await acabar(id);
  const saida = join(pastaRenders(), 'meu video.mov');
  assert.deepEqual(tarefa, {
    estado: 'pronto',
    progresso: 100,
    saida,
    duracaoAlvo: 0.2,
    formatos: ['1:1'],
    cartelaFinal: false,
  });
  assert.ok(antes <= inicio && inicio <= Date.now());
  // One decimal is required even for a whole number of seconds, which a plain number would not
  // print.
  assert.match(String(segundos), /^\d+\.\d$/);
  assert.match(log, /meu video\.mov/);
  assert.equal(tamanho, statSync(saida).size);
  const { largura, altura, duracao } = await sondar(saida);
  assert.deepEqual([largura, altura, duracao.toFixed(1)], [1080, 1080, '0.2']);
  await semTemporarios();
});

test('a bare project goes among the deliveries under its name, with the end card of the settings', async () => {
  await pedir('/api/config', { cartelaFinal: true });
  // An output of ".." names no file, so the project's name is used, with its colon, space and
  // slash turned into single hyphens.
  const bruto = projeto(await longo(), { nome: 'Ação: 1/2', saida: '..' });
  // The card adds one second to a known length, 12 to 13, while 0 stays 0. In the third case the
  // request's own `false` wins over the setting.
  const casos: [pedido: object, cartelaFinal: boolean, duracaoAlvo: number][] = [
    [bruto, true, 0],
    [{ ...bruto, duracaoAlvo: 12 }, true, 13],
    [{ projeto: bruto, cartelaFinal: false, duracaoAlvo: 12 }, false, 12],
  ];
  // All three go to the same file. Each has to be cancelled before the next, which would otherwise
  // be refused because the name is in use.
  for (const [pedido, ...esperado] of casos) {
    const id = await exportar(pedido);
    const { saida, cartelaFinal, duracaoAlvo } = await ler(id);
    assert.equal(saida, join(pastaRenders(), 'Ação-1-2.mp4'));
    assert.deepEqual([cartelaFinal, duracaoAlvo], esperado);
    const copia = readdirSync(tmpdir()).find((nome) => nome.startsWith('quobrin-render'));
    // The temporary copy may be read and written by its owner alone. Were there none, the folder
    // itself would be examined, whose mode is a different one.
    assert.equal(statSync(join(tmpdir(), copia ?? '')).mode & 0o777, 0o600);
    await pedir('/api/cancelar', { id });
  }
  // Takes the setting back, since the later tests use the same engine.
  await pedir('/api/config', { cartelaFinal: null });
});

test('a failed export tells why, even when other films of its batch came after', async () => {
  const pasta = novaPasta('lote');
  const { caminho } = await curto();
  // The clip bears the very name that the 9:16 film of "v.mp4" would get, so that film has to be
  // refused while the 1:1 film can be made.
  const clipe = join(pasta, 'v-9x16.mp4');
  copyFileSync(caminho, clipe);
  const id = await exportar({
    projeto: projeto({ caminho: clipe, saida: 0.2 }, { saida: join(pasta, 'v.mp4') }),
    formatos: ['9:16', '1:1'],
  });
  const { estado, log, segundos, recusa } = await acabar(id);
  assert.equal(estado, 'falhou');
  assert.ok(segundos);
  assert.match(recusa ?? '', /^a saída ".*v-9x16\.mp4" é o mesmo arquivo .* Nada foi gerado\.$/);
  // The pattern is tied to the end of the log: the reason must be its last words, although another
  // film was finished after the refusal.
  assert.match(log, /❌ a saída ".*v-9x16\.mp4" é o mesmo arquivo do clipe de entrada .* Nada foi gerado\.$/);
  // The clip is still there, beside the one film that could be made.
  assert.deepEqual(readdirSync(pasta), ['v-1x1.mp4', 'v-9x16.mp4']);
});

test('a film whose ducking follows a silenced track is exported without it', async () => {
  const clipe = { ...(await curto()), saida: 0.1 };
  const mudo = { caminho: await video({ largura: 64, altura: 64, tom: 0 }), saida: 0.1, _canais: 0 };
  const audio = { ducking: true, duckingTrilha: 'voz' };
  // The voice is silent in two ways: by a muted track whose clip has sound, and by an audible
  // track whose clip has no channels.
  for (const voz of [{ mudo: true, clipes: [clipe] }, { clipes: [mudo] }]) {
    const trilhas = [{ clipes: [clipe] }, { id: 'voz', ...voz }];
    // These tracks replace the single one that projeto() made.
    const { estado, log } = await acabar(await exportar({ ...projeto(clipe, { audio }), trilhas }));
    assert.equal(estado, 'pronto', log);
  }
});

test('a refused request leaves no task and no file', async () => {
  const texto = { trilhas: [{ tipo: 'texto', textos: [{ texto: 'oi', inicio: 0, fim: 2 }] }] };
  // A film of titles alone counts as empty, whether the project comes bare or wrapped.
  for (const corpo of [texto, { projeto: texto }, {}])
    assert.deepEqual(await pedir('/api/render', corpo), [400, { erro: 'sem clipes' }]);
  // Holds only if the tests before have ended or cancelled their exports.
  assert.deepEqual(await pedir('/api/ocupado'), [200, { rodando: 0, tarefas: [] }]);
  await semTemporarios();
});

test('two exports never write the same file, however each names it', async () => {
  const pasta = novaPasta('saidas');
  const atalho = join(pastaDeTeste(), 'atalho');
  symlinkSync(pasta, atalho);
  const clipe = await longo();
  // Returns the raw answer, because refusals are expected here.
  const para = (saida: string, formatos: string[] = []) =>
    pedir('/api/render', { projeto: projeto(clipe, { saida }), formatos });
  // The refusal quotes the name as it was asked for and gives the id of the task that holds the
  // file.
  const recusa = (nome: string, tarefa: unknown) => [
    409,
    { erro: `já existe uma exportação em andamento para "${nome}" — espere terminar ou cancele-a`, tarefa },
  ];

  const juntas = await Promise.all([para(join(pasta, 'aula.mp4')), para(join(pasta, 'aula.mp4'))]);
  // Either request may win, so they are sorted by status: 200 comes before 409.
  const [[, aceita], recusada] = juntas.sort(([a], [b]) => a - b);
  const { id: aula } = registro(aceita);
  assert.deepEqual(recusada, recusa('aula.mp4', aula));
  // The film's format decides about the extension.
  assert.deepEqual(await para(join(atalho, 'aula.mov')), recusa('aula.mov', aula));

  const [status, lote] = await para(join(pasta, 'curso.mp4'), ['1:1', '9:16']);
  const { id: curso } = registro(lote);
  assert.equal(status, 200);
  // A batch holds the names of all its films from the start, including those whose turn has not
  // come.
  assert.deepEqual(await para(join(pasta, 'curso-9x16.mp4')), recusa('curso-9x16.mp4', curso));
  for (const id of [aula, curso]) await pedir('/api/cancelar', { id });
});

test('an export that lists what it may replace takes the next free name for anything else', async () => {
  const pasta = novaPasta('numeradas');
  const [saida, prores] = [join(pasta, 'aula.mp4'), join(pasta, 'aula.mov')];
  const anteriores = ['aula.mp4', 'aula.mov', 'aula-9x16.mp4', 'aula (2)-1x1.mp4'];
  for (const nome of anteriores) writeFileSync(join(pasta, nome), 'anterior');
  const clipe = { ...(await curto()), saida: 0.1 };
  // The first case finds "aula.mp4" taken. The second may replace the .mp4, but its codec makes a
  // .mov, which is not listed. In the third, number 1 is taken by the 9:16 film and number 2 by
  // the 1:1 film, so the whole batch moves on to 3. The last may replace the .mov and does.
  const casos = [
    [{ substituir: [] }, {}, 'aula (2).mp4'],
    [{ substituir: [saida] }, { codec: 'prores_proxy' }, 'aula (2).mov'],
    [{ substituir: [], formatos: ['9:16', '1:1'] }, {}, 'aula (3)-1x1.mp4'],
    [{ substituir: [prores] }, { codec: 'prores_proxy' }, 'aula.mov'],
  ] as const;
  for (const [pedido, campos, nome] of casos) {
    const id = await exportar({ projeto: projeto(clipe, { saida, formato: '1:1', ...campos }), ...pedido });
    assert.equal((await acabar(id)).saida, join(pasta, nome));
  }
  // Files are told apart by content, not by name: "aula.mov" is missing from the result because
  // the last case replaced it.
  const intactos = readdirSync(pasta).filter(
    (nome) => readFileSync(join(pasta, nome), 'latin1') === 'anterior',
  );
  assert.deepEqual(intactos.sort(), ['aula (2)-1x1.mp4', 'aula-9x16.mp4', 'aula.mp4']);

  // No path rule opens this folder: only what the engine wrote there may be shown and checked.
  const existe = (nome: string) => pedir(`/api/existe?f=${encodeURIComponent(join(pasta, nome))}`);
  assert.deepEqual(await existe('aula (3)-9x16.mp4'), [200, { existe: true }]);
  assert.equal((await existe('aula.mp4'))[0], 403);

  // The plain name and "(2)" are taken by now, so both requests arrive at "aula (3).mp4", and one
  // of them has to be refused.
  const pedido = { projeto: projeto(await longo(), { saida }), substituir: [] };
  const juntas = await Promise.all([pedir('/api/render', pedido), pedir('/api/render', pedido)]);
  const [[, aceita], [status, recusa]] = juntas.sort(([a], [b]) => a - b);
  // The accepted answer carries the id, so it can be sent back as it is. Cancelling before the
  // checks keeps the long export from running on if one of them fails.
  await pedir('/api/cancelar', aceita);
  assert.equal(status, 409);
  assert.match(String(registro(recusa).erro), /"aula \(3\)\.mp4"/);
});

test('a film whose name was taken during the render gets another, and the task names that one', async () => {
  const pasta = novaPasta('tomadas');
  const clipe = { ...(await curto()), saida: 0.1 };
  const casos = [
    ['aula', { substituir: [] }, (saida: string) => writeFileSync(saida, 'alheio')],
    ['curso', {}, (saida: string) => mkdirSync(saida)],
  ] as const;
  for (const [nome, pedido, tomar] of casos) {
    const saida = join(pasta, `${nome}.mp4`);
    const id = await exportar({ projeto: projeto(clipe, { saida, formato: '1:1' }), ...pedido });
    // Done after the request was accepted, when the name was still free. The clash can thus show
    // only once the film is to be put in its place.
    tomar(saida);
    const tarefa = await acabar(id);
    const filme = join(pasta, `${nome} (2).mp4`);
    // The size must be that of the renamed film, not of what took its name.
    assert.deepEqual([tarefa.saida, tarefa.tamanho], [filme, statSync(filme).size]);
  }
  assert.equal(readFileSync(join(pasta, 'aula.mp4'), 'utf8'), 'alheio');
});

test('the output folders are created, and one that can not be is left out', async () => {
  // A plain file where the folder would be, so that it can not be created.
  writeFileSync(join(homedir(), 'Desktop'), '');
  const { pastas } = registro((await pedir('/api/pastas-saida'))[1]);
  // The wrapping and flattening turn an answer of unknown type into a list, so a wrong one fails
  // the comparison instead of throwing.
  assert.deepEqual([pastas].flat().slice(0, 3), [
    { nome: 'Entregas do Quobrin', caminho: pastaRenders() },
    { nome: 'Filmes', caminho: dirname(pastaRenders()) },
    { nome: 'Downloads', caminho: join(homedir(), 'Downloads') },
  ]);
  assert.ok(statSync(join(homedir(), 'Downloads')).isDirectory());
});

test('a cancelled export leaves nothing of itself, and all of the others', async () => {
  const pasta = novaPasta('canceladas');
  writeFileSync(join(pasta, 'aula.mp4'), 'o anterior');
  const [aula, outra] = await Promise.all([
    emObras(join(pasta, 'aula.mp4')),
    emObras(join(pasta, 'aula-2.mp4')),
  ]);
  // The earlier film stays under its name while the new one grows beside it in a partial file.
  assert.deepEqual(nomesEm(pasta), ['aula-2.parcial.mp4', 'aula.mp4', 'aula.parcial.mp4']);

  assert.deepEqual(await pedir('/api/cancelar', { id: aula }), [200, { ok: true }]);
  // Looked at without waiting: the partial file must be gone by the time the cancellation is
  // answered.
  assert.deepEqual(nomesEm(pasta), ['aula-2.parcial.mp4', 'aula.mp4']);
  assert.equal((await ler(outra)).estado, 'rodando');
  // It may be started again at once.
  const deNovo = await exportar({ projeto: projeto(await longo(), { saida: join(pasta, 'aula.mp4') }) });
  for (const id of [outra, deNovo]) await pedir('/api/cancelar', { id });
  assert.deepEqual(readdirSync(pasta), ['aula.mp4']);
  assert.deepEqual(await vivosCom(pasta), []);
  // The old task keeps its own end, though a newer export has used the same name since.
  assert.equal((await ler(aula)).estado, 'cancelado');
  await semTemporarios();
});

test('of two renders to one name, in two processes or in one, the second is refused', async (t) => {
  const pasta = novaPasta('disputada');
  symlinkSync(pasta, `${pasta}-atalho`, 'junction');
  const [saida, peloAtalho] = [join(pasta, 'aula.mp4'), join(`${pasta}-atalho`, 'aula.mp4')];
  const filme = projeto(await curto());
  // Renders within the test's own process, while emObras() has the engine do it.
  const gravar = (saida: string) => renderizar(filme, { saida, aviso: () => {} });
  const id = await emObras(saida);
  // An agent's program may start its renders with another temporary folder than the engine has.
  const { TMPDIR } = process.env;
  t.after(() => Object.assign(process.env, { TMPDIR }));
  // tmpdir() follows this variable, so a claim on the name that was kept in the temporary folder
  // would be missed here.
  process.env.TMPDIR = novaPasta('outra-temporaria');
  await assert.rejects(gravar(peloAtalho), {
    message: `outra exportação já está gravando "${peloAtalho}". Espere que ela termine ou escolha outro nome. Nada foi gerado.`,
  });
  assert.deepEqual(nomesEm(pasta), ['aula.parcial.mp4']);
  await pedir('/api/cancelar', { id });

  // Now both run in this process and start together. Which one wins is open, so the outcomes are
  // sorted.
  const fins = await Promise.allSettled([saida, peloAtalho].map(gravar));
  assert.deepEqual(fins.map(({ status }) => status).sort(), ['fulfilled', 'rejected']);
  assert.deepEqual([readdirSync(pasta), (await sondar(saida)).duracao > 0], [['aula.mp4'], true]);
});

test('two computers that export one name into a shared folder leave two films, and all that was there', async (t) => {
  if (EH_WIN) return t.skip('Windows can not halt a program');
  const pasta = novaPasta('compartilhada');
  const saida = join(pasta, 'aula.mp4');
  // A film of the person's own, which is called like an unfinished one.
  writeFileSync(join(pasta, 'aula.parcial.mp4'), 'da pessoa');
  const filme = projeto({ ...(await curto()), saida: 0.1 }, { formato: '1:1' });
  const casa = novaPasta('outro-computador');
  const arquivo = join(casa, 'aula.qbrn.json');
  writeFileSync(arquivo, JSON.stringify(filme));
  const programa = fileURLToPath(new URL('../motor/quobrin.js', import.meta.url));
  // With a home and a temporary folder of its own, this process has just the output folder in
  // common with the test, as another computer would.
  const outro = spawn(process.execPath, [programa, `--projeto=${arquivo}`, `--saida=${saida}`], {
    env: { ...process.env, HOME: casa, XDG_CONFIG_HOME: casa, TMPDIR: casa },
    stdio: ['ignore', 'ignore', 'inherit'],
  });
  // This computer's whole export falls into the middle of the other one's, once that has let go of the name.
  await esperar(
    'the other computer to begin',
    () => String(nomesEm(pasta)) === 'aula.parcial.mp4,aula.parcial.mp4',
  );
  // Halted, not ended: its partial file stays while the render below runs from start to finish.
  outro.kill('SIGSTOP');
  const feito = await renderizar(filme, { saida, aviso: () => {} });
  outro.kill('SIGCONT');
  // The listener is added in the same turn that wakes the process, so its exit can not be missed.
  // The expected pair is exit code 0 and no signal.
  assert.deepEqual(await esperar('the other computer to end', once(outro, 'exit'), PRAZO_LONGO), [0, null]);

  // Whoever finishes first gets the plain name; the halted one finds it taken and ends as "aula
  // (2).mp4".
  assert.equal(feito.saida, saida);
  assert.deepEqual(readdirSync(pasta).sort(), ['aula (2).mp4', 'aula.mp4', 'aula.parcial.mp4']);
  assert.equal(readFileSync(join(pasta, 'aula.parcial.mp4'), 'utf8'), 'da pessoa');
  for (const nome of ['aula.mp4', 'aula (2).mp4']) assert.ok((await sondar(join(pasta, nome))).duracao > 0);
});

test('an export that the system kills says so, and is cleaned up after', async () => {
  const pasta = novaPasta('morta');
  const id = await emObras(join(pasta, 'aula.mp4'));
  const { stdout } = await exigirPrograma('ps', ['-eo', 'pid=,args=']);
  // The export's process is recognised by its project file in the temporary folder. The line
  // begins with the process id, which parseInt reads; with no such line it gives NaN, and the kill
  // throws.
  const linha = stdout.split('\n').find((texto) => texto.includes(`--projeto=${tmpdir()}`));
  process.kill(Number.parseInt(linha ?? '', 10), 'SIGKILL');
  const { estado, log } = await acabar(id);
  assert.equal(estado, 'falhou');
  assert.match(log, /a exportação parou de repente \(SIGKILL\)$/);
  await semTemporarios();
  // SIGKILL leaves a program no chance to tidy up, so its partial file has to be removed from
  // outside it.
  assert.deepEqual(readdirSync(pasta), []);
});

test('exports end with their engine, also when it is killed', async () => {
  // SIGTERM can be handled by the engine, SIGKILL can not: then the exports have to end without
  // any help from it.
  for (const sinal of ['SIGKILL', 'SIGTERM'] as const) {
    const pasta = novaPasta(sinal);
    await emObras(join(pasta, 'aula.mp4'));
    assert.deepEqual(nomesEm(pasta), ['aula.parcial.mp4']);
    motor.processo.kill(sinal);
    await esperar(
      `the export's programs and partial file to go after ${sinal}`,
      async () => !(await vivosCom(pasta)).length && !readdirSync(pasta).length,
    );
    // The next round, and the stop after the last test, need a running engine.
    motor = await subirMotor();
  }
  // Looked at once without waiting, after the last new engine is up: no render's temporary files
  // may remain from the engines that were stopped.
  assert.deepEqual(
    readdirSync(tmpdir()).filter((nome) => nome.startsWith('quobrin-render')),
    [],
  );
});
