// What a speaker's language calls a sound without a word, and the words whose loss would change what was said.

import { chave } from '../../../../comum/a-traduzir.ts';

/**
 * The keys of `MOTIVOS` decide which lists a language must have: a reason added there won't
 * compile until each language in `LISTAS` has a string for it. Their order matters too.
 * `motivosDe` fills one map in that order, so a word that stood in two lists of a language would
 * get the later reason.
 */
type Motivo = keyof typeof MOTIVOS;

/**
 * Words are separated by exactly one space, because the strings are split on it: a second space
 * would make an empty entry, which a word of bare punctuation would match. Entries go through
 * `norm` just as spoken words do, so "não" also finds "Não," and "don't" is compared as "dont". An
 * entry is compared with one whole timed word, so "hum" doesn't match "humano", and an entry of
 * two words can't be written. Figures, `$` and `%` need no entry: `motivoDeProtecao` protects them
 * before it looks at the lists.
 */
type Lista = Readonly<Record<Motivo, string>> & {
  /** Sounds that mean nothing. "Tipo", "like" and "so" are words, and may carry meaning. */
  sons: string;
  /** A capital inside a phrase makes a name, but for words that match this; absent where it never does. */
  semNome?: RegExp;
};

/** Why a word is protected. */
export const MOTIVOS = {
  negacao: chave('negação'),
  condicao: chave('condição'),
  numero: chave('número'),
  preco: chave('preço'),
  prazo: chave('prazo'),
};

const NENHUMA = /^$/;

/** By the code that the speech recognition gives. Articles that are numbers too would block almost every phrase. */
export const LISTAS: Readonly<Record<string, Lista>> = {
  pt: {
    sons: 'ee eee eeee hum hmm hm ahn uh uhm uhn aa aaa ham eh',
    negacao: 'não nunca jamais nem sem nenhum nenhuma ninguém nada',
    condicao: 'se caso quando exceto menos somente apenas só',
    numero: 'dois duas três quatro cinco seis sete oito nove dez cem mil milhão meio metade',
    preco: 'reais real dólares dólar euros grátis desconto cento preço valor',
    prazo: 'hoje amanhã ontem dia dias hora horas semana semanas mês meses ano anos até prazo',
    semNome: NENHUMA,
  },
  en: {
    sons: 'um umm uh uhh uhm er erm hm hmm mm mmm eh',
    negacao:
      "no not never none nobody nothing neither nor without cannot can't don't doesn't didn't won't wouldn't " +
      "isn't aren't wasn't weren't haven't hasn't hadn't shouldn't couldn't mustn't",
    condicao: 'if unless when except only just less until',
    numero: 'two three four five six seven eight nine ten twelve twenty hundred thousand million half',
    preco: 'dollar dollars pound pounds euro euros cents free discount percent price cost',
    prazo: 'today tomorrow yesterday day days hour hours week weeks month months year years deadline',
    semNome: /^I['’]/,
  },
  es: {
    sons: 'eh ehh eeh em emm mm mmm hm hmm uh uhm',
    negacao: 'no nunca jamás ni sin ningún ninguno ninguna nadie nada tampoco',
    condicao: 'si cuando excepto menos salvo solo solamente',
    numero: 'dos tres cuatro cinco seis siete ocho nueve diez cien mil millón medio mitad',
    preco: 'pesos euros euro dólares dólar gratis descuento ciento precio valor',
    prazo: 'hoy mañana ayer día días hora horas semana semanas mes meses año años hasta plazo',
    semNome: NENHUMA,
  },
  fr: {
    sons: 'euh euhh heu hum hm hmm mm mmm',
    negacao: "ne pas jamais ni sans aucun aucune personne rien n'est n'a n'ai n'y n'en",
    condicao: "si quand sauf moins seulement s'il s'ils",
    numero: 'deux trois quatre cinq six sept huit neuf dix cent mille million demi moitié',
    preco: 'euros euro dollars gratuit gratuite réduction pourcent prix',
    prazo: "aujourd'hui demain hier jour jours heure heures semaine semaines mois an ans année années délai",
    semNome: NENHUMA,
  },
  de: {
    sons: 'äh ähh ähm öh öhm hm hmm mm mmm',
    negacao: 'nicht nie niemals kein keine keinen keinem keiner niemand nichts ohne weder noch',
    condicao: 'wenn falls außer nur weniger bis',
    numero: 'zwei drei vier fünf sechs sieben acht neun zehn hundert tausend million millionen halb hälfte',
    preco: 'euro euros cent gratis kostenlos rabatt prozent preis',
    prazo: 'heute morgen gestern tag tage tagen stunde stunden woche wochen monat monate jahr jahre frist',
  },
  it: {
    sons: 'ehm ehmm ehh mm mmm hm hmm uhm',
    negacao: 'non mai né senza nessun nessuno nessuna niente nulla',
    condicao: 'se quando tranne meno solo soltanto',
    numero: 'due tre quattro cinque sei sette otto nove dieci cento mille milione mezzo metà',
    preco: 'euro dollari gratis sconto percento prezzo valore',
    prazo: 'oggi domani ieri giorno giorni ora ore settimana settimane mese mesi anno anni scadenza',
    semNome: NENHUMA,
  },
  id: {
    sons: 'ee eee em emm hm hmm mm mmm eh uh',
    negacao: 'tidak bukan jangan belum tanpa tak nggak gak',
    condicao: 'jika kalau bila kecuali hanya cuma kurang',
    numero: 'dua tiga empat lima enam tujuh delapan sembilan sepuluh seratus ratus ribu seribu juta setengah',
    preco: 'rupiah dolar gratis diskon persen harga',
    prazo: 'besok kemarin hari jam minggu bulan tahun sampai tenggat',
    semNome: NENHUMA,
  },
  ja: {
    sons: 'えー えーと ええと えっと あー うーん んー うー',
    negacao: 'ない なく なかっ ません ず なし 無い 無し',
    condicao: 'もし なら たら 以外 だけ のみ しか',
    numero: '二 三 四 五 六 七 八 九 十 百 千 万 億 半分',
    preco: '円 ドル 無料 割引 値段 価格 パーセント',
    prazo: '今日 明日 昨日 日 時間 週間 月 年 まで 期限',
  },
  ko: {
    sons: '음 으음 음음 어 어어 에 흠',
    negacao: '안 못 없이 없다 없어요 없습니다 아니 아니다 아니요 절대 아무도',
    condicao: '만약 만일 제외 오직 단지',
    numero: '둘 셋 넷 다섯 여섯 일곱 여덟 아홉 열 백 천 만 억 절반',
    preco: '원 달러 무료 할인 퍼센트 가격',
    prazo: '오늘 내일 어제 일 시간 주 달 년 까지 기한',
  },
  zh: {
    sons: '呃 额 嗯 唔',
    negacao: '不 没 没有 别 无 从不 不是 不要 不能 不会',
    condicao: '如果 要是 除非 除了 只 只有 仅',
    numero: '二 两 三 四 五 六 七 八 九 十 百 千 万 亿 一半',
    preco: '元 块 美元 免费 折扣 价格 百分之',
    prazo: '今天 明天 昨天 天 小时 周 月 年 截止',
  },
};
