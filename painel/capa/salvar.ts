// Saves covers through the engine, each drawn anew at the exact size of its format.

import { type FormatoDeCapa, MAIOR_NOME } from '../../comum/capa.ts';
import { mensagemDe } from '../../comum/erros.ts';
import { ids } from '../../comum/registro.ts';
import { aviso } from '../app/aviso.ts';
import { pedir, recusou, seResponder } from '../app/motor.ts';
import { T, Tf } from '../i18n.ts';
import { partesDoCaminho } from '../kit/formatar.ts';
import type { linhaDeEstado } from '../kit/formulario.ts';
import { desenhar } from './desenhar.ts';
import { type EstadoDaCapa, formatosEmUso, nomeBase, posicionar } from './estado.ts';
import type { Palco } from './palco.ts';

/** One file. What it leaves out is as the studio shows it. */
type Pedido = { nome: string; formato?: FormatoDeCapa; titulo?: string; revelar?: boolean };

const LETRAS = ['A', 'B', 'C'];

export function criarSalvar(
  E: EstadoDaCapa,
  palco: Palco,
  saida: ReturnType<typeof linhaDeEstado>,
  redesenhar: () => void,
) {
  let salvando = false;

  /** Presses during a save are ignored. One that comes before the picture waits for it. */
  function umPorVez(trabalho: () => Promise<void>): () => Promise<void> {
    const salvar = async (): Promise<void> => {
      await palco.comImagem((texto) => saida.dizer(texto));
      // Whoever saves a frame has chosen it: the search that still runs must not put another in its place.
      E.quadroManual = true;
      // A font may have come since the last draw, and the preview must show what is saved.
      redesenhar();
      await trabalho();
    };
    return async () => {
      if (salvando) return;
      salvando = true;
      await salvar().catch((erro: unknown) => {
        saida.dizer(mensagemDe(erro), true);
        aviso(mensagemDe(erro), 'erro');
      });
      salvando = false;
    };
  }

  /** The last file. All are drawn from the cover as it is now: what is edited meanwhile stays, and stays out. */
  async function salvarTodas(
    pedidos: readonly Pedido[],
    aoSalvar?: (quantas: number) => void,
  ): Promise<string> {
    const agora = { ...E };
    let arquivo = '';
    for (const [i, { nome, revelar = false, ...mudancas }] of pedidos.entries()) {
      const capa = { ...agora, ...mudancas, _base: null };
      // As the studio shows that format: on a short, the foot of a video lies under the app's buttons.
      if (capa.formato !== agora.formato) posicionar(capa);
      arquivo = await enviar(capa, nome, revelar);
      aoSalvar?.(i + 1);
    }
    return arquivo;
  }

  return {
    atual: umPorVez(async () => {
      const arquivo = await salvarTodas([{ nome: nomeBase(E), revelar: true }]);
      saida.dizer(Tf('Salvo: {a}', { a: partesDoCaminho(arquivo).slice(-2).join('/') }));
      aviso(T('capa salva — o Finder vai abrir na pasta'));
    }),

    formatos: umPorVez(async () => {
      const pedidos = ids(formatosEmUso()).map((formato) => ({ nome: nomeBase(E), formato }));
      const m = pedidos.length;
      const arquivo = await salvarTodas(pedidos, (n) => saida.dizer(Tf('Salvando… {n} de {m}', { n, m })));
      saida.dizer(Tf('{n} capas salvas em {p}', { n: m, p: pastaDo(arquivo) }));
      aviso(Tf('{n} capas salvas', { n: m }));
      mostrarNaPasta(arquivo);
    }),

    variacoes: umPorVez(async () => {
      // The letter ends the name, and must not be cut off with it.
      const base = nomeBase(E).slice(0, MAIOR_NOME - '-A'.length);
      const pedidos = E.titulos
        .slice(0, LETRAS.length)
        .map(({ texto: titulo }, i) => ({ nome: `${base}-${LETRAS[i]}`, titulo }));
      if (pedidos.length < 2)
        return saida.dizer(T('Para testar variações é preciso pelo menos 2 títulos sugeridos.'));
      const arquivo = await salvarTodas(pedidos);
      saida.dizer(Tf('{n} variações salvas (A/B/C) em {p}', { n: pedidos.length, p: pastaDo(arquivo) }));
      mostrarNaPasta(arquivo);
    }),
  };
}

/** The saved file. Fails with the engine's sentence. */
async function enviar(E: EstadoDaCapa, nome: string, revelar: boolean): Promise<string> {
  const tela = document.createElement('canvas');
  desenhar(tela, E, formatosEmUso()[E.formato]);
  const pedido = {
    // The engine takes what follows the last dot for an extension, and would cut "Aula 1.5-A" to "Aula 1".
    nome: nome.includes('.') ? `${nome}.png` : nome,
    formato: E.formato,
    png: tela.toDataURL('image/png'),
    revelar,
  };
  const resposta = await pedir('POST /api/capa/salvar', pedido).catch(() => {
    throw new Error(T('o motor não respondeu'));
  });
  if (recusou(resposta) || !resposta.arquivo)
    throw new Error((recusou(resposta) && resposta.erro) || T('não consegui salvar a capa'));
  return resposta.arquivo;
}

function pastaDo(arquivo: string): string {
  return partesDoCaminho(arquivo).at(-2) ?? '';
}

function mostrarNaPasta(f: string): void {
  void seResponder(pedir('GET /api/revelar', { f }));
}
