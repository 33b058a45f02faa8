// The second step of the recipe: captions all that is said, in the model that the person chose last.

import type { CartelaDeFala } from '../../comum/api.ts';
import { mensagemDe } from '../../comum/erros.ts';
import { faladosJuntos } from '../../comum/ouvidos.ts';
import { APP } from '../app/estado.ts';
import { pedir } from '../app/motor.ts';
import { chave } from '../i18n.ts';
import { criarCartela, porLegendas, trilhaDeTexto } from '../legendas/cartelas.ts';
import { IDIOMA_FALA_PADRAO } from '../legendas/dialogo.ts';
import { porQueNaoOuviu } from '../legendas/gerar.ts';
import { fontesProntas } from '../previa.ts';
import { clipesDaReceita, reencontrarClipes } from './clipes.ts';
import { faladasNoClipe } from './faladas.ts';
import { esperarTarefa, exigir } from './motor.ts';

/** Answers how many cards it added. No card enters before every file has been heard. */
export async function passoLegenda(): Promise<number> {
  const alvos = clipesDaReceita();
  trilhaDeTexto();
  // A pause cut makes many clips of one file.
  const falas = new Map<string, CartelaDeFala[]>();
  for (const caminho of new Set(alvos.map((alvo) => alvo.caminho)))
    falas.set(caminho, await transcrever(caminho));

  await fontesProntas();
  const clipes = await reencontrarClipes(alvos);
  const novas = [...falas].flatMap(([caminho, fala]) =>
    clipes
      .filter((clipe) => clipe.caminho === caminho)
      .flatMap((clipe) => faladasNoClipe(fala, clipe))
      .map((cartela) => ({ ...cartela, _ouvidaEm: caminho })),
  );
  porLegendas(
    chave('legenda automática'),
    novas.map((cartela) => criarCartela(cartela, 'viral')),
  );
  return novas.length;
}

/** In seconds of the file. */
async function transcrever(caminho: string): Promise<CartelaDeFala[]> {
  const filme = faladosJuntos(APP.projeto.trilhas, caminho);
  const corpo = {
    caminho,
    idioma: IDIOMA_FALA_PADRAO,
    modo: 'dinamica',
    palavras: 1,
    modelo: 'rapido',
    filme,
  };
  const { id } = await exigir(pedir('POST /api/legenda', corpo));
  try {
    return (await esperarTarefa(id)).textos;
  } catch (erro) {
    throw new Error(porQueNaoOuviu(mensagemDe(erro)));
  }
}
