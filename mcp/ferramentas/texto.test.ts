/*
 * Runs the card tool against project files on disk and judges it by two things: the answer it
 * gives an agent and the cards found in the saved file. Most cases call the tool twice on one
 * project, because the key kept in `pedido` decides whether the second call adds a card or changes
 * the one that is there. The order of calls within a test therefore matters, while each test makes
 * projects of its own. The warnings are matched word for word in places, so rewording one in the
 * tool breaks tests here.
 */
import assert from 'node:assert/strict';
import { writeFile } from 'node:fs/promises';
import { test } from 'node:test';
import { textosSobrepostos } from '../../motor/lib/letras/lugares.ts';
import { arquivoCom, chamar, clipeDe, recusa, salvo } from '../../testes/agente.ts';
import { removerClipe } from './clipes.ts';
import { importarSrt } from './legendas.ts';
import { adicionarTexto } from './texto.ts';

/**
 * Reads the file anew at each call, so a check sees what was saved and not what the tool answered.
 * The cards come track by track in stored order, which need not be the order of time.
 */
const cartelas = async (projeto: string) => (await salvo(projeto)).trilhas.flatMap(({ textos }) => textos);

test('a readable card is stored as sent, on a text track made for it', async () => {
  const projeto = await arquivoCom([{}]);
  // The start goes in as a string and has to be stored as the number 2.5, since the strict
  // comparison below tells the two apart.
  const { aviso, trilhas } = await chamar(adicionarTexto, {
    projeto,
    texto: 'Olha só',
    inicio: '2.5',
    fim: 5,
    posicao: 'topo',
  });
  assert.deepEqual([aviso, trilhas[1]?.tipo], [undefined, 'texto']);
  const { inicio, fim, posicao, animacao, cor, pedido } = (await cartelas(projeto))[0]!;
  // The animation and the colour weren't named, so these are the defaults. The last value is the
  // key: trimmed text, start and end, joined by bars.
  assert.deepEqual(
    [inicio, fim, posicao, animacao, cor, pedido],
    [2.5, 5, 'topo', 'surgir', '#FFFFFF', 'Olha só|2.5|5'],
  );
});

test('a card too short to read grows, and the warning tells both steps', async () => {
  const { aviso } = await chamar(adicionarTexto, {
    projeto: await arquivoCom([{}]),
    texto: 'Oi',
    inicio: 5,
    fim: 5.1,
  });
  // Normalizing first makes 5 → 5.1 into 5 → 5.3, then the reading rules stretch that to 5 → 6.
  // The first half appears only because the end moved by more than `FOLGA`.
  assert.match(
    aviso ?? '',
    /^o intervalo pedido \(5s → 5.1s\) era inválido; a cartela ficou de 5s a 5.3s; legibilidade: 1 estendida.* \(agora de 5s a 6s\)$/,
  );
});

test('a card that grows at the end of the film begins earlier, and the film gets no longer', async () => {
  // Its answers call it 8 s long.
  const projeto = await arquivoCom([{ clipes: [clipeDe(0, 7.996)] }]);
  // The film ends at 7.996 and the card at 8. That difference rounds to 0.00 in hundredths, so the
  // card counts as lying within the film and may be moved back.
  const args = { projeto, texto: 'Siga para mais dicas como esta', inicio: 7.4, fim: 8 };
  const { aviso, duracao } = await chamar(adicionarTexto, args);
  // Reading takes 1.5 s, which from 7.4 would end at 8.9. The 0.9 s beyond 8 is taken off both
  // ends, giving 6.5 → 8.
  assert.match(aviso ?? '', /^legibilidade: 1 estendida.* \(agora de 6.5s a 8s\)$/);
  assert.equal(duracao, 8);
  // In letters that need two cards.
  await chamar(adicionarTexto, { ...args, tamanho: 2.5 });
  // All pieces go back by the same amount, so the last one still ends at 8.
  const partes = await cartelas(projeto);
  assert.deepEqual([partes.length > 1, partes.at(-1)?.fim], [true, 8]);
  // Three seconds are enough for one word: nothing grows, so the start must stay at 5.
  const comTempo = await chamar(adicionarTexto, { ...args, texto: 'Siga', inicio: 5, posicao: 'topo' });
  assert.doesNotMatch(comTempo.aviso ?? '', /intervalo|legibilidade/);
  assert.equal((await cartelas(projeto)).find(({ texto }) => texto === 'Siga')?.inicio, 5);
  // Whoever wants a card after the last picture gets it there.
  assert.equal((await chamar(adicionarTexto, { ...args, inicio: 8, fim: 10 })).duracao, 10);
});

test('a long text is split, and asking again adds nothing, on any text track', async () => {
  const projeto = await arquivoCom([{}, { textos: [] }, { nome: 'Gancho', textos: [] }]);
  const args = { projeto, texto: 'uma frase bem comprida '.repeat(13), inicio: 0, fim: 3 };
  const { aviso } = await chamar(adicionarTexto, args);
  const partes = await cartelas(projeto);
  assert.match(
    aviso ?? '',
    new RegExp(`repartida.* \\(${partes.length} cartelas, de 0s a 1[45][\\d.]*s\\)$`),
  );
  // Each piece carries the key of the whole text, without the blank that `repeat` leaves at the
  // end.
  assert.deepEqual(new Set(partes.map(({ pedido }) => pedido)), new Set([`${args.texto.trim()}|0|3`]));
  // Repeats are looked for on all text tracks before the named track is even resolved, so naming
  // another one makes no second copy.
  assert.equal((await chamar(adicionarTexto, { ...args, trilha: 'Gancho' })).jaExistia, true);
  assert.deepEqual(await cartelas(projeto), partes);
});

test('a text with line breaks stays one card, and gets the time that reading it takes', async () => {
  const texto = 'Ingredientes:\n300 g de cogumelos\n2 xícaras de arroz\n1 cebola\nsal e pimenta a gosto';
  const args = { projeto: await arquivoCom([{}]), texto, inicio: 0, fim: 3 };
  const { aviso } = await chamar(adicionarTexto, args);
  assert.match(aviso ?? '', /^legibilidade: 1 estendida.* \(agora de 0s a 4[\d.]*s\)$/);
  // Here the existing card is fitted again, with the key passed as its text. The key still
  // contains the line breaks, and they are what keeps the card whole.
  await chamar(adicionarTexto, { ...args, tamanho: 1.5 });
  assert.deepEqual(
    (await cartelas(args.projeto)).map((cartela) => [cartela.texto, cartela.tamanho]),
    [[texto, 1.5]],
  );
});

test('a title over the whole film is one card, also one that was made longer by hand', async () => {
  const texto = 'Promoção de verão no bairro inteiro só até sexta-feira';
  const projeto = await arquivoCom([{ clipes: [clipeDe(0, 60)] }, { textos: [] }]);
  const emPartes = { projeto, texto, inicio: 0, fim: 6 };
  // The text alone would be split, but a piece of it would then stay for longer than
  // `LIMITES.durMax`, so the fitting is done again without limits.
  await chamar(adicionarTexto, { projeto, texto, inicio: 0, fim: 60 });
  assert.deepEqual(
    (await cartelas(projeto)).map((cartela) => [cartela.texto, cartela.fim]),
    [[texto, 60]],
  );
  await chamar(adicionarTexto, emPartes);
  // The 60 s title doesn't match an end of 6, so it stays, and the new call adds at least two
  // pieces.
  assert.equal((await cartelas(projeto)).length > 2, true);

  const curto = { projeto: await arquivoCom([{ textos: [] }]), texto: 'Só até sexta', inicio: 0, fim: 3 };
  await chamar(adicionarTexto, curto);
  const aberto = await salvo(curto.projeto);
  // Only the end changes. The key still says 0 → 3, which is how the next call finds the card, and
  // its 20 s must survive the new colour.
  aberto.trilhas[0]!.textos[0]!.fim = 20;
  await writeFile(curto.projeto, JSON.stringify(aberto));
  await chamar(adicionarTexto, { ...curto, cor: '#FFCC00' });
  assert.deepEqual(
    (await cartelas(curto.projeto)).map((cartela) => [cartela.texto, cartela.fim, cartela.cor]),
    [['Só até sexta', 20, '#FFCC00']],
  );
});

test('a title that has moved along with its film, or was corrected, is named as it stands', async () => {
  const titulo = { texto: 'Até amanhã', inicio: 2, fim: 5, origem: 'titulo' };
  // The first key has the right text but the times from before the move; the second has the right
  // times but the old wording. Both must be matched by what the card says and where it stands now,
  // and then recoloured without a second card.
  for (const pedido of ['Até amanhã|4.5|7.5', 'Tchau|2|5']) {
    const projeto = await arquivoCom([{ textos: [{ ...titulo, pedido }] }]);
    await chamar(adicionarTexto, { projeto, texto: 'Até amanhã', inicio: 2, fim: 5, cor: '#FFCC00' });
    assert.deepEqual(
      (await cartelas(projeto)).map(({ cor }) => cor),
      ['#FFCC00'],
    );
  }
});

test('the same text with another look changes the card that is there', async () => {
  const args = {
    projeto: await arquivoCom([{}]),
    texto: 'Nunca guarde a banana na geladeira',
    inicio: 0,
    fim: 3,
  };
  await chamar(adicionarTexto, { ...args, estilo: 'caixa', posicao: 'topo' });
  const { jaExistia, aviso } = await chamar(adicionarTexto, { ...args, tamanho: 2.5, posicao: 'topo' });
  assert.equal(jaExistia, true);
  // `posicao` was named again with the value it already had, so only the size is reported.
  assert.match(aviso ?? '', /já estava no projeto — mudei nela: tamanho$/);
  const partes = await cartelas(args.projeto);
  // So large, it no longer fits on two lines.
  assert.equal(partes.length > 1, true);
  // `estilo` wasn't named in the second call, yet each new piece must keep it.
  for (const { estilo, posicao, tamanho } of partes)
    assert.deepEqual([estilo, posicao, tamanho], ['caixa', 'topo', 2.5]);
  // Without any visual field there is nothing to change, even though the look differs from the
  // defaults.
  assert.match((await chamar(adicionarTexto, args)).aviso ?? '', /não repeti$/);
});

test('another hook names the one that is still shown, which then goes whole and moves nothing', async () => {
  // Marked as captions, these must not be reported as hooks, though they are on screen at the same
  // time.
  const fala = { texto: 'da fala', inicio: 2, fim: 4, origem: 'legenda', pedido: 'x' };
  const projeto = await arquivoCom([
    { clipes: [clipeDe(0, 30)] },
    { textos: [fala, { ...fala, inicio: 4, fim: 6 }] },
  ]);
  const gancho = { projeto, inicio: 0, fim: 6 };
  await chamar(adicionarTexto, { ...gancho, texto: 'um gancho que não cabe numa cartela só '.repeat(4) });
  const novo = await chamar(adicionarTexto, { ...gancho, texto: 'Outro gancho' });
  // The index counts cards by start time. The old hook was stored after the captions but starts at
  // 0, so it is number 0, and this is the reference that `removerClipe` takes next.
  const [, lugar] = /mostra também "um gancho[^"]*" \((.*?)\)/.exec(novo.aviso ?? '') ?? [];
  assert.equal(lugar, 'trilha:"t1", clipe:0');
  const { aviso, moveu } = await chamar(removerClipe, { projeto, trilha: 't1', clipe: 0 });
  assert.match(aviso ?? '', /^as \d partes deste texto saíram juntas$/);
  assert.equal(moveu, undefined);
  // With the old hook gone, card 1 is the caption at 2 s. The other caption shares its key but
  // must remain, and stay at 4 even with `fechar`.
  await chamar(removerClipe, { projeto, trilha: 't1', clipe: 1, fechar: true });
  assert.deepEqual(
    (await cartelas(projeto)).map(({ texto, inicio }) => [texto, inicio]),
    [
      ['Outro gancho', 0],
      ['da fala', 4],
    ],
  );
  assert.match(
    await recusa(removerClipe, { projeto, trilha: 't1', clipe: 2 }),
    /^cartela 2 não existe .*tem 2/,
  );
});

test('a hook and captions stand apart in every format, whichever came first', async () => {
  const texto = 'Três erros de quem começa hoje';
  const legenda = '00:00:00,200 --> 00:00:03,000\nUMA LEGENDA BEM NO CENTRO\n';
  for (const formato of ['9:16', '1:1', '4:5', '16:9'])
    for (const ganchoAntes of [true, false]) {
      const projeto = await arquivoCom([{}], { formato });
      const arquivo = projeto.replace('.qbrn.json', '.srt');
      await writeFile(arquivo, legenda);
      // Neither place nor size is named, which leaves the tool free to choose both; a named
      // `posicao` would skip that search.
      const gancho = () => chamar(adicionarTexto, { projeto, texto, inicio: 0, fim: 3 });
      if (ganchoAntes) await gancho();
      const { aviso = '' } = await chamar(importarSrt, { projeto, arquivo, posicao: 'centro', tamanho: 1 });
      if (!ganchoAntes) await gancho();
      const caso = `${formato} ${ganchoAntes}`;
      // Only a hook that was there before the import can be named in its warning. One that comes
      // later has to find a free place by itself.
      assert.equal(/"Três erros de .* posicao:"topo"/.test(aviso), ganchoAntes, caso);
      assert.equal(await textosSobrepostos(await salvo(projeto)), null, caso);
    }
});

test('an empty interval, a missing font and a track of clips are refused', async () => {
  // A valid call, of which each case below spoils one field, so that the refusal can come from
  // that field alone.
  const pedido = { projeto: await arquivoCom([{}]), texto: 'Oi', inicio: 1, fim: 2 };
  const casos: [object, RegExp][] = [
    [{ texto: ' ' }, /^texto está em branco/],
    [{ fim: 1 }, /^fim=1 tem de ser MAIOR que inicio=1 /],
    [{ fonte: 'sumida' }, /^fonte "sumida" não está instalada/],
    [{ trilha: 0 }, /^a trilha "Vídeo 1" é de video; cartela só entra em trilha de texto/],
  ];
  for (const [args, frase] of casos)
    assert.match(await recusa(adicionarTexto, { ...pedido, ...args }), frase);
});
