/*
 * Runs the skills module against real files: packages, Markdown files and folders are written to
 * temporary folders, imported, and judged by the report, by what then lies in the skills folder
 * and by the text made for the Director. Helpers build a fresh source for an import and turn
 * report entries into short lines to compare. The tests share one data folder, and the hook
 * between them empties only the skills folder. What an import puts elsewhere, such as a template,
 * is not cleared by it.
 */
import assert from 'node:assert/strict';
import { mkdir, mkdtemp, readdir, readFile, rm, stat, symlink, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, join } from 'node:path';
import { beforeEach, test } from 'node:test';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { type NoZip, zip } from '../../../testes/zip.ts';
import { listarProjetos } from '../mesa/projetos.ts';
import * as skills from './skills.ts';

const MB = 2 ** 20;
const PRINCIPAL = { nome: 'SKILL.md', dados: '# Regras' };

beforeEach(() => rm(skills.dir(), { recursive: true, force: true }));

/**
 * No subfolder is made, so the names must be flat. A new folder for each call lets two imports
 * both be called a.zip, and so share an origin.
 */
async function pastaCom(arquivos: Record<string, string | Buffer>): Promise<string> {
  const pasta = await mkdtemp(join(pastaDeTeste(), 'skills-'));
  for (const [nome, dados] of Object.entries(arquivos)) await writeFile(join(pasta, nome), dados);
  return pasta;
}

async function importar(nome: string, conteudo: string | Buffer | NoZip[]) {
  const pasta = await pastaCom({ [nome]: Array.isArray(conteudo) ? zip(conteudo) : conteudo });
  return skills.importar(join(pasta, nome));
}

const linhas = (lista: { arquivo: string; motivo: string }[]) =>
  lista.map(({ arquivo, motivo }) => `${arquivo} = ${motivo}`);
const nomes = async () => (await skills.listar()).map(({ nome }) => nome);

test('of a package only the text is kept, and the Director reads SKILL.md first', async () => {
  const relatorio = await importar('canal.skill', [
    { nome: 'c/A.txt', dados: 'um' },
    { ...PRINCIPAL, nome: 'c/SKILL.md' },
    { nome: 'c/a/b/c/m.qbrn.json', dados: '{}' },
    { nome: 'c/a/b/c/d/fundo.md' },
    { nome: 'c/look.cube', dados: 'LUT_3D_SIZE 2' },
    { nome: 'c/falso.txt', dados: 'a\0' },
    { nome: 'c/grande.md', dados: 'a'.repeat(MB + 1) },
    { nome: 'atalho.md', link: true },
    ...['__MACOSX/c/a.md', 'c/.DS_Store', '._c'].map((nome) => ({ nome })),
  ]);
  // Links come last because montarSkill adds them after its loop over the texts. They are also set
  // aside before the shared outer folder is looked for, so atalho.md, outside c/, does not stop c/
  // from being cut off the other paths. The macOS entries are dropped without a report. Three
  // slashes, as in a/b/c/m.qbrn.json, are still allowed; fundo.md has four.
  assert.deepEqual(linhas(relatorio.ignorados), [
    'canal.skill: a/b/c/d/fundo.md = mais de 3 níveis de pasta',
    'canal.skill: look.cube = binário ou formato que não é texto',
    'canal.skill: falso.txt = binário ou formato que não é texto',
    'canal.skill: grande.md = maior que 1 MB',
    'canal.skill: atalho.md = link simbólico',
  ]);
  const { id, origem, tamanho, arquivos, ativa } = relatorio.skills[0]!;
  // The 12 bytes are 2 for A.txt, 8 for SKILL.md and 2 for the JSON. The id ends in six hex digits
  // of the SHA-1 of SKILL.md, so changing PRINCIPAL changes it.
  assert.deepEqual([id, origem, tamanho, arquivos, ativa], ['regras-c2e5cc', 'canal.skill', 12, 3, true]);
  assert.equal(
    (await skills.instrucaoParaDiretor()).texto,
    `\n### Skill "Regras" (id ${id})\n# Regras\n\n--- A.txt ---\num\n\n--- a/b/c/m.qbrn.json ---\n{}\n`,
  );
  const modos = [id, `${id}/A.txt`, 'indice.json'].map(
    async (nome) => (await stat(join(skills.dir(), nome))).mode & 0o777,
  );
  assert.deepEqual(await Promise.all(modos), [0o700, 0o600, 0o600]);
});

test('a skill is named by its first heading of level one, else by its file', async () => {
  // "## Antes" fails because a blank must follow the first #. Japanese characters leave nothing
  // between a and z or 0 and 9 for the slug, which falls back to "skill".
  const casos = [
    ['## Antes\n  # Edição *Ágil*!\r\n# Depois', 'Edição Ágil!', 'edicao-agil'],
    ['\uFEFF# 日本語', '日本語', 'skill'],
    ['## Só dois', 'Meu canal', 'meu-canal'],
  ] as const;
  for (const [texto, nome, slug] of casos) {
    const [skill] = (await importar('Meu canal.MD', texto)).skills;
    assert.deepEqual([skill?.nome, skill?.id.slice(0, -7)], [nome, slug]);
  }
});

test('a skill that is refused leaves nothing behind', async () => {
  // Each file is exactly 1 MB, which is still allowed, so only the sum is too large: 5 MB plus the
  // 8 bytes of SKILL.md.
  const cheios = Array.from({ length: 5 }, (_, i) => ({ nome: `${i}.txt`, dados: 'a'.repeat(MB) }));
  // In the first case leia.txt lies outside c/, so c/ is not cut and SKILL.md is not at the root.
  // In the fourth, ./SKILL.md is normalised to SKILL.md and the later entry wins in the map, so
  // the blank one is checked.
  const casos: [string, string | Buffer | NoZip[], RegExp][] = [
    ['a.zip', [{ nome: 'c/SKILL.md' }, { nome: 'leia.txt' }], /^"a.zip" não tem SKILL.md na raiz/],
    ['a.zip', [PRINCIPAL, ...cheios], /^"a.zip" passa de 5 MB de texto/],
    ['a.zip', [{ nome: 'SKILL.md', dados: '\0' }], /^o SKILL.md de "a.zip" não pode entrar: binário/],
    ['a.zip', [PRINCIPAL, { nome: './SKILL.md', dados: ' ' }], /^o SKILL.md de "a.zip" está vazio$/],
    ['a.zip', Buffer.alloc(20.5 * MB), /^"a.zip" tem 20.5 MB/],
    ['a.md', ' \n', /^o SKILL.md de "a.md" está vazio$/],
    ['a.md', 'a'.repeat(MB + 1), /^"a.md" passa de 1 MB/],
  ];
  for (const [nome, conteudo, frase] of casos)
    assert.match((await importar(nome, conteudo)).erros[0]!.motivo, frase);
  // The folder itself must be absent: gravarSkill creates it, and these cases all fail before that
  // call.
  await assert.rejects(readdir(skills.dir()), { code: 'ENOENT' });
});

test('a second import replaces the files whole or not at all, keeps the switch and moves to the end', async () => {
  const [primeira] = (await importar('a.zip', [PRINCIPAL, { nome: 'velho.txt' }])).skills;
  const { id, importadaEm } = primeira!;
  const [outra] = (await importar('b.md', '# Outra')).skills;
  await skills.ativar(id, false);

  // The same SKILL.md gives the same id, hence the same target folder. x.md is already a file when
  // x.md/y.md needs a folder of that name; this fails in the folder set aside, before the swap.
  const falha = await importar('a.zip', [PRINCIPAL, { nome: 'x.md' }, { nome: 'x.md/y.md' }]);
  assert.equal(falha.erros.length, 1);
  assert.match(falha.erros[0]!.motivo, /^não consegui gravar "x.md\/y.md" na pasta da skill/);
  assert.deepEqual((await readdir(join(skills.dir(), id))).sort(), ['SKILL.md', 'velho.txt']);

  await importar('a.zip', [PRINCIPAL, { nome: 'novo.txt' }]);
  assert.deepEqual((await readdir(join(skills.dir(), id))).sort(), ['SKILL.md', 'novo.txt']);
  assert.deepEqual(await skills.listar(), [outra, { ...primeira, ativa: false, importadaEm }]);
  assert.deepEqual((await readdir(skills.dir())).sort(), ['indice.json', outra!.id, id]);
  assert.deepEqual((await skills.instrucaoParaDiretor()).nomes, ['Outra']);
});

test('skills are removed by id or with their folder, and no id reaches outside', async () => {
  const relatorio = await skills.importar(await pastaCom({ 'a.md': 'a', 'b.md': 'b', 'c.md': 'c' }));
  const [a, b] = relatorio.skills.map(({ id }) => id);
  await skills.remover(a!);
  // The next listar finds no SKILL.md there and rewrites the index without b, so ativar then
  // fails.
  await rm(join(skills.dir(), b!), { recursive: true });
  assert.deepEqual(await nomes(), ['c']);
  await assert.rejects(skills.ativar(b!, true), /não existe — veja a lista/);
  await assert.rejects(skills.remover(a!), /não existe$/);
  // With ".." in the index, remover gets past its lookup, and the check of the id's form is what
  // stops rmSync from deleting the folder above.
  await writeFile(join(skills.dir(), 'indice.json'), JSON.stringify({ skills: [{ id: '..' }] }));
  await assert.rejects(skills.remover('..'), /id inválido/);
});

test('a block above the cap is cut, and says so', async () => {
  await importar('a.md', 'abc😀');
  const { total, texto, cortado } = await skills.instrucaoParaDiretor();
  // The heading takes 29 characters with its line breaks, abc 3, the emoji 2 (two UTF-16 units)
  // and the last line break 1. A cap of 33 falls inside the emoji, so the cut goes back to 32. The
  // notice is added on top of the cap.
  assert.deepEqual([total, cortado], [35, false]);
  assert.equal((await skills.instrucaoParaDiretor(35)).texto, texto);
  const bloco = await skills.instrucaoParaDiretor(33);
  assert.ok(bloco.cortado);
  assert.match(bloco.texto, /\nabc\n\[AVISO: as skills ligadas somam 35 caracteres e o teto é 33 — .*\]\n$/);
});

test('each file of a folder goes where its kind belongs, and a bad one stops no other', async () => {
  // A LUT of size 2 needs 2 × 2 × 2 = 8 rows. The hidden file is left out without an entry in the
  // report.
  const pasta = await pastaCom({
    '.oculto.md': 'a',
    'a.qbrn.json': '{',
    'b.qbrn.json': '[]',
    'c.qbrn.json': '{"trilhas":[{"clipes":[{"caminho":"a.mp4","volume":9}]}]}',
    'd.cube': `LUT_3D_SIZE 2\n${'0 0 0\n'.repeat(8)}`,
    'e.ttf': 'no font',
    'f.mp4': '',
    'g.md': 'g',
  });
  await mkdir(join(pasta, 'sub'));
  await symlink(join(pasta, 'g.md'), join(pasta, 'h.md'));
  const { luts, ignorados, erros } = await skills.importar(pasta);
  assert.deepEqual([await nomes(), luts.map(({ id }) => id)], [['g'], ['lut:d.cube']]);
  assert.deepEqual(linhas(ignorados), [
    'f.mp4 = formato que o importador não conhece',
    'h.md = link simbólico',
    'sub = não é arquivo',
  ]);
  assert.match(
    linhas(erros).join('\n'),
    /^a.* não é JSON válido\nb.*\(falta "trilhas"\)\nc.* tem valores inválidos: .*\ne\.ttf = .*$/,
  );
  assert.deepEqual(linhas((await skills.importar(join(pasta, 'sub'))).erros), ['sub = a pasta está vazia']);
});

test('a template is listed as one, and never replaces another of its name', async () => {
  const modelo = async (nome: string, campos = {}) =>
    (await importar(nome, JSON.stringify({ trilhas: [], ...campos }))).modelos[0]!;
  const { arquivo } = await modelo('Reel.qbrn.json');
  assert.equal(basename(arquivo), 'Reel (modelo).qbrn.json');
  // The old ending is stripped whatever its case, so name and JSON come out the same and the file
  // is reused. With fps 60 the JSON differs, and its digest is added to the name.
  assert.equal((await modelo('Reel (Modelo).qbrn.json')).arquivo, arquivo);
  assert.match((await modelo('Reel.qbrn.json', { fps: 60 })).nome, /^Reel \(modelo\) [0-9a-f]{6}$/);
  assert.deepEqual(JSON.parse(await readFile(arquivo, 'utf8')), {
    modelo: true,
    trilhas: [],
    nome: 'Reel (modelo)',
  });
  // A template left in the projects folder by an earlier test would break this count.
  assert.deepEqual(
    (await listarProjetos()).map(({ modelo }) => modelo),
    [true, true],
  );
});

test('paths that are not imported', async () => {
  const casos = [
    ['a.md', /informe o caminho completo/],
    [undefined, /informe o caminho completo/],
    ['/nada/a.md', /não existe: \/nada\/a\.md/],
    ['/', /escolha uma pasta específica/],
    [homedir(), /escolha uma pasta específica/],
  ] as const;
  for (const [caminho, frase] of casos) await assert.rejects(skills.importar(caminho), frase);
});
