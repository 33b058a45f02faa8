// The road from "Exportar" to a finished file: asking the engine, following its task, and telling the end.

import type { IdDeTarefa, PedidoRender, ResultadoDoRender } from '../../comum/api.ts';
import { duracaoDoFilme } from '../../comum/projeto.ts';
import { saidaDoFilme } from '../../comum/saida-do-filme.ts';
import { edicaoACaminho } from '../app/a-caminho.ts';
import { aviso, estado } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { trocarMiniaturas } from '../app/miniatura.ts';
import { pedir, recusou } from '../app/motor.ts';
import { fecharRajadas } from '../app/rajadas.ts';
import { seguirTarefa } from '../app/tarefas.ts';
import { T, Tf } from '../i18n.ts';
import { mb, nomeDoArquivo } from '../kit/formatar.ts';
import { ensinarEstiloAtual } from '../legendas/aprender.ts';
import { conferirArquivos } from '../previa.ts';
import { andou, comecou, esperar, naoComecou, preparar, terminou } from './andamento.ts';
import { conferirEntrega } from './conferir.ts';
import { dialogoFalha, dialogoMidiaAusente } from './falhas.ts';
import { cartelaFinalAtual, conferirMidia, destinoAtual, projetoParaRender, temClipes } from './pedido.ts';
import { QREVELA } from './revelacao.ts';

/** The task that the reveal shows: the last one started. */
let revelada = '';

/** Resolved when the export has ended. */
export async function exportar(...pedido: Parameters<typeof comecarExportacao>): Promise<void> {
  await (await comecarExportacao(...pedido))?.fim;
}

/**
 * One file for each of `formatos`, or one in the project's own; `substituir` holds the files that the person was
 * warned of. Resolved as soon as the engine has taken the request, or with null after saying why it hasn't.
 */
export async function comecarExportacao(
  formatos?: readonly string[],
  saida?: string,
  substituir: string[] = [],
): Promise<{ fim: Promise<void> } | null> {
  const faltam = await esperarEdicoes();
  if (!faltam) return null;
  fecharRajadas();
  if (!temClipes()) {
    aviso(T('Coloque um vídeo na linha do tempo para exportar.'));
    return null;
  }
  // Taken before any other wait: the person goes on editing, and what was checked is what is sent.
  const projeto = projetoParaRender(saida);
  const pedido: PedidoRender = {
    projeto,
    ...(formatos && { formatos: [...formatos] }),
    destino: destinoAtual(),
    duracaoAlvo: duracaoDoFilme(projeto) * (formatos?.length || 1),
    cartelaFinal: cartelaFinalAtual(),
    substituir,
  };
  const ausentes = await conferirMidia(projeto);
  if (ausentes?.length) dialogoMidiaAusente(ausentes);
  // Without an answer, the person has been told of the lost engine already.
  if (!ausentes || ausentes.length) return null;
  void ensinarEstiloAtual();

  const id = await iniciar(
    pedido,
    projeto.neural ? T('upscale neural — isto leva minutos') : T('Renderizando…'),
  );
  if (!id) return null;
  revelada = id;
  QREVELA.abrir(projeto.formato);
  return { fim: acompanhar(id, saidaDoFilme(projeto).normalizar, faltam) };
}

/**
 * Until nothing is still to change the film: it would go out without its captions, or with a song at full volume over the talk.
 * Answers the names of what has failed meanwhile, or null after saying why nothing is exported.
 */
async function esperarEdicoes(): Promise<string[] | null> {
  const { abertura } = APP;
  const falharam: string[] = [];
  for (let edicao = edicaoACaminho(); edicao; edicao = edicaoACaminho()) {
    const { nome } = edicao;
    const deuCerto = await esperar(Tf('a exportação espera por "{nome}"', { nome }), edicao.fim);
    if (APP.abertura !== abertura) {
      aviso(T('outro projeto foi aberto — nada foi exportado'), 'erro');
      return null;
    }
    if (deuCerto === undefined) return null;
    if (!deuCerto) falharam.push(nome);
  }
  return falharam;
}

/** The task's id, or null after saying why there is none. */
async function iniciar(pedido: PedidoRender, etapa: string): Promise<IdDeTarefa<ResultadoDoRender> | null> {
  preparar(etapa);
  const resposta = await pedir('POST /api/render', pedido).catch(() => null);
  if (resposta && !recusou(resposta)) {
    comecou(resposta.id, etapa);
    return resposta.id;
  }
  naoComecou();
  // The status line of an export under way is still true.
  if (!resposta || !APP.renderEmAndamento) estado(T('o render falhou'), 'erro');
  aviso(
    resposta?.erro ??
      T('não consegui falar com o motor do Quobrin — feche e abra o aplicativo; seu projeto está salvo'),
    'erro',
  );
  return null;
}

async function acompanhar(
  id: IdDeTarefa<ResultadoDoRender>,
  alvoLufs: number | null,
  faltam: readonly string[],
): Promise<void> {
  const desfecho = await seguirTarefa(id, {
    intervalo: 1000,
    aoAndar({ progresso }) {
      andou(id, progresso);
      if (id === revelada) QREVELA.progresso(progresso);
    },
  });
  terminou(id, desfecho.fim === 'pronto');
  if (desfecho.fim === 'pronto') {
    // It may be in the library, or in the open film, under the name that it had before.
    trocarMiniaturas(desfecho.tarefa.saida, id);
    conferirArquivos();
    return entregar(desfecho.tarefa, { alvoLufs, faltam, naRevelacao: id === revelada });
  }
  if (id === revelada) QREVELA.fechar();
  if (desfecho.fim === 'cancelado') return estado(T('render cancelado'));
  estado(T('o render falhou'), 'erro');
  if (desfecho.fim === 'falhou') return dialogoFalha(desfecho.tarefa);
  aviso(
    T('perdi a conexão com o motor durante a exportação — feche e abra o aplicativo; seu projeto está salvo'),
    'erro',
  );
}

function entregar(
  { saida, segundos, tamanho, ressalvas = [] }: ResultadoDoRender,
  {
    alvoLufs,
    faltam,
    naRevelacao,
  }: { alvoLufs: number | null; faltam: readonly string[]; naRevelacao: boolean },
): void {
  const medidas = [`${segundos}s`, mb(tamanho)];
  estado([T('Pronto'), ...medidas, saida].join(' · '), 'ok');
  if (naRevelacao && QREVELA.aberta()) {
    QREVELA.pronto(saida, [...medidas, nomeDoArquivo(saida)].join(' · '));
  } else {
    aviso(T('exportado — o Finder vai abrir no arquivo'));
    // Without the file browser, the status line still says where it is.
    pedir('GET /api/revelar', { f: saida }).catch(() => {});
  }
  const frases = [
    ...faltam.map((nome) => Tf('"{nome}" não deu certo: o vídeo saiu sem isso.', { nome })),
    ...ressalvas.map(({ frase, valores }) => Tf(frase, valores)),
  ];
  if (frases.length) aviso(frases.join(' '), 'erro');
  void conferirEntrega(saida, segundos, alvoLufs);
}
