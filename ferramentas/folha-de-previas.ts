// Makes all previews of the galleries and puts four moments of each on one sheet, from the first frame to
// the last. For the eye, after every change to a preview or to the effect that it shows.
//
//   node dist/ferramentas/folha-de-previas.js [sheet.png] [clip]

import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { gerar } from '../motor/lib/letras/texto.ts';
import { GALERIAS, TIPOS } from '../motor/lib/mesa/previas/catalogo.ts';
import { previa } from '../motor/lib/mesa/previas.ts';
import { exec } from '../motor/lib/programas/ff.ts';

const QUADROS = [0, 10, 19, 29];
const [L, A] = [160, 90];
const COLUNAS = 3;
/** Above each strip, for its name. */
const TITULO = 26;

const [, , destino = 'previas.png', clipe] = process.argv;
const pasta = await mkdtemp(join(tmpdir(), 'qb-folha-'));
process.env.QB_PREVIAS_DIR = pasta;
try {
  const galerias = await Promise.all(
    TIPOS.map(async (tipo) => [...(await GALERIAS[tipo].itens()).keys()].map((id) => ({ tipo, id }))),
  );
  const todas = galerias.flat();
  const fila = todas.entries();
  const trabalhar = async (): Promise<void> => {
    for (const [i, { tipo, id }] of fila) await tira(tipo, id, join(pasta, `${100 + i}.png`));
  };
  await Promise.all([trabalhar(), trabalhar()]);
  await exec([
    ...['-v', 'error', '-y', '-framerate', '1', '-start_number', '100', '-i', join(pasta, '%d.png')],
    ...['-vf', `tile=${COLUNAS}x${Math.ceil(todas.length / COLUNAS)}:padding=6`],
    ...['-frames:v', '1', '-update', '1', destino],
  ]);
  console.log(`${todas.length} prévias em ${destino}`);
} finally {
  await rm(pasta, { recursive: true });
}

async function tira(tipo: string, id: string, arquivo: string): Promise<void> {
  const opcoes = clipe && tipo === 'look' ? { f: resolve(clipe) } : {};
  const [{ arquivo: video }, nome] = await Promise.all([
    previa(tipo, id, opcoes),
    gerar(`${tipo} ${id}`, QUADROS.length * L, A, { tamanho: 0.25 }),
  ]);
  const escolha = QUADROS.map((quadro) => `eq(n,${quadro})`).join('+');
  const quadros = `select='${escolha}',scale=${L}:${A},tile=${QUADROS.length}x1,pad=h=ih+${TITULO}:y=${TITULO}`;
  await exec([
    ...['-v', 'error', '-y', '-i', video, '-i', nome.arquivo, '-filter_complex'],
    `[0:v]${quadros}[q];[q][1:v]overlay=0:0`,
    ...['-frames:v', '1', '-update', '1', arquivo],
  ]);
}
