// The tool that makes whole projects of a topic, or of a ready text. It builds them with the other tools, so that
// whatever holds for those holds here too.

import { dirname, join } from 'node:path';
import type { VideoDoTema } from '../../comum/api.ts';
import { LUGAR_DA_CHAVE } from '../../comum/diretor.ts';
import { arredondar } from '../../comum/numeros.ts';
import { IDIOMAS_DA_FALA, type IdiomaDaFala } from '../../comum/tema-video.ts';
import {
  ESTRUTURAS,
  escolherVariacao,
  type Roteiro,
  registrarVariacao,
  roteiroDeTema,
  roteiroDeTexto,
  textoDeCreditos,
  type Variacao,
} from '../../motor/lib/agente/tema-video.ts';
import { abrirChave } from '../../motor/lib/sistema/config.ts';
import { gravarAtomico } from '../../motor/lib/sistema/gravar.ts';
import { bool, caminho, ENUMS, enumOu, ferramenta, ids, lista, num, propria, txt } from '../ferramenta.ts';
import { renderizar } from './entrega.ts';
import {
  lerFormatos,
  lerIdioma,
  lerSegundos,
  lerSemente,
  MAIS_FORMATOS,
  SEGUNDOS,
} from './tema-video/argumentos.ts';
import { criarBase, exigirLugar } from './tema-video/lugar.ts';
import { abrirMaterial, escolherPara, experimentarBanco } from './tema-video/material.ts';
import { montarProjeto } from './tema-video/montar.ts';
import { criarMusica, escolherMusica, NENHUMA } from './tema-video/musica.ts';
import { escolherLocutor, exigirFala, type Locutor, narrarCenas } from './tema-video/narracao.ts';
import { planosDoVideo } from './tema-video/tempos.ts';

/**
 * What `escreverRoteiro` works from. A `roteiro` that isn't empty wins over `tema`, and then no
 * script is asked of the AI.
 */
type Escrita = {
  tema?: string;
  roteiro?: string;
  idioma: IdiomaDaFala;
  segundos: number;
  variacao: Variacao;
  locutor: Locutor;
  /** Refuses when there would be no pictures. */
  experimentar: () => Promise<void>;
};

/**
 * The schema only says that a number is expected; the range of `segundos` and the whole-number
 * rule of `semente` are kept by their readers.
 */
const NUMERO = { type: 'number' } as const;

/** The languages of search words. Those of a written script are English. */
const LOCALES: Readonly<Record<IdiomaDaFala, string>> = {
  pt: 'pt-BR',
  en: 'en-US',
  es: 'es-ES',
  fr: 'fr-FR',
  de: 'de-DE',
  it: 'it-IT',
  id: 'id-ID',
  ja: 'ja-JP',
  ko: 'ko-KR',
  zh: 'zh-CN',
};

/**
 * `conferir` looks at the arguments alone; `executar` then checks music, material, place and
 * voice, gets the script, narrates it once and builds one project per format. Scenes, shots, seed
 * and music are shared by the whole batch, so its projects differ in shape and footage but not in
 * timing.
 */
export const temaVideo = ferramenta({
  nome: 'tema_video',
  descricao:
    'Do tema ao vídeo: escreve (ou recebe) o roteiro, narra cada cena, põe um vídeo do seu material ou do banco ' +
    'Pexels em cada plano, legenda, põe música e devolve o projeto pronto para revisar; em lote, faz um projeto por ' +
    `formato com o mesmo roteiro. tema pede o roteiro à IA com a chave Anthropic da pessoa (${LUGAR_DA_CHAVE}); ` +
    'roteiro usa o texto dela e não precisa de rede para isso. Cada vídeo sorteia uma estrutura (pergunta, erro comum, ' +
    'lista, antes e depois, mito ou verdade, mini história, passo a passo) e um ritmo de corte, e nunca repete as 3 ' +
    'últimas estruturas do mesmo tema: vídeos em massa de um molde só perdem a monetização no YouTube. Material: os ' +
    'vídeos de pasta entram primeiro, na ordem dos nomes; o que falta vem do Pexels (chave grátis em Configurações › ' +
    'Modelos de IA), com autor e link nos créditos. Uma música da pessoa tem a licença lida nas etiquetas: CC BY vira ' +
    'crédito, e a do YouTube ou uma desconhecida viram aviso. Grava também "<nome>-creditos.txt", com o texto para a ' +
    'descrição do post. Projetos que já existem em caminho são substituídos. Leva minutos.',
  // For the range of `velocidade`.
  familia: 'narrar',
  modo: 'longa',
  propriedades: {
    tema: txt('assunto do vídeo (a IA escreve o roteiro)'),
    roteiro: txt(
      'texto da narração, pronto, até 4000 caracteres; vence tema e nunca sai da máquina, a não ser as palavras de busca das cenas',
    ),
    caminho: caminho(
      'pasta e nome-base dos projetos (padrão: uma pasta nova por tema em "Do tema ao vídeo", nas Entregas)',
      'o projeto',
    ),
    formatos: propria(
      `um projeto por formato, até ${MAIS_FORMATOS}, ex. ["9:16","16:9"]; cada um é ${lista(ENUMS.formato)} (padrão ["9:16"])`,
      { type: 'array', items: { type: 'string' } },
      lerFormatos,
    ),
    segundos: propria(`duração falada quando a IA escreve, de ${SEGUNDOS.join(' a ')}`, NUMERO, lerSegundos, {
      padrao: 40,
    }),
    idioma: propria(`idioma da fala: ${lista(ids(IDIOMAS_DA_FALA))}`, { type: 'string' }, lerIdioma, {
      padrao: 'pt',
    }),
    voz: txt('voz da narração, veja vozes (padrão: a primeira neural que sirva, senão a do sistema)'),
    estilo: txt('só voz neural: o jeito de falar, em poucas palavras'),
    velocidade: num('só voz do sistema: o ritmo, de devagar a rápido'),
    pasta: caminho('pasta com os vídeos da pessoa para as cenas', 'a pasta de material'),
    banco: bool('completa com o banco de vídeos o que a pasta não cobre', { padrao: true }),
    musica: caminho(
      `"ia" (trilha feita nesta máquina), "${NENHUMA}" ou o caminho de uma música da pessoa (padrão "ia")`,
      null,
    ),
    creditoMusica: txt('crédito da música escrito pela pessoa, para quando as etiquetas não dizem a licença'),
    descricaoMusica: txt('estilo da trilha feita nesta máquina, em inglês (padrão: conforme o ritmo)'),
    estrutura: txt(`fixa a estrutura: ${lista(ESTRUTURAS.map(({ id }) => id))}`),
    semente: propria(
      'número inteiro a partir de 0 que repete a mesma variação: estrutura, ritmo e trechos do material',
      NUMERO,
      lerSemente,
    ),
    legenda: txt(`estilo da legenda, um dos de legendar, ou "${NENHUMA}"`, { padrao: 'karaoke' }),
    renderizar: bool('exporta cada projeto no fim; sem isto eles abrem para revisão', { padrao: false }),
  },
  // An empty string counts as missing, for the topic as for the text.
  conferir({ tema, roteiro, legenda }) {
    if (!tema && !roteiro)
      throw new Error('passe `tema` (a IA escreve o roteiro) ou `roteiro` (o seu texto). Nada foi criado.');
    // "No captions" is tested first, in any letter case, so that "Nenhuma" passes without being
    // looked up among the styles; "brilhante" is looked up and refused.
    if (!semLegenda(legenda)) enumOu(legenda, ENUMS.estiloLegenda, 'legenda');
  },
  // An empty list of formats is read as undefined, so this default covers it too, and
  // `formatos[0]` below exists.
  async executar({ formatos = ['9:16'], idioma, ...args }): Promise<VideoDoTema> {
    // All that can be refused at once comes first: a script costs money, and narrations take minutes.
    const avisos = new Set<string>();
    // Every step adds to the same set of warnings: a text that comes up twice is told once, and
    // the person reads them in the order of the steps. Music to be made here is only noted as
    // 'ia', because its length isn't known before the narration.
    const musicaPedida = await escolherMusica(args, avisos);
    const material = await abrirMaterial(args, avisos);
    // Only a check. `criarBase` makes the folder further down, so that a refusal before it leaves
    // no empty folder behind.
    await exigirLugar(args.caminho);
    // With a ready text and no topic, the text itself is the topic. The same value goes to
    // `registrarVariacao` at the end, so that the next choice for this topic finds what was used.
    const tema = args.tema || args.roteiro || '';
    const variacao = escolherVariacao({ tema, semente: args.semente, estrutura: args.estrutura });
    const locutor = await escolherLocutor({ ...args, idioma });
    const { titulo, chamada, fonte, ...roteiro } = await escreverRoteiro({
      ...args,
      idioma,
      variacao,
      locutor,
      // Passed as a function, so that `escreverRoteiro` can run the trial search at the right
      // moment: after the first voice check and before the script is paid for.
      experimentar: () => experimentarBanco(material, formatos[0]!),
    });

    // Depends on who wrote the search words, not on the speech alone: for Portuguese speech, a
    // script by the AI is searched with en-US and a ready text with pt-BR.
    const locale = LOCALES[fonte === 'ia' ? 'en' : idioma];
    // Here the title stands in for a missing topic, not the whole text as above, since this names
    // a folder.
    const base = await criarBase(args.caminho, args.tema || titulo);
    const pasta = dirname(base);
    // Scene times come from the finished narrations, so music and shots can be planned only after
    // this. Two scenes of 3 s give a `total` of 6.85, pauses included.
    const { cenas, total } = await narrarCenas(roteiro.cenas, locutor, join(pasta, 'narracao'));
    const musica =
      musicaPedida === 'ia'
        ? await criarMusica({ total, variacao, pasta, descricao: args.descricaoMusica }, avisos)
        : musicaPedida;

    // The seed is taken from the variation and not from the arguments, where it may be missing;
    // the result returns it, so that the same variation can be asked for again.
    const { semente, estrutura, ritmo } = variacao;
    const inicios = cenas.map(({ inicio }) => inicio);
    // Planned once, outside the loop, so that the cuts fall at the same moments in every format.
    const planos = planosDoVideo(inicios, total, ritmo.s);
    const legenda = semLegenda(args.legenda) ? null : args.legenda;
    const video = { cenas, planos, total, semente, idioma, legenda, musica, avisos };
    const projetos: VideoDoTema['projetos'] = [];
    for (const formato of formatos) {
      // A colon can't stand in a Windows file name: `filme` in 9:16 becomes `filme-9x16`.
      const nome = `${base}-${formato.replace(/[:.]/g, 'x')}`;
      // Made anew for each format, because its place in the person's videos and its list of used
      // stock videos belong to one project. The searches and credits in `material` go on through
      // the batch.
      const escolher = escolherPara(material, { formato, locale });
      const projeto = await montarProjeto(video, { caminho: `${nome}.qbrn.json`, formato, escolher });
      // False when no export was asked for; the spread below then adds nothing, and `video` is
      // absent from the entry.
      const filme = args.renderizar && (await renderizar.executar({ projeto, saida: `${nome}.mp4` }));
      projetos.push({ formato, projeto, ...(filme && { video: filme.arquivo }) });
    }

    const { creditos: pexels } = material;
    // Must follow the loop, which fills the credits as videos are placed. `trilhaIA` is true only
    // for music whose `credito` is null: without music the expression gives undefined, which isn't
    // equal to null.
    const textoCreditos = textoDeCreditos({
      titulo,
      chamada,
      pexels,
      musica: musica?.credito ?? null,
      trilhaIA: musica?.credito === null,
    });
    const creditos = await gravarAtomico(`${base}-creditos.txt`, textoCreditos);
    // Recorded only after the projects and credits are written, so a run that fails on the way
    // doesn't use up a structure for this topic.
    await registrarVariacao(tema, estrutura.id);
    // `bancoUsado` counts different ids, since two formats may place the same stock video and
    // credit it twice. `avisos` is left out when there are none.
    return {
      titulo,
      fonteRoteiro: fonte,
      estrutura: estrutura.id,
      ritmo: ritmo.id,
      semente,
      cenas: cenas.map(({ fala, busca, inicio, duracao }) => ({
        fala,
        busca,
        inicio,
        duracao: arredondar(duracao, 2),
      })),
      duracao: total,
      projetos,
      creditos,
      textoCreditos,
      bancoUsado: new Set(pexels.map(({ id }) => id)).size,
      ...(avisos.size > 0 && { avisos: [...avisos] }),
      proximoPasso: args.renderizar
        ? 'revise os vídeos e cole o texto de créditos na descrição'
        : 'abra o projeto no painel, troque o que quiser e renderize; cole o texto de créditos na descrição',
    };
  },
});

export const FERRAMENTAS = [temaVideo];

/**
 * Shared by `conferir` and `executar`, so that a spelling let through by the first is also taken
 * as "no captions" by the second.
 */
function semLegenda(legenda: string): boolean {
  return legenda.toLowerCase() === NENHUMA;
}

/**
 * Keeps the order cheap checks, payment, full check. A ready text skips the payment but still goes
 * through the trial search and the check of its lines.
 */
async function escreverRoteiro(escrita: Escrita): Promise<Roteiro> {
  const { tema = '', roteiro: texto, locutor, experimentar, ...pedido } = escrita;
  // Without a key the early voice check is skipped and `roteiroDeTema` is called with what was
  // found here.
  const chave = abrirChave('chaveAnthropic');
  // Nobody should pay for a script that no voice can read, or that no picture goes with.
  if (!texto && chave) await exigirFala(locutor, 'Olá');
  await experimentar();
  const roteiro = texto ? roteiroDeTexto(texto) : await roteiroDeTema({ ...pedido, tema, chave });
  // The early check knew only a greeting. Now each line of the script is put to the voice, before
  // a folder is made or a narration starts.
  await exigirFala(locutor, ...roteiro.cenas.map(({ fala }) => fala));
  return roteiro;
}
