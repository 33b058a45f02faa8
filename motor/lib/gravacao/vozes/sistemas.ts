// How each system is asked for its voices and told to speak, and how its list of voices reads.

import { chave } from '../../../../comum/a-traduzir.ts';
import type { RespostaVozes, VozDoSistema } from '../../../../comum/api.ts';
import { limitar } from '../../../../comum/numeros.ts';
import { escrito, registros } from '../../../../comum/registro.ts';
import type { Maquina } from '../../sistema/plataforma.ts';
import { RecusaDeAudio } from '../som-gerado.ts';

/** What is to be spoken into the WAV `cru`. */
export type Fala = { texto: string; voz: string; velocidade: number; wpm: number; cru: string };

export type Sistema = {
  plataforma: RespostaVozes['plataforma'];
  programa: string;
  lista: { args: readonly string[]; timeout: number; ler(saida: string): VozDoSistema[] };
  falar(fala: Fala): { args: readonly string[]; env?: NodeJS.ProcessEnv; input?: string };
  comoInstalar: string;
};

const PERSONAGEM = new Set(['Eddy', 'Flo', 'Grandma', 'Grandpa', 'Reed', 'Rocko', 'Sandy', 'Shelley']);
const EFEITO = new Set([
  ...['Albert', 'Bad News', 'Bahh', 'Bells', 'Boing', 'Bubbles', 'Cellos', 'Wobble', 'Good News'],
  ...['Jester', 'Organ', 'Superstar', 'Trinoids', 'Whisper', 'Zarvox'],
]);

const MACOS: Sistema = {
  plataforma: 'macos',
  programa: 'say',
  lista: { args: ['-v', '?'], timeout: 20_000, ler: lerListaSay },
  falar: ({ texto, voz, wpm, cru }) => ({
    args: ['-v', voz, '-r', `${wpm}`, '-o', cru, '--data-format=LEF32@48000', '--', texto],
  }),
  comoInstalar:
    'instale em Ajustes do Sistema › Acessibilidade › Conteúdo Falado › Voz do sistema › Gerenciar vozes',
};

// The scripts are constant, and all values reach them as data. PowerShell also ends a quoted text at a
// typographic quote, so a folder's name inside a script could run commands.
const ABERTURA = [
  "$ErrorActionPreference = 'Stop'",
  '$utf8 = New-Object System.Text.UTF8Encoding $false',
  '[Console]::OutputEncoding = $utf8',
  'Add-Type -AssemblyName System.Speech',
  '$s = New-Object System.Speech.Synthesis.SpeechSynthesizer',
];
const LISTAR = [
  '$s.GetInstalledVoices() | ForEach-Object { $v = $_.VoiceInfo',
  '[pscustomobject]@{ Name = $v.Name; Culture = $v.Culture.Name; Gender = [string]$v.Gender } } | ConvertTo-Json -Compress',
];
const FALAR = [
  '$s.SelectVoice($env:QB_FALA_VOZ)',
  '$s.Rate = [int]$env:QB_FALA_RITMO',
  '$t = (New-Object System.IO.StreamReader([Console]::OpenStandardInput(), $utf8)).ReadToEnd()',
  '$s.SetOutputToWaveFile($env:QB_FALA_ARQUIVO)',
  '$s.Speak($t)',
  '$s.Dispose()',
];

const WINDOWS: Sistema = {
  plataforma: 'windows',
  programa: 'powershell',
  lista: { args: comandoDe(LISTAR), timeout: 30_000, ler: lerListaSapi },
  falar: ({ texto, voz, velocidade, cru }) => ({
    args: comandoDe(FALAR),
    env: { QB_FALA_VOZ: voz, QB_FALA_RITMO: `${rateSapi(velocidade)}`, QB_FALA_ARQUIVO: cru },
    input: texto,
  }),
  comoInstalar: 'instale em Configurações › Hora e idioma › Fala › Gerenciar vozes',
};

export function sistemaDe({ sistema }: Maquina): Sistema {
  if (sistema === 'darwin') return MACOS;
  if (sistema === 'win32') return WINDOWS;
  throw new RecusaDeAudio(
    chave(
      'a narração usa a voz do sistema e existe no macOS e no Windows — neste sistema não há voz instalada para o Quobrin usar',
    ),
    { codigo: 'NAO_SUPORTADO' },
  );
}

/** Lines such as "Eddy (Português (Brasil))  pt_BR    # Olá, meu nome é Eddy." */
export function lerListaSay(saida: string): VozDoSistema[] {
  const vozes = saida.split('\n').flatMap((linha) => {
    const [, nome, locale, exemplo = ''] =
      /^(.+?)\s+([a-z]{2,3}_[A-Z]{2,}(?:_[A-Za-z]+)?)\s+#\s*(.*)$/.exec(linha.trim()) ?? [];
    return nome && locale ? [{ ...vozDe(nome, locale), exemplo, tipo: tipoDe(nomeCurto(nome)) }] : [];
  });
  return semRepetidas(vozes);
}

export function lerListaSapi(saida: string): VozDoSistema[] {
  let lido: unknown;
  try {
    lido = JSON.parse(saida.trim());
  } catch {
    // A machine without voices prints nothing at all.
    return [];
  }
  // PowerShell writes a list of one as that one entry.
  const vozes = registros([lido].flat()).map(({ Name, Culture, CultureName, Gender }) => {
    const cultura = (escrito(Culture) || escrito(CultureName)).replace('-', '_');
    const locale = /^[a-z]{2}_[A-Z]{2}$/.test(cultura) ? cultura : `${cultura.slice(0, 2).toLowerCase()}_XX`;
    const genero = escrito(Gender);
    return { ...vozDe(escrito(Name), locale), ...(genero && { genero }) };
  });
  return semRepetidas(vozes.filter(({ id }) => id));
}

/** "Eddy", of "Eddy (Português (Brasil))". */
export function nomeCurto(nome: string): string {
  return nome.split(' (')[0]!;
}

/** Windows counts the pace from -10 to 10. */
export function rateSapi(velocidade: number): number {
  return limitar(Math.round(velocidade * 10) - 10, -10, 10);
}

function comandoDe(script: readonly string[]): string[] {
  return ['-NoProfile', '-NonInteractive', '-Command', [...ABERTURA, ...script].join('; ')];
}

function vozDe(nome: string, locale: string): VozDoSistema {
  return { id: nome, nome, idioma: locale.slice(0, 2), locale, exemplo: '', tipo: 'padrao' };
}

function tipoDe(nome: string): VozDoSistema['tipo'] {
  if (PERSONAGEM.has(nome)) return 'personagem';
  return EFEITO.has(nome) ? 'efeito' : 'padrao';
}

function semRepetidas(vozes: readonly VozDoSistema[]): VozDoSistema[] {
  return vozes.filter((voz, i) => vozes.findIndex(({ id }) => id === voz.id) === i);
}
