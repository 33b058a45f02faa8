import assert from 'node:assert/strict';
import { readFile } from 'node:fs/promises';
import { test } from 'node:test';
import { trechosComSom } from '../motor/lib/analise/cortes.ts';
import { curvaDeEnergia } from '../motor/lib/analise/cortes-virais.ts';
import { sincronia } from '../motor/lib/analise/oraculos.ts';
import { batidas } from '../motor/lib/clipe/audio.ts';
import { transcrever } from '../motor/lib/fala/transcricao.ts';
import { envelopeEmCache } from '../motor/lib/mesa/envelope-de-som.ts';
import { midia } from './midia.ts';
import { comPacotesVazios } from './ogg.ts';
import { fingirModelo, fingirWhisper, inicioDaEscuta } from './whisper.ts';

/**
 * Eight seconds of film with a kick drum every half second from 0.05 s on, and a flash and a beep at 4.05 s. The microphone
 * begins `atraso` seconds late, the packets from 2.9 s to 3.9 s are lost, and the sound ends at 6 s.
 */
function filme(formato: string, atraso: number, opostos = false): Promise<string> {
  const batida = `mod(t+${atraso}+0.45,0.5)`;
  const bipe = `0.4*sin(2000*PI*t)*between(t+${atraso},4.05,4.1)`;
  const canal = `(0.6*sin(120*PI*${batida})*exp(-30*${batida})+${bipe})`;
  const perdido = Math.ceil((2.9 - atraso) / 0.024);
  return midia(`filme.${formato}`, [
    ...['-f', 'lavfi', '-i', "color=black:s=32x32:r=20:d=8,negate=enable='between(t,4.04,4.14)'"],
    ...['-itsoffset', `${atraso}`, '-f', 'lavfi'],
    ...['-i', `aevalsrc='${canal}${opostos ? `|-${canal}` : ''}':s=48000:d=${6 - atraso}`],
    ...['-c:v', 'mpeg4', '-c:a', 'mp2', '-bsf:a', `noise=drop='between(n,${perdido},${perdido + 40})'`],
  ]);
}

const DEPOIS = [4.05, 4.55, 5.05, 5.55];

/** `primeiro` is where the first stretch between two pauses begins. */
const CASOS: {
  formato: string;
  atraso: number;
  opostos?: boolean;
  tambores: number[];
  primeiro: number;
}[] = [
  { formato: 'mkv', atraso: 0, tambores: [0.05, 0.55, 1.05, 1.55, 2.05, 2.55, ...DEPOIS], primeiro: 0 },
  // As a balanced microphone on a stereo input gives them: their sum is silent.
  {
    formato: 'mkv',
    atraso: 0,
    opostos: true,
    tambores: [0.05, 0.55, 1.05, 1.55, 2.05, 2.55, ...DEPOIS],
    primeiro: 0,
  },
  { formato: 'mp4', atraso: 0.3, tambores: [0.55, 1.05, 1.55, 2.05, 2.55, ...DEPOIS], primeiro: 0 },
  { formato: 'ts', atraso: 1.3, tambores: [1.55, 2.05, 2.55, ...DEPOIS], primeiro: 1.47 },
];

test('whoever listens to a file finds each sound at the second of the film at which it plays', async () => {
  fingirModelo();
  for (const { formato, atraso, opostos, tambores, primeiro } of CASOS) {
    const arquivo = await filme(formato, atraso, opostos);
    const dizer = `${formato}, ${atraso} s${opostos ? ', opposite channels' : ''}`;
    perto((await batidas(arquivo)).batidas, tambores, `beats: ${dizer}`);
    perto(ataques(await readFile(await envelopeEmCache(arquivo))), tambores, `waveform: ${dizer}`);
    const { trechos } = await trechosComSom(arquivo, { minimo: 0.6 });
    const bordas = trechos.flatMap(({ inicio, fim }) => [inicio, fim]);
    perto(bordas, [primeiro, 2.81, 3.97, 5.81], `pauses: ${dizer}`);
    const { medida } = await sincronia(arquivo);
    assert.ok(medida?.metodo === 'marcador' && 'deslocamentoMs' in medida, dizer);
    perto([medida.deslocamentoMs / 1000], [0], `sync: ${dizer}`);
    // The meter and the speech gate look at tenths of a second.
    const curva = await curvaDeEnergia(arquivo);
    const volta = curva.find(({ t, m }) => t > 3.5 && m > -40);
    perto([volta?.t ?? 0], [4.1], `energy: ${dizer}`);
    // Whisper begins a word within the pause before it.
    const inicio = 1e3 * (await inicioDaEscuta(arquivo));
    fingirWhisper({ segmentos: [[[' tambor', 3200 - inicio, 4400 - inicio]]] });
    const inicios = (await transcrever(arquivo)).palavras.map(({ de }) => de);
    perto(inicios, [4], `words: ${dizer}`);
  }
});

test('the sound between mostly empty packets is heard at its place', async () => {
  const tambor = '0.9*sin(120*PI*mod(t+0.45,0.5))*exp(-30*mod(t+0.45,0.5))';
  const filme = [
    '-f',
    'lavfi',
    '-i',
    'color=s=32x32:d=4',
    '-f',
    'lavfi',
    '-i',
    `aevalsrc='${tambor}':s=48000:d=4`,
  ];
  const arquivo = await comPacotesVazios('tela.ogv', filme);
  perto((await batidas(arquivo)).batidas, [0.05, 0.55, 1.05, 1.55, 2.05, 2.55, 3.05, 3.55], 'beats');
});

/** Where the columns of a waveform of 8 s rise out of the silence. */
function ataques(onda: Buffer): number[] {
  const quantas = onda.readUInt32LE(4);
  const altas = Array.from({ length: quantas }, (_, i) => i).filter((i) => onda[12 + 3 * i]! > 60);
  // The waves of one beat are a few columns apart.
  const subidas = altas.filter((coluna, i) => coluna - (altas[i - 1] ?? -100) > 20);
  return subidas.map((coluna) => (coluna * 8) / quantas);
}

function perto(lidos: readonly number[], esperados: readonly number[], quem: string): void {
  const juntos =
    lidos.length === esperados.length && lidos.every((t, i) => Math.abs(t - esperados[i]!) <= 0.02);
  assert.ok(juntos, `${quem}: ${lidos.join(' ')} instead of ${esperados.join(' ')}`);
}
