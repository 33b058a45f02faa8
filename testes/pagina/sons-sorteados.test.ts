// What the preview plays beside what the film holds, where a talk, songs and further voices come to the film by chance: by any
// door of the page, and in any order. QUOBRIN_FILMES asks for so many new films.

import assert from 'node:assert/strict';
import { basename } from 'node:path';
import { after, test } from 'node:test';
import type { Page, Route } from 'playwright-core';
import { fimDoClipe, type Projeto } from '../../comum/projeto.ts';
import { type Acaso, criarAcaso, sementes } from '../acaso.ts';
import { esperar } from '../esperar.ts';
import { type Filme, filmar, tom } from '../filme.ts';
import { midia, video } from '../midia.ts';
import { dizer } from '../palavras.ts';
import { deixarOuvido } from '../whisper.ts';
import { montarBancada, nosVideos, porProjeto, quadros } from './bancada.ts';
import { SEM_MINIATURAS } from './marcados.ts';
import { levarAgulha } from './previa-parada.ts';

/** One for each door by which another voice comes. */
const SEMPRE = 3;
const QUADRO = { L: 32, A: 32 };
const DURA = 8;
/** Frames. The preview makes an element for a sound once the needle is near. Counted, as a slow machine is slow at both. */
const OLHADAS = 300;
/** dB by which the film may be off: its short fades and the steps of a volume line. */
const FOLGA = 1;
/** dB by which a song may give way to the voices. */
const CEDE = 24;
/** Seconds. */
const JANELA = 0.1;
/** A gain that nobody hears. */
const SILENCIO = 0.01;
/** Seconds over which the song of "Música" fades out. */
const SUMICO = 1.5;

/** Each file is one tone, in hertz, by which it is known in the film. */
const TONS = { fala: 1100, cancao: 1700, outra: 2300, nota: 2900, narrada: 3500, rec: 440 };
type Som = keyof typeof TONS;
const SONS = Object.keys(TONS) as Som[];
const AMPLITUDE = 0.15;
/** Of the simulated card: half of what both its channels hold, on either side. */
const GRAVADA = 0.125 * Math.SQRT1_2;

const SEM_PLACA = { skip: process.platform === 'win32' && 'the simulated card needs a named pipe' };

const { abrir, desmontar } = await montarBancada({ QUOBRIN_AUDIO_SIMULADO: '1' });
after(desmontar);

test(
  'the film plays each voice as loud as the preview, whatever came to it, and when',
  SEM_PLACA,
  async () => {
    const arquivos = await criarArquivos();
    const { pagina, erros } = await abrir(SEM_MINIATURAS);
    await fingirMotores(pagina, arquivos);
    const falhas: string[] = [];
    for (const semente of sementes(SEMPRE, process.env.QUOBRIN_FILMES)) {
      const acaso = criarAcaso(semente);
      await porProjeto(pagina, { formato: '1:1', fps: 10 });
      const feitos: string[] = [];
      for (const [nome, chegar] of sortearChegadas(acaso, semente)) {
        await levarAgulha(pagina, Math.floor(acaso() * 4));
        feitos.push(nome);
        await chegar(pagina, arquivos);
      }
      const projeto: Projeto = await pagina.evaluate(() => window.APP.projeto);
      const filme = await filmar(projeto, QUADRO);
      const diferentes = await comparar(pagina, projeto, filme);
      falhas.push(...diferentes.map((uma) => `seed ${semente}, ${feitos.join(', ')}: ${uma}`));
    }
    assert.deepEqual(falhas, []);
    assert.deepEqual(erros, []);
  },
);

type Arquivos = Record<Exclude<Som, 'rec'>, string>;
type Chegada = (pagina: Page, arquivos: Arquivos) => Promise<unknown>;

const importar =
  (som: keyof Arquivos): Chegada =>
  async (pagina, arquivos) => {
    const entraram = await clipes(pagina);
    await pagina.click('#abas-esq [data-aba=midia]');
    const [seletor] = await Promise.all([pagina.waitForEvent('filechooser'), pagina.click('#e-importar')]);
    await seletor.setFiles(arquivos[som]);
    await maisQue(pagina, entraram);
  };

const daReceita =
  (som: keyof Arquivos): Chegada =>
  (pagina, arquivos) =>
    pagina.evaluate((musica) => window.SIMPLES.passoMusica(musica), arquivos[som]);

const FALA: Record<string, Chegada> = { 'a talk': importar('fala') };

const CANCAO: Record<string, Chegada> = {
  'a dropped song': importar('cancao'),
  'a song by "Música"': daReceita('cancao'),
  async 'a made song'(pagina) {
    const entraram = await clipes(pagina);
    await pagina.evaluate(() => void window.QAUDIO.dialogoTrilha());
    await pagina.click('#tri-criar');
    await pagina.locator('#dialogo button', { hasText: 'Pôr na timeline' }).click();
    await maisQue(pagina, entraram);
  },
};

const OUTRA_VOZ: Record<string, Chegada> = {
  'a dropped voice': importar('nota'),
  async 'a narration'(pagina) {
    const entraram = await clipes(pagina);
    await pagina.evaluate(() => window.selecionar(null));
    await pagina.click('#abas-esq [data-aba=audio]');
    await pagina.click('#ca-narrar');
    await pagina.fill('#cartela-texto', 'O pão custa dez reais.');
    await pagina.click('.narrar-por');
    await maisQue(pagina, entraram);
  },
  async 'a recording'(pagina) {
    const entraram = await clipes(pagina);
    await pagina.click('#abas-esq [data-aba=audio]');
    await pagina.click('#ca-gravar');
    await pagina.locator('#rec-pico', { hasText: /-?\d/ }).waitFor();
    await pagina.keyboard.press('r');
    await pagina.locator('#rec-tempo', { hasText: /^00:0[1-9]/ }).waitFor();
    await pagina.keyboard.press('r');
    await maisQue(pagina, entraram);
    await pagina.click('#rec-desarmar');
    await deixarOuvido(await pagina.evaluate(() => window.REC.ultimoTake!.arquivo), []);
  },
};

const DEPOIS: Record<string, Chegada> = {
  'another song by "Música"': daReceita('outra'),
  '"Fazer tudo"': (pagina) => pagina.evaluate(() => window.SIMPLES.passoTudo()),
};

/** A talk, a song and another voice, and perhaps something after them. Seeds in a row take the voice through all its doors. */
function sortearChegadas(acaso: Acaso, semente: number): [nome: string, Chegada][] {
  const uma = (portas: Record<string, Chegada>, qual = acaso()): [string, Chegada] => {
    const todas = Object.entries(portas);
    return todas[Math.floor(qual * todas.length)]!;
  };
  const trio = [uma(FALA), uma(CANCAO), uma(OUTRA_VOZ, (semente % 3) / 3)];
  const vezes = new Map(trio.map((chegada) => [chegada, acaso()]));
  const emOrdem = trio.sort((a, b) => vezes.get(a)! - vezes.get(b)!);
  // Simple mode asks for a film before it offers music.
  if (/Música/.test(emOrdem[0]![0])) emOrdem.push(emOrdem.shift()!);
  return acaso() < 0.5 ? [...emOrdem, uma(DEPOIS)] : emOrdem;
}

/** At the middle of each second, the sounds that the film holds otherwise than the preview plays them. */
async function comparar(pagina: Page, projeto: Projeto, filme: Filme): Promise<string[]> {
  const diferentes: string[] = [];
  for (let t = 0.5; t < filme.duracaoTotal; t++) {
    if (muda(projeto, t)) continue;
    await levarAgulha(pagina, t);
    const sons = SONS.filter((som) => !(ehCancao(som) && t > filme.duracaoTotal - SUMICO));
    let fora: string[];
    let faltam = OLHADAS;
    do {
      await quadros(pagina, 1);
      const naPrevia = await ouvirPrevia(pagina, t);
      fora = sons.flatMap((som) => {
        const noFilme = tom(filme, TONS[som], t, JANELA) / (som === 'rec' ? GRAVADA : AMPLITUDE);
        const db = 20 * Math.log10((noFilme + SILENCIO) / (naPrevia[som] + SILENCIO));
        const cede = ehCancao(som) && projeto.audio.ducking ? CEDE : 0;
        return db < FOLGA && db > -FOLGA - cede ? [] : `${som} ${db.toFixed(1)} dB off at ${t} s`;
      });
    } while (fora.length && --faltam);
    diferentes.push(...fora);
  }
  return diferentes;
}

const ehCancao = (som: Som): boolean => som === 'cancao' || som === 'outra';

/** Whether any clip begins or ends while the tones are measured: that is heard as a click of all tones. */
function muda({ trilhas }: Projeto, t: number): boolean {
  const bordas = trilhas.flatMap(({ clipes }) => clipes.flatMap((um) => [um.inicio, fimDoClipe(um)]));
  return bordas.some((borda) => Math.abs(borda - t) < 2 * JANELA);
}

/** The gain at which each sound is heard with the needle at `t`: in the picture, and beside it. */
async function ouvirPrevia(pagina: Page, t: number): Promise<Record<Som, number>> {
  const ouvidos = await pagina.evaluate((agulha) => {
    const { trilhas } = window.APP.projeto;
    const elementos = trilhas.flatMap(({ id, clipes }) =>
      clipes
        .filter(({ inicio, entrada, saida }) => inicio <= agulha && agulha < inicio + saida! - entrada)
        .map(({ caminho, _id }) => ({ caminho, el: window.PLAYER.audios.get(`${id}|${_id}`) })),
    );
    const caminho = window.clipeEm(agulha)?.c.caminho;
    if (caminho) elementos.push({ caminho, el: document.querySelector<HTMLVideoElement>('#video')! });
    return elementos.map((um) => ({
      caminho: um.caminho,
      ganho: (um.el && window.MIX.nos.get(um.el)?.alvo.ganho) ?? 0,
    }));
  }, t);
  const soma = { fala: 0, cancao: 0, outra: 0, nota: 0, narrada: 0, rec: 0 };
  for (const { caminho, ganho } of ouvidos)
    soma[SONS.find((um) => basename(caminho).startsWith(um))!] += ganho;
  return soma;
}

const clipes = (pagina: Page): Promise<number> =>
  pagina.evaluate(() => window.APP.projeto.trilhas.flatMap((trilha) => trilha.clipes).length);

async function maisQue(pagina: Page, antes: number): Promise<void> {
  await esperar('the sound to reach the film', async () => (await clipes(pagina)) > antes);
}

async function criarArquivos(): Promise<Arquivos> {
  const som = (nome: Exclude<Som, 'rec'>, segundos: number): Promise<string> => {
    const onda = `${AMPLITUDE}*sin(2*PI*${TONS[nome]}*t)`;
    return nosVideos(
      midia(`${nome}.wav`, [...['-f', 'lavfi', '-i', `aevalsrc=${onda}|${onda}:s=48000:d=${segundos}`]]),
      // In a folder that the library doesn't show: the page learns of a sound when it comes.
      `sorteados/${nome}.wav`,
    );
  };
  const [cancao, outra, nota, narrada, voz, imagem] = await Promise.all([
    som('cancao', 40),
    som('outra', 40),
    som('nota', 3),
    som('narrada', 3),
    som('fala', DURA),
    video({ segundos: DURA, largura: 32, altura: 32, fps: 10, tom: 0 }),
  ]);
  const fala = await nosVideos(midia('fala.mp4', ['-i', imagem, '-i', voz, '-c:v', 'copy']), 'fala.mp4');
  await deixarOuvido(fala, dizer('bom dia gente hoje eu ensino a fazer um pão', 0.2, 7.5));
  for (const um of [cancao, outra, nota, narrada]) await deixarOuvido(um, []);
  return { fala, cancao, outra, nota, narrada };
}

/** Those that make voices and music. */
async function fingirMotores(pagina: Page, { narrada, cancao }: Arquivos): Promise<void> {
  const responder = (rota: string, json: object) =>
    pagina.route(rota, (pedido: Route) => pedido.fulfill({ json }));
  const feita = { lufs: -14, seed: 1, bpm: 120, descricao: '', tom: '' };
  const vozes = [{ id: 'Luciana', nome: 'Luciana', locale: 'pt_BR', tipo: 'padrao' }];
  await responder('**/api/vozes*', { vozes, outras: [] });
  await responder('**/api/narrar', {
    arquivo: narrada,
    duracao: 3,
    lufs: -16,
    cortado: false,
    voz: 'Luciana',
    locale: 'pt_BR',
  });
  await responder('**/api/audio-local', { pronto: true, voz: false, musica: true, locucao: [], vozes: [] });
  await responder('**/api/audio-local/trilha', { id: 'musica' });
  await responder('**/api/tarefa?id=musica*', {
    estado: 'pronto',
    log: '',
    resultado: { ...feita, arquivo: cancao, duracao: 40 },
  });
}
