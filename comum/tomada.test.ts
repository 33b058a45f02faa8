import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Clipe, criarNormalizador } from './projeto.ts';
import { comTomadaInteira } from './tomada.ts';

const { normalizar } = criarNormalizador((prefixo) => prefixo);

type Mudar = (primeiro: Clipe, segundo: Clipe) => void;

/** "2-5@1 g" plays seconds 2 to 5 of the file from second 1 on, in group g. */
function clipeDe(escrito: string) {
  const [tempos = '', grupo] = escrito.split(' ');
  const [entrada = 0, saida = 0, inicio = 0] = tempos.split(/[-@]/).map(Number);
  return { caminho: 'fala.mp4', _duracaoArquivo: 20, entrada, saida, inicio, ...(grupo && { grupo }) };
}

test('what is linked to a clip keeps to the part that it plays with', () => {
  const casos: [filmes: string, sons: string, editada: 0 | 1, mudar: Mudar, depois: string[]][] = [
    // A sound under three films loses its start, or its end.
    [
      '0-3@0 g, 3-6@3 g, 6-12@6 g',
      '0-12@0 g',
      1,
      (som) => {
        som.entrada = 4;
      },
      ['4-6@0, 6-12@2', '4-12@0'],
    ],
    [
      '0-3@0 g, 3-6@3 g, 6-12@6 g',
      '0-12@0 g',
      1,
      (som) => {
        som.saida = 5;
      },
      ['0-3@0, 3-5@3', '0-5@0'],
    ],
    // Of two films that share a group, only the second is heard with the sound.
    [
      '0-0.3@0 g, 1-3@0.3 g',
      '1-3@0.3 g',
      0,
      (filme, seguinte) => {
        filme.saida = 0.2;
        seguinte.inicio = 0.2;
      },
      ['0-0.2@0, 1-3@0.2', '1-3@0.2'],
    ],
    // The blade leaves the second half of a sound linked to nothing.
    [
      '0-8@0 g',
      '0-3@0 g, 3-8@3',
      0,
      (filme) => {
        filme.inicio = 5;
      },
      ['0-8@5', '0-3@5, 3-8@8'],
    ],
  ];
  for (const [filmes, sons, editada, mudar, depois] of casos) {
    const { trilhas } = normalizar({
      trilhas: [
        { clipes: filmes.split(', ').map((filme) => ({ ...clipeDe(filme), mudo: true })) },
        { tipo: 'audio', clipes: sons.split(', ').map(clipeDe) },
      ],
    });
    const trilha = trilhas[editada]!;
    const [primeiro, segundo] = trilha.clipes;
    comTomadaInteira({ trilhas }, trilha, () => mudar(primeiro!, segundo!));
    const escritos = trilhas.map(({ clipes }) =>
      clipes.map(({ entrada, saida, inicio }) => `${entrada}-${saida}@${inicio}`).join(', '),
    );
    assert.deepEqual(escritos, depois, `${filmes} / ${sons}`);
  }
});
