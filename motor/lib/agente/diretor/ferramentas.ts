// The agents' tools, as the language model sees and calls them.

import type { PassoDoDiretor } from '../../../../comum/api.ts';
import { mensagemDe } from '../../../../comum/erros.ts';
import { escrito, type Registro, registro, registros } from '../../../../comum/registro.ts';
import { comecoDe } from '../../../../comum/texto.ts';
import { chamarPelaPonte, ponteMCP } from '../ponte.ts';

/** Of a tool's text, as the model reads it and as the person sees it. */
const LETRAS_PARA_O_MODELO = 8000;
const LETRAS_DO_PASSO = 160;

export async function ferramentasDoMCP(): Promise<Registro[]> {
  const ponte = ponteMCP();
  await ponte.pronto;
  const { tools } = await ponte.pedir('tools/list', {});
  return registros(tools).map(({ name, description, inputSchema }) => ({
    name,
    description,
    input_schema: inputSchema,
  }));
}

/**
 * Carries out a call of the model, and gives the block that answers it. A refusal or a failure is an answer too. `mensagem` is
 * the same for all calls of one message.
 */
export async function atender(
  { id, name, input }: Registro,
  aoPasso: (passo: PassoDoDiretor) => void,
  { pastas, mensagem }: { pastas: readonly string[]; mensagem: string },
): Promise<Registro> {
  const passo: PassoDoDiretor = { tipo: 'ferramenta', nome: escrito(name), args: registro(input) };
  aoPasso(passo);
  try {
    // The language model chooses the names, and the person is not asked before a film is replaced.
    const limites = { pastasPermitidas: pastas, manterFilmes: true, mensagem };
    const { texto, recusou } = await chamarPelaPonte(passo.nome, passo.args, limites);
    passo.resultado = comecoDe(texto, LETRAS_DO_PASSO);
    return respostaA(id, comecoDe(semRecuo(texto), LETRAS_PARA_O_MODELO), recusou);
  } catch (erro) {
    passo.erro = comecoDe(mensagemDe(erro), LETRAS_DO_PASSO);
    return respostaA(id, mensagemDe(erro), true);
  }
}

/** Half of a long answer's JSON is indentation, for which the end of a project would be cut off. */
function semRecuo(texto: string): string {
  if (texto.length <= LETRAS_PARA_O_MODELO) return texto;
  try {
    return JSON.stringify(JSON.parse(texto));
  } catch {
    return texto;
  }
}

/** The answer to a call that came in a message which was cut off. */
export function naoFeita({ id }: Registro): Registro {
  return respostaA(id, 'esta chamada não foi feita: a resposta que a pedia foi interrompida', true);
}

function respostaA(id: unknown, texto: string, recusou: boolean): Registro {
  return { type: 'tool_result', tool_use_id: id, content: texto, is_error: recusou };
}
