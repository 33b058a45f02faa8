// The recorder inside the voice-clone dialog: a text to read aloud, a record button, a level and a time.

import type { NivelDeEntrada, TakeDeAudio } from '../../comum/api.ts';
import { escrito } from '../../comum/registro.ts';
import { APP } from '../app/estado.ts';
import { pedir, pedirAoSair, recusou, seResponder } from '../app/motor.ts';
import { recPct } from '../gravacao.ts';
import { T } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { mmssCurto } from '../kit/formatar.ts';
import { linhaDeEstado } from '../kit/formulario.ts';
import { FRASE_LEITURA, GRAVAR_MAX, julgarAmostra, microfonePadrao } from './amostra.ts';

export type Gravador = {
  bloco: HTMLElement;
  /** For when the dialog goes away: deletes the running take, and lets no other start. */
  cancelar: () => void;
};

/** The engine runs one take at a time under each track name; no track of a project has this one. */
const CAPTURA = { trilha: 'clone-de-voz', canais: 1, taxa: 48_000, bits: 24 };
const INTERVALO_DA_VIGIA = 200;
/** dBFS. */
const SILENCIO = -90;
const PICO_ALTO = -3;

/** `oferecer` gets each take that is good enough to be cloned. */
export function criarGravador(oferecer: (take: TakeDeAudio) => void): Gravador {
  const { bloco, botao, situacao, pintarBotao, pintarTempo, pintarNivel } = montar();
  let gravacao: { id: string; inicio: number; vigia: number } | null = null;
  /** A start or a stop awaits its answer, and the button does nothing meanwhile. */
  let aguardando = false;
  let lendo = false;
  let fechado = false;

  async function alternar(): Promise<void> {
    if (aguardando) return;
    aguardando = true;
    await (gravacao ? parar() : iniciar()).finally(() => {
      aguardando = false;
    });
  }

  async function iniciar(): Promise<void> {
    situacao.dizer('');
    const entrada = await entradaDaAmostra();
    if (fechado) return;
    const resposta = entrada ? await pedir('POST /api/gravacao/iniciar', { ...CAPTURA, entrada }) : null;
    if (!resposta || recusou(resposta))
      return situacao.dizer(resposta?.erro ?? T('não consegui abrir o microfone'), true);
    gravacao = { id: resposta.id, inicio: Date.now(), vigia: window.setInterval(vigiar, INTERVALO_DA_VIGIA) };
    window.addEventListener('pagehide', descartar);
    pintarBotao(true);
    pintarTempo(0);
    // The dialog went away while the input was opening: no microphone may stay open unseen.
    if (fechado) descartar();
  }

  async function vigiar(): Promise<void> {
    if (!gravacao) return;
    const segundos = (Date.now() - gravacao.inicio) / 1000;
    pintarTempo(Math.min(segundos, GRAVAR_MAX));
    if (segundos >= GRAVAR_MAX) await alternar();
    else if (!lendo) await lerGravacao(gravacao.id);
  }

  /** A reading that gets no answer is made up by the next. */
  async function lerGravacao(id: string): Promise<void> {
    lendo = true;
    const leitura = await pedir('GET /api/gravacao/estado', { id }).catch(() => null);
    lendo = false;
    if (!leitura || gravacao?.id !== id) return;
    if (recusou(leitura)) {
      largar();
      situacao.dizer(leitura.erro, true);
    } else if (leitura.estado === 'falhou') {
      descartar();
      situacao.dizer(leitura.aviso || T('a gravação falhou'), true);
    } else if (leitura.estado === 'pronto') await alternar();
    else pintarNivel(leitura.nivel);
  }

  async function parar(): Promise<void> {
    const id = largar();
    if (!id) return;
    const take = await pedir('POST /api/gravacao/parar', { id });
    if (recusou(take)) return situacao.dizer(take.erro, true);
    if (take.estado !== 'pronto') {
      const semAudio = T('a gravação não produziu áudio — confira a entrada nas Configurações ▸ Gravação');
      return situacao.dizer(take.aviso || semAudio, true);
    }
    const { serve, texto, erro } = julgarAmostra(take);
    situacao.dizer(texto, erro);
    if (serve) oferecer(take);
  }

  /** Also serves a page that is closed or reloaded: the engine outlives it, and would record on. */
  function descartar(): void {
    const id = largar();
    if (id) pedirAoSair('POST /api/gravacao/cancelar', { id });
  }

  /** Returns to idle, and gives the id of the take that was running. */
  function largar(): string | undefined {
    const id = gravacao?.id;
    window.clearInterval(gravacao?.vigia);
    window.removeEventListener('pagehide', descartar);
    gravacao = null;
    pintarBotao(false);
    pintarNivel();
    return id;
  }

  botao.addEventListener('click', alternar);
  return {
    bloco,
    cancelar() {
      fechado = true;
      descartar();
    },
  };
}

function montar() {
  const botao = el('button', { id: 'clo-gravar', class: 'botao' });
  const nivel = el('i');
  const tempo = el('span', { id: 'clo-tempo' });
  const situacao = linhaDeEstado('dlg-estado');
  const medidor = el('div', { id: 'clo-nivel', class: 'progresso', 'aria-hidden': true }, nivel);
  const bloco = el(
    'div',
    { class: 'clo-gravador' },
    el('blockquote', {}, T(FRASE_LEITURA)),
    el('div', { class: 'clo-controles' }, botao, medidor, tempo),
    situacao,
  );
  const pintarBotao = (gravando: boolean): void => {
    botao.ariaPressed = String(gravando);
    botao.textContent = gravando ? T('Parar') : T('Gravar lendo o texto');
  };
  const pintarTempo = (segundos: number): void => {
    tempo.textContent = `${mmssCurto(segundos)} / ${mmssCurto(GRAVAR_MAX)}`;
  };
  const pintarNivel = ({ picoE = SILENCIO, picoD = SILENCIO }: Partial<NivelDeEntrada> = {}): void => {
    const pico = Math.max(picoE, picoD);
    nivel.style.width = `${recPct(pico)}%`;
    nivel.classList.toggle('alto', pico > PICO_ALTO);
  };
  pintarBotao(false);
  pintarTempo(0);
  return { bloco, botao, situacao, pintarBotao, pintarTempo, pintarNivel };
}

/** Empty when there is none. */
async function entradaDaAmostra(): Promise<string> {
  return (
    escrito(APP.config.recEntrada) ||
    microfonePadrao((await seResponder(pedir('GET /api/audio/entradas')))?.entradas ?? [])
  );
}
