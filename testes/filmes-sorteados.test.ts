// Ordinary films, made by chance, looked at frame by frame and listened to. QUOBRIN_FILMES asks for so many new ones.

import assert from 'node:assert/strict';
import { test } from 'node:test';
import { aosPoucos } from '../motor/lib/sistema/aos-poucos.ts';
import { criarAcaso, sementes } from './acaso.ts';
import { filmar, tom } from './filme.ts';
import { duracaoEsperada, type Faixa, imagemEm, tomEsperado } from './filme-esperado.ts';
import { type Arquivos, type FilmeSorteado, SEGUNDOS, sortearFilme } from './filme-sorteado.ts';
import { midia } from './midia.ts';

const SEMPRE = 24;
const JUNTOS = 3;
const LADO = 24;
/** Of full scale: all that a film plays at once stays below it. */
const VOLUME = 0.1;

/** By hertz. A film's picture says which second, which frame of it and which file it is, in three strips of grey. */
const FILMES = { 500: 60, 900: 120, 1400: 200 };
const FOTOS = [90, 160];
const [MUSICA, NARRACAO] = [300, 2100];

/** Limited range, as films hold it. */
const cinza = (nivel: number): number => ((nivel - 16) * 255) / 219;
const segundos = (t: number): number => 30 + 30 * t;
const quadros = (t: number): number => 40 + 5 * (Math.floor(t * 30 + 1e-3) % 30);

const onda = (hertz: number, dura: number): string[] => [
  ...[
    '-f',
    'lavfi',
    '-i',
    `aevalsrc=${VOLUME}*sin(2*PI*${hertz}*t)|${VOLUME}*sin(2*PI*${hertz}*t):s=48000:d=${dura}`,
  ],
];

const tons = new Map<string, number>();
const imagens = new Map<string, (t: number) => number[]>();
const arquivos: Arquivos = {
  filmes: await Promise.all(
    Object.entries(FILMES).map(async ([hertz, nivel]) => {
      const lum = `if(lt(X,8),30+30*T,if(lt(X,16),40+5*mod(N,30),${nivel}))`;
      const arquivo = await midia(`${hertz}.mov`, [
        ...[
          '-f',
          'lavfi',
          '-i',
          `color=s=${LADO}x${LADO}:r=30:d=${SEGUNDOS.filme},format=yuv420p,geq=lum='${lum}':cb=128:cr=128`,
        ],
        ...onda(Number(hertz), SEGUNDOS.filme),
        ...['-c:v', 'libx264', '-qp', '4', '-preset', 'ultrafast', '-c:a', 'pcm_s16le'],
      ]);
      tons.set(arquivo, Number(hertz));
      imagens.set(arquivo, (t) => [segundos(Math.floor(t * 30 + 1e-3) / 30), quadros(t), nivel]);
      return arquivo;
    }),
  ),
  fotos: await Promise.all(
    FOTOS.map(async (nivel) => {
      const arquivo = await midia(`${nivel}.png`, [
        ...[
          '-f',
          'lavfi',
          '-i',
          `color=s=${LADO}x${LADO}:d=1,format=gray,geq=lum=${Math.round(cinza(nivel))}`,
          '-frames:v',
          '1',
        ],
      ]);
      imagens.set(arquivo, () => [nivel, nivel, nivel]);
      return arquivo;
    }),
  ),
  musica: await midia('musica.wav', onda(MUSICA, SEGUNDOS.musica)),
  narracao: await midia('narracao.wav', onda(NARRACAO, SEGUNDOS.narracao)),
};
tons.set(arquivos.musica, MUSICA).set(arquivos.narracao, NARRACAO);

test('an ordinary film shows and plays at each moment what its project says, to its last frame', async () => {
  const falhas = await aosPoucos(sementes(SEMPRE, process.env.QUOBRIN_FILMES), JUNTOS, async (semente) => {
    const sorteado = sortearFilme(criarAcaso(semente), arquivos);
    const achadas = await falhasDe(sorteado).catch((erro: unknown) => [String(erro).slice(0, 2000)]);
    return achadas.length ? `seed ${semente}: ${achadas.slice(0, 6).join('; ')}\n${contar(sorteado)}` : [];
  });
  assert.deepEqual(falhas.flat().join('\n\n'), '');
});

async function falhasDe(sorteado: FilmeSorteado): Promise<string[]> {
  const filme = await filmar(sorteado, { L: LADO, A: LADO });
  const { fps } = sorteado;
  const fim = duracaoEsperada(sorteado);
  const falhas: string[] = [];
  if (Math.abs(filme.quadros - fim * fps) > 1.01) falhas.push(`${filme.quadros} frames for ${fim} s`);
  // It may end with the last that is heard.
  const temSom = filme.som.length > 0;
  if (filme.som.length / 48000 > fim + 0.03)
    falhas.push(`${filme.som.length / 48000} s of sound for ${fim} s`);

  const imagem = (caminho: string, t: number): number[] => imagens.get(caminho)!(t).map(cinza);
  for (let n = 0; n < filme.quadros; n++) {
    const visto = [1, 3, 5].map((sexto) => filme.pixel(n, sexto / 6)[1]!);
    const certo = imagemEm(sorteado, n / fps, imagem);
    if (visto.some((nivel, i) => nivel < certo[i]!.menor - 5 || nivel > certo[i]!.maior + 5))
      falhas.push(`at ${(n / fps).toFixed(2)} s it shows ${visto} and not ${certo.map(escrever)}`);
  }
  for (const [caminho, hertz] of tons)
    for (let t = 0; t < fim - 0.05; t += 0.05) {
      const { menor, maior } = tomEsperado(sorteado, caminho, t);
      const ouvido = temSom ? tom(filme, hertz, t) / VOLUME : 0;
      if (ouvido < menor * 0.8 - 0.05 || ouvido > maior * 1.15 + 0.06)
        falhas.push(
          `at ${t.toFixed(2)} s ${hertz} Hz sound at ${ouvido.toFixed(2)} and not at ${escrever({ menor, maior })}`,
        );
    }
  return falhas;
}

const escrever = ({ menor, maior }: Faixa): string => `${menor.toFixed(2)}…${maior.toFixed(2)}`;

/** The project without the folder of the sample media. */
function contar(sorteado: FilmeSorteado): string {
  return JSON.stringify(sorteado).replace(/"caminho":"[^"]*\/([^"/]*)"/g, '"caminho":"$1"');
}
