// The project that a viral cut becomes: vertical, with one caption card for each spoken word.

import type { CorteViral } from '../../comum/api.ts';
import { comModelo, semCobrirASeguinte } from '../../comum/cartelas.ts';
import { arredondar } from '../../comum/numeros.ts';
import { type Cartela, CLIPE_PADRAO, type Projeto, TEXTO_PADRAO } from '../../comum/projeto.ts';
import { projetoEmBranco } from '../app/projeto.ts';
import { chave } from '../i18n.ts';
import { nomeDoArquivo } from '../kit/formatar.ts';

/** What the new projects take over from the desk. */
type Mesa = { projeto: Projeto; estiloLegenda?: string; fonteLegenda?: string };

const LETRAS_DO_NOME = 40;

export function projetosDosCortes(
  cortes: readonly CorteViral[],
  caminho: string,
  destino: string,
  mesa: Mesa,
): Projeto[] {
  const { nome, resolucao, codec, codecAudio, fps, nitidez } = mesa.projeto;
  const base = nomeBase(nome || nomeDoArquivo(caminho).replace(/\.[^.]+$/, ''));
  return cortes.map((corte, i) => {
    const branco = projetoEmBranco();
    const [video, texto] = branco.trilhas;
    return {
      ...branco,
      ...{ nome: `${base}-corte-${i + 1}`, formato: '9:16', encaixe: 'desfoque', neural: null, destino },
      ...{ resolucao, codec, codecAudio, fps, nitidez, abreEmPreto: 0, fechaEmPreto: 0 },
      trilhas: [
        { ...video!, clipes: [{ ...CLIPE_PADRAO, caminho, inicio: 0, entrada: corte.de, saida: corte.ate }] },
        { ...texto!, nome: chave('Legendas'), textos: cartelasDoCorte(corte, mesa) },
      ],
      audio: { ...branco.audio, ducking: false, duckingTrilha: '', normalizar: null },
    };
  });
}

function nomeBase(nome: string): string {
  // A Mac writes the accents of a file's name as marks of their own.
  const limpo = nome.normalize('NFC').replace(/[^\wÀ-ú -]/g, '');
  return limpo.slice(0, LETRAS_DO_NOME) || 'cortes';
}

function cartelasDoCorte(corte: CorteViral, { estiloLegenda = 'viral', fonteLegenda }: Mesa): Cartela[] {
  const ditas = corte.palavras
    .map(({ texto, de, ate }) => ({
      ...TEXTO_PADRAO,
      texto,
      inicio: arredondar(Math.max(0, de - corte.de), 2),
      fim: arredondar(ate - corte.de, 2),
      // The animations that go word by word need timed words, even on a card of one.
      palavras: [{ texto, de: 0, ate: arredondar(Math.max(0.01, ate - de), 3) }],
    }))
    .filter(({ fim }) => fim > 0);
  return semCobrirASeguinte(ditas).map((cartela) => comModelo(cartela, estiloLegenda, fonteLegenda));
}
