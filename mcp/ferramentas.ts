// All tools, in the order in which agents see them. Each family lies in ferramentas/ and lists its own.

import type { Ferramenta } from './ferramenta.ts';
import * as acervo from './ferramentas/acervo.ts';
import * as busca from './ferramentas/busca.ts';
import * as cadeia from './ferramentas/cadeia.ts';
import * as capas from './ferramentas/capas.ts';
import * as catalogo from './ferramentas/catalogo.ts';
import * as clipes from './ferramentas/clipes.ts';
import * as conferencia from './ferramentas/conferencia.ts';
import * as cortes from './ferramentas/cortes.ts';
import * as entrega from './ferramentas/entrega.ts';
import * as fundo from './ferramentas/fundo.ts';
import * as gravacao from './ferramentas/gravacao.ts';
import * as imagem from './ferramentas/imagem.ts';
import * as legendas from './ferramentas/legendas.ts';
import * as planos from './ferramentas/planos.ts';
import * as projeto from './ferramentas/projeto.ts';
import * as som from './ferramentas/som.ts';
import * as temaVideo from './ferramentas/tema-video.ts';
import * as texto from './ferramentas/texto.ts';
import * as vocabulario from './ferramentas/vocabulario.ts';

/**
 * Joins the tools of every family module into the one list that agents see, sorted by name along
 * `ORDEM`. Each module exports its own `FERRAMENTAS`, so a new family takes an import and an entry
 * here, and each new tool a name in `ORDEM`. The sequence of the modules in this array doesn't
 * decide where a listed tool ends up.
 */
const FAMILIAS = [
  acervo,
  busca,
  cadeia,
  capas,
  catalogo,
  clipes,
  conferencia,
  cortes,
  entrega,
  fundo,
  gravacao,
  imagem,
  legendas,
  planos,
  projeto,
  som,
  temaVideo,
  texto,
  vocabulario,
];

/** Roughly the order of an edit, which runs across the families. */
const ORDEM = `
  catalogo ambiente sondar criar_projeto estado_projeto importar
  ajustar_clipe recortar_fundo seguir_rosto rampa_clipe cortar_clipe nova_trilha remover_clipe
  cor_clipe chaves_clipe adicionar_texto legendar exportar_srt importar_srt batidas_musica
  ensinar_termo listar_vocabulario esquecer_termo skills indexar_acervo cortes_virais buscar_fala estado_acervo
  cortar_pausas decupar conferir audio_clipe upscale renderizar
  fontes_de_gravacao gravar_video vozes narrar criar_trilha tema_video sugerir_capa criar_capa
  entradas_audio gravar_audio parar_gravacao estado_gravacao tratar_take
  abrir_painel planejar executar_plano
`.split(/\s+/);

/**
 * A name that `ORDEM` lacks gets index -1 and lands before all others. The line break that opens
 * `ORDEM` makes its first item an empty text, so `catalogo` has index 1; only differences count,
 * so that shifts nothing. `flatMap` returns a new array, so sorting in place leaves the families'
 * own lists as they were.
 */
export const FERRAMENTAS: readonly Ferramenta[] = FAMILIAS.flatMap<Ferramenta>(
  (familia) => familia.FERRAMENTAS,
).sort((a, b) => ORDEM.indexOf(a.nome) - ORDEM.indexOf(b.nome));
