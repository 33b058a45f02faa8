// Instrumental music from a description. The same seed makes the same music, so it is noted beside the file.

import type { MusicaCriada, PedidoDeMusica } from '../../../../comum/api.ts';
import { numero } from '../../../../comum/numeros.ts';
import { emBranco, escrito, type Registro, registro, registros } from '../../../../comum/registro.ts';
import { emUmaLinha } from '../../../../comum/texto.ts';
import { gravarAtomico } from '../../sistema/gravar.ts';
import { lerJson } from '../../sistema/ler-json.ts';
import {
  acabar,
  arquivoPara,
  jaFeito,
  LUFS_MUSICA,
  PASTA_TRILHA,
  type PorConferir,
  temSom,
} from '../som-gerado.ts';
import { slug } from './biblioteca.ts';
import { estado, indisponivel } from './estado.ts';
import { type Controle, comoTexto, comSaidaCrua, naFila, rodar } from './rodar.ts';

/** A negative seed lets the engine pick one, a null tempo the model. */
type Musica = { raiz: string; descricao: string; duracao: number; bpm: number | null; seed: number };

/** Seconds. */
export const TRILHA = { min: 10, max: 600, padrao: 30 };
const TETO_DA_DESCRICAO = 512;

let ultimoSorteio = 0;

/**
 * Gives the values in the form that both the command and the file name use, so requests that
 * differ only in rounding, such as 119.6 and 120 BPM, count as equal.
 */
export async function validarTrilha(pedido: PorConferir<PedidoDeMusica>): Promise<Musica> {
  const { motivo, raiz } = await estado();
  if (motivo !== null) throw indisponivel(motivo);
  const descricao = emUmaLinha(pedido.descricao);
  if (descricao.length < 3)
    throw new Error(
      'descreva a trilha: estilo, instrumentos e clima (ex.: "pop leve, violão e palmas, alegre")',
    );
  if (descricao.length > TETO_DA_DESCRICAO)
    throw new Error(`a descrição tem ${descricao.length} caracteres e o teto é ${TETO_DA_DESCRICAO}`);
  const duracao = numero(pedido.duracao ?? TRILHA.padrao);
  if (duracao < TRILHA.min || duracao > TRILHA.max)
    throw new Error(`a duração vai de ${TRILHA.min} a ${TRILHA.max} s`);
  // Rounded before the range is checked: 29.6 becomes 30 and passes, 29.4 becomes 29 and is
  // refused.
  const bpm = emBranco(pedido.bpm) ? null : Math.round(numero(pedido.bpm));
  if (bpm !== null && (bpm < 30 || bpm > 300))
    throw new Error('o andamento vai de 30 a 300 BPM (vazio = o modelo escolhe)');
  // The NaN fallback tells an unreadable seed from a blank one, which becomes -1. A negative
  // number typed by the person passes too, and also counts as random.
  const seed = emBranco(pedido.seed) ? -1 : Math.round(numero(pedido.seed, Number.NaN));
  if (Number.isNaN(seed)) throw new Error('a seed é um número inteiro (vazio = aleatória)');
  return { raiz, descricao, duracao, bpm, seed };
}

export function criarTrilha(
  pedido: PorConferir<PedidoDeMusica>,
  controle: Controle = {},
): Promise<MusicaCriada> {
  return naFila(async (vez) => {
    const musica = await validarTrilha(pedido);
    const { descricao, duracao, bpm, seed } = musica;
    // The last entry is 0 for a fixed seed, so the same request finds its file again. For a random
    // one it is drawn once, before both looks at the disk and the generation, which thus share one
    // name.
    const arquivo = arquivoPara(
      pedido.pasta || PASTA_TRILHA(),
      ['trilha', slug(pedido.nome)],
      [descricao, duracao, bpm, seed, seed < 0 ? novoSorteio() : 0],
    );
    const pronta = () => jaFeita(musica, arquivo);
    // An equal request may have made the file while this one waited.
    return (await pronta()) ?? (await vez.then(pronta)) ?? gerar(musica, arquivo, controle);
  });
}

/** The time in milliseconds, never the same twice: music with a random seed always gets a new file. */
function novoSorteio(): number {
  // With the last draw at 1000, a clock that still says 1000, or was set back to 990, gives 1001.
  ultimoSorteio = Math.max(Date.now(), ultimoSorteio + 1);
  return ultimoSorteio;
}

async function jaFeita(musica: Musica, arquivo: string): Promise<MusicaCriada | null> {
  const som = await jaFeito(arquivo, LUFS_MUSICA);
  // Without a sound the result is null and the sheet isn't read. With one, the sheet supplies what
  // was noted when the music was made.
  return som && { ...som, ...comoSaiu(musica, registro(await lerJson(fichaDe(arquivo)))) };
}

function gerar(musica: Musica, arquivo: string, controle: Controle): Promise<MusicaCriada> {
  const { raiz, descricao, duracao, bpm, seed } = musica;
  // The engine's report has to be read inside this callback: `comSaidaCrua` deletes it, with the
  // raw sound, as soon as the callback ends.
  return comSaidaCrua(arquivo, async (base) => {
    const args = [comoTexto(descricao), '--duracao', `${duracao}`, '--variacoes', '1'];
    args.push('--saida', base, '--seed', `${seed}`);
    if (bpm !== null) args.push('--bpm', `${bpm}`);
    await rodar({ raiz, programa: 'trilha', args }, controle);
    const cru = `${base}-1.wav`;
    if (!(await temSom(cru)))
      throw new Error('o motor de música terminou sem gravar o áudio — tente de novo');
    // A report without a first entry becomes an empty record, and `comoSaiu` then falls back on
    // the request.
    const [relato = {}] = registros(registro(await lerJson(`${base}.json`)).arquivos);
    const semDuracao = 'a trilha saiu sem duração legível — tente de novo';
    const som = await acabar(cru, arquivo, { lufs: LUFS_MUSICA, semDuracao });
    const feita = comoSaiu(musica, relato);
    const ficha = { ...feita, duracaoPedida: duracao, criada: new Date().toISOString() };
    // Written after `acabar`, so a sound that can't be finished gets no sheet. A later equal
    // request reads it back through `jaFeita`.
    await gravarAtomico(fichaDe(arquivo), JSON.stringify(ficha, null, 2));
    return { ...som, ...feita };
  });
}

/** What the engine reported of the music, else what was asked for. */
function comoSaiu({ descricao, seed, bpm }: Musica, relato: Registro) {
  // A reported seed of 0 stands, while a tempo of 0 gives way to the requested one, which may
  // itself be null.
  return {
    descricao,
    seed: numero(relato.seed, seed),
    bpm: numero(relato.bpm) || bpm,
    tom: escrito(relato.tom),
  };
}

function fichaDe(arquivo: string): string {
  // Needs a name that ends in ".wav": another would come back unchanged, and the sheet would be
  // written over the sound.
  return arquivo.replace(/\.wav$/, '.json');
}
