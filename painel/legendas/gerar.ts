// Has the engine turn a file's speech into cards, and places them over all that plays it. The person goes on editing
// meanwhile.

import type { CartelaDeFala, PedidoLegenda } from '../../comum/api.ts';
import {
  cartelasAVista,
  cartelasComEscritas,
  cartelasDosClipes,
  cobertasPor,
  contarSobrepostas,
  ehLegenda,
  legendasSemGravacao,
  lembradas,
  palavrasNasCartelas,
  quaisSaem,
  servemDeExemplo,
} from '../../comum/cartelas.ts';
import { emSincronia } from '../../comum/clipes.ts';
import { clipeSoa, trilhaSoa } from '../../comum/ouvidos.ts';
import type { Clipe } from '../../comum/projeto.ts';
import { porACaminho } from '../app/a-caminho.ts';
import { escrevendo } from '../app/alvo-da-tecla.ts';
import { aviso, estado } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { semArrasto } from '../app/gesto.ts';
import { avisarDaFalha, iniciarTarefa, seguirTarefa } from '../app/tarefas.ts';
import { enquantoOuve } from '../app/transcricoes.ts';
import { adotarOuvida } from '../app/versoes.ts';
import { VISTAS } from '../app/vistas.ts';
import { chave, T, Tf } from '../i18n.ts';
import { fontesProntas, ondeFicam } from '../previa.ts';
import { ouvidosCom, vozOuCancaoDe } from '../trilhas/vozes-e-cancoes.ts';
import {
  contarCartelas,
  criarLegendas,
  criarPrimeiras,
  emLugarLivre,
  legendasOuvidas,
  porLegendas,
} from './cartelas.ts';

/** The files that are being heard for their captions: a second click would write each of them twice. */
const emCurso = new Set<string>();

/** Resolved when the run has ended and the person was told how: with false where it has failed. */
export async function gerarLegenda(corpo: PedidoLegenda): Promise<boolean> {
  if (emCurso.has(corpo.caminho)) {
    aviso(T('este clipe já está sendo ouvido'));
    return true;
  }
  emCurso.add(corpo.caminho);
  return porACaminho(T('Legenda automática'), legendar(corpo));
}

/** False after saying why there are no captions. */
async function legendar(corpo: PedidoLegenda): Promise<boolean> {
  const { abertura } = APP;
  const textos = await enquantoOuve(
    corpo.caminho,
    T('transcrevendo — isso roda no seu Mac…'),
    async (dizer) => {
      const filme = await ouvidosCom(corpo.caminho);
      return transcrever({ ...corpo, filme }, dizer).finally(() => emCurso.delete(corpo.caminho));
    },
  );
  if (!textos) return false;
  await adotarOuvida(corpo.caminho, palavrasNasCartelas(textos));
  await fontesProntas();
  // An edit step would end the drag under the person's hand.
  await semArrasto();
  if (APP.abertura !== abertura) return falhar(T('outro projeto foi aberto — as legendas não entraram'));
  const clipes = clipesQueDizem(corpo.caminho);
  if (!clipes.length) return falhar(T('o clipe saiu do projeto — as legendas não entraram'));

  const modelo = corpo.modo === 'dinamica' ? 'viral' : 'legenda';
  const { escritas, valem } = quaisSaem(
    { ...APP.projeto, _escritas: lembradas(APP.projeto) },
    { clipes, palavras: palavrasNasCartelas(textos) },
  );
  const ditas = cartelasDosClipes(cartelasComEscritas(textos, valem), clipes).map(({ cartela }) => ({
    ...cartela,
    _ouvidaEm: corpo.caminho,
  }));
  const semGravacao = legendasSemGravacao(APP.projeto, clipes, vozOuCancaoDe);
  const noLugarDe = new Map(semGravacao.map((velha) => [velha, []]));
  // Whoever asks for phrases beside single words wants another look, too.
  const comoAsOutras = servemDeExemplo(legendasOuvidas(), corpo.modo);
  const novas = comoAsOutras
    ? criarLegendas(ditas, modelo, noLugarDe)
    : emLugarLivre(criarPrimeiras(ditas, modelo), noLugarDe);
  if (!novas.length) {
    estado(T('Não ouvi fala neste clipe'));
    aviso(T('Não ouvi fala neste clipe'));
    return true;
  }
  const postas = porLegendas(chave('legenda automática'), novas, { noLugarDe, escritas });
  if (!escrevendo()) APP.abaDir = 'texto';
  VISTAS.pintarInspetor();
  estado(contarCartelas(novas.length), 'ok');
  // A second set of captions lies on the first one: that is what was asked for.
  const onde = ondeFicam();
  const titulos = cartelasAVista(APP.projeto).filter((uma) => !ehLegenda(uma));
  const cobertos = titulos.filter((uma) => cobertasPor(postas, [uma], onde));
  const sobrepostas = contarSobrepostas(APP.projeto, onde, cobertos);
  if (sobrepostas) aviso(Tf(sobrepostas.frase, sobrepostas.valores));
  else aviso(Tf('{n} cartelas de legenda', { n: novas.length }));
  return true;
}

/**
 * The clips that play the file, but for those that nobody hears while others are heard. A film and its separated sound
 * say each word once.
 */
function clipesQueDizem(caminho: string): Clipe[] {
  const { trilhas } = APP.projeto;
  const todos = trilhas.flatMap((trilha) =>
    trilha.clipes.filter((clipe) => clipe.caminho === caminho).map((clipe) => ({ trilha, clipe })),
  );
  const soam = todos.filter(({ trilha, clipe }) => trilhaSoa(trilha, trilhas) && clipeSoa(clipe));
  return (soam.length ? soam : todos)
    .filter(
      ({ trilha, clipe }, i, lugares) =>
        !lugares.slice(0, i).some((um) => um.trilha !== trilha && emSincronia(um.clipe, clipe)),
    )
    .map(({ clipe }) => clipe);
}

/** In seconds of the file; null after saying why there are none. */
async function transcrever(
  corpo: PedidoLegenda,
  dizer: (texto: string) => void,
): Promise<CartelaDeFala[] | null> {
  const id = await iniciarTarefa('/api/legenda', corpo);
  if (!id) return null;
  const desfecho = await seguirTarefa(id, {
    intervalo: 1200,
    aoAndar({ log }) {
      if (log.includes('baixando')) dizer(log);
    },
  });
  if (desfecho.fim === 'pronto') return desfecho.tarefa.textos;
  avisarDaFalha(desfecho);
  return null;
}

function falhar(motivo: string): false {
  estado(motivo, 'erro');
  aviso(motivo, 'erro');
  return false;
}
