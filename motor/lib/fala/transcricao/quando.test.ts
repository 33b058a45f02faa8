import assert from 'node:assert/strict';
import { test } from 'node:test';
import { situar } from './quando.ts';

/** Seconds: whisper's plain times, and the moment at which its attention leaves the word. */
type Ouvida = [texto: string, de: number, ate: number, atencao?: number];

/** Seconds, and how far it stands out. */
type Voz = [de: number, ate: number, relevo?: number];

/** Where the words lie, in tenths of a second, in ten seconds of which `vozes` hold a voice. */
function lugares(vozes: readonly Voz[], ...ouvidas: Ouvida[]): string {
  const voz = new Uint8Array(500);
  for (const [de, ate, relevo = 1] of vozes) voz.fill(relevo, de * 50, ate * 50);
  const palavras = ouvidas.map(([texto, de, ate, atencao = null]) => ({ texto, de, ate, atencao }));
  return situar(palavras, voz)
    .map(({ texto, de, ate }) => `${texto} ${Math.round(de * 10)}-${Math.round(ate * 10)}`)
    .join(', ');
}

test('words lie where both clocks, their text and the sound agree best', () => {
  const casos: [lugares: string, vozes: Voz[], ...ouvidas: Ouvida[]][] = [
    // Both clocks carry the last words before a pause into it.
    [
      'phone 2-6, is 6-7, full. 7-10, Go 30-32',
      [
        [0.2, 1],
        [3, 3.2],
      ],
      ['phone', 0.2, 0.6, 0.5],
      ['is', 1.4, 1.6, 2.6],
      ['full.', 1.6, 1.9, 2.6],
      ['Go', 2.3, 2.7, 3.1],
    ],
    // After a pause, the plain times put several words on one moment.
    [
      'E 20-21, agora 21-25, mistura 25-30',
      [[2, 3]],
      ['E', 1, 1, 2.05],
      ['agora', 1, 1, 2.4],
      ['mistura', 1, 2.9, 2.9],
    ],
    // The attention misses a greeting by seconds.
    [
      'Bonjour 0-5, à 5-6, tous. 6-10, Je 25-27, cuisine 27-32',
      [
        [0, 1],
        [2.5, 3.2],
      ],
      ['Bonjour', 0, 0.5, 2.6],
      ['à', 0.5, 0.6, 2.6],
      ['tous.', 0.6, 1, 2.6],
      ['Je', 2.5, 2.7, 2.65],
      ['cuisine', 2.7, 3.2, 3.13],
    ],
    // Of a sentence that is begun twice, the attention takes the first words for the second ones.
    [
      'Eu 46-48, nunca, 48-54, eu 57-59, nunca 59-63, acreditei 63-70',
      [
        [4.62, 5.14],
        [5.16, 5.4],
        [5.72, 7.22],
      ],
      ['Eu', 4.11, 4.32, 4.76],
      ['nunca,', 4.32, 4.79, 6.24],
      ['eu', 5.18, 5.42, 6.58],
      ['nunca', 5.59, 6.04, 6.58],
      ['acreditei', 6.04, 7.15, 6.92],
    ],
    // A number takes longer to say than to write.
    [
      'custa 0-4, 1.500 4-12, reais 12-17',
      [[0, 1.8]],
      ['custa', 0, 0.6],
      ['1.500', 0.6, 1.2],
      ['reais', 1.2, 1.8],
    ],
    // A phone number is one word, and said in groups.
    [
      'is 31-33, 555-0142. 33-61',
      [
        [3, 4.44],
        [4.74, 6.12],
      ],
      ['is', 3.43, 3.67, 3.22],
      ['555-0142.', 3.67, 7.44, 6.18],
    ],
    // Whisper parts the groups by points, too, as it does in a date, which is said in one go.
    [
      'is 11-13, 213.456.7890 14-62, Call 75-78',
      [
        [0.6, 1.28],
        [1.4, 2.42],
        [3.12, 4.2],
        [4.92, 6.4],
        [7.52, 9],
      ],
      ['is', 1.67, 1.87, 1.26],
      ['213.456.7890', 1.97, 7.5, 6.08],
      ['Call', 7.53, 7.83, 7.72],
    ],
    [
      'am 36-38, 12.05.2020. 38-54, Bitte 67-70',
      [
        [3.62, 5.4],
        [6.7, 7],
      ],
      ['am', 1.2, 1.21, 3.76],
      ['12.05.2020.', 1.85, 4.44, 6.86],
      ['Bitte', 6.03, 6.67, 6.9],
    ],
    // Whisper's only time lies in the quiet before the word.
    ['Agora 10-13', [[1, 1.5]], ['Agora', 0.3, 1.1]],
    // A jingle before the first word is none of it.
    ['Olá 37-40', [[0, 4]], ['Olá', 3, 4, 3.93]],
    // The attention on the first word ends in the taps before the talk. A word before a real pause is as loud as the others.
    [
      'Essa 50-53, receita 53-58',
      [
        [1, 1.2, 13],
        [2.4, 2.6, 13],
        [5, 5.8, 40],
      ],
      ['Essa', 0, 0.9, 2.5],
      ['receita', 0.9, 2.6, 5.7],
    ],
    [
      'Então 22-26, receita 53-58',
      [
        [2.2, 2.6, 40],
        [5.3, 5.8, 40],
      ],
      ['Então', 0, 0.9, 2.5],
      ['receita', 0.9, 2.6, 5.7],
    ],
    // What sounds for long between two words is neither of them.
    ['Olá 0-4, mundo 12-16', [[0, 1.6]], ['Olá', 0, 0.4, 0.4], ['mundo', 1.2, 1.6, 1.6]],
    // The only voice far and near is the word, and further away it is another one.
    ['Olá 30-32', [[3, 3.5]], ['Olá', 1.5, 1.8]],
    ['Olá 0-3, mundo 20-24', [[0, 2.4]], ['Olá', 0, 0.4], ['mundo', 2, 2.4]],
    // Where nothing stands out, the clocks decide.
    ['Olá 20-23, mundo 30-34', [], ['Olá', 2, 2.3, 2.2], ['mundo', 3, 3.4, 3.3]],
  ];
  for (const [esperados, vozes, ...ouvidas] of casos) assert.equal(lugares(vozes, ...ouvidas), esperados);
});

test('dozens of words on one moment all get a time of their own, in their order', () => {
  const palavras = Array.from({ length: 200 }, () => ({ texto: 'ai', de: 1, ate: 1, atencao: 1 }));
  const situadas = situar(palavras, new Uint8Array(100));
  assert.equal(situadas.length, 200);
  for (const [i, { de, ate }] of situadas.entries())
    assert.ok(ate > de && de >= (situadas[i - 1]?.ate ?? 0), `${de}-${ate}`);
});

test('in real talks, words lie as near to their true times as ever', () => {
  let [fora, vezes] = [0, 0];
  for (const [passos, vozes, linhas] of FALAS) {
    const voz = new Uint8Array(passos);
    for (const trecho of vozes.split(' '))
      voz.fill(1, ...(trecho.split('-').map(Number) as [number, number]));
    const palavras = linhas
      .join('; ')
      .split('; ')
      .map((linha) => {
        const [texto = '', ...tempos] = linha.split(' ');
        const [de, ate, atencao, ...certos] = tempos.map((tempo) => (tempo === '-' ? null : Number(tempo)));
        return { texto, de: de!, ate: ate!, atencao: atencao ?? null, certos };
      });
    for (const [i, { de, ate }] of situar(palavras, voz).entries())
      for (const [lado, certo] of palavras[i]!.certos.entries())
        if (certo !== null) {
          fora += Math.abs((lado ? ate : de) - certo);
          vezes++;
        }
  }
  // Another value of any figure shows here. Write down a smaller one; a larger one places words worse.
  assert.equal((fora / vezes).toFixed(4), '0.0530');
});

/**
 * Seven talks: their length in steps, the steps with a voice, and by word the times that whisper gave, when its attention left
 * the word, and when it is really said. What was misheard has no true times.
 */
const FALAS: [passos: number, vozes: string, palavras: string[]][] = [
  [
    599,
    '1-33 35-54 56-78 81-87 103-131 135-159 160-167 169-205 235-275 276-290 312-325 327-365 380-402 406-422 444-475 477-491 494-500 523-577 578-597',
    [
      'Essa 0.03 0.26 0.2 0.03 0.305; receita 0.26 0.71 0.74 0.355 0.805; leva 0.71 0.97 1 0.855 1.06',
      '10 0.97 1.37 1.28 - -; minutos, 1.37 1.71 1.62 1.355 1.72; você 2.08 2.37 2.32 2.08 2.39',
      'vai 2.44 2.59 2.52 2.455 2.61; precisar 2.71 3.31 3.18 2.705 3.17; de 3.39 3.5 3.3 3.255 3.33',
      '2 3.5 3.75 3.62 - -; ovos. 3.75 4.02 4.1 3.73 4.05; Uma 4.45 4.7 4.88 4.73 4.92',
      'banana 4.75 5.29 5.22 4.98 5.33; madura 5.29 5.87 5.78 5.38 5.77; e 5.87 5.95 6.3 6.28 6.33',
      'uma 5.95 6.13 6.46 6.355 6.5; colher 6.5 6.79 6.78 6.58 6.855; de 6.86 7.01 6.92 6.88 6.93',
      'aveia. 7.13 7.56 7.3 6.955 7.26; Amasa 7.59 7.96 7.94 - -; tudo 8.07 8.37 8.34 8.142 8.43',
      'com 8.37 8.6 8.98 8.917 9.042; garfo 8.7 9.09 9.42 9.142 9.467; e 9.09 9.1 9.94 9.492 9.522',
      'coloca 9.19 9.7 9.94 9.592 10; na 9.81 9.9 10.54 10.517 10.59; frigideira 9.9 10.72 11.16 10.667 11.242',
      'bem 10.81 11.07 11.46 11.292 11.52; quente. 11.07 11.52 11.9 11.592 11.93',
    ],
  ],
  [
    535,
    '1-27 31-56 73-99 101-143 145-160 162-167 170-177 193-280 281-303 304-326 348-354 357-388 390-421 436-501 505-527 530-534',
    [
      'Meu 0.03 0.27 0.14 0.055 0.205; nome 0.27 0.52 0.44 0.255 0.48; é 0.62 0.8 0.6 0.53 0.56',
      'Carlos, 0.8 1.01 0.96 0.655 1.09; e 1.47 1.47 1.56 1.53 1.58; eu 1.47 1.61 1.68 1.63 1.73',
      'sou 1.61 1.67 1.88 1.805 1.97; o 1.83 1.9 2.58 - -; professor 1.9 2.55 2.58 2.055 2.605',
      'de 2.56 2.7 2.7 2.655 2.73; matemática. 2.7 3.49 3.58 2.78 3.51; Na 3.79 3.96 3.98 3.905 4.03',
      'aula 3.96 4.28 4.28 4.08 4.38; de 4.38 4.55 4.5 4.43 4.53; hoje, 4.55 4.77 4.9 4.58 4.92',
      'a 5.23 5.26 5.08 5.055 5.105; gente 5.26 5.71 5.5 5.18 5.55; vai 5.8 6.05 5.78 5.705 5.905',
      'entender, 6.16 6.9 6.46 5.93 6.52; porque 7.06 7.28 7.2 - -; o 7.63 7.63 7.34 7.33 7.38',
      'gráfico 7.64 8.27 7.88 7.43 7.93; sobe 8.28 8.64 8.36 8.055 8.4; quando 8.64 9.11 8.9 8.73 8.955',
      'o 9.11 9.13 9.02 8.98 9.01; valor 9.26 9.58 9.24 9.055 9.405; de 9.58 9.74 9.54 9.455 9.555',
      '"x" 9.86 9.89 9.8 9.68 9.99; aumenta. 9.96 10.5 10.66 10.155 10.66',
    ],
  ],
  [
    976,
    '1-57 60-76 152-214 244-255 256-299 414-444 445-479 534-565 566-617 693-701 702-733 898-936 937-964 966-976',
    [
      'Hoje 0.03 0.47 0.3 0.071 0.396; eu 0.47 0.7 0.5 0.446 0.571; vou 0.7 1.05 0.7 0.621 0.796',
      'fazer 1.05 1.47 1.1 0.846 1.13; pan, 1.47 2 1.46 - -; primeiro 3.07 3.28 3.48 3.066 3.566',
      'a 3.28 3.41 3.64 3.616 3.666; farinha, 3.41 4.18 4.12 3.716 4.23; depois 4.91 5.15 5.22 4.966 5.441',
      'a 5.15 5.24 5.52 5.491 5.541; água. 5.24 5.72 6.42 5.591 5.93; Agora 8.26 8.26 8.56 8.33 8.73',
      'mistura 8.26 8.68 9.08 8.755 9.18; bem, 8.68 9.33 9.7 9.23 9.53; deixe 10.29 10.41 11.06 - -',
      'a 10.41 10.53 11.12 - -; descansar 10.53 11.62 11.76 11.174 11.799; uma 11.62 11.89 11.94 11.824 12.024',
      'hora, 11.97 12.43 12.34 12.074 12.3; e 12.86 13.04 13.96 13.933 14; pronto. 13.17 14.13 14.3 14.083 14.61',
      'Olha 17.97 18.07 18.21 18.013 18.29; como 18.07 18.49 18.53 18.363 18.588; ficou 18.49 19.01 19.07 18.638 18.988',
      'bonito! 19.01 19.44 19.39 19.038 19.47',
    ],
  ],
  [
    376,
    '1-14 15-67 83-96 102-122 123-147 163-189 210-248 250-285 294-328 344-376',
    [
      'You 0.03 0.17 0.1 0.012 0.162; have 0.17 0.4 0.24 0.187 0.26; been 0.4 0.63 0.42 0.337 0.46',
      'folding 0.63 1.04 0.84 0.562 0.912; your 1.04 1.27 1.12 0.962 1.112; shirt, 1.27 1.32 1.36 - -',
      'wrong 1.68 1.88 1.9 1.687 1.9; for 2.06 2.17 2.12 2.062 2.187; your 2.17 2.4 2.3 2.237 2.362',
      'entire 2.4 2.75 2.68 2.387 2.737; life. 2.75 2.88 3.38 2.787 2.91; Lay 3.21 3.38 4.38 3.275 3.425',
      'flat, 3.38 3.62 4.38 3.55 3.77; pinch 3.77 4.1 4.4 4.225 4.425; here 4.1 4.24 4.82 4.475 4.625',
      'and 4.24 4.5 5.18 4.65 4.725; here, 4.82 4.82 5.18 4.775 4.95; cross 5 5.29 5.18 5.05 5.275',
      'your 5.29 5.53 5.34 5.3 5.375; hands 5.53 5.84 5.7 5.425 5.65; and 5.84 6 5.96 5.925 6',
      'shake 6 6.08 6.16 6.05 6.2; it 6.37 6.37 6.26 6.225 6.275; once. 6.45 6.58 6.54 6.325 6.44',
      "That's 6.79 7.2 7.16 6.922 7.147; it. 7.32 7.49 7.36 7.197 7.46",
    ],
  ],
  [
    716,
    '1-19 21-54 125-181 184-186 209-221 223-247 249-271 332-371 588-595 596-614 616-646 671-680 683-716',
    [
      'What 0.03 0.34 0.14 0.059 0.184; would 0.34 0.75 0.24 0.209 0.284; you 0.86 1.03 0.58 0.334 0.38',
      'pay 1.03 1.06 0.58 0.459 0.659; me 1.06 1.46 0.72 0.684 0.78; for? 1.46 1.72 1.08 0.859 1.07',
      'Seven 2.54 2.62 2.8 2.598 2.89; hours 2.62 3.24 3.18 2.973 3.298; of 3.24 3.49 3.4 3.323 3.373',
      'work, 3.49 3.56 3.86 3.423 3.6; or 4.1 4.21 4.3 4.223 4.348; the 4.21 4.38 4.42 4.373 4.41',
      '10 4.38 4.72 4.7 - -; years 5.01 5.01 4.88 4.748 4.93; before 5.11 5.35 5.28 5.023 5.348',
      'it? 5.35 5.5 6.52 5.398 5.428; Think 6.6 6.6 6.84 6.669 6.919; about 6.63 7.24 7.12 6.969 7.294',
      'it! 7.24 7.6 7.58 7.369 7.41; I 11.45 11.53 11.85 11.791 11.88; charge 11.76 12.06 12.25 11.991 12.27',
      'by 12.06 12.18 12.43 12.341 12.466; the 12.32 12.49 12.95 12.491 12.541; result, 12.49 12.87 12.95 12.591 12.9',
      'not 13.42 13.42 13.59 13.491 13.59; by 13.44 13.57 13.79 13.691 13.841; the 13.67 13.79 13.99 13.866 13.966',
      'hour. 13.79 14.09 14.29 14.016 14.29',
    ],
  ],
  [
    915,
    '1-34 35-56 122-165 166-205 252-307 309-324 350-361 362-406 522-561 562-598 639-695 861-915',
    [
      'Bonjour 0.04 0.57 2.58 0.084 0.584; à 0.57 0.63 3.3 0.634 0.664; tous. 0.73 1.04 4.12 0.734 1.08',
      'Au 2.4 2.4 4.12 - -; jour 2.4 2.4 4.12 - -; du 2.4 2.4 4.12 - -',
      'haut-héparinchez. 2.44 3.86 4.12 - -; On 5 5 5.22 3.083 3.158; a 5 5 5.6 - -',
      'au 5 5 5.76 - -; level 5.04 5.3 5.76 - -; of 5.3 5.51 6.3 - -',
      'vehicle. 5.51 6.03 6.3 - -; Opense 6.64 7.1 7.58 - -; level 7.44 7.49 7.78 - -',
      'à... 7.49 7.64 8.02 - -; A 10.4 10.4 10.56 - -; suite 10.4 10.4 10.88 - -',
      'aux 10.4 10.4 11.44 - -; tartines. 10.44 11.43 11.72 - -; Aeau-hacamas. 12.72 13.6 13.66 - -',
      "Voilà 17.24 17.64 17.51 17.287 17.662; c'est 17.74 18.18 18.15 17.737 17.862; fini ! 18.28 18.28 18.15 17.912 18.23",
    ],
  ],
  [
    527,
    '0-13 15-26 52-75 78-87 88-106 108-149 165-197 200-205 210-229 232-249 284-305 306-323 324-343 361-368 369-380 383-396 421-449 450-471 475-486 488-506 507-526',
    [
      'Ragazzi, 0.05 0.47 0.44 0.016 0.51; vi 0.74 0.74 1.14 1.066 1.166; devo 1.01 1.01 1.4 1.216 1.416',
      'raccontare 1.05 1.68 1.92 1.441 1.966; una 1.68 1.88 2.06 1.991 2.1; cosa 1.88 2.09 2.36 2.191 2.416',
      'incredibile, 2.19 2.9 2.9 2.441 2.96; ieri 3.24 3.48 3.5 3.316 3.566; sarà 3.48 3.88 3.84 - -',
      'oppeso 3.88 4.33 4.42 - -; il 4.43 4.54 4.58 4.516 4.58; treno. 4.54 4.94 4.96 4.666 4.96',
      'O 5.08 5.08 5.76 - -; dormito 5.11 5.5 6.16 5.841 6.216; in 5.62 5.76 6.28 6.241 6.3',
      'stazione, 5.76 6.39 6.74 6.341 6.83; e 6.58 6.62 7.3 7.266 7.316; stamattina, 6.62 7.39 7.84 7.366 7.91',
      'ho 7.56 7.69 8.5 8.466 8.541; incontrato 7.69 8.46 8.98 8.591 9.091; il 8.46 8.52 9.16 9.116 9.191',
      'mio 8.63 8.84 9.28 9.216 9.366; attore 8.84 9.3 9.62 9.416 9.72; preferito 9.3 9.94 10.2 9.791 10.241',
      'al 10.15 10.15 10.32 10.266 10.341; va. 10.15 10.48 10.44 - -',
    ],
  ],
];
