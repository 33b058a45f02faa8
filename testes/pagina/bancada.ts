// Starts engine and browser, and puts media and projects before the page: for tests and for measures.

import { existsSync } from 'node:fs';
import { copyFile, mkdir, readdir, rename, rm } from 'node:fs/promises';
import { homedir } from 'node:os';
import { delimiter, dirname, join } from 'node:path';
import { type Browser, type BrowserContext, chromium, type Page } from 'playwright-core';
import { normalizar } from '../../motor/lib/filme/projeto.ts';
import { pastaDeRascunhos } from '../../motor/lib/mesa/rascunhos.ts';
import { pastaVideos } from '../../motor/lib/sistema/plataforma.ts';
import type { Globais } from '../../painel/globais.ts';
import { esperar, PRAZO } from '../esperar.ts';
import { type Motor, subirMotor } from '../motor.ts';
import { comFontes } from './pilha.ts';

declare global {
  interface Window extends Globais {}
}

export type OpcoesDaPagina = {
  /** What follows the "#"; the studio unless it says otherwise. */
  endereco?: string;
  largura?: number;
  altura?: number;
  /** Runs before the page loads: for routes, scripts and storage. */
  antes?: (pagina: Page) => Promise<unknown>;
  /** False for a page that will never be ready. */
  esperar?: boolean;
};

export type Bancada = {
  motor: Motor;
  navegador: Browser;
  origem: string;
  abrir: (opcoes?: OpcoesDaPagina) => Promise<{ pagina: Page; erros: string[] }>;
  desmontar: () => Promise<void>;
};

const ARGUMENTOS = [
  ...['--disable-quic', '--no-first-run', '--disable-background-networking', '--disable-component-update'],
  ...['--disable-sync', '--autoplay-policy=no-user-gesture-required'],
  // WebGL without a GPU.
  ...['--use-angle=swiftshader', '--enable-unsafe-swiftshader'],
  // Everything else is drawn several times as fast without the emulated one.
  ...['--disable-gpu-compositing', '--disable-gpu-rasterization', '--disable-accelerated-2d-canvas'],
  // Each profile would start processes for the browser's own bars, which cost more than the page.
  '--disable-features=SpareRendererForSitePerProcess,WebUIOmniboxPopup,WebUIOmniboxAimPopup,InitialWebUI,Translate,MediaRouter,PaintHolding',
];

/** Every card's panel asks for the system's voices, and the browser logs Linux's refusal as an error. */
const SISTEMA_SEM_VOZES = /status of 501 .*\/api\/vozes/;

/**
 * The same engine without the browser's windows and services, which cost as much as the page. The measures
 * keep the whole browser, for which their figures were set.
 */
const MAIS_LEVES = process.env.NODE_TEST_CONTEXT ? ['chromium-headless-shell'] : [];

const INSTALADOS = [
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
];

/** `env` is for the engine, `argumentos` for the browser. */
export async function montarBancada(
  env: NodeJS.ProcessEnv = {},
  argumentos: readonly string[] = [],
): Promise<Bancada> {
  await criarPastaDeVideos();
  const [motor, navegador] = await Promise.all([
    subirMotor(env),
    chromium.launch({ executablePath: acharChromium(MAIS_LEVES), args: [...ARGUMENTOS, ...argumentos] }),
  ]);
  const origem = `http://127.0.0.1:${motor.porta}`;
  return {
    motor,
    navegador,
    origem,
    async abrir({ endereco = 'modo=estudio', largura = 1440, altura = 900, antes, esperar = true } = {}) {
      const contexto = await navegador.newContext({ viewport: { width: largura, height: altura } });
      contexto.setDefaultTimeout(PRAZO);
      const pagina = await contexto.newPage();
      const erros: string[] = [];
      pagina.on('pageerror', (erro) => erros.push(comFontes(erro.stack ?? erro.message)));
      pagina.on('console', (linha) => {
        const erro = `${linha.text()} ${linha.location().url}`;
        if (linha.type() === 'error' && !SISTEMA_SEM_VOZES.test(erro)) erros.push(erro);
      });
      // The engine would offer what the last test's page has left, and what that may still be sending.
      await apagarRascunhos();
      await pagina.route(
        '**/api/rascunhos',
        (rota) =>
          rota.request().method() === 'GET' ? rota.fulfill({ json: { rascunhos: [] } }) : rota.fallback(),
        { times: 1 },
      );
      await antes?.(pagina);
      await pagina.goto(`${origem}/#${endereco}`);
      if (esperar) await pronta(pagina);
      return { pagina, erros };
    },
    async desmontar() {
      await Promise.all([navegador.close(), motor.parar()]);
    },
  };
}

/** The errors but the first of each that matches: a watch may ask once more for what has just ended, and no oftener. */
export function semTardios(erros: readonly string[], tardio: RegExp): string[] {
  return erros.filter((erro, i) => !tardio.test(erro) || erros.indexOf(erro) < i);
}

/** A browser of its own, whose profile lies in this folder and outlasts it. */
export async function abrirPerfil(pasta: string): Promise<BrowserContext> {
  const contexto = await chromium.launchPersistentContext(pasta, {
    executablePath: acharChromium(),
    args: ARGUMENTOS,
    timeout: PRAZO,
  });
  contexto.setDefaultTimeout(PRAZO);
  return contexto;
}

/** Until start-up has ended and the first screen has been measured and fitted. */
export async function pronta(pagina: Page): Promise<void> {
  await pagina.waitForFunction(() => performance.getEntriesByName('pronto').length > 0);
  // The library's first folder comes beside the rest, and would arrive in the middle of a test.
  await pagina.waitForFunction(() => document.querySelector('#estado')?.textContent !== 'lendo pasta…');
  await quadros(pagina, 3);
}

export async function quadros(pagina: Page, quantos = 2): Promise<void> {
  await esperar(
    `${quantos} frames of the page`,
    pagina.evaluate(async (faltam) => {
      while (faltam-- > 0) await new Promise(requestAnimationFrame);
    }, quantos),
  );
}

/** The labels of the undo steps, the oldest first. */
export function passos(pagina: Page): Promise<string[]> {
  return pagina.evaluate(() => window.APP.desfazer.map(({ rotulo }) => rotulo));
}

/** From now on the page's timers move only with `clock.runFor`. A clock that is merely installed runs on. */
export async function pararRelogio(pagina: Page): Promise<void> {
  await pagina.clock.install();
  await pagina.clock.pauseAt(Date.now() + 60_000);
}

/** A copy of a sample in the person's videos folder, where the page may use it. */
export async function nosVideos(amostra: string | Promise<string>, nome: string): Promise<string> {
  await criarPastaDeVideos();
  const caminho = join(pastaVideos(), nome);
  await mkdir(dirname(caminho), { recursive: true });
  // The last test's page may still have the engine read a film of this name.
  await copyFile(await amostra, `${caminho}.novo`);
  await rename(`${caminho}.novo`, caminho);
  return caminho;
}

/** Puts a project in place as a new one; what it leaves out takes the defaults. */
export async function porProjeto(pagina: Page, projeto: object): Promise<void> {
  const texto = JSON.stringify(normalizar(projeto));
  await pagina.evaluate((novo) => window.trocarProjeto(JSON.parse(novo), { motivo: 'novo' }), texto);
  await quadros(pagina, 3);
}

/** The engine offers the folders that exist when it starts, and `pastaVideos` falls back to one that it doesn't. */
async function criarPastaDeVideos(): Promise<void> {
  await mkdir(join(homedir(), process.platform === 'win32' ? 'Videos' : 'Movies'), { recursive: true });
}

/** The folder stays: a page that is still open may be having a draft written there, which would fail and be logged. */
async function apagarRascunhos(): Promise<void> {
  const nomes = await readdir(pastaDeRascunhos()).catch(() => []);
  const copias = nomes.filter((nome) => nome.endsWith('.json'));
  await Promise.all(copias.map((nome) => rm(join(pastaDeRascunhos(), nome), { force: true })));
}

function acharChromium(preferidos: readonly string[] = []): string {
  const pastas = (process.env.PATH ?? '').split(delimiter);
  const nomes = [...preferidos, 'chromium', 'chromium-browser', 'google-chrome'];
  const achado = [...nomes.flatMap((nome) => pastas.map((pasta) => join(pasta, nome))), ...INSTALADOS].find(
    existsSync,
  );
  if (!achado) throw new Error('no Chromium on this machine: `npm test` installs it');
  return achado;
}
