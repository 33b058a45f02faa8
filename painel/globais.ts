// The names that the page offers on its window: to the desktop shell, the console and the tests.
// The page's own modules import each other and never read them.

import { QACESS } from './acessibilidade.ts';
import { aviso, estado } from './app/aviso.ts';
import { abrirDialogo, confirmarNoLugar, fecharDialogo } from './app/dialogo.ts';
import { APP } from './app/estado.ts';
import { desfazer, mudar, refazer } from './app/historico.ts';
import { salvarConfig } from './app/motor.ts';
import { temMudanca } from './app/projeto.ts';
import { rajada } from './app/rajadas.ts';
import { REC } from './app/rec.ts';
import { selecionar } from './app/selecao.ts';
import { iniciarTarefa, seguirTarefa } from './app/tarefas.ts';
import { trocarProjeto } from './app/trocar-projeto.ts';
import { redesenhar } from './app/vistas.ts';
import { abrirProjeto } from './arquivo/abrir.ts';
import { acompanharDisco } from './arquivo/ao-vivo.ts';
import { salvarProjeto } from './arquivo/salvar.ts';
import { avisarVersaoNova } from './atualizacao.ts';
import { QAUDIO } from './audio-local.ts';
import { abrirPasta } from './biblioteca/pastas.ts';
import { dialogoCapa, QCAPA } from './capa.ts';
import { abrirMenuCtx } from './controles/menu.ts';
import { QB } from './controles.ts';
import { novoProjeto } from './cromo/novo-projeto.ts';
import { dialogoProjeto } from './cromo/projeto.ts';
import { trocarModo } from './cromo/telas.ts';
import { QCURVA } from './curvas.ts';
import { QESC } from './escopos.ts';
import { exportar } from './exportar/exportar.ts';
import { QREVELA } from './exportar/revelacao.ts';
import { QFILTRORODA, QGAL } from './galerias.ts';
import { QGL } from './gl.ts';
import { dialogoGravarVideo, QGRAV } from './gravacao.ts';
import { QI18N } from './i18n.ts';
import { QIC } from './icones.ts';
import { QIMERSIVO } from './imersivo.ts';
import { QINICIO } from './inicio.ts';
import { QNARRAR } from './inspetor/narrar.ts';
import { bloco, botaoGaleria, pintarInspetor } from './inspetor.ts';
import { repintar } from './kit/repintar.ts';
import { QMODELOS } from './modelos-ia.ts';
import { FUNCOES } from './partida/funcoes.ts';
import { aplicarIdiomaNaTela } from './partida/idioma.ts';
import { EFEITOS, ESCOPO, pintarEfeitos } from './previa/efeitos.ts';
import { MIX } from './previa/mixer.ts';
import { envelopeEm } from './previa/niveis.ts';
import { clipeEm, ESPIA, irPara, PLAYER, pintarTextosNoPreview, reposicionar, tocar } from './previa.ts';
import { SIMPLES } from './simples.ts';
import { QTEMA } from './tema-video.ts';
import { ondeSolta, QTL } from './timeline.ts';
import { QTRECHO } from './trecho.ts';
import { adicionarNaTimeline } from './trilhas/adicionar.ts';
import { adicionarTrilha, adicionarTrilhaSilenciosa } from './trilhas/novas.ts';
import { QVEO } from './veo.ts';
import { GLOBAIS_DA_VOZ } from './voz.ts';

/**
 * A function and not a constant, so the imports are read when it is called and not while this
 * module loads. Each call builds a new object with the values of that moment. Objects such as
 * `APP` are shared with their modules, so changes inside them show on both sides; a binding that
 * its module reassigned later would not follow.
 */
function globais() {
  // The voice names are spread first, so an entry below with the same name would win over them. In
  // the short form the import's name is also the public one: after renaming an import, write `old:
  // renamed` here, or its users on the window lose it. `QI18N_DIC`, `QTLOndeSolta`, `__ESPIA` and
  // `__temMudanca` already differ from what they are imported as.
  return {
    ...GLOBAIS_DA_VOZ,
    APP,
    FUNCOES,
    EFEITOS,
    ESCOPO,
    QACESS,
    QAUDIO,
    QB,
    QCAPA,
    QCURVA,
    QESC,
    QFILTRORODA,
    QGAL,
    QGL,
    QGRAV,
    QIMERSIVO,
    MIX,
    PLAYER,
    QI18N,
    QI18N_DIC: QI18N.DIC,
    QINICIO,
    QMODELOS,
    QNARRAR,
    QREVELA,
    QTEMA,
    QTL,
    QTLOndeSolta: ondeSolta,
    QTRECHO,
    QVEO,
    QIC,
    REC,
    SIMPLES,
    __ESPIA: ESPIA,
    __temMudanca: temMudanca,
    abrirDialogo,
    abrirMenuCtx,
    abrirPasta,
    abrirProjeto,
    acompanharDisco,
    adicionarNaTimeline,
    adicionarTrilha,
    adicionarTrilhaSilenciosa,
    aplicarIdiomaNaTela,
    avisarVersaoNova,
    aviso,
    bloco,
    botaoGaleria,
    clipeEm,
    confirmarNoLugar,
    desfazer,
    dialogoCapa,
    dialogoGravarVideo,
    dialogoProjeto,
    envelopeEm,
    estado,
    exportar,
    fecharDialogo,
    iniciarTarefa,
    irPara,
    mudar,
    novoProjeto,
    pintarEfeitos,
    pintarInspetor,
    pintarTextosNoPreview,
    rajada,
    redesenhar,
    refazer,
    reposicionar,
    repintar,
    salvarConfig,
    salvarProjeto,
    seguirTarefa,
    selecionar,
    tocar,
    trocarModo,
    trocarProjeto,
  };
}

/**
 * Inferred from the object, so an entry added above is in the type without a second list. That is
 * why `globais` has no return type written out: a loose one, such as a record of unknowns, would
 * lose the names here. It leaves nothing behind at run time.
 */
export type Globais = ReturnType<typeof globais>;

/**
 * Importing this module puts nothing on the window; the names appear with this call, so whoever
 * reads them has to come after it. A second call writes the current values over the earlier ones.
 */
export function publicarGlobais(): void {
  // These become plain properties that scripts can overwrite, without effect on the modules' own
  // imports. A name that the window already has is replaced, and one that the browser keeps
  // read-only would throw and leave the rest unset.
  Object.assign(window, globais());
}
