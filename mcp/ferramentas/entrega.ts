// The tools that write a film: the render of a project, and the enlarged copy of one video.

import { readFile } from 'node:fs/promises';
import { basename, dirname, extname, join, parse } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import { mensagemDe } from '../../comum/erros.ts';
import { emFormato } from '../../comum/formatos.ts';
import { arredondar } from '../../comum/numeros.ts';
import { preencher } from '../../comum/texto.ts';
import { volumeDoExport } from '../../comum/volume-da-rede.ts';
import { caminhoDeSaida, colocarFilme, ficouProvisorio, identidade } from '../../motor/lib/filme/destino.ts';
import { vozSoa } from '../../motor/lib/filme/montagem.ts';
import { type Projeto, validarBruto } from '../../motor/lib/filme/projeto.ts';
import { reservarSaida } from '../../motor/lib/filme/reserva.ts';
import { AAC, type Destino, presetDe } from '../../motor/lib/programas/codecs.ts';
import { exec } from '../../motor/lib/programas/ff.ts';
import { modelosEmOrdem } from '../../motor/lib/programas/neural.ts';
import { cartelaFinalPadrao } from '../../motor/lib/sistema/config.ts';
import { existe } from '../../motor/lib/sistema/existe.ts';
import { novoLixo } from '../../motor/lib/sistema/lixo.ts';
import { textoDe } from '../../motor/lib/sistema/texto-de-arquivo.ts';
import * as quobrin from '../../motor/quobrin.ts';
import { exigirDentroDasPastas, garantirPasta } from '../caminhos.ts';
import { chamada } from '../chamada.ts';
import { bool, caminho, ENUMS, ferramenta, num, OBRIGATORIO, opcao, PROJETO } from '../ferramenta.ts';
import { avisoDaSobra, avisoDasRiscadas, avisoDeOutroArquivo, avisos, carregar, medir } from '../projeto.ts';

/**
 * A project with more problems than this has the first six quoted and the rest only counted.
 */
const PROBLEMAS_CITADOS = 6;
/** The containers that take the enlarged picture as it is, with AAC beside it. */
const EXTENSAO_DO_AMPLIADO = /\.(mp4|mov|mkv)$/i;

/**
 * Everything that can refuse the call runs before the render: the raw values, the ducking track
 * and the output folder. The project is then handled in memory only and never written back, so the
 * format, codec and loudness given here end with the call. After the film is placed, the project
 * is read once more to tell whether the film is already out of date.
 */
export const renderizar = ferramenta({
  nome: 'renderizar',
  descricao:
    'Exporta o projeto para um arquivo de vídeo. É o último passo e pode demorar; devolve arquivo, duracao, ' +
    'tamanhoMB, levou (o tempo gasto, em segundos) e alvoLufs (o loudness que o render buscou; sem ele, nenhum foi ' +
    'pedido). A extensão é a do codec (final.mov em h264 sai final.mp4): use o arquivo da resposta. O que vier ' +
    'aqui vale só para este render, e o projeto não é alterado. Um projeto com valores que o render mudaria em ' +
    'silêncio é recusado. Um arquivo de mesmo nome só é substituído quando o novo está inteiro. Depois, meça a ' +
    'entrega com conferir, que recebe o mesmo alvoLufs.',
  familia: 'render',
  modo: 'longa',
  propriedades: {
    projeto: PROJETO,
    saida: caminho('o arquivo de saída', 'a saída', OBRIGATORIO),
    formato: opcao('troca o formato só neste render', ENUMS.formato),
    resolucao: opcao('troca a resolução só neste render', ENUMS.resolucao, { palavra: 'resolução' }),
    codec: opcao(
      'troca o codec só neste render, também o do destino do projeto; um destino de rede passado nesta chamada ' +
        'usa o codec dele',
      ENUMS.codec,
    ),
    destino: opcao(
      'preset de rede social, com bitrate, etiquetas de cor e loudness que sobrevivem à recompressão da ' +
        'plataforma (padrão: o do projeto, ou maxima)',
      ENUMS.destino,
    ),
    normalizar: num(
      'alvo de loudness em LUFS integrados, só neste render; vence o preset e o projeto, e é o que a ' +
        'verificação de executar_plano move pelo erro medido',
    ),
    cartelaFinal: bool(
      'a cartela de 1 s "Feito com Quobrin" no fim do vídeo; sem o campo vale a preferência do painel, ' +
        'desligada se nunca foi escolhida',
    ),
  },
  async executar({ projeto: arquivo, saida, destino, normalizar, cartelaFinal, ...trocas }) {
    // Has to come before `carregar`, whose result already has its values in range and would pass
    // any check.
    await exigirValoresValidos(arquivo);
    const { projeto } = await carregar(arquivo);
    // Taken before `ducking` may be switched off below; taken later, that switch alone would make
    // the unchanged file look edited.
    const mudou = notarFilme(projeto);
    if (projeto.audio.ducking && !projeto.audio.duckingTrilha)
      throw new Error(
        'o projeto liga o ducking (audio.ducking:true) mas não diz QUAL trilha manda as outras abaixarem (audio.duckingTrilha vazio) — o render sairia sem ducking e sem aviso. Preencha audio.duckingTrilha com o id da trilha de voz (veja estado_projeto) ou ponha audio.ducking:false. Nada foi gerado.',
      );
    // A ducking track is named but has no sound. Ducking goes off in this copy of the project
    // only, and the answer says so, whereas a missing track name above stops the render.
    const vozMuda = projeto.audio.ducking && !vozSoa(projeto);
    if (vozMuda) projeto.audio.ducking = false;
    await prepararPastaDe(saida);
    // Gathered before the render, so these warnings describe the project as it goes into the film.
    const doFilme = avisos(
      await avisoDasRiscadas(projeto),
      await avisoDaSobra(projeto),
      await avisoDeOutroArquivo(arquivo),
    );

    // The clock starts after the checks, so `levou` covers the render and the second reading of
    // the project but not the validation.
    const inicio = performance.now();
    const { filmes, signal } = chamada();
    // `filmes` maps the path that was asked for to the path a film really got. A path found here
    // was written through the same map, so the render may go over it; with a map but no entry,
    // whatever stands at `saida` is to be preserved.
    const proprio = filmes?.get(saida);
    // `emFormato` adapts the project to the format first, and `trocas` is spread over the result
    // so that the call's own choices win. In the options, the spread of `semODestinoDoProjeto`
    // must follow `destino` and `normalizar`, since it replaces both; when it gives null or false,
    // nothing is added.
    const filme = await quobrin.renderizar(
      { ...emFormato(projeto, trocas.formato ?? projeto.formato), ...trocas },
      {
        saida: proprio ?? saida,
        preservar: filmes !== undefined && !proprio,
        destino,
        normalizar,
        ...(!destino && semODestinoDoProjeto(projeto.destino, trocas.codec, normalizar)),
        cartelaFinal: cartelaFinal ?? cartelaFinalPadrao(),
        conferirTextos: true,
        aviso() {},
        signal,
      },
    );
    // Keyed by the requested path, not the final one, because a repeated call brings the same
    // `saida` and must find its own film.
    filmes?.set(saida, filme.saida);
    // The requested path with the extension the film really has. With final.mov asked and
    // final.mp4 written, this is final.mp4, so a change of container alone isn't reported as a
    // kept older file.
    const pedida = caminhoDeSaida(saida, extname(filme.saida).slice(1));
    // Its file may have been moved meanwhile.
    const agora = await carregar(arquivo).catch(() => null);
    // Sizes are in units of 2^20 bytes: 5,242,880 bytes give 5. `alvoLufs` follows a fixed order:
    // the number in the call, then what the destination and the project's own setting yield, and
    // it is undefined when none gives a target.
    return {
      arquivo: filme.saida,
      duracao: arredondar(filme.duracao, 2),
      tamanhoMB: arredondar(filme.tamanho / 2 ** 20, 1),
      levou: arredondar((performance.now() - inicio) / 1000, 1),
      alvoLufs:
        normalizar ?? volumeDoExport(destino ?? projeto.destino, projeto.audio.normalizar) ?? undefined,
      aviso: avisos(
        filme.saida !== pedida &&
          !ficouProvisorio(filme.saida, pedida) &&
          `"${basename(pedida)}" já existia e foi mantido: este filme se chama "${basename(filme.saida)}"`,
        agora &&
          mudou(agora.projeto) &&
          'o projeto mudou enquanto o filme era feito, e o filme o mostra como estava antes — renderize de novo para incluir a mudança',
        vozMuda && 'a trilha que manda as outras abaixarem não tem som, e o filme saiu sem ducking',
        presetQueTroca(destino, trocas.codec) &&
          `o destino ${destino} tem codec próprio, e ${trocas.codec} não foi usado — para usá-lo, omita destino`,
        doFilme,
        ...filme.ressalvas.map(({ frase, valores }) => preencher(frase, valores)),
      ),
    };
  },
});

/**
 * Measures the video, settles the output path, enlarges the picture, then joins the original sound
 * to it. The slow step starts only after the path has been accepted and reserved, and the finished
 * file takes its final name last.
 */
export const upscale = ferramenta({
  nome: 'upscale',
  descricao:
    'Amplia um vídeo com o Real-ESRGAN, na própria máquina. Feito para material gerado por IA em 720p: tira os ' +
    'blocos de compressão e reconstrói as bordas. É LENTO, cerca de meio segundo por quadro. Devolve o caminho ' +
    'do arquivo novo (.mp4, .mov ou .mkv), que pode então ir para importar; o áudio do original continua nele, ' +
    'em AAC. Uma saida igual à entrada é recusada, assim como áudio puro e arquivo que não é mídia.',
  modo: 'longa',
  propriedades: {
    arquivo: caminho('o vídeo a ampliar', 'o arquivo', OBRIGATORIO),
    saida: caminho(
      'o arquivo novo; por padrão fica ao lado do original, com -2x ou -4x antes da extensão, que é mantida se ' +
        'for .mp4, .mov ou .mkv e vira .mp4 nos outros casos',
      'a saída',
    ),
    escala: opcao('quantas vezes maior', ENUMS.escalaUpscale, { padrao: 2 }),
    modelo: opcao('o tipo de material (padrão: o primeiro instalado)', ENUMS.modeloNeural, {
      palavra: 'modelo neural',
    }),
  },
  async executar({ arquivo, saida: pedida, escala, modelo = modelosEmOrdem()[0]! }) {
    if (!(await existe(arquivo))) throw new Error(`o arquivo não existe: ${arquivo}`);
    const { largura, altura, fps, temAudio } = await medir(arquivo);
    // A file without a picture measures zero here, and there would be nothing to enlarge.
    if (!(largura > 0 && altura > 0))
      throw new Error(
        `"${basename(arquivo)}" é só áudio — o upscale amplia imagem. Informe um vídeo. Nada foi alterado.`,
      );
    const saida = await saidaDoAmpliado(arquivo, escala, pedida);

    // A 1280×720 video with `escala` 2 gives 2560×1440.
    const [L, A] = [largura * escala, altura * escala];
    const lixo = novoLixo();
    try {
      const { filmes, signal } = chamada();
      // Reserved before the enlargement, so a path that can't be had fails at once and not after
      // the long work.
      await reservarSaida(saida, lixo);
      const ampliado = await quobrin.upscaleNeural(arquivo, L, A, modelo, { fps, lixo, signal });
      // The sound is joined into this partial file, and `colocarFilme` gives it the final name
      // only when that has worked. A failure midway therefore leaves no half-written film under
      // `saida`.
      const provisorio = await lixo.parcialDe(saida);
      await juntarSom(ampliado.saida, temAudio ? arquivo : null, provisorio);
      return {
        arquivo: await colocarFilme(provisorio, saida, filmes !== undefined),
        quadros: ampliado.frames,
        de: `${largura}×${altura}`,
        para: `${L}×${A}`,
        audio: temAudio ? 'preservado (AAC 192 kb/s, do original)' : 'o original não tinha áudio',
        aviso: temAudio ? undefined : 'o vídeo original não tem áudio; o ampliado também não',
      };
    } finally {
      // Runs after success, failure and cancellation alike. The same `lixo` goes to the
      // reservation, the enlargement and the partial file, so one call clears up after all three.
      await lixo.esvaziar();
    }
  },
});

export const FERRAMENTAS = [renderizar, upscale];

/**
 * Judges the end of the name only, in upper or lower case, and throws on anything else; the file
 * needn't exist.
 */
export function exigirExtensaoDoAmpliado(saida: string): void {
  if (!EXTENSAO_DO_AMPLIADO.test(saida))
    throw new Error(`saida "${basename(saida)}" precisa terminar em .mp4, .mov ou .mkv. Nada foi alterado.`);
}

/** Reads the file as it was written: loading brings every value into range, and would hide the problem. */
async function exigirValoresValidos(arquivo: string): Promise<void> {
  // `carregar` explains a file that can't be read.
  const problemas = await readFile(arquivo)
    .then((bytes) => JSON.parse(textoDe(bytes)))
    .then(validarBruto, () => []);
  // Also the way out for a file that can't be read or parsed, since that case yields an empty
  // list.
  if (problemas.length === 0) return;
  // With 8 problems, `outros` is 2: six are quoted, followed by "… (+2)". With six or fewer it is
  // zero or negative and no tail is added.
  const outros = problemas.length - PROBLEMAS_CITADOS;
  const citados = [...problemas.slice(0, PROBLEMAS_CITADOS), ...(outros > 0 ? [`… (+${outros})`] : [])];
  throw new Error(
    `o projeto tem valores que o render mudaria em silêncio: ${citados.join('; ')}. Corrija com as ferramentas (ajustar_clipe, cor_clipe…) ou no JSON. Nada foi gerado.`,
  );
}

/** Tells whether a later reading of the project shows another film. What only the programs note in it doesn't count. */
function notarFilme(projeto: Projeto): (agora: Projeto) => boolean {
  // A replacer that returns undefined drops the key, and `JSON.stringify` asks it at every depth,
  // so such notes vanish inside tracks and clips too.
  const semNotas = (chave: string, valor: unknown) =>
    chave.startsWith('_') || chave === 'historico' ? undefined : valor;
  const filmeDe = (lido: Projeto): unknown => JSON.parse(JSON.stringify(lido, semNotas));
  // A separate copy, so later changes to `projeto` in memory don't reach it.
  const antes = filmeDe(projeto);
  return (agora) => !isDeepStrictEqual(filmeDe(agora), antes);
}

/** The folder is tested too, since files are written beside `saida`: "/videos" itself would give "/videos.mp4". */
async function prepararPastaDe(saida: string): Promise<void> {
  // The inner call must finish first: a folder outside the allowed ones is refused before
  // `garantirPasta` is asked for it.
  await garantirPasta(await exigirDentroDasPastas(dirname(saida), 'a pasta da saída'));
}

/** A codec that the call names wins over the project's network destination, of which only the loudness stays. */
function semODestinoDoProjeto(
  destino: string | null,
  codec: string | undefined,
  normalizar: number | undefined,
) {
  const preset = presetQueTroca(destino, codec);
  // Loudness comes from the call if given, else from the preset being set aside. A preset without
  // one gives undefined rather than null.
  return preset && { destino: 'maxima', normalizar: normalizar ?? preset.normalizar ?? undefined };
}

/** The destination's preset, when that would render with another codec than the one asked for. */
function presetQueTroca(destino: unknown, codec: string | undefined): Destino | null {
  const preset = presetDe(destino);
  // Null when no codec is asked for, when the preset is unknown or names no codec, and when both
  // codecs agree; only a real conflict returns the preset.
  return codec && preset?.codec && preset.codec !== codec ? preset : null;
}

async function saidaDoAmpliado(arquivo: string, escala: number, pedida: string | undefined): Promise<string> {
  const { dir, name, ext } = parse(arquivo);
  // clip.mov with 2 becomes clip-2x.mov, while clip.avi with 4 becomes clip-4x.mp4.
  const padrao = `${name}-${escala}x${EXTENSAO_DO_AMPLIADO.test(ext) ? ext : '.mp4'}`;
  // The default path is derived here, so it is tested here. The folder of either path is tested
  // again below.
  const saida = pedida ?? (await exigirDentroDasPastas(join(dir, padrao), 'a saída'));
  // Compares what `identidade` gives for each file instead of the two path strings. Without an
  // identity for the original, the comparison is skipped.
  const [original, escrito] = await Promise.all([arquivo, saida].map(identidade));
  if (original && escrito === original)
    throw new Error(
      `saida é o MESMO arquivo da entrada (${arquivo}) e apagaria o original. Informe outra saida (ou omita: grava ao lado como ${padrao}). Nada foi alterado.`,
    );
  exigirExtensaoDoAmpliado(saida);
  await prepararPastaDe(saida);
  return saida;
}

/** Copies the picture as it is, with the sound of the file `som` where there is one. */
async function juntarSom(imagem: string, som: string | null, saida: string): Promise<void> {
  // `1:a:0` is the first audio track of the second input, and `-shortest` ends the file with the
  // shorter of picture and sound.
  const emAac = ['-map', '1:a:0', ...AAC, '-b:a', '192k', '-shortest'];
  // The order matters: the maps count the picture as input 0 and the sound as input 1.
  const entradas = ['-i', imagem, ...(som ? ['-i', som] : [])];
  // Without `som`, only the picture is mapped, so the result has no audio track.
  const faixas = ['-map', '0:v:0', '-c:v', 'copy', ...(som ? emAac : [])];
  // Ten minutes, in milliseconds; cancelling the call also stops the program.
  const limites = { timeout: 600_000, signal: chamada().signal };
  await exec(['-y', '-v', 'error', ...entradas, ...faixas, saida], limites).catch((erro: unknown) => {
    // Keeps the last line of the message, cut to 160 characters.
    const causa = mensagemDe(erro).trim().split('\n').at(-1)!.slice(0, 160);
    throw new Error(`não consegui juntar o áudio original ao vídeo ampliado: ${causa}`);
  });
}
