// The project as every editing tool answers it: whole enough to choose the next step by, and short enough for
// a model's context. A field that is undefined here is absent from the answer.

import { basename } from 'node:path';
import { quemManda } from '../../comum/ducking.ts';
import { pontosDeVolume } from '../../comum/envelope.ts';
import { arredondar } from '../../comum/numeros.ts';
import { clipeSoa, trilhaSoa } from '../../comum/ouvidos.ts';
import { lerPerfil, perfilEscolhido } from '../../comum/perfil-de-camera.ts';
import { type Cartela, type Clipe, duracaoDoFilme, type Projeto, type Trilha } from '../../comum/projeto.ts';
import { ativa } from '../../comum/velocidade.ts';
import { olharDasChaves } from './chaves.ts';
import { coresDe } from './cores.ts';
import { dur } from './medidas.ts';

/**
 * Inferred from what `resumo` returns, so a field added or dropped there changes this type too,
 * and with it the answers built on it, such as the one that nests it beside an `aviso` when a
 * sound is placed.
 */
export type Resumo = ReturnType<typeof resumo>;

/**
 * Tracks are numbered before the empty ones are filtered out, so `indice` stays the position in
 * `projeto.trilhas` and may skip: with an empty audio track at 1, the answer lists 0 and 2. A
 * video track stays even when empty.
 */
export function resumo(projeto: Projeto, arquivo: string) {
  const { formato, resolucao, codec, fps } = projeto;
  return {
    projeto: arquivo,
    formato,
    resolucao,
    codec,
    fps,
    duracao: arredondar(duracaoDoFilme(projeto), 2),
    trilhas: projeto.trilhas
      .map((trilha, indice) => daTrilha(trilha, indice, projeto))
      .filter(({ tipo, clipes, textos }) => tipo === 'video' || clipes.length + textos.length > 0),
  };
}

/** What is switched on in a clip. */
export function aplicados(projeto: Projeto, clipe: Clipe): string[] {
  // A missing id counts as off, just like the neutral one. Each entry below is a text or something
  // falsy, which the filter at the end drops: a `girar` of 0 leaves no trace. A speed ramp hides
  // the constant speed.
  const ligado = (id: string, neutro: string): boolean => Boolean(id) && id !== neutro;
  return [
    ativa(clipe.envelopeVelocidade)
      ? 'rampa de velocidade'
      : clipe.velocidade !== 1 && `${clipe.velocidade}×`,
    clipe.suave && 'suave',
    clipe.reverso && 'reverso',
    clipe.congelar > 0 && `congela ${clipe.congelar}s`,
    clipe.mudo && 'mudo',
    clipe.volume !== 1 && `volume ${clipe.volume}`,
    clipe.girar && `girado ${clipe.girar}°`,
    (clipe.esticarX !== 1 || clipe.esticarY !== 1) && `esticado ${clipe.esticarX}×${clipe.esticarY}`,
    (clipe.fadeEntrada > 0 || clipe.fadeSaida > 0) &&
      `fade ${clipe.fadeEntrada || 0}s/${clipe.fadeSaida || 0}s`,
    clipe.limparIA > 0 && `limpar IA ${clipe.limparIA}`,
    clipe.espelhar && 'espelhado',
    ligado(clipe.movimento, 'nenhum') && `movimento ${clipe.movimento}`,
    olharDasChaves(projeto, clipe),
    clipe.rosto && 'segue o rosto',
    clipe.recorte && 'fundo recortado',
    clipe.chroma && `fundo ${clipe.chroma.cor} tirado`,
    ligado(clipe.transicao, 'corte') && `transição ${clipe.transicao}`,
    ligado(clipe.filtro, 'nenhum') && `filtro ${clipe.filtro}`,
    perfilEscolhido(clipe.log) && `LOG ${lerPerfil(clipe.log)}`,
    clipe.cor?.lut && `LUT ${clipe.cor.lut}`,
    ...coresDe(clipe),
    Object.keys(clipe.audio ?? {}).length > 0 && 'áudio tratado',
  ].filter((texto): texto is string => Boolean(texto));
}

/**
 * Flags that are off become undefined, but volume is compared with 1, so that a track turned down
 * to 0 still tells it. `clipes` and `textos` stay arrays even when empty, because `resumo` filters
 * by their lengths.
 */
function daTrilha(trilha: Trilha, indice: number, projeto: Projeto) {
  const { id, tipo, nome, mudo, oculta, trancada, volume, clipes, textos } = trilha;
  return {
    indice,
    id,
    tipo,
    nome,
    mudo: mudo || undefined,
    oculta: oculta || undefined,
    trancada: trancada || undefined,
    volume: volume === 1 ? undefined : volume,
    ...(tipo !== 'texto' && clipes.length > 0 && doSom(trilha, projeto)),
    clipes: clipes.map((clipe, i) => doClipe(projeto, clipe, i)),
    textos: textos.map(daCartela),
  };
}

/** What lowers or silences a track, and can't be seen in its clips. */
function doSom(trilha: Trilha, projeto: Projeto) {
  // Another track's solo is told only where this one is neither muted, hidden nor in solo itself.
  // A track gives way when it is heard, has at least one clip that doesn't command the ducking,
  // and a sounding clip on some heard track does. The envelope is left out if all its points are
  // 1; otherwise points 0/1 and 4/0.3 read "0s 1, 4s 0.3".
  const { audio, trilhas } = projeto;
  const linha = pontosDeVolume(trilha.envelope);
  const solo = !trilha.mudo && !trilha.oculta && !trilha.solo && trilhas.find((outra) => outra.solo);
  const manda = quemManda(projeto);
  const ouvidas = trilhas.filter((uma) => trilhaSoa(uma, trilhas));
  const haVoz = ouvidas.some((uma) => uma.clipes.some((clipe) => clipeSoa(clipe) && manda(clipe, uma)));
  const cede = haVoz && ouvidas.includes(trilha) && !trilha.clipes.every((clipe) => manda(clipe, trilha));
  return {
    volumeNoTempo: linha.some(({ v }) => v !== 1)
      ? linha.map(({ t, v }) => `${t}s ${v}`).join(', ')
      : undefined,
    calada: solo ? `a trilha "${solo.nome}" está em solo` : undefined,
    baixaSob: cede ? trilhas.find(({ id }) => id === audio.duckingTrilha)?.nome : undefined,
  };
}

/**
 * `inicio` counts in seconds of the film, `corte` in seconds of the file. A null `saida` means the
 * file's end: an `entrada` of 1.5 then gives "1.50–fim".
 */
function doClipe(projeto: Projeto, clipe: Clipe, indice: number) {
  const aplicado = aplicados(projeto, clipe);
  return {
    indice,
    arquivo: basename(clipe.caminho),
    inicio: arredondar(clipe.inicio, 2),
    duracao: arredondar(dur(clipe), 2),
    corte: `${clipe.entrada.toFixed(2)}–${clipe.saida === null ? 'fim' : Number(clipe.saida).toFixed(2)}`,
    aplicado: aplicado.length ? aplicado : undefined,
  };
}

/**
 * The text is cut at 60 characters without a mark, so one of that length may be incomplete. Of the
 * timed words only their presence is told; an empty list counts as none.
 */
function daCartela({ texto, inicio, fim, animacao, sfx, palavras }: Cartela, indice: number) {
  return {
    indice,
    texto: texto.slice(0, 60),
    de: arredondar(inicio, 2),
    ate: arredondar(fim, 2),
    animacao,
    sfx: sfx === 'nenhum' ? undefined : sfx,
    porPalavra: palavras?.length ? true : undefined,
  };
}
