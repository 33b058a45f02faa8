// Looks into the packets of files whose header is not enough to cut them by: where the reading of each
// piece has to begin, whether its picture stands still, and whether the file breaks off.

import { basename } from 'node:path';
import { chave } from '../../../comum/a-traduzir.ts';
import type { Ressalva } from '../../../comum/api.ts';
import { tempoParado } from '../../../comum/projeto/duracao.ts';
import { preencher } from '../../../comum/texto.ts';
import { GRAO } from '../../lib/clipe/esparso.ts';
import { origemDe } from '../../lib/programas/busca.ts';
import { RE_IMAGEM } from '../../lib/programas/codecs.ts';
import { decimais } from '../../lib/programas/grafo.ts';
import { antesDaChave, ondeQuebra, type Pacote, quadrosEntre } from '../../lib/programas/pacotes.ts';
import { semPacotesVazios } from '../../lib/programas/som.ts';
import { sondar } from '../../lib/programas/sonda.ts';
import { aosPoucos } from '../../lib/sistema/aos-poucos.ts';
import type { Lixo } from '../../lib/sistema/lixo.ts';
import type { Busca, Fonte } from './fontes.ts';
import { pedeGrade } from './grade.ts';
import { PAUSA, segundosQueFaltam } from './trecho.ts';

type Contexto = {
  aviso: (linha: string) => void;
  /** Gets what the film will lack, which `aviso` is told too. */
  ressalvar?: ((ressalva: Ressalva) => void) | undefined;
  lixo: Lixo;
  signal?: AbortSignal | undefined;
};

const INCOMPLETO = chave(
  '"{arquivo}" está incompleto: acaba em {fim} s, de {total} s — dali em diante o clipe sai parado e sem som. Copie o arquivo de novo.',
);
const CURTO = chave(
  '"{arquivo}" acaba em {total} s, e o clipe vai até {fim} s — dali em diante ele sai parado e sem som. Confira se o arquivo foi trocado.',
);

/** Seconds that a clip may reach beyond its file's end unsaid: what tells the page its length isn't always exact. */
const SOBRA = 0.5;
/** Seconds between two pieces that are read through sooner than another ffprobe starts. */
const SALTO_MAXIMO = 60;
/** Frames a second, at least, at which a picture that stands still at times is read. */
const TAXA_COMUM = 30;

/** Sets the `busca` of every piece that a plain seek would read wrongly. */
export async function examinarFontes(fontes: readonly Fonte[], ctx: Contexto): Promise<void> {
  const porArquivo = new Map<string, Fonte[]>();
  for (const fonte of fontes) {
    const { leitura } = fonte;
    if (leitura.tipo !== 'arquivo' || RE_IMAGEM.test(leitura.caminho)) continue;
    porArquivo.set(leitura.caminho, [...(porArquivo.get(leitura.caminho) ?? []), fonte]);
  }
  await aosPoucos([...porArquivo], 8, ([caminho, doArquivo]) => examinar(caminho, doArquivo, ctx));
}

async function examinar(caminho: string, fontes: readonly Fonte[], ctx: Contexto): Promise<void> {
  const { aviso, ressalvar, signal } = ctx;
  const dizer = (frase: string, valores: Ressalva['valores'] = {}): void => {
    const ressalva = { frase, valores: { arquivo: basename(caminho), ...valores } };
    aviso(`  ⚠ ${preencher(frase, ressalva.valores)}`);
    ressalvar?.(ressalva);
  };
  const maisLonga = fontes.toSorted((a, b) => segundosQueFaltam(b) - segundosQueFaltam(a))[0]!;
  if (segundosQueFaltam(maisLonga) > SOBRA)
    dizer(CURTO, { total: decimais(maisLonga.info.duracao, 1), fim: decimais(maisLonga.ate, 1) });

  await tornarLegivel(caminho, fontes, ctx);
  const { info, leitura } = fontes.find(({ info }) => info.relogio) ?? {};
  const relogio = info?.relogio;
  if (!relogio || leitura?.tipo !== 'arquivo') return;
  const arquivo = { caminho: leitura.caminho, relogio, signal };
  const origem = await origemDe(relogio);
  for (const fonte of fontes) fonte.origem = origem;
  const vistas = fontes.filter(({ trilha }) => trilha.tipo === 'video');
  if (relogio.capa) for (const fonte of vistas) segurar(fonte, { desde: 0, quadro: 0, trocas: [] }, []);
  else
    for (const vizinhas of juntarVizinhas(vistas)) {
      const quadros = await quadrosEntre(arquivo, vizinhas[0]!.de, Math.max(...vizinhas.map(fimDe)));
      for (const fonte of vizinhas) situar(fonte, quadros, relogio.indexado);
    }

  // Where every piece has all its frames, a break lies beyond what the film uses.
  if (fontes.every(({ trilha, busca }) => trilha.tipo === 'video' && !busca?.esparsa)) return;
  const quebra = await ondeQuebra(arquivo);
  if (quebra === null || fontes.every((fonte) => fimDe(fonte) <= quebra)) return;
  dizer(INCOMPLETO, { fim: decimais(quebra, 1), total: decimais(relogio.total, 1) });
}

/** Has the clips read a copy of their file where ffmpeg can't read the sound of the file itself. */
async function tornarLegivel(
  caminho: string,
  fontes: readonly Fonte[],
  { lixo, signal }: Contexto,
): Promise<void> {
  const relogio = fontes.find(({ info }) => info.relogio)?.info.relogio;
  const copia = relogio && (await semPacotesVazios(caminho, relogio, lixo, signal));
  if (!copia || copia === caminho) return;
  // The header of the copy's format never tells enough to do without one.
  const { relogio: novo = relogio } = await sondar(copia);
  for (const fonte of fontes) {
    fonte.leitura = { tipo: 'arquivo', caminho: copia };
    fonte.info = { ...fonte.info, relogio: novo };
  }
}

/** A freeze uses one instant of its file. */
const fimDe = ({ clipe, de, ate }: Fonte): number => (tempoParado(clipe) ? de : ate);

function juntarVizinhas(fontes: readonly Fonte[]): Fonte[][] {
  const grupos: Fonte[][] = [];
  let fim = Number.NEGATIVE_INFINITY;
  for (const fonte of fontes.toSorted((a, b) => a.de - b.de)) {
    if (fonte.de > fim + SALTO_MAXIMO) grupos.push([]);
    grupos.at(-1)?.push(fonte);
    fim = Math.max(fim, fimDe(fonte));
  }
  return grupos;
}

function situar(fonte: Fonte, quadros: readonly Pacote[], indexado: boolean): void {
  const [de, ate] = [fonte.de, fimDe(fonte)];
  const naTela = quadros.findLast(({ tempo }) => tempo <= de + GRAO) ?? quadros[0];
  if (!naTela)
    throw new Error(`não há nenhuma imagem em "${basename(fonte.clipe.caminho)}". Nada foi gerado.`);
  const desde = Math.min(de, antesDaChave(quadros, naTela.tempo));
  const quadro = Math.max(0, naTela.tempo);

  const seguintes = quadros.map(({ tempo }) => tempo).filter((tempo) => tempo >= de - GRAO);
  const dentro = seguintes.filter((tempo) => tempo < ate);
  // A freeze would otherwise take the next frame, however late that comes.
  const fim = de === ate ? (seguintes[0] ?? Number.POSITIVE_INFINITY) : ate;
  const marcas = [Math.min(de, quadro), ...dentro, fim];
  const pausas = marcas.slice(1).map((marca, i) => marca - marcas[i]!);
  const trocas = dentro.filter((tempo) => tempo > quadro).map((tempo) => tempo - de);
  if ((de < ate && !dentro.length) || pausas.some((pausa) => pausa > PAUSA))
    segurar(fonte, { desde, quadro, trocas }, pausas.slice(1, -1));
  else if ((!indexado && de > 0) || pedeGrade(fonte)) fonte.busca = { desde, quadro, esparsa: false };
  if (de === ate) fonte.quadroParado = fonte.busca?.esparsa ? quadro : fim;
}

/** The average rate of such a file says nothing: the piece gets the rate at which it moves when it does. */
function segurar(fonte: Fonte, busca: Omit<Busca, 'esparsa'>, pausas: readonly number[]): void {
  const mediana = pausas.toSorted((a, b) => a - b)[Math.floor(pausas.length / 2)];
  fonte.busca = { ...busca, esparsa: true };
  fonte.info = { ...fonte.info, fps: Math.max(TAXA_COMUM, mediana ? Math.round(1 / mediana) : 0) };
}
