// Turns the speech of a media file into timed words. What was heard once is kept and not heard again.

import { rmSync } from 'node:fs';
import { mkdtemp } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chave } from '../../../../comum/a-traduzir.ts';
import { criarFila } from '../../../../comum/fila.ts';
import { exigir, FaltaInstalar } from '../../modelos.ts';
import { exigirAudio } from '../../programas/cabecalho.ts';
import { exec } from '../../programas/ff.ts';
import { conferir, REQUISITOS } from '../../programas/requisitos.ts';
import { AUDIVEL, emUmCanal, lerNoRelogio } from '../../programas/som.ts';
import { existe } from '../../sistema/existe.ts';
import { novoLixo, varrerRestos } from '../../sistema/lixo.ts';
import { avaliarConfianca, carregar, comGrafias, salvar, termosPlausiveis } from '../aprendizado.ts';
import { entregar, type Transcricao } from './entrega.ts';
import {
  comVozDe,
  energiaPorJanela,
  limitesDoFfmpeg,
  niveisDoSom,
  segundosDeFala,
  vozPorPasso,
} from './fala.ts';
import {
  idiomaDoFilme,
  idiomaMelhor,
  idiomaSabido,
  leituraPedida,
  noIdiomaDoFilme,
  segundosFalados,
} from './filme.ts';
import {
  guardarLeitura,
  guiadaDe,
  haLeituras,
  type Leitura,
  type LeituraGuiada,
  leituraQueServe,
  maisSegura,
  type Registro,
  VERSAO,
} from './guardadas.ts';
import { hashDoConteudo } from './hash.ts';
import { comTextoNarrado, textoNarrado } from './narrado.ts';
import { comNomes } from './nomes.ts';
import { type Escuta, janelasDeEscuta, ouvir, type Passada, separar } from './ouvir.ts';
import { lerPedido, type OpcoesDeTranscricao, type Pedido } from './pedido.ts';

/** Throws `FaltaInstalar` when the file must be heard and the model or whisper-cli is missing. */
export async function transcrever(arquivo: string, opcoes: OpcoesDeTranscricao = {}): Promise<Transcricao> {
  const pedido = lerPedido(opcoes);
  if (!(await existe(arquivo))) throw new Error('arquivo não existe');
  await exigirAudio(arquivo, 'a transcrição ouve a FALA');
  try {
    const pronta = await leituraPronta(arquivo, pedido, opcoes);
    if (pronta) return await entregar(pronta, pedido, true);
    return await umaPorVez(async () => {
      opcoes.signal?.throwIfAborted();
      // Whoever had the turn before may have heard this very file.
      const chegou = await leituraPronta(arquivo, pedido, opcoes);
      return entregar(chegou ?? (await ouvirArquivo(arquivo, pedido, opcoes)), pedido, chegou !== null);
    });
  } catch (erro) {
    // The failure of a program that was ended with the run is not the reason.
    opcoes.signal?.throwIfAborted();
    throw erro;
  }
}

/** Would `transcrever` answer without hearing the file? False also when it can't be told. */
export async function dispensaOuvir(arquivo: string, opcoes: OpcoesDeTranscricao = {}): Promise<boolean> {
  try {
    return (await leituraPronta(arquivo, lerPedido(opcoes), opcoes)) !== null;
  } catch {
    return false;
  }
}

/** What can be delivered without hearing the file. */
async function leituraPronta(
  arquivo: string,
  pedido: Pedido,
  { refazer, signal }: OpcoesDeTranscricao,
): Promise<Registro | null> {
  // Without readings, there is no reason to read the whole file either.
  if (refazer || !(await haLeituras())) return null;
  const hash = await hashDoConteudo(arquivo, signal);
  const exata = await leituraPedida(hash, pedido);
  if (exata && !mereceGuia(exata, pedido)) return exata;
  // Whoever has such a reading needs neither model nor program.
  const podeOuvir = await exigirOuvido(pedido).catch(() => null);
  return podeOuvir ? null : (exata ?? leituraQueServe(hash, pedido));
}

/** Does it hold terms that the person has taught since it was heard? */
function mereceGuia(lida: Registro, { guiado }: Pedido): boolean {
  const aprendido = carregar();
  if (!guiado || guiadaDe(lida, aprendido)) return false;
  return termosPlausiveis(aprendido, lida.cru.palavras, lida.idioma).length > 0;
}

/** One hearing at a time: each takes all the memory and processors that it can get. */
const umaPorVez = criarFila();

async function ouvirArquivo(
  arquivo: string,
  pedido: Pedido,
  { refazer, aoAndar, signal }: OpcoesDeTranscricao,
): Promise<Registro> {
  const arquivoDoModelo = await exigirOuvido(pedido);
  const hash = await hashDoConteudo(arquivo, signal);
  // Heard again for the person's own words, a talk keeps its language.
  const conhecida = refazer ? null : await leituraPedida(hash, pedido);
  await varrerRestos();
  const lixo = novoLixo();
  const pasta = await lixo.registrar(await mkdtemp(join(tmpdir(), 'qb-tr-')));
  const esquecerSinal = apagarAoMorrer(pasta);
  try {
    const preparar = async (filtros: string[]): Promise<{ wav: string; niveis: number[] }> => {
      const wav = join(pasta, `a${filtros.length}.wav`);
      // The one form of sound that whisper takes.
      const saida = ['-ar', '16000', '-ac', '1', '-c:a', 'pcm_s16le', wav];
      const leitura = await lerNoRelogio(arquivo, { filtros, saida });
      await exec(['-y', '-v', 'error', ...leitura], limitesDoFfmpeg(signal));
      return { wav, niveis: await niveisDoSom(wav, signal) };
    };
    const { wav, niveis } = await emUmCanal(preparar, ({ niveis }) =>
      niveis.some((nivel) => 10 ** (nivel / 20) > AUDIVEL),
    );
    const energia = energiaPorJanela(niveis);
    aoAndar?.(chave('ouvindo o áudio…'));
    const partes = await separar(wav, pasta, janelasDeEscuta(energia), signal);
    const { modelo } = pedido;
    const voz = vozPorPasso(niveis);
    const escuta: Escuta = {
      pasta,
      energia,
      niveis,
      voz,
      partes,
      modelo,
      arquivoDoModelo,
      signal,
      idioma: conhecida?.idioma ?? pedido.idioma,
      certezaDoIdioma: conhecida?.certezaDoIdioma,
      idiomaDoFilme: conhecida?.idiomaDoFilme,
      idiomaAchado: conhecida?.idiomaAchado,
    };
    const outros = pedido.filme.filter((um) => um !== arquivo);
    if (escuta.idioma === 'auto') escuta.idiomaDosOutros = (await idiomaDoFilme(outros))?.idioma;
    if (escuta.idioma === 'auto' && !refazer) {
      const falado = segundosDeFala(energia, { de: 0, ate: Number.POSITIVE_INFINITY });
      Object.assign(escuta, await idiomaSabido(hash, falado, pedido));
    }
    const narrado = await textoNarrado(hash);
    const guiado = pedido.guiado && !narrado;
    const { leituras, avaliadas } = await ouvirComGuia(escuta, { ...pedido, guiado, filme: outros }, aoAndar);
    const ouvida = {
      arquivo,
      idioma: escuta.idioma,
      pedido: pedido.idioma,
      certezaDoIdioma: escuta.certezaDoIdioma,
      idiomaDoFilme: escuta.idiomaDoFilme,
      idiomaAchado: escuta.idiomaAchado,
      modelo,
      comVoz: comVozDe(energia),
    };
    const escritas = narrado ? comTextoNarrado(leituras.cru, narrado, niveis) : leituras;
    const lida = { v: VERSAO, ...ouvida, ...escritas };
    await guardarLeitura(hash, pedido, lida);
    if (!pedido.semAprendizado) await lembrarConfianca(avaliadas);
    return await maisSegura(lida, hash, pedido);
  } finally {
    esquecerSinal();
    await lixo.esvaziar();
  }
}

/** A cancelled task ends by this signal, and the sound of a long film is large. */
function apagarAoMorrer(pasta: string): () => void {
  const apagar = (): void => {
    rmSync(pasta, { recursive: true, force: true });
    // A process that listens to the signal isn't ended by it. Where no other listener is left to do so, end it.
    if (!process.listenerCount('SIGTERM')) process.kill(process.pid, 'SIGTERM');
  };
  process.prependOnceListener('SIGTERM', apagar);
  return () => process.off('SIGTERM', apagar);
}

/** The path of the model's file, when nothing is missing to hear with. */
async function exigirOuvido({ modelo }: Pedido): Promise<string> {
  const caminho = exigir(modelo);
  const { faltando } = await conferir(REQUISITOS.filter(({ id }) => id === 'whisper'));
  for (const { nome, para, como, instalando } of faltando) {
    const saida = instalando ? `Ele ${como}.` : `Para instalar:  ${como}`;
    throw new FaltaInstalar(`falta o ${nome} para ${para}. ${saida}`);
  }
  return caminho;
}

type Avaliada = Passada['tokens'];

/** Whisper doesn't know the person's own words: where some seem to be said, it listens again with them in mind. */
async function ouvirComGuia(
  escuta: Escuta,
  pedido: Pedido,
  aoAndar: ((texto: string) => void) | undefined,
): Promise<{ leituras: Pick<Registro, 'cru' | 'guiada'>; avaliadas: Avaliada[] }> {
  const aprendido = carregar();
  const avaliadas: Avaliada[] = [];
  const avaliar = ({ tokens, ...passada }: Passada): Leitura => {
    avaliadas.push(tokens);
    return { ...passada, confianca: avaliarConfianca(aprendido, tokens) };
  };

  const primeira = await ouvirTomada(escuta, pedido);
  const cru = avaliar(primeira);
  // All of the vocabulary would make it hear those words where nobody says them.
  const termos = pedido.guiado ? termosPlausiveis(aprendido, cru.palavras, escuta.idioma) : [];
  if (!termos.length) return { leituras: { cru, guiada: null }, avaliadas };

  // A full stop behind a list made whisper pass over its names, and over whole sentences.
  const grafias = comGrafias(aprendido, termos);
  const guia = grafias.length > 1 ? grafias.join(', ') : `${termos[0]}.`;
  aoAndar?.(`ouvindo de novo com o seu vocabulário (${termos.length})…`);
  const segunda = await ouvir(escuta, 's2', guia);
  const palavras = comNomes(primeira.palavras, segunda.palavras, termos);
  const guiada: LeituraGuiada =
    segunda.media >= primeira.media
      ? { ...avaliar({ ...segunda, palavras }), prompt: guia, termos }
      : { ...cru, prompt: null, piorou: guia };
  return { leituras: { cru, guiada }, avaliadas };
}

/** The first hearing. A take that doesn't tell its language is heard in that of its film. */
async function ouvirTomada(escuta: Escuta, { prompt, filme }: Pedido): Promise<Passada> {
  const perguntar = escuta.idioma === 'auto';
  const passada = await ouvir(escuta, 's1', prompt);
  // Over music or in a street, only the words tell how little is said.
  const falado = segundosFalados(passada);
  const idioma = perguntar ? await idiomaMelhor({ ...escuta, falado }, filme) : null;
  if (!idioma) return passada;
  Object.assign(escuta, noIdiomaDoFilme(escuta, { idioma }));
  return ouvir(escuta, 's1', prompt);
}

/** For the person's statistics. They aren't worth a transcript that is ready. */
async function lembrarConfianca(avaliadas: readonly Avaliada[]): Promise<void> {
  await salvar((aprendido) => {
    for (const tokens of avaliadas) avaliarConfianca(aprendido, tokens);
  }).catch(() => {});
}
