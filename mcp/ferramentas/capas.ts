// The tools that suggest and draw covers.

import { basename, dirname } from 'node:path';
import { mensagemDe } from '../../comum/erros.ts';
import * as capa from '../../motor/lib/analise/capa.ts';
import { escolherQuadros, titulosDaFala } from '../../motor/lib/analise/capa-ia.ts';
import * as fontes from '../../motor/lib/letras/fontes.ts';
import { existe } from '../../motor/lib/sistema/existe.ts';
import { novoLixo } from '../../motor/lib/sistema/lixo.ts';
import { exigirDentroDasPastas, garantirPasta } from '../caminhos.ts';
import { chamada } from '../chamada.ts';
import {
  caminho,
  ENUMS,
  ferramenta,
  hex,
  lerNumero,
  num,
  OBRIGATORIO,
  opcao,
  propria,
  txt,
} from '../ferramenta.ts';
import { avisos, medir } from '../projeto.ts';

/**
 * The speech is heard before the frames are chosen, because the hook found in it is an input to
 * that choice.
 */
export const sugerirCapa = ferramenta({
  nome: 'sugerir_capa',
  descricao:
    'Prepara a escolha da capa: os melhores quadros do vídeo (nítidos, bem expostos, com rosto grande e do ' +
    'trecho do gancho, quando ele é conhecido; cada um com a nota e os motivos por extenso) e até 3 títulos ' +
    'feitos SÓ de palavras que a pessoa realmente disse (pergunta, número, gancho): nunca inventa palavra, ' +
    'número nem promessa. Só lê o vídeo e não gera arquivo; depois de escolher, passe o título a criar_capa. ' +
    'Os títulos precisam do modelo de fala instalado (veja catalogo); sem fala, devolve só os quadros e avisa.',
  modo: 'longa',
  propriedades: {
    video: caminho('o vídeo de onde sugerir', 'o arquivo', OBRIGATORIO),
    quantos: propria('quantos quadros, um inteiro de 1 a 10', { type: 'number' }, lerQuantos, { padrao: 6 }),
    idioma: txt('idioma da fala', { padrao: 'auto' }),
  },
  async executar({ video, quantos, idioma }) {
    // This comes ahead of ouvir, which turns its failures into a warning: a missing file or one
    // without a picture must stop the call instead.
    await exigirImagem(video);
    // An empty idioma counts as not given and becomes 'auto'.
    const { titulos, gancho, aviso } = await ouvir(video, idioma || 'auto');
    const { signal } = chamada();
    // After failed speech gancho is null, and the frames are chosen without it.
    const { quadros, semRosto, duracao } = await escolherQuadros(video, { quantos, gancho, signal });
    // False when there are frames, so that avisos gets only the speech warning. When both are
    // present, the answer carries them in one text.
    const semQuadro =
      !quadros.length &&
      'nenhum quadro passou nos critérios de qualidade (escuro, estourado ou fora de foco) — criar_capa usa os menos ruins';
    // This goes by the titles, not by the warning: speech that was heard but gave no title also
    // asks the person to write one.
    const proximoPasso = titulos.length
      ? 'escolha um quadro e um título e chame criar_capa com o título'
      : 'escreva um título e chame criar_capa';
    return {
      quadros,
      titulos,
      gancho,
      aviso: avisos(aviso, semQuadro) ?? null,
      semRosto,
      duracao,
      proximoPasso,
    };
  },
});

/**
 * Refusals come first, then the drawing in a temporary folder, then the clean-up, and last the
 * answer. Nothing is drawn until the font, the options, the video and the target folder have
 * passed.
 */
export const criarCapa = ferramenta({
  nome: 'criar_capa',
  descricao:
    'Cria capas (thumbnails) em PNG a partir de um vídeo. Escolhe sozinha os quadros mais representativos, ' +
    'descartando os escuros, os estourados e os fora de foco, e escreve o título por cima, no formato da ' +
    'plataforma. Devolve várias opções para a pessoa escolher, não uma só.',
  familia: 'capa',
  modo: 'longa',
  propriedades: {
    video: caminho('o vídeo de onde tirar os quadros', 'o arquivo', OBRIGATORIO),
    titulo: txt('o texto da capa; sai em maiúsculas, em até 3 linhas'),
    formato: opcao('formato da plataforma', ENUMS.formatoCapa, { padrao: 'youtube' }),
    estilo: opcao('como o título é desenhado (limpo sai sem texto)', ENUMS.estiloCapa, {
      padrao: 'contorno',
    }),
    quantas: num('quantas opções, um número inteiro', { padrao: 3 }),
    posicao: opcao('onde fica o título', ENUMS.posicaoCapa, { padrao: 'rodape', palavra: 'posição' }),
    fonte: txt('id da fonte (veja as fontes de catalogo)'),
    cor: hex('cor do texto'),
    corDestaque: hex('cor do bloco, com estilo bloco'),
    pasta: caminho('onde salvar (padrão: ao lado do vídeo)', 'a pasta da capa'),
    nome: txt('prefixo do nome dos arquivos (padrão: o nome do vídeo)'),
  },
  async executar({ video, ...opcoes }) {
    // Both stay in opcoes as well, so capa.criar still receives them.
    const { fonte, pasta } = opcoes;
    // Without a fonte the check is skipped. The comparison is on the exact id as catalogo lists
    // it.
    if (fonte && !fontes.listar().some(({ id }) => id === fonte))
      throw new Error(`fonte "${fonte}" não está instalada — veja catalogo.fontes.`);
    // The options are tested before the video is opened, so a wrong count such as 2.5 is answered
    // even when the path is wrong too.
    capa.validar(opcoes, { quantas: true });
    await exigirImagem(video, ' Nada foi gerado.');
    // A folder that was asked for is made ready. Without one the covers land beside the video, so
    // the video's own folder has to pass the check for permitted folders.
    await (pasta ? garantirPasta(pasta) : exigirDentroDasPastas(dirname(video), 'a pasta da capa'));

    const lixo = novoLixo();
    const dirTrabalho = await lixo.temporario('quobrin-capa');
    // The finally empties the working folder after success, failure and cancellation alike. The
    // finished covers must therefore lie outside it, as their paths go into the answer.
    const feitas = await capa
      .criar(video, { ...opcoes, dirTrabalho, signal: chamada().signal })
      .finally(lixo.esvaziar);
    // Only chosen fields reach the agent. An unmeasured brightness stays null, because
    // Math.round(null) is 0 and would read as a black picture.
    return {
      capas: feitas.capas.map(({ arquivo, largura, altura, segundo, brilho, avisos }) => ({
        arquivo,
        tamanho: `${largura}×${altura}`,
        doSegundo: segundo,
        brilho: brilho === null ? null : Math.round(brilho),
        avisos,
      })),
      quadrosAnalisados: feitas.analisados,
      descartados: feitas.descartados.map(({ segundo, motivo }) => ({ segundo, motivo })),
      aviso: feitas.semCandidatoBom
        ? 'nenhum quadro passou nos critérios de qualidade — as capas saíram dos menos ruins'
        : undefined,
    };
  },
});

export const FERRAMENTAS = [sugerirCapa, criarCapa];

/**
 * A value that lerNumero cannot read becomes 0, which the range then refuses, so bad text and
 * numbers like 2.5 or 11 end in the same message.
 */
function lerQuantos(valor: unknown): number {
  const quantos = lerNumero(valor) ?? 0;
  if (Number.isInteger(quantos) && quantos >= 1 && quantos <= 10) return quantos;
  throw new Error('quantos deve ser um inteiro de 1 a 10');
}

/**
 * Throws when the file is missing or has no picture, as with a sound file. The text in fecho is
 * added to the second message only, and brings its own leading space.
 */
async function exigirImagem(video: string, fecho = ''): Promise<void> {
  if (!(await existe(video))) throw new Error(`o vídeo não existe: ${video}`);
  const { largura, altura } = await medir(video);
  // Written as a negated "greater than", so that a missing or NaN size is refused like 0; "<= 0"
  // would let those through.
  if (!(largura > 0 && altura > 0))
    throw new Error(`"${basename(video)}" não tem imagem — a capa sai de um vídeo.${fecho}`);
}

/** Never fails: the frames are worth having without a title. */
async function ouvir(video: string, idioma: string) {
  try {
    // The word count is lifted out because it only decides the warning and does not belong in the
    // answer.
    const { palavras, ...achados } = await titulosDaFala(video, {
      idioma,
      modelo: 'auto',
      signal: chamada().signal,
    });
    // Finding no words is a normal result with a hint, not an error.
    const aviso = palavras ? null : 'não achei fala neste vídeo: sem título sugerido (escreva o seu)';
    return { ...achados, aviso };
  } catch (erro) {
    // Errors from programs can run over many lines, so the warning takes the first line and at
    // most 160 characters of it.
    const causa = mensagemDe(erro).split('\n')[0]!.slice(0, 160);
    // The same fields as on success, so the caller needs no separate path: an empty list selects
    // the "write a title" step, and a null gancho leaves the frame choice without a hook.
    return { titulos: [], gancho: null, aviso: `sem título sugerido: ${causa}` };
  }
}
