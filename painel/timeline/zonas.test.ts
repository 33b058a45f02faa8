/*
 * Pins down what `zonaEm` finds at a point, where a dropped item lands and what the magnet pulls
 * to, all on one small project. `beforeEach` rebuilds that project and resets part of the shared
 * `TL` and `TELA`, so tests may change clips, cards and scroll freely. The selection and the drop
 * target are not among what it resets, and a test that sets them clears them again.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { criarNormalizador } from '../../comum/projeto.ts';
import { TL } from './estado.ts';
import { trilhas } from './geometria.ts';
import { imantar } from './imantar.ts';
import { TELA } from './medidas.ts';
import { ondeSolta, zonaEm } from './zonas.ts';

// At 64 px a second: the clips stand at x 64–320 and 320–448 and y 24–124, the card at x 640–672 and y 124–186.
beforeEach(() => {
  const clipes = [
    { caminho: '/a.mp4', inicio: 1, saida: 4, fadeEntrada: 1, chaves: [{ t: 2 }] },
    { caminho: '/b.mp4', inicio: 5, saida: 2 },
  ];
  const projeto = criarNormalizador((prefixo) => prefixo).normalizar({
    versao: 2,
    trilhas: [
      { id: 'v', tipo: 'video', altura: 100, clipes },
      { id: 't', tipo: 'texto', altura: 62, textos: [{ texto: 'oi', inicio: 10, fim: 10.5 }] },
    ],
  });
  Object.assign(TL, { projeto, escala: 64, deslocamentoY: 0, cursor: 20, batidas: [], imas: true });
  Object.assign(TELA, { largura: 1000, altura: 300 });
});

function descrever(x: number, y: number): string {
  const zona = zonaEm(x, y);
  const { alvo } = zona;
  // A border is named by its own track, since the target under the point may be the next one: y
  // 128 already lies in `t` but resizes `v`.
  if (zona.tipo === 'divisa') return `divisa ${zona.trilha.id}`;
  const onde = alvo ? `${alvo.trilha.id}${alvo.tipo === 'vazio' ? '' : alvo.indice}` : '';
  return [zona.tipo, 'lado' in zona && zona.lado, 'qual' in zona && zona.qual, onde]
    .filter(Boolean)
    .join(' ');
}

test('each point belongs to one zone, the first of the order that reaches it', () => {
  // Many cases come in pairs on either side of a limit. A long clip's handle is 11 px, so x 74
  // grabs it and 75 doesn't; the card is 32 px wide and its handle a quarter of that, so 647 does
  // and 648 doesn't. At x 320 both clips touch, and the later in the list wins.
  const casos: [x: number, y: number, zona: string][] = [
    [200, 23, 'regua'],
    [200, 60, 'corpo v0'],
    [63, 60, 'vazio v'],
    [74, 60, 'alca esq v0'],
    [75, 60, 'corpo v0'],
    [319, 60, 'alca dir v0'],
    [320, 60, 'alca esq v1'],
    [139, 40, 'fade entrada v0'],
    [140, 40, 'corpo v0'],
    [128, 41, 'corpo v0'],
    [319, 30, 'fade saida v0'],
    [202, 98, 'chave v0'],
    [203, 88, 'corpo v0'],
    [200, 120, 'divisa v'],
    [200, 128, 'divisa v'],
    [200, 129, 'vazio t'],
    [647, 130, 'alca esq t0'],
    [648, 130, 'corpo t0'],
    [200, 190, 'divisa t'],
    [200, 191, 'vazio'],
    [200, 283, 'visao'],
  ];
  assert.deepEqual(
    casos.map(([x, y]) => [x, y, descrever(x, y)]),
    casos,
  );
});

test('the framing of a clip that stands still leaves its middle to whoever moves it', () => {
  const [unica] = trilhas()[0]!.clipes[0]!.chaves!;
  // x 192 is the key's own second, and x 68 lies near the clip's start. Where the key isn't, the
  // body or the left handle answers instead.
  const meioEComeco = () => [descrever(192, 98), descrever(68, 98)];
  unica!._momento = 3;
  assert.deepEqual(meioEComeco(), ['corpo v0', 'chave v0']);
  unica!._momento = 'marcado';
  assert.deepEqual(meioEComeco(), ['chave v0', 'alca esq v0']);
});

test('of clips that lie over each other, the selected one is hit', () => {
  // The second clip now covers x 256–384, so 290 lies in both clips and 350 in the second alone,
  // where the selection of the first changes nothing.
  trilhas()[0]!.clipes[1]!.inicio = 4;
  const noMeio = () => descrever(290, 60);
  assert.equal(noMeio(), 'corpo v1');
  TL.selecao = { trilha: 'v', tipo: 'clipe', indice: 0 };
  assert.equal(noMeio(), 'corpo v0');
  assert.equal(descrever(350, 60), 'corpo v1');
  TL.selecao = null;
});

test('of cards that lie over each other, the last is hit, but for the edges of the selected one', () => {
  const { textos } = trilhas()[1]!;
  // The new cards cover x 656–720 and 672–736. At 716 the selected one is 4 px from its end and
  // wins over the card on top; at 680 it offers no edge, so the last card is hit.
  textos.push(...[10.25, 10.5].map((inicio) => ({ ...textos[0]!, inicio, fim: inicio + 1 })));
  TL.selecao = { trilha: 't', tipo: 'texto', indice: 1 };
  assert.deepEqual(
    [660, 680, 700, 716].map((x) => descrever(x, 150)),
    ['alca esq t1', 'alca esq t2', 'corpo t2', 'alca dir t1'],
  );
  TL.selecao = null;
});

test('what is scrolled under the ruler or the overview strip is out of reach', () => {
  // The clips now cover y −51 to 49 and the card 49 to 111, so both points would hit an item if
  // the ruler and the strip didn't come first.
  TL.deslocamentoY = 75;
  TELA.altura = 90;
  assert.deepEqual([descrever(192, 13), descrever(656, 80)], ['regua', 'visao']);
});

test('an item asks for a new track within 6 px of the top and from 7 px below the last', () => {
  // The tracks span y 24–186. At 192 no track lies under the point, yet it is still within the 6
  // px, so the item stays on the track it came from.
  const destinos = [29, 30, 124, 192, 193].map((y) => ondeSolta(y, trilhas()[0]!));
  assert.deepEqual(
    destinos.map((destino) => (destino.nova ? destino.onde : destino.trilha.id)),
    ['acima', 'v', 't', 'v', 'abaixo'],
  );
});

test('the magnet pulls from under 8 px, to the first of the nearest, and never to what is moving', () => {
  const [a, b] = trilhas()[0]!.clipes;
  TL.batidas = [15];
  // 8 px are 0.125 s here: 1.124 is pulled to 1, while 1.125 is exactly 8 px away and stays.
  assert.deepEqual(
    [0.1, 1.124, 1.125, 7.1, 10.6, 15.1, 20.1].map((t) => imantar(t)),
    [0, 1, 1.125, 7, 10.5, 15, 20],
  );
  // With only the first clip moving, the second still offers its start at 5. With both moving
  // nothing is left there, and the playhead at 20 doesn't hold itself.
  assert.deepEqual([imantar(5.1, a), imantar(5.1, [a!, b!]), imantar(20.1, 'agulha')], [5, 5.1, 20.1]);
  const { textos } = trilhas()[1]!;
  textos.push({ ...textos[0]!, inicio: 7.05, fim: 8 });
  // A cut holds clips, also beside the edge of a caption.
  assert.deepEqual(
    [undefined, [a!, textos[0]!], textos[0], 'agulha' as const].map((movido) => imantar(7.06, movido)),
    [7, 7, 7.05, 7.05],
  );
  textos.pop();
  TL.cursor = 7.125;
  // Both 7 and the playhead are 4 px away, and the playhead wins the tie.
  assert.equal(imantar(7.0625), 7.125);
  TL.imas = false;
  assert.equal(imantar(7.01), 7.01);
});

test('a shot touches its neighbour, also beside a beat, but for a picture that lies over the film', () => {
  const [baixa] = trilhas();
  // The copy shares its list of clips with the lower track, so the same clip is moved both times
  // and only the destination differs.
  const cima = { ...baixa!, id: 'w' };
  TL.projeto!.trilhas.push(cima);
  TL.batidas = [7.05];
  const ondePousa = [baixa!, cima].map((trilha) => {
    TL.destino = { nova: false, trilha };
    return imantar(7.06, trilha.clipes[0]);
  });
  TL.destino = null;
  assert.deepEqual(ondePousa, [7, 7.05]);
});
