// The sheet "Mais": everything that has no family, and the way to the full studio.

import { narrarUmTexto } from '../../cromo/criar-audio.ts';
import { chave } from '../../i18n.ts';
import { el } from '../../kit/el.ts';
import { type Botao, type Comandos, folha, funcao } from '../familias.ts';
import { botaoDe } from '../pecas.ts';

// biome-ignore format: one line a row
const MAIS: readonly Botao[] = [
  { id: 'estudio', ic: 'ajustar', nome: chave('Abrir no Estúdio'), acao: funcao('modo_estudio') },
  { id: 'previa12', ic: 'olho', nome: chave('Ver os primeiros 12 s'), acao: folha('previa') },
  { id: 'virais', ic: 'onda', nome: chave('Cortes virais'), auto: true, acao: funcao('cortes_virais') },
  { id: 'capa', ic: 'salvar', nome: chave('Capa'), acao: funcao('criar_capa') },
  { id: 'narrar', ic: 'microfone', nome: chave('Narrar um texto'), acao: narrarUmTexto },
  { id: 'trilha', ic: 'audio', nome: chave('Criar trilha musical'), auto: true, acao: funcao('trilha_musical') },
  { id: 'veo', ic: 'diretor', nome: chave('Gerar vídeo com IA'), auto: true, acao: funcao('video_ia') },
  { id: 'tema', ic: 'microfone', nome: chave('Do tema ao vídeo'), auto: true, acao: funcao('tema_video') },
];

/**
 * The desk is passed on to each button because some rows need it: 'previa12' asks it to open the
 * preview's sheet, which takes the place of this one. Rows made with funcao ignore the desk and
 * look their action up in the function table at the moment of the press, so a function missing
 * there leaves a button that does nothing.
 */
export function folhaMais(mesa: Comandos): HTMLElement[] {
  return [el('div', { class: 'mais-grade' }, ...MAIS.map((entrada) => botaoDe(entrada, 22, mesa)))];
}
