/*
 * Checks the generated table of docs/MCP.md from two sides. One test runs the program itself with
 * --verificar, which compares the real document with the real server. The other gives reescrever
 * small documents and two made-up tools, and compares the whole text that comes back.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { fileURLToPath } from 'node:url';
import { rodarPrograma } from '../motor/lib/sistema/processo.ts';
import { type Anunciada, reescrever } from './gerar-doc.ts';

/**
 * Holds the awkward cells: a pipe and a line break in a description, a tool without parameters, a
 * type that is printed as it is for want of a Portuguese name, and a parameter without a
 * description.
 */
const FERRAMENTAS: Anunciada[] = [
  { name: 'ver', description: 'a | b\nc', inputSchema: { properties: {}, required: [] } },
  {
    name: 'por',
    description: 'põe',
    inputSchema: {
      properties: { o: { type: 'array', description: 'quê' }, n: { type: 'integer' } },
      required: ['o'],
    },
  },
];
const ESPERADO = `| antes |

## As ferramentas (2, ao todo)

Entre.
| Ferramenta | O que faz | Parâmetros (**obrigatórios** em negrito) |
|---|---|---|
| \`ver\` | a \\| b c | — |
| \`por\` | põe | **\`o\`** (lista) — quê<br>\`n\` (integer) —\u0020 |

| depois |
`;

const conflito = (um: string, outro: string) =>
  [`${'<'.repeat(7)} HEAD`, um, '='.repeat(7), outro, `${'>'.repeat(7)} ramo`].join('\n');
const documento = (titulo: string, tabela: string) =>
  `| antes |\n\n${titulo}\n\nEntre.\n${tabela}\n\n| depois |\n`;
const titulo = (quantas: number) => `## As ferramentas (${quantas}, ao todo)`;

test('docs/MCP.md lists what the server announces', async () => {
  const programa = fileURLToPath(new URL('gerar-doc.js', import.meta.url));
  const { status, stdout, stderr } = await rodarPrograma(process.execPath, [programa, '--verificar']);
  assert.equal(status, 0, stderr);
  assert.match(stdout, /^docs\/MCP.md confere com tools\/list \(\d+ ferramentas\)/);
});

test('only the count and the table are rewritten, also over a merge conflict in them', () => {
  assert.equal(reescrever(documento(titulo(31), '| a |\n| b |'), FERRAMENTAS), ESPERADO);
  // The two sides differ only in the heading or in table rows, so each conflict is dissolved
  // before the table is written anew.
  const emConflito = documento(
    conflito(titulo(3), titulo(4)),
    `| a |\n${conflito('| b |', '| c |\n| d |')}\n| e |`,
  );
  assert.equal(reescrever(emConflito, FERRAMENTAS), ESPERADO);
  const naProsa = `${conflito('Uma frase.', 'Outra.')}\n${ESPERADO}`;
  // Here the sides differ in prose, so the marks stay, and the rest is already up to date.
  assert.equal(reescrever(naProsa, FERRAMENTAS), naProsa);
  assert.throws(() => reescrever('# Outro', FERRAMENTAS), /perdeu o título "## As ferramentas \(N …"/);
});
