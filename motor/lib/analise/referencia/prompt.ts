// The prompt that hands a package to an AI agent. The person fills in its three bracketed placeholders.

import type { Receita } from '../../../../comum/api.ts';

/**
 * The bracketed placeholders stay in the text as they are; nothing here replaces them. The names
 * of the package's files are written out, so renaming those files means changing this paragraph
 * too.
 */
const ABERTURA = [
  'Use o pacote de extração que forneci com este pedido para adaptar a linguagem visual ao meu [VIDEO DESTINO], no [FORMATO], com a identidade [MARCA]. Leia referencia-de-edicao.md, receita-visual.json e mapa-de-cenas.csv na mesma pasta deste prompt. Resolva os caminhos a partir dessa pasta. Se apenas este texto estiver acessível, identifique a falta dos arquivos antes de afirmar que aplicou sua receita.',
  'Preserve minhas restrições, voz, conteúdo, materiais autorizados e decisões já aprovadas. Minha instrução atual e as autorizações existentes prevalecem sobre as sugestões desta receita. Não copie falas, voz, marcas, oferta, provas ou assets de terceiros. Se eu preencher [MARCA] como “sem identidade definida”, proponha uma direção própria; não adote a identidade da referência por ausência de informação.',
];

/**
 * These paragraphs are the same for every film and come after the lists taken from its recipe.
 */
const FECHO = [
  'Analise o vídeo destino real e recalcule a sequência pela sua fala e duração; os timestamps da referência servem como evidência, não como timeline para copiar. Selecione apenas as regras compatíveis com meu formato e materiais. Abra somente as skills disponíveis e relevantes indicadas na receita; o trabalho não depende de instalar outro pacote.',
  'Antes de repetir um padrão novo, valide uma amostra que demonstre sua transição e relação visual mais importantes. Se já autorizei concluir a edição ou o lote com critérios suficientes, use a amostra como teste interno e prossiga. Aguarde nova decisão apenas quando eu tiver pedido aprovação prévia ou surgir uma mudança material não autorizada. Não use serviços pagos nem envie materiais a serviços externos sem autorização que cubra essa ação.',
  'Se usar Remotion, anime por frames, sem CSS animations, transitions ou timers como relógio. Confira as APIs e dependências realmente disponíveis. Uma aparência em perspectiva não comprova 3D genuíno; uma máscara aproximada não substitui alfa real. Identifique qualquer adaptação técnica e teste seu resultado antes de ampliar. Preserve os originais e entregue somente o que foi solicitado.',
];

/**
 * Takes only the rules and the limitations from the recipe; the agent reads the rest in the files
 * themselves.
 */
export function escreverPrompt({ reusable_rules, limitations }: Receita): string {
  // One line for each rule, which begins like "G01 [pontual] — quando:". Fields such as `hold` and
  // `avoid` are left to the recipe.
  const regras = reusable_rules.map(
    ({ id, scope, trigger, action, validation, finding_ids }) =>
      `${id} [${scope}] — quando: ${trigger}. Fazer: ${action}. Verificar: ${validation}. (achados ${finding_ids.join(', ')})`,
  );
  // The heading is the first item of each joined list, so it gets no dash while every item after
  // it does. With no limitations the heading stands alone.
  const paragrafos = [
    ...ABERTURA,
    ['REGRAS A APLICAR', ...regras].join('\n- '),
    ['LIMITES DE ACESSO E DE TÉCNICA', ...limitations].join('\n- '),
    ...FECHO,
  ];
  return `${paragrafos.join('\n\n')}\n`;
}
