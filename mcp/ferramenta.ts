// What a tool is made with. A tool is one object: its schema, its argument checks, the types of its handler
// and its row in docs/MCP.md all derive from the properties that it declares.

export { conferirForma, segundosNomeados, validarCampos } from './ferramenta/argumentos.ts';
export { comCaminhosTestados, type Ferramenta, ferramenta } from './ferramenta/definir.ts';
export { ENUMS, enumOu, ids, lista } from './ferramenta/enums.ts';
export { FAIXAS } from './ferramenta/faixas.ts';
export * from './ferramenta/propriedades.ts';
export { comoVeio, corHex, emBranco, lerNumero } from './ferramenta/valores.ts';
