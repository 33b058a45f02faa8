// "Cara de um vídeo": has the engine measure a reference film, and lists and opens the packages made so far.

import type { ReferenciaListada } from '../../comum/api.ts';
import { abrirDialogo } from '../app/dialogo.ts';
import { pedir, recusou, seResponder } from '../app/motor.ts';
import { iniciarTarefa } from '../app/tarefas.ts';
import { enviarArquivo } from '../biblioteca/importar.ts';
import { comNumero, T } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { escolherArquivos } from '../kit/escolher-arquivos.ts';
import { mmss, nomeDoArquivo } from '../kit/formatar.ts';
import { acoes, botao, literal } from '../kit/formulario.ts';
import { type Andamento, BARRA, criarAndamento } from './andamento.ts';
import { mostrarPacoteReferencia } from './pacote.ts';

/**
 * Runs one dialog whose parts are gathered in this record and handed to the functions below. A
 * picked file is sent to the engine, measured as a task and then opened as a package, while the
 * list of earlier packages is read again. Packages from the list open through the same function,
 * so both paths share one error display and one area for the result.
 */
type Tela = { escolher: HTMLButtonElement; andamento: Andamento; lista: HTMLElement; pacote: HTMLElement };

const VIDEOS = 'video/*,.mp4,.mov,.m4v,.mkv,.webm';

export function dialogoReferencia(): void {
  // The button's callback names `tela` before it is assigned. That works because it runs on a
  // click, when the record is complete.
  const tela: Tela = {
    escolher: botao(T('Escolher o vídeo de referência'), () => escolherVideo(tela), {
      id: 'ref-escolher',
      acento: true,
    }),
    andamento: criarAndamento(),
    lista: el('div', { id: 'ref-lista' }),
    pacote: el('div', { id: 'ref-pacote' }),
  };
  const apresentacao = T(
    'Escolha um vídeo de referência. O Quobrin mede o ritmo, as pausas, a fala, o som e o enquadramento — e diz com franqueza o que não consegue ver. Nada sai do seu computador.',
  );
  const partes = [acoes(tela.escolher), tela.andamento.area, tela.lista, tela.pacote];
  abrirDialogo(
    T('Cara de um vídeo'),
    el('div', {}, el('p', { class: 'dlg-texto' }, apresentacao), ...partes),
  );
  // Not awaited, so the dialog opens at once and the list fills in when the engine answers.
  void listar(tela);
}

function escolherVideo(tela: Tela): void {
  escolherArquivos({ accept: VIDEOS }, ([arquivo]) => {
    if (arquivo) void mostrarMedida(arquivo, tela);
  });
}

async function mostrarMedida(arquivo: File, tela: Tela): Promise<void> {
  // Locked until the measurement ends, so that a second file can't write over the same progress
  // display and package area.
  tela.escolher.disabled = true;
  const id = await medir(arquivo, tela);
  tela.escolher.disabled = false;
  if (id) await Promise.all([listar(tela), abrir(id, tela)]);
}

/** The id of the file's package; null after a failure has been shown. */
async function medir(arquivo: File, { andamento, pacote }: Tela): Promise<string | null> {
  andamento.mostrar(T('Enviando…'), BARRA.passo);
  const recebido = await enviarArquivo(
    arquivo,
    T('não consegui falar com o motor do Quobrin — feche e abra o aplicativo; seu projeto está salvo'),
  );
  // A string is the message of a failed upload; otherwise the result carries the path that the
  // engine is to measure.
  if (typeof recebido === 'string') {
    andamento.parar(recebido);
    return null;
  }
  // Emptied only after the upload has succeeded, so a failed one leaves the earlier package on
  // view.
  pacote.replaceChildren();
  andamento.mostrar(T('Medindo…'), BARRA.comeco);
  // This id names the running task. The package's id, which is returned, comes from the name of
  // the folder in the task's result.
  const id = await iniciarTarefa('/api/referencia', { caminho: recebido.caminho });
  if (!id) andamento.parar();
  const medida = id && (await andamento.seguir(id, T('Medindo…')));
  return medida ? nomeDoArquivo(medida.pasta) : null;
}

async function listar(tela: Tela): Promise<void> {
  // No answer counts as an empty list, and then the heading is left out too.
  const referencias = (await seResponder(pedir('GET /api/referencias')))?.referencias ?? [];
  const botoes = referencias.map((referencia) => botaoDaReferencia(referencia, tela));
  tela.lista.replaceChildren(
    ...(botoes.length ? [el('h3', {}, T('Referências já medidas')), ...botoes] : []),
  );
}

function botaoDaReferencia({ id, nome, duracao, regras }: ReferenciaListada, tela: Tela): HTMLElement {
  return el(
    'button',
    { type: 'button', 'data-id': id, onclick: () => abrir(id, tela) },
    literal(nome, 'b'),
    el('small', {}, `${mmss(duracao)} · ${comNumero(regras, T('regras'))}`),
  );
}

async function abrir(id: string, { andamento, pacote }: Tela): Promise<void> {
  andamento.errar('');
  // A failed request is given the shape of a refusal, so the check below handles both.
  const resposta = await pedir('GET /api/referencia/pacote', { id }).catch(() => ({
    erro: T('não achei esse pacote de referência'),
  }));
  if (recusou(resposta)) return andamento.errar(resposta.erro);
  mostrarPacoteReferencia(pacote, resposta);
  pacote.scrollIntoView({ block: 'start' });
}
