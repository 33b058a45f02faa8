// Which test files a run is about: all of them, those that a source path names, or those that use ffmpeg.

import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { dirname, join, relative, resolve, sep } from 'node:path';

/** Matches an import, and also the address of a program to start: `new URL('quobrin.js', import.meta.url)`. */
const ENDERECO_DE_MODULO = /['"]([\w./-]+\.js)['"]/g;
/**
 * What uses no ffmpeg, or asks for it through the engine's modules alone: `mcp` and the routes are doors to these, whose own
 * tests tell one version from another. The three of `testes` play edits and render nothing: ffmpeg only measures their texts.
 */
const FORA_DO_MOTOR = /^dist.(app|comum|painel|mcp|motor.rotas|testes.(a-dois|comandos|sequencias))\b/;
const NOMEIA_FFMPEG = /['"]ff(mpeg|probe)['"]/;
const ABRE_NAVEGADOR = /['"]playwright-core['"]/;
/** These judge playback against the real clock, which a browser that waits for a core can't keep up with. */
const EM_TEMPO_REAL = /pagina.reproducao\.test\.js$/;

/**
 * The built test files, relative to the root. They are listed one by one, because the versions of Node
 * don't agree on what a folder or a pattern means.
 */
export function todosOsTestes(raiz) {
  const escritos = readdirSync(join(raiz, 'dist'), { recursive: true });
  return escritos.filter((nome) => nome.endsWith('.test.js')).map((nome) => join('dist', nome));
}

/** The built tests that a source path names: a test file, a module with a test beside it, or a folder. */
export function testesDe(raiz, caminho) {
  const escrito = join('dist', relative(raiz, resolve(caminho)));
  const arquivo = escrito.replace(/(\.test)?\.ts$/, '.test.js');
  return todosOsTestes(raiz).filter((teste) => teste === arquivo || teste.startsWith(escrito + sep));
}

/**
 * The engine's tests that can start ffmpeg: some module that they import or start names the program, and
 * none drives a browser. Taking a test too many costs a moment, whereas a list would miss new ones.
 */
export function testesComFfmpeg(raiz) {
  const lidos = new Map();
  return todosOsTestes(raiz).filter((teste) => {
    if (FORA_DO_MOTOR.test(teste)) return false;
    const textos = textosAlcancados(join(raiz, teste), lidos);
    return (
      textos.some((texto) => NOMEIA_FFMPEG.test(texto)) && !textos.some((texto) => ABRE_NAVEGADOR.test(texto))
    );
  });
}

/** The runs, one after the other: tests in real time have the machine to themselves. */
export function emLevas(testes) {
  const levas = [true, false].map((sim) => testes.filter((teste) => EM_TEMPO_REAL.test(teste) === sim));
  return levas.filter((leva) => leva.length > 0);
}

/** The texts of a built module and of all that it leads to. `lidos` keeps the texts between calls. */
function textosAlcancados(inicio, lidos) {
  const modulos = new Set([inicio]);
  // A Set's loop also visits what is added on the way.
  for (const modulo of modulos) {
    if (!lidos.has(modulo)) lidos.set(modulo, existsSync(modulo) ? readFileSync(modulo, 'utf8') : '');
    for (const [, endereco] of lidos.get(modulo).matchAll(ENDERECO_DE_MODULO))
      modulos.add(resolve(dirname(modulo), endereco));
  }
  return Array.from(modulos, (modulo) => lidos.get(modulo));
}
