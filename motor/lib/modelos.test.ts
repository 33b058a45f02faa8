/*
 * Checks the speech models from search to download, against made-up model files and small servers
 * on this machine. The first tests put files of chosen sizes in place and look at what the search,
 * the choice of a model and the messages make of them. The download tests hand a request handler
 * to `comServidor` and let it cut, redirect, refuse or fall silent. All share the models folder
 * and `QB_MODELOS_TESTE`, both cleared after each test, so they must run one after another.
 */
import assert from 'node:assert/strict';
import { once } from 'node:events';
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { afterEach, test } from 'node:test';
import { esperar } from '../../testes/esperar.ts';
import { pastaDeTeste } from '../../testes/midia.ts';
import { fingirModelo } from '../../testes/whisper.ts';
import { proximoEndereco } from './modelos/baixar.ts';
import { principal } from './modelos/linha-de-comando.ts';
import {
  _baixarPara as baixarPara,
  estimarTempo,
  exigir,
  explicarFalha,
  FaltaInstalar,
  garantir,
  padrao,
  pastaDeModelos,
  pastasDeBusca,
  procurar,
  resolver,
  type SinalDePausa,
} from './modelos.ts';
import { MAQUINA } from './sistema/plataforma.ts';
import { FalhaDePrograma } from './sistema/processo.ts';

const BASE = join(pastaDeModelos(), 'ggml-base.bin');
const MEDIUM = join(pastaDeModelos(), 'ggml-medium.bin');

// A model left behind would change what the next test finds, and a leftover address would change
// where it downloads from.
afterEach(() => {
  rmSync(pastaDeModelos(), { recursive: true, force: true });
  delete process.env.QB_MODELOS_TESTE;
});

/** Runs `uso` with the address of a server on this machine. */
async function comServidor<T>(responder: RequestListener, uso: (endereco: string) => Promise<T>): Promise<T> {
  // Port 0 lets the system pick a free one, which can be read only after 'listening'.
  const servidor = createServer(responder).listen(0, '127.0.0.1');
  await esperar('the server to listen', once(servidor, 'listening'));
  try {
    return await uso(`http://127.0.0.1:${(servidor.address() as AddressInfo).port}`);
  } finally {
    // `close()` by itself only stops new connections. The request that is never answered and the
    // bodies that are never ended would stay open.
    servidor.closeAllConnections();
    servidor.close();
  }
}

test('a model is found by what it is, wherever it lies', () => {
  assert.equal(padrao(), 'small');
  assert.equal(procurar('base'), null);
  // One byte below the smallest size that counts as a model, so the file is passed over in spite
  // of its name.
  fingirModelo(BASE, 9_999_999);
  assert.equal(procurar('base'), null);
  const outra = join(pastaDeTeste(), 'app');
  // Exactly the smallest size is enough. 'ggml' is the readable order of the mark, which
  // `pareceModelo` accepts beside 'lmgg'.
  const guardado = fingirModelo(join(outra, 'ferramentas', 'whisper', 'ggml-base.bin'), 10_000_000, 'ggml');
  assert.equal(procurar('base', { ...MAQUINA, raiz: outra }), guardado);
  fingirModelo(BASE);
  assert.deepEqual([procurar('base'), exigir('base'), resolver('auto')], [BASE, BASE, 'base']);
  fingirModelo(MEDIUM);
  // Asked for nothing, `resolver` takes the most precise model present. A named id comes back
  // without a look at the disk: small is not installed here.
  assert.deepEqual([resolver(), resolver('small')], ['medium', 'small']);
  // 'constructor' is inherited by every plain object, so a careless lookup in the table would take
  // it for a model.
  for (const id of ['tiny', 'constructor'])
    assert.throws(() => resolver(id), {
      message: `modelo de transcrição desconhecido: "${id}" — os modelos são base · small · medium`,
    });
  const pacote = { ...MAQUINA, sistema: 'darwin', casa: '/c', raiz: '/r', pacote: '/p' } as const;
  assert.deepEqual(pastasDeBusca(pacote), [
    '/c/Library/Application Support/Quobrin/modelos',
    '/r/ferramentas/whisper',
    '/p/ferramentas/whisper',
    '/opt/homebrew/share/whisper.cpp',
    '/usr/local/share/whisper.cpp',
  ]);
});

test('whoever lacks a model is told how to get it, and what is here instead', () => {
  const linhas = (id: string): string[] => {
    try {
      exigir(id);
    } catch (erro) {
      assert.ok(erro instanceof FaltaInstalar);
      return erro.message.split('\n');
    }
    // Reached only when `exigir` returned without throwing, and outside the `try`, so the `catch`
    // can't take this failure for the one expected.
    assert.fail();
  };
  const [primeira, segunda, terceira, quarta] = linhas('small');
  assert.equal(
    primeira,
    'O modelo de transcrição "small" (466 MB — mais preciso, ~3× mais lento) ainda não está nesta máquina. Nada é baixado sozinho: o QUOBRIN só usa a internet quando você manda.',
  );
  assert.match(
    segunda!,
    /^Para baixar \(uma vez só\): em Configurações ▸ Modelos de IA, toque em Baixar\. Ou, na pasta do QUOBRIN, rode {2}node \S+modelos\.js baixar small --sim$/,
  );
  assert.equal(
    terceira,
    `Ele grava em ${join(pastaDeModelos(), 'ggml-small.bin')} e retoma de onde parou se a rede cair.`,
  );
  assert.equal(
    quarta,
    'Nenhum outro modelo está instalado ainda — baixe pelo menos o "base" (142 MB) com o mesmo comando.',
  );
  // Only the fourth line depends on what is installed: it now offers these two in place of the
  // advice to get base.
  fingirModelo(BASE);
  fingirModelo(MEDIUM);
  assert.equal(
    linhas('small')[3],
    "Para seguir agora sem baixar nada, use um que já está instalado: modelo:'base' ou modelo:'medium'.",
  );

  const falha = (stderr: string) =>
    new FalhaDePrograma('whisper-cli', { status: 3, signal: null, stdout: '', stderr, error: null });
  assert.match(
    explicarFalha(falha('error: failed to initialize whisper context'), 'base', '/m.bin').message,
    /^o arquivo do modelo "base" \(\/m\.bin\) existe mas não carrega — .* rm "\/m\.bin" && node \S+ baixar base --sim$/,
  );
  // Neither the help, which names a model, nor unreadable sound is the model's fault.
  for (const dito of ['unknown argument: -sow\n\nusage:\n -m models/ggml-base.bin', 'failed to read audio']) {
    const outra = falha(dito);
    // Strict equality on objects compares identity: the very same error must come back, not a copy
    // with a new message.
    assert.equal(explicarFalha(outra, 'base', '/m.bin'), outra);
  }
});

test('a download goes on where it stopped, and takes the name of a model only when it is whole', async () => {
  const pedidos: (string | undefined)[] = [];
  await comServidor(
    (pedido, resposta) => {
      pedidos.push(`${pedido.url} ${pedido.headers.range}`);
      // This 206 has no content-range, so it counts as a continuation: 1,399,999,995 bytes present
      // and 5 sent make 1,400,000,000. The 416 for base means that nothing is left to send, and
      // goes straight to the check of the file.
      if (pedido.url === '/ggml-medium.bin') resposta.writeHead(206, { 'content-length': 5 }).end('fim!!');
      else resposta.writeHead(416).end();
    },
    async (endereco) => {
      process.env.QB_MODELOS_TESTE = endereco;
      fingirModelo(`${MEDIUM}.parcial`, 1_399_999_995);
      const ditos: unknown[] = [];
      const aoProgresso = (andamento: object) => ditos.push(andamento);
      // Both callbacks write to one list, so the order is checked too: the sentence first, then
      // the progress.
      assert.equal(await garantir('medium', { aoBaixar: (texto) => ditos.push(texto), aoProgresso }), MEDIUM);
      assert.deepEqual(ditos, [
        'retomando o download do modelo medium (1400 de 1500 MB)',
        { recebido: 1_400_000_000, total: 1_400_000_000, porcento: 100 },
      ]);
      assert.equal(procurar('medium'), MEDIUM);

      // The right size is not enough where the published digest is known.
      const recusas: [bytes: number, mensagem: string][] = [
        [120_000_000, 'o download do modelo base veio incompleto ou inválido — tente de novo'],
        [
          142_000_000,
          'o modelo base baixado não confere com o publicado (SHA-256 diferente) — foi descartado; tente de novo',
        ],
      ];
      for (const [bytes, message] of recusas) {
        fingirModelo(`${BASE}.parcial`, bytes);
        await assert.rejects(garantir('base'), { message });
        // The refused partial file must go: if it stayed, the next attempt would ask from its end,
        // get 416 again and fail the same way.
        assert.deepEqual([existsSync(`${BASE}.parcial`), existsSync(BASE)], [false, false]);
      }
    },
  );
  assert.deepEqual(pedidos, [
    '/ggml-medium.bin bytes=1399999995-',
    '/ggml-base.bin bytes=120000000-',
    '/ggml-base.bin bytes=142000000-',
  ]);
});

test('a server may send us elsewhere five times, and start over', async () => {
  const parcial = join(pastaDeTeste(), 'saltos.parcial');
  writeFileSync(parcial, 'abc');
  let status = 200;
  await comServidor(
    (pedido, resposta) => {
      // The path tells how many jumps are left: /5 leads to /4 and so on to /0, which serves the
      // file. The location is relative, so it is resolved against the current address.
      const salto = Number(pedido.url?.slice(1));
      if (salto) resposta.writeHead(302, { location: `${salto - 1}` }).end();
      else resposta.writeHead(status, { 'content-length': 4, 'content-range': 'bytes 0-3/4' }).end('novo');
    },
    async (endereco) => {
      // The loop assigns the outer `status`, which the handler reads at each request. Both answers
      // start at byte 0, so the old content is dropped: 4 bytes received, not 3 + 4.
      for (status of [200, 206]) {
        const feito = await baixarPara(`${endereco}/5`, parcial, undefined, 3);
        assert.deepEqual(feito, { recebido: 4, total: 4 });
        assert.equal(readFileSync(parcial, 'utf8'), 'novo');
      }
      // The sixth jump raises `saltos` to 6, above the limit of 5, and fails before /0 is asked
      // for.
      await assert.rejects(baixarPara(`${endereco}/6`, parcial), { message: 'excesso de redirecionamentos' });
    },
  );
  assert.equal(proximoEndereco('https://a.example/x/y', '../z'), 'https://a.example/z');
  assert.throws(() => proximoEndereco('https://a.example/x', 'http://a.example/x'), /sem criptografia/);
  // The address set for tests is the one unencrypted origin that may follow an https one.
  process.env.QB_MODELOS_TESTE = 'http://127.0.0.1:81';
  assert.equal(proximoEndereco('https://a.example/x', 'http://127.0.0.1:81/x'), 'http://127.0.0.1:81/x');
});

test('what has arrived stays when the line drops, falls silent or is paused', async () => {
  const parcial = join(pastaDeTeste(), 'queda.parcial');
  const sinal: SinalDePausa = { pausado: false };
  // The flag comes first: a download that hasn't yet set `aoPausar` still sees it when it does.
  const pausar = (): void => {
    sinal.pausado = true;
    sinal.aoPausar?.();
  };
  let derrubar: () => void;
  await comServidor(
    (pedido, resposta) => {
      if (pedido.url === '/mudo') return;
      if (pedido.url === '/404') return void resposta.writeHead(404).end();
      // Promises 100 bytes, sends 6 and never ends, so each test decides how the transfer stops.
      resposta.writeHead(200, { 'content-length': 100 }).write('metade');
      derrubar = () => resposta.destroy();
    },
    async (endereco) => {
      const incompleto = { incompleto: true, recebido: 6, total: 100 };
      // Progress is told after a piece is written, and 6 bytes exceed a fiftieth of 100. The line
      // therefore drops with 'metade' already on disk.
      await assert.rejects(
        baixarPara(`${endereco}/queda`, parcial, () => derrubar()),
        {
          ...incompleto,
          message:
            'a conexão caiu durante o download (6 de 100 bytes: aborted) — rode de novo para retomar de onde parou',
        },
      );
      assert.equal(readFileSync(parcial, 'utf8'), 'metade');
      // 300 ms would round to 0 s; the message never says less than 1. With no bytes declared
      // present, the file is written anew, not appended to.
      await assert.rejects(baixarPara(`${endereco}/silencio`, parcial, undefined, 0, 0, { ocioso: 300 }), {
        ...incompleto,
        message:
          'a conexão caiu durante o download (6 de 100 bytes: o servidor parou de mandar dados por 1 s) — rode de novo para retomar de onde parou',
      });
      await assert.rejects(baixarPara(`${endereco}/mudo`, parcial, undefined, 0, 0, { ocioso: 100 }), {
        message: 'o servidor não respondeu em 1 s',
      });
      await assert.rejects(baixarPara(`${endereco}/404`, parcial), {
        message: 'o servidor respondeu 404 ao baixar o modelo',
      });
      // On Linux, each write to /dev/full fails with ENOSPC, as on a full disk.
      if (process.platform === 'linux')
        await assert.rejects(baixarPara(`${endereco}/cheio`, '/dev/full'), {
          incompleto: true,
          message:
            'o disco encheu durante o download — abra espaço e baixe de novo para retomar de onde parou',
        });
      const pausa = { pausado: true, message: 'download pausado' };
      await assert.rejects(baixarPara(`${endereco}/pausa`, parcial, pausar, 0, 0, { sinal }), pausa);
      assert.equal(readFileSync(parcial, 'utf8'), 'metade');
      // The signal is still paused, so this attempt ends before the server is asked.
      await assert.rejects(baixarPara(`${endereco}/pausa`, parcial, undefined, 6, 0, { sinal }), pausa);
    },
  );
});

test('the command line tells what is here and downloads only when told twice', async () => {
  const rodar = async (...args: string[]) => {
    const linhas: string[] = [];
    const queixas: string[] = [];
    const codigo = await principal(
      args,
      (linha) => linhas.push(linha),
      (linha) => queixas.push(linha),
    );
    return { codigo, linhas, queixas };
  };
  // Without a path, and only so, the address replaces the public one.
  process.env.QB_MODELOS_TESTE = 'http://127.0.0.1:9/';
  const pergunta = await rodar('baixar', 'base');
  assert.equal(pergunta.codigo, 0);
  assert.match(
    pergunta.linhas[0]!,
    /^Vou baixar o modelo "base" \(142 MB\) de https:\/\/.*\/ggml-base\.bin$/,
  );
  assert.equal(pergunta.linhas.length, 4);
  // `garantir` creates the folder before it downloads, so its absence shows that the question
  // alone started nothing.
  assert.equal(existsSync(pastaDeModelos()), false);

  process.env.QB_MODELOS_TESTE = 'http://127.0.0.1:9';
  const falha = await rodar('baixar', 'base', '--sim');
  assert.deepEqual([falha.codigo, falha.linhas], [1, ['baixando o modelo base (142 MB) — só desta vez']]);
  // The connection fails before any header arrives, so the total is unknown and shown as "?".
  assert.match(falha.queixas[0]!, /^erro: a conexão caiu durante o download \(0 de \? bytes: /);

  fingirModelo(BASE);
  assert.deepEqual((await rodar()).linhas, [
    `base      142 MB  instalado em ${BASE}  — rápido, bom para fala limpa`,
    'small     466 MB  ausente  — mais preciso, ~3× mais lento',
    'medium   1500 MB  ausente  — só quando o small errar',
  ]);
  // The address still leads nowhere: had a download been tried, it would have failed.
  assert.deepEqual((await rodar('baixar', 'base', '--sim')).linhas, [
    `o modelo "base" já está em ${BASE} — nada a baixar.`,
  ]);
  // A missing id, an unknown one and an unknown command all give 2 and the usage, while a failed
  // download gives 1.
  for (const args of [['baixar'], ['baixar', 'tiny'], ['apagar', 'base']]) {
    const { codigo, queixas } = await rodar(...args);
    assert.equal(codigo, 2);
    assert.match(queixas[0]!, /^uso: node \S+modelos\.js situacao \| baixar <base\|small\|medium> --sim$/);
  }
});

test('the time that hearing takes is told from what was measured', () => {
  // 60 s × 0.093 is 5.58, told as 5.6. Tripling the rounded 1.9 of base would give 5.7, so
  // rounding comes last.
  assert.deepEqual(estimarTempo('small', 60), {
    segundos: 5.6,
    vezesTempoReal: 0.093,
    medido: false,
    base: 'estimado: 3× o tempo medido do base (não medido, o modelo não está instalado)',
  });
  assert.deepEqual(estimarTempo('base', 60), {
    segundos: 1.9,
    vezesTempoReal: 0.031,
    medido: true,
    base: 'medido nesta máquina',
  });
});
