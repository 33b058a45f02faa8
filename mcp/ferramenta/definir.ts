// Turns the declaration of a tool into the object that the server, and other tools, call.

import type { Registro } from '../../comum/registro.ts';
import { exigirDentroDasPastas } from '../caminhos.ts';
import { lerArgumentos, obrigatorios } from './argumentos.ts';
import { type Faixa, type Familia, faixasDe } from './faixas.ts';
import type { Argumentos, Propriedade, Propriedades } from './propriedades.ts';

type Comum = {
  nome: string;
  /** All that a model knows of the tool: its promises, in Portuguese. */
  descricao: string;
  /** The row of `FAIXAS` that bounds its `num` properties. */
  familia?: Familia;
  /**
   * A short tool, which names neither, holds its project's turn to its end. A `longa` one runs in a child
   * process and can be cancelled; one that `espera` stays in the server, and is aborted when that ends. Both
   * only start in their turn, so they must read the project again after the slow work. A `longa` one with a
   * `projeto` keeps the turn until it has read that, which it must therefore do first.
   */
  modo?: 'longa' | 'espera';
  /** A short tool that runs others, and may render for minutes: the server's end doesn't wait for it. */
  plano?: true;
  /** The project on which a call takes its turn, when that isn't its `projeto`. The arguments are unchecked. */
  projetoDe?(args: Registro): unknown;
  /** Ends what the tool keeps running between calls. The server awaits it before it exits. */
  encerrar?(): Promise<unknown>;
};

type Definicao<P extends Propriedades, R> = Comum & {
  propriedades: P;
  /** Refuses arguments that don't go together. It looks at no file, and gets the paths as they were written. */
  conferir?(args: Argumentos<P>): void;
  /** Refuses by throwing a sentence. */
  executar(args: Argumentos<P>): R | Promise<R>;
};

export type Ferramenta<R = unknown> = Comum & {
  propriedades: Propriedades;
  esquema: { type: 'object'; properties: Record<string, Registro>; required: string[] };
  /** Every check of the arguments that needs no disk; gives their values as read. */
  conferir(args: unknown): Registro;
  /** Checks the arguments, tests their paths against the running call's folders, and runs the handler. */
  executar(args: unknown): Promise<R>;
};

export function ferramenta<const P extends Propriedades, R>(definicao: Definicao<P, R>): Ferramenta<R> {
  const { propriedades, familia } = definicao;
  const conferir = (bruto: unknown): Argumentos<P> => {
    // Each value has come through its property's reader, from which its type is taken.
    const args = lerArgumentos(definicao, bruto) as Argumentos<P>;
    definicao.conferir?.(args);
    return args;
  };
  return {
    ...definicao,
    esquema: esquemaDe(propriedades, familia),
    conferir,
    async executar(bruto) {
      return definicao.executar(await comCaminhosTestados(propriedades, conferir(bruto)));
    },
  };
}

/** The arguments with each path absolute, once the running call may touch them all. */
export async function comCaminhosTestados<A extends Registro>(
  propriedades: Propriedades,
  args: A,
): Promise<A> {
  const testados: Registro = {};
  for (const [nome, { caminho }] of Object.entries(propriedades)) {
    const valor = args[nome];
    if (!caminho?.sujeito || valor === undefined) continue;
    const lista: string[] = [];
    for (const item of [valor].flat()) lista.push(await exigirDentroDasPastas(String(item), caminho.sujeito));
    testados[nome] = Array.isArray(valor) ? lista : lista[0];
  }
  return { ...args, ...testados };
}

function esquemaDe(propriedades: Propriedades, familia: Familia | undefined): Ferramenta['esquema'] {
  const faixas = faixasDe(familia);
  const descritas = Object.entries(propriedades).map(([nome, propriedade]) => [
    nome,
    { ...propriedade.esquema, description: descrever(propriedade, faixas.get(nome)) },
  ]);
  return { type: 'object', properties: Object.fromEntries(descritas), required: obrigatorios(propriedades) };
}

function descrever({ descricao, numerica, padrao }: Propriedade, faixa: Faixa | undefined): string {
  const notas = [
    ...(numerica && faixa ? [`${faixa[0]} a ${faixa[1]}`] : []),
    ...(padrao === undefined ? [] : [`padrão ${padrao}`]),
  ];
  return notas.length ? `${descricao} (${notas.join('; ')})` : descricao;
}
