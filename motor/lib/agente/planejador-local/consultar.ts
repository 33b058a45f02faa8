// Asks the local model once, by the chat-completions protocol that llama.cpp's server and Ollama speak.

import { codigoDoErro, mensagemDe } from '../../../../comum/erros.ts';
import { registro, registros } from '../../../../comum/registro.ts';
import { noPrazo } from '../../sistema/prazo.ts';
import { servicoLocal } from '../../sistema/rede.ts';
import type { Medidas } from '../receitas.ts';
import type { Servidor } from './configurar.ts';
import { type Escolha, extrairJson, promptDoSistema, validarEscolha } from './escolha.ts';

/** `levouMs` is there once a request was made; `resposta` is the beginning of an answer that was of no use. */
export type Consulta = (Aceita & { levouMs: number }) | (Recusada & { levouMs?: number });

type Aceita = { usado: true; escolha: Escolha };
type Recusada = { usado: false; motivo: string; resposta?: string };
type Pergunta = { medidas: Medidas; pedido?: string | undefined };

/** Characters. The expected answer is one small record. */
const MAX_RESPOSTA = 4000;

/** Never fails: every problem becomes the `motivo` of the report. */
export async function consultar(servidor: Servidor | null, pergunta: Pergunta): Promise<Consulta> {
  if (!servidor)
    return semUso(
      'nenhum modelo local configurado (planejadorLocal em config.json ou QUOBRIN_PLANEJADOR_LOCAL)',
    );
  const { url, timeoutMs, recusa } = servidor;
  if (recusa) return semUso(recusa);
  try {
    servicoLocal({ url, motivo: 'planejador com modelo local (escolha de receita e ajustes)' });
  } catch (erro) {
    return semUso(mensagemDe(erro));
  }
  const inicio = performance.now();
  const desfecho = await noPrazo(timeoutMs, (signal) =>
    perguntar(servidor, pergunta, signal).catch((erro) => {
      const falha = signal.aborted
        ? `o modelo local não respondeu em ${timeoutMs} ms (teto)`
        : `sem servidor local em ${url} (${causaDe(erro)})`;
      return semUso(`${falha} — a receita decidiu sozinha`);
    }),
  );
  return { ...desfecho, levouMs: Math.round(performance.now() - inicio) };
}

async function perguntar({ url, modelo }: Servidor, pergunta: Pergunta, signal: AbortSignal) {
  const resposta = await fetch(`${url}/v1/chat/completions`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({
      model: modelo,
      temperature: 0,
      max_tokens: 300,
      stream: false,
      response_format: { type: 'json_object' },
      messages: [
        { role: 'system', content: promptDoSistema() },
        { role: 'user', content: JSON.stringify(resumir(pergunta)) },
      ],
    }),
    // A redirect could lead to another machine.
    redirect: 'manual',
    signal,
  });
  const corpo = await lerComeco(resposta);
  return resposta.ok
    ? lerCorpo(corpo)
    : semUso(`o servidor local respondeu HTTP ${resposta.status}: ${corpo.slice(0, 120)}`);
}

/** The model is told neither the file's name nor what is said in it. */
function resumir({ medidas, pedido }: Pergunta): object {
  const { duracao, temVideo, temAudio, vertical, largura, altura, lufs, fala, rosto, pausas } = medidas;
  return {
    pedido: pedido || 'edite este material da melhor forma',
    material: {
      duracaoS: duracao,
      temVideo,
      temAudio,
      vertical,
      resolucao: temVideo ? `${largura}x${altura}` : null,
      lufs,
      fala,
      rostoCobertura: rosto?.cobertura ?? null,
      pausas,
    },
  };
}

/** Stops reading at the limit: a server that never stops talking must not fill the memory. */
async function lerComeco({ body }: Response): Promise<string> {
  let texto = '';
  for await (const pedaco of body?.pipeThrough(new TextDecoderStream()) ?? []) {
    texto += pedaco;
    if (texto.length > MAX_RESPOSTA) break;
  }
  return texto.slice(0, MAX_RESPOSTA);
}

function lerCorpo(corpo: string): Aceita | Recusada {
  try {
    const { content } = registro(registros(registro(JSON.parse(corpo)).choices)[0]?.message);
    if (typeof content !== 'string') throw new Error('sem choices[0].message.content');
    return lerEscolha(content);
  } catch (erro) {
    return semUso(`a resposta não é do contrato /v1/chat/completions (${mensagemDe(erro)})`);
  }
}

function lerEscolha(dito: string): Aceita | Recusada {
  try {
    const objeto = extrairJson(dito);
    const lida = validarEscolha(objeto);
    if (lida.ok) return { usado: true, escolha: lida.escolha };
    return {
      ...semUso(`resposta fora do esquema: ${lida.causa}`),
      resposta: JSON.stringify(objeto).slice(0, 200),
    };
  } catch (erro) {
    return { ...semUso(`o modelo não devolveu JSON: ${mensagemDe(erro)}`), resposta: dito.slice(0, 160) };
  }
}

/** `fetch` only says "fetch failed", and keeps the system's error as the cause. */
function causaDe(erro: unknown): string {
  const causa = (erro instanceof Error && erro.cause) || erro;
  return codigoDoErro(causa) ?? mensagemDe(causa);
}

function semUso(motivo: string): Recusada {
  return { usado: false, motivo };
}
