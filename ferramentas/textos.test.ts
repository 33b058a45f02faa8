/*
 * Runs `textos.mjs` as a process of its own on small source trees written to a temporary folder,
 * and checks its exit status and output. One tree mixes readable texts with lookalikes that must
 * stay out of the list; the other holds only lines that make the script fail.
 */
import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import { raiz } from '../motor/lib/sistema/plataforma.ts';
import { rodarPrograma } from '../motor/lib/sistema/processo.ts';

async function textosDe(arquivos: Record<string, string>) {
  const arvore = mkdtempSync(join(tmpdir(), 'textos-'));
  // The script reads `painel/index.html` unconditionally, so an empty one stands in unless the
  // test brings its own.
  for (const [arquivo, texto] of Object.entries({ 'painel/index.html': '', ...arquivos })) {
    mkdirSync(dirname(join(arvore, arquivo)), { recursive: true });
    writeFileSync(join(arvore, arquivo), texto);
  }
  const script = join(raiz(), 'ferramentas/textos.mjs');
  return rodarPrograma(process.execPath, [script, '--json', `--em=${arvore}`]);
}

// The lookalikes try the tokenizer: the quotes inside the regular expression must not open a
// string, and a call written within a template's text is no call. `outro.T` is dropped for the dot
// before it, and `T(nome)` yields nothing without an error. The `chave` of `fala.ts` comes from
// another module, and `T` is no mark in `motor`.
test('every text that a table needs is listed once, with its places', async () => {
  const { stdout, status } = await textosDe({
    'painel/index.html': `<body>
      <!-- <p>Comentado</p> -->
      <h1 translate="no">Quobrin</h1><i>100%</i>
      <button title="Salvar" aria-label="Salvar" disabled><b data-t="Exportar">Exportar</b> um
        vídeo</button>
      <input placeholder="nome" /><p data-t-title="Dica"></p>
    </body>`,
    'painel/cromo/menu.ts': `import { chave, T, Tf } from '../i18n.ts';
      // T('de um comentário')
      const limpo = nome.replace(/T\\('["'\`]/g, '') / 2;
      const dito = \`\${T('canal')} \${n} "T('de um molde')"\`;
      T(ligado ? (mudo ? 'mudo' : 'som') : nomes['x'] ?? "marca d'água");
      Tf('{n} de {t}', { n: T(\`Salvar\`), t });
      outro.T('de outro'); T(nome);`,
    'painel/voz/fala.ts': `import { chave } from './fonetica.ts'; chave('de uma função');`,
    'motor/lib/looks.ts': `import { chave } from '../../comum/a-traduzir.ts';
      const T = 3; T('do motor');
      const nome = \`\${chave('Frio')} · \${chave('noite')}\`;`,
  });
  assert.equal(status, 0);
  // Markup is read first, so `Salvar` belongs to `index` although `menu.ts` has it too. In the
  // nested choice each outcome counts, but not the `'x'`, which stands one bracket deeper.
  assert.deepEqual(
    JSON.parse(String(stdout)).map(({ chave, area, onde }: Record<string, unknown>) => [area, chave, onde]),
    [
      ['index', 'Salvar', ['painel/index.html:4', 'painel/cromo/menu.ts:6']],
      ['index', 'Exportar', ['painel/index.html:4']],
      ['index', 'um vídeo', ['painel/index.html:4']],
      ['index', 'nome', ['painel/index.html:6']],
      ['index', 'Dica', ['painel/index.html:6']],
      ['cromo', 'canal', ['painel/cromo/menu.ts:4']],
      ['cromo', 'mudo', ['painel/cromo/menu.ts:5']],
      ['cromo', 'som', ['painel/cromo/menu.ts:5']],
      ['cromo', "marca d'água", ['painel/cromo/menu.ts:5']],
      ['cromo', '{n} de {t}', ['painel/cromo/menu.ts:6']],
      ['motor', 'Frio', ['motor/lib/looks.ts:3']],
      ['motor', 'noite', ['motor/lib/looks.ts:3']],
    ],
  );
});

test('a marked text that is not one literal stops the list', async () => {
  const { stdout, stderr, status } = await textosDe({
    'painel/index.html': '<p>som &amp; imagem</p>',
    'painel/cromo.ts': `import { chave, T } from './i18n.ts';
      T(\`\${n} clipes\`);
      T('uma frase ' + 'partida');
      T(um ? 'clipe' : 'clipe' + s);
      chave(nome);`,
  });
  // One unreadable text is enough to exit before anything is printed, even though the first
  // `'clipe'` could be read.
  assert.deepEqual([status, String(stdout)], [1, '']);
  // The first word of each error line is its place. `chave(nome)` is reported where `T(nome)`
  // would pass, because `chave` has to mark a literal.
  assert.deepEqual(String(stderr).match(/^\S+/gm), [
    'painel/index.html:1',
    'painel/cromo.ts:2',
    'painel/cromo.ts:3',
    'painel/cromo.ts:4',
    'painel/cromo.ts:5',
  ]);
});
