// Files that the person drops on the page, or picks there: the body is the file as it is.

import { basename, extname } from 'node:path';
import { chave } from '../../comum/a-traduzir.ts';
import type { RespostaImportar } from '../../comum/api.ts';
import { RE_IMAGEM, RE_MIDIA } from '../../comum/midia.ts';
import { FalhaDeEntrada, receberArquivo } from '../lib/mesa/entrada.ts';
import { Recusa } from '../lib/mesa/http.ts';
import { encurtar, nomeDeEntrada } from '../lib/sistema/nomes.ts';
import { type Familia, Negativa, type Pedido } from './rota.ts';

export const IMPORTAR = {
  'POST /api/importar': {
    async atender(pedido) {
      try {
        return await importar(pedido);
      } catch (erro) {
        // Refusals thrown by importar() are not a FalhaDeEntrada, so they go on to whoever called
        // atender. Only a failure while taking the file in is answered here, with the status and
        // body it carries.
        if (!(erro instanceof FalhaDeEntrada)) throw erro;
        return new Negativa(erro.status, erro.corpo);
      }
    },
  },
} satisfies Familia;

async function importar({ req, query }: Pedido<'POST /api/importar'>): Promise<RespostaImportar> {
  const nome = nomeDeEntrada(query.get('nome') || 'arquivo');
  if (nome === null)
    throw new Recusa(
      400,
      'nome de arquivo inválido: use um nome sem caracteres de controle, com até 200 letras',
    );
  if (!RE_MIDIA.test(nome)) {
    const tipo = extname(nome);
    // The extension goes in through a function because replace() reads "$&" or "$$" in a plain
    // string as a pattern: an extension holding "$&" would bring "{tipo}" back.
    throw new Recusa(
      400,
      tipo ? chave('não sei ler {tipo}').replace('{tipo}', () => tipo) : chave('não sei ler este arquivo'),
    );
  }
  // ffmpeg takes "foto%20de%20perfil.png" for a numbered series of pictures, and finds none.
  const inequivoco = RE_IMAGEM.test(nome) ? nome.replace(/%(?=\d*d)/g, '_') : nome;
  const tamanho = Number(req.headers['content-length'] ?? 0);
  // The body is still an unread stream here, so both refusals of the name come before a byte of it
  // is taken.
  const { caminho, jaExistia, info } = await receberArquivo({
    nome: encurtar(inequivoco),
    tamanho,
    corpo: req,
  });
  // The name is read from the path where the file landed, since it may differ from the one asked
  // for: "a%d.png" is handed on as "a_d.png".
  return { ok: true, caminho, nome: basename(caminho), ...(jaExistia && { jaExistia }), ...info };
}
