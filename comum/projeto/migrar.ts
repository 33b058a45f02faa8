// Version 1 held one sequence of clips, its cards, one music and one voice: the same film as tracks.

import { LIMITES, prender } from '../limites.ts';
import { copiar, type Registro, registro, registros, sobre } from '../registro.ts';
import { duracaoClipe, semDuracao, tempoParado } from './duracao.ts';
import { completarClipe, completarTexto } from './itens.ts';
import { CORES_TRILHA, TRILHA_PADRAO } from './padroes.ts';
import type { Clipe, Trilha } from './tipos.ts';

/** Makes an id that nothing else in the project has, beginning with the given letter. */
export type NovoId = (prefixo: string) => string;

/** Seconds of a media file; null or 0 when nobody knows. */
export type MedirDuracao = (caminho: string) => number | null;

export function trilhasDaVersao1(dados: Registro, novoId: NovoId, duracaoDe?: MedirDuracao): Trilha[] {
  const textos = registros(dados.textos).map(completarTexto);
  const { musica, volumeMusica, envelope, fadeSaida, voz, volumeVoz } = registro(dados.audio);

  const trilha = (prefixo: string, campos: Registro): Trilha => {
    const nova = sobre({ ...copiar(TRILHA_PADRAO), id: novoId(prefixo) }, campos);
    prender(nova, LIMITES.trilha, TRILHA_PADRAO);
    return nova;
  };
  const [azul, roxo, verde, amarelo] = CORES_TRILHA;
  return [
    trilha('v', {
      nome: 'Vídeo 1',
      cor: azul,
      clipes: emSequencia(registros(dados.clipes).map(completarClipe), duracaoDe),
    }),
    textos.length ? trilha('t', { tipo: 'texto', nome: 'Texto', cor: roxo, altura: 34, textos }) : null,
    musica
      ? trilha('a', {
          tipo: 'audio',
          nome: 'Música',
          cor: verde,
          altura: 52,
          volume: volumeMusica ?? 0.7,
          envelope: envelope ?? '',
          clipes: [completarClipe({ caminho: musica, fadeAudioSaida: fadeSaida ?? 1.5 })],
        })
      : null,
    voz
      ? trilha('a', {
          tipo: 'audio',
          nome: 'Voz',
          cor: amarelo,
          altura: 52,
          volume: volumeVoz ?? 1,
          clipes: [completarClipe({ caminho: voz })],
        })
      : null,
  ].filter((pronta) => pronta !== null);
}

/** Gives each clip its place: after the one before it, less the transition that joins the two. */
function emSequencia(clipes: readonly Clipe[], duracaoDe?: MedirDuracao): Clipe[] {
  let agora = 0;
  return clipes.map((clipe, i) => {
    const anterior = clipes[i - 1];
    if (anterior?.transicao && anterior.transicao !== 'corte')
      agora = Math.max(0, agora - anterior.transicaoDuracao);
    const saida = clipe.saida ?? (duracaoDe?.(clipe.caminho) || null);
    // A still lasts as long as it says, whatever its file holds.
    if (saida === null && !tempoParado(clipe)) throw semDuracao(clipe);
    const posto = { ...clipe, inicio: agora, saida };
    agora += duracaoClipe(posto, saida);
    return posto;
  });
}
