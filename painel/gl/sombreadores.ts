// The colour stages as a GPU program, in nearly the order of the render's chain (motor/lib/clipe/cor.ts).

/** The first row of a frame is its top, so nothing is flipped on the way to the GPU. */
export const VERTICE = `#version 300 es
layout(location = 0) in vec2 canto;
out vec2 uv;

void main() {
  uv = vec2(canto.x + 1.0, 1.0 - canto.y) / 2.0;
  gl_Position = vec4(canto, 0.0, 1.0);
}`;

/** The program's uniforms by type: both its declarations and the names that the page may set. */
const DECLARADOS = {
  sampler2D: ['quadro', 'quadroB', 'curvas', 'quadroCima', 'mascaraCima'],
  sampler3D: ['lut', 'lutTec'],
  bool: ['temB', 'temCurvas', 'temLut', 'temCima', 'inverterCima', 'cimaPropria', 'sobreNada', 'comFuros'],
  float: [
    ...['temperatura', 'tint', 'exposicao', 'brilho', 'contraste', 'gama', 'pretos', 'brancos'],
    ...['matiz', 'saturacao', 'vibrance', 'vinheta'],
    ...['misturaB', 'temLutTec', 'lutForca', 'alfaCima', 'opacidadeCima'],
  ],
  vec2: ['tamanho', 'chromaAjuste'],
  vec3: ['sombras', 'medios', 'altas', 'chromaCor', 'paraX', 'paraY', 'paraXB', 'paraYB'],
  vec4: ['geoCima', 'janela', 'janelaB'],
} as const;

/**
 * The union of the names in the lists above, whichever list they stand in. It rests on `as const`:
 * without it the lists would widen to string arrays, and `ValoresDeUniformes` would take a
 * misspelled key without complaint. Only names are checked, not shapes. `definirUniformes` goes by
 * the value: two numbers go out as a vec2, three as a vec3, other arrays as a vec4, so `tamanho`
 * needs exactly two, or WebGL refuses the call and the old value stays. The samplers are in the
 * union too, but they get their unit through `uniform1i` in `criarTexturas`.
 */
export type Uniforme = (typeof DECLARADOS)[keyof typeof DECLARADOS][number];
/**
 * One flat list, by which `montarPrograma` asks the linked program for each location. It has to
 * hold the same names as the GLSL declarations, and does because both come from `DECLARADOS`: a
 * uniform added there reaches the type, the declarations and the location map at once. One that
 * the shader declares but doesn't use gets a null location, and WebGL ignores a value sent to it.
 * A name may stand in one list only: twice would declare it twice in the shader, which then
 * doesn't compile, and `montarPrograma` gives null.
 */
export const UNIFORMES: readonly Uniforme[] = Object.values(DECLARADOS).flat();

/**
 * Gives one GLSL line per type: the `vec2` entry becomes `uniform vec2 tamanho, chromaAjuste;`.
 * The keys are pasted in as they are, so each must be a GLSL type name, and no list may be empty.
 * A flag under `bool` can still be set with `uniform1f`, as `definirUniformes` does: WebGL turns 0
 * into false and other numbers into true. `temLutTec` and `alfaCima` are floats, which the shader
 * compares with 0.5 and 1.5; moved to `bool`, those comparisons wouldn't compile, as GLSL ES
 * converts no types by itself.
 */
const DECLARACOES = Object.entries(DECLARADOS).map(([tipo, nomes]) => `uniform ${tipo} ${nomes.join(', ')};`);

/**
 * `#version` must open the text, hence no line break after the backtick. The precision lines must
 * precede the uniforms: a fragment shader has no default for floats or 3D samplers. In a dissolve
 * each picture counts by its share times its coverage: with `misturaB` at 0.25 and only the first
 * covering, the sum is 0.75; the colour is divided by it and the alpha carries the loss. At the
 * end an alpha of 0.5 under a light of 0.8 becomes 1 - 0.5 * 0.8 = 0.6, and the colour is scaled
 * by 0.5 / 0.6, so colour times alpha stays the same.
 */
export const FRAGMENTO = `#version 300 es
precision highp float;
precision highp sampler3D;

${DECLARACOES.join('\n')}
in vec2 uv;
out vec4 saida;

// The last row of a video is not read. Chromium blends its colour with the empty rows that the decoder keeps
// below the picture, and that would draw a green line along the bottom edge.
vec3 noQuadro(sampler2D imagem, vec2 ponto) {
  float penultima = 1.0 - 1.5 / float(textureSize(imagem, 0).y);
  return texture(imagem, vec2(ponto.x, min(ponto.y, penultima))).rgb;
}

float luma(vec3 c) {
  return dot(c, vec3(0.2126, 0.7152, 0.0722));
}

vec3 paraLuz(vec3 c) {
  c = max(c, 0.0);
  return mix(c / 12.92, pow((c + 0.055) / 1.055, vec3(2.4)), step(0.04045, c));
}

vec3 paraSinal(vec3 luz) {
  luz = max(luz, 0.0);
  return mix(12.92 * luz, 1.055 * pow(luz, vec3(1.0 / 2.4)) - 0.055, step(0.0031308, luz));
}

// Black and white are the centres of the first and the last entry, as for FFmpeg. Read from edge to
// edge, a table that changes nothing would crush the shadows.
vec3 naTabela(sampler3D tabela, vec3 c) {
  vec3 grade = vec3(textureSize(tabela, 0));
  return texture(tabela, (clamp(c, 0.0, 1.0) * (grade - 1.0) + 0.5) / grade).rgb;
}

// The luma is put back: warming a picture neither brightens nor darkens it.
vec3 aquecer(vec3 luz) {
  float antes = luma(luz);
  luz *= vec3(1.0 + 0.28 * temperatura, 1.0, 1.0 - 0.28 * temperatura);
  float depois = luma(luz);
  return depois > 0.0001 ? luz * antes / depois : luz;
}

// FFmpeg's colorbalance. Its tones lie low: at mid-grey, where y is 1, the highlights already count in full.
vec3 balancear(vec3 c, vec3 nasSombras, vec3 nosMedios, vec3 nasAltas) {
  c = clamp(c, 0.0, 1.0);
  float y = max(c.r, max(c.g, c.b)) + min(c.r, min(c.g, c.b));
  vec4 pesos = clamp(vec4(0.333 - y, y - 0.333, 0.667 - y, y - 0.667) * 4.0 + 0.5, 0.0, 1.0);
  vec3 soma = nasSombras * pesos.x + nosMedios * pesos.y * pesos.z + nasAltas * pesos.w;
  return clamp(c + 0.7 * soma, 0.0, 1.0);
}

vec3 tons(vec3 c) {
  c += brilho;
  c = (c - pretos) / max(brancos - pretos, 0.001);
  c = balancear(c, sombras, medios, altas);
  c = (c - 0.5) * contraste + 0.5;
  return pow(max(c, 0.0), vec3(1.0 / max(gama, 0.05)));
}

// At the centre of the entry, or every curve would slide by half a level.
vec4 nasCurvas(float v) {
  return texture(curvas, vec2((v * 255.0 + 0.5) / 256.0, 0.5));
}

// Each channel through its own curve, then through the master.
vec3 curvar(vec3 c) {
  c = clamp(c, 0.0, 1.0);
  c = vec3(nasCurvas(c.r).r, nasCurvas(c.g).g, nasCurvas(c.b).b);
  return vec3(nasCurvas(c.r).a, nasCurvas(c.g).a, nasCurvas(c.b).a);
}

vec3 girarMatiz(vec3 c) {
  float co = cos(radians(matiz));
  float si = sin(radians(matiz));
  vec3 cinza = vec3(0.213, 0.715, 0.072);
  return vec3(
    dot(c, cinza + co * vec3(0.787, -0.715, -0.072) + si * vec3(-0.213, -0.715, 0.928)),
    dot(c, cinza + co * vec3(-0.213, 0.285, -0.072) + si * vec3(0.143, 0.140, -0.283)),
    dot(c, cinza + co * vec3(-0.213, -0.715, 0.928) + si * vec3(-0.787, 0.715, 0.072))
  );
}

vec3 saturar(vec3 c) {
  vec3 cinza = vec3(luma(c));
  c = mix(cinza, c, saturacao);
  if (abs(vibrance) <= 0.001) return c;
  float jaSaturada = max(c.r, max(c.g, c.b)) - min(c.r, min(c.g, c.b));
  return mix(cinza, c, 1.0 + vibrance * (1.0 - jaSaturada));
}

// FFmpeg's vignette, by the way from the centre (0) to a corner (1) and the render's angle.
float luzNaVinheta() {
  float doCentro = length((uv - 0.5) * tamanho) / length(0.5 * tamanho);
  return vinheta > 0.001 ? pow(cos(doCentro * radians(36.0) * (1.0 + vinheta)), 4.0) : 1.0;
}

// That filter dims the numbers of the video signal, in which black is 16 of 255 and white 235.
vec3 escurecer(vec3 c, float luz) {
  return c * luz - (1.0 - luz) * 16.0 / 219.0;
}

// How much of this pixel a picture covers, of which only the window from janela.xy to janela.zw shows.
float cobertura(vec2 ponto, vec4 parte) {
  vec2 daBorda = min(ponto - parte.xy, parte.zw - ponto) / max(fwidth(ponto), 0.000001);
  vec2 coberto = clamp(daBorda + 0.5, 0.0, 1.0);
  return coberto.x * coberto.y;
}

// The measure of FFmpeg's chromakey: the distance in the plane of the colour differences. That filter holds
// the video's own numbers (Rec. 709, limited range) against a key colour converted by Rec. 601 in full range.
float alfaDoChroma(vec3 c) {
  vec2 doPonto = c * mat2x3(-0.1146, -0.3854, 0.5, 0.5, -0.4542, -0.0458) * 224.0 / 255.0;
  vec2 daChave = chromaCor * mat2x3(-0.1687, -0.3313, 0.5, 0.5, -0.4187, -0.0813);
  float alem = distance(doPonto, daChave) / sqrt(2.0) - chromaAjuste.x;
  return chromaAjuste.y > 0.0001 ? clamp(alem / chromaAjuste.y, 0.0, 1.0) : step(0.0, alem);
}

// geoCima: the layer's scale in x and y, whether it is mirrored, whether it stands over black.
vec4 sobrepor(vec3 c, vec2 ponto) {
  vec2 t = (ponto - 0.5) * geoCima.xy + 0.5;
  if (geoCima.z > 0.5) t.x = 1.0 - t.x;
  float dentro = float(t == clamp(t, 0.0, 1.0));
  vec3 crua = cimaPropria ? noQuadro(quadro, t) : noQuadro(quadroCima, t);
  float alfa = alfaCima < 1.5 ? noQuadro(mascaraCima, t).r : alfaDoChroma(crua);
  if (inverterCima) alfa = 1.0 - alfa;
  alfa = clamp(alfa * dentro * opacidadeCima, 0.0, 1.0);
  vec3 cima = cimaPropria ? c : crua;
  return sobreNada ? vec4(cima, alfa) : vec4(mix(geoCima.w > 0.5 ? vec3(0.0) : c, cima, alfa), 1.0);
}

// paraX, paraY: where in the picture a point of the surface lies.
void main() {
  vec3 lugar = vec3(uv, 1.0);
  vec2 ponto = vec2(dot(paraX, lugar), dot(paraY, lugar));
  vec3 c = noQuadro(quadro, ponto);
  // Laid on black, a soft edge is darker than its own colour.
  if (comFuros) c = min(c / max(noQuadro(mascaraCima, ponto).r, 0.02), 1.0);
  float coberto = cobertura(ponto, janela);
  if (temB) {
    vec2 pontoB = vec2(dot(paraXB, lugar), dot(paraYB, lugar));
    vec2 pesos = vec2(1.0 - misturaB, misturaB) * vec2(coberto, cobertura(pontoB, janelaB));
    coberto = pesos.x + pesos.y;
    // Mixed in light, a dissolve doesn't dip in the middle.
    vec3 luzes = paraLuz(c) * pesos.x + paraLuz(noQuadro(quadroB, pontoB)) * pesos.y;
    c = paraSinal(luzes / max(coberto, 0.0001));
  }
  if (temLutTec > 0.5) c = naTabela(lutTec, c);

  c = paraSinal(aquecer(paraLuz(c)));
  c = balancear(c, vec3(0.0), tint * vec3(0.125, -0.25, 0.125), tint * vec3(0.0, -0.15, 0.0));
  c = tons(paraSinal(paraLuz(c) * exp2(exposicao)));
  if (temCurvas) c = curvar(c);
  // Looks are made for a video signal, not for light.
  if (temLut) c = mix(clamp(c, 0.0, 1.0), naTabela(lut, c), lutForca);
  if (abs(matiz) > 0.01) c = girarMatiz(c);
  c = saturar(c);
  float luz = luzNaVinheta();
  c = clamp(escurecer(c, luz), 0.0, 1.0);
  saida = temCima ? sobrepor(c, ponto) : vec4(c, 1.0);
  saida.a *= coberto;
  if (temCima && sobreNada) return;
  // What lies under the surface, beside the picture, is dimmed with it.
  float opaco = 1.0 - (1.0 - saida.a) * luz;
  saida = vec4(saida.rgb * saida.a / max(opaco, 0.0001), opaco);
}`;
