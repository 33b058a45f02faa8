// The thread that sends the engine copies of long drafts: making bytes of one would hold the page after every edit.
// Answers whose copy has arrived, and null when the engine is gone.

import './guarda.ts';

type Copia = { autor: string; desde: number };

self.onmessage = ({ data: copia }: MessageEvent<Copia>) => {
  const { autor, desde } = copia;
  const headers = { 'Content-Type': 'application/json' };
  fetch('/api/rascunhos', { method: 'POST', headers, body: JSON.stringify(copia) }).then(
    ({ ok }) => ok && self.postMessage({ autor, desde }),
    () => self.postMessage(null),
  );
};
