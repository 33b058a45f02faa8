// Lists every text that the page shows in the person's language, by area, with the places where it stands:
// what the tables in painel/idiomas/ have to translate. Arguments choose areas; `--json` is for programs, and
// `--em=FOLDER` reads another tree. A marked text that can't be read is named with its file and line, and then
// nothing is listed.

import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join, posix, sep } from 'node:path';
import { fileURLToPath } from 'node:url';
import { textosDoCodigo } from './textos/codigo.mjs';
import { textosDaMarcacao } from './textos/marcacao.mjs';

const MARCACAO = 'painel/index.html';

/** The functions whose first argument is a text, by room. Elsewhere their names mean other things. */
const MARCAS = { painel: ['T', 'Tf', 'chave'], comum: ['chave'], motor: ['chave'] };

/** The phone's page speaks the phone's language, from a table of its own. */
const FORA = /(?:\.test|-de-teste)\.ts$|^painel\/(?:idiomas|celular)\//;

/** The looks that come with the program, and their groups, are called as their files and folders. */
const LUTS = 'recursos/luts';

const argumentos = process.argv.slice(2);
const areas = argumentos.filter((argumento) => !argumento.startsWith('--'));
const raiz =
  argumentos.find((argumento) => argumento.startsWith('--em='))?.slice('--em='.length) ??
  fileURLToPath(new URL('..', import.meta.url));

const achados = [
  ...lerArquivo(MARCACAO, textosDaMarcacao),
  ...Object.entries(MARCAS).flatMap(([sala, marcas]) =>
    fontesDe(sala).flatMap((arquivo) => lerArquivo(arquivo, (codigo) => textosDoCodigo(codigo, marcas))),
  ),
  ...arquivosDe(LUTS).map((arquivo) => ({ texto: posix.parse(arquivo).name, onde: arquivo })),
];
const faltas = achados.filter(({ falta }) => falta);
for (const { onde, falta } of faltas) console.error(`${onde} ${falta}`);
if (faltas.length > 0) process.exit(1);

const textos = semRepetir(achados).filter(({ area }) => areas.length === 0 || areas.includes(area));
if (argumentos.includes('--json')) console.log(JSON.stringify(textos));
else mostrar(textos);

function fontesDe(sala) {
  return arquivosDe(sala).filter((arquivo) => arquivo.endsWith('.ts') && !FORA.test(arquivo));
}

function arquivosDe(pasta) {
  if (!existsSync(join(raiz, pasta))) return [];
  return readdirSync(join(raiz, pasta), { recursive: true })
    .map((nome) => posix.join(pasta, ...nome.split(sep)))
    .sort();
}

function lerArquivo(arquivo, ler) {
  const codigo = readFileSync(join(raiz, arquivo), 'utf8');
  const linhaEm = (posicao) => codigo.slice(0, posicao).split('\n').length;
  return ler(codigo).map(({ posicao, ...achado }) => ({ ...achado, onde: `${arquivo}:${linhaEm(posicao)}` }));
}

/** A text that several areas show belongs to the first. */
function semRepetir(todos) {
  const porChave = new Map();
  for (const { texto: chave, onde } of todos) {
    if (!porChave.has(chave)) porChave.set(chave, { chave, area: areaDe(onde), onde: new Set() });
    porChave.get(chave).onde.add(onde);
  }
  return Array.from(porChave.values(), (texto) => ({ ...texto, onde: [...texto.onde] }));
}

/** The page's folder or file; what `comum` and `motor` hold reaches the page from the engine. */
function areaDe(onde) {
  const [sala, pasta] = onde.replace(/(?:\.\w+)?:\d+$/, '').split('/');
  return sala === 'painel' ? pasta : 'motor';
}

function mostrar(todos) {
  for (const area of new Set(todos.map((texto) => texto.area))) {
    const daArea = todos.filter((texto) => texto.area === area);
    console.log(`${area}: ${daArea.length}`);
    for (const { chave, onde } of daArea) console.log(`  ${JSON.stringify(chave)}  ${onde.join(' ')}`);
  }
  console.log(`total: ${todos.length}`);
}
