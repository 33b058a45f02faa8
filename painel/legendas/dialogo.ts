// The dialog that asks which recording to caption, and how.

import { arquivosPorSom } from '../../comum/ouvidos.ts';
import { recusarAcao } from '../app/aviso.ts';
import { abrirDialogo, fecharDialogo } from '../app/dialogo.ts';
import { APP, catalogo } from '../app/estado.ts';
import { itemSelecionado } from '../app/projeto.ts';
import { IDIOMAS, T } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { nomeDoArquivo } from '../kit/formatar.ts';
import { gerarLegenda } from './gerar.ts';

/** The engine finds the language out: people caption speech in other languages than the interface's. */
export const IDIOMA_FALA_PADRAO = 'auto';

export function dialogoLegenda(): void {
  dialogoLegendaEm(IDIOMA_FALA_PADRAO);
}

/** With this language of speech chosen. False when there is no clip to caption. */
export function dialogoLegendaEm(idiomaDaFala: string): boolean {
  // After a pause cut, one talk is many clips.
  const caminhos = arquivosPorSom(APP.projeto.trilhas);
  if (!caminhos.length) {
    recusarAcao(T('Sem clipes'));
    return false;
  }

  const corpo = el('div');
  const escolha = (id: string, rotulo: string, opcoes: HTMLOptionElement[]): HTMLSelectElement => {
    const lista = el('select', { id, class: 'escolha' }, ...opcoes);
    corpo.append(el('div', { class: 'campo' }, el('label', { class: 'rot', for: id }, rotulo), lista));
    return lista;
  };
  const origem = escolha('leg-origem', T('Origem'), opcoesDeOrigem(caminhos));
  const idioma = escolha('leg-idioma', T('Idioma'), opcoesIdiomaFala(idiomaDaFala));
  const formato = escolha('leg-formato', T('Formato'), [
    new Option(`${T('Legenda dinâmica')} · ${T('palavra a palavra')}`, 'dinamica'),
    new Option(T('Bloco · frase no rodapé'), 'bloco'),
  ]);
  const quantas = ['1', '2', '3'].map((n) => new Option(n, n));
  const palavras = escolha('leg-palavras', T('Palavras por cartela'), quantas);
  const modelo = escolha('leg-modelo', T('Modelo'), [
    new Option(T('Automático — o mais preciso já instalado'), 'auto'),
    ...catalogo().modelosLegenda.map(({ id, mb, nota }) => new Option(`${id} · ${mb} MB · ${T(nota)}`, id)),
  ]);
  corpo.append(
    el(
      'p',
      { class: 'dica' },
      T('Roda no seu Mac com Whisper. Nenhum áudio sai do computador.'),
      el('br'),
      T('Nada é baixado sozinho: se faltar o modelo, o Quobrin diz como baixá-lo — uma vez só.'),
    ),
  );

  const detectar = (): Promise<boolean> => {
    fecharDialogo();
    return gerarLegenda({
      caminho: caminhos[origem.selectedIndex]!,
      idioma: idioma.value,
      modo: formato.value,
      palavras: Number(palavras.value),
      modelo: modelo.value,
    });
  };
  abrirDialogo(T('Legenda automática'), corpo, [{ rotulo: T('Detectar'), acento: true, acao: detectar }]);
  return true;
}

/** The file of the selected clip is chosen, or else the first. */
export function opcoesDeOrigem(caminhos: readonly string[]): HTMLOptionElement[] {
  const achado = itemSelecionado();
  const selecionado = achado?.tipo === 'clipe' ? achado.item?.caminho : undefined;
  return caminhos.map((caminho) =>
    el('option', { translate: 'no', selected: caminho === selecionado }, nomeDoArquivo(caminho)),
  );
}

/** Each language stands under its own name, whatever the interface speaks. */
export function opcoesIdiomaFala(escolhido: string = IDIOMA_FALA_PADRAO): HTMLOptionElement[] {
  return Object.entries({ auto: T('Detectar automaticamente'), ...IDIOMAS }).map(([value, nome]) =>
    el('option', { value, selected: value === escolhido }, nome),
  );
}
