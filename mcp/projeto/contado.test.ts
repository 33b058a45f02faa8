/*
 * Checks that an agent's call naming a clip, a card or a second is refused once somebody else's
 * edit has made that name mean something else, and goes through otherwise. Two tables of edits
 * drive the two tests. Each case writes a new film, lets `lendo` tell the agent of it, edits the
 * saved project and writes it straight to the file. The call that follows must carry what `lendo`
 * returned, since the refusal comes from comparing that earlier film with the file.
 */
import assert from 'node:assert/strict';
import { writeFile } from 'node:fs/promises';
import { test } from 'node:test';
import { mensagemDe } from '../../comum/erros.ts';
import { type Clipe, normalizarTexto, type Projeto } from '../../comum/projeto.ts';
import { arquivoCom, chamar, clipeDe, salvo } from '../../testes/agente.ts';
import type { Chamada } from '../chamada.ts';
import { ajustarClipe, removerClipe } from '../ferramentas/clipes.ts';
import { estadoProjeto } from '../ferramentas/projeto.ts';
import { criarContados } from '../servidor/contados.ts';
import type { SegundoNomeado } from './segundos.ts';

const FILME = [
  { clipes: [clipeDe(0, 2), clipeDe(2, 4, { entrada: 2 }), clipeDe(4, 2, { caminho: '/midia/b.mp4' })] },
  {
    textos: ['Camisa R$ 50', 'Calça R$ 90', 'Meia R$ 5'].map((texto, i) => ({
      texto,
      inicio: i * 2,
      fim: i * 2 + 2,
    })),
  },
];

const titulo = (texto: string, inicio: number) => normalizarTexto({ texto, inicio, fim: inicio + 2 });

/**
 * `recusados` holds the keys of `pedidos` that must fail, matched by substring; an empty one means
 * that both calls go through.
 */
const EDICOES: [nome: string, recusados: string, edicao: (projeto: Projeto) => void][] = [
  ['nothing', '', () => {}],
  ['a trim', '', ({ trilhas }) => Object.assign(trilhas[0]!.clipes[1]!, { entrada: 3, inicio: 3 })],
  ['a corrected word', '', ({ trilhas }) => Object.assign(trilhas[1]!.textos[1]!, { texto: 'Calça R$ 80' })],
  ['another name', '', ({ trilhas }) => Object.assign(trilhas[0]!, { nome: 'Câmera' })],
  ['a clip out', 'clip', ({ trilhas }) => trilhas[0]!.clipes.shift()],
  [
    'a clip out, and another one divided',
    'clip',
    ({ trilhas: [filme] }) => {
      // There are still three clips afterwards, so a count can't reveal this edit. The first place
      // does: it held the clip cut from 0, and now holds one with `entrada` 2 and `saida` 3.
      const [, segundo, terceiro] = filme!.clipes;
      const depois = { ...segundo!, entrada: 3, inicio: 3 };
      filme!.clipes = [{ ...segundo!, saida: 3 }, depois, terceiro!];
    },
  ],
  [
    'a title out, the others moved up, and a new one',
    'card',
    ({ trilhas }) => {
      // Again three cards, at the same starts. "Calça R$ 90" now stands at 0, where "Camisa R$ 50"
      // was; as those words belonged to another card, this can't pass for a correction, as "Calça
      // R$ 80" does above.
      trilhas[1]!.textos = [titulo('Calça R$ 90', 0), titulo('Meia R$ 5', 2), titulo('Boné R$ 30', 4)];
    },
  ],
  ['the tracks in another order', 'clip card', ({ trilhas }) => trilhas.reverse()],
];

/** What a call of an agent knows that has read the film as the file holds it now. */
async function lendo(projeto: string): Promise<Partial<Chamada>> {
  const contados = criarContados();
  const leitura = contados.para(projeto, contados.chegou(''));
  await chamar(estadoProjeto, { projeto }, leitura.campos);
  // The answer must have gone out before the next call arrives, or that call would not count as
  // sent by an agent who knows this film.
  leitura.respondeu();
  return contados.para(projeto, contados.chegou('')).campos;
}

test('a clip or card is looked for by its place only while the agent knows what stands there', async () => {
  for (const [nome, recusados, edicao] of EDICOES) {
    const arquivo = await arquivoCom(FILME);
    const chamada = await lendo(arquivo);
    const editado = await salvo(arquivo);
    edicao(editado);
    const pedidos = {
      clip: () =>
        chamar(ajustarClipe, { projeto: arquivo, trilha: 'Vídeo 1', clipe: 1, volume: 0.5 }, chamada),
      card: () => chamar(removerClipe, { projeto: arquivo, trilha: 't1', clipe: 1 }, chamada),
    };
    for (const [item, pedir] of Object.entries(pedidos)) {
      // Written anew for each request, because the one before may have saved its own change. The
      // edit leaves `_edicaoDeAgente` as it was, so it counts as somebody else's.
      await writeFile(arquivo, JSON.stringify(editado));
      if (recusados.includes(item)) await assert.rejects(pedir(), /^Error: a pessoa mudou o filme/, nome);
      else await pedir();
    }
  }
});

/**
 * Shots at 0–4, 4–8 and 8–12 s.
 */
const TOMADAS = ['a', 'b', 'c'].map((nome, i) => clipeDe(i * 4, 4, { caminho: `/midia/${nome}.mp4` }));
const mover = (clipes: readonly Clipe[], segundos: number): void => {
  for (const clipe of clipes) clipe.inicio += segundos;
};

/** `comeco` or `fim` is the second that the call names, and `para` where its moment has gone; null for none that has. */
const ANDOU: [
  nome: string,
  nomeado: [SegundoNomeado['borda'], number],
  para: number | null,
  edicao: (p: Projeto) => void,
][] = [
  ['the shot before has left', ['comeco', 4], 0, semOPrimeiro],
  ['what opens the film still does', ['comeco', 0], null, semOPrimeiro],
  ['a title stays for as long as before', ['fim', 6], null, semOPrimeiro],
  ['the shot with which the title ended has moved', ['fim', 8], 4, semOPrimeiro],
  ['after the end', ['comeco', 12], 8, semOPrimeiro],
  ['the shot itself is shorter', ['comeco', 5], null, ({ trilhas }) => aparar(trilhas[0]!.clipes, 1)],
  ['the one behind it is not', ['comeco', 8.5], 7.5, ({ trilhas }) => aparar(trilhas[0]!.clipes, 1)],
  ['only what follows has left', ['comeco', 8], null, ({ trilhas }) => trilhas[0]!.clipes.pop()],
  [
    'another file has taken the place',
    ['comeco', 5],
    null,
    ({ trilhas }) => Object.assign(trilhas[0]!.clipes[1]!, { caminho: '/midia/d.mp4' }),
  ],
  [
    'two shots have changed places',
    ['comeco', 9],
    5,
    ({ trilhas: [filme] }) => {
      const [, b, c] = filme!.clipes;
      // Second 9 lay 1 s into the third shot, which now starts at 4, hence the expected 5.
      [b!.inicio, c!.inicio] = [8, 4];
    },
  ],
  [
    'a picture over the film, a title and a name',
    ['comeco', 5],
    null,
    ({ trilhas }) => {
      // The logo leaves second 5, but the shots of the first track stay, so the call must pass.
      mover(trilhas[1]!.clipes, 3);
      trilhas[0]!.nome = 'Câmera';
      trilhas[2]!.textos[0]!.inicio = 2;
    },
  ],
];

test('a second of the film is refused once, where something else is seen there now', async () => {
  for (const [nome, [borda, segundo], para, edicao] of ANDOU) {
    const arquivo = await arquivoCom([
      { clipes: TOMADAS },
      { clipes: [clipeDe(4.5, 1, { caminho: '/midia/logo.mp4' })] },
      { textos: [{ texto: 'Oi', inicio: 1, fim: 3 }] },
    ]);
    const chamada = await lendo(arquivo);
    const editado = await salvo(arquivo);
    edicao(editado);
    await writeFile(arquivo, JSON.stringify(editado));
    const nomeado = { ...chamada, segundos: [{ segundo, borda }] };
    // Success gives an empty string and a refusal its message, so one comparison serves both
    // outcomes.
    const recusada = await chamar(estadoProjeto, { projeto: arquivo }, nomeado).then(() => '', mensagemDe);
    const esperada = `a pessoa mudou o filme desde a última resposta: o que estava em ${segundo} s está agora em ${para} s `;
    // Only the beginning is compared, as the message goes on. Where `para` is null, a refusal of
    // whatever wording fails the case.
    assert.equal(recusada.slice(0, esperada.length), para === null ? '' : esperada, nome);
  }
});

/**
 * Has to stay a hoisted function: `ANDOU` reads it while the module loads. The second shot then
 * runs 0–4 and the third 4–8.
 */
function semOPrimeiro({ trilhas: [filme] }: Projeto): void {
  filme!.clipes.shift();
  mover(filme!.clipes, -4);
}

/** Takes these seconds off the end of the second shot. */
function aparar([, b, c]: readonly Clipe[], segundos: number): void {
  b!.saida! -= segundos;
  // Closes the gap: with 1 s off, the third shot starts at 7, and what was at 8.5 is at 7.5.
  c!.inicio -= segundos;
}
