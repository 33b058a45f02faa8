// What is checked of a plan's steps before the first of them runs.

import { dirname } from 'node:path';
import { escrito, type Registro } from '../../../comum/registro.ts';
import {
  type Planavel,
  type Plano,
  validarContraFerramentas,
  validarOrdem,
} from '../../../motor/lib/agente/plano.ts';
import * as capa from '../../../motor/lib/analise/capa.ts';
import * as rosto from '../../../motor/lib/analise/rosto.ts';
import * as modelos from '../../../motor/lib/modelos.ts';
import { existe } from '../../../motor/lib/sistema/existe.ts';
import { abs, exigirGravavel } from '../../caminhos.ts';
import { comCaminhosTestados } from '../../ferramenta.ts';
import { exigirExtensaoDoAmpliado } from '../entrega.ts';
import { arquivoDoProjeto } from '../projeto.ts';
import {
  campoDoAlvo,
  comAlvo,
  erroDoPasso,
  FERRAMENTAS_DE_PLANO,
  ferramentaDe,
  numerados,
} from './passos.ts';

/** Gets the arguments as the tool's handler does, and refuses by throwing. */
type Estatico = (args: Registro) => unknown;

const NADA_MAIS: Estatico = () => {};

/**
 * The tools whose own argument checks run beforehand, each with what else can be known by then. They are the slow
 * ones, the most used, and those that run after the commit; any other fails on the copy, which costs nothing.
 */
const ESTATICOS: { readonly [Nome in Planavel]?: Estatico } = {
  criar_projeto: ({ caminho }) => exigirGravavel(dirname(escrito(caminho))),
  cortar_pausas: NADA_MAIS,
  audio_clipe: NADA_MAIS,
  adicionar_texto: NADA_MAIS,
  exportar_srt: NADA_MAIS,
  async importar({ arquivos }) {
    for (const arquivo of [arquivos].flat().map(escrito))
      if (!(await existe(arquivo))) throw new Error(`não achei: ${arquivo}`);
  },
  legendar: ({ modelo }) => modelo && modelos.exigir(escrito(modelo)),
  seguir_rosto({ desligar }) {
    if (!desligar && !rosto.disponivel()) throw new Error(rosto.motivoParaAgente());
  },
  renderizar({ saida }) {
    if (!/\.(mp4|mov|webm|mkv|gif)$/i.test(escrito(saida)))
      throw new Error(`saida "${saida}" precisa terminar em .mp4, .mov, .webm, .mkv ou .gif`);
  },
  criar_capa: (opcoes) => capa.validar(opcoes, { quantas: true }),
  upscale({ arquivo, saida }) {
    if (saida === undefined) return;
    if (abs(escrito(saida)) === abs(escrito(arquivo)))
      throw new Error('saida é o MESMO arquivo da entrada e apagaria o original — informe outra saida.');
    exigirExtensaoDoAmpliado(escrito(saida));
  },
};

/** The names and types of the arguments, then the order of the steps. `alvo` is the project that the plan edits. */
export function errosDosPassos(plano: Plano, alvo: string): string[] {
  // A step may spell the project as the call may: from "~", or without its ending.
  const passos = plano.passos.map((passo) => {
    const escrita = escrito(passo.args[campoDoAlvo(passo) ?? '']);
    return escrita && arquivoDoProjeto(escrita) === alvo ? { ...passo, args: comAlvo(passo, alvo) } : passo;
  });
  return [
    ...validarContraFerramentas(plano, FERRAMENTAS_DE_PLANO),
    ...validarOrdem({ ...plano, passos }, alvo),
  ];
}

/** The values of the arguments, and what they ask of this machine. */
export async function errosEstaticos(plano: Plano, alvo: string): Promise<string[]> {
  const erros: string[] = [];
  for (const passo of numerados(plano)) {
    const estatico = ESTATICOS[passo.ferramenta];
    if (!estatico) continue;
    const { propriedades, conferir } = ferramentaDe(passo);
    try {
      await estatico(await comCaminhosTestados(propriedades, conferir(comAlvo(passo, alvo))));
    } catch (erro) {
      erros.push(erroDoPasso(passo, erro));
    }
  }
  return erros;
}
