/*
 * Runs conferir-imports.mjs as a program of its own on small trees of files written for each case,
 * and compares what it prints and its exit code with what the case expects. The script does its
 * work as it loads and takes the tree from its argument, which is why it is started anew for each
 * case instead of being imported.
 */
import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import { raiz } from '../motor/lib/sistema/plataforma.ts';
import { rodarPrograma } from '../motor/lib/sistema/processo.ts';

const CASOS: { nome: string; arquivos: Record<string, string>; faltas: string[] }[] = [
  {
    nome: 'imports that go down, types that go up and tests are free',
    arquivos: {
      'painel/timeline/zonas.ts': "import { APP } from '../app/estado.ts';",
      'painel/app/estado.ts': "import type { Zona } from '../timeline/zonas.ts';",
      'painel/app/estado.test.ts': "import { video } from '../../testes/midia.ts';",
      'mcp/servidor.ts': "import { renderizar } from '../motor/quobrin.ts';",
    },
    faltas: [],
  },
  {
    nome: 'a room keeps to its doors, also for types',
    arquivos: { 'app/menu.ts': "\nimport type {\n  Maquina,\n} from '../motor/lib/sistema/plataforma.ts';" },
    faltas: ['app/menu.ts:2 imports motor/lib/sistema/plataforma.ts: app/ may import only app, comum'],
  },
  {
    nome: 'no floor or shelf imports a higher one, not by a re-export or a late import either',
    arquivos: {
      'motor/lib/clipe/cor.ts': "const { carregar } = await import('../filme/projeto.ts');",
      'motor/lib/mesa/http.ts': "export { Recusa } from '../../rotas/rota.ts';",
      'painel/app/historico.ts': "import '../timeline.ts';",
    },
    faltas: [
      'motor/lib/clipe/cor.ts:1 imports motor/lib/filme/projeto.ts: the shelf clipe may not import the shelf filme',
      'motor/lib/mesa/http.ts:1 imports motor/rotas/rota.ts: the shelf mesa may not import a program of the engine',
      'painel/app/historico.ts:1 imports painel/timeline.ts: the core may not import an area',
    ],
  },
  {
    nome: 'two areas form a circle although none of their files do',
    arquivos: {
      'painel/previa/cena.ts': "import { TL } from '../timeline.ts';",
      'painel/timeline/roda.ts': "import { tocar } from '../previa/relogio.ts';",
    },
    faltas: [
      'painel/previa/cena.ts:1 imports painel/timeline.ts: part of the circle painel/previa → painel/timeline → painel/previa',
      'painel/timeline/roda.ts:1 imports painel/previa/relogio.ts: part of the circle painel/timeline → painel/previa → painel/timeline',
    ],
  },
  {
    nome: 'a file imports the door that exports it',
    arquivos: {
      'comum/cor.ts': "export * from './cor/rodas.ts';",
      'comum/cor/rodas.ts': "import { COR } from '../cor.ts';",
    },
    faltas: [
      'comum/cor.ts:1 imports comum/cor/rodas.ts: part of the circle comum/cor.ts → comum/cor/rodas.ts → comum/cor.ts',
      'comum/cor/rodas.ts:1 imports comum/cor.ts: part of the circle comum/cor/rodas.ts → comum/cor.ts → comum/cor/rodas.ts',
    ],
  },
  {
    nome: 'an export that no other file imports is named; a module of the engine offers what it likes, and a part may be tested apart',
    arquivos: {
      'comum/cor.ts': 'export const COR = 1;',
      'comum/medidas.ts':
        'export const A = 1;\nexport async function soTestada() {}\nexport const B = 2 * A;\nusar(B);',
      'comum/medidas.test.ts': "import { type A, B, soTestada } from './medidas.ts';",
      'motor/lib/clipe/cor.ts': "export * from '../../../comum/cor.ts';\nexport function nova() {}",
      'painel/partida/iniciar.ts': "import { quadro as um } from '../previa.ts';",
      'painel/previa.ts': "export * from './previa/quadro.ts';",
      'painel/previa/quadro.ts':
        'export function quadro() {}\nexport const ALTURA = 1;\nexport type Quadro = 1;',
    },
    faltas: [
      'comum/medidas.ts:2 exports soTestada, which the program imports nowhere',
      'painel/previa/quadro.ts:2 exports ALTURA, which the program imports nowhere',
    ],
  },
];

for (const { nome, arquivos, faltas } of CASOS)
  test(nome, async () => {
    const arvore = mkdtempSync(join(tmpdir(), 'arvore-'));
    for (const [arquivo, texto] of Object.entries(arquivos)) {
      // Paths lie several folders deep, and files of one case may share a folder: `recursive`
      // makes the parents and accepts a folder that is already there.
      mkdirSync(dirname(join(arvore, arquivo)), { recursive: true });
      writeFileSync(join(arvore, arquivo), texto);
    }
    // The script comes from the real project, while the tree to check is the temporary one.
    // Without that second argument it would check the project itself.
    const script = join(raiz(), 'ferramentas/conferir-imports.mjs');
    const { status, stderr } = await rodarPrograma(process.execPath, [script, arvore]);
    // Filtering drops the empty piece behind the last line break, and turns no output into an
    // empty list. Whatever else reaches stderr, such as a crash of the script, fails the
    // comparison as well.
    assert.deepEqual(String(stderr).split('\n').filter(Boolean), faltas);
    // The exit code is what a calling command goes by, so complaints that are printed have to come
    // with a 1.
    assert.equal(status, faltas.length > 0 ? 1 : 0);
  });
