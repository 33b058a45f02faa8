// One turn: the person's message goes to the language model, whose tool calls are carried out and answered until
// it asks for no more.

import type { PassoDoDiretor, TurnoDoDiretor } from '../../../../comum/api.ts';
import { LUGAR_DA_CHAVE } from '../../../../comum/diretor.ts';
import { mensagemDe } from '../../../../comum/erros.ts';
import { numero } from '../../../../comum/numeros.ts';
import { escrito, type Registro, registro, registros } from '../../../../comum/registro.ts';
import { type BlocoDeSkills, instrucaoParaDiretor, TETO_DIRETOR } from '../skills.ts';
import { ConversaRecusada, chamarClaude } from './consulta.ts';
import { atender, encurtarLeituras, ferramentasDoMCP, mostraOFilme, naoFeita } from './ferramentas.ts';
import { abrirSessao, type Sessao, ultimasMensagens } from './sessoes.ts';
import { SISTEMA } from './sistema.ts';

export type PedidoDeTurno = {
  /** A new conversation begins without it, and when it is forgotten or about another project. */
  sessao?: string | undefined;
  mensagem: string;
  /** Absolute path of the saved project. */
  projeto: string;
  config: { chaveAnthropic: string | null; modeloDiretor?: unknown };
  /** Hears in which conversation the turn is, also when that fails later. */
  aoAbrir?: (sessao: string) => void;
  /** Hears of each step as it begins. That of a tool is completed in place. */
  aoPasso?: (passo: PassoDoDiretor) => void;
  /** The tools touch no file outside. */
  pastasPermitidas: readonly string[];
};

export const MODELO_PADRAO = 'claude-sonnet-4-6';

const MAX_PASSOS = 16;
const MAX_TOKENS = 8192;

/** Fails with the sentence that the person reads, after which the conversation can go on. */
export async function turno(pedido: PedidoDeTurno): Promise<TurnoDoDiretor> {
  const { chaveAnthropic: chave } = pedido.config;
  if (!chave)
    throw new Error(`o Modo Diretor precisa da sua chave da API Anthropic — cole em ${LUGAR_DA_CHAVE}`);
  if (!pedido.projeto) throw new Error('salve o projeto primeiro — o Diretor trabalha no arquivo salvo');
  // The service would refuse it now, and each later message along with it.
  if (!pedido.mensagem.trim()) throw new Error('escreva o que o Diretor deve fazer');
  const sessao = abrirSessao(pedido.sessao, pedido.projeto);
  pedido.aoAbrir?.(sessao.id);
  return sessao.naVez(() =>
    conversar(sessao, chave, pedido).catch((erro: unknown) => {
      if (erro instanceof ConversaRecusada) sessao.mensagens = [];
      throw erro;
    }),
  );
}

async function conversar(sessao: Sessao, chave: string, pedido: PedidoDeTurno): Promise<TurnoDoDiretor> {
  sessao.mensagens = ultimasMensagens([...sessao.mensagens, { role: 'user', content: pedido.mensagem }]);
  const tools = await ferramentasDoMCP();
  const skills = await lerSkills();
  const constante = {
    model: escrito(pedido.config.modeloDiretor) || MODELO_PADRAO,
    max_tokens: MAX_TOKENS,
    system: await SISTEMA(sessao.projeto, skills.texto),
    tools,
  };

  const passos: PassoDoDiretor[] = [];
  const aoPasso = (passo: PassoDoDiretor): void => {
    passos.push(passo);
    pedido.aoPasso?.(passo);
  };
  const uso = { entrada: 0, saida: 0 };
  const concluir = (fim: boolean, motivo: string | null): TurnoDoDiretor => {
    const aviso = [motivo, avisoDe(skills)].filter(Boolean).join(' · ');
    return { sessao: sessao.id, passos, fim, uso, skills: skills.nomes, ...(aviso && { aviso }) };
  };

  for (let n = 0; n < MAX_PASSOS; n++) {
    const resposta = await chamarClaude(chave, { ...constante, messages: sessao.mensagens });
    const { input_tokens, output_tokens } = registro(resposta.usage);
    uso.entrada += numero(input_tokens);
    uso.saida += numero(output_tokens);

    const blocos = registros(resposta.content).filter(temConteudo);
    for (const { type, text } of blocos) if (type === 'text') aoPasso({ tipo: 'fala', texto: escrito(text) });
    const chamadas = blocos.filter(({ type }) => type === 'tool_use');
    const continua = resposta.stop_reason === 'tool_use' && chamadas.length > 0;
    const limites = { pastas: pedido.pastasPermitidas, mensagem: escrito(chamadas[0]?.id) };
    const resultados: Registro[] = [];
    for (const chamada of chamadas)
      resultados.push(continua ? await atender(chamada, aoPasso, limites) : naoFeita(chamada));
    if (chamadas.some(mostraOFilme)) sessao.mensagens = encurtarLeituras(sessao.mensagens);
    // Calls are kept only together with their answers: the service refuses a conversation that lacks one.
    if (blocos.length > 0) sessao.mensagens.push({ role: 'assistant', content: blocos });
    if (resultados.length > 0) sessao.mensagens.push({ role: 'user', content: resultados });
    if (!continua) return concluir(true, motivoDoSilencio(resposta, passos));
  }
  return concluir(false, `parei depois de ${MAX_PASSOS} passos — diga "continua" para seguir`);
}

async function lerSkills(): Promise<BlocoDeSkills> {
  try {
    return await instrucaoParaDiretor();
  } catch (erro) {
    console.error(`Diretor: skills não lidas — ${mensagemDe(erro)}`);
    return { texto: '', nomes: [], cortado: false, total: 0, teto: TETO_DIRETOR };
  }
}

function avisoDe({ cortado, total, teto }: BlocoDeSkills): string | null {
  if (!cortado) return null;
  return `as skills ligadas somam ${total} caracteres e o teto é ${teto}: o Diretor recebeu só o começo — desligue skills ou encurte-as`;
}

/** The service refuses an answer of its own that says nothing. */
function temConteudo({ type, text }: Registro): boolean {
  return type !== 'text' || escrito(text).trim() !== '';
}

/** Why a turn that ended by itself leaves the person without what they asked for. */
function motivoDoSilencio({ stop_reason }: Registro, passos: readonly PassoDoDiretor[]): string | null {
  if (stop_reason === 'max_tokens')
    return 'a resposta ficou longa demais e foi interrompida — diga "continua" para seguir';
  return passos.length > 0 ? null : 'a IA não respondeu nada — tente dizer de outro jeito';
}
