// The gallery of looks: the ready colour filters, then the LUTs. A clip has one or the other, never both.

import { type ClipeNaTrilha, mudarCor, porFiltro } from '../../comum/clipes.ts';
import { arredondar } from '../../comum/numeros.ts';
import { type Clipe, tempoNoArquivoComReverso } from '../../comum/projeto.ts';
import { aviso } from '../app/aviso.ts';
import { catalogo } from '../app/estado.ts';
import { mudar } from '../app/historico.ts';
import { chave, T } from '../i18n.ts';
import { type ClipeEmFoco, clipeEmFoco, quemMuda } from '../previa.ts';
import { cursor } from '../timeline.ts';
import { cobre, emClipe, exigirClipe, nomeDeQuemMudou } from './clipe.ts';
import { type Galeria, type Item, nomeEm, ORIGINAL, type Quadro } from './galeria.ts';

/** The strength at which a LUT starts on a clip that has none yet. */
const FORCA_INICIAL = 0.85;
/** How far into a clip its previews are taken while the playhead is elsewhere, in seconds. */
const QUADRO_DE_RESERVA = 0.5;

export const LOOKS = {
  dica: chave(
    'Clique para aplicar no clipe em foco, ou arraste o cartão até um clipe. A prévia usa o quadro do próprio clipe.',
  ),
  previa: 'look',
  itens,
  quadro,
  aplicado: (c = clipeEmFoco('imagem')?.c) => (c ? lookDe(c) : null),
  ...emClipe('imagem', aplicarLook),
} satisfies Galeria;

/** "Original" and the ready filters. */
export function looksProntos(): Item[] {
  return [
    { id: ORIGINAL, nome: chave('Original'), sub: chave('sem nenhum efeito'), previa: 'nenhum', fixo: true },
    ...catalogo().filtros.filter(({ id }) => id && id !== 'nenhum'),
  ];
}

export function lookDe({ cor, filtro }: Clipe): string {
  return cor?.lut || (filtro && filtro !== 'nenhum' ? filtro : ORIGINAL);
}

/** One undo step. Answers the look's translated name. */
export function mudarLook(
  foco: ClipeEmFoco,
  id: string,
  clipes: readonly ClipeNaTrilha[] = quemMuda('imagem', foco),
): string {
  const nome = nomeEm(itens(), id);
  mudar(id === ORIGINAL ? chave('voltar ao original') : `${chave('look')}: ${nome}`, () => {
    for (const { clipe } of clipes) porLook(clipe, id);
  });
  return T(nome);
}

function porLook(c: Clipe, id: string): void {
  if (id.startsWith('lut:')) mudarCor(c, { lut: id, lutForca: c.cor?.lutForca || FORCA_INICIAL });
  else porFiltro(c, id === ORIGINAL ? 'nenhum' : id);
  if (id === ORIGINAL && c.cor?.lut) c.cor.lut = '';
}

function itens(): Item[] {
  const luts = catalogo().luts.map(({ id, nome, categoria }) => ({
    id,
    nome,
    sub: categoria || chave('Look'),
  }));
  return [...looksProntos(), ...luts];
}

function quadro(): Quadro {
  const c = clipeEmFoco('imagem')?.c;
  if (!c?.caminho) return {};
  const t = cobre(c, cursor())
    ? tempoNoArquivoComReverso(c, cursor() - c.inicio)
    : c.entrada + QUADRO_DE_RESERVA;
  return { f: c.caminho, t: arredondar(Math.max(0, t), 1) };
}

/** A click on the look that all of them already have takes it off; a drop never does. */
function aplicarLook(id: string, alvo?: ClipeEmFoco): void {
  const foco = exigirClipe('imagem', alvo);
  if (!foco) return;
  const todosTem = quemMuda('imagem', foco).every(({ clipe }) => lookDe(clipe) === id);
  const novo = !alvo && todosTem ? ORIGINAL : id;
  const nome = mudarLook(foco, novo);
  aviso(
    novo === ORIGINAL
      ? T('imagem original — sem LUT e sem filtro')
      : `${nome} — ${nomeDeQuemMudou('imagem', foco)}`,
  );
}
