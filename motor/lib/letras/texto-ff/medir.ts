// Measures texts with the engine that will draw them, kerning included. Answers are remembered for as
// long as the process lives.

import { basename } from 'node:path';
import { emConjunto } from '../../sistema/conjunto.ts';
import { lerFonte } from '../fontes/leitor.ts';
import { filtroDeMedida, type Grandeza } from './cadeias.ts';
import { arquivoFonte, arquivoTexto } from './escrita.ts';
import { rodarFFmpeg } from './rodar.ts';

export async function larguraDe(fonte: string, tamanho: number, texto: string): Promise<number> {
  return (await medirTexto({ fonte, tamanho, texto, grandeza: 'text_h' }))?.largura ?? 0;
}

/** From the top of the highest letters to the foot of the lowest. */
export async function alturaDaLinha(fonte: string, tamanho: number): Promise<number> {
  const medida = await medirTexto({ fonte, tamanho, texto: 'Hg', grandeza: 'text_h' });
  return medida?.altura ?? Math.round(1.2 * tamanho);
}

export async function medirMaiuscula(fonte: string, tamanho: number): Promise<number> {
  const medida = await medirTexto({ fonte, tamanho, texto: 'H', grandeza: 'ascent' });
  return medida?.altura ?? Math.round(0.7 * tamanho);
}

type Alvo = { fonte: string; tamanho: number; texto: string; grandeza: Grandeza };
/** Null for a text whose number never appeared in the log. */
type Tamanho = { largura: number; altura: number } | null;

const respostas = new Map<string, Promise<Tamanho>>();

/** Remembered by font file, so that a replaced font is measured anew; failures are forgotten. */
async function medirTexto({ fonte, tamanho, texto, grandeza }: Alvo): Promise<Tamanho> {
  const identidade = (await lerFonte(fonte))?.identidade ?? fonte;
  const chave = `${identidade}|${grandeza}|${tamanho}|${texto}`;
  const conhecida = respostas.get(chave);
  if (conhecida) return conhecida;
  const resposta = perguntar({ fonte, tamanho, texto, grandeza });
  respostas.set(chave, resposta);
  resposta.catch(() => respostas.delete(chave));
  return resposta;
}

const perguntar = async (alvo: Alvo): Promise<Tamanho> =>
  medirJuntos({
    ...alvo,
    fontfile: await arquivoFonte(alvo.fonte),
    textfile: await arquivoTexto(alvo.texto, alvo.fonte),
  });

const medirJuntos = emConjunto<Alvo & { fontfile: string; textfile: string }, Tamanho>({
  tamanho: (alvo) => filtroDeMedida(alvo, 0).length,
  maximo: 150,
  executar: async (alvos) => {
    const { log } = await rodarFFmpeg([
      // Without "repeat" a text as wide as it is high would lose a number: equal lines are left out.
      ...['-hide_banner', '-loglevel', 'repeat+info', '-nostats'],
      ...['-f', 'lavfi', '-i', 'color=c=black:s=16x16:d=1', '-frames:v', '1'],
      ...['-vf', alvos.map(filtroDeMedida).join(','), '-f', 'null', '-'],
    ]);
    // A run that fails is repeated for each text alone, so that no other font can be the one to blame.
    const medidas = lerMedidas(log, alvos.length, alvos[0]!.fonte);
    return alvos.map((_, i) => medidas.get(i) ?? null);
  },
});

/**
 * Each text prints its number, width and height, more than once and in no fixed order; old builds print
 * the bare values, newer ones a tag before them.
 */
export function lerMedidas(
  log: string,
  quantas: number,
  fonte: string,
): Map<number, { largura: number; altura: number }> {
  const numeros = [...log.matchAll(/^(?:.*\[Eval[^\]]*\]\s*)?(-?\d+(?:\.\d+)?)\s*$/gm)].map((achado) =>
    Number(achado[1]),
  );
  if (numeros.length < quantas * 3) {
    const motivo = log.includes('Could not load font') ? `: ele não abre a fonte "${basename(fonte)}"` : '';
    throw new Error(
      `o ffmpeg não devolveu as medidas do texto (${numeros.length} números para ${quantas} medidas)${motivo}`,
    );
  }
  const medidas = new Map<number, { largura: number; altura: number }>();
  for (let i = 0; i + 2 < numeros.length; i += 3) {
    medidas.set(Math.round(numeros[i]!), { largura: numeros[i + 1]!, altura: numeros[i + 2]! });
  }
  return medidas;
}
