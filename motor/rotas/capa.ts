// The cover studio: frames and titles to start from, the saving of what the page drew, and covers that the
// engine draws by itself.

import type { GanchoDeCapa } from '../../comum/api.ts';
import { type Aparencia, aparenciaDe } from '../../comum/clipes.ts';
import { mensagemDe } from '../../comum/erros.ts';
import { numero } from '../../comum/numeros.ts';
import { normalizarClipe } from '../../comum/projeto.ts';
import { escrito, registro } from '../../comum/registro.ts';
import * as capa from '../lib/analise/capa.ts';
import { quadroEm, quantosQuadros } from '../lib/analise/capa-ia.ts';
import { salvarCapa } from '../lib/mesa/capas.ts';
import { enviarArquivo, Recusa } from '../lib/mesa/http.ts';
import { NEGADO, pastaPermitida } from '../lib/mesa/permitidos.ts';
import { existe } from '../lib/sistema/existe.ts';
import { revelar } from '../lib/sistema/plataforma.ts';
import { novaTarefa } from '../lib/sistema/tarefas.ts';
import { iniciarEmFilho } from './em-filho.ts';
import { lerPedidoDeFala } from './fala.ts';
import { caminhoDeMidia, recusarCom } from './recusar.ts';
import type { Familia } from './rota.ts';
import { lerTrechos } from './trechos.ts';

/**
 * Requests are read and checked in full before `novaTarefa` is called, so a refused request for
 * frames or titles leaves no task behind. Only those two run as tasks; the cover itself, the
 * single frame and the saving are answered within the request.
 */
export const CAPA = {
  'POST /api/capa': {
    async atender({ lerCorpo }) {
      const corpo = await lerCorpo();
      // An empty `video` skips the path check and ends in the same 400 as a file that is gone. The
      // other routes here answer 404 for the latter, through `videoQueExiste`.
      const video = corpo.video ? await caminhoDeMidia(corpo.video) : null;
      if (!video || !(await existe(video))) throw new Recusa(400, 'vídeo não encontrado');
      // Three results are told apart: undefined when no folder was asked for, null when the one
      // asked for is refused, and otherwise the folder to use. The strict test for null lets
      // undefined through to `capa.criar`.
      const pasta = corpo.pasta ? await pastaPermitida(corpo.pasta) : undefined;
      if (pasta === null) throw new Recusa(403, NEGADO);
      // Named one by one: a request must not choose the folder for the frames.
      const { titulo, formato, estilo, quantas, posicao, fonte, cor, corDestaque } = corpo;
      const opcoes = { titulo, formato, estilo, quantas, posicao, fonte, cor, corDestaque };
      return capa.criar(video, { ...opcoes, nome: escrito(corpo.nome), pasta }).catch(recusarCom(500));
    },
  },
  'POST /api/capa/quadros': {
    async atender({ lerCorpo }) {
      const corpo = await lerCorpo();
      const caminho = await videoQueExiste(corpo.video);
      const pedido = {
        caminho,
        quantos: quantosQuadros(corpo.quantos),
        gancho: lerGancho(corpo.gancho),
        trechos: lerTrechos(corpo.trechos),
      };
      return iniciarEmFilho(novaTarefa('cq', { tipo: 'capaQuadros' }), 'capaQuadros', pedido);
    },
  },
  'POST /api/capa/titulos': {
    async atender({ lerCorpo }) {
      const { video, idioma, modelo, ...corpo } = await lerCorpo();
      const caminho = await videoQueExiste(video);
      // The second argument is the end of the sentence that the person reads when the file has no
      // sound to listen to.
      const escuta = await lerPedidoDeFala({ caminho, idioma, modelo }, 'o título sugerido sai da FALA');
      const pedido = { ...escuta, trechos: lerTrechos(corpo.trechos) };
      return iniciarEmFilho(novaTarefa('ct', { tipo: 'capaTitulos' }), 'capaTitulos', pedido);
    },
  },
  'GET /api/capa/quadro': {
    midia: true,
    async atender({ req, query }, resposta) {
      const video = await videoQueExiste(query.get('f'));
      const opcoes = { largura: query.get('w'), aparencia: lerAparencia(query.get('aparencia')) };
      const { arquivo } = await quadroEm(video, query.get('t'), opcoes).catch(semQuadro);
      // Set before the file is sent, because headers can't change once the body has begun. For a
      // minute the browser may show the same address again without asking.
      resposta.setHeader('Cache-Control', 'max-age=60');
      if (!(await enviarArquivo(req, resposta, arquivo, { tipo: 'image/jpeg' })))
        throw new Error(`o quadro sumiu da pasta temporária: ${arquivo}`);
    },
  },
  'POST /api/capa/salvar': {
    async atender({ lerCorpo }) {
      const corpo = await lerCorpo();
      const salva = await salvarCapa(corpo);
      // Only a real `true` opens the folder, not the text "true", and only after the saving has
      // worked.
      if (corpo.revelar === true) revelar(salva.arquivo);
      return salva;
    },
  },
} satisfies Familia;

async function videoQueExiste(pedido: unknown): Promise<string> {
  const video = await caminhoDeMidia(pedido);
  if (!(await existe(video))) throw new Recusa(404, 'o vídeo não existe');
  return video;
}

/**
 * An absent or empty text means no look at all. Broken JSON and a clip that can't be normalised
 * both end in the same 400, since both steps stand inside the `try`.
 */
function lerAparencia(pedido: string | undefined): Aparencia | undefined {
  if (!pedido) return undefined;
  try {
    return aparenciaDe(normalizarClipe(JSON.parse(pedido)));
  } catch {
    throw new Recusa(400, 'aparencia precisa ser o JSON dos campos de um clipe');
  }
}

/**
 * No hook is fine, half a hook is not. A missing end becomes NaN, and a comparison with NaN is
 * false: {de: 3} is refused just like {de: 5, ate: 5}, while {de: 2, ate: 5} passes.
 */
function lerGancho(pedido: unknown): GanchoDeCapa | null {
  if (pedido === undefined || pedido === null) return null;
  const ler = (ponta: keyof GanchoDeCapa): number => numero(registro(pedido)[ponta], Number.NaN);
  const gancho = { de: ler('de'), ate: ler('ate') };
  if (gancho.ate > gancho.de) return gancho;
  throw new Recusa(400, 'gancho precisa de {de, ate} em segundos, com ate > de');
}

/**
 * The status hangs on the words of the message: a time that is not valid or lies past the end is
 * the request's fault (400), anything else is a 500. Whoever rewords those messages must change
 * this pattern too.
 */
function semQuadro(erro: unknown): never {
  const mensagem = mensagemDe(erro);
  throw new Recusa(/não é válido|passa do fim/.test(mensagem) ? 400 : 500, mensagem.slice(0, 300));
}
