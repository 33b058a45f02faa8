// The tools that search the speech archive.

import { buscar, estado } from '../../motor/lib/fala/acervo.ts';
import { ferramenta, num, OBRIGATORIO, txt } from '../ferramenta.ts';

/**
 * The search fields other than termo travel together as opcoes straight into buscar, so a new
 * option needs a property here and support in buscar, but no change in between.
 */
export const buscarFala = ferramenta({
  nome: 'buscar_fala',
  descricao:
    'Procura uma frase em todo o material já indexado e devolve onde ela foi dita: arquivo, segundo exato e a frase ' +
    'em volta, os melhores achados primeiro. A busca é fonética: acha mesmo quando a transcrição escreveu diferente ' +
    '("paiz" acha "país"). Rode indexar_acervo antes.',
  familia: 'busca',
  propriedades: {
    termo: txt('a frase a procurar', OBRIGATORIO),
    limite: num('quantos resultados, no máximo', { padrao: 60 }),
    limiar: num('o quanto cada palavra precisa soar parecido; mais baixo acha mais', { padrao: 0.82 }),
  },
  async executar({ termo, ...opcoes }) {
    // Each hit keeps its own fields and gains a readable onde. The test is for null exactly, so a
    // hit at second 0 still gets its time.
    const achados = (await buscar(termo, opcoes)).map((achado) => ({
      ...achado,
      onde:
        achado.tempo === null
          ? `${achado.nome} (o segundo não está disponível — reindexe o acervo)`
          : `${achado.nome} aos ${achado.tempo} s`,
    }));
    const acervo = await estado();
    if (achados.length) return { achados, acervo };
    // An empty result has two causes, told apart by ouvidos: with 0 files heard the advice is to
    // index, otherwise to search more loosely.
    const dica = acervo.ouvidos
      ? `nada em ${acervo.ouvidos} arquivos (${acervo.horas} h). Tente menos palavras ou baixe o limiar.`
      : 'o acervo está vazio — rode indexar_acervo primeiro.';
    return { achados, dica };
  },
});

export const estadoAcervo = ferramenta({
  nome: 'estado_acervo',
  descricao:
    'Diz quanto material já foi ouvido e pode ser procurado com buscar_fala: arquivos, horas, palavras e o que falhou.',
  propriedades: {},
  executar: () => estado(),
});

export const FERRAMENTAS = [buscarFala, estadoAcervo];
