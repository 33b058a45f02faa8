// Builds again whenever a source changes and, given source paths, runs their tests after each build.
// It polls, because on Linux Node 20's recursive fs.watch loses a file that an editor saves by replacing it.

import { spawnSync } from 'node:child_process';
import { setTimeout as pausa } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { digital, FONTES } from './digital.mjs';

const INTERVALO = 300;
const testes = process.argv.slice(2);

// The fingerprint is taken before the build, so a file that is saved during a build leads to another.
for (let construida; ; await pausa(INTERVALO)) {
  const atual = digital([...FONTES, 'testes']);
  if (atual === construida) continue;
  construida = atual;
  const certo =
    testes.length === 0
      ? rodar('preparar.mjs')
      : rodar('preparar.mjs', 'testes') && rodar('testar.mjs', ...testes);
  const hora = new Date().toLocaleTimeString('pt-BR');
  console.error(`${hora} ${certo ? 'Pronto' : 'Falhou'}. Esperando mudanças (Ctrl+C encerra)…`);
}

function rodar(script, ...args) {
  const arquivo = fileURLToPath(new URL(script, import.meta.url));
  return spawnSync(process.execPath, [arquivo, ...args], { stdio: 'inherit' }).status === 0;
}
