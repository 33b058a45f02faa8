// The stock-footage service, as people know it: its name, its site, and the page where a free key is given out.

export const BANCO = { nome: 'Pexels', site: 'pexels.com', chaves: 'https://www.pexels.com/api/' } as const;
