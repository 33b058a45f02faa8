// How far a file's sound runs ahead of its picture or behind it. Offsets are milliseconds of sound after
// picture: a negative one is sound that comes early.

import { exigirAudio } from '../../programas/cabecalho.ts';
import { type LeituraDaCorrelacao, sincroniaPorCorrelacao } from './correlacao.ts';
import { type LeituraDoMarcador, type Par, sincroniaPorMarcador } from './marcador.ts';
import { exigirArquivo, type Sonda, sondar } from './medir.ts';
import { emMs, indeterminado, type Resultado, resultado } from './resultado.ts';

/**
 * Both ends are kept as positive sizes, and naJanela turns the early one negative. The window is
 * lopsided: sound may lag by up to 60 ms but lead by no more than 40.
 */
export const R37 = { adiantadoMs: 40, atrasadoMs: 60 } as const;

export type OpcoesDeSincronia = {
  /** "auto" looks for a marker first, and correlates without one. */
  modo?: 'auto' | 'marcador' | 'correlacao';
  minCorrelacao?: number;
  /** Seconds to measure. An end card must stay out: its jump of brightness would read as a flash. */
  ate?: number;
};

/**
 * A verdict by marker has two shapes. The one with orfaos carries no deslocamentoMs, because no
 * single offset is reported when flashes lack their beep or no pair exists.
 */
type MedidaDeSincronia =
  | { metodo: 'marcador'; deslocamentoMs: number; pares: Par[] }
  | { metodo: 'marcador'; pares: Par[]; orfaos: number[] }
  | { metodo: 'correlacao'; deslocamentoMs: number; correlacao: number };

type Julgamento = Resultado<MedidaDeSincronia, typeof R37>;

const CRITERIO = {
  oraculo: 'sincronia',
  alvo: R37,
  tolerancia: 'a janela do alvo (negativo = áudio adiantado)',
} as const;

/**
 * Seconds. It applies when ate is missing, zero or negative, and caps a larger one: 300 is read as
 * 120.
 */
const MAIOR_LEITURA = 120;

export async function sincronia(
  arquivo: string,
  { modo = 'auto', minCorrelacao = 0.3, ate = 0 }: OpcoesDeSincronia = {},
): Promise<Julgamento> {
  await exigirArquivo('sincronia', arquivo);
  await exigirAudio(arquivo, 'a sincronia compara o som com a imagem');
  const limite = ate > 0 ? Math.min(ate, MAIOR_LEITURA) : MAIOR_LEITURA;
  const sonda = await sondar(arquivo);
  const inicioDaImagem = inicioDaImagemEm(sonda);
  // In mode "correlacao" this is false without a search for a marker. A marker that is found
  // settles the verdict, even a failing one, so correlation never overrules it.
  const marcador =
    (modo === 'auto' || modo === 'marcador') && (await sincroniaPorMarcador(arquivo, inicioDaImagem, limite));
  if (marcador) return julgarMarcador(marcador);
  if (modo === 'marcador')
    return indeterminado(
      CRITERIO,
      'não achei flash na imagem e bipe no som: este arquivo não tem marcador — use modo "correlacao"',
    );
  const leitura = await sincroniaPorCorrelacao(
    arquivo,
    { fps: sonda.video?.fps ?? 0, inicioDaImagem },
    limite,
  );
  return julgarCorrelacao(leitura, minCorrelacao);
}

/** Milliseconds from the earlier stream, where the file's clock begins: that of MPEG-TS may tell any time then. */
function inicioDaImagemEm({ video, audio }: Sonda): number {
  // A picture that starts at 1.48 s beside sound that starts at 1.40 s gives 80 ms. When the
  // picture starts first the result is 0, never negative.
  const imagem = video?.inicio ?? 0;
  return emMs(imagem - Math.min(imagem, audio?.inicio ?? 0));
}

export function julgarMarcador({ pares, orfaos }: Pick<LeituraDoMarcador, 'pares' | 'orfaos'>): Julgamento {
  // One orphan fails the file, however good the other pairs are. The test for no pairs also
  // protects the reduce below, which has no initial value and would throw on an empty list.
  if (orfaos.length || !pares.length)
    return resultado(
      CRITERIO,
      false,
      { metodo: 'marcador', pares, orfaos },
      `${orfaos.length} flash(es) sem bipe correspondente em ±0,5 s: o áudio perdeu o marcador — ` +
        'verifique se a faixa de áudio foi cortada junto com a imagem',
    );
  // Keeps the sign of the offset farthest from zero; on a tie the earlier pair stays. For 20, −35
  // and 30 it gives −35.
  const pior = pares.reduce((a, b) => (Math.abs(b.ms) > Math.abs(a.ms) ? b : a)).ms;
  // Each pair is tested, not just the worst, because the window is lopsided: of −45 and 55 the
  // farther from zero is 55, which fits, while −45 does not.
  const ok = pares.every(({ ms }) => naJanela(ms));
  return resultado(CRITERIO, ok, { metodo: 'marcador', deslocamentoMs: pior, pares }, frase(pior));
}

function julgarCorrelacao(leitura: LeituraDaCorrelacao | null, minimo: number): Julgamento {
  if (!leitura)
    return indeterminado(
      CRITERIO,
      'imagem ou som sem variação suficiente para correlacionar: sem marcador nem movimento, a sincronia não é mensurável',
    );
  const { lagMs, correlacao } = leitura;
  // A weak match says nothing about the offset, so the verdict is indeterminate instead of a
  // failure. A correlation equal to the minimum is accepted.
  if (correlacao < minimo)
    return indeterminado(
      CRITERIO,
      `correlação de ${correlacao} (mínimo ${minimo}): o som não acompanha a atividade da imagem, ` +
        'a sincronia não é mensurável por este método',
    );
  return resultado(
    CRITERIO,
    naJanela(lagMs),
    { metodo: 'correlacao', deslocamentoMs: lagMs, correlacao },
    `${frase(lagMs)} (correlação ${correlacao}, precisão ≈ 1 quadro)`,
  );
}

const naJanela = (ms: number): boolean => ms >= -R37.adiantadoMs && ms <= R37.atrasadoMs;

function frase(ms: number): string {
  if (ms === 0) return 'áudio e imagem no mesmo instante';
  return ms < 0
    ? `áudio ${-ms} ms ADIANTADO (limite ${R37.adiantadoMs}): atrase o áudio ${-ms} ms (adelay) no trecho`
    : `áudio ${ms} ms ATRASADO (limite ${R37.atrasadoMs}): adiante o áudio ${ms} ms (atrim) no trecho`;
}
