// Gives cards the look of a caption model, and tells which model they wear.

import {
  afastarLinhas,
  comModelo,
  ESTILOS_LEGENDA,
  ehTitulo,
  lugarDeNome,
  modeloDaCartela,
  modeloDeLegenda,
} from '../../comum/cartelas.ts';
import type { Cartela, Trilha } from '../../comum/projeto.ts';
import { aviso } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { mudar } from '../app/historico.ts';
import { itemSelecionado } from '../app/projeto.ts';
import { VISTAS } from '../app/vistas.ts';
import { recusarTrancada } from '../edicao/comandos.ts';
import { chave, T, Tf } from '../i18n.ts';
import { ondeFicam, reposicionar } from '../previa.ts';
import { cursor } from '../timeline.ts';
import { afastandoTitulos, contarCartelas, trilhaDeLegendas } from './cartelas.ts';

type Alvos = { trilha: Trilha | undefined; cartelas: Cartela[]; selecionada: boolean };

/** The selected card, on whichever track it lies; else all of the caption track but its titles. */
export function alvosDoModelo(): Alvos {
  const achado = itemSelecionado();
  if (achado?.tipo === 'texto' && achado.item)
    return { trilha: achado.trilha, cartelas: [achado.item], selecionada: true };
  return { ...todasAsLegendas(), selecionada: false };
}

function todasAsLegendas(): Pick<Alvos, 'trilha' | 'cartelas'> {
  const trilha = trilhaDeLegendas();
  const textos = trilha?.textos ?? [];
  const legendas = textos.filter((cartela) => !ehTitulo(cartela, textos));
  return { trilha, cartelas: legendas.length ? legendas : textos };
}

/** The model of the first target; without cards, the one that the next cards will get. */
export function legendaAplicada(): string | null {
  const { trilha, cartelas } = alvosDoModelo();
  const [primeira] = cartelas;
  if (!trilha || !primeira) return APP.estiloLegenda ?? null;
  return ehTitulo(primeira, trilha.textos) ? modeloDoTitulo(primeira) : modeloDaCartela(primeira);
}

/** In a place of its own, a title still wears the model. */
function modeloDoTitulo(titulo: Cartela): string | null {
  const noLugarDo = (id: string): Cartela => ({ ...titulo, posicao: modeloDeLegenda(id).posicao });
  return Object.keys(ESTILOS_LEGENDA).find((id) => modeloDaCartela(noLugarDo(id)) === id) ?? null;
}

export function aplicarModeloDeLegenda(id: string): void {
  APP.estiloLegenda = id;
  const { trilha, cartelas, selecionada } = alvosDoModelo();
  if (!trilha || !cartelas[0]) {
    VISTAS.pintarInspetor();
    aviso(T('ainda não há cartelas — o modelo vale para as próximas'));
    return;
  }
  if (recusarTrancada(trilha)) return;
  const rotulo = selecionada ? chave('modelo da cartela') : chave('modelo em todas as cartelas');
  vestir(rotulo, trilha, cartelas, { id, todas: !selecionada });
  if (!cartelas.some((cartela) => cartelaCobre(cartela, cursor()))) irAoMeio(cartelas[0]);
  const m = T(modeloDeLegenda(id).nome);
  const c = contarCartelas(cartelas.length);
  aviso(selecionada ? Tf('{m} na cartela', { m }) : Tf('{m} em {c}', { m, c }));
}

/** For a model that was dropped on this card. */
export function aplicarModeloNaCartela(id: string, trilha: Trilha, cartela: Cartela): void {
  if (recusarTrancada(trilha)) return;
  APP.estiloLegenda = id;
  vestir(chave('modelo da cartela'), trilha, [cartela], { id, todas: false });
  irAoMeio(cartela);
  aviso(Tf('{m} na cartela', { m: T(modeloDeLegenda(id).nome) }));
}

/** The model chosen last, on all of the caption track but its titles. */
export function aplicarModeloATodas(): void {
  const { trilha, cartelas } = todasAsLegendas();
  const id = APP.estiloLegenda ?? 'karaoke';
  if (trilha) vestir(chave('estilo em todas'), trilha, cartelas, { id, todas: true });
  aviso(contarCartelas(cartelas.length));
}

export function cartelaCobre({ inicio, fim }: Cartela, t: number): boolean {
  return inicio <= t && t <= fim;
}

/** A title gets the model's look, and keeps its place. With all captions, so does a translation beside them. */
function vestir(
  rotulo: string,
  { textos }: Trilha,
  cartelas: readonly Cartela[],
  { id, todas }: { id: string; todas: boolean },
): void {
  mudar(rotulo, () =>
    afastandoTitulos(() => {
      for (const cartela of cartelas) {
        const { posicao, deslocaX, deslocaY } = cartela;
        const lugar = ehTitulo(cartela, textos) && { posicao, deslocaX, deslocaY };
        Object.assign(cartela, comModelo(cartela, id, APP.fonteLegenda), lugar);
      }
      const afastadas = todas && afastarLinhas(APP.projeto, ondeFicam());
      if (afastadas)
        for (const linha of afastadas.linhas) Object.assign(linha, lugarDeNome(afastadas.posicao));
    }),
  );
}

/** At its start a card has not come in yet, and the preview would show nothing of the model. */
function irAoMeio({ inicio, fim }: Cartela): void {
  const meio = (inicio + fim) / 2;
  cursor(meio);
  reposicionar(meio);
}
