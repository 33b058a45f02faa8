// What a person expects of a film after any command, whatever came before: of its sound, its pictures and what is written.
// Each rule answers with a sentence for each place that breaks it.

import { segundoDoArquivo } from '../comum/clipes.ts';
import { janelas } from '../comum/legendas.ts';
import { clipeSoa, trilhaSoa } from '../comum/ouvidos.ts';
import { palavrasDe } from '../comum/palavras.ts';
import {
  type Cartela,
  type Clipe,
  emAmbos,
  emComum,
  fimDaImagem,
  fimDoClipe,
  MENOR_CORTE,
  type Projeto,
  porInicio,
  type Trecho,
  type Trilha,
  tempoParado,
  trechoDoClipe,
} from '../comum/projeto.ts';
import { temTransicao } from '../comum/transicoes.ts';
import { DA_TIMELINE, type Efeito } from './comandos.ts';
import { LEGENDAS } from './comandos-de-legenda.ts';
import { DE_PLANO, MAIS_LONGO } from './comandos-de-plano.ts';
import { DE_TEMPO } from './comandos-de-tempo.ts';
import { filmesDe, ondeSeVeriam, oQueSeVe, saiuDoFilme } from './onde-se-ve.ts';
import {
  ehPorCima,
  FALA,
  FRASES,
  falaDoArquivo,
  LAPELA,
  noMomento,
  nomeDe,
  type Ouvida,
  ouvidasEm,
} from './ouvir-e-ver.ts';
import { REGRAS_DOS_PLANOS } from './regras-dos-planos.ts';

/** Seconds. Times are stored to the hundredth, or to the thousandth. */
const QUASE = 0.011;
const BEIRA = 0.05;
/** Seconds that a picture may reach over the next film and still leave with the one that is taken out. */
const PONTA = 0.5;
/** Seconds. What is shorter counts as an effect, which is heard at its moment. */
const MENOR_VOZ = 1.5 - QUASE;

/** The commands that make the film shorter or longer, and take along what lies over it. */
const LEVAM_JUNTO: ReadonlySet<string> = new Set([
  ...['cortar pausas', 'riscar uma palavra', 'riscar em vários clipes', 'cortar_pausas'],
  ...['acelerar no modo Simples', 'aparar no modo Simples', ...Object.keys(DE_TEMPO)],
  ...['ajustar_clipe mais curto', 'ajustar_clipe mais rápido', 'ajustar_clipe mais tarde', 'rampa_clipe'],
  ...['remover_clipe', 'Delete no modo Simples'],
]);
const TIRAM_CLIPES = /^(remover_clipe|Delete|recortar)/;
/** Songs, and the photo behind the film. */
const FICAM = /^(canção|musica|foto)/;
/** These leave holes on purpose. */
const DEIXAM_PRETO = /^arrastar|que nada diz|^ajustar_clipe mais tarde/;

export const TITULO_DO_FILME = 'o filme';

/** What the film must say and write now. */
export type Esperado = {
  ditas: Set<string>;
  /** By the said word: '' where somebody has taken it out of the text. A word without an entry has no caption. */
  escritas: Map<string, string>;
  /** The typed words, with the said ones beside them that are left, and how often each may stand there. */
  postas: Map<string, { entre: Set<string>; vezes: readonly number[] }>;
};

/** `antes` is the project before the command. The titles have the last track to themselves. */
type Filme = { projeto: Projeto; antes: Projeto; comando: string; ouvidas: Ouvida[]; esperado: Esperado };

export const REGRAS: Record<string, (filme: Filme) => (string | false)[]> = {
  ...REGRAS_DOS_PLANOS,
  'each kept word is heard once, and no other': ({ ouvidas, esperado }) =>
    FALA.map(({ texto }) => {
      const partes = ouvidas.filter((ouvida) => ouvida.texto === texto);
      const parte = partes.reduce((soma, uma) => soma + uma.parte, 0);
      // A sliver that a cut has left says nothing.
      const dizem = partes.filter((uma) => uma.parte > 0.1);
      const certa = esperado.ditas.has(texto) ? Math.abs(parte - 1) < 0.2 && seguidas(dizem) : parte < 0.2;
      return !certa && `${texto}: ${partes.map(emTempos).join(', ')}`;
    }),
  'it is heard over its own picture': ({ projeto, ouvidas }) =>
    ouvidas.map((ouvida) => {
      const { de, ate } = FALA.find(({ texto }) => texto === ouvida.texto)!;
      // A voice may go on over the next shot.
      const vista = filmesDe(projeto).some((um) => um.entrada < ate && de < um.saida!);
      if (ouvida.parte < 0.2 || !vista || semFilme(projeto, ouvida)) return false;
      const { vistas } = noMomento(projeto, meioDe(ouvida));
      return vistas.length > 0 && !vistas.includes(ouvida.texto) && `${ouvida.texto} over ${vistas}`;
    }),
  'a film stays linked to its sound': ({ projeto, antes, ouvidas }) => {
    const eram = soltasEm(antes, ouvidasEm(antes));
    return soltasEm(projeto, ouvidas).filter((palavra) => !eram.includes(palavra));
  },
  'each captioned word is written once, and no other': ({ projeto, esperado }) => {
    const escritas = legendasDe(projeto).flatMap(palavrasEscritas);
    const vezes = (palavra: string): number => escritas.filter((uma) => uma === palavra).length;
    const conhecidas = new Set([...esperado.escritas.values(), ...esperado.postas.keys()]);
    return [
      ...[...esperado.escritas.values()].map(
        (uma) => uma && vezes(uma) !== 1 && `${uma}: ${vezes(uma)} times`,
      ),
      ...[...esperado.postas].map(
        ([posta, certa]) => !certa.vezes.includes(vezes(posta)) && `${posta}, typed: ${vezes(posta)} times`,
      ),
      ...escritas.map((uma) => !conhecidas.has(uma) && `${uma} is still written`),
    ];
  },
  'a word is written while it is heard': ({ projeto, ouvidas, esperado }) =>
    ouvidas.map((ouvida) => {
      // An agent's commands end all cards with the last picture.
      const comImagem = filmesDe(projeto).some((filme) => meioDe(ouvida) < fimDoClipe(filme));
      const escrita = comImagem && ouvida.parte > 0.8 && esperado.escritas.get(ouvida.texto);
      // Where a transition plays two words at once, their captions take turns.
      const sozinha = ouvidas.every((outra) => outra === ouvida || !seCobrem(outra, ouvida));
      const beira = sozinha ? (ouvida.fim - ouvida.inicio) / 4 : 0;
      const quando = { inicio: ouvida.inicio + beira, fim: ouvida.fim - beira };
      // A word typed beside it takes some of its time.
      const divide = [...esperado.postas.values()].some(({ entre }) => entre.has(ouvida.texto));
      const mostrada = legendasDe(projeto).some((legenda) =>
        mostras(legenda).some(
          (mostra) => mostra.palavra === escrita && seCobrem(divide ? legenda : mostra, quando),
        ),
      );
      return Boolean(escrita) && !mostrada && `${escrita} at ${emTempos(ouvida)}`;
    }),
  'no two captions are drawn over each other': ({ projeto }) =>
    legendasDe(projeto).flatMap((a, i, todas) =>
      todas
        .slice(i + 1)
        .map(
          (b) =>
            a.posicao === b.posicao &&
            seCobrem(a, b) &&
            `${a.texto} ${emTempos(a)}, ${b.texto} ${emTempos(b)}`,
        ),
    ),
  'a new caption begins with its clip at the earliest': ({ projeto, antes, comando, ouvidas }) => {
    if (!Object.hasOwn(LEGENDAS, comando)) return [];
    const velhas = legendasDe(antes);
    return legendasDe(projeto).map((legenda) => {
      const velha = velhas.some(({ texto }) => texto === legenda.texto);
      const [primeira] = velha ? [] : palavrasEscritas(legenda);
      const dita = ouvidas.find(({ texto, parte }) => parte > 0.8 && texto === primeira);
      // The film may begin before its separated sound.
      const clipes = projeto.trilhas
        .flatMap((trilha) => trilha.clipes)
        .filter((um) => dita && toca(um, dita));
      const comeca = Math.min(...clipes.map(({ inicio }) => inicio));
      return (
        Boolean(dita) &&
        legenda.inicio < comeca - QUASE &&
        `${legenda.texto} ${emTempos(legenda)}, clip from ${comeca}`
      );
    });
  },
  'a trim that is taken back leaves the captions as they were': ({ projeto, antes, comando, ouvidas }) => {
    const [eram, sao] = [antes, projeto].map((um) =>
      legendasDe(um)
        .sort(porInicio)
        // An agent's commands end one with the last picture, and it gets that time back.
        .map(({ texto, inicio, fim, fimOriginal = fim }) => {
          const inteira = { inicio, fim: fim === fimDaImagem(um) ? fimOriginal : fim };
          return `${texto} ${emTempos(inteira)}`;
        })
        .join(', '),
    );
    // One that has waited for the caption of the next sentence ends with its own.
    const comFrases = ouvidas.some(({ clipe }) => FRASES.includes(nomeDe(clipe)));
    return [comando.endsWith('devolver') && !comFrases && eram !== sao && `${eram} becomes ${sao}`];
  },
  "a caption's text and its timed words agree": ({ projeto }) =>
    legendasDe(projeto).map((legenda) => {
      const ditas = legenda.palavras?.map(({ texto }) => texto.toLowerCase()).join(' ');
      return (
        ditas !== undefined && ditas !== palavrasEscritas(legenda).join(' ') && `${legenda.texto}: ${ditas}`
      );
    }),
  'a title keeps its place in the film, and its length where nothing is cut': (filme) =>
    titulosDe(filme.antes).map((titulo) => {
      const agora = titulosDe(filme.projeto).find(({ texto }) => texto === titulo.texto);
      const { inicio, fim, fimOriginal = fim } = titulo;
      // A span of a second takes out a title of which it would leave less than a person can read.
      const foiJunto = filme.comando.startsWith('Tirar') && fim - inicio < 1.1;
      // It leaves with the shot that it lay over.
      const soSobre =
        TIRAM_CLIPES.test(filme.comando) && cortadoSob(filme, titulo) > fim - inicio - PONTA - BEIRA;
      const podeSair = foiJunto || (soSobre && titulo.texto !== TITULO_DO_FILME);
      if (!agora) return !podeSair && `${titulo.texto} is gone`;
      // A take that is pasted elsewhere takes along those that lay over it alone.
      if (filme.comando.startsWith('recortar')) return false;
      const certos = inicioDoTitulo(filme, titulo);
      const passo = agora.inicio - inicio;
      // It gives way to the next one, and ends with the last picture: it can get that time back.
      const cede = [fimDaImagem(filme.projeto), ...titulosDe(filme.projeto).map((um) => um.inicio)];
      const menor = Math.min(
        passo + fim - cortadoSob(filme, titulo),
        ...(agora.fimOriginal ? cede.filter((t) => t > agora.inicio) : []),
      );
      // So does one that ended with its shot, once that is longer. One over a whole photo stays so.
      const devolvido = filme.comando.endsWith('mais longo') ? MAIS_LONGO : alongadaSob(filme, titulo);
      const maior = passo + Math.max(fim, fimOriginal) + devolvido;
      const certo = perto(agora.inicio, certos) && menor - 2 * BEIRA < agora.fim && agora.fim < maior + BEIRA;
      const esperado = `from ${certos}, until ${menor} to ${maior}`;
      return !certo && `${titulo.texto}: ${emTempos(titulo)} becomes ${emTempos(agora)}, not ${esperado}`;
    }),
  'no two titles come to lie over each other': ({ projeto, antes, comando }) => {
    const eram = cobertosEm(antes);
    return cobertosEm(projeto).map((par) => !comando.startsWith('arrastar') && !eram.includes(par) && par);
  },
  'what lies over the film keeps its moment': ({ projeto, antes, comando }) => {
    if (!LEVAM_JUNTO.has(comando) || !filmesDe(antes).length) return [];
    const [eram, sao] = [porCimaEm(antes), porCimaEm(projeto)];
    // A linked sound goes where its picture does, and one that was only divided stays one.
    const guiaDe = (era: PorCima): PorCima => {
      const { caminho, inicio, grupo, tipo } = era;
      const antes = eram.find((um) => um.caminho === caminho && perto(fimDoClipe(um), [inicio]));
      if (grupo) return eram.find((um) => um.grupo === grupo)!;
      return tipo === 'audio' && antes ? guiaDe(antes) : era;
    };
    return eram.map((era) => {
      const { caminho, inicio, entrada, saida, tipo } = era;
      // It may have lost its start or its end.
      const doArquivo = { inicio: entrada, fim: saida! };
      const resta = (um: PorCima): number => emComum(doArquivo, { inicio: um.entrada, fim: um.saida! });
      const [agora] = sao
        .filter((um) => um.caminho === caminho && um.tipo === tipo && resta(um) > QUASE)
        .sort((a, b) => resta(b) - resta(a));
      const guia = guiaDe(era);
      // One that was seen over hardly anything but what was cut out is gone.
      const sobra = TIRAM_CLIPES.test(comando) ? PONTA : 2 * BEIRA;
      if (!agora) return aindaSeVe(projeto, antes, guia) > sobra && `${caminho} is gone`;
      // In another order than the file's, or across a gap, nothing tells where the cut is.
      const lembrado = guia._laco?.segundo ? [guia._laco.segundo] : [];
      const sai = saiuDoFilme(antes, lembrado) && perto(guia.inicio, ondeSeVeriam(antes, lembrado));
      const sob = sai ? lembrado : oQueSeVe(antes, guia.inicio);
      if (!seguido(antes) && saiuDoFilme(projeto, sob)) return false;
      // What began over a moment that was trimmed away comes back with that.
      const certos = ondeSeVeriam(projeto, sob).map((t) => Math.max(0, t + inicio - guia.inicio));
      return !perto(agora.inicio, certos) && `${caminho}: ${inicio} becomes ${agora.inicio}, not ${certos}`;
    });
  },
  'with what lies over the film, only a sound takes along what follows it': ({ projeto, antes, comando }) => {
    if (!comando.includes('do que nada diz')) return [];
    const sao = projeto.trilhas.flatMap(({ clipes }) => clipes);
    const ficou = ({ caminho, entrada, congelar, inicio }: Clipe): Clipe | undefined => {
      const iguais = sao.filter(
        (um) =>
          um.caminho === caminho && Math.abs(um.entrada - entrada) < QUASE && perto(um.congelar, [congelar]),
      );
      // The blade may have made two equal pieces of a photo.
      return iguais.find((um) => perto(um.inicio, [inicio])) ?? iguais[0];
    };
    const eram = antes.trilhas.flatMap(({ tipo, clipes }) => clipes.map((clipe) => ({ tipo, clipe })));
    const saiu = eram.filter(({ clipe }) => !ficou(clipe));
    // A silent shot is a part of the film, and so is a picture over black.
    const ehFilme = ({ tipo, clipe }: (typeof eram)[number]): boolean =>
      tipo === 'video' && !oQueSeVe(antes, meioDe(trechoDoClipe(clipe))).length;
    if (saiu.some(ehFilme)) return [];
    // Over a song, sentences follow one another alone.
    const filas = antes.trilhas.flatMap(({ tipo, clipes }) =>
      [true, false].map((ficam) => ({
        tipo,
        clipes: clipes.filter((um) => FICAM.test(um.caminho) === ficam),
      })),
    );
    return filas.flatMap(({ tipo, clipes }) => {
      const emOrdem = clipes.toSorted(porInicio);
      let passo = 0;
      return emOrdem.map((clipe, i) => {
        const anterior = emOrdem[i - 1];
        if (!anterior || clipe.inicio > fimDoClipe(anterior) + QUASE) passo = 0;
        const agora = ficou(clipe);
        const seguinte = emOrdem[i + 1]?.inicio ?? clipe.inicio;
        if (!agora && tipo === 'audio' && !clipe.grupo) passo += seguinte - clipe.inicio;
        const certo = clipe.inicio - passo;
        return (
          agora !== undefined &&
          !perto(agora.inicio, [certo]) &&
          `${clipe.caminho}: ${clipe.inicio} becomes ${agora.inicio}, not ${certo}`
        );
      });
    });
  },
  'what ended with the film still does': ({ projeto, antes }) => {
    const [eram, sao] = [antes, projeto].map(fimDasImagens);
    const acabava = perto(eram!.moldura, [eram!.filme]) && sao!.filme < eram!.filme - BEIRA;
    // Over black, nothing tells that it lies over a film.
    if (pretoEm(antes) > BEIRA || eram!.moldura > eram!.filme + BEIRA || !sao!.filme) return [];
    const certa = acabava ? perto(sao!.moldura, [sao!.filme]) : sao!.moldura < sao!.filme + BEIRA;
    return [
      !certa && `the frame until ${sao!.moldura}, over a film until ${sao!.filme}`,
      ...sao!.cancoes.map(
        (cancao) =>
          !perto(fimDoClipe(cancao), [sao!.tudo]) && `the song until ${fimDoClipe(cancao)}, not ${sao!.tudo}`,
      ),
    ];
  },
  'no black comes into the film': ({ projeto, antes, comando }) => {
    // What is said behind the last picture may come to be followed by another one.
    const falado = Math.max(...ouvidasEm(antes).map(({ clipe }) => fimDoClipe(clipe)));
    const havia = pretoEm(antes) + Math.max(0, falado - fimDaImagem(antes));
    const ha = pretoEm(projeto);
    return [
      !DEIXAM_PRETO.test(comando) &&
        ha > havia + MENOR_CORTE + QUASE &&
        `${havia.toFixed(2)} s becomes ${ha.toFixed(2)} s`,
    ];
  },
  'no voice over the film is cut off, and no two begin to speak at once': ({ projeto, antes, comando }) => {
    if (!LEVAM_JUNTO.has(comando) || comando.startsWith('Tirar')) return [];
    const [eram, sao] = [recadosDe(antes), recadosDe(projeto)];
    const duram = (recados: readonly Clipe[], caminho: string): number =>
      duracaoDe(recados.filter((um) => um.caminho === caminho));
    const juntos = (recados: readonly Clipe[]): number =>
      recados
        .filter(({ caminho }) => duram(recados, caminho) > MENOR_VOZ)
        .reduce((soma, um, i, vozes) => soma + Math.max(0, i && fimDoClipe(vozes[i - 1]!) - um.inicio), 0);
    return [
      juntos(sao) > juntos(eram) + QUASE && `at once for ${juntos(sao).toFixed(2)} s`,
      ...sao.map(({ caminho }) => {
        const [durava, dura] = [duram(eram, caminho), duram(sao, caminho)];
        return dura < durava - QUASE && `${caminho}: ${durava.toFixed(2)} s becomes ${dura.toFixed(2)} s`;
      }),
    ];
  },
  'no file is heard twice at once': ({ projeto, antes }) => {
    const eram = duasVezes(antes);
    // A transition lays the next sound over one that outlasts its film, for as long as it lasts.
    const transicoes = filmesDe(projeto).filter(temTransicao);
    const cruzam = transicoes.reduce((soma, um) => soma + um.transicaoDuracao, 0);
    return [...duasVezes(projeto)].map(
      ([caminho, segundos]) =>
        segundos > Math.max(eram.get(caminho) ?? 0, cruzam) + MENOR_CORTE + QUASE &&
        `${caminho}: for ${segundos.toFixed(2)} s`,
    );
  },
  'a microphone stays in step with its film': ({ projeto }) =>
    projeto.trilhas
      .flatMap(({ clipes }) => clipes.filter(({ caminho }) => caminho === LAPELA))
      .map((um) => {
        const t = meioDe(trechoDoClipe(um));
        const [toca, vistos] = [segundoDoArquivo(um, t), oQueSeVe(projeto, t)];
        return vistos.length > 0 && !perto(toca, vistos) && `at ${t} it plays ${toca} over ${vistos}`;
      }),
  'what says nothing stays as it is': ({ projeto, antes, comando }) => {
    if (
      Object.hasOwn({ ...DA_TIMELINE, ...DE_PLANO }, comando) ||
      /transição|mais tarde/.test(comando) ||
      TIRAM_CLIPES.test(comando)
    )
      return [];
    const [eram, sao] = [antes, projeto].map(({ trilhas }) =>
      JSON.stringify(
        trilhas.map(({ clipes }) =>
          clipes
            .filter(
              (um) => FICAM.test(um.caminho) || (ehPorCima(um) && !LEVAM_JUNTO.has(comando) && !um.grupo),
            )
            .map((um) => ({ ...um, ...acabamComOFilme(um) })),
        ),
        (campo, valor) => (campo === '_laco' || campo === '_plano' ? undefined : valor),
      ),
    );
    return [eram !== sao && `${eram} becomes ${sao}`];
  },
};

function duracaoDe(clipes: readonly Clipe[]): number {
  return clipes.reduce((soma, um) => soma + fimDoClipe(um) - um.inicio, 0);
}

/** The narration in several recordings. */
function recadosDe({ trilhas }: Projeto): Clipe[] {
  return trilhas
    .flatMap(({ clipes }) => clipes.filter(({ caminho }) => caminho.startsWith('recado')))
    .sort(porInicio);
}

/** What the film's end changes in the song and in the photo behind the film. */
function acabamComOFilme({ caminho, saida, congelar }: Clipe) {
  const segue = /^(canção|foto)/.test(caminho);
  return { _cedeu: undefined, saida: segue ? null : saida, congelar: segue ? 0 : congelar };
}

/** Where the film ends, the frame over it, and all that is seen; and the song that ends with that. */
function fimDasImagens({ trilhas }: Projeto) {
  const imagens = trilhas.flatMap(({ tipo, clipes }) => (tipo === 'video' ? clipes : []));
  const fimDe = (clipes: readonly Clipe[]): number => Math.max(0, ...clipes.map(fimDoClipe));
  const titulos = trilhas.flatMap(({ textos }) => textos.map(({ fim }) => fim));
  return {
    filme: fimDe(imagens.filter((um) => !ehPorCima(um))),
    moldura: fimDe(imagens.filter(({ caminho }) => caminho.includes('moldura'))),
    tudo: Math.max(fimDe(imagens), ...titulos),
    cancoes: trilhas.flatMap(({ clipes }) => clipes.filter(({ caminho }) => caminho === 'canção.mp3')),
  };
}

/** Seconds before the film's last picture in which it shows none. */
function pretoEm({ trilhas }: Projeto): number {
  const imagens = trilhas.flatMap(({ tipo, clipes }) =>
    tipo === 'video' ? clipes.filter((um) => !ehPorCima(um)).map(trechoDoClipe) : [],
  );
  let [preto, ate] = [0, 0];
  for (const { inicio, fim } of imagens.sort(porInicio)) {
    preto += Math.max(0, inicio - ate);
    ate = Math.max(ate, fim);
  }
  return preto;
}

/** Seconds for which two clips of a file are heard, but for those of a transition between pictures. */
function duasVezes({ trilhas }: Projeto): Map<string, number> {
  const soam = trilhas
    .filter((trilha) => trilhaSoa(trilha, trilhas))
    .flatMap(({ clipes }) => clipes.filter(clipeSoa));
  const cruzam = trilhas
    .filter(({ tipo }) => tipo === 'video')
    .flatMap(({ clipes }) =>
      clipes.flatMap((a) =>
        clipes.flatMap((b) => (a === b ? [] : emAmbos(trechoDoClipe(a), trechoDoClipe(b)))),
      ),
    );
  const vezes = new Map<string, number>();
  for (const [i, a] of soam.entries())
    for (const b of soam.slice(i + 1)) {
      if (a.caminho !== b.caminho) continue;
      const juntos = emAmbos(trechoDoClipe(a), trechoDoClipe(b));
      const cruzado = Math.max(0, ...cruzam.map((um) => emComum(um, juntos)));
      const segundos = juntos.fim - juntos.inicio - cruzado;
      if (segundos > 0) vezes.set(a.caminho, (vezes.get(a.caminho) ?? 0) + segundos);
    }
  return vezes;
}

/** What the film says and writes before the first command. */
export function semLegendas(): Esperado {
  return { ditas: new Set(FALA.map(({ texto }) => texto)), escritas: new Map(), postas: new Map() };
}

export function anotar({ ditas, escritas, postas }: Esperado, efeito: Efeito): void {
  const { fora = [], comLegenda = [], escritaAssim = {}, peloTempo, posta } = efeito;
  for (const palavra of fora) ditas.delete(palavra);
  for (const palavra of [...fora, ...comLegenda]) {
    escritas.delete(palavra);
    for (const uma of postas.values())
      if (uma.entre.delete(palavra)) uma.vezes = uma.entre.size || peloTempo ? [0, 1] : [0];
  }
  for (const palavra of comLegenda) escritas.set(palavra, palavra);
  for (const [palavra, escrita] of Object.entries(escritaAssim)) escritas.set(palavra, escrita);
  if (posta) postas.set(posta.texto, { entre: new Set(posta.entre), vezes: [1] });
}

/** Who makes captions where there are none wants all of them. */
export function esquecerApagadas({ escritas }: Esperado): void {
  for (const [palavra, escrita] of escritas) if (!escrita) escritas.delete(palavra);
}

/** The words whose picture has another group than their sound. Under a transition there are two of each. */
function soltasEm(projeto: Projeto, ouvidas: readonly Ouvida[]): string[] {
  return ouvidas.flatMap((ouvida) => {
    const { vistas, ouvidas: juntas, grupos } = noMomento(projeto, meioDe(ouvida));
    const sozinha = vistas.length === 1 && juntas.length === 1 && !semFilme(projeto, ouvida);
    const solta = sozinha && new Set(grupos).size > 1;
    return solta ? ouvida.texto : [];
  });
}

/** Of a sound that outlasted its film, the blade may have cut off what is heard alone. */
function semFilme(projeto: Projeto, { clipe }: Ouvida): boolean {
  return Boolean(clipe.grupo) && filmesDe(projeto).every(({ grupo }) => grupo !== clipe.grupo);
}

function seCobrem(a: Trecho, b: Trecho): boolean {
  return Math.min(a.fim, b.fim) - Math.max(a.inicio, b.inicio) > Math.min(QUASE, (b.fim - b.inicio) / 2);
}

function toca(clipe: Clipe, { texto, inicio, fim }: Ouvida): boolean {
  const meio = (inicio + fim) / 2;
  const dita = falaDoArquivo(clipe.caminho).find((uma) => uma.texto === texto);
  const noArquivo = segundoDoArquivo(clipe, meio);
  return (
    clipe.inicio <= meio &&
    meio < fimDoClipe(clipe) &&
    dita !== undefined &&
    dita.de <= noArquivo &&
    noArquivo < dita.ate
  );
}

function seguidas(partes: readonly Trecho[]): boolean {
  const soma = partes.reduce((total, { inicio, fim }) => total + fim - inicio, 0);
  const de = Math.min(...partes.map(({ inicio }) => inicio));
  const ate = Math.max(...partes.map(({ fim }) => fim));
  return Math.abs(ate - de - soma) < 0.05;
}

function meioDe({ inicio, fim }: Trecho): number {
  return (inicio + fim) / 2;
}

function emTempos({ inicio, fim }: Trecho): string {
  return `${inicio.toFixed(2)}-${fim.toFixed(2)}`;
}

/** All cards but the titles, which have a track of their own. */
function legendasDe({ trilhas }: Projeto): Cartela[] {
  return trilhas.slice(0, -1).flatMap((uma) => uma.textos);
}

function titulosDe({ trilhas }: Projeto): Cartela[] {
  return trilhas.at(-1)!.textos;
}

function cobertosEm(projeto: Projeto): string[] {
  return titulosDe(projeto)
    .toSorted((a, b) => a.texto.localeCompare(b.texto))
    .flatMap((a, i, todos) =>
      todos
        .slice(i + 1)
        .flatMap((b) =>
          a.posicao === b.posicao && emComum(a, b) > BEIRA ? `${a.texto} and ${b.texto}` : [],
        ),
    );
}

/** Where a title may begin after the command; empty where no film tells. */
function inicioDoTitulo({ projeto, antes, comando }: Filme, titulo: Cartela): number[] {
  const { inicio } = titulo;
  const sob = oQueSeVe(antes, inicio);
  // A hand that moves a clip leaves the titles where they are, as does whoever removes one from under them.
  if (comando.startsWith('arrastar')) return [inicio];
  if (!sob.length || !oQueSeVe(antes, meioDe(titulo)).length) return [];
  const noFim = oQueSeVe(antes, titulo.fim - BEIRA);
  const acaba = fimDaImagem(projeto);
  // It ends with the film, and has time to be read.
  const lido = (t: number): number =>
    t > acaba - 1 && acaba < fimDaImagem(antes) ? Math.max(0, acaba - (titulo.fim - inicio)) : t;
  // One that opens the film goes on doing so.
  const fica = inicio < PONTA || saiuDoFilme(projeto, noFim);
  if (TIRAM_CLIPES.test(comando) && saiuDoFilme(projeto, sob) && fica) return [lido(inicio)];
  // One that hardly reaches over a cut belongs to one side of it.
  return [0, -BEIRA, BEIRA].flatMap((beira) =>
    ondeSeVeriam(projeto, oQueSeVe(antes, inicio + beira)).map((onde) => lido(onde - beira)),
  );
}

function seguido(projeto: Projeto): boolean {
  const filmes = filmesDe(projeto).sort(porInicio);
  return filmes.every((um, i) => {
    const antes = filmes[i - 1];
    return !antes || (um.entrada > antes.entrada && um.inicio < fimDoClipe(antes) + BEIRA);
  });
}

/** Seconds of the film in this span that it still shows. */
function aindaSeVe(projeto: Projeto, antes: Projeto, { inicio, fim }: Trecho): number {
  const momentos = Array.from({ length: (fim - inicio) / BEIRA }, (_, i) => inicio + (i + 0.5) * BEIRA);
  const vistos = momentos.map((t) => oQueSeVe(antes, t)).filter(({ length }) => length);
  // Under a transition, the next picture has begun.
  const sozinho = (t: number): boolean => oQueSeVe(projeto, t).length < 2;
  return (
    BEIRA *
    vistos.filter(
      (segundos) => !saiuDoFilme(projeto, segundos) && ondeSeVeriam(projeto, segundos).some(sozinho),
    ).length
  );
}

/** Seconds under a title that are seen no more. Over black nothing tells: the sound there may have been cut. */
function cortadoSob({ projeto, antes }: Filme, { inicio, fim }: Cartela): number {
  const momentos = Array.from({ length: (fim - inicio) / BEIRA }, (_, i) => inicio + (i + 0.5) * BEIRA);
  const sob = momentos.map((t) => oQueSeVe(antes, t));
  return BEIRA * sob.filter((segundos) => !segundos.length || saiuDoFilme(projeto, segundos)).length;
}

/** By how many seconds the photo lasts longer over which the title was seen from its start to its end. */
function alongadaSob({ projeto, antes }: Filme, { inicio, fim }: Cartela): number {
  const junto = (a: number, b: number): boolean => Math.abs(a - b) < 0.25;
  const [eram, sao] = [antes, projeto].map(({ trilhas }) => trilhas.flatMap(({ clipes }) => clipes));
  const foto = eram!.find((um) => tempoParado(um) && junto(um.inicio, inicio) && junto(fimDoClipe(um), fim));
  const agora = foto && sao!.find(({ caminho }) => caminho === foto.caminho);
  return agora ? Math.max(0, tempoParado(agora) - tempoParado(foto)) : 0;
}

/** `fim` is when the next one on its track begins, if it is not over before. */
type PorCima = Clipe & Trecho & Pick<Trilha, 'tipo'>;
const porCimaEm = ({ trilhas }: Projeto): PorCima[] =>
  trilhas.flatMap(({ tipo, clipes }) =>
    clipes.filter(ehPorCima).map((clipe, i, todos) => {
      const fim = Math.min(fimDoClipe(clipe), todos[i + 1]?.inicio ?? Number.POSITIVE_INFINITY);
      return { ...clipe, tipo, fim };
    }),
  );

/** Also where nothing tells what `t` should be. */
function perto(t: number, certos: readonly number[]): boolean {
  return certos.length === 0 || certos.some((certo) => Math.abs(certo - t) < 0.05);
}

function palavrasEscritas({ texto }: Cartela): string[] {
  return palavrasDe(texto).map((palavra) => palavra.toLowerCase());
}

/** When each word of a caption is on the screen. */
function mostras(legenda: Cartela): (Trecho & { palavra: string })[] {
  const vezes = janelas(legenda);
  return palavrasEscritas(legenda).map((palavra, i) => {
    const { de = legenda.inicio, ate = legenda.fim } = vezes[i] ?? {};
    return { palavra, inicio: de, fim: ate };
  });
}
