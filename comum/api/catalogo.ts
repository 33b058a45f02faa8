// All that the page offers to choose from, each list in the order in which it is shown.

import type { ESTILOS as ESTILOS_DE_CAPA, FORMATOS as FORMATOS_DE_CAPA } from '../capa.ts';
import type { Rede, Tamanho } from '../formatos.ts';
import type { EstiloClassico, EstiloPorPalavra } from '../legendas/estilos.ts';
import type { Modelo as Rampa } from '../rampas.ts';
import type { ConfigLida } from './config.ts';

export type RotasDoCatalogo = {
  'GET /api/catalogo': { resposta: RespostaCatalogo };
};

/** The id goes into the project, the name on the screen. */
export type Opcao = { id: string; nome: string };

/** "usuario:<file name>" or "sistema:<friendly name>" is the id; cards store it. */
export type Fonte = Opcao & { caminho: string; origem: 'usuario' | 'sistema' };

/** "lut:", the category's folders and the file name make the id. */
export type Lut = Opcao & {
  /** The folders inside the library joined by "/"; empty at its top. */
  categoria: string;
  caminho: string;
  /** A table painted as a PNG, which FFmpeg reads as a picture; the preview can't show it. */
  hald: boolean;
};

/** A clip's voice treatment, by field. */
export type TratamentoDeVoz = Readonly<Record<string, number>>;

export type RespostaCatalogo = {
  /** The program on disk is no longer the one that runs. */
  motorDesatualizado: boolean;
  /** The system killed a program of the engine, which has probably lost the GPU. */
  motorDegradado: boolean;
  filtros: Opcao[];
  transicoes: Opcao[];
  movimentos: Opcao[];
  formatos: (Opcao & { res: Readonly<Record<string, Tamanho>> })[];
  redes: readonly Rede[];
  encaixes: Opcao[];
  destinos: Opcao[];
  /** Also those that this machine can't write. */
  codecs: (Opcao & { nota: string; ext: string })[];
  codecsAudio: (Opcao & { nota: string })[];
  /** The `estado` of the two libraries whose looks and fonts it lists. */
  bibliotecas: string;
  luts: Pick<Lut, 'id' | 'nome' | 'categoria'>[];
  perfisLog: Opcao[];
  neurais: string[];
  perfisCorte: Opcao[];
  fontes: Fonte[];
  animacoesLegenda: ({ id: string } & (EstiloClassico | EstiloPorPalavra))[];
  modelosAudio: (Opcao & { dica?: string | undefined; valores: TratamentoDeVoz })[];
  audioPadrao: TratamentoDeVoz;
  sfxLegenda: (Opcao & { dica: string })[];
  modelosLegenda: { id: string; mb: number; nota: string }[];
  modelosIA: Readonly<Record<string, { nome: string; dica: string; forca: number }>>;
  formatosCapa: typeof FORMATOS_DE_CAPA;
  estilosCapa: typeof ESTILOS_DE_CAPA;
  rampas: ({ id: string } & Rampa)[];
  /** Where uploads go: tells them from files that lie elsewhere. */
  pastaEntrada: string;
  config: ConfigLida;
};
