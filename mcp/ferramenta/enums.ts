// The options of enumerated arguments. They come from the engine's own tables, in their order, so a tool
// accepts only what the engine can do.

import * as capa from '../../comum/capa.ts';
import { ENQUADRA, FORMATOS, FPS_VALIDOS, REDES, RESOLUCOES } from '../../comum/formatos.ts';
import { ANIMACOES_INTEIRAS, ESTILOS, SFX } from '../../comum/legendas.ts';
import { ESTILOS_DE_TEXTO, POSICOES_DE_TEXTO } from '../../comum/projeto.ts';
import { MODELOS as RAMPAS } from '../../comum/rampas.ts';
import { ids } from '../../comum/registro.ts';
import { PERFIS as PERFIS_DE_CORTE } from '../../motor/lib/analise/cortes/perfis.ts';
import { MODELOS as MODELOS_DE_AUDIO } from '../../motor/lib/clipe/audio-cadeia.ts';
import { FILTROS_COR, MOVIMENTOS, TRANSICOES } from '../../motor/lib/clipe/filtros/tabelas.ts';
import { PERFIS as PERFIS_DE_LOG } from '../../motor/lib/clipe/log.ts';
import { IDIOMAS } from '../../motor/lib/fala/transcricao/idiomas.ts';
import { RUIDO } from '../../motor/lib/gravacao/take-ia.ts';
import { MODELOS as MODELOS_DE_FALA } from '../../motor/lib/modelos/tabela.ts';
import { DESTINOS, SAIDA } from '../../motor/lib/programas/codecs.ts';
import { MODELOS as MODELOS_NEURAIS } from '../../motor/lib/programas/neural/modelos.ts';
import { comoVeio, emBranco } from './valores.ts';

export { ids };

export type Opcao = string | number;

/**
 * The keys are what tools write as `ENUMS.fps`. `as const` keeps literal option types where the
 * source has them, and `satisfies` checks that each row is a list of options without widening it.
 * A row must not mix numbers and text, since `enumOu` judges the whole list by its first entry.
 */
export const ENUMS = {
  formato: ids(FORMATOS),
  resolucao: RESOLUCOES,
  codec: ids(SAIDA),
  destino: ids(DESTINOS),
  encaixe: ids(ENQUADRA),
  rede: REDES.map(({ id }) => id),
  transicao: ids(TRANSICOES),
  movimento: ids(MOVIMENTOS),
  filtro: ids(FILTROS_COR),
  log: ids(PERFIS_DE_LOG),
  animacaoTexto: ANIMACOES_INTEIRAS,
  estiloLegenda: [...ids(ESTILOS), ...ANIMACOES_INTEIRAS],
  sfx: ids(SFX),
  modeloLegenda: ids(MODELOS_DE_FALA),
  idioma: ['auto', ...IDIOMAS],
  perfilCorte: ids(PERFIS_DE_CORTE),
  modeloAudio: ids(MODELOS_DE_AUDIO),
  rampa: ids(RAMPAS),
  modeloNeural: ids(MODELOS_NEURAIS),
  ruido: ids(RUIDO),
  formatoCapa: ids(capa.FORMATOS),
  estiloCapa: ids(capa.ESTILOS),
  posicaoCapa: capa.POSICOES,
  posicaoTexto: POSICOES_DE_TEXTO,
  estiloTexto: ESTILOS_DE_TEXTO,
  fps: FPS_VALIDOS,
  escalaUpscale: [2, 4],
} as const satisfies Record<string, readonly Opcao[]>;

/** The option that the value names; `padrao`, untested, when none came. A refusal calls the argument `palavra`. */
export function enumOu<T extends Opcao, P = undefined>(
  valor: unknown,
  opcoes: readonly T[],
  palavra: string,
  padrao?: P,
): T | P;
/**
 * Blank input returns `padrao` as it is, so a default outside `opcoes` would pass unnoticed;
 * without one the result is undefined, which the overload's `P` shows to the caller.
 */
export function enumOu(valor: unknown, opcoes: readonly Opcao[], palavra: string, padrao?: unknown): unknown {
  if (emBranco(valor)) return padrao;
  const escrito = comoVeio(valor);
  // Numeric options also arrive as text: "30" becomes 30 and is found among the frame rates. Text
  // that is no number becomes NaN, which matches no listed number and is refused.
  const lido = typeof opcoes[0] === 'number' ? Number(escrito) : escrito;
  // The comparison is exact, also in case: "4K" is refused where the option is "4k".
  if (opcoes.includes(lido)) return lido;
  throw new Error(
    `${palavra} "${escrito}" não existe — as opções são ${opcoes.join(', ')}. Nada foi alterado.`,
  );
}

/** The options as a description names them. */
export function lista(opcoes: readonly Opcao[], sufixo = ''): string {
  // Without a suffix the template leaves a space at the end, which `trimEnd` removes: [2, 4] gives
  // "2 · 4".
  return `${opcoes.join(' · ')} ${sufixo}`.trimEnd();
}
