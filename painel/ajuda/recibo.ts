// The network receipt: the promise on the seal of the status bar, with its proof.

import type { ConexaoExterna, ReciboDeRede, RedeLocal, VerificacaoDeRede } from '../../comum/api.ts';
import { SITE } from '../../comum/site.ts';
import { aviso } from '../app/aviso.ts';
import { vezDeAbrir } from '../app/dialogo.ts';
import { pedir, seResponder } from '../app/motor.ts';
import { localeAtual, T, Tf } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { dica, grupo, linha } from '../kit/formulario.ts';
import { abrirLeitura } from './leitura.ts';

export async function dialogoRede(): Promise<void> {
  // Taken before the request goes out, so that after the wait it can tell whether this dialog may
  // still open.
  const podeAbrir = vezDeAbrir();
  const recibo = await seResponder(pedir('GET /api/rede', { verificar: 1 }));
  if (!recibo) return aviso(T('o motor não respondeu'));
  // The system's check can take seconds.
  if (!podeAbrir()) return;
  // The sections go from the most pressing to the general: the open port, present only while the
  // receipt has a `redeLocal`, then the attempts, the system's own check and the closing note.
  abrirLeitura(
    T('Nada sai do seu computador'),
    'recibo',
    recibo.redeLocal && portaAberta(recibo.redeLocal),
    tentativas(recibo),
    confirmacao(recibo.verificacao),
    dica(notaFinal()),
  );
}

/** A build that has a site also asks its update feed. */
function notaFinal(): string {
  const usos = SITE
    ? T('Este programa só usa a internet para procurar versão nova e para o que você pede:')
    : T('Este programa só usa a internet para o que você pede:');
  return `${usos} ${T(
    'baixar modelos e, com as suas chaves, conversar com o Diretor, escrever roteiros, buscar vídeos de banco e gerar vídeo com IA. Tudo aparece listado aqui, com o motivo. O motor só aceita conexões desta máquina (127.0.0.1).',
  )}`;
}

/**
 * The reason comes from the engine as a phrase, so it passes through `T` by itself before it fills
 * `{m}`.
 */
function portaAberta({ porta, motivo }: RedeLocal): HTMLElement {
  const frase = Tf(
    'A porta {p} está aberta na sua rede Wi-Fi para a {m}. Fecha sozinha quando a sessão acaba.',
    { p: porta, m: T(motivo) },
  );
  return grupo(T('Rede local aberta agora'), alerta(frase));
}

/**
 * `total` decides between the list and the all-clear line, and the rows come from `externas`.
 * `translate: 'no'` keeps a browser's page translation from altering the names of the
 * destinations.
 */
function tentativas({ desde, total, externas }: ReciboDeRede): HTMLElement {
  return grupo(
    `${T('Desde que o programa abriu')} (${hora(desde, 'short')})`,
    total > 0
      ? el('ol', { translate: 'no' }, ...externas.map(tentativa))
      : limpo(T('nenhuma conexão de saída — nem uma tentativa')),
  );
}

/**
 * A port of 443 ends the line in `:443`; without a port, the colon goes too.
 */
function tentativa({ quando, rotulo, destino, porta }: ConexaoExterna): HTMLElement {
  return el(
    'li',
    {},
    el('time', { class: 'mono', datetime: quando }, hora(quando, 'medium')),
    el('span', {}, `${rotulo} → ${destino}${porta ? `:${porta}` : ''}`),
  );
}

function confirmacao(verificacao: VerificacaoDeRede | undefined): HTMLElement {
  return grupo(
    T('O sistema confirma, agora'),
    veredito(verificacao),
    verificacao && linha(T('confira você mesmo'), el('code', { class: 'mono' }, verificacao.comando)),
  );
}

/**
 * A missing check and an unknown method both read as "unavailable". This test must stay ahead of
 * the count, or a check that never ran could pass for one that found no socket.
 */
function veredito(verificacao: VerificacaoDeRede | undefined): HTMLElement {
  if (verificacao?.metodo !== 'lsof' && verificacao?.metodo !== 'netstat')
    return el('p', { class: 'dlg-estado' }, T('verificação do sistema indisponível nesta máquina'));
  const abertos = verificacao.externos.length;
  return abertos
    ? alerta(Tf('{n} sockets externos abertos — veja a lista acima', { n: abertos }))
    : limpo(T('nenhum socket de internet aberto no motor nem nos processos dele'));
}

function limpo(frase: string): HTMLElement {
  return el('p', { class: 'limpo' }, `✓ ${frase}`);
}

function alerta(frase: string): HTMLElement {
  return el('p', { class: 'alerta' }, `⚠ ${frase}`);
}

/**
 * In the locale of the panel, not the browser's. `short` leaves out the seconds, which the rows
 * need to tell close attempts apart.
 */
function hora(momento: string, timeStyle: 'short' | 'medium'): string {
  return new Date(momento).toLocaleTimeString(localeAtual(), { timeStyle });
}
