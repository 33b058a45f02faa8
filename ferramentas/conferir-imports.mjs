// Checks that imports run one way and that exports have a reader, and names each one that doesn't by its file and
// line. The tables below are the rules that docs/ARCHITECTURE.md explains. An argument names another tree to check.

import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join, posix, sep } from 'node:path';
import { fileURLToPath } from 'node:url';
import { exportsSemUso } from './exports-sem-uso.mjs';

/** What each room may import beside itself. Tests may import everything. */
const SALAS = {
  comum: [],
  motor: ['comum'],
  mcp: ['comum', 'motor/lib', 'motor/quobrin'],
  painel: ['comum'],
  app: ['comum'],
  ferramentas: ['comum', 'motor/lib', 'app'],
};

/** The shelves of motor/lib, lowest first. */
const PRATELEIRAS = 'sistema programas clipe letras filme fala analise gravacao mesa agente'.split(' ');

/** A command at the top of motor/lib that is a library too, with the shelf on which it counts as lying. */
const COMO_PRATELEIRA = { modelos: 'programas' };

/** The floors of the page, lowest first. Whatever no row names is an area. */
const ANDARES = [
  { nome: 'the base', pastas: 'kit controles i18n idiomas icones elementos curvas gl guarda'.split(' ') },
  { nome: 'the core', pastas: ['app'] },
  { nome: 'an area', pastas: [] },
  { nome: 'the start-up', pastas: ['partida', 'principal', 'copiador', 'globais'] },
];
const AREAS = ANDARES.findIndex(({ pastas }) => pastas.length === 0);

/** A static import or re-export, or a dynamic import, of a relative path. */
const IMPORT = /^(?:import|export)( type\b)?(?:[^;'=]*? from)? '(\.[^']*)'|\bimport\('(\.[^']*)'\)/gm;

const raiz = process.argv[2] ?? fileURLToPath(new URL('..', import.meta.url));
const arquivos = [...Object.keys(SALAS), 'testes'].flatMap(arquivosDe);
const testes = arquivos.filter((arquivo) => /^testes\/|(?:\.test|-de-teste)\.ts$/.test(arquivo));
const programa = arquivos.filter((arquivo) => !testes.includes(arquivo));
const faltas = [
  ...faltasDe(programa.flatMap(importsDe)),
  ...exportsSemUso(programa, testes, ler).map(
    ({ arquivo, linha, nome }) => `${arquivo}:${linha} exports ${nome}, which the program imports nowhere`,
  ),
];
for (const falta of faltas) console.error(falta);
if (faltas.length > 0) process.exitCode = 1;

function arquivosDe(sala) {
  if (!existsSync(join(raiz, sala))) return [];
  return readdirSync(join(raiz, sala), { recursive: true })
    .map((nome) => posix.join(sala, ...nome.split(sep)))
    .filter((arquivo) => /\.c?ts$/.test(arquivo))
    .sort();
}

function ler(arquivo) {
  return readFileSync(join(raiz, arquivo), 'utf8');
}

function importsDe(de) {
  const texto = ler(de);
  return Array.from(texto.matchAll(IMPORT), ({ 1: tipo, 2: estatico, 3: dinamico, index }) => ({
    de,
    para: posix.join(posix.dirname(de), estatico ?? dinamico),
    linha: texto.slice(0, index).split('\n').length,
    soTipos: Boolean(tipo),
  }));
}

function faltasDe(todos) {
  const dizer = ({ de, linha, para }, motivo) => `${de}:${linha} imports ${para}: ${motivo}`;
  const contramao = todos.filter(motivoDeRecusa);
  // An import that is refused already would be named again for every circle that it closes.
  const valores = todos.filter((item) => !item.soTipos && !contramao.includes(item));
  const entreModulos = emCirculo(valores, moduloDe);
  const dentroDeModulos = emCirculo(
    valores.filter(({ de, para }) => moduloDe(de) === moduloDe(para)),
    (arquivo) => arquivo,
  );
  return [
    ...contramao.map((item) => dizer(item, motivoDeRecusa(item))),
    ...[...entreModulos, ...dentroDeModulos].map(({ item, volta }) =>
      dizer(item, `part of the circle ${volta.join(' → ')}`),
    ),
  ];
}

function motivoDeRecusa({ de, para, soTipos }) {
  const [sala] = partesDe(de);
  if (partesDe(para)[0] !== sala) {
    const permitido = SALAS[sala].some((lugar) => `${partesDe(para).join('/')}/`.startsWith(`${lugar}/`));
    return permitido ? null : `${sala}/ may import only ${[sala, ...SALAS[sala]].join(', ')}`;
  }
  const [origem, destino] = [nivelDe(de), nivelDe(para)];
  return !soTipos && destino.altura > origem.altura ? `${origem.nome} may not import ${destino.nome}` : null;
}

/** The floor or shelf of a file. Only the page and the engine have more than one. */
function nivelDe(arquivo) {
  const [sala, pasta, lugar] = partesDe(arquivo);
  if (sala === 'painel') {
    const andar = ANDARES.findIndex(({ pastas }) => pastas.includes(pasta));
    const altura = andar === -1 ? AREAS : andar;
    return { altura, nome: ANDARES[altura].nome };
  }
  if (sala !== 'motor') return { altura: 0, nome: sala };
  if (pasta !== 'lib') return { altura: PRATELEIRAS.length + 1, nome: 'a program of the engine' };
  const prateleira = COMO_PRATELEIRA[lugar] ?? lugar;
  return PRATELEIRAS.includes(prateleira)
    ? { altura: PRATELEIRAS.indexOf(prateleira), nome: `the shelf ${prateleira}` }
    : { altura: PRATELEIRAS.length, nome: 'a command at the top of motor/lib' };
}

/** A folder and the door file of the same name are one module; on the page, one area. */
function moduloDe(arquivo) {
  const partes = partesDe(arquivo);
  const naLib = partes[0] === 'motor' && partes[1] === 'lib';
  const naPrateleira = naLib && PRATELEIRAS.includes(partes[2]);
  return partes.slice(0, naPrateleira ? 4 : naLib ? 3 : 2).join('/');
}

function partesDe(arquivo) {
  return arquivo.replace(/\.\w+$/, '').split('/');
}

/** The imports from whose target a way leads back to their source, each with the shortest such circle. */
function emCirculo(itens, noDe) {
  const entreNos = itens.filter(({ de, para }) => noDe(de) !== noDe(para));
  const vizinhos = new Map();
  for (const { de, para } of entreNos)
    vizinhos.set(noDe(de), (vizinhos.get(noDe(de)) ?? new Set()).add(noDe(para)));
  return entreNos.flatMap((item) => {
    const volta = caminho(vizinhos, noDe(item.para), noDe(item.de));
    return volta ? [{ item, volta: [noDe(item.de), ...volta] }] : [];
  });
}

function caminho(vizinhos, inicio, fim) {
  // A map is walked in the order of insertion, also of what is added meanwhile: a breadth-first search.
  const caminhos = new Map([[inicio, [inicio]]]);
  for (const [no, ateAqui] of caminhos) {
    if (no === fim) return ateAqui;
    for (const vizinho of vizinhos.get(no) ?? [])
      if (!caminhos.has(vizinho)) caminhos.set(vizinho, [...ateAqui, vizinho]);
  }
  return null;
}
