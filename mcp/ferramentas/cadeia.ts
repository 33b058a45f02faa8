// The tool that sets a clip's audio chain.

import { pedacosDaVoz } from '../../comum/clipes.ts';
import { cadeia, doModelo } from '../../motor/lib/clipe/audio-cadeia.ts';
import {
  ENUMS,
  ferramenta,
  num,
  OBRIGATORIO,
  opcao,
  PROJETO,
  refDeClipe,
  refDeTrilha,
} from '../ferramenta.ts';
import { acharAlvo, avisoDoMudo, editar } from '../projeto.ts';

export const audioClipe = ferramenta({
  nome: 'audio_clipe',
  descricao:
    'Tratamento de áudio de um clipe, como numa mesa de som, e dos outros da trilha que tocam o mesmo arquivo com o ' +
    'mesmo tratamento (telefone e rádio são efeitos, e ficam no pedaço): corte de graves e de agudos, redução de ' +
    'ruído, porta, equalizador de três bandas, de-esser, compressor com ganho automático e limitador de pico real. ' +
    'modelo dá um ponto de partida pronto (voz, podcast, celular, rua, música, telefone, rádio), que substitui o ' +
    'tratamento inteiro e que os outros campos ajustam; sem modelo, só os campos enviados mudam. modelo "nenhum" ' +
    'limpa o tratamento. Um clipe de trilha só de áudio precisa de trilha (num projeto novo, a de áudio é "1").',
  familia: 'audio',
  propriedades: {
    projeto: PROJETO,
    trilha: refDeTrilha(),
    clipe: refDeClipe(OBRIGATORIO),
    modelo: opcao('ponto de partida', ENUMS.modeloAudio, { palavra: 'modelo de áudio' }),
    corteGrave: num('Hz; corta abaixo disto: 85 limpa uma voz, 400 soa como telefone'),
    corteAgudo: num('Hz; corta acima disto'),
    ruido: num('redução de ruído'),
    porta: num('porta de ruído: silencia entre as frases'),
    eqGrave: num('dB em 120 Hz'),
    eqMedio: num('dB na banda do meio'),
    eqMedioFreq: num('Hz da banda do meio'),
    eqAgudo: num('dB em 8 kHz'),
    deEsser: num('tira o "s" áspero'),
    compressor: num('compressão; o ganho de compensação é calculado sozinho'),
    ganho: num('dB a mais, depois do compressor'),
    limite: num(
      'teto de pico real em dBTP no arquivo final; -1 é o usual das plataformas e 0 desliga o limitador. O AAC de ' +
        'um MP4 soma uns 0.2 dB ao pico, por isso o limitador mira 0.25 dB abaixo',
    ),
    presenca: num('brilho harmônico'),
    largura: num('largura do estéreo: 1 normal, 0 mono, 2 aberto'),
  },
  executar: (args) =>
    editar(args.projeto, (projeto) => {
      // The address fields and modelo are taken out here, because whatever is left in campos is
      // written into the stored treatment.
      const { projeto: _projeto, trilha: _trilha, clipe: _clipe, modelo, ...campos } = args;
      const alvo = acharAlvo(projeto, args);
      const { trilha, clipe } = alvo;
      // Read before the loop, since the loop replaces the audio of the clip itself. This way the
      // pieces all start from the treatment the clip had when the call came.
      const { audio } = clipe;
      // The base is the preset when modelo is given, else the clip's present treatment, and campos
      // goes over it. After podcast with ganho 2, a call with only ruido 0.2 keeps the preset and
      // the gain and adds the noise reduction; a new modelo would drop both. With "nenhum" the
      // result is null, whatever other fields came. A clip without treatment spreads as nothing,
      // so campos alone is stored.
      for (const pedaco of pedacosDaVoz(trilha, clipe, modelo))
        pedaco.audio = modelo === 'nenhum' ? null : { ...(modelo ? doModelo(modelo) : audio), ...campos };
      // This has to follow the loop, so that the filters describe the new treatment. A cleared
      // clip has null audio and gives no filters at all.
      return { filtros: clipe.audio ? cadeia(clipe.audio) : undefined, aviso: avisoDoMudo(projeto, alvo) };
    }),
});

export const FERRAMENTAS = [audioClipe];
