// Ordinary films, made by chance, looked at frame by frame and listened to. QUOBRIN_FILMES asks for so many new ones.

import assert from 'node:assert/strict';
import { test } from 'node:test';
import { aosPoucos } from '../motor/lib/sistema/aos-poucos.ts';
import { type Acaso, criarAcaso, sementes } from './acaso.ts';
import { filmar, tom } from './filme.ts';
import { duracaoEsperada, type Faixa, type Imagem, imagemEm, tomEsperado } from './filme-esperado.ts';
import { type Arquivos, type FilmeSorteado, SEGUNDOS, sortearFilme } from './filme-sorteado.ts';
import { falhasDeTratado } from './filme-tratado.ts';
import { midia } from './midia.ts';
import { FORMULA, P3, perfil, porPerfil } from './perfil-de-cor.ts';

const SEMPRE = { comuns: 24, tratados: 3 };
const JUNTOS = 3;
const LADO = 36;
/** Of full scale: all that a film plays at once stays below it. */
const VOLUME = 0.1;

/** 10 bits, and frames that lean on later ones. */
const COMO_CELULARES = ['-pix_fmt', 'yuv420p10le', '-bf', '3', '-g', '90'];

/** By hertz. A film's picture says which second, which frame of it and which file it is, in three strips of grey. */
const FILMES = {
  500: { nivel: 60, taxa: 60, nome: 'gravado.mov', codecs: ['-preset', 'ultrafast', '-c:a', 'pcm_s16le'] },
  // Its sound comes in blocks that don't end with the picture's frames.
  900: { nivel: 120, taxa: 30, nome: 'celular.mp4', codecs: [...COMO_CELULARES, '-c:a', 'aac'] },
  1400: { nivel: 200, taxa: 25, nome: 'camera.mp4', codecs: ['-bf', '2', '-ar', '44100', '-c:a', 'aac'] },
};
const UMA = ['-frames:v', '1'];
const PALETA = ['-vf', 'split[a][b];[a]palettegen[p];[b][p]paletteuse=dither=none'];
const COM_ALFA = ['-pix_fmt', 'yuva420p', '-auto-alt-ref', '0', '-c:v', 'libvpx'];

/** What each third of the frame shows of a picture as bright as this. */
const VISTAS = {
  inteira: (nivel: number) => [nivel, nivel, nivel],
  // On its blurred copy, which is darker.
  estreita: (nivel: number) => [nivel - 15, nivel, nivel - 15],
  // Its left third is see-through.
  vazada: (nivel: number) => [null, nivel, nivel],
};
const FOTOS: Record<string, { nivel: number; vista: keyof typeof VISTAS; codecs: string[] }> = {
  'quadrada.png': { nivel: 90, vista: 'inteira', codecs: UMA },
  'tela.png': { nivel: 160, vista: 'estreita', codecs: UMA },
  'celular.jpg': { nivel: 110, vista: 'estreita', codecs: ['-q:v', '1', ...UMA] },
  'pagina.webp': { nivel: 140, vista: 'estreita', codecs: ['-lossless', '1', ...UMA] },
  'figura.gif': { nivel: 180, vista: 'estreita', codecs: PALETA },
  'navegador.webm': { nivel: 70, vista: 'estreita', codecs: COM_ALFA },
  'logo.png': { nivel: 210, vista: 'vazada', codecs: UMA },
};
const [MUSICA, NARRACAO] = [300, 2100];

/** Limited range, as films hold it. */
const cinza = (nivel: number): number => ((nivel - 16) * 255) / 219;
const segundos = (t: number): number => 30 + 30 * t;
const quadros = (n: number): number => 40 + 5 * (n % 30);

const cor = (dura: number, taxa: number, ...filtros: string[]): string[] => [
  ...['-f', 'lavfi', '-i', [`color=s=${LADO}x${LADO}:r=${taxa}:d=${dura}`, ...filtros].join()],
];
const onda = (hertz: number, dura: number, canais = 2): string[] => {
  const seno = `${VOLUME}*sin(2*PI*${hertz}*t)`;
  return ['-f', 'lavfi', '-i', `aevalsrc=${Array(canais).fill(seno).join('|')}:s=48000:d=${dura}`];
};

const tons = new Map<string, number>();
const imagens = new Map<string, (t: number, quadros: number) => (number | null)[]>();
const arquivos: Arquivos = {
  filmes: await Promise.all(
    Object.entries(FILMES).map(async ([hertz, { nivel, taxa, nome, codecs }]) => {
      const lum = `if(lt(X,W/3),30+30*T,if(lt(X,2*W/3),40+5*mod(N,30),${nivel}))`;
      const arquivo = await midia(nome, [
        ...cor(SEGUNDOS.filme, taxa, 'format=yuv420p', `geq=lum='${lum}':cb=128:cr=128`),
        ...[...onda(Number(hertz), SEGUNDOS.filme), '-c:v', 'libx264', '-qp', '4', ...codecs],
      ]);
      tons.set(arquivo, Number(hertz));
      imagens.set(arquivo, (t, depois) => {
        // A frame of the film may pass over several of the file's.
        const n = Math.max(0, Math.floor(t * taxa + depois * Math.max(1, taxa / 30) + 1e-3));
        return [segundos(n / taxa), quadros(n), nivel];
      });
      return arquivo;
    }),
  ),
  fotos: await Promise.all(
    Object.entries(FOTOS).map(async ([nome, { nivel, vista, codecs }]) => {
      const luz = Math.round(cinza(nivel));
      const pontos = `geq=r=${luz}:g=${luz}:b=${luz}:a='255*gte(X,${vista === 'vazada' ? 'W/3' : 0})'`;
      const largura = vista === 'estreita' ? LADO / 3 : LADO;
      const arquivo = await midia(nome, [
        ...cor(2, 10, 'format=rgba', pontos, `crop=${largura}:${LADO}`),
        ...codecs,
      ]);
      if (nome === 'celular.jpg') await porPerfil(arquivo, perfil(P3, FORMULA));
      imagens.set(arquivo, () => VISTAS[vista](nivel));
      return arquivo;
    }),
  ),
  musica: await midia('musica.mp3', onda(MUSICA, SEGUNDOS.musica)),
  narracao: await midia('narracao.wav', onda(NARRACAO, SEGUNDOS.narracao, 1)),
};
tons.set(arquivos.musica, MUSICA).set(arquivos.narracao, NARRACAO);

test('an ordinary film shows and plays at each moment what its project says, to its last frame', () =>
  semFalhas(SEMPRE.comuns, async (acaso) => {
    const sorteado = sortearFilme(acaso, arquivos);
    const falhas = await falhasDe(sorteado).catch(contarErro);
    return falhas.length ? [...falhas.slice(0, 6), contar(sorteado)] : [];
  }));

test('looks, colours and framings do the same in 10 bits and in ProRes, and nothing to what is around', () =>
  semFalhas(SEMPRE.tratados, (acaso) => falhasDeTratado(acaso).catch(contarErro)));

async function semFalhas(sempre: number, procurar: (acaso: Acaso) => Promise<string[]>): Promise<void> {
  const falhas = await aosPoucos(sementes(sempre, process.env.QUOBRIN_FILMES), JUNTOS, async (semente) => {
    const achadas = await procurar(criarAcaso(semente));
    return achadas.length ? [`seed ${semente}: ${achadas.join('\n')}`] : [];
  });
  assert.equal(falhas.flat().join('\n\n'), '');
}

const contarErro = (erro: unknown): string[] => [String(erro).slice(0, 2000)];

async function falhasDe(sorteado: FilmeSorteado): Promise<string[]> {
  const filme = await filmar(sorteado, { L: LADO, A: LADO, canais: 2 });
  const lados = (['esquerdo', 'direito'] as const).map((lado, canal) => ({
    lado,
    som: filme.som.filter((_, i) => i % 2 === canal),
  }));
  const { fps } = sorteado;
  const fim = duracaoEsperada(sorteado);
  const falhas: string[] = [];
  if (Math.abs(filme.quadros - fim * fps) > 1.01) falhas.push(`${filme.quadros} frames for ${fim} s`);
  // It may end with the last that is heard.
  const segundosDeSom = lados[0]!.som.length / 48000;
  if (segundosDeSom > fim + 0.03) falhas.push(`${segundosDeSom} s of sound for ${fim} s`);

  const imagem: Imagem = (caminho, t, quadros = 0) =>
    imagens.get(caminho)!(t, quadros).map((nivel) => nivel && cinza(nivel));
  for (let n = 0; n < filme.quadros; n++) {
    const visto = [1, 3, 5].map((sexto) => filme.pixel(n, sexto / 6)[1]!);
    const certo = imagemEm(sorteado, n / fps, imagem);
    if (visto.some((nivel, i) => nivel < certo[i]!.menor - 5 || nivel > certo[i]!.maior + 5))
      falhas.push(`at ${(n / fps).toFixed(2)} s it shows ${visto} and not ${certo.map(escrever)}`);
  }
  for (const [caminho, hertz] of tons)
    for (const { lado, som } of lados)
      for (let t = 0; t < fim - 0.05; t += 0.05) {
        const { menor, maior } = tomEsperado(sorteado, caminho, t, { lado, mono: hertz === NARRACAO });
        const ouvido = som.length ? tom({ som }, hertz, t) / VOLUME : 0;
        const falta = (nivel: number): boolean => nivel < menor * 0.8 - 0.05;
        if (ouvido > maior * 1.15 + 0.08 || (falta(ouvido) && falta(aosCentesimos(som, hertz, t))))
          falhas.push(
            `at ${t.toFixed(2)} s ${hertz} Hz sound (${lado}) at ${ouvido.toFixed(2)} and not at ${escrever({ menor, maior })}`,
          );
      }
  return falhas;
}

/** Where one piece of a ramp gives way to the next, the wave goes on at another place of itself, and would pass for silence. */
function aosCentesimos(som: Int16Array, hertz: number, t: number): number {
  if (!som.length) return 0;
  const niveis = [0, 0.01, 0.02, 0.03, 0.04].map((depois) => tom({ som }, hertz, t + depois, 0.01) / VOLUME);
  return Math.hypot(...niveis) / Math.sqrt(niveis.length);
}

const escrever = ({ menor, maior }: Faixa): string => `${menor.toFixed(2)}…${maior.toFixed(2)}`;

/** The project without the folder of the sample media. */
function contar(sorteado: FilmeSorteado): string {
  return JSON.stringify(sorteado).replace(/"caminho":"[^"]*\/([^"/]*)"/g, '"caminho":"$1"');
}
