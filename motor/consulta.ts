// Answers one question of the desktop shell and ends. The shell asks before there is an engine, and
// about a broken one; in a process of its own no slow program holds the window.

import { mkdir } from 'node:fs/promises';
import type { Consulta, Consultas, FimDeConsulta } from '../comum/api.ts';
import { mensagemDe } from '../comum/erros.ts';
import { dir as pastaDeFontes } from './lib/letras/fontes/catalogo.ts';
import { resumo } from './lib/programas/capacidades.ts';
import { conferir, escrever } from './lib/programas/requisitos.ts';
import { carregar } from './lib/sistema/env.ts';
import { existe } from './lib/sistema/existe.ts';
import { quandoOrfao } from './lib/sistema/orfao.ts';
import { recursos } from './lib/sistema/plataforma.ts';

type Respostas = {
  [Nome in keyof Consultas]: (pergunta: Consultas[Nome]['pergunta']) => Promise<Consultas[Nome]['resposta']>;
};

const RESPOSTAS: Respostas = {
  async ambiente() {
    const conferencia = await conferir();
    return { ok: conferencia.ok, faltam: conferencia.faltando.length, texto: escrever(conferencia) };
  },
  ffmpeg: resumo,
  recurso: async (partes) => recursos(...partes),
  async fontes() {
    if (await existe(recursos('fontes'))) return recursos('fontes');
    await mkdir(pastaDeFontes(), { recursive: true });
    return pastaDeFontes();
  },
  async relatorio({ pasta, chrome }) {
    // Not among the imports: the check at every start would wait for all that the probes load.
    const { coletar, gravar } = await import('./lib/relatorio-ambiente.ts');
    const relatorio = await coletar({ ...process.versions, chrome });
    return { ...relatorio.resumo, arquivo: await gravar(relatorio, pasta) };
  },
};

carregar();
quandoOrfao(() => process.exit(0));
const fim = await responder(JSON.parse(process.argv[2] ?? ''));
process.send?.(fim, () => process.exit(0));

async function responder<Nome extends keyof Consultas>(
  consulta: Consulta<Nome>,
): Promise<FimDeConsulta<Nome>> {
  try {
    return { resposta: await RESPOSTAS[consulta.nome](consulta.pergunta) };
  } catch (erro) {
    return { erro: mensagemDe(erro) };
  }
}
