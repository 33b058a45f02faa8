// Where a file could be cut. What only ffmpeg measures is answered at once; what needs the speech is a task.

import { basename } from 'node:path';
import { mensagemDe } from '../../comum/erros.ts';
import { numero } from '../../comum/numeros.ts';
import { segundosFora } from '../../comum/pausas.ts';
import { escrito, type Registro, registro, registros } from '../../comum/registro.ts';
import { cenas, cortarPausas } from '../lib/analise/cortes.ts';
import { partesDe, soma, trechosAprovados } from '../lib/analise/decupagem.ts';
import { batidas } from '../lib/clipe/audio.ts';
import { Recusa } from '../lib/mesa/http.ts';
import { exigirAudio } from '../lib/programas/cabecalho.ts';
import { culparSeIlegivel } from '../lib/programas/sonda.ts';
import { existe } from '../lib/sistema/existe.ts';
import { novaTarefa } from '../lib/sistema/tarefas.ts';
import { ateSair } from './ate-sair.ts';
import { iniciarEmFilho } from './em-filho.ts';
import { lerPedidoDeFala } from './fala.ts';
import { caminhoDeMidia } from './recusar.ts';
import type { Familia } from './rota.ts';
import { lerTrechos } from './trechos.ts';

/** The words by which the failure of a measurement blames the request, and not the engine. */
const CULPA_DO_PEDIDO =
  /não tem faixa de áudio|não existe|desconhecido|está corrompido|está vazio|não deixa o Quobrin ler/;

export const CORTES = {
  'POST /api/cortes': {
    async atender({ lerCorpo }, resposta) {
      const corpo = await lerCorpo();
      const signal = ateSair(resposta);
      // Outside the `try`, so that a refused folder keeps its own 403. Inside it, `recusaCurta`
      // would choose a new status from the words of the message.
      const caminho = await caminhoDeMidia(corpo.caminho);
      try {
        // The `await` matters: a promise returned without it would fail after the `try` was left,
        // and `recusaCurta` would never see the error.
        if (corpo.modo === 'cenas') return await cenas(caminho, { limiar: corpo.limiar, signal });
        return await cortarPausas({ caminho }, { perfil: escrito(corpo.perfil), ...lerParte(corpo), signal });
      } catch (erro) {
        throw recusaCurta(erro);
      }
    },
  },
  'POST /api/cortes-virais': {
    async atender({ lerCorpo }) {
      const { minDur, maxDur, duracao, quantos, ...corpo } = await lerCorpo();
      const caminho = await caminhoDeMidia(corpo.caminho);
      const trechos = lerTrechos(corpo.trechos);
      // The numbers go on as they came, possibly as texts, and are not checked here. An empty
      // language becomes "auto".
      const opcoes = { idioma: escrito(corpo.idioma) || 'auto', minDur, maxDur, duracao, quantos, trechos };
      return iniciarEmFilho(novaTarefa('vir', { tipo: 'cortes-virais' }), 'virais', { caminho, opcoes });
    },
  },
  'POST /api/decupar': {
    async atender({ lerCorpo }) {
      const corpo = await lerCorpo();
      // Asked before the speech request is read, so that a missing clip gets this 404 and not a
      // complaint about its sound.
      if (!(await existe(await caminhoDeMidia(corpo.caminho)))) throw new Recusa(404, 'o clipe não existe');
      const { caminho, ...escuta } = await lerPedidoDeFala(corpo, 'a decupagem ouve a FALA');
      const outros = registros(corpo.outros).map(({ inicio, fim }) => ({
        inicio: numero(inicio),
        fim: numero(fim),
      }));
      const opcoes = { ...escuta, perfil: escrito(corpo.perfil), outros, ...lerPartes(corpo) };
      return iniciarEmFilho(novaTarefa('dc', { tipo: 'decupar' }), 'decupar', { caminho, opcoes });
    },
  },
  'POST /api/decupar/trechos': {
    async atender({ lerCorpo }) {
      const { plano, aprovados, ...corpo } = await lerCorpo();
      const { itens } = registro(plano);
      const parte = { ...lerPartes(corpo), duracao: numero(corpo.duracao) };
      // A duration that is missing or no number reads as 0 and is refused here along with a real
      // 0.
      if (!Array.isArray(itens) || !Array.isArray(aprovados) || parte.duracao <= 0)
        throw new Recusa(400, 'passe plano (do /api/decupar), aprovados (ids) e duracao');
      // An item without both of its times removes nothing.
      const lidos = registros(itens).map((item) => ({
        id: escrito(item.id),
        de: numero(item.de, Number.NaN),
        ate: numero(item.ate, Number.NaN),
      }));
      const trechos = trechosAprovados({ itens: lidos }, aprovados, parte);
      // Measured against the part in use, not the whole file: when a clip uses the first 8 of 12
      // seconds, the last 4 don't count as removed.
      return { trechos, removido: segundosFora(trechos, soma(partesDe(parte))) };
    },
  },
  'GET /api/batidas': {
    arquivo: true,
    async atender({ query }, resposta) {
      const signal = ateSair(resposta);
      const arquivo = query.get('f') ?? '';
      // Only the file's name goes into the sentence, without its folder.
      if (!(await existe(arquivo))) throw new Recusa(404, `arquivo não encontrado: ${basename(arquivo)}`);
      try {
        // A damaged file would also fail the question for sound. `culparSeIlegivel` makes the
        // answer say that the file can't be read, not that it is silent.
        await exigirAudio(arquivo, 'as batidas saem do SOM').catch(culparSeIlegivel(arquivo));
        // A sensitivity that is missing, no number or 0 becomes undefined, which leaves the choice
        // to `batidas`.
        return await batidas(arquivo, { sensibilidade: numero(query.get('sens')) || undefined, signal });
      } catch (erro) {
        throw recusaCurta(erro);
      }
    },
  },
} satisfies Familia;

/** The part of its file that the clip uses; a null `ate` is the file's end. */
function lerParte({ de, ate: fim }: Registro): { de: number; ate: number | null } {
  // NaN as the fallback keeps a missing end apart from an end at 0: the first becomes null, the
  // second stays 0. A start before the file is moved to 0.
  const ate = numero(fim, Number.NaN);
  return { de: Math.max(0, numero(de)), ate: Number.isNaN(ate) ? null : ate };
}

/** The same with the pieces of it, where there are several. */
function lerPartes(corpo: Registro) {
  const partes = registros(corpo.partes).map(lerParte);
  // With no pieces, the length 0 is spread, which adds nothing: `partes` is then absent and not an
  // empty list.
  return { ...lerParte(corpo), ...(partes.length && { partes }) };
}

/**
 * Only the message of the error survives, cut to 300 characters; a status it may have had is
 * replaced. A measurement message that blames the request must match `CULPA_DO_PEDIDO`, or it is
 * answered as a 500.
 */
function recusaCurta(erro: unknown): Recusa {
  const mensagem = mensagemDe(erro);
  return new Recusa(CULPA_DO_PEDIDO.test(mensagem) ? 400 : 500, mensagem.slice(0, 300));
}
