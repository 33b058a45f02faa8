// Finds functions and constants that are exported for nobody. Types don't count: a signature needs them.

import { posix } from 'node:path';

const DECLARADOS = /^export (?:async )?(?:function\*?|const|let|class) (\w+)/gm;
/** `import { a, type B } from './x.ts'`, or the same as a re-export. */
const PELO_NOME = /^(?:import|export)(?: type)? \{([^}]*)\} from '(\.[^']*)'/gm;
/** A whole module, whose names are chosen later. */
const INTEIROS = /^import \* as \w+ from '(\.[^']*)'|\bimport\('(\.[^']*)'\)/gm;
const REPASSADOS = /^export \* from '(\.[^']*)'/gm;

/**
 * The files that stand for a module of the engine or of the agent interface. What they declare or pass on is what that
 * module offers, and may wait for its first caller.
 */
const PORTA_DO_MOTOR = /^(?:mcp|motor(?:\/lib(?:\/\w+)?)?)\/[\w-]+\.ts$/;

/**
 * `ler` gives the text of a file. An export may serve tests alone where its own file uses it too: otherwise nobody but
 * them would miss it.
 */
export function exportsSemUso(programa, testes, ler) {
  /** By file: the doors that pass all of it on. */
  const portas = new Map();
  for (const porta of programa)
    for (const alvo of alvosDe(porta, ler(porta), REPASSADOS))
      portas.set(alvo, [...(portas.get(alvo) ?? []), porta]);

  const pedidos = (arquivos) => new Set(arquivos.flatMap((arquivo) => pedidosDe(arquivo, ler(arquivo))));
  const [doPrograma, dosTestes] = [pedidos(programa), pedidos(testes)];
  const pedido = (onde, arquivo, nome) =>
    PORTA_DO_MOTOR.test(arquivo) ||
    onde.has(arquivo) ||
    onde.has(`${arquivo} ${nome}`) ||
    (portas.get(arquivo) ?? []).some((porta) => pedido(onde, porta, nome));

  return programa.flatMap((arquivo) => {
    const texto = ler(arquivo);
    const usadoAqui = (nome) => texto.split(new RegExp(`\\b${nome}\\b`)).length > 2;
    return Array.from(texto.matchAll(DECLARADOS), ({ 1: nome, index }) => ({ arquivo, nome, index }))
      .filter(({ nome }) => !pedido(doPrograma, arquivo, nome))
      .filter(({ nome }) => !(pedido(dosTestes, arquivo, nome) && usadoAqui(nome)))
      .map(({ nome, index }) => ({ arquivo, nome, linha: texto.slice(0, index).split('\n').length }));
  });
}

/** "file name" for each name that is asked for, and "file" for a module that is taken whole. */
function pedidosDe(arquivo, texto) {
  const pelosNomes = Array.from(texto.matchAll(PELO_NOME), ([, nomes, de]) =>
    nomes.split(',').map(
      (um) =>
        `${alvo(arquivo, de)} ${
          um
            .trim()
            .replace(/^type /, '')
            .split(' as ')[0]
        }`,
    ),
  );
  return [...pelosNomes.flat(), ...alvosDe(arquivo, texto, INTEIROS)];
}

function alvosDe(arquivo, texto, padrao) {
  return Array.from(texto.matchAll(padrao), ([, de, tarde]) => alvo(arquivo, de ?? tarde));
}

function alvo(arquivo, de) {
  return posix.join(posix.dirname(arquivo), de);
}
