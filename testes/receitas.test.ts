// The recipes against the real tools: what a plan says of tracks and clips must be what the tools make of them.

import assert from 'node:assert/strict';
import { join } from 'node:path';
import { test } from 'node:test';
import { executarPlanoNucleo } from '../mcp/ferramentas/planos/nucleo.ts';
import { FERRAMENTAS } from '../mcp/ferramentas.ts';
import {
  ehExterno,
  validarContraFerramentas,
  validarEsqueleto,
  validarOrdem,
} from '../motor/lib/agente/plano.ts';
import { gerar, medir, RECEITAS } from '../motor/lib/agente/receitas.ts';
import { fingirRender } from './agente/planos.ts';
import { chamar, pastaNova, salvo } from './agente.ts';
import { material } from './material.ts';
import { comCapa, midia } from './midia.ts';
import { fingirModelo, fingirWhisper, somDeFala } from './whisper.ts';

/**
 * The `!` only quiets the type checker: an unknown name gives undefined, and the test then fails
 * where the tool is used.
 */
const ferramenta = (procurada: string) => FERRAMENTAS.find(({ nome }) => nome === procurada)!;

test("every step of every recipe passes the plan's checks and its tool's own", () => {
  for (const receita of Object.keys(RECEITAS)) {
    const plano = gerar(receita, material({ rosto: { cobertura: 1 } }));
    // The findings of all three checks go into one list, so a failure shows everything that is
    // wrong with the plan, not just the first problem.
    assert.deepEqual(
      [
        ...validarEsqueleto(plano),
        ...validarContraFerramentas(plano, FERRAMENTAS),
        ...validarOrdem(plano, plano.projeto),
      ],
      [],
    );
    // The result is dropped, so a step with bad arguments fails the test only if this throws.
    for (const passo of plano.passos) ferramenta(passo.ferramenta).conferir(passo.args);
  }
});

test('no plan fails on its own material when the extension and the streams disagree', async () => {
  // The times are in milliseconds and match the sound made below: 0 to 1000 is its stretch [0, 1],
  // and 3000 to 4000 is [3, 4].
  fingirWhisper({ segmentos: [[[' Olá', 0, 1000]], [[' mundo', 3000, 4000]]] });
  fingirModelo();
  const som = await somDeFala(4, [0, 1], [3, 4]);
  // One has an audio extension but also a cover picture, the other a video extension but only
  // sound.
  const casos: [receita: string, arquivo: string][] = [
    ['reel', await comCapa('capa.m4a', som)],
    ['podcast', await midia('so-som.mp4', ['-i', som])],
  ];
  for (const [receita, arquivo] of casos) {
    const projeto = join(pastaNova(), 'a.qbrn.json');
    const { passos } = gerar(receita, await medir(arquivo, { rapido: true }), { projeto });
    // External steps are left out. The others run one after another, because the project is read
    // back only once they are done.
    for (const passo of passos.filter((passo) => !ehExterno(passo)))
      await chamar(ferramenta(passo.ferramenta), passo.args);
    const { trilhas } = await salvo(projeto);
    // This also fixes the count: exactly two clips on the second track, both with sound.
    assert.deepEqual(
      trilhas[1]!.clipes.map(({ audio }) => Boolean(audio)),
      [true, true],
      receita,
    );
    assert.deepEqual(
      trilhas.at(-1)!.textos.map(({ texto }) => texto.toLowerCase()),
      ['olá', 'mundo'],
      receita,
    );
  }
});

test('music that was taken for speech gets its film, and the answer says why there is no SRT file', async (t) => {
  // The sound has a stretch of speech, but the recogniser returns no words for it.
  fingirWhisper({ segmentos: [] });
  fingirModelo();
  const renders = fingirRender(t);
  const pasta = pastaNova();
  const opcoes = { projeto: join(pasta, 'a.qbrn.json'), saida: join(pasta, 'a.mp4') };
  const plano = gerar('aula', await medir(await somDeFala(1, [0, 1]), { rapido: true }), opcoes);
  const { passos } = (await executarPlanoNucleo(plano.projeto, plano)).resposta;
  // The pattern needs the tool's name before the message within the step's JSON.
  assert.match(JSON.stringify(passos.at(-2)), /exportar_srt.*o \.srt não foi gravado/);
  assert.equal((await executarPlanoNucleo(plano.projeto, plano)).resposta.arquivosRefeitos, undefined);
  // Still one after two runs of the same plan, so the second did not render again.
  assert.equal(renders.length, 1);
});
