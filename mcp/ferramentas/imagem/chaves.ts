// The list of keyframes that `chaves_clipe` takes: its schema, and how each key is read.

import { CAMPOS, CURVAS, PADRAO } from '../../../comum/chaves.ts';
import { mensagemDe } from '../../../comum/erros.ts';
import { numero } from '../../../comum/numeros.ts';
import type { Chave } from '../../../comum/projeto.ts';
import { emBranco, registro } from '../../../comum/registro.ts';
import { comoVeio, lerNumero } from '../../ferramenta/valores.ts';
import { FAIXAS, ids, OBRIGATORIO, propria, validarCampos } from '../../ferramenta.ts';

/**
 * The same list fills the schema's `enum`, the search in `lerChave` and the options that its error
 * names.
 */
const NOMES_DE_CURVA = ids(CURVAS);

/**
 * Stands in for the numeric default of `x` and `y`, because a key that names neither is marked
 * `semLugar` and the number in `PADRAO` would mislead the caller.
 */
const SEM_LUGAR = 'sem x nem y, onde já olhava';

/**
 * Besides being the schema, its property names are what `lerChave` accepts, so a field added here
 * is no longer refused as unknown.
 */
const CHAVE = {
  type: 'object',
  properties: {
    t: { type: 'number', description: 'segundos dentro do clipe' },
    escala: comFaixa('escala', '1 = tamanho normal'),
    x: comFaixa('x', 'para que lado a câmera olha, em fração do que ela vê', SEM_LUGAR),
    y: comFaixa('y', 'o mesmo na vertical', SEM_LUGAR),
    rotacao: comFaixa('rotacao', 'graus'),
    opacidade: comFaixa('opacidade', '1 = opaco'),
    curva: {
      type: 'string',
      enum: NOMES_DE_CURVA,
      description: 'como vai até a próxima chave (padrão ambos)',
    },
  },
  required: ['t'],
};

export const CHAVES = propria(
  'as chaves, ex. [{t:0,escala:1},{t:1,escala:1.2}]; lista vazia limpa',
  { type: 'array', items: CHAVE },
  lerChaves,
  OBRIGATORIO,
);

/**
 * The limits in the text are read from `FAIXAS.chave`, so the description follows a change made
 * there.
 */
function comFaixa(campo: keyof typeof PADRAO, descricao: string, padrao = `padrão ${PADRAO[campo]}`) {
  const [menor, maior] = FAIXAS.chave[campo];
  return { type: 'number', description: `${descricao} (${menor} a ${maior}; ${padrao})` };
}

/** A key that names neither `x` nor `y` has no place of its own. */
export type ChavePedida = { chave: Chave; semLugar: boolean };

function lerChaves(valor: unknown): ChavePedida[] {
  if (Array.isArray(valor)) return valor.map(lerChave);
  throw new Error(
    'chaves precisa ser uma lista, ex. chaves:[{t:0,escala:1},{t:1,escala:1.2}] (lista vazia limpa).',
  );
}

/**
 * `i` is the position that `map` hands over, so messages count keys from 0.
 */
function lerChave(valor: unknown, i: number): ChavePedida {
  const bruta = registro(valor);
  const t = lerNumero(bruta.t);
  if (t === undefined)
    throw new Error(`a chave ${i} não tem t (segundos dentro do clipe). Nada foi alterado.`);
  // The project's own notes on a key come along in a list that was copied out of its file.
  const sobram = Object.keys(bruta).filter((campo) => !(campo in CHAVE.properties || campo.startsWith('_')));
  if (sobram.length)
    throw new Error(
      `chave ${i}: não conheço ${sobram.join(', ')} — uma chave tem ${ids(CHAVE.properties).join(', ')}. Nada foi alterado.`,
    );
  // A range error doesn't say which key it came from, so the index is put before it.
  try {
    validarCampos(bruta, 'chave');
  } catch (erro) {
    throw new Error(`chave ${i}: ${mensagemDe(erro)}`);
  }
  // A missing or null curve counts as `ambos`; any other unknown name is refused below.
  const curva = NOMES_DE_CURVA.find((nome) => nome === (bruta.curva ?? 'ambos'));
  if (!curva)
    throw new Error(
      `chave ${i}: curva "${comoVeio(bruta.curva)}" não existe — opções: ${NOMES_DE_CURVA.join(', ')}. Nada foi alterado.`,
    );
  // `ambos` is left out of the stored key, so `{t:1, curva:'ambos'}` and `{t:1}` give the same
  // result.
  const chave: Chave = { t, ...PADRAO, ...(curva !== 'ambos' && { curva }) };
  for (const campo of CAMPOS) chave[campo] = numero(bruta[campo], PADRAO[campo]);
  // By now `chave` holds numbers for `x` and `y` either way, so only this flag still tells that
  // neither was given.
  return { chave, semLugar: emBranco(bruta.x) && emBranco(bruta.y) };
}
