// What is really on this machine for each function, looked up anew at every question.

import { chave } from '../../../../comum/a-traduzir.ts';
import type { ModeloDeIa, ModelosDeIa } from '../../../../comum/api.ts';
import { ids } from '../../../../comum/registro.ts';
import * as recorte from '../../analise/recorte.ts';
import * as audioLocal from '../../gravacao/audio-local.ts';
import * as neural from '../../programas/neural.ts';
import { conferir, REQUISITOS } from '../../programas/requisitos.ts';
import { existe } from '../../sistema/existe.ts';
import { comoTerNeural, EH_MAC, MAQUINA } from '../../sistema/plataforma.ts';
import { bytesDaPasta, emMb, livreMb } from './disco.ts';
import { FUNCOES, type Situacao } from './funcoes.ts';
import { situacaoDaLegenda } from './legendas.ts';

/**
 * Situations for a subset of the functions. Each helper below answers for its own ids, so the
 * compiler can check that together they cover the whole table.
 */
type Situacoes<Id extends keyof typeof FUNCOES> = Record<Id, Situacao>;

export async function lista(): Promise<ModelosDeIa> {
  const [legendas, ampliar, audio, livre] = await Promise.all([
    dasLegendas(),
    daAmpliacao(),
    doAudio(),
    livreMb(),
  ]);
  // The annotation demands an entry for each id in FUNCOES: a function added there without a
  // situation here doesn't compile.
  const situacoes: Situacoes<keyof typeof FUNCOES> = { recorte: doRecorte(), ...legendas, ampliar, ...audio };
  const itens = ids(FUNCOES).map((id) => ({ id, ...FUNCOES[id], ...situacoes[id] }));
  return {
    itens,
    usadosMb: Math.round(itens.reduce((soma, item) => soma + mbAqui(item), 0)),
    livreMb: livre,
  };
}

/**
 * Megabytes that an item takes now. A whole model counts in full, a partial one by its share: 500
 * MB paused at 40 percent gives 200. One not yet begun has no progress and an audio one has no
 * size, so both add 0.
 */
function mbAqui({ estado, mb = 0, progresso = 0 }: ModeloDeIa): number {
  return estado === 'pronto' || estado === 'embutido' ? mb : (mb * progresso) / 100;
}

function doRecorte(): Situacao {
  if (recorte.disponivel()) return { estado: 'sistema' };
  if (EH_MAC) return { estado: 'ausente', instalar: recorte.motivoIndisponivel() };
  return {
    estado: 'indisponivel',
    motivo: chave('só existe no Mac — aqui, use o chroma key (clipe ▸ Recorte ▸ Cor)'),
  };
}

async function dasLegendas(): Promise<Situacoes<`legenda-${'rapida' | 'precisa' | 'maxima'}`>> {
  const { faltando } = await conferir(REQUISITOS.filter(({ id }) => id === 'whisper'));
  // When whisper is there the list is empty, falta is undefined, and spreading it below adds
  // nothing.
  const [falta] = faltando.map(({ como }) => ({
    motivo: chave('falta o whisper.cpp, que usa este modelo'),
    instalar: como,
  }));
  // Spread last, falta adds the reason and the way to install but leaves estado alone: a model
  // file can be 'pronto' while the program that runs it is missing.
  return {
    'legenda-rapida': { ...(await situacaoDaLegenda('legenda-rapida')), ...falta },
    'legenda-precisa': { ...(await situacaoDaLegenda('legenda-precisa')), ...falta },
    'legenda-maxima': { ...(await situacaoDaLegenda('legenda-maxima')), ...falta },
  };
}

async function daAmpliacao(): Promise<Situacao> {
  // The program without a single model counts as absent too.
  if (!neural.disponivel() || !Object.keys(neural.modelosDisponiveis()).length)
    return { estado: 'ausente', motivo: chave('falta o Real-ESRGAN'), instalar: comoTerNeural() };
  const mb = emMb(await bytesDaPasta(neural.pastaModelos()));
  return { mb, estado: MAQUINA.pacote ? 'embutido' : 'pronto' };
}

async function doAudio(): Promise<Situacoes<'vozes-neurais' | 'locucao-idiomas' | 'trilha'>> {
  const motor = await audioLocal.estado();
  const instalado = await existe(motor.raiz);
  // The engine's own reason goes before the general one. A folder that exists but lacks this part
  // gives 'indisponivel'; without the folder the answer is 'ausente', with the hint to install.
  const situacao = (presente: boolean, falta: string): Situacao => {
    const motivo = motor.motivo ?? falta;
    if (presente) return { estado: 'pronto' };
    if (instalado) return { estado: 'indisponivel', motivo };
    return { estado: 'ausente', motivo, instalar: chave('instale-o nessa pasta') };
  };
  return {
    'vozes-neurais': situacao(motor.voz, chave('falta a biblioteca de vozes do motor de áudio local')),
    'locucao-idiomas': situacao(
      motor.locucao.length > 0,
      chave('faltam os modelos de voz dos outros idiomas'),
    ),
    trilha: situacao(motor.musica, ''),
  };
}
