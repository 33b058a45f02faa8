// The recipes: what each promises, and the steps and decisions that it draws from the measures.

import type { Passo } from '../plano.ts';
import type { PerfilDeCorte } from './ajustes.ts';
import type { Medidas } from './medir.ts';
import type { Encomenda } from './passos.ts';
import * as passo from './passos.ts';

/**
 * Taken from the table's own keys, so a recipe added to `RECEITAS` widens this type with no second
 * list to keep in step.
 */
export type IdDeReceita = keyof typeof RECEITAS;

/**
 * `gerar` settles paths, adjustments, network and cut first and calls `escrever` last, so a recipe
 * only reads the `Encomenda` and never changes it.
 */
export type Receita = {
  nome: string;
  /** Shown in the listing, and sent to the local model. */
  para: string;
  /** Of the delivered film, whatever the material's. */
  proporcao: string;
  /**
   * Used when no network is asked for. Its format in `REDES` must equal `proporcao`, or
   * `destinoDaReceita` throws even for a request that names no network.
   */
  redePadrao: string;
  objetivo(nomeDoArquivo: string): string;
  /**
   * Only a preference: an adjustment for the profile replaces it, and `decidirCorte` may still
   * fall back to 'pausas' or to no cut.
   */
  perfilPreferido(medidas: Medidas): PerfilDeCorte;
  /** A false row is one whose condition failed. */
  escrever(encomenda: Encomenda): { decisoes: (string | false)[]; passos: (Passo[] | false)[] };
};

/** Seconds. */
const REEL_COM_RESPIRO = 25;
/**
 * Passing this limit adds a decision to the plan; it neither shortens the material nor refuses it.
 */
const REEL_MAIS_LONGO = 90;
/**
 * Exactly 120 s still gets captions, since the comparison is strict.
 */
const PODCAST_LEGENDADO = 120;

/** The share of the time in which a face must be in view for the crop to follow it. */
const ROSTO_MINIMO = 0.5;

/**
 * An adjustment for the caption style replaces `estilo`, because `legendar` spreads the
 * adjustments after these values; position and size stay as they are here.
 */
const EM_BLOCO = { estilo: 'surgir', posicao: 'baixo', tamanho: 0.62 };

/**
 * `satisfies` checks each entry against `Receita` and still keeps the keys literal, which
 * `IdDeReceita` needs. A plain annotation with `Record<string, Receita>` would turn that type into
 * any string.
 */
export const RECEITAS = {
  reel: {
    nome: 'Reel',
    para: 'Vídeo vertical 9:16 de até ~90 s, falado, com legenda palavra a palavra, pronto para Reels/TikTok/Shorts',
    proporcao: '9:16',
    redePadrao: 'instagram-reels',
    objetivo: (nome) => `Reel vertical de ${nome}`,
    // 25 s gives 'pausas' and 25.01 s gives 'respiracao'. The 60 s sample of the listing therefore
    // takes 'respiracao', with its 3 clips.
    perfilPreferido: ({ duracao }) => (duracao > REEL_COM_RESPIRO ? 'respiracao' : 'pausas'),
    escrever: reel,
  },
  aula: {
    nome: 'Aula',
    para: 'Vídeo horizontal longo falado (aula, tutorial, palestra): pausas fora, voz tratada, legenda em bloco e arquivo .srt',
    proporcao: '16:9',
    redePadrao: 'youtube',
    objetivo: (nome) => `Aula de ${nome} com legenda e SRT`,
    // This is also the fallback profile, so `decidirCorte` has a single one to try: once it is
    // refused, the material stays in one clip.
    perfilPreferido: () => 'pausas',
    escrever: aula,
  },
  podcast: {
    nome: 'Podcast',
    para: 'Conversa gravada: a VOZ em primeiro lugar — tratamento de podcast e respiração enxuta; legenda só se a fala for curta',
    proporcao: '16:9',
    redePadrao: 'youtube',
    objetivo: (nome) => `Podcast de ${nome}`,
    perfilPreferido: () => 'respiracao',
    escrever: podcast,
  },
} satisfies Record<string, Receita>;

/**
 * The order of the steps matters: the face is followed while the material is still one clip, and
 * sound and captions come after the cut because they address the clips by the numbers it leaves.
 * For the listing's sample (face 0.8, speech, 3 clips) that means create, import, follow, cut,
 * three sound steps, three caption steps and render.
 */
function reel(encomenda: Encomenda): ReturnType<Receita['escrever']> {
  // Without a cut `corte.perfil` is null, but `cortar` then returns no step, so the reason built
  // with that null never reaches the plan.
  const { medidas, rede, corte } = encomenda;
  const fala = medidas.fala.presente;
  // Music by elimination: any sound whose speech fell short. It excludes `fala`, so the sound is
  // treated once at most, and a silent picture gets neither treatment. An adjusted sound model
  // applies to speech alone.
  const musica = !fala && medidas.temAudio;
  // A square picture counts too, since `vertical` asks for more height than width.
  const deitado = !passo.semImagem(medidas) && !medidas.vertical;
  // Null means that no face measure was taken or that it failed. Counting it as 0 leaves the
  // framing to the blurred fit.
  const cobertura = medidas.rosto?.cobertura ?? 0;
  const segue = deitado && cobertura >= ROSTO_MINIMO;
  return {
    decisoes: [
      entrega(encomenda),
      deitado &&
        !segue &&
        'material não vertical sem rosto medido: o encaixe com desfoque do projeto preenche o 9:16',
      segue &&
        `rosto em ${Math.round(cobertura * 100)} % do tempo e material horizontal: o recorte vertical SEGUE o rosto`,
      medidas.duracao > REEL_MAIS_LONGO &&
        `material de ${medidas.duracao} s: Reel passa de ${REEL_MAIS_LONGO} s — considere cortes_virais antes`,
      musica && 'sem fala: áudio de música — modelo "musica" (só cola e protege o pico)',
    ],
    passos: [
      passo.criarEImportar(encomenda, `destino de ${rede}`),
      segue && passo.seguirRosto(encomenda, 'reenquadrar 16:9 em 9:16 acompanhando a pessoa'),
      passo.cortar(encomenda, `ritmo de Reel: tirar pausas (${corte.perfil})`),
      fala && vozLimpa(encomenda),
      fala &&
        passo.legendar(
          encomenda,
          { estilo: 'karaoke', palavras: 3 },
          (i) => `legenda palavra a palavra no clipe ${i}`,
        ),
      musica && passo.tratarSom(encomenda, 'musica', () => 'música: compressor leve e limitador'),
      passo.renderizar(encomenda, 'exportar com o destino da rede (bitrate, cor e loudness)'),
    ],
  };
}

/**
 * Without speech no cut was decided either, so what remains is to create, import and render.
 * Vertical material changes no step; it only adds a decision.
 */
function aula(encomenda: Encomenda): ReturnType<Receita['escrever']> {
  const { medidas, rede } = encomenda;
  const fala = medidas.fala.presente;
  return {
    decisoes: [
      entrega(encomenda),
      medidas.vertical &&
        'material vertical numa receita de aula: o projeto continua 16:9 e o encaixe com desfoque preenche as laterais',
      !fala && 'sem fala medida: sem legenda nem .srt',
    ],
    passos: [
      passo.criarEImportar(encomenda, `destino ${rede}`),
      passo.cortar(encomenda, 'aula: só as pausas entre frases (o perfil brando preserva a respiração)'),
      fala && vozLimpa(encomenda),
      fala && passo.legendar(encomenda, EM_BLOCO, (i) => `legenda em bloco, no rodapé, clipe ${i}`),
      fala && passo.exportarSrt(encomenda, 'o mesmo texto em .srt para o YouTube'),
      passo.renderizar(encomenda, `exportar para o destino ${rede}`),
    ],
  };
}

/**
 * Treats the sound wherever there is any, even when too little speech was measured, unlike the
 * other recipes, which tie the voice treatment to speech.
 */
function podcast(encomenda: Encomenda): ReturnType<Receita['escrever']> {
  const { medidas, rede, ajustes } = encomenda;
  const longo = medidas.duracao > PODCAST_LEGENDADO;
  const legenda = medidas.fala.presente && !longo;
  // True as well for a file with an audio extension that holds a picture, because it lands on the
  // audio track. Captions have no picture to appear on there, so the .srt goes along with them.
  const soAudio = medidas.temAudio && passo.semImagem(medidas);
  return {
    decisoes: [
      medidas.fala.presente &&
        longo &&
        `material de ${medidas.duracao} s: sem legenda embutida (episódio longo — use exportar_srt se precisar)`,
      soAudio &&
        `material só de áudio: o áudio fica na trilha de áudio (1) e os passos apontam para ela; o render sai com a duração do áudio (imagem vazia)${legenda ? ' e o .srt da fala acompanha' : ''}`,
    ],
    passos: [
      passo.criarEImportar(encomenda, `destino ${rede}`),
      passo.cortar(encomenda, 'respiração enxuta mantém o ritmo da conversa'),
      medidas.temAudio &&
        passo.tratarSom(
          encomenda,
          ajustes.modeloAudio ?? 'podcast',
          (i) => `modelo de podcast no clipe ${i}: compressão forte e nível parelho`,
        ),
      legenda && passo.legendar(encomenda, EM_BLOCO, (i) => `legenda em bloco, clipe ${i}`),
      legenda &&
        soAudio &&
        passo.exportarSrt(encomenda, 'a fala em .srt (sem imagem, a legenda vira arquivo)'),
      passo.renderizar(encomenda, `exportar para o destino ${rede}`),
    ],
  };
}

/**
 * `medir` sets both sides to 0 when there is no picture, a song's cover included, and the text
 * then says so instead of "0×0".
 */
function entrega({ formato, rede, medidas: { largura, altura } }: Encomenda): string {
  const tamanho = largura && altura ? `${largura}×${altura}` : 'sem imagem';
  return `entrega ${formato} (${rede}) — fixado no projeto, qualquer que seja o material (${tamanho})`;
}

/**
 * Gives one step per clip that the cut leaves: with 3 clips, for clips 0, 1 and 2. An adjusted
 * model wins over 'voz'.
 */
function vozLimpa(encomenda: Encomenda): Passo[] {
  return passo.tratarSom(encomenda, encomenda.ajustes.modeloAudio ?? 'voz', (i) => `voz limpa no clipe ${i}`);
}
