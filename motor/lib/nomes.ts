// How names become file names. The rules differ on purpose: each file is read by other people and programs.

export { nomeDeProjeto } from '../../comum/nomes.ts';
