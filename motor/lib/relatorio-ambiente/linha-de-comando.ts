// The report on the command line.

import { resolve } from 'node:path';
import { caminhoDe } from '../sistema/argumentos.ts';
import { carregar } from '../sistema/env.ts';
import { coletar } from './coletar.ts';
import { gravar, resumoEmTexto } from './saida.ts';

/** Gives the exit code: 1 when a probe failed. */
export async function principal(args: readonly string[]): Promise<number> {
  carregar();
  const pasta = caminhoDe(args, 'pasta');
  // npm runs this in the package's folder; the path was typed in another.
  const destino = pasta && resolve(process.env.INIT_CWD ?? '', pasta);
  const relatorio = await coletar();
  console.log(resumoEmTexto(relatorio));
  console.log(`\nRelatório gravado em: ${await gravar(relatorio, destino)}`);
  console.log('Envie esse arquivo (ele não contém seu nome, nome da máquina nem pastas pessoais).');
  return relatorio.resumo.falhas.length > 0 ? 1 : 0;
}
