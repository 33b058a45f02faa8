// Puts a film's measurements together as the content of its package.

import { basename } from 'node:path';
import type { Receita, RitmoDaReferencia } from '../../../../comum/api.ts';
import { achadosDe } from './achados.ts';
import { coberturaDe } from './cobertura.ts';
import { ARQUIVOS, idsDosAchados, MODALIDADES, type RegistroDeCena, VERSAO_ESQUEMA } from './contrato.ts';
import { evidenciasDe } from './evidencias.ts';
import type { InventarioDeFilme } from './inventario.ts';
import { registrosDe } from './mapa.ts';
import type { Medicoes, OpcoesDeMedicao } from './medir.ts';
import { regrasDe } from './regras.ts';
import type { Frase } from './ritmo.ts';

/**
 * The recipe has no key for the records or the phrases, so they travel beside it. `frases` is
 * empty, never null, when speech was not measured.
 */
export type Pacote = { receita: Receita; registros: RegistroDeCena[]; frases: Frase[] };

export type OpcoesDeMontagem = OpcoesDeMedicao & {
  sha256: string;
  /** From the package to the film; null for a film out of its reach. */
  caminhoRelativo: string | null;
  /**
   * An absent or empty id gives way to one made from the digest.
   */
  id?: string | undefined;
};

/** The keys of every record stand in the order in which the file format lists them. */
export function montarPacote(
  arquivo: string,
  inv: InventarioDeFilme,
  m: Medicoes,
  d: RitmoDaReferencia,
  opcoes: OpcoesDeMontagem,
): Pacote {
  const coverage = coberturaDe(inv, m);
  // Evidence is numbered before the findings are written, because they cite it through `ids`.
  const { evidencias, ids } = evidenciasDe(inv.duracao, m, d, opcoes);
  // The rhythm figures don't carry the loudness that the rules need, so it is added from the
  // measurements; null simply yields no loudness rule.
  const regras = regrasDe({ ...d, loudness: m.loudness });
  // The overall limitations repeat those of each modality, in the order of MODALIDADES.
  const receita: Receita = {
    schema_version: VERSAO_ESQUEMA,
    reference: fonteDe(arquivo, inv, opcoes),
    coverage,
    evidence: evidencias,
    findings: achadosDe({ inv, m, d, ids }),
    reusable_rules: regras,
    routing: habilidadesPara(regras.map(({ id }) => id)),
    limitations: MODALIDADES.flatMap((modalidade) => coverage[modalidade].limitations),
    outputs: ARQUIVOS,
  };
  return { receita, registros: registrosDe(m), frases: m.fala?.frases ?? [] };
}

/**
 * A null path and `media_is_external_input` go together. The name is kept without its folders, so
 * a film out of reach can still be recognised.
 */
function fonteDe(
  arquivo: string,
  inv: InventarioDeFilme,
  { id, sha256, caminhoRelativo }: OpcoesDeMontagem,
): Receita['reference'] {
  // A digest that begins with 0123456789 gives the id ref-01234567.
  return {
    id: id || `ref-${sha256.slice(0, 8)}`,
    source_type: 'arquivo',
    media_path: caminhoRelativo,
    source_url: null,
    sha256,
    duration_s: inv.duracao,
    width_px: inv.largura,
    height_px: inv.altura,
    fps: inv.fps,
    variable_fps: inv.fpsVariavel,
    audio_present: inv.temAudio,
    time_origin: 'inicio_do_arquivo_acessivel',
    source_offset_s: null,
    media_name: basename(arquivo),
    media_is_external_input: caminhoRelativo === null,
  };
}

/** The skills that an agent should load with the package. */
function habilidadesPara(regras: string[]): Receita['routing'] {
  // The finding ids are looked up by category alone and don't depend on the film. The rule ids do:
  // the second entry takes the first two in the order of `regrasDe`, or just one when there is no
  // more.
  return [
    {
      skill_id: 'qb-estilo-por-referencia',
      reason: 'aplicar as regras medidas ao vídeo destino e à identidade própria',
      finding_ids: idsDosAchados('ritmo_pausas'),
      rule_ids: regras,
      when_to_load: 'ao adaptar a receita a outro vídeo',
    },
    {
      skill_id: 'qb-direcao-de-edicao',
      reason: 'ritmo de planos e fronteiras de frase pedem decisão de foco por ideia',
      finding_ids: idsDosAchados('ritmo_pausas', 'fala_movimento'),
      rule_ids: regras.slice(0, 2),
      when_to_load: 'ao dirigir a sequência do vídeo destino',
    },
  ];
}
