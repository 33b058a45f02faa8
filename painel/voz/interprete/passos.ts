// The kinds of request that a phrase may be, in the order in which they are tried.

import { limitar } from '../../../comum/numeros.ts';
import type { IdDeFuncao } from '../../app/funcoes/palavras.ts';
import type { Idioma } from '../../i18n/consulta.ts';
import { buscar, type FuncaoFalada } from './classificar.ts';
import { curta, diz, type Frase, numeros, quantidade, tempo } from './frase.ts';
import { aproxima, contem, frasesDe, sem, tem, tira } from './texto.ts';

/** What the editor does with a value that was said, by the type of that value. */
export type ValoresDaVoz = {
  ir_para: number;
  avancar: number;
  voltar: number;
  tocar: undefined;
  pausar: undefined;
  velocidade: number;
  /** In percent. */
  volume: number;
  formato: string;
  legendar: Idioma;
  cancelar: undefined;
};

export type Acao<Nome extends keyof ValoresDaVoz = keyof ValoresDaVoz> = {
  [Uma in Nome]: { tipo: 'acao'; acao: Uma; valor?: ValoresDaVoz[Uma] };
}[Nome];

export type Resposta =
  { tipo: 'acao'; acao: 'sim' | 'nao' } | { tipo: 'acao'; acao: 'escolha'; valor: number };

export type Chamada = { tipo: 'funcao'; id: IdDeFuncao; repetir?: number };

export type Pedido = Acao | Resposta | Chamada | { tipo: 'opcoes'; opcoes: IdDeFuncao[] } | { tipo: 'nada' };

type Passo = (frase: Frase, funcoes: readonly FuncaoFalada[]) => Pedido | null;

const FORMATOS = [
  ['vertical', '9:16'],
  ['horizontal', '16:9'],
  ['quadrado', '1:1'],
  ['quatro5', '4:5'],
  ['cinema', '21:9'],
] as const;
const RAZOES = ['9:16', '16:9', '1:1', '4:5', '21:9', '2.39:1', '2:3'];

const POR_CENTO = '%|por cento|percent|pour cent|prozent|per cento|persen|パーセント|퍼센트|百分之';
const RAZAO_DITA = new RegExp(
  `(\\d{1,2}(?:\\.\\d{1,2})?) ?(?:${':|x|por|by|par|zu|per|banding|対|대|比'.normalize('NFD')}) ?(\\d{1,2})(?!\\d)`,
);
const MARCA_DE_VELOCIDADE = /(\d+(?:\.\d+)?) ?(?:x|×|vezes mais rapido|times faster)(?= |$)/;

const SALTO_PADRAO = 5;
const MAXIMO_DE_VEZES = 20;

/** The first that gives a result ends the decision, so the order is the behaviour. */
export const PASSOS: readonly Passo[] = [
  nomeInteiro,
  diretoAmbiguo,
  resposta,
  irPara,
  saltar,
  velocidade,
  volume,
  formato,
  legendar,
  direto,
  tocarOuPausar,
  qualquerFuncao,
];

/** "Remove background" is the name of a function, although "remove" alone deletes the clip. */
function nomeInteiro({ texto, voc }: Frase, funcoes: readonly FuncaoFalada[]): Pedido | null {
  if (!temVariasPalavras(texto, voc)) return null;
  const dita = funcoes.find(({ nome }) => sem(nome) === texto);
  return dita ? { tipo: 'funcao', id: dita.id, repetir: 1 } : null;
}

/** "volta o que fiz" undoes, although "volta" alone steps back. */
function diretoAmbiguo({ texto, voc }: Frase): Pedido | null {
  const { cancelar, voltar, irPara } = voc.listas;
  const [maior] = voc.diretos
    .filter(({ frase }) => temVariasPalavras(frase, voc) && tem(texto, [frase], voc))
    .filter(({ frase }) => contem(frase, [...cancelar, ...voltar, ...irPara], voc))
    .sort((a, b) => b.frase.length - a.frase.length);
  return maior ? { tipo: 'funcao', id: maior.id, repetir: 1 } : null;
}

function temVariasPalavras(frase: string, { cjk }: Frase['voc']): boolean {
  return cjk ? frase.length >= 3 : frase.includes(' ');
}

function resposta(frase: Frase): Pedido | null {
  if (diz(frase, 'cancelar') && curta(frase, 4, 8)) return { tipo: 'acao', acao: 'cancelar' };
  const valor = numeroEscolhido(frase);
  if (valor) return { tipo: 'acao', acao: 'escolha', valor };
  if (diz(frase, 'nao')) return curta(frase, 2, 6) ? { tipo: 'acao', acao: 'nao' } : null;
  return diz(frase, 'sim') && curta(frase, 3, 6) ? { tipo: 'acao', acao: 'sim' } : null;
}

/** A number from 1 to 3 that stands alone, but for fillers and a word such as "opção". */
function numeroEscolhido(frase: Frase): number | undefined {
  const { voc } = frase;
  if (diz(frase, 'seg', 'min', 'vezes', 'vel', 'vol', 'fmt') || /\d ?[x×%:]/.test(frase.texto))
    return undefined;
  const enchimentos = voc.listas.encher.filter((palavra) => !voc.num.has(palavra));
  const opcao = new RegExp(voc.listas.opcao.toSorted((a, b) => b.length - a.length).join('|'));
  const texto = tira(frase.texto, enchimentos, voc).replace(opcao, ' ');
  const ditos = numeros({ texto, voc });
  const sobra = tira(texto, [...voc.num.keys()], voc).replace(/[\d ]/g, '');
  return ditos.length === 1 && !sobra ? [1, 2, 3].find((n) => n === ditos[0]) : undefined;
}

function irPara(frase: Frase): Pedido | null {
  const { texto, voc } = frase;
  const ditas = (lista: readonly string[]) => lista.filter((uma) => tem(texto, [uma], voc));
  const destinos = ditas(voc.listas.irPara);
  const direcoes = ditas([...voc.listas.avancar, ...voc.listas.voltar]);
  const valor = tempo(frase);

  const semDirecao = destinos.length > 0 && direcoes.length === 0;
  const limite = diz(frase, 'inicio', 'fim') && curta(frase, 5, 10);
  if (valor === undefined) {
    // The "start" of "start playing" is not the start of the film.
    if (tocarOuPausar(frase)) return null;
    if ((semDirecao || limite) && diz(frase, 'inicio')) return { tipo: 'funcao', id: 'ir_inicio' };
    return (semDirecao || limite) && diz(frase, 'fim') ? { tipo: 'funcao', id: 'ir_fim' } : null;
  }
  // The "back" of "go back to" is no direction, but the "pra frente" of "pula pra frente" is one.
  const vaiAoPonto = destinos.some(
    (destino) => limite || direcoes.every((direcao) => contem(destino, [direcao], voc)),
  );
  return vaiAoPonto ? { tipo: 'acao', acao: 'ir_para', valor } : null;
}

function saltar(frase: Frase): Pedido | null {
  const paraTras = diz(frase, 'voltar');
  if (paraTras ? diz(frase, 'inicio') : !diz(frase, 'avancar')) return null;
  const segundos = tempo(frase);
  if (segundos === undefined && !diz(frase, 'seg', 'min') && !curta(frase, 3, 6)) return null;
  return { tipo: 'acao', acao: paraTras ? 'voltar' : 'avancar', valor: segundos ?? SALTO_PADRAO };
}

function velocidade(frase: Frase): Pedido | null {
  if (diz(frase, 'lenta')) return { tipo: 'acao', acao: 'velocidade', valor: 0.5 };
  const marca = MARCA_DE_VELOCIDADE.exec(frase.texto);
  // The "vezes" of "2 vezes mais rápido" asks for no repetition.
  const repete = diz({ ...frase, texto: frase.texto.replace(MARCA_DE_VELOCIDADE, ' ') }, 'vezes');
  if (!diz(frase, 'vel') && (!marca || repete)) return null;
  const fator = marca ? Number(marca[1]) : quantidade(frase);
  return fator === undefined ? null : { tipo: 'acao', acao: 'velocidade', valor: limitar(fator, 0.25, 4) };
}

function volume(frase: Frase): Pedido | null {
  if (!diz(frase, 'vol')) return null;
  const porCento = frasesDe(POR_CENTO).find((palavra) => frase.texto.includes(palavra));
  const dito = quantidade(porCento ? { ...frase, texto: frase.texto.replace(porCento, ' ').trim() } : frase);
  if (dito === undefined) return null;
  const emPorCento = dito > 2 || porCento !== undefined;
  return { tipo: 'acao', acao: 'volume', valor: limitar(emPorCento ? dito : dito * 100, 0, 200) };
}

function formato(frase: Frase): Pedido | null {
  const dita = RAZAO_DITA.exec(frase.texto)?.slice(1).join(':');
  // "cinema" alone is more often a wish for a look.
  const pedido = ([nome]: (typeof FORMATOS)[number]) =>
    diz(frase, nome) && (diz(frase, 'fmt') || (nome !== 'cinema' && curta(frase, 4, 10)));
  const valor = RAZOES.find((razao) => razao === dita) ?? FORMATOS.find(pedido)?.[1];
  return valor ? { tipo: 'acao', acao: 'formato', valor } : null;
}

function legendar(frase: Frase): Pedido | null {
  if (!diz(frase, 'leg')) return null;
  const { texto, voc } = frase;
  const cjk = voc.cjk || /\P{ASCII}/u.test(texto);
  const idioma = voc.idiomasDeFala.find(({ nomes }) => tem(texto, nomes, { cjk }));
  return idioma ? { tipo: 'acao', acao: 'legendar', valor: idioma.codigo } : null;
}

/** The longest phrase that was said exactly; failing that, the longest that was heard with a wrong letter. */
function direto(dita: Frase): Pedido | null {
  const { texto, voc } = dita;
  const porTamanho = voc.diretos.toSorted((a, b) => b.frase.length - a.frase.length);
  const achado =
    porTamanho.find(({ frase }) => tem(texto, [frase], voc)) ??
    porTamanho.find(({ frase }) => !voc.cjk && aproxima(texto, frase));
  return achado ? chamar(achado.id, dita) : null;
}

/** Only as the whole request: "corta as pausas" is no pause. */
function tocarOuPausar(frase: Frase): Pedido | null {
  const { texto, voc } = frase;
  const { encher } = voc.listas;
  // Fillers are removed first or last, since a phrase of the list may hold one: the "go" of "go on".
  const soDiz = (frases: readonly string[]) =>
    !tira(tira(texto, encher, voc), frases, voc) ||
    !tira(texto, [...frases.toSorted((a, b) => b.length - a.length), ...encher], voc);
  const acao = (['pausar', 'tocar'] as const).find((uma) => diz(frase, uma) && soDiz(voc.listas[uma]));
  return acao ? { tipo: 'acao', acao } : null;
}

function qualquerFuncao(frase: Frase, funcoes: readonly FuncaoFalada[]): Pedido | null {
  const candidatas = buscar(frase, funcoes);
  const [melhor, segunda] = candidatas;
  if (!melhor) return null;
  const { nota, cobertura } = melhor;
  const { cjk } = frase.voc;

  const forte = cjk ? nota >= 6 : nota >= 5 && cobertura >= 0.5;
  const destacada = !segunda || nota >= 1.25 * segunda.nota || nota - segunda.nota >= 4;
  if (forte && destacada) return chamar(melhor.id, frase);
  const fraca = cjk ? nota < 3 : nota < 4 || cobertura < 0.34;
  if (fraca) return null;

  const opcoes = candidatas.filter((uma) => uma.nota >= 0.4 * nota).map(({ id }) => id);
  return opcoes.length === 1 ? chamar(melhor.id, frase) : { tipo: 'opcoes', opcoes: opcoes.slice(0, 3) };
}

function chamar(id: IdDeFuncao, frase: Frase): Chamada {
  const [vezes = 1] = diz(frase, 'vezes') ? numeros(frase) : [];
  return { tipo: 'funcao', id, repetir: limitar(Math.round(vezes), 1, MAXIMO_DE_VEZES) };
}
