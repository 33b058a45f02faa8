// Saving, opening, following and listing the person's projects.

import { stat } from 'node:fs/promises';
import { basename } from 'node:path';
import { codigoDoErro, mensagemDe, PASTA_TRANCADA, semPermissao } from '../../comum/erros.ts';
import { ARQUIVO_DE_PROJETO } from '../../comum/nomes.ts';
import { ehRegistro, escrito } from '../../comum/registro.ts';
import { carregarComVersao, ProjetoMudou } from '../lib/filme/projeto.ts';
import { anotarAberto, anotarContinuacao } from '../lib/mesa/continuacoes.ts';
import { Recusa } from '../lib/mesa/http.ts';
import { caminhoPermitido, porQueNegado, registrarProjeto } from '../lib/mesa/permitidos.ts';
import { comoListado, guardarProjeto, guardarProjetoSobre, listarProjetos } from '../lib/mesa/projetos.ts';
import { anotarProjetoDeFora } from '../lib/mesa/projetos-de-fora.ts';
import { type Familia, Negativa } from './rota.ts';

/**
 * The end of two refusals, one for opening and one for following.
 */
const ONDE = 'projetos (.qbrn.json) da pasta de projetos do Quobrin ou de pastas que você abriu';

export const PROJETOS = {
  'POST /api/projeto': {
    async atender({ lerCorpo }) {
      const { nome, arquivo, versao, veioDe, projeto = {} } = await lerCorpo();
      // Taken for an empty project, it would replace the saved one.
      if (!ehRegistro(projeto)) throw new Recusa(400, 'o projeto enviado não é um objeto — nada foi salvo');
      // Three forms are allowed: undefined saves without comparing, null expects that there is no
      // file yet, and a text expects the content it was given for.
      if (versao !== undefined && versao !== null && typeof versao !== 'string')
        throw new Recusa(400, 'a versão enviada não é um texto — nada foi salvo');
      // Done before the save, so the project's media stay open to the page even when writing
      // fails.
      registrarProjeto(projeto);
      try {
        // This way answers with the path alone and notes no continuation, so `veioDe` has no
        // effect without a version.
        if (versao === undefined)
          return { ok: true, arquivo: await guardarProjeto(escrito(nome), projeto, arquivo) };
        // Writes only over the expected content. The result brings the path and the new version,
        // which the next save has to send.
        const salvo = await guardarProjetoSobre(escrito(nome), projeto, arquivo, versao);
        await anotarContinuacao(salvo.arquivo, escrito(veioDe));
        return { ok: true, ...salvo };
      } catch (erro) {
        // 409 tells the page that someone else changed the file; any other failure to save is a
        // 500.
        throw new Recusa(erro instanceof ProjetoMudou ? 409 : 500, mensagemDe(erro));
      }
    },
  },
  // Asked more than once a second while a project is open, and the question keeps its folder open too.
  'GET /api/projeto/versao': {
    soGet: true,
    async atender({ query }) {
      const arquivo = query.get('arquivo') ?? '';
      // Returned, not thrown: the log would fill up with a project that was deleted.
      if (!(await caminhoPermitido(arquivo, ARQUIVO_DE_PROJETO)))
        return new Negativa(403, { erro: await porQueNegado(arquivo, `só acompanho ${ONDE}`) });
      try {
        // Looks at the file's date without reading its content, which keeps so frequent a question
        // cheap.
        const { mtimeMs } = await stat(arquivo);
        return { mtime: mtimeMs };
      } catch (erro) {
        return new Negativa(404, { erro: mensagemDe(erro) });
      }
    },
  },
  'GET /api/projeto': {
    async atender({ query }) {
      const arquivo = query.get('arquivo') ?? '';
      if (!(await caminhoPermitido(arquivo, ARQUIVO_DE_PROJETO)))
        throw new Recusa(403, await porQueNegado(arquivo, `só abro ${ONDE}`));
      // Whatever stops the reading is a 404, and the sentence in the answer tells the reasons
      // apart.
      const { projeto, versao } = await carregarComVersao(arquivo).catch((erro: unknown) => {
        throw new Recusa(404, porQueNaoAbriu(erro, basename(arquivo)));
      });
      // Reached only once the project has loaded, so a file that could not be read opens no media
      // to the page.
      registrarProjeto(projeto);
      // The path in the form the list uses. The notes and the answer share it, so that one project
      // does not go by two paths.
      const listado = await comoListado(arquivo);
      await anotarProjetoDeFora(listado);
      // Opening an old film suspends its continuation into a newer one, and opening the newer one
      // brings it back.
      await anotarAberto(listado);
      return { arquivo: listado, projeto, versao };
    },
  },
  'GET /api/projetos': {
    async atender() {
      return { projetos: await listarProjetos() };
    },
  },
} satisfies Familia;

/** The system and the parser speak in codes and in English; every other refusal is a sentence already. */
function porQueNaoAbriu(erro: unknown, nome: string): string {
  // Tested from the most specific reason on. A `SyntaxError` is the parser's, for text that is not
  // whole JSON; what is left over already has a message to show.
  if (codigoDoErro(erro) === 'ENOENT')
    return `o projeto "${nome}" não foi encontrado — talvez tenha sido apagado ou mudado de pasta`;
  if (erro instanceof SyntaxError)
    return `o projeto "${nome}" está incompleto ou danificado. Nada foi alterado.`;
  return semPermissao(erro) ? PASTA_TRANCADA : mensagemDe(erro);
}
