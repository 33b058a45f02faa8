// Gives every field of a raw project a value of the kind that its type promises: text for text, a number for a
// number. A program that reads one field wrongly written would otherwise stop in the middle of its work.

import { PADRAO as CHAVE_PADRAO, CURVAS, lerMomento } from '../chaves.ts';
import type { FadeCortado } from '../clipes.ts';
import { COR_PADRAO } from '../cor.ts';
import type { Nomeados } from '../limites.ts';
import { numero } from '../numeros.ts';
import { ehRegistro, emBranco, escrito, type Registro, registro, registros } from '../registro.ts';
import { CLIPE_PADRAO, PROJETO_PADRAO, TEXTO_PADRAO, TRILHA_PADRAO } from './padroes.ts';
import type { Trecho } from './tempo.ts';
import type {
  Cartela,
  Chave,
  ChaveDeRosto,
  Clipe,
  Cor,
  Escrita,
  Marca,
  ModoDeFazer,
  PalavraCronometrada,
  Projeto,
  Risco,
  Roda,
  Rosto,
  Trilha,
} from './tipos.ts';

/** The value as the field's kind, or undefined for one that says nothing: the field then takes its default. */
type Leitor = (valor: unknown) => unknown;

type Simples = string | number | boolean;
/** A field that always holds a text, a number or a boolean is read as its default is; each other one needs a row. */
type Leitores<T> = { [c in keyof Nomeados<T> as Nomeados<T>[c] extends Simples ? never : c]-?: Leitor } & {
  /**
   * Optional rows are for simple fields whose reader by default isn't enough, such as the colour
   * of a track.
   */
  [c in keyof Nomeados<T>]?: Leitor;
};

const MODOS_DE_FAZER: readonly ModoDeFazer[] = ['gravado', 'narrado', 'composto'];

/**
 * An empty text is a value and stays. Anything else that yields no text, such as a record, says
 * nothing, and the field goes.
 */
const texto: Leitor = (valor) => (valor === '' ? '' : escrito(valor) || undefined);
const logico: Leitor = (valor) => (emBranco(valor) ? undefined : Boolean(valor));
/**
 * NaN as the fallback tells an unreadable value from a real 0, which has to stay.
 */
const numerico: Leitor = (valor) => {
  const lido = numero(valor, Number.NaN);
  return Number.isNaN(lido) ? undefined : lido;
};
const lista: Leitor = (valor) => (Array.isArray(valor) ? valor : undefined);
/** What another rule of the normaliser repairs. */
const outraRegra: Leitor = (valor) => valor;
/**
 * For fields in which null is an answer of its own. Without this wrapper the reader would see the
 * null and could have the field deleted.
 */
const ouNulo =
  (ler: Leitor): Leitor =>
  (valor) =>
    valor === null ? null : ler(valor);

/** A field of the clip, now and before it was changed for a while. */
const agoraEAntes: Leitor = (valor) => {
  // Both numbers or nothing: with one missing, the whole pair goes.
  const { agora, antes } = registro(valor);
  const tempos = { agora: numerico(agora), antes: numerico(antes) };
  return Object.values(tempos).includes(undefined) ? undefined : tempos;
};

const laco: Leitor = (valor) => {
  const { plano, segundo, atraso, longe, seu, dura } = registro(valor);
  const lido = {
    plano: texto(plano),
    segundo: numerico(segundo),
    atraso: numerico(atraso),
    longe: numerico(longe),
  };
  // An empty plano is a text and not undefined, so it needs its own check. seu and dura are
  // optional and don't decide whether the record stays.
  if (!lido.plano || Object.values(lido).includes(undefined)) return undefined;
  return {
    ...lido,
    ...(seu === true && { seu }),
    ...(numero(dura) > 0 && { dura: numero(dura) }),
  };
};

/** By the kind of a field's default. A key without one is foreign, and stays as it came. */
const LEITOR_DE: Readonly<Record<string, Leitor>> = { string: texto, number: numerico, boolean: logico };

const DO_PROJETO: Leitores<Projeto> = {
  neural: texto,
  destino: texto,
  rede: texto,
  historico: lista,
  modelo: logico,
  _formatoEscolhido: logico,
  _arquivoAnterior: texto,
  _edicaoDeAgente: texto,
  // Files whose list comes out empty are left out, and the field goes when no file remains.
  _escritas: (valor) => {
    const listas = Object.entries(registro(valor)).map(([arquivo, lista]) => [arquivo, escritas(lista)]);
    const cheias = listas.filter(([, lista]) => lista?.length);
    return cheias.length ? Object.fromEntries(cheias) : undefined;
  },
  _versoes: (valor) => {
    const lidas = Object.entries(registro(valor)).filter(([, versao]) => texto(versao));
    return lidas.length ? Object.fromEntries(lidas) : undefined;
  },
  // Without a list of paths the whole record goes. The four names go through escrito and not
  // texto, so that an absent one is an empty text and the record keeps all its fields.
  _rapido: (valor) => {
    const { caminhos, receita, gancho, legenda, corte } = registro(valor);
    if (!Array.isArray(caminhos)) return undefined;
    const [r, g, l, c] = [receita, gancho, legenda, corte].map(escrito);
    return { caminhos: caminhos.map(escrito), receita: r, gancho: g, legenda: l, corte: c };
  },
  // What is no list passes through unchanged; within a list, entries that are no records fall out.
  trilhas: (valor) => (Array.isArray(valor) ? registros(valor).map(acertarTrilha) : valor),
  audio: (valor) => acertar(registro(valor), PROJETO_PADRAO.audio, DO_AUDIO),
  marca: (valor) => acertar(registro(valor), PROJETO_PADRAO.marca, DA_MARCA),
};

/** With what version 1 kept there. */
const DO_AUDIO: Leitores<Projeto['audio']> & Record<'musica' | 'voz' | 'envelope' | 'fadeSaida', Leitor> = {
  normalizar: numerico,
  soAMusica: logico,
  musica: texto,
  voz: texto,
  envelope: texto,
  fadeSaida: numerico,
};

/**
 * This table can be empty because the default of each field picks its reader. The type would
 * demand a row for a field of another kind.
 */
const DA_MARCA: Leitores<Marca> = {};

/**
 * The colour is read by escrito because texto would have a null deleted, and the track would then
 * get the default colour instead of that of its place.
 */
const DA_TRILHA: Leitores<Trilha> = {
  // An empty colour is that of the track's place.
  cor: escrito,
  altura: outraRegra,
  clipes: (valor) => registros(valor).map(acertarClipe),
  textos: (valor) => registros(valor).map(acertarCartela),
  envelope: texto,
  mostrarEnvelope: logico,
  pan: numerico,
  _alturaAntes: numerico,
};

/**
 * The Record adds the names of the loose colour fields, which the type Clipe doesn't list. Rows
 * with outraRegra let the value through as it is.
 */
const DO_CLIPE: Leitores<Clipe> & Record<'brilho' | 'contraste' | 'saturacao' | 'temperatura', Leitor> = {
  saida: outraRegra,
  audio: (valor) => (ehRegistro(valor) ? valor : undefined),
  // For a value that is no list, lista answers undefined, which && hands on, so the field goes. An
  // empty list is truthy and stays.
  chaves: (valor) => lista(valor) && registros(valor).map(acertarChave),
  cor: (valor) => (ehRegistro(valor) ? acertar(valor, COR_PADRAO, DA_COR) : undefined),
  recorte: outraRegra,
  chroma: outraRegra,
  id: texto,
  rosto: ouNulo((valor) => (ehRegistro(valor) ? acertar({ chaves: [], ...valor }, {}, DO_ROSTO) : undefined)),
  _duracaoArquivo: ouNulo(numerico),
  _canais: numerico,
  _arranjo: texto,
  _id: texto,
  grupo: texto,
  _crossfadeAuto: logico,
  _escolhidaEm: numerico,
  // Each edge is judged alone: one that lacks a number falls out and the other remains.
  _naPausa: (valor) => {
    const bordas = Object.entries(registro(valor)).flatMap(([borda, lida]) => {
      const { agora, antes } = registro(lida);
      const tempos = { agora: numerico(agora), antes: numerico(antes) };
      return Object.values(tempos).includes(undefined) ? [] : [[borda, tempos]];
    });
    return bordas.length ? Object.fromEntries(bordas) : undefined;
  },
  _duraMais: numerico,
  _fadesCortados: (valor) => {
    const cortes = Object.entries(registro(valor)).map(([campo, corte]) => [campo, corteDeFade(corte)]);
    return cortes.length ? Object.fromEntries(cortes) : undefined;
  },
  // The part is a stretch of the move in fractions, with 0 <= de < ate <= 1. From 0.5 to 1 holds;
  // from 0.5 to 0.5 is empty and refused.
  _parteDoMovimento: (valor) => {
    const { movimento, de, ate } = registro(valor);
    const parte = { movimento: texto(movimento), de: numero(de), ate: numero(ate) };
    return parte.movimento && parte.de >= 0 && parte.de < parte.ate && parte.ate <= 1 ? parte : undefined;
  },
  // A frame without a positive proporcao is dropped. A missing encaixe stays missing and gets no
  // default here, because its absence still decides whether the ready move takes effect.
  _quadroDasChaves: (valor) => {
    const { proporcao, encaixe, presas } = registro(valor);
    if (!(numero(proporcao) > 0)) return undefined;
    return {
      proporcao: numero(proporcao),
      ...(texto(encaixe) ? { encaixe: texto(encaixe) } : {}),
      ...(presas ? { presas: true } : {}),
    };
  },
  _rampaCortada: (valor) => {
    const { escrita, exata } = registro(valor);
    return texto(escrita) && texto(exata) ? { escrita, exata } : undefined;
  },
  _plano: texto,
  _tomadaDesde: numerico,
  _laco: laco,
  _cedeu: agoraEAntes,
  _comecava: agoraEAntes,
  _porFechar: (valor) => {
    const { encurtou, fim, seguinte } = registro(valor);
    const tempos = { encurtou: numerico(encurtou), fim: numerico(fim), seguinte: numerico(seguinte) };
    return Object.values(tempos).includes(undefined) ? undefined : tempos;
  },
  // Answers the listed mode that equals the value; find gives undefined for any other, and the
  // field goes.
  _feito: (valor) => MODOS_DE_FAZER.find((modo) => modo === valor),
  _narra: texto,
  _simplesMusica: logico,
  _posta: (valor) => {
    const { volume, voz } = registro(valor);
    const posta = { volume: numerico(volume), voz: texto(voz) };
    return Object.values(posta).includes(undefined) ? undefined : posta;
  },
  _falaCom: texto,
  // The field comes in two forms. Records are strokes with times, and those that don't last are
  // filtered out. A plain list holds marks, which say something only if a 0 is among them: [1, 0]
  // stays, [1, 1] is dropped.
  textoCortado: (valor) => {
    const riscos = registros(valor).map(acertarRisco);
    if (riscos.length) return riscos.filter(({ de, ate }) => de < ate);
    const marcas = Array.isArray(valor) ? valor.map((marca) => numero(marca)) : [];
    return marcas.includes(0) ? marcas : undefined;
  },
  _silencios: trechos,
  _trechosComSom: trechos,
  _legendasGuardadas: (valor) => {
    const guardadas = registros(valor).map(acertarCartela);
    return guardadas.length ? guardadas : undefined;
  },
  _erroMidia: texto,
  // Version 1 kept these loose on the clip.
  brilho: numerico,
  contraste: numerico,
  saturacao: numerico,
  temperatura: numerico,
};

const DO_ROSTO: Leitores<Rosto> = { chaves: chavesDeRosto, cobertura: numerico, L: numerico, A: numerico };

const DA_COR: Leitores<Cor> = { sombras: roda, medios: roda, altas: roda };

const DA_CHAVE: Leitores<Chave> = {
  // Object.hasOwn refuses names such as 'toString', which a plain lookup would find on the table's
  // prototype.
  curva: (valor) => (typeof valor === 'string' && Object.hasOwn(CURVAS, valor) ? valor : undefined),
  _momento: lerMomento,
};

const DA_CARTELA: Leitores<Cartela> = {
  fim: outraRegra,
  palavras: outraRegra,
  ritmo: texto,
  porPalavra: logico,
  origem: texto,
  clipe: texto,
  fonteSrt: texto,
  pedido: texto,
  // null would be stored as a value; undefined has the field deleted.
  _ditas: (valor) => palavrasCronometradas(valor) ?? undefined,
  fimOriginal: numerico,
  _cedeu: (valor) => {
    const [inicio, fim, de, ate] = ['inicio', 'fim', 'de', 'ate'].map((campo) =>
      numero(registro(valor)[campo]),
    );
    return ehRegistro(valor) ? { inicio, fim, de, ate } : undefined;
  },
  _ouvidaEm: texto,
  _ouvidaAos: numerico,
  // Only arquivo is required. Times that can't be read take the fallback of numero and don't cost
  // the record.
  _traduz: (valor) => {
    const { arquivo, ...tempos } = registro(valor);
    const [inicio, fim, aos] = [numero(tempos.inicio), numero(tempos.fim), numero(tempos.aos)];
    const daLinha = { em: numero(tempos.em), dura: numero(tempos.dura) };
    return texto(arquivo) ? { arquivo, inicio, fim, aos, ...daLinha } : undefined;
  },
  _afastada: numerico,
  _narrada: texto,
  _laco: laco,
  _formato: texto,
  _menorEm: (valor) => {
    const { formato, tamanho, inteiro } = registro(valor);
    return texto(formato) ? { formato, tamanho: numero(tamanho), inteiro: numero(inteiro) } : undefined;
  },
  _aparada: logico,
};

/** These change the record that is given, which nobody else may hold. */
export function acertarProjeto(dados: Registro): Registro {
  // Version 1 held its clips and cards without tracks.
  const { clipes, textos } = dados;
  // Converted only where present, so that a project with tracks doesn't gain empty lists.
  if (clipes) dados.clipes = registros(clipes).map(acertarClipe);
  if (textos) dados.textos = registros(textos).map(acertarCartela);
  return acertar(dados, PROJETO_PADRAO, DO_PROJETO);
}

export function acertarClipe(dados: Registro): Registro {
  return acertar(dados, CLIPE_PADRAO, DO_CLIPE);
}

export function acertarCartela(dados: Registro): Registro {
  return acertar(dados, TEXTO_PADRAO, DA_CARTELA);
}

/** Null without a word that says something and lasts. */
export function palavrasCronometradas(valor: unknown): PalavraCronometrada[] | null {
  // The text is trimmed before the filter, so a blank one counts as empty. Each word is built
  // anew, which drops foreign fields, and posta and calou appear only when they are exactly true.
  const palavras = registros(valor)
    .map(({ texto, de, ate, posta, calou, ouvida, aos }): PalavraCronometrada => {
      const tempos = { de: numero(de), ate: numero(ate) };
      return {
        texto: escrito(texto).trim(),
        ...tempos,
        ...(posta === true && { posta }),
        ...(calou === true && { calou }),
        ...(typeof ouvida === 'string' && { ouvida }),
        ...(Array.isArray(aos) && { aos: [numero(aos[0]), numero(aos[1])] as const }),
      };
    })
    .filter(({ texto, de, ate }) => texto && ate > de);
  return palavras.length ? palavras : null;
}

/**
 * A passage without a text keeps its times and has no texto field at all.
 */
function escritas(valor: unknown): Escrita[] {
  return registros(valor).map(({ inicio, fim, texto }) => ({
    inicio: numero(inicio),
    fim: numero(fim),
    ...(escrito(texto) && { texto: escrito(texto) }),
  }));
}

function acertarTrilha(dados: Registro): Registro {
  return acertar(dados, TRILHA_PADRAO, DA_TRILHA);
}

function acertarChave(dados: Registro): Registro {
  // Unlike a clip, a key is completed right here: { escala: '2' } gets t 0 and the default of each
  // other field. The defaults come first in the spread, so that values which were read win over
  // them.
  const padrao = { t: 0, ...CHAVE_PADRAO };
  return { ...padrao, ...acertar(dados, padrao, DA_CHAVE) };
}

function acertarRisco({ de, ate, primeira, ultima }: Registro): Risco {
  return { de: numero(de), ate: numero(ate), primeira: escrito(primeira), ultima: escrito(ultima) };
}

/**
 * No readable stretch gives undefined and not an empty list, so the field is left out.
 */
function trechos(valor: unknown): Trecho[] | undefined {
  const lidos = registros(valor).map(({ inicio, fim }) => ({ inicio: numero(inicio), fim: numero(fim) }));
  return lidos.length ? lidos : undefined;
}

function chavesDeRosto(valor: unknown): Registro[] {
  const padrao: ChaveDeRosto = { t: 0, x: 0.5, y: 0.5 };
  // A key that lacks x or y gets 0.5 for it.
  return registros(valor).map((chave) => ({ ...padrao, ...acertar(chave, padrao, {}) }));
}

function corteDeFade(valor: unknown): Registro {
  const padrao: FadeCortado = { dentro: 0, antes: 0, depois: 0 };
  const { segue } = registro(valor);
  return { ...padrao, ...acertar(registro(valor), padrao, {}), ...(segue === true && { segue }) };
}

/**
 * The zeros only tell the kind of each field and aren't filled in: { r: 0.2 } comes back without g
 * and b.
 */
function roda(valor: unknown): Registro {
  const padrao: Required<Roda> = { r: 0, g: 0, b: 0 };
  return acertar(registro(valor), padrao, {});
}

/**
 * Reads the fields that dados has, by their row in leitores or else by the kind of their default.
 * Absent fields stay absent, as defaults are added elsewhere. A field in neither table keeps its
 * value. The record is changed in place and returned.
 */
function acertar(
  dados: Registro,
  padrao: Readonly<Registro>,
  leitores: Readonly<Record<string, Leitor>>,
): Registro {
  // Object.keys is a list made beforehand, so deleting fields during the loop doesn't disturb it.
  for (const campo of Object.keys(dados)) {
    // A foreign field may be called "valueOf", which every table has, too.
    const conhecido = Object.hasOwn(leitores, campo) || Object.hasOwn(padrao, campo);
    // A default that is null or a record has no entry in LEITOR_DE. Without a row such a field
    // would pass unread, which is why the type Leitores demands one.
    const ler = conhecido ? (leitores[campo] ?? LEITOR_DE[typeof padrao[campo]]) : undefined;
    const lido = ler ? ler(dados[campo]) : dados[campo];
    // The field has to be deleted and not set to undefined, since an own undefined would cover the
    // default when this record is spread over it.
    if (lido === undefined) delete dados[campo];
    else dados[campo] = lido;
  }
  return dados;
}
