// Teaches the engine from what the person does anyway: correcting a caption, and exporting. Nobody waits for
// these requests, and one that fails only loses its lesson.

import type { CartelasVizinhas, PedidoAprendizado, TrocaAprendida } from '../../comum/api.ts';
import { corrigirPalavras, ditasDe, foiEscrita, soEscrita } from '../../comum/cartelas.ts';
import { criarFila } from '../../comum/fila.ts';
import { juntarPalavras, semPontuacao } from '../../comum/palavras.ts';
import { type Cartela, porInicio } from '../../comum/projeto.ts';
import { aviso, estado } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { pedir, seResponder } from '../app/motor.ts';
import { Tf } from '../i18n.ts';
import { todasAsCartelas } from './cartelas.ts';

/** What an edit of a caption has taught. `antes` is the card as it was before. */
type Licao = {
  abertura: number;
  antes: Cartela;
  depois: string;
  vizinhas: CartelasVizinhas;
  desfeita: boolean;
};

let licoes: Licao[] = [];

/** An undo must not reach the engine before the lesson that it takes back. */
const naVez = criarFila();

/** Cards on either side that are sent along: where each holds a single word, the engine looks at as many. */
const VIZINHAS = 3;

export function aprenderComEdicao(antes: Cartela, depois: string): Promise<void> {
  return naVez(async () => {
    if (!antes.texto || !depois || antes.texto.trim() === depois.trim()) return;
    // It corrects nothing that was heard.
    if (soEscrita(antes)) return;
    // An undo ends the visit to the field too, which still holds what was typed.
    if (textoAgora(antes) !== depois) return;
    const { abertura } = APP;
    const licao = { abertura, antes, depois, vizinhas: vizinhasDe(antes), desfeita: false };
    const aprendidos = await ensinar(licao);
    if (!aprendidos.length) return;
    // After an edit, nothing that was undone comes back.
    licoes = [...licoes.filter((outra) => outra.abertura === abertura && !outra.desfeita), licao];
    aviso(Tf('aprendi: {l}', { l: aprendidos.map(({ de, para }) => `${de} → ${para}`).join(' · ') }));
    estado(Tf('aprendi {n} correção(ões)', { n: aprendidos.length }), 'ok');
  });
}

/** After an undo, which takes the lesson back, or a redo. */
export function conferirLicoes(): Promise<void> {
  return naVez(async () => {
    for (const licao of licoes.filter(({ abertura }) => abertura === APP.abertura)) {
      const { antes, depois, desfeita } = licao;
      if (textoAgora(antes) !== (desfeita ? depois : antes.texto)) continue;
      licao.desfeita = !desfeita;
      await ensinar(licao);
    }
  });
}

export async function ensinarEstiloAtual(): Promise<void> {
  const cartelas = todasAsCartelas();
  if (cartelas.length) await seResponder(pedir('POST /api/aprendizado', { cartelas }));
}

async function ensinar({ antes, depois, vizinhas, desfeita }: Licao): Promise<TrocaAprendida[]> {
  const ouvido = ouvidoEm(antes, depois);
  const pedido: PedidoAprendizado = {
    antes: antes.texto,
    depois,
    vizinhas,
    ...(desfeita && { desfeita }),
    ...(ouvido !== antes.texto && { ouvido }),
  };
  return (await seResponder(pedir('POST /api/aprendizado', pedido)))?.aprendidos ?? [];
}

/** The text before the edit, with what was heard in the words that it changes: who puts a slip right has written them before. */
function ouvidoEm(antes: Cartela, depois: string): string {
  const eram = ditasDe(antes);
  const ditas = eram.some(foiEscrita) ? corrigirPalavras(antes, depois) : null;
  const textos = ditas?.map((dita) => {
    const ficou = eram.some(
      ({ texto, ouvida }) => ouvida === dita.ouvida && semPontuacao(texto) === semPontuacao(dita.texto),
    );
    return ficou ? dita.texto : dita.ouvida;
  });
  if (!textos || textos.includes(undefined)) return antes.texto;
  const ouvido = juntarPalavras(textos.flatMap((texto) => texto || []));
  return antes.texto === antes.texto.toUpperCase() ? ouvido.toUpperCase() : ouvido;
}

/** An undo replaces the card's record, but leaves its place. */
function textoAgora(cartela: Cartela): string | undefined {
  return daMesmaFala(cartela).find(({ inicio }) => inicio === cartela.inicio)?.texto;
}

function vizinhasDe(cartela: Cartela): CartelasVizinhas {
  const todas = daMesmaFala(cartela).sort(porInicio);
  const juntar = (cartelas: readonly Cartela[]): string => cartelas.map(({ texto }) => texto).join(' ');
  return {
    antes: juntar(todas.filter(({ inicio }) => inicio < cartela.inicio).slice(-VIZINHAS)),
    depois: juntar(todas.filter(({ inicio }) => inicio > cartela.inicio).slice(0, VIZINHAS)),
  };
}

function daMesmaFala({ _ouvidaEm }: Cartela): Cartela[] {
  return todasAsCartelas().filter((outra) => outra._ouvidaEm === _ouvidaEm);
}
