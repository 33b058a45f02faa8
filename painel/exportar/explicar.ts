// The one sentence that tells what to do about a failed export.

import { chave, T } from '../i18n.ts';

/** The page gets only the log's last lines. The first row whose signs are all there wins. */
const CAUSAS: readonly { sinais: readonly RegExp[]; frase: string }[] = [
  {
    sinais: [/^❌ o perfil ".*não está disponível nesta máquina/m],
    frase: chave('O codec escolhido não funciona neste computador. Escolha outro em Exportar › Codec.'),
  },
  {
    sinais: [/mesmo arquivo do clipe de entrada/i],
    frase: chave(
      'O nome do vídeo final é o mesmo de um vídeo de entrada. Escolha outro nome para a exportação.',
    ),
  },
  {
    sinais: [/não há espaço em disco|No space left|ENOSPC/i],
    frase: chave(
      'Não há espaço suficiente no disco de destino. Libere espaço ou escolha outra pasta em Exportar.',
    ),
  },
  {
    sinais: [/Permission denied|EACCES|EPERM|EROFS|Operation not permitted|Error opening output|saída 243/i],
    frase: chave('Não consigo gravar nessa pasta. Escolha outra em Exportar › Pasta.'),
  },
  {
    // Alone, the first sign may as well mean a clip.
    sinais: [
      /ENOENT|ENOTDIR|No such file or directory|Volumes\//i,
      /mkdir|output|Volumes|destino|pasta de saída/i,
    ],
    frase: chave(
      'A pasta ou o disco de destino não está disponível. Reconecte o disco ou escolha outra pasta em Exportar.',
    ),
  },
  {
    sinais: [/moov atom|Invalid data found|corromp|incompleto|não consegui ler/i],
    frase: chave(
      'Um dos arquivos do projeto está corrompido ou incompleto. Abra-o num player para conferir, ou troque por outro.',
    ),
  },
];

/** `recusa` is the engine's own sentence, when it has one: trying again would change nothing. */
export function explicarFalhaExportacao(log: string, recusa = ''): string {
  const causa = CAUSAS.find(({ sinais }) => sinais.every((sinal) => sinal.test(log)));
  if (causa) return T(causa.frase);
  return recusa
    ? recusa.charAt(0).toUpperCase() + recusa.slice(1)
    : T(
        'Não consegui terminar a exportação. Tente de novo; se repetir, abra os detalhes técnicos abaixo ao pedir ajuda.',
      );
}
