// People record a take again over the same file. What was heard and corrected before is of a recording that is gone then.

import { semPontuacao } from '../palavras.ts';
import type { Cartela, PalavraCronometrada, Projeto } from '../projeto/tipos.ts';
import { ditasDe } from './ditas.ts';

type Palavras = readonly PalavraCronometrada[];

/** Seconds by which two versions of one recording may place a word apart, or a caption begin beside its first one. */
const DESVIO = 0.5;
/** Of the captions of one recording, more than this part begin with a word that is heard there again. */
const REPETEM = 1 / 3;

/**
 * Notes which version of the file was heard. Call it before anything is made of its words. If its captions are of another recording,
 * they are from now on those of a file that the film no longer plays, by the name of the old version, and so is what was written over
 * their words. Nothing changes where the new file says the same, as after a change of its colours, or the old version isn't known.
 */
export function adotarVersao(
  filme: Pick<Projeto, 'trilhas' | '_escritas' | '_versoes'>,
  arquivo: string,
  { versao, palavras }: { versao: string; palavras: Palavras },
): void {
  const antes = filme._versoes?.[arquivo];
  filme._versoes = { ...filme._versoes, [arquivo]: versao };
  if (!antes || antes === versao) return;
  const dele = ({ _ouvidaEm }: Cartela): boolean => _ouvidaEm === arquivo;
  const porTrilha = filme.trilhas.map(({ textos }) => textos.filter(dele));
  if (!dizemOutraCoisa(porTrilha, palavras)) return;
  const guardadas = filme.trilhas
    .flatMap(({ clipes }) => clipes)
    .flatMap(({ _legendasGuardadas = [] }) => _legendasGuardadas.filter(dele));
  for (const legenda of [...porTrilha.flat(), ...guardadas]) legenda._ouvidaEm = antes;
  const { [arquivo]: escritas, ...outras } = filme._escritas ?? {};
  if (escritas) filme._escritas = { ...outras, [antes]: escritas };
}

/** False where nobody can tell. Beside captions that repeat what is heard, there may be translations. */
function dizemOutraCoisa(porTrilha: readonly (readonly Cartela[])[], palavras: Palavras): boolean {
  const comecos = porTrilha.map((legendas) => legendas.flatMap(comecoDe)).filter(({ length }) => length > 0);
  const seOuve = ({ aos, texto }: { aos: number; texto: string }): boolean =>
    palavras.some((dita) => Math.abs(dita.de - aos) < DESVIO && semPontuacao(dita.texto).trim() === texto);
  return (
    palavras.length > 0 &&
    comecos.length > 0 &&
    comecos.every((seus) => seus.filter(seOuve).length <= seus.length * REPETEM)
  );
}

/** The first word that was heard for a caption, and its second of the file. */
function comecoDe(legenda: Cartela): { aos: number; texto: string }[] {
  const { _ouvidaAos: aos } = legenda;
  const [dita] = ditasDe(legenda);
  return dita && aos !== undefined ? [{ aos, texto: semPontuacao(dita.ouvida || dita.texto).trim() }] : [];
}
