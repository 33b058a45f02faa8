// The dialog in which a topic or a ready text becomes projects. The engine builds them for minutes: closing the
// dialog doesn't stop it, and the result still comes.

import type { PedidoDeTema } from '../../comum/api.ts';
import { aviso } from '../app/aviso.ts';
import { abrirDialogo, aVista, fecharDialogo, vezDeAbrir } from '../app/dialogo.ts';
import { lembrarEspera } from '../app/esperas.ts';
import { pedir, recusou } from '../app/motor.ts';
import { criarAndamento } from '../cortes/andamento.ts';
import { T } from '../i18n.ts';
import { temChaveDoBanco } from './chave.ts';
import { MONTANDO, seguir } from './espera.ts';
import { criarFormulario, esquecerDigitado } from './formulario.ts';
import { mostrarPronto } from './pronto.ts';

/** The engine doesn't tell how far it is: the bar gains one percent in this time, and stops at the second figure. */
const MS_POR_CENTO = 3000;
const TETO_DA_BARRA = 90;

export async function dialogoTema(): Promise<void> {
  const podeAbrir = vezDeAbrir();
  const temChave = await temChaveDoBanco();
  if (!podeAbrir()) return;
  const { corpo, texto, lerPedido } = criarFormulario(temChave);
  const andamento = criarAndamento();
  corpo.append(andamento.area);

  const montar = async (_: HTMLElement, botao: HTMLButtonElement): Promise<void> => {
    const pedido = lerPedido();
    if (typeof pedido === 'string') return aviso(pedido);
    botao.disabled = true;
    const falha = await acompanhar(pedido);
    botao.disabled = false;
    andamento.parar();
    if (falha) aviso(falha, 'erro');
  };

  /** Gives what to say of a failure; nothing when the page has said it already, or when all went well. */
  async function acompanhar(pedido: PedidoDeTema): Promise<string> {
    const inicio = Date.now();
    const andar = (): void =>
      andamento.mostrar(T(MONTANDO), Math.min(TETO_DA_BARRA, (Date.now() - inicio) / MS_POR_CENTO));
    const resposta = await pedir('POST /api/tema-video', pedido).catch(() => null);
    if (!resposta) return '';
    if (recusou(resposta) || !('id' in resposta)) return resposta.erro || T('não consegui começar');
    const { id } = resposta;
    const contado = lembrarEspera('tema', { id });
    andar();
    const video = await seguir(id, andar);
    if (typeof video === 'string') {
      contado();
      return video;
    }
    esquecerDigitado(pedido);
    const esperando = aVista(corpo);
    if (esperando) fecharDialogo();
    void mostrarPronto(video, esperando).then(contado);
    return '';
  }

  abrirDialogo(T('Do tema ao vídeo'), corpo, [{ rotulo: T('Montar o vídeo'), acento: true, acao: montar }]);
  texto.focus();
}
