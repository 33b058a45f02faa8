// Skills are the person's own editing criteria, written as text, which the Director follows. Nothing in a
// skill is ever run.

export { ativas, type BlocoDeSkills, instrucaoParaDiretor, TETO_DIRETOR } from './skills/diretor.ts';
export { importar } from './skills/importar.ts';
export { ativar, dir, listar, remover } from './skills/indice.ts';
export { LIMITE_ARQUIVO, LIMITE_TOTAL } from './skills/montar.ts';
export { lerZip } from './skills/zip.ts';
