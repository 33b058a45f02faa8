// The sheets that change one clip: its speed and its filter.

import { recusarAcao } from '../../app/aviso.ts';
import { mudar } from '../../app/historico.ts';
import { clipePorId } from '../../app/projeto.ts';
import { nomeDe, QFILTRORODA, TIPOS } from '../../galerias.ts';
import { chave, comDecimais, T } from '../../i18n.ts';
import { definirNumeroDoClipe } from '../../inspetor/campos-do-clipe.ts';
import { nomeDoArquivo } from '../../kit/formatar.ts';
import { dica, literal } from '../../kit/formulario.ts';
import { type ClipeEmFoco, clipeEmFoco, exigirFoco } from '../../previa.ts';
import type { Comandos } from '../familias.ts';
import { opcoes } from './pecas-da-folha.ts';

const SEM_CLIPE = chave('selecione um clipe — ou leve a agulha até um');

const VELOCIDADES = [
  { valor: 0.5, dica: chave('câmera lenta') },
  { valor: 0.75, dica: chave('câmera lenta') },
  { valor: 1, dica: chave('normal') },
  { valor: 1.5, dica: chave('mais rápido') },
  { valor: 2, dica: chave('mais rápido') },
];

export function folhaVelocidade({ repintarFolha }: Comandos): HTMLElement[] {
  const foco = clipeEmFoco('tempo');
  if (!foco) return [dica(T(SEM_CLIPE))];
  const { caminho, velocidade = 1 } = foco.c;
  const escolher = (id: string): void => {
    const alvo = comoEstaAgora(foco);
    if (alvo) mudar(chave('velocidade'), () => definirNumeroDoClipe(alvo, 'velocidade', Number(id)));
    repintarFolha();
  };
  const velocidades = VELOCIDADES.map(({ valor, dica }) => ({
    id: String(valor),
    nome: `${comDecimais(valor)}×`,
    dica,
  }));
  return [
    literal(nomeDoArquivo(caminho), 'h3'),
    opcoes(chave('Velocidade'), velocidades, String(velocidade), escolher),
  ];
}

export function folhaFiltros({ repintarFolha }: Comandos): HTMLElement[] {
  const foco = clipeEmFoco('imagem');
  const filtros = QFILTRORODA.lista().map((id) => ({ id, nome: nomeDe('looks', id) }));
  const escolher = (id: string): void => {
    // The sheet names no clip, and while the film plays another one may be seen than when it was painted.
    const alvo = exigirFoco('imagem');
    if (alvo) TIPOS.looks.aplicar(id, alvo);
    repintarFolha();
  };
  return [
    dica(T('Ou role sobre o vídeo: cada volta da roda troca o filtro.')),
    opcoes(chave('Filtros'), filtros, foco && TIPOS.looks.aplicado(foco.c), escolher),
  ];
}

/** The clip may have changed its track since the sheet was painted. Null after saying that it is gone. */
function comoEstaAgora({ c }: ClipeEmFoco): ClipeEmFoco | null {
  const lugar = clipePorId(c._id);
  if (!lugar) recusarAcao(T(SEM_CLIPE));
  return lugar ? { c: lugar.clipe, trilha: lugar.trilha } : null;
}
