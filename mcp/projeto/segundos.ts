// An agent names the seconds of the film that the last answer told. Where what was seen there has moved since, a title or a cut
// would land on other words: the call is refused once, and told how far it has moved.

import { trechoNaTimeline } from '../../comum/clipes.ts';
import { papelNoFilme } from '../../comum/cortes.ts';
import { arredondar } from '../../comum/numeros.ts';
import {
  type Clipe,
  fimDoClipe,
  fimNoArquivo,
  NOTAVEL,
  type Projeto,
  type Trecho,
  tempoParado,
} from '../../comum/projeto.ts';
import { chamada } from '../chamada.ts';
import { foiMudado } from './contado.ts';

/** A second of the film that a call names: something begins there, or ends. */
export type SegundoNomeado = { segundo: number; borda: 'comeco' | 'fim' };

type Andou = { de: number; para: number };
/** Where a stretch of a file was seen in the film, and where it is seen now. */
type Ficou = { era: Trecho; agora: Trecho };

/** Call it for each project that was just read and measured, before anything is changed. */
export function exigirMesmosSegundos(projeto: Projeto): void {
  const { contado, segundos = [], aoSituar } = chamada();
  if (!contado || !segundos.length) return;
  const { lido, agora } = contado;
  const andaram = quaisAndaram(lido.noTempo ?? lido.projeto, projeto, segundos);
  if (!andaram.length) return;
  aoSituar?.(projeto);
  const quem =
    foiMudado(projeto) || lido.mudancas !== agora.mudancas
      ? 'a pessoa mudou o filme desde a última resposta'
      : 'outra chamada sua mudou o filme desde a última resposta';
  const lugares = andaram.map(({ de, para }) => {
    const longe = arredondar(Math.abs(para - de), 2);
    return `o que estava em ${arredondar(de, 2)} s está agora em ${arredondar(para, 2)} s (${longe} s ${para < de ? 'antes' : 'depois'})`;
  });
  throw new Error(
    `${quem}: ${lugares.join('; ')}. Conte os segundos de novo, pelo filme como está agora (estado_projeto), e repita a chamada. Nada foi alterado.`,
  );
}

/** Where what began at this second of an earlier state of the film is seen by now. */
export function segundoDeAgora(era: Projeto, agora: Projeto, segundo: number): number {
  const [andou] = quaisAndaram(era, agora, [{ segundo, borda: 'comeco' }]);
  return andou ? arredondar(andou.para, 3) : segundo;
}

/**
 * Those of the seconds whose moment of the film is seen elsewhere now. What is put at the film's beginning is meant to begin
 * it. An end says how long something stays, and only names a moment where a shot ended.
 *
 *     | a | b | c |   ->   | b | c |      the end of a, and what begins with b, have moved to 0
 */
function quaisAndaram(era: Projeto, agora: Projeto, segundos: readonly SegundoNomeado[]): Andou[] {
  if (todosNoLugar(era, agora)) return [];
  const [eram, sao] = [clipesDoFilme(era), clipesDoFilme(agora)];
  const ficaram = oQueFicou(eram, sao);
  const fins = { era: fimDe(eram), agora: fimDe(sao) };
  return segundos
    .filter(({ segundo }) => segundo > 0)
    .filter(({ segundo, borda }) => borda === 'comeco' || eram.some((um) => perto(fimDoClipe(um), segundo)))
    .map((nomeado) => ({ de: nomeado.segundo, para: ondeFicou(nomeado, ficaram, fins) }))
    .filter(({ de, para }) => !perto(de, para));
}

function ondeFicou(
  { segundo, borda }: SegundoNomeado,
  ficaram: readonly Ficou[],
  fins: { era: number; agora: number },
): number {
  // Answers tell hundredths: a cut may lie just beside the second that names it.
  const visto = segundo + (borda === 'comeco' ? NOTAVEL : -NOTAVEL) / 2;
  const nele = ficaram.filter(({ era }) => era.inicio <= visto && visto < era.fim);
  if (nele.length)
    return maisPerto(
      segundo,
      nele.map((ficou) => levado(ficou, segundo)),
    );

  // What was seen there has left, or nothing was: it is as far behind what came before as there is room.
  const antes = ficaram.filter(({ era }) => era.fim <= visto);
  const ate = Math.max(0, ...antes.map(({ era }) => era.fim));
  const desde = maisPerto(
    ate,
    antes.filter(({ era }) => era.fim === ate).map(({ agora }) => agora.fim),
  );
  const depois = ficaram.filter(({ era }) => era.inicio >= visto);
  const seguinte = Math.min(...depois.map(({ era }) => era.inicio));
  const volta = maisPerto(
    seguinte,
    depois.filter(({ era }) => era.inicio === seguinte).map(({ agora }) => agora.inicio),
  );
  const noFilme = Math.min(segundo, Math.max(ate, fins.era));
  const cabe = Math.max(desde, depois.length ? volta : fins.agora);
  return Math.min(desde + noFilme - ate, cabe) + segundo - noFilme;
}

/** Whether no clip has changed, whatever came behind them. To find out more takes long in a film of many clips. */
function todosNoLugar(era: Projeto, { trilhas }: Projeto): boolean {
  const campos = ['caminho', 'inicio', 'entrada', 'saida', 'velocidade'] as const;
  return era.trilhas.every(({ clipes }, i) =>
    clipes.every((clipe, j) => campos.every((campo) => clipe[campo] === trilhas[i]?.clipes[j]?.[campo])),
  );
}

/** All that the film still shows of what it showed. A file that it plays twice may have stayed in both places. */
function oQueFicou(eram: readonly Clipe[], sao: readonly Clipe[]): Ficou[] {
  return eram.flatMap((era) =>
    sao.flatMap((agora) => {
      if (agora.caminho !== era.caminho) return [];
      if (tempoParado(era) && tempoParado(agora)) {
        const dura = Math.min(fimDoClipe(era) - era.inicio, fimDoClipe(agora) - agora.inicio);
        const desde = ({ inicio }: Clipe): Trecho => ({ inicio, fim: inicio + dura });
        return { era: desde(era), agora: desde(agora) };
      }
      const inicio = Math.max(era.entrada, agora.entrada);
      const fim = Math.min(fimNoArquivo(era), fimNoArquivo(agora));
      if (fim - inicio < NOTAVEL) return [];
      return {
        era: trechoNaTimeline(era, { inicio, fim }),
        agora: trechoNaTimeline(agora, { inicio, fim }),
      };
    }),
  );
}

/** A film without pictures is what is heard. */
function clipesDoFilme(projeto: Projeto): Clipe[] {
  const lugares = projeto.trilhas.flatMap((trilha) => trilha.clipes.map((clipe) => ({ trilha, clipe })));
  const planos = lugares.filter(
    (lugar) => lugar.trilha.tipo === 'video' && papelNoFilme(projeto, lugar) === 'filme',
  );
  return (planos.length ? planos : lugares).map(({ clipe }) => clipe);
}

function levado({ era, agora }: Ficou, segundo: number): number {
  const ritmo = (agora.fim - agora.inicio) / (era.fim - era.inicio);
  return agora.inicio + (segundo - era.inicio) * ritmo;
}

function maisPerto(segundo: number, lugares: readonly number[]): number {
  return lugares.toSorted((a, b) => Math.abs(a - segundo) - Math.abs(b - segundo))[0] ?? 0;
}

function fimDe(clipes: readonly Clipe[]): number {
  return Math.max(0, ...clipes.map(fimDoClipe));
}

function perto(a: number, b: number): boolean {
  return Math.abs(a - b) < NOTAVEL;
}
