// Reads the marked texts of a TypeScript source: the literals in the first argument of `T`, `Tf` and `chave`.

/** What a file imports when its `chave` is the mark and not a function of its own. */
const IMPORTA_A_MARCA = /\bchave\b[^;]* from '[^']*\/(?:a-traduzir|i18n|i18n\/consulta)\.ts'/;

const ILEGIVEL = 'a text to translate stands in one literal, and its values in {names}';
const SEM_TEXTO = '`chave` marks a literal';

/** Each text with its position, or a position with its `falta`: why the text there can't be read. */
export function textosDoCodigo(codigo, marcas) {
  const daqui = marcas.filter((marca) => marca !== 'chave' || IMPORTA_A_MARCA.test(codigo));
  if (daqui.length === 0) return [];
  const tokens = emTokens(codigo);
  return tokens.flatMap(({ valor, posicao }, i) => {
    const parentese = tokens[i + 1];
    if (!daqui.includes(valor) || parentese?.valor !== '(') return [];
    if (['.', 'function'].includes(tokens[i - 1]?.valor)) return [];
    const achados = textosDe(primeiroArgumento(tokens.slice(i + 2), parentese.nivel));
    // A variable that reaches `T` gets its text where that is marked.
    return achados.length === 0 && valor === 'chave' ? [{ posicao, falta: SEM_TEXTO }] : achados;
  });
}

function primeiroArgumento(tokens, nivel) {
  const fim = tokens.findIndex(
    (token) => token.nivel === nivel || (token.nivel === nivel + 1 && token.valor === ','),
  );
  return tokens.slice(0, fim);
}

/** The literals that the expression can become: itself, or each outcome of a choice. */
function textosDe(expressao) {
  const [primeiro] = expressao;
  if (!primeiro) return [];
  const daqui = expressao.filter(({ nivel }) => nivel === primeiro.nivel);
  if (primeiro.valor === '(' && daqui[1] === expressao.at(-1)) return textosDe(expressao.slice(1, -1));

  const pergunta = daqui.findIndex(({ valor }) => valor === '?');
  if (pergunta !== -1) {
    const senao = daqui[pergunta + fimDaEscolha(daqui.slice(pergunta))];
    const [de, ate] = [expressao.indexOf(daqui[pergunta]), expressao.indexOf(senao)];
    return [...textosDe(expressao.slice(de + 1, ate)), ...textosDe(expressao.slice(ate + 1))];
  }
  const ou = daqui.find(({ valor }) => ['||', '??', '&&'].includes(valor));
  if (ou) {
    const meio = expressao.indexOf(ou);
    return [...textosDe(expressao.slice(0, meio)), ...textosDe(expressao.slice(meio + 1))];
  }

  const literal = daqui.find(({ tipo, valor }) => tipo === 'texto' && valor.length > 2);
  if (!literal) return [];
  const { posicao, valor } = literal;
  const texto = valor.slice(1, -1).replace(/\\(['"`\\])/g, '$1');
  const legivel = expressao.length === 1 && !/\\[^'"`\\]/.test(valor);
  return [legivel ? { posicao, texto } : { posicao, falta: ILEGIVEL }];
}

/** Where the colon stands that belongs to the question mark at the start. */
function fimDaEscolha(tokens) {
  let abertas = 0;
  return tokens.findIndex(({ valor }) => {
    if (valor === '?') abertas++;
    else if (valor === ':') abertas--;
    return abertas === 0;
  });
}

const VAZIO = /(?:\s+|\/\/.*|\/\*[\s\S]*?\*\/)*/y;
const TOKEN = /'(?:[^'\\]|\\[\s\S])*'|"(?:[^"\\]|\\[\s\S])*"|[\p{L}\p{N}_$]+|\?\?|\?\.|\|\||&&|[\s\S]/uy;
const EXPRESSAO_REGULAR = /\/(?:\[(?:[^\]\\]|\\.)*\]|[^/\\[]|\\.)+\/\w*/y;
/** From a backtick, or from the brace that ends an expression, to the next expression or the end. */
const PEDACO_DE_MOLDE = /[`}](?:\\[\s\S]|\$(?!\{)|[^`\\$])*(?:`|\$\{)/y;

/** A slash after one of these divides; anywhere else it begins a regular expression. */
const FIM_DE_VALOR = /^(?!(?:return|typeof|case|of|in|await|void)$)[\p{L}\p{N}_$)\]}'"`]/u;

/**
 * The source without its comments. `nivel` is how many brackets a token stands in; a pair of brackets, and
 * the pieces of one template, have the level of what is around them.
 */
function emTokens(codigo) {
  const tokens = [];
  const abertos = [];
  const ler = (padrao, posicao) => {
    padrao.lastIndex = posicao;
    return padrao.exec(codigo)?.[0] ?? '';
  };
  let posicao = ler(VAZIO, 0).length;
  while (posicao < codigo.length) {
    const letra = codigo[posicao];
    const noMolde = letra === '`' || (letra === '}' && abertos.at(-1) === '`');
    const regular = letra === '/' && !FIM_DE_VALOR.test(tokens.at(-1)?.valor ?? '');
    const valor = ler(noMolde ? PEDACO_DE_MOLDE : regular ? EXPRESSAO_REGULAR : TOKEN, posicao);
    if (!valor) throw new Error(`what begins with ${codigo.slice(posicao, posicao + 40)} has no end`);
    if (/[)\]}]/.test(letra)) abertos.pop();
    tokens.push({ valor, posicao, nivel: abertos.length, tipo: /['"`]/.test(letra) ? 'texto' : 'outro' });
    if (noMolde && valor.endsWith('${')) abertos.push('`');
    else if (!noMolde && /[([{]/.test(letra)) abertos.push(letra);
    posicao += valor.length;
    posicao += ler(VAZIO, posicao).length;
  }
  return tokens;
}
