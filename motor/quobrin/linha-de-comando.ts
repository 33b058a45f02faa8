// The render as a program: a project file or a few flags become a film, or one for each format. The
// engine's exports run through here too, in a process of their own.

import { mensagemDe } from '../../comum/erros.ts';
import { lista } from '../../comum/formatos.ts';
import { anunciarRecusa } from '../lib/filme/exportar/recados.ts';
import { DESTINOS } from '../lib/programas/codecs.ts';
import { cartelaFinalPadrao } from '../lib/sistema/config.ts';
import { projetoDeArquivo } from './linha-de-comando/de-arquivo.ts';
import { projetoDeFlags } from './linha-de-comando/de-flags.ts';
import { exportar } from './linha-de-comando/exportar.ts';
import {
  CONHECIDAS,
  caminho,
  dada,
  desconhecidas,
  ligada,
  semValor,
  texto,
  uso,
} from './linha-de-comando/flags.ts';
import { filtros, formatos, luts, modelos } from './linha-de-comando/listagens.ts';
import { recusar } from './linha-de-comando/recusa.ts';
import { validarProjeto } from './pedido.ts';

export { projetoDeFlags, separarClipes } from './linha-de-comando/de-flags.ts';

/** Does what the arguments ask for and gives the exit code. */
export async function principal(
  args: readonly string[],
  dizer: (linha: string) => void = console.log,
): Promise<number> {
  try {
    const listagem = listagemPedida(args);
    if (!listagem) return await renderizarPedido(args, dizer);
    for (const linha of await listagem()) dizer(linha);
    return 0;
  } catch (erro) {
    dizer(`\n❌ ${mensagemDe(erro).replaceAll('\n', '\n   ')}\n`);
    await anunciarRecusa(erro);
    return 1;
  }
}

type Listagem = () => string[] | Promise<string[]>;

function listagemPedida(args: readonly string[]): Listagem | null {
  if (ligada(args, 'modelos')) return modelos;
  if (ligada(args, 'filtros')) return filtros;
  if (ligada(args, 'formatos') || ligada(args, 'resolucoes')) return formatos;
  const estranhas = desconhecidas(args);
  if (estranhas.length)
    recusar([
      `opção desconhecida: ${estranhas.map((nome) => `--${nome}`).join(', ')}`,
      `opções válidas: ${CONHECIDAS.map((nome) => `--${nome}`).join(' ')}`,
    ]);
  if (ligada(args, 'luts')) return luts;
  if (ligada(args, 'help')) return uso;
  // Left out without a word, `--saida` would put the film over another one.
  recusar(semValor(args));
  return null;
}

async function renderizarPedido(args: readonly string[], dizer: (linha: string) => void): Promise<number> {
  const deArquivo = dada(args, 'projeto');
  const { projeto, fps } = deArquivo
    ? await projetoDeArquivo(caminho(args, 'projeto'))
    : { projeto: await projetoDeFlags(args), fps: texto(args, 'fps') };
  if (!projeto.trilhas.some(({ clipes }) => clipes.length)) {
    // Whoever named something to render must not take its absence for success.
    if (deArquivo || dada(args, 'clipes')) throw new Error('o projeto não tem clipes');
    for (const linha of uso()) dizer(linha);
    return 0;
  }

  const lote = texto(args, 'formatos-lote')
    .split(',')
    .map((formato) => formato.trim())
    .filter(Boolean);
  const alvos = lote.length ? [...new Set(lote)] : [projeto.formato];
  const destino = texto(args, 'destino');
  const problemas = await Promise.all(
    alvos.map((formato) => validarProjeto({ ...projeto, formato }, { fps }, !deArquivo)),
  );
  recusar([
    ...(destino && !Object.hasOwn(DESTINOS, destino)
      ? [`--destino=${destino} não existe — opções: ${lista(DESTINOS)}`]
      : []),
    ...problemas.flat(),
  ]);

  return exportar(
    {
      projeto,
      formatos: alvos,
      saida: caminho(args, 'saida') || projeto.saida,
      destino,
      estimar: ligada(args, 'estimar'),
      cartelaFinal:
        !ligada(args, 'sem-cartela-final') && (ligada(args, 'cartela-final') || cartelaFinalPadrao()),
    },
    dizer,
  );
}
