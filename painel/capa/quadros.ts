// The picture of a cover: the strip of frames that the engine chose, the frame under the playhead, and the
// loading of either.

import type { QuadroDeCapa } from '../../comum/api.ts';
import { aparenciaDe } from '../../comum/clipes.ts';
import { arredondar } from '../../comum/numeros.ts';
import { aviso } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { endereco } from '../app/motor.ts';
import { T, Tf } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { mmss } from '../kit/formatar.ts';
import { quandoSolta } from '../kit/repintar.ts';
import { clipeEm } from '../previa.ts';
import { cursor } from '../timeline.ts';
import { clipeDoQuadro, rostoNoFilme } from './enquadre.ts';
import { type EstadoDaCapa, posicionar } from './estado.ts';
import type { Palco } from './palco.ts';

export type Quadros = {
  tira: HTMLElement;
  /** Fills the strip with frames of this film, and shows the first one unless the person has chosen another. */
  oferecer: (video: string, quadros: readonly QuadroDeCapa[]) => Promise<void>;
  /** Empties the strip. A picture that is still on its way is dropped. */
  limpar: () => void;
  usarAgulha: () => void;
};

/** A moment of a film. The engine measured those that it chose. */
type Momento = Pick<EstadoDaCapa, 'video' | 't' | 'clipe' | 'rosto' | 'quadroMedida'>;

const LARGURA_DA_IMAGEM = 1920;
const LARGURA_NA_TIRA = 320;

export function criarQuadros(
  E: EstadoDaCapa,
  palco: Palco,
  vivo: () => boolean,
  aoTrocar: () => void,
): Quadros {
  const tira = el('div', { id: 'capa-quadros', role: 'listbox', 'aria-label': T('Quadros') });
  let botoes: { botao: HTMLElement; momento: Momento }[] = [];
  let mostrado: Momento | null = null;
  /** The last choice. Its picture may still be on its way. */
  let escolhido: Momento | null = null;
  let escolhas = 0;

  async function escolher(momento: Momento, manual: boolean): Promise<void> {
    const vez = ++escolhas;
    const { quadroManual } = E;
    E.quadroManual ||= manual;
    escolhido = momento;
    marcar();
    const img = await carregar(momento);
    // The last choice wins, whichever picture comes first.
    if (!vivo() || vez !== escolhas) return;
    if (img) {
      mostrado = momento;
      Object.assign(E, momento, { img, imgId: E.imgId + 1, _base: null });
      posicionar(E);
      palco.mostrarImagem();
      aoTrocar();
      return;
    }
    const falha = T('não consegui ler este quadro');
    if (!palco.desistir(falha)) aviso(falha, 'erro');
    escolhido = mostrado;
    marcar();
    // The engine's choice is as welcome as before.
    E.quadroManual = quadroManual;
  }

  function marcar(): void {
    for (const { botao, momento } of botoes) {
      const marcado = momento.video === escolhido?.video && momento.t === escolhido.t;
      botao.classList.toggle('sel', marcado);
      botao.ariaSelected = String(marcado);
    }
  }

  function botaoDo(momento: Momento, motivos: QuadroDeCapa['motivos'], primeiro: boolean): HTMLElement {
    const quando = mmss(momento.t);
    const src = fotoDe(momento, LARGURA_NA_TIRA);
    return el(
      'button',
      {
        role: 'option',
        title: motivos.map(T).join(' · '),
        onclick: () => escolher(momento, true),
      },
      el('img', { loading: 'lazy', alt: Tf('Quadro em {t}', { t: quando }), src }),
      el(
        'span',
        {},
        quando,
        momento.rosto && ' ☺',
        primeiro && ' ',
        primeiro && el('i', {}, `· ${T('melhor')}`),
      ),
    );
  }

  return {
    tira,
    async oferecer(video, quadros) {
      E.quadros = quadros;
      botoes = quadros.map(({ segundo, rosto, brilho, borrao, motivos }, i) => {
        const clipe = clipeDoQuadro(APP.projeto, video, segundo);
        const quadroMedida = { brilho, borrao };
        const momento = { video, t: segundo, clipe, rosto: rostoNoFilme(rosto, clipe), quadroMedida };
        return { momento, botao: botaoDo(momento, motivos, i === 0) };
      });
      marcar();
      const [melhor] = botoes;
      // Asked for before the strip's pictures, which would keep it waiting.
      const chegada = melhor && !E.quadroManual && escolher(melhor.momento, false);
      quandoSolta(tira, () => {
        const comFoco = tira.contains(document.activeElement);
        tira.replaceChildren(...botoes.map(({ botao }) => botao));
        if (comFoco)
          (tira.querySelector<HTMLElement>('.sel') ?? melhor?.botao)?.focus({ preventScroll: true });
      });
      await chegada;
    },
    limpar() {
      escolhas += 1;
      escolhido = mostrado;
      botoes = [];
      E.quadros = [];
      tira.replaceChildren();
    },
    usarAgulha() {
      const achado = clipeEm(cursor());
      if (!achado) return aviso(T('A agulha não está sobre um vídeo'));
      const t = arredondar(Math.max(0, achado.dentro), 2);
      const { c: clipe } = achado;
      void escolher({ video: clipe.caminho, t, clipe, rosto: null, quadroMedida: null }, true);
    },
  };
}

/** Null for a moment that can't be read. */
function carregar(momento: Momento): Promise<HTMLImageElement | null> {
  return new Promise((entregar) => {
    const img = new Image();
    img.onload = () => entregar(img);
    img.onerror = () => entregar(null);
    img.src = fotoDe(momento, LARGURA_DA_IMAGEM);
  });
}

/** As the film shows it. */
function fotoDe({ video: f, t, clipe }: Momento, w: number): string {
  const aparencia = clipe && JSON.stringify(aparenciaDe(clipe));
  return endereco('/api/capa/quadro', { f, t, w, ...(aparencia && { aparencia }) });
}
