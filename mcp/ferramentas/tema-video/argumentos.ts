// How the arguments of `tema_video` that have refusals of their own are read.

import { IDIOMAS_DA_FALA, type IdiomaDaFala } from '../../../comum/tema-video.ts';
import { comoVeio, ENUMS, enumOu, ids, lerNumero, lista } from '../../ferramenta.ts';

export const MAIS_FORMATOS = 4;
export const SEGUNDOS = [15, 90] as const;

/** Undefined for an empty list. */
export function lerFormatos(valor: unknown): string[] | undefined {
  const formatos = [valor].flat().flatMap((formato) => enumOu(formato, ENUMS.formato, 'formato') ?? []);
  if (new Set(formatos).size < formatos.length)
    throw new Error('formatos repetidos — um projeto por formato. Nada foi criado.');
  if (formatos.length > MAIS_FORMATOS)
    throw new Error(`no máximo ${MAIS_FORMATOS} formatos por lote. Nada foi criado.`);
  return formatos.length ? formatos : undefined;
}

export function lerSegundos(valor: unknown): number {
  const segundos = lerNumero(valor) ?? Number.NaN;
  if (segundos >= SEGUNDOS[0] && segundos <= SEGUNDOS[1]) return segundos;
  throw new Error(`segundos vai de ${SEGUNDOS.join(' a ')}. Nada foi criado.`);
}

export function lerIdioma(valor: unknown): IdiomaDaFala {
  const idioma = ids(IDIOMAS_DA_FALA).find((id) => id === valor);
  if (idioma) return idioma;
  throw new Error(`idioma: ${lista(ids(IDIOMAS_DA_FALA))}. Nada foi criado.`);
}

/** A whole number from 0, because the seed is used as an index into the variation's tables. */
export function lerSemente(valor: unknown): number {
  const semente = lerNumero(valor);
  if (semente !== undefined && Number.isSafeInteger(semente) && semente >= 0) return semente;
  throw new Error(
    `semente precisa ser um número inteiro a partir de 0 (recebi ${comoVeio(valor)}). Nada foi criado.`,
  );
}
