// Reads a spelling dictionary in Hunspell's format: a list of words, whose flags name the rules by which endings and
// beginnings are put to them.

type Regra = { tira: string; poe: string; marcas: readonly string[]; serve: RegExp };
type Grupo = { noFim: boolean; cruza: boolean; regras: Regra[] };

/** Every form that it knows, some of them more than once. */
export function* formasDoDicionario(regras: string, lista: string): Generator<string> {
  const opcao = (nome: string): string | undefined => new RegExp(`^${nome}\\s+(\\S+)`, 'm').exec(regras)?.[1];
  const emMarcas = leitorDeMarcas(opcao('FLAG'));
  const grupos = lerGrupos(regras, emMarcas);
  const nenhuma = ['FORBIDDENWORD', 'ONLYINCOMPOUND'].map(opcao);
  const soComAfixo = opcao('NEEDAFFIX') ?? '';

  function* formas(palavra: string, marcas: readonly string[], fundo: number): Generator<string> {
    if (marcas.some((marca) => nenhuma.includes(marca))) return;
    if (!marcas.includes(soComAfixo)) yield palavra;
    const seus = marcas.flatMap((marca) => grupos.get(marca) ?? []);
    for (const grupo of seus)
      for (const regra of grupo.regras) {
        const forma = aplicar(palavra, grupo, regra);
        if (forma === null) continue;
        const cruzadas = grupo.noFim && grupo.cruza ? marcas.filter((marca) => ehComeco(marca)) : [];
        // An ending may take another one, and a beginning.
        if (fundo) yield* formas(forma, [...regra.marcas, ...cruzadas], fundo - 1);
        else yield forma;
      }
  }
  const ehComeco = (marca: string): boolean => {
    const grupo = grupos.get(marca);
    return grupo !== undefined && !grupo.noFim && grupo.cruza;
  };

  // The first line holds their number.
  for (const linha of lista.split('\n').slice(1)) {
    const [, palavra, marcas = ''] = /^([^\s/]+)(?:\/(\S+))?/.exec(linha) ?? [];
    if (palavra) yield* formas(palavra, emMarcas(marcas), 2);
  }
}

function leitorDeMarcas(tipo: string | undefined): (marcas: string) => string[] {
  if (tipo === 'long') return (marcas) => marcas.match(/../gu) ?? [];
  if (tipo === 'num') return (marcas) => marcas.split(',');
  return (marcas) => [...marcas];
}

function lerGrupos(regras: string, emMarcas: (marcas: string) => string[]): Map<string, Grupo> {
  const grupos = new Map<string, Grupo>();
  for (const linha of regras.split('\n')) {
    const [tipo, marca = '', tira = '', poe = '', serve = '.'] = linha.split(/\s+/);
    if (tipo !== 'SFX' && tipo !== 'PFX') continue;
    const noFim = tipo === 'SFX';
    const grupo = grupos.get(marca);
    // The head of each group says how many rules follow.
    if (!grupo) {
      grupos.set(marca, { noFim, cruza: tira === 'Y', regras: [] });
      continue;
    }
    const [letras = '', marcas = ''] = poe.split('/');
    grupo.regras.push({
      tira: tira === '0' ? '' : tira,
      poe: letras === '0' ? '' : letras,
      marcas: emMarcas(marcas),
      serve: new RegExp(noFim ? `${serve}$` : `^${serve}`, 'u'),
    });
  }
  return grupos;
}

function aplicar(palavra: string, { noFim }: Grupo, { tira, poe, serve }: Regra): string | null {
  if (!(noFim ? palavra.endsWith(tira) : palavra.startsWith(tira)) || !serve.test(palavra)) return null;
  return noFim ? palavra.slice(0, palavra.length - tira.length) + poe : poe + palavra.slice(tira.length);
}
