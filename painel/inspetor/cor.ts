// The tab "Cor", in the order of the work: clean, convert, choose a look, develop, and then measure.

import { RODAS_DE_COR, type RodaDeCor } from '../../comum/cor.ts';
import { LIMITES } from '../../comum/limites.ts';
import { numero } from '../../comum/numeros.ts';
import { gravarPerfil } from '../../comum/perfil-de-camera.ts';
import type { Clipe } from '../../comum/projeto.ts';
import { catalogo } from '../app/estado.ts';
import { dialogoImportar } from '../cromo/importar.ts';
import { lookDe } from '../galerias/looks.ts';
import { nomeDe } from '../galerias.ts';
import { chave, T } from '../i18n.ts';
import { perfilDe, precisaDe } from '../previa.ts';
import { bloco, comDuvida } from './bloco.ts';
import { numerosDoClipe } from './campos-do-clipe.ts';
import { secaoDeCopias } from './cor/copias.ts';
import { secaoDeCurvas, secaoDeEscopos } from './cor/instrumentos.ts';
import { abrirCor, type CorAberta, type NumeroDaCor, numerosDaCor, numerosDaRoda } from './cor/registro.ts';
import { aoVivoEmCada, type ClipeAberto, emCadaClipe } from './edicao.ts';
import { botaoGaleria } from './galeria.ts';
import {
  barras,
  botao,
  campo,
  dica,
  faixa,
  type LinhaDeBarra,
  linhaBotoes,
  linhaDeBarra,
  selecao,
} from './linhas.ts';

/**
 * For controls that rest at zero and go both ways. It is spread after `faixa`, so its default has
 * the last word; contrast, gamma and whites rest at 1 and don't use it.
 */
const CENTRADA = { padrao: 0, bipolar: true };
/**
 * Three places where a value can live: on the clip itself, in its colour record, and in one wheel
 * of that record. A row must take its range from the place it is written to.
 */
const { clipe: DO_CLIPE, cor: DA_COR, roda: DA_RODA } = LIMITES;

/**
 * `as const` keeps `campo` a literal; widened to string, it would no longer fit the field names
 * that the bar accepts.
 */
const LIMPAR = {
  campo: 'limparIA',
  rotulo: chave('Limpar'),
  ...faixa(DO_CLIPE.limparIA),
  padrao: 0,
} as const;
const STOPS = {
  campo: 'logExposicao',
  rotulo: chave('STOPS'),
  ...faixa(DO_CLIPE.logExposicao),
  ...CENTRADA,
} as const;
/**
 * Part of the colour record, unlike the clip fields around it, so it has to be wired through
 * `numerosDaCor`.
 */
const FORCA = { campo: 'lutForca', rotulo: chave('FORÇA'), ...faixa(DA_COR.lutForca), padrao: 1 } as const;
/**
 * Stored on the clip although it is drawn among the colour record's saturation bars, which is why
 * that block mixes two sources of values.
 */
const VINHETA = {
  campo: 'vinheta',
  rotulo: chave('Vinheta'),
  ...faixa(DO_CLIPE.vinheta),
  padrao: 0,
} as const;

const REVELACAO: readonly LinhaDeBarra<NumeroDaCor>[] = [
  { campo: 'temperatura', rotulo: chave('TEMP'), ...faixa(DA_COR.temperatura), ...CENTRADA },
  { campo: 'tint', rotulo: chave('TINT'), ...faixa(DA_COR.tint), ...CENTRADA },
  { campo: 'exposicao', rotulo: chave('EXPOS'), ...faixa(DA_COR.exposicao), ...CENTRADA },
  { campo: 'brilho', rotulo: chave('Brilho'), ...faixa(DA_COR.brilho), ...CENTRADA },
  { campo: 'contraste', rotulo: chave('Contraste'), ...faixa(DA_COR.contraste), padrao: 1 },
  { campo: 'gama', rotulo: chave('GAMA'), ...faixa(DA_COR.gama), padrao: 1 },
  { campo: 'pretos', rotulo: chave('PRETOS'), ...faixa(DA_COR.pretos), padrao: 0, casas: 3 },
  { campo: 'brancos', rotulo: chave('BRANCOS'), ...faixa(DA_COR.brancos), padrao: 1, casas: 3 },
];

/**
 * The `Record` type makes a new wheel in `RodaDeCor` a type error here until it has a title.
 */
const RODAS: Record<RodaDeCor, string> = {
  sombras: chave('Sombras'),
  medios: chave('Médios'),
  altas: chave('Altas'),
};

/**
 * One set of rows serves each wheel: the wheel that a drag changes is chosen by `numerosDaRoda`,
 * not by the row.
 */
const RODA: readonly LinhaDeBarra<'r' | 'g' | 'b'>[] = [
  { campo: 'r', rotulo: chave('R'), ...faixa(DA_RODA.r), ...CENTRADA },
  { campo: 'g', rotulo: chave('G'), ...faixa(DA_RODA.g), ...CENTRADA },
  { campo: 'b', rotulo: chave('B'), ...faixa(DA_RODA.b), ...CENTRADA },
];

const SATURACAO: readonly LinhaDeBarra<NumeroDaCor>[] = [
  { campo: 'saturacao', rotulo: chave('Saturação'), ...faixa(DA_COR.saturacao), padrao: 1 },
  { campo: 'vibrance', rotulo: chave('VIBRANCE'), ...faixa(DA_COR.vibrance), ...CENTRADA },
  { campo: 'matiz', rotulo: chave('MATIZ'), ...faixa(DA_COR.matiz), ...CENTRADA, casas: 0, sufixo: '°' },
];

/**
 * Shared by the bar and the buttons, so the clean-up has the same name in the history whichever
 * control set it.
 */
const PASSO_DE_LIMPAR = chave('limpar IA');

export function inspetorCor(aberto: ClipeAberto): HTMLElement[] {
  // Opened once and handed to each section that edits the record. With a second copy, a change in
  // one section would be overwritten by the next write from another, since a write stores the
  // whole record in the open clip.
  const aberta = abrirCor(aberto);
  const numeros = numerosDaCor(aberta);
  return [
    materialDeIA(aberto),
    perfilDaCamera(aberto),
    look(aberta),
    bloco(chave('Revelação'), ...barras(REVELACAO, numeros)),
    ...RODAS_DE_COR.map((roda) => bloco(RODAS[roda], ...barras(RODA, numerosDaRoda(aberta, roda)))),
    bloco(chave('Saturação'), ...barras(SATURACAO, numeros), linhaDeBarra(VINHETA, numerosDoClipe(aberto))),
    secaoDeCopias(aberto),
    secaoDeEscopos(),
    secaoDeCurvas(aberta),
  ];
}

/** The preview doesn't show the clean-up: only an exported file does. */
function materialDeIA(aberto: ClipeAberto): HTMLElement {
  const { c } = aberto;
  // Takes the strength first and gives back the change for one clip, so that the buttons (one undo
  // step) and the bar (a burst) can share it.
  const limpar = (forca: number) => (clipe: Clipe) => {
    clipe.limparIA = forca;
  };
  const escolher = (forca: number) => () => emCadaClipe(aberto, 'imagem', PASSO_DE_LIMPAR, limpar(forca));
  // A preset is lit by closeness, not equality, because the bar can stop near it: for a strength
  // of 0.5, a value of 0.505 lights the button and 0.52 doesn't.
  const modelos = Object.values(catalogo().modelosIA).map(({ nome, dica, forca }) =>
    botao(nome, escolher(forca), { dica, ligado: Math.abs(numero(c.limparIA) - forca) < 0.01 }),
  );
  const linhaDeModelos = linhaBotoes(...modelos);
  // Lets a screen reader announce the preset buttons as one group.
  linhaDeModelos.role = 'group';
  const secao = bloco(
    chave('Material de IA'),
    linhaDeBarra(LIMPAR, {
      atuais: c,
      // The field name is ignored because this bar has only one. The result is passed on: false,
      // from a locked track, tells the bar to show the stored value again.
      mudar: (_, forca) => aoVivoEmCada(aberto, 'imagem', { rotulo: PASSO_DE_LIMPAR }, limpar(forca)),
    }),
    campo(chave('Modelo‖predefinição'), linhaDeModelos),
    linhaBotoes(botao(chave('Desligar'), escolher(0), { desabilitado: !numero(c.limparIA) })),
  );
  return comDuvida(
    secao,
    chave(
      'Tira bloco de compressão, faixa em degradê e ruído de cor do material do Veo, Sora e Kling — e devolve o grão que a imagem gerada não tem.',
    ),
  );
}

function perfilDaCamera(aberto: ClipeAberto): HTMLElement {
  // Returns whether the change was accepted, so the select can go back to the stored profile when
  // the track is locked.
  const escolher = (perfil: string): boolean =>
    emCadaClipe(aberto, precisaDe('log'), chave('log'), (clipe) => {
      // The chosen option goes through `gravarPerfil` before it is stored, and `perfilDe` reads it
      // back for the select. Keep the two in step.
      clipe.log = gravarPerfil(perfil);
    });
  return bloco(
    chave('Perfil da câmera'),
    campo(chave('Perfil'), selecao(catalogo().perfisLog, perfilDe(aberto.c) ?? 'nenhum', escolher)),
    linhaDeBarra(STOPS, numerosDoClipe(aberto)),
  );
}

/**
 * The strength bar is there only while the record holds a look, as without one there is nothing to
 * mix.
 */
function look(aberta: CorAberta): HTMLElement {
  const importar = botao(chave('importar look (.cube)'), () => dialogoImportar('lut'));
  // Added after the button is made, so the sign stays out of the translation key.
  importar.prepend('+ ');
  return bloco(
    chave('Look'),
    dica(
      T(
        'Um look é a cor pronta de um colorista. A força mistura com a imagem original — quase ninguém usa 100%.',
      ),
    ),
    botaoGaleria('looks', chave('Look'), nomeDe('looks', lookDe(aberta.c))),
    aberta.cor.lut && linhaDeBarra(FORCA, numerosDaCor(aberta)),
    linhaBotoes(importar),
  );
}
