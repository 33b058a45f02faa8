// Checks what a project asks of the render against what there is, so that a refused request names
// every wrong value at once and nothing has been written.

import { ENCAIXES, FORMATOS, FPS_VALIDOS, lista, RESOLUCOES } from '../../comum/formatos.ts';
import { numero } from '../../comum/numeros.ts';
import type { Clipe, Projeto } from '../../comum/projeto/tipos.ts';
import { FILTROS_COR, MOVIMENTOS } from '../lib/clipe/filtros.ts';
import { PERFIS } from '../lib/clipe/log.ts';
import { conferir, resolver } from '../lib/clipe/luts.ts';
import { DESTINOS, idsAceitos, resolverId } from '../lib/programas/codecs.ts';
import { faltaDoModelo } from '../lib/programas/neural.ts';
import { ehEspecial, existe } from '../lib/sistema/existe.ts';

/**
 * One sentence for each problem of a normalised project, none when it can be rendered. The frame rate is
 * read from `bruto`, the record as it came, because the normaliser turns a wrong one into 30 without a
 * word. `ondeFlag` names the values as flags of the command line.
 */
export async function validarProjeto(
  projeto: Projeto,
  bruto: { fps?: unknown } = {},
  ondeFlag = false,
): Promise<string[]> {
  const nome = (flag: string, campo = flag): string => (ondeFlag ? `--${flag}` : `projeto.${campo}`);
  const { formato, resolucao, encaixe, codec, destino, neural, marca, trilhas } = projeto;
  const fps = bruto.fps ?? projeto.fps;
  const destinos = Object.keys(DESTINOS);
  const semModelo = neural ? faltaDoModelo(neural) : null;

  // One look-up for each table, however many clips wear it.
  const luts = new Map<string, Promise<string[]>>();
  const doLut = (lut: string): Promise<string[]> => {
    const problemas = luts.get(lut) ?? conferirLut(lut, nome('lut', 'clipe.cor.lut'));
    luts.set(lut, problemas);
    return problemas;
  };
  const doClipe = async ({ filtro, log, movimento, cor }: Clipe): Promise<string[]> => [
    ...escolha(nome('filtro', 'clipe.filtro'), filtro || 'nenhum', Object.keys(FILTROS_COR)),
    ...escolha(nome('log', 'clipe.log'), log || 'nenhum', [...Object.keys(PERFIS), 'bruto']),
    ...escolha(nome('movimento', 'clipe.movimento'), movimento || 'nenhum', Object.keys(MOVIMENTOS)),
    ...soTexto(nome('lut', 'clipe.cor.lut'), cor?.lut),
    ...(cor?.lut && typeof cor.lut !== 'object' ? await doLut(String(cor.lut)) : []),
  ];

  const problemas = [
    ...escolha(nome('formato'), formato, Object.keys(FORMATOS)),
    ...escolha(nome('resolucao'), resolucao, RESOLUCOES),
    ...escolha(nome('encaixe'), encaixe, ENCAIXES),
    ...escolha(nome('codec'), codec, idsAceitos(), resolverId(codec) !== null),
    ...escolha(nome('destino'), destino || 'maxima', destinos),
    ...escolha(nome('fps'), fps, FPS_VALIDOS, FPS_VALIDOS.includes(numero(fps))),
    ...(semModelo ? [`${nome('neural')}: ${semModelo}`] : []),
    ...(marca.arquivo && (!(await existe(marca.arquivo)) || (await ehEspecial(marca.arquivo)))
      ? [`${nome('marca', 'marca.arquivo')}: a marca d'água não existe: ${marca.arquivo}`]
      : []),
    ...trilhas
      .flatMap(({ textos }) => textos)
      .flatMap(({ texto }) => soTexto('projeto.cartela.texto', texto)),
    ...(await Promise.all(trilhas.flatMap(({ clipes }) => clipes).map(doClipe))).flat(),
  ];
  return [...new Set(problemas)];
}

function escolha(
  nome: string,
  valor: unknown,
  opcoes: readonly (string | number)[],
  vale = opcoes.some((opcao) => opcao === valor),
): string[] {
  return vale ? [] : [`${nome}=${valor === '' ? '""' : valor} não existe — opções: ${lista(opcoes)}`];
}

/** A record or a list would be drawn as "[object Object]", or fail in JavaScript's own words. */
function soTexto(nome: string, valor: unknown): string[] {
  return typeof valor === 'object' && valor !== null
    ? [`${nome}=${JSON.stringify(valor)} não é um texto`]
    : [];
}

async function conferirLut(lut: string, nome: string): Promise<string[]> {
  const achada = await resolver(lut);
  if (!achada)
    return [
      `${nome}: LUT não encontrada: ${lut} — passe o caminho completo de um .cube/.3dl/.png (Hald) ou um id da lista de LUTs`,
    ];
  const problema = await conferir(achada.caminho);
  return problema ? [problema] : [];
}
