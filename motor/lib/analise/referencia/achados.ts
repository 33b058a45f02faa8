// One finding for each category: what was observed, or why nothing could be.

import type { AchadoDaReceita, RitmoDaReferencia } from '../../../../comum/api.ts';
import type { IdDaFrase } from '../../../../comum/frases-da-referencia.ts';
import { CATEGORIAS, type Categoria, idDe } from './contrato.ts';
import { medida, porCento, ritmoDaFala, segundos } from './escrita.ts';
import type { IdsDeEvidencia } from './evidencias.ts';
import { frase } from './frases.ts';
import type { InventarioDeFilme } from './inventario.ts';
import { limitesDe, type Medicoes } from './medir.ts';

/**
 * Gives each category of CATEGORIAS one finding, by looking up its function in a table and calling
 * it with the same sources: inventory, measurements, derived rhythm and evidence ids. Each
 * function ends in one of two builders: one for something observed, which cites evidence, and one
 * for something that couldn't be verified, which cites none and gives the reason. The evidence
 * must be built first, because the findings only point at ids that it has already handed out.
 */
type Fontes = { inv: InventarioDeFilme; m: Medicoes; d: RitmoDaReferencia; ids: IdsDeEvidencia };
type Achado = Omit<AchadoDaReceita, 'id' | 'category'>;

/**
 * The Record type makes a category without a function a compile error. The order of the keys here
 * has no effect, since the findings follow CATEGORIAS.
 */
const ACHADOS: Record<Categoria, (fontes: Fontes) => Achado> = {
  enquadramento,
  crop_zoom_tracking: () => naoVerificavel('zoomNaoSeparado', 'aparencia'),
  tipografia_hierarquia: () => naoVerificavel('tipografiaNaoVista', 'semObservador'),
  cor_luz: corELuz,
  legendas: () => naoVerificavel('legendasNaoVistas', 'semObservadorNemOcr'),
  elementos_insercoes: () => naoVerificavel('elementosNaoVistos', 'semObservador'),
  // A film without cuts still counts as observed, with n at 0.
  transicoes: ({ inv, m, ids }) =>
    observado(frase('mudancas', { n: m.cortes.length, s: inv.duracao }), ids.ritmo, 'mudancasSemNome'),
  composicao_camadas: () => naoVerificavel('camadasNaoVistas', 'semObservador'),
  alfa_3d: () => naoVerificavel('alfaNaoVisto', 'semProjeto'),
  ritmo_pausas: ritmoEPausas,
  audio_musica_sfx: audio,
  fala_movimento: falaEMovimento,
};

export function achadosDe(fontes: Fontes): AchadoDaReceita[] {
  // The id comes from the position in CATEGORIAS, which is also how idsDosAchados works it out:
  // ritmo_pausas, at index 9, is F010 in both. Filtering or sorting the findings before they are
  // numbered would break those references.
  return CATEGORIAS.map((category, i) => ({ id: idDe('achado', i), category, ...ACHADOS[category](fontes) }));
}

function enquadramento({ m, d: { rosto }, ids }: Fontes): Achado {
  if (!rosto) {
    const achado = naoVerificavel('rostoNaoMedido', 'rostoAusente');
    // A limit noted for the face while measuring says more than the general reason, so the first
    // one replaces it.
    const [limite] = limitesDe(m, 'rosto');
    return limite ? { ...achado, limitations: [limite] } : achado;
  }
  const valores = {
    cobertura: porCento(rosto.cobertura),
    largura: porCento(rosto.larguraRelativa),
    x: porCento(rosto.cxRelativo),
    y: porCento(rosto.cyRelativo),
  };
  return observado(frase('rosto', valores), ids.rosto, 'rostoPorAmostras');
}

function corELuz({ m, ids }: Fontes): Achado {
  // Shots without a colour sample drop out here, so the range and the temperature speak only of
  // the shots that have one.
  const cores = m.planos.flatMap(({ cor }) => cor ?? []);
  // Must come before the range: Math.min of no values is Infinity.
  if (!cores.length) return naoVerificavel('corNaoMedida', 'videoIlegivel');
  const lumas = cores.map(({ luma }) => luma);
  const temperaturas = cores.map(({ temperatura }) => temperatura);
  // With the temperatures a, b, b the counts are 1 and 2, so b is the one written.
  const vezes = (procurada: string) => temperaturas.filter((temperatura) => temperatura === procurada).length;
  // The sort is stable, so a tie goes to the temperature of the earlier shot.
  const [temperatura] = [...new Set(temperaturas)].sort((a, b) => vezes(b) - vezes(a));
  const valores = { min: Math.min(...lumas), max: Math.max(...lumas), temperatura };
  return observado(frase('cor', valores), ids.planos, 'corPorAmostras');
}

/**
 * The rhythm of the shots is reported even for a film without speech. In that case the shorter
 * sentence is used, and a value that is null is worded as not measured.
 */
function ritmoEPausas({ d: { planos, fala }, ids }: Fontes): Achado {
  const valores = {
    mediana: segundos(planos.mediana),
    p10: segundos(planos.p10),
    p90: segundos(planos.p90),
    cortes: medida(planos.cortesPor10s),
    n: planos.cortesNosPrimeiros3s,
  };
  const dita = fala
    ? frase('ritmoEFala', {
        ...valores,
        ritmo: ritmoDaFala(fala.palavrasPorMinuto),
        pausa: segundos(fala.pausaMediana),
        maxima: segundos(fala.pausaMaxima),
      })
    : frase('ritmo', valores);
  // The list of speech ids is empty when no speech was measured, so it can be spread without a
  // check.
  return observado(dita, [...ids.ritmo, ...ids.fala], 'ritmoNaoProva');
}

function audio({ inv, m: { loudness }, ids }: Fontes): Achado {
  // A film without a sound track and a track whose loudness is missing get different reasons, so
  // the track is checked first.
  if (!inv.temAudio) return naoVerificavel('audioSemFaixa', 'audioNadaAAnalisar');
  if (!loudness) return naoVerificavel('audioNaoMedido', 'medicaoFalhou');
  const valores = { lufs: loudness.integrado, faixa: medida(loudness.lra, ' LU') };
  return observado(frase('audio', valores), ids.audio, 'audioInteiro');
}

function falaEMovimento({ m, d: { alinhamento }, ids }: Fontes): Achado {
  // With speech present, the missing comparison is put down to the lack of cuts; otherwise to the
  // lack of speech.
  if (!alinhamento) return naoVerificavel('falaNaoComparada', m.fala ? 'semCortes' : 'semFala');
  const { naFronteira, cortes } = alinhamento;
  const dita = frase('fronteira', { n: naFronteira, cortes });
  return observado(dita, [...ids.ritmo, ...ids.fala], 'fronteiraNaoProva');
}

/**
 * The statement arrives already worded, while the limit arrives as an id and is worded here.
 */
function observado(statement: string, evidencias: string[], limite: IdDaFrase): Achado {
  return { status: 'observado', statement, evidence_ids: evidencias, limitations: [frase(limite)] };
}

function naoVerificavel(dita: IdDaFrase, motivo: IdDaFrase): Achado {
  return {
    status: 'nao_verificavel',
    statement: frase(dita),
    evidence_ids: [],
    limitations: [frase(motivo)],
  };
}
