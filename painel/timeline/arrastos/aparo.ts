// The arithmetic of a trim: the fields of a clip or card whose edge was taken `d` timeline seconds from where
// it stood. Each answer holds every field that a trim may touch, so that it undoes the answer before it.

import { comDitas, ditasDe, emOutroInicio } from '../../../comum/cartelas.ts';
import { chavesDesde, percorrido, rampaDoPedaco, tempoDePercorrer } from '../../../comum/clipes.ts';
import { arredondar, limitar, numero } from '../../../comum/numeros.ts';
import {
  CARTELA_MINIMA,
  type Cartela,
  type Clipe,
  fimDoClipe,
  fimNoArquivo,
  LIMITES,
  MENOR_CORTE,
  MENOR_TRECHO,
  tempoParado,
} from '../../../comum/projeto.ts';
import type { Lado } from '../estado.ts';

type Aparado = Pick<
  Clipe,
  'inicio' | 'entrada' | 'saida' | 'congelar' | 'velocidade' | 'envelopeVelocidade' | 'chaves'
>;

/** New fields, and the timeline seconds that the clip loses at its start. */
type Corte = { campos: Partial<Aparado>; perdido: number };

/** For a file that could not be measured. */
const SEM_FIM = 9999;

/**
 * The content stays in place on the timeline. Only at 0, where the left edge stops, does the clip grow to the
 * right: that is how the first clip of a track gets its head back.
 */
export function apararClipe(clipe: Readonly<Clipe>, lado: Lado, d: number): Aparado {
  const { inicio, entrada, saida, congelar, velocidade, envelopeVelocidade, chaves } = clipe;
  const intacto = { inicio, entrada, saida, congelar, velocidade, envelopeVelocidade, chaves };
  const corte = tempoParado(clipe) ? cortarParado(clipe, lado, d) : cortarArquivo(clipe, lado, d);
  if (!corte) return intacto;
  const { campos, perdido } = corte;
  return {
    ...intacto,
    ...campos,
    inicio: Math.max(0, inicio + perdido),
    chaves: perdido ? chavesDesde(chaves, perdido) : chaves,
  };
}

/** Whether two clips begin, or end, at the same moment. */
export function mesmaBorda(um: Clipe, outro: Clipe, lado: Lado): boolean {
  const distancia = lado === 'esq' ? um.inicio - outro.inicio : fimDoClipe(um) - fimDoClipe(outro);
  return Math.abs(distancia) <= MENOR_TRECHO;
}

/** Words are timed from the card's start, and must stay where they are spoken. */
export function apararCartela(
  cartela: Readonly<Cartela>,
  lado: Lado,
  d: number,
): Pick<Cartela, 'inicio' | 'fim' | 'palavras' | '_ditas' | '_aparada' | '_ouvidaAos'> {
  const { inicio, fim, palavras, _ditas, _aparada, _ouvidaAos } = cartela;
  const de = lado === 'esq' ? Math.max(0, Math.min(inicio + d, fim - CARTELA_MINIMA)) : inicio;
  const ate = lado === 'dir' ? Math.max(inicio + CARTELA_MINIMA, fim + d) : fim;
  const tempos = {
    inicio: de,
    fim: ate,
    ...(_ouvidaAos !== undefined && { _ouvidaAos: arredondar(_ouvidaAos + de - inicio, 2) }),
  };
  const intactas = { palavras, ...(_ditas && { _ditas }) };
  const ditas = ditasDe(cartela);
  if (!ditas.length || (de === inicio && ate === fim)) return { ...tempos, ...intactas, _aparada };
  const noLugar = emOutroInicio(ditas, de - inicio);
  return { ...tempos, ...intactas, ...comDitas(cartela, noLugar), _aparada: true };
}

/** A still has no file to run out of: only its length changes. */
function cortarParado(clipe: Readonly<Clipe>, lado: Lado, d: number): Corte | null {
  const antes = tempoParado(clipe);
  const [menor, maior] = [Math.min(antes, MENOR_CORTE), Math.max(antes, LIMITES.clipe.congelar.estrito[1])];
  const congelar = limitar(lado === 'esq' ? antes - d : antes + d, menor, maior);
  return congelar === antes ? null : { campos: { congelar }, perdido: lado === 'esq' ? antes - congelar : 0 };
}

function cortarArquivo(clipe: Readonly<Clipe>, lado: Lado, d: number): Corte | null {
  const fim = fimNoArquivo(clipe);
  const bruta = fim - clipe.entrada;
  const dura = tempoDePercorrer(clipe, bruta);
  // Played backwards, a clip begins with the end of its cut.
  const naEntrada = (lado === 'esq') !== Boolean(clipe.reverso);
  const sobra = naEntrada ? clipe.entrada : (numero(clipe._duracaoArquivo) || SEM_FIM) - fim;
  const pedido =
    lado === 'esq' ? -percorrido(clipe, d) : percorrido(clipe, dura + d) - percorrido(clipe, dura);
  const ganho = limitar(pedido, Math.min(0, MENOR_CORTE - bruta), Math.max(0, sobra));
  if (!ganho) return null;

  const [entrada, saida] = naEntrada ? [clipe.entrada - ganho, clipe.saida] : [clipe.entrada, fim + ganho];
  return {
    campos: { entrada, saida, ...rampaDoPedaco(clipe, entrada, saida) },
    perdido: lado === 'esq' ? tempoDePercorrer(clipe, -ganho) : 0,
  };
}
