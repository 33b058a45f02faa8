// Saving, opening, following and listing the person's projects.

import { stat } from 'node:fs/promises';
import type {
  RespostaErro,
  RespostaProjeto,
  RespostaProjetoSalvo,
  RespostaProjetos,
  RespostaVersaoDoProjeto,
} from '../../comum/api.ts';
import { mensagemDe } from '../../comum/erros.ts';
import { ARQUIVO_DE_PROJETO } from '../../comum/nomes.ts';
import { ehRegistro, escrito } from '../../comum/registro.ts';
import { carregar } from '../lib/filme/projeto.ts';
import { corpoDe, Recusa, responder } from '../lib/mesa/http.ts';
import { caminhoPermitido, registrarProjeto } from '../lib/mesa/permitidos.ts';
import { guardarProjeto, listarProjetos } from '../lib/mesa/projetos.ts';
import { recusarCom } from './recusar.ts';
import type { Rota } from './rota.ts';

const ONDE = 'projetos (.qbrn.json) da pasta de projetos do Quobrin ou de pastas que você abriu';

export const PROJETOS: readonly Rota[] = [
  {
    caminho: '/api/projeto',
    metodo: 'POST',
    async atender({ req }, resposta) {
      const { nome, arquivo, projeto = {} } = await corpoDe(req);
      // Taken for an empty project, it would replace the saved one.
      if (!ehRegistro(projeto)) throw new Recusa(400, 'o projeto enviado não é um objeto — nada foi salvo');
      registrarProjeto(projeto);
      const salvo = await guardarProjeto(escrito(nome), projeto, arquivo).catch(recusarCom(500));
      responder(resposta, 200, { ok: true, arquivo: salvo } satisfies RespostaProjetoSalvo);
    },
  },
  {
    // Asked more than once a second while a project is open, and the question keeps its folder open too.
    caminho: '/api/projeto/versao',
    metodo: 'GET',
    async atender({ query }, resposta) {
      const arquivo = query.get('arquivo') ?? '';
      // Answered, not thrown: the log would fill up with a project that was deleted.
      const recusar = (status: number, erro: string): void =>
        responder(resposta, status, { erro } satisfies RespostaErro);
      if (!(await caminhoPermitido(arquivo, ARQUIVO_DE_PROJETO))) return recusar(403, `só acompanho ${ONDE}`);
      try {
        const { mtimeMs } = await stat(arquivo);
        responder(resposta, 200, { mtime: mtimeMs } satisfies RespostaVersaoDoProjeto);
      } catch (erro) {
        recusar(404, mensagemDe(erro));
      }
    },
  },
  {
    caminho: '/api/projeto',
    metodo: 'GET',
    async atender({ query }, resposta) {
      const arquivo = query.get('arquivo') ?? '';
      if (!(await caminhoPermitido(arquivo, ARQUIVO_DE_PROJETO))) throw new Recusa(403, `só abro ${ONDE}`);
      const projeto = await carregar(arquivo).catch(recusarCom(404));
      registrarProjeto(projeto);
      responder(resposta, 200, { projeto } satisfies RespostaProjeto);
    },
  },
  {
    caminho: '/api/projetos',
    async atender(_, resposta) {
      responder(resposta, 200, { projetos: await listarProjetos() } satisfies RespostaProjetos);
    },
  },
];
