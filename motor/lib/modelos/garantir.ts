// Brings a model to this machine. A file gets the model's name only once it is known to be whole.

import { mkdir, rm, stat } from 'node:fs/promises';
import { tamanhoDe } from '../sistema/existe.ts';
import { rotular } from '../sistema/rede.ts';
import { renomear } from '../sistema/renomear.ts';
import { resumoDe } from '../sistema/resumo.ts';
import { type Andamento, baixarPara, type SinalDePausa } from './baixar.ts';
import { destinoDe, parcialDe, pareceModelo, pastaDeModelos, procurar } from './busca.ts';
import { enderecoDe, exigirId, MODELOS, type ModeloDeFala } from './tabela.ts';

export type OpcoesDeGarantir = {
  /** Told once, before the download begins. */
  aoBaixar?: ((mensagem: string) => void) | undefined;
  /** About every 2 %. */
  aoProgresso?: ((andamento: Andamento) => void) | undefined;
  sinal?: SinalDePausa | undefined;
};

/** The path of the model, which is downloaded when it is missing: only for a person who asked for that. */
export async function garantir(id: string = 'base', opcoes: OpcoesDeGarantir = {}): Promise<string> {
  const nome = exigirId(id);
  const instalado = procurar(nome);
  if (instalado) return instalado;

  const modelo: ModeloDeFala = MODELOS[nome];
  await mkdir(pastaDeModelos(), { recursive: true });
  const destino = destinoDe(nome);
  const parcial = parcialDe(nome);
  const presentes = await tamanhoDe(parcial);
  opcoes.aoBaixar?.(
    presentes
      ? `retomando o download do modelo ${nome} (${Math.round(presentes / MB)} de ${modelo.mb} MB)`
      : `baixando o modelo ${nome} (${modelo.mb} MB) — só desta vez`,
  );
  await rotular(`download do modelo Whisper "${nome}" (${modelo.mb} MB) — pedido por você`, () =>
    baixarPara(enderecoDe(nome), parcial, opcoes.aoProgresso, presentes, 0, { sinal: opcoes.sinal }),
  );
  const defeito = await defeitoDe(parcial, nome, modelo);
  if (defeito) {
    await rm(parcial, { force: true });
    throw new Error(defeito);
  }
  await renomear(parcial, destino);
  return destino;
}

const MB = 1_000_000;

async function defeitoDe(
  arquivo: string,
  nome: string,
  { mb, sha256 }: ModeloDeFala,
): Promise<string | null> {
  const recebidos = (await stat(arquivo)).size / MB;
  if (!pareceModelo(arquivo) || recebidos < mb * 0.9 || recebidos > mb * 1.1)
    return `o download do modelo ${nome} veio incompleto ou inválido — tente de novo`;
  if (sha256 && (await resumoDe(arquivo, 'sha256')) !== sha256)
    return `o modelo ${nome} baixado não confere com o publicado (SHA-256 diferente) — foi descartado; tente de novo`;
  return null;
}
