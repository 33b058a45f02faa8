// The project that a viral cut becomes: vertical, the film's own clips that play it, and a caption for each spoken word.

import type { CorteViral } from '../../comum/api.ts';
import {
  cartelasNoClipe,
  comModelo,
  comVisual,
  ehLegenda,
  encadear,
  levarDeixadas,
  porPalavra,
  quemDizEm,
  semCobrirASeguinte,
  semTraducao,
  visualDasLegendas,
} from '../../comum/cartelas.ts';
import {
  type ComSom,
  ligarGravadosJuntos,
  microfonesDe,
  segundoDoArquivo,
  trechoNoClipe,
} from '../../comum/clipes.ts';
import { clipesOuvidos, type Falas } from '../../comum/falas.ts';
import { arredondar } from '../../comum/numeros.ts';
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
import { copiar } from '../../comum/registro.ts';
import { type FalaNoFilme, falaNoFilme, noFilme } from '../../comum/virais.ts';
import { CORES_TRILHA, projetoEmBranco } from '../app/projeto.ts';
import { chave, Tf } from '../i18n.ts';
import { nomeDoArquivo } from '../kit/formatar.ts';
import { comoNasLegendas, ditasPelosMicrofones } from './como-nas-legendas.ts';
import { trechoDoFilme } from './trecho-do-filme.ts';

/** What the new projects take over from the desk. */
type Mesa = {
  projeto: Projeto;
  /** The captions of the talk, which the person may have corrected. */
  legendas: readonly Cartela[];
  /** Where the files beside the talk sound, by which its microphones are known. */
  comSom?: ComSom;
  /** What was heard by now in its files. */
  falas?: Falas;
  /** The sounds that may be songs. */
  cancoes?: ReadonlySet<Clipe>;
  /** The look of the cuts where the film has no captions. */
  estiloLegenda?: string | undefined;
  fonteLegenda?: string | undefined;
};

const LETRAS_DO_NOME = 40;

export function projetosDosCortes(
  cortes: readonly CorteViral[],
  caminho: string,
  destino: string,
  mesa: Mesa,
): Projeto[] {
  const { projeto } = mesa;
  const { nome, resolucao, codec, codecAudio, fps, nitidez, denoise, grao, marca } = projeto;
  const base = nomeBase(nome || nomeDoArquivo(caminho).replace(/\.[^.]+$/, ''));
  const comSom = mesa.comSom ?? new Map();
  const microfones = microfonesDe(projeto, caminho, comSom);
  const arquivos = [caminho, ...microfones.keys()];
  const { tocados } = falaNoFilme(projeto, caminho, microfones);
  const legendas = ondeSaoDitas(mesa);
  const escritas = comoNasLegendas(projeto, legendas, { caminho, microfones: [...microfones.keys()] });
  return cortes.map((corte, i) => {
    const branco = projetoEmBranco();
    const trecho = { inicio: corte.de, fim: corte.ate };
    const trilhas = trechoDoFilme(projeto, noFilme(tocados(trecho)), {
      vozes: arquivos,
      cancoes: mesa.cancoes,
    });
    const filme = { trilhas };
    deixarOuvir(filme, caminho);
    ligarMicrofones(filme, caminho, comSom);
    const fala = falaNoFilme(filme, caminho, microfones);
    const tocam = fala.tocados(trecho).map(({ clipe }) => clipe);
    const peloSom = ditasPelosMicrofones(projeto, { filme, tocam, arquivos }, mesa.falas ?? new Map());
    const textos = cartelasDoCorte(escritas(corte.palavras, peloSom), { ...fala, tocam }, mesa);
    const [imagens, sons] = [true, false].map((sim) =>
      trilhas.filter(({ tipo }) => (tipo === 'video') === sim),
    );
    const legendas: Trilha = { ...branco.trilhas[1]!, nome: chave('Legendas'), textos };
    return {
      ...branco,
      nome: Tf('{nome}-corte-{n}', { nome: base, n: i + 1 }),
      formato: '9:16',
      encaixe: projeto.formato === '9:16' ? projeto.encaixe : 'desfoque',
      neural: null,
      destino,
      resolucao,
      codec,
      codecAudio,
      fps,
      nitidez,
      denoise,
      grao,
      marca: copiar(marca),
      abreEmPreto: 0,
      fechaEmPreto: 0,
      trilhas: numeradas([...imagens!, legendas, ...sons!]),
      audio: { ...branco.audio, ducking: false, duckingTrilha: '', normalizar: null },
      ...escritasDe(projeto, arquivos),
    };
  });
}

/** The studio leaves captions behind, and then they tell of no word which clip says it. The open film keeps them as they are. */
function ondeSaoDitas({ projeto, legendas, falas = new Map() }: Mesa): Cartela[] {
  const trilhas = copiar(projeto.trilhas).map((trilha) => ({ ...trilha, textos: [] }));
  const trilha: Trilha = { ...TRILHA_PADRAO, tipo: 'texto', textos: copiar([...legendas]) };
  levarDeixadas({ trilhas: [...trilhas, trilha] }, falas);
  return trilha.textos;
}

/** In a film that a song alone is heard in, the talk was muted. Its shorts are still about what is said. */
function deixarOuvir(filme: Pick<Projeto, 'trilhas'>, caminho: string): void {
  if (clipesOuvidos(filme).length) return;
  for (const trilha of filme.trilhas)
    for (const clipe of trilha.clipes.filter((um) => um.caminho === caminho)) {
      trilha.mudo = false;
      Object.assign(clipe, { mudo: false, volume: clipe.volume || 1 });
    }
}

/** Or a trim of the picture would leave the voices behind. */
function ligarMicrofones(filme: Pick<Projeto, 'trilhas'>, caminho: string, comSom: ComSom): void {
  const lugares = filme.trilhas.flatMap((trilha) =>
    trilha.tipo === 'video' ? trilha.clipes.map((clipe) => ({ trilha, clipe })) : [],
  );
  const daCamera = lugares.filter(({ clipe }) => clipe.caminho === caminho);
  ligarGravadosJuntos(filme, daCamera, comSom);
}

/** As in a new project, whatever they were called in the film. */
function numeradas(trilhas: readonly Trilha[]): Trilha[] {
  return trilhas.map((trilha, i) => {
    const { tipo } = trilha;
    const { nome, altura } = TIPOS_DE_TRILHA[tipo];
    const n = trilhas.slice(0, i + 1).filter((uma) => uma.tipo === tipo).length;
    const cor = CORES_TRILHA[i % CORES_TRILHA.length]!;
    const seu = tipo === 'texto' ? trilha.nome : `${nome} ${n}`;
    const { _alturaAntes, ...resto } = trilha;
    return { ...resto, id: `${tipo[0]}${n}`, nome: seu, cor, altura };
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

/**
 * Made as all one-word captions are, from the words as the open film writes them. `tocam` are the clips of the short that say
 * them.
 */
function cartelasDoCorte(
  escritas: readonly PalavraCronometrada[],
  { tocam, ouvida }: { tocam: readonly Clipe[]; ouvida: FalaNoFilme['ouvida'] },
  { legendas, estiloLegenda = 'viral', fonteLegenda }: Mesa,
): Cartela[] {
  const visual = visualDasLegendas(semTraducao(legendas.filter(ehLegenda)));
  const quemDiz = quemDizEm(tocam);
  const ditas = escritas
    .flatMap((escrita) => {
      const noArquivo = { inicio: escrita.de, fim: escrita.ate };
      const clipe = quemDiz(noArquivo);
      if (!clipe) return [];
      const { inicio: de, fim: ate } = trechoNoClipe(clipe, noArquivo);
      if (!ouvida((de + ate) / 2)) return [];
      return { clipe, dita: { ...escrita, de, ate, aos: [escrita.de, escrita.ate] as const } };
    })
    .sort((a, b) => a.dita.de - b.dita.de);
  const acaba = Math.max(0, ...tocam.map(fimDoClipe));
  const curto = { ...CLIPE_PADRAO, saida: acaba };
  const palavras = ditas.map(({ dita }) => dita);
  const cartelas = encadear(cartelasNoClipe(porPalavra(palavras, {}, Number.POSITIVE_INFINITY), curto));
  return semCobrirASeguinte(cartelas, acaba).map((cartela) => {
    const longe = ({ dita }: (typeof ditas)[number]): number => Math.abs(dita.de - cartela.inicio);
    const { clipe } = ditas.reduce((perto, uma) => (longe(uma) < longe(perto) ? uma : perto));
    const ouvida = {
      _ouvidaEm: clipe.caminho,
      _ouvidaAos: arredondar(segundoDoArquivo(clipe, cartela.inicio), 2),
    };
    const nova = { ...TEXTO_PADRAO, ...cartela, ...ouvida };
    // Where somebody has moved them to suits the film's own shape.
    if (visual) return comVisual(nova, { ...visual, deslocaX: 0, deslocaY: 0 });
    return comModelo(nova, estiloLegenda, fonteLegenda);
  });
}
