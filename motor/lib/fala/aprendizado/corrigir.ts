// Puts the person's own terms where recognition wrote something that sounds like them.

import { setImmediate } from 'node:timers/promises';
import type { FalaOuvida, PalavraFalada } from '../../../../comum/api.ts';
import { arredondar } from '../../../../comum/numeros.ts';
import { normalizar, type Som, semelhanca, semelhancaDeSons, somDe } from '../fonetica.ts';
import {
  comAcentos,
  comMaiusculas,
  digitosDe,
  ehFuncao,
  emDestaque,
  saoNomes,
  seDiz,
  soPalavras,
} from '../palavras.ts';
import type { Aprendizado } from './estado.ts';
import { comoSeOuve, ehMesmoNome, POSSE, semPosse } from './formas.ts';

/** From here on the words are replaced. */
export const APLICAR = 0.84;
/** From here on, and for a tie, the person is asked: words that sound alike may still be different ones. */
export const SUGERIR = 0.72;
const EMPATE = 0.04;
/** Ordinary words are mostly heard right: nothing but the same words around them says otherwise. */
const SO_SUGERIR = APLICAR - 0.01;
const MAIOR_GRUPO = 3;
/** Words on either side of a correction that tell where it holds, and how many of them must be known. */
const EM_VOLTA = 2;
const MENOR_CONTEXTO = 3;
/** From here on, what was heard is the name and no other word. */
const PARECIDO = 0.5;
/** A term that was only taught stands behind what the person corrected with their own hands. */
const FORCA_DO_TERMO = 0.97 * 0.97;

/** A corrected word lasts as long as the heard ones that it stands for, and is as loud as the loudest. */
export type Corrigida = Pick<FalaOuvida, 'palavras' | 'trocas' | 'sugestoes'>;

type Palavra = Corrigida['palavras'][number];

/** `idioma` is the one heard, whose words were mostly heard rightly. */
export async function corrigir(
  estado: Aprendizado,
  ouvidas: readonly PalavraFalada[],
  idioma: string,
): Promise<Corrigida> {
  const palavras: Palavra[] = ouvidas.map((palavra) => ({ ...palavra }));
  const procura = procurarEntre(alvosDe(estado), idioma);
  const trocas: Corrigida['trocas'] = [];
  const sugestoes: Corrigida['sugestoes'] = [];
  for (let em = 0; em < palavras.length; em++) {
    // Others get their turn: an hour of speech and a large vocabulary take a while.
    if (em % 100 === 99) await setImmediate();
    const melhor = melhorAchado(palavras, em, procura);
    if (!melhor) continue;
    const { ate, alvo, nota, empate, posse } = melhor;
    const troca = { de: texto(palavras, em, ate), para: alvo.correto, nota: arredondar(nota, 3) };
    if (nota >= APLICAR && !empate) {
      palavras.splice(em, ate - em, corrigida(palavras.slice(em, ate), alvo.correto, posse, procura));
      trocas.push(troca);
    } else {
      const motivo = empate ? 'parecido com mais de um termo seu' : 'semelhança na zona duvidosa';
      sugestoes.push({ em, ...troca, motivo });
    }
  }
  return { palavras, trocas, sugestoes };
}

/** What may stand in the text, and what it should read. With `aMao`, somebody said that it always is. */
type Alvo = {
  ouvido: Som;
  correto: string;
  certo: Som;
  contexto: Som | null;
  /** The context counts only where the heard form is a word that people say. */
  emTodaParte: boolean;
  forca: number;
  aMao: boolean;
};

/** The words from where it was looked for up to `ate`. With `posse`, the "'s" behind them is no part of the name. */
type Achado = { ate: number; alvo: Alvo; nota: number; empate: boolean; posse: boolean };

function alvosDe({ correcoes, lexico }: Aprendizado): Alvo[] {
  const corrigidos = Array.from(correcoes.values(), ({ ouvido, correto, contexto, aMao = false }) => ({
    ouvido: somDe(ouvido),
    correto,
    certo: somDe(correto),
    forca: 1,
    aMao,
    contexto: contexto === null ? null : somDe(contexto),
    emTodaParte: !aMao && semelhanca(ouvido, correto) >= PARECIDO,
  }));
  const termos = [...lexico.keys()].flatMap((correto) =>
    [...new Set([correto, comoSeOuve(correto)])].map((ouvido) => ({
      ouvido: somDe(ouvido),
      correto,
      certo: somDe(correto),
      forca: FORCA_DO_TERMO,
      contexto: null,
      emTodaParte: true,
      aMao: false,
    })),
  );
  return [...corrigidos, ...termos];
}

type Procura = {
  /** All that can win or tie in the place of some words, wherever these stand. */
  parecidos: (grupo: Som) => readonly { alvo: Alvo; nota: number }[];
  /** The heard forms that corrections are known for, without accents. */
  ouvidos: ReadonlySet<string>;
  /** The one heard. */
  idioma: string;
  /** Within a sentence, only names have capitals. */
  soNomesTemMaiuscula: boolean;
};

/** Remembers what it has found: speech repeats itself, and a large vocabulary takes its time. */
function procurarEntre(alvos: readonly Alvo[], idioma: string): Procura {
  const achados = new Map<string, ReturnType<Procura['parecidos']>>();
  return {
    idioma,
    soNomesTemMaiuscula: idioma !== 'de',
    ouvidos: new Set(alvos.filter(({ forca }) => forca === 1).map(({ ouvido }) => ouvido.normal)),
    parecidos(grupo) {
      // Without their cedillas, words that sound differently may read alike.
      const chave = `${grupo.chave} ${grupo.normal}`;
      const parecidos = achados.get(chave) ?? acharParecidos(grupo, alvos);
      achados.set(chave, parecidos);
      return parecidos;
    },
  };
}

function acharParecidos(grupo: Som, alvos: readonly Alvo[]): ReturnType<Procura['parecidos']> {
  const parecidos = [];
  for (const alvo of alvos) {
    const semelhanca = semelhancaDeSons(grupo, alvo.ouvido, (SUGERIR - EMPATE) / alvo.forca);
    if (semelhanca > 0) parecidos.push({ alvo, nota: semelhanca * alvo.forca });
  }
  return parecidos;
}

/** Every number of words is tried: the first that is good enough may hold one too many. */
function melhorAchado(palavras: readonly Palavra[], de: number, procura: Procura): Achado | null {
  let melhor: Achado | null = null;
  for (let ate = de + 1; ate <= Math.min(de + MAIOR_GRUPO, palavras.length); ate++) {
    const ouvido = texto(palavras, de, ate);
    for (const posse of POSSE.test(ouvido) ? [true, false] : [false]) {
      const achado = achar(palavras, de, ate, procura, posse);
      if (achado && achado.nota > (melhor?.nota ?? 0)) melhor = achado;
    }
  }
  return melhor;
}

function achar(
  palavras: readonly Palavra[],
  de: number,
  ate: number,
  procura: Procura,
  posse: boolean,
): Achado | null {
  const pontas = [de, ate - 1].map((i) => palavras[i]!.texto);
  // What can't be compared, such as a Japanese word, is no part of it.
  if (!pontas.every((ponta) => somDe(ponta).normal)) return null;
  const ouvido = posse ? semPosse(texto(palavras, de, ate)) : texto(palavras, de, ate);
  const grupo = somDe(ouvido);
  // The name is never the article beside it, unless that is how it was misheard before ("no benque").
  const comArtigo = ate - de > 1 && pontas.some(ehFuncao);
  if (comArtigo && !procura.ouvidos.has(grupo.normal)) {
    const artigos = palavras.slice(de, ate).findIndex((palavra) => !ehFuncao(palavra.texto));
    // Or it is a piece of the name itself: where "croix" is "Delacroix", all of "de la croix" is.
    const nome = artigos > 0 ? achar(palavras, de + artigos, ate, procura, posse) : null;
    const inteiro = nome && nome.nota >= APLICAR && !nome.empate && nome.alvo.certo.chave === grupo.chave;
    return inteiro ? nome : null;
  }
  const digitos = digitosDe(ouvido);
  const parecidos = procura
    .parecidos(grupo)
    // Figures are heard rightly, and only a name that was heard without its own may bring one ("GPT for").
    .filter(
      ({ alvo }) =>
        digitosDe(alvo.ouvido.normal) === digitos && (!digitos || digitosDe(alvo.correto) === digitos),
    );
  if (!parecidos.length) return null;
  const emVolta = somDe(emVoltaDe(palavras, de, ate, EM_VOLTA, EM_VOLTA));
  const ehNome =
    saoNomes(ouvido) || (procura.soNomesTemMaiuscula && emDestaque(ouvido, palavras[de - 1]?.texto));
  const notas = parecidos
    .map(({ alvo, nota }) => {
      // Recognition knows one spelling of a name: whoever is called Matheus would be a Mateus in every film.
      const mesmoNome = ehNome && ehMesmoNome(ouvido, alvo.correto);
      const seDisse = !mesmoNome && seDiz(ouvido, alvo.correto, [procura.idioma]);
      if (seDisse && alvo.ouvido.normal === grupo.normal && valeParaComum(alvo, palavras, de, ate))
        return { alvo, nota };
      const lugar = seDisse || !alvo.emTodaParte ? alvo.contexto : null;
      const peloContexto = lugar ? 0.62 + 0.38 * semelhancaDeSons(emVolta, lugar) : 1;
      const notaAli = nota * peloContexto;
      return { alvo, nota: seDisse && notaAli >= APLICAR ? SO_SUGERIR : notaAli };
    })
    .sort((a, b) => b.nota - a.nota);
  const [melhor] = notas;
  if (!melhor || melhor.nota < SUGERIR) return null;
  const { alvo, nota } = melhor;
  if (jaCerto(palavras, de, ate, alvo) || sobraNaFrente(palavras, de, ate, alvo)) return null;
  // However often the person taught the winner, another term as near as that makes it a question.
  const empate = notas.some(
    (outra) => outra.nota > nota - EMPATE && outra.alvo.certo.normal !== alvo.certo.normal,
  );
  return { ate, alvo, nota, empate, posse };
}

/** Whether the same words stand around it as where it was corrected. There, a caption may have shown fewer of them. */
function valeParaComum(
  { contexto, aMao }: Alvo,
  palavras: readonly Palavra[],
  de: number,
  ate: number,
): boolean {
  if (!contexto) return aMao;
  const quantas = quantasPalavras(contexto);
  const todas = Math.min(de, EM_VOLTA) + Math.min(palavras.length - ate, EM_VOLTA);
  if (quantas < Math.min(todas, MENOR_CONTEXTO)) return false;
  return [0, 1, EM_VOLTA].some((antes) => {
    const iguais = somDe(emVoltaDe(palavras, de, ate, antes, quantas - antes));
    return semelhancaDeSons(iguais, contexto) >= APLICAR;
  });
}

/** The words that tell where one was misheard that people say; null where these are too few, or more than stand beside it. */
export function lugarDe(ouvido: string, contexto: string): string | null {
  const palavras = contexto.split(/\s+/).filter(normalizar);
  const partes = normalizar(ouvido).split(/\s+/);
  const em = palavras.findIndex((_, i) =>
    partes.every((parte, k) => normalizar(palavras[i + k] ?? '') === parte),
  );
  // Somebody has sent the sentence in which it was heard.
  if (em >= 0) {
    palavras.splice(em + partes.length + EM_VOLTA);
    palavras.splice(em, partes.length);
    palavras.splice(0, em - EM_VOLTA);
  }
  const bastam = palavras.length >= MENOR_CONTEXTO && palavras.length <= 2 * EM_VOLTA;
  return bastam ? palavras.join(' ') : null;
}

function quantasPalavras({ normal }: Som): number {
  return normal ? normal.split(/\s+/).length : 0;
}

function emVoltaDe(
  palavras: readonly Palavra[],
  de: number,
  ate: number,
  antes: number,
  depois: number,
): string {
  return texto([...palavras.slice(Math.max(0, de - antes), de), ...palavras.slice(ate, ate + depois)]);
}

/** Whether the right form is there already: as these words, among them or around them ("Tesla" Motors). */
function jaCerto(palavras: readonly Palavra[], de: number, ate: number, { certo, correto }: Alvo): boolean {
  const tamanho = certo.normal.split(/\s+/).length;
  const acentuado = comAcentos(correto);
  for (let inicio = Math.max(0, de - tamanho + 1); inicio < ate; inicio++) {
    const ali = texto(palavras, inicio, inicio + tamanho);
    for (const escrito of [ali, semPosse(ali), ali.replace(ELISAO, '')]) {
      // Captions are also corrected in capitals without their accents.
      const iguais = acentuado === certo.normal || comAcentos(escrito) === acentuado;
      if (iguais && somDe(escrito).normal === certo.normal) return true;
    }
  }
  return false;
}

/** Beside a long name a short word changes the sound so little that it would be taken for a part of it. */
function sobraNaFrente(palavras: readonly Palavra[], de: number, ate: number, { ouvido }: Alvo): boolean {
  const semPrimeira = somDe(texto(palavras, de + 1, ate));
  return semelhancaDeSons(semPrimeira, ouvido) > semelhancaDeSons(somDe(texto(palavras, de, ate)), ouvido);
}

function corrigida(grupo: readonly Palavra[], correto: string, posse: boolean, { idioma }: Procura): Palavra {
  const { texto, ate } = grupo.at(-1)!;
  const fim = `${posse ? POSSE.exec(texto)![1]!.toLowerCase() : ''}${FIM_DE_FRASE.exec(texto)?.[0] ?? ''}`;
  // Ordinary words have a capital where a sentence begins.
  const comeca = soPalavras(correto, idioma) && comMaiusculas(grupo[0]!.texto);
  const escrito = comeca ? correto[0]!.toUpperCase() + correto.slice(1) : correto;
  const nivel = Math.max(...grupo.map((palavra) => palavra.nivel ?? Number.NaN));
  const comeco = COMECO_DE_FRASE.exec(grupo[0]!.texto)?.[0] ?? '';
  return {
    texto: comeco + escrito + (FIM_DE_FRASE.test(correto) ? '' : fim),
    de: grupo[0]!.de,
    ate,
    corrigido: true,
    ...(Number.isFinite(nivel) && { nivel }),
  };
}

function texto(palavras: readonly Palavra[], de = 0, ate = palavras.length): string {
  return palavras
    .slice(de, ate)
    .map((palavra) => palavra.texto)
    .join(' ');
}

/** French and Italian join a short word to the name behind it: "d'Aline", "l'Ubisoft". */
const ELISAO = /^\p{L}{1,5}['’](?=\p{L})/u;
/** With the quotes and brackets around a word. Signs such as "$" and "@" belong to the word itself. */
const COMECO_DE_FRASE = /^["'¿¡\p{Ps}\p{Pi}\p{Pf}]+/u;
const FIM_DE_FRASE = /[\xa0\u202f]?[.,;:!?…、。！？"'\p{Pe}\p{Pi}\p{Pf}]+$/u;
