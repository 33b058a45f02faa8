// What the engine does for a cover by itself: it picks the film's best frames, and finds titles in its speech.

import type {
  EscolhaDeQuadros,
  IdDeTarefa,
  RespostaErro,
  RespostaNovaTarefa,
  TitulosDeCapa,
} from '../../comum/api.ts';
import { APP } from '../app/estado.ts';
import { pedir, recusou } from '../app/motor.ts';
import { type Desfecho, seguirTarefa } from '../app/tarefas.ts';
import { chave, T } from '../i18n.ts';
import type { Ajustes } from './ajustes.ts';
import { type EstadoDaCapa, trechosTocados } from './estado.ts';
import type { Palco } from './palco.ts';
import type { Quadros } from './quadros.ts';

type Partes = { palco: Palco; quadros: Quadros; ajustes: Ajustes; vivo: () => boolean };

const QUANTOS = 6;
const ESPERA = { intervalo: 700, leituras: 1200, falhas: Number.POSITIVE_INFINITY } as const;
const SEM_FALA = chave('Sem fala para sugerir título: escreva o seu.');
const SEM_TITULOS = chave('Não consegui sugerir títulos agora — escreva o seu.');

/** What it returns searches the current film, and drops what an earlier search still brings. */
export function criarAnalises(
  E: EstadoDaCapa,
  { palco, quadros, ajustes, vivo }: Partes,
): () => Promise<void> {
  let buscas = 0;

  return async () => {
    const vez = ++buscas;
    const { video } = E;
    const trechos = trechosTocados(APP.projeto, video);
    const doFilme = { video, ...(trechos && { trechos }) };
    // The search goes on when the playhead's frame has put another film on show.
    const vale = (): boolean => vivo() && vez === buscas;
    palco.esperar(T('Escolhendo o melhor quadro…'));
    ajustes.dizerNasSugestoes(T('Sugerindo títulos a partir do que você disse…'));
    const escolha = await iniciar(pedir('POST /api/capa/quadros', { ...doFilme, quantos: QUANTOS }));
    if (!vale()) return;
    const escuta = await iniciar(pedir('POST /api/capa/titulos', doFilme));
    if (!vale()) return;
    const primeiros = receberQuadros(escolha);
    await receberTitulos(escuta);
    await primeiros;

    // Once more where the speech is strongest. The first frames stay when this brings none.
    const { gancho } = E;
    if (!gancho || !vale() || E.quadroManual) return;
    const melhor = await iniciar(pedir('POST /api/capa/quadros', { ...doFilme, quantos: QUANTOS, gancho }));
    const achados = 'id' in melhor ? quadrosDe(await seguir(melhor.id)) : null;
    if (achados?.length) await quadros.oferecer(video, achados);

    async function receberQuadros(tarefa: Iniciada<EscolhaDeQuadros>): Promise<void> {
      if ('erro' in tarefa) return void palco.desistir(tarefa.erro);
      const achados = quadrosDe(await seguir(tarefa.id));
      if (achados?.length) await quadros.oferecer(video, achados);
      else if (achados) palco.desistir(T('não achei um quadro bom — use o quadro da agulha'));
    }

    async function receberTitulos(tarefa: Iniciada<TitulosDeCapa>): Promise<void> {
      const desfecho = 'id' in tarefa ? await seguir(tarefa.id) : tarefa;
      if (!desfecho) return;
      if (!('fim' in desfecho) || desfecho.fim !== 'pronto') return ajustes.dizerNasSugestoes(T(SEM_TITULOS));
      const { titulos, gancho, aviso } = desfecho.tarefa;
      E.gancho = gancho;
      ajustes.sugerir(titulos);
      // A short talk may hold no sentence that makes a title.
      if (!titulos.length) ajustes.dizerNasSugestoes(T(aviso ? SEM_FALA : SEM_TITULOS));
    }

    /** Null when nobody waits for the task any longer. */
    async function seguir<Resultado extends object>(
      id: IdDeTarefa<Resultado>,
    ): Promise<Desfecho<Resultado> | null> {
      const desfecho = await seguirTarefa(id, { ...ESPERA, enquanto: vale });
      return vale() && desfecho.fim !== 'demorou' ? desfecho : null;
    }
  };
}

type Iniciada<Resultado extends object> = RespostaNovaTarefa<Resultado> | RespostaErro;

async function iniciar<Resultado extends object>(
  pedido: Promise<Iniciada<Resultado>>,
): Promise<Iniciada<Resultado>> {
  const resposta = await pedido.catch(() => null);
  if (resposta && !recusou(resposta)) return resposta;
  return { erro: [T('o motor não respondeu'), resposta?.erro].filter(Boolean).join(' — ') };
}

function quadrosDe(desfecho: Desfecho<EscolhaDeQuadros> | null): EscolhaDeQuadros['quadros'] | null {
  return desfecho && (desfecho.fim === 'pronto' ? desfecho.tarefa.quadros : []);
}
