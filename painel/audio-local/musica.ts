// The dialog that makes an instrumental track, lets the person hear it and puts it on the timeline.

import type { MusicaCriada, PedidoDeMusica } from '../../comum/api.ts';
import { mensagemDe } from '../../comum/erros.ts';
import { limitar } from '../../comum/numeros.ts';
import { aviso } from '../app/aviso.ts';
import { abrirDialogo, aoSairDoDialogo, dialogoAberto, fecharDialogo } from '../app/dialogo.ts';
import { APP } from '../app/estado.ts';
import { endereco, pedir, seResponder } from '../app/motor.ts';
import { barra } from '../controles.ts';
import { chave, comFigura, T, Tf } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { mmssCurto } from '../kit/formatar.ts';
import { linha, linhaDeEstado } from '../kit/formulario.ts';
import { SIMPLES } from '../simples.ts';
import { duracaoTotal } from '../timeline.ts';
import { porNaTrilha, registrarSom } from './colocar.ts';
import { estado, gerar, motivoDaFalha } from './servico.ts';

/** The descriptions go to the music model, which reads English. */
// biome-ignore format: one line a row
export const ESTILOS = [
  { id: 'pop', rotulo: chave('Pop leve'), descricao: 'light pop, acoustic guitar, claps, upbeat, bright, positive' },
  { id: 'corporativo', rotulo: chave('Corporativo'), descricao: 'corporate, soft piano, warm pads, inspiring, steady beat' },
  { id: 'lofi', rotulo: chave('Lo-fi'), descricao: 'lo-fi hip hop, mellow keys, vinyl crackle, relaxed, soft drums' },
  { id: 'cinema', rotulo: chave('Cinematográfico'), descricao: 'cinematic, strings, epic drums, building tension, trailer' },
  { id: 'eletronico', rotulo: chave('Eletrônico'), descricao: 'electronic, synth plucks, punchy kick, energetic, modern' },
  { id: 'funk', rotulo: chave('Funk BR'), descricao: 'brazilian funk, tamborzao beat, heavy bass, energetic, party' },
] as const;

/**
 * In seconds. The slider and the clamp of its first value share these bounds, so the two can't
 * disagree.
 */
const DURACAO = { min: 10, max: 180 };
/**
 * Used when the timeline's length rounds to 0, which is so for an empty project and for one under
 * half a second.
 */
const DURACAO_SEM_PROJETO = 30;

/**
 * Builds and opens the dialog, and returns what `abrirDialogo` gave. Its parts talk through this
 * closure: `compor` asks for a track, `oferecer` shows the one that came, and `encerrar` stops the
 * sound and the running task when the dialog goes away. `tarefa` links the first and the last of
 * these.
 */
export function dialogoTrilha(): HTMLElement {
  const { campos, lerPedido } = formulario();
  const indisponivel = el('p', { class: 'dlg-erro', role: 'alert', hidden: true });
  const situacao = linhaDeEstado('dlg-estado');
  const ouvir = el('audio', { id: 'tri-ouvir', controls: true, preload: 'metadata' });
  ouvir.ariaLabel = T('Trilha musical');
  const info = el('p', { id: 'tri-info', class: 'dica' });
  const pronta = el('div', { hidden: true }, ouvir, info);
  const criar = el('button', { id: 'tri-criar', class: 'botao acento', onclick: compor }, T('Criar trilha'));
  // It has no click handler yet, because there is no track to place until `oferecer` gives it one.
  const por = el('button', { id: 'tri-por', class: 'botao acento', hidden: true }, T('Pôr na timeline'));
  const outra = el(
    'button',
    { id: 'tri-outra', class: 'botao', hidden: true, onclick: compor },
    T('Outra versão'),
  );
  // `compor` disables these three together, so a second request can't start, nor an old track be
  // placed, while one is being made.
  const acoes = [criar, por, outra];
  const apresentacao = T(
    'Música instrumental criada neste computador, sem internet e sem direito autoral de terceiros. Leva alguns minutos.',
  );
  const corpo = el(
    'div',
    { class: 'dlg-som' },
    el('p', { class: 'dlg-texto' }, apresentacao),
    indisponivel,
    ...campos,
    situacao,
    pronta,
    el('div', { class: 'dlg-acoes' }, ...acoes),
  );
  /** The id of the running task, until the engine has been asked to cancel it. */
  let tarefa: string | null = null;

  // Serves both the first track and another version, and reads the form anew each time. A failure
  // ends as text in `situacao`, so the promise doesn't reject and the lines after the wait still
  // run. A track that was offered before stays in the player until the new one replaces it.
  async function compor(): Promise<void> {
    for (const acao of acoes) acao.disabled = true;
    situacao.dizer(T('Criando a trilha…'));
    const aoAndar = (segundos: number): void => {
      situacao.dizer(Tf('Criando a trilha… {t}', { t: mmssCurto(segundos) }));
      // The dialog may have been closed before the task's id was known.
      if (!dialogoAberto()) encerrar();
    };
    // The id comes only after the engine has accepted the request. If the dialog is closed before
    // that, `encerrar` finds nothing to cancel, and the next `aoAndar` calls it again with the id
    // in place.
    const aoId = (id: string): void => {
      tarefa = id;
    };
    await gerar('/api/audio-local/trilha', lerPedido(), aoAndar, {
      aoId,
      // Closing leaves the body in the page, so this turns true only when the body has been taken
      // out of it. The wait then rejects with the `cancelado` mark, for which `motivoDaFalha`
      // gives an empty text.
      cancelado: () => !corpo.isConnected,
    })
      .then(oferecer)
      .catch((erro) => situacao.dizer(motivoDaFalha(erro), true));
    for (const acao of acoes) acao.disabled = false;
    // From here on, closing the dialog must not ask the engine to cancel a task that has ended.
    tarefa = null;
  }

  function oferecer(musica: MusicaCriada): void {
    // The player can't open a path of the disk, so the engine serves the file.
    ouvir.src = endereco('/api/video', { f: musica.arquivo });
    info.textContent = fichaDe(musica);
    // Assigned as a property, so each new version replaces the handler of the one before. An added
    // listener would pile up, and one click would place every version made so far.
    por.onclick = () => {
      // A second click during the wait would place the same track twice.
      por.disabled = true;
      void porNaTimeline(musica)
        .catch((erro) => aviso(mensagemDe(erro), 'erro'))
        .finally(() => {
          por.disabled = false;
        });
    };
    // `outra` takes over from here, with the same handler.
    criar.hidden = true;
    for (const parte of [pronta, por, outra]) parte.hidden = false;
    situacao.dizer(T('Pronta. Ouça e ponha na timeline.'));
  }

  // Runs on closing and also from `aoAndar`. Clearing `tarefa` keeps a repeated call from
  // cancelling the same task twice.
  function encerrar(): void {
    // A closed dialog is only hidden, and its player would play on.
    ouvir.pause();
    if (tarefa) void seResponder(pedir('POST /api/cancelar', { id: tarefa }));
    tarefa = null;
  }

  const caixa = abrirDialogo(T('Trilha musical'), corpo);
  aoSairDoDialogo(encerrar);
  // The dialog opens without waiting for this answer, which may come from a cache up to a minute
  // old. `estado` gives a value even when the engine is silent, with `musica` false and a reason
  // to show.
  void estado().then(({ musica, motivo }) => {
    if (musica) return;
    indisponivel.textContent = motivo ? comFigura(motivo) : T('o motor de música não está disponível');
    indisponivel.hidden = false;
    criar.disabled = true;
  });
  return caixa;
}

/**
 * `lerPedido` reads the fields when it is called, not when the form is built, so it sends what
 * they hold at that moment.
 */
function formulario(): { campos: HTMLElement[]; lerPedido: () => PedidoDeMusica } {
  const descricao = el('textarea', { id: 'tri-descricao', class: 'entrada', rows: 2, maxlength: 512 });
  descricao.value = ESTILOS[0].descricao;
  // A timeline of 4.2 s rounds to 4 and is raised to 10, one of 400 s is cut to 180, and one of
  // 0.3 s rounds to 0 and gets 30.
  const inicial = limitar(Math.round(duracaoTotal()) || DURACAO_SEM_PROJETO, DURACAO.min, DURACAO.max);
  const duracao = barra({ rotulo: chave('Duração'), ...DURACAO, valor: inicial, casas: 0, sufixo: ' s' });
  duracao.id = 'tri-duracao';
  // Left empty, it adds no `bpm` key to the request, because spreading an empty string adds
  // nothing.
  const bpm = el('input', { id: 'tri-bpm', class: 'entrada', type: 'number', min: 30, max: 300, step: 1 });
  bpm.placeholder = T('automático');
  return {
    campos: [
      escolhaDeEstilo(descricao),
      linha(T('Descrição'), descricao),
      duracao,
      linha(T('Andamento (BPM)'), bpm),
    ],
    // Without a seed the engine draws one, so that every request makes another track.
    lerPedido: () => ({
      descricao: descricao.value,
      duracao: Math.round(duracao.valor()),
      ...(bpm.value && { bpm: Number(bpm.value) }),
      nome: APP.projeto.nome || 'trilha',
    }),
  };
}

/**
 * The request carries no style id. A style only fills in the description, and choosing one
 * overwrites whatever was typed there.
 */
function escolhaDeEstilo(descricao: HTMLTextAreaElement): HTMLElement {
  const pilulas = ESTILOS.map((estilo, i) => {
    const escolher = (): void => {
      for (const [lugar, pilula] of pilulas.entries()) pilula.ariaChecked = String(lugar === i);
      descricao.value = estilo.descricao;
    };
    // The first style starts checked because `formulario` has already put its description in the
    // field.
    const atributos = { class: 'botao', role: 'radio', 'aria-checked': i === 0, 'data-id': estilo.id };
    return el('button', { ...atributos, onclick: escolher }, T(estilo.rotulo));
  });
  return el(
    'div',
    { id: 'tri-estilo', class: 'opcoes', role: 'radiogroup', 'aria-label': T('Estilo') },
    ...pilulas,
  );
}

/** "30.0 s · 120 BPM · -14 LUFS · seed 42" */
function fichaDe({ duracao, bpm, lufs, seed, aviso: conselho }: MusicaCriada): string {
  // Parts that come out falsy are dropped, so a missing tempo leaves "30.0 s · -14 LUFS · seed
  // 42". The loudness is compared with null because 0 is a level too, and a seed of 0 stays
  // because it sits inside a text.
  const partes = [
    `${duracao.toFixed(1)} s`,
    bpm && `${bpm} BPM`,
    lufs !== null && `${lufs} LUFS`,
    `seed ${seed}`,
    conselho && T(conselho),
  ];
  return partes.filter(Boolean).join(' · ');
}

/** In Simple mode it makes room for whoever speaks, as music that was chosen there does. */
async function porNaTimeline(musica: MusicaCriada): Promise<void> {
  if (APP.modo === 'simples') {
    registrarSom(musica);
    await SIMPLES.passoMusica(musica.arquivo);
    SIMPLES.pintar();
  } else porNaTrilha(musica, chave('Música'), 0, 'composto');
  // Not reached when a step above throws: the dialog then stays open with its track, and the click
  // handler in `oferecer` shows the error.
  fecharDialogo();
  aviso(Tf('trilha de {s} s na timeline · ⌘Z desfaz', { s: musica.duracao.toFixed(1) }));
}
