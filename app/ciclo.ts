// The life of the desktop app, from the lock that makes it the only copy to the engine's end.

import { mensagemDe } from '../comum/erros.ts';
import { anotarErro, type Casca } from './estado.ts';
import type { Hospedeiro } from './hospedeiro.ts';
import { abrirProjeto, criarJanela } from './janela.ts';
import { montarMenu } from './menu.ts';
import { DOMINIOS_APROVADOS } from './navegacao.ts';
import { enderecoDoMotor, pedidoDe } from './pedido.ts';
import { subirServidor } from './servidor.ts';

export function iniciar(hospedeiro: Hospedeiro, dominios = DOMINIOS_APROVADOS): void {
  // Asking to quit doesn't stop this copy at once, so nothing may stand before the lock.
  if (!hospedeiro.pedirTrava()) {
    hospedeiro.sair();
    return;
  }
  const casca: Casca = {
    hospedeiro,
    dominios,
    servidor: null,
    endereco: null,
    janela: null,
    saindo: false,
    pedidoPendente: pedidoDe(hospedeiro.argv, hospedeiro.pasta),
  };
  hospedeiro.ouvir({
    pronto: () => partir(casca),
    segundaCopia(argv, pasta) {
      if (casca.janela?.minimizada()) casca.janela.restaurar();
      casca.janela?.focar();
      abrirProjeto(casca, pedidoDe(argv, pasta));
    },
    abrirArquivo: (caminho) => abrirProjeto(casca, caminho),
    ativado() {
      if (casca.janela || !casca.endereco) return;
      if (casca.servidor?.noAr()) criarJanela(casca, casca.endereco);
      else avisarQueOMotorCaiu(casca);
    },
    auxiliarCaiu: (tipo, motivo) => anotarErro(casca, 'processo auxiliar caiu:', tipo, motivo),
    semJanelas() {
      if (hospedeiro.sistema !== 'darwin') hospedeiro.sair();
    },
    // The engine stays: the window may yet be told "Cancelar".
    antesDeSair() {
      casca.saindo = true;
    },
    vaiSair: async () => casca.servidor?.parar(),
  });
}

async function partir(casca: Casca): Promise<void> {
  const { hospedeiro } = casca;
  montarMenu(casca);
  if (hospedeiro.sistema === 'darwin' && !hospedeiro.empacotado) porIconeNoDock(hospedeiro);
  if (!(await ambienteAceito(casca))) return hospedeiro.sair();
  if (casca.saindo) return;
  try {
    casca.servidor = subirServidor(hospedeiro, () => avisarQueOMotorCaiu(casca));
    const porta = await casca.servidor.porta;
    hospedeiro.escrever('stdout', `QUOBRIN · motor na porta ${porta}\n`);
    casca.endereco = enderecoDoMotor(porta);
    criarJanela(casca, casca.endereco);
  } catch (erro) {
    // A quit during the start ends the engine, which is no failure.
    if (casca.saindo) return;
    hospedeiro.mostrarErro('O motor do QUOBRIN não subiu', mensagemDe(erro));
    hospedeiro.sair();
  }
}

/** An installed app brings its icon. Without this one the Dock shows the host's. */
function porIconeNoDock(hospedeiro: Hospedeiro): void {
  hospedeiro
    .consultar('recurso', ['marca', 'quobrin-1024.png'])
    .then((arquivo) => hospedeiro.porIconeNoDock(arquivo))
    .catch(() => {});
}

async function ambienteAceito(casca: Casca): Promise<boolean> {
  // A check that can't be run has found nothing missing; a broken engine is told of at its start.
  const ambiente = await casca.hospedeiro.consultar('ambiente', null).catch((erro: unknown) => {
    anotarErro(casca, 'não consegui conferir o ambiente:', mensagemDe(erro));
  });
  if (!ambiente || ambiente.ok) return true;
  const escolha = await casca.hospedeiro.mostrarCaixa({
    tipo: 'error',
    titulo: 'Falta algo para o QUOBRIN funcionar',
    mensagem: 'Falta algo essencial',
    detalhe: ambiente.texto,
    botoes: ['Sair', 'Abrir mesmo assim'],
  });
  return escolha === 1;
}

function avisarQueOMotorCaiu({ hospedeiro, janela }: Casca): void {
  void hospedeiro.mostrarCaixa(
    {
      tipo: 'error',
      mensagem: 'O motor do QUOBRIN parou.',
      detalhe: 'Sua edição está guardada no rascunho. Saia do QUOBRIN e abra-o de novo para recuperá-la.',
      botoes: ['OK'],
    },
    janela,
  );
}
