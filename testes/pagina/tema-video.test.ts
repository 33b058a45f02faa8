// From a text to projects on the desk, through the real engine and its tool; only the outside services and the
// audio engine are stand-ins.

import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import type { Page } from 'playwright-core';
import { PRAZO_LONGO } from '../esperar.ts';
import { video } from '../midia.ts';
import { type BancoFingido, CHAVE_DO_BANCO, fingirPexels } from '../pexels.ts';
import { fingirMotorDeAudio } from '../vozes.ts';
import { fingirModelo, fingirWhisper, SEM_WHISPER_DO_APP } from '../whisper.ts';
import { abrirPagina, bancada, nosVideos, porProjeto } from './pagina.ts';
import { esperarTexto } from './projetos.ts';

/**
 * Set once in `before` and closed in `after`. Its `env` points the engine to it, and the first
 * test changes its answers midway through `atender`.
 */
let banco: BancoFingido;

// All of this has to be in place before a test opens a page, because the engine reads the
// variables from the environment it starts in.
before(async () => {
  fingirMotorDeAudio();
  fingirModelo();
  fingirWhisper({ segmentos: [[[' olá', 0, 900]]] });
  banco = await fingirPexels();
  // The engine starts with the first page.
  Object.assign(process.env, banco.env, SEM_WHISPER_DO_APP);
});
after(() => banco.fechar());

/**
 * Goes through the command palette: the typed name finds the command and Enter runs it. The wait
 * at the end lets callers fill in the form at once.
 */
async function abrirDialogo(pagina: Page): Promise<void> {
  await pagina.click('#b-paleta');
  await pagina.fill('#paleta-campo', 'vídeo a partir de uma ideia');
  await pagina.keyboard.press('Enter');
  await pagina.locator('#tema-texto').waitFor();
}

const montar = (pagina: Page) => pagina.getByRole('button', { name: 'Montar o vídeo' }).click();
/**
 * A click toggles the format. 9:16 is on when the form opens, so a click on it takes it away,
 * while one on 16:9 adds a second format.
 */
const marcar = (pagina: Page, formato: string) => pagina.click(`#tema-formatos [value="${formato}"]`);
const dito = (pagina: Page, texto: string) => esperarTexto(pagina, '#aviso', texto);

/** In the settings, where the refusals send the person. */
async function guardarChave(pagina: Page, chave: string): Promise<void> {
  // A refusal leaves the form open, so it is closed before the settings are called up.
  await pagina.keyboard.press('Escape');
  await pagina.evaluate(() => window.FUNCOES.find(({ id }) => id === 'configuracoes')!.executar());
  await pagina.getByRole('tab', { name: 'Modelos de IA' }).click();
  await pagina.fill('#pexels-chave', chave);
  await pagina.click('#pexels-salvar');
  // "Conectado" means that a key is stored, not that it is valid: 'errada' gets this far too, and
  // is refused when a video is built.
  await pagina.locator('.servico .selo', { hasText: 'Conectado' }).waitFor();
  // The stored key is not shown again: the field is empty after saving.
  assert.equal(await pagina.inputValue('#pexels-chave'), '');
  await pagina.keyboard.press('Escape');
}

test('a text becomes two projects with credits, after a refused key and a silent service', async (t) => {
  const pagina = await abrirPagina(t);
  pagina.setDefaultTimeout(PRAZO_LONGO);
  const caminho = await nosVideos(video(), 'antes.mp4');
  // This project is never saved to a file. Its one clip is what the second page offers to bring
  // back further down.
  await porProjeto(pagina, { nome: 'antes', trilhas: [{ clipes: [{ caminho, saida: 1 }] }] });

  await abrirDialogo(pagina);
  // The text and this choice are entered once. The credits still begin with "Oi, gente." after two
  // trips to the settings, so the form has to keep them while it is closed.
  await pagina.click('#tema-fonte [value=roteiro]');
  await pagina.fill('#tema-texto', 'Oi, gente.');
  await montar(pagina);
  await dito(pagina, 'falta a chave do Pexels');
  await guardarChave(pagina, 'errada');
  await abrirDialogo(pagina);
  await pagina.selectOption('#tema-musica', 'nenhuma');
  await montar(pagina);
  await dito(pagina, 'a chave do Pexels não foi aceita');
  await guardarChave(pagina, CHAVE_DO_BANCO);
  await abrirDialogo(pagina);
  await pagina.selectOption('#tema-musica', 'nenhuma');
  // Cuts the connection without an answer, which must read differently from a refused key.
  // `atender(null)` brings the usual answers back.
  banco.atender((res) => res.destroy());
  await montar(pagina);
  await dito(pagina, 'não consegui falar com o Pexels');
  banco.atender(null);
  await marcar(pagina, '16:9');
  await montar(pagina);

  // Waits for the whole build: the field exists once the result is shown, and the long default
  // timeout set above covers the time until then.
  const creditos = await pagina.inputValue('#tema-creditos');
  // The text comes first, then one line for each of the two videos used, then the closing line.
  assert.match(
    creditos,
    /^Oi, gente\.\n\nVídeos: Pexels \(pexels\.com\)\n(· Autora \d+ — \S+\n){2}Editado no Quobrin\.\n$/,
  );
  const relato = await pagina.locator('.dlg-corpo').innerText();
  // 9:16 was opened on the desk, so 16:9 alone is listed among the formats that were saved.
  assert.match(
    relato,
    /^1 cenas · 2 s — revise.*\s+Os outros formatos ficaram salvos:\s+16:9 · .+-16x9\.qbrn\.json\s/,
  );
  await pagina.getByRole('button', { name: 'Copiar créditos' }).click();
  await pagina.locator('#estado.ok', { hasText: 'créditos copiados' }).waitFor();
  // Granted after the button was pressed, so copying itself has to work without it. The test needs
  // it to read the clipboard back.
  await pagina.context().grantPermissions(['clipboard-read']);
  assert.equal(await pagina.evaluate(() => navigator.clipboard.readText()), creditos);
  await pagina.keyboard.press('Escape');

  // What was open before had no file: the next start offers it back.
  const outra = await pagina.context().newPage();
  // A page of the same context shares its storage with the first, which is how it knows of the
  // edit that was left open.
  await outra.goto(`${(await bancada()).origem}/#modo=estudio`);
  await outra.locator('#dialogo', { hasText: 'Havia uma edição em andamento: antes · 1 clipe' }).waitFor();
  await outra.close();

  // Clips and texts are added up for each track, so [1, 1, 1] means three tracks with one item on
  // each.
  const aberto = () =>
    pagina.evaluate(() =>
      window.APP.projeto.trilhas.map(({ clipes, textos }) => clipes.length + textos.length),
    );
  assert.deepEqual(await aberto(), [1, 1, 1]);
  await pagina.click('#topo-exportar');
  await pagina.getByRole('button', { name: 'Renderizar' }).click();
  await pagina.locator('#estado', { hasText: 'Pronto ·' }).waitFor();
});

test('the form tells what is missing, and a late result leaves the person at their work', async (t) => {
  const pagina = await abrirPagina(t);
  const pedidos: unknown[] = [];
  // The route below reads this variable at each poll, so assigning a new object moves the task on
  // from the page's point of view.
  let tarefa: object = { estado: 'rodando', progresso: 0, log: '' };
  await pagina.route('**/api/tema-video', (rota) => {
    pedidos.push(rota.request().postDataJSON());
    return rota.fulfill({ json: { id: 'tem1' } });
  });
  await pagina.route('**/api/tarefa?id=tem1', (rota) => rota.fulfill({ json: tarefa }));
  await porProjeto(pagina, { nome: 'meu' });

  await abrirDialogo(pagina);
  // Trimmed, this leaves two letters, which is too short for a theme. "vasos" passes, and is sent
  // without its spaces.
  await pagina.fill('#tema-texto', ' ab ');
  await montar(pagina);
  await dito(pagina, 'escreva o tema ou o roteiro');
  await pagina.fill('#tema-texto', ' vasos ');
  await marcar(pagina, '9:16');
  await montar(pagina);
  await dito(pagina, 'escolha pelo menos um formato');
  await marcar(pagina, '16:9');
  await pagina.selectOption('#tema-musica', 'minha');
  await montar(pagina);
  await dito(pagina, 'informe o arquivo da música');
  // Spaces and quotes around a pasted path are dropped: the request below carries /a.mp3.
  await pagina.getByLabel('caminho do arquivo de música').fill(' "/a.mp3" ');
  await montar(pagina);
  await pagina.getByText('montando — narração').waitFor();
  // A task that is done but brings no result counts as failed.
  tarefa = { estado: 'pronto', progresso: 100, log: '' };
  await dito(pagina, 'a montagem falhou');
  tarefa = { estado: 'rodando', progresso: 0, log: '' };
  // The language is read when the button is pressed, so this request says 'es'. It goes back to
  // 'pt' at once because the progress text is awaited in Portuguese.
  await pagina.evaluate(() => window.QI18N.definirIdioma('es'));
  await montar(pagina);
  await pagina.evaluate(() => window.QI18N.definirIdioma('pt'));
  await pagina.getByText('montando — narração').waitFor();
  const pedido = { tema: 'vasos', formatos: ['16:9'], musica: '/a.mp3' };
  // Two requests in all: the three forms refused above never reached the engine.
  assert.deepEqual(pedidos, [
    { ...pedido, idioma: 'pt' },
    { ...pedido, idioma: 'es' },
  ]);
  await pagina.keyboard.press('Escape');
  // Another dialog is open when the result arrives. The result must wait behind it, and appears
  // once Escape has closed it.
  await pagina.evaluate(() => void window.abrirDialogo('Outro', 'trabalho'));
  const projetos = [{ formato: '16:9', projeto: '/v/vasos-16x9.qbrn.json' }];
  const resultado = { projetos, cenas: [], duracao: 7, textoCreditos: 'c' };
  tarefa = { estado: 'pronto', progresso: 100, log: '', resultado };
  // Earlier polls answered without a result, so the wait is for the first one that carries it.
  await pagina.waitForResponse(
    async (resposta) => resposta.url().endsWith('id=tem1') && 'resultado' in (await resposta.json()),
  );
  await pagina.keyboard.press('Escape');
  await pagina.getByText('16:9 · /v/vasos-16x9.qbrn.json').waitFor();
  assert.equal(await pagina.evaluate(() => window.APP.projeto.nome), 'meu');
  await pagina.keyboard.press('Escape');

  tarefa = { estado: 'rodando', progresso: 0, log: '' };
  await abrirDialogo(pagina);
  await pagina.fill('#tema-texto', 'vasos');
  await montar(pagina);
  await pagina.getByText('montando — narração').waitFor();
  // The page must find its running task again after a reload. The result is set afterwards, so
  // that it cannot have been shown before.
  await pagina.reload();
  tarefa = { estado: 'pronto', progresso: 100, log: '', resultado };
  await pagina.getByText('16:9 · /v/vasos-16x9.qbrn.json').waitFor();
});
