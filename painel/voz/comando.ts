// What happens with the words that were heard: they are carried out, asked about, or answer the open question.

import { type Recusada, vigiarRecusa } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import type { IdDeFuncao } from '../app/funcoes/palavras.ts';
import { fecharRajadas } from '../app/rajadas.ts';
import { idiomaAtual, T } from '../i18n.ts';
import { VOZ } from './estado.ts';
import { type Acao, type Chamada, decidir, ehResposta, funcoesFaladas } from './interprete.ts';
import { esconder, mostrar } from './pilula.ts';
import { executarAcao, QB_EXECUTAR, QB_FUNCOES } from './ponte.ts';

/** `guiado` is the recogniser's second reading, made with the commands as its prompt. */
export function executarTexto(texto: string, guiado = ''): void {
  const perguntou = VOZ.pendente !== null;
  const intencao = decidir([texto, guiado], idiomaAtual(), funcoesFaladas(QB_FUNCOES(), T), perguntou);
  const frase = intencao.texto || texto;
  VOZ.ultimo = intencao;

  const acao = perguntou && intencao.tipo === 'acao' ? intencao : null;
  if (acao?.acao === 'escolha' || acao?.acao === 'sim') {
    escolher(acao.acao === 'escolha' ? acao.valor - 1 : 0, frase);
    return;
  }
  VOZ.pendente = null;
  if (acao?.acao === 'nao' || acao?.acao === 'cancelar')
    mostrar({ estado: 'feito', titulo: T('Cancelado'), frase, dura: 2500 });
  else if (intencao.tipo === 'nada') oferecerBusca(frase);
  else if (intencao.tipo === 'opcoes') perguntar(intencao.opcoes, frase);
  else if (ehResposta(intencao))
    mostrar({ estado: 'erro', titulo: T('Não há nada esperando resposta agora.'), frase, dura: 3500 });
  else tentar(intencao, frase);
}

/** Answers the open question with the option at this index, and closes it. */
export function escolher(indice: number, frase = ''): void {
  const id = VOZ.pendente?.[indice];
  VOZ.pendente = null;
  if (id) fazer({ tipo: 'funcao', id }, frase);
  else mostrar({ estado: 'erro', titulo: T('Essa opção não existe.'), frase, dura: 3000 });
}

function oferecerBusca(frase: string): void {
  const titulo = T('Não entendi. Tente com outras palavras ou abra a busca de funções (⌘K).');
  mostrar({ estado: 'erro', titulo, frase, acao: oferta('paleta'), dura: 7000 });
}

function perguntar(ids: readonly IdDeFuncao[], frase: string): void {
  VOZ.pendente = ids;
  const opcoes = ids.map((id, i) => ({
    rotulo: `${i + 1} ${nomeDe(id)}`,
    aoClicar: () => escolher(i, frase),
  }));
  mostrar({
    estado: 'duvida',
    titulo: T('Qual destas? Diga o número ou clique.'),
    frase,
    opcoes,
    dura: 15_000,
  });
}

function tentar(pedido: Acao | Chamada, frase: string): void {
  try {
    fazer(pedido, frase);
  } catch (erro) {
    console.error(erro);
    mostrarFalha(frase);
  }
}

function fazer(pedido: Acao | Chamada, frase: string): void {
  // An open burst would become a step during the command, and be taken for the command's own.
  fecharRajadas();
  if (pedido.tipo === 'funcao') {
    chamar(pedido, frase);
    return;
  }
  const antes = ultimoPasso();
  const titulo = executarAcao(pedido);
  if (titulo === false) esconder();
  else mostrarFeito(titulo, frase, ultimoPasso() > antes);
}

/** The pill counts only the runs that the row didn't refuse. */
function chamar({ id, repetir = 1 }: Chamada, frase: string): void {
  const antes = ultimoPasso();
  const recusada = vigiarRecusa();
  let feitas = 0;
  let andamento: unknown;
  for (; feitas < repetir; feitas++) {
    andamento = QB_EXECUTAR(id);
    if (recusada()) break;
  }
  if (feitas === 0) {
    desmentir(recusada(), frase);
    return;
  }
  const mudou = ultimoPasso() > antes && id !== 'desfazer' && id !== 'refazer';
  mostrarFeito(feitas > 1 ? `${nomeDe(id)} ×${feitas}` : nomeDe(id), frase, mudou);

  // A row that waits for the engine may still refuse. By then the pill may be a later command's.
  const { sumir } = VOZ;
  if (andamento instanceof Promise)
    void andamento.finally(() => VOZ.sumir === sumir && desmentir(recusada(), frase));
}

/** By its number and not by the length of the stack, which stops growing when it is full. */
function ultimoPasso(): number {
  return APP.desfazer.at(-1)?.numero ?? 0;
}

function mostrarFeito(titulo: string, frase: string, mudou: boolean): void {
  const acao = mudou ? oferta('desfazer') : null;
  mostrar({ estado: 'feito', titulo, frase, acao, dura: mudou ? 6000 : 3000 });
}

function desmentir(recusada: Recusada | null, frase: string): void {
  if (recusada?.explicada) esconder();
  else if (recusada) mostrarFalha(frase);
}

function mostrarFalha(frase: string): void {
  mostrar({ estado: 'erro', titulo: T('Não consegui fazer isso agora.'), frase, dura: 5000 });
}

/** A button of the pill that runs this row. */
function oferta(id: IdDeFuncao) {
  const aoClicar = (): void => {
    esconder();
    QB_EXECUTAR(id);
  };
  return { rotulo: nomeDe(id), aoClicar };
}

function nomeDe(id: IdDeFuncao): string {
  return T(QB_FUNCOES().find((funcao) => funcao.id === id)?.nome ?? id);
}
