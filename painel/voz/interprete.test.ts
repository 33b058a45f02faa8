/*
 * Runs spoken phrases in ten languages through the interpreter and compares a short text form of
 * each result with the one expected. The functions' names and synonyms are translated once while
 * the module loads, and the tests share them. Beside the table of phrases, some tests walk through
 * the vocabulary itself, so a new word that catches another command's phrase fails here without a
 * new case being written. The rest cover the choice between two readings, the prompt for the
 * engine and the written form of the tables.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PALAVRAS } from '../app/funcoes/palavras.ts';
import { carregarOutrosIdiomas, traducao } from '../i18n.ts';
import { decidir, funcoesFaladas, type Intencao, interpretar, QVOZ, vocabulario } from './interprete.ts';
import { DIRETOS, IDIOMAS_FALA, L } from './vocabularios.ts';

// FUNCOES is built as the module loads and falls back to the Portuguese text where a translation
// is absent, so it has to come after this wait.
await carregarOutrosIdiomas();

/** As the page names them in each language. */
const FUNCOES = Object.fromEntries(
  QVOZ.IDIOMAS.map((idioma) => [
    idioma,
    funcoesFaladas(PALAVRAS, (texto) => traducao(texto, idioma) ?? texto),
  ]),
);

/** "ir_para 80", "desfazer ×3", "? a b" for a question, "nada". */
function resumo(intencao: Intencao): string {
  if (intencao.tipo === 'nada') return 'nada';
  if (intencao.tipo === 'opcoes') return `? ${intencao.opcoes.join(' ')}`;
  // Some actions carry a value and others don't: a jump to 1:20 becomes "ir_para 80", a pause just
  // "pausar".
  if (intencao.tipo === 'acao')
    return 'valor' in intencao ? `${intencao.acao} ${intencao.valor}` : intencao.acao;
  // What is left is a function. A count that is absent or 1 isn't written, so "undo" is expected
  // as plain "desfazer".
  return (intencao.repetir ?? 1) > 1 ? `${intencao.id} ×${intencao.repetir}` : intencao.id;
}

/** By language: the phrases, between bars, that give each result. */
const FRASES: Record<string, Record<string, string>> = {
  pt: {
    'ir_para 80': 'vai pra um minuto e vinte|Ir para 1:20.|pula para 1:20',
    'ir_para 90': 'vai para 90 segundos|vai para o segundo 90',
    'voltar 5': 'volta',
    'avancar 5': 'pula',
    'voltar 10': 'volta 10 segundos|pula pra trás 10 segundos',
    'avancar 120': 'avança 2 minutos',
    'avancar 80': 'pula 1:20',
    'avancar 10': 'vai pra frente 10 s|pula pra frente 10 s',
    ir_inicio: 'volta pro início',
    ir_fim: 'corta o final',
    desfazer: 'volta o que fiz|undo',
    'desfazer ×3': 'desfaz 3 vezes',
    'desfazer ×2': 'desfaz duas vezes',
    'desfazer ×20': 'desfaz 30 vezes',
    renderizar: 'esporta|exprta|exportta',
    pausar: 'para|pausa, por favor',
    tocar: 'toca|dá play',
    cortar_pausas: 'corta as pausas por favor|tirar silêncio',
    'velocidade 1.5': 'acelera para 1,5',
    'velocidade 2': '2x|2 vezes mais rápido',
    'velocidade 4': '10x',
    'velocidade 0.5': 'câmera lenta',
    'volume 50': 'volume 50|coloca um volume de 50',
    'volume 100': 'volume um|volume um, por favor',
    'volume 1': 'volume um por cento',
    'volume 2': 'volume 2 por cento',
    'volume 150': 'volume 1,5|volume 150%',
    'volume 200': 'volume 300',
    gravar_audio: 'grava um áudio',
    'formato 9:16': 'deixa vertical|deixa em pé',
    'formato 4:5': 'feed',
    'formato 16:9': 'formato 16 por 9|16x9',
    'formato 2.39:1': 'formato 2,39 por 1',
    galeria_looks: 'cor de cinema',
    'legendar en': 'legenda em inglês',
    'legendar ja': 'legenda em japonês',
    'escolha 1': 'um',
    'escolha 2': 'dois|opção 2',
    'escolha 3': 'terceiro|item 3',
    sim: 'sim|ok|pode|isso|apaga isso',
    nao: 'sim não|não não',
    cancelar: 'deixa pra lá',
    zoom_mais: 'zoom in',
    '? nova_trilha_legenda legendar galeria_legendas': 'legenda',
    '? audio_clipe normalizar inspetor_audio': 'volume',
    '? zoom_mais zoom_menos zoom_ajustar': 'zoom',
    nada: '1:20|16 por 10|cinema|bom dia|qual a capital da França|opção 4|acelera um pouco|1,5|?!|',
  },
  en: {
    'ir_para 10': 'go back to 10 seconds',
    'voltar 5': 'go back',
    ir_inicio: 'go to the start',
    desfazer: 'take that back',
    tocar: 'go on|start playing, please',
    pausar: 'hold on',
    'velocidade 2': 'set the speed to two',
    'volume 50': 'volume fifty percent',
    'formato 21:9': 'cinema format',
    'legendar fr': 'captions in French',
    sim: 'Yes.',
    nao: 'nope',
    'escolha 3': 'number three',
  },
  es: {
    'ir_para 80': 've a un minuto veinte',
    'voltar 10': 'retrocede diez segundos',
    ir_fim: 've al final',
    'velocidade 1.5': 'velocidad 1,5',
    'volume 50': 'pon el volumen al cincuenta por ciento',
    'formato 1:1': 'ponlo cuadrado',
    'legendar en': 'subtítulos en inglés',
    sim: '¡Sí!',
    nao: 'no',
    'escolha 1': 'uno|la primera',
  },
  fr: {
    'ir_para 30': 'va à trente secondes|reviens à 30 secondes',
    'avancar 10': 'avance de dix secondes',
    ir_inicio: 'reviens au début',
    desfazer: 'annule la dernière action|défais',
    cancelar: 'annule',
    'velocidade 2': 'vitesse deux',
    'volume 80': 'mets le volume à 80 pour cent',
    'formato 16:9': 'format paysage|16 par 9',
    'legendar de': 'sous-titres en allemand',
    sim: 'oui|d’accord',
    nao: 'non',
    'escolha 2': 'la deuxième|option deux',
  },
  de: {
    'ir_para 90': 'Gehe zu einer Minute dreißig|spring zu 1:30',
    'voltar 10': 'zehn Sekunden zurück',
    'desfazer ×2': 'zwei mal rückgängig',
    zoom_mais: 'vergrößern',
    'velocidade 1.5': 'Geschwindigkeit auf 1,5',
    'volume 50': 'Lautstärke fünfzig Prozent',
    'formato 9:16': 'Hochformat|9 zu 16',
    'legendar es': 'Untertitel auf Spanisch',
    sim: 'ja',
    nao: 'nein',
    'escolha 2': 'die zweite|Nummer zwei',
  },
  it: {
    'ir_para 20': 'vai a venti secondi',
    'avancar 10': 'vai avanti di dieci secondi',
    ir_inicio: 'vai all’inizio',
    'velocidade 2': 'velocità due',
    'volume 30': 'volume al trenta per cento',
    'formato 9:16': 'formato verticale',
    'legendar en': 'sottotitoli in inglese',
    sim: 'sì',
    nao: 'no',
    'escolha 1': 'uno|la prima',
  },
  id: {
    'ir_para 20': 'lompat ke detik dua puluh',
    'voltar 15': 'mundur lima belas detik',
    'velocidade 2': 'kecepatan dua kali',
    'volume 50': 'volume 50 persen',
    'formato 1:1': 'jadikan persegi',
    'legendar en': 'takarir bahasa Inggris',
    sim: 'ya',
    nao: 'tidak',
    'escolha 3': 'nomor tiga|yang ketiga',
  },
  ja: {
    'ir_para 10': '10秒に戻して',
    'ir_para 80': '一分二十秒に移動',
    'voltar 3': '3秒戻して',
    ir_inicio: '最初に移動して',
    desfazer: '元に戻して',
    pausar: '一時停止してください',
    'velocidade 2': '速度を2倍に',
    'volume 50': '音量を50パーセントに',
    'formato 9:16': '縦長にして|9対16',
    'legendar en': '英語の字幕をつけて',
    sim: 'はい。',
    nao: 'いいえ',
    'escolha 2': '2番|2番目',
  },
  ko: {
    'ir_para 80': '1분 20초로 이동',
    'voltar 10': '10초 뒤로',
    ir_inicio: '처음으로 이동해 주세요',
    'desfazer ×3': '세 번 되돌려',
    tocar: '재생해 주세요',
    'velocidade 2': '2배속',
    'volume 50': '볼륨 50퍼센트',
    'formato 9:16': '세로로|9대 16',
    'legendar en': '영어 자막',
    sim: '응|예',
    nao: '아니요',
    'escolha 2': '둘|옵션 2',
  },
  zh: {
    'ir_para 20': '跳到二十秒',
    'avancar 120': '快进两分钟',
    ir_inicio: '回到开头',
    pausar: '暂停一下',
    'velocidade 2': '两倍速',
    'volume 50': '音量调到百分之五十',
    'formato 9:16': '改成竖屏|9比16',
    'legendar en': '英文字幕',
    sim: '是的|好的',
    nao: '不是',
    'escolha 2': '第二个|2号',
  },
};

for (const [idioma, casos] of Object.entries(FRASES))
  test(`phrases in ${idioma} give their result`, () => {
    // Turns the table round, from result to phrases into pairs of phrase and result. The bar that
    // ends the "nada" entry in Portuguese is meant to stay: it yields an empty phrase, which has
    // to give "nada" too.
    const pares = Object.entries(casos).flatMap(([esperado, frases]) =>
      frases.split('|').map((frase) => [frase, esperado] as const),
    );
    const lidos = pares.map(([frase]) => [frase, resumo(interpretar(frase, idioma, FUNCOES[idioma]))]);
    // One comparison for the whole language shows all its wrong phrases together. The phrase is
    // the key, so it may stand under one result only: of two, the later would replace the earlier
    // on both sides.
    assert.deepEqual(Object.fromEntries(lidos), Object.fromEntries(pares));
    // Without a list of functions the result has to come from the vocabulary, and the English word
    // has to work in each language.
    assert.equal(resumo(interpretar('play', idioma)), 'tocar');
  });

// The table has the opposite cases, such as "opção 2" and "옵션 2", which are choices. Here any
// other result will do, as long as it isn't "escolha".
test('a number with a unit or with another number is no choice', () => {
  // The "번" of "2번" also says how often.
  for (const [frase, idioma] of [
    ['2 segundos', 'pt'],
    ['the second one', 'en'],
    ['2번', 'ko'],
  ] as const)
    assert.doesNotMatch(resumo(interpretar(frase, idioma, FUNCOES[idioma])), /escolha/);
});

test('a doubtful phrase becomes a question that its best function leads', () => {
  // The space at the end of the pattern matters: options are joined by spaces, so it asks for at
  // least one more option after "normalizar".
  assert.match(resumo(interpretar('normaliza o áudio', 'pt', FUNCOES.pt)), /^\? normalizar /);
});

test('the whole name of a function runs it, also where a part of the name is a command of its own', () => {
  // Takes names of two words or more, or with three letters in a row from a script without
  // capitals. "顔を追跡する" is tested, while "複製" and a single Latin word are passed over.
  for (const [idioma, funcoes] of Object.entries(FUNCOES))
    for (const { nome } of funcoes.filter((uma) => /\S \S|\p{Lo}{3}/u.test(uma.nome))) {
      // Two functions may bear the same name in a language. The first in the table is then
      // expected, in line with buscar, which keeps the table's order among equal marks.
      const { id } = funcoes.find((uma) => uma.nome === nome)!;
      // The added full stop must change nothing. Equality with the bare id also fails when a word
      // of the name is taken for a count, as that would add "×2" or the like.
      assert.equal(resumo(interpretar(`${nome}.`, idioma, funcoes)), id, `${idioma}: ${nome}`);
    }
});

test('no word of a language takes a direct phrase away from its function', () => {
  // Guards changes to L as much as to DIRETOS, since a word added to one can catch a phrase of the
  // other. Gathering the lost phrases, instead of stopping at the first, lets a failure list them
  // all.
  const perdidas = QVOZ.IDIOMAS.flatMap((idioma) =>
    DIRETOS.flatMap(({ id, frases }) =>
      frases[idioma].split('|').filter((frase) => resumo(interpretar(frase, idioma, FUNCOES[idioma])) !== id),
    ),
  );
  assert.deepEqual(perdidas, []);
});

test('every word for playing or pausing does that when it is said alone', () => {
  // The comparison is exact, so a word that also brought a value, or opened a question, would
  // count as lost.
  const perdidas = QVOZ.IDIOMAS.flatMap((idioma) =>
    (['tocar', 'pausar'] as const).flatMap((acao) =>
      L[idioma][acao]
        .split('|')
        .filter((frase) => resumo(interpretar(frase, idioma, FUNCOES[idioma])) !== acao),
    ),
  );
  assert.deepEqual(perdidas, []);
});

test('Japanese finds a function by its translated words, said whole or nearly', () => {
  // Just two names are translated and the rest stay Portuguese, so the test doesn't depend on the
  // real Japanese translations.
  const nomes: Record<string, string> = { Duplicar: '複製', 'Seguir o rosto': '顔を追跡する' };
  const funcoes = funcoesFaladas(PALAVRAS, (texto) => nomes[texto] ?? texto);
  // "複製" is contained whole, worth 10 + 2 points. "顔を追跡して", if no filler is removed, shares three
  // of its five character pairs with the name: 2 × 3 / (5 + 5) = 0.6, so 6 points, and a mark of 6
  // × 0.8 = 4.8.
  const lidas = ['複製を3回お願いします', '顔を追跡して', 'こんにちは'].map((frase) =>
    interpretar(frase, 'ja', funcoes),
  );
  assert.deepEqual(lidas.map(resumo), ['duplicar ×3', 'seguir_rosto', 'nada']);
});

// With no question open, "sim" weighs 1 and "desfaz" 3; with one open, "sim" and "cancela" weigh 4
// and win. "zoom" and "legenda" are both questions of weight 1, so the order decides. Blank
// readings are dropped first, which lets "bom dia" win with weight 0. The winner's text is trimmed
// but keeps its capital and full stop.
test('of two readings the one that makes more sense wins, and the raw one among equals', () => {
  for (const [leituras, pergunta, vence] of [
    [['This fast.', ' Desfaz. '], false, 'Desfaz.'],
    [['zoom', 'legenda'], false, 'zoom'],
    [['sim', 'desfaz'], false, 'desfaz'],
    [['desfaz', 'sim'], true, 'sim'],
    [['desfaz', 'cancela'], true, 'cancela'],
    [[' ', 'bom dia'], false, 'bom dia'],
    [['', undefined], false, ''],
  ] as const)
    assert.equal(decidir(leituras, 'pt', FUNCOES.pt, pergunta).texto, vence);
});

test('the prompt names the commands as they are stored, and fits what the engine keeps', () => {
  // Pinned word for word, so a change to the stored phrases it is made of shows up here.
  // "transicao" has no accents because the tables are kept normalised.
  assert.equal(
    vocabulario('pt'),
    'Comandos do editor: corta aqui, apaga, desfaz, refaz, corta as pausas, aumenta o zoom, diminui o zoom, exporta, transicao, looks, configuracoes, salva, toca, pausa, vai para, volta, legenda, vertical, cancela.',
  );
  assert.match(vocabulario('xx'), /^Editor commands: split, delete, undo, redo, remove the pauses, /);
  // The limit is in characters and holds for each language, so a longer command name in just one
  // of them can break it.
  for (const idioma of QVOZ.IDIOMAS) assert.ok(vocabulario(idioma).length <= 400, idioma);
});

test('the tables are written in the form in which they are compared', () => {
  // The keys of "num" are the words and its values are numbers, so it is taken apart from the
  // other lists, which are text.
  const celulas = [
    ...Object.values(L).flatMap(({ num, ...listas }) => [...Object.keys(num), ...Object.values(listas)]),
    ...DIRETOS.flatMap(({ frases }) => Object.values(frases)),
    ...Object.values(IDIOMAS_FALA),
  ];
  // A phrase is normalised before the search but a cell is not, so a cell with a capital or an
  // accent that sem removes would never be found. Composing the result again allows cells to be
  // written with composed characters.
  for (const celula of celulas) assert.equal(QVOZ._sem(celula).normalize('NFC'), celula);
});
