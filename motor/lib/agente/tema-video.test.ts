/*
 * Tests the parts that turn a topic into a video: the choice and history of variations, scripts,
 * music licences, credits and footage. Pure functions are checked through tables of input and
 * expected result, while the history, the music tags and the downloads work on real files in test
 * folders. Searches and downloads go to a fake stock service that one hook starts and another
 * closes. Refusals pass through one helper, which reduces a FalhaTema to its code and sentence for
 * comparison.
 */
import assert from 'node:assert/strict';
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { midia, pastaDeTeste, som } from '../../../testes/midia.ts';
import { type BancoFingido, CHAVE_DO_BANCO, fingirPexels } from '../../../testes/pexels.ts';
import { pastaDados } from '../sistema/plataforma.ts';
import { creditoPelasEtiquetas } from './tema-video/creditos.ts';
import {
  baixarPexels,
  buscarPexels,
  chaveTema,
  creditoDaMusica,
  escolherVariacao,
  FalhaTema,
  melhorArquivo,
  palavrasDeBusca,
  registrarVariacao,
  roteiroDeTexto,
  textoDeCreditos,
  validarRoteiro,
  videosDaPasta,
} from './tema-video.ts';

let banco: BancoFingido;
before(async () => {
  banco = await fingirPexels();
  // buscarPexels reads QB_PEXELS_BASE at each call, so settings made here, after the imports,
  // still count.
  Object.assign(process.env, banco.env);
});
after(() => banco.fechar());

/** The code and the sentence of the refusal. */
async function falha(trabalho: () => unknown): Promise<[string, string]> {
  // The call is made inside the try, so a synchronous throw is caught just like a rejected
  // promise.
  try {
    await trabalho();
  } catch (erro) {
    if (erro instanceof FalhaTema) return [erro.codigo, erro.message];
    // Any other error goes on to the test runner, so a crash can't pass for a refusal.
    throw erro;
  }
  throw new Error('nothing was refused');
}

test('a seed repeats a variation, and without one the last three structures of a topic are avoided', async () => {
  const historico = new Map([['plantas', ['pergunta', 'lista', 'historia', 'mito-verdade']]]);
  // Seeds ignore the history: 10 mod 7 is 3, the fourth structure. A draw first leaves out the
  // last three used, so 5 mod 4 picks the second of the remaining four, "erro-comum". "gatos" has
  // no history, and 5 mod 7 gives "historia". A structure asked for by name wins even when it was
  // used lately.
  const casos: [Parameters<typeof escolherVariacao>[0], string, string][] = [
    [{ semente: 0 }, 'pergunta', 'rapido'],
    [{ semente: 10 }, 'antes-depois', 'medio'],
    [{ semente: 22 }, 'erro-comum', 'rapido'],
    [{ sorteio: 5 }, 'erro-comum', 'rapido'],
    [{ sorteio: 5, estrutura: 'lista' }, 'lista', 'rapido'],
    [{ sorteio: 5, tema: 'gatos' }, 'historia', 'rapido'],
  ];
  for (const [escolha, estrutura, ritmo] of casos) {
    const variacao = escolherVariacao({ tema: 'Plantas!', historico, ...escolha });
    assert.deepEqual([variacao.estrutura.id, variacao.ritmo.id], [estrutura, ritmo], JSON.stringify(escolha));
  }
  assert.deepEqual(await falha(() => escolherVariacao({ estrutura: 'listas' })), [
    'estrutura',
    'estrutura "listas" não existe — as possíveis são pergunta, erro-comum, lista, antes-depois, mito-verdade, historia, passo-a-passo',
  ]);
});

test('the history keeps ten structures of a topic and 500 topics, also when several videos end at once', async () => {
  const arquivo = join(pastaDados(), 'tema-video.json');
  // With "mais antigo" in front, the file starts exactly at the limit of 500 topics.
  const cheio = Array.from({ length: 499 }, (_, i) => [`tema ${i}`, ['lista']]);
  mkdirSync(pastaDados(), { recursive: true });
  writeFileSync(arquivo, JSON.stringify(Object.fromEntries([['mais antigo', ['lista']], ...cheio])));
  await registrarVariacao('日本', 'lista');
  await registrarVariacao('Mais antigo', 'pergunta');
  const usadas = Array.from({ length: 11 }, (_, i) => `e${i}`);
  // Eleven calls start together on one file. Were their reads and writes to overlap, some
  // structures would be lost; all but the first must be there, in the order of the calls.
  await Promise.all(usadas.map((estrutura) => registrarVariacao('  Água na PLANTA!', estrutura)));

  const gravado = JSON.parse(readFileSync(arquivo, 'utf8'));
  assert.equal(chaveTema('  Água na PLANTA!'), 'agua na planta');
  assert.deepEqual(gravado['agua na planta'], usadas.slice(1));
  // These keys don't look like integers, so Object.keys gives them in file order and the first one
  // shows which end was trimmed.
  assert.deepEqual([Object.keys(gravado).length, Object.keys(gravado)[0]], [500, 'tema 0']);
});

test('a ready text becomes scenes that say all of it', async () => {
  // Each sentence has 70 characters: 66 letters, a space, a digit, "a" and a full stop. The digit
  // tells neighbours apart.
  const longa = (n: number) => `${'x'.repeat(66)} ${n % 10}a.`;
  const casos: [string, string[]][] = [
    ['Oi. Tudo  bem?\nVamos lá!', ['Oi. Tudo bem? Vamos lá!']],
    ['Custa R$ 1.500 em quobrin.com. Só hoje', ['Custa R$ 1.500 em quobrin.com. Só hoje']],
    ['植物に水をやる。「なぜ？」根が弱るから！', ['植物に水をやる。「なぜ？」根が弱るから！']],
    [`${'植'.repeat(30)}。${'物'.repeat(30)}！`, [`${'植'.repeat(30)}。`, `${'物'.repeat(30)}！`]],
    [`${longa(1)} "Será?" ${longa(2)}`, [longa(1), `"Será?" ${longa(2)}`]],
  ];
  // The dots in "1.500" and "quobrin.com" must not gain a space, and Japanese sentences join
  // without one. Two sentences of 31 ideographs stay apart, although Latin ones of that length
  // would share a scene.
  for (const [texto, falas] of casos)
    assert.deepEqual(
      roteiroDeTexto(texto).cenas.map(({ fala }) => fala),
      falas,
    );
  const vinte = Array.from({ length: 20 }, (_, i) => longa(i));
  const { cenas, titulo } = roteiroDeTexto(vinte.join(' '));
  // Twenty sentences have to fit twelve scenes: eight pairs of 70 + 1 + 70 = 141 characters, then
  // four single sentences, 8 × 2 + 4 = 20.
  assert.deepEqual(
    cenas.map(({ fala }) => fala.length),
    [...Array(8).fill(141), ...Array(4).fill(70)],
  );
  assert.equal(titulo, vinte[0]);
  // Longer words come first. "regar" and "matar" are equally long, and the earlier one takes the
  // last of three places.
  assert.equal(
    palavrasDeBusca('Como regar as plantas de apartamento sem matar'),
    'apartamento plantas regar',
  );
  assert.equal(palavrasDeBusca('Wie man die Zimmerpflanzen im Winter gießt'), 'zimmerpflanzen winter gießt');
  // Chinese and Japanese put no spaces between words, so these cases need real word segmentation;
  // the second argument limits the result to two words.
  assert.equal(palavrasDeBusca('冬天怎么给植物浇水？', 2), '冬天 植物');
  assert.equal(palavrasDeBusca('식물 물 주는 법'), '식물 주는');
  assert.equal(palavrasDeBusca('冬の植物に水をやる方法', 2), '植物 方法');
  assert.deepEqual((await falha(() => roteiroDeTexto(' ! … ')))[0], 'vazio');
  // One character over the limit, so the boundary itself is tested.
  assert.deepEqual(await falha(() => roteiroDeTexto('a'.repeat(4001))), [
    'longo',
    'o roteiro tem 4001 caracteres (máximo 4000) — divida em dois vídeos',
  ]);
});

test('of a written script only scenes that say something stay', async () => {
  const cena = { fala: ' Regue as plantas do apartamento ', busca: ' ' };
  // The entry without speech and the bare string drop out, which leaves 15 usable scenes, of which
  // the first 12 stay.
  const lido = validarRoteiro({
    cenas: [{ busca: 'x' }, cena, 'x', ...Array(14).fill({ fala: 'Oi', busca: 'cat' })],
  });
  assert.equal(lido.cenas.length, 12);
  // A blank search is replaced by words from the speech, and a missing title by the first scene's
  // speech.
  assert.deepEqual(lido.cenas[0], { fala: cena.fala.trim(), busca: 'apartamento plantas regue' });
  assert.deepEqual([lido.titulo, lido.chamada], [cena.fala.trim(), null]);
  assert.deepEqual(await falha(() => validarRoteiro({ cenas: [cena] })), [
    'roteiro',
    'o roteiro veio com 1 cena(s) — o mínimo é 2; tente de novo',
  ]);
});

test('the best file is the smallest in full HD, else the largest', () => {
  const arquivo = (width: unknown, height: number, file_type: string | null = 'video/mp4') => ({
    link: 'l',
    width,
    height,
    file_type,
  });
  // In the second case no file reaches 1080, so the target falls to the largest shorter side, 720;
  // a missing type is accepted there. In the third, webm is filtered out, and a width that is null
  // or a string counts as 0, which leaves nothing to choose.
  const casos: [object[], number | undefined][] = [
    [[arquivo(2160, 3840), arquivo(720, 1280), arquivo(1080, 1920)], 1920],
    [[arquivo(640, 360), arquivo(1280, 720, null)], 720],
    [[arquivo(1080, 1920, 'video/webm'), arquivo(null, 1920), arquivo('../1080', 1920)], undefined],
  ];
  for (const [arquivos, altura] of casos) assert.equal(melhorArquivo(arquivos)?.altura, altura);
});

test('the tags of a music file tell what its use asks for', async () => {
  // "CC BY-NC" matches the attribution pattern too, so these cases hold only while the restricted
  // pattern is tested first. "BY-SA" restricts neither commercial use nor editing and counts as
  // attribution.
  const casos: [string, string][] = [
    ['CC BY-NC 4.0', 'CC restrita'],
    ['CC BY-SA 4.0', 'CC BY'],
    ['Creative Commons Attribution-NonCommercial', 'CC restrita'],
    ['Creative Commons Attribution-NoDerivs 3.0', 'CC restrita'],
    ['https://creativecommons.org/licenses/by-nd/4.0/', 'CC restrita'],
    ['https://creativecommons.org/licenses/by/4.0/', 'CC BY'],
    ['Biblioteca de Áudio do YouTube', 'YouTube'],
    ['todos os direitos reservados', 'desconhecida'],
  ];
  for (const [comment, licenca] of casos)
    assert.equal(creditoPelasEtiquetas('a', new Map([['comment', comment]])).licenca, licenca, comment);

  const etiquetas = { title: 'Sol', artist: 'Ana', copyright: 'CC BY https://ana.exemplo/sol' };
  const metadados = Object.entries(etiquetas).flatMap(([nome, valor]) => ['-metadata', `${nome}=${valor}`]);
  const musica = await midia('sol.mp3', ['-i', await som(), ...metadados]);
  assert.equal(
    (await creditoDaMusica(musica)).credito,
    'Música: "Sol" — Ana (CC BY 4.0) https://ana.exemplo/sol',
  );
  // A credit given by the person is trimmed and wins over whatever the tags say.
  assert.equal((await creditoDaMusica(musica, ' Eu ')).credito, 'Eu');
});

test('the credits name each stock video once, and nobody that was not used', () => {
  const video = { id: 1, autor: 'Ana\nLima', url: 'https://banco/1' };
  // The repeated video is merged by its id, and the line break in the author's name becomes a
  // space so that each credit keeps to one line. Without a title or a call, the blank line that
  // would open the text is trimmed away.
  const casos: [Parameters<typeof textoDeCreditos>[0], string][] = [
    [
      {
        titulo: 'Sol',
        chamada: 'Siga',
        pexels: [video, { id: 2, autor: 'Rui', url: null }, video],
        musica: { credito: 'Música: x' },
      },
      'Sol\nSiga\n\nVídeos: Pexels (pexels.com)\n· Ana Lima — https://banco/1\n· Rui\nMúsica: x\nEditado no Quobrin.\n',
    ],
    [{ pexels: [video] }, 'Vídeos: Pexels (pexels.com)\n· Ana Lima — https://banco/1\nEditado no Quobrin.\n'],
    [{ titulo: 'Sol', trilhaIA: true }, 'Sol\n\nMúsica original gerada no Quobrin.\nEditado no Quobrin.\n'],
  ];
  for (const [creditos, texto] of casos) assert.equal(textoDeCreditos(creditos), texto);
});

test('the own videos come in the order in which people read their names', async () => {
  const pasta = join(pastaDeTeste(), 'material');
  mkdirSync(join(pasta, 'pasta.mp4'), { recursive: true });
  // Empty files will do, because only names and entry types are looked at. The folder called
  // "pasta.mp4", the hidden file and the text file must be left out, and "água" has to sort before
  // "b", which plain code unit order would not do.
  for (const nome of ['b 10.mp4', 'b 2.MOV', 'água.webm', '.x.mp4', 'a.txt'])
    writeFileSync(join(pasta, nome), '');
  assert.deepEqual(
    await videosDaPasta(pasta),
    ['água.webm', 'b 2.MOV', 'b 10.mp4'].map((nome) => join(pasta, nome)),
  );
  assert.deepEqual(await falha(() => videosDaPasta('/não/há')), [
    'pasta',
    'não consegui abrir a pasta de material: /não/há',
  ]);
});

test('a stock video is downloaded once, without the key, and only when it is one', async () => {
  const pasta = join(pastaDeTeste(), 'banco');
  // The default applies only to undefined, so null still reaches the check for a missing key, and
  // `buscar` can be passed as a callback without arguments.
  const buscar = (chave: string | null = CHAVE_DO_BANCO) =>
    buscarPexels({ busca: 'sol', chave, locale: 'pt-BR' });
  const [video] = await buscar();
  assert.deepEqual(banco.buscas, [
    { query: 'sol', orientation: 'portrait', per_page: '15', size: 'medium', locale: 'pt-BR' },
  ]);
  const arquivo = await baixarPexels(video!, pasta);
  assert.equal(arquivo, join(pasta, `pexels-${video!.id}-1920.mp4`));
  assert.equal(await baixarPexels(video!, pasta), arquivo);
  // Two calls but a single request: the second was answered by the file already in the folder.
  assert.deepEqual(banco.baixados, [`/filmes/portrait/${video!.id}.mp4`]);

  // Another id means another file name; with the same one, the stored file would be returned and
  // the failing answers below never requested.
  const outro = { ...video!, id: 7 };
  const responder = (status: number, texto = '{}') =>
    banco.atender((res) => res.writeHead(status).end(texto));
  const casos: [() => unknown, () => unknown, string, RegExp][] = [
    [() => banco.atender(null), () => buscar('errada'), 'chave', /^a chave do Pexels não foi aceita/],
    [
      () => banco.atender(null),
      () => buscar(null),
      'sem_chave_pexels',
      /^falta a chave do Pexels \(grátis em https/,
    ],
    [() => responder(429), buscar, 'cota', /200 por hora/],
    [() => responder(500), buscar, 'rede', /^o Pexels respondeu 500$/],
    [() => responder(200, '<html>'), buscar, 'rede', /^não consegui falar com o Pexels/],
    [() => banco.atender((res) => res.destroy()), buscar, 'rede', /^não consegui falar com o Pexels/],
    [() => responder(404), () => baixarPexels(outro, pasta), 'rede', /respondeu 404$/],
    [() => responder(200, '<html>'), () => baixarPexels(outro, pasta), 'rede', /não trouxe um vídeo/],
    [
      () => banco.atender((res) => res.destroy()),
      () => baixarPexels(outro, pasta),
      'rede',
      /caiu — tente de novo$/,
    ],
  ];
  // The cases run one after another because they share the fake service, whose answer is set just
  // before each request.
  for (const [preparar, pedir, codigo, frase] of casos) {
    preparar();
    const [dito, mensagem] = await falha(pedir);
    assert.equal(dito, codigo, mensagem);
    assert.match(mensagem, frase);
  }
  banco.atender(null);
  // A failed download must leave nothing behind, not even its provisional file, or a later film
  // could take it for a finished video.
  assert.deepEqual(readdirSync(pasta), [`pexels-${video!.id}-1920.mp4`]);
});
