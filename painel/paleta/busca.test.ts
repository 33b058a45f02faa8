/*
 * Runs the palette's search over the real function table, PALAVRAS, and compares the ids that come
 * back. Queries go through `achados`, which turns a result into one string, so most expectations
 * fix the order of rows as well as their presence; one test calls `pontuarFuncao` directly to fix
 * the points. The tests that go through several languages wait for `carregarOutrosIdiomas` and
 * then search with a translator built on `traducao`. Because nothing of the table is faked, a
 * changed synonym, name, row order or translation can break an expectation here without any change
 * to the search.
 */
import assert from 'node:assert/strict';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { test } from 'node:test';
import { raiz } from '../../motor/lib/sistema/plataforma.ts';
import { textosMarcados } from '../../testes/textos-marcados.ts';
import { PALAVRAS } from '../app/funcoes/palavras.ts';
import { carregarOutrosIdiomas, IDIOMAS, type Idioma, traducao } from '../i18n.ts';
import { buscarFuncoes, pontuarFuncao } from './busca.ts';

/**
 * With this translator the page's language is Portuguese itself, so the translated and the
 * original text of a row are the same.
 */
const emPortugues = (texto: string): string => texto;

/**
 * Joins the ids with spaces in the order listed. A search that finds nothing gives an empty
 * string, which the tests below use both as an expected value and as a falsy one.
 */
function achados(consulta: string, traduzir = emPortugues, funcoes = PALAVRAS): string {
  return buscarFuncoes(consulta, funcoes, traduzir)
    .map(({ id }) => id)
    .join(' ');
}

test('a query lists the rows that every term hits: the best first, equal ones in order, at most twelve', () => {
  // Case, accents and surplus spaces must not matter. "exportar girafa" lists nothing because one
  // term without a hit brings the whole sum to 0, in the search by stems too. ".*" lists nothing
  // because terms are compared as plain text, not as a pattern. "trilha" fills the limit of twelve
  // exactly. Rows with equal points keep the order of the table, so moving a row there can change
  // these strings.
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
  // Two spaces leave no term after the split, so this counts as empty. The order is that of the
  // suggestions list, not of the table.
  assert.equal(
    achados('  '),
    'cortar_pausas legendar galeria_transicoes galeria_looks cortes_virais velocidade renderizar desfazer',
  );
  // Both gallery suggestions belong to this group. An id without a row is left out and leaves no
  // gap, so eight suggestions become six.
  const semGalerias = PALAVRAS.filter(({ grupo }) => grupo !== 'Galerias');
  assert.equal(
    achados('', emPortugues, semGalerias),
    'cortar_pausas legendar cortes_virais velocidade renderizar desfazer',
  );
});

test('a term earns its points in the language of the page and in Portuguese', () => {
  const velocidade = PALAVRAS.find(({ id }) => id === 'velocidade')!;
  // The synonyms are translated as one string, so the whole string is the key. The value mixes the
  // Latin, Japanese and Chinese commas, and each must begin a new phrase: without that, "加速" would
  // be in the middle of a phrase and earn 2 instead of 3.
  const traducoes: Record<string, string> = {
    Velocidade: 'Clip speed',
    Edição: 'Editing',
    [velocidade.sinonimos]: 'faster, slow motion、スピード，加速',
  };
  // Only the best hit of each term counts: 6 for the start of a word in the shown name, 4 for any
  // other part of it or of the Portuguese name, 3 for the start of a synonym phrase, 2 inside one,
  // 1 for the group. So "speed slow editing" is 6 + 3 + 1 = 10. "edicao" gets 0 because the group
  // is matched only in translation. The kana term is decomposed here because `pontuarFuncao`
  // doesn't fold its terms and expects them in the folded form.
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
  // Calling the scorer directly leaves out the 7 points per term that `buscarFuncoes` gives to a
  // whole name, and its second search by stems.
  for (const [termos, pontos] of casos)
    assert.equal(
      pontuarFuncao(velocidade, termos.split(' '), (texto) => traducoes[texto] ?? texto),
      pontos,
      termos,
    );
});

test('in each language the everyday words of editing find their functions', async () => {
  // Six words for each language, in the same order as `ids` below. The `satisfies` makes a
  // language without its words a type error.
  const ditas = {
    pt: 'silêncio, legendar, exportar, aparar, cor, compartilhar',
    en: 'silence, subtitles, export, trim, color, share',
    es: 'silencios, subtítulos, exportar, recortar, color, compartir',
    fr: 'silences, sous-titres, exporter, rogner, couleur, partager',
    de: 'pausen, untertitel, exportieren, trimmen, farbe, teilen',
    it: 'pause, sottotitoli, esporta, rifilare, colore, condividere',
    ja: '無音, 字幕, 書き出し, トリミング, 色, 共有',
    ko: '무음, 자막, 내보내기, 트리밍, 색상, 공유',
    zh: '停顿, 字幕, 导出, 修剪, 颜色, 分享',
    id: 'jeda, subtitel, ekspor, pangkas, warna, bagikan',
  } satisfies Record<Idioma, string>;
  // Matched to the words by position. `renderizar` is there twice, since both exporting and
  // sharing lead to it.
  const ids = ['cortar_pausas', 'legendar', 'renderizar', 'tirar_trecho', 'cor_clipe', 'renderizar'];
  // Must finish before the first search: a text for which `traducao` has nothing stays in
  // Portuguese, and the foreign words would then be sought among Portuguese ones.
  await carregarOutrosIdiomas();
  for (const [idioma, palavras] of Object.entries(ditas) as [Idioma, string][])
    for (const [i, palavra] of palavras.split(', ').entries()) {
      const listadas = achados(palavra, (texto) => traducao(texto, idioma) ?? texto).split(' ');
      // A place among the first three is enough here. An empty result splits into one empty
      // string, which matches no id and fails as well.
      assert.ok(listadas.slice(0, 3).includes(ids[i]!), `${idioma} ${palavra}: ${listadas}`);
    }
  // A whole name comes before those that only begin with it.
  assert.match(achados('cor'), /^cor_clipe cortar_pausas /);
});

/** What people type for ordinary things, in Portuguese, English, Spanish, French and German. */
// biome-ignore format: one line a thing
const COISAS: readonly (readonly [id: string, ditas: string])[] = [
  ['cortar_clipe', 'cortar, cut, cortar, couper, schneiden'],
  ['cortar_clipe', 'dividir, split, dividir, diviser, zerschneiden'],
  ['desfazer', 'desfazer, undo, deshacer, annuler, rückgängig'],
  ['refazer', 'refazer, redo, rehacer, refaire, wiederholen'],
  ['renderizar', 'exportar, export, exportar, exporter, exportieren'],
  ['renderizar', 'baixar, download, descargar, télécharger, herunterladen'],
  ['renderizar', 'publicar, publish, publicar, publier, veröffentlichen'],
  ['salvar', 'salvar, save, guardar, enregistrer, speichern'],
  ['legendar', 'legendas, captions, subtítulos, sous-titres, untertitel'],
  ['legendar', 'transcrever, transcribe, transcribir, transcrire, transkribieren'],
  ['velocidade', 'acelerar, faster, más rápido, plus rapide, schneller'],
  ['velocidade', 'câmera lenta, slow motion, cámara lenta, ralenti, zeitlupe'],
  ['inspetor_audio', 'volume, volume, volumen, volume, lautstärke'],
  ['inspetor_audio', 'mais alto, louder, más alto, plus fort, lauter'],
  ['inspetor_audio', 'ruído, noise, ruido, bruit, rauschen'],
  ['importar', 'foto, photo, foto, photo, foto'],
  ['importar', 'adicionar vídeo, add video, añadir vídeo, ajouter une vidéo, video hinzufügen'],
  ['propriedades_clipe', 'enquadrar, crop, encuadrar, recadrer, zuschneiden'],
  ['propriedades_clipe', 'girar, rotate, girar, pivoter, drehen'],
  ['propriedades_clipe', 'espelhar, mirror, espejo, miroir, spiegeln'],
  ['adicionar_texto', 'texto, text, texto, texte, text'],
  ['adicionar_texto', 'título, title, título, titre, titel'],
  ['remover_clipe', 'apagar, delete, borrar, supprimer, löschen'],
  ['remover_clipe', 'remover, remove, quitar, enlever, entfernen'],
  ['saida_exportar', 'vertical, vertical, vertical, vertical, hochformat'],
  ['saida_exportar', 'formato, format, formato, format, seitenverhältnis'],
  ['saida_exportar', "marca d'água, watermark, marca de agua, filigrane, wasserzeichen"],
  ['galeria_transicoes', 'transição, transition, transición, transition, übergang'],
  ['galeria_looks', 'filtro, filter, filtro, filtre, filter'],
  ['galeria_looks', 'preto e branco, black and white, blanco y negro, noir et blanc, schwarzweiß'],
  ['cor_clipe', 'brilho, brightness, brillo, luminosité, helligkeit'],
  ['cor_clipe', 'cor, color, color, couleur, farbe'],
  ['cortar_pausas', 'silêncio, silence, silencios, silences, pausen'],
  ['inspetor_recorte', 'fundo, background, fondo, arrière-plan, hintergrund'],
  ['inspetor_recorte', 'tela verde, green screen, pantalla verde, fond vert, greenscreen'],
  ['gravar_audio', 'narração, voiceover, locución, voix off, voiceover'],
  ['gravar_audio', 'microfone, microphone, micrófono, micro, mikrofon'],
  ['gravar_video', "gravar tela, record screen, grabar pantalla, enregistrer l'écran, bildschirm aufnehmen"],
  ['reverso', "ao contrário, reverse, al revés, à l'envers, rückwärts"],
  ['duplicar', 'duplicar, duplicate, duplicar, dupliquer, duplizieren'],
  ['copiar', 'copiar, copy, copiar, copier, kopieren'],
  ['colar', 'colar, paste, pegar, coller, einfügen'],
  ['criar_capa', 'capa, thumbnail, portada, miniature, titelbild'],
  ['atalhos', 'atalhos, shortcuts, atajos, raccourcis, tastenkürzel'],
  ['configuracoes', 'idioma, language, idioma, langue, sprache'],
  ['tocar', 'pausar, pause, pausar, pause, pause'],
  ['mudo_clipe', 'mudo, mute, silenciar, muet, stumm'],
  ['aba_biblioteca', 'efeitos, effects, efectos, effets, effekte'],
  ['fontes', 'fonte, font, fuente, police, schriftart'],
  ['criar_projeto', 'novo, new, nuevo, nouveau, neu'],
  ['abrir_projeto', 'abrir, open, abrir, ouvrir, öffnen'],
  ['tirar_trecho', 'aparar, trim, recortar, rogner, trimmen'],
  ['ripple', 'juntar, join, juntar, raccorder, lücken'],
  ['zoom_mais', 'zoom, zoom, zoom, zoom, zoom'],
];

// Stricter than the test before: the row must come first, not just near the top.
test('the word that comes to mind for an ordinary thing leads to it first', async () => {
  await carregarOutrosIdiomas();
  // Failures are gathered as messages, and a correct word adds nothing to them. One run thus shows
  // all the words that a change to the table has led astray, not only the first.
  const erradas = COISAS.flatMap(([id, ditas]) =>
    ditas.split(', ').flatMap((dita, i) => {
      // The position in the row decides the language, so this order must stay that of the columns
      // in `COISAS`: in "cortar, cut, cortar, couper, schneiden", index 1 is "cut" and is sought
      // in English.
      const idioma = (['pt', 'en', 'es', 'fr', 'de'] as const)[i]!;
      const [primeira] = achados(dita, (texto) => traducao(texto, idioma) ?? texto).split(' ');
      return primeira === id ? [] : `${idioma} ${dita}: ${primeira} before ${id}`;
    }),
  );
  assert.deepEqual(erradas, []);
});

/** Where the tools, the menus and their tabs get their names. */
const COM_NOMES =
  /^painel\/(cromo\/(ferramentas|menus|predefinicoes)|edicao\/menu|imersivo\/(familias|folhas\/mais)|ajustes\/dialogo)\.ts/;

/** Beside the names that the program shows: the other number of each, in the languages that have one. */
const OUTRO_NUMERO: Partial<Record<Idioma, string>> = {
  pt: "mídias, bibliotecas, textos, arquivo, projeto, transição, look, rampa, movimento, legenda, fonte, clipes, cores, recortes, chave, batida, títulos, formatos, marcas d'água, atalho, configuração, filtro, músicas, capas, layouts, vídeos, sons, imagens, pausa, trilhas, velocidades, corte viral, exportação, exportações",
  en: 'medium, libraries, texts, file, project, transition, look, ramp, motions, caption, font, clips, colors, cutouts, keyframe, beat, titles, formats, watermarks, shortcut, setting, filter, covers, layouts, videos, sounds, pictures, pause, tracks, speeds, viral clip, exports',
  es: 'medio, bibliotecas, textos, archivo, proyecto, transición, look, rampa, movimiento, subtítulo, fuente, clips, colores, recortes, clave, ritmos, títulos, formatos, marcas de agua, atajo, ajuste, filtro, músicas, portadas, disposiciones, vídeos, sonidos, imágenes, pausa, pistas, velocidades, clip viral, exportaciones',
  fr: 'média, bibliothèques, textes, fichier, projet, transition, look, rampe, mouvement, sous-titre, police, clips, couleurs, détourages, clé, rythmes, titres, formats, filigranes, raccourci, réglage, filtre, musiques, couvertures, dispositions, vidéos, sons, images, pause, pistes, vitesses, extrait viral, exportations',
  de: 'Medium, Bibliotheken, Texte, Datei, Projekt, Übergang, Look, Rampe, Bewegungen, Schrift, Clips, Farben, Beat, Formate, Einstellung, Titelbilder, Layouts, Videos, Töne, Bilder, Pause, Spuren, Tempos, viraler Clip, Exporte',
  it: 'librerie, testi, progetto, transizione, rampa, movimento, sottotitolo, colori, scontorni, battito, titoli, formati, filigrane, scorciatoia, impostazione, filtro, musiche, copertine, suoni, immagini, pausa, tracce, clip virale, esportazioni',
};

test('every name of a tool, a tab or a menu leads somewhere in each language, one or many', async () => {
  const marcacao = await readFile(join(raiz(), 'painel/index.html'), 'utf8');
  // The `s` flag lets a `nav` run over several lines, and the lazy `.*?` stops at its first
  // closing tag, so names between two of them aren't taken in.
  const abas = [...marcacao.matchAll(/<nav.*?<\/nav>/gs)].flatMap(([fila]) =>
    Array.from(fila.matchAll(/data-t="([^"]+)"/g), ([, nome]) => nome!),
  );
  // Names begin with a capital letter, perhaps after "+ "; other marked texts of those sources are
  // dropped.
  const marcados = (await textosMarcados(COM_NOMES)).filter((texto) => /^(\+ )?\p{Lu}/u.test(texto));
  const nomes = [...new Set([...abas, ...marcados, 'Fazer tudo', "Marca d'água"])];
  // Guards the collecting itself. If the markup or the paths in `COM_NOMES` stopped matching, the
  // loop below would pass with hardly anything to check.
  assert.ok(nomes.length > 90, String(nomes.length));
  await carregarOutrosIdiomas();
  for (const idioma of Object.keys(IDIOMAS) as Idioma[]) {
    const traduzir = (texto: string): string => traducao(texto, idioma) ?? texto;
    // Takes off what belongs to the button and not to the name. A "+" left in would become a term
    // of its own, and every term has to hit.
    const mostrados = nomes.map((nome) => traduzir(nome).replace(/^\+ |…$/g, ''));
    // Languages without an entry in `OUTRO_NUMERO` are tested with the shown names alone. The
    // other number often hits only by its stem: "transição" and "transições" both fold and shorten
    // to "transic".
    const pedidos = [...mostrados, ...(OUTRO_NUMERO[idioma]?.split(', ') ?? [])];
    // Any result will do here; which row it is matters only in the checks that follow the loop.
    assert.deepEqual(
      pedidos.filter((pedido) => !achados(pedido, traduzir)),
      [],
      idioma,
    );
  }
  // The comparison is with the whole list, so each of these must find its row and no other.
  const levam = {
    transição: 'galeria_transicoes',
    recorte: 'inspetor_recorte',
    "marca d'água": 'saida_exportar',
    exportação: 'renderizar',
    // What people look for by the name of a single control.
    espelhar: 'propriedades_clipe',
    vinheta: 'cor_clipe',
    vertical: 'saida_exportar',
  };
  for (const [pedido, id] of Object.entries(levam)) assert.equal(achados(pedido), id, pedido);
});

test('a typed apostrophe finds the curly one of a translation', () => {
  // Only this one name is translated; the rest of the table stays Portuguese.
  const emFrances = (texto: string): string => (texto === 'Modelos de IA' ? 'Modèles d’IA' : texto);
  // Folding turns "Modèles d’IA" into "modeles d'ia", which is the query itself, so the row counts
  // as called by its whole name: 7 points for each of two terms, 14.
  assert.equal(achados("modeles d'ia", emFrances), 'modelos_ia');
});
