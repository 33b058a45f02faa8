// The export's fonts in the page. Each gets a family name of our own, since a file's name doesn't tell the
// family inside it.

import { APP } from '../../app/estado.ts';
import { endereco } from '../../app/motor.ts';
import { reexibir } from '../reexibir.ts';

type FonteNaPagina = { familia: string; falhou: boolean; face?: FontFace; carregada?: Promise<void> };

/** By the font's id. */
const FONTES_PREVIEW = new Map<string, FonteNaPagina>();

/** How often a font has arrived, or failed to: what was measured before may no longer hold. */
let chegadas = 0;

const DE_RESERVA = ['"Arial Black"', '"Helvetica Neue"', 'Arial', 'sans-serif'];

/** Null without a font, and for one that failed. The family is given at once, and draws when it has arrived. */
export function familiaDaFonte(id: string | null | undefined): string | null {
  if (!id) return null;
  let fonte = FONTES_PREVIEW.get(id);
  if (!fonte) {
    fonte = { familia: `qbf-${FONTES_PREVIEW.size}`, falhou: false };
    FONTES_PREVIEW.set(id, fonte);
    fonte.carregada = carregar(id, fonte);
  }
  return fonte.falhou ? null : fonte.familia;
}

export function fontesChegadas(): number {
  return chegadas;
}

/** As a CSS list. Without a font of its own, a card is exported in the first one of the system. */
export function familiasDaCartela(id: string): string {
  const doSistema = APP.catalogo?.fontes.find(({ origem }) => origem === 'sistema');
  const familia = familiaDaFonte(id) ?? familiaDaFonte(doSistema?.id);
  return [...(familia ? [familia] : []), ...DE_RESERVA].join(', ');
}

/** Resolved once the words of all cards, and of new ones, can be measured in their own fonts. */
export async function fontesProntas(): Promise<void> {
  const usadas = APP.projeto.trilhas.flatMap(({ textos }) => textos.map(({ fonte }) => fonte));
  for (const id of new Set([APP.paraAsLegendas?.fonte ?? '', ...usadas])) familiasDaCartela(id);
  await Promise.all([...FONTES_PREVIEW.values()].map(({ carregada }) => carregada));
}

/** After an import, which may have replaced a font or brought one that was missing. */
export function recarregarFontes(): void {
  for (const [id, fonte] of FONTES_PREVIEW) fonte.carregada = carregar(id, fonte);
}

async function carregar(id: string, fonte: FonteNaPagina): Promise<void> {
  try {
    // The browser would keep a replaced file for an hour.
    const resposta = await fetch(endereco('/api/fonte-arquivo', { id }), { cache: 'no-cache' });
    // Declared as bold, the weight in which texts are drawn, or the browser would thicken the letters.
    const face = await new FontFace(fonte.familia, await resposta.arrayBuffer(), { weight: '700' }).load();
    if (fonte.face) document.fonts.delete(fonte.face);
    document.fonts.add(face);
    Object.assign(fonte, { face, falhou: false });
  } catch {
    // A refusal is no font either. The card shows in the font that stands in, as it does in the export.
    fonte.falhou = true;
  }
  chegadas++;
  reexibir();
}
