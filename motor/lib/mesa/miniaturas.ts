// The small pictures of media files: thumbnails for the library, frames for the timeline's film strips.
// Kept in the temporary folder, so that they outlive the engine and the file.

import { createHash } from 'node:crypto';
import type { Stats } from 'node:fs';
import { readdir, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { RE_IMAGEM } from '../../../comum/midia.ts';
import { arredondar } from '../../../comum/numeros.ts';
import { exec, ficouSemResposta } from '../programas/ff.ts';
import { CONVERSAO_EXATA } from '../programas/grafo.ts';
import { lerComoEsta } from '../programas/leitura.ts';
import { type FonteDeQuadro, quadroEm } from '../programas/leitura-de-cor.ts';
import { sondarMidia } from '../programas/midias.ts';
import { EM_RGBA } from '../programas/rec709.ts';
import { furosDe } from '../programas/sonda.ts';
import { pastaTemporaria } from '../sistema/cache.ts';
import { estaFeito, feitoUmaVez } from '../sistema/uma-vez.ts';
import { alvosDoProxy } from './proxy.ts';

const LARGURA = 200;
const ALTURA_TIRA = 160;
/** Generous: an export may take all cores, and the page asks for a picture again only minutes later. */
const TETO = { timeout: 60_000, killSignal: 'SIGKILL' } as const;

/** The path of the file's thumbnail; of a file that is gone, the last one. Fails when none can be made. */
export async function miniatura(arquivo: string): Promise<string> {
  const pasta = await pastaTemporaria('quobrin-thumbs');
  const versao = await stat(arquivo).catch(() => null);
  if (!versao) return ultimaFeita(pasta, arquivo);
  const base = join(pasta, resumo(arquivo, versao));
  const pronta = await jaFeita(base);
  if (pronta) return pronta;
  const info = await sondarMidia(arquivo, undefined, { insistir: true });
  // A probe that only ran out of time must not cost the file its picture.
  return info?.soAudio
    ? feitoUmaVez(`${base}.png`, miniaturaDeAudio)
    : tirarUmaVez(base, arquivo, (alvo, furos) => fotografar(arquivo, info?.duracao ?? 0, alvo, furos));
}

async function ultimaFeita(pasta: string, arquivo: string): Promise<string> {
  const feitas = (await readdir(pasta)).filter(
    (nome) => nome.startsWith(resumoDoCaminho(arquivo)) && !nome.includes('.parcial.'),
  );
  const comHora = await Promise.all(
    feitas.map(async (nome) => ({ nome, hora: (await stat(join(pasta, nome))).mtimeMs })),
  );
  const [ultima] = comHora.sort((a, b) => b.hora - a.hora);
  if (!ultima) throw new Error(`${arquivo} não existe`);
  return join(pasta, ultima.nome);
}

/** A JPEG, or a PNG for what is drawn or see-through. Looked for before the file is probed, which takes far longer. */
async function jaFeita(base: string): Promise<string | undefined> {
  for (const pronta of [`${base}.jpg`, `${base}.png`]) if (await estaFeito(pronta)) return pronta;
  return undefined;
}

/** As `furosDe` gives them. */
type Furos = readonly string[] | undefined;

async function tirarUmaVez(
  base: string,
  arquivo: string,
  tirar: (alvo: string, furos: Furos) => Promise<unknown>,
): Promise<string> {
  // Where the probe gave no answer nobody knows yet, and a PNG does no harm to a picture without holes.
  const furos = await furosDe(arquivo).catch((erro: unknown) => (ficouSemResposta(erro) ? [] : undefined));
  const tipo = furos ? 'png' : 'jpg';
  return feitoUmaVez(`${base}.${tipo}`, (alvo) => lerComoEsta(arquivo, () => tirar(alvo, furos)));
}

/** A dark play sign on the house's lime. */
async function miniaturaDeAudio(alvo: string): Promise<void> {
  const [largura, altura] = [LARGURA, 112];
  // A triangle that points right: its upright side at 80, its tip at 120, half way down.
  const noSinal = (x: number, y: number): boolean =>
    x >= 80 && x <= 120 && Math.abs(y - 56) <= 21 * (1 - (x - 80) / 40);
  const pontos = Array.from({ length: largura * altura }, (_, i) =>
    noSinal(i % largura, Math.floor(i / largura)) ? [15, 15, 15] : [198, 255, 0],
  );
  const entrada = ['-f', 'rawvideo', '-pix_fmt', 'rgb24', '-s', `${largura}x${altura}`, '-i', 'pipe:0'];
  await exec(['-y', '-loglevel', 'error', ...entrada, '-frames:v', '1', '-update', '1', alvo], {
    ...TETO,
    input: Uint8Array.from(pontos.flat()),
  });
}

/** From some way into the film: many begin in black. */
async function fotografar(arquivo: string, duracao: number, alvo: string, furos: Furos): Promise<void> {
  const tirar = async (segundo: number): Promise<boolean> =>
    tirarQuadro(await quadroEm(arquivo, segundo), { escala: `${LARGURA}:-2`, qualidade: 4, furos }, alvo);
  const achado = await tirar(Math.max(0.3, 0.15 * (duracao || 4))).catch(() => false);
  if (!achado) await tirar(0);
}

/** The path of the frame at `segundo`. Fails when there is none. */
export async function quadroDaTira(arquivo: string, segundo: number): Promise<string> {
  const nome = resumo(arquivo, await stat(arquivo), `${segundo.toFixed(1)}|${ALTURA_TIRA}`);
  const base = join(await pastaTemporaria('quobrin-tiras'), nome);
  const tirar = (alvo: string, furos: Furos) => tirarDaTira(arquivo, segundo, alvo, furos);
  return (await jaFeita(base)) ?? tirarUmaVez(base, arquivo, tirar);
}

async function tirarDaTira(arquivo: string, segundo: number, alvo: string, furos: Furos): Promise<void> {
  const versao = await stat(arquivo);
  const foto = RE_IMAGEM.test(arquivo);
  const info = await sondarMidia(arquivo, versao);
  // On the timeline a photo lasts as long as its clip.
  if (!foto && info?.duracao && segundo > arredondar(info.duracao, 1))
    throw new Error(`${arquivo} não tem quadro em ${segundo} s`);
  const { mp4 } = await alvosDoProxy(arquivo, versao);
  // Decodes far faster than the film of a camera. That of a photo has but a moment, and none has holes.
  const leve = !foto && !furos && (await estaFeito(mp4));
  const fonte = await quadroEm(leve ? mp4 : arquivo, segundo);
  await tirarQuadro(fonte, { escala: `-2:${ALTURA_TIRA}`, qualidade: 5, furos }, alvo);
}

/** A film that is exported again under its old name is another one. */
function resumo(arquivo: string, { size, mtimeMs }: Stats, detalhe = ''): string {
  const versao = createHash('sha1').update(`${size}|${Math.round(mtimeMs)}|${detalhe}`);
  return resumoDoCaminho(arquivo) + versao.digest('hex').slice(0, 16);
}

function resumoDoCaminho(arquivo: string): string {
  return createHash('sha1').update(arquivo).digest('hex').slice(0, 24);
}

/** Whether a frame was written: where a file breaks off, ffmpeg may write nothing and call it a success. */
async function tirarQuadro(
  { entrada, leitura }: FonteDeQuadro,
  { escala, qualidade, furos }: { escala: string; qualidade: number; furos: Furos },
  alvo: string,
): Promise<boolean> {
  // Whoever shows a JPEG reads its colours as those of old television.
  const reduzir = furos
    ? [...EM_RGBA, `scale=${escala}`]
    : [`scale=${escala}:out_color_matrix=bt601:${CONVERSAO_EXATA}`];
  const filtros = [...leitura, ...reduzir].join(',');
  const saida = ['-frames:v', '1', '-update', '1', '-vf', filtros, '-q:v', String(qualidade), alvo];
  await exec(['-y', '-loglevel', 'error', ...(furos ?? []), ...entrada, ...saida], TETO);
  return estaFeito(alvo);
}
