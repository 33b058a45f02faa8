// Finds the stretches of a long talk that would make the best short clips, and says why.

export { analisar, lerProcura, type OpcoesVirais } from './cortes-virais/analisar.ts';
export { TOLERANCIA_DURACAO } from './cortes-virais/candidatos.ts';
export { curvaDeEnergia } from './cortes-virais/energia.ts';
export { GATILHOS } from './cortes-virais/gancho.ts';
export { sentencasDe } from './cortes-virais/sentencas.ts';
