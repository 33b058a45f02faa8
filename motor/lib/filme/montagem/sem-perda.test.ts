/*
 * Checks which overlays get `:format=auto` added, and where in the line it lands.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { overlaysSemPerda } from './sem-perda.ts';

test('every overlay of a finer graph names its pixel format once', () => {
  // Keys are the input and values the expected output. In the last pair the escaped comma makes
  // `overlay=` part of a file name, so nothing is added.
  const linhas = {
    "[a][b]overlay=0:0:enable='between(t,1,2)'[c]":
      "[a][b]overlay=0:0:enable='between(t,1,2)':format=auto[c]",
    '[a][b]overlay=(W-w)/2:max(0,1),fps=30[c]': '[a][b]overlay=(W-w)/2:max(0,1):format=auto,fps=30[c]',
    "[a][b]overlay='min(t,1)':0[c];[c][d]overlay=1:1:format=rgb[e]":
      "[a][b]overlay='min(t,1)':0:format=auto[c];[c][d]overlay=1:1:format=rgb[e]",
    '[a]lut3d=file=/meus/x\\,overlay=1.cube[b]': '[a]lut3d=file=/meus/x\\,overlay=1.cube[b]',
  };
  assert.deepEqual(overlaysSemPerda(Object.keys(linhas)), Object.values(linhas));
});
