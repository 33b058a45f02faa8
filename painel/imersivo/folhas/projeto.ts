// The sheets that change the whole film: its format, its loudness and its music.

import { mensagemDe } from '../../../comum/erros.ts';
import { escolherFormato } from '../../../comum/formatos.ts';
import { saidaDoFilme } from '../../../comum/saida-do-filme.ts';
import { aviso } from '../../app/aviso.ts';
import { APP } from '../../app/estado.ts';
import { mudar } from '../../app/historico.ts';
import { chave, T } from '../../i18n.ts';
import { el } from '../../kit/el.ts';
import { nomeDoArquivo } from '../../kit/formatar.ts';
import { botao, dica, literal } from '../../kit/formulario.ts';
import { SIMPLES } from '../../simples.ts';
import { type Comandos, funcao } from '../familias.ts';
import { automatico, opcoes, pe, principal } from './pecas-da-folha.ts';

/**
 * The ids are what escolherFormato receives and what the project's present format is compared
 * with, so they have to match its spelling exactly.
 */
const FORMATOS = [
  { id: '9:16', nome: chave('Vertical'), dica: 'TikTok, Reels, Shorts' },
  { id: '16:9', nome: chave('Horizontal'), dica: 'YouTube' },
  { id: '1:1', nome: chave('Quadrado'), dica: 'Feed' },
  { id: '4:5', nome: chave('Retrato'), dica: chave('Feed do Instagram') },
];

export function folhaFormato({ repintarFolha }: Comandos): HTMLElement[] {
  const escolher = (formato: string): void => {
    // Both changes are made inside one call of mudar, under one label.
    mudar(chave('formato'), () => {
      escolherFormato(APP.projeto, formato);
      // Only fills in a fit when the project has none; one that was chosen before survives the
      // change of format.
      APP.projeto.encaixe ||= 'desfoque';
    });
    repintarFolha();
  };
  return [opcoes(chave('Formato'), FORMATOS, APP.projeto.formato, escolher)];
}

export function folhaVolume({ repintarFolha }: Comandos): HTMLElement[] {
  // `norm` is negative, so its sign is turned and a typographic minus put in front: −14 becomes
  // "−14 LUFS".
  const redes = SIMPLES.REDES.map(({ id, nome, norm }) => ({ id, nome, dica: `−${-norm} LUFS` }));
  // A project that was begun for a network leaves at that network's loudness, whatever "Fazer tudo" has set.
  const { normalizar } = saidaDoFilme(APP.projeto);
  // Takes the first network with exactly this loudness, so of two that share a value only the
  // first is marked. Without a match it is null, and no option is marked.
  const atual = SIMPLES.REDES.find(({ norm }) => norm === normalizar)?.id ?? null;
  const escolher = (id: string): void => {
    const rede = SIMPLES.REDES.find((uma) => uma.id === id);
    SIMPLES.aplicarVolumeEMusica(rede && { rede: rede.id });
    repintarFolha();
  };
  return [
    dica(T('Cada rede toca num volume. O QUOBRIN deixa o seu no ponto dela.')),
    opcoes(chave('Volume da rede'), redes, atual, escolher),
  ];
}

/**
 * Three states come out of `posta`: without music only the choosing button shows, with music that
 * is `certa` only the removing part, and with music that is not, both. The foot is there in each
 * of them.
 */
export function folhaMusica({ repintarFolha }: Comandos): HTMLElement[] {
  const tirar = (): void => {
    SIMPLES.tirarMusicaPosta();
    repintarFolha();
  };
  // The sheet is repainted only once the step has succeeded; a failure becomes a notice and leaves
  // the sheet as it was.
  const por = (musica: string): void => {
    void SIMPLES.passoMusica(musica)
      .then(repintarFolha)
      .catch((erro) => aviso(mensagemDe(erro), 'erro'));
  };
  // The sheet is painted at once with what is known, and again if the answer brings a change. That
  // second painting comes through here and asks anew, so the answer must turn false when nothing
  // more has changed, or the repainting would go on without end.
  void SIMPLES.reconhecerMusicas(true).then((mudou) => mudou && repintarFolha());
  const posta = SIMPLES.musicaPosta();
  return [
    ...(posta ? aPosta(nomeDoArquivo(posta.clipe.caminho), tirar) : []),
    ...(posta?.certa ? [] : [botaoDeEscolher(por)]),
    pe(automatico(T('Criar trilha musical'), funcao('trilha_musical'))),
  ];
}

function aPosta(nome: string, tirar: () => void): HTMLElement[] {
  const { ducking } = APP.projeto.audio;
  return [
    el(
      'div',
      { class: 'im-musica' },
      literal(nome, 'b'),
      ducking && dica(T('abaixa sozinha quando você fala')),
    ),
    botao(T('Tirar a música'), tirar),
  ];
}

/** The file takes a while to reach the engine, and the person may open another project meanwhile. */
function botaoDeEscolher(por: (musica: string) => void): HTMLElement {
  const escolher = (): void => {
    // Read at the press, not when the file arrives. If it was 3 then and is 4 in the callback, the
    // music is dropped with a notice and does not land in the wrong film.
    const { abertura } = APP;
    SIMPLES.escolherMusica((musica) => {
      if (APP.abertura === abertura) por(musica);
      else aviso(T('outro projeto foi aberto — o resultado não entrou'), 'erro');
    });
  };
  return principal(T('Escolher uma música'), escolher);
}
