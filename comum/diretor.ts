// What engine and page both say of the service that the Director asks.

/** Where the person makes a key and buys credits. */
export const CONSOLE_DA_API = 'console.anthropic.com';

/** Where the person enters it. */
export const LUGAR_DA_CHAVE = 'Configurações › Geral › Diretor';

/** Each of its keys begins so. */
export const PREFIXO_DA_CHAVE = 'sk-ant-';
