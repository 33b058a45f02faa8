// The tools that record the screen or a camera.

import { setTimeout as dormir } from 'node:timers/promises';
import * as video from '../../../motor/lib/gravacao/gravacao-video.ts';
import { chamada } from '../../chamada.ts';
import { ferramenta, lerNumero, lista, num, OBRIGATORIO, propria, txt } from '../../ferramenta.ts';

export const fontesDeGravacao = ferramenta({
  nome: 'fontes_de_gravacao',
  descricao:
    'Lista o que dá para gravar em vídeo agora: telas, câmeras (o celular aparece aqui quando o sistema o ' +
    'oferece como câmera) e microfones, cada um com o id que gravar_video recebe, e avisos com a frase que ' +
    'resolve o que falta (tela dormindo, sem permissão, sem câmera). Só lê.',
  propriedades: {},
  executar: () => video.fontes(),
});

export const gravarVideo = ferramenta({
  nome: 'gravar_video',
  descricao:
    'Grava a tela ou uma câmera (com microfone, se quiser) pelos segundos pedidos e devolve o take pronto: um ' +
    'MP4 de verdade, com duração, resolução e fps medidos no arquivo. Chame fontes_de_gravacao antes, para ' +
    'saber os ids. O take vai para a pasta de gravações; para editá-lo, passe o arquivo a importar. Sem ' +
    'permissão, com a tela dormindo ou a câmera ocupada, a resposta diz o que fazer e nunca traz um take ' +
    'vazio. Uma chamada grava no máximo 3600 s.',
  modo: 'espera',
  propriedades: {
    fonte: txt('id da fonte, de fontes_de_gravacao: "tela:N" ou "camera:N"', OBRIGATORIO),
    segundos: propria('quanto tempo gravar (1 a 3600)', { type: 'number' }, lerSegundos, OBRIGATORIO),
    microfone: txt('id do microfone; sem ele o take sai sem áudio'),
    fps: num(`quadros por segundo: ${lista(video.FPS_VALIDOS)}`, { padrao: 30 }),
    nome: txt('prefixo do nome do arquivo', { padrao: 'gravacao' }),
  },
  async executar({ segundos, ...pedido }) {
    const { signal } = chamada();
    // The recorder gets the source, microphone, frame rate and name, but not the length. This call
    // keeps the time itself, by sleeping and then stopping.
    const { id } = await video.iniciar(pedido);
    // An abort only shortens the wait: the take is closed and kept all the same.
    await dormir(segundos * 1000, undefined, { signal }).catch(() => {});
    // Reached after a full wait and after an abort alike, so the recording that was started does
    // not outlive the call.
    const take = await video.parar(id);
    // Only after the stop. Thrown any earlier, it would leave the camera or the screen recording
    // with nobody to end it.
    signal.throwIfAborted();
    // A take in another state becomes an error, with its own warning as the text when it has one,
    // so an empty take is not handed over as a result.
    if (take.estado !== 'pronto') throw new Error(take.aviso || 'a gravação não produziu vídeo');
    return { ...take, proximoPasso: 'chame importar com este arquivo para colocá-lo num projeto' };
  },
});

/**
 * Both ends are included: 1 and 3600 pass, 0.5 and 3601 do not. A value with no number in it
 * counts as 0 and is refused, and NaN fails both comparisons, so it ends in the same error.
 */
function lerSegundos(valor: unknown): number {
  const segundos = lerNumero(valor) ?? 0;
  if (segundos >= 1 && segundos <= 3600) return segundos;
  throw new Error('segundos deve ficar entre 1 e 3600');
}
