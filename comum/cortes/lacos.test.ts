import assert from 'node:assert/strict';
import { test } from 'node:test';
import { escrever, filme } from '../../testes/filme-escrito.ts';
import { type ClipeNaTrilha, dividirClipeEm } from '../clipes.ts';
import { normalizarClipe, type Projeto, porInicio } from '../projeto.ts';
import { cortarNoFilme } from './no-filme.ts';
import { mudarDeLugar } from './ordem.ts';
import { removerClipes } from './remover.ts';
import { esperarVez } from './revezar-vozes.ts';
import { mudarDuracoes } from './seguintes.ts';

/** An edit of the clip with this name; of several, the first one unless asked otherwise. */
type Edicao = (projeto: Projeto) => void;

function achar({ trilhas }: Projeto, nome: string, qual = 0): ClipeNaTrilha {
  const lugares = trilhas.flatMap((trilha) => trilha.clipes.map((clipe) => ({ trilha, clipe })));
  return lugares.filter(({ clipe }) => clipe.caminho === `${nome}.mp4`)[qual]!;
}

const tirar = (nome: string, qual?: number): Edicao => {
  return (projeto) => removerClipes(projeto, [achar(projeto, nome, qual)]);
};
const levar = (nome: string, inicio: number): Edicao => {
  return (projeto) => mudarDeLugar(projeto, achar(projeto, nome), inicio);
};
const durar = (nome: string, segundos: number): Edicao => {
  return (projeto) => {
    const { trilha, clipe } = achar(projeto, nome);
    mudarDuracoes(projeto, { trilha, clipes: [clipe] }, (um) => {
      um[um.congelar ? 'congelar' : 'saida'] = segundos;
    });
  };
};
const dividir = (nome: string, t: number): Edicao => {
  return (projeto) => {
    const { trilha, clipe } = achar(projeto, nome);
    trilha.clipes.push(dividirClipeEm(clipe, t));
    trilha.clipes.sort(porInicio);
  };
};
/** On the timeline, where nothing goes along. */
const arrastar = (passo: number, ...nomes: string[]): Edicao => {
  return (projeto) => {
    for (const nome of nomes) achar(projeto, nome).clipe.inicio += passo;
  };
};
const porPorCima = (nome: string, inicio: number): Edicao => {
  return (projeto) => {
    const { trilha, clipe } = achar(projeto, nome);
    trilha.clipes = trilha.clipes.filter((um) => um !== clipe);
    projeto.trilhas.find(({ id }) => id === 'v2')!.clipes.push({ ...clipe, inicio });
  };
};
const trocar = (nome: string, novo: string): Edicao => {
  return (projeto) => {
    const { trilha, clipe } = achar(projeto, nome);
    trilha.clipes.push(normalizarClipe({ ...clipe, caminho: `${novo}.mp4`, _plano: undefined }));
    removerClipes(projeto, [{ trilha, clipe }]);
  };
};
const colar = (inicio: number, dura: number, ...nomes: string[]): Edicao => {
  return (projeto) => {
    const colados = nomes.map((nome, i) => {
      const clipe = normalizarClipe({ caminho: `${nome}.mp4`, inicio, saida: dura, _duracaoArquivo: 60 });
      const trilha = projeto.trilhas[i]!;
      trilha.clipes.push(clipe);
      return { trilha, clipe };
    });
    esperarVez(projeto, colados);
  };
};
const semPausa = (nome: string, de: number, ate: number): Edicao => {
  return (projeto) => {
    const { trilha, clipe } = achar(projeto, nome);
    const trechos = [
      { inicio: 0, fim: de },
      { inicio: ate, fim: clipe.saida! },
    ];
    cortarNoFilme(projeto, { trilha, clipe, trechos });
  };
};
const dizerDeNovo = (nome: string, novo: string, segundos: number): Edicao => {
  return (projeto) => {
    const { trilha, clipe } = achar(projeto, nome);
    trilha.clipes.push(normalizarClipe({ ...clipe, caminho: `${novo}.mp4`, saida: segundos }));
    trilha.clipes.sort(porInicio);
    removerClipes(projeto, [{ trilha, clipe }]);
  };
};

test('what belongs to a shot is known after any edits', () => {
  const cadaUm = { v: ['a 0-6', 'b 6-10', 'c 10-16'], s: ['um 0-6', 'dois 6-10', 'tres 10-15'] };
  const longas = { v: ['a 0-22', 'b 22-28', 'c 28-34'], s: ['um 0-22', 'dois 22-28', 'tres 28-34'] };
  type Caso = [antes: Record<string, string[]>, edicoes: Edicao[], depois: string[]];
  const casos: Caso[] = [
    // Voices wait for each other, leave with their shots nevertheless, and move up again.
    [cadaUm, [durar('a', 3)], ['a 0-3, b 3-7, c 7-13', 'um 0-6, dois 6-10, tres 10-15']],
    [cadaUm, [durar('a', 3), tirar('b')], ['a 0-3, c 3-9', 'um 0-6, tres 6-11']],
    [cadaUm, [durar('a', 3), levar('b', 0)], ['b 0-4, a 4-7, c 7-13', 'dois 0-4, um 4-10, tres 10-15']],
    [cadaUm, [durar('a', 3), durar('a', 6)], ['a 0-6, b 6-10, c 10-16', 'um 0-6, dois 6-10, tres 10-15']],
    // So does one that was pasted with its shot.
    [
      { v: ['a 0-6'], s: ['um 0-6.8'] },
      [colar(6, 4, 'b', 'dois')],
      ['a 0-6, b 6-10', 'um 0-6.8, dois 6.8-10.8'],
    ],
    [{ v: ['a 0-6'], s: ['um 0-6.8'] }, [colar(6, 4, 'b', 'dois'), tirar('a')], ['b 0-4', 'dois 0-4']],
    // Somebody drags all of them, or one alone, which belongs to another shot then.
    [
      cadaUm,
      [durar('a', 3), arrastar(2, 'a', 'b', 'c', 'um', 'dois', 'tres'), tirar('b')],
      ['a 2-5, c 5-11', 'um 2-8, tres 8-13'],
    ],
    [
      { v: [...cadaUm.v, 'd 16-20'], s: ['um 0-6', 'dois 6-10'] },
      [durar('a', 5), arrastar(9, 'dois'), tirar('b')],
      ['a 0-5, c 5-11, d 11-15', 'um 0-6, dois 11-15'],
    ],
    // As long as a piece of the shot is left, its sentence is.
    [
      cadaUm,
      [dividir('b', 9.2), tirar('b')],
      ['a 0-6, b 6-6.8, c 6.8-12.8', 'um 0-6, dois 6-10, tres 10-15'],
    ],
    [
      cadaUm,
      [dividir('b', 6.8), tirar('b', 1)],
      ['a 0-6, b 6-6.8, c 6.8-12.8', 'um 0-6, dois 6-10, tres 10-15'],
    ],
    // Without a sentence, or a part of it, the next one stays with its shot, whatever lies over all of them.
    [
      { ...cadaUm, v2: ['moldura 0-16'] },
      [tirar('dois')],
      ['a 0-6, b 6-10, c 10-16', 'um 0-6, tres 10-15', 'moldura 0-16'],
    ],
    [cadaUm, [dividir('um', 5), tirar('um')], ['a 0-6, b 6-10, c 10-16', 'um 0-1, dois 6-10, tres 10-15']],
    // The new shot has the sentence of the old one.
    [cadaUm, [durar('a', 3), trocar('b', 'novo'), tirar('novo')], ['a 0-3, c 3-9', 'um 0-6, tres 6-11']],
    // A shot that was laid over another one goes along with that, and takes nothing along.
    [
      { v: ['a 0-6', 'b 6-10', 'c 10-13'], v2: [], s: ['um 0-6', 'dois 6-10'] },
      [durar('a', 5), porPorCima('c', 5.5), tirar('a')],
      ['b 0-4', 'c 0.5-3.5', 'dois 0-4'],
    ],
    [
      { v: ['a 0-6', 'b 6-10', 'c 10-13'], v2: [], s: ['um 0-6', 'dois 6-10'] },
      [durar('a', 5), porPorCima('c', 5.5), tirar('c')],
      ['a 0-5, b 5-9', '', 'um 0-6, dois 6-10'],
    ],
    // Beside a sentence, a recording of more than 20 s is one, too; a narration stays under the shots.
    [longas, [tirar('a')], ['b 0-6, c 6-12', 'dois 0-6, tres 6-12']],
    [
      { v: ['a 0-10', 'b 10-20', 'c 20-50'], s: ['um 0-8', 'dois 8-32', 'tres 32-50'] },
      [tirar('a')],
      ['b 0-10, c 10-40', 'um 0-8, dois 8-32, tres 32-50'],
    ],
    // A title ends with its shot, and is whole again with that. A talk in pieces is one shot.
    [
      { ...cadaUm, t: ['A 1-5'] },
      [durar('a', 3)],
      ['a 0-3, b 3-7, c 7-13', 'um 0-6, dois 6-10, tres 10-15', 'A 1-3'],
    ],
    [
      { v: cadaUm.v, t: ['A 1-5'] },
      [durar('a', 3), durar('b', 3), durar('a', 6)],
      ['a 0-6, b 6-9, c 9-15', 'A 1-5'],
    ],
    [{ v: ['a 0-6', 'a 6-10'], t: ['A 1-5'] }, [durar('a', 3)], ['a 0-3, a 3-7', 'A 1-5']],
    // Over a whole photo, it is seen for as long as that.
    ...[[6], [2, 6]].map(
      (duracoes): Caso => [
        { v: ['foto 0-4', 'b 4-8'], t: ['A 0-4', 'B 4-8'] },
        duracoes.map((dura) => durar('foto', dura)),
        ['foto 0-6, b 6-10', 'A 0-6, B 6-10'],
      ],
    ),
    [{ v: ['foto 0-4', 'b 4-8'], t: ['A 0-3'] }, [durar('foto', 6)], ['foto 0-6, b 6-10', 'A 0-3']],
  ];
  for (const [antes, edicoes, depois] of casos) {
    const projeto = filme(antes);
    for (const editar of edicoes) editar(projeto);
    assert.deepEqual(escrever(projeto), depois);
  }
});

test('each sentence stays with its photo, however people lay them out', () => {
  const v = ['a 0-6', 'b 6-10', 'c 10-16'];
  const sobreMusica = { v, s: ['musica 0-16', 'um 0-6', 'dois 6-10', 'tres 10-15'] };
  type Caso = [antes: Record<string, string[]>, edicoes: Edicao[], depois: string[]];
  const casos: Caso[] = [
    // All dropped at once: somebody pulls each photo to the end of its sentence, the first one first.
    [
      {
        v: ['a 0-4', 'b 4-8', 'c 8-12', 'd 12-16', 'e 16-20', 'f 20-24'],
        s: [
          'um 0-3.3',
          'dois 3.3-9.4',
          'tres 9.4-15.4',
          'quatro 15.4-18.5',
          'cinco 18.5-21.7',
          'seis 21.7-26',
        ],
      },
      [durar('a', 3.3), durar('b', 6.1), durar('c', 6), durar('d', 3.1), durar('e', 3.2), tirar('b')],
      [
        'a 0-3.3, c 3.3-9.3, d 9.3-12.4, e 12.4-15.6, f 15.6-19.6',
        'um 0-3.3, tres 3.3-9.3, quatro 9.3-12.4, cinco 12.4-15.6, seis 15.6-19.9',
      ],
    ],
    // Recorded: each sentence begins a moment after the needle.
    [
      { v, s: ['um 0.6-6', 'dois 6.4-10', 'tres 10.3-15'] },
      [levar('b', 0)],
      ['b 0-4, a 4-10, c 10-16', 'dois 0.4-4, um 4.6-10, tres 10.3-15'],
    ],
    [
      { v, s: ['um 0.6-6', 'dois 6.4-10', 'tres 10.3-15'] },
      [tirar('a')],
      ['b 0-4, c 4-10', 'dois 0.4-4, tres 4.3-9'],
    ],
    // Over a song of the same track, sentences wait for one another, and never for the song.
    [sobreMusica, [durar('um', 7)], ['a 0-6, b 6-10, c 10-16', 'musica 0-16, um 0-7, dois 7-11, tres 11-16']],
    [
      sobreMusica,
      [dizerDeNovo('um', 'novo', 5)],
      ['a 0-6, b 6-10, c 10-16', 'musica 0-16, novo 0-5, dois 6-10, tres 10-15'],
    ],
    [sobreMusica, [durar('musica', 8)], [v.join(', '), 'musica 0-8, um 0-6, dois 6-10, tres 10-15']],
    [{ v, s: ['musica 0-16', 'dois 6-10'] }, [tirar('musica')], [v.join(', '), 'dois 6-10']],
    [
      { v, s: ['musica 0-12', 'um 0-6', 'dois 6-10', 'tres 10-15'] },
      [levar('c', 0)],
      ['c 0-6, a 6-12, b 12-16', 'musica 0-12, tres 0-5, um 6-12, dois 12-16'],
    ],
    [
      { v: ['a 0-9', 'b 9-20'], s: ['musica 0-5', 'musica 5-30', 'um 5.3-16'] },
      [tirar('musica')],
      ['a 0-9, b 9-20', 'musica 0-25, um 5.3-16'],
    ],
    [
      { v: ['foto 0-6', 'foto 6-10'], s: ['musica 0-8', 'musica 8-30', 'um 0-6', 'dois 6-10'] },
      [semPausa('um', 2, 3)],
      ['foto 0-6, foto 6-10', 'musica 0-8, um 0-2, um 2-5, dois 5-9, musica 8-30'],
    ],
    // What is shorter than a song is a sentence, whatever is heard over it.
    [
      { v, s: ['um 0-6', 'palmas 2-4', 'dois 6-10', 'tres 10-15'] },
      [tirar('a')],
      ['b 0-4, c 4-10', 'dois 0-4, tres 4-9'],
    ],
    // Neither does the other microphone of a talk.
    [{ v: ['a 0-40'], s: ['ela 0-40', 'ele 1-38'] }, [durar('ele', 38)], ['a 0-40', 'ela 0-40, ele 1-39']],
  ];
  for (const [antes, edicoes, depois] of casos) {
    const projeto = filme(antes);
    for (const clipe of projeto.trilhas.flatMap(({ id, clipes }) => (id === 's' ? clipes : [])))
      if (clipe.caminho !== 'musica.mp4') clipe._duracaoArquivo = clipe.saida! + 2;
    for (const editar of edicoes) editar(projeto);
    assert.deepEqual(escrever(projeto), depois);
  }
});
