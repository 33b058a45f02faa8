// What the help menu tells about the installation. All of it is asked of the engine's code, in a
// process of its own.

import type { Licenca } from '../comum/api.ts';
import { mensagemDe } from '../comum/erros.ts';
import { anotarErro, type Casca } from './estado.ts';
import type { Caixa } from './hospedeiro.ts';

/**
 * One of these is spread into the box, so the keys must stay the names that the box reads, and `as
 * const` keeps `tipo` a literal that its type accepts.
 */
const VEREDITOS = {
  quebrado: { tipo: 'error', mensagem: 'Falta algo essencial' },
  incompleto: { tipo: 'warning', mensagem: 'Funciona, com recursos de fora' },
  completo: { tipo: 'info', mensagem: 'Tudo pronto' },
} as const;

/** The FFmpeg in use may be the system's, or one that the person put in place of ours. */
const TERMOS: Record<Licenca, string> = {
  lgpl: 'sob licença LGPL 2.1, compilado sem componentes GPL',
  lgplv3: 'sob licença LGPL 3, compilado sem componentes GPL',
  gpl: 'sob licença GPL, compilado com componentes GPL',
  nonfree: 'compilado com componentes não livres, que não pode ser redistribuído',
};

export async function mostrarAmbiente(casca: Casca): Promise<void> {
  try {
    const { ok, faltam, texto } = await casca.hospedeiro.consultar('ambiente', null);
    // What is missing counts only while `ok` holds. With `ok` true and `faltam` 2 the verdict is
    // `incompleto`; with `ok` false it is `quebrado`, whatever the number.
    const funcionando = faltam > 0 ? VEREDITOS.incompleto : VEREDITOS.completo;
    const veredito = ok ? funcionando : VEREDITOS.quebrado;
    await mostrar(casca, { ...veredito, titulo: 'Ambiente do QUOBRIN', detalhe: texto, botoes: ['Fechar'] });
  } catch (erro) {
    // The box above is awaited inside the `try`, so this tells of a query that failed and also of
    // a box that could not be shown.
    casca.hospedeiro.mostrarErro('Não consegui conferir o ambiente', mensagemDe(erro));
  }
}

export async function mostrarLicencas(casca: Casca): Promise<void> {
  // The notice is owed also without the number.
  const ffmpeg = await casca.hospedeiro.consultar('ffmpeg', null).catch(() => null);
  const escolha = await mostrar(casca, {
    tipo: 'info',
    titulo: 'Licenças',
    mensagem: 'Programas livres dentro do QUOBRIN',
    detalhe: [
      `Este aplicativo carrega o FFmpeg ${ffmpeg?.versao ?? ''} ${TERMOS[ffmpeg?.licenca ?? 'lgpl']}.`,
      'O FFmpeg é um executável separado: você pode substituí-lo pela sua própria versão trocando os arquivos da pasta ferramentas/bin da instalação.',
      'Também viajam aqui o Real-ESRGAN (MIT) e, quando instalado, o whisper.cpp (MIT).',
    ].join('\n\n'),
    botoes: ['Abrir a pasta de licenças', 'Fechar'],
    padrao: 1,
  });
  // The answer is the index of the button in `botoes`. Reordering the buttons means changing this
  // number and `padrao` with it.
  if (escolha === 0) await abrirRecurso(casca, 'licencas');
}

export async function salvarRelatorio(casca: Casca): Promise<void> {
  const { hospedeiro } = casca;
  try {
    // The query is answered in another process, so what the shell knows, the folder and its
    // Chromium version, travels with the question.
    const pergunta = { pasta: hospedeiro.areaDeTrabalho(), chrome: process.versions.chrome };
    const { arquivo, provas, ok, falhas } = await hospedeiro.consultar('relatorio', pergunta);
    // Revealed before the box, which is awaited until the person answers it.
    hospedeiro.revelar(arquivo);
    // With `falhas` of a and b the first paragraph reads "Falharam:" and then a line "· a" and a
    // line "· b". With none, the empty array spreads to nothing and leaves no blank paragraph.
    await mostrar(casca, {
      tipo: falhas.length ? 'warning' : 'info',
      titulo: 'Relatório do ambiente',
      mensagem: `${ok}/${provas} provas passaram`,
      detalhe: [
        ...(falhas.length ? [['Falharam:', ...falhas].join('\n· ')] : []),
        'O arquivo está no Desktop. Ele não contém seu nome, o nome da máquina nem pastas pessoais — envie-o para quem está acompanhando o teste.',
        arquivo,
      ].join('\n\n'),
      botoes: ['Fechar'],
    });
  } catch (erro) {
    hospedeiro.mostrarErro('Não consegui gerar o relatório', mensagemDe(erro));
  }
}

/**
 * The query takes a list of path parts, so a single name goes in a list of one.
 */
export function abrirRecurso(casca: Casca, nome: string): Promise<void> {
  return abrirPasta(casca, casca.hospedeiro.consultar('recurso', [nome]));
}

export function abrirFontes(casca: Casca): Promise<void> {
  return abrirPasta(casca, casca.hospedeiro.consultar('fontes', null));
}

/**
 * The second argument of `then` handles only a query that failed: that is noted on stderr and the
 * promise still resolves. An error thrown by the host's `abrirPasta` would reach the caller
 * instead. That method is handed over without its object, so it must not depend on `this`.
 */
function abrirPasta(casca: Casca, pasta: Promise<string>): Promise<void> {
  return pasta.then(casca.hospedeiro.abrirPasta, (erro: unknown) =>
    anotarErro(casca, 'não achei a pasta:', mensagemDe(erro)),
  );
}

/**
 * The window is read at the moment of the call, after the callers have awaited their queries, so a
 * box belongs to the window that exists by then, or to none.
 */
function mostrar({ hospedeiro, janela }: Casca, caixa: Caixa): Promise<number> {
  return hospedeiro.mostrarCaixa(caixa, janela);
}
