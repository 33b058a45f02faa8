// The section of a card's panel that turns its text into speech. Every edit builds it anew, so what is going
// on is kept in this module and painted into whichever section is in the page.

import type { SomEntregue } from '../../comum/api.ts';
import { VELOCIDADE_DA_FALA } from '../../comum/limites.ts';
import type { Cartela } from '../../comum/projeto.ts';
import { emUmaLinha } from '../../comum/texto.ts';
import { aviso } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { semArrasto } from '../app/gesto.ts';
import { endereco } from '../app/motor.ts';
import { motivoDaFalha, QAUDIO, registrarSom } from '../audio-local.ts';
import { barra } from '../controles.ts';
import { chave, T, Tf } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { linhaDeEstado } from '../kit/formulario.ts';
import { adicionarNaTimeline } from '../trilhas/adicionar.ts';
import { bloco } from './bloco.ts';
import { botao, campo, linhaBotoes } from './linhas.ts';
import { escolha, lembrar } from './narrar/escolha.ts';
import { comConselho, type Fala, falar, resumoDaNarracao, resumoDaPrevia } from './narrar/fala.ts';
import { type Grupo, rotuloDaVoz } from './narrar/grupos.ts';
import { carregarVozes, type ListaDeVozes, vozesConhecidas } from './narrar/vozes.ts';

type Mensagem = { texto: string; erro: boolean };

type Secao = {
  cartela: Cartela;
  /** Null until the voices have arrived. */
  vozes: ListaDeVozes | null;
  lista: HTMLSelectElement;
  ouvir: HTMLButtonElement;
  por: HTMLButtonElement;
  clonar: HTMLButtonElement;
  situacao: ReturnType<typeof linhaDeEstado>;
};

const mensagens = new WeakMap<Cartela, Mensagem>();
const narrando = new WeakSet<Cartela>();
/** The section that was built last. */
let secao: Secao | null = null;
let previa: HTMLAudioElement | null = null;

export const QNARRAR = { bloco: blocoNarrar, colocarNaTimeline, pararPrevia, rotuloDaVoz };

export function blocoNarrar(cartela: Cartela): HTMLElement {
  const lista = el('select', { class: 'escolha' }, new Option(T('carregando vozes…'), ''));
  lista.addEventListener('change', () => {
    lembrar({ voz: lista.value });
    pararPrevia();
  });
  const velocidade = barra({
    ...VELOCIDADE_DA_FALA,
    rotulo: chave('Velocidade'),
    valor: escolha().velocidade,
    sufixo: '×',
    aoMudar: (valor) => lembrar({ velocidade: valor }),
  });
  const ouvir = botao(chave('Ouvir prévia'), () => void ouvirPrevia(cartela, lista.value), {
    classe: 'narrar-ouvir',
  });
  const por = botao(chave('Colocar na timeline'), () => void narrarNaTimeline(cartela, lista.value), {
    classe: 'acento narrar-por',
  });
  const clonar = botao(chave('Clonar minha voz'), () => QAUDIO.dialogoClonar(({ voz }) => lembrar({ voz })), {
    classe: 'narrar-clonar',
  });
  const situacao = linhaDeEstado('dica narrar-estado');
  const nova: Secao = { cartela, vozes: null, lista, ouvir, por, clonar, situacao };
  secao = nova;

  const mensagem = mensagens.get(cartela);
  if (mensagem) situacao.dizer(mensagem.texto, mensagem.erro);
  mostrarVozes(nova, vozesConhecidas());
  void carregarVozes().then((vozes) => {
    if (!lista.isConnected) return;
    mostrarVozes(nova, vozes);
    if (lista.value) lembrar({ voz: lista.value });
  });

  const raiz = bloco(
    chave('Narrar este texto'),
    campo(chave('Voz'), lista),
    velocidade,
    linhaBotoes(ouvir, por),
    clonar,
    situacao,
  );
  raiz.classList.add('narrar');
  return raiz;
}

/** At the card's start, or in the place of what reads it out already, as one undo step. */
function colocarNaTimeline(som: SomEntregue, cartela: Cartela, resumo?: string): void {
  const { inicio, texto } = cartela;
  registrarSom(som);
  adicionarNaTimeline(som.arquivo, 'livre', inicio, {
    _feito: 'narrado',
    _narra: emUmaLinha(texto),
    cartela,
    ...(resumo && { resumo }),
  });
}

function pararPrevia(): void {
  previa?.pause();
  previa = null;
  pintarControles();
}

function mostrarVozes(alvo: Secao, vozes: ListaDeVozes | null): void {
  if (vozes && vozes !== alvo.vozes) {
    const { grupos, aviso: falta } = vozes;
    const opcoes = grupos.length ? grupos.flatMap(opcoesDe) : [new Option(T('nenhuma voz instalada'), '')];
    alvo.vozes = vozes;
    alvo.lista.replaceChildren(...opcoes);
    alvo.lista.value = escolha().voz;
    alvo.lista.selectedIndex = Math.max(alvo.lista.selectedIndex, 0);
    if (!grupos.length || !mensagens.has(alvo.cartela)) alvo.situacao.dizer(falta, true);
  }
  pintarControles();
}

function opcoesDe({ titulo, vozes }: Grupo): HTMLElement[] {
  const opcoes = vozes.map(({ id, nome }) => new Option(nome, id));
  return titulo ? [el('optgroup', { label: titulo }, ...opcoes)] : opcoes;
}

function pintarControles(): void {
  if (!secao) return;
  const { cartela, vozes, lista, ouvir, por, clonar } = secao;
  const parada = narrando.has(cartela) || vozes?.grupos.length === 0;
  lista.disabled = parada || !vozes;
  for (const acao of [ouvir, por, clonar]) acao.disabled = parada;
  ouvir.textContent = previa ? T('Parar') : T('Ouvir prévia');
  clonar.hidden = !vozes?.podeClonar;
}

async function ouvirPrevia(cartela: Cartela, voz: string): Promise<void> {
  if (previa) return pararPrevia();
  const fala = await narrar(cartela, voz, true);
  if (!fala) return;
  dizer(cartela, comConselho(resumoDaPrevia(fala), fala));
  // Without a section there would be no button to stop the sound.
  if (temSecao()) tocarPrevia(fala.arquivo);
}

function tocarPrevia(arquivo: string): void {
  pararPrevia();
  const audio = new Audio(endereco('/api/video', { f: arquivo }));
  const acabou = (): void => {
    if (previa === audio) pararPrevia();
  };
  previa = audio;
  pintarControles();
  audio.addEventListener('ended', acabou);
  // A refusal to play goes unreported: the status line already tells the preview's length.
  audio.play().catch(acabou);
}

async function narrarNaTimeline(cartela: Cartela, voz: string): Promise<void> {
  const { abertura } = APP;
  const fala = await narrar(cartela, voz, false);
  if (!fala) return;
  await semArrasto();
  // As an error the toast stays until the path has been read.
  if (APP.abertura !== abertura)
    return aviso(
      Tf('a narração é de outro projeto e ficou guardada em {arquivo}', { arquivo: fala.arquivo }),
      'erro',
    );
  const resumo = resumoDaNarracao(fala);
  // Placing rebuilds the section, which has to find this message.
  dizer(cartela, comConselho(resumo, fala));
  colocarNaTimeline(fala, cartela, resumo);
}

/** Null after a failure, which it has shown, and when nobody waits any longer. */
async function narrar(cartela: Cartela, voz: string, ehPrevia: boolean): Promise<Fala | null> {
  const texto = emUmaLinha(cartela.texto);
  if (!texto) {
    dizer(cartela, T('a cartela está vazia — escreva o texto antes de narrar'), true);
    return null;
  }
  const { abertura } = APP;
  narrando.add(cartela);
  pararPrevia();
  dizer(cartela, T('narrando…'));
  rolarAteASituacao();
  try {
    return await falar(
      { texto, voz, previa: ehPrevia },
      {
        aoAndar: (s) => dizer(cartela, Tf('gerando com voz neural… {s} s', { s: Math.round(s) })),
        // The narration of a project that was closed is still awaited, so that its file can be named.
        cancelado: () => !temSecao() && (ehPrevia || APP.abertura === abertura),
      },
    );
  } catch (erro) {
    dizer(cartela, motivoDaFalha(erro), true);
    return null;
  } finally {
    narrando.delete(cartela);
    pintarControles();
    if (APP.abertura !== abertura) dizer(cartela, '');
  }
}

/** An empty text takes the card's message back. */
function dizer(cartela: Cartela, texto: string, erro = false): void {
  if (texto) mensagens.set(cartela, { texto, erro });
  else mensagens.delete(cartela);
  if (texto) secao?.situacao.dizer(texto, erro);
  else secao?.situacao.dizer(secao.vozes?.aviso ?? '', true);
  if (texto && erro) rolarAteASituacao();
}

/** The status line is the panel's last, and may lie under its edge while the buttons are in view. */
function rolarAteASituacao(): void {
  secao?.situacao.scrollIntoView({ block: 'nearest' });
}

function temSecao(): boolean {
  return secao?.lista.isConnected === true;
}
