// Captions as SRT files, out of the project and into it.

import type { RespostaSrtLido } from '../../comum/api.ts';
import {
  type CorrecoesDoArquivo,
  correcoesDoArquivo,
  corrigirCartelas,
  criarTraduzido,
  emSeguida,
  legendasOuTudo,
  lidasCom,
  recuoAteOFilme,
  semCobrirASeguinte,
  servemDeExemplo,
} from '../../comum/cartelas.ts';
import { arredondar } from '../../comum/numeros.ts';
import { fimDoClipe } from '../../comum/projeto.ts';
import { aviso, estado } from '../app/aviso.ts';
import { abrirDialogo, fecharDialogo } from '../app/dialogo.ts';
import { APP } from '../app/estado.ts';
import { mudar } from '../app/historico.ts';
import { pedir, recusou, seResponder } from '../app/motor.ts';
import { recusarTrancada } from '../edicao/comandos.ts';
import { chave, T, Tf } from '../i18n.ts';
import { caminhoColado } from '../kit/caminho-colado.ts';
import { el } from '../kit/el.ts';
import { mmss } from '../kit/formatar.ts';
import { aoDarEnter } from '../kit/formulario.ts';
import { fontesProntas } from '../previa.ts';
import {
  criarLegendas,
  criarPrimeiras,
  emLugarLivre,
  legendasOuvidas,
  porLegendas,
  todasAsCartelas,
  trilhasCom,
} from './cartelas.ts';

/**
 * A project without a name is exported under "legendas". With no cards it stops before the engine
 * is asked. What is sent is whatever `legendasOuTudo` yields from all cards, spread into a plain
 * array, since both the length check and the request need one.
 */
export async function exportarSrt(): Promise<void> {
  const textos = [...legendasOuTudo(todasAsCartelas())];
  if (!textos.length) return aviso(T('nenhuma cartela'));
  const resposta = await pedir('POST /api/srt', { nome: APP.projeto.nome || 'legendas', textos });
  if (recusou(resposta)) return aviso(resposta.erro, 'erro');
  estado(Tf('{n} legendas em {arquivo}', { n: resposta.quantas, arquivo: resposta.arquivo }), 'ok');
  // Not awaited: the export has succeeded and been announced by now, whatever comes of showing the
  // file.
  void seResponder(pedir('GET /api/revelar', { f: resposta.arquivo }));
}

export function dialogoImportarSrt(): void {
  let lendo = false;
  // Enter in the field and the button of the dialog both run this one function, so they share
  // `lendo`. It may name `campo` before its declaration because it runs only once the person acts.
  const acao = async (): Promise<void> => {
    // The second half of a double click would add every card again.
    if (lendo) return;
    lendo = true;
    // `finally` also covers a refused or failed request; otherwise the dialog would ignore every
    // further attempt.
    await importar(campo).finally(() => {
      lendo = false;
    });
  };
  const campo: HTMLInputElement = el('input', {
    id: 'srt-arquivo',
    class: 'entrada',
    type: 'text',
    placeholder: '/Users/…/legendas.srt',
    autocomplete: 'off',
    spellcheck: 'false',
    onkeydown: aoDarEnter(acao),
  });
  const corpo = el(
    'div',
    {},
    el('p', { class: 'dlg-texto' }, T('Cole o caminho do arquivo .srt. Os tempos entram como estão.')),
    el('div', { class: 'campo' }, el('label', { class: 'rot', for: campo.id }, T('Arquivo')), campo),
  );
  abrirDialogo(T('Importar legendas'), corpo, [{ rotulo: T('Importar'), acento: true, acao }]);
}

async function importar(campo: HTMLInputElement): Promise<void> {
  const arquivo = caminhoColado(campo.value);
  if (!arquivo) return aviso(T('cole o caminho'));
  // Taken before the first wait. The request, the fonts and a possible question all leave time for
  // another project to be opened, and `porLidas` compares this value with the current one before
  // it touches anything.
  const { abertura } = APP;
  const resposta = await pedir('GET /api/srt', { arquivo });
  if (recusou(resposta)) return aviso(resposta.erro, 'erro');
  await fontesProntas();
  const fins = APP.projeto.trilhas.flatMap(({ clipes }) => clipes.map(fimDoClipe));
  // The film's end is the latest end of a clip on any track. The 0 is for a project without clips,
  // where `Math.max` of nothing would give minus infinity.
  const recuo = recuoAteOFilme(resposta.textos, Math.max(0, ...fins));
  const lidas = { ...resposta, abertura };
  if (recuo) return perguntarDoComeco(lidas, recuo);
  // The person may have closed this dialog while the file was read. Closing without the check
  // could then take away another one opened since.
  if (campo.isConnected) fecharDialogo();
  porLidas(lidas);
}

/** `abertura` is the project that they were read for. */
type Lidas = Pick<RespostaSrtLido, 'textos'> & { abertura: number };

/** Nobody would find captions that stand an hour behind the film. */
function perguntarDoComeco(lidas: Lidas, recuo: number): void {
  const frase = Tf(
    'As legendas deste arquivo começam em {t}, depois do fim do vídeo. Elas são do começo dele?',
    { t: mmss(lidas.textos[0]!.inicio) },
  );
  // Builds the handler for one answer: 0 seconds keeps the file's times, `recuo` moves every card
  // forward by that much. The dialog goes first, then the cards are placed.
  const responder = (segundos: number) => (): void => {
    fecharDialogo();
    porLidas(lidas, segundos);
  };
  abrirDialogo(T('Importar legendas'), el('p', { class: 'dlg-texto' }, frase), [
    { rotulo: T('Manter os tempos'), acao: responder(0) },
    { rotulo: T('Trazer para o começo'), acento: true, acao: responder(recuo) },
  ]);
}

function porLidas({ textos: noArquivo, abertura }: Lidas, recuo = 0): void {
  if (APP.abertura !== abertura) {
    aviso(T('outro projeto foi aberto — as legendas não entraram'), 'erro');
    return;
  }
  // With a `recuo` of 3600, a card from 3601.5 to 3603 comes to stand from 1.5 to 3. Rounding to
  // three decimals removes the residue of the subtraction.
  const noFilme = (t: number): number => arredondar(t - recuo, 3);
  const textos = noArquivo.map((lida) => ({
    ...lida,
    inicio: noFilme(lida.inicio),
    fim: noFilme(lida.fim),
  }));
  // Looked for with the shifted times and before anything is created: where the file matches cards
  // of the project, those are corrected and no new ones are added.
  const correcoes = correcoesDoArquivo(todasAsCartelas(), textos);
  if (correcoes) {
    corrigir(correcoes);
    return;
  }
  const lidas = semCobrirASeguinte(emSeguida(textos));
  const traduzido = criarTraduzido(todasAsCartelas());
  const linhas = lidas.map((lida) => ({ ...lida, origem: 'srt', _traduz: traduzido(lida) }));
  // Captions already there that can serve as an example decide which function creates the new
  // ones; without them the cards are made as the first of the project.
  const comoAsOutras = servemDeExemplo(legendasOuvidas(), 'bloco');
  const novas = emLugarLivre((comoAsOutras ? criarLegendas : criarPrimeiras)(linhas, 'legenda'));
  // Must be asked before `porLegendas`. Afterwards the new cards would themselves be among
  // `todasAsCartelas` and be compared with themselves.
  const aoMesmoTempo = lidasCom(todasAsCartelas())(novas);
  porLegendas(chave('importar srt'), novas);
  aviso(
    aoMesmoTempo
      ? Tf('{n} legendas importadas — aparecem junto com as que já havia', { n: novas.length })
      : Tf('{n} legendas importadas', { n: novas.length }),
  );
}

/** For a file that was written from this film's cards, and mended since. */
function corrigir(correcoes: CorrecoesDoArquivo): void {
  const { textos, saem, soltas } = correcoes;
  // Both the cards whose text changes and those that go are looked at. One locked track among
  // theirs refuses the whole correction, so it is never applied by halves.
  if (trilhasCom([...textos.keys(), ...saem.keys()]).some(recusarTrancada)) return;
  mudar(chave('importar srt'), () => corrigirCartelas(correcoes, APP.projeto));
  // Counts only the cards with a corrected text; those that are taken out don't appear in the
  // message.
  const n = textos.size;
  aviso(
    soltas.length
      ? Tf('{n} legendas corrigidas pelo arquivo · {m} novas ficaram de fora', { n, m: soltas.length })
      : Tf('{n} legendas corrigidas pelo arquivo', { n }),
  );
}
