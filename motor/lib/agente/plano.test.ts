/*
 * Holds the checks of a plan and its digests to exact results, so a reworded or reordered message
 * fails here. Plans are built in memory by `passo` and `plano`, and paths are only compared, never
 * opened. The first three tests go from the shape, through each step's arguments, to the order of
 * the steps; an empty list of problems means that the plan is accepted. The last one pins the
 * digests to literal values.
 */
import assert from 'node:assert/strict';
import { resolve } from 'node:path';
import { test } from 'node:test';
import type { Registro } from '../../../comum/registro.ts';
import {
  type FerramentaDeclarada,
  hashDoPlano,
  hashDoProjeto,
  lerPlano,
  type Passo,
  type Planavel,
  type Plano,
  validarContraFerramentas,
  validarEsqueleto,
  validarOrdem,
} from './plano.ts';

const passo = (ferramenta: Planavel, args: Registro = {}): Passo => ({
  ferramenta,
  args,
  razao: 'porque sim',
});
const plano = (...passos: Passo[]): Plano => ({ objetivo: 'um teste', passos });

test('the shape check names every problem, and stops early only without a record or without steps', () => {
  const bom = plano(passo('importar'));
  // Limits are tried on both sides: 300 and 301 characters, 80 and 81 steps. The notes with odd
  // types pass because the shape check looks at their key names alone. A bad step doesn't hide the
  // problems of the next.
  const casos: [unknown, string[]][] = [
    [[bom], ['o plano precisa ser um objeto {objetivo, passos:[…]}']],
    [null, ['o plano precisa ser um objeto {objetivo, passos:[…]}']],
    [{ ...bom, objetivo: 'a'.repeat(300), receita: 1, projeto: [], decisoes: 'x', medidas: null }, []],
    [{ ...bom, objetivo: 'a'.repeat(301) }, ['objetivo passa de 300 caracteres']],
    [plano(...Array(80).fill(passo('importar'))), []],
    [plano(...Array(81).fill(passo('importar'))), ['o plano tem 81 passos (máximo 80)']],
    [
      { ajustes: {}, objetivo: ' ', passos: [] },
      [
        'o plano tem a chave desconhecida "ajustes" — as chaves são objetivo, receita, passos',
        'objetivo precisa ser um texto não vazio',
        'passos precisa ser uma lista com pelo menos 1 passo',
      ],
    ],
    [
      {
        ...bom,
        passos: [
          'importar',
          { tool: 1, args: [], razao: ' ' },
          { ...bom.passos[0], ferramenta: 'gravar_audio' },
        ],
      },
      [
        'passo 1: precisa ser {ferramenta, args, razao}',
        'passo 2: chave desconhecida "tool"',
        'passo 2: falta a ferramenta',
        'passo 2: args precisa ser um objeto',
        'passo 2: falta a razão (por que este passo existe)',
        'passo 3: a ferramenta "gravar_audio" não pode estar num plano — as possíveis são criar_projeto, nova_trilha, importar, ajustar_clipe, cortar_clipe, remover_clipe, cor_clipe, chaves_clipe, rampa_clipe, adicionar_texto, legendar, importar_srt, cortar_pausas, audio_clipe, seguir_rosto, exportar_srt, criar_capa, upscale, renderizar',
      ],
    ],
  ];
  for (const [bruto, erros] of casos) assert.deepEqual(validarEsqueleto(bruto), erros);
  // Strict equality of objects is identity: the caller gets its own plan back, not a copy.
  assert.equal(lerPlano(bom), bom);
  assert.throws(() => lerPlano({}), {
    message:
      'plano inválido, nada foi feito: objetivo precisa ser um texto não vazio; passos precisa ser uma lista com pelo menos 1 passo',
  });
});

test('arguments are held against the schema without leniency, and only the project may be left out', () => {
  // `livre` declares no type, so whatever it is given passes.
  const properties = {
    projeto: { type: 'string' },
    arquivos: { type: 'array', items: { type: 'string' } },
    clipe: { type: 'number' },
    fechar: { type: 'boolean' },
    chaves: { type: 'array', items: { type: 'object' } },
    livre: {},
  };
  const ferramentas: FerramentaDeclarada[] = [
    {
      nome: 'criar_projeto',
      esquema: { properties: { caminho: { type: 'string' } }, required: ['caminho'] },
    },
    { nome: 'importar', esquema: { properties, required: ['projeto', 'arquivos'] } },
  ];
  // An empty `caminho` counts as missing, while 0 and false count as given. Step 2 may leave out
  // the required `projeto`, but step 3 shows that one that is given must still be a text.
  // `upscale` isn't among the declared tools, so its step is passed over.
  const dado = plano(
    passo('criar_projeto', { caminho: '', constructor: 1 }),
    passo('importar', { arquivos: ['a.mp4'], clipe: 0, fechar: false, chaves: [{ x: 1 }], livre: 1 }),
    passo('importar', { arquivos: ['a.mp4', 2], clipe: '0', fechar: 'true', projeto: [], chaves: {} }),
    passo('importar', { clipe: null }),
    passo('upscale', { qualquer: 1 }),
  );
  // Within a step the missing arguments come first, then the wrong ones in the order in which they
  // were written.
  assert.deepEqual(validarContraFerramentas(dado, ferramentas), [
    'passo 1 (criar_projeto): falta `caminho`',
    'passo 1 (criar_projeto): não conheço `constructor` — a ferramenta aceita caminho',
    'passo 3 (importar): `arquivos` precisa ser lista de texto',
    'passo 3 (importar): `clipe` precisa ser número (recebi string)',
    'passo 3 (importar): `fechar` precisa ser sim/não (recebi string)',
    'passo 3 (importar): `projeto` precisa ser texto (recebi array)',
    'passo 3 (importar): `chaves` precisa ser lista de texto',
    'passo 4 (importar): falta `arquivos`',
    'passo 4 (importar): `clipe` precisa ser número (recebi null)',
  ]);
});

test('the project is created first, files are written last, and one plan edits one project', () => {
  const alvo = resolve('a.qbrn.json');
  // Both late steps point to step 1, the first that writes outside; the `exportar_srt` between
  // them is such a step itself and may follow it.
  const depois =
    'vem DEPOIS do passo 1, que grava arquivo fora do projeto — passos que mudam o projeto têm de vir antes (tudo ou nada)';
  const tarde = (n: number, antes: string) =>
    `passo ${n}: criar_projeto só pode ser o primeiro passo — ${antes} antes de o projeto existir; ponha criar_projeto no passo 1`;
  // A null `projeto` counts as given and is compared as the text `null`; one left out is undefined
  // and isn't compared.
  const outro = plano(
    passo('criar_projeto', { caminho: 'b.qbrn.json' }),
    passo('importar', { projeto: null }),
  );
  const casos: [Plano, string[]][] = [
    [
      plano(
        passo('criar_projeto', { caminho: './x/..//a.qbrn.json' }),
        passo('importar'),
        passo('renderizar', { projeto: alvo }),
      ),
      [],
    ],
    [
      plano(passo('renderizar'), passo('audio_clipe'), passo('exportar_srt'), passo('legendar')),
      [`passo 2 (audio_clipe) ${depois}`, `passo 4 (legendar) ${depois}`],
    ],
    [plano(passo('importar'), passo('criar_projeto')), [tarde(2, 'importar (passo 1) vem')]],
    [
      plano(passo('importar'), passo('legendar'), passo('criar_projeto')),
      [tarde(3, 'importar, legendar (passos 1–2) vêm')],
    ],
    [
      outro,
      [
        `passo 1 (criar_projeto): usa outro projeto (b.qbrn.json) — um plano edita UM projeto: ${alvo}`,
        `passo 2 (importar): usa outro projeto (null) — um plano edita UM projeto: ${alvo}`,
      ],
    ],
  ];
  for (const [dado, erros] of casos) assert.deepEqual(validarOrdem(dado, alvo), erros);
  // The same plan passes when there is no project to compare with.
  assert.deepEqual(validarOrdem(outro), []);
});

test('identities are digests of a canonical text, without reasons, notes and history', () => {
  // {"objetivo":"Ação \"já\"","passos":[{"args":{"9":1,"10":0,"B":null,"a":[2,{"x":1e+21,"y":0.5}],"é":"a/b\n"},"ferramenta":"importar"}]}
  const args = { é: 'a/b\n', a: [2, { y: 0.5, x: 1e21 }], 10: -0, 9: 1, B: null, ausente: undefined };
  // The scrambled keys must not show in the digest, nor `-0`, which JSON writes as 0, nor the
  // undefined member, which it drops. By code units `B` sorts before `a`, and `é` after it;
  // whole-number keys go first, 9 before 10.
  const dado = { receita: 'reel', passos: [passo('importar', args)], objetivo: 'Ação "já"', decisoes: ['x'] };
  // Sixteen hex digits of the SHA-1 of the text above. If this fails, digests already stored in
  // histories no longer match, so the literal must not be adjusted to suit new code.
  assert.equal(hashDoPlano(dado), '3798b90ef2a2a3d0');
  // {"nome":"a","trilhas":[{"historico":1}]}
  assert.equal(
    hashDoProjeto({ trilhas: [{ historico: 1 }], historico: [{}], nome: 'a' }),
    'b3c85d7df048a038',
  );
});
