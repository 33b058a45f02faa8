// The models on the command line: what is here, and the download that a person asks for.

import { mensagemDe } from '../../../comum/erros.ts';
import { instalados, procurar } from './busca.ts';
import { garantir } from './garantir.ts';
import { comandoDosModelos, passoAPasso } from './guia.ts';
import { ehModelo, IDS } from './tabela.ts';

type Dizer = (linha: string) => void;

/** Does what the arguments ask for and gives the exit code. */
export async function principal(
  [comando = 'situacao', id, ...resto]: readonly string[],
  dizer: Dizer = console.log,
  queixar: Dizer = console.error,
): Promise<number> {
  try {
    if (comando === 'situacao') {
      for (const linha of situacao()) dizer(linha);
      return 0;
    }
    // An unknown or missing id falls through to the usage text and code 2. The flag counts only
    // after the id: in `baixar --sim base`, `--sim` is taken as the id and refused.
    if (comando === 'baixar' && ehModelo(id)) {
      await baixar(id, resto.includes('--sim'), dizer);
      return 0;
    }
    queixar(`uso: ${comandoDosModelos()} situacao | baixar <${IDS.join('|')}> --sim`);
    return 2;
  } catch (erro) {
    queixar(`erro: ${mensagemDe(erro)}`);
    return 1;
  }
}

function situacao(): string[] {
  return Object.entries(instalados()).map(([id, { mb, nota, caminho }]) => {
    const onde = caminho ? `instalado em ${caminho}` : 'ausente';
    // The longest id, `medium`, has 6 letters, so 7 columns leave a gap; 142 and 1500 line up on
    // the right within 5.
    return `${id.padEnd(7)} ${String(mb).padStart(5)} MB  ${onde}  — ${nota}`;
  });
}

async function baixar(id: string, confirmado: boolean, dizer: Dizer): Promise<void> {
  const instalado = procurar(id);
  // Asked before the confirmation, so an installed model ends with code 0 even without `--sim`.
  if (instalado) return dizer(`o modelo "${id}" já está em ${instalado} — nada a baixar.`);
  if (!confirmado) {
    const { mb, origem, destino, comando } = passoAPasso(id);
    dizer(`Vou baixar o modelo "${id}" (${mb} MB) de ${origem}`);
    dizer(`e gravar em ${destino}.`);
    dizer('Isto usa a internet UMA vez. Para confirmar, rode de novo com --sim:');
    return dizer(`  ${comando}`);
  }
  let dito = 0;
  const caminho = await garantir(id, {
    aoBaixar: dizer,
    aoProgresso({ porcento }) {
      // Only whole tens are told, and each once while it repeats: 13 leaves a remainder of 3 and
      // is skipped, a second 20 equals `dito`. As `dito` begins at 0, 0% is never printed.
      if (porcento % 10 || porcento === dito) return;
      dito = porcento;
      dizer(`  ${porcento}%`);
    },
  });
  dizer(`pronto: ${caminho}`);
}
