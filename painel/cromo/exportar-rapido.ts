// The quick screen's "Exportar": makes the film that its fields ask for, or goes on with the one that it has made.

import { legendadosEm } from '../../comum/cartelas.ts';
import { escolherFormato } from '../../comum/formatos.ts';
import { escritaComoTitulo } from '../../comum/legendas.ts';
import type { Cartela, PedidoRapido, Projeto } from '../../comum/projeto.ts';
import { ids } from '../../comum/registro.ts';
import { aviso } from '../app/aviso.ts';
import { abrirDialogo, fecharDialogo } from '../app/dialogo.ts';
import { APP } from '../app/estado.ts';
import { mudar } from '../app/historico.ts';
import { foramRegravados } from '../app/versoes.ts';
import { redesenhar } from '../app/vistas.ts';
import { renomear, salvarProjeto } from '../arquivo/salvar.ts';
import { atualizarBotaoExportar } from '../biblioteca/rapido.ts';
import { exportarOuPerguntar } from '../exportar/confirmar.ts';
import { comecarExportacao } from '../exportar/exportar.ts';
import { chave, T } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { type Escolhas, ehOMesmoFilme, lerEscolhas, pedidoDoFilme } from './campos-do-rapido.ts';
import { desistir, fazerFilme, legendar, PASSO, PASSO_DAS_LEGENDAS } from './filme-do-rapido.ts';

/** The step in which the open film takes what the fields say, named after their panel. */
const PASSO_DOS_CAMPOS = chave('Acabamento');

/**
 * Exports the open film when this screen has made it and asks for no other one: it may have been corrected since. A take that was
 * recorded anew asks for another one. Resolved when the export has started, or it is known that it won't.
 */
export async function exportarRapido(): Promise<void> {
  if (!APP.escolhidos.length) return aviso(T('escolha pelo menos um clipe'));
  if (APP.preparandoRapido) return;
  const escolhas = lerEscolhas();
  const { abertura } = APP;
  const feito = pedidoDoFilme();
  const regravados = feito && (await preparar(() => foramRegravados(feito.caminhos)));
  if (APP.abertura !== abertura) return void desistir();
  if (feito && !regravados && mesmoPedido(comOGanchoDe(escolhas.pedido, feito), escolhas.pedido))
    return preparar(() => exportarOAberto(escolhas));
  if (feito && ehOMesmoFilme(escolhas.pedido) && foiCorrigido(feito)) return perguntar(escolhas);
  return preparar(() => fazerEExportar(escolhas));
}

async function preparar<T>(acao: () => Promise<T>): Promise<T> {
  marcarPreparo(true);
  try {
    return await acao();
  } finally {
    marcarPreparo(false);
  }
}

function marcarPreparo(preparando: boolean): void {
  APP.preparandoRapido = preparando;
  atualizarBotaoExportar();
}

function mesmoPedido(um: PedidoRapido, outro: PedidoRapido): boolean {
  return ids(um).every((campo) => JSON.stringify(um[campo]) === JSON.stringify(outro[campo]));
}

/**
 * What the film was made of, with the new hook where its titles can take that. Somebody may have written them anew, and a voice that reads
 * one out would go on saying the old one. A film without corrections is made anew, and the one before stays beside it.
 */
function comOGanchoDe({ gancho }: PedidoRapido, feito: PedidoRapido): PedidoRapido {
  const titulos = titulosCom(feito.gancho);
  const cabe = titulos.length > 0 && !titulos.some(({ _narrada }) => _narrada);
  return gancho && cabe && foiCorrigido(feito) ? { ...feito, gancho } : feito;
}

/** The hook may have been copied to the film's end. */
function titulosCom(gancho: string): Cartela[] {
  const textos = APP.projeto.trilhas.flatMap((trilha) => trilha.textos);
  return textos.filter((cartela) => gancho && escritaComoTitulo(cartela) && cartela.texto === gancho);
}

/** Whether the film holds more than this screen has made of it. Of one that was opened again nobody knows. */
function foiCorrigido({ legenda }: PedidoRapido): boolean {
  const daqui: readonly string[] = [PASSO, PASSO_DOS_CAMPOS, ...(legenda ? [PASSO_DAS_LEGENDAS] : [])];
  const passos = APP.desfazer.map(({ rotulo }) => rotulo);
  return !passos.includes(PASSO) || passos.some((rotulo) => !daqui.includes(rotulo));
}

/** The new film would have none of the corrections. */
function perguntar(escolhas: Escolhas): void {
  const exportarCorrigido = (): Promise<void> => {
    fecharDialogo();
    delete APP.vistoNoRapido;
    redesenhar();
    return preparar(() => exportarOAberto(lerEscolhas()));
  };
  const refazer = (): Promise<void> => {
    fecharDialogo();
    return preparar(() => fazerEExportar(escolhas));
  };
  const texto = T(
    'Este filme foi corrigido depois de feito. Um novo começa dos arquivos, sem as correções; o corrigido fica guardado.',
  );
  abrirDialogo(T('Exportar'), el('p', {}, texto), [
    { rotulo: T('Exportar o corrigido'), acento: true, acao: exportarCorrigido },
    { rotulo: T('Fazer um novo'), acao: refazer },
  ]);
}

/** With all that was done to it elsewhere. A name, a hook, a shape and a size it can take without being made anew. */
async function exportarOAberto({ pedido, nome, formato, resolucao }: Escolhas): Promise<void> {
  const { abertura, projeto } = APP;
  const { _rapido: feito = pedido } = projeto;
  const { gancho } = pedido;
  if (formato !== projeto.formato || resolucao !== projeto.resolucao || gancho !== feito.gancho)
    mudar(PASSO_DOS_CAMPOS, () => {
      if (formato !== projeto.formato) escolherFormato(projeto, formato);
      projeto.resolucao = resolucao;
      for (const titulo of titulosCom(feito.gancho)) titulo.texto = gancho;
      feito.gancho = gancho;
    });
  if (nome && nome !== projeto.nome) {
    renomear(nome);
    // Its file keeps the film under the old name.
    if (APP.arquivoProjeto) await salvarProjeto();
  }
  // Captions that have failed or were undone are made now. Those that were deleted stay away: the film had them before that step.
  // Of a film that was made before it was opened, nobody knows which they are.
  const antes: Projeto[] = APP.desfazer.map(({ estado }) => JSON.parse(estado));
  if (pedido.legenda && antes.some(({ _rapido }) => !_rapido)) {
    const legendados = new Set(antes.flatMap((filme) => [...legendadosEm(filme)]));
    const faltam = pedido.caminhos.filter((caminho) => !legendados.has(caminho));
    await legendar(faltam, pedido.legenda);
  }
  if (APP.abertura !== abertura) desistir();
  else if (!pedidoDoFilme()) aviso(T('render cancelado'));
  else await exportarOuPerguntar();
}

async function fazerEExportar(escolhas: Escolhas): Promise<void> {
  if (await fazerFilme(escolhas)) await comecarExportacao();
}
