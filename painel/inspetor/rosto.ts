// The section "Enquadramento": has a clip's framing follow the person's face, and stop doing so.

import { RE_IMAGEM } from '../../comum/midia.ts';
import { recusarAcao } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { pedir, seResponder } from '../app/motor.ts';
import { iniciarTarefa } from '../app/tarefas.ts';
import { VISTAS } from '../app/vistas.ts';
import { recusarTrancada } from '../edicao/comandos.ts';
import { chave, T } from '../i18n.ts';
import { dimensoesDaSaida, quemMuda } from '../previa.ts';
import { bloco } from './bloco.ts';
import { type ClipeAberto, emCadaClipe } from './edicao.ts';
import { botao, dica, linhaBotoes } from './linhas.ts';
import { rodarNosClipes } from './tarefa-do-clipe.ts';

const QUANDO_SEGUE = chave('o rosto só é seguido quando o vídeo precisa ser recortado para o formato');

/** No section where faces can't be measured, unless the clip brings keys from another machine. */
export function inspetorEnquadramento(aberto: ClipeAberto): HTMLElement[] {
  const { rosto } = aberto.c;
  const seguido = Boolean(rosto?.chaves?.length);
  if (!seguido && (APP.rostoDisponivel === false || aberto.trilha.tipo !== 'video')) return [];
  const alternar = seguido
    ? botao(chave('Parar de seguir o rosto'), () => pararDeSeguirRosto(aberto), {
        dica: QUANDO_SEGUE,
        ligado: true,
      })
    : botao(chave('Seguir o rosto'), () => void seguirRosto(aberto), { dica: QUANDO_SEGUE });
  const cobertura = seguido ? rosto?.cobertura : undefined;
  const nota = cobertura !== undefined && dica(`${T('rosto seguido')} · ${Math.round(cobertura * 100)} %`);
  return [bloco(chave('Enquadramento'), linhaBotoes(alternar), nota)];
}

export async function seguirRosto(aberto: ClipeAberto): Promise<void> {
  if (recusarTrancada(aberto.trilha)) return;
  if (APP.rostoDisponivel === undefined) {
    const resposta = await seResponder(pedir('GET /api/rosto/disponivel'));
    // The person has been told of the lost engine, which may be back at the next try.
    if (!resposta) return recusarAcao();
    APP.rostoDisponivel = resposta.disponivel;
  }
  if (!APP.rostoDisponivel) {
    recusarAcao(T('o enquadramento pelo rosto não existe nesta máquina'));
    return VISTAS.pintarInspetor();
  }
  const [L, A] = dimensoesDaSaida();
  const clipes = quemMuda('imagem', aberto).map(({ clipe }) => clipe);
  // Of the photos among them nobody expects to be followed.
  const filmados = clipes.filter((clipe) => clipe === aberto.c || !RE_IMAGEM.test(clipe.caminho));
  await rodarNosClipes(filmados, {
    iniciar: (caminho) => iniciarTarefa('/api/rosto', { caminho, L, A }),
    intervalo: 500,
    andamento: chave('medindo o rosto…'),
    passo: chave('seguir o rosto'),
    gravar(clipe, { chaves, cobertura }) {
      clipe.rosto = { chaves, cobertura, L, A };
    },
    feito: chave('o enquadramento agora segue a pessoa'),
    falhou: chave('não achei rosto neste vídeo'),
  });
}

function pararDeSeguirRosto(aberto: ClipeAberto): void {
  emCadaClipe(aberto, 'imagem', chave('parar de seguir o rosto'), (clipe) => {
    delete clipe.rosto;
  });
}
