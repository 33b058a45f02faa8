// The studio's stage: the preview, which can be dragged and shows the player's zones, and the cover check.

import { limitar } from '../../comum/numeros.ts';
import { comRotulo, T } from '../i18n.ts';
import { arrastar } from '../kit/arrastar.ts';
import { el } from '../kit/el.ts';
import { type Conferencia, conferir } from './conferir.ts';
import { desenhar } from './desenhar.ts';
import { type EstadoDaCapa, formatosEmUso } from './estado.ts';
import { selosDe } from './selos.ts';
import { ZONAS, type Zona } from './zonas.ts';

export type Palco = {
  raiz: HTMLElement;
  conferencia: HTMLElement;
  /** In the page for as long as this studio is open. */
  tela: HTMLCanvasElement;
  /** Draws the cover, and checks it. */
  pintar: () => void;
  pintarZonas: () => void;
  /** Lays these words over the preview until a picture comes. */
  esperar: (texto: string) => void;
  /** Says in their place why none comes. False when none was awaited. */
  desistir: (texto: string) => boolean;
  mostrarImagem: () => void;
  /**
   * Resolved once a picture shows; `aoEsperar` hears what it is waiting for. Fails with the words that say why none comes.
   */
  comImagem: (aoEsperar: (texto: string) => void) => Promise<void>;
};

/** `aoEnquadrar`: the picture was moved by hand. `aoConferir` hears of each verdict. */
export function criarPalco(
  E: EstadoDaCapa,
  aoEnquadrar: () => void,
  aoConferir: (veredito: Conferencia['veredito']) => void,
): Palco {
  const tela = el('canvas', { id: 'capa-tela', role: 'img' });
  const zonas = el('div', { id: 'capa-zonas', hidden: true });
  const espera = el('div', { id: 'capa-espera', role: 'status', hidden: true });
  const moldura = el(
    'div',
    { class: 'capa-moldura', onpointerdown: enquadrar, ondblclick: centrar },
    tela,
    zonas,
  );
  const raiz = el('div', { class: 'capa-palco' }, moldura, espera);
  const conferencia = el('div', { id: 'capa-conferencia', role: 'status', 'aria-live': 'polite' });
  let conferido = '';
  let aoDecidir = (): void => {};

  /** The picture moves against the hand, on purpose: a drag to the right shows more of its right side. */
  function enquadrar(aperto: PointerEvent): void {
    if (aperto.button !== 0) return;
    const { dx, dy } = E;
    const { width, height } = tela.getBoundingClientRect();
    arrastar(moldura, aperto, {
      aoMover(_, x, y) {
        E.enquadreManual = true;
        E.dx = limitar(dx - x / (width / 2), -1, 1);
        E.dy = limitar(dy - y / (height / 2), -1, 1);
        aoEnquadrar();
      },
    });
  }

  function centrar(): void {
    Object.assign(E, { dx: 0, dy: 0, zoom: 1, enquadreManual: true });
    aoEnquadrar();
  }

  function pintar(): void {
    const formato = formatosEmUso()[E.formato];
    const medidas = desenhar(tela, E, formato);
    raiz.style.setProperty('--proporcao', String(formato.largura / formato.altura));
    tela.ariaLabel = comRotulo(T('Prévia da capa'), E.titulo.trim() || T('sem título'));
    pintarZonas();
    mostrar(conferir(medidas));
  }

  function pintarZonas(): void {
    const doFormato = ZONAS[E.formato] ?? [];
    zonas.hidden = !E.zonas;
    zonas.replaceChildren(...(E.zonas ? doFormato.map(caixaDaZona) : []));
  }

  function mostrar(resultado: Conferencia): void {
    aoConferir(resultado.veredito);
    const texto = JSON.stringify(resultado);
    // Only what is new is painted, or a screen reader would answer every key in the title.
    if (texto === conferido) return;
    conferido = texto;
    conferencia.replaceChildren(...selosDe(resultado));
  }

  // Before the first draw there is no text to check.
  const nada = { W: 1, H: 1, palavras: 0, caixa: null, corpo: 0, rosto: null, quadro: null };
  mostrar(conferir({ formato: E.formato, estilo: E.estilo, corTexto: E.cor, ...nada }));
  return {
    raiz,
    conferencia,
    tela,
    pintar,
    pintarZonas,
    esperar(texto) {
      espera.textContent = texto;
      espera.classList.add('rodando');
      espera.hidden = false;
    },
    desistir(texto) {
      espera.textContent = texto;
      espera.classList.remove('rodando');
      aoDecidir();
      return !espera.hidden;
    },
    mostrarImagem() {
      espera.hidden = true;
      aoDecidir();
    },
    async comImagem(aoEsperar) {
      while (!espera.hidden && espera.classList.contains('rodando')) {
        aoEsperar(espera.textContent);
        await new Promise<void>((decidido) => {
          aoDecidir = decidido;
        });
      }
      if (!espera.hidden) throw new Error(espera.textContent);
    },
  };
}

function caixaDaZona({ x, y, w, h, rot }: Zona): HTMLElement {
  const caixa = el('i', { title: T(rot) });
  const porCento = (fracao: number): string => `${fracao * 100}%`;
  Object.assign(caixa.style, {
    left: porCento(x),
    top: porCento(y),
    width: porCento(w),
    height: porCento(h),
  });
  return caixa;
}
