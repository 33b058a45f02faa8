// From measures and options to the plan of one recipe. It touches no file.

import { basename } from 'node:path';
import { REDES } from '../../../../comum/formatos.ts';
import { ids } from '../../../../comum/registro.ts';
import type { Plano } from '../plano.ts';
import { ajustesDe } from './ajustes.ts';
import { type CaminhosPedidos, caminhosDe } from './caminhos.ts';
import { decidirCorte } from './corte.ts';
import type { Medidas } from './medir.ts';
import { type IdDeReceita, RECEITAS } from './tabela.ts';

export type OpcoesDaReceita = CaminhosPedidos & { rede?: string | undefined; ajustes?: unknown };

/** `decisoes` tell each choice with the measured number behind it, in the order in which they were taken. */
export type PlanoDeReceita = Plano & { receita: IdDeReceita; projeto: string; decisoes: string[] };

/** The imagined material of the listing. */
const AMOSTRA: Medidas = {
  arquivo: '<arquivo>',
  duracao: 60,
  temAudio: true,
  temVideo: true,
  largura: 1920,
  altura: 1080,
  vertical: false,
  fps: 30,
  lufs: null,
  fala: { presente: true, palavras: 100, fonte: 'modelo' },
  rosto: { cobertura: 0.8 },
  pausas: { pausas: { trechos: 3, removeria: 6 }, respiracao: { trechos: 3, removeria: 8 } },
  modeloLegenda: 'base',
};

export function gerar(pedida: string, medidas: Medidas, opcoes: OpcoesDaReceita = {}): PlanoDeReceita {
  const id = ids(RECEITAS).find((id) => id === pedida);
  if (!id) throw new Error(`receita "${pedida}" não existe — as receitas são ${ids(RECEITAS).join(', ')}.`);
  const receita = RECEITAS[id];
  const caminhos = caminhosDe(id, medidas.arquivo, opcoes);
  const ajustes = ajustesDe(opcoes);
  const destino = destinoDaReceita(id, opcoes.rede);
  const corte = decidirCorte(medidas, ajustes.perfil ?? receita.perfilPreferido(medidas));
  const { decisoes, passos } = receita.escrever({ ...caminhos, ...destino, medidas, ajustes, corte });
  const deFora =
    Object.keys(ajustes).length > 0 && `ajustes pedidos de fora da receita: ${JSON.stringify(ajustes)}`;
  return {
    objetivo: receita.objetivo(basename(medidas.arquivo)),
    receita: id,
    projeto: caminhos.projeto,
    passos: passos.flatMap((linha) => linha || []),
    decisoes: [deFora, ...corte.decisoes, ...decisoes].filter((decisao) => decisao !== false),
  };
}

/** Each recipe with the steps that it gives for a spoken minute of horizontal video. */
export function listar() {
  const marcadores = { projeto: '<projeto>', saida: '<saida>', srt: '<srt>' };
  return ids(RECEITAS).map((id) => {
    const { nome, para } = RECEITAS[id];
    return { id, nome, para, passosModelo: gerar(id, AMOSTRA, marcadores).passos };
  });
}

/** The promised aspect ratio never bends, so a network of another one is refused. */
export function destinoDaReceita(receita: IdDeReceita, pedida = ''): { rede: string; formato: string } {
  const { proporcao, redePadrao } = RECEITAS[receita];
  const id = pedida.trim().toLowerCase() || redePadrao;
  const rede = REDES.find((rede) => rede.id === id);
  const nomes = (redes: typeof REDES) => redes.map((rede) => rede.id).join(', ');
  if (!rede) throw new Error(`rede "${id}" não existe — as opções são ${nomes(REDES)}.`);
  if (rede.formato === proporcao) return { rede: id, formato: proporcao };
  const servem = nomes(REDES.filter(({ formato }) => formato === proporcao));
  throw new Error(
    `a receita ${receita} entrega ${proporcao}, mas a rede "${id}" é ${rede.formato}. Escolha uma rede ${proporcao} (${servem}) ou outra receita.`,
  );
}
