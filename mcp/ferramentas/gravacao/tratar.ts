// The tool that cleans, levels and measures a recorded take.

import { dirname } from 'node:path';
import { mensagemDe } from '../../../comum/erros.ts';
import { loudness } from '../../../motor/lib/agente/receitas.ts';
import { analisar } from '../../../motor/lib/gravacao/diagnostico.ts';
import { ajustarGanho, andamento, reduzirRuido } from '../../../motor/lib/gravacao/take-ia.ts';
import { existe } from '../../../motor/lib/sistema/existe.ts';
import { exigirDentroDasPastas } from '../../caminhos.ts';
import { chamada } from '../../chamada.ts';
import { bool, caminho, ENUMS, ferramenta, num, OBRIGATORIO, opcao } from '../../ferramenta.ts';

/**
 * The steps run one after the other and share `falhas`. Noise reduction hands its file to
 * levelling, while the diagnosis and the tempo read the raw take.
 */
export const tratarTake = ferramenta({
  nome: 'tratar_take',
  descricao:
    'Roda os tratamentos locais sobre um take gravado: redução de ruído por rede neural (RNNoise, sem ' +
    'internet), nivelamento do loudness, medição do andamento em BPM e o diagnóstico do take, que sai sempre. ' +
    'NUNCA reescreve o arquivo gravado: cada tratamento gera um arquivo novo ao lado dele, e resultado é o ' +
    'último. Uma etapa que falha vai para falhas, e as outras seguem.',
  familia: 'take',
  modo: 'longa',
  propriedades: {
    arquivo: caminho('caminho do take (.wav)', 'o take', OBRIGATORIO),
    ruido: opcao('perfil de ruído, conforme o que foi gravado; sem ele não há redução', ENUMS.ruido, {
      palavra: 'perfil de ruído',
    }),
    forcaRuido: num('força da rede neural, que o perfil espectral não usa; 1 é a limpeza total', {
      padrao: 1,
    }),
    nivelar: num('alvo em LUFS, por exemplo -18; sem ele não nivela'),
    andamento: bool('mede o BPM do que foi tocado', { padrao: false }),
    diagnosticar: bool(
      'não muda nada: o diagnóstico sai em toda chamada. Para só analisar, sem gerar arquivo, omita ruido e nivelar',
    ),
  },
  async executar({
    arquivo: cru,
    ruido: perfil,
    forcaRuido: forca,
    nivelar: lufs,
    andamento: medirAndamento,
  }) {
    // The treated files are written beside the take, also when that is a link.
    await exigirDentroDasPastas(dirname(cru), 'a pasta do take');
    // Tested outside of `etapa`: without a take no step could work, so the whole call is refused
    // instead of listing the same failure several times.
    if (!(await existe(cru))) throw new Error(`o take não existe: ${cru}`);
    const falhas: string[] = [];
    // Runs one step. A rejection is noted in `falhas` as "name: message" and the step yields
    // undefined, so the next ones go on. The abort check stands outside of that catch: a cancelled
    // call ends here and is not listed as a failed step.
    const etapa = async <R>(nome: string, trabalho: () => Promise<R>): Promise<R | undefined> => {
      chamada().signal.throwIfAborted();
      return trabalho().catch((erro: unknown) => void falhas.push(`${nome}: ${mensagemDe(erro)}`));
    };

    const diagnostico = await etapa('diagnóstico', () => analisar(cru));
    const limpo = perfil && (await etapa('ruído', () => reduzirRuido(cru, { perfil, forca })));
    // Without a noise profile, or after a failed reduction, levelling starts from the raw take.
    const atual = limpo?.arquivo ?? cru;
    // Compared with undefined and not by truth, because 0 is a number that a caller can ask for.
    const nivelado = lufs === undefined ? lufs : await etapa('nivelar', () => ajustarGanho(atual, { lufs }));
    // Measured on the file just written, so `paraLufs` tells what came out and not the target that
    // was requested.
    const medido = nivelado && (await loudness(nivelado.arquivo, chamada().signal));
    // The order of the fields matters: they are evaluated from top to bottom, and `andamento` is
    // still a step that can fail. If `falhas` were read above it, a failed tempo measurement would
    // be missing from the list.
    return {
      cru,
      diagnostico,
      limpo: limpo && {
        arquivo: limpo.arquivo,
        perfil: limpo.nome,
        limpezaPrevistaDb: limpo.limpezaDb,
        danoPrevistoDb: limpo.danoDb,
      },
      nivelado: nivelado && {
        arquivo: nivelado.arquivo,
        deLufs: nivelado.antes,
        paraLufs: medido,
        aviso: nivelado.aviso,
      },
      // The raw take is read, because noise reduction softens the attacks.
      andamento: medirAndamento ? await etapa('andamento', () => andamento(cru)) : undefined,
      resultado: nivelado?.arquivo ?? atual,
      falhas: falhas.length ? falhas : undefined,
    };
  },
});
