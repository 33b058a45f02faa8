// The right column: what the cut would do, and the two buttons that take the kept words to the timeline.

import { refazerLegendas } from '../../comum/cartelas.ts';
import { linhasDosOutros, outrosMicrofones } from '../../comum/microfones.ts';
import { aviso, estado } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { mudar } from '../app/historico.ts';
import { falasConhecidas, lerTranscricao } from '../app/transcricoes.ts';
import { adotarOuvida } from '../app/versoes.ts';
import { recusarTrancada } from '../edicao/comandos.ts';
import { medirAoLado } from '../edicao/sons-ao-lado.ts';
import { aplicarTrechosAosClipes } from '../edicao/trechos.ts';
import { elemento } from '../elementos.ts';
import { chave, comNumero, T } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { repintar } from '../kit/repintar.ts';
import { criarLegendas, porLegendas, trilhaPara, trilhasCom } from '../legendas/cartelas.ts';
import { fontesProntas } from '../previa.ts';
import { vozOuCancaoDe } from '../trilhas/vozes-e-cancoes.ts';
import { cortesDeTexto, type ResumoDoCorte, resumoDoCorte } from './corte.ts';
import { escolher, type FalaAberta, falaEscolhida, falasDoCorte, lugaresDasFalas } from './estado.ts';

const AJUDA = [
  chave('Clique numa palavra para ouvir dali.'),
  chave('Arraste para selecionar um trecho.'),
  chave('Delete risca · Enter devolve'),
  chave('Duplo clique alterna uma palavra.'),
  chave('⌘Z desfaz, como no resto.'),
];

export function pintarLadoTexto(resumo: ResumoDoCorte | undefined): void {
  const lado = elemento('tx-lado');
  if (!resumo) {
    repintar(lado, el('p', { class: 'vazio' }, T('Transcreva um clipe para começar.')));
    return;
  }
  const linha = (nome: string, valor: string, classe?: string) => [
    el('dt', {}, nome),
    el('dd', { class: classe }, valor),
  ];
  repintar(
    lado,
    el(
      'dl',
      { class: 'conta-corte' },
      ...linha(T('Original'), segundos(resumo.original)),
      ...linha(T('Depois do corte'), segundos(resumo.soma)),
      ...linha(T('Sai do vídeo'), segundos(resumo.economia), 'sai'),
      ...linha(T('Vira'), comNumero(resumo.n, resumo.n === 1 ? T('clipe') : T('clipes'))),
    ),
    el(
      'div',
      { class: 'tx-acoes', role: 'group', 'aria-label': T('Aplicar') },
      el(
        'button',
        { id: 'tx-aplicar', class: 'botao acento', onclick: aplicarCorteDeTexto },
        T('Aplicar ao corte'),
      ),
      el('button', { id: 'tx-legenda', class: 'botao', onclick: legendaDaFala }, T('Virar legenda')),
    ),
    el('div', { class: 'tx-ajuda' }, ...AJUDA.map((dica) => el('p', {}, T(dica)))),
  );
}

/** "34.2s". A difference of rounded times may lie a hair below zero, which would read "-0.0s". */
export function segundos(valor: number): string {
  return `${Math.max(0, valor).toFixed(1)}s`;
}

async function aplicarCorteDeTexto({ detail: cliques }: MouseEvent): Promise<void> {
  // The first click leaves another clip chosen, which the second half of a double click would cut too.
  if (cliques > 1) return;
  const escolhido = falaEscolhida()?.clipe;
  const comSom = await medirAoLado(lugaresDasFalas());
  const fala = falaEscolhida();
  // So would a press while the sound is measured.
  if (!fala || fala.clipe !== escolhido || recusarTrancada(fala.trilha)) return;
  const falas = falasDoCorte().filter(({ trilha }) => !trilha.trancada);
  const resumo = resumoDoCorte(falas);
  if (!resumo.n) {
    aviso(T('não sobrou nada para cortar'));
    return;
  }
  const economia = segundos(resumo.economia);
  // The clip is let go first, so that the paint which ends the edit chooses the first one of the list.
  escolher(null);
  mudar(chave('cortar pelo texto'), () => {
    for (const clipe of falas.flatMap(({ clipes }) => clipes)) delete clipe.textoCortado;
    aplicarTrechosAosClipes(
      falas.flatMap((uma) => cortesDeTexto(uma).map((corte) => ({ ...corte, fala: uma }))),
      comSom,
    );
  });
  aviso(`${comNumero(resumo.n, T('clipes'))} · ${economia} ${T('fora do vídeo')}`);
  estado(`${T('corte aplicado')} · ${economia} ${T('a menos')}`, 'ok');
}

async function legendaDaFala(): Promise<void> {
  await fontesProntas();
  const ouvida = falaEscolhida();
  if (ouvida) await adotarOuvida(ouvida.clipe.caminho, ouvida.palavras);
  await Promise.all(outrosMicrofones(APP.projeto, ouvida?.clipes ?? []).map(lerTranscricao));
  const fala = falaEscolhida();
  const refeitas = fala && legendasDe(fala);
  if (!fala || !refeitas?.novas.length) {
    aviso(T('nada para virar legenda'));
    return;
  }
  const { saem, escritas } = refeitas;
  const novas = criarLegendas(
    refeitas.novas.map((cartela) => ({ ...cartela, _ouvidaEm: fala.clipe.caminho })),
    'karaoke',
    saem,
  );
  const velhas = [...saem.keys()];
  if ([trilhaPara(novas, velhas), ...trilhasCom(velhas)].some(recusarTrancada)) return;
  porLegendas(chave('legenda da fala'), novas, { noLugarDe: saem, escritas });
  aviso(T('legendas criadas a partir da fala'));
}

/** Of people with a microphone each, those of the one who speaks into this one. */
function legendasDe(fala: FalaAberta): ReturnType<typeof refazerLegendas> {
  const { deOutros, repetidas } = linhasDosOutros(APP.projeto, fala.clipes, falasConhecidas());
  const refeitas = refazerLegendas(APP.projeto, { ...fala, deOutros }, vozOuCancaoDe);
  return { ...refeitas, saem: new Map([...refeitas.saem, ...repetidas]) };
}
