// ffmpeg tells a file's format by its content, whatever its name. Some formats only point at other files or
// addresses (HLS, DASH, ffconcat, IMF, SDP), so an "x.mp4" in an opened folder could show any film on the
// disk. ffmpeg and ffprobe may therefore choose only among formats that hold their own pictures and sound.

/** Demuxers by ffmpeg's names. A name that a build doesn't know does no harm. */
const AUTOCONTIDOS = [
  'mov,matroska,avi,asf,flv,live_flv,mpeg,mpegts,ogg,mxf,dv,r3d,rm,nut,ivf,wtv,dhav,yuv4mpegpipe',
  'mpegvideo,m4v,h264,hevc,obu,mjpeg,gif,apng',
  'mp3,wav,w64,aiff,flac,aac,loas,ape,wv,caf,au,ac3,eac3,dts,dtshd,amr,amrnb,amrwb',
  'image2,png_pipe,jpeg_pipe,webp_pipe,tiff_pipe,bmp_pipe,dpx_pipe,exr_pipe,gif_pipe,ppm_pipe,pgm_pipe',
].join(',');

/** Stands before the input that it guards. */
export const SO_MIDIA: readonly string[] = ['-format_whitelist', AUTOCONTIDOS];

/** Characters of a command line on Windows, and what the program's own path may need of them. */
const TETO_DO_WINDOWS = 32_767;
const RESERVA = 1000;

/**
 * The arguments with the guard before each file whose format ffmpeg would choose. An input with `-f` (lavfi,
 * a device, a concat list of our own) stays as it is. Where so many guards don't fit on a command line, the
 * files that `ehMidia` vouches for go without one.
 */
export async function protegerEntradas(
  args: readonly string[],
  ehMidia: (arquivo: string) => Promise<boolean>,
): Promise<string[]> {
  const lugares = entradasSemFormato(args);
  const montar = (): string[] =>
    args.flatMap((arg, i) => (lugares.get(args[i + 1] ?? '') === i ? [...SO_MIDIA, arg] : [arg]));
  // A command that is too long even without guards runs only on systems that have room for them too.
  if (args.join(' ').length > TETO_DO_WINDOWS) return montar();
  let excesso = montar().join('" "').length + RESERVA - TETO_DO_WINDOWS;
  for (const arquivo of lugares.keys()) {
    if (excesso <= 0) break;
    if (!(await ehMidia(arquivo))) continue;
    lugares.delete(arquivo);
    excesso -= SO_MIDIA.join(' ').length;
  }
  return montar();
}

/** Each file with the place of its first `-i`: ffmpeg opens inputs in order, and stops at one that it refuses. */
export function entradasSemFormato(args: readonly string[]): Map<string, number> {
  const lugares = new Map<string, number>();
  let comFormato = false;
  for (const [i, arg] of args.entries()) {
    if (arg === '-f') comFormato = true;
    if (arg !== '-i') continue;
    const arquivo = args[i + 1] ?? '';
    if (!comFormato && !lugares.has(arquivo)) lugares.set(arquivo, i);
    comFormato = false;
  }
  return lugares;
}
