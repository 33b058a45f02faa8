import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PALAVRAS } from '../app/funcoes/palavras.ts';
import { carregarOutrosIdiomas, type Idioma, traducao } from '../i18n.ts';
import { buscarFuncoes, pontuarFuncao } from './busca.ts';

const emPortugues = (texto: string): string => texto;

function achados(consulta: string, traduzir = emPortugues, funcoes = PALAVRAS): string {
  return buscarFuncoes(consulta, funcoes, traduzir)
    .map(({ id }) => id)
    .join(' ');
}

test('a query lists the rows that every term hits: the best first, equal ones in order, at most twelve', () => {
  const casos = {
    SILÊNCIO: 'cortar_pausas',
    ' tirar   silencio ': 'cortar_pausas',
    'mais rapido': 'velocidade',
    exportar: 'renderizar modo_rapido',
    legenda:
      'nova_trilha_legenda legendar galeria_legendas nova_trilha_titulo vocabulario estilo_texto adicionar_texto',
    trilha:
      'trilha_musical trancar_trilha ocultar_trilha solo_trilha mudo_trilha audio_clipe normalizar ' +
      'trilhas_altas trilhas_baixas nova_trilha nova_trilha_video nova_trilha_audio',
    'exportar girafa': '',
    '.*': '',
  };
  for (const [consulta, ids] of Object.entries(casos)) assert.equal(achados(consulta), ids, consulta);
});

test('an empty query lists the suggestions that the table has', () => {
  assert.equal(
    achados('  '),
    'cortar_pausas legendar galeria_transicoes galeria_looks cortes_virais velocidade renderizar desfazer',
  );
  const semGalerias = PALAVRAS.filter(({ grupo }) => grupo !== 'Galerias');
  assert.equal(
    achados('', emPortugues, semGalerias),
    'cortar_pausas legendar cortes_virais velocidade renderizar desfazer',
  );
});

test('a term earns its points in the language of the page and in Portuguese', () => {
  const velocidade = PALAVRAS.find(({ id }) => id === 'velocidade')!;
  const traducoes: Record<string, string> = {
    Velocidade: 'Clip speed',
    Edição: 'Editing',
    [velocidade.sinonimos]: 'faster, slow motion、スピード，加速',
  };
  const casos: [termos: string, pontos: number][] = [
    ['clip', 6],
    ['spe', 6],
    ['peed', 4],
    ['veloc', 4],
    ['slow', 3],
    ['スピード'.normalize('NFD'), 3],
    ['加速', 3],
    ['mais', 3],
    ['motion', 2],
    ['lenta', 2],
    ['editing', 1],
    ['edicao', 0],
    ['speed slow editing', 10],
    ['speed girafa', 0],
  ];
  for (const [termos, pontos] of casos)
    assert.equal(
      pontuarFuncao(velocidade, termos.split(' '), (texto) => traducoes[texto] ?? texto),
      pontos,
      termos,
    );
});

test('in each language the everyday words find the pause cut, the captions and the export', async () => {
  const ditas: [idioma: Idioma, pausas: string, legendas: string, exportar: string][] = [
    ['pt', 'silêncio', 'legendar', 'exportar'],
    ['en', 'silence', 'subtitles', 'export'],
    ['es', 'silencios', 'subtítulos', 'exportar'],
    ['fr', 'silences', 'sous-titres', 'exporter'],
    ['de', 'pausen', 'untertitel', 'exportieren'],
    ['it', 'pause', 'sottotitoli', 'esporta'],
    ['ja', '無音', '字幕', '書き出し'],
    ['ko', '무음', '자막', '내보내기'],
    ['zh', '停顿', '字幕', '导出'],
    ['id', 'jeda', 'subtitel', 'ekspor'],
  ];
  await carregarOutrosIdiomas();
  for (const [idioma, ...palavras] of ditas)
    for (const [i, id] of ['cortar_pausas', 'legendar', 'renderizar'].entries()) {
      const listadas = achados(palavras[i]!, (texto) => traducao(texto, idioma) ?? texto).split(' ');
      assert.ok(listadas.slice(0, 3).includes(id), `${idioma} ${palavras[i]}: ${listadas}`);
    }
});

test('a typed apostrophe finds the curly one of a translation', () => {
  const emFrances = (texto: string): string => (texto === 'Modelos de IA' ? 'Modèles d’IA' : texto);
  assert.equal(achados("modeles d'ia", emFrances), 'modelos_ia');
});
