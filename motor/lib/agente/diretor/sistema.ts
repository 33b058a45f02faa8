// What the language model is told before the conversation.

import { readFile } from 'node:fs/promises';
import { comecoDe } from '../../../../comum/texto.ts';
import { recursos } from '../../sistema/plataforma.ts';

/**
 * A longer text loses its end, so what matters most in the file belongs at its start.
 */
const LETRAS_DA_MEMORIA = 24_000;

const PAPEL = `Você é o Diretor do Quobrin, um editor de vídeo que roda inteiro na máquina do usuário. Você edita como um videomaker profissional e opera o editor pelas ferramentas: importar, cortar, legendar, corrigir a cor, criar rampas de velocidade, enquadrar o rosto, exportar. O editor já está aberto diante do usuário e mostra cada mudança.`;

/**
 * The first rule says "esse caminho", which is the path in the paragraph that `SISTEMA` puts right
 * before these.
 */
const REGRAS = [
  'Toda ferramenta que pede "projeto" recebe exatamente esse caminho.',
  'Aja: chame as ferramentas em vez de descrever o que faria.',
  'Quando terminar, ou quando precisar de uma decisão do usuário, responda na língua da última mensagem dele, em poucas palavras e sem Markdown, dizendo o que foi feito: a resposta é lida em voz alta.',
  'Nunca invente o caminho de um arquivo de mídia: pergunte onde está o material.',
  'Antes de montar, leia a fala (com cortes_virais ou legendar) e divida-a em unidades de sentido: a fala conduz a montagem.',
  'Nunca invente número, nome, preço ou chamada para ação que a pessoa não disse, e preserve as negações e as condições.',
  'Prefira o corte seco, e use transição só onde ela acrescenta sentido; algo novo na tela a cada 1,5 a 2,5 s; uma coisa grande de cada vez.',
  'Gancho nos primeiros 3 segundos; a chamada final é a mesma da fala; as legendas têm região própria, longe do rosto.',
];

/**
 * Shared by all conversations and read once per run of the engine: an edit of the file shows only
 * after a restart.
 */
let memoria: Promise<string> | undefined;

/** `skills` is the text of the person's own criteria, empty when there are none. */
export async function SISTEMA(projeto: string, skills: string): Promise<string> {
  // The promise is stored before it settles, so turns that start together wait for one read. A
  // failed read is kept too, as an empty text.
  memoria ??= lerMemoria();
  const partes = [
    PAPEL,
    `O projeto do usuário é o arquivo: ${projeto}`,
    ['REGRAS:', ...REGRAS.map((regra) => `- ${regra}`)].join('\n'),
    `MEMÓRIA DE EDIÇÃO (siga estes critérios e cite-os quando justificar uma decisão):\n${await memoria}`,
  ];
  // They come last, after the memory over which their heading gives them precedence. An empty text
  // leaves out the heading as well.
  if (skills)
    partes.push(
      `SKILLS DO USUÁRIO (critérios que o usuário importou e ligou; onde conflitam com a memória de edição, eles prevalecem; ao seguir uma skill, cite-a pelo nome na resposta, por exemplo: 'cortei as pausas, como pede a skill "Meu canal"'):\n${skills}`,
    );
  return partes.join('\n\n');
}

/**
 * Never rejects: a file that can't be read gives an empty text, and the turn goes on without it.
 */
async function lerMemoria(): Promise<string> {
  try {
    return comecoDe(await readFile(recursos('diretor', 'memoria-edicao.md'), 'utf8'), LETRAS_DA_MEMORIA);
  } catch {
    console.error(
      'Diretor: recursos/diretor/memoria-edicao.md não encontrado — operando sem a memória de edição',
    );
    return '';
  }
}
