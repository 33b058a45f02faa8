import assert from 'node:assert/strict';
import { test } from 'node:test';
import { comNomes } from './nomes.ts';

/** One word a second; "Semana|2" lasts two. */
function falar(frase: string) {
  let t = 0;
  return frase.split(' ').map((parte) => {
    const [texto = '', segundos = '1'] = parte.split('|');
    const de = t;
    t += Number(segundos);
    return { texto, de, ate: t };
  });
}

test('of a guided hearing only the terms are taken', () => {
  const casos: [primeira: string, guiada: string, esperada: string][] = [
    ['os dados no superbeise e o site', 'Os dado no Supabase é u site', 'os dados no Supabase e o site'],
    // Misheard once more, it is nearer to the term, which the corrections then put right.
    ['montei no covering em dez', 'montei no Cobrin em dez', 'montei no Cobrin em dez'],
    ['acá o uni sempre falou', 'a Kauane|2 sempre falou', 'a Kauane sempre falou'],
    ['na hotmarte recebe no banco', 'na Hotmart Recebi no banco', 'na Hotmart recebe no banco'],
    ['na cabeça a verselho cuida', 'na cabeça Avercel|2 cuida', 'na cabeça a Avercel cuida'],
    ['com a Kawane sempre', 'com acauânia|2 sempre', 'com a Kawane sempre'],
    // Of a name, only what was misheard gives way, and never to a colleague's name.
    ['sou Itiar Goñi, e hoje', 'sou Itziar Goñi, e hoje', 'sou Itziar Goñi, e hoje'],
    ['sou it char Goñi e hoje', 'sou Itziar|2 Goñi e hoje', 'sou Itziar Goñi e hoje'],
    ['sou Itiar Goni e hoje', 'sou Etxeberria|2 e hoje', 'sou Itiar Goni e hoje'],
    ['sou Echiar Goni e hoje', 'sou Etxeberria Goñi e hoje', 'sou Echiar Goni e hoje'],
    ['com Echeberia e hoje', 'com Etxeberria e hoje', 'com Etxeberria e hoje'],
    // Whole sentences that the guided hearing passed over stay, and a term where something else was said goes.
    [
      'os dados no superbeise uso todo dia até',
      'os dados|3 até|5',
      'os dados no superbeise uso todo dia até',
    ],
    ['eu vendo bolo na feira', 'eu vendo Kauane na feira', 'eu vendo bolo na feira'],
  ];
  const termos = ['Supabase', 'Quobrin', 'Kauane', 'Hotmart', 'Vercel', 'Itziar Goñi', 'Etxeberria'];
  for (const [primeira, guiada, esperada] of casos) {
    const palavras = comNomes(falar(primeira), falar(guiada), termos);
    assert.equal(palavras.map(({ texto }) => texto).join(' '), esperada);
    for (const [i, { de, ate }] of palavras.entries())
      assert.ok(de < ate && de >= (palavras[i - 1]?.ate ?? 0), `${i}: ${de}–${ate}`);
  }
});
