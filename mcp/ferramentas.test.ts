/*
 * Checks the tools as a set, through the one list that agents see. Two tests read only the
 * declarations: the names with their order, and text properties named like a path but not declared
 * as one. The loop then registers one test per declared path while the module loads. Each builds a
 * call that is valid apart from that path, points the path at a folder that the call was not
 * given, and expects a refusal with nothing written.
 */
import assert from 'node:assert/strict';
import { readdir, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import type { Registro } from '../comum/registro.ts';
import { arquivoCom, clipeDe, pastaNova, recusa } from '../testes/agente.ts';
import { faixasDe } from './ferramenta/faixas.ts';
import type { Ferramenta } from './ferramenta.ts';
import { FERRAMENTAS } from './ferramentas.ts';

/**
 * Written out by hand, so a new tool has to be added both here and to the order in
 * `ferramentas.ts`. Without `trim` the line breaks at both ends would give empty names.
 */
const NOMES = `
  catalogo ambiente sondar criar_projeto estado_projeto importar ajustar_clipe recortar_fundo seguir_rosto
  rampa_clipe cortar_clipe nova_trilha remover_clipe cor_clipe chaves_clipe adicionar_texto legendar exportar_srt
  importar_srt batidas_musica ensinar_termo listar_vocabulario esquecer_termo skills indexar_acervo cortes_virais
  buscar_fala estado_acervo cortar_pausas decupar conferir audio_clipe upscale renderizar fontes_de_gravacao
  gravar_video vozes narrar criar_trilha tema_video sugerir_capa criar_capa entradas_audio gravar_audio
  parar_gravacao estado_gravacao tratar_take abrir_painel planejar executar_plano
`
  .trim()
  .split(/\s+/);

/** By "tool.property": what a call needs to get as far as that path, where the made-up arguments don't. */
const AJUDAS: Readonly<Record<string, Registro>> = {
  'rampa_clipe.projeto': { desligar: true },
  'adicionar_texto.projeto': { fim: 1 },
  'ajustar_clipe.projeto': { clipe: 0 },
  'tema_video.caminho': { roteiro: 'Olá.' },
  'tema_video.pasta': { roteiro: 'Olá.' },
  'tema_video.musica': { roteiro: 'Olá.' },
};

test('the tools are listed once each, in their order', () => {
  // Comparing whole lists also catches a tool listed twice, or one missing from the order, which
  // the sort would put first.
  assert.deepEqual(
    FERRAMENTAS.map(({ nome }) => nome),
    NOMES,
  );
});

test('a text property with the name of a path is declared as one', () => {
  // Only whole names match. A `saida` that is a number, as among the ranges of `clipe`, drops out
  // by its type, and a property with options by its closed list.
  const esquecidas = FERRAMENTAS.flatMap(({ nome, propriedades }) =>
    Object.entries(propriedades)
      .filter(([campo]) => /^(projeto|caminho|arquivos?|pastas?|saida)$/.test(campo))
      .filter(([, { esquema, caminho, opcoes }]) => /string|array/.test(esquema.type) && !caminho && !opcoes)
      .map(([campo]) => `${nome}.${campo}`),
  );
  assert.deepEqual(esquecidas, []);
});

for (const ferramenta of FERRAMENTAS) {
  for (const [campo, { caminho, esquema }] of Object.entries(ferramenta.propriedades)) {
    // A path whose `sujeito` is null is tested too: its `caminho` is still an object, and there
    // the handler itself has to refuse.
    if (!caminho) continue;
    const nome = `${ferramenta.nome}.${campo}`;
    test(`${nome} outside the call's folders is refused, and nothing is written there`, async () => {
      const projeto = await arquivoCom([{ clipes: [clipeDe(0, 5)] }, { textos: [{ texto: 'oi' }] }]);
      const fora = pastaNova();
      const proibido = join(fora, nomeDeArquivo(ferramenta, campo));
      // Later spreads win: the help replaces made-up values, and the forbidden path replaces
      // whatever stood under its own name.
      const args = {
        ...(await inventados(ferramenta, projeto)),
        ...AJUDAS[nome],
        [campo]: esquema.type === 'array' ? [proibido] : proibido,
      };
      const frase = await recusa(ferramenta, args, { pastas: [dirname(projeto)] });
      // A refusal for another reason, such as a missing argument, fails here; the tool then needs
      // an entry in `AJUDAS`.
      assert.ok(frase.includes(fora) && frase.includes('está fora das pastas que o Quobrin abriu'), frase);
      assert.deepEqual(await readdir(fora), []);
    });
  }
}

/** A value for each required property, with every path beside the project. */
async function inventados(ferramenta: Ferramenta, projeto: string): Promise<Registro> {
  const args: Registro = {};
  for (const [campo, { obrigatorio, caminho, esquema, opcoes }] of Object.entries(ferramenta.propriedades)) {
    // Given even where it is optional.
    if (campo === 'projeto') args[campo] = projeto;
    else if (obrigatorio && caminho) {
      const arquivo = join(dirname(projeto), nomeDeArquivo(ferramenta, campo));
      // The file has to exist, or a tool could refuse it as missing before it looks at the path
      // under test.
      await writeFile(arquivo, '');
      args[campo] = esquema.type === 'array' ? [arquivo] : arquivo;
    } else if (obrigatorio) {
      // The lower end of the range passes the range check: a required `bpm` of `criar_trilha`
      // would get 30. Without a range it is 0.
      const [menor = 0] = faixasDe(ferramenta.familia).get(campo) ?? [];
      args[campo] =
        opcoes?.[0] ?? { string: 'a', number: menor, boolean: true, array: [], object: {} }[esquema.type];
    }
  }
  return args;
}

/** With an ending that the tool takes, in case it looks at that first. */
function nomeDeArquivo({ nome }: Ferramenta, campo: string): string {
  if (campo === 'projeto') return 'outro.qbrn.json';
  return `${campo}.${/srt/i.test(nome + campo) ? 'srt' : campo === 'lut' ? 'cube' : 'mp4'}`;
}
