/*
 * Checks what leaves, moves up or stays when shots, pictures, sounds or titles are taken out of a
 * film. A film is written as short lines such as 'b 10-20', a name with its start and end in
 * seconds, in one list for each track. From these filme makes a project, removerClipes changes it
 * in place, and escrever writes it back as one string for each track, so that a case is just the
 * lines before and after. The tests on overlapping shots also use puxarDesde or durarMais to make
 * the overlap first.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { escrever, filme } from '../../testes/filme-escrito.ts';
import { dividirClipeEm } from '../clipes.ts';
import { normalizarTexto } from '../projeto.ts';
import { durarMais } from './durar-mais.ts';
import { puxarDesde } from './puxar.ts';
import { removerClipes } from './remover.ts';

/**
 * Three takes of ten seconds that touch. Once b is out, c begins at 10 instead of 20, and what
 * belongs to c comes ten seconds earlier with it.
 */
const TOMADAS = ['a 0-10', 'b 10-20', 'c 20-30'];

test('with a take goes what lay over it alone, and the rest keeps to its moment', () => {
  // A picture that only reaches over b loses the seconds it has there: 'mar 8-13' ends at 10, and
  // of 'sol 18-22' the part from 20 on is left, which comes to 10-12. The 0.2 seconds of 'mar
  // 10-20.2' over c are too little to stay. A voice isn't cut like that: dois leaves whole, and
  // tres, which had waited for it until 20.5, now begins with c at 10.
  const casos: [trilha: string, antes: string[], depois: string][] = [
    ['v2', ['mar 2-5', 'sol 12-15', 'lua 22-25'], 'mar 2-5, lua 12-15'],
    ['v2', ['mar 8-13', 'sol 18-22'], 'mar 8-10, sol 10-12'],
    ['v2', ['mar 10-20.2'], ''],
    ['v2', ['mar 6-10', 'mar 10-14'], 'mar 6-10'],
    ['s', ['sino 12-13', 'sino 22-23'], 'sino 12-13'],
    ['s', ['voz 0-9', 'outra 11-19', 'mais 21-29'], 'voz 0-9, mais 11-19'],
    ['s', ['voz 0-12', 'voz 12-16', 'voz 16-29'], 'voz 0-12, voz 12-16, voz 16-29'],
    ['s', ['canção 0-30'], 'canção 0-30'],
    // A sentence may go on a little over the next take.
    ['s', ['um 0-9', 'dois 10-20.5', 'tres 20.5-29'], 'um 0-9, tres 10-18.5'],
    ['s', ['um 0-3', 'dois 3-7', 'novo 4-6', 'tres 7-9.5'], 'um 0-3, dois 3-7, novo 4-6, tres 7-9.5'],
  ];
  for (const [id, antes, depois] of casos) {
    const projeto = filme({ v: TOMADAS, [id]: antes });
    const trilha = projeto.trilhas[0]!;
    removerClipes(projeto, [{ trilha, clipe: trilha.clipes[1]! }]);
    assert.deepEqual(escrever(projeto), ['a 0-10, c 10-20', depois], antes.join());
  }
});

test('a voice waits for the one before it, also on another track, and for no song', () => {
  // Without a, the film comes 6 seconds earlier. That would bring dois to 2.5, but um speaks until
  // 8, so dois plays at 8-12.5. Then mais would come to 8 and has to wait for dois on the other
  // track, until 12.5. The song runs until 9 and holds up nobody.
  const projeto = filme({
    v: ['a 0-6', 'b 6-10', 'c 10-20'],
    s: ['um 0-8', 'mais 14-16'],
    s2: ['dois 8.5-13'],
    s3: ['canção 0-9'],
  });
  // These captions name the recording in which they are heard, which tells that um and dois are
  // voices.
  const textos = ['um', 'dois'].map((nome) =>
    normalizarTexto({ texto: nome, inicio: 0, fim: 1, _ouvidaEm: `${nome}.mp4` }),
  );
  // The copied track needs a clip list of its own, or it would share that of the film.
  projeto.trilhas.push({ ...projeto.trilhas[0]!, id: 't', tipo: 'texto', clipes: [], textos });
  removerClipes(projeto, [{ trilha: projeto.trilhas[0]!, clipe: projeto.trilhas[0]!.clipes[0]! }]);
  assert.deepEqual(escrever(projeto), [
    'b 0-4, c 4-14',
    'um 0-8, mais 12.5-14.5',
    'dois 8-12.5',
    'canção 0-9',
    'um 0-1',
  ]);
});

test('who speaks on over a removed shot, or begins there, is seen again meanwhile', () => {
  const projeto = filme({ v: TOMADAS, s: ['a 0-13', 'c 18-30'] });
  const [{ clipes }, { clipes: sons }] = projeto.trilhas as [
    (typeof projeto.trilhas)[0],
    (typeof projeto.trilhas)[0],
  ];
  // Both pieces of c stay in step: the sound begins 2 seconds before the picture, and also 2
  // seconds earlier in the recording. So the picture can be shown from second 3 on, and c lasts 12
  // seconds, at 13-25. In the same way a is seen until its voice ends at 13.
  Object.assign(clipes[2]!, { entrada: 5, saida: 15 });
  Object.assign(sons[1]!, { entrada: 3, saida: 15 });
  for (const clipe of clipes) clipe.mudo = true;
  removerClipes(projeto, [{ trilha: projeto.trilhas[0]!, clipe: clipes[1]! }]);
  assert.deepEqual(escrever(projeto), ['a 0-13, c 13-25', 'a 0-13, c 13-25']);
});

test('a title that lay over a removed take alone leaves with it, but opens the film until another one does', () => {
  // When the first take goes, its title stays to open the film, as 'um 0.3-3' does. It leaves only
  // if a later title comes to the opening: 'dois 12-14' lands at 2-4, where um still stood. With a
  // and b both out, dois goes with b, três comes to 3-4, and um may stay.
  const casos: [saem: number[], antes: string[], depois: string][] = [
    [[1], ['um 0-3', 'dois 11-14', 'três 20-24'], 'um 0-3, três 10-14'],
    [[1], ['dois 10-20.4', 'três 21-24'], 'três 11-14'],
    [[1], ['longo 8-14', 'três 20-24'], 'longo 8-10, três 10-14'],
    [[1, 2], ['um 0-3', 'longo 18-23'], 'um 0-3'],
    [[0], ['um 0.3-3', 'três 20-24'], 'um 0.3-3, três 10-14'],
    [[0], ['um 0-3', 'dois 12-14'], 'dois 2-4'],
    [[0, 1], ['um 0-3', 'dois 12-14', 'três 23-24'], 'um 0-3, três 3-4'],
    [[2], ['um 0-3', 'fim 27-30'], 'um 0-3'],
    [[1], ['sempre 0-30'], 'sempre 0-20'],
  ];
  for (const [saem, antes, depois] of casos) {
    const projeto = filme({ v: TOMADAS, t: antes });
    const trilha = projeto.trilhas[0]!;
    removerClipes(
      projeto,
      saem.map((i) => ({ trilha, clipe: trilha.clipes[i]! })),
    );
    assert.equal(escrever(projeto)[1], depois, antes.join());
  }
});

test('a title ends with what is left of its shot, but goes on over the same recording', () => {
  // The second piece of a goes, and the film closes at 5. A title keeps what it had over the shots
  // that stay: 'um 4-10.3' has one second before the cut and 0.3 over b, so it ends at 5.3. Where
  // just 0.6 seconds would be left, it still lasts a full second, 4.4-5.4. If more of a follows,
  // the title keeps its whole length.
  const casos: [filme: string[], antes: string, depois: string][] = [
    [['a 0-5', 'a 5-10', 'b 10-20'], 'um 4-8', 'um 4-5'],
    [['a 0-5', 'a 5-10', 'b 10-20'], 'um 4.4-8', 'um 4.4-5.4'],
    [['a 0-5', 'a 5-10', 'b 10-20'], 'um 4-10.3', 'um 4-5.3'],
    [['a 0-5', 'a 5-10', 'a 10-20'], 'um 4-8', 'um 4-8'],
    [['a 0-5', 'a 5-6', 'a 6-12', 'b 12-20'], 'um 4-8', 'um 4-8'],
  ];
  for (const [v, antes, depois] of casos) {
    const projeto = filme({ v, t: [antes] });
    const trilha = projeto.trilhas[0]!;
    removerClipes(projeto, [{ trilha, clipe: trilha.clipes[1]! }]);
    assert.equal(escrever(projeto)[1], depois, v.join());
  }
});

test('a song under the only take stays, and an effect over it goes', () => {
  const projeto = filme({ v: ['a 0-30'], s: ['canção 0-28'], s2: ['sino 3-4'] });
  const trilha = projeto.trilhas[0]!;
  removerClipes(projeto, [{ trilha, clipe: trilha.clipes[0]! }]);
  assert.deepEqual(escrever(projeto), ['', 'canção 0-28', '']);
});

test('a picture that reaches beyond the end of the film takes nothing of it along', () => {
  // The picture covers all of b and outlasts the film by 1.9 seconds. Only the sound under it
  // leaves with it.
  const projeto = filme({ v: ['a 0-7', 'b 7-8'], v2: ['mar 6.9-9.9'], s: ['vento 7-10.5'] });
  const trilha = projeto.trilhas[1]!;
  removerClipes(projeto, [{ trilha, clipe: trilha.clipes[0]! }]);
  assert.deepEqual(escrever(projeto), ['a 0-7, b 7-8', '', '']);
});

test('a shot that was put among the takes leaves them as they are', () => {
  // The shot shares the track of the takes and covers b whole, lies inside it, or begins with a.
  // In none of these places may its leaving close a gap.
  for (const posto of ['rua 8-22', 'rua 12-15', 'rua 0-4']) {
    const projeto = filme({ v: [...TOMADAS, posto], v2: ['mar 12-14'] });
    const trilha = projeto.trilhas[0]!;
    removerClipes(projeto, [{ trilha, clipe: trilha.clipes.find(({ caminho }) => caminho === 'rua.mp4')! }]);
    assert.deepEqual(escrever(projeto), [TOMADAS.join(', '), 'mar 12-14'], posto);
  }
});

test('a shot that was laid over a take has its place once that is taken out, and keeps what lay there', () => {
  // A video keeps its length and c follows its end: 'novo 9-22' lasts 13 seconds, so it plays at
  // 10-23 and c begins at 23. A photo has no length of its own to keep and fills the place of b
  // exactly, 10-20, whether it was shorter or longer.
  const casos: [novo: string, depois: string][] = [
    ['novo 10.5-19.5', 'a 0-10, novo 10-19, c 19-29'],
    ['novo 9-22', 'a 0-10, novo 10-23, c 23-33'],
    ['novo 14-21', 'a 0-10, novo 10-17, c 17-27'],
    ['novo 10-20', 'a 0-10, novo 10-20, c 20-30'],
    ['foto 10-16', 'a 0-10, foto 10-20, c 20-30'],
    ['foto 10-24', 'a 0-10, foto 10-20, c 20-30'],
    // Wherever it was dropped, and however long it plays.
    ['foto 15-19', 'a 0-10, foto 10-20, c 20-30'],
    ['foto 18-22', 'a 0-10, foto 10-20, c 20-30'],
    ['novo 16-18', 'a 0-10, novo 10-12, c 12-22'],
    ['novo 18-29', 'a 0-10, novo 10-21, c 21-31'],
  ];
  for (const [novo, depois] of casos) {
    const projeto = filme({ v: [...TOMADAS, novo], v2: ['mar 11-14'], t: ['B 10.2-13'] });
    const trilha = projeto.trilhas[0]!;
    removerClipes(projeto, [{ trilha, clipe: trilha.clipes.find(({ caminho }) => caminho === 'b.mp4')! }]);
    assert.deepEqual(escrever(projeto), [depois, 'mar 11-14', 'B 10.2-13'], novo);
  }
});

test('a sentence that is taken out alone leaves the later ones with their shots, which need not wait for it', () => {
  // With dois gone, tres has nobody to wait for and goes back from 21 to the start of c at 20. The
  // title C lies over the film, not over the voice, and stays.
  const projeto = filme({ v: TOMADAS, s: ['um 0-9', 'dois 10-21', 'tres 21-29'], t: ['C 22-24'] });
  const trilha = projeto.trilhas[1]!;
  removerClipes(projeto, [{ trilha, clipe: trilha.clipes[1]! }]);
  assert.deepEqual(escrever(projeto), [TOMADAS.join(', '), 'um 0-9, tres 20-28', 'C 22-24']);
});

test('a sentence that was said anew over another one begins in its place, and that of the next shot with this', () => {
  // In the second case tres began at 20.2, while dois still spoke. It waited for nothing, so it
  // isn't pulled to 20 either.
  const casos: [antes: string[], depois: string][] = [
    [['um 0-9', 'dois 10-18', 'novo 13-21', 'tres 20-29'], 'um 0-9, novo 10-18, tres 20-29'],
    [['um 0-9', 'dois 10-21', 'tres 20.2-29'], 'um 0-9, tres 20.2-29'],
  ];
  for (const [antes, depois] of casos) {
    const projeto = filme({ v: TOMADAS, s: antes });
    const trilha = projeto.trilhas[1]!;
    removerClipes(projeto, [{ trilha, clipe: trilha.clipes[1]! }]);
    assert.equal(escrever(projeto)[1], depois);
  }
});

test('with a shot leave all sentences that it has, also of a film of two', () => {
  const projeto = filme({ v: ['a 0-10', 'b 10-20'], s: ['um 0-5', 'dois 5-10', 'tres 10-19'] });
  const trilha = projeto.trilhas[0]!;
  removerClipes(projeto, [{ trilha, clipe: trilha.clipes[0]! }]);
  assert.deepEqual(escrever(projeto), ['b 0-10', 'tres 0-9']);
});

test('a sentence stays with what the blade has left of its shot, also where the halves pass into each other', () => {
  for (const comum of [0, 0.4]) {
    const projeto = filme({ v: TOMADAS, s: ['um 0-9', 'dois 10-19', 'tres 20-29'] });
    const trilha = projeto.trilhas[0]!;
    const [, metade] = trilha.clipes;
    // The blade leaves 10-16 in metade and gives back the rest, which must be put into the track
    // before it can be pulled. At 0 puxarDesde moves nothing; at 0.4 the rest begins at 15.6,
    // under the end of the first half.
    const resto = dividirClipeEm(metade!, 16);
    trilha.clipes.splice(2, 0, resto);
    puxarDesde(projeto, { trilha, clipe: resto }, comum);
    removerClipes(projeto, [{ trilha, clipe: metade! }]);
    // Only the order of the sentences is checked: dois began with the half that goes, and must
    // still be there.
    assert.match(escrever(projeto)[1]!, /um .*dois .*tres /, `${comum}`);
  }
});

test('a take and its sentence leave together, in whatever order they were chosen', () => {
  for (const ordem of [
    [0, 1],
    [1, 0],
  ]) {
    const projeto = filme({
      v: [...TOMADAS, 'd 30-40'],
      s: ['um 0-9', 'dois 10-21', 'tres 21-29', 'quatro 30-39'],
    });
    // The second clip of each track: b and the sentence laid to it. As dois reached until 21, tres
    // would be held back if it still counted when the film closes.
    const alvos = projeto.trilhas.map((trilha) => ({ trilha, clipe: trilha.clipes[1]! }));
    removerClipes(
      projeto,
      ordem.map((i) => alvos[i]!),
    );
    assert.deepEqual(escrever(projeto), ['a 0-10, c 10-20, d 20-30', 'um 0-9, tres 10-18, quatro 20-29']);
  }
});

test('without a picture over the film nothing moves, and behind a sound what followed it without a gap', () => {
  // Behind a sound, a gap of one second is enough to end the row: 'tres 9-11' stays, and so does
  // quatro at 15. In the last case the sounds touch, but they begin close to 10 and 20, where the
  // takes do, so tres keeps to c.
  const casos: [trilha: string, antes: string[], depois: string][] = [
    ['v2', ['mar 2-5', 'sol 5-8', 'lua 8-11'], 'mar 2-5, lua 8-11'],
    ['s', ['um 2-5', 'dois 5-8', 'tres 8-11', 'quatro 15-18'], 'um 2-5, tres 5-8, quatro 15-18'],
    ['s', ['um 2-5', 'dois 5-8', 'tres 9-11'], 'um 2-5, tres 9-11'],
    // Each was laid to a take of its own.
    ['s', ['um 0-9.9', 'dois 9.9-19.8', 'tres 19.8-29'], 'um 0-9.9, tres 19.8-29'],
  ];
  for (const [id, antes, depois] of casos) {
    const projeto = filme({ v: TOMADAS, [id]: antes });
    const trilha = projeto.trilhas[1]!;
    removerClipes(projeto, [{ trilha, clipe: trilha.clipes[1]! }]);
    assert.deepEqual(escrever(projeto), [TOMADAS.join(', '), depois], antes.join());
  }
});

test('a title stays with its silent picture when the voice that is heard there moves up', () => {
  const projeto = filme({ v: TOMADAS, s: ['um 0-6', 'dois 6-12', 'tres 12-19'], t: ['B 13-16'] });
  // With no sound channels in the film, only the separate voices are heard. The title lies over
  // tres as well as over b, and must follow b.
  for (const clipe of projeto.trilhas[0]!.clipes) clipe._canais = 0;
  const trilha = projeto.trilhas[1]!;
  removerClipes(projeto, [{ trilha, clipe: trilha.clipes[1]! }]);
  assert.deepEqual(escrever(projeto).slice(1), ['um 0-6, tres 6-13', 'B 13-16']);
});

test('a title under a transition belongs to the shot that begins there', () => {
  // Each photo but the last lasts a second longer, so foto1 is still seen at 7-8 while foto2
  // begins. The title there counts as that of foto2: it moves up 3 seconds when foto1 goes, and
  // leaves with foto2.
  const casos: [shot: number, titulo: string, depois: string][] = [
    [1, 'rua 7-8', 'rua 4-5'],
    [2, 'rua 7-8', ''],
    [3, 'rua 9-10', 'rua 9-10'],
  ];
  for (const [i, titulo, depois] of casos) {
    const projeto = filme({ v: ['foto0 0-4', 'foto1 4-7', 'foto2 7-10', 'foto3 10-13'], t: [titulo] });
    const trilha = projeto.trilhas[0]!;
    for (const clipe of trilha.clipes.slice(0, -1)) {
      Object.assign(clipe, { transicao: 'fade', transicaoDuracao: 1 });
      durarMais(projeto, clipe, 1);
    }
    removerClipes(projeto, [{ trilha, clipe: trilha.clipes[i]! }]);
    assert.equal(escrever(projeto)[1], depois, `${i}`);
  }
});

test('what lies over the film goes along under transitions', () => {
  const projeto = filme({ v: TOMADAS, v2: ['mar 22-25'], s: ['voz 21-29'] });
  const trilha = projeto.trilhas[0]!;
  // The pulls add up: the first brings b and c 0.4 seconds earlier, the second c once more. What
  // lies over c therefore moves by 0.8, as mar does from 22 to 21.2.
  for (const i of [1, 2]) puxarDesde(projeto, { trilha, clipe: trilha.clipes[i]! }, 0.4);
  assert.deepEqual(escrever(projeto), ['a 0-10, b 9.6-19.6, c 19.2-29.2', 'mar 21.2-24.2', 'voz 20.2-28.2']);
});
