// Notices that the process which started this one is gone. Killed, it can tell nobody: only the channel
// for messages between the two closes.

/** Runs `fim` then, or at once when it is too late already. Without a channel nothing ever happens. */
export function quandoOrfao(fim: () => void): void {
  if (process.connected === false) fim();
  else process.once('disconnect', fim);
  // Listening alone keeps no process from ending.
  process.channel?.unref();
}
