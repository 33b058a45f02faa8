import assert from 'node:assert/strict';
import { writeFile } from 'node:fs/promises';
import { test } from 'node:test';
import { normalizarTexto, type Projeto } from '../../comum/projeto.ts';
import { copiar } from '../../comum/registro.ts';
import { arquivoCom, chamar, clipeDe, salvo } from '../../testes/agente.ts';
import { ajustarClipe, removerClipe } from '../ferramentas/clipes.ts';

const FILME = [
  { clipes: [clipeDe(0, 2), clipeDe(2, 4, { entrada: 2 }), clipeDe(4, 2, { caminho: '/midia/b.mp4' })] },
  {
    textos: ['Camisa R$ 50', 'Calça R$ 90', 'Meia R$ 5'].map((texto, i) => ({
      ...{ texto, inicio: i * 2, fim: i * 2 + 2 },
    })),
  },
];

const titulo = (texto: string, inicio: number) => normalizarTexto({ texto, inicio, fim: inicio + 2 });

const EDICOES: [nome: string, recusados: string, edicao: (projeto: Projeto) => void][] = [
  ['nothing', '', () => {}],
  ['a trim', '', ({ trilhas }) => Object.assign(trilhas[0]!.clipes[1]!, { entrada: 3, inicio: 3 })],
  ['a corrected word', '', ({ trilhas }) => Object.assign(trilhas[1]!.textos[1]!, { texto: 'Calça R$ 80' })],
  ['a clip out', 'clip', ({ trilhas }) => trilhas[0]!.clipes.shift()],
  [
    'a clip out, and another one divided',
    'clip',
    ({ trilhas: [filme] }) => {
      const [, segundo, terceiro] = filme!.clipes;
      const depois = { ...segundo!, entrada: 3, inicio: 3 };
      filme!.clipes = [{ ...segundo!, saida: 3 }, depois, terceiro!];
    },
  ],
  [
    'a title out, the others moved up, and a new one',
    'card',
    ({ trilhas }) => {
      trilhas[1]!.textos = [titulo('Calça R$ 90', 0), titulo('Meia R$ 5', 2), titulo('Boné R$ 30', 4)];
    },
  ],
  ['the tracks in another order', 'clip card', ({ trilhas }) => trilhas.reverse()],
];

test('a clip or card is looked for by its place only while the agent knows what stands there', async () => {
  for (const [nome, recusados, edicao] of EDICOES) {
    const arquivo = await arquivoCom(FILME);
    const contado = await salvo(arquivo);
    const editado = copiar(contado);
    edicao(editado);
    const pedidos = {
      clip: () =>
        chamar(ajustarClipe, { projeto: arquivo, trilha: 't0', clipe: 1, volume: 0.5 }, { contado }),
      card: () => chamar(removerClipe, { projeto: arquivo, trilha: 't1', clipe: 1 }, { contado }),
    };
    for (const [item, pedir] of Object.entries(pedidos)) {
      await writeFile(arquivo, JSON.stringify(editado));
      if (recusados.includes(item)) await assert.rejects(pedir(), /^Error: a pessoa mudou o filme/, nome);
      else await pedir();
    }
  }
});
