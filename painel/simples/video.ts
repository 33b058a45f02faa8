// The film to work on: one of the videos folder, or any other of the computer.

import type { ItemMidia } from '../../comum/api.ts';
import { RE_IMAGEM } from '../../comum/midia.ts';
import { recusarAcao } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { mudar } from '../app/historico.ts';
import { soMidias } from '../app/midias.ts';
import { pedir } from '../app/motor.ts';
import { porComecar } from '../app/projeto.ts';
import { soltarArquivos } from '../biblioteca/importar.ts';
import { chave, T } from '../i18n.ts';
import { escolherArquivos } from '../kit/escolher-arquivos.ts';
import { usarMidia } from '../trilhas/adicionar.ts';
import { ehSoAudio } from '../trilhas/chegada.ts';
import { ESTADO } from './estado.ts';
import { MESA, pintar } from './mesa.ts';
import { exigir } from './motor.ts';
import { reconhecerMusicas } from './posta.ts';
import { largarPrevia } from './previa.ts';
import { levarMusicaAteOFim, musicaDoFilme } from './volume.ts';

const OFERECIDOS = 6;

let chegando = false;

export function entrar(): void {
  MESA.ligar(true);
  void carregarRecentes();
  void reconhecerMusicas(false);
}

/** Starts over with a film that the folder lists. The library may know it only by name, and a clip needs its length. */
export function escolherCaminho(item: ItemMidia): Promise<void> {
  return comecarCom(() => {
    if (!APP.itens.some(({ caminho }) => caminho === item.caminho)) APP.itens.push(item);
    return usarMidia(item.caminho);
  });
}

/** Starts over with a film that the person picks. */
export function escolherDoComputador(): void {
  escolherArquivos({ accept: 'video/*' }, (arquivos) => void comecarComArquivos(arquivos));
}

/** The same with films that the person drops. */
export async function comecarComArquivos(arquivos: readonly File[]): Promise<void> {
  if (arquivos.length) await comecarCom(() => soltarArquivos(arquivos));
}

/** A large film takes seconds to arrive. One chosen meanwhile would not replace it, but join it. */
async function comecarCom(trazer: () => Promise<void>): Promise<void> {
  if (chegando) return recusarAcao(T('Fazendo… um instante'));
  chegando = true;
  const { abertura } = APP;
  MESA.status(T('abrindo o vídeo…'));
  try {
    limparProjeto();
    await trazer();
    if (APP.abertura === abertura) levarMusicaAteOFim();
  } finally {
    chegando = false;
    MESA.status('');
    pintar();
  }
}

/**
 * One undo step, which leaves the chosen music for the film that comes. The file of the project keeps the film before,
 * also once this one has a name.
 */
function limparProjeto(): void {
  largarPrevia();
  const { projeto, arquivoProjeto, salvoNoDisco } = APP;
  const musica = musicaDoFilme();
  const clipes = projeto.trilhas.flatMap((trilha) => trilha.clipes);
  const temImagem = projeto.trilhas.some((trilha) => trilha.tipo === 'video' && trilha.clipes.length);
  // Only an opened template has been saved without having a file.
  const deModelo = !arquivoProjeto && salvoNoDisco !== '';
  const esperam = !temImagem && (deModelo || clipes.some((clipe) => clipe !== musica));
  // A new project was named for the film that comes now. A template's titles wait for their pictures, and so do voice notes
  // that came first.
  if (porComecar() || esperam) return;
  mudar(chave('novo vídeo no Modo Simples'), () => {
    for (const trilha of projeto.trilhas)
      Object.assign(trilha, { clipes: trilha.clipes.filter((clipe) => clipe === musica), textos: [] });
    projeto.nome = '';
    if (arquivoProjeto) projeto._arquivoAnterior = arquivoProjeto;
  });
}

/** Once while the page is open. A folder that can't be read offers nothing. */
async function carregarRecentes(): Promise<void> {
  if (ESTADO.recentes) return;
  ESTADO.recentes = [];
  const dir = await primeiraPasta().catch(() => undefined);
  if (!dir) return;
  const { itens } = await exigir(pedir('GET /api/listar', { dir })).catch(() => ({ itens: [] }));
  ESTADO.recentes = soMidias(itens).filter(ehFilme).slice(0, OFERECIDOS);
  pintar();
}

async function primeiraPasta(): Promise<string | undefined> {
  return (await exigir(pedir('GET /api/pastas'))).pastas[0];
}

/** The listing calls sounds and photos videos too. A GIF moves, but nobody speaks in it. */
function ehFilme(item: ItemMidia): boolean {
  const { caminho } = item;
  return !RE_IMAGEM.test(caminho) && !/\.gif$/i.test(caminho) && !ehSoAudio(caminho, item);
}
