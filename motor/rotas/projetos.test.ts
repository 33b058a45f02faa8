/*
 * Checks how projects are saved, opened, followed, continued and listed, mostly over HTTP against
 * one engine that all tests share. A few tests call the saving functions directly, to replace a
 * system call or to control the order of two saves. The tests also share the folders on disk and
 * run in order: the list test expects exactly the outside projects that earlier tests opened, so
 * moving or removing a test can break a later one.
 */
import assert from 'node:assert/strict';
import { mkdirSync, readFileSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import fs from 'node:fs/promises';
import { syncBuiltinESMExports } from 'node:module';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import { after, before, test } from 'node:test';
import type { ProjetoSalvo } from '../../comum/api.ts';
import { mensagemDe } from '../../comum/erros.ts';
import { pastaDeTeste } from '../../testes/midia.ts';
import { type Motor, subirMotor } from '../../testes/motor.ts';
import { continuacaoDe } from '../lib/mesa/continuacoes.ts';
import { guardarProjeto, guardarProjetoSobre } from '../lib/mesa/projetos.ts';
import { pastaProjetos } from '../lib/sistema/pastas.ts';
import { exigirPrograma } from '../lib/sistema/processo.ts';

const ABERTA = join(homedir(), 'Downloads');
/**
 * A folder that the engine has not been given, so files in it stand for places it must refuse.
 */
const FORA = join(pastaDeTeste(), 'fora');

let motor: Motor;
before(async () => {
  for (const pasta of [ABERTA, FORA]) mkdirSync(pasta, { recursive: true });
  motor = await subirMotor();
});
after(() => motor.parar());

/**
 * Puts the status beside the fields of the JSON body, so that one comparison covers both.
 */
async function pedir(caminho: string, corpo?: unknown) {
  const resposta = await motor.pedir(caminho, corpo);
  return { status: resposta.status, ...JSON.parse(await resposta.text()) };
}

const de = (rota: string, arquivo: string) => pedir(`${rota}?arquivo=${encodeURIComponent(arquivo)}`);

/**
 * A string is written as it stands, which lets a test store broken JSON. Anything else is
 * serialised. Returns the path so that calls can be nested.
 */
function gravar(arquivo: string, conteudo: unknown): string {
  mkdirSync(dirname(arquivo), { recursive: true });
  writeFileSync(arquivo, typeof conteudo === 'string' ? conteudo : JSON.stringify(conteudo));
  return arquivo;
}

test('a project is saved where it was opened, and never refused for its place', async () => {
  // The capitals are deliberate test data: the ending of a project file is accepted in either
  // case.
  const aberto = join(ABERTA, 'meu.QBRN.json');
  const noLugar = join(pastaProjetos(), 'Vídeo-Ação.qbrn.json');
  // Only the first request names a usable place. The next three point to a folder that is not
  // open, a name that is no project's and a folder that does not exist, and all land in the
  // projects folder, where the space in the name becomes a hyphen. They overwrite one file, so
  // each has its own fps to show which save is there.
  const casos: [pedido: object, arquivo: string][] = [
    [{ nome: 'Vídeo Ação', arquivo: aberto, projeto: { fps: 24 } }, aberto],
    [{ nome: 'Vídeo Ação', arquivo: join(FORA, 'x.qbrn.json'), projeto: { fps: 25 } }, noLugar],
    [{ nome: 'Vídeo Ação', arquivo: join(ABERTA, 'notas.json'), projeto: { fps: 50 } }, noLugar],
    [{ nome: 'Vídeo Ação', arquivo: join(ABERTA, 'sumiu', 'x.qbrn.json'), projeto: { fps: 60 } }, noLugar],
    [{}, join(pastaProjetos(), 'sem-nome.qbrn.json')],
  ];
  for (const [pedido, arquivo] of casos) {
    assert.deepEqual(await pedir('/api/projeto', pedido), { status: 200, ok: true, arquivo });
    const salvo = JSON.parse(readFileSync(arquivo, 'utf8'));
    // The defaults state what an empty request must produce: the name `sem-nome` and 30 frames a
    // second.
    const { nome = 'sem-nome', projeto = { fps: 30 } } = pedido as {
      nome?: string;
      projeto?: { fps: number };
    };
    // The `versao` inside the file is the number of its format. The `versao` of requests and
    // answers, used further down, is a text that stands for the content.
    assert.deepEqual([salvo.nome, salvo.fps, salvo.versao], [nome.replace(' ', '-'), projeto.fps, 2]);
  }

  // The file still holds what the first case saved. A project sent as a list must be refused
  // without touching it.
  const antes = readFileSync(aberto, 'utf8');
  const vazio = await pedir('/api/projeto', { nome: 'x', arquivo: aberto, projeto: [antes] });
  assert.equal(vazio.status, 400);
  assert.equal(readFileSync(aberto, 'utf8'), antes);
  // A folder standing where the file should go makes the write itself fail, which is a 500 with
  // the system's own message.
  mkdirSync(join(ABERTA, 'pasta.qbrn.json'));
  const falha = await pedir('/api/projeto', { arquivo: join(ABERTA, 'pasta.qbrn.json') });
  assert.equal(falha.status, 500);
  assert.match(falha.erro, /^EISDIR/);
});

test('a disk that takes no more is told in a sentence', async (t) => {
  for (const [code, frase] of [
    ['ENOSPC', /^o disco está cheio/],
    ['EROFS', /^não consigo gravar na pasta/],
  ] as const) {
    // The mock changes the default export of the module. The sync that follows carries it over to
    // code that imported `rename` by name.
    const renomear = t.mock.method(fs, 'rename', () =>
      Promise.reject(Object.assign(new Error(code), { code })),
    );
    syncBuiltinESMExports();
    // Both ways of saving must give the sentence. A save that succeeded would yield its result as
    // a string and fail the match.
    for (const gravacao of [guardarProjeto('cheio', {}), guardarProjetoSobre('cheio', {}, undefined, null)])
      assert.match(await gravacao.then(String, mensagemDe), frase);
    renomear.mock.restore();
    // Needed a second time: without it, named imports would keep the failing `rename` after the
    // restore.
    syncBuiltinESMExports();
  }
  // A program reports a full disk in its error output and not as a code, and must lead to the same
  // sentence.
  const programa = exigirPrograma('sh', ['-c', 'echo "a.png: No space left on device" >&2; exit 1']);
  assert.match(await programa.then(String, mensagemDe), /^o disco está cheio/);
});

test('a save with a version replaces that content and no other', async () => {
  const arquivo = join(ABERTA, 'disputado.qbrn.json');
  // `versao` says what the saver believes is on disk: null for no file yet, a text for the content
  // it read.
  const salvar = (versao: unknown, fps: number) =>
    pedir('/api/projeto', { arquivo, versao, projeto: { fps } });
  const criado = await salvar(null, 24);
  assert.equal((await de('/api/projeto', arquivo)).versao, criado.versao);
  // The file exists by now, so null conflicts. The number 2 is no version at all and is a bad
  // request.
  assert.deepEqual([(await salvar(null, 25)).status, (await salvar(2, 25)).status], [409, 400]);

  // Both start from the same version. Whichever is written first changes the content, so the other
  // must be refused; sorting leaves open which one wins.
  const juntos = await Promise.all([50, 60].map((fps) => salvar(criado.versao, fps)));
  assert.deepEqual(juntos.map(({ status }) => status).sort(), [200, 409]);

  // Another program's write, of the same size and at the same time.
  utimesSync(arquivo, 1000, 1000);
  const { versao } = await de('/api/projeto', arquivo);
  // Whether 50 or 60 won, two digits replace two digits. Size and time both stay equal, so only a
  // look at the content can tell the difference.
  const deFora = readFileSync(arquivo, 'utf8').replace(/"fps": \d+/, '"fps": 30');
  utimesSync(gravar(arquivo, deFora), 1000, 1000);
  assert.deepEqual(await salvar(versao, 24), {
    status: 409,
    erro: 'o projeto "disputado.qbrn.json" foi mudado por outro programa desde que foi lido. Nada foi salvo.',
  });
  assert.equal(readFileSync(arquivo, 'utf8'), deFora);
});

test('of two states of a project on their way to disk, the later one stays', async () => {
  const arquivo = join(pastaProjetos(), 'corrida.qbrn.json');
  // Only the first has to look at folders.
  const salvos = [guardarProjeto('corrida', { fps: 24 }, arquivo), guardarProjeto('corrida', { fps: 60 })];
  // The order of the calls must decide, not which one is ready first: the slower save of 24 may
  // not land on top of 60.
  assert.deepEqual(await Promise.all(salvos), [arquivo, arquivo]);
  assert.equal(JSON.parse(readFileSync(arquivo, 'utf8')).fps, 60);
});

test('a project opens with its media, and is followed while it is open', async () => {
  const filme = gravar(join(FORA, 'filme.mp4'), 'filme');
  // Whether the page may fetch the film, read from the status: 403 before the project is opened
  // and 200 after.
  const servido = async () => (await motor.pedir(`/api/video?f=${encodeURIComponent(filme)}`)).status;
  const arquivo = gravar(join(ABERTA, 'aberto.qbrn.json'), {
    trilhas: [{ tipo: 'video', clipes: [{ caminho: filme }] }],
  });
  assert.equal(await servido(), 403);
  const { projeto } = await de('/api/projeto', arquivo);
  // The file on disk has no `versao`; the opened project comes back with the current format, 2.
  assert.deepEqual([projeto.versao, projeto.trilhas[0].clipes[0].caminho], [2, filme]);
  assert.equal(await servido(), 200);

  // The time is answered in milliseconds with the fraction of the second kept: 1000.25 s is
  // 1000250 ms.
  utimesSync(arquivo, 1000, 1000.25);
  assert.deepEqual(await de('/api/projeto/versao', arquivo), { status: 200, mtime: 1_000_250 });

  const alheio = gravar(join(FORA, 'x.qbrn.json'), {});
  const onde = 'projetos (.qbrn.json) da pasta de projetos do Quobrin ou de pastas que você abriu';
  // One above the format that saving writes. It must be refused and, as the end of the test
  // checks, left byte for byte as it was.
  const novo = gravar(join(ABERTA, 'novo.qbrn.json'), { versao: 3 });
  // A string must equal the whole message, while an expression has to match its beginning.
  const casos: [rota: string, arquivo: string, status: number, erro: RegExp | string][] = [
    ['/api/projeto', alheio, 403, `só abro ${onde}`],
    ['/api/projeto', gravar(join(ABERTA, 'x.json'), {}), 403, `só abro ${onde}`],
    ['/api/projeto/versao', alheio, 403, `só acompanho ${onde}`],
    ['/api/projeto', join(ABERTA, 'nada.qbrn.json'), 404, /^o projeto "nada\.qbrn\.json" não foi encontrado/],
    ['/api/projeto/versao', join(ABERTA, 'nada.qbrn.json'), 404, /^ENOENT/],
    [
      '/api/projeto',
      gravar(join(ABERTA, 'quebrado.qbrn.json'), '{"trilhas": ['),
      404,
      /^o projeto .* danificado/,
    ],
    ['/api/projeto', novo, 404, /^o projeto "novo\.qbrn\.json" foi salvo por uma versão mais nova/],
  ];
  for (const [rota, arquivo, status, erro] of casos) {
    const resposta = await de(rota, arquivo);
    assert.equal(resposta.status, status, arquivo);
    if (typeof erro === 'string') assert.equal(resposta.erro, erro);
    else assert.match(resposta.erro, erro);
  }
  assert.equal(readFileSync(novo, 'utf8'), '{"versao":3}');
});

test('a film that has another name goes on there, unless the old one is open again', async () => {
  const [segunda, terca] = ['segunda', 'terca'].map((nome) => join(pastaProjetos(), `${nome}.qbrn.json`));
  const continuaEm = async () => (await continuacaoDe(segunda!))?.arquivo;
  // A null version sends the save down the route that notes where a film came from; a save without
  // one notes nothing. `campos` comes last and can replace it.
  const salvar = (nome: string, campos: object) =>
    pedir('/api/projeto', { nome, versao: null, projeto: {}, ...campos });
  const { versao } = await salvar('segunda', {});
  await salvar('terca', { veioDe: segunda });
  assert.equal(await continuaEm(), terca);
  // Opening the old film suspends the continuation, and opening the new one brings it back.
  await de('/api/projeto', segunda!);
  assert.equal(await continuaEm(), undefined);
  await de('/api/projeto', terca!);
  assert.equal(await continuaEm(), terca, 'after a look into the old one');
  // Saving the old film goes further than opening it: a later look at the new one no longer
  // restores the link.
  await salvar('segunda', { versao });
  await de('/api/projeto', terca!);
  assert.equal(await continuaEm(), undefined, 'both are worked on');
});

test('the list shows each project by what its file says, and damaged ones by their name', async () => {
  // With the projects folder gone, what remains listed comes from outside it. Just these two were
  // opened there with success: `meu.QBRN.json` was saved but not opened, and the others were
  // refused. `aberto` is newer by a quarter of a second.
  rmSync(pastaProjetos(), { recursive: true, force: true });
  const deFora = (await pedir('/api/projetos')).projetos.filter((projeto: ProjetoSalvo) => projeto.deFora);
  assert.deepEqual(
    deFora.map(({ arquivo }: ProjetoSalvo) => arquivo),
    ['aberto', 'disputado'].map((nome) => join(ABERTA, `${nome}.qbrn.json`)),
  );
  // Noted projects whose files are gone must drop out of the list.
  rmSync(ABERTA, { recursive: true });
  assert.deepEqual(await pedir('/api/projetos'), { status: 200, projetos: [] });

  const capa = gravar(join(FORA, 'capa.mp4'), 'capa');
  const clipe = (dados: object) => ({ caminho: '/nada.mp4', saida: null, velocidade: 1, ...dados });
  // Broken files are still recognised as models when `modelo` is the first field of the text;
  // further down it does not count. A clip without an end adds just its start, so 7.26 rounds to
  // 7.3. In `completo` the freeze wins over `saida`: 10 + 3 = 13, beyond the audio's at most 2 +
  // 10 / 2 = 7. The null clip is not counted, which leaves 1 + 2 + 1 = 4, and the cover comes from
  // a file that exists.
  const arquivos: [nome: string, conteudo: unknown, cartao: Partial<ProjetoSalvo>][] = [
    ['quebrado', '{"trilhas": [', { modelo: false }],
    ['modelo quebrado', ' {\n "modelo": true, "trilhas": [', { modelo: true }],
    ['vazio', '{}', { modelo: false, formato: null, duracao: 0, clipes: 0, capa: null }],
    [
      'modelo mais abaixo',
      {
        nome: 'x',
        modelo: true,
        formato: '1:1',
        trilhas: [{ tipo: 'video', clipes: [clipe({ inicio: 7.26 })] }],
      },
      { modelo: false, formato: '1:1', duracao: 7.3, clipes: 1, capa: null },
    ],
    [
      'completo',
      {
        modelo: true,
        formato: '9:16',
        trilhas: [
          {
            tipo: 'audio',
            clipes: [clipe({ caminho: capa, inicio: '2', entrada: 0, saida: 10, velocidade: 2 })],
          },
          { tipo: 'video', clipes: [clipe({}), clipe({ inicio: 10, congelar: 3, saida: 90 })] },
          { tipo: 'video', clipes: [clipe({ caminho: capa, entrada: 9, saida: 1 }), null] },
        ],
      },
      { modelo: true, formato: '9:16', duracao: 13, clipes: 4, capa },
    ],
  ];
  // Each file gets its own second, so the order of the list is certain.
  for (const [i, [nome, conteudo]] of arquivos.entries())
    utimesSync(gravar(join(pastaProjetos(), `${nome}.qbrn.json`), conteudo), 1000 + i, 1000 + i);
  // Neither another kind of JSON file nor a folder with a project's ending may show up.
  gravar(join(pastaProjetos(), 'outro.json'), '{}');
  mkdirSync(join(pastaProjetos(), 'pasta.qbrn.json'));

  const { projetos } = await pedir('/api/projetos');
  // The card's name is that of the file: `modelo mais abaixo` stays so although its content says
  // `x`. Seconds become milliseconds in `quando`.
  const esperados = arquivos.map(([nome, , cartao], i) => {
    const arquivo = join(pastaProjetos(), `${nome}.qbrn.json`);
    return { nome, arquivo, quando: (1000 + i) * 1000, ...cartao };
  });
  // The times rise with the index, so reversing gives newest first.
  assert.deepEqual(projetos, esperados.reverse());

  // The rewritten project gets the present time and moves to the front, with its new format read.
  // `completo` itself is unchanged, yet must lose its cover because that film was deleted.
  rmSync(capa);
  writeFileSync(join(pastaProjetos(), 'vazio.qbrn.json'), '{"formato": "4:5"}');
  const [mudado, completo] = (await pedir('/api/projetos')).projetos;
  assert.deepEqual([mudado.nome, mudado.formato], ['vazio', '4:5']);
  assert.deepEqual([completo.nome, completo.capa], ['completo', null]);
});
