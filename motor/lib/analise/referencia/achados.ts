// One finding for each category: what was observed, or why nothing could be.

import type { AchadoDaReceita, RitmoDaReferencia } from '../../../../comum/api.ts';
import { CATEGORIAS, type Categoria, idDe } from './contrato.ts';
import { medida, porCento, segundos } from './escrita.ts';
import type { IdsDeEvidencia } from './evidencias.ts';
import type { InventarioDeFilme } from './inventario.ts';
import { limitesDe, type Medicoes } from './medir.ts';

type Fontes = { inv: InventarioDeFilme; m: Medicoes; d: RitmoDaReferencia; ids: IdsDeEvidencia };
type Achado = Omit<AchadoDaReceita, 'id' | 'category'>;

const SEM_OBSERVADOR =
  'sem observador visual local: só uma leitura do vídeo por pessoa (ou por modelo com imagens) confirma isto';

const ACHADOS: Record<Categoria, (fontes: Fontes) => Achado> = {
  enquadramento,
  crop_zoom_tracking: () =>
    naoVerificavel(
      'Zoom, crop e acompanhamento não foram separados: movimento de câmera, escala e recorte são indistinguíveis a partir das amostras.',
      'aparência não prova método',
    ),
  tipografia_hierarquia: () =>
    naoVerificavel('Tipografia e hierarquia do texto na tela não analisadas.', SEM_OBSERVADOR),
  cor_luz: corELuz,
  legendas: () =>
    naoVerificavel(
      'Legendas na tela (posição, quebras, destaques) não analisadas; só a fala falada foi transcrita.',
      `${SEM_OBSERVADOR} (sem OCR local)`,
    ),
  elementos_insercoes: () =>
    naoVerificavel(
      'Elementos e inserções (imagens, ícones, telas de demonstração) não inventariados.',
      SEM_OBSERVADOR,
    ),
  transicoes: ({ inv, m, ids }) =>
    observado(
      `${m.cortes.length} mudança(s) de plano detectada(s) automaticamente em ${inv.duracao} s.`,
      ids.ritmo,
      'a detecção não diz se cada mudança é corte seco ou fusão; não nomear preset por semelhança',
    ),
  composicao_camadas: () =>
    naoVerificavel(
      'Composição em camadas, sobreposição e oclusão não verificadas: o vídeo achatado não revela a pilha do projeto.',
      SEM_OBSERVADOR,
    ),
  alfa_3d: () =>
    naoVerificavel(
      'Recorte alfa e geometria 3D não verificáveis neste material.',
      'sem projeto de origem; um contorno aparente não prova o método',
    ),
  ritmo_pausas: ritmoEPausas,
  audio_musica_sfx: audio,
  fala_movimento: falaEMovimento,
};

export function achadosDe(fontes: Fontes): AchadoDaReceita[] {
  return CATEGORIAS.map((category, i) => ({ id: idDe('achado', i), category, ...ACHADOS[category](fontes) }));
}

function enquadramento({ m, d: { rosto }, ids }: Fontes): Achado {
  if (!rosto)
    return naoVerificavel(
      'Enquadramento da pessoa não medido.',
      limitesDe(m, 'rosto')[0] ?? 'nenhum rosto detectado ou medidor ausente',
    );
  return observado(
    `Rosto presente em ${porCento(rosto.cobertura)} das amostras; largura mediana ${porCento(rosto.larguraRelativa)} ` +
      `da largura do quadro; centro horizontal em ${porCento(rosto.cxRelativo)} e vertical em ${porCento(rosto.cyRelativo)}.`,
    ids.rosto,
    'amostragem de 2 por segundo; não prova rastreamento automático nem recorte aplicado',
  );
}

function corELuz({ m, ids }: Fontes): Achado {
  const cores = m.planos.flatMap(({ cor }) => cor ?? []);
  if (!cores.length) return naoVerificavel('Cor e luz não amostradas.', 'arquivo sem vídeo legível');
  const lumas = cores.map(({ luma }) => luma);
  const temperaturas = cores.map(({ temperatura }) => temperatura);
  const vezes = (procurada: string) => temperaturas.filter((temperatura) => temperatura === procurada).length;
  // The sort is stable, so a tie goes to the temperature of the earlier shot.
  const [predominante] = [...new Set(temperaturas)].sort((a, b) => vezes(b) - vezes(a));
  return observado(
    `Luma média por plano entre ${Math.min(...lumas)} e ${Math.max(...lumas)} (0–255); temperatura predominante: ${predominante}.`,
    ids.planos,
    'valores são amostras de pixels comprimidos de um quadro por plano, não a paleta de origem',
  );
}

function ritmoEPausas({ d: { planos, fala }, ids }: Fontes): Achado {
  const dosPlanos =
    `Planos: mediana ${segundos(planos.mediana)} (p10 ${segundos(planos.p10)}, p90 ${segundos(planos.p90)}), ` +
    `${medida(planos.cortesPor10s)} cortes por 10 s; ${planos.cortesNosPrimeiros3s} corte(s) nos 3 primeiros segundos`;
  const daFala = fala
    ? `; fala a ${medida(fala.palavrasPorMinuto, ' palavras/min')} com pausa mediana de ` +
      `${segundos(fala.pausaMediana)} entre frases (máxima ${segundos(fala.pausaMaxima)})`
    : '';
  return observado(
    `${dosPlanos}${daFala}.`,
    [...ids.ritmo, ...ids.fala],
    'não se infere retenção nem conversão a partir do ritmo',
  );
}

function audio({ inv, m: { loudness }, ids }: Fontes): Achado {
  if (!inv.temAudio)
    return naoVerificavel('O arquivo não tem faixa de áudio.', 'sem áudio: nada a analisar nesta dimensão');
  if (!loudness) return naoVerificavel('Áudio não medido.', 'medição falhou');
  return observado(
    `Voz/áudio com loudness integrado de ${loudness.integrado} LUFS (faixa ${medida(loudness.lra, ' LU')}). ` +
      'Presença de música e efeitos não identificada.',
    ids.audio,
    'música, SFX, faixa e licença não identificados; loudness medido no arquivo inteiro',
  );
}

function falaEMovimento({ m, d: { alinhamento }, ids }: Fontes): Achado {
  if (!alinhamento)
    return naoVerificavel(
      'Relação entre fala e movimento visual não medida.',
      m.fala ? 'sem cortes para alinhar' : 'sem transcrição',
    );
  return observado(
    `${alinhamento.naFronteira} de ${alinhamento.cortes} cortes caem a ≤ 0,25 s de uma fronteira de frase.`,
    [...ids.ritmo, ...ids.fala],
    'mede o alinhamento temporal corte↔fala; não diz qual ideia disparou cada mudança',
  );
}

function observado(statement: string, evidencias: string[], limite: string): Achado {
  return { status: 'observado', statement, evidence_ids: evidencias, limitations: [limite] };
}

function naoVerificavel(statement: string, motivo: string): Achado {
  return { status: 'nao_verificavel', statement, evidence_ids: [], limitations: [motivo] };
}
