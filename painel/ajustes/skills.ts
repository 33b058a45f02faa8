// The settings' section of the person's skills: importing them, and switching and removing each. What it shows
// comes from the engine at every paint, except the report of the last import.

import type { RelatorioDeImportacao, RespostaSkills, Skill } from '../../comum/api.ts';
import { aviso } from '../app/aviso.ts';
import { aVista, confirmarNoLugar } from '../app/dialogo.ts';
import { acaoDe } from '../app/funcoes.ts';
import { ouAvisar, pedir, seResponder } from '../app/motor.ts';
import { VISTAS } from '../app/vistas.ts';
import { dialogoDeCaminho, mostrarImportados } from '../cromo/importar.ts';
import { T, Tf } from '../i18n.ts';
import { classes, el } from '../kit/el.ts';
import { botao, dica, grupo, linha, literal } from '../kit/formulario.ts';
import { repintar } from '../kit/repintar.ts';

/**
 * Builds a settings group with three places that start empty and are filled once the engine
 * answers. Switching, removing and importing each send a request and, when it succeeds, go back
 * through the same paint, so the list isn't changed by hand in between. The places, the last
 * import's report and a counter of paints are shared by the module. The counter lets a late answer
 * be recognised and dropped.
 */
type Areas = Record<'resumo' | 'lista' | 'relato', HTMLElement>;

const LINHAS_DO_RELATO = 12;

/** Of the section that was built last. */
let areas: Areas | null = null;
/**
 * Kept outside the section, so that it is still shown when the settings are built again. The next
 * successful import replaces it.
 */
let ultimoRelato: RelatorioDeImportacao | null = null;
let pedidos = 0;

export function secaoSkillsConfig(): HTMLElement {
  areas = {
    resumo: el('p', { id: 'cfg-skills-resumo', class: 'dica' }),
    lista: el('div', { id: 'cfg-skills-lista' }),
    relato: el('div', { id: 'cfg-skills-relato', 'aria-live': 'polite' }),
  };
  void pintarSkillsConfig();
  return grupo(
    T('Minhas skills e modelos'),
    linha(
      T('Pasta'),
      botao(T('Importar pasta ou arquivo'), dialogoImportarSkills, { id: 'cfg-skills-importar' }),
    ),
    dica(
      T(
        'Skill é texto com critérios de edição (.md, .skill ou .zip com SKILL.md). Modelo é um projeto-molde .qbrn.json. Looks e fontes na mesma pasta vão para os importadores de sempre.',
      ),
    ),
    areas.resumo,
    areas.lista,
    areas.relato,
  );
}

/**
 * The number is taken before the wait, and only the newest paint may write. If paints 4 and 5
 * overlap and the answer to 4 comes last, 4 no longer equals `pedidos` and is dropped, even when
 * it is a failure. A failure of the newest replaces the list alone; summary and report stay.
 */
async function pintarSkillsConfig(): Promise<void> {
  const pedido = ++pedidos;
  const resposta = await seResponder(pedir('GET /api/skills'));
  if (!areas || pedido !== pedidos) return;
  if (!resposta) {
    areas.lista.replaceChildren(el('p', { class: 'dlg-erro' }, T('o motor não respondeu')));
    return;
  }
  const { skills } = resposta;
  areas.resumo.textContent = resumir(resposta);
  repintar(
    areas.lista,
    ...(skills.length
      ? skills.map(linhaDaSkill)
      : [el('p', { class: 'dlg-estado' }, T('Nenhuma skill importada'))]),
  );
  areas.relato.replaceChildren(...linhasDoRelato(ultimoRelato));
}

/**
 * Either part may be missing: without skills the length is 0 and is filtered out, so the line can
 * end up empty.
 */
function resumir({ skills, diretor: { total, cortado, teto, ligadas } }: RespostaSkills): string {
  const contagem = Tf('Ligadas: {n} de {total} · {kb}', {
    n: ligadas,
    total: skills.length,
    kb: skillsKB(total),
  });
  const corte = Tf(
    'As skills ligadas somam {total} caracteres; o teto do Diretor é {teto} — ele recebe só o começo.',
    { total, teto },
  );
  return [skills.length && contagem, cortado && corte].filter(Boolean).join(' · ');
}

function linhaDaSkill({ id, nome, origem, tamanho, ativa }: Skill): HTMLElement {
  // Sends the state wanted, not a toggle: two clicks before the repaint ask for the same thing
  // twice.
  const alternar = () => mudar(pedir('POST /api/skills/ativar', { id, ativa: !ativa }));
  const tirar = ({ currentTarget }: MouseEvent): void => {
    if (
      currentTarget instanceof HTMLElement &&
      confirmarNoLugar(currentTarget, T('Clique de novo para remover'))
    )
      void mudar(pedir('POST /api/skills/remover', { id }));
  };
  return el(
    'div',
    { class: 'skill' },
    el('div', {}, literal(nome, 'b'), literal(`${origem} · ${skillsKB(tamanho)}`)),
    el(
      'button',
      { type: 'button', class: classes('botao', ativa && 'on'), 'aria-pressed': ativa, onclick: alternar },
      ativa ? T('Ligada') : T('Desligada'),
    ),
    el('button', { type: 'button', class: 'botao', onclick: tirar }, T('Remover')),
  );
}

/**
 * Without a truthy answer nothing is painted, and the list stays as it was.
 */
async function mudar(pedido: Parameters<typeof ouAvisar>[0]): Promise<void> {
  if (await ouAvisar(pedido)) await pintarSkillsConfig();
}

/**
 * Errors come first, so the cut drops ignored files before them. With 5 errors and 10 ignored, the
 * count says 15 and the list holds the 5 errors and 7 of the others.
 */
function linhasDoRelato(relato: RelatorioDeImportacao | null): HTMLElement[] {
  const fora = relato ? [...relato.erros, ...relato.ignorados] : [];
  if (!fora.length) return [];
  const linhas = fora
    .slice(0, LINHAS_DO_RELATO)
    .map(({ arquivo, motivo }) => literal(`${arquivo} — ${motivo}`, 'li'));
  return [el('p', {}, Tf('ignorados: {n}', { n: fora.length })), el('ul', {}, ...linhas)];
}

/**
 * 1536 gives "1.5 KB"; about 50 or less shows as "0.0 KB".
 */
function skillsKB(bytes: number): string {
  return `${(bytes / 1024).toFixed(1)} KB`;
}

function dialogoImportarSkills(): void {
  dialogoDeCaminho({
    titulo: T('Importar pasta ou arquivo'),
    nota: T(
      'Cole o caminho da pasta ou do arquivo. Nada é executado: skill é texto, copiado para a pasta do Quobrin.',
    ),
    id: 'imp-skills-caminho',
    exemplo: '/Users/…/minhas-skills',
    importar,
  });
}

async function importar(caminho: string, campo: HTMLInputElement): Promise<void> {
  const resposta = await ouAvisar(pedir('POST /api/skills/importar', { caminho }));
  if (!resposta) return;
  const { skills, modelos, luts, fontes } = resposta.relatorio;
  // Stored before the waits below, so that a paint which happens meanwhile already shows this
  // report.
  ultimoRelato = resposta.relatorio;
  if (luts.length || fontes.length)
    await mostrarImportados({ lut: luts.length > 0, fonte: fontes.length > 0 });
  else if (modelos.length) VISTAS.pintarAbaEsquerda();
  aviso(
    Tf('Entraram: {skills} skills, {modelos} modelos, {luts} looks, {fontes} fontes', {
      skills: skills.length,
      modelos: modelos.length,
      luts: luts.length,
      fontes: fontes.length,
    }),
  );
  // Whoever has closed this dialog is busy with something else, which may be the settings themselves.
  const esperando = aVista(campo);
  // `esperando` has to be read before this: a dialog opened here replaces the one that holds the
  // field, and `aVista` would then answer false.
  if (esperando) acaoDe('configuracoes')?.();
  // Awaited, so that the list has its height before the scroll.
  await pintarSkillsConfig();
  // The section lies below the fold.
  if (esperando) areas?.resumo.scrollIntoView({ block: 'center' });
}
