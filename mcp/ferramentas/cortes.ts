// The tools that find cuts and make them: pauses, decupage and viral stretches.

import { basename } from 'node:path';
import type { PlanoDeCortes, TrechoDoPlano } from '../../comum/api.ts';
import { type ClipeNaTrilha, criarSomDoCorte, unidos } from '../../comum/clipes.ts';
import { dizAlgo, faladosJuntos } from '../../comum/ouvidos.ts';
import { dentroDe, segundosFora } from '../../comum/pausas.ts';
import type { Clipe, Projeto } from '../../comum/projeto.ts';
import { trechosComSom } from '../../motor/lib/analise/cortes.ts';
import { analisar, lerProcura } from '../../motor/lib/analise/cortes-virais.ts';
import { limitesDe, trechosAprovados } from '../../motor/lib/analise/decupagem.ts';
import { decupar as planejarCortes } from '../../motor/lib/analise/decupar.ts';
import { doCache } from '../../motor/lib/fala/transcricao.ts';
import { existe } from '../../motor/lib/sistema/existe.ts';
import { chamada } from '../chamada.ts';
import { comoVeio } from '../ferramenta/valores.ts';
import {
  bool,
  caminho,
  ENUMS,
  ferramenta,
  num,
  OBRIGATORIO,
  opcao,
  PROJETO,
  propria,
  refDeClipe,
  refDeTrilha,
  txt,
} from '../ferramenta.ts';
import {
  acharAlvo,
  avisos,
  carregar,
  editar,
  medir,
  medirAoLado,
  ouvirAoLado,
  reencontrar,
  substituirEAssentar,
} from '../projeto.ts';

const ALVO = { projeto: PROJETO, trilha: refDeTrilha(), clipe: refDeClipe({ padrao: 0 }) };
const PERFIL = opcao('o quanto cortar', ENUMS.perfilCorte, { padrao: 'pausas' });
const TRECHOS_MOSTRADOS = 40;
const SEM_FALA =
  'ninguém fala neste clipe: o corte deixa só os sons mais altos dele, e uma paisagem sai picada';

export const cortesVirais = ferramenta({
  nome: 'cortes_virais',
  descricao:
    'Analisa um vídeo FALADO e devolve os melhores trechos, o melhor primeiro, para virarem vídeos curtos de rede social. ' +
    'Roda inteiro na máquina, sem custo por minuto: usa a transcrição palavra por palavra, a energia da voz, os ' +
    'ganchos das frases e a densidade da fala. Cada corte vem com pontos, motivos por extenso, texto e limites que ' +
    'nunca partem uma palavra. Com pouca fala, cortes vem vazio e aviso diz o motivo. Não altera nenhum projeto: ' +
    'para usar um corte, passe de e ate como entrada e saida em importar. Com projeto, cada corte traz também o som ' +
    'que o filme tem ali: se a câmera fica muda, e os microfones gravados com ela (importe cada um numa trilha de ' +
    'áudio, com em igual a inicio).',
  familia: 'virais',
  modo: 'longa',
  propriedades: {
    caminho: caminho('o vídeo (ou áudio) falado', 'o arquivo', OBRIGATORIO),
    idioma: opcao(
      'idioma da fala; auto detecta, e fixar outro que não o falado faz o texto sair traduzido ou errado',
      ENUMS.idioma,
      { padrao: 'auto' },
    ),
    minDur: num('segundos do corte mais curto; 12 se não vier'),
    maxDur: num('segundos do corte mais longo; 45 se não vier'),
    duracao: num(
      'duração exata desejada em segundos, com ±0.3 s; corta entre duas palavras, mesmo no meio da frase. Vai no ' +
        'lugar de minDur e maxDur',
    ),
    quantos: num('quantos cortes devolver, no máximo', { padrao: 5 }),
    projeto: caminho('projeto que toca o vídeo com microfones à parte', 'o projeto'),
  },
  conferir(args) {
    if (args.duracao !== undefined && (args.minDur ?? args.maxDur) !== undefined)
      throw new Error(
        'use `duracao` (alvo exato) OU `minDur`/`maxDur` (faixa), não os dois. Nada foi alterado.',
      );
    const { minDur, maxDur } = lerProcura(args);
    if (minDur >= maxDur) throw new Error(`minDur=${minDur} tem de ser menor que maxDur=${maxDur}.`);
  },
  async executar({ caminho: arquivo, projeto, ...opcoes }) {
    const aberto = projeto ? (await carregar(projeto)).projeto : undefined;
    if (!(await existe(arquivo))) throw new Error(`o arquivo não existe: ${arquivo}`);
    if (!(await medir(arquivo)).temAudio)
      throw new Error(`${basename(arquivo)} não tem trilha de áudio — não há fala para analisar.`);
    const analise = await analisar(arquivo, { ...opcoes, signal: chamada().signal });
    const somDe = aberto && (await somDosCortes(aberto, arquivo));
    // On the page, they stand in the order of the talk.
    const cortes = analise.cortes.toSorted((a, b) => b.pontos - a.pontos);
    return { ...analise, cortes: cortes.map((corte) => ({ ...corte, som: somDe?.(corte) })) };
  },
});

export const cortarPausas = ferramenta({
  nome: 'cortar_pausas',
  descricao:
    'Detecta silêncio e respiração dentro do corte de um clipe e devolve os trechos com som (os 40 primeiros, em ' +
    'segundos do arquivo). Com aplicar, troca o clipe pelos pedaços falados: é o corte seco que dá ritmo a vídeo ' +
    'falado. O que vem depois recua junto, também o que as outras trilhas põem por cima (imagens, efeitos), e as ' +
    'legendas do clipe saem (legende depois de cortar). Sem trilha vale a primeira de vídeo; um clipe de trilha só ' +
    'de áudio precisa de trilha (num projeto novo, a de áudio é "1").',
  modo: 'longa',
  propriedades: {
    ...ALVO,
    perfil: PERFIL,
    aplicar: bool('troca o clipe pelos trechos com som; sem isto só informa', { padrao: false }),
  },
  async executar(args) {
    const { projeto: aberto } = await carregar(args.projeto);
    const antes = acharAlvo(aberto, args);
    const { signal } = chamada();
    const medida = await trechosComSom(antes.clipe.caminho, { perfil: args.perfil, signal });
    const { comSom, outrosEm } = await ouvirAoLado(aberto, antes, args.perfil);
    const ouvida = await doCache(antes.clipe.caminho);
    const aviso = ouvida && !dizAlgo(antes.clipe, ouvida.palavras) ? SEM_FALA : undefined;
    const noCorte = (projeto: Projeto, lugar: ClipeNaTrilha) => {
      const { de, ate } = limitesDe({ ...parteDe(lugar.clipe), duracao: medida.duracao });
      const trechos = dentroDe(unidos([...medida.trechos, ...outrosEm(projeto, lugar)]), de, ate);
      return { trechos, removeria: segundosFora(trechos, ate - de) };
    };
    if (args.aplicar)
      return editar(args.projeto, async (projeto) => {
        const alvo = reencontrar(projeto, antes);
        const trocado = await substituirEAssentar(projeto, alvo, noCorte(projeto, alvo).trechos, comSom);
        return { ...trocado, aviso: avisos(aviso, trocado.aviso) };
      });
    const { trechos, removeria } = noCorte(aberto, antes);
    const detalhe = trechos.slice(0, TRECHOS_MOSTRADOS);
    return { perfil: medida.perfil, trechos: trechos.length, removeria, detalhe, aviso };
  },
});

const SEM_PROTECAO =
  'não há lista de palavras protegidas para este idioma: confira se nenhuma negação, número ou prazo sai do clipe';

export const decupar = ferramenta({
  nome: 'decupar',
  descricao:
    'Corta um clipe pela FALA, em duas etapas, como um editor humano. Sem aprovados, só devolve o plano e nada é ' +
    'alterado: cada trecho que sairia (pausa, falso começo, som sem palavra) com id, intervalo, motivo e a frase ' +
    'dita; o que fica de fora por proteção (negação, número, preço, prazo e condição nunca saem, nem nomes próprios onde a maiúscula os mostra); e a ' +
    'duração antes e depois. Com aprovados (ids do plano, ou "todos"), corta só o aprovado e troca o clipe pelos ' +
    'trechos que ficam; as legendas do clipe saem. Mostre o plano à pessoa antes de aprovar. Precisa do modelo de ' +
    'fala instalado (veja catalogo). Mudar o clipe, o perfil ou o idioma depois do plano invalida os ids.',
  modo: 'longa',
  propriedades: {
    ...ALVO,
    idioma: txt('código do idioma da fala, ex. pt; auto detecta', { padrao: 'auto' }),
    perfil: PERFIL,
    aprovados: propria(
      'ids do plano a cortar, ex. ["p1","p2"], ou ["todos"]; sem isto só mostra o plano',
      { type: 'array', items: { type: 'string' } },
      lerAprovados,
    ),
  },
  // Before the speech is transcribed to make the plan.
  conferir: ({ aprovados }) => aprovados && exigirAlgum(aprovados),
  async executar({ idioma, perfil, ...args }) {
    const { projeto } = await carregar(args.projeto);
    const antes = acharAlvo(projeto, args);
    const filme = faladosJuntos(projeto.trilhas, antes.clipe.caminho);
    const { comSom, outrosEm } = await ouvirAoLado(projeto, antes, perfil);
    const outros = outrosEm(projeto, antes);
    const opcoes = { idioma, filme, perfil, outros, ...parteDe(antes.clipe), signal: chamada().signal };
    const { plano, duracao, protege } = await planejarCortes(antes.clipe.caminho, opcoes);
    if (!args.aprovados)
      return { ...mostrarPlano(plano), aviso: protege === 'nada' ? SEM_PROTECAO : undefined };

    const aprovados = idsAprovados(plano, args.aprovados);
    const cortado = await editar(args.projeto, (projeto) => {
      const alvo = reencontrar(projeto, antes);
      const trechos = trechosAprovados(plano, aprovados, { ...parteDe(alvo.clipe), duracao });
      return substituirEAssentar(projeto, alvo, trechos, comSom);
    });
    return { etapa: 'cortado' as const, aprovados, ...cortado };
  },
});

async function somDosCortes(projeto: Projeto, arquivo: string): Promise<ReturnType<typeof criarSomDoCorte>> {
  const comSom = await medirAoLado(
    projeto,
    projeto.trilhas.flatMap((trilha) =>
      trilha.clipes.filter((clipe) => clipe.caminho === arquivo).map((clipe) => ({ trilha, clipe })),
    ),
  );
  return criarSomDoCorte(projeto, arquivo, comSom);
}

export const FERRAMENTAS = [cortesVirais, cortarPausas, decupar];

function parteDe({ entrada, saida }: Clipe): { de: number; ate: number | null } {
  return { de: entrada, ate: saida };
}

function lerAprovados(valor: unknown): string[] {
  if (Array.isArray(valor)) return valor.map(comoVeio);
  throw new Error(
    'aprovados precisa ser uma lista, ex. aprovados:["p1","p2"] ou ["todos"]. Nada foi alterado.',
  );
}

function mostrarPlano({ antes, depois, removido, itens, bloqueados }: PlanoDeCortes) {
  const mostrado = ({ de, ate, motivo, evidencia }: TrechoDoPlano) => ({ de, ate, motivo, frase: evidencia });
  return {
    etapa: 'plano' as const,
    nada_foi_alterado: true,
    ...{ antes, depois, removeria: removido },
    itens: itens.map((item) => ({ id: item.id, tipo: item.tipo, ...mostrado(item) })),
    fica_de_fora: bloqueados.map(mostrado),
    proximo_passo: itens.length
      ? 'mostre o plano à pessoa; para cortar chame de novo com aprovados:["p1",…] ou ["todos"]'
      : 'nada para cortar: a fala já está limpa',
  };
}

function idsAprovados({ itens }: PlanoDeCortes, pedidos: string[]): string[] {
  const doPlano = itens.map(({ id }) => id);
  const ids = pedidos.length === 1 && pedidos[0] === 'todos' ? doPlano : pedidos;
  const estranhos = ids.filter((id) => !doPlano.includes(id));
  if (estranhos.length)
    throw new Error(
      `ids que não estão no plano: ${estranhos.join(', ')} — os ids do plano são ${doPlano.join(', ') || '(nenhum: não há o que cortar)'}`,
    );
  exigirAlgum(ids);
  return ids;
}

function exigirAlgum(ids: readonly string[]): void {
  if (ids.length === 0)
    throw new Error('aprovados está vazio: nada a cortar. Passe os ids do plano ou ["todos"]');
}
