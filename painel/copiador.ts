// The thread that sends the engine copies of long drafts: making bytes of one would hold the page after every edit.
// Answers only when a copy didn't arrive.

import './guarda.ts';

self.onmessage = ({ data }: MessageEvent<unknown>) => {
  const headers = { 'Content-Type': 'application/json' };
  fetch('/api/rascunhos', { method: 'POST', headers, body: JSON.stringify(data) }).catch(() =>
    self.postMessage('falhou'),
  );
};
