// The text that a file's bytes hold.

/** Without the byte-order mark that some Windows programs write before a text, and that JSON refuses. */
export function textoDe(bytes: Uint8Array): string {
  return new TextDecoder().decode(bytes);
}
