// The agent interface through the official client: a whole film, and clients that leave in the middle of real
// renders and recordings.

import assert from 'node:assert/strict';
import { existsSync, readdirSync, statSync } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import type { Conferencia } from '../comum/api.ts';
import { salvar } from '../motor/lib/filme/projeto.ts';
import { medirDuracao } from '../motor/lib/gravacao/audio.ts';
import { rodar } from '../motor/lib/programas/ff.ts';
import { sondar } from '../motor/lib/programas/sonda.ts';
import { vive } from '../motor/lib/sistema/dono.ts';
import { type Agente, conectar } from './agente/programa.ts';
import { arquivoCom, clipeDe, projetoCom } from './agente.ts';
import { esperar, PRAZO_LONGO } from './esperar.ts';
import { video } from './midia.ts';
import { vivosCom } from './nativos.ts';
import { fingirModelo, fingirWhisper, SEM_WHISPER_DO_APP } from './whisper.ts';

/**
 * Each test starts a server of its own with `conectar` and closes it through `t.after`. The first
 * drives one small project by tool calls from an empty folder to a finished film, then reads that
 * film back. The other two share `renderEmCurso`, which returns only when a render is writing, so
 * that an abort or a close strikes it halfway; afterwards they look at what is left in its folder
 * and which processes still name it.
 */
const clipeCurto = async () =>
  clipeDe(0, 0.2, { caminho: await video({ segundos: 0.2, largura: 64, altura: 36 }) });

/** Returns once ffmpeg is writing a film that is too long to be finished during the test. */
async function renderEmCurso({ chamar }: Agente, signal = new AbortController().signal) {
  // The second clip starts at 900 s, so the film ends at 900.2 s although it holds only 0.4 s of
  // pictures.
  const clipes = [await clipeCurto(), { ...(await clipeCurto()), inicio: 900 }];
  const projeto = await arquivoCom([{ clipes }], { resolucao: '1080p', formato: '1:1', encaixe: 'barras' });
  const pasta = join(dirname(projeto), 'filmes');
  const pedido = { projeto, saida: join(pasta, 'final.mov') };
  // The rejection is expected from the start: it may come while nobody awaits it, and Node would
  // count that as unhandled.
  const recusado = assert.rejects(chamar('renderizar', pedido, { signal }));
  // Beside it a lock comes and goes.
  const parciais = (): string[] => readdirSync(pasta).filter((nome) => nome.includes('.parcial.'));
  const tamanhos = (): number[] => parciais().map((nome) => statSync(join(pasta, nome)).size);
  // The folder is looked for first because `readdirSync` throws without it. The 0 stands in while
  // there is no partial file, where `Math.max()` of nothing would give -Infinity.
  await esperar('the partial film', () => existsSync(pasta) && Math.max(0, ...tamanhos()) > 0, PRAZO_LONGO);
  // `recusado` travels inside an object, since an async function that returned it bare would wait
  // for the render to fail.
  return { pedido, pasta, recusado };
}

test('a talk becomes a captioned vertical film, which is measured', async (t) => {
  fingirModelo();
  fingirWhisper({ segmentos: [[[' olá', 0, 900]]] });
  const { chamar, fechar } = await conectar(SEM_WHISPER_DO_APP);
  t.after(fechar);
  const fala = await video({ largura: 64, altura: 36, fps: 24, imagem: 'color=c=black' });
  const projeto = 'aula.qbrn.json';
  await chamar('criar_projeto', { caminho: projeto, formato: '9:16', fps: 24, encaixe: 'barras' });
  await chamar('importar', { projeto, arquivos: [fala], manterFormato: true });
  await chamar('legendar', { projeto });
  // The server runs in a folder of its own, so the answer must hold an absolute path for `sondar`
  // and ffmpeg to find the film from here.
  const { arquivo } = await chamar<{ arquivo: string }>('renderizar', { projeto, saida: 'aula.mp4' });

  const { resumo, itens } = await chamar<Conferencia>('conferir', { arquivo, duracaoEsperada: 1 });
  assert.deepEqual([resumo.medidos, itens.find(({ id }) => id === 'duracao')?.ok], [3, true]);
  const { largura, altura } = await sondar(arquivo);
  assert.deepEqual([largura, altura], [1080, 1920]);
  // One grey frame without a header is one byte for each pixel, 1080 × 1920 = 2,073,600 of them.
  // The source is black, so a byte above 128 has to come from the caption.
  const emCinza = ['-ss', '0.8', '-i', arquivo, '-frames:v', '1', '-pix_fmt', 'gray', '-f', 'rawvideo', '-'];
  const { stdout: quadro } = await rodar(emCinza, { encoding: 'buffer' });
  assert.ok(
    quadro.some((luz) => luz > 128),
    'the caption shows on the black picture',
  );
});

test('a cancelled render leaves no file and no process, and the same call at once succeeds', async (t) => {
  const agente = await conectar();
  t.after(agente.fechar);
  const controle = new AbortController();
  const { pedido, pasta, recusado } = await renderEmCurso(agente, controle.signal);
  // The long film's project is overwritten while it renders, so the same request now means 0.2 s
  // of film and can finish.
  await salvar(projetoCom([{ clipes: [await clipeCurto()] }], { resolucao: '1080p' }), pedido.projeto);

  controle.abort();
  // The second call goes out before the first has been seen to fail, so it meets whatever the
  // cancelled render is still clearing away.
  const [{ arquivo }] = await Promise.all([agente.chamar('renderizar', pedido), recusado]);
  // The request said final.mov, yet the film is an mp4.
  assert.equal(arquivo, join(pasta, 'final.mp4'));
  assert.deepEqual([await readdir(pasta), await vivosCom(pasta)], [['final.mp4'], []]);
});

test('closing the client ends a render and a recording, and keeps the take', async (t) => {
  const agente = await conectar({ QUOBRIN_AUDIO_SIMULADO: '1' });
  t.after(agente.fechar);
  const take = await agente.chamar<{ id: string; arquivo: string }>('gravar_audio', {
    entrada: 'simulado:tom',
  });
  // A missing `gravadoS` becomes NaN, which is not above 0.3, so the wait simply goes on.
  const gravado = async () => Number((await agente.chamar('estado_gravacao', { id: take.id })).gravadoS);
  await esperar('sound', async () => (await gravado()) > 0.3, PRAZO_LONGO);
  const { pasta, recusado } = await renderEmCurso(agente);

  await Promise.all([agente.fechar(), recusado]);
  await esperar('the server to end', async () => !(await vive({ pid: agente.pid, inicio: null })));
  // The server's children may outlast it for a moment, hence the wait for each path: the folder
  // for the render, the take's file for the recorder.
  for (const caminho of [pasta, take.arquivo])
    await esperar(`no process with ${caminho}`, async () => (await vivosCom(caminho)).length === 0);
  assert.ok((await medirDuracao(take.arquivo)) > 0.3);
});
