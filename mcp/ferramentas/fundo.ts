// The tool that takes away a clip's background, by a computed mask or by a key colour.

import {
  CHROMA_INICIAL,
  comCor,
  normalizarChroma,
  normalizarRecorte,
  RECORTE_PADRAO,
} from '../../comum/recorte.ts';
import { gerar } from '../../motor/lib/analise/recorte.ts';
import type { Clipe } from '../../motor/lib/filme/projeto.ts';
import { chamada } from '../chamada.ts';
import { bool, ferramenta, num, OBRIGATORIO, PROJETO, refDeClipe, refDeTrilha, txt } from '../ferramenta.ts';
import { acharImagem, carregar, editar, exigirDestrancada, reencontrar } from '../projeto.ts';

const SEM_FUNDO =
  'o clipe está na trilha de vídeo de BAIXO — sem nada embaixo, o fundo recortado sai preto. Ponha um fundo numa trilha abaixo (importar com trilha nova) ou mova este clipe para cima.';

/**
 * Finds the clip, works out its new background, and writes it in a short edit at the end. Making a
 * mask can take long, so it happens outside `editar`; if it fails, the project stays as it was.
 */
export const recortarFundo = ferramenta({
  nome: 'recortar_fundo',
  descricao:
    'Tira o fundo de um clipe, para que apareça o que está na trilha de vídeo de baixo (sem nada embaixo, o ' +
    'fundo sai preto). Os modos pessoa, objeto e rapido calculam uma máscara na própria máquina, só no macOS: ' +
    'demora, mas é feita uma vez por arquivo e modo e depois reaproveitada. O modo cor é o chroma key e ' +
    'funciona em qualquer sistema. Um clipe tem máscara OU chroma key: ligar um tira o outro, e desligar:true ' +
    'tira os dois. Aqui um número fora da faixa é trazido para dentro dela, e uma cor que não é hex vira verde.',
  modo: 'longa',
  propriedades: {
    projeto: PROJETO,
    trilha: refDeTrilha(),
    clipe: refDeClipe(OBRIGATORIO),
    modo: txt(
      'pessoa (corpo, cabelo e o que ela segura) · objeto (o assunto principal) · rapido (pessoa, com borda ' +
        'mais mole) · cor (chroma key)',
      { padrao: RECORTE_PADRAO.modo },
    ),
    cor: txt('com modo cor: a cor a tirar, em #RRGGBB', { padrao: CHROMA_INICIAL.cor }),
    similaridade: num(
      `com modo cor: até que distância da cor ainda sai, de 0.01 a 0.6; sem ela, ${CHROMA_INICIAL.similaridade}, ou ` +
        'menos para uma cor perto do cinza',
    ),
    suavidade: num(
      `com modo cor: maciez da borda, de 0 a 0.5; sem ela, ${CHROMA_INICIAL.suavidade} ou menos`,
    ),
    inverter: bool('com máscara: fica o fundo e sai o assunto', { padrao: false }),
    suavizar: num('desfoque da borda da máscara, de 0 a 10', { padrao: 0 }),
    expandir: num('cresce (+) ou encolhe (−) a máscara, inteiro de -5 a 5', { padrao: 0 }),
    desligar: bool('tira do clipe a máscara e o chroma key', { padrao: false }),
  },
  async executar(args) {
    const { projeto: lido, arquivo } = await carregar(args.projeto);
    const alvo = acharImagem(lido, args);
    // Shared by the three outcomes. Each passes both `recorte` and `chroma`, one or both of them
    // null, which keeps a clip from holding a mask and a key colour together.
    const aplicar = <R>(fundo: Pick<Clipe, 'recorte' | 'chroma'>, resposta: (embaixo: boolean) => R) =>
      editar(arquivo, (projeto) => {
        // The project may have changed since `lido`, so the clip is looked up again in the current
        // one, and the lock is tested on the track where it is now.
        const { trilha, clipe } = reencontrar(projeto, alvo);
        exigirDestrancada(trilha);
        Object.assign(clipe, fundo);
        // Counts video tracks only, lowest first. With video, audio, video, a clip on the last has
        // index 1 and gets false; index 0 gives true, meaning nothing lies below.
        return resposta(projeto.trilhas.filter(({ tipo }) => tipo === 'video').indexOf(trilha) <= 0);
      });

    if (args.desligar) return aplicar({ recorte: null, chroma: null }, () => ({ recorte: 'desligado' }));
    const { cor, similaridade, suavidade, inverter, suavizar, expandir } = args;
    // An empty string falls back to the default mode too, which `??` would let through.
    const modo = args.modo || RECORTE_PADRAO.modo;
    if (modo === 'cor') {
      // The colour is settled first because `comCor` derives the other values from it. Numbers
      // given in the call then replace those, and a 0 counts as given; the outer
      // `normalizarChroma` has the last word on ranges.
      const escolhida = normalizarChroma({ cor })?.cor ?? CHROMA_INICIAL.cor;
      const chroma = normalizarChroma({
        ...comCor(CHROMA_INICIAL, escolhida),
        ...(similaridade !== undefined && { similaridade }),
        ...(suavidade !== undefined && { suavidade }),
      });
      return aplicar({ recorte: null, chroma }, () => ({ chroma }));
    }

    const { mascara, quadros, cache, ms } = await gerar(alvo.clipe.caminho, {
      modo,
      sinal: chamada().signal,
    });
    // Inversion, softening and growth are stored beside the mask and not passed to `gerar`, so
    // changing them doesn't call for another mask.
    const recorte = normalizarRecorte({ modo, mascara, inverter, suavizar, expandir });
    return aplicar({ recorte, chroma: null }, (embaixo) => ({
      recorte: { modo, mascara, quadros, cache, ms, aviso: embaixo ? SEM_FUNDO : undefined },
    }));
  },
});

export const FERRAMENTAS = [recortarFundo];
