// Named colours of a clip. They lie in the person's settings, so they outlive the project and are outside undo.

import { type Cores, colarCores, copiarCores } from '../../../comum/clipes.ts';
import { normalizarClipe } from '../../../comum/projeto.ts';
import { ehRegistro, type Registro } from '../../../comum/registro.ts';
import { aviso } from '../../app/aviso.ts';
import { abrirDialogo, fecharDialogo } from '../../app/dialogo.ts';
import { APP } from '../../app/estado.ts';
import { salvarConfig } from '../../app/motor.ts';
import { VISTAS } from '../../app/vistas.ts';
import { chave, T, Tf } from '../../i18n.ts';
import { el } from '../../kit/el.ts';
import { aoDarEnter } from '../../kit/formulario.ts';
import { type ClipeAberto, emCadaClipe } from '../edicao.ts';
import { botao, linhaBotoes } from '../linhas.ts';

/** Those of earlier versions hold no other colours than the record. */
type Predefinicao = { nome: string; cor: Registro; filtro?: unknown };

const LETRAS_DO_NOME = 40;

/** The name of the preset applied last, which "×" deletes: the select itself never stays on one. */
let ultimaAplicada: string | undefined;

export function linhaDePredefinicoes(aberto: ClipeAberto): HTMLElement {
  const linha = linhaBotoes(
    escolhaDePredefinicao(aberto),
    botao(chave('Salvar predefinição…'), () => dialogoSalvar(aberto)),
    botao('×', dialogoApagar, { nome: chave('apagar a predefinição escolhida') }),
  );
  linha.classList.add('predefinicoes-de-cor');
  return linha;
}

function escolhaDePredefinicao(aberto: ClipeAberto): HTMLElement {
  const predefinicoes = guardadas().filter(ehPredefinicao);
  const lista = el(
    'select',
    { class: 'escolha', 'aria-label': T('Predefinições de cor') },
    el('option', { value: '' }, T('Predefinições…')),
    ...predefinicoes.map(({ nome }) => el('option', { value: nome }, nome)),
  );
  lista.addEventListener('change', () => {
    const escolhida = predefinicoes[lista.selectedIndex - 1];
    lista.selectedIndex = 0;
    if (!escolhida) return;
    const aplicou = emCadaClipe(aberto, 'imagem', chave('predefinição de cor'), (clipe) =>
      colarCores(clipe, coresDe(escolhida)),
    );
    if (!aplicou) return;
    ultimaAplicada = escolhida.nome;
    aviso(escolhida.nome);
  });
  return lista;
}

function dialogoSalvar({ c }: ClipeAberto): void {
  const salvar = async (): Promise<void> => {
    const nome = campo.value.trim();
    if (!nome) return aviso(T('dê um nome à predefinição'));
    await gravar([...guardadasSem(nome), { nome, ...copiarCores(c) }], campo, `${nome} ✓`);
  };
  const campo = el('input', {
    id: 'predef-nome',
    class: 'entrada',
    type: 'text',
    placeholder: T('meu look'),
    maxlength: LETRAS_DO_NOME,
    autocomplete: 'off',
    onkeydown: aoDarEnter(salvar),
  });
  const linha = el('div', { class: 'campo' }, el('label', { class: 'rot', for: campo.id }, T('Nome')), campo);
  abrirDialogo(T('Salvar predefinição…'), linha, [{ rotulo: T('Salvar'), acento: true, acao: salvar }]);
}

function dialogoApagar(): void {
  const nome = guardadas()
    .filter(ehPredefinicao)
    .find((uma) => uma.nome === ultimaAplicada)?.nome;
  if (!nome) {
    aviso(T('escolha uma predefinição para apagar'));
    return;
  }
  const texto = el(
    'p',
    {},
    Tf('A predefinição {nome} será apagada. Isto não pode ser desfeito com ⌘Z.', { nome }),
  );
  const apagar = () => gravar(guardadasSem(nome), texto, `${nome} — ${T('apagada')}`);
  abrirDialogo(T('Apagar a predefinição?'), texto, [{ rotulo: T('Apagar'), acento: true, acao: apagar }]);
}

/** `doDialogo` is a part of the dialog that asked: by the time of the answer another one may be open. */
async function gravar(predefinicoesCor: unknown[], doDialogo: HTMLElement, feito: string): Promise<void> {
  try {
    await salvarConfig({ predefinicoesCor });
  } catch {
    return aviso(T('não consegui gravar a configuração — tente de novo'), 'erro');
  }
  if (doDialogo.isConnected) fecharDialogo();
  VISTAS.pintarInspetor();
  aviso(feito);
}

/** The list as it is stored. An entry that is no preset was written by hand, and every write keeps it. */
function guardadas(): unknown[] {
  const { predefinicoesCor } = APP.config;
  return Array.isArray(predefinicoesCor) ? predefinicoesCor : [];
}

function guardadasSem(nome: string): unknown[] {
  return guardadas().filter((uma) => !ehPredefinicao(uma) || uma.nome !== nome);
}

/** Within their bounds: the settings may have been edited by hand. */
function coresDe(predefinicao: Predefinicao): Cores {
  const cores = copiarCores(normalizarClipe(predefinicao));
  return predefinicao.filtro === undefined ? { cor: cores.cor } : cores;
}

function ehPredefinicao(valor: unknown): valor is Predefinicao {
  return ehRegistro(valor) && typeof valor.nome === 'string' && valor.nome !== '' && ehRegistro(valor.cor);
}
