// Brings files from anywhere into the edit. The page never learns where such a file lies, so its bytes go to
// the engine, and the clip points to the copy that the engine keeps.

import type { InfoDaMidia, RespostaErro, RespostaImportar } from '../../comum/api.ts';
import { RE_AUDIO } from '../../comum/midia.ts';
import { fimDoClipe, type Trilha } from '../../comum/projeto.ts';
import { aviso, estado } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { semArrasto } from '../app/gesto.ts';
import { registrarMidia } from '../app/midias.ts';
import { endereco, recusou } from '../app/motor.ts';
import { clipePorId } from '../app/projeto.ts';
import { chave, comFigura, comNumero, idiomaAtual, T, Tf } from '../i18n.ts';
import { escolherArquivos } from '../kit/escolher-arquivos.ts';
import { ajustar, projetoInteiroAVista } from '../timeline.ts';
import { adicionarNaTimeline } from '../trilhas/adicionar.ts';
import {
  ehEfeito,
  ehNota,
  ehSoAudio,
  lugarComOsVindos,
  novoClipe,
  soHaImagensSemSom,
  soHaSons,
} from '../trilhas/chegada.ts';
import { lerOndasDosSons } from '../trilhas/vozes-e-cancoes.ts';
import { pintarMidia } from './pintar.ts';
import { escolherImportada, semImagem } from './rapido.ts';

export type AlvoDaSolta = { trilha: Trilha | undefined; tempo: number };

type Recusa = RespostaErro & { codigo?: string };
type Recebido = RespostaImportar & InfoDaMidia;

const RECUSAS: ReadonlyMap<unknown, string> = new Map([
  ['arquivo-vazio', chave('O arquivo "{nome}" está vazio (0 bytes). Exporte-o de novo e tente importar.')],
  [
    'arquivo-ilegivel',
    chave(
      'Não consegui abrir "{nome}": o arquivo está incompleto ou danificado. Exporte-o de novo, ou tente outro arquivo.',
    ),
  ],
  [
    'foto-nova',
    chave(
      'O FFmpeg deste computador não lê a foto "{nome}". Abra-a e salve como JPEG, depois importe de novo.',
    ),
  ],
]);

const INTERROMPIDA = chave('A importação de "{nome}" foi interrompida. Tente de novo.');

/** The engine's own sentences say more, such as how much room is missing, but only in Portuguese. */
const RECUSAS_EM_OUTRA_LINGUA: ReadonlyMap<unknown, string> = new Map([
  ['sem-espaco', chave('Não há espaço em disco para importar "{nome}". Libere espaço e tente de novo.')],
  ['envio-interrompido', INTERROMPIDA],
  ['sonda-interrompida', INTERROMPIDA],
]);

export function importarPeloBotao(): void {
  escolherMidias(soltarArquivos);
}

export function escolherMidias(aoEscolher: (arquivos: readonly File[]) => unknown): void {
  escolherArquivos({ accept: 'video/*,audio/*,image/*', multiple: true }, aoEscolher);
}

/**
 * One after another. Files dropped at one point follow one another from there, sounds and pictures apart. Of those dropped anywhere
 * else, the pictures follow one another, and the sounds find their places by what they are. The quick screen makes a film of its own:
 * there they are chosen for that one, and the project that lies open stays as it is.
 */
export async function soltarArquivos(arquivos: readonly File[], alvo?: AlvoDaSolta | null): Promise<void> {
  const { abertura } = APP;
  const paraFilmeNovo = APP.modo === 'rapido';
  const proximo = { video: alvo?.tempo, audio: alvo?.tempo };
  const vindos: { id: string | undefined; naFila: boolean }[] = [];
  let entraram = 0;
  let recusa = '';
  estado(Tf('importando {n} arquivo(s)…', { n: arquivos.length }));

  // A sound looks for its place beside the pictures that came with it.
  const soa = ({ name }: File): number => Number(RE_AUDIO.test(name));
  for (const arquivo of arquivos.toSorted((a, b) => soa(a) - soa(b))) {
    const recebido = await enviarArquivo(arquivo, Tf('falhou: {nome}', { nome: arquivo.name }));
    if (typeof recebido === 'string') {
      recusa = recebido;
      aviso(recusa, 'erro');
      continue;
    }
    entraram++;
    registrarMidia({ ...recebido, tipo: 'video' });
    const tipo = ehSoAudio(recebido.caminho, recebido) ? 'audio' : 'video';
    if (paraFilmeNovo) {
      if (tipo === 'video') escolherImportada(recebido.caminho);
      else recusa = semImagem(arquivo.name);
      continue;
    }
    const novo = novoClipe(recebido.caminho, recebido, 0);
    const som = !alvo && tipo === 'audio' && !ehEfeito(novo);
    const { trilhas } = APP.projeto;
    const comparado = som && (ehNota(novo) || (vindos.length > 0 && soHaImagensSemSom(trilhas)));
    if (comparado || (tipo === 'audio' && soHaSons(trilhas))) await lerOndasDosSons(recebido.caminho);
    await semArrasto();
    // The file is in the library, but a project that was opened meanwhile never asked for it.
    if (APP.abertura !== abertura) continue;
    // What joins the end would stay out of sight, and a first import show nothing but its first file.
    const inteiro = !alvo && projetoInteiroAVista();
    const ficaram = vindos.flatMap(({ id, naFila }) => {
      const achado = clipePorId(id);
      return achado ? { ...achado, naFila } : [];
    });
    const lugar = som
      ? lugarComOsVindos(APP.projeto.trilhas, novo, ficaram)
      : { trilha: alvo?.trilha, tempo: proximo[tipo], naFila: false };
    const clipe = adicionarNaTimeline(recebido.caminho, lugar.trilha, lugar.tempo);
    if (inteiro) ajustar();
    if (alvo) proximo[tipo] = fimDoClipe(clipe);
    if (som) vindos.push({ id: clipe._id, naFila: lugar.naFila });
  }

  // The toast of a file that entered must not be the last word on one that didn't.
  if (recusa) aviso(recusa, 'erro');
  if (entraram === 0) return estado(T('nada entrou'));
  estado(comNumero(entraram, T('arquivo(s) importado(s)')), 'ok');
  pintarMidia();
}

function mensagemDeImportacao({ erro, codigo }: Recusa, nome: string): string {
  const texto = RECUSAS.get(codigo) ?? (idiomaAtual() !== 'pt' && RECUSAS_EM_OUTRA_LINGUA.get(codigo));
  return texto ? Tf(texto, { nome }) : comFigura(erro);
}

/** What the engine has stored, or the sentence that says why it hasn't. */
export async function enviarArquivo(arquivo: File, semResposta: string): Promise<Recebido | string> {
  const nome = arquivo.name;
  try {
    const envio = await fetch(endereco('/api/importar', { nome }), { method: 'POST', body: arquivo });
    const resposta: Recebido | Recusa = await envio.json();
    return recusou(resposta) ? mensagemDeImportacao(resposta, nome) : resposta;
  } catch {
    return semResposta;
  }
}
