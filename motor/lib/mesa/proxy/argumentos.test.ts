/*
 * Compares the whole ffmpeg command line as text, with the machine passed in, so that the choices
 * for each system can be tested on any of them.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { MAQUINA, type Maquina } from '../../sistema/plataforma.ts';
import { argumentosProxy } from './argumentos.ts';

const MAC: Maquina = { ...MAQUINA, sistema: 'darwin' };
const LINUX: Maquina = { ...MAQUINA, sistema: 'linux' };

test('only macOS decodes the source of an edit proxy in hardware', () => {
  const pedido = { entrada: 'a.mov', saida: 'b.mp4', encoder: 'libx264' };
  assert.match(
    argumentosProxy(pedido, MAC).join(' '),
    /^-y -loglevel error -hwaccel videotoolbox -i a\.mov -vf \S+ -c:v libx264 -preset ultrafast -b:v 2M -g 15 -c:a aac -aac_pns 0 -b:a 128k -ac 2 -movflags \+faststart b\.mp4$/,
  );
  // Open at the end, for it only has to show that neither `-hwaccel` nor `-preset` is there.
  const semNada = /^-y -loglevel error -i a\.mov -vf \S+ -c:v mpeg4 -b:v 2M /;
  assert.match(argumentosProxy({ ...pedido, encoder: null }, LINUX).join(' '), semNada);
  // An empty encoder counts as none, like null, and switching acceleration off wins over macOS.
  assert.match(argumentosProxy({ ...pedido, encoder: '', aceleracao: false }, MAC).join(' '), semNada);
});
