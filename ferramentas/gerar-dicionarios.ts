// Writes the words of some languages, with all their endings, and the names that their dictionaries hold, to recursos/dicionarios;
// and for each language which of both are never written without accents.
// They come from spelling dictionaries on npm that nothing else needs, and whose licences let a program ship what is made of them:
//   npm pack dictionary-pt dictionary-pt-pt dictionary-en dictionary-es dictionary-fr
//   for f in dictionary-*.tgz; do mkdir ${f%-*} && tar xf $f -C ${f%-*}; done
//   node dist/ferramentas/gerar-dicionarios.js .

import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { normalizar } from '../comum/fonetica.ts';
import { gravarAtomico } from '../motor/lib/sistema/gravar.ts';
import { recursos } from '../motor/lib/sistema/plataforma.ts';
import { emGrafo } from './dicionarios/grafo.ts';
import { formasDoDicionario } from './dicionarios/hunspell.ts';

const DICIONARIOS = {
  pt: ['dictionary-pt', 'dictionary-pt-pt'],
  en: ['dictionary-en'],
  es: ['dictionary-es'],
  fr: ['dictionary-fr'],
};

const [pasta = '.'] = process.argv.slice(2);
const nomes = new Set<string>();
for (const [idioma, pacotes] of Object.entries(DICIONARIOS)) {
  const todas = new Set<string>();
  const acentuadas = new Set<string>();
  const semAcentos = new Set<string>();
  for (const pacote of pacotes) {
    const [regras, lista] = await Promise.all(
      ['aff', 'dic'].map((tipo) => readFile(join(pasta, pacote, 'package', `index.${tipo}`), 'utf8')),
    );
    const palavras = new Set<string>();
    const maiusculas = new Set<string>();
    // What a hyphen joins is looked up in parts.
    for (const forma of formasDoDicionario(regras!, lista!))
      for (const parte of forma.split(/[-'’.\s]+/)) {
        // As the vocabulary compares words.
        const letras = normalizar(parte);
        if (!/^[a-z]+$/.test(letras)) continue;
        (parte.toLowerCase() === letras ? semAcentos : acentuadas).add(letras);
        if (!/^\p{Lu}/u.test(parte)) palavras.add(letras);
        // French has "l'Implication", for texts in capitals.
        else if (!/['’]/.test(forma)) maiusculas.add(letras);
      }
    for (const palavra of palavras) todas.add(palavra);
    for (const nome of maiusculas) if (!palavras.has(nome)) nomes.add(nome);
  }
  await gravar(idioma, todas);
  await gravar(
    `${idioma}-acentuadas`,
    new Set([...acentuadas].filter((palavra) => !semAcentos.has(palavra))),
  );
}
await gravar('nomes', nomes);

async function gravar(nome: string, palavras: ReadonlySet<string>): Promise<void> {
  const grafo = gzipSync(emGrafo([...palavras].sort()), { level: 9 });
  await gravarAtomico(recursos('dicionarios', `${nome}.gz`), grafo);
  console.log(`${nome}: ${palavras.size} palavras, ${grafo.length} bytes`);
}
