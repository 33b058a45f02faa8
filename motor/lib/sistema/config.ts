// The person's settings: one JSON file, read anew at every use, so that a change on disk counts at once.

import type { AjustesDoVeo, Config, ConfigLida } from '../../../comum/api.ts';
import { type Registro, registro } from '../../../comum/registro.ts';
import { conferirPastas, limitesDoVeo, mudar } from './config/mudanca.ts';
import { abrirSelo, selar } from './config/selo.ts';
import { lerGuardado, mudarGuardado } from './guardado.ts';
import { arquivoConfig } from './pastas.ts';

export { TETO_VEO } from './config/mudanca.ts';

export const CONFIG_PADRAO = {
  idioma: 'pt',
  pastaSaida: '',
  formatoPadrao: '9:16',
  resolucaoPadrao: '1080p',
  recEntrada: '',
  recTaxa: 48000,
  recBits: 24,
  recCanais: 1,
  recRuido: 'instrumento',
  verificarAtualizacao: true,
} as const satisfies Config;

/** Secrets of the person: they leave the engine only towards the service that each belongs to. */
const CHAVES = ['chaveAnthropic', 'chaveGemini', 'chavePexels'] as const;
export type Chave = (typeof CHAVES)[number];

/** Never fails: the defaults stand in for a file that can't be read. Its secrets stay sealed. */
export function lerConfig(): ConfigLida {
  try {
    return lerSobrePadrao();
  } catch {
    return { ...CONFIG_PADRAO };
  }
}

/** The only reader of a secret; null without one, and for one that was sealed on another machine. */
export function abrirChave(nome: Chave): string | null {
  return segredoDe(nome, lerConfig());
}

/** As the page may see the settings: of a secret only that there is one. */
export function mascarar(config: ConfigLida): ConfigLida {
  const visivel: Registro = { ...config };
  for (const nome of CHAVES) visivel[nome] = segredoDe(nome, config) === null ? undefined : true;
  return visivel;
}

/** For generated clips. What a hand has written into the file may be anything. */
export function ajustesDoVeo(): AjustesDoVeo {
  return limitesDoVeo(registro(lerConfig().veo));
}

/** Whether an export that says nothing about it ends with the card of the house. */
export function cartelaFinalPadrao(): boolean {
  return lerConfig().cartelaFinal === true;
}

/** Lays the given settings over the stored ones, and gives them all. Fails when the file can't be read. */
export async function mudarConfig(pedido: Registro): Promise<ConfigLida> {
  const conferido = await conferirPastas(pedido);
  return mudarGuardado(arquivoConfig(), () => {
    const nova = selarChaves(mudar(lerSobrePadrao(), conferido));
    return { texto: JSON.stringify(nova, null, 2), resultado: nova };
  });
}

function segredoDe(nome: Chave, config: ConfigLida): string | null {
  const valor = config[nome];
  return typeof valor === 'string' && valor ? abrirSelo(nome, valor) : null;
}

/** Anything but a text is no secret: the `true` that the page was shown must not become one. */
function selarChaves(config: Registro): Registro {
  const selada = { ...config };
  for (const nome of CHAVES) {
    const valor = config[nome];
    selada[nome] = typeof valor === 'string' && valor ? selar(nome, valor) : undefined;
  }
  return selada;
}

function lerSobrePadrao(): Registro {
  return { ...CONFIG_PADRAO, ...lerGuardado(arquivoConfig()) };
}
