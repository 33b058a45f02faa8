// The gallery of transitions. Its target is a seam between two clips.

import { passaPelaPausa } from '../../comum/cortes.ts';
import { criarFila } from '../../comum/fila.ts';
import type { Silencio, SilencioPorArquivo } from '../../comum/silencio.ts';
import { aviso, estadoPassageiro } from '../app/aviso.ts';
import { APP, catalogo } from '../app/estado.ts';
import { mudar } from '../app/historico.ts';
import { itemSelecionado } from '../app/projeto.ts';
import { selecionados } from '../app/selecao.ts';
import { VISTAS } from '../app/vistas.ts';
import type { AlvoDaSolta } from '../biblioteca/importar.ts';
import { alvoDe, paraEditarJuntos } from '../cortes/alvo.ts';
import { recusarTrancada } from '../edicao/comandos.ts';
import { silencioDoArquivo } from '../edicao/silencio.ts';
import { medirAoLado } from '../edicao/sons-ao-lado.ts';
import { chave, comRotulo, T, Tf } from '../i18n.ts';
import { nomeDoArquivo } from '../kit/formatar.ts';
import { acompanharCom, clipeEmFoco, parar } from '../previa.ts';
import { cursor, TL } from '../timeline.ts';
import { type Destino, type Galeria, type Item, nomeEm } from './galeria.ts';
import { aoAlcance, emFoco, type Juncao, juncoesDe, meioDaTransicao, porTransicao } from './juncoes.ts';

const DICA_TRANSICAO: Readonly<Record<string, string>> = {
  fade: chave('um clipe some enquanto o outro aparece'),
  preto: chave('escurece até o preto e abre no clipe seguinte'),
  branco: chave('estoura em branco e abre no clipe seguinte'),
  dissolver: chave('os clipes se misturam em grãos'),
  zoom: chave('aproxima da imagem e entra no próximo clipe'),
  desliza: chave('o próximo clipe empurra o anterior para o lado'),
  sobe: chave('o próximo clipe sobe empurrando o anterior'),
  cortina: chave('uma cortina varre a tela para a direita'),
  circulo: chave('um círculo se abre revelando o próximo clipe'),
  borrao: chave('a imagem borra e troca de clipe'),
  varredura: chave('uma faixa diagonal varre a tela'),
  abrir: chave('a imagem abre do meio, como uma cortina de cinema'),
  persiana: chave('faixas horizontais trocam uma a uma'),
  mosaico: chave('quadrados preenchem a tela em diagonal'),
  barra: chave('uma barra atravessa a tela e deixa o próximo clipe atrás'),
  circuloAbre: chave('um círculo nasce no centro e engole a tela'),
};

export const TRANSICOES = {
  dica: chave('Clique para aplicar na emenda em foco, ou arraste o cartão até a emenda entre dois clipes.'),
  previa: 'transicao',
  itens,
  contexto,
  aplicado,
  aplicar: aplicarTransicao,
  arrasto,
  dicaDoAlvo: chave('Solte sobre a emenda entre dois clipes encostados'),
} satisfies Galeria;

/** Where the files are quiet whose clips meet at a seam. */
type SilencioNaJuncao = (juncao: Juncao) => SilencioPorArquivo | null;

/** The card that was clicked last is the one that stays. */
const naOrdem = criarFila();

export function juncoes(): Juncao[] {
  return juncoesDe(APP.projeto.trilhas);
}

export function juncaoPerto(t: number, trilha?: string): Juncao | null {
  return aoAlcance(juncoes(), t, TL.escala, trilha);
}

export function alvoDeTransicao(): Juncao | null {
  return alvosDeTransicao()[0] ?? null;
}

/** All seams between the selected clips, else the one in focus. That one comes first: it is shown afterwards. */
function alvosDeTransicao(): Juncao[] {
  const entre = entreSelecionados();
  const alvo = entre.length
    ? emFoco(entre, clipeEmFoco('imagem')?.c, cursor())
    : emFoco(juncoes(), itemSelecionado()?.item, cursor());
  return alvo ? [alvo, ...entre.filter(({ a }) => a !== alvo.a)] : [];
}

/** The seams that have a selected clip on both sides. */
function entreSelecionados(): Juncao[] {
  const clipes = new Set(selecionados().flatMap(({ trilha, clipe }) => (trilha.trancada ? [] : clipe)));
  return clipes.size > 1 ? juncoes().filter(({ a, b }) => clipes.has(a) && clipes.has(b)) : [];
}

/** Without a seam, it is for all those between the selected clips, or for the one in focus. */
export function aplicarTransicao(id: string, juncao?: Juncao): void {
  const quais = juncao ? [juncao] : alvosDeTransicao();
  const [alvo] = quais;
  if (!alvo) {
    aviso(T('Ponha dois clipes lado a lado na linha do tempo para usar uma transição'));
    return;
  }
  if (recusarTrancada(alvo.trilha)) return;
  if (quais.some((uma) => passaPelaPausa(APP.projeto, uma))) void naOrdem(() => porNaPausa(id, quais));
  else por(id, quais);
}

/** The person may go on editing while the engine measures where the recordings are quiet. */
async function porNaPausa(id: string, quais: readonly Juncao[]): Promise<void> {
  const alvos = quais.map(({ a }) => alvoDe(a));
  const calar = estadoPassageiro(T('procurando pausas…'));
  const silencioNa = id === 'corte' ? null : await silencioNas(quais);
  calar();
  const lugares = await paraEditarJuntos(alvos);
  const livres = new Set(lugares.map(({ clipe }) => clipe));
  const agora = juncoes().filter(({ a }) => livres.has(a));
  const ficaram = quais.flatMap(
    ({ a, b }) => agora.find((uma) => uma.a._id === a._id && uma.b._id === b._id) ?? [],
  );
  if (ficaram.length) por(id, ficaram, silencioNa);
}

/** Each file is read once, however many seams a cut has left in it. Null for a seam where it can't be told of both files. */
async function silencioNas(quais: readonly Juncao[]): Promise<SilencioNaJuncao> {
  const silencios = new Map<string, Silencio>();
  for (const caminho of new Set(quais.flatMap(({ a, b }) => [a.caminho, b.caminho]))) {
    const silencio = await silencioDoArquivo(caminho);
    if (silencio) silencios.set(caminho, silencio);
  }
  const conhecida = ({ a, b }: Juncao): boolean => silencios.has(a.caminho) && silencios.has(b.caminho);
  const comSom = await medirAoLado(quais.filter(conhecida).map(({ trilha, b }) => ({ trilha, clipe: b })));
  for (const [caminho, silencio] of silencios) silencios.set(caminho, { ...silencio, comSom });
  return (juncao) => (conhecida(juncao) ? (caminho) => silencios.get(caminho) : null);
}

/** In one undo step. */
function por(id: string, quais: readonly Juncao[], silencioNa?: SilencioNaJuncao | null): void {
  const nome = nomeEm(itens(), id);
  mudar(`${chave('transição')}: ${nome}`, () => {
    for (const juncao of quais) porTransicao(APP.projeto.trilhas, juncao, id, silencioNa?.(juncao));
  });
  if (id !== 'corte') mostrar(meioDaTransicao(quais[0]!.a));
  aviso(`${T(nome)} — ${clipesDe(quais)}`);
}

function itens(): Item[] {
  return [
    { id: 'corte', nome: chave('Corte seco'), sub: chave('sem efeito'), fixo: true },
    ...catalogo()
      .transicoes.filter(({ id }) => id !== 'corte')
      .map(({ id, nome }) => ({ id, nome, dica: DICA_TRANSICAO[id] ?? '' })),
  ];
}

function contexto(): string {
  const quais = alvosDeTransicao();
  if (!quais.length) return T('Sem emenda: ponha dois clipes lado a lado na linha do tempo');
  return comRotulo(T('Emenda'), clipesDe(quais));
}

function aplicado(): string | null {
  const juncao = alvoDeTransicao();
  return juncao && (juncao.a.transicao || 'corte');
}

function arrasto(id: string, { tempo, trilha }: AlvoDaSolta): Destino | null {
  const juncao = juncaoPerto(tempo, trilha?.id);
  if (!juncao) return null;
  return {
    destaque: { tipo: 'juncao', trilha: juncao.trilha.id, t: juncao.t, rotulo: T(nomeEm(itens(), id)) },
    aplicar: () => aplicarTransicao(id, juncao),
  };
}

function mostrar(t: number): void {
  parar();
  acompanharCom(t);
  // The seam in focus depends on the playhead, and the gallery's marks are painted with the inspector.
  VISTAS.pintarInspetor();
}

function clipesDe(quais: readonly Juncao[]): string {
  if (quais.length > 1) return Tf('{n} clipes', { n: new Set(quais.flatMap(({ a, b }) => [a, b])).size });
  const { a, b } = quais[0]!;
  return `${nomeDoArquivo(a.caminho)} → ${nomeDoArquivo(b.caminho)}`;
}
