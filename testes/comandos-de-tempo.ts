// Commands that change how long a clip lasts, in "Simples" and by an agent, each as one function on the project's record.

import {
  type ClipeNaTrilha,
  emSincronia,
  mudarVelocidade,
  repartirSom,
  tempoNaTimeline,
  vinculadosA,
} from '../comum/clipes.ts';
import { fimDoClipe } from '../comum/projeto.ts';
import { ativa } from '../comum/velocidade.ts';
import { ajustarClipe } from '../mcp/ferramentas/clipes.ts';
import { rampaClipe } from '../mcp/ferramentas/imagem.ts';
import type { Projeto } from '../motor/lib/filme/projeto.ts';
import { apararTomada, comRippleDaTomada } from '../painel/edicao/ripple.ts';
import { apararClipe, mesmaBorda } from '../painel/timeline/arrastos/aparo.ts';
import type { Lado } from '../painel/timeline/estado.ts';
import { arquivoCom, chamar, salvo } from './agente.ts';
import { type Comando, chamarNoClipe, ditasEm, type Lugar, mesmoLugar, textos } from './comandos.ts';

export const DE_TEMPO: Record<string, Comando> = {
  'aparar o fim no modo Simples'(projeto, lugar) {
    const aparo = semAUltima(projeto, lugar);
    if (aparo) aparar(projeto, lugar, aparo.ate);
    return { fora: aparo?.fora ?? [] };
  },
  'aparar o começo e devolver': apararEDevolver('esq', noModoSimples('esq')),
  'aparar o fim e devolver': apararEDevolver('dir', noModoSimples('dir')),
  'ajustar_clipe e devolver': apararEDevolver('esq', porAgente),
  'desacelerar no modo Simples'(projeto, { trilha, clipe }) {
    // What is heard without its film has no room to last longer.
    const temFilme =
      trilha.tipo === 'video' || vinculadosA(projeto, [clipe]).some((um) => emSincronia(um.clipe, clipe));
    if (temFilme && !ativa(clipe.envelopeVelocidade))
      comRippleDaTomada(projeto, { trilha, clipes: [clipe] }, (um) =>
        mudarVelocidade(um, { velocidade: 0.8 }),
      );
    return {};
  },
  'pôr uma rampa no modo Simples'(projeto, { trilha, clipe }) {
    comRippleDaTomada(projeto, { trilha, clipes: [clipe] }, (um) =>
      mudarVelocidade(um, { velocidade: 1, envelopeVelocidade: '0:1,1:1.5,2:1' }),
    );
    return {};
  },
  'tirar a rampa no modo Simples'(projeto, { trilha, clipe }) {
    comRippleDaTomada(projeto, { trilha, clipes: [clipe] }, (um) =>
      mudarVelocidade(um, { envelopeVelocidade: '' }),
    );
    return {};
  },
  async 'ajustar_clipe com outro fim'(projeto, lugar) {
    const aparo = semAUltima(projeto, lugar);
    if (!aparo) return {};
    const { saida, fora } = aparo;
    return { projeto: await chamarNoClipe(projeto, lugar, ajustarClipe, { saida, fechar: true }), fora };
  },
  async 'rampa_clipe desligada'(projeto, lugar) {
    return { projeto: await chamarNoClipe(projeto, lugar, rampaClipe, { desligar: true }) };
  },
};

/**
 * Where the clip ends between its last two words; none in a clip of a single word. A sound that outlasts its film goes on
 * doing so, and loses its own last word.
 */
function semAUltima(
  projeto: Projeto,
  { trilha, clipe }: Lugar,
): { saida: number; ate: number; fora: string[] } | undefined {
  repartirSom(projeto, trilha);
  const ditas = ditasEm(clipe);
  const ultima = ditas.at(-1);
  if (!ultima || ditas.length < 2) return undefined;
  const juntos = [clipe, ...vinculadosA(projeto, [clipe]).map((ligado) => ligado.clipe)].filter(
    (um) => um === clipe || emSincronia(um, clipe),
  );
  const [fala = clipe] = juntos.sort((a, b) => fimDoClipe(b) - fimDoClipe(a));
  const saida = Math.floor(ultima.de);
  return { saida, ate: tempoNaTimeline(clipe, saida), fora: textos(ditasEm(fala).slice(-1)) };
}

function aparar(projeto: Projeto, { trilha, clipe }: Lugar, ate: number): void {
  apararTomada(projeto, trilha, new Map([[clipe, apararClipe(clipe, 'dir', ate - fimDoClipe(clipe))]]));
}

/**
 * From one side, until only the last or the first word is left, and back. Does nothing where film and
 * sound are not as long as each other: the trim may remove one of them.
 */
function apararEDevolver(
  lado: Lado,
  aparar: (projeto: Projeto, lugar: ClipeNaTrilha, passo: number) => Promise<Projeto>,
): Comando {
  return async (projeto, { trilha, clipe }) => {
    repartirSom(projeto, trilha);
    const ditas = ditasEm(clipe);
    const fica = lado === 'esq' ? ditas.at(-1) : ditas[0];
    const inteiros = vinculadosA(projeto, [clipe]).every(
      ({ clipe: junto }) => mesmaBorda(junto, clipe, 'esq') && mesmaBorda(junto, clipe, 'dir'),
    );
    if (!fica || ditas.length < 2 || clipe.envelopeVelocidade || !inteiros) return {};
    // Through the end, or the start, of the next word: most of that is hidden.
    const ate = tempoNaTimeline(
      clipe,
      lado === 'esq' ? Math.floor(fica.de) - 0.3 : Math.ceil(fica.ate) + 0.3,
    );
    const passo = ate - (lado === 'esq' ? clipe.inicio : fimDoClipe(clipe));
    const aparado = await aparar(projeto, { trilha, clipe }, passo);
    return { projeto: await aparar(aparado, mesmoLugar(aparado, projeto, { trilha, clipe }), -passo) };
  };
}

function noModoSimples(lado: Lado): Parameters<typeof apararEDevolver>[1] {
  return async (projeto, { trilha, clipe }, passo) => {
    apararTomada(projeto, trilha, new Map([[clipe, apararClipe(clipe, lado, passo)]]));
    return projeto;
  };
}

async function porAgente(
  projeto: Projeto,
  { trilha, clipe }: ClipeNaTrilha,
  passo: number,
): Promise<Projeto> {
  const arquivo = await arquivoCom(projeto.trilhas, projeto);
  const entrada = clipe.entrada + passo * clipe.velocidade;
  const alvo = { projeto: arquivo, trilha: trilha.id, clipe: trilha.clipes.indexOf(clipe) };
  await chamar(ajustarClipe, { ...alvo, entrada, fechar: true });
  return salvo(arquivo);
}
