// A hook for the packaging tool, called after it has laid out the macOS bundle and before it signs the bundle:
// signing a file inside a signed bundle would break its seal. Notarisation refuses a package that holds a
// program without the app's signature, and the tool doesn't sign the programs that ship beside the app.

import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { readdir, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { codigoDoErro } from '../comum/erros.ts';

/** What the hook reads of the packaging tool's context. */
type Contexto = {
  electronPlatformName: string;
  appOutDir: string;
  packager: { appInfo: { productFilename: string } };
};

/** Signed even when a copy has lost its execute bit. */
const EXECUTAVEIS = [
  'ffmpeg',
  'ffprobe',
  'whisper-cli',
  'realesrgan-ncnn-vulkan',
  'rosto',
  'quobrin-captura',
];
const BIBLIOTECAS = /\.(?:dylib|so)$/;
const DIREITOS = fileURLToPath(new URL('direitos.plist', import.meta.url));

const SEM_IDENTIDADE = `
  ⚠️  sem Developer ID: os binários embarcados NÃO foram assinados.
     O instalador funciona para teste, mas o Gatekeeper vai barrar no cliente.
     Configure CSC_NAME="Developer ID Application: … (TEAMID)" e empacote de novo.
`;

/** Without an identity it only warns, so that an unsigned installer can still be made for testing. */
export default async function assinarBinarios(contexto: Contexto): Promise<void> {
  if (contexto.electronPlatformName !== 'darwin') return;
  const identidade = process.env.CSC_NAME || process.env.APPLE_SIGNING_IDENTITY;
  if (!identidade) return console.log(SEM_IDENTIDADE);

  const bundle = join(contexto.appOutDir, `${contexto.packager.appInfo.productFilename}.app`);
  const alvos = await alvosEm(join(bundle, 'Contents/Resources/ferramentas'));
  if (!alvos.length) return console.log('  ⚠️  nenhum binário embarcado encontrado em Resources/ferramentas');

  console.log(`\n  assinando ${alvos.length} binários embarcados com "${identidade}"`);
  const assinar = ['--force', '--sign', identidade, '--options', 'runtime', '--timestamp'];
  for (const alvo of alvos) await codesign([...assinar, '--entitlements', DIREITOS, alvo]);
  for (const alvo of alvos) await codesign(['--verify', '--strict', alvo]);
  console.log(`  ✓ ${alvos.length} binários assinados e conferidos\n`);
}

/** A symbolic link is neither a folder nor a file here, so it is skipped. */
async function alvosEm(pasta: string): Promise<string[]> {
  const itens = await readdir(pasta, { withFileTypes: true }).catch((erro) => {
    if (codigoDoErro(erro) === 'ENOENT') return [];
    throw erro;
  });
  const alvos: string[] = [];
  for (const item of itens) {
    const caminho = join(pasta, item.name);
    if (item.isDirectory()) alvos.push(...(await alvosEm(caminho)));
    else if (item.isFile() && (await ehBinario(item.name, caminho))) alvos.push(caminho);
  }
  return alvos;
}

async function ehBinario(nome: string, caminho: string): Promise<boolean> {
  return EXECUTAVEIS.includes(nome) || BIBLIOTECAS.test(nome) || ((await stat(caminho)).mode & 0o111) !== 0;
}

async function codesign(args: string[]): Promise<void> {
  const [status, sinal] = await once(
    spawn('codesign', args, { stdio: ['ignore', 'ignore', 'inherit'] }),
    'close',
  );
  if (status !== 0) throw new Error(`codesign ${args.join(' ')} falhou (${sinal ?? `código ${status}`})`);
}
