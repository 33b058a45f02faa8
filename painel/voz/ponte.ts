// How a spoken command reaches the editor: by a row of the function table, or by an action that takes a value.
// The actions write as the inspector and the format menu do, so they share their undo steps and refusals.

import { arredondar, limitar } from '../../comum/numeros.ts';
import { aviso } from '../app/aviso.ts';
import { mostrarEditor } from '../app/cobertura.ts';
import { APP, catalogo } from '../app/estado.ts';
import { executarAVista, type Funcao, todasAsFuncoes } from '../app/funcoes.ts';
import { VISTAS } from '../app/vistas.ts';
import { levarAgulha } from '../cromo/agulha.ts';
import { mudarFormato } from '../cromo/formatos.ts';
import { comDecimais, T } from '../i18n.ts';
import { definirNumeroDoClipe } from '../inspetor/campos-do-clipe.ts';
import { fmtSeg } from '../kit/formatar.ts';
import { dialogoLegendaEm } from '../legendas/dialogo.ts';
import { fecharPaleta } from '../paleta.ts';
import { comecar, exigirFoco, PLAYER, parar, precisaDe } from '../previa.ts';
import { duracaoTotal, TL } from '../timeline.ts';
import type { Acao, ValoresDaVoz } from './interprete.ts';

/** The label of what was done, or false after a toast has said why nothing was. */
type Feito = string | false;

export const QB_VOZ_ACOES: { [Nome in keyof ValoresDaVoz]: (valor: ValoresDaVoz[Nome]) => Feito } = {
  ir_para: irPara,
  avancar: (segundos) => irPara(TL.cursor + segundos),
  voltar: (segundos) => irPara(TL.cursor - segundos),
  tocar() {
    comecar();
    return PLAYER.tocando && T('Tocando');
  },
  pausar() {
    parar();
    return T('Pausado');
  },
  velocidade(fator) {
    const valor = arredondar(fator, 2);
    return noClipeEmFoco('velocidade', valor) && `${T('Velocidade')} ${comDecimais(valor)}×`;
  },
  volume(porCento) {
    const inteiro = Math.round(porCento);
    return noClipeEmFoco('volume', inteiro / 100) && `${T('Volume')} ${inteiro}%`;
  },
  formato(razao) {
    if (!catalogo().formatos.some(({ id }) => id === razao)) {
      aviso(T('esse formato não existe aqui'));
      return false;
    }
    mudarFormato(razao);
    return `${T('Formato')} ${razao}`;
  },
  legendar: (idioma) => dialogoLegendaEm(idioma) && `${T('Legenda automática')} · ${idioma.toUpperCase()}`,
  cancelar() {
    VISTAS.fecharFlutuantes();
    return T('Cancelado');
  },
};

export function QB_FUNCOES(): readonly Funcao[] {
  return todasAsFuncoes();
}

export function QB_PILHA(): number {
  return APP.desfazer.length;
}

/** What the row throws goes to the caller. */
export function QB_EXECUTAR(id: string): unknown {
  const funcao = todasAsFuncoes().find((uma) => uma.id === id);
  if (!funcao) throw new Error(`função desconhecida: ${id}`);
  fecharPaleta();
  return executarAVista(funcao);
}

export function executarAcao<Nome extends keyof ValoresDaVoz>({ acao, valor }: Acao<Nome>): Feito {
  mostrarEditor();
  // Only the actions that take no value come without one.
  return QB_VOZ_ACOES[acao](valor!);
}

function irPara(segundos: number): string {
  const destino = limitar(segundos, 0, duracaoTotal());
  levarAgulha(destino);
  return `${T('Ir para')} ${fmtSeg(destino)}`;
}

function noClipeEmFoco(campo: 'velocidade' | 'volume', valor: number): boolean {
  const foco = exigirFoco(precisaDe(campo));
  return foco !== null && definirNumeroDoClipe(foco, campo, valor);
}
