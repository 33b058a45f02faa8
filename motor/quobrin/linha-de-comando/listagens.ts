// What the command line prints about the program itself: the ids that its flags and projects take.

import { ENQUADRA, FORMATOS, REDES } from '../../../comum/formatos.ts';
import { FILTROS_COR, MOVIMENTOS, TRANSICOES } from '../../lib/clipe/filtros.ts';
import { listar } from '../../lib/clipe/luts.ts';
import { ALIAS, encoderDe, SAIDA } from '../../lib/programas/codecs.ts';
import { binario, disponivel, MODELOS } from '../../lib/programas/neural.ts';

/**
 * The model table needs no drawing function beyond the identity, since each value is already its
 * text. `binario()` is called only once `disponivel()` has said yes, so a machine without the
 * program gets "ausente" in place of a path.
 */
export function modelos(): string[] {
  return [
    ...titulo('Modelos neurais:'),
    ...tabela(7, MODELOS, (nome) => nome),
    '',
    `  binário: ${disponivel() ? `✅ ${binario()}` : '❌ ausente'}`,
    '  medido no M5: 0,47s por quadro em 720p → 4K',
    '',
  ];
}

/**
 * One width of 12 for the three tables keeps their texts in the same column from one heading to
 * the next.
 */
export function filtros(): string[] {
  return [
    ...titulo('Filtros de cor:'),
    ...tabela(12, FILTROS_COR, ({ nome }) => nome),
    ...titulo('Transições:'),
    ...tabela(12, TRANSICOES, ({ nome }) => nome),
    ...titulo('Movimento de câmera:'),
    ...tabela(12, MOVIMENTOS, (nome) => nome),
    '',
  ];
}

export async function formatos(): Promise<string[]> {
  // `tabela` takes a record, so the list is keyed by id first; of two networks with the same id,
  // the later would replace the earlier.
  const redes = Object.fromEntries(REDES.map((rede) => [rede.id, rede]));
  // The encoders are looked up side by side, yet `Promise.all` gives the rows back in the order of
  // `SAIDA`. A look-up that rejects fails the whole listing, while one that gives null only
  // changes its row.
  const perfis = await Promise.all(
    Object.entries(SAIDA).map(async ([id, { nome, nota }]) => {
      const enc = (await encoderDe(id)) ?? 'indisponível aqui';
      return [id, `${enc.padEnd(20)} ${nome} — ${nota}`] as const;
    }),
  );
  // The sizes are indented by 9 to stand under the name: two spaces, an id padded to 6 and one
  // more space, as `linha(6, …)` draws them.
  return [
    ...titulo('Formatos das redes:'),
    ...Object.entries(FORMATOS).flatMap(([id, { nome, res }]) => [
      linha(6, id, nome),
      `${' '.repeat(9)}${Object.entries(res)
        .map(([resolucao, [L, A]]) => `${resolucao} ${L}×${A}`)
        .join(' · ')}`,
    ]),
    ...titulo('Redes sociais (--rede=<id> no criar_projeto do MCP):'),
    ...tabela(20, redes, ({ rede, uso, formato, destino }) => `${rede} · ${uso}  →  ${formato} · ${destino}`),
    ...titulo('Enquadramento:'),
    ...tabela(9, ENQUADRA, (descricao) => descricao),
    ...titulo('Codecs (use o id em --codec=):'),
    ...perfis.map(([id, texto]) => linha(13, id, texto)),
    '',
    `  apelidos: ${Object.entries(ALIAS)
      .map(([apelido, id]) => `${apelido} → ${id}`)
      .join(' · ')}`,
    '  H.264 vai até 4096 px por lado; acima disso o Quobrin entrega H.265 e avisa.',
    '',
  ];
}

export async function luts(): Promise<string[]> {
  return [
    ...titulo('LUTs disponíveis (use o id ou o caminho completo em --lut=):'),
    ...(await listar()).map(({ id, hald, categoria }) =>
      linha(36, id, `${hald ? 'Hald CLUT (PNG)' : ''}${categoria ? ` · ${categoria}` : ''}`),
    ),
    '',
  ];
}

function titulo(texto: string): string[] {
  return ['', texto, ''];
}

/**
 * Rows come in the order of the record's own keys.
 */
function tabela<T>(
  largura: number,
  dados: Readonly<Record<string, T>>,
  texto: (item: T) => string,
): string[] {
  return Object.entries(dados).map(([id, item]) => linha(largura, id, texto(item)));
}

/**
 * `padEnd` fills but never cuts: with a width of 6, "9:16" gets two spaces more, while an id
 * longer than the width pushes its text to the right.
 */
function linha(largura: number, id: string, texto: string): string {
  return `  ${id.padEnd(largura)} ${texto}`;
}
