import assert from 'node:assert/strict';
import { resolve } from 'node:path';
import { test } from 'node:test';
import { EM_PE, material, SEM_IMAGEM } from '../../../testes/material.ts';
import type { Passo } from './plano.ts';
import { gerar, listar, type Medidas, type OpcoesDaReceita } from './receitas.ts';

const MUSICA = { fala: { presente: false, palavras: 0, fonte: 'transcrição (small)' }, pausas: {} };
const SOM = { ...SEM_IMAGEM, arquivo: '/v/a.wav' };
const MUDO = { ...MUSICA, temAudio: false };

const linhas = (passos: Passo[]) => passos.map(({ ferramenta, args, razao }) => [ferramenta, args, razao]);
const nomes = (passos: Passo[]) => passos.map(({ ferramenta }) => ferramenta).join(' ');

test('a reel of a horizontal talk follows the face, cuts, and treats and captions each piece', () => {
  const projeto = '/v/quobrin-reel/fala-reel.qbrn.json';
  const legenda = { semFala: true, projeto, estilo: 'karaoke', palavras: 3, modelo: 'small' };
  const { passos, ...plano } = gerar('reel', material({ rosto: { cobertura: 0.805 } }));
  assert.deepEqual(plano, {
    objetivo: 'Reel vertical de fala.mp4',
    receita: 'reel',
    projeto,
    decisoes: [
      'perfil pausas: tira 1.5 s de pausa em 2 clipes (medido no próprio áudio)',
      'entrega 9:16 (instagram-reels) — fixado no projeto, qualquer que seja o material (1920×1080)',
      'rosto em 81 % do tempo e material horizontal: o recorte vertical SEGUE o rosto',
    ],
  });
  assert.deepEqual(linhas(passos), [
    [
      'criar_projeto',
      { caminho: projeto, rede: 'instagram-reels', formato: '9:16', encaixe: 'desfoque' },
      'formato 9:16 e destino de instagram-reels, com encaixe por desfoque',
    ],
    [
      'importar',
      { projeto, arquivos: ['/v/fala.mp4'], manterFormato: true },
      'entrada do material SEM trocar o formato do projeto (a receita entrega 9:16)',
    ],
    ['seguir_rosto', { projeto, clipe: 0 }, 'reenquadrar 16:9 em 9:16 acompanhando a pessoa'],
    [
      'cortar_pausas',
      { projeto, clipe: 0, perfil: 'pausas', aplicar: true },
      'ritmo de Reel: tirar pausas (pausas)',
    ],
    ['audio_clipe', { projeto, clipe: 0, modelo: 'voz' }, 'voz limpa no clipe 0'],
    ['audio_clipe', { projeto, clipe: 1, modelo: 'voz' }, 'voz limpa no clipe 1'],
    ['legendar', { ...legenda, clipe: 0 }, 'legenda palavra a palavra no clipe 0'],
    ['legendar', { ...legenda, clipe: 1 }, 'legenda palavra a palavra no clipe 1'],
    [
      'renderizar',
      { projeto, saida: '/v/quobrin-reel/fala-reel.mp4' },
      'exportar com o destino da rede (bitrate, cor e loudness)',
    ],
  ]);
});

test('adjustments reach the steps of a lesson, and open its decisions', () => {
  const ajustes = { palavras: 2, perfil: 'nenhum', estiloLegenda: null, modeloAudio: 'nenhum' };
  const projeto = '/p/a.qbrn.json';
  const plano = gerar('aula', material({ ...EM_PE, modeloLegenda: null }), { ajustes, projeto, rede: ' X ' });
  assert.deepEqual(plano.decisoes, [
    'ajustes pedidos de fora da receita: {"palavras":2,"perfil":"nenhum","modeloAudio":"nenhum"}',
    'ajuste pedido: nenhum corte de pausa',
    'entrega 16:9 (x) — fixado no projeto, qualquer que seja o material (1080×1920)',
    'material vertical numa receita de aula: o projeto continua 16:9 e o encaixe com desfoque preenche as laterais',
  ]);
  assert.deepEqual(
    plano.passos.slice(2, -1).map(({ args }) => args),
    [
      { projeto, clipe: 0, modelo: 'nenhum' },
      { semFala: true, projeto, clipe: 0, estilo: 'surgir', posicao: 'baixo', tamanho: 0.62, palavras: 2 },
      { projeto, arquivo: '/p/fala-aula.srt' },
    ],
  );
});

test('the material decides which steps stand between the import and the render, and the last decision', () => {
  const semCorte = { pausas: {} };
  const casos: [receita: string, Partial<Medidas>, passos: string, ultima: RegExp][] = [
    ['reel', { ...MUDO, rosto: { cobertura: 0.5 } }, 'seguir_rosto', /^rosto em 50 %/],
    ['reel', { ...MUDO, rosto: { cobertura: 0.49 } }, '', /^material não vertical sem rosto medido/],
    ['reel', { ...MUDO, ...EM_PE, rosto: { cobertura: 1 }, duracao: 90 }, '', /^entrega 9:16/],
    ['reel', { ...MUDO, duracao: 90.01 }, '', /^material de 90.01 s: Reel passa de 90 s — considere/],
    ['reel', { ...semCorte, ...SOM }, 'audio_clipe legendar', /o material \(sem imagem\)$/],
    ['reel', MUSICA, 'audio_clipe', /^sem fala: áudio de música — modelo "musica"/],
    ['aula', MUSICA, '', /^sem fala medida: sem legenda nem .srt$/],
    ['podcast', MUDO, '', /^sem fala: nenhum corte de pausa \(cortar pausas em música/],
    ['podcast', { ...semCorte, duracao: 120 }, 'audio_clipe legendar', /^nenhum perfil/],
    [
      'podcast',
      { ...semCorte, duracao: 120.01 },
      'audio_clipe',
      /^material de 120.01 s: sem legenda embutida/,
    ],
    ['podcast', { ...MUSICA, ...SOM }, 'audio_clipe', /^material só de áudio: .* \(imagem vazia\)$/],
    [
      'podcast',
      { ...semCorte, ...SOM },
      'audio_clipe legendar exportar_srt',
      /^material só de áudio: o áudio fica na trilha de áudio \(1\) .* e o .srt da fala acompanha$/,
    ],
  ];
  for (const [receita, medidas, meio, ultima] of casos) {
    const { passos, decisoes } = gerar(receita, material(medidas));
    assert.equal(nomes(passos.slice(2, -1)), meio, String(ultima));
    assert.match(decisoes.at(-1)!, ultima);
  }
  const musica = gerar('reel', material(MUSICA), { ajustes: { modeloAudio: 'voz' } });
  assert.equal(musica.passos[2]!.args.modelo, 'musica');
});

test('every recipe aims at the audio track when the file has no picture, or the extension of a sound', () => {
  for (const receita of ['reel', 'aula', 'podcast'])
    for (const medidas of [SOM, SEM_IMAGEM, { arquivo: '/v/a.OGG', rosto: { cobertura: 1 } }]) {
      const { passos } = gerar(receita, material(medidas));
      const trilhas = passos.filter(({ args }) => 'clipe' in args).map(({ args }) => args.trilha);
      assert.deepEqual([...new Set(trilhas)], ['1'], `${receita} of ${JSON.stringify(medidas)}`);
    }
});

test('a cut is judged profile by profile, from the preferred one to the gentlest', () => {
  const corte = (trechos: number, removeria: number) => ({ trechos, removeria });
  const tira = (perfil: string, s: number, n: number) =>
    `perfil ${perfil}: tira ${s} s de pausa em ${n} clipes (medido no próprio áudio)`;
  const nenhum = 'nenhum perfil de corte compensa neste material — sem corte';
  const casos: [Partial<Medidas>, perfil: string | null, decisoes: string[], clipes: number][] = [
    [{ duracao: 25 }, null, [tira('pausas', 1.5, 2)], 2],
    [{ duracao: 25.01 }, null, [tira('respiracao', 2.25, 3)], 3],
    [{}, 'agressivo', [tira('pausas', 1.5, 2)], 2],
    [
      { pausas: { pausas: corte(2, 0.99) } },
      null,
      ['perfil pausas só tiraria 0.99 s — não vale cortar', nenhum],
      1,
    ],
    [
      { pausas: { pausas: corte(1, 9) } },
      null,
      ['perfil pausas só tiraria 9 s — não vale cortar', nenhum],
      1,
    ],
    [
      { pausas: { pausas: corte(16, 1), respiracao: corte(17, 5) } },
      'respiracao',
      ['perfil respiracao geraria 17 clipes (> 16) — tentando o mais brando', tira('pausas', 1, 16)],
      16,
    ],
  ];
  for (const [medidas, perfil, esperadas, clipes] of casos) {
    const { decisoes, passos } = gerar('reel', material(medidas), { ajustes: { perfil } });
    assert.deepEqual(decisoes.slice(perfil ? 1 : 0, -2), esperadas);
    assert.equal(passos.filter(({ ferramenta }) => ferramenta === 'legendar').length, clipes);
  }
});

test('files lie beside the project or the material unless told, and the captions follow the film', () => {
  const nome = 'Aula-de-F-sica-final-aula';
  const casos: [OpcoesDaReceita, string[]][] = [
    [{}, ['qbrn.json', 'srt', 'mp4'].map((fim) => `/v/quobrin-aula/${nome}.${fim}`)],
    [{ pasta: '/p', srt: 'a.srt' }, [`/p/${nome}.qbrn.json`, resolve('a.srt'), `/p/${nome}.mp4`]],
    [{ projeto: '/p/a.qbrn.json' }, ['/p/a.qbrn.json', `/p/${nome}.srt`, `/p/${nome}.mp4`]],
    [{ projeto: '/p/a.qbrn.json', saida: '/s/a.mov' }, ['/p/a.qbrn.json', `/s/${nome}.srt`, '/s/a.mov']],
    [{ projeto: '/p/a.qbrn.json', saida: '<saida>' }, ['/p/a.qbrn.json', `/p/${nome}.srt`, '<saida>']],
  ];
  for (const [opcoes, caminhos] of casos) {
    const { projeto, passos } = gerar('aula', material({ arquivo: '/v/Aula de Física final.mov' }), opcoes);
    assert.deepEqual([projeto, passos.at(-2)!.args.arquivo, passos.at(-1)!.args.saida], caminhos);
  }
});

test('a bad recipe, adjustment or network is refused, in that order', () => {
  const casos: [receita: string, ajustes: unknown, message: string | RegExp, rede?: string][] = [
    ['constructor', [], 'receita "constructor" não existe — as receitas são reel, aula, podcast.'],
    ['aula', [], 'ajustes precisa ser um objeto {perfil?, palavras?, estiloLegenda?, modeloAudio?}'],
    [
      'aula',
      { cor: 1 },
      'ajuste "cor" não existe — os ajustes são perfil, palavras, estiloLegenda, modeloAudio',
    ],
    ['aula', { perfil: 'x' }, 'ajuste perfil="x" — os perfis são pausas, respiracao, agressivo, nenhum'],
    ['aula', { palavras: '3' }, 'ajuste palavras="3" — precisa ser inteiro de 1 a 8'],
    ['aula', { palavras: 0 }, /^ajuste palavras=0 /],
    ['aula', { palavras: 9 }, /^ajuste palavras=9 /],
    ['aula', { palavras: 2.5 }, /^ajuste palavras=2.5 /],
    ['aula', { estiloLegenda: 'Karaoke' }, 'ajuste estiloLegenda="Karaoke" — precisa ser o id de um estilo'],
    ['aula', { modeloAudio: 'x' }, /^ajuste modeloAudio="x" — os modelos são nenhum, voz, /],
    ['aula', null, /^rede "orkut" não existe — as opções são instagram-reels, .*, snapchat\.$/, 'Orkut'],
    [
      'aula',
      null,
      'a receita aula entrega 16:9, mas a rede "tiktok" é 9:16. Escolha uma rede 16:9 (youtube, linkedin, x) ou outra receita.',
    ],
  ];
  for (const [receita, ajustes, message, rede = 'tiktok'] of casos)
    assert.throws(() => gerar(receita, material(), { ajustes, rede }), { message });
});

test('the listing shows the steps of each recipe, with placeholders for the paths', () => {
  const lista = listar();
  const porClipe = `${'audio_clipe '.repeat(3)}${'legendar '.repeat(3)}`;
  assert.deepEqual(
    lista.map(({ id, passosModelo }) => [id, nomes(passosModelo)]),
    [
      ['reel', `criar_projeto importar seguir_rosto cortar_pausas ${porClipe}renderizar`],
      ['aula', `criar_projeto importar cortar_pausas ${porClipe}exportar_srt renderizar`],
      ['podcast', `criar_projeto importar cortar_pausas ${porClipe}renderizar`],
    ],
  );
  assert.deepEqual(lista[1]!.passosModelo.at(-2)!.args, { projeto: '<projeto>', arquivo: '<srt>' });
});
