import assert from 'node:assert/strict';
import { test } from 'node:test';
import { explicarFalhaExportacao } from './explicar.ts';

test('the first cause that the log shows gives the sentence', () => {
  const casos: [log: string, frase: RegExp][] = [
    ['a saída "a.mp4" é o mesmo arquivo do clipe de entrada "a.mp4"', /^O nome do vídeo final/],
    ['Permission denied\nno space left on device', /^Não há espaço/],
    ['ffmpeg falhou (saída 243)', /^Não consigo gravar/],
    ['não consigo gravar na pasta "/Volumes/cartão" (EROFS)', /^Não consigo gravar/],
    ["ENOENT: no such file or directory, mkdir '/x'", /^A pasta ou o disco/],
    ['não consigo gravar na pasta "/x" (ENOTDIR) — escolha outra pasta de saída', /^A pasta ou o disco/],
    ['ENOENT\nmoov atom not found', /^Um dos arquivos/],
    ['ENOENT', /^Não consegui terminar/],
    [
      '❌ o perfil "h265" (H.265) não está disponível nesta máquina: nenhum dos encoders',
      /^O codec escolhido/,
    ],
    [
      '❌ projeto.neural: o upscale neural não está instalado — rode: x',
      /^O upscale neural não está instalado — rode: x$/,
    ],
    ['❌ projeto.clipe.cor.lut: LUT não encontrada: x', /^LUT não encontrada: x$/],
    ['❌ ffmpeg falhou (saída 1).\nFiltro salvo em /tmp/x', /^Não consegui terminar/],
    [
      '❌ projeto inválido (/tmp/x.json) — corrija e rode de novo; nada foi gravado:\n   · clipes[0].log="x" não existe',
      /^Clipes\[0\]\.log="x" não existe$/,
    ],
    ["❌ Cannot read properties of undefined (reading 'x')", /^Não consegui terminar/],
    ['', /^Não consegui terminar/],
  ];
  for (const [log, frase] of casos) assert.match(explicarFalhaExportacao(log), frase, log);
});
