// Keeps a cover that the page drew among the deliveries.

import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import type { CapaSalva, PedidoSalvarCapa } from '../../../comum/api.ts';
import { FORMATOS, type FormatoDeCapa, IDS_DE_FORMATO, MAIOR_NOME } from '../../../comum/capa.ts';
import { codigoDoErro, mensagemDe } from '../../../comum/erros.ts';
import { escrito } from '../../../comum/registro.ts';
import { paraNomeDeArquivo } from '../analise/capa.ts';
import { gravarAtomico } from '../sistema/gravar.ts';
import { gravarNovo } from '../sistema/gravar-novo.ts';
import { pastaRenders } from '../sistema/pastas.ts';
import { Recusa } from './http.ts';

const PREFIXO = 'data:image/png;base64,';
const MAIOR_PNG = 40 * 1024 * 1024;

/** Throws `Recusa`. An earlier cover is replaced only with `sobrescrever`. */
export async function salvarCapa(
  pedido: { readonly [Campo in keyof PedidoSalvarCapa]?: unknown },
): Promise<CapaSalva> {
  // The id comes from the list and not from the request, so what later enters the file name and
  // looks up `FORMATOS` is one of the known ids.
  const formato = IDS_DE_FORMATO.find((id) => id === pedido.formato);
  if (!formato)
    throw new Recusa(
      400,
      `formato "${escrito(pedido.formato)}" não existe — as opções são ${IDS_DE_FORMATO.join(', ')}`,
    );
  // Both checks come before any folder is made, so a refused image leaves nothing on the disk.
  const png = lerPng(escrito(pedido.png));
  exigirTamanho(png, formato);

  const pasta = join(pastaRenders(), 'capas');
  await mkdir(pasta, { recursive: true }).catch(falhaAo('criar a pasta de capas'));
  const arquivo = join(pasta, `${nomeBase(escrito(pedido.nome))}-${formato}.png`);
  // Only the boolean `true` replaces; the text "true" or a 1 takes the path of a new file. The
  // answer carries the path that the write gave back, not `arquivo`.
  const gravacao = pedido.sobrescrever === true ? gravarAtomico(arquivo, png) : gravarNovo(arquivo, png);
  const gravado = await gravacao.catch(falhaAo('gravar a capa'));
  const { largura, altura, nome } = FORMATOS[formato];
  return { arquivo: gravado, largura, altura, formato: nome, tamanho: png.length };
}

function lerPng(url: string): Buffer {
  const dados = url.startsWith(PREFIXO) ? url.slice(PREFIXO.length) : '';
  // `Buffer.from` skips characters outside the base64 alphabet instead of failing, so they must be
  // refused here. A missing prefix ends here too, as empty data.
  if (!dados || /[^A-Za-z0-9+/=]/.test(dados))
    throw new Recusa(400, `a imagem precisa ser um PNG em data URL (${PREFIXO}…)`);
  const png = Buffer.from(dados, 'base64');
  if (png.length > MAIOR_PNG) throw new Recusa(413, 'a imagem passa de 40 MB');
  // A PNG has its signature in bytes 0 to 7, the type of its first chunk in 12 to 15, then width
  // at 16 and height at 20. The minimum length also keeps the reads of `exigirTamanho` within the
  // buffer.
  if (
    png.length < 100 ||
    png.toString('latin1', 0, 4) !== '\x89PNG' ||
    png.toString('latin1', 12, 16) !== 'IHDR'
  )
    throw new Recusa(400, 'o arquivo enviado não é um PNG válido');
  return png;
}

function exigirTamanho(png: Buffer, formato: FormatoDeCapa): void {
  const { nome, largura, altura } = FORMATOS[formato];
  const [tem, pede] = [`${png.readUInt32BE(16)}×${png.readUInt32BE(20)}`, `${largura}×${altura}`];
  if (tem !== pede)
    throw new Recusa(
      400,
      `a imagem tem ${tem} e o formato "${nome}" pede ${pede} — exporte do tamanho do formato`,
    );
}

function nomeBase(nome: string): string {
  // Only the last extension goes: "a.b.png" becomes "a.b" before it is cleaned.
  const limpo = paraNomeDeArquivo(nome.replace(/\.[^.]+$/, '')).replace(/^-+|-+$/g, '');
  return limpo.slice(0, MAIOR_NOME) || 'capa';
}

/**
 * Builds a handler for `.catch`. As it returns `never`, the awaited value keeps its type.
 */
function falhaAo(fazer: string): (erro: unknown) => never {
  return (erro) => {
    throw new Recusa(500, `não consegui ${fazer} (${codigoDoErro(erro) ?? mensagemDe(erro)})`);
  };
}
