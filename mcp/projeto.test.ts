/*
 * Checks what the tools share for work on a project: opening and saving its file, finding tracks
 * and clips, summing it up, and keeping times in order after a change. The file tests write
 * projects to disk and go through carregar or editar. The others build a project in memory, hand
 * it to the function under test and look at the result. Functions that move or trim things change
 * that object in place, so a later check in the same test may start from what an earlier call
 * left.
 */
import assert from 'node:assert/strict';
import { mkdir, utimes, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { test } from 'node:test';
import { seguintesDe } from '../comum/cortes.ts';
import type { Clipe, Projeto } from '../comum/projeto.ts';
import { salvar } from '../motor/lib/filme/projeto.ts';
import { pastaProjetos } from '../motor/lib/sistema/pastas.ts';
import { arquivoCom, clipeDe, type Esboco, pastaNova, projetoCom, salvo } from '../testes/agente.ts';
import { som, video } from '../testes/midia.ts';
import { naChamada } from './chamada.ts';
import {
  acharAlvo,
  acharClipe,
  acharTrilha,
  acomodarTransicao,
  carregar,
  conferirFimDasCartelas,
  desencavalarLegendas,
  deslocarSeguintes,
  editar,
  reencontrar,
  resumo,
} from './projeto.ts';

const legenda = (inicio: number, fim: number, campos = {}) => ({ inicio, fim, origem: 'legenda', ...campos });
/**
 * Reads the last track only, so a test puts the cards it asks about there. A defined fimOriginal
 * tells that the end was trimmed and can come back.
 */
const fins = ({ trilhas }: Projeto) =>
  trilhas.at(-1)!.textos.map(({ fim, fimOriginal }) => [fim, fimOriginal]);

test('a project that cannot be opened is refused with the reason', async () => {
  const arquivo = await arquivoCom([{}]);
  await writeFile(arquivo, '{');
  await assert.rejects(carregar(arquivo), /está corrompido \(.{1,80}\)\. Restaure de um backup/);
  await writeFile(arquivo, '{"versao":99}');
  await assert.rejects(
    carregar(arquivo),
    /^Error: o projeto "filme.qbrn.json" foi salvo por uma versão mais nova/,
  );
});

test('a missing project is refused with the newest ones that the call may read', async () => {
  const [pasta, outra] = [pastaProjetos(), pastaNova()];
  await mkdir(pasta, { recursive: true });
  const [ontem, hoje] = ['ontem', 'hoje'].map((nome) => join(pasta, `${nome}.qbrn.json`)) as [string, string];
  for (const arquivo of [hoje, ontem]) await salvar(projetoCom([{}]), arquivo);
  // Sets the file that was saved last to one second after the start of 1970, so the expected order
  // can only come from the modification time.
  await utimes(ontem, 1, 1);
  const nada = join(outra, 'nada.qbrn.json');
  // The second call may read only the other folder, and the message must not name projects outside
  // it.
  const casos: [pastas: string[] | undefined, citados: string][] = [
    [undefined, `. Os mais recentes na pasta de projetos: ${hoje}; ${ontem}`],
    [[outra], ''],
  ];
  for (const [pastas, citados] of casos)
    await assert.rejects(
      naChamada(pastas ? { pastas } : {}, () => carregar(nada)),
      { message: `projeto não existe: ${nada}${citados}` },
    );
});

test('a change is repeated on what somebody else saved meanwhile, three times at most', async () => {
  // The callback runs once and is repeated up to three times. With three foreign saves the name
  // goes a, aa, aaa, and the fourth run writes aaa!. With four, that run is overtaken too, and the
  // file keeps only what the others wrote.
  for (const alheias of [3, 4]) {
    const arquivo = await arquivoCom([{}]);
    let feitas = 0;
    const edicao = editar(arquivo, async (projeto) => {
      if (feitas++ < alheias) await salvar({ ...projeto, nome: `${projeto.nome}a` }, arquivo);
      projeto.nome += '!';
    });
    if (alheias === 3) await edicao;
    else await assert.rejects(edicao, /o projeto mudou enquanto eu gravava — tente de novo/);
    assert.equal((await salvo(arquivo)).nome, alheias === 3 ? 'aaa!' : 'aaaa');
  }
});

test('files are measured once and photos never; the clip of a lost file stops every edit but its removal', async () => {
  const clipes = [
    { caminho: await som() },
    { caminho: await video({ tom: 0, largura: 64, altura: 64 }) },
    { caminho: '/foto.png', inicio: 1 },
    { caminho: '/sumiu.mp4', inicio: 9 },
  ];
  const arquivo = await arquivoCom([{ clipes }]);
  const renomear = (projeto: Projeto) => Object.assign(projeto, { nome: 'novo' });
  await assert.rejects(editar(arquivo, renomear), /não consegui ler "sumiu.mp4"/);
  assert.equal((await salvo(arquivo)).nome, '');
  // The files are looked at as the edit leaves the project: renaming keeps the lost clip and is
  // refused, while this edit takes it out and is saved.
  assert.equal((await editar(arquivo, ({ trilhas }) => ({ saiu: trilhas[0]!.clipes.pop() }))).duracao, 5);
  assert.deepEqual(
    (await salvo(arquivo)).trilhas[0]!.clipes.map(({ _duracaoArquivo, _canais }) => [
      _duracaoArquivo,
      _canais,
    ]),
    [
      [1, undefined],
      [1, 0],
      [undefined, undefined],
    ],
  );
});

test('the summary keeps the indices of tracks, and names only what is switched on', () => {
  const clipes = [clipeDe(0, 4, { velocidade: 2, fadeEntrada: 1, saida: null }), clipeDe(2.004, 1)];
  const projeto = projetoCom([
    { clipes },
    { tipo: 'audio' },
    { mudo: true, textos: [{ texto: 'oi', fim: 7 }] },
  ]);
  const { duracao, trilhas } = JSON.parse(JSON.stringify(resumo(projeto, '/a')));
  assert.equal(duracao, 7);
  assert.deepEqual(trilhas[0].clipes, [
    { indice: 0, arquivo: 'a.mp4', inicio: 0, duracao: 2, corte: '0.00–fim', aplicado: ['2×', 'fade 1s/0s'] },
    { indice: 1, arquivo: 'a.mp4', inicio: 2, duracao: 1, corte: '0.00–1.00' },
  ]);
  const textos = [{ indice: 0, texto: 'oi', de: 0, ate: 7, animacao: 'surgir' }];
  // The empty audio track is left out, yet the text track keeps index 2, the one by which
  // acharTrilha finds it.
  assert.deepEqual(trilhas.slice(1), [
    { indice: 2, id: 't2', tipo: 'texto', nome: 'Texto 3', mudo: true, clipes: [], textos },
  ]);
  const cheio = clipeDe(0, 4, {
    velocidade: 2,
    envelopeVelocidade: '0:1,4:0.5',
    suave: true,
    esticarX: 1.5,
    rosto: { chaves: [{ t: 0, x: 0.5, y: 0.5 }] },
    recorte: { modo: 'pessoa', mascara: '/m.mov', inverter: false, suavizar: 0, expandir: 0 },
    chroma: { cor: '#00FF00', similaridade: 0.2, suavidade: 0, despill: true },
  });
  assert.deepEqual(resumo(projetoCom([{ clipes: [cheio] }]), '/a').trilhas[0]?.clipes[0]?.aplicado, [
    ...['rampa de velocidade', 'suave', 'esticado 1.5×1'],
    ...['segue o rosto', 'fundo recortado', 'fundo #00FF00 tirado'],
  ]);
  // A song stops where the film does.
  const musica = { tipo: 'audio' as const, clipes: [clipeDe(0, 90)] };
  assert.equal(resumo(projetoCom([{ clipes }, musica]), '/a').duracao, 3);
});

test('the summary tells why a track is heard low or not at all, and nothing of a line that changes nothing', () => {
  const clipes = [clipeDe(0, 4)];
  // The first envelope stays at 1 throughout and isn't told; the second falls to 0.3 and is. Both
  // sound tracks are lowered under Fala, which isn't lowered under itself.
  const projeto = projetoCom(
    [
      { clipes, nome: 'Fala' },
      ...['0:1,4:1', '0:1,2:0.3'].map((envelope) => ({ tipo: 'audio', clipes, envelope }) as const),
    ],
    { audio: { ducking: true, duckingTrilha: 't0', normalizar: null } },
  );
  const doSom = () =>
    resumo(projeto, '/a').trilhas.map(({ oculta, volumeNoTempo, calada, baixaSob }) =>
      [oculta, volumeNoTempo, calada, baixaSob].join('|'),
    );
  assert.deepEqual(doSom(), ['|||', '|||Fala', '|0s 1, 2s 0.3||Fala']);
  Object.assign(projeto.trilhas[0]!, { solo: true, oculta: true });
  assert.deepEqual(doSom()[0], 'true|||');
  assert.match(doSom()[1]!, /^\|\|a trilha "Fala" está em solo\|$/);
});

test('an id or a name wins over an index', () => {
  const projeto = projetoCom([{ clipes: [clipeDe(0, 1)] }, {}, { nome: '1' }]);
  // The number 1 is an index, but the text '1' is first taken as a name and finds the third track.
  // No track is called '0', so that text falls back to the index.
  assert.deepEqual(
    [undefined, 1, '1', '0', 't1'].map((ref) => acharTrilha(projeto, ref).id),
    ['t0', 't1', 't2', 't0', 't1'],
  );
  assert.throws(() => acharTrilha(projeto, '', 'audio'), { message: 'o projeto não tem trilha de audio' });
  for (const indice of [0.5, -1, 'length'])
    assert.throws(() => acharClipe(projeto.trilhas[0]!, indice), {
      message: `clipe ${indice} não existe na trilha t0 (tem 1)`,
    });
});

test('a clip is found again by its id, else by track, file and cut, and never guessed', () => {
  const id = { id: 'c1' };
  // The clip from before lies at 5 on the first track and plays 0 to 4 of its file; null stands
  // for a refusal. Where two clips share its id, the cut decides, so 7 is found. Halves of 0–2 and
  // 2–4 fit no longer, and a stranger with the right cut doesn't help while the id still exists.
  // Without an id, equal clips are told apart by _id, then by the old start. An equal clip on
  // another track doesn't count.
  const casos: [antes: Partial<Clipe>, agora: Esboco[], inicio: number | null][] = [
    [id, [{ clipes: [clipeDe(0, 4)] }, { clipes: [clipeDe(9, 2, id)] }], 9],
    [id, [{ clipes: [clipeDe(0, 2, id), clipeDe(7, 4, id)] }], 7],
    [id, [{ clipes: [clipeDe(0, 2, id), clipeDe(2, 4, { ...id, entrada: 2 })] }], null],
    [id, [{ clipes: [clipeDe(0, 2, id), clipeDe(2, 4, { ...id, entrada: 2 }), clipeDe(6, 4)] }], null],
    [{}, [{ clipes: [clipeDe(0, 4, { caminho: '/b.mp4' }), clipeDe(6, 4)] }], 6],
    [{}, [{ clipes: [clipeDe(0, 4), clipeDe(5, 4)] }], 5],
    [{ _id: 'k' }, [{ clipes: [clipeDe(5, 4), clipeDe(9, 4, { _id: 'k' })] }], 9],
    [{}, [{ clipes: [clipeDe(0, 4), clipeDe(9, 4)] }], null],
    [{}, [{}, { clipes: [clipeDe(5, 4)] }], null],
  ];
  for (const [campos, agora, inicio] of casos) {
    const antes = acharAlvo(projetoCom([{ clipes: [clipeDe(5, 4, campos)] }]), { clipe: 0 });
    const achar = () => reencontrar(projetoCom(agora), antes).clipe.inicio;
    if (inicio === null) assert.throws(achar, /foi removido ou dividido/);
    else assert.equal(achar(), inicio);
  }
});

test('a caption ends where the next at its place begins, and gets its end back when there is room', () => {
  // The first caption is cut to 1, where the third card begins; the card from 0.5 to 6 is no
  // caption, so it neither cuts nor is cut. The one at 4 ends at 4.2, but the last one stands at
  // the top and leaves its neighbour's end at 5.
  const textos = [
    ...[legenda(0, 1.5), { inicio: 0.5, fim: 6 }, legenda(1, 2), legenda(4, 5), legenda(4.2, 5)],
    legenda(4.6, 6, { posicao: 'topo' }),
  ];
  const projeto = projetoCom([{ textos }]);
  desencavalarLegendas(projeto);
  // As the next reading finds them: the model stretches short cards.
  assert.deepEqual(fins(projetoCom(projeto.trilhas)), [
    [1, 1.5],
    [6, undefined],
    [2, undefined],
    [4.2, 5],
    [5, undefined],
    [6, undefined],
  ]);
  // With the next caption at 1.6 the remembered end 1.5 fits again, so it is restored and the
  // memory cleared.
  projeto.trilhas[0]!.textos[2]!.inicio = 1.6;
  desencavalarLegendas(projeto);
  assert.deepEqual(fins(projeto)[0], [1.5, undefined]);
});

test('a card that crosses the end of the video is trimmed reversibly, and one after it is reported', () => {
  const textos = [
    { texto: 'cruza', inicio: 9, fim: 12 },
    { inicio: 11.5, fim: 13 },
  ];
  assert.equal(conferirFimDasCartelas(projetoCom([{ textos }])), undefined);
  // The card passes the end of the video by only 0.003 s, which is too little to trim or report.
  const rente = projetoCom([{ clipes: [clipeDe(0, 20, { saida: 9.997 })] }, { textos: [{ fim: 10 }] }]);
  assert.equal(conferirFimDasCartelas(rente), undefined);
  const projeto = projetoCom([{ clipes: [clipeDe(0, 20, { saida: 10 })] }, { textos }]);
  assert.equal(
    conferirFimDasCartelas(projeto),
    '1 cartela(s) passavam do fim do vídeo (10.00 s) e foram aparadas nele: "cruza" 12.00→10.00 s. 1 cartela(s) ficam INTEIRAS depois do fim do vídeo (10.00 s), até 13.00 s: o render teria 3.00 s de PRETO no final — mova-as com adicionar_texto/importar_srt dentro de 0–10.00 s ou remova-as',
  );
  // Goes on with the card already trimmed to 10. A video of 11 s lets it grow to 11 while it still
  // remembers 12; at 13 s it has its full end back and nothing left to remember.
  for (const [saida, fim, original] of [
    [11, 11, 12],
    [13, 12, undefined],
  ] as const) {
    projeto.trilhas[0]!.clipes[0]!.saida = saida;
    conferirFimDasCartelas(projeto);
    assert.deepEqual(fins(projeto)[0], [fim, original]);
  }
});

test('a ripple moves what follows on every track, and cards with the ends that they remember', () => {
  const projeto = projetoCom([
    { clipes: [clipeDe(0, 4), clipeDe(4.999, 1)] },
    { tipo: 'audio', clipes: [clipeDe(6, 1)] },
    { textos: [legenda(4, 6)] },
    { textos: [legenda(5, 6, { fimOriginal: 6.5 })] },
  ]);
  assert.equal(deslocarSeguintes(projeto, projeto.trilhas[0]!, 5, 0.0005), 0);
  // The clip at 4.999 counts as beginning at 5, and with the sound at 6 and the caption at 5 that
  // makes three. The caption at 4 began earlier and stays. A shift of half a millisecond, as
  // above, moves nothing.
  assert.equal(deslocarSeguintes(projeto, projeto.trilhas[0]!, 5, -1), 3);
  assert.equal(projeto.trilhas[1]!.clipes[0]!.inicio, 5);
  assert.deepEqual(fins(projeto), [[5, 5.5]]);
});

test('linked sound that begins before its film loses what would lie before the start', () => {
  const grupo = { grupo: 'g' };
  const projeto = projetoCom([
    { clipes: [clipeDe(4, 8, { ...grupo, entrada: 2 })] },
    { tipo: 'audio', clipes: [clipeDe(3, 8, { ...grupo, entrada: 1 })] },
  ]);
  // The sound begins at 3, before the point of the ripple, but moves because it shares the group
  // of the film. It would land at -1, so it starts at 0 and its entrada goes from 1 to 2. Both
  // then play second 2 of their files at 0, in step as before.
  assert.equal(deslocarSeguintes(projeto, projeto.trilhas[0]!, 4, -4), 2);
  assert.deepEqual(
    projeto.trilhas.map(({ clipes: [clipe] }) => [clipe!.inicio, clipe!.entrada]),
    [
      [0, 2],
      [0, 2],
    ],
  );
});

test('a transition pulls or pushes the next clip, and a cut only pushes', () => {
  // The first clip ends at 3. A fade sets the next one at 2.68 whether it lay too far off or too
  // far in; the overlap is 0.32 s because that clip lasts only 0.4 s. A cut moves 2.68 up to 3 but
  // leaves the gap before 5 alone.
  const casos: [transicao: string, antes: number, depois: number][] = [
    ['fade', 5, 2.68],
    ['fade', 1, 2.68],
    ['corte', 2.68, 3],
    ['corte', 5, 5],
  ];
  for (const [transicao, antes, depois] of casos) {
    const projeto = projetoCom([{ clipes: [clipeDe(0, 3, { transicao }), clipeDe(antes, 0.4)] }]);
    const alvo = acharAlvo(projeto, { clipe: 0 });
    const { trilha, clipe } = alvo;
    acomodarTransicao(projeto, trilha, clipe);
    assert.equal(trilha.clipes[1]!.inicio, depois);
    // A clip pulled to 2.68 begins before the end at 3 and must still count as following, or a
    // later ripple would leave it behind.
    assert.deepEqual(seguintesDe(projeto, alvo, 3), [trilha.clipes[1]]);
  }
});

test('separated sounds cross while their pictures do', () => {
  const tomadas = () => [clipeDe(0, 3, { grupo: 'a' }), clipeDe(3, 3, { grupo: 'b' })];
  const projeto = projetoCom([{ clipes: tomadas() }, { tipo: 'audio', clipes: tomadas() }]);
  const [imagem, som] = projeto.trilhas.map(({ clipes }) => clipes[0]!);
  // The second round works on what the first left, so going back to a cut must also take the fade
  // off the sound.
  for (const [transicao, cruzam] of [
    ['dissolver', 'fade'],
    ['corte', 'corte'],
  ] as const) {
    imagem!.transicao = transicao;
    acomodarTransicao(projeto, projeto.trilhas[0]!, imagem!);
    assert.equal(som!.transicao, cruzam);
  }
});

test('of two pictures over the film, a transition pulls the second one only if it touches the first', () => {
  // The first picture ends at 3. The second is pulled to 2.6 when it begins right there, but a
  // start at 9 is kept, unlike on the film's own track, where a fade closes the gap.
  for (const [antes, depois] of [
    [3, 2.6],
    [9, 9],
  ]) {
    const fade = clipeDe(0, 3, { transicao: 'fade' });
    const projeto = projetoCom([{ clipes: [clipeDe(0, 20)] }, { clipes: [fade, clipeDe(antes!, 3)] }]);
    const { trilha, clipe } = acharAlvo(projeto, { trilha: 1, clipe: 0 });
    acomodarTransicao(projeto, trilha, clipe);
    assert.equal(trilha.clipes[1]!.inicio, depois);
  }
});
