// The checks of a call's arguments that need no disk. Each refusal names the way out: the model that reads it
// corrects its next call.

import { GIROS } from '../../comum/limites.ts';
import { ehRegistro, type Registro } from '../../comum/registro.ts';
import type { SegundoNomeado } from '../projeto/segundos.ts';
import { type Faixa, type Familia, faixasDe } from './faixas.ts';
import type { Propriedades } from './propriedades.ts';
import { comoVeio, emBranco, lerBooleano, lerNumero } from './valores.ts';

type Declaracao = { nome: string; propriedades: Propriedades; familia?: Familia };

/** Every check that the declaration implies, and the values as the handler gets them. */
export function lerArgumentos(declaracao: Declaracao, bruto: unknown): Registro {
  const args = conferirForma(declaracao, bruto);
  const propriedades = Object.entries(declaracao.propriedades);
  const numericas = propriedades.filter(([, { numerica }]) => numerica).map(([nome]) => nome);
  const numeros = Object.fromEntries(numericas.map((nome) => [nome, args[nome]]));
  validarCampos(numeros, declaracao.familia, numericas);
  const lidos = propriedades.map(([nome, { ler, padrao }]) => {
    const valor = args[nome] ?? null;
    return [nome, (valor === null ? undefined : ler(valor, nome)) ?? padrao];
  });
  return Object.fromEntries(lidos.filter(([, valor]) => valor !== undefined));
}

/** The first checks: the types of booleans, then missing and unknown names. */
export function conferirForma({ nome, propriedades }: Declaracao, args: unknown): Registro {
  if (!ehRegistro(args))
    throw new Error(
      `\`arguments\` precisa ser um objeto (recebi ${JSON.stringify(args)}). Nada foi alterado.`,
    );
  const aceitos = Object.keys(propriedades);
  const recebidos = Object.keys(args);

  const malTipados = recebidos
    .filter((campo) => aceitos.includes(campo) && propriedades[campo]!.esquema.type === 'boolean')
    .filter((campo) => lerBooleano(args[campo] ?? false) === undefined)
    .map((campo) => `\`${campo}\` precisa ser true ou false (recebi ${JSON.stringify(args[campo])})`);
  if (malTipados.length) throw new Error(`${malTipados.join('; ')}. Nada foi alterado.`);

  const exigidos = obrigatorios(propriedades);
  const faltam = exigidos.filter((campo) => emBranco(args[campo]));
  const sobram = aceitos.length ? recebidos.filter((campo) => !aceitos.includes(campo)) : [];
  const queixas = [...queixa('faltou', faltam), ...queixa('não conheço', sobram)];
  if (queixas.length === 0) return args;
  const fim = exigidos.length ? ` Obrigatórios: ${exigidos.join(', ')}.` : '';
  throw new Error(`${queixas.join('; ')}. A ferramenta \`${nome}\` aceita: ${aceitos.join(', ')}.${fim}`);
}

/** Refuses, in one sentence, every field outside its family's range. `outros` need only be numbers. */
export function validarCampos(args: Registro, familia?: Familia, outros: readonly string[] = []): void {
  const faixas = faixasDe(familia);
  const campos = new Set([...faixas.keys(), ...outros, 'girar']);
  const problemas = [...campos].flatMap((campo) => problemaDe(campo, args[campo], faixas.get(campo)) ?? []);
  if (problemas.length) throw new Error(`${problemas.join('; ')}. Nada foi alterado no projeto.`);
}

/** The seconds of the film that a call names. One that is no number is refused by the tool. */
export function segundosNomeados({ propriedades }: Declaracao, args: Registro): SegundoNomeado[] {
  return Object.entries(propriedades).flatMap(([nome, { noFilme }]) => {
    const segundo = noFilme && lerNumero(args[nome]);
    return segundo === undefined ? [] : { segundo, borda: noFilme! };
  });
}

export function obrigatorios(propriedades: Propriedades): string[] {
  return Object.keys(propriedades).filter((nome) => propriedades[nome]!.obrigatorio);
}

function queixa(verbo: string, campos: readonly string[]): string[] {
  return campos.length ? [`${verbo} ${campos.map((campo) => `\`${campo}\``).join(', ')}`] : [];
}

function problemaDe(campo: string, valor: unknown, faixa: Faixa | undefined): string | null {
  if (valor === undefined || valor === null) return null;
  const lido = lerNumero(valor);
  if (campo === 'girar')
    return GIROS.some((giro) => giro === lido)
      ? null
      : `girar=${comoVeio(valor)} não existe — só 0, 90, 180 ou 270`;
  if (lido === undefined || (!faixa && !Number.isFinite(lido)))
    return `${campo}=${JSON.stringify(valor)} não é um número`;
  if (!faixa || (lido >= faixa[0] && lido <= faixa[1])) return null;
  return `${campo}=${comoVeio(valor)} está fora da faixa (${faixa[0]} a ${faixa[1]})`;
}
