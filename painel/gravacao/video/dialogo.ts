// The dialog that records the screen, a camera or a phone. No take is lost: closing it stops the recording
// and keeps it, and only a confirmed "Descartar" deletes one.

import type { FontesDeVideo, TakeDeVideoPronto } from '../../../comum/api.ts';
import type { Projeto } from '../../../comum/projeto.ts';
import { aviso } from '../../app/aviso.ts';
import {
  abrirDialogo,
  aoSairDoDialogo,
  confirmarNoLugar,
  fecharDialogo,
  vezDeAbrir,
} from '../../app/dialogo.ts';
import { lembrarEspera } from '../../app/esperas.ts';
import { APP } from '../../app/estado.ts';
import { semArrasto } from '../../app/gesto.ts';
import { pedir, pedirAoSair, recusou, seResponder } from '../../app/motor.ts';
import { porComecar, projetoEmBranco } from '../../app/projeto.ts';
import { chave, comFigura, T, Tf } from '../../i18n.ts';
import { el } from '../../kit/el.ts';
import { avisarDeOutroProjeto } from '../take.ts';
import { areaDaContagem, areaDaGravacao, areaDoFeito } from './areas.ts';
import { criarCelular } from './celular.ts';
import { colocarTake } from './colocar.ts';
import { criarEscolha, type ModoDeGravar } from './escolha.ts';
import { formatarTempo, posicaoNoFim } from './regras.ts';

/** `familia` names the engine's routes for this recording. */
type Gravacao = { familia: 'celular' | 'gravacao-video'; id: string; acabou?: boolean };

/** `contando` lasts until the engine has answered the start. */
type Fase =
  { nome: 'escolhendo' | 'contando' | 'feito' } | { nome: 'gravando' | 'encerrando'; gravacao: Gravacao };

const SEM_MOTOR = chave('o motor não respondeu');
const PAROU_SOZINHA = chave('a gravação parou sozinha');
const INTERVALO_DO_RELOGIO = 500;
const TEMPO_DO_DESCARTE = 4000;

/**
 * The take joins the open film. With `comecarFilme` it joins the one that this begins once the take is kept; false when the
 * open project has to stay.
 */
export async function dialogoGravarVideo(comecarFilme?: () => boolean): Promise<HTMLElement | undefined> {
  const podeAbrir = vezDeAbrir();
  const fontes = await seResponder(pedir('GET /api/gravacao-video/fontes'));
  if (fontes) return podeAbrir() ? abrir(fontes, comecarFilme) : undefined;
  aviso(T(SEM_MOTOR), 'erro');
  return undefined;
}

function abrir(fontes: FontesDeVideo, comecarFilme?: () => boolean): HTMLElement {
  /** `APP.abertura` of the film that the take joins; null when it can join none. */
  let abertura: number | null = APP.abertura;
  let modo: ModoDeGravar = fontes.telas.length || !fontes.cameras.length ? 'tela' : 'camera';
  let fase: Fase = { nome: 'escolhendo' };
  let fechado = false;
  /** What the error line says of the running recording. */
  let relatado = '';

  const celular = criarCelular(filmeDoTake, pintar, dizerErro);
  const escolha = criarEscolha(fontes, celular.raiz, mudarModo);
  const [contagem, gravando, feito] = [areaDaContagem(), areaDaGravacao(), areaDoFeito()];
  const erro = el('p', { class: 'dlg-erro', role: 'alert', hidden: true });
  const comecar = el(
    'button',
    { id: 'grav-comecar', class: 'botao acento', onclick: iniciar },
    T('Começar a gravar'),
  );
  const parar = el(
    'button',
    { id: 'grav-parar', class: 'botao acento', onclick: encerrar },
    T('Parar e colocar na timeline'),
  );
  const descartar = el('button', { id: 'grav-descartar', class: 'botao', onclick: apagar }, T('Descartar'));
  const corpo = el('div', { class: 'gravar-video' }, escolha.raiz, gravando.raiz, contagem, feito.raiz, erro);
  escolha.pintar(modo);
  pintar();

  const caixa = abrirDialogo(T('Gravar tela ou câmera'), corpo);
  caixa.querySelector('.dlg-pe')?.prepend(comecar, parar, descartar);
  escolha.raiz.querySelector<HTMLElement>('[aria-checked=true]')?.focus();
  const relogio = window.setInterval(acompanhar, INTERVALO_DO_RELOGIO);
  window.addEventListener('pagehide', aoSairDaPagina);
  aoSairDoDialogo(aoFechar);
  return caixa;

  function passarA(nova: Fase): void {
    fase = nova;
    pintar();
  }

  function pintar(): void {
    const emGravacao = 'gravacao' in fase;
    const temFonte = modo === 'celular' ? celular.sessao()?.conectado : escolha.pedido().fonte;
    escolha.raiz.hidden = fase.nome !== 'escolhendo';
    contagem.hidden = fase.nome !== 'contando';
    gravando.raiz.hidden = parar.hidden = descartar.hidden = !emGravacao;
    gravando.recebendo.hidden = fase.nome !== 'encerrando' || modo !== 'celular';
    feito.raiz.hidden = fase.nome !== 'feito';
    comecar.hidden = emGravacao || fase.nome === 'feito';
    comecar.disabled = fase.nome !== 'escolhendo' || !temFonte;
    parar.disabled = descartar.disabled = fase.nome === 'encerrando';
  }

  /** A stop can be answered after the dialog has closed, and then speaks through the toast. */
  function dizerErro(texto: string): void {
    erro.textContent = comFigura(texto);
    erro.hidden = !texto;
    if (fechado && texto) aviso(comFigura(texto), 'erro');
  }

  async function mudarModo(novo: ModoDeGravar): Promise<void> {
    // Choosing the phone again replaces a session that has ended.
    if (fase.nome !== 'escolhendo' || (novo === modo && (novo !== 'celular' || celular.ativo()))) return;
    modo = novo;
    dizerErro('');
    escolha.pintar(modo);
    await (modo === 'celular' ? celular.abrir() : celular.fechar());
  }

  async function iniciar(): Promise<void> {
    if (fase.nome !== 'escolhendo') return;
    dizerErro('');
    passarA({ nome: 'contando' });
    for (const numero of ['3', '2', '1']) {
      contagem.textContent = numero;
      await new Promise((seguir) => window.setTimeout(seguir, 1000));
      if (fechado) return;
    }
    contagem.textContent = '';
    const resposta = await pedirInicio().catch(() => ({ erro: SEM_MOTOR }));
    if (recusou(resposta)) {
      passarA({ nome: 'escolhendo' });
      if (!fechado) dizerErro(resposta.erro);
      return;
    }
    const gravacao: Gravacao = {
      familia: modo === 'celular' ? 'celular' : 'gravacao-video',
      id: resposta.id,
    };
    // Nobody would see this recording run, and nobody could stop it.
    if (fechado) return cancelar(gravacao);
    ({ abertura } = APP);
    celular.largar();
    relatado = '';
    gravando.pintar(0, 0);
    passarA({ nome: 'gravando', gravacao });
    parar.focus();
  }

  /** Also before that film has begun. */
  function filmeDoTake(): Projeto {
    return comecarFilme && !porComecar() ? projetoEmBranco() : APP.projeto;
  }

  function pedirInicio() {
    if (modo === 'celular') return pedir('POST /api/celular/gravar', { id: celular.sessao()?.id ?? '' });
    const filme = filmeDoTake();
    const destino = { nome: filme.nome || 'gravacao', de: posicaoNoFim(filme) };
    return pedir('POST /api/gravacao-video/iniciar', { ...escolha.pedido(), ...destino });
  }

  async function acompanhar(): Promise<void> {
    const lida = fase;
    if (lida.nome !== 'gravando' || lida.gravacao.acabou) return;
    const { familia, id } = lida.gravacao;
    const agora = await pedir(`GET /api/${familia}/estado`, { id }).catch(() => null);
    if (!agora || fase !== lida) return;
    if (recusou(agora) || !('tempoS' in agora)) {
      // Its engine was started again, or has ended it. The stop still gets what was recorded.
      lida.gravacao.acabou = true;
      relatar(PAROU_SOZINHA);
      return;
    }
    gravando.pintar(agora.tempoS, 'bytes' in agora ? agora.bytes : agora.tamanho);
    const parou = agora.estado === 'falhou' || ('interrompida' in agora && agora.interrompida);
    relatar(agora.aviso ?? (parou ? PAROU_SOZINHA : ''));
  }

  /** Each thing once: a screen reader would repeat the alert at every tick. */
  function relatar(problema: string): void {
    if (problema === relatado) return;
    relatado = problema;
    dizerErro(problema);
  }

  async function encerrar(): Promise<void> {
    if (fase.nome !== 'gravando') return;
    const { gravacao } = fase;
    passarA({ nome: 'encerrando', gravacao });
    if (comecarFilme) abertura = comecarFilme() ? APP.abertura : null;
    const { familia, id } = gravacao;
    // A phone's recording may take minutes to arrive, in which the page may be loaded anew.
    const contado = lembrarEspera('take', { id, familia, arquivo: '' });
    const take = await pedir(`POST /api/${familia}/parar`, { id }).catch(() => null);
    contado();
    await semArrasto();
    if (!take) {
      passarA({ nome: 'gravando', gravacao });
      dizerErro(SEM_MOTOR);
    } else if (recusou(take) || take.estado !== 'pronto') {
      passarA({ nome: 'escolhendo' });
      dizerErro((recusou(take) ? take.erro : take.aviso) || chave('a gravação não produziu vídeo'));
    } else if (APP.abertura !== abertura) {
      passarA({ nome: 'escolhendo' });
      avisarDeOutroProjeto(take.arquivo);
    } else receber(take);
  }

  function receber(take: TakeDeVideoPronto): void {
    colocarTake(take);
    passarA({ nome: 'feito' });
    feito.pintar(take);
    if (fechado) aviso(Tf('Gravação de {t} guardada na timeline', { t: formatarTempo(take.duracao) }));
    else feito.raiz.querySelector<HTMLElement>('button:enabled')?.focus();
    dizerErro((take.interrompida && take.aviso) || '');
  }

  async function apagar(): Promise<void> {
    if (
      fase.nome !== 'gravando' ||
      !confirmarNoLugar(descartar, T('Apagar esta gravação?'), TEMPO_DO_DESCARTE)
    )
      return;
    const { gravacao } = fase;
    // Out of `gravando` first, or the close would keep the take.
    passarA({ nome: 'feito' });
    fecharDialogo();
    await cancelar(gravacao);
    aviso(T('gravação descartada'));
  }

  function aoFechar(): void {
    fechado = true;
    window.clearInterval(relogio);
    window.removeEventListener('pagehide', aoSairDaPagina);
    void encerrar();
    void celular.fechar();
  }

  /** The engine outlives a page that is closed or reloaded. The take's file stays among the recordings. */
  function aoSairDaPagina(): void {
    const sessao = celular.sessao();
    if (fase.nome === 'gravando') {
      const { familia, id } = fase.gravacao;
      pedirAoSair(`POST /api/${familia}/parar`, { id });
      lembrarEspera('take', { id, familia, arquivo: '' });
    } else if (sessao) pedirAoSair('POST /api/celular/cancelar', { id: sessao.id });
  }
}

/** A failure means that the engine is gone, and its recorders with it. */
async function cancelar({ familia, id }: Gravacao): Promise<void> {
  await seResponder(pedir(`POST /api/${familia}/cancelar`, { id }));
}
