// The steps that change the project run on a copy, which replaces the project only when all of them have passed.

import { randomUUID } from 'node:crypto';
import { mkdir, writeFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { mensagemDe } from '../../../comum/erros.ts';
import type { Registro } from '../../../comum/registro.ts';
import { hashDoProjeto } from '../../../motor/lib/agente/plano.ts';
import { carregar, ProjetoMudou, salvarSobre } from '../../../motor/lib/filme/projeto.ts';
import { novoLixo } from '../../../motor/lib/sistema/lixo.ts';
import { garantirPasta } from '../../caminhos.ts';
import { chamada, naChamada } from '../../chamada.ts';
import {
  acrescido,
  type Corrida,
  type Retrato,
  registroProvisorio,
  registrosDosPassos,
} from './historico.ts';
import { type Feito, type Numerado, rodarPassos } from './passos.ts';

/** `identidade` is the project's as it was saved. */
type Edicao = { feitos: Feito[]; identidade: string; provisorio: Registro };

/**
 * The steps start from `partida`, and their result replaces `antes`, the project as the run found it. Nothing is
 * saved over a file that has changed since.
 */
export async function aplicarEdicao(
  corrida: Corrida,
  passos: readonly Numerado[],
  antes: Retrato | null,
  partida: Retrato | null,
): Promise<Edicao> {
  const lixo = novoLixo();
  const pasta = await lixo.temporario(`qb-plano-${randomUUID()}`);
  // Under the same name, from which `criar_projeto` takes the project's.
  const copia = join(pasta, basename(corrida.alvo));
  try {
    await mkdir(pasta, { mode: 0o700 });
    if (partida && passos[0]?.ferramenta !== 'criar_projeto') await writeFile(copia, partida.bytes);
    const { pastas } = chamada();
    const { feitos, falha } = await naChamada({ pastas: pastas && [...pastas, pasta] }, () =>
      rodarPassos(passos, copia),
    );
    if (falha) throw new Error(falha.erro);

    const projeto = await carregar(copia);
    const identidade = hashDoProjeto(projeto);
    const provisorio = registroProvisorio(corrida, identidade);
    projeto.historico = acrescido(projeto.historico, [
      ...registrosDosPassos(corrida, { feitos }),
      provisorio,
    ]);
    await garantirPasta(dirname(corrida.alvo));
    await salvarSobre(projeto, corrida.alvo, antes?.versao ?? null);
    return { feitos, identidade, provisorio };
  } catch (erro) {
    const causa =
      erro instanceof ProjetoMudou
        ? 'o projeto foi salvo por outro programa enquanto o plano rodava — envie o plano de novo'
        : mensagemDe(erro).replaceAll(copia, () => corrida.alvo);
    const estado = antes ? 'continua como estava' : 'não foi criado';
    throw new Error(
      `${semPontoFinal(causa)}. Nada foi alterado — o projeto ${estado} e nenhum arquivo de saída foi gravado.`,
    );
  } finally {
    await lixo.esvaziar();
  }
}

export function semPontoFinal(frase: string): string {
  return frase.replace(/[.\s]+$/, '');
}
