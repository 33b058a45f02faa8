// The dialog that says what will be written before an export begins.

import { MENOR_SOBRA, RISCADAS_NO_FILME, VOZ_FORA_DO_FILME } from '../../comum/avisos-do-export.ts';
import { duracaoDoFilme, fimDaImagem } from '../../comum/projeto.ts';
import { saidaDoFilme } from '../../comum/saida-do-filme.ts';
import { recusarAcao } from '../app/aviso.ts';
import { abrirDialogo, fecharDialogo, vezDeAbrir } from '../app/dialogo.ts';
import { APP, catalogo } from '../app/estado.ts';
import { comDecimais, T, Tf } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { mmss, nomeDoArquivo } from '../kit/formatar.ts';
import { clipesRiscados } from '../texto/estado.ts';
import { comecarExportacao, exportar } from './exportar.ts';
import {
  cartelaFinalAtual,
  destinoAtual,
  guardarCartelaFinal,
  preverSaida,
  saidaDoProjeto,
  temClipes,
} from './pedido.ts';
import { segundosRiscados } from './riscadas.ts';
import { segundosDeSobra } from './sobra.ts';

export async function dialogoExportar(): Promise<void> {
  if (!temClipes()) return recusarAcao(T('Sem clipes'));
  // Worked out once: a project without a name would get another one a moment later.
  const saida = saidaDoProjeto();
  // This and `abertura` are taken before the wait and asked again after it. If another project was
  // opened meanwhile, the dialog would pair the answer for one film with the details of another.
  const podeAbrir = vezDeAbrir();
  const { abertura } = APP;
  const { arquivo, existe } = await preverSaida(saida);
  if (!podeAbrir() || abertura !== APP.abertura) return;
  const cartela = el('input', { id: 'exp-cartela', type: 'checkbox', checked: cartelaFinalAtual() });
  // A warning that doesn't apply is passed as false instead of an element. The one from
  // `avisoDaSobra` is there in every case, because its seconds are known only later.
  const corpo = el(
    'div',
    {},
    linhasDe(arquivo),
    existe &&
      el(
        'p',
        { class: 'exp-aviso' },
        `⚠ ${T('Já existe um arquivo com este nome — ele vai ser substituído.')}`,
      ),
    avisoDoPreto(),
    avisoDaSobra(),
    clipesRiscados().length > 0 && avisoDasRiscadas(),
    el('label', {}, cartela, T('Cartela final "Feito com Quobrin" (1 s)')),
    el('p', { class: 'dica' }, T('Formato, resolução, codec e pasta mudam na aba Exportar do inspetor.')),
  );
  const renderizar = (): Promise<void> => {
    // Stored before `exportar` runs, which reads the choice back through `cartelaFinalAtual`.
    // Leaving the dialog without rendering keeps the old setting.
    guardarCartelaFinal(cartela.checked);
    fecharDialogo();
    // Only a file that the warning spoke of is handed over as replaceable. It is the predicted
    // `arquivo`, not `saida`, as the engine may settle on another folder or ending.
    return exportar(undefined, saida, existe ? [arquivo] : []);
  };
  abrirDialogo(T('Exportar'), corpo, [{ rotulo: T('Renderizar'), acento: true, acao: renderizar }]);
}

/** For a button that exports without a dialog: it asks where the film still plays what somebody has struck. */
export async function exportarOuPerguntar(): Promise<void> {
  // Counting the struck seconds takes a wait, and a click made for one project must not export the
  // next one.
  const { abertura } = APP;
  const riscadas = await segundosRiscados();
  if (abertura !== APP.abertura) return;
  // The branches end at different moments: this one once the dialog has been dealt with, the other
  // once the engine has taken the request or the export was given up.
  if (riscadas) await dialogoExportar();
  else await comecarExportacao();
}

/** The captions of a voice go on for as long as it does. */
function avisoDoPreto(): HTMLElement | false {
  // A film of 63.4 s whose last image ends at 60 s leaves 3.4 s of black. Less than MENOR_SOBRA
  // gives no warning at all.
  const preto = duracaoDoFilme(APP.projeto) - fimDaImagem(APP.projeto);
  if (preto < MENOR_SOBRA) return false;
  const segundos = comDecimais(preto.toFixed(1));
  const frase = Tf('depois da última imagem, o filme segue {segundos} s em preto', { segundos });
  return el('p', { class: 'exp-aviso' }, `⚠ ${frase}`);
}

function avisoDaSobra(): HTMLElement {
  return avisoEmSegundos(segundosDeSobra(APP.projeto), VOZ_FORA_DO_FILME);
}

function avisoDasRiscadas(): HTMLElement {
  return avisoEmSegundos(segundosRiscados(), RISCADAS_NO_FILME);
}

/** The line stays empty until the words of the film are read, and where it would tell of no seconds. */
function avisoEmSegundos(duracao: Promise<number>, frase: string): HTMLElement {
  // The element is returned before its text is known, so the dialog opens without waiting. With
  // the status role already on the empty line, a screen reader can announce the words when they
  // arrive.
  const linha = el('p', { class: 'exp-aviso', role: 'status' });
  void duracao.then((dura) => {
    if (dura) linha.textContent = `⚠ ${Tf(frase, { segundos: comDecimais(dura.toFixed(1)) })}`;
  });
  return linha;
}

/**
 * `arquivo` is the path that the engine predicted, so the name shown has its final ending; the
 * other rows are read from the open project at this moment.
 */
function linhasDe(arquivo: string): HTMLElement {
  const { formato, resolucao, fps } = APP.projeto;
  const { codec } = saidaDoFilme(APP.projeto);
  const destino = destinoAtual();
  const nomeDoDestino = catalogo().destinos.find(({ id }) => id === destino)?.nome;
  // A frame rate of 0 is shown as 30: "9:16", "1080p", 0 and "h264" give "9:16 · 1080P · 30 fps ·
  // h264". A destination that the catalogue doesn't know appears under its bare id.
  const linhas: [rotulo: string, valor: string | Node][] = [
    [T('Arquivo'), nomeDoArquivo(arquivo)],
    [T('Pasta'), APP.pastaSaida || T('Entregas do Quobrin')],
    [T('Formato'), [formato, resolucao.toUpperCase(), `${fps || 30} fps`, codec].join(' · ')],
    [T('Destino'), nomeDoDestino ? T(nomeDoDestino) : destino],
    [T('Duração'), el('span', { class: 'mono' }, mmss(duracaoDoFilme(APP.projeto)))],
  ];
  // A definition list wants its terms and values side by side as siblings, so each pair is
  // flattened into a `dt` followed by its `dd`.
  const pares = linhas.flatMap(([rotulo, valor]) => [el('dt', {}, rotulo), el('dd', {}, valor)]);
  return el('dl', { class: 'exp-linhas' }, ...pares);
}
