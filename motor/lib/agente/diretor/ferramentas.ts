// The agents' tools, as the language model sees and calls them.

import type { PassoDoDiretor } from '../../../../comum/api.ts';
import { mensagemDe } from '../../../../comum/erros.ts';
import { escrito, type Registro, registro, registros } from '../../../../comum/registro.ts';
import { comecoDe } from '../../../../comum/texto.ts';
import { chamarPelaPonte, ponteMCP } from '../ponte.ts';
import type { Mensagem } from './sessoes.ts';

/** How much of a tool's text the model reads. */
const LETRAS_PARA_O_MODELO = 8000;
/** The tool that shows the film, of which the model reads more: the clips come first, and the captions of a long talk last. */
const MOSTRA_O_FILME = 'estado_projeto';
const LETRAS_DO_FILME = 40_000;
/** How much of it the person sees. */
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
    const letras = mostraOFilme({ name }) ? LETRAS_DO_FILME : LETRAS_PARA_O_MODELO;
    return respostaA(id, cortarEm(letras, semRecuo(texto)), recusou);
  } catch (erro) {
    passo.erro = comecoDe(mensagemDe(erro), LETRAS_DO_PASSO);
    return respostaA(id, mensagemDe(erro), true);
  }
}

/** Whether the answer to this call shows the film. */
export const mostraOFilme = ({ name }: Registro): boolean => name === MOSTRA_O_FILME;

/**
 * For the moment at which the model looks at the film again. What it has read before may be out of date, and the service refuses
 * a conversation that grows too long.
 */
export function encurtarLeituras(mensagens: readonly Mensagem[]): Mensagem[] {
  const encurtar = (bloco: Registro): Registro =>
    bloco.type === 'tool_result' && !bloco.is_error
      ? { ...bloco, content: cortarEm(LETRAS_PARA_O_MODELO, escrito(bloco.content)) }
      : bloco;
  return mensagens.map((mensagem) =>
    typeof mensagem.content === 'string'
      ? mensagem
      : { ...mensagem, content: mensagem.content.map(encurtar) },
  );
}

/** An answer that is cut short says so at its end: the model would take what it reads for all there is. */
function cortarEm(letras: number, texto: string): string {
  if (texto.length <= letras) return texto;
  const aviso = `… [cortado: a resposta tem ${texto.length} letras, e só o começo cabe aqui]`;
  return comecoDe(texto, letras - aviso.length) + aviso;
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
