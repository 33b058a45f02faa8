// Under which file the person goes on with a film that they have called otherwise. The old file stays as it was, and an agent
// that works on it would change a film that nobody looks at.

import { join } from 'node:path';
import { mensagemDe } from '../../../comum/erros.ts';
import { numero } from '../../../comum/numeros.ts';
import { escrito, type Registro, registro } from '../../../comum/registro.ts';
import { existe } from '../sistema/existe.ts';
import { lerGuardado, mudarGuardado } from '../sistema/guardado.ts';
import { pastaDados } from '../sistema/plataforma.ts';
import { comoListado } from './projetos.ts';

/** `quando` is in milliseconds since 1970. */
type Continuacao = { arquivo: string; quando: number };

const registroDelas = (): string => join(pastaDados(), 'continuacoes.json');

/**
 * Call it for each save of the page: of a film that came from another file, or of one that the person goes on with after all.
 * Never fails: the film is saved.
 */
export async function anotarContinuacao(arquivo: string, veioDe = ''): Promise<void> {
  try {
    if (veioDe === arquivo || (!veioDe && !ler()[arquivo])) return;
    await mudarGuardado(registroDelas(), () => {
      const { [arquivo]: _, ...outras } = ler();
      const nova = veioDe && { [veioDe]: { arquivo, quando: Date.now() } };
      return { texto: JSON.stringify({ ...outras, ...nova }), resultado: undefined };
    });
  } catch (erro) {
    console.error(`o novo arquivo do filme não foi anotado: ${mensagemDe(erro)}`);
  }
}

/** The file in which the film of this one goes on; undefined for one that the person has not called otherwise. */
export async function continuacaoDe(arquivo: string): Promise<Continuacao | undefined> {
  const todas = ler();
  let ultima: Continuacao | undefined;
  const vistos = new Set<string>();
  for (let atual = await comoListado(arquivo); todas[atual] && !vistos.has(atual); ) {
    vistos.add(atual);
    const { arquivo: seguinte, quando } = registro(todas[atual]);
    atual = escrito(seguinte);
    if (await existe(atual)) ultima = { arquivo: atual, quando: numero(quando) };
  }
  return ultima;
}

function ler(): Registro {
  return lerGuardado(registroDelas()) ?? {};
}
