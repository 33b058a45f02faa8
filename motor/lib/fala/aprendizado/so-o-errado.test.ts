/*
 * Runs learning and correction against each other on one shared state: marked captions are first
 * taught as edits, then other sentences are put through the correction and compared word for word.
 * Each row of the table supplies both halves, its first sentence for teaching and the rest for
 * checking. The little `[heard>right]` notation is cut up by one pattern, which yields the edit,
 * the sentence as it was heard and the sentence as it should read. All teaching must be over
 * before the first check, because a sentence has to withstand the lessons of every row and not
 * just those of its own.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { corrigir } from './corrigir.ts';
import { aprenderDeEdicao } from './edicao.ts';
import { interpretar } from './estado.ts';

/** Captions in which `[heard>right]` was corrected, and then what is heard in later films, and should read. */
type Caso = [idioma: string, corrigida: string, ...depois: string[]];

/**
 * The sentence after the language is the only one taught, and it needs exactly one marked place,
 * since the teaching loop reads just the first. In later sentences a mark asks for a replacement,
 * and its absence asks that nothing change. So "Em julho chove." must stay although the same row
 * turns "julho" into "Júlio". Where a taught sentence returns without its mark, as "A feira abre
 * em junho no centro." does, even the same surroundings must not bring the correction back. As the
 * state is shared, a new row can break the sentences of an old one.
 */
const CASOS: Caso[] = [
  // Ordinary words.
  [
    'pt',
    'Muitos alunos [desistiram>desiste] do curso antes do fim.',
    'Eles desistiram da viagem por causa da chuva.',
    'Meus pais nunca desistiram de mim.',
  ],
  [
    'pt',
    'A gente [vendia>venderia] mais com fotos melhores.',
    'Meu avô vendia pão na praça.',
    'Ela vendia roupas usadas pela internet.',
  ],
  [
    'pt',
    'As [caixa>caixas] chegaram hoje cedo.',
    'Guarde a caixa no armário.',
    'Cada caixa pesa dois quilos.',
  ],
  [
    'pt',
    'Você [precisa>precisava] avisar o cliente ontem.',
    'Você precisa dormir mais.',
    'O motor precisa de óleo novo.',
  ],
  [
    'pt',
    'Eu [gravou>gravei] tudo com o celular.',
    'Ela gravou um disco inteiro em casa.',
    'Quem gravou esse som?',
  ],
  [
    'pt',
    'Os [pincel>pincéis] ficam de molho à noite.',
    'O pincel seca em uma hora.',
    'Comprei um pincel largo.',
  ],
  [
    'pt',
    'Nós [regamos>regávamos] as plantas todo dia.',
    'Hoje regamos só as mudas.',
    'Sempre regamos de manhã.',
  ],
  [
    'pt',
    'Misture a [massa>maçã] com canela e limão.',
    'A massa precisa descansar.',
    'Abra a massa bem fina.',
  ],
  [
    'pt',
    'O bolo [assa>assou] por quarenta minutos.',
    'O frango assa em uma hora.',
    'Ela assa pão aos domingos.',
  ],
  [
    'pt',
    'Eles [lavam>levam] as crianças na escola.',
    'Eles lavam os pratos depois do almoço.',
    'As moças lavam roupa no rio.',
  ],
  [
    'pt',
    'Aquelas [semente>sementes] já brotaram.',
    'Plante cada semente a três centímetros.',
    'A semente de abóbora é comestível.',
  ],
  ['pt', 'O preço [subiu>subirá] no mês que vem.', 'O preço subiu de novo.', 'O gato subiu no telhado.'],
  [
    'en',
    'We [walk>walked] home after the storm.',
    'I walk to work every day.',
    'They walk their dog at night.',
  ],
  ['en', 'The [shelf>shelves] were full of jars.', 'Put it on the top shelf.', 'This shelf holds ten kilos.'],
  [
    'en',
    'She was [teaches>teaching] yoga back then.',
    'My sister teaches yoga on Mondays.',
    'Nobody teaches this at school.',
  ],
  [
    'en',
    'He [pored>poured] the concrete slowly.',
    'She pored over the old maps.',
    'They pored over every page.',
  ],
  [
    'en',
    'They [painted>paint] houses every summer.',
    'We painted the fence blue.',
    'Who painted this portrait?',
  ],
  ['en', 'These [brush>brushes] are too hard.', 'Brush your teeth first.', 'I need a softer brush.'],
  [
    'en',
    'I [baked>bake] bread on Sundays.',
    'She baked a cake yesterday.',
    'Freshly baked bread smells great.',
  ],
  [
    'en',
    'Stir the [flower>flour] into the butter.',
    'She picked a flower for me.',
    'Every flower needs light.',
  ],
  [
    'en',
    'The engine [stalls>stalled] twice last night.',
    'The market stalls open at nine.',
    'My car stalls in the cold.',
  ],
  [
    'en',
    'Rinse the [ladder>lather] off with cold water.',
    'Climb the ladder carefully.',
    'The ladder is too short.',
  ],
  [
    'es',
    'Los niños [cantaban>cantaron] una vez en la plaza.',
    'Antes cantaban todas las noches.',
    'Mis tías cantaban en la cocina.',
  ],
  ['es', 'Las [luz>luces] del taller fallan.', 'Apaga la luz al salir.', 'Esta luz es muy fría.'],
  ['es', 'Ayer [compro>compré] tres macetas.', 'Siempre compro aquí.', 'Yo compro el pan temprano.'],
  [
    'es',
    'Ellos [hierve>hierven] el agua primero.',
    'El agua hierve a cien grados.',
    'La leche hierve rápido.',
  ],
  ['es', 'Nosotros [cosemos>cosíamos] a mano.', 'Hoy cosemos dos faldas.', 'Mañana cosemos los botones.'],
  [
    'es',
    'El perro [corre>corrió] detrás del camión.',
    'El río corre hacia el sur.',
    'Mi hermana corre maratones.',
  ],
  ['es', 'Tráeme las [tijera>tijeras] grandes.', 'Con una tijera basta.', 'La tijera corta mal.'],
  ['es', 'El [peso>queso] se derrite rápido.', 'El peso de la caja es alto.', 'Bajé de peso en verano.'],
  // Figures.
  [
    'pt',
    'O plano custa [oitenta>sessenta] e nove reais por mês.',
    'O plano custa oitenta e nove reais por mês.',
    'O plano custa sessenta e nove reais por mês.',
  ],
  ['en', 'We sold [thirteen>thirty] of them in May.', 'We sold thirteen of them in May.'],
  [
    'pt',
    'O carro custou [R$ 15.000>R$ 1.500] na época.',
    'Vendi a moto por R$ 15.000 em março.',
    'Vieram 1.500 pessoas.',
  ],
  ['pt', 'A aula começa às [8h>18h] na sexta.', 'O café abre às 8h da manhã.', 'Das 8h às 12h fica cheio.'],
  ['pt', 'Foram [16>60] minutos de espera.', 'Ela tem 16 anos.', 'O número 60 fica do outro lado.'],
  [
    'pt',
    'A loja abriu em [2006>2016] no centro.',
    'Em 2006 eu morava em Recife.',
    'Desde 2016 ninguém mudou nada.',
  ],
  [
    'pt',
    'São [dois mil>2.000] inscritos no canal.',
    'Já são dois mil reais guardados.',
    'Ela andou dois mil metros.',
  ],
  ['pt', 'Cresceu [3,5%>3,8%] no ano passado.', 'O juro é de 3,5% ao mês.', 'Caiu 3,8% em maio.'],
  ['pt', 'Use [quinze>15] gramas de fermento.', 'São quinze dias de férias.', 'Faltam quinze minutos.'],
  [
    'en',
    'We sold it for [$15,000>$1,500] last year.',
    'He sold the old car for $15,000. 150 people saw the ad.',
    'The rent is $1,500 a month.',
  ],
  ['en', 'I was [13>30] back then.', 'My son turned 13 in May.', 'Room 30 is upstairs.'],
  ['en', 'Bake it at [315>350] degrees.', 'Route 315 is closed.', 'We counted 350 birds.'],
  [
    'en',
    'It weighs [fifteen hundred>1,500] pounds.',
    'Fifteen hundred people came.',
    'They paid fifteen hundred dollars.',
  ],
  ['en', 'Chapter [for>4] is about light.', 'This is for you.', 'Thanks for coming.'],
  [
    'en',
    'Ask [GPT for>GPT-4] to write it.',
    'We tested [GPT for>GPT-4] last week.',
    'The model is good for short texts.',
  ],
  ['en', 'Turn to page [115>150] in your book.', 'We drove 115 miles.', 'Only 150 copies exist.'],
  ['es', 'Pagué [60>70] euros por la mesa.', 'Mi abuela tiene 60 años.', 'Quedan 70 sillas.'],
  ['es', 'Nació en [1973>1963] en un pueblo.', 'En 1973 no había internet.', 'El edificio es de 1963.'],
  ['es', 'Corta [tres>3] centímetros de cinta.', 'Tengo tres hermanos.', 'Son tres pasos sencillos.'],
  ['es', 'El paquete pesa [2,5>12,5] kilos.', 'Añade 2,5 litros de agua.', 'Mide 12,5 metros.'],
  ['es', 'Llegaron [cien mil>100.000] visitas.', 'Cien mil gracias a todos.', 'Gané cien mil pesos.'],
  [
    'es',
    'Vuelve a las [7:15>7:50] de la tarde.',
    'El tren sale a las 7:15 en punto.',
    'A las 7:50 empieza la clase.',
  ],
  // Months and weekdays, of which some are names, too.
  ['pt', 'A feira abre em [junho>julho] no centro.', 'A feira abre em junho no centro.', 'Julho foi frio.'],
  ['pt', 'A aula é na [segunda>quarta-feira] de manhã.', 'A aula é na segunda de manhã.'],
  ['es', 'Volvemos el [martes>miércoles] por la tarde.', 'Volvemos el martes por la tarde.'],
  [
    'pt',
    'Quem filmou foi o [julho>Júlio] mesmo.',
    'Quem filmou foi o [julho>Júlio] mesmo.',
    'Em julho chove.',
  ],
  // Names, some of them misheard as a word.
  [
    'pt',
    'Hoje o [Mateus>Matheus] vai ensinar a receita.',
    'Quem corta a lenha é o [Mateus>Matheus], meu irmão.',
    'O [Mateus>Matheus] chegou atrasado.',
    'Os meus amigos moram longe.',
  ],
  [
    'pt',
    'Meu sócio [Luís>Luiz] cuida das contas.',
    'Pergunte ao [Luís>Luiz] amanhã.',
    'A luz acabou de novo.',
  ],
  ['pt', "Fomos ao [Rabibs>Rabib's] ontem.", "O [Rabibs>Rabib's] fechou.", 'Adoro o Rabib’s.'],
  // "Caio" is a verb, too, and "Rosa" a flower.
  [
    'pt',
    'Hoje o [Caio>Kaio] mostra o estúdio.',
    'Falei com o [Caio>Kaio] ontem.',
    'Às vezes caio da cadeira.',
    'Caio sempre no mesmo buraco.',
  ],
  ['pt', 'Minha prima [Raíssa>Rayssa] chegou.', 'Com a [Raíssa>Rayssa] é melhor.'],
  ['pt', 'Quem editou foi o [Vítor>Victor] mesmo.', 'O [Vítor>Victor] filma bem.', 'Foi uma vitória.'],
  ['pt', 'A [rosa>roça] fica longe da cidade.', 'Minha tia Rosa chegou.', 'Comprei uma rosa vermelha.'],
  [
    'pt',
    "Fomos comer no [Zanibes>Zanib's] depois do filme.",
    "O [Zanibes>Zanib's] fecha à meia-noite.",
    "Pedi esfirra no [Zanibes>Zanib's] ontem.",
  ],
  [
    'pt',
    'A [Fernando>Fernanda] editou esse vídeo.',
    'O Fernando trouxe o microfone.',
    'Chamei o Fernando e a Fernanda.',
  ],
  [
    'pt',
    'Essa faca é da [Tramonteli>Tramontelli] mesmo.',
    'Comprei outra [Tramonteli>Tramontelli] ontem.',
    'As montanhas ficam longe.',
  ],
  [
    'pt',
    'O curso da [Cairone>Kayrone] começa amanhã.',
    'Ninguém filma como a [Cairone>Kayrone] hoje.',
    'O carro ficou na garagem.',
  ],
  [
    'en',
    'The app is called [Brewic>Brewick] and it works.',
    'Open [Brewic>Brewick] and press play.',
    'The brewery opens at six.',
  ],
  [
    'en',
    'My editor [Vandalin>Vandolyn] cut this.',
    'Thank [Vandalin>Vandolyn] for the music.',
    'The vandals broke a window.',
  ],
  [
    'en',
    "I think [Norvello's>Norvelo's] new lens costs less.",
    'I tried the [Norvello>Norvelo] lens.',
    "That is [Norvello's>Norvelo's] best price.",
    'She said [Norvello>Norvelo] costs more.',
  ],
  [
    'es',
    'Mi prima [Joselín>Yoselín] canta muy bien.',
    'Le escribí a [Joselín>Yoselín] ayer.',
    'José leyó el libro.',
  ],
  [
    'es',
    'La tienda [Subiarte>Zubiarte] vende telas.',
    'En [Subiarte>Zubiarte] hay descuentos.',
    'Subí a verte ayer.',
  ],
  [
    'es',
    'El programa [cobran>Kobrán] es gratis.',
    'Aquí cobran muy caro.',
    'Siempre cobran la entrada.',
    'El programa [cobran>Kobrán] es gratis para todos.',
  ],
  ['pt', 'Comprei a [Vantelu mil>Vantelo 1000] ontem.', 'A Vantelo 2000 era pior.'],
  ['pt', 'O [Redminote nove>Redmi Note 9] esquenta.', 'Testei o Redmi Note 8 ontem.'],
  // Heard without their accents, these are no words; "coco" and "critica" are.
  ['pt', 'MORO NO [TATUAPE>TATUAPÉ] DESDE CRIANÇA.', 'A feira do [tatuape>Tatuapé] abre cedo.'],
  ['pt', 'LEITE [ITAMBE>ITAMBÉ] É BOM.', 'Comprei [itambe>itambé] na padaria.', 'A [Itambe>Itambé] fechou.'],
  ['pt', 'BOLO DE [COCO>CÔCO] QUENTINHO.', 'A água de coco acabou.'],
  ['pt', 'ESSA [CRITICA>CRÍTICA] FOI DURA.', 'Ele critica todo mundo.'],
  // What stands before a word is no part of it: a capital, a sign or an article.
  [
    'pt',
    '[Jabuticabera>Jabuticabeira] dá fruto duas vezes.',
    'Minha [jabuticabera>jabuticabeira] cresceu.',
    '[Jabuticabera>Jabuticabeira] gosta de água.',
  ],
  ['es', '[¿Marelín>¿Mareline] viene hoy?', 'Vi a [Marelín>Mareline] ayer.', '[¿Marelín>¿Mareline] canta?'],
  ['fr', 'La boutique [Ombrelonne>Ombrelune] ouvre.', "Les bougies d'Ombrelune durent."],
  // A name that begins like an article, once heard in pieces.
  ['pt', 'Esse quadro é [croix>Delacroix] mesmo.', 'Vi um [de la croix>Delacroix] no museu.'],
  ['fr', 'Un tableau [Delacroi>Delacroix] au musée.', 'Il a fait le signe de la croix.'],
  // An article that was heard as a part of an ordinary word.
  [
    'pt',
    'Foi [derrepente>de repente] que choveu.',
    'Ela saiu [derrepente>de repente].',
    'O repente é do Nordeste.',
  ],
  ['pt', 'HOJE [AGENTE>A GENTE] VAI SAIR CEDO.', 'Hoje [agente>a gente] vai sair cedo.', 'O agente chegou.'],
  ['pt', 'PARE [DEPOSTAR>DE POSTAR] TODO DIA.', 'Gosto [depostar>de postar] cedo.', 'Vou postar amanhã.'],
  // Words that can't be compared stay, and so do their particles.
  [
    'ja',
    '[私はKuobrinを使います>私はQuobrinを使います]',
    'これは [Kuobrinです。>Quobrinです。]',
    '今日は いいです',
  ],
  ['ko', '[Kuobrin을>Quobrin을] 써요', '[Kuobrin은>Quobrin은] 좋아요'],
  // Captions in capitals, and what belongs to somebody.
  [
    'pt',
    'MUITOS AMIGOS [PERDERAM>PERDE] O TREM.',
    'Muitos amigos [perderam>perde] o trem.',
    'Vocês perderam.',
  ],
  ['en', "WE ATE AT [BOBES>BOB'S] LAST NIGHT.", "I like [bobes>Bob's] best.", 'Bob came home.'],
  ['en', 'My wife [Sara>Sarah] wrote it.', '[Sara>Sarah] is here.', "I saw [Sara's>Sarah's] car."],
];

/**
 * Two groups, the heard form and the right one. Both are lazy, so the heard form ends at the first
 * ">" and the right one at the next "]"; neither character can be part of a form. The groups
 * matter to `split` as well, which puts captured text among the pieces that it returns. The `g`
 * lets `replace` handle several marks in a sentence, and neither `replace` nor `split` carries a
 * position over to the next call.
 */
const TROCA = /\[(.*?)>(.*?)\]/g;
/**
 * Keeps the first form of each mark: "Ask [GPT for>GPT-4] to write it." gives "Ask GPT for to
 * write it." A sentence without marks comes back as it is.
 */
const ouvida = (frase: string) => frase.replace(TROCA, '$1');
/**
 * Keeps the second form, so the same example gives "Ask GPT-4 to write it." Without marks this
 * equals what `ouvida` gives, and that is how an unmarked sentence demands to be left alone.
 */
const certa = (frase: string) => frase.replace(TROCA, '$2');

// Two passes over the table, teaching and then checking. If they were merged into one, the early
// rows would be checked before the later lessons existed, and a lesson that spoils somebody else's
// sentence could go unseen.
test('a correction changes only what is misheard in later films', async () => {
  // One state for all rows and all languages, filled in place by the first loop and read by the
  // second. "Júlio", taught in one row, must therefore leave "Julho foi frio." in another alone.
  // Rows can also meet while they are taught: `aprenderLicao` takes a lesson back when the same
  // pair comes the other way round, so a row that swaps the forms of an older one may cancel it.
  const estado = interpretar({});
  // One person has made all of them.
  for (const [, frase] of CASOS) {
    // Splitting by a pattern with two groups gives text, heard, right, text. "As [caixa>caixas]
    // chegaram hoje cedo." becomes "As ", "caixa", "caixas" and " chegaram hoje cedo.", with the
    // spaces left on the outer pieces. A mark at the very start makes `antes` empty. A second mark
    // would fall into the pieces that are not taken here, and `depois` would end where it begins.
    const [antes = '', errado = '', certo = '', depois = ''] = frase.split(TROCA);
    // Only the marked stretch is handed over as the edit; the rest of the sentence goes along as
    // its surroundings. The language is not passed, so nothing in this call tells a Portuguese
    // lesson from an English one. The result is not used: what counts is what the call leaves in
    // `estado`.
    aprenderDeEdicao(estado, errado, certo, { antes, depois });
  }
  // `frases[0]` is the sentence that was taught, which is why the inner loop begins at the second.
  // Here the language does matter, and goes to the correction with each sentence.
  for (const [idioma, ...frases] of CASOS)
    for (const frase of frases.slice(1)) {
      // Splits at single spaces, so punctuation stays on its word and a heard form of several
      // words becomes several entries: "de la croix" gives three, which have to come out as the
      // one word "Delacroix". Japanese text without spaces is a single entry.
      const palavras = ouvida(frase).split(' ');
      // Made-up times that keep the words in order and apart: the word at index 2 goes from 2 to
      // 2.5, and the next begins at 3.
      const ouvidas = palavras.map((texto, i) => ({ texto, de: i, ate: i + 0.5 }));
      // The corrected words are joined with the same single space at which the sentence was split.
      // Their number may differ from what went in, so whole sentences are compared instead of word
      // by word.
      const lida = (await corrigir(estado, ouvidas, idioma)).palavras.map(({ texto }) => texto).join(' ');
      // Exact, down to capitals, accents and punctuation: "Bob's" with a small "b" would fail. The
      // first sentence that differs ends the test, and those after it are not tried in that run.
      assert.equal(lida, certa(frase));
    }
});
