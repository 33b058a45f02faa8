// The words that voice commands are made of, in ten languages.

import type { Idioma } from '../i18n/consulta.ts';

export { DIRETOS } from './vocabularios/diretos.ts';
export { L, type Lista } from './vocabularios/palavras.ts';

/** The languages of captions, each by its names in all ten. The first row that matches wins. */
export const IDIOMAS_FALA: Readonly<Record<Idioma, string>> = {
  pt: 'portugues|portuguese|portugues brasileiro|portugues do brasil|portugiesisch|portoghese|ポルトガル語|포르투갈어|葡萄牙语|葡萄牙文|bahasa portugis|portugis|portugais',
  en: 'ingles|english|englisch|anglais|inglese|英語|영어|英语|英文|bahasa inggris|inggris',
  es: 'espanhol|spanish|espanol|castellano|spanisch|espagnol|spagnolo|スペイン語|스페인어|西班牙语|西班牙文|bahasa spanyol|spanyol',
  fr: 'frances|french|franzosisch|franzoesisch|francais|francese|フランス語|프랑스어|法语|法文|bahasa prancis|prancis',
  de: 'alemao|german|deutsch|aleman|allemand|tedesco|ドイツ語|독일어|德语|德文|bahasa jerman|jerman',
  it: 'italiano|italian|italienisch|italien|イタリア語|이탈리아어|意大利语|意大利文|bahasa italia|italia',
  ja: 'japones|japanese|japanisch|japonais|giapponese|日本語|일본어|日语|日文|bahasa jepang|jepang',
  ko: 'coreano|korean|koreanisch|coreen|韓国語|한국어|韩语|韩文|bahasa korea|korea',
  zh: 'chines|chinese|chinesisch|chinois|cinese|中国語|중국어|中文|汉语|普通话|bahasa mandarin|mandarin|tionghoa',
  id: 'indonesio|indonesian|indonesisch|indonesien|indonesiano|インドネシア語|인도네시아어|印尼语|印度尼西亚语|bahasa indonesia|indonesia',
};

/** How the recogniser's prompt begins. */
export const PREFIXO: Readonly<Record<Idioma, string>> = {
  pt: 'Comandos do editor:',
  en: 'Editor commands:',
  es: 'Comandos del editor:',
  fr: "Commandes de l'éditeur :",
  de: 'Editor-Befehle:',
  it: "Comandi dell'editor:",
  ja: '編集コマンド：',
  ko: '편집 명령:',
  zh: '编辑命令：',
  id: 'Perintah editor:',
};

/** Nouns that stand in the names of so many functions that they count half: the verb says what to do. */
export const GENERICOS: ReadonlySet<string> = new Set(
  'audio|video|clipe|clip|trilha|track|projeto|project|som|sound|arquivo|file|pista|piste|spur|traccia|trek|klip|proyecto|projet|projekt|progetto|proyek'.split(
    '|',
  ),
);
