// What the Portuguese texts that name the Mac or its Finder say on any other computer. The other languages name neither.

import { EH_MAC } from './teclas.ts';

// biome-ignore format: one line an entry
export const FORA_DO_MAC: Readonly<Record<string, string>> = {
  'Clique em Transcrever — roda no seu Mac, sem nuvem.': 'Clique em Transcrever — roda no seu computador, sem nuvem.',
  'transcrevendo — roda no seu Mac…': 'transcrevendo — roda no seu computador…',
  'transcrevendo — isso roda no seu Mac…': 'transcrevendo — isso roda no seu computador…',
  'Roda no seu Mac com Whisper. Nenhum áudio sai do computador.': 'Roda no seu computador com Whisper. Nenhum áudio sai dele.',
  'Clique em Importar, ou arraste um arquivo do Finder para esta janela': 'Clique em Importar, ou arraste um arquivo de uma pasta para esta janela',
  'instrumental, criada neste Mac no estilo e na duração que você pedir': 'instrumental, criada neste computador no estilo e na duração que você pedir',
  'só com a autorização do dono da voz; o perfil não sai do Mac': 'só com a autorização do dono da voz; o perfil não sai do computador',
  'capa salva — o Finder vai abrir na pasta': 'capa salva — a pasta dela vai abrir',
  'exportado — o Finder vai abrir no arquivo': 'exportado — a pasta do vídeo vai abrir',
  'Mostrar no Finder': 'Mostrar na pasta',
};

export function comoNesteSistema(texto: string): string {
  return !EH_MAC && Object.hasOwn(FORA_DO_MAC, texto) ? FORA_DO_MAC[texto]! : texto;
}
