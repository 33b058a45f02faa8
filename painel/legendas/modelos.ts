// Gives cards the look of a caption model, and tells which model they wear.

import {
  afastarLinhas,
  comModelo,
  comVisual,
  ehTitulo,
  lugarDeNome,
  modeloDaCartela,
  modeloDeLegenda,
  visualDasLegendas,
} from '../../comum/cartelas.ts';
import type { Cartela, Trilha } from '../../comum/projeto.ts';
import { aviso } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { mudar } from '../app/historico.ts';
import { itemSelecionado } from '../app/projeto.ts';
import { VISTAS } from '../app/vistas.ts';
import { recusarTrancada } from '../edicao/comandos.ts';
import { chave, T, Tf } from '../i18n.ts';
import { acompanharCom, ondeFicam } from '../previa.ts';
import { cursor } from '../timeline.ts';
import { afastandoTitulos, contarCartelas, todasAsCartelas, trilhaDeLegendas } from './cartelas.ts';

type Alvos = { trilha: Trilha | undefined; cartelas: readonly Cartela[]; selecionada: boolean };

/** The selected card, on whichever track it lies; else all captions of a track, also while one of their list is typed in. */
export function alvosDoModelo(): Alvos {
  const achado = APP.escolhidaNaLista ? undefined : itemSelecionado();
  const item = achado?.tipo === 'texto' && achado.item;
  // The simple screen styles captions alone, whatever was touched before.
  if (item && !(APP.modo === 'simples' && ehTitulo(item, achado.trilha.textos)))
    return { trilha: achado.trilha, cartelas: [item], selecionada: true };
  return { ...todasAsLegendas(), selecionada: false };
}

/** In a film without captions, the titles. */
function todasAsLegendas(): Pick<Alvos, 'trilha' | 'cartelas'> {
  const trilha = trilhaDeLegendas();
  return legendasDeUmaTrilha() ?? { trilha, cartelas: trilha?.textos ?? [] };
}

/** Of another track where the person's own holds titles alone. */
function legendasDeUmaTrilha(): Pick<Alvos, 'trilha' | 'cartelas'> | undefined {
  const escolhida = trilhaDeLegendas();
  for (const trilha of escolhida ? [escolhida, ...APP.projeto.trilhas] : []) {
    const cartelas = trilha.textos.filter((cartela) => !ehTitulo(cartela, trilha.textos));
    if (cartelas.length) return { trilha, cartelas };
  }
  return undefined;
}

/** The model of most targets; without cards, the one that the first captions will get. */
export function legendaAplicada(): string | null {
  const { cartelas } = alvosDoModelo();
  return cartelas.length ? modeloDeTodas(cartelas) : (APP.paraAsLegendas?.modelo ?? null);
}

/** What the caption list calls its style. A title tells nothing of the first captions. */
export function modeloDaLista(): string | null {
  const { cartelas, selecionada } = alvosDoModelo();
  const legendas = selecionada ? cartelas : legendasDeUmaTrilha()?.cartelas;
  return legendas ? modeloDeTodas(legendas) : (APP.paraAsLegendas?.modelo ?? 'karaoke');
}

function modeloDeTodas(cartelas: readonly Cartela[]): string | null {
  return modeloDaCartela(visualDasLegendas(cartelas) ?? {});
}

export function aplicarModeloDeLegenda(id: string): void {
  const { trilha, cartelas, selecionada } = alvosDoModelo();
  if (!trilha || !cartelas[0]) {
    lembrar({ modelo: id });
    VISTAS.pintarInspetor();
    aviso(T('ainda não há cartelas — o modelo vale para as próximas'));
    return;
  }
  if (recusarTrancada(trilha)) return;
  if (selecionada) vestirUma(id, trilha, cartelas[0]);
  else {
    lembrar({ modelo: id });
    const fonte = APP.paraAsLegendas?.fonte;
    vestirTodas(chave('modelo em todas as cartelas'), trilha, cartelas, (uma) => comModelo(uma, id, fonte));
  }
  if (!cartelas.some((cartela) => cartelaCobre(cartela, cursor()))) irAoMeio(cartelas[0]);
  const m = T(modeloDeLegenda(id).nome);
  const c = contarCartelas(cartelas.length);
  aviso(selecionada ? Tf('{m} na cartela', { m }) : Tf('{m} em {c}', { m, c }));
}

/** For a model that was dropped on this card. */
export function aplicarModeloNaCartela(id: string, trilha: Trilha, cartela: Cartela): void {
  if (recusarTrancada(trilha)) return;
  vestirUma(id, trilha, cartela);
  irAoMeio(cartela);
  aviso(Tf('{m} na cartela', { m: T(modeloDeLegenda(id).nome) }));
}

/** The font that "Aplicar a todas" gives, and that the first captions get. */
export function escolherFonte(fonte: string): void {
  lembrar({ fonte });
}

/** The chosen font; else that of the captions. */
export function fonteEscolhida(): string {
  return APP.paraAsLegendas?.fonte ?? visualDasLegendas(legendasDeUmaTrilha()?.cartelas ?? [])?.fonte ?? '';
}

/** What was chosen last, and nothing else, on all captions of the track. */
export function aplicarModeloATodas(): void {
  const { trilha, cartelas } = todasAsLegendas();
  if (trilha) vestirTodas(chave('estilo em todas'), trilha, cartelas, oEscolhido(cartelas));
  // From now on the captions tell it: one that is undone must not come back with the next model.
  if (legendasDeUmaTrilha()) delete APP.paraAsLegendas?.fonte;
  aviso(contarCartelas(cartelas.length));
}

export function cartelaCobre({ inicio, fim }: Cartela, t: number): boolean {
  return inicio <= t && t <= fim;
}

function lembrar(escolha: { modelo: string } | { fonte: string }): void {
  APP.paraAsLegendas = {
    ...APP.paraAsLegendas,
    ...escolha,
    ultima: 'fonte' in escolha ? 'fonte' : 'modelo',
  };
}

function vestirUma(id: string, trilha: Trilha, cartela: Cartela): void {
  // What is chosen for a title says nothing about captions.
  if (!ehTitulo(cartela, trilha.textos)) lembrar({ modelo: id });
  vestir(chave('modelo da cartela'), trilha, [cartela], (uma) => comModelo(uma, id));
}

function vestirTodas(
  rotulo: string,
  trilha: Trilha,
  cartelas: readonly Cartela[],
  veste: (cartela: Cartela) => Cartela,
): void {
  vestir(rotulo, trilha, cartelas, veste, () => {
    const afastadas = afastarLinhas(APP.projeto, ondeFicam());
    if (afastadas) for (const linha of afastadas.linhas) Object.assign(linha, lugarDeNome(afastadas.posicao));
  });
}

/** Where nothing was chosen since the film was opened, or the choice was undone, the look of most. */
function oEscolhido(cartelas: readonly Cartela[]): (cartela: Cartela) => Cartela {
  const { modelo, fonte, ultima } = APP.paraAsLegendas ?? {};
  if (ultima === 'fonte') {
    const delas = { fonte: fonteEscolhida() };
    return (uma) => ({ ...uma, ...delas });
  }
  if (modelo && todasAsCartelas().some((uma) => modeloDaCartela(uma) === modelo))
    return (uma) => comModelo(uma, modelo, fonte);
  const visual = visualDasLegendas(cartelas);
  return (uma) => (visual ? comVisual(uma, visual) : uma);
}

/** A title gets the look, and keeps its place. With all captions, so does a translation beside them. */
function vestir(
  rotulo: string,
  { textos }: Trilha,
  cartelas: readonly Cartela[],
  veste: (cartela: Cartela) => Cartela,
  depois?: () => void,
): void {
  mudar(rotulo, () =>
    afastandoTitulos(() => {
      for (const cartela of cartelas) {
        const { posicao, deslocaX, deslocaY } = cartela;
        const lugar = ehTitulo(cartela, textos) && { posicao, deslocaX, deslocaY };
        Object.assign(cartela, veste(cartela), lugar);
      }
      depois?.();
    }),
  );
}

/** At its start a card has not come in yet, and the preview would show nothing of the model. */
function irAoMeio({ inicio, fim }: Cartela): void {
  acompanharCom((inicio + fim) / 2);
}
