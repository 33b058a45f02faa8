// The tools that show what the engine offers, and open the editor.

import * as capa from '../../comum/capa.ts';
import { FORMATOS, REDES } from '../../comum/formatos.ts';
import { ESTILOS, SFX } from '../../comum/legendas.ts';
import { PORTA_DO_MOTOR } from '../../comum/porta.ts';
import { MODELOS as RAMPAS } from '../../comum/rampas.ts';
import { registro } from '../../comum/registro.ts';
import { PERFIS as PERFIS_DE_CORTE } from '../../motor/lib/analise/cortes/perfis.ts';
import { MODELOS as MODELOS_DE_AUDIO } from '../../motor/lib/clipe/audio-cadeia.ts';
import { MODELOS as LIMPEZAS } from '../../motor/lib/clipe/limpar-ia.ts';
import { PERFIS as PERFIS_DE_LOG } from '../../motor/lib/clipe/log.ts';
import * as luts from '../../motor/lib/clipe/luts.ts';
import * as fontes from '../../motor/lib/letras/fontes.ts';
import * as modelos from '../../motor/lib/modelos.ts';
import { AUDIO_SAIDA, DESTINOS, SAIDA } from '../../motor/lib/programas/codecs.ts';
import { existe } from '../../motor/lib/sistema/existe.ts';
import { lerMedidas } from '../../motor/lib/sistema/medidas.ts';
import { abrir } from '../../motor/lib/sistema/plataforma.ts';
import { caminho, ENUMS, ferramenta, ids } from '../ferramenta.ts';
import { garantirMotor, liberarProjeto } from './catalogo/motor.ts';

/**
 * Tables from the code are listed beside things looked up at the time of the call, such as the
 * LUTs and the speech models. An agent that has just installed something can call again and see
 * it.
 */
export const catalogo = ferramenta({
  nome: 'catalogo',
  descricao:
    'Lista tudo que o QUOBRIN aceita: formatos de rede, redes, destinos de exportação, resoluções, codecs de ' +
    'vídeo e áudio, LUTs instaladas, perfis LOG de câmera, estilos de legenda, movimentos SFX, fontes e modelos ' +
    'neurais de upscale. Chame ANTES de montar um projeto para não inventar valor.',
  propriedades: {},
  // Tables are objects keyed by id, and that key is the value other tools accept. It becomes the
  // id field of each entry, in the order of the table.
  executar: async () => ({
    formatos: Object.entries(FORMATOS).map(([id, { nome, res }]) => ({ id, nome, resolucoes: ids(res) })),
    redes: REDES,
    destinos: comNome(DESTINOS),
    rampas: comDica(RAMPAS),
    codecsVideo: comNome(SAIDA),
    codecsAudio: ids(AUDIO_SAIDA),
    encaixe: ENUMS.encaixe,
    transicoes: ENUMS.transicao,
    movimentos: ENUMS.movimento,
    filtrosCor: ENUMS.filtro,
    luts: (await luts.listar()).map(({ id, nome, categoria }) => ({ id, nome, categoria })),
    perfisLog: comNome(PERFIS_DE_LOG),
    estilosLegenda: comNome(ESTILOS),
    sfxLegenda: comDica(SFX),
    perfisCorte: perfisDeCorte(),
    modelosAudio: comDica(MODELOS_DE_AUDIO),
    modelosLimpezaIA: Object.entries(LIMPEZAS).map(([id, modelo]) => ({ id, ...modelo })),
    formatosCapa: Object.entries(capa.FORMATOS).map(([id, { nome, largura, altura }]) => ({
      id,
      nome,
      tamanho: `${largura}×${altura}`,
    })),
    estilosCapa: comDica(capa.ESTILOS),
    fontes: fontes.listar().map(({ id }) => id),
    modelosNeurais: ENUMS.modeloNeural,
    modelosLegenda: ENUMS.modeloLegenda.map(modeloDeFala),
  }),
});

/**
 * The order matters: check the file, get an engine, have it open the project, and only then show
 * the page.
 */
export const abrirPainel = ferramenta({
  nome: 'abrir_painel',
  descricao:
    'Abre o projeto na interface do QUOBRIN no navegador, para a pessoa continuar à mão. Sobe o servidor local ' +
    'se ainda não estiver no ar.',
  modo: 'espera',
  propriedades: { projeto: caminho('caminho do .qbrn.json (opcional)', 'o projeto') },
  async executar({ projeto }) {
    // Checked first, so that a mistyped path does not leave a detached engine running.
    if (projeto && !(await existe(projeto))) throw new Error(`projeto não existe: ${projeto}`);
    // An unset variable gives NaN and an empty one 0, and both fall through to the default port.
    // The port that comes back can differ from the one asked for, so the code below uses only the
    // returned one.
    const { porta, pid } = await garantirMotor(Number(process.env.QUOBRIN_PORTA) || PORTA_DO_MOTOR);
    // If the engine refuses the project, the call fails here, before a browser opens on a page
    // that could not load it.
    if (projeto) await liberarProjeto(porta, projeto);
    // The path is encoded because an & or # in a folder name would otherwise cut the fragment
    // short. For "/a b.qbrn.json" it reads #projeto=%2Fa%20b.qbrn.json&modo=estudio, and without a
    // project just #modo=estudio.
    const url = `http://localhost:${porta}/#${projeto ? `projeto=${encodeURIComponent(projeto)}&` : ''}modo=estudio`;
    // Where no browser opens, the agent can still give the person the address.
    abrir(url);
    // A missing pid means that garantirMotor found an engine and started none.
    return { url, porta, servidorJaEstavaNoAr: pid === undefined, pid };
  },
});

export const FERRAMENTAS = [catalogo, abrirPainel];

/**
 * Drops all but the name, so internal settings in these tables stay out of the answer.
 */
function comNome(tabela: Readonly<Record<string, { nome: string }>>) {
  return Object.entries(tabela).map(([id, { nome }]) => ({ id, nome }));
}

/**
 * Like comNome, with the hint. An entry that has none gives undefined, which disappears in JSON.
 */
function comDica(tabela: Readonly<Record<string, { nome: string; dica?: string }>>) {
  return Object.entries(tabela).map(([id, { nome, dica }]) => ({ id, nome, dica }));
}

/**
 * The measured figures are joined to the profiles by id, and a profile that has none gets an
 * undefined medido.
 */
function perfisDeCorte() {
  const medidos = registro(lerMedidas('perfis-corte-medidos')?.perfis);
  // The table keeps the threshold as a negative level, and the answer gives it as a distance below
  // the peak: -32 becomes 32.
  return Object.entries(PERFIS_DE_CORTE).map(([id, { nome, limiar, minimo, margem }]) => ({
    id,
    nome,
    limiarDbAbaixoDoPico: -limiar,
    pausaMinimaS: minimo,
    margemS: margem,
    medido: medidos[id],
  }));
}

/**
 * Looks for the model file on each call. The download command is given only while the file is
 * missing, and the time fields stay undefined when there is no estimate.
 */
function modeloDeFala(id: modelos.IdDeModelo) {
  const { mb, nota } = modelos.MODELOS[id];
  const instalado = modelos.procurar(id) !== null;
  const tempo = modelos.estimarTempo(id, 1);
  return {
    id,
    mb,
    nota,
    instalado,
    comoBaixar: instalado ? undefined : modelos.passoAPasso(id).comando,
    vezesTempoReal: tempo?.vezesTempoReal,
    tempoMedido: tempo?.medido,
  };
}
