// Commands of the page and of an agent on films that another one has worked on: whatever came before, each word that
// stays is heard once, over its own picture, with its own caption. This is the longest file that keeps one core
// busy. Node begins files in the order of their names: as one of the last, this one would leave the other cores idle.

import assert from 'node:assert/strict';
import { test } from 'node:test';
import { copiar } from '../comum/registro.ts';
import { removerClipe } from '../mcp/ferramentas/clipes.ts';
import { normalizar, type Projeto } from '../motor/lib/filme/projeto.ts';
import { aosPoucos } from '../motor/lib/sistema/aos-poucos.ts';
import { arquivoCom, chamar, salvo } from './agente.ts';
import { CENAS, clipe, filmes, musica, texto, trilha } from './cenas.ts';
import { DA_PAGINA, DE_UM_AGENTE, queToca } from './comandos.ts';
import { FALA, type Momento, noMomento } from './ouvir-e-ver.ts';

const COMANDOS = { ...DA_PAGINA, ...DE_UM_AGENTE };
const TUDO = FALA.map(({ texto }) => texto);
/** Sequences at a time: the deadline of an agent's call counts from its beginning, also while it waits for the others. */
const JUNTOS = 8;

for (const [cena, trilhas] of Object.entries(CENAS))
  test(`${cena}: after any two commands, each word is heard once, over its picture and with its caption`, async () => {
    // The same clip twice, or one after the other; a film with separated sound is changed by way of either.
    const tipos = trilhas.some((uma) => 'id' in uma && uma.id === 'a') ? ['video', 'audio'] : ['video'];
    const casos = pares(Object.keys(COMANDOS)).flatMap((comandos) =>
      tipos.flatMap((tipo) => [3.5, 10.5].map((segundo) => ({ comandos, tipo, segundo }))),
    );
    const falhas = await aosPoucos(casos, JUNTOS, async ({ comandos, tipo, segundo }) => {
      let projeto = normalizar({ trilhas: copiar(trilhas) });
      let mudou = false;
      const fora = new Set<string>();
      // What the blade has cut loose stays loose under a transition; every other command links it again.
      let soltas = soltasEm(projeto);
      for (const [vez, comando] of comandos.entries()) {
        const lugar = queToca(projeto, vez ? segundo : 4.5, vez ? 'video' : tipo);
        if (!lugar) continue;
        const antes = JSON.stringify(projeto);
        const efeito = await COMANDOS[comando]!(projeto, lugar);
        projeto = normalizar(efeito.projeto ?? projeto);
        for (const palavra of efeito.fora ?? []) fora.add(palavra);
        if (JSON.stringify(projeto) === antes) continue;
        mudou = true;
        if (comando !== 'pôr uma transição') soltas = new Set();
      }
      if (!mudou) return [];
      return falhasDe(projeto, { fora, soltas }).map((falha) => `${comandos}, ${tipo}, ${segundo}: ${falha}`);
    });
    assert.deepEqual(falhas.flat(), []);
  });

function pares<T>(lista: readonly T[]): [T, T][] {
  return lista.flatMap((um) => lista.map((outro): [T, T] => [um, outro]));
}

const PASSO = 0.05;

/** The words whose picture is linked to another sound, or to none. */
function soltasEm(projeto: Projeto): Set<string> {
  return new Set(TUDO.filter((_, i) => new Set(noMomento(projeto, i + 0.5).grupos).size > 1));
}

function falhasDe(
  projeto: Projeto,
  { fora, soltas }: Record<'fora' | 'soltas', ReadonlySet<string>>,
): string[] {
  const momentos = Array.from({ length: 15 / PASSO }, (_, i) => noMomento(projeto, (i + 0.5) * PASSO));
  const cronometradas = projeto.trilhas.every(({ textos }) => textos.every(({ palavras }) => palavras));
  return TUDO.flatMap((palavra) => {
    const escrita = ({ escritas }: Momento): boolean => escritas.some((uma) => uma.startsWith(palavra));
    const quando = momentos.flatMap(({ ouvidas }, i) => (ouvidas.includes(palavra) ? i : []));
    const oQue = `"${palavra}" em ${quando.map((i) => (i * PASSO).toFixed(2))}`;
    if (fora.has(palavra))
      return [
        quando.length > 0 && `${oQue} ainda se ouve`,
        cronometradas && momentos.some(escrita) && `${oQue} ainda se lê`,
      ].filter((falha) => falha !== false);
    const meio = momentos[quando[quando.length >> 1] ?? 0]!;
    const seguida = quando.length > 6 && quando.at(-1)! - quando[0]! < quando.length + 1;
    return [
      !(seguida && meio.ouvidas.length === 1) && `${oQue} não se ouve uma vez`,
      // A sound may outlast its picture, but never stands under another one.
      meio.vistas.length > 0 && !meio.vistas.includes(palavra) && `${oQue} sob ${meio.vistas}`,
      !soltas.has(palavra) && new Set(meio.grupos).size > 1 && `${oQue} desvinculada`,
      !escrita(meio) && `${oQue} com ${meio.escritas}`,
      meio.escritas.length > 4 && `${oQue} com ${meio.escritas}`,
    ].filter((falha) => falha !== false);
  });
}

/** What is seen, heard and read in the middle of each word's second. */
const passar = (projeto: Projeto): string[] =>
  TUDO.map((_, i) => {
    const { vistas, ouvidas, escritas } = noMomento(projeto, i + 0.5);
    return [vistas, ouvidas, escritas].map((palavras) => palavras.join('+')).join('/');
  });
const inteiras = TUDO.map((palavra) => `${palavra}/${palavra}/${palavra}`);

test('a film whose separated sound an agent removes stays in its place, and what follows in step', async () => {
  const projeto = await arquivoCom(normalizar({ trilhas: copiar(CENAS['som separado']!) }).trilhas);
  const { aviso } = await chamar(removerClipe, { projeto, trilha: 'a', clipe: 0 });
  assert.match(
    String(aviso),
    /^6 cartela\(s\) de legenda .*o vídeo de que este som foi separado ficou, mudo/,
  );
  const mudas = TUDO.slice(0, 6).map((palavra) => `${palavra}//`);
  assert.deepEqual(passar(await salvo(projeto)), [...mudas, ...inteiras.slice(6)]);
});

test('without a microphone beside the camera, the film still says its words, and keeps their captions', async () => {
  const { trilhas } = normalizar({ trilhas: copiar(CENAS['um microfone ao lado da câmera']!) });
  const projeto = await arquivoCom(trilhas);
  await chamar(removerClipe, { projeto, trilha: 'l', clipe: 0 });
  assert.deepEqual(passar(await salvo(projeto)), inteiras);
});

test('without one of the pictures over a film, the others and the captions stay over their moments', async () => {
  const cobertura = [1, 5].map((inicio) => ({ caminho: 'praia.mp4', inicio, saida: 1, _canais: 0 }));
  const { trilhas } = normalizar({
    trilhas: [
      filmes,
      trilha('c', 'video', { clipes: cobertura.map((um) => ({ ...um, _duracaoArquivo: 1 })) }),
      texto,
    ],
  });
  const projeto = await arquivoCom(trilhas);
  await chamar(removerClipe, { projeto, trilha: 'c', clipe: 0 });
  assert.deepEqual(passar(await salvo(projeto)), inteiras.with(5, '/figo/figo'));
});

test('volume lines close with the cut, those of music too, and what says or plays something else stays', () => {
  const projeto = normalizar({
    trilhas: [
      trilha('v', 'video', { clipes: [clipe(0, 0, 6), clipe(6, 6, 12)], envelope: '0:1,7:1,7.5:0.2,12:0.2' }),
      { ...musica, envelope: '0:0.3,8:0.3,9:1' },
      trilha('t', 'texto', { textos: [{ texto: 'PROMOÇÃO DE HOJE', inicio: 0.25, fim: 2.75 }] }),
    ],
  });
  const [v, m, t] = projeto.trilhas;
  DA_PAGINA['riscar uma palavra']!(projeto, { trilha: v!, clipe: v!.clipes[0]! });
  assert.deepEqual(
    [v!.envelope, m!.envelope, m!.clipes[0]!.saida, t!.textos.map(({ texto }) => texto)],
    [
      '0.00:1.000,5.62:1.000,6.12:0.200,10.62:0.200',
      '0.00:0.300,6.62:0.300,7.62:1.000',
      12,
      ['PROMOÇÃO DE HOJE'],
    ],
  );
});
