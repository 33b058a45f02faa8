// New tracks, with their names and colours.

import { trilhaDoSom } from '../../comum/cortes.ts';
import {
  MENOR_TRECHO,
  TIPOS_DE_TRILHA,
  type TipoDeTrilha,
  TRILHA_PADRAO,
  type Trilha,
} from '../../comum/projeto.ts';
import { copiar } from '../../comum/registro.ts';
import { APP } from '../app/estado.ts';
import { mudar } from '../app/historico.ts';
import { CORES_TRILHA, novoId, trilhaPorId } from '../app/projeto.ts';
import { REC } from '../app/rec.ts';
import { VISTAS } from '../app/vistas.ts';
import { chave } from '../i18n.ts';

/** At the end, as an undo step. Numbered by name, so that "Legendas 1" can stand beside "Títulos 1". */
export function adicionarTrilha(tipo: TipoDeTrilha, nomeBase?: string): void {
  const rotulo = nomeBase || TIPOS_DE_TRILHA[tipo].nome;
  mudar(chave('trilha'), () => {
    const { trilhas } = APP.projeto;
    const iguais = trilhas.filter(({ nome }) => nome.startsWith(rotulo));
    trilhas.push(novaTrilha(tipo, `${rotulo} ${iguais.length + 1}`));
  });
}

/** The armed one, or else one on which a take is heard that begins at the needle. Made as an undo step where there is none. */
export function trilhaParaGravar(): Trilha {
  const inicio = VISTAS.agulha();
  const livre =
    trilhaPorId(REC.trilha ?? '') ??
    trilhaDoSom(APP.projeto, { inicio, fim: inicio + MENOR_TRECHO, _feito: 'gravado' });
  if (!livre) adicionarTrilha('audio');
  return livre ?? APP.projeto.trilhas.at(-1)!;
}

/** For callers inside an edit step: it records and paints nothing. Numbered by type. */
export function adicionarTrilhaSilenciosa(tipo: TipoDeTrilha, posicao?: number): Trilha {
  const { trilhas } = APP.projeto;
  const iguais = trilhas.filter((trilha) => trilha.tipo === tipo);
  const nova = novaTrilha(tipo, `${TIPOS_DE_TRILHA[tipo].nome} ${iguais.length + 1}`);
  trilhas.splice(posicao ?? trilhas.length, 0, nova);
  return nova;
}

function novaTrilha(tipo: TipoDeTrilha, nome: string): Trilha {
  const { trilhas } = APP.projeto;
  return {
    ...copiar(TRILHA_PADRAO),
    id: novoId(tipo.charAt(0), new Set(trilhas.map(({ id }) => id))),
    tipo,
    nome,
    cor: CORES_TRILHA[trilhas.length % CORES_TRILHA.length]!,
    altura: TIPOS_DE_TRILHA[tipo].altura,
    pan: 0,
    mostrarEnvelope: tipo === 'audio',
    envelope: tipo === 'audio' ? '0.00:1.000' : '',
  };
}
