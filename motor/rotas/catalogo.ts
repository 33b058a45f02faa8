// Everything the page can offer, in one answer: its first question. The lists come from the tables that
// the render reads, so that nothing can be chosen that it doesn't know.

import type { RespostaCatalogo } from '../../comum/api.ts';
import * as capa from '../../comum/capa.ts';
import { ENQUADRA, FORMATOS, REDES } from '../../comum/formatos.ts';
import { ESTILOS, SFX } from '../../comum/legendas.ts';
import { MODELOS as RAMPAS } from '../../comum/rampas.ts';
import { PERFIS as PERFIS_DE_CORTE } from '../lib/analise/cortes.ts';
import { PADRAO as AUDIO_PADRAO, MODELOS as MODELOS_DE_AUDIO } from '../lib/clipe/audio-cadeia.ts';
import { FILTROS_COR, MOVIMENTOS, TRANSICOES } from '../lib/clipe/filtros/tabelas.ts';
import { MODELOS as LIMPEZAS } from '../lib/clipe/limpar-ia.ts';
import { PERFIS as PERFIS_LOG } from '../lib/clipe/log.ts';
import * as luts from '../lib/clipe/luts.ts';
import * as fontes from '../lib/letras/fontes.ts';
import { estadoDasBibliotecas } from '../lib/mesa/bibliotecas.ts';
import { programaMudou } from '../lib/mesa/programa.ts';
import { MODELOS as MODELOS_DE_FALA } from '../lib/modelos.ts';
import { AUDIO_SAIDA, DESTINOS, SAIDA } from '../lib/programas/codecs.ts';
import { modelosEmOrdem } from '../lib/programas/neural.ts';
import { lerConfig, mascarar } from '../lib/sistema/config.ts';
import { pastaEntrada } from '../lib/sistema/pastas.ts';
import { saudeFilhos } from '../lib/sistema/plataforma.ts';
import type { Familia } from './rota.ts';

/**
 * One reader for each field of the answer, giving the value or a promise of it. A field added to
 * `RespostaCatalogo` without a reader here doesn't compile, and neither does a reader with the
 * wrong type.
 */
type Campos = { [C in keyof RespostaCatalogo]: () => RespostaCatalogo[C] | Promise<RespostaCatalogo[C]> };

/**
 * These are functions and not values, so that each question reads the present state: tables on
 * disk, settings and the health of the child processes can change while the engine runs.
 */
const CAMPOS: Campos = {
  motorDesatualizado: programaMudou,
  motorDegradado: () => saudeFilhos().filhoMortoPorSinal !== null,
  filtros: () => itens(FILTROS_COR, soNome),
  transicoes: () => itens(TRANSICOES, soNome),
  // The rows of this table are plain texts, so the row itself is the name: panCima with "Sobe"
  // becomes {id: 'panCima', nome: 'Sobe'}. `encaixes` works the same way.
  movimentos: () => itens(MOVIMENTOS, (nome) => ({ nome })),
  formatos: () => itens(FORMATOS, ({ nome, res }) => ({ nome, res })),
  redes: () => REDES,
  encaixes: () => itens(ENQUADRA, (nome) => ({ nome })),
  destinos: () => itens(DESTINOS, soNome),
  codecs: () => itens(SAIDA, ({ nome, nota, ext }) => ({ nome, nota, ext })),
  codecsAudio: () => itens(AUDIO_SAIDA, ({ nome, nota }) => ({ nome, nota })),
  bibliotecas: estadoDasBibliotecas,
  // The list is cut down to three fields, so whatever else `listar` knows about a table stays in
  // the engine.
  luts: async () => (await luts.listar()).map(({ id, nome, categoria }) => ({ id, nome, categoria })),
  perfisLog: () => itens(PERFIS_LOG, soNome),
  neurais: () => modelosEmOrdem(),
  perfisCorte: () => itens(PERFIS_DE_CORTE, soNome),
  fontes: fontes.listar,
  // The whole row goes out here, unlike in the other lists: a field added to a style reaches the
  // page by itself.
  animacoesLegenda: () => itens(ESTILOS, (estilo) => estilo),
  // The defaults come first and the preset's values over them, so the page gets every value and
  // never has to fill gaps. A preset that changes nothing equals `audioPadrao`.
  modelosAudio: () =>
    itens(MODELOS_DE_AUDIO, ({ nome, dica, valores }) => ({
      nome,
      dica,
      valores: { ...AUDIO_PADRAO, ...valores },
    })),
  audioPadrao: () => AUDIO_PADRAO,
  sfxLegenda: () => itens(SFX, ({ nome, dica }) => ({ nome, dica })),
  modelosLegenda: () => itens(MODELOS_DE_FALA, ({ mb, nota }) => ({ mb, nota })),
  modelosIA: () => LIMPEZAS,
  formatosCapa: () => capa.FORMATOS,
  estilosCapa: () => capa.ESTILOS,
  rampas: () => itens(RAMPAS, ({ nome, dica, nos }) => ({ nome, dica, nos })),
  pastaEntrada,
  // Settings must pass through `mascarar` before they leave the engine, because they hold the
  // person's keys.
  config: () => mascarar(lerConfig()),
};

export const CATALOGO = {
  'GET /api/catalogo': {
    async atender() {
      // Side by side: some look at folders, and at pictures with an outside program.
      const campos = Object.entries(CAMPOS).map(async ([nome, valor]) => [nome, await valor()]);
      return Object.fromEntries(await Promise.all(campos));
    },
  },
} satisfies Familia;

/** The rows of a table as a list, each with its id and what `campos` takes from it. */
function itens<Linha, Item extends object>(
  tabela: Readonly<Record<string, Linha>>,
  campos: (linha: Linha) => Item,
): ({ id: string } & Item)[] {
  // The order of the table is the order on the page, since `Object.entries` keeps text keys as
  // they were written. Keys that look like whole numbers would jump to the front.
  return Object.entries(tabela).map(([id, linha]) => ({ id, ...campos(linha) }));
}

function soNome({ nome }: { nome: string }): { nome: string } {
  return { nome };
}
