// The Director: the page's chat with a language model that edits the open project.

export { ajusteDoDiretor } from './diretor/chave.ts';
export { pintarDiretor } from './diretor/painel.ts';
