// Random sequences of commands on a film, which is checked after each of them. A seed always gives the same sequence, and one
// that fails is shortened to the commands that it takes.

import { ehLegenda } from '../comum/cartelas.ts';
import { acabarComOFilme, filmeAntes } from '../comum/cortes.ts';
import { type Cartela, fimDaImagem, fimDoClipe, normalizarTexto } from '../comum/projeto.ts';
import { copiar } from '../comum/registro.ts';
import { normalizar, type Projeto } from '../motor/lib/filme/projeto.ts';
import { APP } from '../painel/app/estado.ts';
import { criarAcaso } from './acaso.ts';
import { CONTADOS, FILMES, POR_CIMA, POR_PUXAR, SEM_VOZES, trilha } from './cenas.ts';
import { type Comando, DA_PAGINA, DA_TIMELINE, DE_UM_AGENTE, queToca } from './comandos.ts';
import { CORRECOES, LEGENDAS } from './comandos-de-legenda.ts';
import { DE_PLANO, PUXAR } from './comandos-de-plano.ts';
import { DE_TEMPO } from './comandos-de-tempo.ts';
import { filmesDe } from './onde-se-ve.ts';
import { ARQUIVOS, FALA, FILME, falaDoArquivo, ouvidasEm } from './ouvir-e-ver.ts';
import { anotar, esquecerApagadas, REGRAS, semLegendas, TITULO_DO_FILME } from './regras-do-filme.ts';

/** A command on the clip that says this word, by way of its film or of its sound. */
type Passo = { comando: string; dita: number; por: string };
type Sequencia = {
  filme: string;
  arquivo: string;
  porCima: boolean;
  /** One on each shot, and the film's own. */
  comTitulos: boolean;
  passos: readonly Passo[];
};
/** What is wrong after the last of these steps, by the rule that it breaks. */
type Falha = { sequencia: Sequencia; regra: string; falhas: string[] };

const JUNTAS = 8;

const TODOS: Record<string, object[]> = { ...FILMES, ...CONTADOS };
/** Of so many films, one is told over silent shots. */
const UM_CONTADO = 2;

/** The films that are laid out by it begin with this command. */
const PUXAR_ANTES: Passo = { comando: PUXAR, dita: 0, por: 'video' };

const FAMILIAS: Record<string, Comando>[] = [
  LEGENDAS,
  DA_PAGINA,
  DE_UM_AGENTE,
  DA_TIMELINE,
  CORRECOES,
  DE_TEMPO,
];
const COMANDOS: Record<string, Comando> = Object.assign({}, ...FAMILIAS, DE_PLANO);

function sortear(semente: number): Sequencia {
  const acaso = criarAcaso(semente);
  const um = <T>(lista: readonly T[]): T => lista[Math.floor(acaso() * lista.length)]!;
  const contado = semente % UM_CONTADO === 0;
  const filme = um(Object.keys(contado ? CONTADOS : FILMES));
  const familias = contado ? [...FAMILIAS, ...FAMILIAS.map(() => DE_PLANO)] : FAMILIAS;
  const sorteados = Array.from({ length: 3 + Math.floor(acaso() * 4) }, () => ({
    comando: um(Object.keys(um(familias))),
    dita: Math.floor(acaso() * FALA.length),
    por: um(['video', 'video', 'audio']),
  }));
  const passos = filme === POR_PUXAR ? [PUXAR_ANTES, ...sorteados] : sorteados;
  return { filme, arquivo: um(ARQUIVOS), porCima: um([true, false]), comTitulos: um([true, false]), passos };
}

function titulosPara(projeto: Projeto): Cartela[] {
  const planos = filmesDe(projeto).map((plano) => {
    const inicio = plano.inicio + 0.2;
    return {
      texto: `plano ${inicio}`,
      posicao: 'topo',
      inicio,
      fim: Math.min(inicio + 3, fimDoClipe(plano)),
    };
  });
  return [{ texto: TITULO_DO_FILME, inicio: 0, fim: 2.5 }, ...planos].map(normalizarTexto);
}

/** Null when all holds after every step. */
async function tocar(sequencia: Sequencia): Promise<Falha | null> {
  const { filme, arquivo, porCima, comTitulos, passos } = sequencia;
  const trilhas = [
    ...TODOS[filme]!,
    ...(porCima ? (Object.hasOwn(CONTADOS, filme) ? SEM_VOZES : POR_CIMA) : []),
    trilha('t', 'texto', {}),
    trilha('titulos', 'texto', {}),
  ];
  let projeto = normalizar({ trilhas: JSON.parse(JSON.stringify(trilhas).replaceAll(FILME, arquivo)) });
  for (const um of projeto.trilhas.flatMap(({ clipes }) => clipes))
    if (um._simplesMusica) um.saida = fimDaImagem(projeto);
  if (comTitulos) projeto.trilhas.at(-1)!.textos = titulosPara(projeto);
  const esperado = semLegendas();
  for (const [i, { comando, dita, por }] of passos.entries()) {
    const lugar = queToca(projeto, dita + 0.5, por);
    if (!lugar) continue;
    const falha = (regra: string, falhas: string[]): Falha => ({
      sequencia: { ...sequencia, passos: passos.slice(0, i + 1) },
      regra,
      falhas,
    });
    const [antes, eram] = [copiar(projeto), filmeAntes(projeto)];
    if (Object.hasOwn(LEGENDAS, comando) && !projeto.trilhas.some(({ textos }) => textos.some(ehLegenda)))
      esquecerApagadas(esperado);
    try {
      const efeito = await COMANDOS[comando]!(projeto, {
        ...lugar,
        dita: falaDoArquivo(lugar.clipe.caminho).find(({ texto }) => texto === FALA[dita]!.texto)!,
        legendadas: new Set(esperado.escritas.keys()),
      });
      // As after every edit in "Simples".
      if ((efeito.projeto ?? projeto) === projeto) acabarComOFilme(projeto, eram);
      projeto = normalizar(efeito.projeto ?? projeto);
      anotar(esperado, efeito);
    } catch (erro) {
      return falha('no command fails', [String(erro)]);
    }
    const agora = { projeto, antes, comando, ouvidas: ouvidasEm(projeto), esperado };
    for (const [regra, conferir] of Object.entries(REGRAS)) {
      const falhas = conferir(agora).flatMap((uma) => uma || []);
      if (falhas.length) return falha(regra, falhas);
    }
  }
  return null;
}

/** Plays several at once, since agents' commands wait for the disk. Each fault comes with its seed, and shortened. */
export async function procurar(sementes: Iterable<number>): Promise<string[]> {
  APP.modo = 'simples';
  const falhas: string[] = [];
  const fila = sementes[Symbol.iterator]();
  const tocarAsSeguintes = async (): Promise<void> => {
    for (let proxima = fila.next(); !proxima.done; proxima = fila.next()) {
      const falha = await tocar(sortear(proxima.value));
      if (falha) falhas.push(`seed ${proxima.value}: ${contar(await encurtar(falha))}`);
    }
  };
  await Promise.all(Array.from({ length: JUNTAS }, tocarAsSeguintes));
  return falhas;
}

/** The same fault with as few commands, and in as plain a film, as it takes. */
async function encurtar(falha: Falha): Promise<Falha> {
  const { sequencia } = falha;
  const { passos } = sequencia;
  const candidatas: Partial<Sequencia>[] = [
    ...passos.flatMap((passo, i) => (passo === PUXAR_ANTES ? [] : [{ passos: passos.toSpliced(i, 1) }])),
    ...(sequencia.porCima ? [{ porCima: false }] : []),
    ...(sequencia.comTitulos ? [{ comTitulos: false }] : []),
    ...(sequencia.filme === 'simples' ? [] : [{ filme: 'simples' }]),
    ...(sequencia.arquivo === FILME ? [] : [{ arquivo: FILME }]),
    ...passos.flatMap((passo, i) =>
      passo.por === 'video' ? [] : [{ passos: passos.with(i, { ...passo, por: 'video' }) }],
    ),
  ];
  for (const candidata of candidatas) {
    const menor = await tocar({ ...sequencia, ...candidata });
    if (menor?.regra === falha.regra) return encurtar(menor);
  }
  return falha;
}

function contar({ sequencia, regra, falhas }: Falha): string {
  const { filme, arquivo, porCima, comTitulos, passos } = sequencia;
  const linhas = passos.map(({ comando, dita, por }) => `  ${comando} (${por}, ${FALA[dita]!.texto})`);
  return [
    `${regra}, in "${filme}" of ${arquivo}${porCima ? ' with clips above it' : ''}${comTitulos ? ' with titles' : ''}, after`,
    ...linhas,
    ...falhas.map((falha) => `  -> ${falha}`),
  ].join('\n');
}
