// The tab "Recorte": takes a clip's background away, by a mask that the engine makes or by a key colour.

import { LIMITES } from '../../comum/limites.ts';
import type { Chroma, Recorte } from '../../comum/projeto.ts';
import { CHROMA_INICIAL, comCor, type ModoDeRecorte, RECORTE_PADRAO } from '../../comum/recorte.ts';
import { aviso } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { pedir, seResponder } from '../app/motor.ts';
import { iniciarTarefa } from '../app/tarefas.ts';
import { VISTAS } from '../app/vistas.ts';
import { recusarTrancada } from '../edicao/comandos.ts';
import { chave, T } from '../i18n.ts';
import { bloco } from './bloco.ts';
import { aoVivo, type ClipeAberto, emUmPasso } from './edicao.ts';
import { segurarPainel } from './em-uso.ts';
import {
  barras,
  botao,
  botaoLiga,
  campo,
  faixa,
  type LinhaDeBarra,
  linhaBotoes,
  seletorDeCor,
} from './linhas.ts';
import { rodarNoClipe } from './tarefa-do-clipe.ts';

const PASSO = chave('recorte');

// biome-ignore format: one line a row
const AUTOMATICOS = [
  { modo: 'pessoa', rotulo: chave('Pessoa'), dica: chave('tira o fundo atrás da pessoa, sem tela verde') },
  { modo: 'objeto', rotulo: chave('Objeto'), dica: chave('separa o assunto principal: produto, animal ou pessoa') },
] as const;

// biome-ignore format: one line a row
const DO_CHROMA = [
  { campo: 'similaridade', rotulo: chave('Alcance'), ...faixa(LIMITES.chroma.similaridade), padrao: CHROMA_INICIAL.similaridade },
  { campo: 'suavidade', rotulo: chave('Suavizar borda'), ...faixa(LIMITES.chroma.suavidade), padrao: CHROMA_INICIAL.suavidade },
] satisfies LinhaDeBarra<'similaridade' | 'suavidade'>[];

// biome-ignore format: one line a row
const DA_MASCARA = [
  { campo: 'suavizar', rotulo: chave('Suavizar borda'), ...faixa(LIMITES.recorte.suavizar), padrao: 0, casas: 1 },
  { campo: 'expandir', rotulo: chave('Expandir'), ...faixa(LIMITES.recorte.expandir), padrao: 0, casas: 0 },
] satisfies LinhaDeBarra<'suavizar' | 'expandir'>[];

/** The `_id`s of the clips whose mask is being made. A mark on the clip itself would not outlast an undo. */
const recortando = new Set<string | undefined>();

export function inspetorRecorte(aberto: ClipeAberto): HTMLElement[] {
  const secao = bloco(chave('Tirar o fundo'), ...linhasDe(aberto));
  secao.classList.add('tirar-fundo');
  return [secao];
}

async function recortarFundo({ trilha, c }: ClipeAberto, modo: ModoDeRecorte): Promise<void> {
  if (recusarTrancada(trilha) || !(await podeRecortar()) || recortando.has(c._id)) return;
  recortando.add(c._id);
  await rodarNoClipe(c, {
    iniciar: () => iniciarTarefa('/api/recorte', { caminho: c.caminho, modo }),
    intervalo: 400,
    andamento: chave('recortando o fundo…'),
    comProgresso: true,
    passo: chave('recortar fundo'),
    gravar(clipe, { mascara }) {
      clipe.recorte = { ...RECORTE_PADRAO, modo, mascara };
      clipe.chroma = null;
    },
    feito: chave('fundo recortado — ⌘Z desfaz'),
    falhou: chave('o recorte falhou — tente de novo'),
  }).finally(() => recortando.delete(c._id));
}

function linhasDe(aberto: ClipeAberto): HTMLElement[] {
  const { chroma, recorte } = aberto.c;
  if (chroma) return doChroma(aberto, chroma);
  return recorte?.mascara ? daMascara(aberto, recorte) : [escolhas(aberto)];
}

function escolhas(aberto: ClipeAberto): HTMLElement {
  const porCor = () =>
    emUmPasso(aberto.trilha, chave('chroma'), () => {
      aberto.c.chroma = { ...CHROMA_INICIAL };
    });
  const automaticos = APP.recorteDisponivel === false ? [] : AUTOMATICOS;
  const fila = linhaBotoes(
    ...automaticos.map(({ modo, rotulo, dica }) =>
      botao(rotulo, () => void recortarFundo(aberto, modo), { dica }),
    ),
    botao(chave('Cor'), porCor, { dica: chave('tela verde ou azul: a cor some e o resto fica') }),
  );
  fila.role = 'group';
  return campo(chave('Recorte'), fila);
}

function doChroma(aberto: ClipeAberto, chroma: Chroma): HTMLElement[] {
  // Each colour that the picker passes on its way begins from the same reach.
  const antes = { ...chroma };
  const cor = seletorDeCor(chroma.cor || CHROMA_INICIAL.cor, (cor) =>
    ajustar(aberto, chroma, comCor(antes, cor)),
  );
  return [
    campo(chave('Recorte'), segurarPainel(cor, PASSO)),
    ...barras(DO_CHROMA, {
      atuais: chroma,
      mudar: (nome, valor) => ajustar(aberto, chroma, { [nome]: valor }),
    }),
    rodape(aberto, chave('Tirar reflexo'), chroma.despill !== false, (ligado) => {
      chroma.despill = ligado;
    }),
  ];
}

function daMascara(aberto: ClipeAberto, recorte: Recorte): HTMLElement[] {
  const mudar = (nome: 'suavizar' | 'expandir', valor: number): boolean =>
    ajustar(aberto, recorte, { [nome]: nome === 'expandir' ? Math.round(valor) : valor });
  return [
    ...barras(DA_MASCARA, { atuais: recorte, mudar }),
    rodape(aberto, chave('Inverter'), recorte.inverter, (ligado) => {
      recorte.inverter = ligado;
    }),
  ];
}

function ajustar<Ajustes extends object>(
  { trilha, c }: ClipeAberto,
  ajustes: Ajustes,
  campos: Partial<Ajustes>,
): boolean {
  return aoVivo(trilha, { rotulo: PASSO, grupo: `recorte:${c._id}` }, () => Object.assign(ajustes, campos));
}

/** The one toggle that each kind of cut-out has, and the button that takes the cut-out off. */
function rodape(
  { trilha, c }: ClipeAberto,
  rotulo: string,
  ligado: boolean,
  ligar: (ligado: boolean) => void,
): HTMLElement {
  const tirar = (): void => {
    const tirou = emUmPasso(trilha, chave('tirar recorte'), () => {
      c.recorte = c.chroma = null;
    });
    if (tirou) aviso(T('recorte tirado — ⌘Z desfaz'));
  };
  return linhaBotoes(
    botaoLiga(rotulo, ligado, (novo) => emUmPasso(trilha, PASSO, () => ligar(novo))),
    botao(chave('Tirar recorte'), tirar),
  );
}

/** The engine is asked once. Where it can't make masks, the person is told why and the buttons go. */
async function podeRecortar(): Promise<boolean> {
  if (APP.recorteDisponivel === undefined) {
    const resposta = await seResponder(pedir('GET /api/recorte/disponivel'));
    APP.recorteDisponivel = resposta?.disponivel ?? false;
    APP.recorteMotivo = resposta?.motivo ?? '';
  }
  if (APP.recorteDisponivel) return true;
  VISTAS.pintarInspetor();
  aviso(APP.recorteMotivo || T('o recorte automático não existe nesta máquina — use Cor'), 'erro');
  return false;
}
