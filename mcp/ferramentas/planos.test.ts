/*
 * Runs `planejar` and `executarPlano` through `chamar`, which gives the answer, or `recusa`, which
 * gives the sentence of a refusal, and then reads back what is on disk. The projects are real
 * files in folders of their own, so the saved clips, bytes and `historico` show whether an edit
 * was applied, kept out or repeated. Tests that need a film put `fingirRender` in place of the
 * renderer and count its list. Several tests send a plan more than once, and there the order of
 * the calls matters, because a later run decides from the records that the earlier one left.
 */
import assert from 'node:assert/strict';
import { readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import { type Registro, registro, registros } from '../../comum/registro.ts';
import { PLANAVEIS } from '../../motor/lib/agente/plano.ts';
import { fingirRender, type Linha, planoDe, salvarTitulo } from '../../testes/agente/planos.ts';
import { arquivoCom, chamar, clipeDe, clipesSalvos, pastaNova, recusa, salvo } from '../../testes/agente.ts';
import { audioClipe } from './cadeia.ts';
import { FERRAMENTAS_DE_PLANO } from './planos/passos.ts';
import { executarPlano, planejar } from './planos.ts';

/**
 * Turns the project's single clip into two, so the number of saved clips tells whether the edit
 * was applied: 1 for not at all, 2 for once.
 */
const CORTAR: Linha = ['cortar_clipe', { clipe: 0, em: 2 }];
const VOZ: Linha = ['audio_clipe', { clipe: 0, modelo: 'voz' }];

const umProjeto = () => arquivoCom([{ clipes: [clipeDe(0, 5)] }]);
const aoLado = (projeto: string, nome: string) => join(dirname(projeto), nome);
const historicoDe = async (projeto: string) => registros((await salvo(projeto)).historico);

test('every tool that a plan may name can be run', () => {
  // Sorted lists are compared, so a name that is missing, extra or doubled on either side fails.
  // `toSorted` leaves the shared `PLANAVEIS` in its own order.
  assert.deepEqual(FERRAMENTAS_DE_PLANO.map(({ nome }) => nome).sort(), PLANAVEIS.toSorted());
});

test('planejar lists the recipes unless one is asked for, and refuses before it measures', async () => {
  const lista = await chamar(planejar, { arquivo: '/falta.mp4' });
  assert.deepEqual(
    lista.receitas?.map(({ id }) => id),
    ['reel', 'aula', 'podcast'],
  );
  // The material does not exist, so each exact sentence also proves an order: had measuring come
  // first, the missing file would be the complaint. The bad `srt` is refused in `conferir`, the
  // network of another shape at the start of the handler.
  const casos: [Registro, string][] = [
    [{ modeloLocal: true }, 'informe o `arquivo` (o material a medir) para gerar o plano.'],
    [{ receita: 'aula' }, 'informe o `arquivo` (o material a medir) para gerar o plano da receita aula.'],
    [
      { receita: 'aula', arquivo: '/falta.mp4', srt: '/a.txt' },
      'srt precisa terminar em .srt (recebi a.txt). Nada foi alterado.',
    ],
    [
      { receita: 'aula', arquivo: '/falta.mp4', rede: 'x-quadrado' },
      'a receita aula entrega 16:9, mas a rede "x-quadrado" é 1:1. Escolha uma rede 16:9 (youtube, linkedin, x) ou outra receita.',
    ],
  ];
  for (const [args, frase] of casos) assert.equal(await recusa(planejar, args), frase);
});

test('a plan creates its project inside the folders of the call, and records each step and the run', async () => {
  const pasta = pastaNova();
  // The call and `criar_projeto` use the path without its ending and the text step uses the full
  // one, and both have to lead to the same file. The folder `novo` does not exist yet, so the run
  // has to create it.
  const [semFim, projeto, srt] = ['novo/aula', 'novo/aula.qbrn.json', 'aula.srt'].map((nome) =>
    join(pasta, nome),
  );
  const plano = {
    ...planoDe(
      ['criar_projeto', { caminho: semFim }],
      ['adicionar_texto', { projeto, texto: 'Oi', inicio: 0, fim: 2 }],
      ['exportar_srt', { arquivo: srt }],
    ),
    receita: 'aula',
  };
  const feito = await chamar(executarPlano, { projeto: semFim, plano }, { pastas: [pasta] });
  // Four records are three steps and the run. The provisional record that was saved with the edit
  // has been replaced, or there would be five.
  assert.deepEqual([feito.projeto, feito.aplicado, feito.historico], [projeto, true, 4]);
  assert.equal((await salvo(projeto!)).nome, 'aula');

  const [, texto, saida, corrida] = await historicoDe(projeto!);
  // The project's own path is stored as `<projeto>`, so the record still fits after the file is
  // moved. The path of the SRT below is another file's and stays as written.
  assert.deepEqual(texto!.args, { projeto: '<projeto>', texto: 'Oi', inicio: 0, fim: 2 });
  assert.deepEqual(saida, {
    tipo: 'passo',
    plano: feito.plano,
    n: 3,
    ferramenta: 'exportar_srt',
    args: { arquivo: srt },
    razao: 'porque',
    quem: 'receita:aula',
    ok: true,
    resultado: { quantas: 1, arquivo: 'aula.srt' },
    quando: saida!.quando,
  });
  // The list of keys also shows what is absent: `emCurso` would mark a run that has not ended,
  // `falhouNoPasso` a failed output, and `retomado` or `planoOriginal` a resumed or corrected
  // plan.
  assert.equal(
    Object.keys(corrida!).join(' '),
    'tipo hash hashEdicao objetivo receita quem passos externosOk depoisHash quando',
  );

  const fora = planoDe(['exportar_srt', { arquivo: join(pastaNova(), 'a.srt') }]);
  assert.match(
    await recusa(executarPlano, { projeto, plano: fora }, { pastas: [pasta] }),
    /^plano inválido, nada foi feito: passo 1 \(exportar_srt\): .* está fora das pastas/,
  );
});

test('a plan that is refused, or whose third step fails, leaves the project byte for byte', async () => {
  const projeto = await umProjeto();
  const antes = await readFile(projeto, 'utf8');
  // The parent here is the project file itself, so no folder can be made below it.
  const semLugar = join(projeto, 'pasta', 'novo.qbrn.json');
  // Each case holds the steps, the expected sentence and arguments that override those of the
  // call. In the first, clip 7 is missed only while the steps run, after two have changed the
  // copy. The second has four bad steps, and all four must be named in one refusal.
  const casos: [Linha[], RegExp, Registro?][] = [
    [
      [CORTAR, VOZ, ['remover_clipe', { clipe: 7 }], ['exportar_srt', {}]],
      /^passo 3 \(remover_clipe\): .*[^.]\. Nada foi alterado — o projeto continua como estava e nenhum arquivo de saída foi gravado\.$/,
    ],
    [
      [
        ['importar', { arquivos: ['/falta.mp4'] }],
        ['audio_clipe', { clipe: 0, limite: 9 }],
        ['renderizar', { saida: '/a.avi' }],
        ['upscale', { arquivo: '/a.mp4', saida: '/b/../a.mp4' }],
      ],
      /^plano inválido, nada foi feito: passo 1 \(importar\): não achei: \/falta.mp4; passo 2 \(audio_clipe\): limite=9 está fora da faixa \(-20 a 0\)\.; passo 3 \(renderizar\): saida "\/a.avi" precisa terminar em .*; passo 4 \(upscale\): saida é o MESMO arquivo/,
    ],
    [[['legendar', { modelo: 'small' }]], /^plano inválido, nada foi feito: passo 1 \(legendar\): /],
    [
      [['audio_clipe', { clipe: '0', projeto: '/outro' }]],
      /precisa ser número.*; .* usa outro projeto \(\/outro\)/,
    ],
    [[['criar_projeto', { caminho: projeto }]], /^já existe um projeto em /],
    [
      [['criar_projeto', { caminho: semLugar }]],
      /^plano inválido, nada foi feito: passo 1 \(criar_projeto\): não consigo criar a pasta/,
      { projeto: semLugar },
    ],
    [[VOZ], /^não dá para retomar: o histórico não tem nenhum plano aplicado\./, { retomar: true }],
    [[VOZ], /^o projeto .* não existe — comece o plano/, { projeto: aoLado(projeto, 'outro') }],
    [[VOZ], /^passadas=4 fora de 1 a 3\. Nada foi feito\.$/, { verificar: true, passadas: 4 }],
    [[VOZ], /^orcamentoSegundos=0 precisa ser ≥ 1\./, { verificar: true, orcamentoSegundos: 0 }],
    [[VOZ], /fisicamente impossível/, { verificar: true, metas: { lufs: -2 } }],
  ];
  for (const [linhas, frase, extras] of casos)
    assert.match(await recusa(executarPlano, { projeto, plano: planoDe(...linhas), ...extras }), frase);
  assert.equal(await readFile(projeto, 'utf8'), antes);
  assert.deepEqual(await readdir(dirname(projeto)), ['filme.qbrn.json']);
  // The working copies lie in the system's temporary folder. Filtering by process id keeps the
  // folders of other test processes, which may run at the same time, out of the count.
  assert.deepEqual(
    (await readdir(tmpdir())).filter(
      (nome) => nome.startsWith('qb-plano-') && nome.endsWith(`-${process.pid}`),
    ),
    [],
  );
});

test('an edit that is saved while the steps run is kept, and the plan is not applied', async (t) => {
  const projeto = await umProjeto();
  // The second step saves a title into the real project while the plan works on its copy. The file
  // then no longer has the version that the run found, so the copy must not replace it.
  t.mock.method(audioClipe, 'executar', () => salvarTitulo(projeto));
  const frase = await recusa(executarPlano, { projeto, plano: planoDe(CORTAR, VOZ) });
  assert.match(frase, /^o projeto foi salvo por outro programa .* Nada foi alterado — /);
  const { trilhas, historico } = await salvo(projeto);
  assert.deepEqual(
    [trilhas[0]!.clipes.length, trilhas[1]!.textos[0]!.texto, historico],
    [1, 'Meu título', undefined],
  );
});

test('the same plan again only remakes the film that is gone, known by the name that its render gave it', async (t) => {
  const renders = fingirRender(t);
  const projeto = await umProjeto();
  // The plan asks for `a.mov`, but the film is written as `a.mp4`. A check for the requested name
  // would miss it and render again on every call.
  const args = { projeto, plano: planoDe(CORTAR, ['renderizar', { saida: aoLado(projeto, 'a.mov') }]) };
  await chamar(executarPlano, args);
  const aplicado = await readFile(projeto, 'utf8');
  assert.equal((await chamar(executarPlano, args)).jaAplicado, true);
  assert.deepEqual([await readFile(projeto, 'utf8'), renders.length], [aplicado, 1]);

  await rm(aoLado(projeto, 'a.mp4'));
  assert.equal((await chamar(executarPlano, args)).arquivosRefeitos, 1);
  assert.equal((await chamar(executarPlano, args)).jaAplicado, true);
  assert.deepEqual([(await clipesSalvos(projeto)).length, renders.length], [2, 2]);
});

test('a failed render is resumed without repeating the edit or the outputs that were made', async (t) => {
  const projeto = await umProjeto();
  // An ordinary file takes the name of the folder that the first output needs, so the render fails
  // after the edit has been saved.
  await writeFile(aoLado(projeto, 'arquivo'), '');
  const planoPara = (saida: string, texto = 'Oi') =>
    planoDe(
      ['adicionar_texto', { texto, inicio: 0, fim: 1 }],
      ['exportar_srt', { arquivo: aoLado(projeto, 'a.srt') }],
      ['renderizar', { saida: aoLado(projeto, saida) }],
    );
  assert.match(
    await recusa(executarPlano, { projeto, plano: planoPara('arquivo/a.mp4') }),
    /^o projeto foi aplicado \(passos de edição OK\), mas passo 3 \(renderizar\): não consigo criar a pasta .* retomar:true/,
  );
  const [falha, corrida] = (await historicoDe(projeto)).slice(-2);
  assert.deepEqual([falha!.n, falha!.ok, corrida!.externosOk, corrida!.falhouNoPasso], [3, false, false, 3]);

  fingirRender(t);
  const retomar = (plano: unknown) => ({ projeto, plano, retomar: true });
  // Another text changes an edit step, and with it the identity of the edit. Another `saida`
  // touches only an output step, so that plan may resume.
  assert.match(
    await recusa(executarPlano, retomar(planoPara('a.mp4', 'Tchau'))),
    /os passos de EDIÇÃO deste plano são outros/,
  );
  // The SRT is skipped because its record is ok, its arguments are the same and its file is there.
  // That leaves step 3, which keeps its number from the whole plan.
  const { passos, aviso } = await chamar(executarPlano, retomar(planoPara('a.mp4')));
  assert.deepEqual(
    passos.map(({ n, resumo }) => [n, registro(resumo).arquivo]),
    [[3, 'a.mp4']],
  );
  assert.equal(
    aviso,
    'retomado: os 1 passo(s) de edição já estavam aplicados e NÃO foram repetidos; 1 arquivo(s) de saída gerado(s), 1 já existia(m)',
  );
  await salvarTitulo(projeto);
  assert.match(
    await recusa(executarPlano, retomar(planoPara('b.mp4'))),
    /o projeto foi alterado depois do plano/,
  );
});

test('a program that is killed during the render leaves a project on which only the render is repeated', async (t) => {
  const projeto = await umProjeto();
  let duranteORender = '';
  const renders = fingirRender(t, async () => {
    // During the render the file already holds the edit and the provisional record, but no record
    // of the film.
    duranteORender ||= await readFile(projeto, 'utf8');
  });
  const args = { projeto, plano: planoDe(CORTAR, ['renderizar', { saida: aoLado(projeto, 'a.mp4') }]) };
  await chamar(executarPlano, args);
  // Puts back what a killed program would have left. The film still lies on disk, yet it has to be
  // rendered again, since no record vouches for it.
  await writeFile(projeto, duranteORender);
  assert.equal((await chamar(executarPlano, args)).arquivosRefeitos, 1);
  assert.deepEqual([(await clipesSalvos(projeto)).length, renders.length], [2, 2]);
});

test('the film of an earlier edit never passes for an output that this plan has not made', async (t) => {
  let semEspaco = false;
  const renders = fingirRender(t, () => assert.ok(!semEspaco));
  const projeto = await umProjeto();
  const [a, b] = ['a.mp4', 'b.mp4'].map((nome): Linha => ['renderizar', { saida: aoLado(projeto, nome) }]);
  await chamar(executarPlano, { projeto, plano: planoDe(VOZ, a!, b!) });
  // From here the render of `a` throws, so the second plan saves its cut but makes neither film.
  // Both names exist from the first plan with the same arguments, and only the place of their
  // records, before the new edit, shows that they are old.
  semEspaco = true;
  const outro = { projeto, plano: planoDe(CORTAR, a!, b!) };
  await recusa(executarPlano, outro);
  semEspaco = false;
  assert.equal((await chamar(executarPlano, outro)).arquivosRefeitos, 2);
  // Two films of the first plan, one failed attempt at `a`, after which `b` was not tried, and two
  // remade films.
  assert.equal(renders.length, 5);
});
