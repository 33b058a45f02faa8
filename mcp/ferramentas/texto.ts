// The tool that writes text cards.

import { agrupar } from '../../comum/agrupar.ts';
import { aoMesmoTempo, cartelasAVista, citar, ehLegenda, lugarDeNome, porEm } from '../../comum/cartelas.ts';
import { tamanhoDoQuadro } from '../../comum/formatos.ts';
import { arredondar } from '../../comum/numeros.ts';
import {
  type Cartela,
  fimDaImagem,
  NOTAVEL,
  normalizarTexto,
  type Projeto,
  porInicio,
  type Trilha,
} from '../../comum/projeto.ts';
import {
  type Ajuste,
  ajustar,
  LIMITES,
  type Limites,
  resumirAjuste,
} from '../../motor/lib/fala/legibilidade.ts';
import * as fontes from '../../motor/lib/letras/fontes.ts';
import {
  ENUMS,
  ferramenta,
  hex,
  num,
  OBRIGATORIO,
  opcao,
  PROJETO,
  refDeTrilha,
  segundo,
  txt,
} from '../ferramenta.ts';
import {
  acharTrilha,
  avisos,
  contarSobrepostos,
  editar,
  exigirDestrancada,
  FOLGA,
  garantirTrilha,
  lugarDoTexto,
  trilhasDeTexto,
} from '../projeto.ts';

type Intervalo = { inicio: number; fim: number };

const VISUAL = ['posicao', 'estilo', 'animacao', 'cor', 'tamanho', 'fonte'] as const;

export const adicionarTexto = ferramenta({
  nome: 'adicionar_texto',
  descricao:
    'Põe uma cartela de texto na timeline: gancho, título, chamada. Para legenda de fala use "legendar", que ' +
    'transcreve sozinha e sincroniza palavra por palavra. fim tem de ser MAIOR que inicio (recusado, não corrigido ' +
    'em silêncio). A cartela cresce até o tempo mínimo de leitura (no fim do filme, começando antes) e, se o texto não couber, é repartida em várias; ' +
    'o aviso conta. Um texto com quebras de linha (lista, passos) fica numa só, com essas linhas, e um título que fica muito tempo na tela também não é repartido. Repetir a chamada (mesmo texto, início e fim) NÃO duplica a cartela: responde jaExistia:true, e ' +
    'o visual que ela pedir (tamanho, cor, lugar…) passa a valer na cartela que já estava lá.',
  familia: 'texto',
  propriedades: {
    projeto: PROJETO,
    texto: txt('o texto da cartela', OBRIGATORIO),
    inicio: segundo('segundo da timeline em que a cartela aparece', OBRIGATORIO),
    fim: segundo('segundo da timeline em que ela sai', OBRIGATORIO, 'fim'),
    posicao: opcao(
      'lugar no quadro (padrão: centro, ou onde não há legendas nem outros textos)',
      ENUMS.posicaoTexto,
      { palavra: 'posição' },
    ),
    estilo: opcao('acabamento das letras (padrão: contorno)', ENUMS.estiloTexto),
    animacao: opcao('como a cartela entra (padrão: surgir)', ENUMS.animacaoTexto, { palavra: 'animação' }),
    cor: hex('cor do texto (padrão: #FFFFFF)'),
    tamanho: num('tamanho relativo das letras (padrão: 1, ou menor se só assim elas não tocam as legendas)'),
    fonte: txt('id de uma fonte instalada (veja catalogo.fontes); sem ele, a fonte padrão'),
    trilha: refDeTrilha(
      'id, nome ou índice de uma trilha de TEXTO (padrão: a primeira de texto); outra, feita com nova_trilha, ' +
        'separa ganchos e chamadas das legendas',
    ),
  },
  conferir({ texto, inicio, fim }) {
    if (!texto.trim())
      throw new Error('texto está em branco — escreva o que a cartela deve mostrar. Nada foi alterado.');
    if (fim <= inicio)
      throw new Error(
        `fim=${fim} tem de ser MAIOR que inicio=${inicio} (segundos na linha do tempo). Nada foi alterado.`,
      );
  },
  executar({ projeto: arquivo, trilha: ref, ...campos }) {
    const { texto, inicio, fim, fonte } = campos;
    if (fonte && !fontes.listar().some(({ id }) => id === fonte))
      throw new Error(`fonte "${fonte}" não está instalada — veja catalogo.fontes. Nada foi alterado.`);
    // Every piece of a split carries the key, so that a repeated call finds any that is left.
    const pedido = `${texto.trim()}|${inicio}|${fim}`;

    return editar(arquivo, async (projeto) => {
      chamarPeloLugar(projeto, pedido, campos);
      const repetida = await comOutroVisual(projeto, pedido, campos);
      if (repetida) {
        const { cartelas, mudou } = repetida;
        const feito = mudou.length ? `mudei nela: ${mudou.join(', ')}` : 'não repeti';
        return {
          jaExistia: true,
          aviso: avisos(
            `a cartela "${texto.slice(0, 30)}" (${inicio}s → ${fim}s) já estava no projeto — ${feito}`,
            mudou.length > 0 && (await contarSobrepostos(projeto, cartelas)),
          ),
        };
      }
      const trilha = trilhaDaCartela(projeto, ref);
      const cartela = normalizarTexto({ ...campos, pedido, origem: 'titulo' });
      const ajuste = await darTempoDeLer(projeto, [cartela], texto);
      const partes = ajuste.cartelas.map((parte) => normalizarTexto({ ...parte, pedido }));
      if (!campos.posicao) {
        const lugar = await lugarDoTexto(projeto, partes, campos.tamanho === undefined);
        for (const parte of partes) Object.assign(parte, lugar);
      }
      trilha.textos.push(...partes);
      return {
        aviso: avisos(
          contarAjuste(campos, cartela, ajuste),
          contarJuntas(projeto, partes),
          await contarSobrepostos(projeto, partes),
        ),
      };
    });
  },
});

export const FERRAMENTAS = [adicionarTexto];

/** What would then be read after the film's end, over black, begins earlier instead. */
async function darTempoDeLer(
  projeto: Projeto,
  cartelas: readonly Cartela[],
  texto: string,
): Promise<Ajuste<Cartela>> {
  const [L] = tamanhoDoQuadro(projeto.formato, projeto.resolucao);
  const ajuste = await repartir(cartelas, texto, L);
  const fimDelas = (umas: readonly Cartela[]): number => Math.max(...umas.map(({ fim }) => fim));
  const [pedido, acaba] = [fimDelas(cartelas), fimDaImagem(projeto)];
  const alem = fimDelas(ajuste.cartelas) - Math.max(pedido, acaba);
  const recuo = Math.min(alem, ...ajuste.cartelas.map(({ inicio }) => inicio));
  // Agents are told the film's end in hundredths.
  if (recuo > 0 && arredondar(pedido - acaba, 2) <= 0)
    for (const parte of ajuste.cartelas) porEm(parte, parte.inicio - recuo, parte.fim - recuo);
  return ajuste;
}

/**
 * Whoever breaks the lines of a text has laid it out, and wants to see all of it at once. So does whoever leaves a title on the
 * screen for longer than any of its parts takes to be read.
 */
async function repartir(cartelas: readonly Cartela[], texto: string, L: number): Promise<Ajuste<Cartela>> {
  const inteira = { linhas: Infinity, colunas: Infinity, durMax: Infinity };
  const comLimites = (limites: Partial<Limites>) => ajustar(cartelas, { L, crescer: true, limites });
  if (texto.trim().includes('\n')) return comLimites(inteira);
  const ajuste = await comLimites({ durMax: Infinity });
  const demora = ajuste.cartelas.some(({ inicio, fim }) => fim - inicio > LIMITES.durMax);
  return ajuste.divididas && demora ? comLimites(inteira) : ajuste;
}

function trilhaDaCartela(projeto: Projeto, ref: string | number | undefined): Trilha {
  const trilha = ref === undefined ? garantirTrilha(projeto, 'texto') : acharTrilha(projeto, ref);
  exigirDestrancada(trilha);
  if (trilha.tipo === 'texto') return trilha;
  throw new Error(
    `a trilha "${trilha.nome}" é de ${trilha.tipo}; cartela só entra em trilha de texto. Nada foi alterado.`,
  );
}

/**
 * A title goes along with its film, and somebody may have corrected it. Whoever names it as it reads and stands by now means the
 * same one: it gets the key by which this call looks for it.
 */
function chamarPeloLugar(
  projeto: Projeto,
  pedido: string,
  { texto, inicio, fim }: Intervalo & { texto: string },
): void {
  const titulos = trilhasDeTexto(projeto)
    .flatMap(({ textos }) => textos)
    .filter((cartela) => cartela.pedido && !ehLegenda(cartela));
  if (titulos.some((cartela) => cartela.pedido === pedido)) return;
  const [escrito, perto] = [texto.trim(), (a: number, b: number) => Math.abs(a - b) < NOTAVEL];
  const partes = [...agrupar(titulos, (cartela) => cartela.pedido).values()].find(
    (umas) =>
      (umas[0]!.pedido!.startsWith(`${escrito}|`) || umas.map((uma) => uma.texto).join(' ') === escrito) &&
      perto(Math.min(...umas.map((uma) => uma.inicio)), inicio) &&
      perto(Math.max(...umas.map((uma) => uma.fim)), fim),
  );
  for (const parte of partes ?? []) parte.pedido = pedido;
}

/**
 * Gives the cards that an earlier call has made the look that this one names, and tells which fields that changed; null where
 * there are none. What isn't named stays, also what was changed by hand since.
 */
async function comOutroVisual(
  projeto: Projeto,
  pedido: string,
  campos: Partial<Pick<Cartela, (typeof VISUAL)[number]>>,
): Promise<{ cartelas: Cartela[]; mudou: string[] } | null> {
  const suas = ({ textos }: Trilha) => textos.filter((cartela) => cartela.pedido === pedido);
  const trilhas = trilhasDeTexto(projeto).filter((trilha) => suas(trilha).length);
  if (!trilhas.length) return null;
  const pedidos = VISUAL.filter((campo) => campos[campo] !== undefined);
  const visual = {
    ...Object.fromEntries(pedidos.map((campo) => [campo, campos[campo]])),
    ...(campos.posicao && { ...lugarDeNome(campos.posicao), _formato: undefined }),
  };
  // In another format it may be drawn elsewhere, too.
  const foraDoLugar = ({ deslocaX, deslocaY, _formato }: Cartela): boolean =>
    Boolean(deslocaX || deslocaY || (_formato && _formato !== projeto.formato));
  const mudou = pedidos.filter((campo) =>
    trilhas
      .flatMap(suas)
      .some((cartela) => cartela[campo] !== campos[campo] || (campo === 'posicao' && foraDoLugar(cartela))),
  );
  if (mudou.length)
    for (const trilha of trilhas) {
      exigirDestrancada(trilha);
      // Larger letters may need more cards.
      const vestidas = suas(trilha).map((cartela) => ({ ...cartela, ...visual }));
      const { cartelas } = await darTempoDeLer(projeto, vestidas, pedido);
      trilha.textos = [
        ...trilha.textos.filter((cartela) => cartela.pedido !== pedido),
        ...cartelas.map((parte) => normalizarTexto({ ...parte, pedido })),
      ];
    }
  return { cartelas: trilhas.flatMap(suas), mudou };
}

/** A new hook is often meant to take the place of another one, which then stays in the film beside it. */
function contarJuntas(projeto: Projeto, novas: readonly Cartela[]): string | undefined {
  const aVista = new Set(cartelasAVista(projeto));
  const juntas = projeto.trilhas.flatMap(({ id, textos }) =>
    textos
      .toSorted(porInicio)
      .map((cartela, indice) => ({ cartela, lugar: `trilha:"${id}", clipe:${indice}` }))
      .filter(({ cartela }) => aVista.has(cartela) && !ehLegenda(cartela) && !novas.includes(cartela))
      .filter(({ cartela }) => novas.some((nova) => aoMesmoTempo(nova, cartela))),
  );
  if (!juntas.length) return undefined;
  const citadas = juntas.map(({ cartela, lugar }) => `${citar(cartela)} (${lugar})`).join('; ');
  return `ao mesmo tempo o filme mostra também ${citadas} — se a nova é para ficar no lugar, tire com remover_clipe`;
}

/** What the model, and then the rules of reading, made of the interval that was asked for. */
function contarAjuste(pedido: Intervalo, normalizada: Cartela, ajuste: Ajuste<Cartela>): string | undefined {
  const { cartelas } = ajuste;
  const varias = cartelas.length > 1;
  const leitura = resumirAjuste(ajuste);
  const agora = deAte({ inicio: cartelas[0]!.inicio, fim: cartelas.at(-1)!.fim });
  const frases = [
    !varias &&
      Math.abs(normalizada.fim - pedido.fim) > FOLGA &&
      `o intervalo pedido (${pedido.inicio}s → ${pedido.fim}s) era inválido; a cartela ficou ${deAte(normalizada)}`,
    leitura && `${leitura} (${varias ? `${cartelas.length} cartelas,` : 'agora'} ${agora})`,
  ];
  return frases.filter(Boolean).join('; ') || undefined;
}

function deAte({ inicio, fim }: Intervalo): string {
  return `de ${arredondar(inicio, 3)}s a ${arredondar(fim, 3)}s`;
}
