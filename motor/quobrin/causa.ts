// Finds in ffmpeg's words why a run failed: the cause stands far above the last lines, which only tell
// that everything was closed.

const ANDAMENTO =
  /^(?:frame|out_time|bitrate|total_size|speed|progress|dup_frames|drop_frames|stream_\d|fps)[=_\s]/;
const CAUSA =
  /cannot|can't|could not|unable|invalid|no such|not supported|unsupported|failed|error while|unknown|does not|nothing was written|out of memory|no space left/i;
/** The echo of an error that another line has told. */
const ENCERRAMENTO = /^(?:Task finished|Terminating thread)/;

const DICAS: readonly { sinal: RegExp; dica: (contexto: string) => string }[] = [
  {
    sinal: /compression session/i,
    dica: (contexto) =>
      `dica: o codificador de hardware recusou ${contexto || 'estes parâmetros'} — tente outro codec (--codec=h265) ou uma resolução menor`,
  },
  {
    sinal: /cannot allocate memory|out of memory|resource temporarily unavailable/i,
    dica: () => 'dica: faltou memória/threads — feche outros programas ou reduza a resolução',
  },
];

/** At most five lines with the cause, then what to do about it. `contexto` names size and profile. */
export function causaDoFfmpeg(stderr: string, contexto = ''): string {
  const linhas = [
    ...new Set(
      stderr
        .split('\n')
        .map((linha) => linha.trim())
        .filter((linha) => linha && !ANDAMENTO.test(linha))
        .map(semEtiquetas),
    ),
  ];
  const causas = linhas.filter((linha) => CAUSA.test(linha) && !ENCERRAMENTO.test(linha));
  const dicas = DICAS.filter(({ sinal }) => linhas.some((linha) => sinal.test(linha)));
  return [...(causas.length ? causas : linhas).slice(0, 5), ...dicas.map(({ dica }) => dica(contexto))].join(
    '\n',
  );
}

/** Without "[h264_nvenc @ 0x5581…]" and one more such mark. */
function semEtiquetas(linha: string): string {
  return linha.replace(/^\[[^\]]* @ 0x[0-9a-f]+\]\s*/i, '').replace(/^\[[^\]]*\]\s*/, '');
}
