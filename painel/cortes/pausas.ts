// The automatic pause cut: asks for a profile, has the engine measure the clip, and shows what would go.

import type { PausasDoArquivo } from '../../comum/api.ts';
import { unidos } from '../../comum/clipes.ts';
import { dizAlgo } from '../../comum/ouvidos.ts';
import { dentroDe, segundosFora, valeCortar } from '../../comum/pausas.ts';
import type { Clipe } from '../../comum/projeto.ts';
import { aviso, estadoPassageiro } from '../app/aviso.ts';
import { abrirDialogo, abrirNaVez, fecharDialogo } from '../app/dialogo.ts';
import { APP, catalogo } from '../app/estado.ts';
import { ouAvisar, pedir } from '../app/motor.ts';
import { clipePorId } from '../app/projeto.ts';
import { lerTranscricao } from '../app/transcricoes.ts';
import { cortarPausasMarcadas, focarCorteAuto, marcarSilencios } from '../edicao/pausas.ts';
import { somAoLado } from '../edicao/sons-ao-lado.ts';
import { comDecimais, T } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { nomeDoArquivo } from '../kit/formatar.ts';
import { dica, linha, literal } from '../kit/formulario.ts';
import { type Alvo, alvoDoCorte, paraEditar, parteUsada, reencontrar } from './alvo.ts';

/**
 * Fixes the clip when the dialog opens, so the measurement concerns this target even if the
 * selection changes meanwhile. The profile is read later, when the button is pressed, and so is
 * the one chosen last.
 */
export function detectarCortes(): void {
  const alvo = alvoDoCorte(T('Sem clipes'));
  if (!alvo) return;
  const perfis = catalogo().perfisCorte.map(({ id, nome }) => new Option(T(nome), id));
  const perfil = el('select', { id: 'cor-perfil', class: 'escolha' }, ...perfis);
  const corpo = el(
    'div',
    {},
    linha(T('Clipe'), literal(nomeDoArquivo(alvo.caminho))),
    linha(T('Perfil'), perfil),
    dica(
      T(
        'O silêncio é medido no áudio, não estimado. O clipe é substituído por vários, um por trecho com som — e nada é apagado do disco.',
      ),
    ),
  );
  abrirDialogo(T('Corte automático'), corpo, [
    { rotulo: T('Detectar'), acento: true, acao: () => detectar(alvo, perfil.value) },
  ]);
}

/** Null after the person has been told why there is no measurement. */
export async function medirPausas(
  clipe: Pick<Clipe, 'caminho' | 'entrada' | 'saida'>,
  perfil: string,
): Promise<PausasDoArquivo | null> {
  const medida = await ouAvisar(pedir('POST /api/cortes', { ...parteUsada(clipe), perfil }));
  return medida && 'clipes' in medida ? medida : null;
}

/** The same in the film: while somebody else speaks who was recorded with the clip, nobody pauses. */
export async function medirPausasNoFilme(alvo: Alvo, perfil: string): Promise<PausasDoArquivo | null> {
  // When the measurement failed, or the clip is no longer in the project, no other sounds are
  // looked up, and `medida` goes back as it came, null included.
  const medida = await medirPausas(alvo, perfil);
  const lugar = medida && clipePorId(alvo.id);
  const outros = lugar ? await somAoLado(lugar, perfil) : [];
  if (!medida || !outros.length) return medida;
  // Both bounds are seconds of the file. A clip without an end runs to the measured duration, and
  // an end past it is pulled back: with 30 seconds, a missing end gives 30, an end of 40 gives 30
  // and an end of 12 stays.
  const [de, ate] = [alvo.entrada, Math.min(alvo.saida ?? medida.duracao, medida.duracao)];
  const trechos = dentroDe(unidos([...medida.trechos, ...outros]), de, ate);
  // The engine's `removido` no longer fits once other voices count as sound, so it is worked out
  // again. Between 10 and 20, with sound at 10–13 and 15–20, 2 seconds fall outside.
  return { ...medida, trechos, removido: segundosFora(trechos, ate - de) };
}

async function detectar(alvo: Alvo, perfil: string): Promise<void> {
  fecharDialogo();
  const calar = estadoPassageiro(T('procurando pausas…'));
  const medida = await medirPausasNoFilme(alvo, perfil);
  // Comes before the outcomes part, so the passing notice also goes when there is no measurement.
  calar();
  if (!medida) return;
  if (!valeCortar(medida))
    return aviso(T('nenhuma pausa encontrada neste clipe — tente um perfil mais agressivo'));
  const falado = !(await semFala(alvo));
  // Fetched after the transcript has been read, because the film may change during that wait. The
  // marking follows at once, with no further wait in between.
  const lugar = await paraEditar(alvo);
  if (!lugar) return;
  const pausas = marcarSilencios(lugar, medida, alvo).length;
  await oferecerCorte(alvo, { pausas, removido: medida.removido, falado });
}

/** Only a file that was heard before can tell. */
async function semFala(alvo: Alvo): Promise<boolean> {
  await lerTranscricao(alvo.caminho);
  const ouvida = APP.transcricoes[alvo.caminho];
  // A file without a transcript counts as not known to be silent, so `detectar` treats it as
  // spoken and the cut stays the accented choice.
  return ouvida !== undefined && !dizAlgo(alvo, ouvida.palavras);
}

/** Between the noises of a landscape nobody pauses: there Enter cuts nothing. */
async function oferecerCorte(
  alvo: Alvo,
  { pausas, removido, falado }: { pausas: number; removido: number; falado: boolean },
): Promise<void> {
  const corpo = el(
    'div',
    {},
    linha(T('Pausas'), el('span', {}, pausas)),
    linha(T('Silêncio'), el('span', {}, `${comDecimais(removido)} s`)),
    ...(falado ? [] : [dica(T('Não ouvi fala neste clipe: um corte deixaria só os sons mais altos.'))]),
    dica(
      T(
        'As pausas estão hachuradas na linha do tempo. Cortar fecha os vãos e o resto da trilha desliza junto; dá para desfazer com ⌘Z.',
      ),
    ),
  );
  // The film can change while the dialog is open, so the clip is looked up again on the click. If
  // it is gone, the dialog just closes and nothing is cut.
  const cortar = (): void => {
    fecharDialogo();
    const lugar = reencontrar(alvo);
    if (lugar) void cortarPausasMarcadas(lugar);
  };
  const deixar = (): void => {
    fecharDialogo();
    aviso(T('pausas marcadas — botão direito no clipe para cortar'));
  };
  // The dialog gives the focus back to whatever held it when it opened.
  if (document.activeElement === document.body) focarCorteAuto();
  const caixa = await abrirNaVez(T('Pausas encontradas'), corpo, [
    { rotulo: T('Cortar as pausas'), acento: falado, acao: cortar },
    { rotulo: T('Deixar marcado'), acao: deixar },
  ]);
  // Without speech neither button is accented. The query then finds nothing and the focus stays
  // where the dialog put it.
  caixa.querySelector<HTMLElement>('.acento')?.focus();
}
