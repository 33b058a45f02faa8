// Makes the quick screen's film: edits the chosen files by the recipe, cuts their pauses, and captions them.

import { comModelo, legendadosEm } from '../../comum/cartelas.ts';
import { escolherFormato } from '../../comum/formatos.ts';
import { quemSoa } from '../../comum/ouvidos.ts';
import { dentroDe, segundosFora, valeCortar } from '../../comum/pausas.ts';
import {
  type Cartela,
  type Clipe,
  fimNoArquivo,
  type Projeto,
  TEXTO_PADRAO,
  type Trecho,
} from '../../comum/projeto.ts';
import { temTransicao } from '../../comum/transicoes.ts';
import { aviso, estadoPassageiro } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { mudar } from '../app/historico.ts';
import { medirDeNovo } from '../app/midias.ts';
import { clipePorId, porComecar, projetoEmBranco, temItens } from '../app/projeto.ts';
import { relerTranscricao } from '../app/transcricoes.ts';
import { trocarProjeto } from '../app/trocar-projeto.ts';
import { versoesDe } from '../app/versoes.ts';
import { renomear } from '../arquivo/salvar.ts';
import { semImagem } from '../biblioteca/rapido.ts';
import { medirPausas } from '../cortes/pausas.ts';
import { silencioConhecido, silencioDoArquivo } from '../edicao/silencio.ts';
import { aplicarTrechosAoClipe } from '../edicao/trechos.ts';
import { chave, T, Tf } from '../i18n.ts';
import { nomeDoArquivo } from '../kit/formatar.ts';
import { trilhaDeTexto } from '../legendas/cartelas.ts';
import { IDIOMA_FALA_PADRAO } from '../legendas/dialogo.ts';
import { gerarLegenda } from '../legendas/gerar.ts';
import { esquecerDesenhoDe } from '../timeline.ts';
import { ehSoAudio } from '../trilhas/chegada.ts';
import { adicionarTrilhaSilenciosa } from '../trilhas/novas.ts';
import { type Escolhas, ehOMesmoFilme } from './campos-do-rapido.ts';
import { type ArquivoEscolhido, clipesDaReceita, porTransicoes } from './clipes-da-receita.ts';
import { type Receita, receitaDe } from './receitas.ts';

/** The stretches that stay, for each clip that has pauses to lose. */
type Cortes = Map<Clipe, Trecho[]>;

/** By the path of the file. */
type ComSom = Map<string, readonly Trecho[]>;

/** The steps that the film is made in. */
export const PASSO = chave('receita');
export const PASSO_DAS_LEGENDAS = chave('legenda automática');

/** False after saying why there is none. */
export async function fazerFilme(escolhas: Escolhas): Promise<boolean> {
  const aoClicar = APP.abertura;
  const { caminhos } = escolhas.pedido;
  const versoes = await versoesDe(caminhos);
  // Any of them may have been recorded anew since it was measured.
  const arquivos = await Promise.all(
    caminhos.map(async (caminho) => ({ caminho, info: await medirDeNovo(caminho) })),
  );
  if (APP.abertura !== aoClicar) return desistir();
  // The render would refuse it, but only after the project had been edited.
  const som = arquivos.find(({ caminho, info }) => ehSoAudio(caminho, info));
  if (som) {
    aviso(semImagem(nomeDoArquivo(som.caminho)), 'erro');
    return false;
  }

  const { corte, legenda } = escolhas.pedido;
  const receita = receitaDe(escolhas.pedido.receita);
  const medidas = await medirArquivos(arquivos, corte || (receita.aparar ? 'pausas' : ''));
  if (!medidas) return false;
  const clipes = clipesDaReceita(
    receita,
    arquivos.map((arquivo) => ({ ...arquivo, comSom: medidas.get(arquivo.caminho) })),
  );
  const cortes = cortesDe(clipes, corte ? medidas : new Map());
  if (cortes.size && temTransicao(receita)) await lerSilencios(caminhos);
  if (APP.abertura !== aoClicar) return desistir();

  const novo = projetoEmBranco();
  // Its name, shape and size stand in the fields. They don't show where it goes.
  if (ehOMesmoFilme(escolhas.pedido)) novo.destino = APP.projeto.destino;
  if (!porComecar() && !trocarProjeto(novo, { motivo: 'novo' })) return false;
  const { abertura } = APP;
  const pedacos = editar({ ...escolhas, versoes }, receita, clipes, cortes);

  if (legenda) await legendar(caminhos, legenda);
  if (APP.abertura !== abertura) return desistir();
  // After an undo meanwhile, the film from before would go out in the place of this one.
  if (pedacos.some(({ _id }) => clipePorId(_id))) return true;
  aviso(T('render cancelado'));
  return false;
}

/**
 * The open film before its first clip came. What was set up by then is meant for the film that comes now; what was set for
 * clips that are gone, such as a client's logo, is not.
 */
function comoComecou(): Partial<Projeto> {
  const estados: Projeto[] = APP.desfazer.map(({ estado }) => JSON.parse(estado));
  const cheio = estados.findIndex(temItens);
  if (cheio < 0) return {};
  const { nome, ...comeco } = estados[cheio - 1] ?? projetoEmBranco();
  return comeco;
}

/** Another project was opened meanwhile. One that is still to begin gets fields of its own, not those of this film. */
export function desistir(): false {
  if (porComecar()) delete APP.vistoNoRapido;
  aviso(T('outro projeto foi aberto — nada foi exportado'), 'erro');
  return false;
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

/** Afterwards the page knows where the transitions have room. What it knew may be of earlier recordings. */
async function lerSilencios(caminhos: readonly string[]): Promise<void> {
  const calar = estadoPassageiro(T('procurando pausas…'));
  for (const caminho of caminhos) {
    esquecerDesenhoDe(caminho);
    await relerTranscricao(caminho);
    await silencioDoArquivo(caminho);
  }
  calar();
}

/** Answers what the first clip has become. */
function editar(
  { pedido, nome, formato, resolucao, versoes }: Escolhas & { versoes: Record<string, string> },
  receita: Receita,
  clipes: Clipe[],
  cortes: Cortes,
): Clipe[] {
  const { gancho, legenda } = pedido;
  let primeiro = clipes.slice(0, 1);
  if (nome) renomear(nome);
  mudar(PASSO, () => Object.assign(APP.projeto, comoComecou()));
  const deTexto = trilhaDeTexto();
  mudar(PASSO, () => {
    const { projeto } = APP;
    const deVideo =
      projeto.trilhas.find(({ tipo }) => tipo === 'video') ?? adicionarTrilhaSilenciosa('video', 0);
    deVideo.clipes = [...clipes];
    if (formato !== projeto.formato) escolherFormato(projeto, formato);
    Object.assign(projeto, { resolucao, encaixe: receita.encaixe ?? 'desfoque', _rapido: pedido });
    projeto._versoes = { ...projeto._versoes, ...versoes };
    // A film that was begun for a network leaves as that network plays it, all the same.
    projeto.audio.normalizar = receita.normalizar ?? null;
    for (const [clipe, trechos] of cortes) {
      // Nothing else plays beside it yet.
      const corte = aplicarTrechosAoClipe(clipe, trechos, new Map());
      if (corte && clipe === clipes[0]) primeiro = corte.pedacos;
    }
    porTransicoes(deVideo, receita, silencioConhecido);
    // Last, or the hook would go with a pause at the film's start.
    deTexto.textos = gancho ? [cartelaDoGancho(gancho, legenda)] : [];
  });
  return primeiro;
}

function cartelaDoGancho(texto: string, legenda: string): Cartela {
  const cartela = comModelo({ ...TEXTO_PADRAO, texto, inicio: 0.2, fim: 2.6, origem: 'titulo' }, 'viral');
  // Captions that come later keep it above themselves.
  return legenda ? { ...cartela, posicao: 'topo' } : cartela;
}

/**
 * Each of these files that is heard in the film and has no captions yet, once. Where it fails, the person is told, and the film
 * goes out without.
 */
export async function legendar(caminhos: readonly string[], modo: string): Promise<void> {
  const { abertura } = APP;
  const corridas = new Map<string, boolean>();
  for (const caminho of new Set(caminhos)) {
    // Each takes a while: by now its clip may be gone, or another film open.
    if (APP.abertura !== abertura || !seOuve(caminho) || legendadosEm(APP.projeto).has(caminho)) continue;
    const corpo = { caminho, idioma: IDIOMA_FALA_PADRAO, modo, palavras: 1, modelo: 'auto' };
    corridas.set(caminho, await gerarLegenda(corpo));
  }
  const falharam = [...corridas].flatMap(([caminho, deuCerto]) => (deuCerto ? [] : nomeDoArquivo(caminho)));
  // The toast of the other captions has taken the place of the reason.
  if (falharam.length > 0 && falharam.length < corridas.size) {
    const nome = `${T('Legenda automática')} · ${falharam.join(', ')}`;
    aviso(Tf('falhou: {nome}', { nome }), 'erro');
  }
}

function seOuve(caminho: string): boolean {
  const { trilhas } = APP.projeto;
  const soa = quemSoa(trilhas);
  return trilhas.some(({ clipes }) => clipes.some((clipe) => clipe.caminho === caminho && soa(clipe)));
}
