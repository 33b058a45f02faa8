// Whether the window may close: what would be lost, and what the person says to that.

import type { RespostaOcupado } from '../comum/api.ts';
import { numero } from '../comum/numeros.ts';
import { registro } from '../comum/registro.ts';
import type { Caixa, Hospedeiro, Janela } from './hospedeiro.ts';
import { noPrazo } from './prazo.ts';

const ESPERA_PELO_MOTOR = 1500;
const ESPERA_PELA_PAGINA = 3000;

const TEM_MUDANCA = "typeof window.__temMudanca === 'function' && window.__temMudanca() === true";

export async function confirmarFechamento(
  hospedeiro: Hospedeiro,
  janela: Janela,
  endereco: string,
): Promise<boolean> {
  const [mudou, rodando] = await Promise.all([temMudanca(janela), trabalhoEmCurso(endereco)]);
  if (!mudou && rodando <= 0) return true;
  return (await hospedeiro.mostrarCaixa(pergunta(mudou, rodando), janela)) === 0;
}

/** A page that hangs must not make the window unclosable, and may well hold unsaved work. */
async function temMudanca(janela: Janela): Promise<boolean> {
  return (await noPrazo(janela.avaliar(TEM_MUDANCA), ESPERA_PELA_PAGINA, true).catch(() => false)) === true;
}

/** How many tasks run; none when the engine doesn't say. */
async function trabalhoEmCurso(endereco: string): Promise<RespostaOcupado['rodando']> {
  try {
    const resposta = await fetch(`${endereco}/api/ocupado`, {
      headers: { 'X-Quobrin': '1' },
      signal: AbortSignal.timeout(ESPERA_PELO_MOTOR),
    });
    return numero(registro(await resposta.json()).rodando);
  } catch {
    return 0;
  }
}

function pergunta(mudou: boolean, rodando: number): Caixa {
  const comum = { tipo: 'warning', padrao: 1 } as const;
  if (rodando <= 0)
    return {
      ...comum,
      mensagem: 'Há uma edição não salva.',
      detalhe: 'Se sair agora, o que mudou desde o último salvamento se perde.',
      botoes: ['Sair sem salvar', 'Cancelar'],
    };
  const tambem = mudou ? ' Há também uma edição não salva.' : '';
  return {
    ...comum,
    mensagem: `Há ${rodando} trabalho(s) em andamento (exportação, transcrição ou gravação).`,
    detalhe: `Sair agora interrompe o que está rodando; o arquivo final não é gravado.${tambem}`,
    botoes: ['Sair e cancelar', 'Cancelar'],
  };
}
