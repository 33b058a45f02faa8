// Fetches the tables that a clip needs into the two slots of its surface: its look, and the one that
// develops its camera's log signal. Both are asked for at every frame, and fetched only when they change.

import { numero } from '../../../comum/numeros.ts';
import { endereco } from '../../app/motor.ts';
import { reexibir } from '../reexibir.ts';
import { DE_CIMA, EFEITOS, type Superficie } from './estado.ts';

type Vaga = {
  superficie: Superficie;
  carregada: 'lutCarregada' | 'lutTecCarregada';
  definir: 'definirLut' | 'definirLutTecnica';
  /** What the last frame asked for. */
  desejada: string | null;
  /** The requests under way. One that is taken out of here has its answer dropped. */
  aCaminho: Map<string, Promise<unknown>>;
};

const VAGAS = { 'tela-cor': vagasDe(EFEITOS), 'tela-cima': vagasDe(DE_CIMA) };

/** Makes the GPU hold the look `id`; none for an empty one. */
export function garantirLut(id = '', { tela }: Superficie = EFEITOS): Promise<void> {
  return garantir(VAGAS[tela].criativa, id || null, endereco('/api/lut', { id }));
}

/** Makes the GPU hold the table of a camera profile at `exposicao` stops; none for null. */
export function garantirLutTecnica(
  perfil: string | null,
  exposicao: unknown = 0,
  { tela }: Superficie = EFEITOS,
): Promise<void> {
  const pontos = numero(exposicao);
  const chave = perfil && `${perfil}|${pontos.toFixed(2)}`;
  const rota = endereco('/api/log-lut', { perfil: perfil ?? '', exposicao: pontos });
  return garantir(VAGAS[tela].tecnica, chave, rota);
}

/** After a look's file may have changed: the next frame fetches its table again. */
export function esquecerLut(): void {
  for (const { criativa } of Object.values(VAGAS)) {
    criativa.aCaminho.clear();
    if (criativa.superficie.gl) ocupar(criativa, null, null);
  }
  reexibir();
}

function vagasDe(superficie: Superficie): { criativa: Vaga; tecnica: Vaga } {
  const vazia = () => ({ superficie, desejada: null, aCaminho: new Map() });
  return {
    criativa: { ...vazia(), carregada: 'lutCarregada', definir: 'definirLut' },
    tecnica: { ...vazia(), carregada: 'lutTecCarregada', definir: 'definirLutTecnica' },
  };
}

async function garantir(vaga: Vaga, chave: string | null, rota: string): Promise<void> {
  const { superficie } = vaga;
  vaga.desejada = chave;
  if (!superficie.gl || chave === superficie[vaga.carregada]) return;
  if (chave === null) return ocupar(vaga, null, null);
  // A dragged exposure would ask at every move, and fill the browser's connections with tables that each take
  // the engine tenths of a second. The frame after the pending answer asks for the newest value.
  if ([...vaga.aCaminho.keys()].some((pedida) => mesmaOrigem(vaga, pedida, chave))) return;

  // The frame goes without this table, and a later one asks again. The export tells what is wrong with it.
  const pedido = baixar(rota).catch(() => null);
  vaga.aCaminho.set(chave, pedido);
  const tabela = await pedido;
  if (vaga.aCaminho.get(chave) !== pedido) return;
  vaga.aCaminho.delete(chave);
  // An exposure that the drag has passed is still shown, so that the picture follows the bar.
  if (vaga.desejada === superficie[vaga.carregada] || !mesmaOrigem(vaga, chave, vaga.desejada)) return;
  const antes = superficie[vaga.carregada];
  ocupar(vaga, chave, tabela);
  // Not after a failure that changed nothing: painting would ask for the same table again, for ever.
  if (superficie[vaga.carregada] !== antes || chave !== vaga.desejada) reexibir();
}

/** Whether two keys name the same look, or the same profile at any exposure. */
function mesmaOrigem(vaga: Vaga, uma: string, outra: string | null): boolean {
  return vaga.definir === 'definirLutTecnica' ? uma.split('|')[0] === outra?.split('|')[0] : uma === outra;
}

type Tabela = { grade: number; dados: Float32Array };

async function baixar(rota: string): Promise<Tabela | null> {
  const resposta = await fetch(rota);
  const corpo = await resposta.arrayBuffer();
  const grade = numero(resposta.headers.get('X-Grade'));
  return resposta.ok && grade > 0 ? { grade, dados: new Float32Array(corpo) } : null;
}

/** Without a table the slot is emptied, so that no clip shows with the one of another. */
function ocupar(vaga: Vaga, chave: string | null, tabela: Tabela | null): void {
  const aceita = vaga.superficie.placa[vaga.definir](tabela?.grade, tabela?.dados);
  vaga.superficie[vaga.carregada] = tabela && aceita ? chave : null;
}
