/*
 * Drives the speech routes of one running engine: transcripts, captions, learned words, caption
 * files and the index of folders. The setup transcribes one sound file with a pretended Whisper
 * and then removes the model, so that later words can come from the cache alone. The tests share
 * the engine and the Downloads folder and depend on their order: the index test counts the silent
 * video that the first test leaves there.
 */
import assert from 'node:assert/strict';
import { copyFileSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { basename, join } from 'node:path';
import { after, before, test } from 'node:test';
import { type Registro, registro } from '../../comum/registro.ts';
import { pastaDeTeste, video } from '../../testes/midia.ts';
import { type Motor, subirMotor } from '../../testes/motor.ts';
import { perguntarA } from '../../testes/perguntar.ts';
import { type Dito, fingirModelo, fingirWhisper, somDeFala } from '../../testes/whisper.ts';
import { transcrever } from '../lib/fala/transcricao.ts';
import { NEGADO } from '../lib/mesa/permitidos.ts';
import { pastaRenders } from '../lib/sistema/pastas.ts';

const PASTA = join(homedir(), 'Downloads');
const DITOS: Dito[] = [
  [' olá', 0, 400],
  [' mundo', 400, 900],
];

let motor: Motor;
/** A file whose speech is known, though nothing is installed that could hear it. */
let fala: string;

before(async () => {
  mkdirSync(PASTA, { recursive: true });
  fala = join(PASTA, 'fala.wav');
  copyFileSync(await somDeFala(4, [0, 2]), fala);
  const modelo = fingirModelo();
  fingirWhisper({ segmentos: [DITOS] });
  // Fills the cache, and so must come before the model is removed; the engine started below finds
  // the words there.
  await transcrever(fala);
  rmSync(modelo);
  motor = await subirMotor();
});
after(() => motor.parar());

const { pedir, acabar } = perguntarA(() => motor);

test('what can not be heard is refused before any work begins', async () => {
  const mudo = join(PASTA, 'mudo.mp4');
  copyFileSync(await video({ tom: 0 }), mudo);
  // The same sound in a folder that is not permitted: only its place can be the reason for the
  // 403.
  const fora = join(pastaDeTeste(), 'fala.wav');
  copyFileSync(fala, fora);
  const nada = join(PASTA, 'nada.mp4');
  const casos: [object, number, string][] = [
    [{ caminho: fora }, 403, NEGADO],
    [{}, 403, NEGADO],
    [{ caminho: nada }, 400, `o arquivo não existe: ${nada}`],
    [{ caminho: mudo }, 400, `este arquivo não tem faixa de áudio — a transcrição ouve a FALA: ${mudo}`],
    [{ caminho: fala, idioma: 'xx' }, 400, 'idioma "xx" não existe para o Whisper — use "auto"'],
  ];
  // Compared by their beginning, since a message may go on with advice after the part that matters
  // here.
  for (const [corpo, status, erro] of casos) {
    const [recebido, resposta] = await pedir('/api/transcricao', corpo);
    assert.equal(recebido, status);
    assert.ok(String(resposta.erro).startsWith(erro), String(resposta.erro));
  }
  // Both routes make the same check, but each names its own purpose in the message.
  assert.match(String((await pedir('/api/legenda', { caminho: mudo }))[1].erro), /a legenda automática ouve/);
  // No words of another model or language stand in for those that were asked for.
  const semModelo: ['/api/transcricao' | '/api/legenda', object][] = [
    ['/api/transcricao', { refazer: true }],
    ['/api/transcricao', { idioma: 'en' }],
    ['/api/legenda', { modelo: 'small' }],
  ];
  // Each request asks for something that the cached words don't cover: a fresh hearing, English,
  // or the model `small`. It is accepted as a task, which then fails for want of the model.
  for (const [rota, pedido] of semModelo) {
    const { estado, log } = await acabar(rota, { caminho: fala, ...pedido });
    assert.equal(estado, 'falhou');
    assert.match(
      String(log),
      /^O modelo .* não está nesta máquina.* baixar small --sim\n.* o mesmo comando\.$/s,
    );
  }
});

test('a clip is heard once, and its words come back as text and as captions', async () => {
  const caminho = encodeURIComponent(fala);
  // A file of the film that can't be read here doesn't matter.
  const filme = [fala, '/etc/passwd', join(PASTA, 'x.mp4')];
  // The language is given in capitals and comes back as `pt`, so it is normalised before the cache
  // is searched.
  const daFala = { caminho: fala, idioma: 'PT', filme };
  // The id and the time of ending can't be known beforehand and are left out of the comparison.
  const { id, terminouEm, ...tarefa } = await acabar('/api/transcricao', daFala);
  const palavras = [
    { texto: 'olá', de: 0, ate: 0.4 },
    { texto: 'mundo', de: 0.4, ate: 0.9 },
  ];
  const faladas = palavras.map((palavra) => ({ ...palavra, nivel: -13.5 }));
  // `doCache: true` is the proof that nothing was heard anew.
  const ouvida = {
    comVoz: [{ de: 0, ate: 2 }],
    palavras: faladas,
    texto: 'olá mundo',
    doCache: true,
    idioma: 'pt',
    trocas: [],
    sugestoes: [],
    confianca: { media: 0.9, fracas: 0, veredito: 'bom', sugereModeloMaior: false },
  };
  assert.deepEqual(tarefa, { estado: 'pronto', progresso: 100, log: '', ...ouvida });
  const [, lida] = await pedir(`/api/transcricao?caminho=${caminho}`);
  for (const [campo, valor] of Object.entries(ouvida)) assert.deepEqual(lida[campo], valor);
  // No such file was made, but its folder is permitted, so the answer is "nothing known" and not
  // an error. A path outside gets 403 even for this mere look into the cache.
  const [, vazia] = await pedir(`/api/transcricao?caminho=${encodeURIComponent(join(PASTA, 'x.mp4'))}`);
  assert.deepEqual(vazia, { vazio: true });
  assert.equal((await pedir('/api/transcricao?caminho=/etc/passwd'))[0], 403);

  // With two words to a caption, both land in one. Its text is in capitals while its words keep
  // their spelling, and it ends at 1.15, which is 0.25 s after the last word does.
  const pedido = { caminho: fala, modo: 'dinamica', palavras: 2, posicao: 'topo', tamanho: 2 };
  const { textos, idioma } = await acabar('/api/legenda', pedido);
  assert.equal(idioma, 'pt');
  assert.deepEqual(textos, [
    {
      texto: 'OLÁ MUNDO',
      inicio: 0,
      fim: 1.15,
      ritmo: 'rajada',
      palavras: palavras.map((palavra) => ({ ...palavra, ouvida: palavra.texto })),
      posicao: 'topo',
      tamanho: 2,
      cor: '#FFFFFF',
      estilo: 'contorno',
      animacao: 'nenhuma',
    },
  ]);
});

test('what is taught is kept, and forgotten by its place in the list', async () => {
  const correcao = (de: string, para: string) => ({ correcao: { de, para } });
  // A body that teaches nothing is no error, and shows that the lists start empty.
  assert.deepEqual(await pedir('/api/aprendizado', {}), [200, { ok: true, aprendidos: [], termos: 0 }]);
  await pedir('/api/aprendizado', correcao('acelino', 'Marcelino'));
  // Taught twice, this word gets the count 2 and stands before the others in both lists.
  for (const vez of [1, 2]) await pedir('/api/aprendizado', { ...correcao('van telo', 'Vantelo'), vez });
  // Here nobody names the correction: it is found by comparing the two sentences. The words differ
  // by one letter in eleven, and 10/11 gives the 0.909 expected below.
  const edicao = { antes: 'mostrar o constructo hoje', depois: 'mostrar o constructor hoje' };
  const [, { aprendidos, termos }] = await pedir('/api/aprendizado', edicao);
  assert.deepEqual([aprendidos, termos], [[{ de: 'constructo', para: 'constructor', nota: 0.909 }], 3]);

  const lista = async () => {
    const [, { correcoes, lexico }] = await pedir('/api/aprendizado');
    // A correction carries its word as `correto`, a term as `termo`; written alike, both lists can
    // be compared with the same strings.
    return [correcoes, lexico].map((itens) =>
      (itens as Registro[]).map(({ correto, termo, contagem }) => `${correto ?? termo} ${contagem}`),
    );
  };
  const termosAgora = ['Vantelo 2', 'Marcelino 1', 'constructor 1'];
  assert.deepEqual(await lista(), [termosAgora, termosAgora]);
  // Place 0 is `Vantelo`, which leaves the corrections but stays among the terms. Forgetting the
  // term `Marcelino` takes it out of both lists.
  await pedir('/api/aprendizado', { esquecerCorrecao: 0, esquecerTermo: 'Marcelino' });
  assert.deepEqual(await lista(), [['constructor 1'], ['Vantelo 2', 'constructor 1']]);

  const cartelas = [{ texto: 'bom dia', inicio: 0, fim: 1, posicao: 'topo' }];
  await pedir('/api/aprendizado', { cartelas });
  assert.equal(registro((await pedir('/api/aprendizado'))[1].estilo).posicao, 'topo');
  assert.equal((await pedir('/api/aprendizado', { esquecerTudo: true }))[1].termos, 0);
  const [, { estilo, historico, confianca }] = await pedir('/api/aprendizado');
  assert.deepEqual([estilo, historico], [null, []]);
  // Forgetting everything empties style and history, but the measured confidence keeps its one
  // sample.
  assert.equal(registro(confianca).amostras, 1);
});

test('captions leave as a text file among the deliveries, and come back from one', async () => {
  const cartela = (texto: string, inicio: number, fim: number) => ({ texto, inicio, fim });
  // The second caption begins and ends at 2, so it has no duration and is the one counted in
  // `puladas`. The end at 1.0049 comes back from the file as 1.
  const textos = [cartela('Olá', 0, 1.0049), cartela('mundo', 2, 2), cartela('não é?', 2, 3.5)];
  // The space, the slash and the pair `çã` each turn into one dash.
  const arquivo = join(pastaRenders(), 'Minha-legenda-a-o.srt');
  const [, escrita] = await pedir('/api/srt', { textos, nome: 'Minha legenda/ação' });
  assert.deepEqual(escrita, { ok: true, arquivo, quantas: 2, puladas: 1 });
  const ler = (caminho: string) => pedir(`/api/srt?arquivo=${encodeURIComponent(caminho)}`);
  const lidos = [cartela('Olá', 0, 1), cartela('não é?', 2, 3.5)];
  assert.deepEqual(await ler(arquivo), [200, { textos: lidos, ignorados: [] }]);

  // Names in these scripts must stay whole; were their letters turned into dashes too, different
  // names would end in the same file.
  for (const nome of ['日本語', '한국어', '한국어-1']) {
    const [, outra] = await pedir('/api/srt', { textos, nome });
    assert.equal(outra.arquivo, join(pastaRenders(), `${nome}.srt`));
  }

  const [, vazia] = await pedir('/api/srt', {});
  const semNome = join(pastaRenders(), 'legendas.srt');
  assert.deepEqual(vazia, { ok: true, arquivo: semNome, quantas: 0, puladas: 0 });
  assert.equal(readFileSync(semNome, 'utf8'), '');
  // Writing no captions is allowed and leaves an empty file, but reading that file back is an
  // error.
  assert.match(String((await ler(semNome))[1].erro), /^o arquivo não tem nenhuma legenda válida/);
  const erro = /^este arquivo de legenda não está numa pasta que o Quobrin abriu \(escolha/;
  // The sound file lies in a folder whose media the other routes accept, and is refused here all
  // the same.
  for (const negado of [fala, join(pastaDeTeste(), 'x.srt')]) {
    const [status, resposta] = await ler(negado);
    assert.equal(status, 403);
    assert.match(String(resposta.erro), erro);
  }
});

test('folders are listened to one run after another, each of which can be cancelled', async () => {
  writeFileSync(join(PASTA, 'quebrado.mov'), Buffer.alloc(100_001));
  // The three are the speech, the silent video of the first test and the broken file.
  assert.equal((await pedir('/api/acervo'))[1].pendentes, 3);
  const { estado, progresso, log, resultado, tipo } = await acabar('/api/acervo/indexar', {});
  assert.deepEqual(
    [estado, progresso, tipo, String(log).split('\n')],
    ['pronto', 1, 'acervo', ['1/3 fala.wav', '2/3 mudo.mp4', '3/3 quebrado.mov']],
  );
  assert.equal(registro(resultado).ouvidos, 1);
  const [, acervo] = await pedir('/api/acervo');
  // The silent video counts neither as heard nor as failed; the one failure is the broken file.
  assert.deepEqual([acervo.pendentes, acervo.ouvidos, acervo.falhas], [0, 1, 1]);
  // `Hola` finds the spoken `olá`, so the search forgives spelling, and a limit that is no number
  // does no harm.
  const [, { achados }] = await pedir('/api/acervo/buscar?q=Hola&limite=x');
  assert.deepEqual(
    (achados as Registro[]).map(({ nome, tempo }) => [nome, tempo]),
    [[basename(fala), 0]],
  );
  assert.deepEqual(await pedir('/api/acervo/buscar?q=%20'), [200, { achados: [] }]);
  // What was deleted since is forgotten.
  rmSync(join(PASTA, 'quebrado.mov'));
  await acabar('/api/acervo/indexar', {});
  assert.equal((await pedir('/api/acervo'))[1].arquivos, 2);

  const vazia = join(PASTA, 'vazia');
  mkdirSync(vazia);
  // A single folder may be given as plain text; further down the same folder is given as a list.
  const nova = async () => String((await pedir('/api/acervo/indexar', { pastas: vazia }))[1].id);
  const [primeira, segunda] = [await nova(), await nova()];
  assert.deepEqual(await pedir('/api/cancelar', { id: segunda }), [200, { ok: true }]);
  // Waiting for the last run is enough to know that those before it are over. Its folder is empty,
  // and the progress must then be 0 and not the result of 0 / 0.
  const ultima = await acabar('/api/acervo/indexar', { pastas: [vazia] });
  assert.deepEqual([ultima.estado, ultima.progresso, registro(ultima.resultado).total], ['pronto', 0, 0]);
  const fins = await Promise.all([primeira, segunda].map((id) => pedir(`/api/tarefa?id=${id}`)));
  assert.deepEqual(
    fins.map(([, tarefa]) => tarefa.estado),
    ['pronto', 'cancelado'],
  );
});
