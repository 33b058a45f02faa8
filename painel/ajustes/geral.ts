// The tab "Geral": language, updates, the folders of the person's fonts and looks, their skills, and their key
// for the Director.

import { aviso } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { pedir, recusou, seResponder } from '../app/motor.ts';
import { VISTAS } from '../app/vistas.ts';
import { consultarAtualizacao, mostrarAtualizacao, semNovidade } from '../atualizacao.ts';
import { dialogoImportar } from '../cromo/importar.ts';
import { ajusteDoDiretor } from '../diretor.ts';
import { carregarIdioma, definirIdioma, IDIOMAS, idiomaAtual, T } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { dica, grupo, linha } from '../kit/formulario.ts';
import { botao, ligarAjuste, lista } from './controles.ts';
import { secaoSkillsConfig } from './skills.ts';

/** `aoMudarIdioma` runs when the rest of the page has been repainted in the new language. */
export function abaGeral(aoMudarIdioma: () => void): HTMLElement[] {
  return [
    grupoDoIdioma(aoMudarIdioma),
    grupoDasAtualizacoes(),
    grupoDasFontes(),
    grupoDosLooks(),
    secaoSkillsConfig(),
    ajusteDoDiretor(),
  ];
}

/** The page takes the language only once it is stored, so a failed write leaves nothing to take back. */
function grupoDoIdioma(aoMudar: () => void): HTMLElement {
  const idiomas = lista({
    id: 'cfg-idioma',
    opcoes: Object.entries(IDIOMAS),
    guardado: idiomaAtual,
    mudanca: (idioma) => ({ idioma }),
    async aoGravar() {
      await carregarIdioma(APP.config.idioma);
      definirIdioma(APP.config.idioma);
      VISTAS.aplicarIdioma();
      aoMudar();
      aviso(IDIOMAS[idiomaAtual()]);
    },
  });
  for (const opcao of idiomas.options) opcao.lang = opcao.value;
  return grupo(T('Idioma'), linha(T('Idioma'), idiomas));
}

function grupoDasAtualizacoes(): HTMLElement {
  const versao = el('span', { id: 'cfg-versao' }, '…');
  // Not the update check, which tells the version too: opening the settings must not reach the network.
  void seResponder(pedir('GET /api/versao')).then((resposta) => {
    if (resposta) versao.textContent = resposta.versao;
  });
  const avisar = el('input', { id: 'cfg-avisar', type: 'checkbox' });
  ligarAjuste(avisar, {
    mostrar() {
      avisar.checked = APP.config.verificarAtualizacao !== false;
    },
    ler: () => ({ verificarAtualizacao: avisar.checked }),
  });
  const recado = el(
    'p',
    { id: 'cfg-atualizacao', class: 'dica', 'aria-live': 'polite' },
    T(
      'A consulta baixa só um arquivo com o número da versão: nada seu é enviado. Aparece no recibo de rede.',
    ),
  );
  return grupo(
    T('Atualizações'),
    linha(T('Versão atual'), versao),
    linha(T('Avisar de versão nova'), avisar),
    linha(
      '',
      botao('cfg-verificar', T('Verificar agora'), () => verificarAgora(recado)),
    ),
    recado,
  );
}

async function verificarAgora(recado: HTMLElement): Promise<void> {
  recado.textContent = T('Verificando…');
  const resposta = await consultarAtualizacao(true);
  // Another dialog has taken the place of the settings.
  if (!recado.isConnected) return;
  if (resposta?.nova) mostrarAtualizacao(resposta);
  else recado.textContent = semNovidade(resposta);
}

function grupoDasFontes(): HTMLElement {
  const botoes = el(
    'div',
    { class: 'fila' },
    botaoDePasta('cfg-fontes', 'GET /api/fontes/abrir', T('Pasta de fontes')),
    botao('cfg-importar-fonte', T('Importar fonte'), () => dialogoImportar('fonte')),
  );
  return grupo(T('Fonte'), linha(T('Pasta de fontes'), botoes), dica('.ttf · .otf · .ttc'));
}

function grupoDosLooks(): HTMLElement {
  const looks = grupo(
    T('Looks'),
    linha(T('Pasta'), botaoDePasta('cfg-luts', 'GET /api/luts/abrir', T('Looks'))),
    dica('.cube · .3dl · .csp · .dat · .m3d · Hald .png'),
  );
  looks.querySelector('h3')?.setAttribute('title', T('Tabelas de cor (LUT) .cube, .3dl…'));
  return looks;
}

/** Both buttons read the same: a screen reader hears `qual` after the words. */
function botaoDePasta(id: string, rota: `GET /api/${'fontes' | 'luts'}/abrir`, qual: string): HTMLElement {
  const abrir = botao(id, T('abrir pasta'), async () => {
    const resposta = await pedir(rota);
    if (recusou(resposta)) aviso(resposta.erro, 'erro');
  });
  abrir.ariaDescription = qual;
  return abrir;
}
