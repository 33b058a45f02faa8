// The one program behind the stand-ins of `testes/vozes.ts`. Its first argument is the path by which it
// was called; that folder holds its scenes and the record of its calls.

import { appendFileSync, readFileSync, writeFileSync, writeSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { setTimeout as pausa } from 'node:timers/promises';
import type { Cena, Chamada } from '../vozes.ts';

const VOZES_DO_MAC = `Albert              en_US    # Hello! My name is Albert.
Eddy (English (US)) en_US    # Hello! My name is Eddy.
Eddy (Português (Brasil)) pt_BR    # Olá, meu nome é Eddy.
Joana               pt_PT    # Olá! Chamo-me Joana.
Luciana (Português (Brasil)) pt_BR    # Olá, meu nome é Luciana.
Samantha            en_US    # Hello! My name is Samantha.
`;
const VOZES_DO_WINDOWS = JSON.stringify([
  { Name: 'Microsoft Maria Desktop', Culture: 'pt-BR', Gender: 'Female' },
  { Name: 'Microsoft Zira Desktop', Culture: 'en-US', Gender: 'Female' },
]);
const TAXA = 8000;

const [caminho = '', ...args] = process.argv.slice(2);
const [pasta, programa] = [dirname(caminho), basename(caminho)];
const ler = (nome: string): string => readFileSync(join(pasta, nome), 'utf8');
const opcao = (nome: string): string => (args.includes(nome) ? args[args.indexOf(nome) + 1]! : '');

// Listing voices ends here, so it neither uses up a scene nor adds to the record.
if (programa === 'say' && opcao('-v') === '?') writeSync(1, VOZES_DO_MAC);
else if (programa === 'powershell' && !process.env.QB_FALA_ARQUIVO) writeSync(1, VOZES_DO_WINDOWS);
else {
  // Each noted call ends in a newline, so the pieces less one are the calls so far: an empty
  // record gives scene 0, two calls give scene 2. Past the last scene, the empty one succeeds.
  // This must be read before the call is noted, or the index would be one too high.
  const cena: Cena = JSON.parse(ler('cenas'))[ler('chamadas').split('\n').length - 1] ?? {};
  writeSync(1, cena.stdout ?? '');
  writeSync(2, cena.stderr ?? '');
  // Noted before the wait, so a test can see a hanging call and its pid while it still hangs.
  anotarChamada();
  // Reading fails once the test's folder is gone, so no stand-in outlives its test.
  while (cena.presa && !ler('solta')) await pausa(20);
  // A status of 0 also makes nothing, since only its absence leads to a sound.
  if (cena.status === undefined) produzir(cena.segundos ?? Number(opcao('--duracao') || 1));
  else process.exitCode = cena.status;
}

function anotarChamada(): void {
  const nossas = Object.entries(process.env).filter(([nome]) =>
    /^(QB_FALA_|VOZ_DIR|QUOBRIN_CHAMOU)/.test(nome),
  );
  const env = Object.fromEntries(nossas.map(([nome, valor = '']) => [nome, valor]));
  // Reading blocks until the caller closes the input, so the other programs leave it alone.
  const entrada = programa === 'powershell' ? readFileSync(0, 'utf8') : '';
  const chamada: Chamada = { programa, args, pid: process.pid, cwd: process.cwd(), env, entrada };
  appendFileSync(join(pasta, 'chamadas'), `${JSON.stringify(chamada)}\n`);
}

function produzir(segundos: number): void {
  const base = opcao('--saida');
  if (programa === 'trilha') {
    gravarSom(`${base}-1.wav`, segundos);
    // A negative seed becomes a fixed one, which keeps the result predictable; without the option
    // it is 0.
    const seed = Number(opcao('--seed'));
    const musica = { seed: seed < 0 ? 4242 : seed, bpm: Number(opcao('--bpm')) || 96, tom: 'C major' };
    writeFileSync(`${base}.json`, JSON.stringify({ arquivos: [musica] }));
  } else if (programa === 'estudio-voz' && args[0] === 'clonar') {
    const perfil = join(pasta, 'dados', 'vozes', 'biblioteca', args[1]!);
    writeFileSync(`${perfil}.json`, JSON.stringify({ origem: 'Clone autorizado', dono: opcao('--dono') }));
    gravarSom(`${perfil}.wav`, 1);
    writeSync(1, 'Transcrição: esta é a minha voz\n');
  } else gravarSom(process.env.QB_FALA_ARQUIVO ?? (opcao('-o') || `${base}.wav`), segundos);
}

/** A quiet tone as a 16-bit mono WAV. */
function gravarSom(arquivo: string, segundos: number): void {
  const amostras = new Int16Array(Math.round(segundos * TAXA)).map((_, i) => 2000 * Math.sin(i / 3));
  const campos = (...valores: number[]) => Buffer.from(Uint32Array.from(valores).buffer);
  // Each number packs two 16-bit fields, the low half first in the file: format 1 and one channel,
  // then 2 bytes per sample and 16 bits.
  const [pcmMono, doisBytesDe16Bits] = [0x1_0001, 0x10_0002];
  // The 36 counts the header bytes after the size field. One second has 8000 samples, 16000 bytes,
  // so the field holds 16036.
  const partes = [
    ...[Buffer.from('RIFF'), campos(36 + amostras.byteLength), Buffer.from('WAVEfmt ')],
    campos(16, pcmMono, TAXA, 2 * TAXA, doisBytesDe16Bits),
    ...[Buffer.from('data'), campos(amostras.byteLength), Buffer.from(amostras.buffer)],
  ];
  writeFileSync(arquivo, Buffer.concat(partes));
}
