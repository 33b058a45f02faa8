// Saving at the person's word, into the projects folder under the project's name. It never writes over
// another project, and keeps a copy of what somebody else wrote into this one meanwhile.

import type { ProjetoSalvo } from '../../comum/api.ts';
import { nomeDeProjeto } from '../../comum/nomes.ts';
import type { Projeto } from '../../comum/projeto.ts';
import { aviso } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { pedir } from '../app/motor.ts';
import { fecharRajadas } from '../app/rajadas.ts';
import { redesenhar } from '../app/vistas.ts';
import { T, Tf } from '../i18n.ts';
import { acertarRascunho, conferirArquivo } from './automatico.ts';
import { nomeLivre, SEM_NOME, semCaixa } from './conteudo.ts';
import { enviar, escrever, exigir, naFila, olhar, Recusa } from './disco.ts';
import { marcarSujo } from './marca.ts';
import { retratar, type Sessao, sessaoAberta } from './sessao.ts';

/** `arquivo` is set only where the name alone might lead to another file than the project's own. */
type Destino = { nome: string; arquivo?: string; nota?: string };

export async function salvarProjeto(): Promise<void> {
  fecharRajadas();
  const sessao = sessaoAberta();
  try {
    await naFila(() => salvar(sessao));
  } catch (erro) {
    aviso(
      erro instanceof Recusa ? erro.message : T('o projeto não foi salvo: o motor não respondeu'),
      'erro',
    );
  }
}

/** A name is no edit: undo must not take it back, or the project would part from its file. */
export function renomear(nome: string): void {
  if (APP.projeto.nome === nome) return;
  APP.projeto.nome = nome;
  for (const passo of [...APP.desfazer, ...APP.refazer])
    passo.estado = JSON.stringify({ ...JSON.parse(passo.estado), nome });
  redesenhar();
}

async function salvar(sessao: Sessao): Promise<void> {
  const { nome, arquivo, nota } = await prepararDestino(sessao);
  const enviado = retratar(sessao);
  await escrever(sessao, { ...JSON.parse(enviado.texto), nome }, arquivo);
  if (sessao.deixada) {
    const texto = JSON.stringify({ ...JSON.parse(sessao.deixada.texto), nome });
    sessao.deixada = { ...sessao.deixada, nome, texto };
  } else {
    if (APP.projeto.nome === enviado.nome) renomear(nome);
    marcarSujo();
    aviso([`${T('Salvar')}: ${nome}`, nota].filter(Boolean).join(' — '));
  }
  acertarRascunho(sessao);
}

async function prepararDestino(sessao: Sessao): Promise<Destino> {
  const { projetos } = await exigir(pedir('GET /api/projetos'));
  const { nome, arquivo } = retratar(sessao);
  const pedido = nome || SEM_NOME;
  const proprio = projetos.find((salvo) => salvo.arquivo === arquivo);
  const outros = projetos.filter((salvo) => salvo !== proprio);
  const destino = proprio?.nome === nomeDeProjeto(pedido) ? { nome: pedido } : comNomeLivre(outros, pedido);
  if (!proprio || semCaixa(proprio.nome) !== semCaixa(nomeDeProjeto(destino.nome))) return destino;

  if (proprio.nome !== nomeDeProjeto(destino.nome)) destino.arquivo = arquivo;
  if (await conferirArquivo(sessao)) return destino;
  const olhada = await olhar(arquivo, null);
  if (olhada.estado === 'ilegivel') return comNomeLivre(projetos, pedido);
  if (olhada.estado !== 'lido' || olhada.digital === sessao.base) return destino;
  return { ...destino, nota: await guardarAoLado(olhada.projeto, `${proprio.nome}-de-fora`, projetos) };
}

function comNomeLivre(projetos: readonly ProjetoSalvo[], pedido: string): Destino {
  const nome = nomeLivre(pedido, nomesDe(projetos));
  return nome === pedido ? { nome } : { nome, nota: Tf('já havia um projeto "{nome}"', { nome: pedido }) };
}

/** Gives the sentence that tells where it is. */
async function guardarAoLado(
  projeto: Projeto,
  pedido: string,
  projetos: readonly ProjetoSalvo[],
): Promise<string> {
  const nome = nomeLivre(pedido, nomesDe(projetos));
  await enviar({ ...projeto, nome });
  return Tf('a mudança de fora ficou guardada em "{nome}"', { nome });
}

function nomesDe(projetos: readonly ProjetoSalvo[]): string[] {
  return projetos.map(({ nome }) => nome);
}
