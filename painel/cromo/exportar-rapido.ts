// The quick screen's "Exportar": edits the chosen files by the recipe, cuts their pauses, captions the first one, and exports.

import { comModelo } from '../../comum/cartelas.ts';
import { dentroDe, segundosFora, valeCortar } from '../../comum/pausas.ts';
import {
  type Cartela,
  type Clipe,
  fimNoArquivo,
  type Projeto,
  TEXTO_PADRAO,
  type Trecho,
} from '../../comum/projeto.ts';
import { copiar } from '../../comum/registro.ts';
import { pedirSaida } from '../../comum/saida-do-filme.ts';
import { aviso, estadoPassageiro } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { mudar } from '../app/historico.ts';
import { medirMidia } from '../app/midias.ts';
import { clipePorId, porComecar, projetoEmBranco } from '../app/projeto.ts';
import { trocarProjeto } from '../app/trocar-projeto.ts';
import { renomear } from '../arquivo/salvar.ts';
import { atualizarBotaoExportar, semImagem } from '../biblioteca/rapido.ts';
import { medirPausas } from '../cortes/pausas.ts';
import { aplicarTrechosAoClipe } from '../edicao/trechos.ts';
import { elemento } from '../elementos.ts';
import { comecarExportacao } from '../exportar/exportar.ts';
import { chave, T } from '../i18n.ts';
import { nomeDoArquivo } from '../kit/formatar.ts';
import { trilhaDeTexto } from '../legendas/cartelas.ts';
import { IDIOMA_FALA_PADRAO } from '../legendas/dialogo.ts';
import { gerarLegenda } from '../legendas/gerar.ts';
import { ehSoAudio } from '../trilhas/chegada.ts';
import { adicionarTrilhaSilenciosa } from '../trilhas/novas.ts';
import { type ArquivoEscolhido, clipesDaReceita } from './clipes-da-receita.ts';
import { receitaMarcada } from './receitas.ts';

type Escolhas = ReturnType<typeof lerEscolhas>;

/** The stretches that stay, for each clip that has pauses to lose. */
type Cortes = Map<Clipe, Trecho[]>;

/** By the path of the file. */
type ComSom = Map<string, readonly Trecho[]>;

/** Resolved when the export has started, or it is known that it won't. */
export async function exportarRapido(): Promise<void> {
  if (!APP.escolhidos.length) return aviso(T('escolha pelo menos um clipe'));
  if (APP.preparandoRapido) return;
  marcarPreparo(true);
  try {
    await editarEExportar(lerEscolhas());
  } finally {
    marcarPreparo(false);
  }
}

function marcarPreparo(preparando: boolean): void {
  APP.preparandoRapido = preparando;
  atualizarBotaoExportar();
}

/** Read at the click: the person may go on choosing while the files are measured. */
function lerEscolhas() {
  return {
    caminhos: [...APP.escolhidos],
    receita: receitaMarcada(),
    gancho: elemento('r-gancho').value.trim(),
    legenda: elemento('r-legenda').value,
    corte: elemento('r-corte').value,
    formato: elemento('r-formato').value || APP.projeto.formato,
    resolucao: elemento('r-resolucao').value || APP.projeto.resolucao,
    nome: elemento('r-nome').value.trim(),
  };
}

async function editarEExportar(escolhas: Escolhas): Promise<void> {
  const aoClicar = APP.abertura;
  const arquivos = await Promise.all(
    escolhas.caminhos.map(async (caminho) => ({ caminho, info: await medirMidia(caminho) })),
  );
  if (APP.abertura !== aoClicar) return desistir();
  // The render would refuse it, but only after the project had been edited.
  const som = arquivos.find(({ caminho, info }) => ehSoAudio(caminho, info));
  if (som) return aviso(semImagem(nomeDoArquivo(som.caminho)), 'erro');

  const { receita, corte } = escolhas;
  const medidas = await medirArquivos(arquivos, corte || (receita.aparar ? 'pausas' : ''));
  if (!medidas) return;
  if (APP.abertura !== aoClicar) return desistir();
  const clipes = clipesDaReceita(
    receita,
    arquivos.map((arquivo) => ({ ...arquivo, comSom: medidas.get(arquivo.caminho) })),
  );
  const cortes = cortesDe(clipes, corte ? medidas : new Map());

  if (!porComecar() && !trocarProjeto(semFilme(APP.projeto), { motivo: 'novo' })) return;
  const { abertura } = APP;
  const pedacos = editar(escolhas, clipes, cortes);

  if (escolhas.legenda) await legendar(clipes[0]!.caminho, escolhas.legenda);
  if (APP.abertura !== abertura) return desistir();
  // After an undo meanwhile, the film from before would go out in the place of this one.
  if (!pedacos.some(({ _id }) => clipePorId(_id))) return aviso(T('render cancelado'));
  await comecarExportacao();
}

/** A new project with the settings of this one. Its own film stays in its file or its draft. */
function semFilme(projeto: Projeto): Projeto {
  const { historico, modelo, _arquivoAnterior, _escritas, ...ajustes } = copiar(projeto);
  return {
    ...ajustes,
    nome: '',
    trilhas: projetoEmBranco().trilhas,
    audio: { ...ajustes.audio, ducking: false, duckingTrilha: '' },
  };
}

function desistir(): void {
  aviso(T('outro projeto foi aberto — nada foi exportado'), 'erro');
}

/**
 * The stretches of each file that carry sound; nothing is measured without a profile. Null after a failure has been told:
 * nothing has been edited yet, so the project stays as it was.
 */
async function medirArquivos(arquivos: readonly ArquivoEscolhido[], perfil: string): Promise<ComSom | null> {
  const medidas: ComSom = new Map();
  for (const { caminho, info } of arquivos) {
    if (!perfil || !info.canais) continue;
    const calar = estadoPassageiro(T('procurando pausas…'));
    const medida = await medirPausas({ caminho, entrada: 0, saida: null }, perfil);
    calar();
    if (!medida) return null;
    medidas.set(caminho, medida.trechos);
  }
  return medidas;
}

function cortesDe(clipes: readonly Clipe[], medidas: ComSom): Cortes {
  const cortes: Cortes = new Map();
  for (const clipe of clipes) {
    const [de, ate] = [clipe.entrada, fimNoArquivo(clipe)];
    const trechos = dentroDe(medidas.get(clipe.caminho) ?? [], de, ate);
    if (valeCortar({ trechos, removido: segundosFora(trechos, ate - de) })) cortes.set(clipe, trechos);
  }
  return cortes;
}

/** One undo step. Answers what the first clip has become. */
function editar(escolhas: Escolhas, clipes: Clipe[], cortes: Cortes): Clipe[] {
  const { receita, gancho, legenda, formato, resolucao, nome } = escolhas;
  let primeiro = clipes.slice(0, 1);
  if (nome) renomear(nome);
  const deTexto = trilhaDeTexto();
  mudar(chave('receita'), () => {
    const { projeto } = APP;
    const deVideo =
      projeto.trilhas.find(({ tipo }) => tipo === 'video') ?? adicionarTrilhaSilenciosa('video', 0);
    deVideo.clipes = [...clipes];
    Object.assign(projeto, { formato, resolucao, encaixe: receita.encaixe ?? 'desfoque' });
    pedirSaida(projeto, { normalizar: receita.normalizar ?? null });
    for (const [clipe, trechos] of cortes) {
      // Nothing else plays beside it yet.
      const corte = aplicarTrechosAoClipe(clipe, trechos, new Map());
      if (corte && clipe === clipes[0]) primeiro = corte.pedacos;
    }
    // Last, or the hook would go with a pause at the film's start.
    deTexto.textos = gancho ? [cartelaDoGancho(gancho, legenda)] : [];
  });
  return primeiro;
}

function cartelaDoGancho(texto: string, legenda: string): Cartela {
  const cartela = comModelo({ ...TEXTO_PADRAO, texto, inicio: 0.2, fim: 2.6 }, 'viral');
  // Captions that come later keep it above themselves.
  return legenda ? { ...cartela, posicao: 'topo' } : cartela;
}

/** A failure has been told to the person, and the film goes out without captions. */
function legendar(caminho: string, modo: string): Promise<void> {
  return gerarLegenda({ caminho, idioma: IDIOMA_FALA_PADRAO, modo, palavras: 1, modelo: 'auto' });
}
