// What engine and page both say of the service that the Director asks.

/** Where the person makes a key and buys credits. */
export const CONSOLE_DA_API = 'console.anthropic.com';
