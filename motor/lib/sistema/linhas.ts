// What a program says, line by line: its output arrives in pieces that end anywhere, even inside a letter.

import { createInterface } from 'node:readline';
import type { Readable } from 'node:stream';

/** A carriage return alone ends a line too: progress is written over itself that way. */
export function linhasDe(fluxo: Readable, aoLer: (linha: string) => void): void {
  createInterface({ input: fluxo, crlfDelay: Number.POSITIVE_INFINITY }).on('line', aoLer);
}
