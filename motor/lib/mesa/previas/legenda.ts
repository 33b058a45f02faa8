// Caption styles: three words over a dark ground, as a model of the page dresses and moves them.

import { ANCORA_DO_TITULO, ANIMACOES_INTEIRAS } from '../../../../comum/legendas.ts';
import { limitar, numero } from '../../../../comum/numeros.ts';
import type { Cartela } from '../../../../comum/projeto/tipos.ts';
import { TEXTO_PADRAO } from '../../../../comum/projeto.ts';
import { type Camada, montarCamadas } from '../../letras/legenda-animada/camadas.ts';
import { camadasDaCartela, ESTILOS } from '../../letras/legenda-animada.ts';
import { SFX } from '../../letras/sfx-legenda.ts';
import { gerar } from '../../letras/texto.ts';
import { curto, linha } from '../../programas/grafo.ts';
import { type Construcao, type Desenho, FPS, type Tamanho } from './desenho.ts';
import { FalhaDePrevia, type Galeria, type Item, naoExiste, type OpcoesDePrevia } from './galeria.ts';

const ANIMACOES = [...Object.keys(ESTILOS), ...ANIMACOES_INTEIRAS];
const ESTILOS_TEXTO = ['contorno', 'caixa', 'sombra'];

export const GALERIA_DE_LEGENDAS: Galeria = {
  nome: 'legenda',
  itens: async () => new Map(ANIMACOES.map((id) => [id, deModelo(id)])),
  // Any id may be a model of the page, which then says itself how it is animated.
  item: async (id) => deModelo(id),
};

type Modelo = Pick<Cartela, 'animacao' | 'sfx' | 'cor' | 'corAtiva' | 'estilo' | 'tamanho' | 'posicao'>;

const deModelo =
  (id: string): Item =>
  (opcoes): Desenho => {
    const modelo = lerModelo(id, opcoes);
    const est = Object.hasOwn(ESTILOS, modelo.animacao) ? ESTILOS[modelo.animacao] : null;
    return { def: { m: modelo, est }, tamanho: CARTAO, construir: () => construirLegenda(modelo) };
  };

function lerModelo(id: string, opcoes: OpcoesDePrevia): Modelo {
  const modelo = {
    animacao: opcoes.animacao || id,
    sfx: opcoes.sfx || 'nenhum',
    cor: opcoes.cor || '#FFFFFF',
    corAtiva: opcoes.corAtiva || '#C6FF00',
    estilo: opcoes.estilo || 'contorno',
    tamanho: limitar(numero(opcoes.tamanho) || 1, 0.3, 3),
    posicao: opcoes.posicao || 'centro',
  };
  const { animacao, sfx, cor, corAtiva, estilo, posicao } = modelo;
  if (!ANIMACOES.includes(animacao))
    throw naoExiste(opcoes.animacao ? 'animação' : 'legenda', animacao, ANIMACOES);
  if (!Object.hasOwn(SFX, sfx)) throw naoExiste('sfx', sfx, Object.keys(SFX));
  if (![cor, corAtiva].every((texto) => /^#[0-9a-f]{6}$/i.test(texto)))
    throw new FalhaDePrevia('PARAMETRO_INVALIDO', 'cor precisa ser #RRGGBB');
  if (!ESTILOS_TEXTO.includes(estilo) || !ANCORA_DO_TITULO.has(posicao))
    throw new FalhaDePrevia('PARAMETRO_INVALIDO', 'estilo contorno/caixa/sombra e posição topo/centro/baixo');
  return modelo;
}

/** Texts of a few pixels would not be legible on a card, whatever its shape. */
const CARTAO: Tamanho = [320, 180];
const [L, A] = [640, 360];

/** From corner to corner, and all but still: what lies beyond the frame would be taken for a random place. */
const FUNDO = `gradients=s=${L}x${A}:c0=0x2b3a55:c1=0x0f1620:x0=0:y0=0:x1=${L - 1}:y1=${A - 1}:speed=0.00001`;

/** The card starts late and the time before is dropped: what moves in is seen from its first frame on. */
const INICIO = 1;
const FIM = 2.3;
const PALAVRAS = [
  { texto: 'ISSO', de: 0, ate: 0.3 },
  { texto: 'MUDA', de: 0.35, ate: 0.65 },
  { texto: 'TUDO', de: 0.7, ate: 1 },
];
const TEXTO = PALAVRAS.map(({ texto }) => texto).join(' ');

async function construirLegenda(modelo: Modelo): Promise<Construcao> {
  const entradas = [['-f', 'lavfi', '-i', `${FUNDO}:r=${FPS}:d=2.4`]];
  const novaEntrada = (args: string[]): number => entradas.push(args) - 1;
  const palco = { novaEntrada, entradaAtual: '0:v', contador: 0 };
  const montagem = Object.hasOwn(ESTILOS, modelo.animacao)
    ? await camadasDaCartela(cartelaDe(modelo), { L, A, fps: FPS, ...palco })
    : montarCamadas([await textoInteiro(modelo)], FPS, palco);
  if (!montagem)
    throw new FalhaDePrevia(
      'SEM_MOTOR',
      'esta máquina não tem como desenhar a legenda (drawtext/fonte ausentes)',
    );
  const reduzir = ['format=yuv420p', `scale=${CARTAO.join(':')}:flags=area`];
  return {
    entradas: entradas.flat(),
    partes: [...montagem.partes, linha([montagem.rotulo], reduzir, ['fim'])],
    deslocar: INICIO,
  };
}

function cartelaDe(modelo: Modelo): Cartela {
  return { ...TEXTO_PADRAO, ...modelo, texto: TEXTO, inicio: INICIO, fim: FIM, palavras: PALAVRAS };
}

async function textoInteiro(modelo: Modelo): Promise<Camada> {
  const { arquivo, largura, altura, x, y } = await gerar(TEXTO, L, A, modelo);
  const lugar = { imagem: arquivo, largura, altura, de: INICIO, ate: FIM, x: curto(x), y: curto(y) };
  return { ...lugar, ...ENTRADAS.get(modelo.animacao)?.(lugar.y) };
}

/** How a text that is one image comes in; `y` is the height at which it stands. */
const ENTRADAS = new Map<string, (y: string) => Partial<Camada>>([
  ['surgir', () => ({ filtros: ['fade=t=in:st=0:d=0.35:alpha=1'] })],
  ['subir', (y) => ({ y: `${y}+14*(1-min(1,(t-${INICIO})/0.35))` })],
  [
    'maquina',
    () => ({
      filtros: ["geq=r='r(X,Y)':g='g(X,Y)':b='b(X,Y)':a='if(lt(X,W*min(1,T/0.6)),alpha(X,Y),0)'"],
    }),
  ],
]);
