// Reads the Director's answers aloud with the system's voices.

import { comecoDe } from '../../comum/texto.ts';
import { guardar, lerGuardado } from '../kit/armazenamento.ts';

const FALAR = 'qb-diretor-falar';
const LETRAS_FALADAS = 400;
/** macOS's narrator for Brazilian Portuguese: its other voices of that language play characters. */
const NARRADORA = /luciana/i;

let falar: boolean | undefined;

export function respondeFalando(): boolean {
  falar ??= lerGuardado(FALAR) !== '0';
  return falar;
}

export function definirRespostaFalada(ligada: boolean): void {
  falar = ligada;
  guardar(FALAR, ligada ? '1' : '0');
  if (!ligada) calarDiretor();
}

export function falarDiretor(texto: string): void {
  if (!respondeFalando() || !texto || !window.speechSynthesis) return;
  calarDiretor();
  const fala = new SpeechSynthesisUtterance(comecoDe(texto, LETRAS_FALADAS));
  const { lang } = document.documentElement;
  fala.lang = !lang || lang.startsWith('pt') ? 'pt-BR' : lang;
  fala.voice = vozPara(fala.lang);
  speechSynthesis.speak(fala);
}

/** The browser reads the system's list at the first call, and has none to give until then. */
export function listarVozes(): SpeechSynthesisVoice[] {
  return window.speechSynthesis?.getVoices() ?? [];
}

export function calarDiretor(): void {
  window.speechSynthesis?.cancel();
}

/** Null for the system's own choice. */
function vozPara(idioma: string): SpeechSynthesisVoice | null {
  const vozes = listarVozes().filter(({ lang }) => lang.slice(0, 2).toLowerCase() === idioma.slice(0, 2));
  return (
    vozes.find(({ name }) => NARRADORA.test(name)) ??
    vozes.find(({ lang }) => lang === idioma) ??
    vozes[0] ??
    null
  );
}
