// The tab "Exportar": every setting of the film that the project stores, and the buttons that export it.

import type { Opcao } from '../../comum/api.ts';
import { porQuemManda } from '../../comum/ducking.ts';
import { escolherFormato, FPS_VALIDOS, RESOLUCOES } from '../../comum/formatos.ts';
import { escrito } from '../../comum/registro.ts';
import { pedirSaida, saidaDoFilme } from '../../comum/saida-do-filme.ts';
import { VOLUME_DA_REDE, VOLUME_DE_PODCAST, VOLUME_DO_DESTINO } from '../../comum/volume-da-rede.ts';
import { APP, catalogo } from '../app/estado.ts';
import { acaoDe } from '../app/funcoes.ts';
import { depoisDeEditar } from '../app/passos.ts';
import { nomeDaTrilha } from '../app/projeto.ts';
import { renomear, salvarAoNomear } from '../arquivo/salvar.ts';
import { exportarOuPerguntar } from '../exportar/confirmar.ts';
import { exportar } from '../exportar/exportar.ts';
import { chave, T } from '../i18n.ts';
import { caminhoColado } from '../kit/caminho-colado.ts';
import { afastandoTitulos } from '../legendas/cartelas.ts';
import { bloco } from './bloco.ts';
import { agendarMudanca, emUmPasso, RAJADA_DA_LEGENDA } from './edicao.ts';
import { segurarPainel } from './em-uso.ts';
import {
  barras,
  botao,
  campo,
  dica,
  entradaDeTexto,
  type LinhaDeBarra,
  linhaBotoes,
  type OpcaoDaLista,
  selecao,
  soNoFilme,
  type Valores,
} from './linhas.ts';
import { escolhaDaPasta } from './pasta-de-saida.ts';

/**
 * What `escolha` needs to build one labelled list whose pick becomes one undo step.
 */
type Escolha = {
  rotulo: string;
  opcoes: readonly OpcaoDaLista[];
  /** One that no option carries shows the first, and stays stored. */
  valor: unknown;
  /** The label of the undo step. */
  passo: string;
  /**
   * Gets the option's id, which is text even where the project stores a number or null. Each
   * caller converts it back.
   */
  gravar: (id: string) => void;
};

/**
 * What the button for all formats exports, whichever format the project itself has chosen.
 */
const TODOS_OS_FORMATOS = ['9:16', '1:1', '4:5', '16:9'];

/**
 * The ids are the volumes written as text, because `escolha` turns the stored number into text to
 * find its option. The empty id stands for null, no normalizing.
 */
const VOLUMES: readonly Opcao[] = [
  { id: '', nome: chave('— não normalizar') },
  { id: String(VOLUME_DA_REDE), nome: chave('Volume da rede −14 · YouTube e Instagram') },
  { id: String(VOLUME_DO_DESTINO.tiktok), nome: chave('Volume da rede −13 · TikTok') },
  { id: String(VOLUME_DE_PODCAST), nome: chave('Volume da rede −16 · podcast') },
];

/** By the id of the kind of material. */
const NEURAIS: Readonly<Record<string, string>> = {
  foto: chave('Neural · foto'),
  video: chave('Neural · video'),
  anime: chave('Neural · anime'),
};

/**
 * The ids are stored in the project as they stand. If one were renamed, projects that hold the old
 * id would show the first position while keeping their own.
 */
const POSICOES: readonly Opcao[] = [
  { id: 'inferior-direita', nome: chave('inferior direita') },
  { id: 'inferior-esquerda', nome: chave('inferior esquerda') },
  { id: 'superior-direita', nome: chave('superior direita') },
  { id: 'superior-esquerda', nome: chave('superior esquerda') },
  { id: 'centro', nome: chave('centro') },
];

/**
 * Each `campo` here and in the two tables below is the name of the property that `numerosDe` reads
 * and writes, so it must match the record handed to it.
 */
const TEXTURA: readonly LinhaDeBarra<'nitidez' | 'grao'>[] = [
  { campo: 'nitidez', rotulo: chave('NITIDEZ'), min: 0, max: 2, padrao: 0.7 },
  { campo: 'grao', rotulo: chave('GRÃO'), min: 0, max: 1, padrao: 0 },
];

const PRETOS: readonly LinhaDeBarra<'abreEmPreto' | 'fechaEmPreto'>[] = [
  { campo: 'abreEmPreto', rotulo: chave('ABRE'), min: 0, max: 3, padrao: 0, sufixo: 's' },
  { campo: 'fechaEmPreto', rotulo: chave('FECHA'), min: 0, max: 3, padrao: 0, sufixo: 's' },
];

const MARCA: readonly LinhaDeBarra<'tamanho' | 'opacidade'>[] = [
  { campo: 'tamanho', rotulo: chave('TAMANHO'), min: 0.03, max: 0.5, padrao: 0.12 },
  { campo: 'opacidade', rotulo: chave('OPACID'), min: 0, max: 1, padrao: 0.85 },
];

/**
 * The controls keep hold of the project objects they were built from. Once `APP.projeto` is
 * another object the panel has to be built again, or its controls would write into the old one.
 */
export function inspetorSaida(): HTMLElement[] {
  return [capa(), exportacao(), ampliacao(), acabamento(), marcaDagua(), ducking(), arquivo()];
}

function capa(): HTMLElement {
  // There may be no such action, and then the button is shown disabled.
  const criar = acaoDe('criar_capa');
  return bloco(
    chave('Capa do vídeo'),
    botao(chave('Criar capas…'), () => criar?.(), { classe: 'acento cheio', desabilitado: !criar }),
    dica(
      T(
        'O programa escolhe os melhores quadros do vídeo, descarta os escuros e os fora de foco, e escreve o título por cima.',
      ),
    ),
  );
}

function exportacao(): HTMLElement {
  const { projeto } = APP;
  const { destinos, formatos, encaixes, codecs, codecsAudio } = catalogo();
  // For settings stored as plain fields of the project. `nome` is both the property that is
  // written and the label of the undo step.
  const comoEsta = (rotulo: string, nome: 'resolucao' | 'encaixe', opcoes: readonly Opcao[]) =>
    escolha({
      rotulo,
      opcoes,
      valor: projeto[nome],
      passo: nome,
      gravar: (id) => Object.assign(projeto, { [nome]: id }),
    });
  // The codecs are not handled as plain fields: they are read from `saidaDoFilme` and written
  // through `pedirSaida`, as the volume in `acabamento` is. Both ways must stay paired, so that
  // the list shows what a pick has set.
  const codec = (rotulo: string, nome: 'codec' | 'codecAudio', opcoes: readonly Opcao[]) =>
    escolha({
      rotulo,
      opcoes,
      valor: saidaDoFilme(projeto)[nome],
      passo: nome,
      gravar: (id) => pedirSaida(projeto, { [nome]: id }),
    });
  return bloco(
    chave('Exportar'),
    escolha({
      rotulo: chave('Destino'),
      opcoes: destinos,
      valor: projeto.destino || 'maxima',
      passo: chave('destino'),
      // The default destination is stored as null, and `valor` above turns null back into
      // 'maxima', so the two lines have to agree on that id.
      gravar: (id) => Object.assign(projeto, { destino: id === 'maxima' ? null : id }),
    }),
    escolha({
      rotulo: chave('Formato'),
      opcoes: formatos.map(({ id, nome }) => ({ id, nome: `${id} · ${T(nome)}` })),
      valor: projeto.formato,
      passo: chave('formato'),
      gravar: (formato) => afastandoTitulos(() => escolherFormato(projeto, formato)),
    }),
    comoEsta(
      chave('Resolução'),
      chave('resolucao'),
      RESOLUCOES.map((id) => ({ id, nome: id.toUpperCase() })),
    ),
    comoEsta(chave('Como preencher a tela'), chave('encaixe'), encaixes),
    codec(chave('Codec'), chave('codec'), codecs),
    codec(chave('Áudio'), chave('codecAudio'), codecsAudio),
    escolha({
      rotulo: chave('Quadros‖por segundo'),
      opcoes: FPS_VALIDOS.map((fps) => ({ id: String(fps), nome: `${fps} fps` })),
      valor: projeto.fps,
      passo: chave('fps'),
      // The list gives back text: '30' is stored as the number 30, which `escolha` writes as '30'
      // again to find the option.
      gravar: (id) => Object.assign(projeto, { fps: Number(id) }),
    }),
  );
}

function ampliacao(): HTMLElement {
  const { projeto } = APP;
  // An id of the catalogue without a label here is still offered, under the id itself.
  const neurais = catalogo().neurais.map((id) => ({ id, nome: NEURAIS[id] ?? id }));
  return bloco(
    chave('Ampliação'),
    escolha({
      rotulo: chave('Neural'),
      opcoes: [{ id: '', nome: chave('— clássico (rápido)') }, ...neurais],
      valor: projeto.neural,
      passo: chave('neural'),
      // The empty id of the classic option becomes null, and `escolha` shows null as the empty id
      // again.
      gravar: (id) => Object.assign(projeto, { neural: id || null }),
    }),
    ...barras(TEXTURA, numerosDe(projeto)),
  );
}

function acabamento(): HTMLElement {
  const { projeto } = APP;
  return bloco(
    chave('Acabamento'),
    ...barras(PRETOS, numerosDe(projeto)),
    escolha({
      rotulo: chave('Volume‖da rede'),
      opcoes: VOLUMES,
      valor: saidaDoFilme(projeto).normalizar,
      passo: chave('normalizar'),
      // The empty id is tested before the conversion, since `Number('')` is 0 and would be stored
      // as a volume instead of none.
      gravar: (id) => pedirSaida(projeto, { normalizar: id ? Number(id) : null }),
    }),
  );
}

function marcaDagua(): HTMLElement {
  // The path, the position and the bars all write into this one object.
  const { marca } = APP.projeto;
  const caminho = entradaDeTexto(escrito(marca.arquivo), (texto) =>
    agendarMudanca(() => Object.assign(marca, { arquivo: caminhoColado(texto) })),
  );
  caminho.placeholder = T('caminho do PNG com transparência');
  return bloco(
    chave("Marca d'água"),
    campo(chave('Arquivo'), segurarPainel(caminho, RAJADA_DA_LEGENDA.rotulo)),
    escolha({
      rotulo: chave('Posição'),
      opcoes: POSICOES,
      valor: marca.posicao,
      passo: chave('marca'),
      gravar: (posicao) => Object.assign(marca, { posicao }),
    }),
    ...barras(MARCA, numerosDe(marca)),
  );
}

function ducking(): HTMLElement {
  const { audio, trilhas } = APP.projeto;
  // Text tracks make no sound, so they can't be the one that lowers the others. The names are
  // marked `literal`, being names of tracks and not keys for translation.
  const comSom = trilhas
    .filter(({ tipo }) => tipo !== 'texto')
    .map((trilha) => ({ id: trilha.id, nome: nomeDaTrilha(trilha), literal: true as const }));
  // The switch decides what is shown: with `ducking` off the list stands at "desligado", even if
  // `duckingTrilha` still names a track.
  return bloco(
    chave('Ducking'),
    escolha({
      rotulo: chave('Voz manda'),
      opcoes: [{ id: '', nome: chave('— desligado') }, ...comSom],
      valor: audio.ducking ? audio.duckingTrilha : '',
      passo: chave('ducking'),
      gravar: (id) => porQuemManda(audio, id),
    }),
    dica(T('A trilha escolhida faz as outras abaixarem quando ela soa — como na rádio.')),
    soNoFilme(),
  );
}

function arquivo(): HTMLElement {
  // Renaming goes neither through `emUmPasso` nor through `agendarMudanca`, as the other fields
  // do, so what follows an edit is called here by hand.
  const nome = entradaDeTexto(escrito(APP.projeto.nome), (texto) => {
    renomear(texto);
    depoisDeEditar();
    return true;
  });
  nome.placeholder = T('meu-video');
  salvarAoNomear(nome);
  return bloco(
    chave('Arquivo'),
    campo(chave('Pasta'), escolhaDaPasta()),
    // A name makes no undo step, so no step's label is this field's own.
    campo(chave('Nome'), segurarPainel(nome, '')),
    linhaBotoes(botao(chave('Exportar'), () => void exportarOuPerguntar(), { classe: 'acento grande' })),
    linhaBotoes(botao(chave('Todos os formatos'), () => void exportar(TODOS_OS_FORMATOS))),
  );
}

/**
 * Null and undefined become the empty id, which lists with an "off" entry carry as their first
 * option. Numbers become text. Each pick is its own undo step, unlike the bars and the path, which
 * go through `agendarMudanca`.
 */
function escolha({ rotulo, opcoes, valor, passo, gravar }: Escolha): HTMLElement {
  return campo(
    rotulo,
    selecao(opcoes, String(valor ?? ''), (id) => emUmPasso(null, passo, () => gravar(id))),
  );
}

/**
 * Joins a table of bars to the record that holds their numbers. `NoInfer` keeps the record from
 * deciding the field names: they come from the bars, and a bar whose field is missing from the
 * record, or is no number there, doesn't compile.
 */
function numerosDe<Campo extends string>(registro: Record<NoInfer<Campo>, number>): Valores<Campo> {
  return {
    atuais: registro,
    // Writes only the bar that moved, into the live record: `grao` at 0.3 merges `{ grao: 0.3 }`
    // and leaves `nitidez` alone.
    mudar: (nome, valor) => agendarMudanca(() => Object.assign(registro, { [nome]: valor })),
  };
}
