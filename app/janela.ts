// The one window: which project it shows, where it may go, and how it closes.

import { anotarErro, type Casca } from './estado.ts';
import { confirmarFechamento } from './fechar.ts';
import type { Janela } from './hospedeiro.ts';
import { externoPermitido, navegacaoInternaPermitida } from './navegacao.ts';
import { ehArquivo, enderecoDaMesa } from './pedido.ts';

export function criarJanela(casca: Casca, endereco: string): void {
  let fechamento: 'nenhum' | 'perguntando' | 'liberado' = 'nenhum';
  const perguntar = async (): Promise<void> => {
    fechamento = 'perguntando';
    fechamento = (await confirmarFechamento(casca.hospedeiro, janela, endereco)) ? 'liberado' : 'nenhum';
    if (fechamento === 'liberado') fecharDeVez(casca);
    else casca.saindo = false;
  };

  const janela = casca.hospedeiro.criarJanela({
    paginaCaiu: (motivo) => recarregarCaida(casca, motivo),
    novaJanela(destino) {
      if (!abrirFora(casca, destino))
        anotarErro(casca, 'link externo bloqueado (fora da lista aprovada):', destino.slice(0, 120));
    },
    podeNavegar(destino) {
      const interno = navegacaoInternaPermitida(destino, endereco);
      if (!interno) abrirFora(casca, destino);
      return interno;
    },
    podeRedirecionar: (destino) => navegacaoInternaPermitida(destino, endereco),
    podeFechar() {
      // A second click on the close button waits for the same answer.
      if (fechamento === 'nenhum') void perguntar();
      return fechamento === 'liberado';
    },
    fechada() {
      casca.janela = null;
    },
  });
  casca.janela = janela;
  mostrar(casca, janela, endereco, casca.pedidoPendente);
  casca.pedidoPendente = '';
}

export function abrirProjeto(casca: Casca, pedido: string): void {
  if (!pedido) return;
  if (casca.janela && casca.endereco) mostrar(casca, casca.janela, casca.endereco, pedido);
  else casca.pedidoPendente = pedido;
}

function mostrar(casca: Casca, janela: Janela, endereco: string, pedido: string): void {
  if (ehArquivo(pedido)) casca.servidor?.liberar(pedido);
  const alvo = enderecoDaMesa(endereco, pedido);
  // The page opens what a new fragment names. The same one again, with another project opened since, would
  // tell it nothing, or load it anew over the edit. A page that isn't there has nothing to be told.
  if (janela.enderecoAtual() === alvo)
    janela.avaliar("dispatchEvent(new Event('hashchange'))").catch(() => {});
  else janela.carregar(alvo);
}

/** Holding the close for the question has also cancelled the quit that caused it. */
function fecharDeVez({ hospedeiro, janela, saindo }: Casca): void {
  if (saindo) hospedeiro.sair();
  else janela?.fechar();
}

function abrirFora({ hospedeiro, dominios }: Casca, destino: string): boolean {
  const permitido = externoPermitido(destino, dominios);
  // The address as the check has parsed it: the system may read the raw text in another way.
  if (permitido) hospedeiro.abrirNoNavegador(new URL(destino).href);
  return permitido;
}

function recarregarCaida(casca: Casca, motivo: string): void {
  anotarErro(casca, 'a janela caiu:', motivo);
  const { hospedeiro, janela } = casca;
  if (!janela) return;
  void hospedeiro.mostrarCaixa(
    {
      tipo: 'warning',
      mensagem: 'A janela do QUOBRIN precisou recarregar.',
      detalhe: `Motivo: ${motivo || 'desconhecido'}. O motor continua no ar; o último projeto salvo é reaberto.`,
      botoes: ['OK'],
    },
    janela,
  );
  janela.recarregar();
}
