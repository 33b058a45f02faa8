// Camera log and HDR footage becomes Rec.709 through a 3D table: looking a pixel up is many times
// faster than working the formulas out, and the preview reads the very table that the render uses.

import { chave } from '../../../comum/a-traduzir.ts';
import { limitar } from '../../../comum/numeros.ts';
import { decimais } from '../programas/grafo.ts';
import { arquivoDeCache } from '../sistema/cache.ts';
import { caminhoParaFiltro } from '../sistema/plataforma.ts';
import { type Conversao, escreverTabela } from './log/tabela.ts';

export { CURVAS, GAMUTS } from './log/luz.ts';

export type Perfil = { nome: string } & (Conversao | { curva: null; gamut: 'rec709' });

/** In the order in which catalogues list them. A clip may also say `bruto`: leave the source untouched. */
export const PERFIS: Readonly<Record<string, Perfil>> = {
  nenhum: { nome: chave('Rec.709 (já corrigido)'), curva: null, gamut: 'rec709' },
  slog3: { nome: 'Sony S-Log3 / S-Gamut3.Cine', curva: 'slog3', gamut: 'sgamut3cine' },
  vlog: { nome: 'Panasonic V-Log / V-Gamut', curva: 'vlog', gamut: 'vgamut' },
  logc3: { nome: 'ARRI LogC3 / AWG3', curva: 'logc3', gamut: 'awg3' },
  clog3: { nome: 'Canon Log 3 / Cinema Gamut', curva: 'clog3', gamut: 'cinemagamut' },
  dlog: { nome: 'DJI D-Log / D-Gamut', curva: 'dlog', gamut: 'dgamut' },
  celular: { nome: chave('Log de celular (genérico)'), curva: 'celular', gamut: 'bt2020' },
  hlg: { nome: 'HLG (BT.2100)', curva: 'hlg', gamut: 'bt2020', exibicao: 'hlg' },
  pq: { nome: 'PQ / HDR10 (BT.2100)', curva: 'pq', gamut: 'bt2020', exibicao: 'pq' },
};

/** What makes Rec.709 of a profile's footage. None for a profile that converts nothing. */
export async function filtroDoPerfil(id: string, opcoes?: { exposicao: unknown }): Promise<string[]> {
  const lut = await lutDoPerfil(id, opcoes);
  return lut ? [`lut3d=file=${caminhoParaFiltro(lut)}:interp=tetrahedral`] : [];
}

/**
 * The path of the profile's table, made once and then reused; null for a profile that converts
 * nothing. `exposicao` is in stops.
 */
export async function lutDoPerfil(
  id: string,
  { exposicao, grade = 33 }: { exposicao?: unknown; grade?: number } = {},
): Promise<string | null> {
  const perfil = Object.hasOwn(PERFIS, id) ? PERFIS[id] : undefined;
  if (!perfil?.curva) return null;
  const pontos = decimais(exposicao ?? 0, 2, 'logExposicao');
  return arquivoDeCache(`qb-log-${id}-${grade}-${pontos}.cube`, () =>
    escreverTabela(`Quobrin ${perfil.nome} -> Rec.709`, perfil, {
      grade,
      // As the name has it: two exposures that share a file must not differ in its content.
      // Long before the limit all is black or white, and beyond it the numbers end.
      ganho: 2 ** limitar(Number(pontos), -99, 99),
    }),
  );
}
