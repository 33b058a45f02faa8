// What comes in by the home screen, dropped, chosen or recorded: it begins a film, and never joins the one that lies open
// behind it.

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
export function comecarFilme(): boolean {
  if (!porComecar() && !novoProjeto()) return false;
  irParaMesa();
  return true;
}

function comecarFilmeCom(arquivos: readonly File[]): boolean {
  const comecou = comecarFilme();
  if (comecou) void soltarArquivos(arquivos);
  return comecou;
}
