// Measures what each profile of the pause cut removes, and whether it takes words with it, and writes the
// figures that the agents' catalogue shows. Speech is made up word by word, so that the place of every
// word is known. Needs espeak-ng:
//   node dist/ferramentas/medir-cortes.js

import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { arredondar, limitar } from '../comum/numeros.ts';
import type { Trecho } from '../comum/projeto.ts';
import { PERFIS, trechosComSom } from '../motor/lib/analise/cortes.ts';
import { gravarAtomico } from '../motor/lib/sistema/gravar.ts';
import { arquivoDeMedidas } from '../motor/lib/sistema/medidas.ts';
import { bin } from '../motor/lib/sistema/plataforma.ts';
import { exigirPrograma } from '../motor/lib/sistema/processo.ts';

/** Samples of one channel, at the rate that espeak-ng speaks with. */
type Pcm = Int16Array;
type Palavra = Trecho;
type Material = { arquivo: string; palavras: Palavra[] };

const TAXA = 22_050;
const CABECALHO_WAV = 44;

/** Phrases that end in the weak sounds which a cut takes first. */
const FALAS: Record<string, readonly string[]> = {
  'pt-br': [
    'hoje eu vou mostrar como a gente grava com pouca luz',
    'primeiro afaste a mesa da parede',
    'depois acenda só uma lâmpada atrás do rosto',
    'e fale devagar porque o microfone pega tudo',
    'se errar pare respire e repita a frase',
    'no fim corte o que sobrou e escolha os melhores',
  ],
  'en-us': [
    'today we look at how to light a small desk',
    'first move the lamp to the left',
    'then put a white sheet on the other side of it',
    'the face gets soft and the back stays dark',
    'when you make a mistake just wait and start again',
    'the rest is only a quick cut',
  ],
  es: [
    'hoy vamos a ver cómo grabar con poca luz',
    'primero separa la mesa de la pared',
    'después enciende una sola lámpara y espera',
    'habla despacio porque el micrófono lo escucha todo',
    'si te equivocas respira y repite la frase otra vez',
    'al final corta lo que sobra y ya está en red',
  ],
};

/** Seconds of silence before each phrase, and after the last. */
const PAUSAS = [0.6, 0.3, 0.9, 0.45, 1.4, 0.7, 1.1];
/** A pause this long holds a breath. */
const PAUSA_COM_FOLEGO = 0.6;
const FOLEGO = { segundos: 0.3, dbfs: -36 };
/** Noise of a quiet room, and of one with an open window. */
const RUIDOS_DBFS = [-65, -45];
const PICO_DA_FALA_DBFS = -3;
/** Of 32,768: what is softer at the ends of a word is no part of it. */
const AUDIVEL = 100;

const METODO =
  'fala sintética (espeak-ng) montada palavra por palavra, nenhuma voz humana: ' +
  `${Object.keys(FALAS).join(', ')}, cada uma sobre ruído de ${RUIDOS_DBFS.join(' e ')} dBFS, com pausas de ` +
  `${Math.min(...PAUSAS)} a ${Math.max(...PAUSAS)} s, as longas com fôlego. silencioRemovidoPct: parte do tempo sem ` +
  'palavra que o corte tira. coberturaMinimaPct: quanto fica do som da palavra mais cortada. palavrasPerdidas: as ' +
  'que ficam com menos da metade';

const pasta = await mkdtemp(join(tmpdir(), 'qb-cortes-'));
try {
  const materiais = await criarMateriais(pasta);
  const perfis: Record<string, unknown> = {};
  for (const perfil of Object.keys(PERFIS)) perfis[perfil] = await medir(perfil, materiais);
  const medidoEm = new Date().toISOString().slice(0, 10);
  const texto = JSON.stringify({ medidoEm, metodo: METODO, perfis }, null, 2);
  await gravarAtomico(arquivoDeMedidas('perfis-corte-medidos'), `${texto}\n`);
} finally {
  await rm(pasta, { recursive: true });
}

async function criarMateriais(pasta: string): Promise<Material[]> {
  const materiais: Material[] = [];
  for (const [voz, frases] of Object.entries(FALAS)) {
    const ditas: Pcm[][] = [];
    for (const frase of frases)
      ditas.push(await Promise.all(frase.split(' ').map((palavra) => dizer(voz, palavra))));
    for (const dbfs of RUIDOS_DBFS) {
      const arquivo = join(pasta, `${voz}${dbfs}.wav`);
      const { pcm, palavras } = montar(ditas, dbfs);
      await exigirPrograma(
        bin('ffmpeg'),
        ['-v', 'error', '-f', 's16le', '-ar', String(TAXA), '-ac', '1', '-i', '-', arquivo],
        { input: new Uint8Array(pcm.buffer) },
      );
      materiais.push({ arquivo, palavras });
    }
  }
  return materiais;
}

/** One word, from its first to its last audible sample. */
async function dizer(voz: string, palavra: string): Promise<Pcm> {
  const { stdout } = await exigirPrograma('espeak-ng', ['-v', voz, '-s', '165', '--stdout', palavra], {
    encoding: 'buffer',
  });
  const bytes = stdout.subarray(CABECALHO_WAV);
  const pcm = Int16Array.from({ length: bytes.length >> 1 }, (_, i) => bytes.readInt16LE(2 * i));
  const audivel = (amostra: number): boolean => Math.abs(amostra) > AUDIVEL;
  return pcm.subarray(pcm.findIndex(audivel), pcm.findLastIndex(audivel) + 1);
}

/** The phrases with a pause before each and after the last, over noise that swells to a breath in the long ones. */
function montar(frases: readonly Pcm[][], ruidoDbfs: number): { pcm: Pcm; palavras: Palavra[] } {
  const pico = Math.max(
    ...frases.flat().map((palavra) => palavra.reduce((a, b) => Math.max(a, Math.abs(b)), 0)),
  );
  const ganho = (amplitude(PICO_DA_FALA_DBFS) * 32_767) / pico;
  const pcm: number[] = [];
  const palavras: Palavra[] = [];
  const calar = (segundos: number): void => {
    const folego = segundos >= PAUSA_COM_FOLEGO;
    const total = Math.round(segundos * TAXA);
    for (let i = 0; i < total; i++)
      pcm.push(folego ? soprar(i / TAXA - (segundos - FOLEGO.segundos) / 2) : 0);
  };
  for (const [i, frase] of frases.entries()) {
    calar(PAUSAS[i]!);
    for (const palavra of frase) {
      const inicio = pcm.length / TAXA;
      for (const amostra of palavra) pcm.push(amostra * ganho);
      palavras.push({ inicio, fim: pcm.length / TAXA });
    }
  }
  calar(PAUSAS[frases.length]!);
  const chao = amplitude(ruidoDbfs);
  return {
    pcm: Int16Array.from(pcm, (amostra) => limitar(amostra + chiado(chao), -32_768, 32_767)),
    palavras,
  };
}

/** A breath's sample `t` seconds after its start: it swells and dies away. */
function soprar(t: number): number {
  const parte = t / FOLEGO.segundos;
  return parte > 0 && parte < 1 ? chiado(amplitude(FOLEGO.dbfs) * Math.sin(Math.PI * parte)) : 0;
}

/** A sample of white noise with this RMS level, 1 being full scale. */
function chiado(rms: number): number {
  return (Math.random() * 2 - 1) * Math.sqrt(3) * rms * 32_767;
}

function amplitude(dbfs: number): number {
  return 10 ** (dbfs / 20);
}

async function medir(perfil: string, materiais: readonly Material[]) {
  let silencio = 0;
  let silencioRemovido = 0;
  const coberturas: number[] = [];
  for (const { arquivo, palavras } of materiais) {
    const { trechos, duracao, removido } = await trechosComSom(arquivo, { perfil });
    const restos = palavras.map((palavra) => duracaoDe(dentroDe(palavra, trechos)));
    const falado = duracaoDe(palavras);
    silencio += duracao - falado;
    silencioRemovido += removido - (falado - restos.reduce((soma, resto) => soma + resto, 0));
    coberturas.push(...palavras.map((palavra, i) => restos[i]! / duracaoDe([palavra])));
  }
  return {
    silencioRemovidoPct: arredondar((silencioRemovido / silencio) * 100, 1),
    coberturaMinimaPct: arredondar(Math.min(...coberturas) * 100, 1),
    palavrasPerdidas: coberturas.filter((parte) => parte < 0.5).length,
    materiais: materiais.length,
    palavrasPorMaterial: materiais.map(({ palavras }) => palavras.length),
  };
}

/** What the kept stretches hold of a word. */
function dentroDe(palavra: Palavra, trechos: readonly Trecho[]): Trecho[] {
  return trechos
    .map(({ inicio, fim }) => ({
      inicio: Math.max(inicio, palavra.inicio),
      fim: Math.min(fim, palavra.fim),
    }))
    .filter(({ inicio, fim }) => fim > inicio);
}

function duracaoDe(trechos: readonly Trecho[]): number {
  return trechos.reduce((soma, { inicio, fim }) => soma + fim - inicio, 0);
}
