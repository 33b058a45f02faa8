// Reads what may be missing or broken: a note from before the power went, or a file of another program.

import { readFile } from 'node:fs/promises';

/** Null for a file that is missing or no JSON. */
export async function lerJson(arquivo: string): Promise<unknown> {
  try {
    return JSON.parse(await readFile(arquivo, 'utf8'));
  } catch {
    return null;
  }
}
