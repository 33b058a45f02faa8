// The scripts that replace the app after it has quit. Both wait for as long as the app runs: the person may
// cancel the question that closing asks, and work on.

type Troca = {
  instalador: string;
  /** The desktop app's main process. */
  pidPrincipal: number;
  reabrir: boolean;
};

/** The old bundle is moved aside only when the new one lies whole beside it. */
export function roteiroMac(troca: Troca & { bundle: string; montagem: string }): string {
  return `#!/bin/bash
mkdir -p "$HOME/Library/Logs"
exec >>"$HOME/Library/Logs/Quobrin-atualizacao.log" 2>&1
dmg=${paraBash(troca.instalador)}
bundle=${paraBash(troca.bundle)}
montagem=${paraBash(troca.montagem)}
pid=${pidDe(troca)}
echo "== $(date) atualizando $bundle"
while [ "$pid" -gt 0 ] && kill -0 "$pid" 2>/dev/null; do sleep 0.5; done
[ -e "$0" ] || { echo "substituído por outra instalação"; exit 0; }

mkdir -p "$montagem"
hdiutil attach "$dmg" -nobrowse -readonly -noverify -mountpoint "$montagem" || { echo "não montou o DMG"; exit 1; }
apps=("$montagem"/*.app)
[ -d "\${apps[0]}" ] || { echo "DMG sem .app"; hdiutil detach "$montagem" -force; exit 1; }

rm -rf "$bundle.novo" "$bundle.antigo"
if ditto "\${apps[0]}" "$bundle.novo" && mv "$bundle" "$bundle.antigo" && mv "$bundle.novo" "$bundle"; then
  echo "trocado"
  rm -rf "$bundle.antigo"
else
  echo "FALHOU a troca — restaurando"
  [ -e "$bundle.antigo" ] && [ ! -e "$bundle" ] && mv "$bundle.antigo" "$bundle"
  rm -rf "$bundle.novo"
fi
hdiutil detach "$montagem" -force -quiet
rmdir "$montagem"
${troca.reabrir ? 'open "$bundle"\n' : ''}`;
}

export function roteiroWin(troca: Troca & { exe: string }): string {
  const pid = pidDe(troca);
  const espera = [
    ':espera',
    `tasklist /FI "PID eq ${pid}" /NH | find " ${pid} " >nul || goto troca`,
    // `timeout` refuses to run without a keyboard; two pings to this machine take the same second.
    'timeout /t 1 /nobreak >nul 2>&1 || ping -n 2 127.0.0.1 >nul',
    'goto espera',
    ':troca',
  ];
  const linhas = [
    // The file is UTF-8. In the console's own code page a folder such as "João" would not be found.
    '@chcp 65001 >nul',
    '@echo off',
    // Process 0 is the system's idle process, which never ends.
    ...(pid ? espera : []),
    `${paraCmd(troca.instalador)} /S`,
    ...(troca.reabrir ? [`start "" ${paraCmd(troca.exe)}`] : []),
  ];
  return linhas.map((linha) => `${linha}\r\n`).join('');
}

function pidDe({ pidPrincipal }: Troca): number {
  return Number.isInteger(pidPrincipal) ? pidPrincipal : 0;
}

function paraBash(caminho: string): string {
  return `'${caminho.replaceAll("'", "'\\''")}'`;
}

/** cmd expands "%name%" inside quotes too. No Windows path holds a quote. */
function paraCmd(caminho: string): string {
  return `"${caminho.replaceAll('%', '%%')}"`;
}
