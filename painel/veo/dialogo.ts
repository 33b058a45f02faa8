// The dialog that generates a clip. It tells the price before anything is paid, and makes one request at a time:
// a second click must never become a second charge.

import type { EstadoDoVeo, ModeloVeo, PedidoDeVideo } from '../../comum/api.ts';
import { passaDoTeto } from '../../comum/veo.ts';
import { aviso, estado, estadoPassageiro } from '../app/aviso.ts';
import { abrirDialogo, aoSairDoDialogo, aVista, fecharDialogo, vezDeAbrir } from '../app/dialogo.ts';
import { lembrarEspera } from '../app/esperas.ts';
import { APP } from '../app/estado.ts';
import { acaoDe } from '../app/funcoes.ts';
import { pedir, recusou } from '../app/motor.ts';
import { T, Tf } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { linha, linhaDeEstado } from '../kit/formulario.ts';
import { entregar } from './entrega.ts';
import { CONTINUA, type Fim, seguir } from './espera.ts';
import { dinheiro, lerEstado } from './estado.ts';

/**
 * Asks the engine for the service's state, then opens either the form or a note that leads to the
 * settings. In the form each change recomputes the price; the button sends one request, follows it
 * to its end and hands the finished clip over to the timeline. Closing the dialog doesn't stop
 * that work, so what comes after each wait must not count on the dialog still being there.
 */
export async function dialogo(): Promise<void> {
  const podeAbrir = vezDeAbrir();
  const calar = estadoPassageiro(T('conferindo a conexão…'));
  const lido = await lerEstado(true);
  calar();
  if (!podeAbrir()) return;
  if (lido.temChave && !lido.erro && lido.modelos?.length) abrir(lido, lido.modelos);
  else mandarAosAjustes(lido.erro);
}

/**
 * The engine's own error comes before the advice about the key, which would mislead somebody whose
 * key is already in place.
 */
function mandarAosAjustes(erro?: string): void {
  const motivo =
    erro || T('Para gerar vídeo com o Veo, cole sua chave Gemini em Configurações ▸ Modelos de IA.');
  const abrirAjustes = (): void => {
    fecharDialogo();
    acaoDe('modelos_ia')?.();
  };
  abrirDialogo(T('Gerar vídeo com IA'), el('p', {}, motivo), [
    { rotulo: T('Abrir Modelos de IA'), acento: true, acao: abrirAjustes },
  ]);
}

/**
 * `gastoHoje` and `gerando` live as long as the dialog and are shared by the painting, the request
 * and the leaving. `gastoHoje` can change because a failure reads it again.
 */
function abrir(lido: Partial<EstadoDoVeo>, modelos: readonly ModeloVeo[]): void {
  const { campos, lerPedido } = formulario(lido, modelos);
  const custo = el('p', { id: 'gen-custo', role: 'status' });
  const quadro = criarQuadro();
  const corpo = el(
    'div',
    { class: 'gerar-video', onchange: pintar },
    quadro.palco,
    el('div', { class: 'gen-campos' }, ...campos, custo),
  );
  let { gastoHoje } = lido;
  let gerando = false;

  function pintar(): void {
    const { modelo, segundos, proporcao } = lerPedido();
    quadro.formatar(proporcao, `${proporcao} · ${segundos} s`);
    const porSegundo = modelos.find(({ id }) => id === modelo)?.porSegundo;
    // At 0.10 a second, 8 seconds make 0.80. Without a price the cost stays null: it is written as
    // a dash and not measured against the ceiling.
    const usd = porSegundo ? porSegundo * segundos : null;
    custo.replaceChildren(...fraseDoCusto(usd, gastoHoje, lido.teto));
  }

  async function gerar(_caixa: HTMLElement, botao: HTMLButtonElement): Promise<void> {
    const pedido = lerPedido();
    if (pedido.prompt.trim().length < 3) return aviso(T('descreva o vídeo em pelo menos uma frase'));
    // Taken before the wait, during which another project may be opened. Delivery compares
    // `abertura` with the one of that moment.
    const { abertura, arquivoProjeto: projeto } = APP;
    // Set before the first wait, so that a second click finds the button disabled. A description
    // that is too short has returned by now and leaves it enabled.
    botao.disabled = gerando = true;
    const { contado, ...desfecho } = await pedirESeguir(pedido, projeto, quadro.mostrar);
    // Must come before the dialog is closed below, or leaving it would announce that the video is
    // still being generated.
    gerando = false;
    if (desfecho.fim === 'pronto') {
      // Another dialog may have taken this one's place, and hold a recording.
      if (aVista(corpo)) fecharDialogo();
      await entregar(desfecho.tarefa, () => APP.abertura === abertura);
      // Only after the delivery, which may itself wait for a drag to end or for another dialog.
      return contado?.();
    }
    aviso(desfecho.motivo, 'erro');
    contado?.();
    quadro.esconder();
    // What failed may have been billed all the same.
    ({ gastoHoje } = await lerEstado());
    pintar();
    // Enabled again once the cost line shows the new spending, so the next request is made with
    // that in view.
    botao.disabled = false;
  }

  pintar();
  abrirDialogo(T('Gerar vídeo com IA'), corpo, [
    { rotulo: T('Gerar'), acento: true, acao: gerar },
  ]).classList.add('largo');
  // Leaving is allowed at any time; the message tells that the request goes on without the dialog.
  aoSairDoDialogo(() => {
    if (gerando) estado(T(CONTINUA));
  });
}

/** Call `contado` once the person knows how it ended. */
async function pedirESeguir(
  pedido: PedidoDeVideo,
  projeto: string,
  mostrar: (fase: string, porcento: number) => void,
): Promise<Fim & { contado?: () => void }> {
  // A request that throws becomes null and ends like a refusal: as a failure without `contado`,
  // since there is no task to remember.
  const resposta = await pedir('POST /api/veo/gerar', pedido).catch(() => null);
  if (!resposta || recusou(resposta))
    return { fim: 'falhou', motivo: resposta?.erro || T('não consegui pedir o vídeo') };
  const { id } = resposta;
  // Remembered as soon as the id is known and before following it, so that a reloaded page can
  // take up the wait.
  const contado = lembrarEspera('veo', { id, projeto });
  return { ...(await seguir(id, mostrar)), contado };
}

function fraseDoCusto(
  usd: number | null,
  gastoHoje: number | null | undefined,
  teto: number | undefined,
): (string | HTMLElement)[] {
  const hoje = Tf('hoje: {g} de {t}', { g: dinheiro(gastoHoje), t: dinheiro(teto) });
  // A spending or ceiling that isn't known counts as 0 here, though the sentence shows it as a
  // dash.
  const passa = usd !== null && passaDoTeto(usd, gastoHoje ?? 0, teto ?? 0);
  const atributos = passa ? { class: 'passa' } : {};
  const frase = [`${T('Custa')} `, el('b', atributos, dinheiro(usd)), ` · ${hoje}`];
  return passa ? [...frase, ' · ', el('span', atributos, T('passa do teto'))] : frase;
}

function formulario({ padrao, duracoes = [] }: Partial<EstadoDoVeo>, modelos: readonly ModeloVeo[]) {
  const texto = el('textarea', { id: 'gen-texto', class: 'entrada', rows: 4 });
  texto.placeholder = T(
    'ex.: close de uma xícara de café fumegando numa mesa de madeira, luz da manhã, câmera girando devagar',
  );
  const escolha = (id: string, opcoes: HTMLOptionElement[]): HTMLSelectElement =>
    el('select', { id, class: 'escolha' }, ...opcoes);
  const modelo = escolha(
    'gen-modelo',
    modelos.map(({ id, nome }) => el('option', { value: id, selected: id === padrao }, nome)),
  );
  const duracao = escolha(
    'gen-duracao',
    duracoes.map((segundos) => el('option', { value: segundos }, `${segundos} s`)),
  );
  const formato = escolha(
    'gen-formato',
    ['9:16', '16:9'].map((um) => el('option', { selected: um === APP.projeto.formato }, um)),
  );
  return {
    campos: [
      el('label', { class: 'rot', for: texto.id }, T('O que deve acontecer no vídeo?')),
      texto,
      linha(T('Modelo'), modelo),
      linha(T('Duração'), duracao),
      linha(T('Formato'), formato),
    ],
    // Reads the fields at the moment of the call, for the price and the request alike. The
    // duration comes out of the select as text, hence the `Number`.
    lerPedido: () => ({
      prompt: texto.value,
      modelo: modelo.value,
      segundos: Number(duracao.value),
      proporcao: formato.value,
    }),
  };
}

/** Shows the clip's shape, and how far the work has come. */
function criarQuadro() {
  const medidas = el('span', { class: 'mono' });
  const barra = el('i');
  const fase = linhaDeEstado('dlg-estado');
  const andamento = el('div', { hidden: true }, el('div', { class: 'progresso' }, barra), fase);
  const moldura = el('div', { class: 'gen-moldura' }, medidas, andamento);
  return {
    palco: el('div', { class: 'gen-palco' }, moldura),
    formatar(proporcao: string, texto: string): void {
      // "9:16" becomes "9 / 16", the way CSS writes a ratio.
      moldura.style.setProperty('--proporcao', proporcao.replace(':', ' / '));
      medidas.textContent = texto;
    },
    mostrar(texto: string, porcento: number): void {
      andamento.hidden = false;
      barra.style.width = `${porcento}%`;
      fase.dizer(texto);
    },
    esconder(): void {
      andamento.hidden = true;
    },
  };
}
