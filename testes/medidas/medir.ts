// `npm run medir`: the project's measured figures, one a line. Speed is shown here and never asserted
// by a test, since every machine has its own: the goals beside them hold for one that does nothing else.
// `npm run medir -- word` takes only those with the word in their name.

import { ABERTURA } from './abertura.ts';
import { AGENTE } from './agente.ts';
import { CAPA } from './capa.ts';
import { CARTELAS } from './cartelas.ts';
import { CELULAR } from './celular.ts';
import { CORTES } from './cortes.ts';
import { DIRETOR } from './diretor.ts';
import { EDICAO } from './edicao.ts';
import { EFEITOS } from './efeitos.ts';
import { EXPORTAR } from './exportar.ts';
import { GALERIAS } from './galerias.ts';
import { GRAVACAO } from './gravacao.ts';
import { IDIOMAS } from './idiomas.ts';
import { INICIO } from './inicio.ts';
import { INSPETOR } from './inspetor.ts';
import { LEGENDAS } from './legendas.ts';
import type { Medida } from './medida.ts';
import { MIDIAS } from './midias.ts';
import { MODO_TEXTO } from './modo-texto.ts';
import { MOTOR } from './motor.ts';
import { PALETA } from './paleta.ts';
import { PROGRAMAS } from './programas.ts';
import { PROXIES } from './proxies.ts';
import { RECORTE } from './recorte.ts';
import { RENDER } from './render.ts';
import { REPRODUCAO } from './reproducao.ts';
import { SALVAR } from './salvar.ts';
import { TAKES } from './takes.ts';
import { TEXTOS } from './textos.ts';
import { TIMELINE } from './timeline.ts';
import { VOZ } from './voz.ts';

const MEDIDAS: readonly Medida[] = [
  ...PROGRAMAS,
  ...MOTOR,
  ...SALVAR,
  ...RENDER,
  ...EXPORTAR,
  ...AGENTE,
  ...DIRETOR,
  ...MIDIAS,
  ...PROXIES,
  ...LEGENDAS,
  ...CORTES,
  ...VOZ,
  ...RECORTE,
  ...GRAVACAO,
  ...CELULAR,
  ...ABERTURA,
  ...IDIOMAS,
  ...INICIO,
  ...EFEITOS,
  ...TEXTOS,
  ...TAKES,
  ...TIMELINE,
  ...REPRODUCAO,
  ...EDICAO,
  ...INSPETOR,
  ...GALERIAS,
  ...CARTELAS,
  ...CAPA,
  ...MODO_TEXTO,
  ...PALETA,
];

const [filtro = ''] = process.argv.slice(2);
const perdidas: string[] = [];
for (const medida of MEDIDAS.filter(({ nome }) => nome.includes(filtro))) {
  const valor = Number((await medida.medir()).toPrecision(3));
  const linha = `${medida.nome}: ${valor} ${medida.unidade}${metaDe(medida)}`;
  console.log(linha);
  if (perdeu(medida, valor)) perdidas.push(linha);
}
if (perdidas.length > 0) console.log(`\nMetas perdidas:\n${perdidas.join('\n')}`);

function metaDe({ meta, maisEMelhor }: Medida): string {
  if (meta === undefined) return '';
  return ` (meta: ${maisEMelhor ? 'pelo menos' : 'até'} ${meta})`;
}

function perdeu({ meta, maisEMelhor }: Medida, valor: number): boolean {
  if (meta === undefined) return false;
  return maisEMelhor ? valor < meta : valor > meta;
}
