// The screens, cameras and microphones that can be recorded now, and what to do about those that are missing.

import { chave } from '../../../../comum/a-traduzir.ts';
import type { FonteDeGravacao, FontesDeVideo } from '../../../../comum/api.ts';
import { MAQUINA, type Maquina } from '../../sistema/plataforma.ts';
import { type Dispositivo, type Listar, listarDispositivos } from '../listagens.ts';
import { pastaDosTakes } from '../take-de-video.ts';

/**
 * Within this module it is the notice for an empty list of screens anywhere but on macOS. Windows
 * doesn't get it from `fontes`, which adds the whole desktop there.
 */
export const SO_MAC_E_WINDOWS = chave('a gravação de tela e câmera existe no macOS e no Windows');
const SEM_TELA = chave(
  'nenhuma tela disponível para gravar — acorde a tela (ligue o monitor) e confira a permissão de Gravação de Tela em Ajustes do Sistema › Privacidade e Segurança',
);
const SEM_CAMERA = chave(
  'nenhuma câmera encontrada — se o celular deve aparecer aqui, ele precisa estar conectado e visível ao sistema como câmera (iPhone: Câmera de Continuidade; Android: um app como DroidCam, Iriun ou Camo)',
);

/**
 * Tested against the name alone, anywhere in it and in either case: "DroidCam Source 3" sets
 * `celular`, a phone under another name doesn't.
 */
const CELULAR = /iphone|ipad|android|continuity|continuidade|camo|droidcam|iriun|epoccam|obs virtual/i;
/** macOS lists its screens among the cameras. */
const TELA_DO_MAC = /^capture screen/i;

const AREA_DE_TRABALHO: FonteDeGravacao = { id: 'tela:desktop', nome: chave('Área de trabalho inteira') };
const CAMERA_SIMULADA: FonteDeGravacao = {
  id: 'simulada:teste',
  nome: 'Fonte de teste (simulada)',
  celular: false,
  simulada: true,
};
const TOM_SIMULADO: FonteDeGravacao = { id: 'simulado:tom', nome: 'Tom de teste (simulado)' };

/** Never fails: what can't be listed is absent. */
export async function fontes(maquina: Maquina = MAQUINA, listar?: Listar): Promise<FontesDeVideo> {
  const { video, audio } = await listarDispositivos(maquina, listar);
  const [mac, windows] = [maquina.sistema === 'darwin', maquina.sistema === 'win32'];
  const ehTela = ({ nome }: FonteDeGravacao): boolean => mac && TELA_DO_MAC.test(nome);
  // Numbered before the filter, so that the id and `indice` keep ffmpeg's own number: a "Capture
  // screen 0" listed at 1 becomes `tela:1`, named "Tela 0".
  const telas = comoFontes('tela', video)
    .filter(ehTela)
    .map((tela) => ({ ...tela, nome: tela.nome.replace(TELA_DO_MAC, 'Tela') }));
  const cameras: FonteDeGravacao[] = comoFontes('camera', video)
    .filter((fonte) => !ehTela(fonte))
    .map((camera) => ({ ...camera, celular: CELULAR.test(camera.nome) }));
  const microfones = comoFontes('mic', audio);
  if (windows) telas.push(AREA_DE_TRABALHO);
  // The simulated sources go in before the notices are made, so a simulated camera also keeps
  // SEM_CAMERA away.
  if (maquina.env.QUOBRIN_VIDEO_SIMULADO === '1') {
    cameras.unshift(CAMERA_SIMULADA);
    microfones.unshift(TOM_SIMULADO);
  }
  const avisos: string[] = [];
  if (telas.length === 0) avisos.push(mac ? SEM_TELA : SO_MAC_E_WINDOWS);
  if (cameras.length === 0) avisos.push(SEM_CAMERA);
  return { telas, cameras, microfones, avisos, pasta: pastaDosTakes() };
}

function comoFontes(prefixo: string, dispositivos: readonly Dispositivo[]): FonteDeGravacao[] {
  return dispositivos.map(({ indice, nome, alternativo }) => {
    // Only twins carry `alternativo`: two cards named "Linha (Placa USB)" at 0 and 1 both get
    // theirs, while a lone "USB Camera" goes without and is asked for by name. The index has to
    // differ, or each device would count as its own twin.
    const temIgual = dispositivos.some((outro) => outro.nome === nome && outro.indice !== indice);
    return { id: `${prefixo}:${indice}`, nome, indice, ...(temIgual && alternativo && { alternativo }) };
  });
}
