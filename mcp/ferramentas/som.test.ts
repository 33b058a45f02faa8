/*
 * Runs the narration, music and voice tools against a staged audio engine, and checks their
 * answers and the project that is saved. encenar sets how the engine behaves; with presa it holds
 * the job until soltar. Tests that change something in mid-job keep one order: start the call
 * without awaiting it, await motorChamado, make the change, release, then await the answer. The
 * staged engine is shared by the tests, which count on encenar to begin with an empty list of
 * requests.
 */
import assert from 'node:assert/strict';
import { existsSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { test } from 'node:test';
import { vive } from '../../motor/lib/sistema/dono.ts';
import { MAQUINA } from '../../motor/lib/sistema/plataforma.ts';
import { arquivoCom, chamar, clipeDe, pastaNova, recusa, salvo } from '../../testes/agente.ts';
import { esperar, PRAZO_LONGO } from '../../testes/esperar.ts';
import { fingirMotorDeAudio, fingirVozesDoSistema } from '../../testes/vozes.ts';
import { editar } from '../projeto.ts';
import { criarTrilha, narrar, vozes } from './som.ts';

const { encenar, chamadas, soltar } = fingirMotorDeAudio();
const FALA = { texto: 'Olá', voz: 'neural:bruno' };
/**
 * The value is undefined until the engine has a request, so the wait goes on until then. It yields
 * that request, whose pid the last test uses.
 */
const motorChamado = () => esperar('the audio engine', () => chamadas()[0], PRAZO_LONGO);

test('a failure to list the system voices is a warning beside the neural ones', async () => {
  const { neurais, sistema, motorDeAudio, aviso } = await chamar(vozes, { idioma: 'xx' });
  assert.ok(neurais.some(({ id }) => id === 'neural:bruno'));
  // The unknown language empties only the system list; the state of the engine is reported as if
  // nothing had failed.
  assert.deepEqual([sistema, motorDeAudio.musica, motorDeAudio.motivo], [[], true, null]);
  assert.match(aviso!, /^idioma "xx" não existe/);
});

test('music gets a track of its own, in the project as it is when the music is ready', async () => {
  const projeto = await arquivoCom([{ clipes: [clipeDe(0, 60)] }, { tipo: 'audio', nome: 'Voz' }]);
  encenar({ presa: true, segundos: 1 });
  const chamada = chamar(criarTrilha, { descricao: 'lo-fi', duracao: 10, tempo: 2, projeto });
  await motorChamado();
  // Moves the film from 0 to 5 s while the music is held, to prove that the clip is added to the
  // current project and not to a copy read at the start.
  await editar(projeto, ({ trilhas }) => void Object.assign(trilhas[0]!.clipes[0]!, { inicio: 5 }));
  soltar();

  const musica = await chamada;
  // The engine makes 1 s although 10 were asked, so the duration is that of the file. The project
  // lasts 5 + 60 = 65 s, which shows that the move survived.
  assert.deepEqual([musica.duracao, musica.projeto?.duracao, musica.trilha], [1, 65, 'Música']);
  const { trilhas } = await salvo(projeto);
  assert.deepEqual(
    trilhas.map(({ clipes }) => clipes.map(({ inicio }) => inicio)),
    [[5], [], [2]],
  );
});

test('a sentence lies on no song, and narrated again it takes the place of the first', async () => {
  const cancao = { tipo: 'audio' as const, volume: 0.2, clipes: [clipeDe(0, 60, { caminho: 'canção.mp3' })] };
  const projeto = await arquivoCom([{ clipes: [clipeDe(0, 60)] }, cancao]);
  encenar({}, {});
  const dizer = (texto: string) => chamar(narrar, { ...FALA, texto, projeto, tempo: 2 });
  const errada = await dizer('dez reais');
  const certa = await dizer('doze reais');
  // Both sentences start at 2 s, so the second reports the file of the first as replaced.
  assert.deepEqual([errada.noLugarDe, certa.noLugarDe], [undefined, [errada.arquivo]]);
  const { trilhas } = await salvo(projeto);
  const postas = trilhas.map(({ volume, clipes }) => [volume, ...clipes.map(({ caminho }) => caminho)]);
  // The song keeps its volume of 0.2 and stays alone on its track; the new track has volume 1 and
  // holds only the corrected sentence.
  assert.deepEqual(postas.slice(1), [
    [0.2, 'canção.mp3'],
    [1, certa.arquivo],
  ]);
});

test('a narration that the film cuts off says by how much', async () => {
  encenar({ segundos: 3 });
  const avisoEm = async (tempo: number) => {
    const projeto = await arquivoCom([{ clipes: [clipeDe(0, 5)] }]);
    return (await chamar(narrar, { ...FALA, texto: 'Até amanhã', projeto, tempo })).projeto?.aviso;
  };
  // The film lasts 5 s and the voice 3. From 2 s it ends exactly with the picture and gives no
  // warning; from 4 s it ends at 7, which is 2 s too late.
  assert.equal(await avisoEm(2), undefined);
  assert.equal(await avisoEm(4), 'a voz continua 2.0 s depois da última imagem e fica de fora');
});

test('a narration goes to its picture, which was moved while it was made', async () => {
  const projeto = await arquivoCom([{ clipes: [clipeDe(0, 5), clipeDe(5, 5, { entrada: 5 })] }]);
  encenar({ presa: true, segundos: 1 });
  const chamada = chamar(narrar, { ...FALA, texto: 'Asse bem', projeto, tempo: 6 });
  await motorChamado();
  // Second 6 lies 1 s into the second clip. That clip becomes the only one and moves to 0, so the
  // narration has to follow it to 0 + 1 = 1.
  await editar(projeto, ({ trilhas }) => {
    const [, segundo] = trilhas[0]!.clipes;
    trilhas[0]!.clipes = [{ ...segundo!, inicio: 0 }];
  });
  soltar();
  assert.equal((await chamada).inicioNaLinha, 1);
});

test('a narration whose project is gone by then is named in the refusal, and found again', async () => {
  const projeto = await arquivoCom([{}]);
  encenar({ presa: true });
  const frase = recusa(narrar, { ...FALA, projeto });
  await motorChamado();
  await rm(projeto);
  soltar();
  // Takes the path out of the refusal, as it is the only place where the caller learns where the
  // finished audio is.
  const [, arquivo] = /^o áudio ficou em (.+), mas não entrou no projeto: projeto não existe/.exec(
    await frase,
  )!;
  assert.ok(existsSync(arquivo!));

  // The same sentence leads to the same file, even with a velocidade, which neural voices do not
  // use. Placed at 3 s and lasting 1, it gives a project of 4 s.
  const fala = await chamar(narrar, { ...FALA, velocidade: 1.2, projeto: await arquivoCom([{}]), tempo: 3 });
  assert.deepEqual([fala.arquivo, fala.duracao, fala.projeto?.duracao], [arquivo, 1, 4]);
});

test('without a voice the first of the system speaks, in the language and at the pace asked', async (t) => {
  const { sistema, env } = MAQUINA;
  // MAQUINA is shared by the whole process, so its values are put back even when the test fails.
  t.after(() => Object.assign(MAQUINA, { sistema, env }));
  Object.assign(MAQUINA, { sistema: 'darwin', env: fingirVozesDoSistema().mac.env });
  const fala = await chamar(narrar, { texto: 'Hello', idioma: 'en', velocidade: 1.2, pasta: pastaNova() });
  const { arquivo, lufs, proximoPasso, aviso, ...resto } = fala;
  assert.deepEqual(resto, { duracao: 1, voz: 'Samantha', idioma: 'en', velocidade: 1.2, caracteres: 5 });
  assert.match(proximoPasso!, /^passe `projeto` \(e `tempo`\)/);
});

// The refusals come from different steps: the check of the arguments, the choice of the track and
// the folder. The empty list at the end proves that none of them reached the engine.
test('a narration is refused before the audio engine is asked', async () => {
  encenar();
  const projeto = await arquivoCom([{ nome: 'Imagem' }]);
  assert.match(await recusa(narrar, { texto: 'Olá', cartoon: 1.3 }), /^estilo e cartoon só valem/);
  assert.equal(await recusa(narrar, { ...FALA, projeto, trilha: 't0' }), 'a trilha "Imagem" não é de áudio');
  assert.match(await recusa(narrar, FALA, { pastas: [pastaNova()] }), /narracoes" está fora das pastas/);
  assert.deepEqual(chamadas(), []);
});

test('an aborted call ends the audio engine', async () => {
  encenar({ presa: true });
  const controle = new AbortController();
  const frase = recusa(criarTrilha, { descricao: 'pop' }, { signal: controle.signal });
  const { pid } = await motorChamado();
  controle.abort(new Error('fim'));
  // The call must fail with the reason of the abort, and the process must be gone by the time it
  // has failed.
  assert.deepEqual([await frase, await vive({ pid, inicio: null })], ['fim', false]);
});
