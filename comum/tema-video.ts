// The languages in which a topic's video can be written and spoken, as a language model is told them.

export const IDIOMAS_DA_FALA = {
  pt: 'português do Brasil',
  en: 'English',
  es: 'español',
  fr: 'français',
  de: 'Deutsch',
  it: 'italiano',
  id: 'bahasa Indonesia',
  ja: '日本語',
  ko: '한국어',
  zh: '中文',
} as const;
export type IdiomaDaFala = keyof typeof IDIOMAS_DA_FALA;
