/*
 * Puts the cut routes to work on a sound whose speech times are known, so that the answers can be
 * compared to the hundredth of a second. The sound is made first, then the words heard in it are
 * laid down, and only then does the engine start. The tests share that engine and the Downloads
 * folder, into which each copies the further files it needs. `pedir` gives the status and the body
 * of an answer, `acabar` the fields of a finished task.
 */
import assert from 'node:assert/strict';
import { copyFileSync, mkdirSync, readdirSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { registro, registros } from '../../comum/registro.ts';
import { midia, video } from '../../testes/midia.ts';
import { type Motor, subirMotor } from '../../testes/motor.ts';
import { dizer } from '../../testes/palavras.ts';
import { perguntarA } from '../../testes/perguntar.ts';
import { deixarOuvido, somDeFala } from '../../testes/whisper.ts';
import { NEGADO } from '../lib/mesa/permitidos.ts';

const PASTA = join(homedir(), 'Downloads');
const FALA = join(PASTA, 'fala.wav');
/**
 * Each group is there to be found: a start that is said again, the repetition in full, a filler
 * word, and a question. Together they are 15 words, the number that the tasks report.
 */
const PALAVRAS = [
  ...dizer('agora vamos', 0.5),
  ...dizer('agora vamos explicar tudo.', 2.5),
  ...dizer('hum', 5.5),
  ...dizer('Qual é o jeito de ganhar tempo aqui?', 7),
];

let motor: Motor;

before(async () => {
  mkdirSync(PASTA, { recursive: true });
  // The spoken spans begin where the word groups begin. Change one and the other must follow, or
  // the pauses and the words no longer agree.
  copyFileSync(await somDeFala(12, [0.5, 1.5], [2.5, 4.5], [5.5, 6], [7, 11]), FALA);
  await deixarOuvido(FALA, PALAVRAS);
  motor = await subirMotor();
});
after(() => motor.parar());

/**
 * Given as a function because `motor` is still empty when this line runs; `before` fills it later.
 */
const { pedir, acabar } = perguntarA(() => motor);

/**
 * The routes refuse files outside the permitted folders, so test media has to be copied here
 * first.
 */
function naPasta(origem: string, nome: string): string {
  copyFileSync(origem, join(PASTA, nome));
  return join(PASTA, nome);
}

test('the pause cut keeps the sound of the trimmed part, with its margins', async () => {
  assert.deepEqual(await pedir('/api/cortes', { caminho: FALA, de: '3', ate: 6.5 }), [
    200,
    {
      duracao: 12,
      removido: 1.26,
      perfil: 'Pausas entre frases',
      limiar: -42.5,
      trechos: [
        { inicio: 3, fim: 4.58 },
        { inicio: 5.42, fim: 6.08 },
      ],
      clipes: [
        { caminho: FALA, entrada: 3, saida: 4.58, congelar: 0 },
        { caminho: FALA, entrada: 5.42, saida: 6.08, congelar: 0 },
      ],
    },
  ]);
});

test('scenes are found, and a text in the threshold reaches no filter', async () => {
  const cores = 'color=red:d=1:s=64x64[a];color=white:d=1:s=64x64[b];[a][b]concat';
  const caminho = naPasta(await midia('cenas.mp4', ['-f', 'lavfi', '-i', cores]), 'cenas.mp4');
  // After the 12 comes a filter option that would make ffmpeg write a file, if the text were
  // passed on as it is.
  const limiar = `12,metadata=print:file=${join(PASTA, 'escrito.txt')}`;
  const trechos = [
    { inicio: 0, fim: 1 },
    { inicio: 1, fim: 2 },
  ];
  assert.deepEqual(await pedir('/api/cortes', { caminho, modo: 'cenas', limiar }), [
    200,
    { cortes: [1], trechos, duracao: 2 },
  ]);
  assert.ok(!readdirSync(PASTA).includes('escrito.txt'));
  // The same change from red to white stays below a threshold of 90, so no cut is found.
  assert.deepEqual((await pedir('/api/cortes', { caminho, modo: 'cenas', limiar: '90' }))[1].cortes, []);
});

test('a decupage plan lists what could go, and the approved items leave the rest', async () => {
  const { plano, duracao, de, ate, ...tarefa } = await acabar('/api/decupar', { caminho: FALA, ate: 8 });
  assert.deepEqual([tarefa.estado, tarefa.tipo, tarefa.palavras], ['pronto', 'decupar', 15]);
  // Items may overlap: the pause p3 lies mostly inside the false start p2, so their lengths can't
  // simply be added up.
  assert.deepEqual(
    registros(registro(plano).itens).map((item) => [item.id, item.tipo, item.de, item.ate]),
    [
      ['p1', 'pausa', 0, 0.42],
      ['p2', 'falso-comeco', 0.47, 2.47],
      ['p3', 'pausa', 1.58, 2.42],
      ['p4', 'pausa', 4.58, 5.42],
      ['p5', 'muleta', 5.48, 6.02],
      ['p6', 'pausa', 6.08, 6.92],
    ],
  );
  const trechos = [
    { inicio: 2.47, fim: 5.48 },
    { inicio: 6.02, fim: 8 },
  ];
  // Between p1, which ends at 0.42, and p2, which starts at 0.47, only 0.05 s would remain, and
  // that scrap is dropped too. Kept are 3.01 + 1.98 = 4.99 s of 8, so 3.01 s are removed.
  assert.deepEqual(
    await pedir('/api/decupar/trechos', { plano, aprovados: ['p1', 'p2', 'p5'], duracao, de, ate }),
    [200, { trechos, removido: 3.01 }],
  );
});

test('viral cuts take their numbers also as texts, and too little speech is no failure', async () => {
  const achada = await acabar('/api/cortes-virais', {
    caminho: FALA,
    minDur: '3',
    maxDur: '5',
    quantos: '1',
  });
  assert.deepEqual(
    registros(achada.cortes).map(({ de, ate, motivos, texto }) => [de, ate, motivos, texto]),
    // Said from 7 to 11 s, with some of the pauses around it.
    [[6.88, 11.25, ['energia de voz alta', 'abre com pergunta'], 'Qual é o jeito de ganhar tempo aqui?']],
  );
  // Without limits of its own the request falls back on the defaults, for which this speech is too
  // short. The task still ends well, with an empty list and a notice.
  const { estado, cortes, aviso } = await acabar('/api/cortes-virais', { caminho: FALA });
  assert.deepEqual([estado, cortes], ['pronto', []]);
  // The 7.5 s are the sum of the spoken spans: 1 + 2 + 0.5 + 4.
  assert.match(String(aviso), /^pouca fala neste vídeo \(15 palavras, 7\.5 s falados\)/);
});

test('the beats of a kick drum give its tempo', async () => {
  // `mod(t,0.5)` starts the beat anew every half second, and 60 / 0.5 gives the 120 beats per
  // minute expected below.
  const bumbo = "aevalsrc='0.8*sin(380*t)*exp(-20*mod(t,0.5))':s=8000:d=6";
  const musica = naPasta(await midia('bumbo.wav', ['-f', 'lavfi', '-i', bumbo]), 'bumbo.wav');
  const rota = `/api/batidas?f=${encodeURIComponent(musica)}`;
  assert.equal((await pedir(rota))[1].bpm, 120);
  assert.deepEqual((await pedir(`${rota}&sens=1000`))[1].batidas, []);
});

test('what can not be measured gets its sentence, and nothing is written', async () => {
  // The film stays outside the permitted folder to earn the 403; its copy inside serves as the
  // file without sound.
  const fora = await video({ tom: 0 });
  const mudo = naPasta(fora, 'mudo.mp4');
  const nada = join(PASTA, 'nada.mp4');
  const ruim = join(PASTA, 'ruim.mp4');
  writeFileSync(ruim, 'no film');
  const antes = readdirSync(PASTA);
  const semSom = 'este arquivo não tem faixa de áudio — ';
  const danificado = 'não consegui ler "ruim.mp4" — o arquivo está corrompido';
  const batidas = (arquivo: string) => `batidas?f=${encodeURIComponent(arquivo)}`;
  // `erro` is only the beginning of the expected sentence. The profile "constructor" is a name
  // that plain objects inherit, so looking it up without care would find something that is no
  // profile.
  const casos: [rota: string, corpo: object | undefined, status: number, erro: string][] = [
    ['cortes', { caminho: fora }, 403, NEGADO],
    ['cortes', { caminho: nada }, 400, `o arquivo não existe: ${nada}`],
    ['cortes', { caminho: mudo }, 400, `${semSom}o corte automático mede o SOM`],
    ['cortes', { caminho: ruim }, 400, danificado],
    [
      'cortes',
      { caminho: FALA, perfil: 'constructor' },
      400,
      'perfil de corte desconhecido: "constructor" — os perfis são pausas · respiracao · agressivo',
    ],
    ['cortes-virais', { caminho: fora }, 403, NEGADO],
    ['decupar', { caminho: fora }, 403, NEGADO],
    ['decupar', { caminho: nada }, 404, 'o clipe não existe'],
    ['decupar', { caminho: mudo }, 400, `${semSom}a decupagem ouve a FALA`],
    ['decupar', { caminho: ruim }, 400, danificado],
    ['decupar', { caminho: FALA, idioma: 'xx' }, 400, 'idioma "xx" não existe'],
    ['decupar/trechos', { plano: {}, aprovados: [], duracao: 5 }, 400, 'passe plano'],
    ['decupar/trechos', { plano: { itens: [] }, aprovados: [], duracao: 0 }, 400, 'passe plano'],
    [batidas(fora), undefined, 403, 'este arquivo não está numa pasta que o Quobrin abriu'],
    [batidas(nada), undefined, 404, 'arquivo não encontrado: nada.mp4'],
    [batidas(mudo), undefined, 400, semSom],
    [batidas(ruim), undefined, 400, danificado],
  ];
  for (const [rota, corpo, status, erro] of casos) {
    const [recebido, resposta] = await pedir(`/api/${rota}`, corpo);
    // The route is compared along with the rest just so that a failure names the case.
    assert.deepEqual([rota, recebido, String(resposta.erro).slice(0, erro.length)], [rota, status, erro]);
  }
  // This route doesn't open the file before it answers, so the damage only shows in the task, as a
  // failed state with the sentence in its log.
  const { estado, log } = await acabar('/api/cortes-virais', { caminho: ruim });
  assert.deepEqual([estado, String(log).includes(danificado)], ['falhou', true]);
  // The listing was taken after the test's own files were in place, so any difference comes from
  // the requests.
  assert.deepEqual(readdirSync(PASTA), antes);
});
