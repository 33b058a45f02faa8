// What a person is told when a model is missing or doesn't load. Nothing is downloaded from here.

import { relative } from 'node:path';
import { fileURLToPath } from 'node:url';
import { raiz } from '../sistema/plataforma.ts';
import { FalhaDePrograma } from '../sistema/processo.ts';
import { destinoDe, instalados, procurar } from './busca.ts';
import { enderecoDe, exigirId, IDS, type IdDeModelo, MODELOS } from './tabela.ts';

/** What hearing needs isn't on this machine, or is broken: no fault of the file that was to be heard. */
export class FaltaInstalar extends Error {}

/** The path of the installed model. */
export function exigir(id: string = 'base'): string {
  const caminho = procurar(id);
  if (!caminho) throw new FaltaInstalar(passoAPasso(id).texto);
  return caminho;
}

export type PassoAPasso = {
  nome: IdDeModelo;
  mb: number;
  nota: string;
  destino: string;
  origem: string;
  /** As a person types it in the program's folder. */
  comando: string;
  /** The other models that are installed. */
  alternativas: IdDeModelo[];
  texto: string;
};

export function passoAPasso(id: string): PassoAPasso {
  const nome = exigirId(id);
  const { mb, nota } = MODELOS[nome];
  const destino = destinoDe(nome);
  const comando = `${comandoDosModelos()} baixar ${nome} --sim`;
  const aqui = instalados();
  const alternativas = IDS.filter((outro) => outro !== nome && aqui[outro].caminho);
  const texto = [
    `O modelo de transcrição "${nome}" (${mb} MB — ${nota}) ainda não está nesta máquina. Nada é baixado sozinho: o QUOBRIN só usa a internet quando você manda.`,
    `Para baixar (uma vez só): em Configurações ▸ Modelos de IA, toque em Baixar. Ou, na pasta do QUOBRIN, rode  ${comando}`,
    `Ele grava em ${destino} e retoma de onde parou se a rede cair.`,
    alternativas.length
      ? `Para seguir agora sem baixar nada, use um que já está instalado: ${alternativas.map((outro) => `modelo:'${outro}'`).join(' ou ')}.`
      : 'Nenhum outro modelo está instalado ainda — baixe pelo menos o "base" (142 MB) com o mesmo comando.',
  ].join('\n');
  return { nome, mb, nota, destino, origem: enderecoDe(nome), comando, alternativas, texto };
}

/** How the command line of this module is started from the program's folder. */
export function comandoDosModelos(): string {
  return `node ${relative(raiz(), fileURLToPath(new URL('../modelos.js', import.meta.url)))}`;
}

const NAO_CARREGOU =
  /failed to initialize|failed to load|invalid model|bad magic|not a valid|unexpected end|failed to read|whisper_init|ggml/i;

/** The error to show for a failed run of whisper-cli: a download may have stopped after a good beginning. */
export function explicarFalha(erro: Error, id: string, caminho: string): Error {
  const programa = programaDe(erro);
  if (!NAO_CARREGOU.test(queixa(programa))) return erro;
  const { nome, comando, destino } = passoAPasso(id);
  // The settings delete only what the program has downloaded.
  const onde = caminho === destino ? ' em Configurações ▸ Modelos de IA. Ou rode' : '';
  // A crash may also come from the one sound that was heard.
  const Falha = programa instanceof FalhaDePrograma && programa.signal ? Error : FaltaInstalar;
  return new Falha(
    `o arquivo do modelo "${nome}" (${caminho}) existe mas não carrega — provavelmente o download parou no meio. Apague-o e baixe de novo${onde}: rm "${caminho}" && ${comando}`,
    { cause: erro },
  );
}

/** The failure of the program itself, whatever sentence was made of it. */
function programaDe(erro: Error): Error {
  return erro.cause instanceof FalhaDePrograma ? erro.cause : erro;
}

function queixa(programa: Error): string {
  const dito = (programa instanceof FalhaDePrograma && programa.stderr) || programa.message;
  // The help text names a model file, and sound can fail to be read too: neither tells of a damaged model.
  return dito.replace(/^usage:.*/ms, '').replace(/.*audio.*/g, '');
}
