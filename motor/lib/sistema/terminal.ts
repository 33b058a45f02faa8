// The end of a program whose terminal has been closed.

/**
 * Node resets the terminal when it ends, and crashes when there is none any more. After the hang-up signal
 * the process is therefore killed once its own end is done. Call it before any other listener to the signal.
 */
export function suportarFimDoTerminal(): void {
  process.once('SIGHUP', () => process.on('exit', () => process.kill(process.pid, 'SIGKILL')));
}
