// The section "Transformar". Its rows show the framing at the needle, and write it as where the clip stands. Moving the needle
// and then a row again turns that into a motion, with a key at each moment.

import { type Campo, instanteVisto, soEnquadram } from '../../comum/chaves.ts';
import { arredondar } from '../../comum/numeros.ts';
import { type Chave, type Clipe, duracaoNaTimeline } from '../../comum/projeto.ts';
import { sobraDaCamera } from '../../comum/quadro-das-chaves.ts';
import { chave, comNumero, T } from '../i18n.ts';
import { classes, el } from '../kit/el.ts';
import { alcanceAoEscrever, tempoNoClipe, transformaAgora, transformaEm } from '../previa/efeitos.ts';
import { definirEnquadramento, enquadradosCom, parar } from '../previa.ts';
import { chavesAVista } from '../timeline/geometria.ts';
import { chavesNaAgulha, chaveVizinha, criarChave, irParaChave, removerChaves } from './acoes-de-chave.ts';
import { bloco } from './bloco.ts';
import { aoVivo, type ClipeAberto, emUmPasso } from './edicao.ts';
import { barras, botao, dica, type LinhaDeBarra, linhaBotoes, type Valores } from './linhas.ts';

// biome-ignore format: one line a row
const LINHAS: readonly LinhaDeBarra<Campo>[] = [
  { campo: 'escala', rotulo: chave('Escala'), min: 1, max: 4, padrao: 1, sufixo: '×' },
  { campo: 'x', rotulo: chave('Posição X'), padrao: 0, casas: 3, bipolar: true },
  { campo: 'y', rotulo: chave('Posição Y'), padrao: 0, casas: 3, bipolar: true },
  { campo: 'rotacao', rotulo: chave('Giro'), min: -45, max: 45, padrao: 0, casas: 1, sufixo: '°', bipolar: true },
];

export function inspetorTransformar(aberto: ClipeAberto): HTMLElement {
  const { trilha, c } = aberto;
  const valores: Valores<Campo> = {
    atuais: transformaAgora(c),
    mudar: (campo, valor) =>
      aoVivo(trilha, { rotulo: chave('transformar'), grupo: `transformar:${c._id}` }, () => {
        // With the playhead running, every move of the bar would leave another key.
        parar();
        definirEnquadramento(aberto, campo, valor);
      }),
  };
  const limpar = () =>
    emUmPasso(trilha, chave('limpar chaves'), () => {
      for (const clipe of enquadradosCom(aberto)) clipe.chaves = null;
    });
  return bloco(
    chave('Transformar'),
    explicacao(c),
    ...barras(linhasDoClipe(c), valores).map((barra) =>
      el('div', { class: 'com-chave' }, barra, botaoChaveProp(aberto)),
    ),
    linhaBotoes(
      botaoDeSalto(c, -1, '◀', chave('chave anterior')),
      botaoDeSalto(c, 1, '▶', chave('próxima chave')),
      botao(chave('Voltar ao normal'), limpar, { desabilitado: !c.chaves?.length }),
    ),
    listaDeChaves(c),
  );
}

/** The position reaches as far as the picture does. */
function linhasDoClipe(c: Clipe): LinhaDeBarra<Campo>[] {
  const [alcance, { escala }] = [alcanceAoEscrever(c), transformaAgora(c)];
  return LINHAS.map((linha) => {
    if (linha.campo !== 'x' && linha.campo !== 'y') return linha;
    const max = arredondar(sobraDaCamera(escala, alcance, linha.campo), 3);
    return { ...linha, min: -max, max };
  });
}

function explicacao(c: Clipe): HTMLElement {
  const quantas = chavesAVista(c).length;
  const texto =
    quantas > 1
      ? dica(
          el('b', {}, comNumero(quantas, T('chave(s)'))),
          ` · ${T('mexer num controle grava no instante da agulha')} (${tempoNoClipe(c).toFixed(2)}s)`,
        )
      : dica(T('Mexa num controle para ajustar a imagem. Mova a agulha e mexa de novo — vira movimento.'));
  texto.classList.add('duas-linhas');
  return texto;
}

/**
 * A key holds the whole transform, so the button of every row acts on the same key. After a value that only frames the clip, it
 * makes that a key, and doesn't take it back.
 */
function botaoChaveProp(aberto: ClipeAberto): HTMLElement {
  const { c } = aberto;
  const feitas = (): Chave[] => (soEnquadram(chavesAVista(c)) ? [] : chavesNaAgulha(c));
  const aqui = feitas().length > 0;
  const nome = aqui ? T('remover a chave deste instante') : T('criar chave no instante da agulha');
  const alternar = (): void => {
    // Playback moves the needle without repainting this button.
    const naAgulha = feitas();
    if (naAgulha.length) removerChaves(aberto, naAgulha);
    else criarChave(aberto);
  };
  const estado = aqui ? 'aqui' : Boolean(c.chaves?.length) && 'entre';
  return el(
    'button',
    { class: classes('chave', estado), title: nome, 'aria-label': nome, onclick: alternar },
    aqui ? '◆' : '◇',
  );
}

function botaoDeSalto(c: Clipe, sentido: 1 | -1, sinal: string, nome: string): HTMLElement {
  const vizinha = chaveVizinha(c, sentido);
  return botao(sinal, () => vizinha && irParaChave(c, vizinha), { nome, desabilitado: !vizinha });
}

function listaDeChaves(c: Clipe): HTMLElement | null {
  if (!c.chaves?.length) return null;
  const naAgulha = chavesNaAgulha(c);
  const linhas = chavesAVista(c).map((uma) =>
    el(
      'button',
      { class: classes('botao-leve', naAgulha.includes(uma) && 'on'), onclick: () => irParaChave(c, uma) },
      resumoDaChave(c, uma),
    ),
  );
  return el('div', { class: 'lista-de-chaves' }, ...linhas);
}

function resumoDaChave(c: Clipe, uma: Chave): string {
  const t = instanteVisto(uma, duracaoNaTimeline(c));
  const { escala, rotacao } = transformaEm(c, t);
  const giro = Math.abs(rotacao) > 0.1 ? ` · ${Math.round(rotacao)}°` : '';
  return `${t.toFixed(2)}s · ${escala.toFixed(2)}×${giro}`;
}
