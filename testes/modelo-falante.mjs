// Writes a speech model that always hears the same sentence, so that the real whisper-cli can be tried
// without a real model, which has 142 MB:
//
//   node testes/modelo-falante.mjs <file> <seconds of sound, at most 29> "<sentence>"
//
// It is a valid "base" model with 64 channels in place of 512. Its weights make each token lead to the next
// one of the sentence, and let whisper's attention pass over the sound from the first word to the last.

import { writeFileSync } from 'node:fs';

const [arquivo, fim, frase] = process.argv.slice(2);
const CANAIS = 64;
const CAMADAS = 6;
const VOCABULARIO = 51865;

// Whisper's own tokens.
const FIM_DO_TEXTO = 50257;
const INICIO = 50258;
const PORTUGUES = 50267;
const TRANSCREVER = 50359;
const SEM_TEMPO = 50363;
const TEMPO_ZERO = 50364;

/** Ids below it stand for single bytes. */
const PRIMEIRA_PALAVRA = 300;

const palavras = frase.split(' ').map((palavra) => ` ${palavra}`);
const total = palavras.length;
if (total > CANAIS - 8) throw new Error('too many words');

const partes = [];
const ate = (n) => [...Array(n).keys()];
const inteiros = (...valores) => partes.push(Buffer.from(Int32Array.from(valores).buffer));

cabecalho();
vocabulario();
for (const lado of ['encoder', 'decoder']) for (const camada of ate(CAMADAS)) blocoDeAtencao(lado, camada);
entradaDoSom();
saidaDoTexto();
writeFileSync(arquivo, Buffer.concat(partes));

function cabecalho() {
  const som = [1500, CANAIS, 8, CAMADAS];
  const texto = [448, CANAIS, 8, CAMADAS];
  inteiros(0x67676d6c, VOCABULARIO, ...som, ...texto, 80, 1, 80, 201);
  partes.push(Buffer.alloc(80 * 201 * 4));
}

function vocabulario() {
  inteiros(FIM_DO_TEXTO);
  for (const id of ate(FIM_DO_TEXTO)) {
    const bytes =
      id < 256 ? Buffer.from([id]) : Buffer.from(palavras[id - PRIMEIRA_PALAVRA] ?? enchimento(id));
    inteiros(bytes.length);
    partes.push(bytes);
  }
}

/** A file under 10 MB would not be taken for a model. */
function enchimento(id) {
  return 'x'.repeat(id === PRIMEIRA_PALAVRA - 1 ? 2e6 : 0);
}

function blocoDeAtencao(lado, camada) {
  const nome = `${lado}.blocks.${camada}.`;
  for (const atencao of lado === 'encoder' ? ['attn'] : ['attn', 'cross_attn']) {
    tensor(`${nome}${atencao}_ln.weight`, [CANAIS], { valor: 1 });
    tensor(`${nome}${atencao}_ln.bias`, [CANAIS]);
    perguntaEChave(`${nome}${atencao}`, atencao === 'cross_attn' && camada > 2);
    for (const resto of ['value', 'out']) {
      tensor(`${nome}${atencao}.${resto}.weight`, [CANAIS, CANAIS], { meia: true });
      tensor(`${nome}${atencao}.${resto}.bias`, [CANAIS]);
    }
  }
  tensor(`${nome}mlp_ln.weight`, [CANAIS], { valor: 1 });
  tensor(`${nome}mlp_ln.bias`, [CANAIS]);
  passoAdiante(nome, lado === 'decoder' && camada === 0);
}

/** Whisper times its words by the attention of the later layers: there, word n looks at the n-th part of the sound. */
function perguntaEChave(nome, olhaOSom) {
  const cabecas = olhaOSom ? ate(8).map((cabeca) => cabeca * 8) : [];
  const lugar = ate(CANAIS).map((canal) =>
    canal >= 2 && canal <= total + 2 ? (2 * ((62 * (canal - 2)) / total - 32)) / 8.063 : 0,
  );
  const soma = lugar.reduce((a, b) => a + b);
  const linha = (cabeca, valor) => ate(CANAIS).map((canal) => [cabeca * CANAIS + canal, valor(canal)]);
  tensor(`${nome}.query.weight`, [CANAIS, CANAIS], {
    meia: true,
    celulas: cabecas.flatMap((cabeca) => linha(cabeca, (canal) => 2 * lugar[canal])),
  });
  tensor(`${nome}.query.bias`, [CANAIS], {
    celulas: cabecas.flatMap((cabeca) => [
      [cabeca, 0.252 * soma],
      [cabeca + 1, -2],
    ]),
  });
  tensor(`${nome}.key.weight`, [CANAIS, CANAIS], {
    meia: true,
    celulas: cabecas.flatMap((cabeca) => [
      ...linha(cabeca, (canal) => canal - 32),
      ...linha(cabeca + 1, (canal) => (canal - 32) ** 2),
    ]),
  });
}

/** Turns the code of each token into that of its successor. */
function passoAdiante(nome, anda) {
  const passos = anda ? ate(CANAIS - 1) : [];
  tensor(`${nome}mlp.0.weight`, [CANAIS, 4 * CANAIS], {
    meia: true,
    celulas: passos.map((canal) => [canal * CANAIS + canal, 1]),
  });
  tensor(`${nome}mlp.0.bias`, [4 * CANAIS], { valor: anda ? -4 : 0 });
  tensor(`${nome}mlp.2.weight`, [4 * CANAIS, CANAIS], {
    meia: true,
    celulas: passos.flatMap((canal) => [
      [(canal + 1) * 4 * CANAIS + canal, 1.016],
      [canal * 4 * CANAIS + canal, -1.016],
    ]),
  });
  tensor(`${nome}mlp.2.bias`, [CANAIS]);
}

/** The sound itself is ignored: what counts is where in it whisper looks. */
function entradaDoSom() {
  const canalEm = (quadro) => Math.min(CANAIS - 1, Math.floor((62 * quadro) / (fim * 50)));
  tensor('encoder.positional_embedding', [CANAIS, 1500], {
    celulas: ate(1500).map((quadro) => [quadro * CANAIS + canalEm(quadro), 4]),
  });
  tensor('encoder.conv1.weight', [3, 80, CANAIS], { meia: true });
  tensor('encoder.conv1.bias', [1, CANAIS]);
  tensor('encoder.conv2.weight', [3, CANAIS, CANAIS], { meia: true });
  tensor('encoder.conv2.bias', [1, CANAIS]);
  tensor('encoder.ln_post.weight', [CANAIS], { valor: 1 / 8.063 });
  tensor('encoder.ln_post.bias', [CANAIS]);
}

function saidaDoTexto() {
  tensor('decoder.positional_embedding', [CANAIS, 448]);
  tensor('decoder.ln.weight', [CANAIS], { valor: 0.5 });
  tensor('decoder.ln.bias', [CANAIS]);
  // The order of the sentence: transcribe, 0.00 s, the words, the end in seconds, the end of the text.
  const codigos = [
    [TRANSCREVER, 0],
    [TEMPO_ZERO, 1],
    [SEM_TEMPO, 1],
    ...palavras.map((_, i) => [PRIMEIRA_PALAVRA + i, i + 2]),
    [TEMPO_ZERO + Math.round(fim * 50), total + 2],
    [FIM_DO_TEXTO, total + 3],
    [INICIO, CANAIS - 2],
    [PORTUGUES, CANAIS - 1],
  ];
  tensor('decoder.token_embedding.weight', [CANAIS, VOCABULARIO], {
    meia: true,
    celulas: codigos.map(([id, codigo]) => [id * CANAIS + codigo, 4]),
  });
}

/** `valor` everywhere but in the given cells; `meia` for numbers of 16 bits. */
function tensor(nome, medidas, { meia = false, valor = 0, celulas = [] } = {}) {
  const tamanho = medidas.reduce((a, b) => a * b);
  const dados = meia ? new Uint16Array(tamanho) : new Float32Array(tamanho).fill(valor);
  for (const [lugar, numero] of celulas) dados[lugar] = meia ? emMeiaPrecisao(numero) : numero;
  inteiros(medidas.length, nome.length, meia ? 1 : 0, ...medidas);
  partes.push(Buffer.from(nome), Buffer.from(dados.buffer));
}

function emMeiaPrecisao(numero) {
  if (!numero) return 0;
  const [bits] = new Uint32Array(Float32Array.of(numero).buffer);
  const arredondado = bits + 0x1000;
  return ((arredondado >>> 16) & 0x8000) | ((((arredondado >>> 13) & 0x3ffff) - 0x1c000) & 0x7fff);
}
