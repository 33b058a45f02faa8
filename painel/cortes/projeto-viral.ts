// The project that a viral cut becomes: vertical, with a caption for each spoken word.

import type { CorteViral } from '../../comum/api.ts';
import {
  cartelasNoClipe,
  comModelo,
  encadear,
  porPalavra,
  semCobrirASeguinte,
} from '../../comum/cartelas.ts';
import { type ComSom, criarSomDoCorte, novosGrupos } from '../../comum/clipes.ts';
import type { Falas } from '../../comum/falas.ts';
import {
  type Cartela,
  CLIPE_PADRAO,
  type Clipe,
  fimDoClipe,
  type PalavraCronometrada,
  type Projeto,
  TEXTO_PADRAO,
  TIPOS_DE_TRILHA,
  TRILHA_PADRAO,
  type Trilha,
} from '../../comum/projeto.ts';
import { CORES_TRILHA, projetoEmBranco } from '../app/projeto.ts';
import { chave, Tf } from '../i18n.ts';
import { nomeDoArquivo } from '../kit/formatar.ts';
import { comoNasLegendas, ditasPelosMicrofones } from './como-nas-legendas.ts';

/** What the new projects take over from the desk. */
type Mesa = {
  projeto: Projeto;
  /** The captions of the talk, which the person may have corrected. */
  legendas: readonly Cartela[];
  /** Where the files beside the talk sound, by which its microphones are known. */
  comSom?: ComSom;
  /** What was heard by now in its files. */
  falas?: Falas;
  estiloLegenda?: string;
  fonteLegenda?: string;
};

const LETRAS_DO_NOME = 40;

export function projetosDosCortes(
  cortes: readonly CorteViral[],
  caminho: string,
  destino: string,
  mesa: Mesa,
): Projeto[] {
  const { nome, resolucao, codec, codecAudio, fps, nitidez } = mesa.projeto;
  const base = nomeBase(nome || nomeDoArquivo(caminho).replace(/\.[^.]+$/, ''));
  const sons = cortes.map(criarSomDoCorte(mesa.projeto, caminho, mesa.comSom ?? new Map()));
  const escritas = comoNasLegendas(mesa.projeto, mesa.legendas, {
    caminho,
    microfones: sons.flatMap(({ microfones }) => microfones.map((microfone) => microfone.caminho)),
  });
  return cortes.map((corte, i) => {
    const { mudo, microfones } = sons[i]!;
    const branco = projetoEmBranco();
    // Linked, or a trim of the picture would leave the voices behind.
    const grupo = microfones.length > 0 && { grupo: novosGrupos(branco)(undefined) };
    const trecho = { inicio: 0, entrada: corte.de, saida: corte.ate };
    const clipe = { ...CLIPE_PADRAO, caminho, ...trecho, mudo, ...grupo };
    const [video, texto] = branco.trilhas;
    const imagem = { ...video!, clipes: [clipe] };
    const som = microfones.map((microfone, n): Trilha => {
      const { nome, altura } = TIPOS_DE_TRILHA.audio;
      const cor = CORES_TRILHA[(n + 2) % CORES_TRILHA.length]!;
      const trilha = { id: `a${n + 1}`, tipo: 'audio' as const, nome: `${nome} ${n + 1}`, cor, altura };
      return { ...TRILHA_PADRAO, ...trilha, clipes: [{ ...CLIPE_PADRAO, ...microfone, ...grupo }] };
    });
    const peloSom = ditasPelosMicrofones(
      mesa.projeto,
      { trilhas: [imagem, ...som] },
      mesa.falas ?? new Map(),
    );
    return {
      ...branco,
      ...{
        nome: Tf('{nome}-corte-{n}', { nome: base, n: i + 1 }),
        formato: '9:16',
        encaixe: 'desfoque',
        neural: null,
        destino,
      },
      ...{ resolucao, codec, codecAudio, fps, nitidez, abreEmPreto: 0, fechaEmPreto: 0 },
      trilhas: [
        imagem,
        {
          ...texto!,
          nome: chave('Legendas'),
          textos: cartelasDoCorte(escritas(corte.palavras, peloSom), clipe, mesa),
        },
        ...som,
      ],
      audio: { ...branco.audio, ducking: false, duckingTrilha: '', normalizar: null },
      ...escritasDe(mesa.projeto, [caminho, ...microfones.map((microfone) => microfone.caminho)]),
    };
  });
}

/** Captions that are made anew there need them. */
function escritasDe({ _escritas }: Projeto, arquivos: readonly string[]): Pick<Projeto, '_escritas'> {
  const suas = Object.entries(_escritas ?? {}).filter(([arquivo]) => arquivos.includes(arquivo));
  return suas.length ? { _escritas: Object.fromEntries(suas) } : {};
}

function nomeBase(nome: string): string {
  // A Mac writes the accents of a file's name as marks of their own.
  const limpo = nome.normalize('NFC').replace(/[^\p{L}\p{M}\p{N}_ -]/gu, '');
  return limpo.slice(0, LETRAS_DO_NOME) || 'cortes';
}

/** Made as all one-word captions are, from the words as the open film writes them. */
function cartelasDoCorte(
  ditas: readonly PalavraCronometrada[],
  clipe: Clipe,
  { estiloLegenda = 'viral', fonteLegenda }: Mesa,
): Cartela[] {
  const acaba = fimDoClipe(clipe);
  const cartelas = encadear(cartelasNoClipe(porPalavra(ditas, {}, Number.POSITIVE_INFINITY), clipe));
  return semCobrirASeguinte(cartelas, acaba).map((cartela) =>
    comModelo({ ...TEXTO_PADRAO, ...cartela, _ouvidaEm: clipe.caminho }, estiloLegenda, fonteLegenda),
  );
}
