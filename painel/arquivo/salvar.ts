// Saving at the person's word: into the project's own file, or under a new name into the projects folder. It never
// writes over another project, and keeps a copy of what somebody else wrote into this one meanwhile.

import type { ProjetoSalvo } from '../../comum/api.ts';
import { nomeDeProjeto } from '../../comum/nomes.ts';
import type { Projeto } from '../../comum/projeto.ts';
import { aviso } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { pedir } from '../app/motor.ts';
import { temItens } from '../app/projeto.ts';
import { fecharRajadas } from '../app/rajadas.ts';
import { redesenhar } from '../app/vistas.ts';
import { comRotulo, T, Tf } from '../i18n.ts';
import { aoRepintar } from '../kit/repintar.ts';
import { acertarRascunho, conferirArquivo } from './automatico.ts';
import { nomeLivre, SEM_NOME, semFinal } from './conteudo.ts';
import { type Alvo, Conflito, enviarProjeto, escrever, exigir, naFila, olhar, Recusa } from './disco.ts';
import { marcarSujo } from './marca.ts';
import { retratar, type Sessao, sessaoAberta } from './sessao.ts';

/**
 * `arquivo` is set only where the name alone might lead to another file than the project's own, and `deFora` where that
 * lies outside the projects folder.
 */
type Destino = Alvo & { nome: string; nota?: string; deFora?: string };

/** The film that is being named, and its last name. The writing goes on in another field when the panel is rebuilt meanwhile. */
let nomeando: { sessao: Sessao; anterior: string } | null = null;

/** How often a save starts over because another program wrote between its check and its write. */
const TENTATIVAS = 5;

export async function salvarProjeto(): Promise<void> {
  fecharRajadas();
  await salvarSessao(sessaoAberta());
}

async function salvarSessao(sessao: Sessao): Promise<void> {
  try {
    await naFila(() => insistir(sessao));
  } catch (erro) {
    aviso(
      erro instanceof Recusa ? erro.message : T('o projeto não foi salvo: o motor não respondeu'),
      'erro',
    );
  }
}

/**
 * For a field that calls the film otherwise at every key. Once it is left, the film gets a file of its own under the new name,
 * and the old one stays. An emptied field takes the last name back.
 */
export function salvarAoNomear(campo: HTMLInputElement): void {
  const sessao = sessaoAberta();
  let atual = APP.projeto.nome;
  let refeito = false;
  const assumir = (): void => {
    if (nomeando?.sessao !== sessao || (refeito && !sessao.deixada)) return;
    if (!sessao.deixada) {
      atual = campo.value = campo.value.trim() || nomeando.anterior;
      renomear(atual);
    }
    nomeando = null;
    const { nome, arquivo, deOutroFilme, renomeado } = retratar(sessao);
    if (nome && (!arquivo || deOutroFilme || renomeado)) void salvarSessao(sessao);
  };
  campo.addEventListener('input', () => {
    if (nomeando?.sessao !== sessao) nomeando = { sessao, anterior: atual };
  });
  // A field is also left when its panel is rebuilt, or when another film takes the place of this one. Both must be over first.
  campo.addEventListener('change', () => queueMicrotask(assumir));
  // What was written before the panel was rebuilt is no change of the new field. Another window's turn doesn't end the writing.
  campo.addEventListener('blur', () => document.hasFocus() && queueMicrotask(assumir));
  aoRepintar(campo, campo, () => () => {
    refeito = true;
  });
}

/** A name is no edit: undo must not take it back, or the project would part from its file. */
export function renomear(nome: string): void {
  if (APP.projeto.nome === nome) return;
  APP.projeto.nome = nome;
  for (const passo of [...APP.desfazer, ...APP.refazer]) passo.estado = comNome(passo.estado, nome);
  redesenhar();
}

/** A name field renames at every key, and parsing sixty snapshots of a large project would stall the typing. */
function comNome(estado: string, nome: string): string {
  const [cabeca, antesDoNome] = /^(\{"versao":\d+,"nome":)"(?:[^"\\]|\\.)*"/.exec(estado) ?? [];
  if (cabeca) return antesDoNome + JSON.stringify(nome) + estado.slice(cabeca.length);
  return JSON.stringify({ ...JSON.parse(estado), nome });
}

async function insistir(sessao: Sessao): Promise<void> {
  // A copy that an earlier attempt has made must be told of too.
  const notas = new Set<string>();
  let recusado = '';
  for (let tentativa = 1; ; tentativa++) {
    let destino: Destino | undefined;
    try {
      destino = await prepararDestino(sessao, recusado);
      if (destino.nota) notas.add(destino.nota);
      return await salvar(sessao, destino, notas);
    } catch (erro) {
      if (!(erro instanceof Recusa) || tentativa === TENTATIVAS) throw erro;
      if (erro instanceof Conflito) continue;
      if (!destino?.deFora) throw erro;
      // Its own folder can't be written, or that disk is full. The projects folder may be better off.
      recusado = destino.deFora;
    }
  }
}

async function salvar(
  sessao: Sessao,
  { nome, nota, deFora, ...alvo }: Destino,
  notas: ReadonlySet<string>,
): Promise<void> {
  const enviado = retratar(sessao);
  await escrever(sessao, { ...JSON.parse(enviado.texto), nome }, alvo);
  if (sessao.deixada) {
    const texto = JSON.stringify({ ...JSON.parse(sessao.deixada.texto), nome });
    sessao.deixada = { ...sessao.deixada, nome, texto };
  } else {
    if (APP.projeto.nome === enviado.nome) renomear(nome);
    marcarSujo();
    aviso([comRotulo(T('Salvar'), nome), ...notas].join(' — '));
  }
  acertarRascunho(sessao);
}

/** `recusado` is a file that could not be written. */
async function prepararDestino(sessao: Sessao, recusado: string): Promise<Destino> {
  const { projetos } = await exigir(pedir('GET /api/projetos'));
  const { nome, arquivo, deOutroFilme, renomeado } = retratar(sessao);
  const pedido = nome || T(SEM_NOME);
  const continua = !deOutroFilme && !renomeado;
  const proprio = projetos.find((salvo) => salvo.arquivo === arquivo && continua);
  if (!proprio || arquivo === recusado) {
    const destino = comNomeLivre(projetos, pedido);
    const comoEra = await guardarComoEra(sessao, projetos);
    // Its own disk is away, full or write-protected: whoever takes that along would have the older film.
    const nota = arquivo && continua && T('o filme está agora na pasta de projetos do Quobrin');
    const veioDe = deOutroFilme ? undefined : arquivo;
    return { ...destino, veioDe, nota: [destino.nota, comoEra, nota].filter(Boolean).join(' — ') };
  }

  const destino: Destino = { nome: pedido, versao: null };
  if (proprio.deFora) destino.deFora = arquivo;
  if (proprio.deFora || proprio.nome !== nomeDeProjeto(pedido)) destino.arquivo = arquivo;
  if (await conferirArquivo(sessao, true)) return { ...destino, versao: sessao.versao };
  const olhada = await olhar(arquivo, null);
  if (olhada.estado === 'ilegivel') return comNomeLivre(projetos, pedido);
  if (olhada.estado !== 'lido') return destino;
  destino.versao = olhada.versao;
  if (olhada.digital === sessao.base) return destino;
  const guardada = await guardarAoLado(olhada.projeto, `${proprio.nome}-de-fora`, projetos);
  return { ...destino, nota: Tf('a mudança de fora ficou guardada em "{nome}"', { nome: guardada }) };
}

/**
 * Whoever makes today's film from yesterday's opens that one, and names theirs when it is done. The first edits are in
 * the old file by then, so what it held before is kept as a project of its own.
 */
async function guardarComoEra(
  sessao: Sessao,
  projetos: readonly ProjetoSalvo[],
): Promise<string | undefined> {
  const { chegada, base } = sessao;
  const { arquivo, deOutroFilme, renomeado } = retratar(sessao);
  if (!renomeado || deOutroFilme || !chegada || chegada.base === base) return undefined;
  const comoEra: Projeto = JSON.parse(chegada.texto);
  if (!temItens(comoEra)) return undefined;
  const antigo = semFinal(arquivo);
  const nome = await guardarAoLado(comoEra, `${antigo}-antes`, projetos);
  // Another attempt of the same save must not keep it twice.
  sessao.chegada = null;
  return Tf('"{antigo}" como era antes ficou guardado em "{nome}"', { antigo, nome });
}

function comNomeLivre(projetos: readonly ProjetoSalvo[], pedido: string): Destino {
  const nome = nomeLivre(pedido, nomesDe(projetos));
  if (nome === pedido) return { nome, versao: null };
  return { nome, versao: null, nota: Tf('já havia um projeto "{nome}"', { nome: pedido }) };
}

/** Answers its name. */
async function guardarAoLado(
  projeto: Projeto,
  pedido: string,
  projetos: readonly ProjetoSalvo[],
): Promise<string> {
  const nome = nomeLivre(pedido, nomesDe(projetos));
  await enviarProjeto({ ...projeto, nome }, { versao: null });
  return nome;
}

function nomesDe(projetos: readonly ProjetoSalvo[]): string[] {
  return projetos.filter(({ deFora }) => !deFora).map(({ nome }) => nome);
}
