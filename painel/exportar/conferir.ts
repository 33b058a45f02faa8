// Has the exported file measured, and speaks up only when something should change before posting. The file
// is delivered either way: a check that fails says nothing.

import type { ItemDeConferencia } from '../../comum/api.ts';
import { QUASE_MUDO, VOLUME_DA_REDE } from '../../comum/volume-da-rede.ts';
import { estado } from '../app/aviso.ts';
import { abrirNaVez } from '../app/dialogo.ts';
import { APP } from '../app/estado.ts';
import { pedir, seResponder } from '../app/motor.ts';
import { seguirTarefa } from '../app/tarefas.ts';
import { comRotulo, T, Tf } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { nomeDoArquivo } from '../kit/formatar.ts';
import { ganhouNumero } from './nome.ts';

/** `normalizar` is the loudness that the export aimed at, which a destination may have set; null for none. */
export async function conferirEntrega(
  arquivo: string,
  segundos: string,
  normalizar: number | null,
): Promise<void> {
  // `||` sends both null and 0 to the network's default, so the engine measures against the same
  // number that the dialog later quotes.
  const alvoLufs = normalizar || VOLUME_DA_REDE;
  const resposta = await seResponder(pedir('POST /api/conferir', { arquivo, alvoLufs }));
  if (!resposta) return;
  const desfecho = await seguirTarefa(resposta.id, {
    intervalo: 1000,
    falhas: 1,
    leituras: 120,
  });
  if (desfecho.fim !== 'pronto') return;
  const { veredito, itens } = desfecho.tarefa;
  // The flag is taken from `normalizar` and not from `alvoLufs`, which holds a number even when
  // the export aimed at none; the advice differs between the two cases.
  if (veredito === 'AJUSTAR') dialogoConferencia(arquivo, itens, alvoLufs, Boolean(normalizar));
  // Past this line the verdict is an approval. Any other verdict, the one that has just opened the
  // dialog included, leaves the status line as the export wrote it.
  if (veredito !== 'APROVADO') return;
  // `valorDe` answers a list so that an item without a figure to show simply vanishes. A film of
  // 12 s with −14.04 LUFS and a peak of −1.26 dBTP reads "Pronto · 12s · conferido · -14.0 LUFS ·
  // -1.3 dBTP" in Portuguese.
  const partes = [T('Pronto'), `${segundos}s`, T('conferido'), ...itens.flatMap(valorDe)];
  // A name that the person didn't choose stays in sight.
  const nome = nomeDoArquivo(arquivo);
  estado((ganhouNumero(nome) ? [...partes, nome] : partes).join(' · '), 'ok');
}

function valorDe({ id, medida }: ItemDeConferencia): string[] {
  if (id === 'loudness' && medida) return [`${medida.integrado.toFixed(1)} LUFS`];
  if (id === 'picoReal' && medida) return [`${medida.dBTP.toFixed(1)} dBTP`];
  return [];
}

/** Another film may be open by now, so the dialog names the one that it speaks of. */
function dialogoConferencia(
  arquivo: string,
  itens: readonly ItemDeConferencia[],
  alvo: number,
  normalizado: boolean,
): void {
  // Only the last ending is cut: "aula-1.2.mp4" becomes "aula-1.2".
  const filme = nomeDoArquivo(arquivo).replace(/\.\w+$/, '');
  // An item marked `naoVerificado` gets no section even when `ok` is false, so the person is asked
  // to mend only what was really checked.
  const entradas = itens
    .filter(({ ok, naoVerificado }) => !ok && !naoVerificado)
    .map((item) =>
      el(
        'section',
        { class: 'conf-item' },
        el('h3', {}, nomeDe(item)),
        el('span', { class: 'selo alerta' }, T('ajustar')),
        el('p', {}, fraseDe(item, alvo)),
        el('p', { class: 'dlg-estado' }, comRotulo(T('O que mudar'), conselhoPara(item, filme, normalizado))),
      ),
    );
  const abertura = T('O vídeo foi exportado, mas medi o arquivo e há algo a ajustar antes de postar.');
  void abrirNaVez(
    `${T('Conferência da entrega')} — ${filme}`,
    el('div', {}, el('p', {}, abertura), ...entradas),
  );
}

/**
 * The peak's name is the fallback for every id but the other two, so a new kind of item needs its
 * own branch here.
 */
function nomeDe({ id }: ItemDeConferencia): string {
  if (id === 'duracao') return T('Duração');
  return id === 'loudness' ? T('Volume‖da rede') : T('Pico real');
}

/**
 * The first case that applies wins. Near silence has to be asked before the normalised cases,
 * because such a film also lies below its target and would get the advice about the microphone.
 */
function conselhoPara(item: ItemDeConferencia, filme: string, normalizado: boolean): string {
  if (item.id === 'duracao') return T('Confira se há espaço no disco e exporte de novo');
  if (quaseMudo(item)) return T('Ponha uma música');
  // No export would make more of it.
  if (normalizado && item.id === 'loudness' && (item.medida?.erro ?? 0) < 0)
    return T(
      'A gravação é baixa demais para esse volume: grave mais perto do microfone, ou ponha uma música',
    );
  // What is left for a normalised export is a loudness above the target or a peak over the
  // ceiling. A loudness without a measurement counts as an error of 0 and lands here too.
  if (normalizado)
    return T(
      'O volume da rede já estava ligado e o arquivo saiu fora do alvo. Exporte de novo; se repetir, nivele as trilhas mais altas antes.',
    );
  // The export aimed at no loudness, so the cure is to choose one; where that control sits depends
  // on the panel's mode when the dialog is built.
  return APP.modo === 'simples'
    ? Tf('Em "{filme}", escolha a rede em Som ▸ Volume da rede e exporte de novo', { filme })
    : Tf('Em "{filme}", escolha "Volume da rede −14" em Estúdio ▸ Exportar e exporte de novo', { filme });
}

/**
 * Shared by the advice and the sentence, so that both agree on what near silence is. Without a
 * measurement the answer is false.
 */
const quaseMudo = ({ id, medida }: ItemDeConferencia): boolean =>
  id === 'loudness' && medida !== null && medida.integrado < QUASE_MUDO;

/** Worded here, so that it can be translated; the engine's own sentence is Portuguese. */
function fraseDe(item: ItemDeConferencia, alvo: number): string {
  if (item.id === 'picoReal' && item.medida) {
    // The ceiling comes from the item itself; the parameter `alvo` is the loudness target and
    // would be wrong here.
    const valores = { n: item.medida.dBTP.toFixed(1), t: String(item.alvo) };
    return Tf('pico de {n} dBTP, acima do teto de {t} dBTP', valores);
  }
  if (item.id === 'duracao' && item.medida && item.alvo !== null) {
    const { video, audio, container } = item.medida;
    // The file is only as whole as its shortest part: a picture of 60 s with a sound of 42.5 s is
    // told as 42.5. Nulls are taken out first, since `Math.min` would count them as 0.
    const inteiros = Math.min(...[video, audio, container].filter((segundos) => segundos !== null));
    const valores = { n: inteiros.toFixed(1), t: item.alvo.toFixed(1) };
    return Tf('o arquivo está incompleto: tem {n} s de {t} s', valores);
  }
  // Whatever lacks the figures for a sentence of its own, such as a duration without a target,
  // shows the engine's `resumo` untranslated. Below this line the item is a measured loudness.
  if (item.id !== 'loudness' || !item.medida) return item.resumo;
  const { integrado, erro } = item.medida;
  if (quaseMudo(item)) return T('quase não há som');
  // The sign of `erro` picks the wording and its size is shown without the sign: −17.2 against −14
  // has an error of −3.2 and reads as 3.2 LU below.
  const valores = { n: integrado.toFixed(1), d: Math.abs(erro).toFixed(1), a: alvo };
  return erro < 0
    ? Tf('{n} LUFS, {d} LU abaixo do alvo de {a} LUFS', valores)
    : Tf('{n} LUFS, {d} LU acima do alvo de {a} LUFS', valores);
}
