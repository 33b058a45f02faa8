// One message to the Director, as a task whose steps the page shows while they happen.

import { dirname, isAbsolute } from 'node:path';
import type { PassoDoDiretor, TurnoDoDiretor } from '../../comum/api.ts';
import { mensagemDe } from '../../comum/erros.ts';
import { escrito } from '../../comum/registro.ts';
import { comecoDe } from '../../comum/texto.ts';
import { type PedidoDeTurno, turno } from '../lib/agente/diretor.ts';
import { carregar } from '../lib/filme/projeto.ts';
import { midiasCitadas, pastasDoAgente } from '../lib/mesa/permitidos.ts';
import { abrirChave, lerConfig } from '../lib/sistema/config.ts';
import { concluir, falhar, novaTarefa } from '../lib/sistema/tarefas.ts';
import type { CorpoLido, Familia } from './rota.ts';

const LETRAS_DA_MENSAGEM = 4000;
const LETRAS_DA_FALHA = 300;

export const DIRETOR = {
  'POST /api/diretor': {
    async atender({ lerCorpo }) {
      const corpo = await lerCorpo();
      const passos: PassoDoDiretor[] = [];
      const tarefa = novaTarefa('dtr', { tipo: 'diretor', passos });
      const ouvinte = {
        aoAbrir: (sessao: string) => Object.assign(tarefa.campos, { sessao }),
        aoPasso: (passo: PassoDoDiretor) => passos.push(passo),
      };
      conversar(corpo, ouvinte).then(
        (feito) => concluir(tarefa, feito),
        (erro: unknown) => falhar(tarefa, comecoDe(mensagemDe(erro), LETRAS_DA_FALHA)),
      );
      return { id: tarefa.id };
    },
  },
} satisfies Familia;

async function conversar(
  { sessao, mensagem, projeto }: CorpoLido<'POST /api/diretor'>,
  ouvinte: Pick<PedidoDeTurno, 'aoAbrir' | 'aoPasso'>,
): Promise<TurnoDoDiretor> {
  const arquivo = typeof projeto === 'string' && isAbsolute(projeto) ? projeto : '';
  return turno({
    sessao: escrito(sessao),
    mensagem: comecoDe(escrito(mensagem), LETRAS_DA_MENSAGEM),
    projeto: arquivo,
    config: { ...lerConfig(), chaveAnthropic: abrirChave('chaveAnthropic') },
    ...ouvinte,
    pastasPermitidas: await pastasDoAgente(arquivo ? await lugaresDoProjeto(arquivo) : []),
  });
}

/** The file stands beside its folder, which may be the home folder and is then left out. */
async function lugaresDoProjeto(arquivo: string): Promise<string[]> {
  // Of a file that can't be read, the Director is told by the first tool that opens it.
  const projeto = await carregar(arquivo).catch(() => null);
  return [arquivo, dirname(arquivo), ...new Set(midiasCitadas(projeto))];
}
