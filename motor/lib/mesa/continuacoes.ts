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

/** By the old file; and under `aberto`, the file that the page has opened or saved last. */
const registroDelas = (): string => join(pastaDados(), 'continuacoes.json');

/** Call it for each film that the page opens. */
export function anotarAberto(arquivo: string): Promise<void> {
  return anotar((notas) => ({ ...notas, aberto: arquivo }));
}

/** Call it for each save of the page: of a film that came from another file, or of one that the person goes on with after all. */
export function anotarContinuacao(arquivo: string, veioDe = ''): Promise<void> {
  return anotar((notas) => {
    const nova = veioDe && { [veioDe]: { arquivo, quando: Date.now() } };
    const { [arquivo]: _, ...outras } = { ...notas, ...nova };
    return { ...outras, aberto: arquivo };
  });
}

/** Never fails: the film is open, or saved. */
async function anotar(mudar: (notas: Registro) => Registro): Promise<void> {
  try {
    const notas = ler();
    if (JSON.stringify(mudar(notas)) === JSON.stringify(notas)) return;
    await mudarGuardado(registroDelas(), () => ({
      texto: JSON.stringify(mudar(ler())),
      resultado: undefined,
    }));
  } catch (erro) {
    console.error(`não anotei em que arquivo a pessoa trabalha: ${mensagemDe(erro)}`);
  }
}

/** The file in which the film of this one goes on; undefined for one that the person has not called otherwise, or has open again. */
export async function continuacaoDe(arquivo: string): Promise<Continuacao | undefined> {
  const todas = ler();
  let ultima: Continuacao | undefined;
  const vistos = new Set<string>();
  const segue = (atual: string) => todas[atual] && atual !== todas.aberto && !vistos.has(atual);
  for (let atual = await comoListado(arquivo); segue(atual); ) {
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
