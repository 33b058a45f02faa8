// The report of a package: its content as Markdown, for people.

import type { AchadoDaReceita, Receita, RegraDaReceita } from '../../../../comum/api.ts';
import { idDe, MODALIDADES } from './contrato.ts';
import { medida, relogio, segundos } from './escrita.ts';
import type { Inventario } from './inventario.ts';
import type { Pacote } from './montar.ts';

/** What another video can take over, by the kind of rule that its measurement gives. */
const TRANSFERIVEIS: [RegraDaReceita['kind'], string][] = [
  ['ritmo_planos', 'o ritmo de planos'],
  ['respiro', 'o respiro entre frases'],
  ['corte_na_fronteira', 'a posição dos cortes em relação à fala'],
  ['loudness', 'o loudness-alvo'],
  ['enquadramento_rosto', 'o enquadramento do rosto'],
];

/**
 * Each entry of the array has to be a complete Markdown block, because the join puts a blank line
 * between entries. Sections that make several blocks, the speech and the rules, are spread into
 * it; the others arrive as one string.
 */
export function escreverRelatorio(pacote: Pacote, inv: Inventario, nome: string): string {
  const { receita } = pacote;
  const blocos = [
    `# Referência de edição — ${receita.reference.id}`,
    '## 1. Fonte e escopo',
    fonte(receita, inv, nome),
    '## 2. Cobertura',
    cobertura(receita),
    '## 3. Mapa interpretado',
    mapa(pacote),
    '## 4. Fala',
    ...fala(pacote),
    '## 5. Achados por dimensão',
    lista(receita.findings.map(achado)),
    '## 6. Regras adaptáveis',
    ...receita.reusable_rules.map(regra),
    '## 7. Aplicação e limites',
    `Podem ser transferidos: ${transferiveis(receita)} — **medidos**. ` +
      'Precisam de material próprio: tudo que for conteúdo, voz, marca, oferta ou asset. ' +
      'Não verificados (precisam de observador visual): tipografia, legendas na tela, elementos inseridos, composição em camadas, alfa/3D e o nome das transições.',
    'Não há aqui fala, oferta, marca ou asset da referência para reutilizar: a transcrição acima é analítica.',
    '### Limites que afetam a reutilização',
    lista(receita.limitations),
  ];
  return `${blocos.join('\n\n')}\n`;
}

/**
 * The hash is cut to its first 16 characters for reading, and its whole part of the line goes when
 * there is none. The channels and the sample rate are read only for a file with sound.
 */
function fonte(
  { reference: { sha256, duration_s }, schema_version }: Receita,
  inv: Inventario,
  nome: string,
): string {
  const ficha = [
    `Duração ${relogio(duration_s)} (${duration_s} s)`,
    `${medida(inv.largura)}×${medida(inv.altura)}`,
    `${medida(inv.fps)} fps${inv.fpsVariavel ? ' (taxa variável)' : ''}`,
    inv.temAudio
      ? `áudio ${medida(inv.canais)} canal(is), ${medida(inv.taxaAudio)} Hz`
      : 'sem faixa de áudio',
  ];
  return lista([
    `Arquivo: \`${nome}\`${sha256 ? ` · sha256 \`${sha256.slice(0, 16)}…\`` : ''}`,
    ficha.join(' · '),
    `Origem dos tempos: início do arquivo acessível (segundos decimais; início inclusivo, fim exclusivo). Esquema ${schema_version}.`,
  ]);
}

function cobertura({ coverage }: Receita): string {
  // Rows follow the order of `MODALIDADES`, not that of the keys in `coverage`.
  const linhas = MODALIDADES.map((modalidade) => {
    const { status, intervals, limitations } = coverage[modalidade];
    // Just the first interval's method is shown, or a dash when there are no intervals. Without
    // limitations the cell stays empty, but the row keeps its four cells.
    return [modalidade, status, intervals[0]?.method ?? '—', limitations.join('; ')];
  });
  return tabela(['Modalidade', 'Status', 'Método', 'Limites'], linhas);
}

/**
 * The duration is worked out from the two ends of the record, so it agrees with the interval in
 * the same row.
 */
function mapa({ registros }: Pacote): string {
  const linhas = registros.map((registro) => [
    registro.record_id,
    trecho(registro.start_s, registro.end_s),
    segundos(registro.end_s - registro.start_s),
    registro.color_light,
    registro.framing_crop_zoom,
    registro.speech_cue,
  ]);
  return tabela(['ID', 'Intervalo', 'Duração', 'Cor da amostra', 'Rosto', 'Fala no intervalo'], linhas);
}

function fala({ receita, frases }: Pacote): string[] {
  // This test comes before the one for phrases: a file without sound has none either, and would
  // otherwise be reported as a transcription that is unavailable.
  if (receita.coverage.transcription.status === 'nao_aplicavel') return ['Sem faixa de áudio.'];
  if (!frases.length) return ['Transcrição indisponível: ver limites.'];
  // Each id comes from the phrase's position in `frases`. Filtering or sorting the list here would
  // give phrases other ids.
  return [
    'Transcrição temporizada (whisper local; não conferida contra escuta humana). Texto transcrito, não roteiro autorizado.',
    lista(frases.map(({ inicio, fim, texto }, i) => `${idDe('frase', i)} ${trecho(inicio, fim)}: ${texto}`)),
  ];
}

/**
 * Only `nao_verificavel` is reworded for the reader; any other status is printed as it is. With
 * evidence the brackets read like `(a1; evidências e1, e2)`, without it just `(a1)`.
 */
function achado({ id, category, status, statement, evidence_ids, limitations }: AchadoDaReceita): string {
  const rotulo = status === 'nao_verificavel' ? 'não verificável' : status;
  const evidencias = evidence_ids.length ? `; evidências ${evidence_ids.join(', ')}` : '';
  return `**${category}** — _${rotulo}_ (${id}${evidencias}): ${statement} _Limites:_ ${limitations.join('; ') || '—'}.`;
}

function regra(dados: RegraDaReceita): string {
  const itens = [
    `**Gatilho:** ${dados.trigger}`,
    `**Ação:** ${dados.action}`,
    `**Permanência:** ${dados.hold}`,
    `**Saída:** ${dados.exit}`,
    `**Preservar:** ${dados.preserve}`,
    `**Evitar:** ${dados.avoid}`,
    `**Materiais necessários:** ${dados.required_materials.join('; ')}`,
    `**Como verificar:** ${dados.validation}`,
    `**Notas de adaptação:** ${dados.adaptation_notes}`,
    `Achados: ${dados.finding_ids.join(', ')}`,
  ];
  // Heading and list are one block with a single line break, so the blank lines in the report fall
  // between rules.
  return `### ${dados.id} (${dados.scope})\n${lista(itens)}`;
}

/**
 * Starts from the table and not from the rules, so the names keep the table's order, two rules of
 * one kind give one name, and a kind outside the table adds nothing. Portuguese formatting joins
 * three names as "a, b e c".
 */
function transferiveis({ reusable_rules: regras }: Receita): string {
  const medidos = TRANSFERIVEIS.filter(([tipo]) => regras.some(({ kind }) => kind === tipo));
  return new Intl.ListFormat('pt-BR').format(medidos.map(([, nome]) => nome));
}

function lista(itens: readonly string[]): string {
  return itens.map((item) => `- ${item}`).join('\n');
}

/**
 * The row under the titles gets one `---|` for each title, `|---|---|` for two, so a row in
 * `linhas` needs as many cells as there are titles.
 */
function tabela(titulos: string[], linhas: string[][]): string {
  // A bar inside a cell would end that cell and shift the rest of the row, so `a|b` is written as
  // `a\|b`.
  const linha = (celulas: string[]) =>
    `| ${celulas.map((celula) => celula.replaceAll('|', '\\|')).join(' | ')} |`;
  return [linha(titulos), `|${'---|'.repeat(titulos.length)}`, ...linhas.map(linha)].join('\n');
}

function trecho(inicio: number, fim: number): string {
  return `${relogio(inicio)}–${relogio(fim)}`;
}
