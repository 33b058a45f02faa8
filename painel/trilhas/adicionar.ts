// The one way by which a file reaches the timeline, be it clicked, dropped or imported.

import { durarComoAntesSob, tocaComOutro, tomarLugar } from '../../comum/cortes.ts';
import { formatoDaPrimeiraImagem, mudarFormato } from '../../comum/formatos.ts';
import { arredondar, numero } from '../../comum/numeros.ts';
import { detectarPerfil } from '../../comum/perfil-de-camera.ts';
import { type Cartela, type Clipe, porInicio, type Trilha, tempoParado } from '../../comum/projeto.ts';
import { aviso, estadoPassageiro } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { semArrasto } from '../app/gesto.ts';
import { foraDoHistorico, mudar } from '../app/historico.ts';
import { infoDe, medirDeNovo, medirMidia } from '../app/midias.ts';
import { clipePorId, darIds, nomeDaTrilha, trilhaPorId } from '../app/projeto.ts';
import { VISTAS } from '../app/vistas.ts';
import { chave, T, Tf } from '../i18n.ts';
import { nomeDoArquivo } from '../kit/formatar.ts';
import { ajustarSeSoHa, cursor } from '../timeline.ts';
import {
  ehEfeito,
  ehNota,
  ehSoAudio,
  type Info,
  type Lugar,
  lugarLivre,
  lugarNoFim,
  lugarPara,
  novoClipe,
  soHaSons,
} from './chegada.ts';
import { noticiaDoEscondido } from './escondido.ts';
import { adicionarTrilhaSilenciosa } from './novas.ts';
import { lerOndasDosSons } from './vozes-e-cancoes.ts';

/** Of a sound that the program has made, the card that it reads out, and what to say of it. An earlier version of it gives way to it. */
type Feito = Pick<Clipe, '_feito' | '_narra'> & { cartela?: Cartela; resumo?: string };

/** Milliseconds for which a card waits for those that were clicked before it: a disk may never answer. */
const PACIENCIA = 5000;

/** By the film for which cards were clicked: settles when they are there, or have had their time. */
const chegadas = new Map<number, Promise<unknown>>();

/**
 * One undo step. Without a track the file takes the first that suits it; without a time, that track's end, or the needle.
 * A sound can ask for a track that is free at its time.
 */
export function adicionarNaTimeline(
  caminho: string,
  trilhaAlvo?: Trilha | 'livre' | null,
  emTempo?: number | null,
  { cartela, resumo, ...feito }: Feito = {},
): Clipe {
  const info = infoDe(caminho);
  const tipo = ehSoAudio(caminho, info) ? 'audio' : 'video';
  // An undo during an upload leaves the caller with the track of an earlier copy of the project.
  const alvo = trilhaAlvo && trilhaAlvo !== 'livre' ? trilhaPorId(trilhaAlvo.id) : undefined;
  const formato = tipo === 'video' ? formatoDaPrimeiraImagem(APP.projeto, info) : null;
  const clipe = { ...novoClipe(caminho, info, emTempo ?? 0), ...feito };
  let destino = '';
  let escondido = '';

  mudar(chave('adicionar'), () => {
    if (formato) mudarFormato(APP.projeto, formato);
    const lida = cartela && cartelaAberta(cartela);
    const { trilha, semLegendas } = tomarLugar(APP.projeto, clipe, {
      cartela: lida,
      semMomento: !emTempo,
    }) ?? {
      trilha: por(),
      semLegendas: false,
    };
    if (lida) {
      darIds(APP.projeto);
      lida._narrada = clipe._id;
    }
    destino = nomeDaTrilha(trilha);
    escondido = noticiaDoEscondido([{ clipe, trilha }]);
    if (tipo === 'audio' && tocaComOutro(trilha, clipe))
      escondido = T('toca junto com outro som desta trilha — ⌘Z desfaz');
    if (semLegendas) escondido = T('as legendas de antes saíram — gere a legenda automática desta narração');
  });

  function por(): Trilha {
    const { trilhas } = APP.projeto;
    const lugarDoTipo = lugarPara(trilhas, tipo, alvo);
    let lugar: Lugar & { inicio: number };
    if (typeof emTempo !== 'number') lugar = lugarNoFim(trilhas, lugarDoTipo, clipe, cursor());
    else if (tipo === 'audio' && !('trilha' in lugarDoTipo && lugarDoTipo.trilha === alvo))
      lugar = lugarLivre(trilhas, clipe, emTempo, { solto: trilhaAlvo !== 'livre', ...lugarDoTipo });
    else lugar = { ...lugarDoTipo, inicio: emTempo };
    const trilha = 'trilha' in lugar ? lugar.trilha : adicionarTrilhaSilenciosa(tipo, lugar.posicao);
    clipe.inicio = arredondar(lugar.inicio, 3);
    // Of two pictures that begin together, the first is seen: it is to be this one, and a click finds the other one.
    if (tipo === 'video') trilha.clipes.unshift(clipe);
    else trilha.clipes.push(clipe);
    trilha.clipes.sort(porInicio);
    durarComoAntesSob(clipe, trilha.clipes);
    return trilha;
  }

  ajustarSeSoHa(1);
  const chegada = resumo ?? `${info.nome ?? nomeDoArquivo(caminho)} → ${destino}`;
  const desvio =
    alvo && !alvo.clipes.includes(clipe) && `${tipo === 'audio' ? T('áudio') : T('vídeo')} → ${destino}`;
  // There is room for one toast, and each of these is something that the person didn't ask for.
  const noticias = formato
    ? [desvio, noticiaDoPerfil(info), noticiaDoFormato(info, formato)]
    : [noticiaDoPerfil(info), chegada, escondido];
  aviso(noticias.filter(Boolean).join(' · '));
  void acertarDuracao(clipe);
  if (tipo === 'audio' && !ehNota(clipe) && !ehEfeito(clipe)) VISTAS.aoTrazerCancao(caminho);
  return clipe;
}

/** An undo while the sentence was made has put a copy in its place. */
function cartelaAberta({ texto, inicio }: Cartela): Cartela | undefined {
  const todas = APP.projeto.trilhas.flatMap(({ textos }) => textos);
  return todas.find((uma) => uma.texto === texto && uma.inicio === inicio);
}

/** Another program may have replaced the file since it was measured, if it was. */
async function acertarDuracao(novo: Clipe): Promise<void> {
  if (tempoParado(novo)) return;
  const { _id, caminho, _duracaoArquivo: antes = null } = novo;
  const { duracao, canais } = await medirDeNovo(caminho);
  const clipe = clipePorId(_id)?.clipe;
  // Some lengths come rounded to the millisecond.
  if (!clipe || !duracao || arredondar(duracao, 3) === arredondar(numero(antes), 3)) return;
  foraDoHistorico(() => {
    Object.assign(clipe, { _duracaoArquivo: duracao, ...(clipe.saida === antes && { saida: duracao }) });
    if (canais !== undefined) clipe._canais ??= canais;
  });
}

/**
 * The same for a card of the library, whose file may have to be measured first. Cards come in the order of the clicks. One that is
 * dropped at a moment waits for none: the person has chosen that moment in the film as it is.
 */
export function usarMidia(caminho: string, trilhaAlvo?: Trilha, emTempo?: number): Promise<void> {
  const { abertura } = APP;
  const antes = chegadas.get(abertura);
  const chegada = prepararMidia(caminho, emTempo === undefined ? antes : undefined).then(() => {
    if (APP.abertura === abertura) adicionarNaTimeline(caminho, trilhaAlvo, emTempo);
  });
  const prazo = new Promise((seguir) => setTimeout(seguir, PACIENCIA));
  chegadas.set(abertura, Promise.all([antes, Promise.race([chegada.catch(() => {}), prazo])]));
  return chegada;
}

/** Ends when the cards before it are there, and all is known that decides where this one goes. */
async function prepararMidia(caminho: string, antes?: Promise<unknown>): Promise<void> {
  const medida = medirMidia(caminho);
  await antes;
  if (ehSoAudio(caminho, await medida) && soHaSons(APP.projeto.trilhas)) {
    const calar = estadoPassageiro(Tf('importando {n} arquivo(s)…', { n: 1 }));
    await lerOndasDosSons(caminho);
    calar();
  }
  await semArrasto();
}

function noticiaDoPerfil(info: Info): string {
  const log = detectarPerfil(info)?.toUpperCase();
  return log ? Tf('{log} detectado — convertido para Rec.709 (aba Cor → Perfil)', { log }) : '';
}

function noticiaDoFormato({ largura, altura }: Info, formato: string): string {
  return Tf('{medida} detectado — projeto ajustado para {formato}', {
    medida: `${largura}×${altura}`,
    formato,
  });
}
