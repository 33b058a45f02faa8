/*
 * Checks the path rules on a real folder tree, because links and pipes can't be judged from their
 * spelling. The main test builds the tree, opens one folder for a call through `naChamada`, and
 * asks about paths inside and outside it. The others cover how a written path is made absolute and
 * how a folder that can't be created is refused.
 */
import assert from 'node:assert/strict';
import { mkdir, symlink, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { EH_WIN } from '../motor/lib/sistema/plataforma.ts';
import { exigirPrograma } from '../motor/lib/sistema/processo.ts';
import { pastaNova } from '../testes/agente.ts';
import { esperar } from '../testes/esperar.ts';
import { abs, exigirDentroDasPastas, exigirProjeto, garantirPasta } from './caminhos.ts';
import { naChamada } from './chamada.ts';

test('a path starts at home or at the working folder, and is never empty', () => {
  assert.equal(abs('~/a/../b.mp4'), join(homedir(), 'b.mp4'));
  assert.equal(abs('b.mp4'), join(process.cwd(), 'b.mp4'));
  assert.throws(() => abs(''), { message: 'caminho vazio' });
});

test('a path is judged by where it really leads', { skip: EH_WIN && 'needs links and pipes' }, async () => {
  const raiz = pastaNova();
  const em = (caminho: string) => join(raiz, caminho);
  for (const pasta of ['Filmes', 'Fora/fundo']) await mkdir(em(pasta), { recursive: true });
  // `volta.mp4` needs the climb to start where `porta` leads: `porta/..` is `Fora`, so the file is
  // `Fora/x.mp4`. Joined as text it would be `Filmes/x.mp4` and pass. `solto.mp4` points to a file
  // that doesn't exist yet, which a write would create outside.
  const links = {
    atalho: 'Filmes',
    'Filmes/porta': '../Fora/fundo',
    'Filmes/solto.mp4': em('Fora/ainda-nao.mp4'),
    'Filmes/volta.mp4': 'porta/../x.mp4',
    'Filmes/laco': 'laco',
    'Filmes/falso.qbrn.json': 'config.json',
  };
  for (const [nome, alvo] of Object.entries(links)) await symlink(alvo, em(nome));
  await exigirPrograma('mkfifo', [em('Filmes/cano.mp4')]);

  // The open folder is itself a link, so it has to be resolved as well before the two real paths
  // are compared.
  await naChamada({ pastas: [em('atalho')] }, async () => {
    const testar = (caminho: string) => exigirDentroDasPastas(em(caminho), 'a saída');
    // The answer is the path as asked, not its target. `..x.mp4` is an ordinary name that merely
    // begins with two dots.
    for (const dentro of ['Filmes', 'Filmes/a/b/x.mp4', 'Filmes/..x.mp4', 'atalho/x.mp4'])
      assert.equal(await testar(dentro), em(dentro));
    // `FilmesVelhos` shares its first letters with the open folder, but is no part of it.
    for (const fora of [
      'FilmesVelhos/x.mp4',
      'Filmes/porta/a/b/x.mp4',
      'Filmes/solto.mp4',
      'Filmes/volta.mp4',
    ])
      await assert.rejects(testar(fora), /a saída ".*" está fora das pastas/, fora);
    await assert.rejects(testar('Filmes/laco'), /aponta para si mesmo/);
    await assert.rejects(testar('Filmes/cano.mp4'), /não é um arquivo comum/);
    // The link's own name has the right ending; its target `config.json` doesn't, and both are
    // tested.
    await assert.rejects(exigirProjeto(em('Filmes/falso.qbrn.json')), /precisa terminar em \.qbrn\.json/);
  });
});

test('a folder that cannot be made is refused with the reason', async () => {
  const arquivo = join(pastaNova(), 'a');
  await writeFile(arquivo, '');
  await assert.rejects(
    garantirPasta(join(arquivo, 'b')),
    /não consigo criar a pasta .* \(E[A-Z]+\)\. Escolha/,
  );
  // Linux answers there as if /proc itself were missing.
  if (process.platform === 'linux')
    await assert.rejects(esperar('a refusal', garantirPasta('/proc/a/b')), /\(ENOENT\)\. Escolha/);
});
