// Marks every request to the engine as the page's own. Another site can't add this header without
// asking first, and the engine never answers yes. The one module that acts when it is imported.

const daPlataforma = globalThis.fetch.bind(globalThis);

globalThis.fetch = (alvo, opcoes) => {
  // A header of ours would force a preflight on any other origin, and make the request fail.
  if (typeof alvo !== 'string' || !alvo.startsWith('/api/')) return daPlataforma(alvo, opcoes);
  const headers = new Headers(opcoes?.headers);
  headers.set('X-Quobrin', '1');
  return daPlataforma(alvo, { ...opcoes, headers });
};

export {};
