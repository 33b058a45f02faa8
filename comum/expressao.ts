// Works out the formulas that FFmpeg's filters evaluate. A movement is written once, as such a formula:
// the file moves by its text, the preview by its value.

export type Formula = (variaveis: Readonly<Record<string, number>>) => number;

/**
 * Comparisons give 1 or 0, so a formula can multiply by them. For 'if', any condition but 0 and
 * NaN is true, and a missing third value counts as 0.
 */
const FUNCOES: ReadonlyMap<string, (...valores: number[]) => number> = new Map([
  ['abs', Math.abs],
  ['between', (x: number, menor: number, maior: number) => Number(x >= menor && x <= maior)],
  ['cos', Math.cos],
  ['exp', Math.exp],
  ['floor', Math.floor],
  ['gt', (a: number, b: number) => Number(a > b)],
  ['if', (condicao: number, sim: number, nao = 0) => (condicao ? sim : nao)],
  ['lt', (a: number, b: number) => Number(a < b)],
  ['max', Math.max],
  ['min', Math.min],
  // The sign follows the divisor, unlike JavaScript's %.
  ['mod', (a: number, b: number) => a - Math.floor(a / b) * b],
  ['pow', Math.pow],
  ['sin', Math.sin],
]);

const lidas = new Map<string, Formula>();

/** The value of one of the movements, which are asked for on every frame and read only once. */
export function calcular(texto: string, variaveis: Parameters<Formula>[0]): number {
  // A text that can't be read throws here, before anything is stored, so it throws again on the
  // next call.
  const lida = lidas.get(texto) ?? formula(texto);
  lidas.set(texto, lida);
  return lida(variaveis);
}

/** Reads the formula once, for many values. */
export function formula(texto: string): Formula {
  // Splits into numbers, names and single signs; spaces vanish. Exponents aren't numbers here:
  // '1e3' becomes '1' and 'e3', and the leftover 'e3' is refused at the end.
  const sinais = texto.match(/[\d.]+|[a-z]\w*|\S/gi) ?? [];
  let lido = 0;
  const tomar = (sinal: string): boolean => sinais[lido] === sinal && ++lido > 0;
  const exigir = (sinal: string): void => {
    if (!tomar(sinal)) throw new Error(`falta "${sinal}" na fórmula ${texto}`);
  };

  const soma = (): Formula => {
    let a = produto();
    for (;;) {
      // The new function must hold the old one in a constant of this round; through `a` it would
      // call itself without end. Each round wraps what was read so far, so 8-3-2 is (8-3)-2 = 3.
      const [antes, mais] = [a, tomar('+')];
      if (!mais && !tomar('-')) return a;
      const b = produto();
      a = mais ? (v) => antes(v) + b(v) : (v) => antes(v) - b(v);
    }
  };
  const produto = (): Formula => {
    let a = fator();
    for (;;) {
      const [antes, vezes] = [a, tomar('*')];
      if (!vezes && !tomar('/')) return a;
      const b = fator();
      a = vezes ? (v) => antes(v) * b(v) : (v) => antes(v) / b(v);
    }
  };
  const fator = (): Formula => {
    if (tomar('+')) return fator();
    if (tomar('-')) {
      const valor = fator();
      return (v) => -valor(v);
    }
    if (tomar('(')) {
      const valor = soma();
      exigir(')');
      return valor;
    }
    const sinal = sinais[lido++] ?? '';
    // Number('') would be 0, so an absent operand is turned into NaN and ends in the error below.
    const constante = sinal === 'PI' ? Math.PI : Number(sinal || Number.NaN);
    if (!Number.isNaN(constante)) return () => constante;
    if (!/^[a-z]/i.test(sinal)) throw new Error(`"${sinal}" não cabe na fórmula ${texto}`);
    return tomar('(') ? chamada(sinal) : variavel(sinal);
  };
  const chamada = (nome: string): Formula => {
    const funcao = FUNCOES.get(nome);
    if (!funcao) throw new Error(`a função ${nome} não existe na fórmula ${texto}`);
    const valores = [soma()];
    while (tomar(',')) valores.push(soma());
    exigir(')');
    // All arguments are worked out before the function runs. So 'if' doesn't shield the branch it
    // rejects: a variable used there needs a value too.
    return (v) => funcao(...valores.map((valor) => valor(v)));
  };
  const variavel =
    (nome: string): Formula =>
    (v) => {
      const valor = v[nome];
      // A missing variable shows only when a value is asked for, not on reading. A value of 0 is
      // valid, hence the comparison with undefined.
      if (valor === undefined) throw new Error(`falta o valor de ${nome} para a fórmula ${texto}`);
      return valor;
    };

  const inteira = soma();
  // soma stops at the first sign it can't use, as at the second number in '2 3'.
  if (lido < sinais.length) throw new Error(`"${sinais[lido]}" não cabe na fórmula ${texto}`);
  return inteira;
}
