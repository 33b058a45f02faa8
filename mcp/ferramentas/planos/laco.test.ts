/*
 * Drives the loop that runs a plan, measures its film and corrects the plan, with rendering faked
 * and the measurement handed in as a function, so that each verdict follows from the plan alone. A
 * request comes from `emUmProjeto` or `emNenhum`, goes through `executarPlanoComLaco`, and the
 * tests then compare the report with the project file and the film on disk. Several tests
 * afterwards call `executarPlanoNucleo` with the same plan, to see whether the project still
 * counts it as applied. The last test leaves the measurement out and so uses the real one.
 */
import assert from 'node:assert/strict';
import { readdir, readFile, rm } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { test } from 'node:test';
import { type Registro, registros } from '../../../comum/registro.ts';
import { passosDe } from '../../../motor/lib/agente/plano.ts';
import { fingirRender, type Linha, planoDe, salvarTitulo } from '../../../testes/agente/planos.ts';
import { arquivoCom, clipeDe, clipesSalvos, pastaNova, salvo } from '../../../testes/agente.ts';
import { cortarClipe } from '../clipes.ts';
import { criarProjeto } from '../projeto.ts';
import { executarPlanoComLaco } from './laco.ts';
import type { medir } from './medir.ts';
import { executarPlanoNucleo } from './nucleo.ts';

/**
 * The cut turns the project's one clip into two. Later tests count two clips to prove that the
 * passes did not pile their edits on top of each other.
 */
const CORTAR: Linha = ['cortar_clipe', { clipe: 0, em: 2 }];

/** Measures a film that lands where `fica` says for the loudness that its render asked for. */
function medindo(fica: (pedido: number) => number): typeof medir {
  return async (plano, _projeto, _filme, { lufs }) => {
    // Reads the lever from the plan of the current pass, not from the first one. A render without
    // `normalizar` counts as -14.
    const integrado = fica(Number(passosDe(plano, 'renderizar')[0]!.args.normalizar ?? -14));
    // Compares exactly, with no tolerance: one LUFS off already blocks.
    const ok = integrado === lufs;
    return [
      { oraculo: 'loudness', ok, bloqueia: !ok, medida: { integrado }, alvo: lufs, mensagem: `${integrado}` },
    ];
  };
}
/**
 * With a target of -14, pass 1 asks for the default -14, lands at -16 and fails. The correction
 * adds the missing 2, so pass 2 asks for -12 and lands on -14.
 */
const DOIS_ABAIXO = medindo((pedido) => pedido - 2);

/**
 * The film goes beside the project, in the same folder. Three passes are the most that the loop
 * accepts, and 600 seconds leave the budget out of play unless a test overrides it.
 */
function pedidoDe(projeto: string, edicao: Linha) {
  const saida = join(dirname(projeto), 'a.mov');
  const plano = planoDe(edicao, ['renderizar', { saida, destino: 'instagram' }]);
  return { projeto, plano, passadas: 3, orcamentoSegundos: 600, metas: undefined };
}

const emUmProjeto = async () => pedidoDe(await arquivoCom([{ clipes: [clipeDe(0, 5)] }]), CORTAR);

/**
 * The project file does not exist until the plan creates it, so going back to the start means
 * going back to no file. Tests that run both requests cover both kinds of start.
 */
function emNenhum() {
  const projeto = join(pastaNova(), 'novo.qbrn.json');
  return pedidoDe(projeto, ['criar_projeto', { caminho: projeto }]);
}

test('the lever moves while the target stays, and the second pass starts where the first did', async (t) => {
  fingirRender(t);
  for (const pedido of [await emUmProjeto(), emNenhum()]) {
    const { plano, verificacao } = await executarPlanoComLaco(pedido, DOIS_ABAIXO);
    // `planoFinal` is compared with the plan hash in the response, which comes from the last
    // execution: both must name the corrected plan.
    assert.deepEqual([verificacao.ok, verificacao.convergiuEm, verificacao.planoFinal], [true, 2, plano]);
    assert.deepEqual(verificacao.passadas[0]!.correcoes, [
      'loudness mediu -16 LUFS (alvo -14): renderizar.normalizar de -14 para -12 LUFS',
    ]);
    assert.match(JSON.stringify(verificacao.planoFinalPassos), /"normalizar":-12/);
    const { historico } = await salvo(pedido.projeto);
    // Two steps and one plan, although two passes ran: the second began from the state before the
    // first, so the first pass's records are gone. The loop adds its own record once, at the end.
    assert.deepEqual(
      registros(historico).map(({ tipo }) => tipo),
      ['passo', 'passo', 'plano', 'laco'],
    );
  }
});

test('a film is measured against the loudness of its goals, its plan or its project, in this order', async (t) => {
  fingirRender(t);
  // The project's destination and its own loudness differ on purpose. The first case expects -13,
  // so the destination wins over -20, and -20 counts only when the render asks for `maxima`.
  const tiktok = { destino: 'tiktok', audio: { ducking: false, duckingTrilha: '', normalizar: -20 } };
  const casos: [render: Registro, metas: object | undefined, alvo: number][] = [
    [{}, undefined, -13],
    [{ destino: 'maxima' }, undefined, -20],
    [{ destino: 'youtube' }, undefined, -14],
    [{}, { lufs: -16 }, -16],
  ];
  for (const [render, metas, alvo] of casos) {
    const projeto = await arquivoCom([{ clipes: [clipeDe(0, 5)] }], tiktok);
    const plano = planoDe(CORTAR, ['renderizar', { saida: join(dirname(projeto), 'a.mov'), ...render }]);
    const pedido = { projeto, plano, passadas: 1, orcamentoSegundos: 600, metas };
    // The film measures `alvo` whatever was asked, so a single pass is approved only if the loop
    // handed that same number to the measurement as its target.
    const { verificacao } = await executarPlanoComLaco(
      pedido,
      medindo(() => alvo),
    );
    assert.equal(verificacao.ok, true, JSON.stringify([render, metas]));
  }
});

test('the stored report answers only the same goals, while the film is there', async (t) => {
  const renders = fingirRender(t);
  const pedido = await emUmProjeto();
  const exato = medindo((lufs) => lufs);
  await executarPlanoComLaco(pedido, exato);
  const antes = await readFile(pedido.projeto, 'utf8');
  // A failure thrown here would be caught by the pass and stored as its error, so it is the next
  // assertion, on `ok` and `jaAplicado`, that would expose a second measurement.
  const repetido = await executarPlanoComLaco(pedido, () => assert.fail('measured again'));
  assert.deepEqual([repetido.jaAplicado, repetido.verificacao.ok, repetido.passos], [true, true, []]);
  // Answering from the stored report must not append another record either.
  assert.equal(await readFile(pedido.projeto, 'utf8'), antes);

  // The plan asks for `a.mov`, but the film on disk is `a.mp4`. Without it the stored report no
  // longer answers and the loop renders again, which makes two renders in all.
  await rm(join(dirname(pedido.projeto), 'a.mp4'));
  assert.equal((await executarPlanoComLaco(pedido, exato)).verificacao.jaAplicado, undefined);
  assert.equal(renders.length, 2);
  // The film still measures -14, now against -20. The single allowed pass ends the loop before a
  // correction is worked out, hence the empty `correcoes`.
  const outraMeta = await executarPlanoComLaco({ ...pedido, metas: { lufs: -20 }, passadas: 1 }, exato);
  assert.equal(outraMeta.verificacao.motivoParada, '1 passada(s) sem convergir: loudness — -14');
  assert.deepEqual(outraMeta.verificacao.passadas[0]!.correcoes, []);
});

test('a title that the editor saves during the first render is still there at the end', async (t) => {
  // The save lands between the plan's commit and the loop's next look at the project, whose
  // identity then no longer matches the one that the pass left. Starting again from the old state
  // would erase the title.
  fingirRender(t, ({ projeto }) => salvarTitulo(String(projeto)));
  for (const pedido of [await emUmProjeto(), emNenhum()]) {
    const { verificacao } = await executarPlanoComLaco(pedido, DOIS_ABAIXO);
    assert.deepEqual([verificacao.ok, verificacao.passadas.length], [false, 1]);
    assert.match(verificacao.motivoParada, /^o projeto foi alterado por outro programa durante o laço/);
    const { trilhas, historico } = await salvo(pedido.projeto);
    assert.equal(trilhas.at(-1)!.textos[0]!.texto, 'Meu título');
    assert.equal(historico!.length, 4);
    // The record carries the identity that was measured, not that of the project with the title,
    // so the stored report must not answer for it.
    assert.equal((await executarPlanoComLaco(pedido, DOIS_ABAIXO)).jaAplicado, undefined);
  }
});

test('a pass that fails is told in the report, whose final plan is the last one measured', async (t) => {
  const renders = fingirRender(t, () => {
    // `renders` already includes the render under way, so the third pass is the one that fails.
    if (renders.length === 3) throw new Error('disco cheio');
  });
  const pedido = await emUmProjeto();
  const { verificacao } = await executarPlanoComLaco(
    pedido,
    medindo(() => -15),
  );
  assert.match(verificacao.motivoParada, /^erro na passada 3: o projeto foi aplicado .* disco cheio/);
  // Passes 1 and 2 both measure -15 and have equally many faults. A tie goes to the later pass, so
  // the final plan is the second, which asked for -13.
  assert.equal(verificacao.planoFinal, verificacao.passadas[1]!.hash);
  assert.match(JSON.stringify(verificacao.planoFinalPassos), /"normalizar":-13/);
  assert.equal((await clipesSalvos(pedido.projeto)).length, 2);
});

test('a lever that makes the film worse is let go, and the better film and its project stay', async (t) => {
  fingirRender(t);
  const pedido = await emUmProjeto();
  // Placed before the cut, so that both halves inherit the limit of -2 that is checked at the end.
  pedido.plano.passos.unshift(...planoDe(['audio_clipe', { clipe: 0, limite: -2 }]).passos);
  const piorando: typeof medir = async (plano) => {
    const pico = {
      oraculo: 'picoReal',
      ok: false,
      bloqueia: true,
      medida: { dBTP: 0 },
      alvo: -1,
      mensagem: 'alto',
    };
    // True only for a corrected plan, which lowers the limit. Pass 2 then has two faults against
    // one in pass 1, so the peak's lever is barred and no other is left to try.
    const baixou = Number(passosDe(plano, 'audio_clipe')[0]!.args.limite) < -2;
    return [pico, ...(baixou ? [{ ...pico, oraculo: 'sincronia', mensagem: '' }] : [])];
  };
  const { verificacao } = await executarPlanoComLaco(pedido, piorando);
  const { motivoParada, aviso, planoFinal, planoOriginal } = verificacao;
  assert.match(motivoParada, /^reprovado sem alavanca: picoReal: alto — a correção anterior piorou o filme/);
  assert.match(aviso ?? '', /da passada 1, a que teve menos falhas$/);
  assert.equal(planoFinal, planoOriginal);
  // Nothing else may remain in the folder: the copies kept for going back are cleared when the
  // loop ends.
  assert.deepEqual(await readdir(dirname(pedido.projeto)), ['a.mp4', basename(pedido.projeto)]);
  assert.equal(await readFile(join(dirname(pedido.projeto), 'a.mp4'), 'utf8'), '1');
  assert.deepEqual(
    (await clipesSalvos(pedido.projeto)).map(({ audio }) => audio?.limite),
    [-2, -2],
  );
  assert.equal((await executarPlanoNucleo(pedido.projeto, pedido.plano)).resposta.jaAplicado, true);
});

test('an edit that fails in the second pass leaves the project of the first', async (t) => {
  fingirRender(t);
  const casos = [
    [await emUmProjeto(), cortarClipe],
    [emNenhum(), criarProjeto],
  ] as const;
  for (const [pedido, ferramenta] of casos) {
    // Calls are counted from 0, so 1 is the second call: the tool works in the first pass and
    // fails in the second. Each case mocks the tool that its own plan uses.
    t.mock.method(ferramenta, 'executar').mock.mockImplementationOnce(() => assert.fail('disco cheio'), 1);
    const { verificacao } = await executarPlanoComLaco(pedido, DOIS_ABAIXO);
    assert.match(verificacao.motivoParada, /^erro na passada 2: .*disco cheio.* continua como estava/);
    assert.equal((await executarPlanoNucleo(pedido.projeto, pedido.plano)).resposta.jaAplicado, true);
  }
});

test('an edit that the loop finds applied is never applied again: only its outputs are corrected', async (t) => {
  fingirRender(t);
  const picoAlto: typeof medir = async () => [
    { oraculo: 'picoReal', ok: false, bloqueia: true, medida: { dBTP: 0 }, alvo: -1, mensagem: '' },
  ];
  // Correcting the loudness changes only the render, so the loop can go on from the applied edit.
  // Correcting the peak changes `audio_clipe`, which would mean applying the edit again, so the
  // loop stops.
  const casos: [typeof medir, RegExp][] = [
    [DOIS_ABAIXO, /^convergiu na passada 2/],
    [picoAlto, /^a correção muda a edição, que já estava aplicada/],
  ];
  for (const [medicao, motivo] of casos) {
    const pedido = await emUmProjeto();
    pedido.plano.passos.unshift(...planoDe(['audio_clipe', { clipe: 0, modelo: 'voz' }]).passos);
    // Applies the plan before the loop sees it, which leaves the loop without a project from
    // before the edit.
    await executarPlanoNucleo(pedido.projeto, pedido.plano);
    assert.match((await executarPlanoComLaco(pedido, medicao)).verificacao.motivoParada, motivo);
    assert.equal((await clipesSalvos(pedido.projeto)).length, 2);
  }
});

test('a plan counts as applied after its correction, and remakes the corrected film', async (t) => {
  const renders = fingirRender(t);
  for (const pedido of [await emUmProjeto(), emNenhum()]) {
    await executarPlanoComLaco(pedido, DOIS_ABAIXO);
    const repetir = async () => (await executarPlanoNucleo(pedido.projeto, pedido.plano)).resposta;
    assert.equal((await repetir()).jaAplicado, true);
    await rm(join(dirname(pedido.projeto), 'a.mp4'));
    assert.equal((await repetir()).arquivosRefeitos, 1);
    // The first pass asks for no loudness, the second for -12, and remaking the deleted film uses
    // -12 again. `splice(0)` also empties the list for the next request.
    assert.deepEqual(
      renders.splice(0).map(({ normalizar }) => normalizar),
      [undefined, -12, -12],
    );
  }
});

test('the budget only decides whether another pass starts', async (t) => {
  let agora = 0;
  // The clock moves only when a film renders, so each pass takes exactly 40 seconds.
  t.mock.method(performance, 'now', () => agora);
  fingirRender(t, () => {
    agora += 40_000;
  });
  // Another pass starts if the time spent plus the length of the last pass fits the budget. After
  // pass 1 that is 40 + 40 = 80: 79 refuses, 80 just fits. With 30 the budget is already overrun,
  // and only then is the correction marked as not applied.
  const casos: [orcamentoSegundos: number, motivo: string, marcada?: true][] = [
    [
      30,
      'orçamento de 30 s estourado depois da passada 1 (40 s): a correção foi calculada mas não aplicada',
      true,
    ],
    [79, 'orçamento: 40 s gastos, a passada anterior levou 40 s e o teto é 79 s — não iniciei a passada 2'],
    [80, 'convergiu na passada 2'],
  ];
  for (const [orcamentoSegundos, motivo, marcada] of casos) {
    const { verificacao } = await executarPlanoComLaco({ ...emNenhum(), orcamentoSegundos }, DOIS_ABAIXO);
    const { correcoes, correcaoNaoAplicada } = verificacao.passadas[0]!;
    assert.deepEqual([verificacao.motivoParada, correcoes.length, correcaoNaoAplicada], [motivo, 1, marcada]);
  }
});

test('what was not measured is never approved', async (t) => {
  fingirRender(t);
  // A null keeps the usual plan, whose faked film cannot be measured. The other plans have no
  // render, or a step that is refused before anything runs, which leaves the list of oracles
  // empty.
  const casos: [Linha[] | null, RegExp, RegExp][] = [
    [[CORTAR], /^nenhum oráculo conseguiu medir/, /\(sem passo renderizar\): nada a medir/],
    [null, /^nenhum oráculo conseguiu medir/, /não mensurável: /],
    [[['audio_clipe', {}]], /^erro na passada 1: plano inválido, nada foi feito: /, /^\[\]$/],
  ];
  for (const [linhas, motivo, oraculos] of casos) {
    const pedido = { ...(await emUmProjeto()), ...(linhas && { plano: planoDe(...linhas) }) };
    const { verificacao } = await executarPlanoComLaco(pedido);
    assert.equal(verificacao.ok, false);
    assert.match(verificacao.motivoParada, motivo);
    assert.match(JSON.stringify(verificacao.oraculos), oraculos);
  }
});
