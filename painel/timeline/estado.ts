// What the timeline remembers about its view. It owns no project data: it draws the very record that it
// is handed, changes it in place during a gesture, and tells the editor through the callbacks.

import type { Cartela, Chave, Clipe, Projeto, Trilha } from '../../comum/projeto.ts';
import type { Selecao } from '../app/estado.ts';

export type Ferramenta = 'seta' | 'mao' | 'lamina';

type EstadoDaTimeline = {
  projeto: Projeto | null;
  /** Pixels a second. */
  escala: number;
  /** The second at the left edge. */
  deslocamento: number;
  deslocamentoY: number;
  /** Multiplies the height of every track. */
  zoomV: number;
  /** The needle, in seconds. */
  cursor: number;
  selecao: Selecao | null;
  selecaoMultipla: Selecao[];
  sobreClipe: Clipe | null;
  chaveArrastada: Chave | null;
  batidas: number[];
  imas: boolean;
  ferramenta: Ferramenta;
  readonly alturaRegua: number;
  /** The second under the pointer. */
  skimT: number | null;
  rotuloAparo: { x: number; y: number; texto: string } | null;
  marquee: { x0: number; y0: number; x1: number; y1: number } | null;
  rotuloVao: string;

  aoMudar?: (motivo: string) => void;
  aoSelecionar?: (selecao: (Selecao & { item: Clipe | Cartela; trilhaObj: Trilha }) | null) => void;
  aoSelecionarVarios?: (lista: Selecao[]) => void;
  aoMoverCursor?: (t: number) => void;
  aoEspiar?: (t: number | null) => void;
  aoRecusar?: (mensagem: string) => void;
  aoMudarAltura?: () => void;
  aoTerminarAltura?: () => void;
  /** After every paint. */
  aoEscala?: (escala: number) => void;
};

export const TL: EstadoDaTimeline = {
  projeto: null,
  escala: 42,
  deslocamento: 0,
  deslocamentoY: 0,
  zoomV: 1,
  cursor: 0,
  selecao: null,
  selecaoMultipla: [],
  sobreClipe: null,
  chaveArrastada: null,
  batidas: [],
  imas: true,
  ferramenta: 'seta',
  alturaRegua: 24,
  skimT: null,
  rotuloAparo: null,
  marquee: null,
  rotuloVao: 'pausa',
};
