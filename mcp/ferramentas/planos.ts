// The tools that make a whole edit: `planejar` writes it down as a plan, and `executar_plano` runs a plan whole or
// not at all. The executor and its loop lie in planos/.

import { escrito } from '../../comum/registro.ts';
import * as planejadorLocal from '../../motor/lib/agente/planejador-local.ts';
import { hashDoPlano, lerPlano, validarEsqueleto } from '../../motor/lib/agente/plano.ts';
import * as receitas from '../../motor/lib/agente/receitas.ts';
import { exigirProjeto } from '../caminhos.ts';
import { chamada } from '../chamada.ts';
import {
  bool,
  caminho,
  ENUMS,
  ferramenta,
  ids,
  num,
  OBRIGATORIO,
  opcao,
  propria,
  txt,
} from '../ferramenta.ts';
import { caminhoSrt } from './legendas.ts';
import { errosDosPassos } from './planos/conferir.ts';
import { executarPlanoComLaco } from './planos/laco.ts';
import { executarPlanoNucleo } from './planos/nucleo.ts';
import { arquivoDoProjeto } from './projeto.ts';

/**
 * The most UTF-16 units of `pedido` that reach the local model. A longer wish is cut, not refused:
 * of 600 units the first 500 are passed on.
 */
const LETRAS_DO_PEDIDO = 500;

/** The plan and the goals have readers of their own, which run in the handler. */
const OBJETO = [{ type: 'object' }, (valor: unknown) => valor] as const;

/**
 * Goes from measuring to a plan, and from there to the checks that a plan has to pass. What it
 * returns is only a description of the edit: nothing is run or saved here, and the caller hands
 * the plan to `executarPlano`. Without a recipe and without the local model it ends early with the
 * list of recipes.
 */
export const planejar = ferramenta({
  nome: 'planejar',
  descricao:
    'Monta o plano de uma edição inteira, sem tocar em nenhum arquivo. Sem argumentos, lista as receitas com os ' +
    'passos-modelo de cada uma. Com receita e arquivo, mede o material (duração, fala, loudness, rosto, pausas) e ' +
    'devolve o plano concreto, já válido, com as decisões e as razões por extenso; o mesmo material dá o mesmo ' +
    'plano. Cada receita entrega uma proporção fixa, seja qual for o material (reel 9:16; aula e podcast 16:9): o ' +
    'plano fixa formato e encaixe por desfoque em criar_projeto e manterFormato:true em importar, e uma rede de ' +
    'outra proporção é recusada, com as que servem. Para material só de áudio use podcast: o plano mira a trilha ' +
    'de áudio, renderiza um vídeo sem imagem da duração do áudio e, se a fala for curta, entrega o .srt. O .srt ' +
    'da aula fica ao lado de saida. O fluxo é planejar → executar_plano; se só o render falhar, corrija saida e ' +
    'reenvie com retomar:true.',
  modo: 'espera',
  propriedades: {
    receita: opcao('a receita (omitir = listar as receitas)', ids(receitas.RECEITAS)),
    arquivo: caminho('o material a editar, vídeo ou áudio', 'o arquivo'),
    projeto: caminho(
      'onde o projeto será gravado (padrão: na pasta quobrin-<receita>, ao lado do material)',
      'o projeto',
    ),
    saida: caminho('o vídeo final (padrão: ao lado do projeto)', 'a saída'),
    srt: caminho('o arquivo .srt, só na receita aula', 'o destino do SRT'),
    rede: opcao('rede de destino (padrão: instagram-reels no reel, youtube nas outras)', ENUMS.rede, {
      semCaixa: true,
    }),
    rapido: bool('não transcreve para saber se há fala: usa só a energia do áudio', { padrao: false }),
    modeloLocal: bool(
      'deixa um modelo de linguagem local (servidor de chat em 127.0.0.1, dado por planejadorLocal na ' +
        'configuração ou por QUOBRIN_PLANEJADOR_LOCAL) escolher a receita, se ela for omitida, e os ajustes: perfil ' +
        'de corte, palavras por cartela, estilo de legenda, modelo de áudio. Sem servidor, lento ou fora do esquema, ' +
        'a receita decide sozinha e a resposta diz por quê. Nunca usa a internet',
    ),
    pedido: txt('o que a pessoa quer, em uma frase, para o modelo local (opcional)'),
  },
  // Refuses an `srt` of another ending by throwing, before the handler starts to measure. What
  // `caminhoSrt` returns is dropped.
  conferir({ srt }) {
    if (srt !== undefined) caminhoSrt(srt, 'srt');
  },
  async executar({ receita, arquivo, projeto, saida, srt, rede, rapido, modeloLocal, pedido }) {
    // A missing recipe means the list only while `modeloLocal` is off. With it on, the call goes
    // on without a recipe, because the model may choose one.
    if (!receita && !modeloLocal)
      return {
        receitas: receitas.listar(),
        comoUsar:
          'planejar com receita e arquivo devolve o plano concreto; entregue-o a executar_plano junto com o caminho do projeto.',
      };
    // `arquivo` is optional among the properties, since the list needs none, so its presence is
    // checked here. The recipe is named when there is one: with `aula` the sentence ends in "da
    // receita aula", without a recipe it ends at "o plano".
    if (!arquivo)
      throw new Error(
        `informe o \`arquivo\` (o material a medir) para gerar o plano${receita ? ` da receita ${receita}` : ''}.`,
      );
    // Measuring takes long, so a network of another shape is refused before it.
    if (receita) receitas.destinoDaReceita(receita, rede);

    // This is the slow part, so the call's signal goes along with it. Both ways of planning below
    // start from the same measurements.
    const medidas = await receitas.medir(arquivo, { rapido, signal: chamada().signal });
    // An omitted `projeto` stays undefined, which leaves the default place to the recipe. A given
    // one gets its full name first, so `novo/aula` becomes `novo/aula.qbrn.json`.
    const opcoes = { projeto: projeto && arquivoDoProjeto(projeto), saida, srt, rede };
    // The recipe decides alone only when it is named and `modeloLocal` is off. A named recipe with
    // `modeloLocal` on still goes through the local planner, which gets it as `receita`. `fonte`
    // tells the caller which way the plan was made, and `modelo` is undefined where no model was
    // asked.
    const { plano, fonte, modelo } =
      receita && !modeloLocal
        ? { plano: receitas.gerar(receita, medidas, opcoes), fonte: 'receita', modelo: undefined }
        : await planejadorLocal.planejar({
            medidas,
            receita,
            opcoes,
            pedido: pedido?.slice(0, LETRAS_DO_PEDIDO),
          });
    // The form of the plan is checked first, then the names and types of the arguments and the
    // order of the steps, with the plan's own project as the target. Both lists are joined, so one
    // message names every error found. The checks of `errosEstaticos`, which ask about this
    // machine, are not part of this.
    const erros = [...validarEsqueleto(plano), ...errosDosPassos(plano, plano.projeto)];
    if (erros.length)
      throw new Error(`a receita gerou um plano inválido (defeito da receita): ${erros.join('; ')}`);
    // The plan is rebuilt from the four fields that `executarPlano` describes, so it can be sent
    // on as it is. The decisions and measurements stand beside it, for the reader.
    return {
      plano: {
        objetivo: plano.objetivo,
        receita: plano.receita,
        projeto: plano.projeto,
        passos: plano.passos,
      },
      medidas,
      decisoes: plano.decisoes,
      hash: hashDoPlano(plano),
      fonte,
      modeloLocal: modelo,
      proximoPasso: 'executar_plano com projeto e este plano',
    };
  },
});

/**
 * Settles which project and plan are meant and hands both to one of two executors: the loop that
 * measures and corrects, or a single run. The goals and limits of the loop are passed on unread,
 * so their ranges are not checked here.
 */
export const executarPlano = ferramenta({
  nome: 'executar_plano',
  plano: true,
  descricao:
    'Executa um plano (veja planejar). Ele é validado INTEIRO antes de tudo (forma, ferramentas, argumentos de ' +
    'cada passo, ordem), e um plano inválido é recusado com a causa. Os passos que mudam o projeto rodam numa ' +
    'cópia e só valem se TODOS passarem; render, SRT e capa vêm por último. Cada passo feito vai para o historico ' +
    'do projeto, e uma saída que falha também, com ok:false e o motivo. O MESMO plano de novo não repete nada ' +
    '(jaAplicado). Se só o render, o SRT ou a capa falhou, corrija saida e reenvie com retomar:true: a edição não ' +
    'se repete e só saem os arquivos que faltam (sem retomar, o plano corrigido é outro plano e esbarra em "já ' +
    'existe um projeto"). verificar:true liga o laço de medir e corrigir: os oráculos medem o arquivo final ' +
    '(loudness pela ITU-R BS.1770, pico real, duração, sincronia, leitura das cartelas, palavras partidas pelo ' +
    'corte de pausas), e uma falha com alavanca no plano (normalizar do render, limite de audio_clipe, palavras de ' +
    'legendar, perfil de cortar_pausas) move a alavanca pelo erro medido e roda o plano de novo, até passadas e ' +
    'dentro de orcamentoSegundos; ficam o projeto e o filme da passada com menos falhas. A resposta traz então verificacao, com cada passada e o veredito (confira ' +
    'verificacao.ok: uma passada que falha não é erro da ferramenta), e o relato vai para o historico (tipo ' +
    '"laco"). Uma meta impossível, como lufs -2, é recusada antes de rodar. Pode levar minutos e não se cancela.',
  propriedades: {
    projeto: caminho(
      'o arquivo .qbrn.json que o plano edita; o próprio plano o cria quando começa por criar_projeto',
      null,
      OBRIGATORIO,
    ),
    plano: propria('{objetivo, receita?, passos:[{ferramenta, args, razao}]}', ...OBJETO, OBRIGATORIO),
    verificar: bool('mede o arquivo final e corrige o plano pelo erro medido, em até 3 passadas'),
    passadas: num('com verificar: teto de passadas, de 1 a 3', { padrao: 3 }),
    orcamentoSegundos: num(
      'com verificar: teto de tempo em segundos; uma passada nova só começa se couber, pelo que a anterior levou',
      { padrao: 600 },
    ),
    metas: propria(
      'com verificar: {lufs?: alvo de -30 a -6 (padrão: o do plano, o do projeto ou -14), tolerancia?: em LU (padrão 0.5), ' +
        'picoTeto?: em dBTP (padrão -1)}',
      ...OBJETO,
    ),
    retomar: bool(
      'continua um plano que já aplicou a edição e só falhou numa saída (render, SRT, capa); recusado se o ' +
        'projeto não veio deste plano ou mudou desde então. Sem efeito com verificar',
    ),
  },
  // Gets the raw arguments, hence `escrito`. It completes the name as `executar` does, so that a
  // project given with or without its ending is the same file in both. If one changes, the other
  // has to follow.
  projetoDe: (args) => arquivoDoProjeto(escrito(args.projeto)),
  async executar({ verificar, retomar, passadas, orcamentoSegundos, metas, ...args }) {
    const projeto = await exigirProjeto(arquivoDoProjeto(args.projeto));
    // `OBJETO` lets the value through as it came, so this is where an unknown object becomes a
    // plan. Both branches below rely on it.
    const plano = lerPlano(args.plano);
    // `retomar` is not passed to the loop, so it has no effect together with `verificar`. In the
    // same way `passadas`, `orcamentoSegundos` and `metas` count for nothing in a single run.
    if (verificar) return executarPlanoComLaco({ projeto, plano, passadas, orcamentoSegundos, metas });
    // The core gives more than the caller needs, and only its `resposta` leaves the tool.
    return (await executarPlanoNucleo(projeto, plano, retomar)).resposta;
  },
});

export const FERRAMENTAS = [planejar, executarPlano];
