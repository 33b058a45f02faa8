// What becomes of a finished sound take: a clip on its track, and a word on how it came out.

import type { RespostaDe, TakeDeAudio } from '../../comum/api.ts';
import { recebeVoz, trilhaDoSom } from '../../comum/cortes.ts';
import { type Clipe, emComum, porInicio, TOLERANCIA, trechoDoClipe } from '../../comum/projeto.ts';
import { aviso } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { semArrasto } from '../app/gesto.ts';
import { mudar } from '../app/historico.ts';
import { trilhaPorId } from '../app/projeto.ts';
import { selecionarChegados } from '../app/selecao.ts';
import { chave, comFigura, T, Tf } from '../i18n.ts';
import { novoClipe } from '../trilhas/chegada.ts';
import { adicionarTrilhaSilenciosa } from '../trilhas/novas.ts';
import { lugarDoTake, type Marco } from './lugar.ts';
import { recTempo } from './medidas.ts';
import { pintarAviso, pintarEstado } from './pintar.ts';

/** `abertura` is `APP.abertura` at the take's start. */
export type Destino = { abertura: number; marco: Marco | null };

export async function receberTake(
  take: RespostaDe<'POST /api/gravacao/parar'>,
  { abertura, marco }: Destino,
): Promise<void> {
  await semArrasto();
  const { diagnostico, interrompida } = take;
  const defeito = diagnostico && (diagnostico.vazio || diagnostico.saturou) ? T(diagnostico.veredito) : '';
  // The diagnosis sees only the file, and would call a take whole that lost its input halfway.
  pintarEstado(defeito || T((!interrompida && diagnostico?.veredito) || chave('take gravado')));
  if (take.aviso) pintarAviso(take.aviso);
  if (abertura !== APP.abertura) {
    avisarDeOutroProjeto(take.arquivo);
    return;
  }

  const outroSoa = inserir(take, marco);
  const problema = (interrompida && take.aviso) || defeito;
  const medidas = { t: recTempo(take.duracao), ms: take.latenciaMs };
  if (problema) aviso(comFigura(problema), 'erro');
  else if (outroSoa)
    aviso(Tf('take de {t} na trilha · o take anterior continua tocando embaixo dele', medidas));
  else aviso(Tf('take de {t} na trilha · latência de {ms} ms descontada', medidas));
}

/** For a take whose project has been closed. As an error the toast stays until the path has been read. */
export function avisarDeOutroProjeto(arquivo: string): void {
  aviso(Tf('a gravação é de outro projeto e ficou guardada em {arquivo}', { arquivo }), 'erro');
}

/** Answers whether another one of its track is heard at the same time. */
function inserir(take: TakeDeAudio, marco: Marco | null): boolean {
  const { trilha: id, arquivo, duracao, op } = take;
  const { inicio, entrada } = lugarDoTake(take, marco);
  let outroSoa = false;
  mudar(chave('gravação'), () => {
    const novo: Clipe = {
      ...novoClipe(arquivo, { duracao, canais: op.canais }, inicio),
      entrada,
      _feito: 'gravado',
    };
    const trecho = trechoDoClipe(novo);
    const armada = trilhaPorId(id);
    const trilha =
      armada && recebeVoz(APP.projeto, armada, trecho)
        ? armada
        : (trilhaDoSom(APP.projeto, { ...novo, ...trecho }) ?? adicionarTrilhaSilenciosa('audio'));
    outroSoa = trilha.clipes.some(
      (clipe) => !clipe.mudo && emComum(trechoDoClipe(clipe), trecho) > TOLERANCIA,
    );
    trilha.clipes.push(novo);
    trilha.clipes.sort(porInicio);
    selecionarChegados({ trilha, clipe: novo });
  });
  return outroSoa;
}
