/*
 * Trims the shots of a film one by one until each is as long as its voice note, then removes one
 * shot and checks which notes stay and where. `normalizar` builds both tracks, the edits change
 * them in place, and the removal works on what the trims have left.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { criarNormalizador, fimDoClipe } from '../../projeto.ts';
import { removerClipes } from '../remover.ts';
import { mudarDuracoes } from '../seguintes.ts';

const { normalizar } = criarNormalizador((prefixo) => prefixo);

test('notes that were dropped in a row belong to the shots that were trimmed to their length', () => {
  const casos: [planos: number, notas: number[], semOSegundo: string][] = [
    [7, [5, 5, 4, 6], 'voz0 0, voz2 5, voz3 9'],
    // Here two notes lay over one shot, and most began with one, before anything was trimmed.
    [9, [5, 4, 4, 5, 4], 'voz0 0, voz2 5, voz3 9, voz4 14'],
  ];
  for (const [dura, notas, depois] of casos) {
    // Before the trims, a note may start with the wrong shot: in the first case voz3 starts at 14
    // together with plano2, since the shots start at 0, 7, 14 and 21, but the notes at 0, 5, 10
    // and 14.
    const { trilhas } = normalizar({
      trilhas: [
        {
          clipes: notas.map((_, i) => ({
            caminho: `plano${i}.mp4`,
            inicio: i * dura,
            saida: dura,
            _duracaoArquivo: dura,
            mudo: true,
          })),
        },
        {
          tipo: 'audio',
          clipes: notas.map((saida, i) => ({
            caminho: `voz${i}.m4a`,
            saida,
            _duracaoArquivo: saida,
            inicio: notas.slice(0, i).reduce((soma, nota) => soma + nota, 0),
          })),
        },
      ],
    });
    const [filme, vozes] = trilhas;
    for (const [i, clipe] of [...filme!.clipes].entries())
      mudarDuracoes({ trilhas }, { trilha: filme!, clipes: [clipe] }, (um) => {
        um.saida = notas[i]!;
      });
    assert.deepEqual(filme!.clipes.map(fimDoClipe), vozes!.clipes.map(fimDoClipe));
    // voz1 has to leave with its shot, and the gap closes: voz2 goes from 10 to 5.
    removerClipes({ trilhas }, [{ trilha: filme!, clipe: filme!.clipes[1]! }], { fechar: true });
    const escritas = vozes!.clipes.map(({ caminho, inicio }) => `${caminho.slice(0, -4)} ${inicio}`);
    assert.equal(escritas.join(', '), depois);
  }
});
