// Imports a look or a font by its path. The page can't read a local path: the engine checks the file and
// keeps a copy.

import { aviso } from '../app/aviso.ts';
import { abrirDialogo, aoDarEnter, fecharDialogo } from '../app/dialogo.ts';
import { pedir, recusou, relerCatalogo } from '../app/motor.ts';
import { VISTAS } from '../app/vistas.ts';
import { chave, T, Tf } from '../i18n.ts';
import { el } from '../kit/el.ts';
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

export function dialogoImportar(tipo: Tipo): void {
  const { titulo, extensoes, exemplo } = TIPOS[tipo];
  const acao = () => importar(tipo, campo);
  const campo: HTMLInputElement = el('input', {
    id: 'imp-caminho',
    class: 'entrada',
    type: 'text',
    placeholder: exemplo,
    autocomplete: 'off',
    spellcheck: 'false',
    onkeydown: aoDarEnter(acao),
  });
  const corpo = el(
    'div',
    {},
    el(
      'p',
      { class: 'dlg-texto' },
      `${Tf('Cole o caminho do arquivo ({ext}).', { ext: extensoes })} `,
      T(
        'O arquivo é copiado para a pasta do Quobrin — assim o projeto não quebra no dia em que você arrumar a sua pasta de downloads.',
      ),
    ),
    el('div', { class: 'campo' }, el('label', { class: 'rot', for: campo.id }, T('Caminho')), campo),
  );
  abrirDialogo(T(titulo), corpo, [{ rotulo: T('Importar'), acento: true, acao }]);
}

async function importar(tipo: Tipo, campo: HTMLInputElement): Promise<void> {
  const caminho = campo.value.trim();
  if (!caminho) return aviso(T('cole o caminho'));
  const resposta = await pedir(TIPOS[tipo].rota, { caminho });
  if (recusou(resposta)) return aviso(resposta.erro, 'erro');
  const importado = 'luts' in resposta ? resposta.lut : resposta.fonte;
  // The file may have replaced one that the preview holds.
  if (tipo === 'lut') esquecerLut();
  else recarregarFontes();
  await relerCatalogo();
  if (campo.isConnected) fecharDialogo();
  VISTAS.pintarInspetor();
  VISTAS.pintarAbaEsquerda();
  aviso(Tf('importado: {nome}', { nome: importado?.nome ?? '' }));
}
