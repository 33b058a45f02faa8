/*
 * Puts project files with known content into the test folder, opens them with `carregar`, writes
 * them with `salvar`, and compares what then lies on the disk. A file goes from raw text through
 * parsing and completion to a record, and back to indented JSON, so a rule can be checked at
 * either end. A refused file and the target of a failed save are read again to show that their
 * text stayed. The last test needs no disk: it watches the counter behind the ids.
 */
import assert from 'node:assert/strict';
import { readdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { test } from 'node:test';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { carregar, normalizar, novaTrilha, ProjetoMaisNovo, salvar } from './projeto.ts';

const arquivo = (nome: string): string => join(pastaDeTeste(), nome);

/**
 * Text is written as it stands, so a test can hand over cut-off JSON or a byte-order mark;
 * anything else is serialised first.
 */
async function gravado(nome: string, conteudo: unknown): Promise<string> {
  await writeFile(arquivo(nome), typeof conteudo === 'string' ? conteudo : JSON.stringify(conteudo));
  return arquivo(nome);
}

test('a load and a save keep what this program does not know, after its own fields', async () => {
  // Unknown keys stand before known ones here, as `doFuturo` before `versao`, so a save that kept
  // the input's order would fail below.
  const origem = await gravado('dois.qbrn.json', {
    doFuturo: { a: [1, { b: 2 }] },
    versao: 2,
    historico: [{ tipo: 'plano' }],
    audio: { extra: 1, ducking: true },
    marca: { brilho: 2 },
    trilhas: [
      {
        pan: -0.5,
        id: 'v1',
        clipes: [
          {
            grupo: 'g1',
            caminho: '/v/a.mp4',
            rosto: { chaves: [{ t: 0, x: 0.5, y: 0.5 }], L: 1080 },
            cor: { meuTom: 3, brilho: 0.1 },
            recorte: { quadros: 9 },
            chroma: { nota: 'x' },
          },
        ],
        textos: [{ pedido: 'p', texto: 'oi' }],
      },
    ],
  });
  // Nothing in this test creates `nova/pasta`, so the save has to.
  const destino = join(pastaDeTeste(), 'nova', 'pasta', 'dois.qbrn.json');
  assert.equal(await salvar(await carregar(origem), destino), destino);

  const texto = await readFile(destino, 'utf8');
  assert.ok(texto.startsWith('{\n  "versao": 2,\n  "nome": "",\n  "formato": "9:16",\n'));
  const salvo = JSON.parse(texto);
  const [trilha] = salvo.trilhas;
  const [clipe] = trilha.clipes;
  // The last keys of each record, known fields before foreign ones. `brilho` is foreign to `marca`
  // and ends it, but `cor` knows it, so there only `meuTom` is left over.
  const finais: [object, string[]][] = [
    [salvo, ['marca', 'saida', 'doFuturo', 'historico']],
    [salvo.audio, ['ducking', 'duckingTrilha', 'normalizar', 'extra']],
    [salvo.marca, ['opacidade', 'margem', 'brilho']],
    [trilha, ['clipes', 'textos', 'pan']],
    [clipe, ['transicao', 'transicaoDuracao', 'grupo', 'rosto']],
    [clipe.cor, ['curvaG', 'curvaB', 'meuTom']],
    [clipe.recorte, ['suavizar', 'expandir', 'quadros']],
    [clipe.chroma, ['suavidade', 'despill', 'nota']],
    [trilha.textos[0], ['maiusculas', 'sfx', 'pedido']],
  ];
  // Only as many keys as are named are compared, from the end, so a field added further up doesn't
  // matter.
  for (const [registro, chaves] of finais)
    assert.deepEqual(Object.keys(registro).slice(-chaves.length), chaves);
  assert.deepEqual(salvo.doFuturo, { a: [1, { b: 2 }] });
  assert.deepEqual(clipe.rosto, { chaves: [{ t: 0, x: 0.5, y: 0.5 }], L: 1080 });

  // Once complete, a project no longer changes.
  await salvar(await carregar(destino), destino);
  // A value made anew at each load, such as an id from the rising counter, would show here as a
  // difference.
  assert.equal(await readFile(destino, 'utf8'), texto);
});

test('a file of version 1 comes back from a save as tracks, with its own keys', async () => {
  const origem = await gravado('um.qbrn.json', {
    versao: 1,
    meu: 'x',
    clipes: [{ caminho: '/v/a.mp4', saida: 4, contraste: 1.2, meu: 1 }],
    textos: [{ texto: 'oi', meu: 2 }],
  });
  await salvar(await carregar(origem), origem);
  const { versao, meu, trilhas, clipes } = await carregar(origem);
  // The flat lists are gone after the conversion: clips and texts each sit in a track, and
  // `contraste` has moved into the clip's `cor`.
  assert.deepEqual([versao, meu, clipes], [2, 'x', undefined]);
  assert.deepEqual(
    trilhas.map(({ nome, altura }) => [nome, altura]),
    [
      ['Vídeo 1', 100],
      ['Texto', 62],
    ],
  );
  assert.deepEqual([trilhas[0]?.clipes[0]?.cor?.contraste, trilhas[0]?.clipes[0]?.meu], [1.2, 1]);
  assert.equal(trilhas[1]?.textos[0]?.meu, 2);
});

test('a file that would lose by being opened is refused, and stays as it is', async () => {
  const novo = await gravado('novo.qbrn.json', '{"versao": 3, "cenas": []}');
  await assert.rejects(carregar(novo), (erro) => {
    assert.ok(erro instanceof ProjetoMaisNovo);
    assert.equal(
      erro.message,
      'o projeto "novo.qbrn.json" foi salvo por uma versão mais nova do Quobrin (formato 3; esta versão lê até o 2). Atualize o Quobrin para abri-lo — abrir aqui apagaria o que esta versão não conhece. Nada foi alterado.',
    );
    // `assert.rejects` takes anything but true from a check function as a failure.
    return true;
  });
  assert.equal(await readFile(novo, 'utf8'), '{"versao": 3, "cenas": []}');
  // `[1, 2]` is valid JSON and is turned away for not being a record. The cut text fails in
  // `JSON.parse` and the absent file in `readFile`, and both errors come through unchanged.
  await assert.rejects(carregar(await gravado('lista.json', '[1, 2]')), /"lista\.json" não é um projeto/);
  await assert.rejects(carregar(await gravado('cortado.json', '{"versao": 2')), SyntaxError);
  await assert.rejects(carregar(arquivo('nenhum.json')), { code: 'ENOENT' });
});

test('a project that can not be completed leaves the saved one alone', async () => {
  const destino = await gravado('bom.qbrn.json', '{"nome": "bom"}');
  // `salvar` completes the record into bytes before it asks for the lock, so the missing `saida`
  // stops it while the old file is untouched.
  await assert.rejects(salvar({ clipes: [{ caminho: 'a.mp4' }] }, destino), /sem `saida`/);
  assert.equal(await readFile(destino, 'utf8'), '{"nome": "bom"}');
  assert.deepEqual(
    (await readdir(pastaDeTeste())).filter((nome) => nome.endsWith('.tmp')),
    [],
  );
});

test('a byte-order mark before the text is no damage', async () => {
  // `JSON.parse` rejects U+FEFF, so the mark has to be gone before the text gets there.
  const { nome } = await carregar(await gravado('do-windows.qbrn.json', '\uFEFF{"nome": "do Windows"}'));
  assert.equal(nome, 'do Windows');
});

test('every track of a process gets an id of its own', () => {
  const projeto = normalizar({ trilhas: [{ tipo: 'audio' }, { tipo: 'video' }] });
  const ids = [...projeto.trilhas, novaTrilha(projeto, 'texto'), novaTrilha(projeto)].map(({ id }) => id);
  // Behind the underscore stands the clock modulo 100000 without padding, hence one to five
  // digits. Without a type, `novaTrilha` gives a `v`.
  assert.match(ids.join(' '), /^a\d+_\d{1,5} v\d+_\d{1,5} t\d+_\d{1,5} v\d+_\d{1,5}$/);
  // `parseInt` stops at the underscore, so `a7_123` gives 7. Earlier loads may have raised the
  // counter, which is why only the steps from the first number are compared.
  const numeros = ids.map((id) => Number.parseInt(id.slice(1), 10));
  assert.deepEqual(
    numeros,
    [0, 1, 2, 3].map((passo) => (numeros[0] ?? 0) + passo),
  );
});
