// Opening a project file: navigation, not an edit. A template opens as a new project, so that no save
// writes over it.

import { aviso } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { medirFilme } from '../app/medir-filme.ts';
import { pedir } from '../app/motor.ts';
import { instantaneo } from '../app/projeto.ts';
import { fecharRajadas } from '../app/rajadas.ts';
import { selecionar } from '../app/selecao.ts';
import { trocarProjeto } from '../app/trocar-projeto.ts';
import { redesenhar } from '../app/vistas.ts';
import { comRotulo, T, Tf } from '../i18n.ts';
import { escreverPendentes } from './automatico.ts';
import { completarLido, partirDoModelo, podarTrilhasVazias } from './conteudo.ts';
import { esperarUmPouco, exigir, type Lido, ler, Recusa } from './disco.ts';
import { marcarSujo } from './marca.ts';
import { herdarDoArquivo } from './rascunhos.ts';
import { anotarSalvo, sessaoAberta } from './sessao.ts';

let pedidos = 0;

/** Of two that are asked for together, the later one opens. */
export async function abrirProjeto(arquivo: string): Promise<void> {
  const pedido = ++pedidos;
  const sessao = sessaoAberta();
  fecharRajadas();
  // Before the reading: it may be the same file.
  await esperarUmPouco(escreverPendentes());
  const lido = await ler(arquivo).catch((erro: unknown) =>
    erro instanceof Recusa ? erro.message : T('o motor não respondeu'),
  );
  if (pedido !== pedidos || sessao.deixada) return;
  if (typeof lido === 'string') aviso(lido, 'erro');
  else porNoLugar(lido);
}

/** The name of a saved project, or else the path of a file. */
export async function abrirPorNome(nome: string): Promise<void> {
  // Without the list the name is tried as a path, and that failure is shown.
  const lista = await exigir(pedir('GET /api/projetos')).catch(() => null);
  await abrirProjeto(lista?.projetos.find((salvo) => salvo.nome === nome && !salvo.deFora)?.arquivo ?? nome);
}

function porNoLugar({ arquivo: origem, projeto, digital, versao, mtime }: Lido): void {
  const modelo = projeto.modelo === true;
  const arquivo = modelo ? '' : origem;
  completarLido(projeto, origem);
  if (modelo) partirDoModelo(projeto, new Date());
  const podadas = podarTrilhasVazias(projeto);
  if (!trocarProjeto(projeto, { motivo: 'abrir', arquivo })) return;

  // After all that the opening changed: a project that was only looked at is not unsaved.
  const sessao = sessaoAberta();
  herdarDoArquivo(sessao, arquivo, digital);
  anotarSalvo(sessao, arquivo, instantaneo(), digital);
  sessao.versao = versao;
  sessao.mtime = mtime;
  marcarSujo();

  const primeira = projeto.trilhas.find(({ clipes }) => clipes.length);
  if (primeira) selecionar({ trilha: primeira.id, tipo: 'clipe', indice: 0 });
  redesenhar();
  void medirFilme();

  const frase = modelo
    ? T('modelo aberto: salve como um projeto novo')
    : comRotulo(T('Abrir'), APP.projeto.nome);
  // In one toast: a second would replace the first unseen.
  aviso(podadas ? `${frase} — ${Tf('{n} trilhas vazias removidas ao abrir', { n: podadas })}` : frase);
}
