// The library's search in speech: where the typed words were said, listed under the cards. A click on a hit
// lays that moment on the timeline.

import type { AchadoNaFala } from '../../comum/api.ts';
import { arredondar } from '../../comum/numeros.ts';
import { aviso, estadoPassageiro } from '../app/aviso.ts';
import { APP, type BuscaNaFala } from '../app/estado.ts';
import { semArrasto } from '../app/gesto.ts';
import { mudar } from '../app/historico.ts';
import { medirMidia } from '../app/midias.ts';
import { pedir, recusou } from '../app/motor.ts';
import { VISTAS } from '../app/vistas.ts';
import { elemento } from '../elementos.ts';
import { chave, T } from '../i18n.ts';
import { el, type Filho } from '../kit/el.ts';
import { mmss } from '../kit/formatar.ts';
import { ajustarSeSoHa, cursor } from '../timeline.ts';
import { adicionarNaTimeline } from '../trilhas/adicionar.ts';
import { arquivosPorOuvir, indexando, ofertaDeIndexar } from './acervo.ts';
import { miniatura, type Peca } from './grade.ts';

/** The seconds that a clip keeps around the phrase. */
const FOLGA_ANTES = 0.4;
const FOLGA_DEPOIS = 0.6;

let ultimaBusca = 0;

export async function buscarMidiaNaFala(texto: string): Promise<void> {
  const q = texto.trim();
  if (!q) return;
  const busca = ++ultimaBusca;
  const terminar = estadoPassageiro(T('buscando na fala…'));
  // The page has its own notice for an engine that doesn't answer.
  const resposta = await pedir('GET /api/acervo/buscar', { q }).catch(() => null);
  terminar();
  // A slow answer must not replace that of a later search.
  if (busca !== ultimaBusca) return;
  const termo = termoDe(q);
  const feita: BuscaNaFala = recusou(resposta)
    ? { termo, achados: [], erro: resposta.erro }
    : { termo, achados: resposta?.achados ?? [] };
  APP.achadosFala = feita;
  mostrarBusca(feita);
  if (feita.erro || indexando() || feita.achados.some(({ tempo }) => tempo !== null)) return;
  // Asked for only when nothing was found, because the engine looks through whole folders for it.
  feita.porOuvir = await arquivosPorOuvir();
  mostrarBusca(feita);
}

/** Shows the results, unless the person has opened another tab or searched for something else since. */
function mostrarBusca(busca: BuscaNaFala): void {
  if (APP.abaEsq !== 'midia' || APP.achadosFala !== busca) return;
  VISTAS.pintarAbaEsquerda();
  elemento('lista-esq').querySelector('.fala-busca')?.scrollIntoView({ block: 'nearest' });
}

function repetirBusca(): void {
  if (APP.achadosFala) void buscarMidiaNaFala(APP.midiaBusca);
}

/** The block under the cards for the search field's text; none for an empty field. */
export function pecasDaFala(texto: string): Peca[] {
  const termo = termoDe(texto);
  if (!termo) return [];
  const busca = APP.achadosFala?.termo === termo ? APP.achadosFala : undefined;
  const fazer = (): HTMLElement => el('div', { class: 'fala-busca' }, ...linhasDe(busca));
  return [{ id: 'fala', mostra: [busca, indexando()], fazer }];
}

/** Two undo steps: the whole file at the playhead, then its trim. A hit without timings stays whole. */
async function usarAchadoDeFala(achado: AchadoNaFala): Promise<void> {
  const { abertura } = APP;
  const { duracao } = await medirMidia(achado.arquivo);
  await semArrasto();
  if (APP.abertura !== abertura) return;
  const clipe = adicionarNaTimeline(achado.arquivo, null, cursor());
  if (achado.tempo === null) return;

  const { nome, tempo, fim } = achado;
  mudar(chave('usar trecho da fala'), () => {
    clipe.entrada = arredondar(Math.max(0, tempo - FOLGA_ANTES), 3);
    clipe.saida = Math.min(arredondar(fim + FOLGA_DEPOIS, 3), duracao || Number.POSITIVE_INFINITY);
  });
  // The view was fitted to the whole file, in which a phrase may be too thin to see.
  ajustarSeSoHa(1);
  aviso(`${T('trecho na linha do tempo')} · ${nome} ${mmss(tempo)}`);
}

function termoDe(texto: string): string {
  return texto.trim().toLowerCase();
}

function linhasDe(busca: BuscaNaFala | undefined): HTMLElement[] {
  if (!busca) return [el('p', { class: 'dica' }, `⏎ ${T('Enter busca esse trecho na FALA do acervo')}`)];
  if (busca.erro) return [el('p', { class: 'dica erro', role: 'alert' }, T(busca.erro))];
  const achados = busca.achados.length
    ? [el('h4', {}, T('NA FALA')), ...busca.achados.map(linhaDoAchado)]
    : [el('p', { class: 'dica' }, T('nada com essa fala no acervo indexado'))];
  return [...achados, ...ofertaDeIndexar(busca, repetirBusca)];
}

function linhaDoAchado(achado: AchadoNaFala): HTMLElement {
  const quando = achado.tempo === null ? T(achado.aviso) : mmss(achado.tempo);
  return el(
    'button',
    {
      type: 'button',
      class: 'item achado',
      title: T('clique: o trecho entra na linha do tempo, já aparado'),
      onclick: () => void usarAchadoDeFala(achado),
    },
    miniatura(achado.arquivo),
    el('span', { class: 'nome' }, `${achado.nome} · ${quando}`),
    el('span', { class: 'det' }, '…', ...comFraseEmNegrito(achado), '…'),
  );
}

function comFraseEmNegrito({ contexto, frase }: AchadoNaFala): Filho[] {
  // The blanks keep "sol" from being marked inside an earlier "girassol".
  const de = ` ${contexto} `.indexOf(` ${frase} `);
  if (de < 0) return [contexto];
  return [contexto.slice(0, de), el('b', {}, frase), contexto.slice(de + frase.length)];
}
