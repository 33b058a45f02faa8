// The methods of the Model Context Protocol that the server answers. It keeps no record of its client: every
// method is served at any time.

import { mensagemDe } from '../../comum/erros.ts';
import { ehRegistro, escrito, type Registro, registro } from '../../comum/registro.ts';
import { entregarExternas } from '../../motor/lib/sistema/rede.ts';
import { versaoDoApp } from '../../motor/lib/sistema/versao.ts';
import { lerPastas } from '../chamada.ts';
import { comoVeio } from '../ferramenta.ts';
import { type Atendimento, Interrompida } from './atendimento.ts';
import { CODIGOS, type Escrever } from './linhas.ts';
import { fraseDe } from './mensagens.ts';

type Pedido = { id: unknown; params: Registro; atendimento: Atendimento; escrever: Escrever };
/** Undefined for no answer. */
type Resposta = { result: Registro } | { error: { code: number; message: string } } | undefined;

const VERSAO_PROTOCOLO = '2025-06-18';
const CONHECIDAS = [VERSAO_PROTOCOLO, '2025-03-26', '2024-11-05'];

const INSTRUCOES =
  'Editor de vídeo local QUOBRIN. Fluxo: catalogo → criar_projeto → importar → ' +
  'ajustar_clipe/cor_clipe/chaves_clipe/legendar → renderizar. O estado fica num .qbrn.json em disco; toda ' +
  'ferramenta devolve o projeto atualizado, então não é preciso chamar estado_projeto entre um passo e outro, a ' +
  'menos que a pessoa edite o mesmo filme ao mesmo tempo. Índices e segundos são os da última resposta recebida, ' +
  'também em chamadas enviadas juntas. Nada sai da máquina.';

const METODOS: Readonly<Record<string, (pedido: Pedido) => Resposta | Promise<Resposta>>> = {
  initialize: ({ params }) => ({
    result: {
      protocolVersion: CONHECIDAS.find((versao) => versao === params.protocolVersion) ?? VERSAO_PROTOCOLO,
      capabilities: { tools: { listChanged: false } },
      serverInfo: { name: 'quobrin', version: versaoDoApp() },
      instructions: INSTRUCOES,
    },
  }),
  'notifications/initialized': () => undefined,
  'notifications/cancelled': ({ params, atendimento }) => void atendimento.cancelar(params.requestId),
  ping: () => ({ result: {} }),
  'tools/list': ({ atendimento }) => ({
    result: {
      tools: atendimento.ferramentas.map(({ nome, descricao, esquema }) => ({
        name: nome,
        description: descricao,
        inputSchema: esquema,
      })),
    },
  }),
  'tools/call': chamarFerramenta,
};

/** Never fails. A message without an id is carried out like any other, and gets no answer. */
export async function tratar(
  mensagem: Registro,
  atendimento: Atendimento,
  escrever: Escrever,
): Promise<void> {
  const { id = null, method, params } = mensagem;
  const resposta = await despachar(comoVeio(method), { id, params: registro(params), atendimento, escrever });
  if (id !== null && resposta) escrever({ id, ...resposta });
}

async function despachar(metodo: string, pedido: Pedido): Promise<Resposta> {
  if (!Object.hasOwn(METODOS, metodo))
    return falha(CODIGOS.metodoDesconhecido, `método não suportado: ${metodo}`);
  try {
    return await METODOS[metodo]!(pedido);
  } catch (erro) {
    return falha(CODIGOS.interno, mensagemDe(erro));
  }
}

/** A tool's failure is a result, never a protocol error: the model reads it and corrects its next call. */
async function chamarFerramenta({ id, params, atendimento, escrever }: Pedido): Promise<Resposta> {
  const ferramenta = atendimento.ferramentas.find(({ nome }) => nome === params.name);
  if (!ferramenta)
    return falha(CODIGOS.parametroInvalido, `ferramenta desconhecida: ${comoVeio(params.name)}`);
  const { pastasPermitidas, manterFilmes, mensagem, progressToken = null } = registro(params._meta);
  const aoProgredir = (progress: number, message: string): void => {
    if (progressToken !== null)
      escrever({ method: 'notifications/progress', params: { progressToken, progress, message } });
  };
  try {
    const pastas = lerPastas(pastasPermitidas);
    const valor = await atendimento.chamar({
      id,
      ferramenta,
      args: params.arguments ?? {},
      pastas,
      manterFilmes: manterFilmes === true,
      mensagem: escrito(mensagem),
      aoProgredir,
    });
    return { result: comRecibo(emTexto(JSON.stringify(listasPorUltimo(valor ?? null), null, 2))) };
  } catch (erro) {
    if (erro instanceof Interrompida) return undefined;
    return { result: comRecibo({ ...emTexto(`Erro: ${fraseDe(erro)}`), isError: true }) };
  }
}

/**
 * A language model may be given only the beginning of a long answer: all that the tool has to say comes before the list of
 * clips.
 */
function listasPorUltimo(valor: unknown): unknown {
  if (!ehRegistro(valor)) return valor;
  const tamanho = (conteudo: unknown): number =>
    typeof conteudo === 'object' ? JSON.stringify(conteudo).length : 0;
  return Object.fromEntries(Object.entries(valor).sort(([, a], [, b]) => tamanho(a) - tamanho(b)));
}

/** The engine calls tools for the Director, and its receipt must list what they connected to. */
function comRecibo(result: Registro): Registro {
  const rede = entregarExternas();
  return rede.length > 0 ? { ...result, _meta: { rede } } : result;
}

function emTexto(text: string): Registro {
  return { content: [{ type: 'text', text }] };
}

function falha(code: number, message: string): Resposta {
  return { error: { code, message } };
}
