// Stand-ins for what makes voices and music: the local audio engine, the voices of macOS and Windows, and
// a noise network that changes nothing.

import { existsSync, mkdirSync, mkdtempSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs';
import { delimiter, dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { MAQUINA, type Maquina, pastaDados } from '../motor/lib/sistema/plataforma.ts';
import { pastaDeTeste } from './midia.ts';

/** What a stand-in does in one call. An empty record is a call that succeeds. */
export type Cena = {
  stdout?: string;
  stderr?: string;
  /** Hangs after writing those two, until `soltar` is called. */
  presa?: true;
  /** Ends with this status and without making anything. */
  status?: number;
  /** The length of the sound. Without it a narration lasts one second, and music as long as was asked. */
  segundos?: number;
};

export type Chamada = {
  programa: string;
  args: string[];
  pid: number;
  cwd: string;
  /** Only the variables that Quobrin sets for these programs. */
  env: Record<string, string>;
  /** PowerShell's standard input. */
  entrada: string;
};

export type Fingido = {
  /** For `subirMotor`, or any other process that is to find the stand-ins. */
  env: NodeJS.ProcessEnv;
  /** The next calls play these scenes in order, and all later ones succeed. Forgets the calls so far. */
  encenar(...cenas: Cena[]): void;
  /** A call is noted once it has written its scene's output. Listing voices is no call. */
  chamadas(): Chamada[];
  soltar(): void;
};

const PROGRAMA = fileURLToPath(new URL('vozes/programa.js', import.meta.url));

/**
 * Installs an audio engine for this process and those it starts from now on. It has the library voices
 * "ana-clara" and "bruno" and a voice for every other language but Spanish. Its music has the length that
 * was asked for, and its clones are really added to the library.
 */
export function fingirMotorDeAudio(): Fingido & { raiz: string; dados: string; biblioteca: string } {
  const { pasta: raiz, ...controles } = instalar('estudio-voz', 'voz', 'trilha');
  const dados = join(raiz, 'dados');
  const biblioteca = join(dados, 'vozes', 'biblioteca');
  gravar(join(raiz, '_env.sh'), `A='${dados}'\n`);
  gravar(join(raiz, 'biblioteca-br.json'), JSON.stringify([{ nome: 'Ana Clara', categoria: 'Narração' }]));
  gravar(join(dados, 'vozes', 'en', 't3_mtl23ls_v3.safetensors'), '');
  for (const perfil of ['ana-clara', 'bruno']) {
    gravar(
      join(biblioteca, `${perfil}.json`),
      JSON.stringify({ origem: 'descrita', descricao: 'voz calma' }),
    );
    gravar(join(biblioteca, `${perfil}.wav`), '');
  }
  const env = { QUOBRIN_MOTOR_AUDIO: raiz };
  Object.assign(process.env, env);
  return { ...controles, env, raiz, dados, biblioteca };
}

/**
 * A `say` and a `powershell` with the voices in `vozes/programa.ts`. In this process they are reached
 * through the two machine records; a process that is started with `env` takes itself for a Mac.
 */
export function fingirVozesDoSistema(): Fingido & { mac: Maquina; windows: Maquina } {
  const { pasta, ...controles } = instalar('say', 'powershell');
  const PATH = `${pasta}${delimiter}${process.env.PATH}`;
  const mac: Maquina = { ...MAQUINA, sistema: 'darwin', env: { ...process.env, PATH } };
  // The link lets a test and its "Mac" see the same settings and projects.
  if (!existsSync(pastaDados(mac)) && pastaDados(mac) !== pastaDados()) {
    for (const nova of [pastaDados(), dirname(pastaDados(mac))]) mkdirSync(nova, { recursive: true });
    symlinkSync(pastaDados(), pastaDados(mac));
  }
  const env = { PATH, NODE_OPTIONS: `--import=${new URL('vozes/como-mac.js', import.meta.url)}` };
  return { ...controles, env, mac, windows: { ...mac, sistema: 'win32' } };
}

/** A machine whose profile `voz` has a network that the real `arnndn` runs, and that lets all sound pass. */
export function comRedeNeutra(): Maquina {
  const camada = (entradas: number, neuronios: number, { recorrente = false, vies = 0 } = {}): string => {
    const portas = recorrente ? 3 : 1;
    const pesos = [entradas, ...(recorrente ? [neuronios] : [])].map((n) =>
      '0 '.repeat(n * neuronios * portas),
    );
    return [`${entradas} ${neuronios} 1`, ...pesos, `${vies} `.repeat(neuronios * portas)].join('\n');
  };
  const recorrente = { recorrente: true };
  const rede = [
    'rnnoise-nu model file version 1',
    ...[camada(42, 24), camada(24, 24, recorrente), camada(90, 48, recorrente), camada(114, 96, recorrente)],
    // The bias drives the gain of every band to 1.
    ...[camada(96, 22, { vies: 2000 }), camada(24, 1), ''],
  ];
  // The signs in the name mean something in a filter graph.
  const raiz = mkdtempSync(join(pastaDeTeste(), "rede d'água, [1]:"));
  gravar(join(raiz, 'recursos', 'rnnoise', 'bd.rnnn'), rede.join('\n'));
  return { ...MAQUINA, raiz };
}

function instalar(...programas: string[]): Omit<Fingido, 'env'> & { pasta: string } {
  const pasta = mkdtempSync(join(pastaDeTeste(), 'vozes-'));
  for (const programa of programas) {
    const script = `#!/bin/sh\nNODE_OPTIONS= exec '${process.execPath}' '${PROGRAMA}' "$0" "$@"\n`;
    writeFileSync(join(pasta, programa), script, { mode: 0o755 });
  }
  const encenar = (...cenas: Cena[]): void => {
    for (const [nome, texto] of Object.entries({ cenas: JSON.stringify(cenas), chamadas: '', solta: '' }))
      writeFileSync(join(pasta, nome), texto);
  };
  encenar();
  return {
    pasta,
    encenar,
    chamadas: () =>
      readFileSync(join(pasta, 'chamadas'), 'utf8')
        .split('\n')
        .slice(0, -1)
        .map((linha) => JSON.parse(linha)),
    soltar: () => writeFileSync(join(pasta, 'solta'), 'sim'),
  };
}

function gravar(arquivo: string, texto: string): void {
  mkdirSync(dirname(arquivo), { recursive: true });
  writeFileSync(arquivo, texto);
}
