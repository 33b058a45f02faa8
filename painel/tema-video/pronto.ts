// What the person gets to see of a topic's projects once they are there: how to go on, and the credits to paste.

import type { VideoDoTema } from '../../comum/api.ts';
import { estado } from '../app/aviso.ts';
import { abrirNaVez } from '../app/dialogo.ts';
import { abrirProjeto } from '../arquivo/abrir.ts';
import { T, Tf } from '../i18n.ts';
import { copiarTexto } from '../kit/copiar-texto.ts';
import { el } from '../kit/el.ts';
import { botao, dica, literal } from '../kit/formulario.ts';

/**
 * Opens the first project for somebody who has been `esperando` for it. Whoever closed the dialog is at other work
 * by now, perhaps recording into the open project: they open it themselves.
 */
export async function mostrarPronto(video: VideoDoTema, esperando: boolean): Promise<void> {
  const { projetos, cenas, duracao, avisos = [], textoCreditos } = video;
  const [primeiro] = projetos;
  if (esperando && primeiro) void abrirProjeto(primeiro.projeto);
  const guardados = esperando
    ? listar(T('Os outros formatos ficaram salvos:'), projetos.slice(1))
    : listar(T('Os projetos ficaram salvos:'), projetos);

  const creditos = el('textarea', { id: 'tema-creditos', class: 'entrada', rows: 6, readonly: true });
  creditos.value = textoCreditos;
  const copiar = async (): Promise<void> => {
    if (await copiarTexto(textoCreditos)) estado(T('créditos copiados'), 'ok');
    else creditos.select();
  };
  const resumo = Tf('{n} cenas · {s} s — revise na linha do tempo e exporte.', {
    n: cenas.length,
    s: Math.round(duracao),
  });
  const corpo = el(
    'div',
    { class: 'tema' },
    el('p', {}, resumo),
    ...guardados,
    ...avisos.map(dica),
    el('label', { for: creditos.id }, T('Texto para a descrição (créditos)')),
    creditos,
  );
  await abrirNaVez(T('Vídeo montado'), corpo, [{ rotulo: T('Copiar créditos'), acento: true, acao: copiar }]);
}

function listar(frase: string, projetos: VideoDoTema['projetos']): HTMLElement[] {
  if (!projetos.length) return [];
  const linhas = projetos.map(({ formato, projeto }) => {
    const abrir = botao(T('Abrir'), () => abrirProjeto(projeto));
    return el('li', {}, literal(`${formato} · ${projeto}`), abrir);
  });
  return [el('p', {}, frase), el('ul', { class: 'tema-projetos' }, ...linhas)];
}
