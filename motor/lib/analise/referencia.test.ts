/*
 * Runs extrair on short films made for the purpose and puts packages it writes through
 * validarPacote, so that writer and checker have to agree. Helpers fix what the speech model and
 * the face meter report, which lets the tests expect exact figures. Refusals are covered too:
 * another film's package is not replaced unasked, and a bad input leaves no folder behind.
 */
import assert from 'node:assert/strict';
import { copyFileSync, existsSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import { midia, pastaDeTeste, som, video } from '../../../testes/midia.ts';
import { macCom, porRostos } from '../../../testes/nativos.ts';
import { fingirModelo, fingirWhisper, somDeFala } from '../../../testes/whisper.ts';
import { nomeDoPacote } from './referencia/pacotes.ts';
import { extrair } from './referencia.ts';
import { validarPacote } from './referencia-validar.ts';

const novaPasta = () => mkdtempSync(join(pastaDeTeste(), 'referencia-'));

/**
 * Warnings count as failures here, though validarPacote would still answer ok.
 */
async function exigirValido(pasta: string): Promise<void> {
  const { erros, avisos } = await validarPacote(pasta);
  assert.deepEqual([...erros, ...avisos], []);
}

/** A second each of red, light blue and red, with two phrases. */
async function filmeFalado(): Promise<string> {
  // The blue box covers the frame from 1 s until just before 2 s, which makes cuts at 1 and 2 and
  // so three shots.
  const imagem = "color=c=red:s=160x90:r=10:d=3,drawbox=c=0xa0c0ff:t=fill:enable='gte(t,1)*lt(t,2)'";
  const fala = await somDeFala(3, [0.2, 0.8], [2, 2.8]);
  // faststart puts the index ahead of the media data, so the cut-off copy in a later test still
  // has its index and lacks only data.
  return midia('falado.mp4', [
    '-f',
    'lavfi',
    '-i',
    imagem,
    '-i',
    fala,
    '-preset',
    'ultrafast',
    '-movflags',
    'faststart',
  ]);
}

test('a film with cuts, speech and a face is measured into a package that passes its check', async () => {
  const filme = await filmeFalado();
  fingirModelo();
  fingirWhisper({ segmentos: [[[' Olá.', 200, 800]], [[' Tchau.', 2000, 2800]]] });
  // One of the two readings has a face, hence a cobertura of 0.5; the reading at 1.5 s falls into
  // R002, whose row must say that no face was found.
  porRostos(filme, [{ t: 0.5, x: 0.5, y: 0.4, w: 0.25, h: 0.3, c: 1 }, { t: 1.5 }]);
  const { pasta, arquivos, receita, resumo } = await extrair(filme, { pastaBase: novaPasta() }, macCom());

  await exigirValido(pasta);
  assert.deepEqual([resumo.planos.n, resumo.planos.primeiroCorte, resumo.fala?.frases], [3, 1, 2]);
  assert.deepEqual(resumo.rosto, { larguraRelativa: 0.25, cxRelativo: 0.5, cyRelativo: 0.4, cobertura: 0.5 });
  assert.deepEqual(
    receita.reusable_rules.map(({ kind }) => kind),
    ['ritmo_planos', 'respiro', 'abertura', 'loudness', 'enquadramento_rosto'],
  );
  // Here the package lies apart from the film and names no path to it; the next test has both
  // under one folder and expects a relative one.
  assert.deepEqual([receita.reference.media_path, receita.reference.media_is_external_input], [null, true]);
  assert.match(receita.findings[3]!.statement, /temperatura predominante: quente/);
  assert.match(
    readFileSync(arquivos.timeline, 'utf8'),
    /^R002,U02,segmento,1,2,.*rosto_nao_detectado.*; fria,/m,
  );
  assert.match(readFileSync(arquivos.relatorio, 'utf8'), /^- F02 .*: Tchau\.$/m);
});

test('a film without sound gets its package beside it, which only the same film may replace', async () => {
  const filme = join(novaPasta(), 'clip.mp4');
  copyFileSync(await video({ largura: 160, altura: 90, tom: 0 }), filme);
  const { pasta, receita } = await extrair(filme, {}, macCom({}));
  await exigirValido(pasta);
  assert.equal(pasta, join(dirname(filme), 'clip-referencia'));
  assert.equal(receita.reference.media_path, join('..', 'clip.mp4'));
  assert.deepEqual(
    Object.values(receita.coverage).map(({ status }) => status),
    ['parcial', 'nao_aplicavel', 'nao_aplicavel'],
  );
  assert.deepEqual(receita.findings[0]!.limitations, ['rosto: a medição não existe nesta máquina']);

  // The face meter fails this time, with a message that holds the film's path.
  const repetida = await extrair(filme, {}, macCom());
  // Only the file's name may be left of the path. The run also shows that the same film may use
  // its folder again without sobrescrever.
  assert.match(repetida.receita.limitations[1]!, /^rosto: o medidor de rosto falhou: cat: clip\.mp4\.rostos/);

  const outro = await filmeFalado();
  const passos: string[] = [];
  await assert.rejects(
    extrair(outro, { saida: pasta, aoAndar: (texto) => passos.push(texto) }),
    /pacote de OUTRA referência/,
  );
  // Only the first step was announced, so the refusal came before the measuring steps.
  assert.deepEqual(passos, ['conferindo o arquivo…']);
  const trocada = await extrair(outro, {
    saida: pasta,
    sobrescrever: true,
    transcrever: false,
    rosto: false,
  });
  // Strict comparison makes this fail if receita holds a key set to undefined, which JSON would
  // drop.
  assert.deepEqual(JSON.parse(readFileSync(trocada.arquivos.receita, 'utf8')), trocada.receita);
});

test('what is no whole film is refused, and nothing is written', async () => {
  const pasta = novaPasta();
  const inteiro = readFileSync(await filmeFalado());
  writeFileSync(join(pasta, 'vazio.mp4'), '');
  writeFileSync(join(pasta, 'cortado.mp4'), inteiro.subarray(0, inteiro.indexOf('mdat') + 3000));
  const casos: [arquivo: string, frase: RegExp][] = [
    [join(pasta, 'falta.mp4'), /não existe: .*falta\.mp4$/],
    [join(pasta, 'vazio.mp4'), /está vazio \(0 bytes\)$/],
    [join(pasta, 'cortado.mp4'), /incompleto ou danificado$/],
    [await som(), /não tem imagem legível/],
  ];
  const saida = join(pasta, 'pacote');
  for (const [arquivo, frase] of casos) await assert.rejects(extrair(arquivo, { saida }), frase);
  assert.ok(!existsSync(saida));
});

test("a package's folder is named by what an id may hold of the film's name", () => {
  // Letters with separate accents are joined, ' & ' shrinks to one dash, and a name with nothing
  // to keep becomes 'referencia'. The last character of the fourth name takes two UTF-16 units and
  // is left out whole, not cut in half. The first eight characters of the second argument follow
  // each name.
  const casos = {
    '.-Ac\u0327a\u0303o & fim!.mp4': 'Ação-fim-',
    'v1...final.mov': 'v1.final',
    '???.mp4': 'referencia',
    [`${'a'.repeat(59)}𠮷.mp4`]: 'a'.repeat(59),
  };
  for (const [arquivo, nome] of Object.entries(casos))
    assert.equal(nomeDoPacote(arquivo, '0123456789'), `${nome}-01234567`);
});
