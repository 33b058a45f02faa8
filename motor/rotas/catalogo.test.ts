/*
 * Asks a running engine for its catalogue and compares the answer with what the page relies on.
 * One engine serves both tests, started before them and stopped after them. The first test pins
 * the order and the content of the lists; the second changes a folder, a setting and a file time,
 * then asks again without a restart. Since the first expects an engine that is up to date, the
 * second has to put the file time back.
 */
import assert from 'node:assert/strict';
import { mkdirSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { fileURLToPath } from 'node:url';
import type { RespostaCatalogo } from '../../comum/api.ts';
import { type Motor, subirMotor } from '../../testes/motor.ts';
import * as luts from '../lib/clipe/luts.ts';
import { pastaEntrada } from '../lib/sistema/pastas.ts';

let motor: Motor;
before(async () => {
  motor = await subirMotor();
});
after(() => motor.parar());

async function catalogo(): Promise<RespostaCatalogo> {
  return JSON.parse(await (await motor.pedir('/api/catalogo')).text());
}

test('one answer holds all that can be chosen, each list in its own order', async () => {
  const tudo = await catalogo();
  assert.deepEqual(
    tudo.filtros.map(({ id }) => id),
    ['nenhum', 'quente', 'frio', 'cinema', 'tealorange', 'vivido', 'pastel', 'vintage', 'pb'],
  );
  const primeiros: [lista: readonly object[], item: object][] = [
    [tudo.filtros, { id: 'nenhum', nome: 'Nenhum' }],
    [tudo.transicoes, { id: 'corte', nome: 'Corte seco' }],
    [tudo.movimentos, { id: 'nenhum', nome: 'Parado' }],
    [tudo.encaixes, { id: 'cortar', nome: 'corta o excesso e preenche a tela' }],
    [tudo.destinos, { id: 'maxima', nome: 'Máxima qualidade' }],
    [tudo.codecsAudio, { id: 'aac', nome: 'AAC 192k', nota: 'padrão de vídeo' }],
    [tudo.perfisLog, { id: 'nenhum', nome: 'Rec.709 (já corrigido)' }],
    [tudo.perfisCorte, { id: 'pausas', nome: 'Pausas entre frases' }],
    [tudo.modelosAudio, { id: 'nenhum', nome: 'Sem tratamento', valores: tudo.audioPadrao }],
    [tudo.sfxLegenda, { id: 'nenhum', nome: 'Sem SFX', dica: 'legenda parada, só o destaque da palavra' }],
    [tudo.modelosLegenda, { id: 'base', mb: 142, nota: 'rápido, bom para fala limpa' }],
  ];
  // Only the head of each list is compared, so a table may grow behind its first row without
  // breaking this.
  for (const [[primeiro], item] of primeiros) assert.deepEqual(primeiro, item);
  assert.deepEqual(tudo.movimentos.at(-2), { id: 'panCima', nome: 'Sobe' });
  assert.deepEqual(tudo.codecs.at(-1), {
    id: 'gif',
    nome: 'GIF animado',
    nota: 'para prévia e mensagem; sem áudio',
    ext: 'gif',
  });
  assert.deepEqual(tudo.rampas.at(-1)?.nos, [
    [0, 4],
    [1, 4],
  ]);
  const [vertical] = tudo.formatos;
  assert.deepEqual([vertical?.id, vertical?.res['4k']], ['9:16', [2160, 3840]]);
  // Sorted before comparing, so this pins which models there are but not their order.
  assert.deepEqual(tudo.neurais.toSorted(), ['anime', 'foto', 'video']);
  const musica = tudo.modelosAudio.find(({ id }) => id === 'musica')?.valores;
  // A sound preset must arrive complete: its own three values laid over the defaults, not just the
  // values that differ.
  assert.deepEqual(musica, { ...tudo.audioPadrao, compressor: 0.2, limite: -1, largura: 1.15 });
  assert.equal(tudo.animacoesLegenda.find(({ id }) => id === 'carimbar')?.entrada, 'carimbar');
  assert.equal(tudo.pastaEntrada, pastaEntrada());
  assert.deepEqual([tudo.motorDesatualizado, tudo.motorDegradado], [false, false]);
});

test('what changes on disk shows at the next look: a new table, a setting, the program itself', async () => {
  mkdirSync(join(luts.dir(), 'Minhas'), { recursive: true });
  // An empty file is enough to be listed. The folder becomes the category, and the name loses its
  // extension and gets a space for the underscore.
  writeFileSync(join(luts.dir(), 'Minhas', 'meu_look.3dl'), '');
  await motor.pedir('/api/config', { idioma: 'ja', chavePexels: 'segredo' });
  const programa = fileURLToPath(new URL('../painel.js', import.meta.url));
  const { atime, mtime } = statSync(programa);
  // Five seconds back, not forward: an older file must count as a changed program too.
  utimesSync(programa, atime, new Date(mtime.getTime() - 5000));
  try {
    const { luts: tabelas, config, motorDesatualizado } = await catalogo();
    assert.deepEqual(
      tabelas.find(({ categoria }) => categoria === 'Minhas'),
      {
        id: 'lut:Minhas/meu_look.3dl',
        nome: 'meu look',
        categoria: 'Minhas',
      },
    );
    // The key comes back as `true`, which tells the page that one is stored without showing it.
    assert.deepEqual([config.idioma, config.chavePexels, motorDesatualizado], ['ja', true, true]);
  } finally {
    // In a `finally`, because this is the program's own file and not a copy: a failed assertion
    // must not leave it with the wrong time.
    utimesSync(programa, atime, mtime);
  }
});
