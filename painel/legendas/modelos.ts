// Gives cards the look of a caption model, and tells which model they wear.

import { comModelo, modeloDaCartela, modeloDeLegenda } from '../../comum/cartelas.ts';
import type { Cartela, Trilha } from '../../comum/projeto.ts';
import { aviso } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { mudar } from '../app/historico.ts';
import { itemSelecionado } from '../app/projeto.ts';
import { VISTAS } from '../app/vistas.ts';
import { recusarTrancada } from '../edicao/comandos.ts';
import { chave, T, Tf } from '../i18n.ts';
import { reposicionar } from '../previa.ts';
import { cursor } from '../timeline.ts';
import { contarCartelas, trilhaDeLegendas } from './cartelas.ts';

type Alvos = { trilha: Trilha | undefined; cartelas: Cartela[]; selecionada: boolean };

/** The selected card, on whichever track it lies; else every card of the caption track. */
export function alvosDoModelo(): Alvos {
  const achado = itemSelecionado();
  if (achado?.tipo === 'texto' && achado.item)
    return { trilha: achado.trilha, cartelas: [achado.item], selecionada: true };
  const trilha = trilhaDeLegendas();
  return { trilha, cartelas: trilha?.textos ?? [], selecionada: false };
}

/** The model of the first target; without cards, the one that the next cards will get. */
export function legendaAplicada(): string | null {
  const [primeira] = alvosDoModelo().cartelas;
  return primeira ? modeloDaCartela(primeira) : (APP.estiloLegenda ?? null);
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
  vestir(selecionada ? chave('modelo da cartela') : chave('modelo em todas as cartelas'), cartelas, id);
  if (!cartelas.some((cartela) => cartelaCobre(cartela, cursor()))) irAoMeio(cartelas[0]);
  const m = T(modeloDeLegenda(id).nome);
  const c = contarCartelas(cartelas.length);
  aviso(selecionada ? Tf('{m} na cartela', { m }) : Tf('{m} em {c}', { m, c }));
}

/** For a model that was dropped on this card. */
export function aplicarModeloNaCartela(id: string, trilha: Trilha, cartela: Cartela): void {
  if (recusarTrancada(trilha)) return;
  APP.estiloLegenda = id;
  vestir(chave('modelo da cartela'), [cartela], id);
  irAoMeio(cartela);
  aviso(Tf('{m} na cartela', { m: T(modeloDeLegenda(id).nome) }));
}

/** The model chosen last, on every card of the caption track. */
export function aplicarModeloATodas(): void {
  const cartelas = trilhaDeLegendas()?.textos ?? [];
  vestir(chave('estilo em todas'), cartelas, APP.estiloLegenda ?? 'karaoke');
  aviso(contarCartelas(cartelas.length));
}

export function cartelaCobre({ inicio, fim }: Cartela, t: number): boolean {
  return inicio <= t && t <= fim;
}

function vestir(rotulo: string, cartelas: readonly Cartela[], id: string): void {
  mudar(rotulo, () => {
    for (const cartela of cartelas) Object.assign(cartela, comModelo(cartela, id, APP.fonteLegenda));
  });
}

/** At its start a card has not come in yet, and the preview would show nothing of the model. */
function irAoMeio({ inicio, fim }: Cartela): void {
  const meio = (inicio + fim) / 2;
  cursor(meio);
  reposicionar(meio);
}
