// Starts a blank project and shows it on the desk.

import { escolherFormato } from '../../comum/formatos.ts';
import { projetoEmBranco } from '../app/projeto.ts';
import { trocarProjeto } from '../app/trocar-projeto.ts';
import { irParaMesa } from './telas.ts';

export type OpcoesDeProjetoNovo = { formato?: string; destino?: string; nome?: string };

const LETRAS_DO_NOME = 80;

/** False when the open project has to stay. */
export function novoProjeto({ formato, destino, nome = '' }: OpcoesDeProjetoNovo = {}): boolean {
  const projeto = projetoEmBranco();
  if (formato) escolherFormato(projeto, formato);
  if (destino) projeto.destino = destino;
  projeto.nome = nome.slice(0, LETRAS_DO_NOME);
  if (!trocarProjeto(projeto, { motivo: 'novo' })) return false;
  tirarProjetoDoEndereco();
  irParaMesa();
  return true;
}

/** A reload would bring that one back, in the place of the new one. */
function tirarProjetoDoEndereco(): void {
  const pedido = new URLSearchParams(location.hash.slice(1));
  pedido.delete('projeto');
  history.replaceState(null, '', `#${pedido}`);
}
