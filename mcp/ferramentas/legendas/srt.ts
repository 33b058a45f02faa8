// The tools that write and read SRT files.

import { basename, dirname } from 'node:path';
import type { RespostaSrtLido } from '../../../comum/api.ts';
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
} from '../../../comum/cartelas.ts';
import { ARQUIVO_DE_PROJETO } from '../../../comum/nomes.ts';
import { arredondar } from '../../../comum/numeros.ts';
import { type Cartela, normalizarTexto, porInicio } from '../../../comum/projeto.ts';
import * as legibilidade from '../../../motor/lib/fala/legibilidade.ts';
import * as srt from '../../../motor/lib/fala/srt.ts';
import { existe } from '../../../motor/lib/sistema/existe.ts';
import { gravarAtomico } from '../../../motor/lib/sistema/gravar.ts';
import { abs, exigirDentroDasPastas, garantirPasta } from '../../caminhos.ts';
import {
  caminho,
  ENUMS,
  ferramenta,
  hex,
  num,
  OBRIGATORIO,
  opcao,
  PROJETO,
  refDeTrilha,
} from '../../ferramenta.ts';
import {
  acharTrilha,
  avisos,
  carregar,
  editar,
  exigirCartelasSoltas,
  fimDoVideo,
  porNoQuadro,
  removerCartelas,
  trilhasDeTexto,
} from '../../projeto.ts';

import { correcoesNoFilme, exportadas } from './exportadas.ts';
import { acrescentar, quemPerde } from './trocar.ts';

const POSICAO = { palavra: 'posição' } as const;
/**
 * Shared by the declared argument and the check of the derived path, so both name the same thing.
 */
const DESTINO_DO_SRT = 'o destino do SRT';
/** An answer names no more cues than this. */
const NOMEADOS = 5;

/** The refusal of `exportar_srt` for a project without any card. */
export class SemCartelas extends Error {}

/**
 * Collects the cards with text, sorts them by start and writes them in one go. It then remembers
 * the exported tracks under project and destination, which is how `importarSrt` can later tell a
 * corrected copy from a foreign file. Both must build that key alike.
 */
export const exportarSrt = ferramenta({
  nome: 'exportar_srt',
  descricao:
    'Grava as legendas do projeto num arquivo .srt, que outros players e editores leem; num projeto sem legendas, os ' +
    'títulos. Elas saem em ordem de tempo, com os milissegundos exatos, e as vazias são puladas. Sem arquivo, o .srt fica ao lado do ' +
    'projeto; rodar de novo regrava o mesmo arquivo. O projeto não é alterado.',
  propriedades: {
    projeto: PROJETO,
    arquivo: caminho(
      'onde gravar, terminando em .srt (padrão: o caminho do projeto com .srt no lugar de .qbrn.json)',
      DESTINO_DO_SRT,
    ),
    trilha: refDeTrilha('id, nome ou índice de uma trilha de texto (padrão: todas as de texto)'),
  },
  // Only a path that was given needs the check; the default one gets its ending in `executar`.
  conferir({ arquivo }) {
    if (arquivo !== undefined) caminhoSrt(arquivo);
  },
  async executar(args) {
    const { projeto, arquivo } = await carregar(args.projeto);
    // For a project at filme.qbrn.json this gives filme.srt in the same folder.
    const aoLado = `${arquivo.replace(ARQUIVO_DE_PROJETO, '')}.srt`;
    // The derived path didn't come in through the `arquivo` argument, so it is held to the allowed
    // folders here.
    const destino = args.arquivo ?? (await exigirDentroDasPastas(aoLado, DESTINO_DO_SRT));
    const trilhas = args.trilha === undefined ? trilhasDeTexto(projeto) : [acharTrilha(projeto, args.trilha)];
    // `acharTrilha` may answer a video or audio track when a reference names one.
    if (trilhas.some(({ tipo }) => tipo !== 'texto'))
      throw new Error(`a trilha "${args.trilha}" não é de texto.`);
    const escritas = trilhas.flatMap(({ textos }) => textos).filter(({ texto }) => texto.trim());
    // The cards come track by track, so they need sorting before the cues run in time order.
    const cartelas = legendasOuTudo(escritas).toSorted(porInicio);
    if (cartelas.length === 0)
      throw new SemCartelas(
        'o projeto não tem nenhuma cartela de texto para exportar — use legendar ou adicionar_texto antes.',
      );
    await garantirPasta(dirname(destino));
    await gravarAtomico(destino, srt.gerar(cartelas).texto);
    // Kept only after the write has succeeded, so a failed export is never taken for the state of
    // the file.
    exportadas.set(`${args.projeto}\n${destino}`, { trilhas });
    // The card that starts last need not end last: with 0–10 s and 2–4 s the answer is 10.
    const ate = cartelas.reduce((maior, { fim }) => Math.max(maior, fim), 0);
    return { arquivo: destino, quantas: cartelas.length, ate: arredondar(ate, 3) };
  },
});

/**
 * Takes one of two ways. If the cues match cards that the project already has, those are corrected
 * and none is added; otherwise the cards of an earlier import of the same file name make room for
 * new ones. An export remembered from this session is tried first, as it tells edits from
 * deletions.
 */
export const importarSrt = ferramenta({
  nome: 'importar_srt',
  descricao:
    'Lê um arquivo .srt e cria as cartelas de texto com os tempos como estão (deslocar os adianta ou atrasa). ' +
    'Um bloco malformado é pulado e listado em ignorados; um arquivo sem nenhuma legenda válida é recusado. ' +
    'Importar de novo um arquivo de mesmo nome SUBSTITUI as cartelas que vieram dele, em vez de duplicá-las. ' +
    'Um arquivo que exportar_srt gravou deste projeto, e em que alguém corrigiu textos, corrige as cartelas que já ' +
    'estão aqui e não acrescenta nenhuma: legendas juntadas no arquivo ficam juntas, e as tiradas dele saem, se são ' +
    'menos de um quarto.',
  familia: 'srt',
  propriedades: {
    projeto: PROJETO,
    arquivo: caminho('o arquivo .srt a importar', 'o SRT', OBRIGATORIO),
    deslocar: num('segundos somados a todos os tempos', { padrao: 0 }),
    posicao: opcao(
      'lugar no quadro (padrão: baixo, ou onde não há outras legendas)',
      ENUMS.posicaoTexto,
      POSICAO,
    ),
    tamanho: num('tamanho da cartela; 0.62 é o de legenda', { padrao: 0.62 }),
    cor: hex('cor do texto', { padrao: '#FFFFFF' }),
  },
  // Called for its throw alone; `void` drops the path that it returns.
  conferir: ({ arquivo }) => void caminhoSrt(arquivo),
  async executar({ arquivo, deslocar, posicao, tamanho, cor, ...args }) {
    if (!(await existe(arquivo))) throw new Error(`o arquivo não existe: ${arquivo}`);
    const lido = await srt.lerArquivo(arquivo);
    const { textos, ignorados } = deslocadas(lido, deslocar);
    // Stops before `editar`, so a shift that loses every cue leaves the project as it was.
    if (textos.length === 0)
      throw new Error(
        'depois de deslocar, nenhuma legenda sobrou dentro do vídeo (todas ficaram antes do tempo zero).',
      );
    // The name without its folder: a file of the same name from elsewhere also replaces these
    // cards.
    const fonteSrt = basename(arquivo);
    // Spread over each cue, so these win over fields of the same name. `origem` and `fonteSrt` are
    // what `doArquivo` looks for at the next import.
    const campos = {
      tamanho,
      cor,
      estilo: 'contorno',
      animacao: 'nenhuma',
      origem: 'srt',
      fonteSrt,
    };
    // Without a remembered export the list is empty, and the comparison has no earlier cards to go
    // by.
    const exportado = exportadas.get(`${args.projeto}\n${arquivo}`) ?? { trilhas: [] };
    const eram = exportado.trilhas.flatMap(({ textos }) => textos);
    // A block that can't be read is no caption that somebody has deleted.
    const desdeEntao = correcoesDoArquivo(eram, lido.textos, { tinhaTodas: !lido.ignorados.length });
    const resposta = await editar(args.projeto, async (projeto) => {
      const doArquivo = (cartela: Cartela): boolean =>
        cartela.origem === 'srt' && cartela.fonteSrt === fonteSrt;
      const cartelas = trilhasDeTexto(projeto).flatMap((trilha) => trilha.textos);
      // Cards of an earlier import are kept out of the comparison, because they are the ones to be
      // replaced.
      const outras = cartelas.filter((cartela) => !doArquivo(cartela));
      // The remembered export is compared with the times as read, before any shift. If that gives
      // nothing, the shifted cues are matched against the cards directly.
      const correcoes =
        (desdeEntao && correcoesNoFilme(desdeEntao, eram, outras)) ?? correcoesDoArquivo(outras, textos);
      if (correcoes) {
        // Covers the cards that go as well as those that get new text, and comes before the first
        // change.
        exigirCartelasSoltas(projeto, [...correcoes.textos.keys(), ...correcoes.saem.keys()]);
        corrigirCartelas(correcoes, projeto);
        return {
          cartelas: 0,
          corrigidas: correcoes.textos.size,
          substituidas: undefined,
          ignorados: ignorados.length ? ignorados : undefined,
          aviso: avisoDasCorrigidas(correcoes),
        };
      }
      const traduzido = criarTraduzido(outras);
      const novas = semCobrirASeguinte(emSeguida(textos)).map((legenda) =>
        normalizarTexto({ ...legenda, ...campos, _traduz: traduzido(legenda) }),
      );
      exigirCartelasSoltas(projeto, cartelas.filter(doArquivo));
      // Must be called before the removal, as it counts the cards of each track now. `trilhaDelas`
      // is asked afterwards: a track that went from 10 to 4 has lost 6, and the one that lost most
      // gets the new cards.
      const trilhaDelas = quemPerde(projeto);
      const substituidas = removerCartelas(projeto, doArquivo);
      acrescentar(projeto, novas, trilhaDelas());
      const noQuadro = await porNoQuadro(projeto, novas, { posicao, usual: 'baixo' });
      // How far the cues would have to move back to meet the film. With `deslocar` 0 and a `recuo`
      // of 3600, the advice reads deslocar:-3600.
      const recuo = recuoAteOFilme(novas, fimDoVideo(projeto));
      return {
        cartelas: novas.length,
        corrigidas: undefined,
        substituidas: substituidas || undefined,
        ignorados: ignorados.length ? ignorados : undefined,
        aviso: avisos(
          recuo > 0 &&
            `as legendas começam em ${arredondar(novas[0]!.inicio, 3)} s, depois do fim do vídeo — se são do começo dele, importe de novo com deslocar:${arredondar(deslocar - recuo, 3)}`,
          lidasCom(outras)(novas) &&
            'já havia legendas nesses momentos, e as duas aparecem ao mesmo tempo — se não é outra língua, tire umas ou outras',
          avisoDeLeitura(novas),
          noQuadro,
        ),
      };
    });
    // The next import is compared with what the file says now.
    if (desdeEntao) corrigirCartelas(desdeEntao, exportado);
    return resposta;
  },
});

/** The absolute path. This is the one check that keeps captions from being written over a media file. */
export function caminhoSrt(valor: string, rotulo = 'arquivo'): string {
  const arquivo = abs(valor);
  // Capitals pass, as in FILME.SRT, but the ending must be the last one: filme.srt.mp4 is refused.
  if (/\.srt$/i.test(arquivo)) return arquivo;
  throw new Error(`${rotulo} precisa terminar em .srt (recebi ${basename(arquivo)}). Nada foi alterado.`);
}

/** The cues that end at or before zero once they are shifted join the ignored blocks. */
function deslocadas(lido: RespostaSrtLido, segundos: number): RespostaSrtLido {
  // Only the start is held at zero; the end may go negative, which is how lost cues are found.
  // Shifted by -2, a cue at 1–3 s becomes 0–1 s and stays, while one at 0.5–1.5 s ends at -0.5 and
  // is dropped.
  const todas = lido.textos.map((lida) => ({
    ...lida,
    inicio: Math.max(0, arredondar(lida.inicio + segundos, 3)),
    fim: arredondar(lida.fim + segundos, 3),
  }));
  const perdidas = todas
    .filter(({ fim }) => fim <= 0)
    .map(({ texto }) => ({
      bloco: texto.slice(0, 40),
      motivo: 'ficou antes do tempo zero depois de deslocar',
    }));
  return { textos: todas.filter(({ fim }) => fim > 0), ignorados: [...lido.ignorados, ...perdidas] };
}

/** For a file that was written from this project's cards. */
function avisoDasCorrigidas({ textos, saem, soltas }: CorrecoesDoArquivo): string | undefined {
  // A card that leaves with a value in `saem` was joined to another; one without a value was
  // deleted.
  const juntadas = [...saem.values()].filter(Boolean).length;
  const apagadas = saem.size - juntadas;
  const quais = soltas.slice(0, NOMEADOS).map(({ texto }) => `"${texto.slice(0, 40)}"`);
  return avisos(
    `as legendas do arquivo são as deste projeto: ${textos.size} cartela(s) receberam o texto do arquivo e nenhuma foi acrescentada`,
    juntadas > 0 && `${juntadas} cartela(s) se juntaram à anterior, como no arquivo`,
    apagadas > 0 && `${apagadas} cartela(s) que o arquivo já não tem foram apagadas`,
    soltas.length > 0 &&
      `${soltas.length} legenda(s) ficaram de fora, porque a cartela delas mudou ou não existe: ${quais.join(', ')}${soltas.length > NOMEADOS ? '…' : ''} — corrija as que mudaram num arquivo novo de exportar_srt, e ponha as novas com adicionar_texto`,
  );
}

/**
 * Only counts and reports: the cards keep their times even when they are too fast or too long to
 * read well.
 */
function avisoDeLeitura(cartelas: readonly Cartela[]): string | undefined {
  const fora = cartelas.filter((cartela) => legibilidade.medir(cartela).violacoes.length > 0).length;
  if (fora === 0) return undefined;
  const { cps, durMin, durMax, linhas } = legibilidade.LIMITES;
  return `${fora} cartela(s) do SRT passam da régua de leitura (${cps} cps, ${durMin}–${durMax} s, ${linhas} linhas) — os tempos entraram como estão`;
}
