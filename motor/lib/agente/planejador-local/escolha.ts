// What the local model may answer: how it is told so, and how its answer is read and checked.

import { ANIMACOES_INTEIRAS, ESTILOS } from '../../../../comum/legendas.ts';
import { comoVeio, ehRegistro, ids } from '../../../../comum/registro.ts';
import { MODELOS } from '../../clipe/audio-cadeia.ts';
import { ehNumeroDePalavras } from '../receitas/ajustes.ts';
import { type Ajustes, FAIXA_AJUSTES, type IdDeReceita, RECEITAS } from '../receitas.ts';

export type Escolha = { receita: IdDeReceita; ajustes: Ajustes; motivo: string };

const MAIOR_MOTIVO = 300;
const OPCOES_CITADAS = 8;

/** Stricter than the recipes' own check: a style must exist, and the model may not switch the sound's treatment off. */
export function esquema() {
  return {
    receita: ids(RECEITAS),
    ajustes: {
      perfil: FAIXA_AJUSTES.perfil,
      palavras: FAIXA_AJUSTES.palavras,
      estiloLegenda: [...ids(ESTILOS), ...ANIMACOES_INTEIRAS.filter((id) => id !== 'nenhuma')],
      modeloAudio: ids(MODELOS).filter((id) => id !== 'nenhum'),
    },
    motivo: `texto de até ${MAIOR_MOTIVO} caracteres`,
  };
}

/**
 * The ids and limits come from `esquema()`, which `validarEscolha` checks against too, so a recipe
 * added to `RECEITAS` is offered and accepted without a change here.
 */
export function promptDoSistema(): string {
  const { receita, ajustes, motivo } = esquema();
  return [
    'Você escolhe como editar um vídeo no Quobrin. Responda SOMENTE com um objeto JSON, sem texto em volta, neste esquema:',
    `{"receita": <id>, "ajustes": {"perfil"?: <id>, "palavras"?: <${ajustes.palavras.join('-')}>, "estiloLegenda"?: <id>, "modeloAudio"?: <id>}, "motivo": <${motivo}>}`,
    'Receitas (escolha UMA pelo material e pelo pedido):',
    ...receita.map((id) => `- ${id}: ${RECEITAS[id].para}`),
    `perfil (corte de pausas): ${ajustes.perfil.join(' | ')}. nenhum = não cortar; material lento ou música pede nenhum.`,
    `palavras (por cartela de legenda): inteiro de ${ajustes.palavras.join(' a ')}; 3 é o padrão do Reel; fala rápida pede menos.`,
    `estiloLegenda: ${ajustes.estiloLegenda.join(' | ')}`,
    `modeloAudio: ${ajustes.modeloAudio.join(' | ')}`,
    'Omita um ajuste quando a receita já decide bem. Nunca invente uma chave nova.',
  ].join('\n');
}

/** Models like to wrap their answer in a fenced block, or in sentences. */
export function extrairJson(texto: string): unknown {
  // The first fenced block wins, with or without the word json; without a fence the whole text is
  // searched.
  const miolo = /```(?:json)?(.*?)```/is.exec(texto)?.[1] ?? texto;
  // From the first opening brace to the last closing one, so nested records stay whole and
  // sentences around them fall away: `Claro: {"receita":"reel"} pronto` leaves
  // `{"receita":"reel"}`.
  const [abre, fecha] = [miolo.indexOf('{'), miolo.lastIndexOf('}')];
  // Covers no opening brace, no closing brace (-1) and a closing one that stands only before the
  // opening. What is cut out may still fail in `JSON.parse`; `lerEscolha` catches both errors.
  if (abre === -1 || fecha < abre) throw new Error('a resposta não contém um objeto JSON');
  return JSON.parse(miolo.slice(abre, fecha + 1));
}

/**
 * Stops at the first problem, and one bad adjustment refuses the whole answer, its recipe
 * included.
 */
export function validarEscolha(
  resposta: unknown,
): { ok: true; escolha: Escolha } | { ok: false; causa: string } {
  const recusar = (causa: string) => ({ ok: false, causa }) as const;
  if (!ehRegistro(resposta)) return recusar('a resposta não é um objeto JSON {receita, ajustes, motivo}');
  const permitido = esquema();
  // Own keys only, so a `constructor` in the answer counts as foreign.
  const alheias = Object.keys(resposta).filter((chave) => !Object.hasOwn(permitido, chave));
  if (alheias.length)
    return recusar(`chave(s) fora do esquema: ${alheias.join(', ')} — só receita, ajustes, motivo`);
  const receita = permitido.receita.find((id) => id === resposta.receita);
  if (!receita)
    return recusar(
      `receita "${comoVeio(resposta.receita)}" não existe — as receitas são ${permitido.receita.join(', ')}`,
    );
  const ajustes = resposta.ajustes ?? {};
  if (!ehRegistro(ajustes)) return recusar('ajustes precisa ser um objeto');
  // A null adjustment counts as omitted: `{"perfil": null, "palavras": 3}` leaves just `palavras`.
  const dados = Object.entries(ajustes).filter(([, valor]) => valor !== undefined && valor !== null);
  const queixa = dados.map(([chave, valor]) => queixaDoAjuste(chave, valor)).find(Boolean);
  if (queixa) return recusar(queixa);
  // Too long a text is cut to 300 characters, not refused: it explains the choice and decides
  // nothing.
  const motivo = comoVeio(resposta.motivo ?? '').slice(0, MAIOR_MOTIVO);
  return { ok: true, escolha: { receita, ajustes: Object.fromEntries(dados), motivo } };
}

function queixaDoAjuste(chave: string, valor: unknown): string | null {
  // A Map, since indexing a plain object with `constructor` would find an inherited member instead
  // of nothing.
  const listas = new Map<string, readonly unknown[]>(Object.entries(esquema().ajustes));
  const lista = listas.get(chave);
  if (!lista) return `ajuste "${chave}" fora do esquema — os ajustes são ${[...listas.keys()].join(', ')}`;
  // This list holds the two ends of a range, not the options, so `includes` would refuse the
  // numbers between them.
  if (chave === 'palavras')
    return ehNumeroDePalavras(valor)
      ? null
      : `palavras=${JSON.stringify(valor)} fora da faixa ${lista.join('–')}`;
  if (lista.includes(valor)) return null;
  // Nine options are cited as the first eight and an ellipsis.
  const citadas = lista.slice(0, OPCOES_CITADAS).join(', ') + (lista.length > OPCOES_CITADAS ? '…' : '');
  return `${chave}="${comoVeio(valor)}" fora da lista (${citadas})`;
}
