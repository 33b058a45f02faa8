// Brings the editor up, in order. Without the engine's catalogue nothing is built.

import type { RespostaCatalogo } from '../../comum/api.ts';
import { ehRegistro } from '../../comum/registro.ts';
import { vigiarAcessibilidade } from '../acessibilidade.ts';
import { aviso, estado } from '../app/aviso.ts';
import { ligarCasca } from '../app/casca.ts';
import { mostrarEditor } from '../app/cobertura.ts';
import { dialogoAberto, fecharDialogo } from '../app/dialogo.ts';
import { retomarEsperas } from '../app/esperas.ts';
import { APP, MODOS, type Modo } from '../app/estado.ts';
import { vigiarFalhas } from '../app/falhas.ts';
import { mostrarFatal } from '../app/fatal.ts';
import { pedir, recusou } from '../app/motor.ts';
import { reabrirPastas } from '../app/pastas.ts';
import { projetoEmBranco, temMudanca } from '../app/projeto.ts';
import { trocarProjeto } from '../app/trocar-projeto.ts';
import { abrirPorNome } from '../arquivo/abrir.ts';
import { seguirArquivo } from '../arquivo/ao-vivo.ts';
import { agendarAutosave, guardarAoSair } from '../arquivo/automatico.ts';
import { esperarUmPouco } from '../arquivo/disco.ts';
import { restaurarRascunhos } from '../arquivo/rascunhos.ts';
import { rascunhosARecuperar, recuperarRascunho } from '../arquivo/recuperar.ts';
import { avisarVersaoNova } from '../atualizacao.ts';
import { oferecerPastas, relerPastaAoVoltar } from '../biblioteca/pastas.ts';
import { montarCromo } from '../cromo/barras.ts';
import { conferirBibliotecasAoVoltar } from '../cromo/importar.ts';
import { montarReceitas, preencherSelects } from '../cromo/receitas.ts';
import { trocarModo } from '../cromo/telas.ts';
import { conferirElementos } from '../elementos.ts';
import { oferecerGravacoesAbertas, recolherDeixada } from '../gravacao.ts';
import {
  carregarIdioma,
  carregarOutrosIdiomas,
  definirIdioma,
  recolherMarcacao,
  T,
  traduzirTela,
  vigiarTeclas,
} from '../i18n.ts';
import { porIcones } from '../icones.ts';
import { QINICIO } from '../inicio.ts';
import { montarAbasDir } from '../inspetor/abas.ts';
import { guardar, lerGuardado } from '../kit/armazenamento.ts';
import { ligarTeclasDaPaleta } from '../paleta.ts';
import { acompanharEdicao, observarPalco } from '../previa.ts';
import { QTEMA } from '../tema-video.ts';
import { limparCache } from '../timeline.ts';
import { QVEO } from '../veo.ts';
import { ligarEventos } from './eventos.ts';
import { ligarTimeline } from './ligar-timeline.ts';

const JA_VISTO = 'qb-visto';
const ESPERA_PELO_AVISO_DE_VERSAO = 2500;

export async function iniciar(): Promise<void> {
  recolherMarcacao();
  vigiarTeclas();
  // Needed in every language: it tells which texts of the markup are translated.
  const ingles = carregarIdioma('en');
  let restaurados = false;
  const restauro = restaurarRascunhos().then(() => {
    restaurados = true;
  });
  const rascunhos = esperarUmPouco(restauro);
  const catalogo = await pedir('GET /api/catalogo').catch(() => null);
  if (recusou(catalogo)) return mostrarFatal(catalogo.erro);
  if (!ehRegistro(catalogo) || !catalogo.formatos) return mostrarFatal();

  const textos = Promise.all([ingles, carregarIdioma(catalogo.config?.idioma)]);
  // A draft written before the old ones are back could take the key of one of them.
  await Promise.all([rascunhos, textos]);
  vigiarFalhas(retomarComMotor);
  adotarCatalogo(catalogo);
  // First: the address follows the open project, and the editor starts with a blank one.
  const pedido = pedidoDoEndereco();
  montarEditor();
  await Promise.all([oferecerPastas(), abrirPrimeiraTela(pedido, restaurados ? null : restauro)]);
  performance.mark('pronto');
  void oferecerGravacoesAbertas();
  retomarEsperas({ veo: QVEO.retomar, tema: QTEMA.retomar, take: recolherDeixada });
  void carregarOutrosIdiomas();
  setTimeout(() => void avisarVersaoNova(), ESPERA_PELO_AVISO_DE_VERSAO);
}

function adotarCatalogo(catalogo: RespostaCatalogo): void {
  APP.catalogo = catalogo;
  APP.config = catalogo.config ?? { idioma: 'pt' };
  definirIdioma(APP.config.idioma);
  // Later than the toast of a project that opens, which would replace them.
  if (catalogo.motorDesatualizado)
    setTimeout(() => aviso(T('o motor no ar é de uma versão antiga — feche e abra o Quobrin')), 1200);
  if (catalogo.motorDegradado)
    setTimeout(() => aviso(T('o motor no ar perdeu o acesso à GPU — feche e abra o Quobrin')), 1400);
}

function montarEditor(): void {
  conferirElementos();
  ligarCasca();
  ligarTeclasDaPaleta();
  ligarTimeline();
  porIcones();
  montarCromo();
  montarAbasDir();
  observarPalco();
  traduzirTela();
  estado(T('pronto'));
  ligarEventos();
  trocarProjeto(projetoEmBranco(), { motivo: 'novo' });
  preencherSelects();
  montarReceitas();
  vigiarAcessibilidade();
  perguntarAntesDeSair();
  guardarAoSair();
  seguirArquivo();
  conferirBibliotecasAoVoltar();
  relerPastaAoVoltar();
  window.addEventListener('hashchange', () => void abrirOutroPedido(pedidoDoEndereco()));
}

/** Without this the file would lack the edits made meanwhile until the next one, and the clips their pictures. */
async function retomarComMotor(): Promise<void> {
  await reabrirPastas(APP.projeto, APP.arquivoProjeto);
  agendarAutosave();
  limparCache();
  acompanharEdicao();
}

/** In the desktop app the shell asks, in a box of its own. */
function perguntarAntesDeSair(): void {
  if (navigator.userAgent.includes('Electron')) return;
  window.addEventListener('beforeunload', (e) => {
    if (!temMudanca()) return;
    e.preventDefault();
    e.returnValue = T('Há uma edição não salva.');
  });
}

function pedidoDoEndereco(): URLSearchParams {
  return new URLSearchParams(location.hash.slice(1));
}

/** A project that the system hands to the running window: a new fragment loads no page. */
async function abrirOutroPedido(pedido: URLSearchParams): Promise<void> {
  const projeto = pedido.get('projeto');
  if (!projeto) return;
  // Its buttons would act on another project than the one that it speaks of.
  fecharDialogo();
  mostrarEditor();
  await abrirPorNome(projeto);
  trocarModo(modoInicial(pedido));
}

/** `atrasados` is the return of the drafts' copies, when the editor couldn't wait for it. */
async function abrirPrimeiraTela(pedido: URLSearchParams, atrasados: Promise<void> | null): Promise<void> {
  const projeto = pedido.get('projeto');
  if (projeto) await abrirPorNome(projeto);
  trocarModo(modoInicial(pedido));
  guardar(JA_VISTO, '1');
  // After a reload the file may lack the last seconds of work.
  if (projeto && !pedido.has('retomar')) return;
  const { abertura } = APP;
  const oferecerRascunho = async (): Promise<boolean> => {
    const rascunhos = await rascunhosARecuperar();
    const rascunho = rascunhos.find(({ d }) => !projeto || d.arquivo === projeto);
    // Work that has begun meanwhile is not interrupted; the home screen and the next start offer the draft.
    const livre = !dialogoAberto() && APP.desfazer.length === 0 && APP.abertura === abertura;
    if (rascunho && livre) recuperarRascunho(rascunho);
    return rascunho !== undefined;
  };
  // It offers the draft itself.
  if (comecaNoInicio(pedido)) await QINICIO.abrir();
  else if (await oferecerRascunho()) return;
  void atrasados?.then(async () => {
    if (QINICIO.aberta()) await QINICIO.pintar();
    else await oferecerRascunho();
  });
}

/** In the desktop app whenever no project is asked for; in a browser only on request. */
function comecaNoInicio(pedido: URLSearchParams): boolean {
  if (pedido.get('projeto')) return false;
  return window.QBAPP?.noAplicativo === true || (!pedido.get('modo') && pedido.get('inicio') === '1');
}

function modoInicial(pedido: URLSearchParams): Modo {
  const estreia = !pedido.get('modo') && !pedido.get('projeto') && lerGuardado(JA_VISTO, '1') === null;
  return estreia ? 'simples' : (MODOS.find((modo) => modo === pedido.get('modo')) ?? 'estudio');
}
