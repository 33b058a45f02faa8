// Files that come in by the home screen: they begin a film, and never join the one that lies open behind it.

import { porComecar } from '../app/projeto.ts';
import { escolherMidias, soltarArquivos } from '../biblioteca/importar.ts';
import { novoProjeto } from '../cromo/novo-projeto.ts';
import { irParaMesa } from '../cromo/telas.ts';
import { fechar } from './camada.ts';

export function escolherParaFilmeNovo(): void {
  escolherMidias(comecarFilmeCom);
}

export function soltarNoInicio(e: DragEvent): void {
  const arquivos = [...(e.dataTransfer?.files ?? [])];
  if (!arquivos.length) return;
  // The window would take them into the open film.
  e.preventDefault();
  if (comecarFilmeCom(arquivos)) fechar();
}

/** False when the open project has to stay. */
function comecarFilmeCom(arquivos: readonly File[]): boolean {
  if (!porComecar() && !novoProjeto()) return false;
  irParaMesa();
  void soltarArquivos(arquivos);
  return true;
}
