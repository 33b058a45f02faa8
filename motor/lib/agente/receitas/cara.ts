// Turns the rules measured on a reference film into decisions for the person's own clip. The reference lends its
// rhythm, breath and framing, never its content, and what can't be known of it is said to be left alone.

import type { CaraDaReferencia, MedidasDaRegra } from '../../../../comum/api.ts';
import type { IdDaFrase } from '../../../../comum/frases-da-referencia.ts';
import { limitar, numero } from '../../../../comum/numeros.ts';
import { escrito, type Registro, registro, registros } from '../../../../comum/registro.ts';
import { VOLUME_DA_REDE } from '../../../../comum/volume-da-rede.ts';
import { frase, porCento } from '../../analise/referencia.ts';

/** What one rule gives. */
type Decisao = { aplicar?: CaraDaReferencia['aplicar']; frase: string };

export const ALVO_LUFS_DAS_REDES = VOLUME_DA_REDE;

/** Seconds of the median pause: from the first the reference breathes, up to the second it is cut dry. */
const PAUSA_FOLGADA = 0.6;
const PAUSA_SECA = 0.3;

/** What a reference can't show, by the category of its finding. */
const ROTULO_DA_DIMENSAO = new Map<unknown, IdDaFrase>([
  ['crop_zoom_tracking', 'zoom'],
  ['tipografia_hierarquia', 'tipografia'],
  ['legendas', 'legendas'],
  ['elementos_insercoes', 'elementos'],
  ['composicao_camadas', 'camadas'],
  ['alfa_3d', 'alfa'],
]);

const EXTRAIA_DE_NOVO = 'extraia a referência de novo em "Cara de um vídeo"';

/** `receita` is the unchecked content of a package's receita-visual.json. */
export function parametrosDaCara(receita: unknown): CaraDaReferencia {
  const { reusable_rules: regras, findings: achados = null, reference } = registro(receita);
  if (!Array.isArray(regras) || achados === null)
    throw new Error(
      `isto não é uma receita visual do Quobrin (receita-visual.json): faltam reusable_rules e findings — ${EXTRAIA_DE_NOVO}`,
    );
  if (regras.some((regra) => !registro(regra).kind))
    throw new Error(
      `este pacote de referência é de uma versão antiga (as regras não trazem kind/params) — ${EXTRAIA_DE_NOVO}`,
    );
  const decidir = (kind: MedidasDaRegra['kind'], decisao: (params: Registro) => Decisao | null) => {
    const regra = registros(regras).find((regra) => regra.kind === kind);
    return regra ? decisao(registro(regra.params)) : null;
  };
  const pausa = decidir('respiro', respiro);
  const tomadas = [
    pausa,
    decidir('ritmo_planos', ritmo),
    decidir('loudness', som),
    decidir('enquadramento_rosto', enquadramento),
    decidir('abertura', (params) => abertura(params, Boolean(pausa?.aplicar?.perfilDePausa))),
    decidir('corte_na_fronteira', fronteira),
  ].filter((decisao) => decisao !== null);
  return {
    referencia: escrito(registro(reference).media_name) || escrito(registro(reference).id) || null,
    aplicar: Object.assign({}, ...tomadas.map(({ aplicar }) => aplicar)),
    decisoes: tomadas.map((decisao) => decisao.frase),
    naoAplicado: [...(pausa ? [] : [frase('caraSemFala')]), ...registros(achados).flatMap(naoCopiado)],
  };
}

/**
 * For each piece that the pause cut left, whether it zooms in. The picture changes about as often as the
 * reference changes its shot, but only between pieces, and so only between the person's sentences.
 */
export function cadenciaDeZoom(clipes: number, duracao: number, cortesPor10s: number): boolean[] {
  const n = Math.max(0, Math.floor(numero(clipes)));
  const varia = n >= 2 && duracao > 0 && cortesPor10s > 0;
  const mudancas = varia ? limitar(Math.round((cortesPor10s * duracao) / 10), 1, n - 1) : 0;
  const fronteiras = new Set(
    Array.from({ length: mudancas }, (_, j) => Math.round(((j + 1) * n) / (mudancas + 1))),
  );
  let aproxima = false;
  return Array.from({ length: n }, (_, i) => {
    if (fronteiras.has(i)) aproxima = !aproxima;
    return aproxima;
  });
}

/** Who speaks without any pause, as in a film whose pauses were cut, says all in one sentence: there is none to measure. */
function respiro({ pausaMediana }: Registro): Decisao {
  const pausa = numero(pausaMediana);
  if (pausa >= PAUSA_FOLGADA)
    return {
      aplicar: { perfilDePausa: null },
      frase: frase('caraRespira', { pausa }),
    };
  const seca = pausa <= PAUSA_SECA;
  return {
    aplicar: { perfilDePausa: seca ? 'respiracao' : 'pausas' },
    frase: frase(seca ? 'caraSeca' : 'caraPausas', { pausa }),
  };
}

function ritmo(params: Registro): Decisao {
  const [cortesPor10s, mediana] = [numero(params.cortesPor10s), numero(params.mediana)];
  if (cortesPor10s <= 0) return { frase: frase('caraPlanoUnico') };
  return {
    aplicar: { cadencia: { cortesPor10s, mediana } },
    frase: frase('caraRitmo', { cortes: cortesPor10s, mediana }),
  };
}

function som({ lufs }: Registro): Decisao {
  return {
    aplicar: { alvoLufs: ALVO_LUFS_DAS_REDES },
    frase: frase('caraSom', { lufs: escrito(lufs), alvo: ALVO_LUFS_DAS_REDES }),
  };
}

function enquadramento(params: Registro): Decisao {
  const [larguraRelativa, cxRelativo] = [numero(params.larguraRelativa), numero(params.cxRelativo)];
  return {
    aplicar: { rosto: { larguraRelativa, cxRelativo } },
    frase: frase('caraRosto', { largura: porCento(larguraRelativa), x: porCento(cxRelativo) }),
  };
}

function abertura({ cortesNosPrimeiros3s: cortes, inicioDaFala }: Registro, cortaPausas: boolean): Decisao {
  const valores = { n: numero(cortes), conselho: frase(cortaPausas ? 'semSilencio' : 'comSilencio') };
  return {
    frase:
      typeof inicioDaFala === 'number'
        ? frase('caraAberturaComFala', { ...valores, t: inicioDaFala })
        : frase('caraAbertura', valores),
  };
}

function fronteira(): Decisao {
  return { frase: frase('caraFronteira') };
}

function naoCopiado({ status, category, limitations }: Registro): string[] {
  const rotulo = ROTULO_DA_DIMENSAO.get(category);
  if (status !== 'nao_verificavel' || !rotulo) return [];
  const limite = (Array.isArray(limitations) && escrito(limitations[0])) || frase('naoVerificavel');
  return [frase('naoCopiado', { parte: frase(rotulo), motivo: limite })];
}
