// Imports a look or a font by its path. The page can't read a local path: the engine checks the file and
// keeps a copy.

import { aviso } from '../app/aviso.ts';
import { abrirDialogo, fecharDialogo } from '../app/dialogo.ts';
import { APP } from '../app/estado.ts';
import { pedir, recusou, relerCatalogo, seResponder } from '../app/motor.ts';
import { VISTAS } from '../app/vistas.ts';
import { chave, T, Tf } from '../i18n.ts';
import { caminhoColado } from '../kit/caminho-colado.ts';
import { el } from '../kit/el.ts';
import { aoDarEnter, linha } from '../kit/formulario.ts';
import { esquecerLut } from '../previa/efeitos.ts';
import { recarregarFontes } from '../previa.ts';

const TIPOS = {
  lut: {
    titulo: chave('Importar look'),
    rota: 'POST /api/luts',
    extensoes: '.cube, .3dl, .csp, .dat, .m3d ou Hald .png',
    exemplo: '/Users/…/arquivo.cube',
  },
  fonte: {
    titulo: chave('Importar fonte'),
    rota: 'POST /api/fontes',
    extensoes: '.ttf, .otf ou .ttc',
    exemplo: '/Users/…/arquivo.ttf',
  },
} as const;

type Tipo = keyof typeof TIPOS;

type ImportacaoPorCaminho = {
  titulo: string;
  nota: string;
  /** Of the field. */
  id: string;
  exemplo: string;
  /** `campo` tells whether the dialog is still there. */
  importar: (caminho: string, campo: HTMLInputElement) => unknown;
};

export function dialogoImportar(tipo: Tipo): void {
  const { titulo, extensoes, exemplo } = TIPOS[tipo];
  const porque = T(
    'O arquivo é copiado para a pasta do Quobrin — assim o projeto não quebra no dia em que você arrumar a sua pasta de downloads.',
  );
  dialogoDeCaminho({
    titulo: T(titulo),
    nota: `${Tf('Cole o caminho do arquivo ({ext}).', { ext: extensoes })} ${porque}`,
    id: 'imp-caminho',
    exemplo,
    importar: (caminho, campo) => importar(tipo, caminho, campo),
  });
}

/** Takes translated texts. */
export function dialogoDeCaminho({ titulo, nota, id, exemplo, importar }: ImportacaoPorCaminho): void {
  const acao = () => {
    const caminho = caminhoColado(campo.value);
    return caminho ? importar(caminho, campo) : aviso(T('cole o caminho'));
  };
  const campo: HTMLInputElement = el('input', {
    id,
    class: 'entrada',
    type: 'text',
    placeholder: exemplo,
    autocomplete: 'off',
    spellcheck: 'false',
    onkeydown: aoDarEnter(acao),
  });
  const corpo = el('div', {}, el('p', { class: 'dlg-texto' }, nota), linha(T('Caminho'), campo));
  abrirDialogo(titulo, corpo, [{ rotulo: T('Importar'), acento: true, acao }]);
}

/** After files of these kinds have entered the person's libraries. */
export async function mostrarImportados({ lut, fonte }: { [Um in Tipo]?: boolean }): Promise<void> {
  // A file may have the name of one that was removed, which the preview still holds.
  if (lut) esquecerLut();
  if (fonte) recarregarFontes();
  await relerCatalogo();
  VISTAS.pintarInspetor();
  VISTAS.pintarAbaEsquerda();
}

/** The settings open the folders of both in the file browser: what was put there is to be found on the way back. */
export function conferirBibliotecasAoVoltar(): void {
  const conferir = async (): Promise<void> => {
    const agora = await seResponder(pedir('GET /api/bibliotecas'));
    if (agora && agora.estado !== APP.catalogo?.bibliotecas)
      await mostrarImportados({ lut: true, fonte: true });
  };
  // An engine that is gone meanwhile is asked again on the next way back.
  window.addEventListener('focus', () => void conferir().catch(() => {}));
}

async function importar(tipo: Tipo, caminho: string, campo: HTMLInputElement): Promise<void> {
  const resposta = await pedir(TIPOS[tipo].rota, { caminho });
  if (recusou(resposta)) return aviso(resposta.erro, 'erro');
  const importado = 'luts' in resposta ? resposta.lut : resposta.fonte;
  await mostrarImportados({ [tipo]: true });
  if (campo.isConnected) fecharDialogo();
  aviso(Tf('importado: {nome}', { nome: importado?.nome ?? '' }));
}
