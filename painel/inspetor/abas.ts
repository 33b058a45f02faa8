// The inspector's tab row, and the tab that fits a new selection.

import { type AbaDir, APP, type Selecao } from '../app/estado.ts';
import { exigirFuncao } from '../app/funcoes.ts';
import { trilhaPorId } from '../app/projeto.ts';
import { selecionar } from '../app/selecao.ts';
import { VISTAS } from '../app/vistas.ts';
import { abasDe, ajustarAbas, marcarAbas, nomearAbas } from '../cromo/abas.ts';
import { elemento } from '../elementos.ts';
import { chave, T } from '../i18n.ts';
import { ic, type NomeDeIcone } from '../icones.ts';
import { desenhar } from '../timeline.ts';

const ABAS: readonly { id: AbaDir; ic: NomeDeIcone }[] = [
  { id: 'clipe', ic: 'ajustar' },
  { id: 'cor', ic: 'cor' },
  { id: 'audio', ic: 'som' },
  { id: 'recorte', ic: 'crop' },
  { id: 'chaves', ic: 'marcador' },
  { id: 'saida', ic: 'exportar' },
];

/** Whoever corrects the colour of ten clips stays on that tab from clip to clip. */
const ABAS_DO_CLIPE: ReadonlySet<AbaDir> = new Set(['cor', 'audio', 'recorte', 'chaves']);

export function montarAbasDir(): void {
  for (const botao of abasDe(elemento('abas-dir'))) {
    const aba = ABAS.find(({ id }) => id === botao.dataset.aba);
    if (!aba) continue;
    botao.prepend(ic(aba.ic));
    exigirFuncao(botao, `aba:dir-${aba.id}`);
    botao.addEventListener('click', () =>
      abrirAbaDir(aba.id === 'clipe' && APP.selecao?.tipo === 'texto' ? 'texto' : aba.id),
    );
  }
  pintarAbasDir();
}

export function abrirAbaDir(aba: AbaDir): void {
  APP.abaDir = aba;
  APP.escolhidaNaLista = false;
  VISTAS.pintarInspetor();
}

/** Shows the text tab with the list of all captions, not with the panel of one card. */
export function abrirListaDeLegendas(): void {
  selecionar(null, APP.selecaoMultipla);
  desenhar();
  abrirAbaDir('texto');
}

/** A card's tab takes the place of the clip's. */
export function pintarAbasDir(): void {
  const fila = elemento('abas-dir');
  const deTexto = APP.abaDir === 'texto';
  marcarAbas(fila, (aba) => aba.dataset.aba === (deTexto ? 'clipe' : APP.abaDir));
  const rotulo = fila.querySelector<HTMLElement>('[data-aba="clipe"] .rot');
  const nome = deTexto ? chave('Texto') : chave('Clipe');
  if (rotulo && rotulo.textContent !== T(nome)) {
    rotulo.dataset.t = nome;
    rotulo.textContent = T(nome);
    ajustarAbas();
  }
  nomearAbas(fila);
}

export function abaParaSelecao(selecao: Selecao | null): AbaDir {
  if (selecao?.tipo === 'texto') return 'texto';
  if (selecao && trilhaPorId(selecao.trilha)?.tipo === 'audio') return 'audio';
  return ABAS_DO_CLIPE.has(APP.abaDir) ? APP.abaDir : 'clipe';
}
