// The tools that start an edit: a look at the machine and the material, a new project, and its first clips.

import { basename, dirname } from 'node:path';
import type { ClipeNaTrilha } from '../../comum/clipes.ts';
import { sonsLongosDe, tocaComOutro, trilhaDoSom } from '../../comum/cortes.ts';
import { formatoDaPrimeiraImagem, mudarFormato, REDES } from '../../comum/formatos.ts';
import { RE_AUDIO } from '../../comum/midia.ts';
import { ARQUIVO_DE_PROJETO } from '../../comum/nomes.ts';
import { arredondar } from '../../comum/numeros.ts';
import { detectarPerfil } from '../../comum/perfil-de-camera.ts';
import { escrito } from '../../comum/registro.ts';
import {
  type Clipe,
  normalizar,
  normalizarClipe,
  novaTrilha,
  type Projeto,
  ProjetoMudou,
  type Trilha,
} from '../../motor/lib/filme/projeto.ts';
import * as requisitos from '../../motor/lib/programas/requisitos.ts';
import type { InfoDeMidia } from '../../motor/lib/programas/sonda.ts';
import { existe } from '../../motor/lib/sistema/existe.ts';
import { caminhoGravavel } from '../../motor/lib/sistema/nomes.ts';
import { abs, exigirProjeto, garantirPasta } from '../caminhos.ts';
import {
  bool,
  caminho,
  caminhos,
  ENUMS,
  ferramenta,
  num,
  OBRIGATORIO,
  opcao,
  PROJETO,
  refDeTrilha,
  segundo,
} from '../ferramenta.ts';
import {
  acharTrilha,
  avisoDeOutroArquivo,
  avisos,
  carregar,
  contar,
  editar,
  exigirDestrancada,
  exigirEntrada,
  exigirSaida,
  fimDe,
  fimDosClipes,
  garantirTrilha,
  gravar,
  medir,
  notarOEscondido,
  novoIdClipe,
  QUALQUER_VERSAO,
  resumo,
} from '../projeto.ts';

/**
 * Both values are seconds inside the source file, not on the timeline. Either may be missing:
 * novoClipe then takes 0 as the start and the length of the file as the end.
 */
type Corte = { entrada?: number; saida?: number };
/**
 * What the probe measured, together with the path it was measured from. The tipo comes from the
 * file name in examinar, not from the streams found, and it decides the kind of track.
 */
type Midia = InfoDeMidia & { arquivo: string; tipo: 'video' | 'audio' };

export const ambiente = ferramenta({
  nome: 'ambiente',
  descricao:
    'Confere o que o Quobrin precisa da máquina (FFmpeg, FFprobe, Python com Pillow, whisper.cpp e o modelo ' +
    'neural) e devolve o que falta, com o comando que o instala (na pasta do Quobrin). Chame quando uma ' +
    'ferramenta falhar por um motivo estranho: costuma ser isto.',
  propriedades: {},
  executar: () => requisitos.conferir(),
});

export const sondar = ferramenta({
  nome: 'sondar',
  descricao:
    'Lê um arquivo de vídeo ou áudio e devolve largura e altura (já com a rotação), rotação, fps, duração em ' +
    'segundos, se tem áudio e as etiquetas de cor. Use antes de importar quando precisar decidir o formato ou ' +
    'o corte. Um arquivo que não é mídia é recusado com uma frase curta.',
  propriedades: { arquivo: caminho('caminho do arquivo de vídeo ou áudio', 'o arquivo', OBRIGATORIO) },
  // The existence check comes first, so a mistyped path gets its own sentence instead of whatever
  // the probe would say about it.
  async executar({ arquivo }) {
    if (!(await existe(arquivo))) throw new Error(`o arquivo não existe: ${arquivo}`);
    // Picks the fields by name, so anything else that medir reports stays out of the answer.
    const { largura, altura, rotacao, fps, duracao, temAudio, transfer, primaries } = await medir(arquivo);
    return { largura, altura, rotacao, fps, duracao, temAudio, transfer, primaries };
  },
});

export const criarProjeto = ferramenta({
  nome: 'criar_projeto',
  descricao:
    'Cria um projeto .qbrn.json vazio. É o primeiro passo de qualquer montagem: criar_projeto → importar → ' +
    '(ajustar_clipe · cortar_pausas · audio_clipe · legendar · adicionar_texto …) → renderizar. Um projeto que ' +
    'já existe é recusado (passe sobrescrever:true só para recomeçar do zero — apaga a montagem). A proporção ' +
    'final vem de formato/rede; sem manterFormato, importar troca o formato pelo do primeiro vídeo, então para ' +
    'garantir 9:16 ou 16:9 passe formato aqui e manterFormato:true em importar (é o que planejar faz). Uma ' +
    'edição inteira (reel, aula, podcast) é mais segura com planejar e executar_plano.',
  propriedades: {
    caminho: caminho('onde salvar o projeto; sem .json no fim, ganha .qbrn.json', null, OBRIGATORIO),
    formato: opcao('proporção do quadro; sem ela vale a da rede, se houver (padrão 9:16)', ENUMS.formato),
    rede: opcao(
      'rede social, que define o formato e o perfil de exportação; um formato explícito vence',
      ENUMS.rede,
      { semCaixa: true },
    ),
    resolucao: opcao('tamanho do quadro', ENUMS.resolucao, { padrao: '1080p', palavra: 'resolução' }),
    codec: opcao('codec de vídeo', ENUMS.codec, { padrao: 'h264' }),
    fps: opcao('quadros por segundo', ENUMS.fps, { padrao: 30 }),
    encaixe: opcao('como preencher o quadro', ENUMS.encaixe, { padrao: 'desfoque' }),
    sobrescrever: bool('recria por cima de um projeto que já existe; sem isto ele é recusado', {
      padrao: false,
    }),
  },
  // Goes through the same arquivoDoProjeto as executar, so "filme" and "filme.qbrn.json" stand for
  // one project in both places.
  projetoDe: (args) => arquivoDoProjeto(escrito(args.caminho)),
  async executar(args) {
    const arquivo = await exigirProjeto(arquivoDoProjeto(args.caminho));
    // Built before it is needed because two places throw it: the early check just below, and the
    // save, when it finds that the project has changed.
    const jaExiste = new Error(
      `já existe um projeto em ${arquivo}. Para continuar nele use as outras ferramentas direto (importar, ajustar_clipe…); para recomeçar do zero passe sobrescrever:true.`,
    );
    // Refuses before garantirPasta, so a refused call leaves no new folder behind.
    if (!args.sobrescrever && (await existe(arquivo))) throw jaExiste;
    await garantirPasta(dirname(arquivo));

    const { resolucao, codec, fps, encaixe } = args;
    const rede = REDES.find(({ id }) => id === args.rede);
    // An explicit formato wins over that of the network, and 9:16 is left for when neither is
    // given. An absent rede finds nothing in REDES and falls through the same way.
    const formato = args.formato ?? rede?.formato ?? '9:16';
    // The network is kept only while its own shape is the one in use: a 9:16 network with formato
    // "16:9" is stored with rede null, yet its destino still applies. The project starts with a
    // single track, which novaTrilha makes as if for an empty list.
    const projeto = normalizar({
      nome: basename(arquivo).replace(ARQUIVO_DE_PROJETO, ''),
      formato,
      resolucao,
      codec,
      fps,
      encaixe,
      destino: rede?.destino ?? null,
      rede: rede?.formato === formato ? rede.id : null,
      trilhas: [novaTrilha({ trilhas: [] })],
    });
    // Another writer can create the file between the check above and this save. Without
    // sobrescrever the version passed is null, and a ProjetoMudou that comes back is told as
    // "already exists"; other errors pass through unchanged.
    const salvo = await gravar(arquivo, projeto, args.sobrescrever ? QUALQUER_VERSAO : null).catch((erro) => {
      throw erro instanceof ProjetoMudou ? jaExiste : erro;
    });
    // The project stores null where no network decides; the answer says "maxima" for the
    // destination instead, and turns a null rede into undefined.
    return { ...salvo, destino: projeto.destino ?? 'maxima', rede: projeto.rede ?? undefined };
  },
});

export const estadoProjeto = ferramenta({
  nome: 'estado_projeto',
  descricao:
    'Mostra o projeto inteiro: trilhas, clipes com corte e duração, textos e o que está aplicado em cada clipe. Uma ' +
    'trilha trancada guarda o que a pessoa deu por pronto: nada nela muda. Diz também o que muda o som de uma trilha: volume, linha de volume (volumeNoTempo), solo de outra (calada) e a voz sob ' +
    'a qual ela abaixa (baixaSob). Não altera nada.',
  propriedades: { projeto: PROJETO },
  async executar(args) {
    const { projeto, arquivo } = await carregar(args.projeto);
    const aviso = await avisoDeOutroArquivo(arquivo);
    contar(projeto);
    return { ...resumo(projeto, arquivo), aviso };
  },
});

export const importar = ferramenta({
  nome: 'importar',
  descricao:
    'Adiciona arquivos ao projeto. Vídeo vai para a trilha de vídeo e áudio para a de áudio, criada se faltar ' +
    '(num projeto novo, a de áudio é a trilha índice 1: as ferramentas que pedem trilha aceitam trilha:"1" para ' +
    'os clipes de áudio). Por padrão os clipes entram em sequência, um depois do outro; com em, o PRIMEIRO ' +
    'começa nesse segundo e os demais seguem em sequência (por cima do filme, numa trilha de vídeo acima: nova_trilha), e um som entra na primeira trilha em que se ouve como é, ou numa nova. O PRIMEIRO vídeo define a proporção do projeto, a ' +
    'menos que alguém a tenha escolhido no editor ou que venha manterFormato:true. entrada/saida além da duração do arquivo são recusadas. Importar o ' +
    'MESMO arquivo de novo cria outro clipe: o aviso diz, e remover_clipe desfaz.',
  familia: 'clipe',
  propriedades: {
    projeto: PROJETO,
    arquivos: caminhos('os arquivos de vídeo ou áudio, na ordem em que entram', 'o arquivo', OBRIGATORIO),
    trilha: refDeTrilha('id, nome ou índice da trilha que recebe todos os arquivos (opcional)'),
    em: segundo(
      'segundo da timeline em que o primeiro arquivo começa; sem ele, depois do último clipe da trilha',
    ),
    entrada: num('segundos cortados do começo de cada arquivo'),
    saida: num('segundo em que cada arquivo termina, contado do começo do arquivo'),
    manterFormato: bool(
      'não ajusta o formato do projeto ao primeiro vídeo (para forçar 9:16 e recortar com seguir_rosto)',
    ),
  },
  // Only the pair can be compared before a file is opened. A single value has to wait for
  // examinar, which knows the duration.
  conferir({ entrada, saida }) {
    if (entrada !== undefined && saida !== undefined) exigirCorte(entrada, saida);
  },
  async executar(args) {
    // This load only serves to refuse a wrong, locked or text track before the slow probing. Its
    // result is dropped, because the edit below works on a project of its own and must look the
    // track up there again.
    trilhaPedida((await carregar(args.projeto)).projeto, args.trilha);
    // Many files take seconds to probe, in which every save of the editor would make the change start again.
    const midias: Midia[] = [];
    // The files are probed one by one, and the first that is missing or too short for the cut ends
    // the call. As the edit has not begun by then, no clip of the others is left in the project.
    for (const arquivo of args.arquivos) midias.push(await examinar(arquivo, args));

    // The callback can run more than once, so all that it collects is declared inside it and
    // starts empty each time. Only midias comes from outside, and it is not changed here.
    return editar(args.projeto, (projeto) => {
      // Comes before the first push, so the format is decided on the project as it was before this
      // import.
      const formato = !args.manterFormato && adotarFormato(projeto, midias);
      const pedida = trilhaPedida(projeto, args.trilha);
      const repetidos = new Set<string>();
      const sons: ClipeNaTrilha[] = [];
      // Takes its note before any clip is added; the function it returns is called with the first
      // new clip after the loop.
      const contarEscondidos = notarOEscondido(projeto);
      let primeiro: Clipe | undefined;
      let em = args.em;
      for (const midia of midias) {
        // Asked before the push, or each file would find itself. A path given twice in arquivos is
        // still caught, since its first clip is already in the project on the second round; the
        // set names it once.
        if (temArquivo(projeto, midia.arquivo)) repetidos.add(basename(midia.arquivo));
        // Chosen again for each file, so a track added for one sound is already there when the
        // next one looks for a place.
        const trilha = pedida ?? trilhaPara(projeto, midia, em, args);
        const clipe = novoClipe(
          midia,
          em ?? (pedida ? fimDosClipes(trilha.clipes) : depoisDosSeus(projeto, trilha)),
          args,
        );
        trilha.clipes.push(clipe);
        // Goes by the track and not by the file, because a requested audio track also takes files
        // whose tipo is video.
        if (trilha.tipo === 'audio') sons.push({ trilha, clipe });
        primeiro ??= clipe;
        // Moves on only when a moment was given. With em=10 and a cut from 2 to 6 the clip ends at
        // 14, where the next one starts; without em, the start is worked out anew from the clips
        // already on the tracks.
        if (em !== undefined) em = arredondar(fimDe(clipe), 3);
      }
      // Songs that play at once are told of after every edit.
      const longos = sonsLongosDe(projeto);
      // Runs after the loop, so that a clip is also compared with those pushed after it. The
      // sounds in longos are left out, as they have their own warning.
      const juntos = sons.filter(({ trilha, clipe }) => !longos.has(clipe) && tocaComOutro(trilha, clipe));
      // Parts that are false or undefined have nothing to say. The note about a locked track is
      // asked for only when neither trilha nor em was given, since otherwise the caller chose the
      // place.
      return {
        aviso: avisos(
          formato,
          repetidos.size > 0 &&
            `${[...repetidos].join(', ')} já estava(m) no projeto — entrou(entraram) de novo como clipe novo; se foi engano, tire com remover_clipe`,
          juntos.length > 0 &&
            `${juntos.map(({ clipe }) => basename(clipe.caminho)).join(', ')} toca(m) junto com outro som da mesma trilha — se não é de propósito, mude o começo com ajustar_clipe`,
          primeiro && contarEscondidos(primeiro),
          primeiro && !pedida && args.em === undefined && avisoDoDesvio(projeto, primeiro),
        ),
      };
    });
  },
});

export const FERRAMENTAS = [ambiente, sondar, criarProjeto, estadoProjeto, importar];

/** The file that `criar_projeto` writes for this path. */
export function arquivoDoProjeto(caminho: string): string {
  // A path that ends in ".json" is kept and any other gets the full suffix: "aula" becomes
  // "aula.qbrn.json". caminhoGravavel comes last, to see the name as it will be written.
  const arquivo = abs(caminho);
  return caminhoGravavel(arquivo.endsWith('.json') ? arquivo : `${arquivo}.qbrn.json`);
}

/**
 * Asks for more than 0.05 s between the two: with entrada=2, saida=2.04 is refused and 2.1 passes.
 */
function exigirCorte(entrada: number, saida: number): void {
  if (saida <= entrada + 0.05)
    throw new Error(
      `saida=${saida} tem de ser maior que entrada=${entrada} (são segundos dentro do arquivo). Nada foi alterado.`,
    );
}

/**
 * Undefined means that no track was asked for and the caller picks one; it passes through the tipo
 * test as well. A locked track is refused before its kind is looked at.
 */
function trilhaPedida(projeto: Projeto, ref: string | number | undefined): Trilha | undefined {
  const trilha = ref === undefined ? undefined : acharTrilha(projeto, ref);
  if (trilha) exigirDestrancada(trilha);
  if (trilha?.tipo !== 'texto') return trilha;
  throw new Error(
    `a trilha "${trilha.nome}" é de texto e não recebe arquivos — escolha uma de vídeo ou de áudio. Nada foi alterado.`,
  );
}

/**
 * The cut is held against the measured duration, so the probe must come before both limits.
 */
async function examinar(arquivo: string, { entrada, saida }: Corte): Promise<Midia> {
  if (!(await existe(arquivo))) throw new Error(`não achei: ${arquivo}`);
  const info = await medir(arquivo);
  if (entrada !== undefined) exigirEntrada(arquivo, info.duracao, entrada);
  if (saida !== undefined) exigirSaida(arquivo, info.duracao, saida);
  return { ...info, arquivo, tipo: RE_AUDIO.test(arquivo) ? 'audio' : 'video' };
}

/** Without a moment the sounds follow one another on the first track. */
function trilhaPara(
  projeto: Projeto,
  { tipo, duracao }: Midia,
  em: number | undefined,
  corte: Corte,
): Trilha {
  // Only a sound with a moment needs a search for a free place; a video, or a sound that joins the
  // queue, takes the usual track of its kind.
  if (tipo !== 'audio' || em === undefined) return garantirTrilha(projeto, tipo);
  const { entrada = 0, saida = duracao } = corte;
  // The stretch the clip will cover, worked out before the clip exists. With em=10, entrada=5 and
  // saida=20 it runs from 10 to 25.
  const som = { inicio: em, fim: em + saida - entrada, _duracaoArquivo: duracao };
  const livre = trilhaDoSom(projeto, som, { solto: true });
  if (livre) return livre;
  const nova = novaTrilha(projeto, tipo);
  projeto.trilhas.push(nova);
  return nova;
}

/**
 * The agent expects the file behind the clips that it knows, also where their track is locked and another one takes the file:
 * at the beginning, it would cover the film.
 */
function depoisDosSeus({ trilhas }: Projeto, trilha: Trilha): number {
  // If the first track ends at 40 s and the file goes to an empty second one, it starts at 40 and
  // not at 0. When both are the same track its clips are listed twice, which does not move the
  // end.
  return fimDosClipes([...primeiraDoTipo(trilhas, trilha).clipes, ...trilha.clipes]);
}

/**
 * Finds the track by the identity of the clip object, so it needs the very object that was pushed
 * and must run after the push. It stays silent when the clip is on the first track of its kind.
 */
function avisoDoDesvio({ trilhas }: Projeto, novo: Clipe): string | undefined {
  const trilha = trilhas.find(({ clipes }) => clipes.includes(novo))!;
  const usual = primeiraDoTipo(trilhas, trilha);
  if (usual === trilha) return undefined;
  return `a trilha "${usual.nome}" está trancada: o que chegou entrou na trilha "${trilha.nome}", em ${novo.inicio.toFixed(2)} s`;
}

/**
 * Locked tracks count too. The result exists as long as the given track is itself in the list.
 */
function primeiraDoTipo(trilhas: readonly Trilha[], trilha: Trilha): Trilha {
  return trilhas.find(({ tipo }) => tipo === trilha.tipo)!;
}

function temArquivo({ trilhas }: Projeto, arquivo: string): boolean {
  return trilhas.some(({ clipes }) => clipes.some((clipe) => clipe.caminho === arquivo));
}

/**
 * The probed duration goes along as _duracaoArquivo even when the cut is shorter, so the clip
 * keeps the full length of its source.
 */
function novoClipe(midia: Midia, inicio: number, { entrada = 0, saida = midia.duracao }: Corte): Clipe {
  // A camera profile is looked for only in video. With false or no profile, the spread below adds
  // no log key at all.
  const log = midia.tipo === 'video' && detectarPerfil(midia);
  return normalizarClipe({
    caminho: midia.arquivo,
    id: novoIdClipe(),
    inicio,
    entrada,
    saida,
    ...(log && { log }),
    _duracaoArquivo: midia.duracao,
    ...(!midia.temAudio && { _canais: 0 }),
  });
}

/** Gives the project the shape of the first video, and says so when that changed it. */
function adotarFormato(projeto: Projeto, midias: readonly Midia[]): string | undefined {
  // An entry without a measured size cannot give a shape, so the search goes on to the next video.
  // If none fits, or formatoDaPrimeiraImagem gives nothing, the project keeps its format and no
  // notice is sent.
  const primeiro = midias.find(({ tipo, largura, altura }) => tipo === 'video' && largura > 0 && altura > 0);
  const formato = primeiro && formatoDaPrimeiraImagem(projeto, primeiro);
  if (!formato) return undefined;
  mudarFormato(projeto, formato);
  return `formato do projeto ajustado para ${formato}, detectado do primeiro vídeo`;
}
